-- The sport side of an event: guests, awards, teams, matches, predictions.
set search_path = public, extensions;

alter table event_guests enable row level security;
-- Where somebody young will be, and when, is for those who run the event, as a roster is.
create policy "everybody sees the guests who are adults" on event_guests for select
  using ((player_id is null or app.shows_career(player_id)) and app.speaks(event_id));
create policy "the event's team sees all guests" on event_guests for select to authenticated
  using (user_id = (select auth.uid()) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers tag guests" on event_guests for insert to authenticated
  with check (added_by = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers edit guests" on event_guests for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove guests" on event_guests for delete to authenticated
  using (app.can_manage_event(event_id));
create policy "whoever is tagged takes their name off" on event_guests for delete to authenticated
  using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on event_guests for each row when (app.is_client())
  execute function app.keep_stored('{"like_count": 0}', 'event_id', 'player_id', 'user_id', 'added_by');
create trigger tell after insert or delete or update of role, team_side on event_guests
  for each row execute function app.tell_change('tagged');

alter table event_guest_likes enable row level security;
create policy "one cheers for oneself" on event_guest_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));

create trigger count_row after insert or delete on event_guest_likes
  for each row execute function app.count_row('event_guests', 'like_count', 'guest_id');
create trigger a_guard before update on event_guest_likes for each row when (app.is_client())
  execute function app.keep_stored('{}', 'guest_id');

alter table event_awards enable row level security;
-- What somebody won tells where they were, in words of an organiser's choice: it is for them and the event's team, and a block
-- takes it off their profile. A club's is for everybody. Neither outlasts an event that was taken down.
create function app.is_awarded_across_block(p_event_id uuid, p_giver uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.id = p_event_id and array[e.author_id, p_giver] && app.blocked_ids());
end $$;
revoke execute on function app.is_awarded_across_block from public;
grant execute on function app.is_awarded_across_block to anon, authenticated;
create policy "winners see their awards, everybody those of clubs, managers drafts too" on event_awards for select
  using (is_published and case
      when recipient_user_id = (select auth.uid()) then not app.is_awarded_across_block(event_id, created_by)
        and not exists (select from event_removals r where r.event_id = event_awards.event_id and r.by_moderators)
      else recipient_user_id is null and recipient_club_id is not null
        and exists (select from events e where e.id = event_awards.event_id) end
    or app.can_manage_event(event_id));
create policy "managers give awards" on event_awards for insert to authenticated
  with check (created_by = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers edit awards" on event_awards for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers take awards back" on event_awards for delete to authenticated
  using (app.can_manage_event(event_id));
-- Its words and its hour stay: one award would bring those of a stranger anew each day, also to a child who no longer follows them.
create trigger a_guard before insert or update on event_awards for each row when (app.is_client())
  execute function app.keep_stored(
    '{}', 'event_id', 'created_by', 'award_label', 'award_icon', 'category', 'stat_label', 'season', 'notes', 'recipient_name',
    'recipient_club_name');

-- What an award is called is words as well: like lines, whoever neither knows its giver nor comes to the event is given three, and a
-- child none. One to a club is one to its owner, who has to live with it on the club's page; a player who comes, comes for the club.
create function app.refuse_fourth_award() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  winner constant uuid := coalesce(new.recipient_user_id, (select c.owner_id from public.clubs c where c.id = new.recipient_club_id));
begin
  if tg_op = 'UPDATE' and (new.recipient_user_id, new.recipient_club_id) is not distinct from (old.recipient_user_id, old.recipient_club_id)
      -- A child reads one only now that it is published, and may have stopped following its giver.
      and not (new.is_published and not old.is_published and app.is_child(winner))
    or winner is null or winner = auth.uid()
    -- Any friend brings others into a child's crew or club.
    or (case when app.is_child(winner) then app.may_reach(auth.uid(), winner) else app.has_let_in(winner, auth.uid()) end)
    or exists (select from public.event_rsvps a where a.event_id = new.event_id and a.user_id = winner and a.status in ('going', 'maybe'))
    or new.recipient_user_id is null and exists (
      select from public.club_memberships m join public.event_rsvps a on a.event_id = new.event_id and a.user_id = m.user_id
      where m.club_id = new.recipient_club_id and m.is_active and a.status in ('going', 'maybe'))
  then
    return new;
  elsif app.is_child(winner) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  elsif (select count(*) from public.event_awards w where w.recipient_user_id = winner and w.created_by = auth.uid()) >= 3
    -- One that was taken back has rung as well.
    or app.use_up(auth.uid()::text, 'awards to ' || winner, '30 days') > 3
  then
    raise exception 'permission denied: they have three awards of yours. Give them more once they have answered the event' using errcode = '42501';
  end if;
  return new;
end $$;
-- Others are refused by the row rules alone, which tell nothing of answers.
create trigger c_strangers before insert or update of recipient_user_id, recipient_club_id, is_published on event_awards for each row
when (coalesce(new.recipient_user_id, new.recipient_club_id) is not null and app.is_client() and app.can_manage_event(new.event_id))
execute function app.refuse_fourth_award();

create function app.count_trophies() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_for_clubs(
    case when tg_op <> 'INSERT' then old.recipient_club_id end, case when tg_op <> 'DELETE' then new.recipient_club_id end);
  return null;
end $$;
create trigger count_trophies after insert or delete or update of is_published, recipient_club_id on event_awards
  for each row execute function app.count_trophies();

-- The sport side of an event: everybody watches, the event's managers run it.

-- A goal leads from its match to the teams, a team that is removed to its matches: who changes any of it first takes the
-- event's turn, so that nobody waits for somebody who waits for them.
create function app.runs_match_day(p_event_id uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.can_manage_event(p_event_id) then
    return false;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('match day ' || p_event_id, 0));
  return true;
end $$;
grant execute on function app.runs_match_day to authenticated;

alter table event_sport_config enable row level security;
create policy "everybody watches" on event_sport_config for select using (true);
create policy "managers run it" on event_sport_config for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));

alter table sport_groups enable row level security;
create policy "everybody watches" on sport_groups for select using (true);
create policy "managers run it" on sport_groups for all to authenticated
  using (app.runs_match_day(event_id)) with check (app.runs_match_day(event_id));

alter table sport_teams enable row level security;
create policy "everybody watches" on sport_teams for select using (true);
create policy "managers run it" on sport_teams for all to authenticated
  using (app.runs_match_day(event_id)) with check (app.runs_match_day(event_id));
create trigger b_name before insert or update of name, short_name on sport_teams for each row
  execute function app.keep_names('name', 'short_name');
create trigger a_guard before insert or update on sport_teams for each row when (app.is_client())
  execute function app.keep_stored('{"won": 0, "drawn": 0, "lost": 0, "points": 0}', 'event_id');

-- Counted anew behind a lock: two teams of one club at the same event are one event, and one that was deleted, or called off before it
-- was played, is none.
create function app.count_for_clubs(variadic p_clubs uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  club uuid;
begin
  for club in select distinct c.id from public.clubs c where c.id = any (p_clubs) order by c.id loop
    perform from public.clubs where id = club for no key update;
    update public.clubs
    set events_count = (
      select count(distinct t.event_id) from public.sport_teams t join public.events e on e.id = t.event_id
      where t.club_id = club and e.deleted_at is null and (e.status <> 'cancelled' or t.won + t.drawn + t.lost > 0)),
      trophies_count = (
      select count(*) from public.event_awards w join public.events e on e.id = w.event_id
      where w.recipient_club_id = club and w.is_published and e.deleted_at is null)
    where id = club;
  end loop;
end $$;

create function app.count_club_events() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_for_clubs(
    case when tg_op <> 'INSERT' then old.club_id end, case when tg_op <> 'DELETE' then new.club_id end);
  return null;
end $$;
create trigger count_club_events after insert or delete or update of club_id on sport_teams
  for each row execute function app.count_club_events();

create function app.recount_clubs(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_for_clubs(variadic array(
    select t.club_id from public.sport_teams t where t.event_id = new.id and t.club_id is not null
    union
    select w.recipient_club_id from public.event_awards w where w.event_id = new.id and w.recipient_club_id is not null));
end $$;

-- Children play too: who is in which team is for those who run the event, and for each of them. Reading takes no turn.
alter table sport_athletes enable row level security;
create policy "the event's team sees who competes" on sport_athletes for select to authenticated
  using (user_id = (select auth.uid()) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers enter athletes" on sport_athletes for insert to authenticated
  with check (app.runs_match_day(event_id));
create policy "managers edit athletes" on sport_athletes for update to authenticated
  using (app.runs_match_day(event_id));
create policy "managers remove athletes" on sport_athletes for delete to authenticated
  using (app.runs_match_day(event_id));

alter table sport_matches enable row level security;
create policy "everybody watches" on sport_matches for select using (true);
create policy "managers run it" on sport_matches for all to authenticated
  using (app.runs_match_day(event_id)) with check (app.runs_match_day(event_id));

-- What is said about a match comes from its own event: managing one event gives no voice at another.
alter table sport_match_events enable row level security;
create policy "everybody watches" on sport_match_events for select using (true);
create policy "managers log incidents of their matches" on sport_match_events for all to authenticated
  using (app.runs_match_day(event_id))
  with check (
    app.runs_match_day(event_id)
    and exists (select from sport_matches m where m.id = match_id and m.event_id = sport_match_events.event_id));

alter table sport_live_commentary enable row level security;
-- Whoever writes it is told so: it may say which child is hurt, and where they wait.
create policy "the event's team reads it" on sport_live_commentary for select to authenticated
  using ((not withheld or author_id = (select auth.uid())) and event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers comment on their matches" on sport_live_commentary for insert to authenticated
  with check (
    author_id = (select auth.uid()) and app.can_manage_event(event_id)
    and exists (select from sport_matches m where m.id = match_id and m.event_id = sport_live_commentary.event_id));
create trigger a_guard before insert on sport_live_commentary for each row when (app.is_client())
  execute function app.keep_stored('{"withheld": false}');
create policy "managers remove commentary" on sport_live_commentary for delete to authenticated
  using (app.can_manage_event(event_id));

alter table sport_media enable row level security;
-- Children play: their pictures go with the event.
create policy "everybody watches" on sport_media for select using ((not withheld or uploader_id = (select auth.uid()))
  and (exists (select from events e where e.id = sport_media.event_id) or event_id = any ((select app.team_event_ids())::uuid[])));
create policy "managers add pictures of their matches" on sport_media for insert to authenticated
  with check (
    uploader_id = (select auth.uid()) and app.can_manage_event(event_id)
    and (match_id is null
      or exists (select from sport_matches m where m.id = match_id and m.event_id = sport_media.event_id)));
create policy "managers edit captions" on sport_media for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove pictures" on sport_media for delete to authenticated
  using (app.can_manage_event(event_id));
create trigger a_guard before insert or update on sport_media for each row when (app.is_client())
  execute function app.keep_stored(
    '{"likes_count": 0, "withheld": false}', 'event_id', 'match_id', 'uploader_id', 'media_url', 'media_type', 'minute');

alter table sport_media_likes enable row level security;
create policy "one likes for oneself" on sport_media_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));

create function app.count_sport_media_likes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op <> 'INSERT' then
    update public.sport_media set likes_count = likes_count - 1 where id = old.media_id;
  end if;
  if tg_op <> 'DELETE' then
    update public.sport_media set likes_count = likes_count + 1 where id = new.media_id;
  end if;
  return null;
end $$;
create trigger count_likes after insert or delete or update of media_id on sport_media_likes
  for each row execute function app.count_sport_media_likes();

-- Answers how many like it by now: the caller may have done so already, on another device.
create function like_match_photo(p_photo_id uuid, p_on boolean) returns integer
language plpgsql set search_path = '' as $$
begin
  if p_on then
    insert into public.sport_media_likes (media_id, user_id) values (p_photo_id, auth.uid()) on conflict do nothing;
  else
    delete from public.sport_media_likes l where l.media_id = p_photo_id and l.user_id = auth.uid();
  end if;
  return coalesce((select m.likes_count from public.sport_media m where m.id = p_photo_id), 0);
end $$;
revoke execute on function like_match_photo from public, anon;
grant execute on function like_match_photo to authenticated, service_role;

alter table sport_individual_results enable row level security;
create policy "everybody watches" on sport_individual_results for select using (true);
create policy "managers run it" on sport_individual_results for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));

alter table sport_league_table enable row level security;
create policy "everybody watches" on sport_league_table for select using (true);
create policy "managers enter teams" on sport_league_table for insert to authenticated
  with check (app.can_manage_event(event_id));
create policy "managers group teams" on sport_league_table for update to authenticated
  using (app.can_manage_event(event_id));

alter table sport_top_performers enable row level security;
create policy "everybody watches" on sport_top_performers for select using (true);
create policy "managers run it" on sport_top_performers for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));

-- It goes with its event: names and words may be what that was taken down for.
create policy "read with its event" on sport_groups as restrictive for select using (
  (select true from events e where e.id = sport_groups.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "read with its event" on sport_teams as restrictive for select using (
  (select true from events e where e.id = sport_teams.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "read with its event" on sport_matches as restrictive for select using (
  (select true from events e where e.id = sport_matches.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "read with its event" on sport_match_events as restrictive for select using (
  (select true from events e where e.id = sport_match_events.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "read with its event" on sport_individual_results as restrictive for select using (
  (select true from events e where e.id = sport_individual_results.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "read with its event" on sport_league_table as restrictive for select using (
  (select true from events e where e.id = sport_league_table.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "read with its event" on sport_top_performers as restrictive for select using (
  (select true from events e where e.id = sport_top_performers.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));

-- What happens at an event leads to its own athletes alone: notices name them, and their figures follow from it. Else anybody could
-- find out in a match of their own who the children of another event are, and show them the red card.
create function app.refuse_foreign_athlete() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from unnest(tg_argv) place join public.sport_athletes a on a.id = (to_jsonb(new) ->> place)::uuid
    where a.event_id <> new.event_id)
  then
    raise exception 'invalid input: this athlete does not compete here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger b_own_athletes before insert or update of event_id, home_athlete_id, away_athlete_id on sport_matches for each row
when (coalesce(new.home_athlete_id, new.away_athlete_id) is not null)
execute function app.refuse_foreign_athlete('home_athlete_id', 'away_athlete_id');
create trigger b_own_athletes before insert or update of event_id, athlete_id on sport_match_events for each row
when (new.athlete_id is not null) execute function app.refuse_foreign_athlete('athlete_id');
create trigger b_own_athletes before insert or update of event_id, athlete_id on sport_individual_results for each row
when (new.athlete_id is not null) execute function app.refuse_foreign_athlete('athlete_id');

alter table sport_event_followers enable row level security;
create policy "one follows for oneself" on sport_event_followers for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));
create trigger tell_counts after insert or delete on sport_event_followers
  for each row execute function app.tell_change('counts');

alter table match_predictions enable row level security;
create policy "a guess is one's own" on match_predictions for select to authenticated
  using (user_id = (select auth.uid()));

-- Functions: talent

-- Matches these athletes took part in: as a side, in a team that played, or with an incident.
create function app.matches_of(p_athletes uuid[]) returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
    select m.id from public.sport_athletes a
    join public.sport_matches m on m.event_id = a.event_id and m.status in ('live', 'half_time', 'completed')
      and (a.id in (m.home_athlete_id, m.away_athlete_id) or a.team_id in (m.home_team_id, m.away_team_id))
    where a.id = any (p_athletes)
    union
    select i.match_id from public.sport_match_events i where i.athlete_id = any (p_athletes);
end $$;

-- A sport in which nobody ever entered this person leaves no row behind.
create function recompute_career_stats(p_user_id uuid, p_sport_type text) returns player_career_stats
language plpgsql security definer set search_path = '' as $$
declare
  athletes uuid[] := array(
    select a.id from public.sport_athletes a
    join public.events e on e.id = a.event_id
    left join public.event_sport_config c on c.event_id = a.event_id
    where (a.user_id = p_user_id
        or a.player_id in (select p.id from public.players p where p.user_id = p_user_id))
      and lower(coalesce(nullif(e.sport_type, ''), c.sport_type, e.category)) = lower(p_sport_type));
  figures public.player_career_stats;
begin
  if not app.shows_figures(p_user_id) then
    return null;
  end if;
  select p_user_id, p_sport_type,
    count(*) filter (where i.event_type in ('goal', 'try')),
    count(*) filter (where i.event_type = 'assist'),
    count(*) filter (where i.event_type = 'yellow_card'),
    count(*) filter (where i.event_type = 'red_card'),
    (select count(*) from app.matches_of(athletes)),
    now()
  into figures.user_id, figures.sport_type, figures.goals, figures.assists, figures.yellow_cards,
    figures.red_cards, figures.matches_count, figures.last_updated
  from public.sport_match_events i where i.athlete_id = any (athletes);

  if cardinality(athletes) = 0 then
    delete from public.player_career_stats s where s.user_id = p_user_id and s.sport_type = p_sport_type;
    return figures;
  end if;
  insert into public.player_career_stats as s
    (user_id, sport_type, goals, assists, yellow_cards, red_cards, matches_count, last_updated)
  values (figures.user_id, figures.sport_type, figures.goals, figures.assists, figures.yellow_cards,
    figures.red_cards, figures.matches_count, figures.last_updated)
  on conflict (user_id, sport_type) do update set
    goals = excluded.goals, assists = excluded.assists, yellow_cards = excluded.yellow_cards,
    red_cards = excluded.red_cards, matches_count = excluded.matches_count, last_updated = excluded.last_updated
  returning s.* into figures;
  return figures;
end $$;

-- What notices say of a match

create function app.side_name(p_team uuid, p_athlete uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(
    (select t.name from public.sport_teams t where t.id = p_team),
    (select a.name from public.sport_athletes a where a.id = p_athlete));
end $$;

create function app.score_line(p_match sport_matches, p_home integer, p_away integer) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return format('%s %s – %s %s',
    app.side_name(p_match.home_team_id, p_match.home_athlete_id), p_home,
    p_away, app.side_name(p_match.away_team_id, p_match.away_athlete_id));
end $$;

-- Functions: elections and predictions

-- Votes of one competition are counted one after the other. A tie leaves the holder in office. However many clubs somebody
-- founds, theirs is one vote: that of the club that voted last.
create function cast_role_vote(p_competition uuid, p_role text, p_candidate uuid, p_club uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  needed integer;
  holder uuid;
  leader record;
begin
  if not app.owns_club(p_club) then
    raise exception 'permission denied: NOT_TEAM_REP' using errcode = '42501';
  end if;
  select coalesce(nullif(greatest(c.vote_threshold, 0), 0), 5) into needed
  from public.competitions c where c.id = p_competition for no key update;
  if not found then
    raise exception 'invalid input: no such competition' using errcode = '22023';
  end if;
  -- One stands by voting for oneself: nobody is put up there by others, under whatever name a competition has.
  if p_candidate is distinct from auth.uid() and not exists (
    select from public.tournament_role_votes v
    where v.competition_id = p_competition and v.role = p_role and v.candidate_id = p_candidate) then
    raise exception 'permission denied: this person does not stand' using errcode = '42501';
  end if;

  delete from public.tournament_role_votes v using public.clubs c
  where v.competition_id = p_competition and v.role = p_role
    and c.id = v.voter_club_id and c.owner_id = auth.uid() and c.id <> p_club;
  insert into public.tournament_role_votes as v (competition_id, role, candidate_id, voter_club_id)
  values (p_competition, p_role, p_candidate, p_club)
  on conflict (competition_id, role, voter_club_id)
  do update set candidate_id = excluded.candidate_id, created_at = now() where v.candidate_id <> excluded.candidate_id;

  select o.user_id into holder from public.tournament_officials o
  where o.competition_id = p_competition and o.role = p_role;
  select v.candidate_id, count(*)::integer as votes into leader
  from public.tournament_role_votes v
  where v.competition_id = p_competition and v.role = p_role
  group by v.candidate_id
  order by votes desc, (v.candidate_id = holder) desc nulls last, max(v.created_at)
  limit 1;

  if leader.votes >= needed and leader.candidate_id is distinct from holder then
    insert into public.tournament_officials (competition_id, role, user_id, votes_at_election)
    values (p_competition, p_role, leader.candidate_id, leader.votes)
    on conflict (competition_id, role) do update set
      user_id = excluded.user_id, votes_at_election = excluded.votes_at_election, elected_at = now();
  end if;
  -- The vote that seated somebody is as old as their office: sent again, because its answer got lost, it is told the same.
  return jsonb_build_object('leader_votes', leader.votes, 'threshold', needed, 'elected', exists (
    select from public.tournament_officials o
    join public.tournament_role_votes v using (competition_id, role)
    where o.competition_id = p_competition and o.role = p_role and o.user_id = p_candidate
      and v.voter_club_id = p_club and v.created_at = o.elected_at));
end $$;

-- After the last whistle, or once the event is over. A cup's later rounds are entered once it is known who plays them: of four teams
-- nobody has won before the third match.
create function app.is_played_out(p_event uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (select app.event_end(e) < now() from public.events e where e.id = p_event)
    or (select bool_and(m.status = 'completed')
          and count(*) >= (select count(*) - 1 from public.sport_teams t where t.event_id = p_event)
        from public.sport_matches m where m.event_id = p_event), false)
$$;

create function prediction_tally(p_event uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object(
      'total', coalesce(sum(guesses.number), 0), 'tally', coalesce(jsonb_object_agg(guesses.label, guesses.number), '{}'))
      || case when app.is_played_out(p_event) then '{"is_over": true}' else '{}'::jsonb end
    from (
      select coalesce(m.predicted_label, m.predicted_side) as label, count(*) as number
      from public.match_predictions m where m.event_id = p_event and (select app.speaks(p_event)) group by 1) guesses);
end $$;

create function cast_match_prediction(
  p_event uuid, p_side text, p_team uuid default null, p_label text default null, p_match uuid default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  label text := 'Draw';
begin
  if auth.uid() is null then
    raise exception 'permission denied: sign in to predict' using errcode = '42501';
  end if;
  if app.is_played_out(p_event) then
    raise exception 'invalid input: it has been played' using errcode = '22023';
  end if;
  if p_side is distinct from 'draw' then
    select t.name into label from public.sport_teams t where t.id = p_team and t.event_id = p_event;
    if not found then
      raise exception 'invalid input: this team does not play here' using errcode = '22023';
    end if;
  end if;
  if p_match is not null
    and not exists (select from public.sport_matches m where m.id = p_match and m.event_id = p_event) then
    raise exception 'invalid input: this match is not played here' using errcode = '22023';
  end if;
  insert into public.match_predictions
    (event_id, user_id, match_id, predicted_side, predicted_label, predicted_team_id)
  values (p_event, auth.uid(), p_match, p_side, label, case when p_side <> 'draw' then p_team end)
  on conflict (event_id, user_id) do update set
    match_id = excluded.match_id, predicted_side = excluded.predicted_side,
    predicted_label = excluded.predicted_label, predicted_team_id = excluded.predicted_team_id;
  return public.prediction_tally(p_event);
end $$;

-- Functions: running a sport event

-- Every match with two teams and both scores counts, finished or not; 3 points a win, 1 a draw.
create function app.renew_table(p_event_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  lines integer;
begin
  perform from public.events where id = p_event_id for no key update;

  delete from public.sport_league_table l
  where l.event_id = p_event_id
    and not exists (select from public.sport_teams t where t.id = l.team_id and t.event_id = p_event_id);

  with played as (
    select side.team_id, side.scored, side.conceded
    from public.sport_matches m
    cross join lateral (values
      (m.home_team_id, m.home_score, m.away_score),
      (m.away_team_id, m.away_score, m.home_score)) side (team_id, scored, conceded)
    where m.event_id = p_event_id and m.home_team_id <> m.away_team_id
      and m.home_score is not null and m.away_score is not null and m.status <> 'postponed'
  ), sums as (
    select t.id, t.name, t.group_id,
      count(r.team_id)::integer as games,
      count(*) filter (where r.scored > r.conceded)::integer as won,
      count(*) filter (where r.scored = r.conceded)::integer as drawn,
      count(*) filter (where r.scored < r.conceded)::integer as lost,
      coalesce(sum(r.scored), 0)::integer as scored,
      coalesce(sum(r.conceded), 0)::integer as conceded
    from public.sport_teams t left join played r on r.team_id = t.id
    where t.event_id = p_event_id
    group by t.id
  ), ranked as (
    select *, 3 * won + drawn as points, scored - conceded as difference,
      (max(won - lost) over () - (won - lost)) / 2.0 as behind,
      row_number() over (order by 3 * won + drawn desc, scored - conceded desc, scored desc, name, id)::integer as place
    from sums
  ), lines as (
    insert into public.sport_league_table as l
      (event_id, team_id, group_id, team_name, position, p, gp, w, d, t, l, gf, ga, gd, pf, pa, pd, sw, sl, gw, gl,
       pts, sr, gb, pct)
    select p_event_id, id, group_id, name, place, games, games, won, drawn, drawn, lost,
      scored, conceded, difference, scored, conceded, difference, scored, conceded, scored, conceded,
      points, round(scored::numeric / nullif(conceded, 0), 3), round(behind, 1), round(won::numeric / nullif(games, 0), 3)
    from ranked
    on conflict (event_id, team_id) do update set
      group_id = excluded.group_id, team_name = excluded.team_name, position = excluded.position,
      p = excluded.p, gp = excluded.gp, w = excluded.w, d = excluded.d, t = excluded.t, l = excluded.l,
      gf = excluded.gf, ga = excluded.ga, gd = excluded.gd, pf = excluded.pf, pa = excluded.pa, pd = excluded.pd,
      sw = excluded.sw, sl = excluded.sl, gw = excluded.gw, gl = excluded.gl,
      pts = excluded.pts, sr = excluded.sr, gb = excluded.gb, pct = excluded.pct
    returning 1
  ), teams as (
    update public.sport_teams t
    set won = r.won, drawn = r.drawn, lost = r.lost, points = r.points
    from ranked r where t.id = r.id
  )
  select count(*) into lines from lines;
  -- What was called off is an event of its clubs once it was played.
  if exists (select from public.events e where e.id = p_event_id and e.status = 'cancelled') then
    perform app.count_for_clubs(variadic array(select t.club_id from public.sport_teams t where t.event_id = p_event_id and t.club_id is not null));
  end if;
  return lines;
end $$;

create function recompute_league_table(p_event_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  if not app.runs_match_day(p_event_id) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  return app.renew_table(p_event_id);
end $$;

revoke all on all functions in schema app from public;
revoke all on function
  recompute_career_stats, cast_role_vote,
  cast_match_prediction, prediction_tally, recompute_league_table
from public, anon, authenticated;
grant execute on function
  recompute_career_stats, cast_role_vote,
  cast_match_prediction, prediction_tally, recompute_league_table
to authenticated, service_role;
grant execute on function prediction_tally to anon;
