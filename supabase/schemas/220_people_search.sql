-- Finding people: by name, nearby, by shared names and through friends.
set search_path = public, extensions;

-- Recent lookups of each user. Limits lookups whose results reveal more together than each one alone (see app.check_lookup_quota).
create unlogged table app.lookup_log (
  user_id uuid references profiles on delete cascade,
  kind text,
  since timestamptz not null,
  subjects text[] not null,
  primary key (user_id, kind)
);

-- Functions

-- Counts a lookup and returns whether it is allowed. A single one is harmless, but many reveal where users live or go. The caller may look
-- up `p_max` different things (places, nights, events) within a time span, each as often as they like.
create function app.check_lookup_quota(p_kind text, p_subject text, p_max integer, p_window interval default '1 day') returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  -- Newcomers get a third, except by name: a class that joins together finds each other on its first day.
  if p_kind <> 'by name' and app.is_newcomer(auth.uid()) then
    p_max := greatest(2, p_max / 3); -- after midnight, last night counts as a second one
  end if;
  if auth.uid() is null or exists (
    select from app.lookup_log q
    where q.user_id = auth.uid() and q.kind = p_kind and q.since > now() - p_window and p_subject = any (q.subjects)) then
    return auth.uid() is not null;
  end if;
  insert into app.lookup_log as q values (auth.uid(), p_kind, now(), array[p_subject])
  on conflict (user_id, kind) do update set
    since = case when q.since > now() - p_window then q.since else now() end,
    subjects = case when q.since > now() - p_window then q.subjects || p_subject else array[p_subject] end
  where q.since <= now() - p_window or cardinality(q.subjects) < p_max;
  return found;
end $$;

-- Returns whether a profile matches a description: { gender, hair_style, body_type, skin_tone, interests: [], ages: [18, 30] }. Unknown
-- values match, and so does the age of undiscoverable users, since it is private.
create function app.matches_description(p_person app.listed_people, p_description jsonb) returns boolean language sql stable
return p_description is null or (
  (p_description->>'gender' is null or coalesce(app.gender_key(p_person.gender), p_description->>'gender') = p_description->>'gender')
  and (p_description->>'hair_style' is null or coalesce(p_person.hair_style, '') = ''
    or position(lower(p_description->>'hair_style') in lower(p_person.hair_style)) > 0)
  and (p_description->>'body_type' is null or coalesce(p_person.body_type, '') in ('', p_description->>'body_type'))
  and (p_description->>'skin_tone' is null or coalesce(p_person.skin_tone, '') in ('', p_description->>'skin_tone'))
  and (p_description->'interests' is null or p_person.interests is null
    or lower(p_person.interests::text)::text[] && app.clean_interests(p_description->'interests'))
  and (p_description->'ages' is null or p_person.birth_year is null or not p_person.is_discoverable
    or extract(year from now()) - app.round_birth_year(p_person.birth_year)
      between (p_description#>>'{ages,0}')::integer - 2 and (p_description#>>'{ages,1}')::integer + 2));

-- Searches users by names and, unless p_only_names is set, by profile texts; highest Voru Score first.
-- - Undiscoverable users are found only by their full username, users in ghost mode never.
-- - Signed-out users search names only, of authors of public content, and get only the columns of `profiles` that they can read. They get 20
--   results, and their searches use half of the profiles that app.allowed_profile_reads allows: the other half is for opening pages.
create function search_people(
  p_mode text default 'all', p_query text default null, p_limit integer default 100, p_city text default null,
  p_only_names boolean default false, p_offset integer default 0, p_looks jsonb default null
)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, location text, city text, is_online boolean,
  last_seen timestamptz, is_verified boolean, vibe_score numeric, interests text[], gender text, hair_style text,
  body_type text, skin_tone text, birth_year integer, identity_mode text, is_beacon_active boolean
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  is_member constant boolean := auth.uid() is not null;
  max_results constant integer := case when is_member then 1000 else 20 end; -- of all pages, so that nobody can download all users
  blocked uuid[] := app.blocked_ids();
  name text := nullif(ltrim(btrim(p_query), '@'), '');
  pattern text := app.search_pattern(name);
  with_dot text := app.username_pattern(name, '.');
  -- A single word needs only one pattern.
  with_line text := nullif(app.username_pattern(name, '\_'), with_dot);
  in_one text := nullif(app.username_pattern(name, ''), with_dot);
  whole_name text := case when name is not null and app.can_open_by_username(name) then lower(name) end;
  known uuid[] := array( -- undiscoverable users whose presence the caller may see
    select p.id from public.profiles p
    -- Check this only for the hits: the planner would otherwise start with everybody connected to the caller.
    where lower(p.username) = whole_name and app.can_contact(auth.uid(), p.id) and (select p.id = any (app.connected_user_ids())));
begin
  return query
  with found as not materialized (
    select p.* from app.listed_people p
    where (p.is_discoverable or lower(p.username) = whole_name) and p.identity_mode <> 'ghost'
      and p.id is distinct from auth.uid()
      and p.id <> all (blocked)
      and (is_member or p.has_works and p_mode is distinct from 'online' and p_city is null and p_looks is null)
      and (p_mode is distinct from 'online' or p.is_online and (p.is_discoverable or p.id = any (known)))
      and (p_city is null or p.city = p_city)
      and (pattern is null or p.username ilike with_dot or p.username ilike with_line or p.username ilike in_one
        or p.display_name ilike pattern or (is_member and not p_only_names and p.bio ilike pattern))
      and app.matches_description(p, p_looks)),
  page as (
  select p.id, p.username, p.display_name, p.avatar_url, shown.bio, shown.location, shown.city,
    coalesce(shown.is_online, false) and (p.is_discoverable or p.id = any (known)),
    case when p.is_discoverable or p.id = any (known) then shown.last_seen end, p.is_verified, p.vibe_score::numeric,
    shown.interests, shown.gender, shown.hair_style, shown.body_type, shown.skin_tone,
    case when p.is_discoverable then app.round_birth_year(shown.birth_year) end, shown.identity_mode, coalesce(shown.is_beacon_active, false)
  from (
    select * from found f where lower(f.username) = whole_name
    union all
    -- Sort by score only, which has an index: for a common word this stops early instead of reading all matches.
    (select * from found f where lower(f.username) is distinct from whole_name order by f.vibe_score desc, f.id
      limit least(greatest(p_limit, 0)::bigint + greatest(p_offset, 0), max_results))) p
  left join lateral (select p.*) shown on is_member
  order by lower(p.username) = whole_name desc nulls last, p.vibe_score desc, p.id
  limit least(greatest(p_limit, 0), greatest(max_results - greatest(p_offset, 0), 0)) offset greatest(p_offset, 0))
  select * from page
  where is_member or page.id = any ((select app.allowed_profile_reads(array(select listed.id from page listed), 50))::uuid[]);
end $$;

-- Returns a distance in steps of 5 km; null if a position is unknown. The other user's position is moved to the middle of a grid cell of
-- 0.05° (about 5 km), because exact distances would reveal a home.
create function app.grid_distance(p_lat double precision, p_lon double precision, p_lat0 double precision, p_lon0 double precision)
returns integer
language sql immutable
return case when p_lat + p_lat0 is not null then
  greatest(ceil(12742 * asin(sqrt(least(1, sind((round(p_lat / 0.05) * 0.05 - p_lat0) / 2) ^ 2
  + cosd(p_lat0) * cosd(round(p_lat / 0.05) * 0.05) * sind((round(p_lon / 0.05) * 0.05 - p_lon0) / 2) ^ 2))) / 5), 1)::integer * 5 end;

-- Returns users nearby who were active within a day; in Incognito mode only friends. The index searches a square around the circle. A
-- caller can search from at most ten cells a day.
create function get_safe_nearby_ravazu(
  u_lat double precision, u_lon double precision, radius_km numeric, p_looks jsonb default null
)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, interests text[],
  career_title text, gender text, hair_style text, body_type text, skin_tone text, birth_year integer,
  is_online boolean, last_seen timestamptz, is_verified boolean, identity_mode text, is_beacon_active boolean,
  distance_km integer
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  sees_all constant boolean := not app.is_incognito();
  friends constant uuid[] := case when not sees_all then app.readable_friend_ids() end;
  field constant double precision := 0.05;
  radius constant double precision := greatest(radius_km, 5);
  blocked uuid[] := app.blocked_ids();
  lat0 double precision := round(least(greatest(u_lat, -90), 90) / field) * field;
  lon0 double precision := round(least(greatest(u_lon, -180), 180) / field) * field;
  reach double precision := least(radius, 20100) / 111.0; -- in degrees, rounded up
  lon_reach double precision := case when abs(lat0) + reach < 90 then asind(sind(reach) / cosd(lat0)) else 360 end;
begin
  if not app.check_lookup_quota('nearby', format('%s %s', round(lat0 / field), round(lon0 / field)), 10) then
    raise exception 'permission denied: people are found around ten places a day' using errcode = '42501';
  end if;
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.bio, p.vibe_score::numeric, p.interests, p.career_title,
    p.gender, p.hair_style, p.body_type, p.skin_tone, app.round_birth_year(p.birth_year), p.is_online,
    p.last_seen, p.is_verified, p.identity_mode, p.is_beacon_active, away.km
  from app.listed_people p
  cross join lateral (select app.grid_distance(p.lat, p.lon, lat0, lon0) as km) away
  where p.lat between lat0 - reach - field and lat0 + reach + field
    and p.lon between lon0 - lon_reach - field and lon0 + lon_reach + field
    and p.is_discoverable and p.identity_mode <> 'ghost' and (p.is_online or p.last_active_at > now() - interval '1 day')
    and p.id <> auth.uid() and p.id <> all (blocked) and (sees_all or p.id = any (friends))
    and away.km <= radius and app.matches_description(p, p_looks)
  order by away.km, p.vibe_score desc
  limit 100;
end $$;

-- Suggests users whom most of the caller's followed users follow, then those with the highest Voru Scores. Follows by users in ghost mode
-- don't count: they would reveal a private list.
create function suggested_follows(p_user uuid, p_limit integer default 14)
returns table (suggested_id uuid, mutual_count integer, username text, avatar_url text, is_verified boolean)
language plpgsql stable security definer set search_path = '' as $$
declare
  max_rows integer := least(greatest(p_limit, 0), 100);
  blocked uuid[] := app.blocked_ids();
begin
  perform app.require_self(p_user);
  return query
  with followed as (
    select f.following_id as id from public.follows f where f.follower_id = p_user
  ), open_people as not materialized (
    select p.id, p.vibe_score from app.listed_people p
    where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> p_user and p.id <> all (blocked)
      and not exists (select from followed where followed.id = p.id)
  ), shared as (
    select theirs.following_id as id, count(*)::integer as mutuals
    from (select f.following_id from public.follows f where f.follower_id = p_user
          order by f.created_at desc limit 300) mine
    join app.listed_people p on p.id = mine.following_id and p.identity_mode <> 'ghost'
    cross join lateral (
      select f.following_id from public.follows f where f.follower_id = mine.following_id
      order by f.created_at desc limit 200) theirs
    group by theirs.following_id
  ), near as (
    select p.id, shared.mutuals, p.vibe_score from shared join open_people p using (id)
    order by shared.mutuals desc, p.vibe_score desc limit max_rows
  ), far as (
    select p.id, 0, p.vibe_score from open_people p
    where not exists (select from near where near.id = p.id)
    order by p.vibe_score desc limit max_rows
  )
  select found.id, found.mutuals, p.username, p.avatar_url, p.is_verified
  from (select * from near union all select * from far) found join public.profiles p using (id)
  order by found.mutuals desc, found.vibe_score desc limit max_rows;
end $$;

-- Returns users who share one of the caller's names, ignoring case. Relatives are counted and invited, but never listed: a typed name must
-- not lead to an account. Blocked users are included, because a smaller number would reveal them.
create function app.users_sharing_names() returns table (id uuid, names text[])
language plpgsql stable security definer set search_path = '' as $$
declare
  me public.profiles;
begin
  select * into me from public.profiles p where p.id = auth.uid();
  return query
  select p.id, array_agg(shared.name order by shared.name)
  from (
    select k.id, 'firstName' as name from public.profiles k where lower(k.first_name) = lower(nullif(btrim(me.first_name), ''))
    union all
    select k.id, 'surname' from public.profiles k where lower(k.surname) = lower(nullif(btrim(me.surname), ''))
    union all
    select k.id, 'clan' from public.profiles k where lower(k.clan_name) = lower(nullif(btrim(me.clan_name), ''))
  ) shared
  join app.listed_people p on p.id = shared.id
  where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> me.id
  group by p.id;
end $$;

-- Returns how many users share these names with the caller: { names: ['surname', 'clan'], total: 4 }. Numbers under three are hidden, since
-- a rare name would reveal its bearer.
create function app.count_users_sharing_names() returns table (names text[], total integer)
language sql stable security definer set search_path = '' as $$
  select chosen.names, count(*)::integer
  from app.users_sharing_names() kin
  join (values (array['firstName']), (array['surname']), (array['clan']), (array['firstName', 'surname']),
    (array['firstName', 'clan']), (array['surname', 'clan']), (array['firstName', 'surname', 'clan'])) chosen (names)
    on kin.names @> chosen.names
  group by chosen.names having count(*) >= 3
$$;

-- Returns the caller's names and how many users share them.
create function find_kin() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'terms', jsonb_build_object('firstName', coalesce(btrim(me.first_name), ''), 'surname', coalesce(btrim(me.surname), ''),
      'clan', coalesce(btrim(me.clan_name), '')),
    'shared', (
      select coalesce(jsonb_agg(to_jsonb(k) order by cardinality(k.names), k.names), '[]') from app.count_users_sharing_names() k))
  from public.profiles me where me.id = auth.uid()
$$;

-- Returns today's birthdays without the year. Other days aren't offered, because a date would lead to its user. With p_user_ids it returns
-- those whom the caller follows; only there are newcomers included.
create function birthdays_on(p_day date default null, p_user_ids uuid[] default null, p_limit integer default 30)
returns table (id uuid, username text, display_name text, avatar_url text, city text, birth_date date)
language plpgsql stable security definer set search_path = '' as $$
declare
  today date := app.today();
  blocked uuid[] := app.blocked_ids();
begin
  if p_day <> today then
    raise exception 'invalid input: birthdays are only announced on the day' using errcode = '22023';
  end if;
  if cardinality(p_user_ids) > 500 then
    raise exception 'invalid input: at most 500 people' using errcode = '22023';
  end if;
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.city,
    make_date(1904, extract(month from p.birth_date)::integer, extract(day from p.birth_date)::integer)
  from app.listed_people p
  where extract(month from p.birth_date) = extract(month from today)
    and extract(day from p.birth_date) = extract(day from today)
    and case when p_user_ids is null then p.is_discoverable
        and (p.created_at < app.newcomers_since() or not app.is_newcomer(p.id))
      else p.id = any (p_user_ids) and exists (
        select from public.follows f where f.follower_id = auth.uid() and f.following_id = p.id)
        and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year), p.id) end
    and p.identity_mode <> 'ghost' and p.id <> all (blocked)
  order by p.vibe_score desc
  limit least(greatest(p_limit, 0), 500);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  search_people, get_safe_nearby_ravazu, suggested_follows, find_kin, birthdays_on
from public, anon, authenticated;
grant execute on function search_people to anon, authenticated, service_role;
grant execute on function get_safe_nearby_ravazu, suggested_follows, find_kin, birthdays_on to authenticated, service_role;
