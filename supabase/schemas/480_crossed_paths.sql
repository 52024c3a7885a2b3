-- People who were at the same events, and the stars they send each other.
set search_path = public, extensions;

-- Recorded journeys. Unused: crossings are calculated from Touch Downs.
create table paths (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now()
);
create index on paths (user_id);

create table path_stars (
  id uuid primary key default gen_random_uuid(),
  from_user_id uuid not null references profiles on delete cascade,
  to_user_id uuid not null references profiles on delete cascade,
  event_id uuid, -- null = given on the path map
  created_at timestamptz not null default now(),
  unique nulls not distinct (from_user_id, to_user_id, event_id),
  check (from_user_id <> to_user_id)
);
create index on path_stars (to_user_id, event_id);

alter table path_stars add foreign key (event_id) references events on delete cascade;
create index on path_stars (event_id) where event_id is not null;

create table path_traces (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  lat double precision not null,
  lon double precision not null,
  note text,
  created_at timestamptz not null default now()
);
create index on path_traces (user_id, created_at desc);

-- A user's path from one Touch Down to the next.
create table user_paths (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  origin_lat double precision not null,
  origin_lon double precision not null,
  dest_lat double precision not null,
  dest_lon double precision not null,
  created_at timestamptz not null default now()
);
create index on user_paths (user_id, created_at desc);

-- Read and write access

alter table paths enable row level security;
alter table path_stars enable row level security;
alter table path_traces enable row level security;
alter table user_paths enable row level security;
revoke all on paths, path_stars, path_traces, user_paths from public, anon, authenticated;
grant all on paths, path_stars, path_traces, user_paths to service_role;

-- Triggers write paths; users read their own.
grant select on paths, user_paths to authenticated;

grant select, insert, update, delete on path_stars to authenticated;
grant select, insert, delete on path_traces to authenticated;

create policy read on paths for select to authenticated using (user_id = (select auth.uid()));
-- Stars are readable only for the user who gave them: they reveal where that user was, even in ghost mode.
create policy read on path_stars for select to authenticated using (from_user_id = (select auth.uid()));
create policy add on path_stars for insert to authenticated with check (from_user_id = (select auth.uid()));
create policy change on path_stars for update to authenticated using (from_user_id = (select auth.uid()));
create policy remove on path_stars for delete to authenticated using (from_user_id = (select auth.uid()));
create policy own on path_traces to authenticated using (user_id = (select auth.uid()));
create policy read on user_paths for select to authenticated using (user_id = (select auth.uid()));

-- Triggers

create trigger t40_refuse_blocked_pair before insert or update on path_stars for each row
  execute function app.refuse_across_block('from_user_id', 'to_user_id');
create trigger t50_guard_time before insert or update on path_stars for each row when (app.is_client())
  execute function app.guard_columns('{}', 'from_user_id', 'to_user_id', 'event_id');

-- Makes the event's open pages refetch when two users have starred each other, which is a match. Locks, so that concurrent stars don't miss
-- each other.
create function app.notify_of_match() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended(
    'stars of ' || least(new.from_user_id, new.to_user_id) || greatest(new.from_user_id, new.to_user_id), 0));
  if exists (
    select from public.path_stars s
    where s.from_user_id = new.to_user_id and s.to_user_id = new.from_user_id and s.event_id = new.event_id)
  then
    perform app.queue_broadcast('event:' || new.event_id, 'presence');
  end if;
  return null;
end $$;
create trigger notify_of_match after insert on path_stars for each row when (new.event_id is not null)
execute function app.notify_of_match();

-- Functions

-- Returns whom a user met, or how often they met `p_other`: how many of the user's last 100 events the other one attended too. The other's
-- visits in ghost mode don't count, and strangers only at events where the caller may see them by name.
create function app.crossed_paths_of(p_user uuid, p_other uuid default null)
returns table (user_id uuid, crossings integer, last_crossed_at timestamptz, event_ids uuid[])
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  friends constant uuid[] := app.readable_friend_ids();
  visited constant uuid[] := app.visited_event_ids();
begin
  return query
  select others.user_id, count(*)::integer, max(greatest(mine.checked_in_at, others.checked_in_at)), array_agg(others.event_id)
  from (select c.event_id, c.checked_in_at from public.live_checkins c where c.user_id = p_user
        order by c.checked_in_at desc limit 100) mine
  join public.live_checkins others on others.event_id = mine.event_id
  where others.user_id <> p_user and (p_other is null or others.user_id = p_other)
    and (others.event_id = any (visited) or others.user_id = any (friends))
    and (coalesce(others.identity_mode, 'public') = 'public'
      or app.can_see_location(others.user_id, others.identity_mode))
  group by others.user_id;
end $$;

create function count_path_crossings(p_user_a uuid, p_user_b uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
declare
  other uuid := case auth.uid() when p_user_a then p_user_b when p_user_b then p_user_a end;
begin
  if other is null then
    raise exception 'permission denied: not your path' using errcode = '42501';
  end if;
  return coalesce((select c.crossings from app.crossed_paths_of(auth.uid(), other) c where app.can_see_location(other)), 0);
end $$;

-- Returns users who touched down within a time span of two days at most, everywhere or at one venue: each once, the latest Touch Down
-- first.
-- - Strangers are listed only at events where the caller was too; undiscoverable users and those in ghost mode never.
-- - Limited to the last 30 days and three nights a day: many small spans would otherwise reveal a user's whole past.
create function who_was_there(p_from timestamptz, p_to timestamptz, p_venue text default null)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, is_verified boolean,
  is_online boolean, last_seen timestamptz, gender text, hair_style text, body_type text, skin_tone text,
  outfit_vibe text, age_range text, venue_name text, checked_in_at timestamptz
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  blocked uuid[] := app.blocked_ids();
  visited constant uuid[] := app.visited_event_ids();
  friends constant uuid[] := app.readable_friend_ids();
  pattern text := app.search_pattern(split_part(p_venue, ',', 1)); -- cards add the city: "Vilakazi Yard, Soweto"
begin
  if coalesce(p_to < p_from or p_to - p_from > interval '48 hours', true) then
    raise exception 'invalid input: people are found within two days at most' using errcode = '22023';
  end if;
  if app.local_time(p_from)::date < app.today() - 30 then
    raise exception 'invalid input: people are found within the last 30 days' using errcode = '22023';
  end if;
  for day in 0 .. app.night_date(p_to) - app.night_date(p_from) loop
    if not app.check_lookup_quota('who was there', (app.night_date(p_from) + day)::text, 3) then
      raise exception 'permission denied: people are found on three nights a day' using errcode = '42501';
    end if;
  end loop;
  return query
  select met.* from (
    select distinct on (p.id) p.id, p.username, p.display_name, p.avatar_url, p.bio, p.vibe_score::numeric, p.is_verified,
      p.is_online, p.last_seen, p.gender, p.hair_style, p.body_type, p.skin_tone, p.outfit_vibe, coalesce(app.age_group(p.birth_year), p.age_range),
      there.venue_name, there.checked_in_at
    from (
      select c.user_id, e.venue_name, c.checked_in_at
      from (
        select t.event_id, t.user_id, t.checked_in_at, t.identity_mode from public.live_checkins t
        union all
        select t.event_id, t.user_id, t.checked_in_at, t.identity_mode from app.earlier_touchdowns t) c
      join public.events e on e.id = c.event_id
      join app.listed_people p on p.id = c.user_id
      where c.checked_in_at between p_from and p_to and (c.event_id = any (visited) or c.user_id = any (friends))
        and e.deleted_at is null and not e.auto_hidden and (pattern is null or e.venue_name ilike pattern)
        and p.is_discoverable and p.share_events
        and app.is_publicly_named(p.identity_mode, c.identity_mode, p.is_beacon_active, p.beacon_expires_at)
        and p.id <> auth.uid() and p.id <> all (blocked)
      order by c.checked_in_at desc
      limit 400) there
    join public.profiles p on p.id = there.user_id
    order by p.id, there.checked_in_at desc) met
  order by met.checked_in_at desc
  limit 200;
end $$;

-- Returns the users whom the caller met most often. Privacy is checked after sorting, only for those on the list.
create function get_crossed_paths(p_user_id uuid, p_limit integer default 50)
returns table (
  user_id uuid, username text, display_name text, avatar_url text, vibe_score numeric, is_online boolean,
  last_seen timestamptz, is_verified boolean, identity_mode text, crossings integer, venues text[],
  last_crossed_at timestamptz, spots jsonb -- [{lat, lon}]: where
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.vibe_score::numeric, p.is_online, p.last_seen,
    p.is_verified, p.identity_mode, met.crossings,
    array(select distinct place from public.events e, coalesce(nullif(e.venue_name, ''), nullif(e.title, ''), e.city) place
          where e.id = any (met.event_ids) and place <> '' order by place limit 100),
    met.last_crossed_at,
    (select jsonb_agg(distinct jsonb_build_object('lat', e.lat, 'lon', e.lon)) from public.events e where e.id = any (met.event_ids) and e.lat is not null)
  from (
    select * from app.crossed_paths_of(p_user_id) c
    order by c.crossings desc, c.last_crossed_at desc, c.user_id
    offset 0
  ) met
  join public.profiles p on p.id = met.user_id and p.is_discoverable
  where app.can_see_location(met.user_id)
  order by met.crossings desc, met.last_crossed_at desc, met.user_id
  limit least(greatest(p_limit, 0), 500);
end $$;

create function send_path_star(p_from uuid, p_to uuid, p_event_id uuid default null) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_from);
  insert into public.path_stars (from_user_id, to_user_id, event_id) values (p_from, p_to, p_event_id)
  on conflict do nothing;
  return true;
end $$;

-- Returns whether two users starred each other within the two days for which their chat is open. Each reads only their own star.
create function app.starred_each_other(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.path_stars s join public.path_stars back on (back.from_user_id, back.to_user_id) = (s.to_user_id, s.from_user_id)
    where s.from_user_id = p_a and s.to_user_id = p_b and greatest(s.created_at, back.created_at) > now() - interval '48 hours');
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function count_path_crossings, who_was_there, get_crossed_paths, send_path_star from public, anon, authenticated;
grant execute on function count_path_crossings, who_was_there, get_crossed_paths, send_path_star to authenticated, service_role;
grant execute on function app.starred_each_other to authenticated;
