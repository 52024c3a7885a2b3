-- Leaving the app: what ends, what is handed over, what is erased.
set search_path = public, extensions;

-- The coming events of somebody who leaves are off, and their guests hear of it.
create function app.call_off_events(p_user uuid) returns uuid[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  off uuid[];
begin
  delete from public.notifications n using public.events e
  where e.author_id = p_user and n.event_id = e.id and n.type = 'event_back';
  with called_off as (
    update public.events e set status = 'cancelled'
    where e.author_id = p_user and e.status = 'published' and e.deleted_at is null
      and (app.event_end(e) > now()) is not false
    returning e.id
  )
  select coalesce(array_agg(c.id), '{}') into off from called_off c;
  return off;
end $$;

-- Hides the account until it is erased some days later.
create function app.begin_leaving(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update public.profiles p set deletion_requested_at = now(), deleted_at = coalesce(p.deleted_at, now()),
    updated_at = now() -- the person's other devices hear of it
  where p.id = p_user and p.deletion_requested_at is null;
  if found then
    insert into app.leaving_people (user_id, events) values (p_user, app.call_off_events(p_user));
  end if;
end $$;
revoke execute on function app.begin_leaving from public;

-- On the device that asks; what the person does on their others says nothing of who holds this one.
create function has_just_signed_in() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from auth.sessions s
    where s.id::text = auth.jwt() ->> 'session_id' and s.user_id = auth.uid() and s.created_at > now() - interval '10 minutes')
$$;

create function request_deletion(p_user_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  perform app.begin_leaving(p_user_id);
  return exists (select from public.profiles p where p.id = p_user_id and p.deletion_requested_at is not null);
end $$;

-- Who changes their mind in time finds everything as it was, except for the bookings, gigs and lifts that others were told are off, and
-- for places that others have taken; guests hear that the coming events take place.
create function keep_account(p_user_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
begin
  perform app.require_self(p_user_id);
  if app.is_removed() then
    raise exception 'permission denied: this account was removed by a moderator' using errcode = '42501';
  end if;
  update public.profiles p set deletion_requested_at = null, deleted_at = null, updated_at = now()
  where p.id = p_user_id and p.deletion_requested_at is not null;
  for event in
    update public.events e set status = 'published'
    from app.leaving_people l
    where l.user_id = p_user_id and e.id = any (l.events) and e.status = 'cancelled' and e.deleted_at is null
      and (app.event_end(e) > now()) is not false
    returning e.*
  loop
    delete from public.notifications n where n.event_id = event.id and n.type = 'event_cancelled';
    perform app.tell_guests('event_back', event);
  end loop;
  -- The night that was called off for this may be over: a repeating event goes on after it.
  for event in
    select e.* from app.leaving_people l join public.events e on e.id = any (l.events)
    where l.user_id = p_user_id and e.is_recurring and e.next_event_id is null and e.status = 'cancelled' and e.deleted_at is null
  loop
    perform app.go_on_after(event);
  end loop;
  delete from app.leaving_people l where l.user_id = p_user_id;
  return exists (select from public.profiles p where p.id = p_user_id and p.deletion_requested_at is null);
end $$;

-- A crew outlives who founded it: whoever has been in it longest has it then, of those who don't hide, since everybody in it reads
-- whose it is. One without anybody else goes with them.
create function app.hand_over_crews(p_user uuid) returns void
language sql volatile security definer set search_path = '' as $$
  with heirs as (
    select distinct on (m.crew_id) m.id, m.crew_id, m.user_id
    from public.crews c join public.crew_members m on m.crew_id = c.id and m.user_id <> p_user
    join public.profiles p on p.id = m.user_id and p.deleted_at is null
    where c.owner_id = p_user
    order by m.crew_id, app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) desc, m.joined_at, m.id),
  named as (update public.crew_members m set role = 'owner' from heirs h where m.id = h.id)
  update public.crews c set owner_id = h.user_id from heirs h where c.id = h.crew_id
$$;

-- So does a club. Its owner stands in public with it, so it goes to adults alone whom anybody may find; without one it goes with its
-- founder, as do the founder's address, pictures and votes in any case.
create function app.hand_over_clubs(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  with heirs as (
    select distinct on (m.club_id) m.id, m.club_id, m.user_id
    from public.clubs c join public.club_memberships m on m.club_id = c.id and m.is_active and m.user_id <> p_user
    join public.profiles p on p.id = m.user_id and p.deleted_at is null and p.is_discoverable
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    where c.owner_id = p_user and not app.counts_as_child(p.id)
    order by m.club_id, m.joined_at, m.id),
  named as (update public.club_memberships m set role = 'owner' from heirs h where m.id = h.id),
  unsaid as (delete from public.tournament_role_votes v using heirs h where v.voter_club_id = h.club_id)
  update public.clubs c
  set owner_id = h.user_id, contact_email = null,
    logo_url = case when app.file_owner(c.logo_url) is distinct from p_user then c.logo_url end,
    banner_url = case when app.file_owner(c.banner_url) is distinct from p_user then c.banner_url end
  from heirs h where c.id = h.club_id;
end $$;

-- And a league, with its offices and votes: whoever its clubs have elected has it then, the head organiser first, else the owner of the
-- club that voted first. Who runs one stands in public as well.
create function app.hand_over_competitions(p_user uuid) returns void
language sql volatile security definer set search_path = '' as $$
  with heirs as (
    select distinct on (c.id) c.id as competition_id, p.id as user_id
    from public.competitions c cross join lateral (
      select o.user_id, case o.role when 'head_organizer' then 1 else 2 end as rank, o.elected_at as since
      from public.tournament_officials o where o.competition_id = c.id
      union all
      select club.owner_id, 3, v.created_at
      from public.tournament_role_votes v join public.clubs club on club.id = v.voter_club_id where v.competition_id = c.id) part
    join public.profiles p on p.id = part.user_id and p.id <> p_user and p.deleted_at is null and p.is_discoverable
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    where c.organizer_id = p_user and not app.counts_as_child(p.id)
    order by c.id, part.rank, part.since, p.id)
  update public.competitions c set organizer_id = h.user_id from heirs h where c.id = h.competition_id
$$;

-- Whom a moderator has removed runs nothing any more. Like whoever leaves they have a week, in which it may turn out to be a mistake.
create function app.replace_removed_founders() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  founder uuid;
begin
  for founder in
    select r.user_id from app.removed_people r
    where r.removed_at < now() - interval '7 days' and (
      exists (select from public.crews c where c.owner_id = r.user_id) or exists (select from public.clubs c where c.owner_id = r.user_id)
      or exists (select from public.competitions c where c.organizer_id = r.user_id))
  loop
    perform app.hand_over_crews(founder);
    perform app.hand_over_clubs(founder);
    perform app.hand_over_competitions(founder);
    update public.crew_members m set role = 'member' from public.crews c
    where m.user_id = founder and m.role = 'owner' and c.id = m.crew_id and c.owner_id <> founder;
    update public.club_memberships m set role = 'player' from public.clubs c
    where m.user_id = founder and m.role = 'owner' and c.id = m.club_id and c.owner_id <> founder;
  end loop;
end $$;
revoke execute on function app.hand_over_crews, app.hand_over_clubs, app.hand_over_competitions, app.replace_removed_founders from public;

-- What is about somebody without going with their account. An identity that they claimed would else be free for the next one
-- to claim, with its date of birth. Results of a competition stay, without leading to the person.
create function app.forget_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  unnamed constant uuid := gen_random_uuid();
begin
  perform app.hand_over_crews(p_user);
  perform app.hand_over_clubs(p_user);
  perform app.hand_over_competitions(p_user);
  -- Before what hangs on them is changed: a row changed and taken along in one go is missed by its own references.
  delete from public.events e where e.author_id = p_user;
  -- What they announced and judged in the team of others is the event's: guests go by it, and teams are ranked by it.
  update public.event_updates u set author_id = e.author_id, media_url = null
  from public.events e where u.author_id = p_user and e.id = u.event_id and not u.withheld;
  update public.sport_live_commentary c set author_id = e.author_id
  from public.events e where c.author_id = p_user and e.id = c.event_id and not c.withheld;
  update public.event_judge_scores s set judge_id = e.author_id, judge_name = 'Judge'
  from public.events e where s.judge_id = p_user and e.id = s.event_id;
  delete from public.event_guests g
  where g.user_id = p_user or g.player_id in (select p.id from public.players p where p.user_id = p_user);
  update public.sport_athletes a set player_id = null, photo_url = null
  where a.user_id = p_user or a.player_id in (select p.id from public.players p where p.user_id = p_user);
  -- A team keeps a copy of its club's members.
  update public.sport_teams t set players = (
    select coalesce(jsonb_agg(one.player order by one.place), '[]')
    from jsonb_array_elements(t.players) with ordinality one (player, place) where one.player ->> 'id' is distinct from p_user::text)
  where t.players @> jsonb_build_array(jsonb_build_object('id', p_user));
  delete from public.players p where p.user_id = p_user;
  delete from public.event_awards w where w.recipient_user_id = p_user;
  update public.event_playlist_tracks t set dedication = null where t.added_by = p_user;
  delete from public.reports r where r.target_type = 'user' and r.target_id = p_user;
  -- Their calls for help still wait for a moderator, without saying whose they were, and hide nothing by themselves.
  update public.reports r set reporter_id = null, gone_as = unnamed, counts = false
  where r.reporter_id = p_user and r.resolved_at is null and app.is_reported(r.target_type, r.target_id);
  update public.reel_reports r set reporter_id = null, gone_as = unnamed, counts = false
  where r.reporter_id = p_user and r.resolved_at is null;
  delete from app.gifts g where g.host_id = p_user;
  update public.notifications n set title = 'Your booking' from public.service_bookings b
  where b.provider_id = p_user and n.recipient_id = b.client_id and n.subject_id = b.id and n.type = 'booked';
  update app.questions q set things = array_remove(q.things, p_user::text) where p_user::text = any (q.things);
end $$;
revoke execute on function app.forget_person from public;

-- Large events outlast their host for some minutes: what thousands did there is cleared away by catch_up(), little by little, so
-- that no guest waits for it. Until then they are nobody's and deleted, and nothing is left in them but the title and the day that
-- guests are told when it is off.

create function app.nobody() returns uuid
language sql immutable
return '00000000-0000-4000-a000-000000000000'::uuid;

-- Takes a few rows of each table away from an event and answers how many there were. What a guest is busy with is left for the
-- next time, and who has to be told that it is off, or was, stays until then.
create function app.clear_event(p_event_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  has_untold constant boolean := exists (select from app.untold_guests u where u.subject_id = p_event_id);
  child record;
  cleared integer;
  total integer := 0;
begin
  for child in
    select c.conrelid::regclass as name, a.attname as key, c.confdeltype = 'n' as stays
    from pg_constraint c join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
    where c.contype = 'f' and c.confrelid = 'public.events'::regclass
      and not (has_untold and c.conrelid = any (
        '{public.event_rsvps,public.event_vibes,public.event_reminders,public.event_waitlist,public.event_followers,
          public.sport_event_followers,public.notifications}'::regclass[]))
    order by c.confdeltype desc, c.conrelid
  loop
    execute format('with few as materialized (select ctid as place from %1$s where %2$I = $1 limit 100 for update skip locked) ',
        child.name, child.key)
      || format(case when child.stays then 'update %1$s set %2$I = null' else 'delete from %1$s' end, child.name, child.key)
      || ' where ctid in (select place from few)' using p_event_id;
    get diagnostics cleared = row_count;
    total := total + cleared;
  end loop;
  return total;
end $$;

create function app.leave_large_events(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  large uuid[] := array(
    select e.id from (
      select o.id, app.has_many_guests(o) as has_untold, sum(o.rsvp_count + o.vibe_count + o.reaction_count + o.touchdown_count + o.echo_count)
        over (order by o.rsvp_count + o.vibe_count + o.reaction_count + o.touchdown_count + o.echo_count, o.id) as deeds
      from public.events o where o.author_id = p_user) e
    where e.deeds > 1000 or e.has_untold
    order by e.id);
  written text;
begin
  if large = '{}' then
    return;
  end if;
  -- Whom a host has booked is known by the host alone: they hear it now, and the other guests by catch_up().
  perform app.tell('event_cancelled', e.id, null, array(select app.booked_for(e)))
  from public.events e
  where e.id = any (large) and e.status = 'published' and e.deleted_at is null and (app.event_end(e) > now()) is not false;
  insert into auth.users (id) values (app.nobody()) on conflict do nothing;
  update public.profiles p set deleted_at = now(), is_discoverable = false where p.id = app.nobody() and p.deleted_at is null;
  select string_agg(format('%I = null', a.attname), ', ') into written
  from pg_attribute a
  where a.attrelid = 'public.events'::regclass and a.attnum > 0 and not a.attisdropped and not a.attnotnull
    and a.attname not in ('user_id', 'event_date', 'ends_on', 'deleted_at');
  execute format('update public.events set author_id = $1, status = ''deleted'', categories = ''{}'', %s where id = any ($2)', written)
  using app.nobody(), large;
  delete from public.notifications n where n.event_id = any (large) and n.type in ('event_back', 'event_day', 'event_changed');
  perform app.clear_event(id) from unnest(large) id;
end $$;

-- False while a cash-out is on its way, a complaint waits, or their place is in use: the account is hidden, and erased by a later run.
-- So it is for whoever has decided to stay since the daily run read who is due.
create function erase_account(p_user_id uuid, p_if_due boolean default false) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
declare
  reported uuid[];
  is_due boolean; -- their seven days to come back are over
  was_removed constant boolean := exists (select from app.removed_people r where r.user_id = p_user_id);
begin
  -- One at a time: two who had to do with each other would wait for one another.
  perform pg_advisory_xact_lock(hashtext('erase_account'));
  select p.deletion_requested_at < now() - interval '7 days' into is_due
  from public.profiles p where p.id = p_user_id for no key update;
  if p_if_due and is_due is not true then
    return false;
  end if;
  if exists (select from public.cashout_requests c where c.user_id = p_user_id and c.status in ('pending', 'processing'))
    -- A threat would be gone before a moderator has read it: they have the same days.
    or is_due is not true and (exists (select from app.reported_words w where w.author = p_user_id)
      -- Erased inside a full house, they would give their place to a friend at the door (app.keep_used_place).
      or exists (
        select from public.event_checkins c join public.event_rsvps a using (event_id, user_id) join public.events e on e.id = c.event_id
        where c.user_id = p_user_id and a.status = 'going' and (a.tier_id is not null or app.places_left(e) is not null)
          and app.uses_place(e, p_user_id)))
  then
    perform app.begin_leaving(p_user_id);
    return false;
  end if;
  -- Whoever has to do with them hears of it, unless they did when the account was hidden.
  update public.profiles p set deleted_at = now() where p.id = p_user_id and p.deleted_at is null;
  perform app.leave_large_events(p_user_id);
  -- Guests take what is theirs first and the event after it, to be counted. In the other order the two would wait for each other.
  perform from public.event_rsvps a join public.events e on e.id = a.event_id where e.author_id = p_user_id for update of a;
  perform from public.event_vibes v join public.events e on e.id = v.event_id where e.author_id = p_user_id for update of v;
  perform from public.event_reactions r join public.events e on e.id = r.event_id where e.author_id = p_user_id for update of r;
  perform from public.events e where e.author_id = p_user_id order by e.id for update;
  delete from public.notifications n where n.actor_id = p_user_id;
  perform app.call_off_events(p_user_id);
  perform app.forget_person(p_user_id);
  reported := array(select w.id from app.reported_words w where w.author = p_user_id);
  -- Everything that belongs to the account hangs on this one row.
  delete from auth.users u where u.id = p_user_id;
  -- A poll at somebody else's event stays, a card of another person, or a club that has a new owner: so does what was said against it.
  -- Their own events outlast them for some minutes at most, nobody reads any more where they had booked somebody to, and what went out of
  -- sight with somebody who was removed stays there.
  delete from app.reported_words w
  where w.id = any (reported)
    and (w.kind in ('event', 'booking') or was_removed and w.kind <> 'club' or not exists (select from app.reportable r where r.kind = w.kind and r.id = w.id));
  update app.reported_words w set pictures = '{}' where w.id = any (reported);
  delete from app.thrown_notices t where p_user_id in (t.recipient_id, t.actor_id);
  delete from app.amounts a where a.who = p_user_id::text;
  return true;
end $$;

revoke execute on function submit_report, get_moderation_queue, reported_content, moderate_content, run_jobs, catch_up, erase_account,
  request_deletion, keep_account, has_just_signed_in
from public, anon, authenticated;
grant execute on function submit_report, get_moderation_queue, reported_content, moderate_content, request_deletion, keep_account,
  has_just_signed_in
to authenticated, service_role;
grant execute on function run_jobs, catch_up, erase_account to service_role;
revoke execute on function
  app.weigh_vote, app.weigh_complaint, app.complain_again, app.may_hide, app.judge_anew, app.hide_reported_event, app.mark_newcomer, app.settle_newcomers,
  app.require_admin, app.cases, app.remove_person, app.restore_person,
  app.call_off_events, app.nobody, app.clear_event, app.leave_large_events, app.count_changed_scores
from public;
