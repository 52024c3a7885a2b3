-- The guests at an event: their number, and lists. Guests in ghost mode are counted, and listed under an alias or not at all.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Triggers

create function app.broadcast_block() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  block public.user_blocks := coalesce(new, old);
begin
  perform app.broadcast_name_in_posts(p.id), case when p.share_events and p.is_discoverable then app.broadcast_guest_lists(p.id) end
  from public.profiles p
  where p.id in (block.blocker_id, block.blocked_id) and p.deleted_at is null and not app.is_child(p.id)
    and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at);
  return null;
end $$;

-- Functions

-- Updates open guest lists when a user becomes visible or invisible there, or a block is made. Only events where strangers may read the
-- name get a broadcast: a broadcast to all of them would list the user's evenings.
create function app.broadcast_guest_lists(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('event:' || known.event_id, known.kind)
  from (
    select c.event_id, 'presence' as kind from public.live_checkins c
    where c.user_id = p_user and c.checked_in_at > now() - interval '6 hours' and c.identity_mode is distinct from 'ghost'
    union
    select r.event_id, 'guests' from public.event_rsvps r join public.events e on e.id = r.event_id
    where r.user_id = p_user and r.status = 'going' and e.ends_on >= app.today() - 1
      and r.identity_mode is distinct from 'ghost') known;
end $$;

create function app.broadcast_visibility(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- Children appear only in friends' lists. A broadcast would show strangers where a child is who has just switched to ghost mode.
  if app.is_child(new.id) then
    return;
  end if;
  if old.share_events and old.is_discoverable or new.share_events and new.is_discoverable then
    perform app.broadcast_guest_lists(new.id);
  end if;
  perform app.broadcast_name_in_posts(new.id);
end $$;

-- Returns an event's exact counters, without names; users in ghost mode count too. Only the team gets the rating, and how many of the
-- guests perform there.
create function event_counts(p_event_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    with answers as (
      select a.status, a.tier_id, count(*) as total
      from public.event_rsvps a where a.event_id = p_event_id
      group by a.status, a.tier_id)
    select jsonb_build_object(
      'going', coalesce((select sum(total) from answers where status = 'going'), 0),
      'maybe', coalesce((select sum(total) from answers where status = 'maybe'), 0),
      'not_going', coalesce((select sum(total) from answers where status = 'not_going'), 0),
      'waitlist', (select count(*) from public.event_waitlist w where w.event_id = p_event_id and w.left_at is null),
      'vibes', (select count(*) from public.event_vibes v where v.event_id = p_event_id),
      'here', coalesce((select e.here_count from public.events e where e.id = p_event_id), 0), -- as on its card
      'touchdowns', (select count(*) from public.live_checkins c where c.event_id = p_event_id)
        + (select count(*) from app.anonymous_departures u where u.event_id = p_event_id),
      'door', app.count_checked_in_guests(p_event_id),
      'echoes', (select count(*) from public.echoes c where c.event_id = p_event_id and not c.withheld),
      'came', app.event_attendance_count(p_event_id),
      'messages', (select count(*) from public.event_chat_messages m where m.event_id = p_event_id and not m.deleted),
      'followers', (select count(*) from public.event_followers f where f.event_id = p_event_id),
      'sport_followers', (select count(*) from public.sport_event_followers f where f.event_id = p_event_id),
      'tiers', coalesce((
        select jsonb_object_agg(tier.tier_id, tier.total)
        from (select tier_id, sum(total) as total from answers
              where tier_id is not null and status in ('going', 'maybe') group by tier_id) tier), '{}'))
    || case when p_event_id = any (app.team_event_ids()) then jsonb_build_object(
      'rating', (select round(avg(r.rating), 1) from public.event_ratings r where r.event_id = p_event_id),
      'acts', (select count(distinct g.user_id) from public.event_guests g join public.event_rsvps a using (event_id, user_id)
        where g.event_id = p_event_id and a.status = 'going')) else '{}' end);
end $$;

-- Returns the guests checked in last, as far as the caller may see them. Check-ins in ghost or celebrity mode are never named, not even to
-- the team.
create function recent_arrivals(p_event_id uuid) returns table (id uuid, username text, avatar_url text)
language sql stable set search_path = '' as $$
  select p.id, p.username, p.avatar_url
  from (
    select c.user_id, c.checked_in_at from public.event_checkins c
    where c.event_id = p_event_id and coalesce(c.identity_mode, 'public') = 'public'
      and c.checked_in_at >= (select app.checkin_day_start(e) from public.events e where e.id = p_event_id)
    order by c.checked_in_at desc offset 0) c
  -- `offset 0`: look up profiles one by one instead of scanning the table.
  cross join lateral (
    select profile.id, profile.username, profile.avatar_url from public.profiles profile where profile.id = c.user_id
      and app.can_see_name(c.user_id) offset 0) p
  order by c.checked_in_at desc
  limit 3
$$;

-- Returns how full guests found the event within the last 45 minutes.
create function event_crowd(p_event_id uuid) returns table (level integer, total integer, mine boolean)
language sql stable security definer set search_path = '' as $$
  select v.level, count(*)::integer, coalesce(bool_or(v.user_id = auth.uid()), false)
  from public.event_crowd_votes v
  where v.event_id = p_event_id and v.created_at >= now() - interval '45 minutes'
  group by v.level
$$;

-- Guest lists. Without an account only numbers are visible.
-- - Users in ghost mode appear under an alias that lasts for the event, with a different one among those who are present: hosts see RSVPs
--   by name and could match arrivals.
-- - Their score and exact time are left out, because these could be matched too.
-- - Undiscoverable users are listed for friends only, and those in celebrity mode only with an active beacon.
-- - Callers in celebrity mode without a beacon get only friends, except for events of their team.

-- Returns whether the caller can see guests by name: for 60 events an hour, afterwards only numbers.
create function app.can_see_guest_names(p_event_id uuid) returns boolean
language sql volatile security definer set search_path = '' as $$
  select app.can_see_event(p_event_id) and app.check_lookup_quota('guests', p_event_id::text, 60, '1 hour')
$$;

-- Returns how a guest is listed: null = not at all, true = by name, false = under an alias. Users in ghost mode are listed for all callers
-- alike: otherwise blocking users one by one would show whose alias disappears.
create function app.is_attendee_named(p_person public.profiles, p_mode text, p_blocked uuid[], p_default boolean) returns boolean
language sql stable
return case
  when p_person.id = auth.uid() then true
  when p_person.deleted_at is not null or not p_person.share_events then null
  when 'ghost' in (p_person.identity_mode, coalesce(p_mode, 'public')) then case when p_person.is_discoverable then false end
  when p_person.id = any (p_blocked) then null
  when not p_person.is_discoverable and not app.follow_each_other(p_person.id, auth.uid()) then null
  when 'celebrity' in (p_person.identity_mode, coalesce(p_mode, 'public'))
    and not (p_person.is_beacon_active and coalesce(p_person.beacon_expires_at > now(), true)) then null
  else p_default
end;

create function event_attendees(p_event_id uuid, p_limit integer default 100)
returns table (id uuid, user_id uuid, created_at timestamptz, profiles jsonb)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  is_team boolean := p_event_id = any (app.team_event_ids());
  sees_all constant boolean := is_team or not app.is_incognito();
  friends constant uuid[] := case when not sees_all then app.readable_friend_ids() || auth.uid() end;
  shows_names constant boolean := case when sees_all then is_team or app.can_see_guest_names(p_event_id)
    else app.can_see_event(p_event_id) end;
  is_on constant boolean := app.are_lifts_needed(p_event_id);
  blocked uuid[] := app.blocked_ids();
  blockers uuid[] := app.blocker_ids();
  followed uuid[] := app.followed_ids();
  max_rows integer := least(greatest(p_limit, 0), 1000);
  -- Thousands may be going, so read only up to the last one needed, and the users whom the caller follows.
  latest timestamptz := (
    select a.created_at
    from (
      select * from public.event_rsvps r where r.event_id = p_event_id and r.status = 'going' order by r.created_at offset 0) a
    cross join lateral (select * from public.profiles profile where profile.id = a.user_id offset 0) p
    where case when is_team then p.id <> all (blockers) and app.is_guest_named(p, is_on)
      else app.is_attendee_named(p, a.identity_mode, blocked, shows_names) end
    order by a.created_at offset greatest(max_rows - 1, 0) limit 1);
begin
  return query
  select case when shown.named then a.id else alias.id end, case when shown.named then p.id else alias.id end,
    case when shown.named then a.created_at end,
    jsonb_build_object(
      'id', case when shown.named then p.id else alias.id end,
      'username', case when shown.named then p.username else app.ghost_alias(alias.id) end,
      'avatar_url', case when shown.named then p.avatar_url end,
      'vibe_score', case when shown.named then p.vibe_score end,
      'identity_mode', case when shown.named then 'public' else 'ghost' end,
      'is_beacon_active', shown.named and p.is_beacon_active)
  from public.event_rsvps a
  -- `offset 0`: look up profiles one by one, and calculate once how they are shown.
  cross join lateral (select * from public.profiles profile where profile.id = a.user_id offset 0) p
  cross join lateral (select case when is_team then p.id <> all (blockers) and app.is_guest_named(p, is_on)
    else app.is_attendee_named(p, a.identity_mode, blocked, shows_names) end as named offset 0) shown
  left join lateral (select app.pseudonym(p.id, p_event_id::text) as id where not shown.named offset 0) alias on true
  where a.event_id = p_event_id and a.status = 'going' and (sees_all and shown.named is not null or a.user_id = any (friends) and shown.named)
    and (latest is null or a.created_at <= latest or a.user_id = any (followed))
  -- Followed users come first, unless they are listed under an alias.
  order by shown.named and p.id = any (followed) desc, 3, 1
  limit max_rows;
end $$;

-- Returns who is at an event now: friends, and everybody for callers who are there or on the team. The number is events.here_count.
create function event_presence(p_event_id uuid)
returns table (
  id uuid, user_id uuid, event_id uuid, checked_in_at timestamptz, identity_mode text, expires_at timestamptz,
  lat double precision, lon double precision, profiles jsonb, is_starred boolean, is_match boolean)
language plpgsql volatile security definer set search_path = '' as $$
declare
  sees_all constant boolean := p_event_id = any (app.visited_event_ids());
  friends constant uuid[] := case when not sees_all then app.readable_friend_ids() || auth.uid() end;
  shows_names constant boolean := case when sees_all then app.can_see_guest_names(p_event_id) else app.can_see_event(p_event_id) end;
  blocked uuid[] := app.blocked_ids();
  starred uuid[] := array(
    select s.to_user_id from public.path_stars s where s.event_id = p_event_id and s.from_user_id = auth.uid());
  matches uuid[] := array(
    select s.from_user_id from public.path_stars s
    where s.event_id = p_event_id and s.to_user_id = auth.uid() and s.from_user_id = any (starred));
  -- Only the latest 500 are listed.
  earliest timestamptz := (
    select c.checked_in_at
    from (
      select * from public.live_checkins t
      where t.event_id = p_event_id and t.checked_in_at >= now() - interval '6 hours' and app.is_here(t.checked_in_at, t.expires_at)
        and (sees_all or t.user_id = any (friends))
      order by t.checked_in_at desc offset 0) c
    cross join lateral (select * from public.profiles profile where profile.id = c.user_id offset 0) p
    where app.is_attendee_named(p, c.identity_mode, blocked, shows_names)
    order by c.checked_in_at desc offset 499 limit 1);
begin
  return query
  select case when shown.named then c.id else alias.id end, case when shown.named then p.id else alias.id end,
    c.event_id, case when shown.named then c.checked_in_at else date_trunc('hour', c.checked_in_at) end,
    case when shown.named then c.identity_mode else 'ghost' end, case when shown.named then c.expires_at end,
    case when shown.named then c.lat end, case when shown.named then c.lon end,
    case when shown.named then jsonb_build_object(
      'id', p.id, 'username', p.username, 'avatar_url', p.avatar_url, 'interests', p.interests, 'city', p.city,
      'vibe_score', p.vibe_score, 'identity_mode', p.identity_mode, 'is_beacon_active', p.is_beacon_active,
      'is_online', p.is_online, 'last_seen', p.last_seen)
    else jsonb_build_object(
      'id', alias.id, 'username', app.ghost_alias(alias.id), 'avatar_url', null, 'interests', '[]'::jsonb, 'city', null,
      'vibe_score', null, 'identity_mode', 'ghost', 'is_beacon_active', false,
      'is_online', false, 'last_seen', null) end,
    shown.named and p.id = any (starred), shown.named and p.id = any (matches)
  from public.events e
  join public.live_checkins c on c.event_id = e.id
  cross join lateral (select * from public.profiles profile where profile.id = c.user_id offset 0) p
  cross join lateral (select app.is_attendee_named(p, c.identity_mode, blocked, shows_names) as named offset 0) shown
  left join lateral (select app.pseudonym(p.id, 'here ' || p_event_id) as id where not shown.named offset 0) alias on true
  where e.id = p_event_id and app.event_end(e) >= now() - interval '1 hour'
    and c.checked_in_at >= coalesce(earliest, now() - interval '6 hours') and app.is_here(c.checked_in_at, c.expires_at)
    -- Aliases only in the whole list: among friends they would reveal who is in ghost mode.
    and (sees_all and shown.named is not null or c.user_id = any (friends) and shown.named)
  order by 4 desc, 1
  limit 500;
end $$;

-- Returns an event's live data as the caller may see it: signed-out users get the number of check-ins, without names.
create function event_tonight(p_event_id uuid) returns jsonb
language plpgsql stable set search_path = '' as $$
declare
  counts jsonb := public.event_counts(p_event_id);
  arrivals jsonb;
begin
  if auth.uid() is not null then
    select jsonb_agg(a) into arrivals from public.recent_arrivals(p_event_id) a;
  end if;
  return jsonb_build_object(
    'door', counts -> 'door',
    'came', counts -> 'came',
    'arrivals', coalesce(arrivals, '[]'),
    'playing', (
      select to_jsonb(act) from (
        select n.id, n.artist_name, n.song_title, n.started_at, n.lineup_id from public.event_now_playing n
        where n.event_id = p_event_id and n.is_active) act),
    'moments', (select coalesce(jsonb_agg(m), '[]') from public.moments_at(p_event_id) m));
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  event_counts, recent_arrivals, event_crowd, event_attendees, event_presence, event_tonight
from public, anon, authenticated;
grant execute on function event_counts, event_crowd, event_tonight to anon, authenticated, service_role;
grant execute on function recent_arrivals, event_attendees, event_presence to authenticated, service_role;
