-- Who may do what in the rooms of an event that is on.
set search_path = public, extensions;

create function app.drives(p_carpool_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.event_carpools c where c.id = p_carpool_id and c.driver_id = auth.uid());
end $$;
create function app.shows_moment(p_moment_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.event_moments m where m.id = p_moment_id and m.user_id = auth.uid());
end $$;
create function app.is_going(p_event_id uuid, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.event_rsvps a where a.event_id = p_event_id and a.user_id = p_user and a.status = 'going');
end $$;
-- People under 18 share lifts with people they follow alone, whom they know by name: else following one after the other would
-- tell who drives in hiding. p_mode is the one in which the lift was offered.
create function app.may_share_lift(p_driver uuid, p_rider uuid, p_mode text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_driver = p_rider, false)
    or (not app.counts_as_child(p_driver)
      or exists (select from public.follows f where f.follower_id = p_driver and f.following_id = p_rider))
    and (not app.counts_as_child(p_rider) or exists (
      select from public.follows f join public.profiles p on p.id = f.following_id
      where f.follower_id = p_rider and f.following_id = p_driver
        and app.goes_by_name(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at)));
end $$;
revoke all on function app.drives, app.shows_moment, app.is_going, app.may_share_lift from public;
grant execute on function app.drives, app.shows_moment, app.is_going to authenticated, service_role;

alter table event_roles enable row level security;
alter table event_updates enable row level security;
alter table event_lineup enable row level security;
alter table event_stages enable row level security;
alter table event_sessions enable row level security;
alter table event_speakers enable row level security;
alter table event_setlists enable row level security;
alter table event_now_playing enable row level security;
alter table event_vendors enable row level security;
alter table event_teams enable row level security;
alter table event_judge_scores enable row level security;
alter table event_playlists enable row level security;
alter table event_playlist_tracks enable row level security;
alter table event_track_votes enable row level security;
alter table event_polls enable row level security;
alter table event_poll_votes enable row level security;
alter table event_moments enable row level security;
alter table event_moment_views enable row level security;
alter table event_moment_reactions enable row level security;
alter table event_carpools enable row level security;
alter table event_carpool_requests enable row level security;
alter table tam_lift_clubs enable row level security;

revoke all on event_roles, event_updates, event_lineup, event_stages, event_sessions, event_speakers, event_setlists,
  event_now_playing, event_vendors, event_teams, event_judge_scores, event_playlists, event_playlist_tracks,
  event_track_votes, event_polls, event_poll_votes, event_moments, event_moment_views, event_moment_reactions,
  event_carpools, event_carpool_requests, tam_lift_clubs
from public, anon, authenticated;
grant all on event_roles, event_updates, event_lineup, event_stages, event_sessions, event_speakers, event_setlists,
  event_now_playing, event_vendors, event_teams, event_judge_scores, event_playlists, event_playlist_tracks,
  event_track_votes, event_polls, event_poll_votes, event_moments, event_moment_views, event_moment_reactions,
  event_carpools, event_carpool_requests, tam_lift_clubs
to service_role;

-- Everybody reads what is on the event page; only who watched, reacted or voted stays private, and nobody reads who asked for
-- a song, asks the crowd or shows a moment (app.event_posts).
grant select on event_updates, event_lineup, event_stages, event_sessions, event_speakers, event_setlists,
  event_now_playing, event_vendors, event_teams, tam_lift_clubs
to anon, authenticated;
grant select (id, playlist_id, track_id, platform, title, artist, thumbnail, duration_ms, votes, dedication, status, created_at)
  on event_playlist_tracks to anon, authenticated;
grant select (id, event_id, question, options, schedule_slot, votes, vote_counts, allow_multi_choice, ends_at, created_at)
  on event_polls to anon, authenticated;
grant select (id, event_id, media_url, media_type, caption, expires_at, view_count, created_at) on event_moments to anon, authenticated;
grant select on event_roles, event_judge_scores to authenticated;
-- Its maker is whoever looked for the first time.
grant select (id, event_id, created_at) on event_playlists to anon, authenticated;
-- Others' lifts are read as event_lifts alone: what stands here and not there would tell who drives, and from where, to those
-- whom they blocked.
grant select on event_poll_votes, event_carpool_requests to authenticated;
grant select (id, event_id, seats_available, seats_taken, departure_area, departure_time, return_trip, return_time, note, created_at)
  on event_carpools to authenticated;
-- Whoever works at a door on Fridays is found there.
create policy "a role is known to its holder and the author" on event_roles for select to authenticated
  using (user_id = (select auth.uid()) or app.is_event_author(event_id));
-- Whoever reads the event reads its programme, and what its team announced: what was taken down may hold somebody's number.
create policy read on event_updates for select
  using ((not withheld or author_id = (select auth.uid())) and (exists (select from events e where e.id = event_updates.event_id) or event_id = any ((select app.team_event_ids())::uuid[])));
create policy read on event_lineup for select
  using (deleted_at is null and exists (select from events e where e.id = event_lineup.event_id));
create policy read on event_stages for select
  using (exists (select from events e where e.id = event_stages.event_id));
create policy read on event_sessions for select
  using (exists (select from events e where e.id = event_sessions.event_id));
create policy read on event_speakers for select
  using (exists (select from events e where e.id = event_speakers.event_id));
create policy read on event_setlists for select
  using (exists (select from events e where e.id = event_setlists.event_id));
create policy read on event_now_playing for select
  using (exists (select from events e where e.id = event_now_playing.event_id));
-- A stall names its telephone.
create policy read on event_vendors for select
  using (exists (select from events e where e.id = event_vendors.event_id));
create policy read on event_teams for select
  using (exists (select from events e where e.id = event_teams.event_id));
-- One person's scores would tell at which evenings they judged. Everybody reads what each team got (team_scores).
create policy "managers read who gave what" on event_judge_scores for select to authenticated
  using (app.can_manage_event(event_id));
create policy read on event_playlists for select using (true);
create policy read on event_playlist_tracks for select using (added_by = (select auth.uid()) or not withheld and exists (
  select from event_playlists p where p.id = playlist_id and ((select true from events e where e.id = p.event_id and e.deleted_at is null)
    or p.event_id = any ((select app.open_team_event_ids())::uuid[]))));
create policy read on event_polls for select using ((select auth.uid()) in (author_id, created_by) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.open_team_event_ids())::uuid[])));
create policy read on event_poll_votes for select to authenticated using (user_id = (select auth.uid()));
create policy "a moment lasts a day" on event_moments for select
  using (user_id = (select auth.uid()) or expires_at > now() and not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
    or event_id = any ((select app.open_team_event_ids())::uuid[])));
-- The driver reads them as lift_requests, which names nobody too early.
create policy "riders see their own requests" on event_carpool_requests for select to authenticated
  using (rider_id = (select auth.uid()));
create policy read on tam_lift_clubs for select using (true);

-- The author alone builds the team, of people who are going or may, and holds no role in it: a stranger would be rung with any title.
-- Nobody locks in to a full house, which needs hands most. While the event is held back nobody joins: its team reads its new words, and
-- its guests don't.
grant insert, delete on event_roles to authenticated;
create policy "the author gives roles" on event_roles for insert to authenticated
  with check (app.is_event_author(event_id) and granted_by = (select auth.uid()) and user_id <> (select auth.uid())
    and exists (
      select from event_rsvps a
      where a.event_id = event_roles.event_id and a.user_id = event_roles.user_id and a.status in ('going', 'maybe'))
    and not exists (select from events e where e.id = event_roles.event_id and e.auto_hidden));
create policy "the author takes roles back" on event_roles for delete to authenticated
  using (app.is_event_author(event_id));
-- The team counts among those who came (app.came).
create trigger tell_counts after insert or delete on event_roles for each row execute function app.tell_change('counts');

-- Managers post updates under their own name, pin them and take them down; the text stays as it went out.
grant insert, delete, update (is_pinned) on event_updates to authenticated;
create policy "managers post updates" on event_updates for insert to authenticated
  with check (author_id = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers pin updates" on event_updates for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove updates" on event_updates for delete to authenticated
  using (app.can_manage_event(event_id));

-- Managers run the programme, the stalls and the contest.
grant insert, update, delete on event_lineup, event_stages, event_sessions, event_speakers, event_setlists,
  event_now_playing, event_vendors, event_teams
to authenticated;
create policy "managers run the line-up" on event_lineup for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "managers run the stages" on event_stages for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "managers run the sessions" on event_sessions for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "managers run the speakers" on event_speakers for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "managers run the setlists" on event_setlists for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "managers say what is playing" on event_now_playing for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "managers run the stalls" on event_vendors for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "managers run the teams" on event_teams for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "leaders hand in their project" on event_teams for update to authenticated
  using (leader_id = (select auth.uid())) with check (leader_id = (select auth.uid()));

grant insert, delete on event_judge_scores to authenticated;
create policy "managers score under their own name" on event_judge_scores for insert to authenticated
  with check (judge_id = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers remove scores" on event_judge_scores for delete to authenticated
  using (app.can_manage_event(event_id));

-- Anybody signed in asks for songs; moderators mark them played; moderators and the asker take them off.
grant insert, delete, update (status) on event_playlist_tracks to authenticated;
create policy "people ask for songs" on event_playlist_tracks for insert to authenticated
  with check (added_by = (select auth.uid()));
create policy "moderators mark songs" on event_playlist_tracks for update to authenticated
  using (app.can_moderate_event((select p.event_id from event_playlists p where p.id = playlist_id)));
create policy "moderators and the asker remove songs" on event_playlist_tracks for delete to authenticated
  using (added_by = (select auth.uid())
    or app.can_moderate_event((select p.event_id from event_playlists p where p.id = playlist_id)));

grant select on event_track_votes to authenticated;
create policy "own votes" on event_track_votes for select to authenticated using (user_id = (select auth.uid()));

-- Anybody signed in asks on a programme slot, managers on the polls tab. Everybody signed in may vote in the row:
-- the guard below lets through the voter's own choice and nothing else.
grant insert, update, delete on event_polls to authenticated;
create policy "people ask on the programme, managers on the polls tab" on event_polls for insert to authenticated
  with check (
    (author_id = (select auth.uid()) and created_by is null)
    or (created_by = (select auth.uid()) and author_id is null and app.can_manage_event(event_id)));
create policy "everybody signed in votes" on event_polls for update to authenticated using (true);
create policy "the maker and managers remove polls" on event_polls for delete to authenticated
  using ((select auth.uid()) in (author_id, created_by) or app.can_manage_event(event_id));

grant insert, delete on event_moments to authenticated;
create policy "people post moments" on event_moments for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "the author and moderators remove moments" on event_moments for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));

grant select, insert, update on event_moment_views to authenticated;
create policy "own views" on event_moment_views for all to authenticated
  using (viewer_id = (select auth.uid())) with check (viewer_id = (select auth.uid()));

-- Without a name, and whatever mode its giver is in by now: one that comes and goes with them would name them.
grant insert, select (id, moment_id, emoji, created_at) on event_moment_reactions to authenticated;
create policy "reactions are for the moment's author" on event_moment_reactions for select to authenticated
  using (user_id = (select auth.uid()) or app.shows_moment(moment_id));
create policy "people react while a moment lasts" on event_moment_reactions for insert to authenticated
  with check (user_id = (select auth.uid())
    and exists (select from event_moments m where m.id = moment_id and m.expires_at > now()));

grant insert, update, delete on event_carpools to authenticated;
create policy "drivers run their own lift" on event_carpools for all to authenticated
  using (driver_id = (select auth.uid())) with check (driver_id = (select auth.uid()));

-- A rider asks and may step back until the driver has answered. Only the driver's functions change the status.
grant insert, delete on event_carpool_requests to authenticated;
create policy "riders ask for a seat" on event_carpool_requests for insert to authenticated
  with check (rider_id = (select auth.uid()));
create policy "riders step back while pending" on event_carpool_requests for delete to authenticated
  using (rider_id = (select auth.uid()) and status = 'pending');

-- Triggers

-- Two screens read two columns: each text stands in both.
create function app.fill_event_update() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.message := coalesce(nullif(btrim(new.message), ''), nullif(btrim(new.body), ''));
  new.body := coalesce(nullif(btrim(new.body), ''), new.message);
  if new.message is null then
    raise exception 'invalid input: an update needs a text' using errcode = '22023';
  end if;
  if app.is_client() then
    new.created_at := now();
    new.withheld := false;
  end if;
  return new;
end $$;
create trigger a_guard before insert on event_updates for each row execute function app.fill_event_update();
-- Its author reads so, instead of counting on guests who never heard. What is about safety reaches them in the app's own words.
create function app.refuse_unheard() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.events e
    where e.id = new.event_id and e.auto_hidden and not (new.update_type = 'safety' and app.is_held_back(e)))
  then
    raise exception 'permission denied: nobody else sees this Yolv for now, so nobody would hear of it' using errcode = '42501';
  end if;
  return new;
end $$;
revoke execute on function app.refuse_unheard from public;
create trigger b_unheard before insert on event_updates for each row when (app.is_client()) execute function app.refuse_unheard();
create trigger tell after insert or delete on event_updates for each row execute function app.tell_change('updates');

-- One act at a time: the earlier one ends first, so that listeners hear the end before the new row.
-- The lock on the event keeps two managers from starting an act at the same moment.
create function app.end_earlier_act() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = new.event_id for no key update;
  update public.event_now_playing n set is_active = false, ended_at = now()
  where n.event_id = new.event_id and n.is_active;
  return new;
end $$;
create trigger end_earlier_act before insert on event_now_playing
  for each row when (new.is_active) execute function app.end_earlier_act();
create trigger tell after insert or update or delete on event_now_playing
  for each row execute function app.tell_change('playing');
create trigger tell after insert or update or delete on event_lineup for each row execute function app.tell_change('programme');
-- Who is on is called as in the line-up.
create function app.rename_act_on() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.event_now_playing n set artist_name = new.name where n.lineup_id = new.id and n.artist_name = old.name;
  return null;
end $$;
create trigger rename_act_on after update of name on event_lineup for each row
  when (old.name <> new.name) execute function app.rename_act_on();
create trigger tell after insert or update or delete on event_sessions for each row execute function app.tell_change('programme');
create trigger tell after insert or update or delete on event_stages for each row execute function app.tell_change('stalls');
create trigger tell after insert or update or delete on event_vendors for each row execute function app.tell_change('stalls');

-- A session's followers are told in the write that first sets it live, of at most ten sessions of an event an hour. On the new day of an
-- event that was put off it begins anew.
create function app.note_live_session() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.went_live_at := case when tg_op = 'UPDATE' and (not new.is_live or old.is_live or old.went_live_at > now() - interval '12 hours')
    then old.went_live_at end;
  if new.is_live then
    new.went_live_at := coalesce(new.went_live_at, now());
  end if;
  return new;
end $$;
create trigger a_guard before insert or update on event_sessions for each row execute function app.note_live_session();

create function app.tell_live_session() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.went_live_at is distinct from old.went_live_at and app.use_up(new.event_id::text, 'live sessions', '1 hour') <= 10 then
    perform app.tell_followers('session_starting', new.id, new.event_id);
  end if;
  return null;
end $$;
create trigger tell_followers after insert or update of is_live on event_sessions
  for each row when (new.went_live_at is not null) execute function app.tell_live_session();

-- A leader who is no manager changes the project and nothing else, and a team stays at its event: a leader would take one of their own
-- making into any contest.
create function app.guard_event_team() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.event_teams := old;
begin
  if not app.is_client() then
    return new;
  elsif app.can_manage_event(old.event_id) then
    new.event_id := old.event_id;
    return new;
  end if;
  kept.project_title := new.project_title;
  kept.project_desc := new.project_desc;
  kept.project_url := new.project_url;
  kept.demo_url := new.demo_url;
  kept.tech_stack := new.tech_stack;
  kept.submitted := new.submitted;
  kept.submitted_at := new.submitted_at;
  return kept;
end $$;
create trigger a_guard before update on event_teams for each row execute function app.guard_event_team();

-- The name shown is the judge's username, whatever the phone sent: never an e-mail address.
create function app.name_judge() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.judge_name := coalesce((select p.username from public.profiles p where p.id = new.judge_id), 'Judge');
  return new;
end $$;
create trigger a_guard before insert on event_judge_scores for each row execute function app.name_judge();

create function app.guard_new_track() returns trigger
language plpgsql set search_path = '' as $$
begin
  if app.is_client() then
    new.votes := 0;
    new.status := 'requested';
    new.created_at := now();
  end if;
  return new;
end $$;
create trigger a_guard before insert on event_playlist_tracks for each row execute function app.guard_new_track();

create function app.count_track_vote() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- While an account goes, its playlists may be gone before their songs.
  update public.event_playlist_tracks t set votes = t.votes + case tg_op when 'INSERT' then 1 else -1 end
  where t.id = coalesce(new.track_id, old.track_id)
    and exists (select from public.event_playlists p where p.id = t.playlist_id);
  return null;
end $$;
create trigger count_vote after insert or delete on event_track_votes
  for each row execute function app.count_track_vote();

-- Phones send the whole map of votes. This takes over the caller's own choice from it and leaves everybody else's
-- vote as stored, so two people voting at the same moment both count.
create function app.with_own_choice(p_poll public.event_polls, p_sent jsonb) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me text := app.pseudonym(auth.uid(), 'poll ' || p_poll.id);
  votes jsonb := p_poll.votes;
  choice text;
  before text;
begin
  select listed.option into choice
  from jsonb_array_elements_text(p_poll.options) with ordinality listed (option, place)
  where (p_sent -> listed.option) ? auth.uid()::text
  order by listed.place
  limit 1;
  -- Only what changes is built anew: with thousands of voters the rest takes a second, in which nobody else votes.
  for before in select stored.option from jsonb_each(votes) stored (option, voters) where stored.voters ? me loop
    votes := jsonb_set(votes, array[before], (votes -> before) - me);
  end loop;
  return case when choice is null then votes
    else jsonb_set(votes, array[choice], coalesce(votes -> choice, '[]') || to_jsonb(me)) end;
end $$;
revoke all on function app.with_own_choice from public;
grant execute on function app.with_own_choice to authenticated, service_role;

create function app.guard_poll() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.event_polls := old;
begin
  if tg_op = 'INSERT' then
    if jsonb_typeof(new.options) <> 'array' or jsonb_array_length(new.options) not between 2 and 8 then
      raise exception 'invalid input: a poll has 2 to 8 options' using errcode = '22023';
    end if;
    if exists (select from jsonb_array_elements_text(new.options) option where char_length(option) > 100) then
      raise exception 'invalid input: an option has at most 100 letters' using errcode = '22023';
    end if;
    if app.is_client() then
      new.votes := '{}';
      new.vote_counts := '{}';
      new.created_at := now();
    end if;
    return new;
  end if;
  if not app.is_client() then
    return new;
  end if;
  -- While one request votes in all polls of the country, nobody else votes in any.
  if nullif(current_setting('app.voted_poll', true), '') <> old.id::text then
    raise exception 'invalid input: one poll at a time' using errcode = '22023';
  end if;
  perform set_config('app.voted_poll', old.id::text, true);
  kept.votes := app.with_own_choice(old, new.votes);
  return kept;
end $$;
create trigger a_guard before insert or update on event_polls for each row execute function app.guard_poll();
create trigger tell after insert or delete or update of votes, vote_counts on event_polls
  for each row execute function app.tell_change('polls');

create function app.count_poll_vote() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  vote public.event_poll_votes := coalesce(new, old);
  more integer := case tg_op when 'INSERT' then 1 else -1 end;
begin
  update public.event_polls p set vote_counts = array(
    select coalesce(p.vote_counts[place + 1], 0) + case when vote.option_ids @> to_jsonb(place) then more else 0 end
    from generate_series(0, jsonb_array_length(p.options) - 1) place)
  where p.id = vote.poll_id;
  return null;
end $$;
create trigger count_vote after insert or delete on event_poll_votes
  for each row execute function app.count_poll_vote();

create function app.guard_new_moment() returns trigger
language plpgsql set search_path = '' as $$
begin
  if app.is_client() then
    new.view_count := 0;
    new.created_at := now();
    new.expires_at := least(new.expires_at, now() + interval '24 hours');
  end if;
  return new;
end $$;
create trigger a_guard before insert on event_moments for each row execute function app.guard_new_moment();
create trigger tell after insert or delete on event_moments for each row execute function app.tell_change('moments');

-- Until everybody is home: from a camp site they drive on the morning after.
create function app.needs_lifts(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e where e.id = p_event_id and (app.event_end(e) > now() - interval '1 day') is not false);
end $$;

-- Does the other one still wait there? After a single night whoever hasn't asked for a seat since is home six hours later, and a notice
-- would tell them of a block alone.
create function app.counts_on_seat(p_seat event_carpool_requests, p_event events) returns boolean
language sql stable as $$
  select p_seat.created_at > now() - interval '6 hours' or (app.event_end(p_event) > now() - case
    when app.event_end(p_event) - app.event_start(p_event) > interval '18 hours' then interval '1 day' else interval '6 hours' end) is not false
$$;
revoke all on function app.needs_lifts, app.counts_on_seat from public;

create function app.guard_carpool_request() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  offer public.event_carpools;
begin
  select * into offer from public.event_carpools c where c.id = new.carpool_id;
  new.event_id := coalesce(offer.event_id, new.event_id);
  new.status := 'pending';
  new.withheld := false; -- it rings the driver
  if new.rider_id = offer.driver_id then
    raise exception 'permission denied: this is your own lift' using errcode = '42501';
  elsif not app.needs_lifts(new.event_id) then
    raise exception 'permission denied: this event is over' using errcode = '42501';
  end if;
  if not app.may_share_lift(offer.driver_id, new.rider_id, offer.identity_mode) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  -- Who drives under an alias would be known by the refusal: the request stays, and they don't see it.
  if app.is_blocked(new.rider_id, offer.driver_id) and exists (
    select from public.profiles p where p.id = offer.driver_id
      and app.goes_by_name(p.identity_mode, offer.identity_mode, p.is_beacon_active, p.beacon_expires_at)) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger a_guard before insert on event_carpool_requests
  for each row when (app.is_client()) execute function app.guard_carpool_request();

create function app.count_seats() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more integer := coalesce((new.status <> 'declined')::integer, 0) - coalesce((old.status <> 'declined')::integer, 0);
begin
  if more <> 0 then
    update public.event_carpools c set seats_taken = c.seats_taken + more where c.id = coalesce(new.carpool_id, old.carpool_id);
  end if;
  return null;
end $$;
create trigger count_seats after insert or update of status or delete on event_carpool_requests
  for each row execute function app.count_seats();
create trigger a_guard before insert or update on event_carpools for each row when (app.is_client())
  execute function app.keep_stored('{"seats_taken": 0}', 'event_id', 'driver_id', 'identity_mode', 'withheld');

create trigger b_called_off before insert on event_carpool_requests for each row when (app.is_client())
  execute function app.refuse_called_off();
-- Nothing begins there, and nobody is rung for it: a co-host may not have heard yet.
create trigger b_called_off before insert or update of is_live on event_sessions
  for each row when (new.is_live and app.is_client()) execute function app.refuse_called_off();
create trigger b_called_off before insert on event_now_playing
  for each row when (new.is_active and app.is_client()) execute function app.refuse_called_off();

-- Functions

create function post_event_update(p_event_id uuid, p_author uuid, p_message text, p_type text default 'general')
returns event_updates
language plpgsql set search_path = '' as $$
declare
  stored public.event_updates;
begin
  perform app.require_self(p_author);
  insert into public.event_updates (event_id, author_id, message, update_type)
  values (p_event_id, p_author, p_message, coalesce(p_type, 'general'))
  returning id, event_id, p_author, message, body, content, update_type, media_url, is_pinned, created_at into stored;
  return stored;
end $$;

-- Two first visitors at once get the same playlist.
create function get_or_create_playlist(p_event_id uuid, p_user_id uuid) returns event_playlists
language plpgsql security definer set search_path = '' as $$
declare
  playlist public.event_playlists;
begin
  perform app.require_self(p_user_id);
  select * into playlist from public.event_playlists p where p.event_id = p_event_id;
  if not found then
    insert into public.event_playlists (event_id, created_by) values (p_event_id, p_user_id)
    on conflict (event_id) do nothing;
    select * into playlist from public.event_playlists p where p.event_id = p_event_id;
  end if;
  playlist.created_by := null;
  return playlist;
end $$;

create function vote_track(p_track_id uuid, p_user_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.event_track_votes (track_id, user_id) values (p_track_id, p_user_id) on conflict do nothing;
  return (select t.votes from public.event_playlist_tracks t where t.id = p_track_id);
end $$;

create function unvote_track(p_track_id uuid, p_user_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.event_track_votes v where v.track_id = p_track_id and v.user_id = p_user_id;
  return (select t.votes from public.event_playlist_tracks t where t.id = p_track_id);
end $$;

create function create_event_poll(p_event_id uuid, p_author_id uuid, p_question text, p_options jsonb)
returns event_polls
language plpgsql set search_path = '' as $$
declare
  stored public.event_polls;
begin
  perform app.require_self(p_author_id);
  insert into public.event_polls (event_id, author_id, question, options)
  values (p_event_id, p_author_id, p_question, p_options)
  returning id, event_id, question, options, p_author_id, schedule_slot, votes, vote_counts, null, allow_multi_choice,
    ends_at, created_at into stored;
  return stored;
end $$;

-- What the caller chose in the programme's polls, whose voters are known to nobody.
create function my_poll_choices(p_event_id uuid) returns table (poll_id uuid, choice text)
language sql stable security definer set search_path = '' as $$
  select p.id, picked.option
  from public.event_polls p, jsonb_each(p.votes) picked (option, voters)
  where p.event_id = p_event_id and picked.voters ? app.pseudonym(auth.uid(), 'poll ' || p.id)::text
$$;

-- Serves both forms of poll: p_votes, the map of a programme poll, may change one's choice again and again;
-- p_option_ids, the text of a JSON list of indexes, is a vote on the polls tab and final.
create function cast_poll_vote(
  p_poll_id uuid, p_votes jsonb default null, p_user_id uuid default null, p_option_ids text default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  poll public.event_polls;
  picks integer[];
begin
  perform app.require_self(coalesce(p_user_id, me));
  select * into poll from public.event_polls p where p.id = p_poll_id;
  if poll.id is null then
    raise exception 'invalid input: this poll is gone' using errcode = '22023';
  end if;

  if p_option_ids is null then
    if jsonb_typeof(p_votes) is distinct from 'object' then
      raise exception 'invalid input: no choice was sent' using errcode = '22023';
    end if;
    update public.event_polls p set votes = app.with_own_choice(p, p_votes)
    where p.id = p_poll_id
    returning * into poll;
    return jsonb_build_object('counts', (
      select jsonb_agg(jsonb_array_length(coalesce(poll.votes -> listed.option, '[]')) order by listed.place)
      from jsonb_array_elements_text(poll.options) with ordinality listed (option, place)));
  end if;

  picks := array(select distinct pick::integer from jsonb_array_elements_text(p_option_ids::jsonb) pick);
  if cardinality(picks) = 0 or not picks <@ array(select generate_series(0, jsonb_array_length(poll.options) - 1)) then
    raise exception 'invalid input: no such option' using errcode = '22023';
  end if;
  if cardinality(picks) > 1 and not poll.allow_multi_choice then
    raise exception 'invalid input: this poll takes one choice' using errcode = '22023';
  end if;
  insert into public.event_poll_votes (poll_id, user_id, option_ids) values (p_poll_id, me, to_jsonb(picks))
  on conflict (poll_id, user_id) do nothing;
  if not found then
    raise exception 'permission denied: you have voted already' using errcode = '42501';
  end if;
  return (select jsonb_build_object('counts', p.vote_counts) from public.event_polls p where p.id = p_poll_id);
end $$;

-- What somebody watched, told once when they close it: each showing counts, but the author's own, and ten of a person and day.
create function see_moments(p_moment_ids uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  shown uuid[] := app.first_of(p_moment_ids, 200);
begin
  -- Many close theirs at once: in one order, so that none waits for another.
  perform from public.event_moments m where m.id = any (shown) order by m.id for no key update;
  insert into public.event_moment_views (moment_id, viewer_id)
  select m.id, auth.uid() from public.event_moments m where m.id = any (shown) and m.user_id <> auth.uid()
  on conflict do nothing;
  update public.event_moments m set view_count = m.view_count + s.times
  from (
    select s.id, least(s.times, greatest(10 + s.times - app.use_up(auth.uid()::text, 'moment ' || s.id, '1 day', s.times), 0)) as times
    from (select id, count(*) as times from unnest(shown) id group by id order by id) s) s
  where m.id = s.id and m.user_id <> auth.uid();
end $$;

-- The first answer stands. A full car is the driver's own decision. Whoever disappeared after they asked isn't accepted: a driver whose
-- list still stands open would read their name; nor anybody weeks after the night, who would be named for nothing, or to one that is off:
-- whoever heard so would read that they have a seat.
create function app.answer_carpool_request(p_request_id uuid, p_driver_id uuid, p_status text) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_driver_id);
  if p_status = 'accepted' and exists (
    select from public.event_carpool_requests r join public.events e on e.id = r.event_id
    where r.id = p_request_id and r.status = 'pending' and e.status <> 'published' and (app.event_start(e) < now()) is not true)
  then
    raise exception 'permission denied: this event was called off' using errcode = '42501';
  end if;
  update public.event_carpool_requests r set status = p_status
  from public.event_carpools c
  where r.id = p_request_id and r.status = 'pending' and c.id = r.carpool_id and c.driver_id = p_driver_id
    and (p_status = 'declined' or not r.withheld and app.needs_lifts(c.event_id));
  -- The same answer once more: the first one's way back broke off.
  if not found and not exists (
    select from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where r.id = p_request_id and r.status = p_status and c.driver_id = p_driver_id
  ) then
    raise exception 'permission denied: this request is not open to you' using errcode = '42501';
  end if;
  return true;
end $$;
revoke all on function app.answer_carpool_request from public;

create function accept_carpool_request(p_request_id uuid, p_driver_id uuid) returns boolean
language sql security definer set search_path = '' as $$
  select app.answer_carpool_request(p_request_id, p_driver_id, 'accepted')
$$;

create function decline_carpool_request(p_request_id uuid, p_driver_id uuid) returns boolean
language sql security definer set search_path = '' as $$
  select app.answer_carpool_request(p_request_id, p_driver_id, 'declined')
$$;

revoke all on function post_event_update, get_or_create_playlist, vote_track, unvote_track,
  create_event_poll, my_poll_choices, cast_poll_vote, see_moments, accept_carpool_request, decline_carpool_request
from public, anon, authenticated;
grant execute on function post_event_update, get_or_create_playlist, vote_track, unvote_track,
  create_event_poll, my_poll_choices, cast_poll_vote, see_moments, accept_carpool_request, decline_carpool_request
to authenticated, service_role;

-- Live updates. Full old rows where listeners filter changes and deletes by event.
alter publication supabase_realtime add table event_roles, event_updates, event_sessions;
create trigger tell_own_devices after delete on event_roles for each row execute function app.tell_own_devices();
alter table event_sessions replica identity full;
