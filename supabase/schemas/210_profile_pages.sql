-- A profile as others may see it.
set search_path = public, extensions;

-- Returns whether the caller can open a profile by its full username. Undiscoverable users can be opened too, so that friends find each
-- other, but at most 20 a day. Followers and followed users don't count, so that a coach finds the whole team.
create function app.can_open_by_username(p_username text) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  hidden uuid := (
    select p.id from public.profiles p
    where lower(p.username) = lower(p_username) and not p.is_discoverable and not exists (
      select from public.follows f where (f.follower_id, f.following_id) in ((p.id, auth.uid()), (auth.uid(), p.id))));
begin
  return auth.uid() is not null and (hidden is null or hidden = auth.uid() or app.check_lookup_quota('by name', hidden::text, 20));
end $$;

-- Returns whether the caller can open a profile page: not if its owner has blocked them. Signed-out users open only those of authors of
-- public content. A child's page is only for:
-- - connections, followers and followed users,
-- - the hosts of events that the child has an RSVP for, and the owners of the child's clubs,
-- - callers who entered the username today. Knowing the id isn't enough, since ids are shown beside reels and results.
create function app.can_see_profile(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
begin
  if me is null then
    return exists (select from public.profiles p where p.id = p_user and p.has_works);
  end if;
  return not app.has_blocked_me(p_user) and (not app.is_child(p_user) or (
    p_user = me
    or exists (select from public.follows f where (f.follower_id, f.following_id) in ((me, p_user), (p_user, me)))
    or exists (
      select from app.lookup_log q
      where q.user_id = me and q.kind = 'by name' and q.since > now() - interval '1 day' and p_user::text = any (q.subjects))
    or exists (select from public.event_rsvps a where a.user_id = p_user and a.event_id = any (app.team_event_ids()))
    or exists (
      select from public.clubs c join public.club_memberships m on m.club_id = c.id
      where c.owner_id = me and m.user_id = p_user and m.is_active and not app.is_pending_deletion())
    or p_user = any (app.connected_user_ids())));
end $$;

-- Returns a profile in ghost mode as others may see it: an alias without any text or number that could be matched. Other profiles are
-- returned unchanged.
create function app.mask_profile(p_person app.listed_people) returns app.listed_people
language plpgsql stable security definer set search_path = '' as $$
begin
  if p_person.identity_mode <> 'ghost' or p_person.id = auth.uid() then
    return p_person;
  end if;
  return jsonb_populate_record(null::app.listed_people, jsonb_build_object(
    'id', p_person.id, 'username', app.ghost_alias(p_person.id), 'display_name', app.ghost_alias(p_person.id),
    'identity_mode', 'ghost',
    'vibe_score', floor(p_person.vibe_score / 100) * 100, 'interests', '[]'::jsonb, 'is_online', false,
    'is_verified', false, 'is_beacon_active', false));
end $$;

-- Returns a profile as the caller may see it. A username doesn't find users in ghost mode, and undiscoverable ones only as
-- app.can_open_by_username allows.
create function shown_profile(p_user_id uuid default null, p_username text default null)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, is_verified boolean,
  is_online boolean, last_seen timestamptz, identity_mode text, is_beacon_active boolean, interests text[], location text,
  career_title text, is_discoverable boolean, share_events boolean, gender text, cover_url text, career_description text,
  looks_description text, profile_gallery text[], show_online boolean
)
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.can_open_by_username(p_username) and exists (
    select from public.profiles p where lower(p.username) = lower(p_username) and not p.is_discoverable and not p.is_in_sight)
  then
    p_username := null;
  end if;
  return query
  select shown.id, shown.username, shown.display_name, shown.avatar_url, shown.bio, shown.vibe_score::numeric,
    shown.is_verified, shown.is_online and sees_presence, case when sees_presence then shown.last_seen end,
    shown.identity_mode,
    shown.is_beacon_active, shown.interests, shown.location, shown.career_title, shown.is_discoverable,
    -- Hides a child's events from callers who know only the username: they reveal where the child will be.
    shown.share_events and not (across and app.is_child(p.id)), shown.gender, shown.cover_url, shown.career_description,
    shown.looks_description, shown.profile_gallery, shown.show_online
  from app.listed_people p, lateral app.mask_profile(p) shown,
    -- Presence is hidden from callers who know no more than the username, as in profile_signals, and a child's presence from hosts.
    lateral (select p.id is distinct from auth.uid()
      and not (app.can_contact(auth.uid(), p.id) and (p.is_in_sight or p.id = any (app.connected_user_ids())))) told (across),
    -- Signed-in users only: a blocked user could sign out and look.
    lateral (select auth.uid() is not null and not across) presence (sees_presence)
  where p.id = any (array[p_user_id, (select named.id from public.profiles named where lower(named.username) = lower(p_username))])
    and (p.id = p_user_id or shown.username = p.username)
    and app.can_see_profile(p.id) and p.id = any (app.allowed_profile_reads(array[p.id]));
end $$;

-- Returns a profile's counters. Those that reveal where the user goes are only for callers who may know it; private ones only for the
-- owner.
create function profile_counts(p_user_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  own boolean := coalesce(p_user_id = auth.uid(), false);
  is_open boolean := auth.uid() is not null and app.can_see_location(p_user_id);
  is_friend constant boolean := app.follow_each_other(p_user_id, auth.uid());
  visited constant uuid[] := app.visited_event_ids();
  follows record;
begin
  select * into follows from app.count_listed_follows(p_user_id);
  return jsonb_build_object(
    'events', (select count(*) from public.events e
               where e.author_id = p_user_id and e.deleted_at is null and e.status = 'published' and (own or not e.auto_hidden)),
    'saved', case when own then (select count(*) from public.saved_events s where s.user_id = p_user_id) else 0 end,
    'vibes', case when is_open
      then (select count(*) from public.event_vibes v
            where v.user_id = p_user_id and (own or coalesce(v.identity_mode, 'public') <> 'ghost')) else 0 end,
    'touchdowns', case when own
      then (select count(*) from public.event_stamps s where s.user_id = p_user_id and s.touched_down_at is not null)
      when is_open
      -- Strangers who weren't there see it from the next day on: tonight the counter would rise together with the number of people at one
      -- event.
      then (select count(*) from public.live_checkins c
            where c.user_id = p_user_id and coalesce(c.identity_mode, 'public') <> 'ghost'
              and (is_friend or c.event_id = any (visited) or app.night_date(c.checked_in_at) < app.night_date())) else 0 end,
    'followers', follows.followers,
    'following', case when own then follows.following else 0 end);
end $$;

-- Returns the events that a user attended, latest first. The owner sees them as they were. For others:
-- - Friends see all of them, strangers only those where they were too.
-- - An event appears the day after, without times; a festival when it is over, an exhibition after a week.
-- - They see the current title, because the host may have removed an address.
-- - Events that were taken down, suspended or deleted with their host are hidden.
create function passport(p_user_id uuid)
returns table (id uuid, title text, venue_name text, stamp_color text, stamp_icon text)
language plpgsql stable security definer set search_path = '' as $$
declare
  is_own constant boolean := coalesce(p_user_id = auth.uid(), false);
  shows_all constant boolean := is_own or app.follow_each_other(p_user_id, auth.uid());
  visited constant uuid[] := case when not shows_all then app.visited_event_ids() end;
begin
  return query
  select s.id, case when is_own then s.title else e.title end, case when is_own then s.venue_name else e.venue_name end,
    s.stamp_color, s.stamp_icon
  from public.event_stamps s
  left join public.events e on e.id = s.event_id
  where s.user_id = p_user_id and (shows_all or s.event_id = any (visited)) and (is_own
    or app.can_see_location(s.user_id, s.identity_mode)
      and greatest(app.night_date(s.created_at), least(app.night_date(app.event_end(e)), app.night_date(s.created_at) + 7)) < app.night_date()
      and not e.auto_hidden and not exists (select from public.event_removals r where r.event_id = e.id and r.by_moderators))
  order by s.created_at desc
  limit 1000;
end $$;

-- Returns the scores of the 80 most recently active others, online or not: on a quiet evening few are online. Leaves out undiscoverable
-- users, because a change of their score would reveal that they are active.
create function score_sample() returns numeric[]
language sql stable security definer set search_path = '' as $$
  select array(
    select p.vibe_score::numeric from public.profiles p
    where p.is_discoverable and p.vibe_score > 0 and p.id is distinct from auth.uid()
    order by p.last_active_at desc nulls last limit 80)
$$;

-- Returns how many users, events and vibes exist. Above 50,000 rows it uses the planner's estimate, because counting a whole table is slow.
create function global_stats() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  people bigint := (select reltuples from pg_class where oid = 'public.profiles'::regclass);
  events bigint := (select reltuples from pg_class where oid = 'public.events'::regclass);
  vibes bigint := (select reltuples from pg_class where oid = 'public.event_vibes'::regclass);
begin
  if people < 50000 then people := (select count(*) from public.profiles); end if;
  if events < 50000 then events := (select count(*) from public.events); end if;
  if vibes < 50000 then vibes := (select count(*) from public.event_vibes); end if;
  return jsonb_build_object('users', people, 'events', events, 'vibes', vibes);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function shown_profile, profile_counts, passport, score_sample, global_stats from public, anon, authenticated;
grant execute on function shown_profile, profile_counts, global_stats to anon, authenticated, service_role;
grant execute on function passport, score_sample to authenticated, service_role;
