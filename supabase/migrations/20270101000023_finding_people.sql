-- Finding people: search, suggestions, profiles as others see them.
set search_path = public, extensions;

-- Some answers are harmless one by one and tell where everybody lives or goes when asked without end. Of such a kind the caller
-- may ask about `p_most` different things (places, nights, events) within a span, each as often as they like.
create function app.may_ask(p_kind text, p_thing text, p_most integer, p_span interval default '1 day') returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  -- A class that joins together finds each other on its first day.
  if p_kind <> 'by name' and app.is_newcomer(auth.uid()) then
    p_most := greatest(2, p_most / 3); -- in the morning, last night is the second that they ask for
  end if;
  if auth.uid() is null or exists (
    select from app.questions q
    where q.user_id = auth.uid() and q.kind = p_kind and q.since > now() - p_span and p_thing = any (q.things)) then
    return auth.uid() is not null;
  end if;
  insert into app.questions as q values (auth.uid(), p_kind, now(), array[p_thing])
  on conflict (user_id, kind) do update set
    since = case when q.since > now() - p_span then q.since else now() end,
    things = case when q.since > now() - p_span then q.things || p_thing else array[p_thing] end
  where q.since <= now() - p_span or cardinality(q.things) < p_most;
  return found;
end $$;

-- Who can't be found is there for members who know the whole username: that's how friends find each other. Nobody guesses more
-- than twenty a day. Who follows the caller, or is followed by them, stands in their own lists anyway: a coach finds the whole team.
create function app.knows_name(p_username text) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  hidden uuid := (
    select p.id from public.profiles p
    where lower(p.username) = lower(p_username) and not p.is_discoverable and not exists (
      select from public.follows f where (f.follower_id, f.following_id) in ((p.id, auth.uid()), (auth.uid(), p.id))));
begin
  return auth.uid() is not null and (hidden is null or hidden = auth.uid() or app.may_ask('by name', hidden::text, 20));
end $$;

-- May the caller open somebody's page? Not across a block that the other one made; that of a child only who has to do with
-- them, follows or is followed, or knew the username today. Their ids alone, which stand beside reels and results, open nothing.
create function app.shows_page(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
begin
  return not app.has_blocked_me(p_user) and (not app.is_child(p_user) or me is not null and (
    p_user = me
    or exists (select from public.follows f where (f.follower_id, f.following_id) in ((me, p_user), (p_user, me)))
    or exists (
      select from app.questions q
      where q.user_id = me and q.kind = 'by name' and q.since > now() - interval '1 day' and p_user::text = any (q.things))
    or exists (select from public.event_rsvps a where a.user_id = p_user and a.event_id = any (app.team_event_ids()))
    or exists (
      select from public.clubs c join public.club_memberships m on m.club_id = c.id
      where c.owner_id = me and m.user_id = p_user and m.is_active and not app.is_leaving())
    or p_user = any (app.known_ids())));
end $$;

create function app.refuse_unmet() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not app.shows_page(new.following_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger b_unmet before insert on follows for each row when (app.is_client()) execute function app.refuse_unmet();

-- Lists show nobody who has left, and nobody in celebrity mode without a live beacon.
create view app.listed_people as
select * from public.profiles p
where p.deleted_at is null
  and (p.identity_mode <> 'celebrity'
    or (p.is_beacon_active and (p.beacon_expires_at is null or p.beacon_expires_at > now())));

-- A ghost as others may see them: an alias, and no word or figure that would match a profile. Everybody else stays as
-- they are.
create function app.masked(p_person app.listed_people) returns app.listed_people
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

-- One person as the caller may see them. By name only those are found who go by it, and who can't be found only as a search finds them.
create function shown_profile(p_user_id uuid default null, p_username text default null)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, is_verified boolean,
  is_online boolean, last_seen timestamptz, identity_mode text, is_beacon_active boolean, interests text[], location text,
  career_title text, is_discoverable boolean, share_events boolean, gender text, cover_url text, career_description text,
  looks_description text, profile_gallery text[], show_online boolean
)
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.knows_name(p_username) and exists (
    select from public.profiles p where lower(p.username) = lower(p_username) and not p.is_discoverable and not p.is_in_sight)
  then
    p_username := null;
  end if;
  return query
  select shown.id, shown.username, shown.display_name, shown.avatar_url, shown.bio, shown.vibe_score::numeric,
    shown.is_verified, shown.is_online and not across, case when auth.uid() is not null and not across then shown.last_seen end,
    shown.identity_mode,
    shown.is_beacon_active, shown.interests, shown.location, shown.career_title, shown.is_discoverable,
    -- The events that a child hosts say where they will be.
    shown.share_events and not (across and app.is_child(p.id)), shown.gender, shown.cover_url, shown.career_description,
    shown.looks_description, shown.profile_gallery, shown.show_online
  from app.listed_people p, lateral app.masked(p) shown,
    -- Who is known by no more than the username doesn't tell when they are there, as in profile_signals, nor does a child tell a host.
    lateral (select p.id is distinct from auth.uid()
      and not (app.may_reach(auth.uid(), p.id) and (p.is_in_sight or p.id = any (app.known_ids())))) told (across)
  where p.id = any (array[p_user_id, (select named.id from public.profiles named where lower(named.username) = lower(p_username))])
    and (p.id = p_user_id or shown.username = p.username)
    and app.shows_page(p.id);
end $$;

-- How much somebody did. Where they go counts only for those who may know it, and what they keep for nobody else.
create function profile_counts(p_user_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  own boolean := coalesce(p_user_id = auth.uid(), false);
  is_open boolean := auth.uid() is not null and app.shows_whereabouts(p_user_id);
begin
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
      then (select count(*) from public.live_checkins c
            where c.user_id = p_user_id and (own or coalesce(c.identity_mode, 'public') <> 'ghost')) else 0 end,
    'followers', (select count(*) from public.follows f where f.following_id = p_user_id),
    'following', case when own then (select count(*) from public.follows f where f.follower_id = p_user_id) else 0 end);
end $$;

-- The events somebody was at, the latest first, as others may know them: title and place, from the day after, without hours. A
-- festival's stamp shows when it is over, an exhibition's after a week. The owner's are memories; others read what the event is called
-- by now, since its host may have taken the own address out, and nothing of one that moderators took down, that is held back or that went
-- with its host's account.
create function passport(p_user_id uuid)
returns table (id uuid, title text, venue_name text, stamp_color text, stamp_icon text)
language plpgsql stable security definer set search_path = '' as $$
declare
  is_own constant boolean := coalesce(p_user_id = auth.uid(), false);
begin
  return query
  select s.id, case when is_own then s.title else e.title end, case when is_own then s.venue_name else e.venue_name end,
    s.stamp_color, s.stamp_icon
  from public.event_stamps s
  left join public.events e on e.id = s.event_id
  where s.user_id = p_user_id and (is_own
    or app.shows_whereabouts(s.user_id, s.identity_mode)
      and greatest(app.night(s.created_at), least(app.night(app.event_end(e)), app.night(s.created_at) + 7)) < app.night()
      and not e.auto_hidden and not exists (select from public.event_removals r where r.event_id = e.id and r.by_moderators))
  order by s.created_at desc
  limit 1000;
end $$;

-- Years of birth are told in steps of five.
create function app.about_born(p_year integer) returns integer language sql immutable
return (round(p_year / 5.0) * 5)::integer;

-- More words than any group of interests holds.
create function app.words_of(p_list jsonb) returns text[] language sql immutable
return array(select word from jsonb_array_elements_text(p_list) word limit 200);

-- Can it be the person who is described, as { gender, hair_style, body_type, skin_tone, interests: [], ages: [18, 30] }? What
-- isn't known of them speaks for them, and so does the age of whoever can't be found: it is told to nobody.
create function app.looks_like(p_person app.listed_people, p_looks jsonb) returns boolean language sql stable
return p_looks is null or (
  (p_looks->>'gender' is null or coalesce(app.gender_key(p_person.gender), p_looks->>'gender') = p_looks->>'gender')
  and (p_looks->>'hair_style' is null or coalesce(p_person.hair_style, '') = ''
    or position(lower(p_looks->>'hair_style') in lower(p_person.hair_style)) > 0)
  and (p_looks->>'body_type' is null or coalesce(p_person.body_type, '') in ('', p_looks->>'body_type'))
  and (p_looks->>'skin_tone' is null or coalesce(p_person.skin_tone, '') in ('', p_looks->>'skin_tone'))
  and (p_looks->'interests' is null or p_person.interests is null
    or lower(p_person.interests::text)::text[] && app.words_of(p_looks->'interests'))
  and (p_looks->'ages' is null or p_person.birth_year is null or not p_person.is_discoverable
    or extract(year from now()) - app.about_born(p_person.birth_year)
      between (p_looks#>>'{ages,0}')::integer - 2 and (p_looks#>>'{ages,1}')::integer + 2));

-- The highest Voru Scores first. Who can't be found is there for members who know the whole username. Ghosts stand in no list:
-- the answer to a message would name them. A search looks into names, and into what people say of themselves unless only names
-- count.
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
  blocked uuid[] := app.blocked_ids();
  name text := nullif(ltrim(btrim(p_query), '@'), '');
  pattern text := app.containing(name);
  with_dot text := app.containing_name(name, '.');
  -- One word is looked for once.
  with_line text := nullif(app.containing_name(name, '\_'), with_dot);
  in_one text := nullif(app.containing_name(name, ''), with_dot);
  whole_name text := case when name is not null and app.knows_name(name) then lower(name) end;
  known uuid[] := array( -- of those who can't be found the others don't tell when they are there
    select p.id from public.profiles p
    -- Asked of who was found alone (select): the planner would begin with everybody whom a host of thousands knows.
    where lower(p.username) = whole_name and app.may_reach(auth.uid(), p.id) and (select p.id = any (app.known_ids())));
begin
  return query
  with found as not materialized (
    select p.* from app.listed_people p
    where (p.is_discoverable or lower(p.username) = whole_name) and p.identity_mode <> 'ghost'
      and p.id is distinct from auth.uid()
      and p.id <> all (blocked)
      and (p_mode is distinct from 'online' or p.is_online and (p.is_discoverable or p.id = any (known)))
      and (p_city is null or p.city = p_city)
      and (pattern is null or p.username ilike with_dot or p.username ilike with_line or p.username ilike in_one
        or p.display_name ilike pattern or (not p_only_names and p.bio ilike pattern))
      and app.looks_like(p, p_looks))
  select p.id, p.username, p.display_name, p.avatar_url, p.bio, p.location, p.city,
    p.is_online and (p.is_discoverable or p.id = any (known)),
    case when auth.uid() is not null and (p.is_discoverable or p.id = any (known)) then p.last_seen end, p.is_verified, p.vibe_score::numeric, p.interests, p.gender,
    p.hair_style, p.body_type, p.skin_tone, case when p.is_discoverable then app.about_born(p.birth_year) end,
    p.identity_mode, p.is_beacon_active
  from (
    select * from found f where lower(f.username) = whole_name
    union all
    -- By the score alone, which an index knows: for a word that half the country has nobody looks at all of them.
    (select * from found f where lower(f.username) is distinct from whole_name order by f.vibe_score desc, f.id
      limit least(greatest(p_limit, 0)::bigint + greatest(p_offset, 0), 1000))) p
  order by lower(p.username) = whole_name desc nulls last, p.vibe_score desc, p.id
  -- Nobody leafs through everybody.
  limit least(greatest(p_limit, 0), greatest(1000 - greatest(p_offset, 0), 0)) offset greatest(p_offset, 0);
end $$;

-- How far somebody is from the middle of a field of 0.05° (some 5 km): their own position is moved to the middle of its field too,
-- and the answer tells steps of 5 km ("5" = under 5 km): a finer one would lead to somebody's door. Null
-- while one of the two is unknown.
create function app.steps_away(p_lat double precision, p_lon double precision, p_lat0 double precision, p_lon0 double precision)
returns integer
language sql immutable
return case when p_lat + p_lat0 is not null then
  greatest(ceil(12742 * asin(sqrt(least(1, sind((round(p_lat / 0.05) * 0.05 - p_lat0) / 2) ^ 2
  + cosd(p_lat0) * cosd(round(p_lat / 0.05) * 0.05) * sind((round(p_lon / 0.05) * 0.05 - p_lon0) / 2) ^ 2))) / 5), 1)::integer * 5 end;

-- Who is around, of those seen within the last day.
-- The square that the index answers holds the whole circle, so that its edge never decides about a person, and nobody looks
-- around from more than ten fields a day.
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
  field constant double precision := 0.05;
  radius constant double precision := greatest(radius_km, 5);
  blocked uuid[] := app.blocked_ids();
  lat0 double precision := round(least(greatest(u_lat, -90), 90) / field) * field;
  lon0 double precision := round(least(greatest(u_lon, -180), 180) / field) * field;
  reach double precision := least(radius, 20100) / 111.0; -- as degrees, a little more than it is
  lon_reach double precision := case when abs(lat0) + reach < 90 then asind(sind(reach) / cosd(lat0)) else 360 end;
begin
  if not app.may_ask('nearby', format('%s %s', round(lat0 / field), round(lon0 / field)), 10) then
    raise exception 'permission denied: people are found around ten places a day' using errcode = '42501';
  end if;
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.bio, p.vibe_score::numeric, p.interests, p.career_title,
    p.gender, p.hair_style, p.body_type, p.skin_tone, app.about_born(p.birth_year), p.is_online,
    p.last_seen, p.is_verified, p.identity_mode, p.is_beacon_active, away.km
  from app.listed_people p
  cross join lateral (select app.steps_away(p.lat, p.lon, lat0, lon0) as km) away
  where p.lat between lat0 - reach - field and lat0 + reach + field
    and p.lon between lon0 - lon_reach - field and lon0 + lon_reach + field
    and p.is_discoverable and p.identity_mode <> 'ghost' and (p.is_online or p.last_active_at > now() - interval '1 day')
    and p.id <> auth.uid() and p.id <> all (blocked)
    and away.km <= radius and app.looks_like(p, p_looks)
  order by away.km, p.vibe_score desc
  limit 100;
end $$;

-- Whom the people I follow follow, most shared first, filled up with the highest Voru Scores. Whoever hides shows no list of theirs (see
-- follow_list), so nor is it counted here: to somebody who follows nobody else it would be that list.
create function suggested_follows(p_user uuid, p_limit integer default 14)
returns table (suggested_id uuid, mutual_count integer, username text, avatar_url text, is_verified boolean)
language plpgsql stable security definer set search_path = '' as $$
declare
  wanted integer := least(greatest(p_limit, 0), 100);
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
    order by shared.mutuals desc, p.vibe_score desc limit wanted
  ), far as (
    select p.id, 0, p.vibe_score from open_people p
    where not exists (select from near where near.id = p.id)
    order by p.vibe_score desc limit wanted
  )
  select found.id, found.mutuals, p.username, p.avatar_url, p.is_verified
  from (select * from near union all select * from far) found join public.profiles p using (id)
  order by found.mutuals desc, found.vibe_score desc limit wanted;
end $$;

-- People who can be found and share one of the caller's names, whatever the letter case. Names are for their owner alone: a
-- typed one must not lead to the account that somebody opened under another, so relatives are counted and invited here and
-- never named. Blocks leave nobody out: the number would tell whom it counts.
create function app.kin() returns table (id uuid, names text[])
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

-- How many people share these names with the caller, all of them: { names: ['surname', 'clan'], total: 4 }. Fewer than three
-- are never counted: whoever types a rare name would learn whether its bearer is here.
create function app.counted_kin() returns table (names text[], total integer)
language sql stable security definer set search_path = '' as $$
  select chosen.names, count(*)::integer
  from app.kin() kin
  join (values (array['firstName']), (array['surname']), (array['clan']), (array['firstName', 'surname']),
    (array['firstName', 'clan']), (array['surname', 'clan']), (array['firstName', 'surname', 'clan'])) chosen (names)
    on kin.names @> chosen.names
  group by chosen.names having count(*) >= 3
$$;

-- The caller's names, and how many share them.
create function find_kin() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'terms', jsonb_build_object('firstName', coalesce(btrim(me.first_name), ''), 'surname', coalesce(btrim(me.surname), ''),
      'clan', coalesce(btrim(me.clan_name), '')),
    'shared', (
      select coalesce(jsonb_agg(to_jsonb(k) order by cardinality(k.names), k.names), '[]') from app.counted_kin() k))
  from public.profiles me where me.id = auth.uid()
$$;

-- Birthdays of today; the year stays private, and so do other days: they would lead from a date to its person. Asked about
-- certain people it answers for those whom the caller follows. Before everybody nobody stands who has just joined with any face and date.
create function birthdays_on(p_day date default null, p_user_ids uuid[] default null, p_limit integer default 30)
returns table (id uuid, username text, display_name text, avatar_url text, city text, birth_date date)
language plpgsql stable security definer set search_path = '' as $$
declare
  today date := app.today();
  blocked uuid[] := app.blocked_ids();
begin
  if p_day <> today then
    raise exception 'invalid input: birthdays are told on their day' using errcode = '22023';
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
        and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year), p.id) end
    and p.identity_mode <> 'ghost' and p.id <> all (blocked)
  order by p.vibe_score desc
  limit least(greatest(p_limit, 0), 500);
end $$;

-- Without those who can't be found: a page tells their exact score, and here it would say that they are online.
create function score_sample() returns numeric[]
language sql stable security definer set search_path = '' as $$
  select array(
    select p.vibe_score::numeric from public.profiles p
    where p.is_online and p.is_discoverable and p.vibe_score > 0
    order by random() limit 80)
$$;

-- Counting whole tables is slow: from 50,000 rows on the planner's estimate is good enough.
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
