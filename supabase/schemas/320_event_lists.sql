-- Lists of events: popular, rising, followed, happening now.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Duration and number of a user's views of an event.
create table event_views (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  dwell_ms bigint not null default 0,
  opened boolean not null default false,
  view_count integer not null default 0,
  updated_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on event_views (user_id, updated_at desc);
create index on event_views (event_id);

-- Read and write access

alter table event_views enable row level security;
revoke all on event_views from public, anon, authenticated;
grant all on event_views to service_role;

-- Hosts read only the number of views (poster_insights). Viewers and times would identify the members of a small audience, for example one
-- surname in one village.
grant select on event_views to authenticated;

create policy own on event_views for select to authenticated using (user_id = (select auth.uid()));

-- Functions

-- Adds to the caller's view statistics. Signed-out users aren't tracked.
create function record_event_view(p_event_id uuid, p_dwell_ms integer, p_opened boolean) returns void
language sql security definer set search_path = '' as $$
  insert into public.event_views as seen (user_id, event_id, dwell_ms, opened, view_count)
  select auth.uid(), e.id, least(greatest(coalesce(p_dwell_ms, 0), 0), 600000), coalesce(p_opened, false), 1
  from public.events e
  where e.id = p_event_id and auth.uid() is not null
  on conflict (user_id, event_id) do update
  set dwell_ms = seen.dwell_ms + excluded.dwell_ms, opened = seen.opened or excluded.opened,
    view_count = seen.view_count + 1, updated_at = now()
$$;

-- Returns the last day on which lists show an event. Festivals are listed on each day, a night only on the day it begins.
create function app.listed_until(p_event public.events) returns date
language sql immutable
return greatest(p_event.event_date,
  p_event.end_date - (coalesce(nullif(p_event.end_time, ''), '24:00') <= '06:00')::integer);

-- Returns newcomers' events that the caller's lists show. Search, links and profiles show all of them.
-- - Of those without an RSVP from an older member (stands_last) each caller sees three a day, and different callers see different ones.
-- - So a flood stays small, and an honest host reaches some users, whose first RSVP makes the event a normal one.
-- - Events near the caller come first, the rest in a random order that changes daily and can't be influenced by choosing an id.
-- - Always included are the caller's own events, those they have an RSVP for, saved or follow, and those of hosts they follow.
create function app.listed_newcomer_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant uuid := auth.uid();
  draw constant bigint := hashtextextended(
    concat((select s.value from app.secrets s where s.name = 'pseudonyms'), me, app.today()), 0);
  home record;
begin
  select p.lat, p.lon into home from public.profiles p where p.id = me;
  return array(
    with lots as (
      select e.id, day.first as day, least(app.listed_until(e) - day.first, 30) as more_days,
        row_number() over (
          order by app.is_nearby(home.lat, home.lon, e.lat, e.lon) desc, hashtextextended(e.id::text, draw)) as lot
      from public.events e
      -- Events that began earlier count from today.
      cross join lateral (
        select e.event_date + greatest(least(app.listed_until(e), app.today()) - e.event_date, 0) as first) day
      where e.stands_last and e.deleted_at is null and not e.auto_hidden and e.status = 'published'),
    -- Events of several days count on each of them.
    places as (
      select l.id, row_number() over (partition by l.day + later.n order by l.lot) as place
      from lots l cross join lateral generate_series(0, l.more_days) later (n))
    select p.id from places p group by p.id having max(p.place) <= 3
    union all
    select e.id from public.events e where e.author_id = me and e.stands_last
    union all
    select e.id from public.events e
    where me is not null and e.stands_last and e.deleted_at is null and not e.auto_hidden and (
      exists (select from public.follows f where f.follower_id = me and f.following_id = e.author_id)
      or exists (select from public.event_rsvps a where a.user_id = me and a.event_id = e.id)
      or exists (select from public.saved_events s where s.user_id = me and s.event_id = e.id)
      or exists (select from public.event_followers f where f.user_id = me and f.event_id = e.id)
      or exists (select from public.sport_event_followers f where f.user_id = me and f.event_id = e.id)));
end $$;

-- Returns the users whom the caller has blocked. Lists leave out their events; search, links and profiles show them.
create function app.blocked_host_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(select b.blocked_id from public.user_blocks b where b.blocker_id = auth.uid());
end $$;

-- Returns all events that lists can show the caller. Without SET or `security definer`, so that the planner inlines it and the table's
-- indexes apply to the caller's filters.
create function listed_events() returns setof events
language sql stable as $$
  select e.* from public.events e
  where (not e.stands_last or e.id = any ((select app.listed_newcomer_event_ids())::uuid[]))
    and e.author_id <> all ((select app.blocked_host_ids())::uuid[])
$$;

-- Returns whether the event's day is over. For sorting: coming events come before past ones.
create function is_over(events) returns boolean
language sql stable as $$ select coalesce($1.ends_on < app.today(), false) $$;

-- Returns the number of coming events for each filter, given as its categories; null = all. A category counts for the first five filters
-- that contain it, which limits the cost.
create function event_category_counts(p_filters jsonb) returns table (category text, total integer)
language sql stable security definer set search_path = '' as $$
  with kinds as materialized (
    select row_number() over () as id, e.category, e.categories, count(*) as total
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and e.event_date >= app.today()
      and (not e.stands_last or e.id = any ((select app.listed_newcomer_event_ids())::uuid[]))
      -- Exclude by id, so that the index on days suffices (index-only scan).
      and e.id <> all (array(
        select b.id from public.events b where b.author_id = any ((select app.blocked_host_ids())::uuid[]) and b.event_date >= app.today()))
    group by e.category, e.categories
    union all
    -- A few events that began earlier and continue.
    select -row_number() over (), e.category, e.categories, 1
    from public.events e
    where e.end_date >= app.today() and e.event_date < app.today() and app.event_end(e) > now()
      and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.listed_newcomer_event_ids())::uuid[]))
      and e.author_id <> all ((select app.blocked_host_ids())::uuid[])),
  filters as materialized (
    select f.key, f.value from jsonb_each(p_filters) f where pg_column_size(p_filters) < 100000 order by f.key limit 50),
  used_filters as materialized (
    select w.key, w.name from (
      select f.key, name, row_number() over (partition by name order by f.key) as place
      from filters f
      cross join lateral jsonb_array_elements_text(case jsonb_typeof(f.value) when 'array' then f.value else '[]' end) name
      group by f.key, name) w
    where w.place <= 5),
  hits as (
    select distinct w.key, k.id
    from used_filters w
    join (
      select kinds.id, kinds.category as name from kinds
      union all
      select kinds.id, more from kinds cross join unnest(kinds.categories) more) k on k.name = w.name)
  select hits.key, sum(kinds.total)::integer from hits join kinds on kinds.id = hits.id group by hits.key
  union all
  select f.key, (select coalesce(sum(kinds.total), 0) from kinds)::integer from filters f where f.value = 'null'
$$;

create function app.is_upcoming(p_event public.events) returns boolean
language sql stable
return p_event.ends_on > app.today() or p_event.ends_on = app.today() and app.event_end(p_event) > now();

-- Returns whether an event is on between two days. Nights of the day before count, as they may last until the morning. Inlined, so that the
-- indexes on first and last day apply.
create function app.is_on_between(p_event public.events, p_from date, p_to date) returns boolean
language sql immutable
return p_event.event_date between p_from - 1 and p_to or p_event.event_date < p_from - 1 and p_event.end_date >= p_from - 1;

-- Returns the events that the caller follows. Past dates of a repeating event are replaced by the next one.
create function followed_events() returns setof events
language sql stable set search_path = '' as $$
  with followed as materialized (
    select f.event_id as id from public.event_followers f where f.user_id = auth.uid()
    union
    select s.event_id from public.sport_event_followers s where s.user_id = auth.uid())
  select e.* from public.events e
  where e.deleted_at is null and e.id in (select f.id from followed f)
    and (e.ends_on >= app.today() or not exists (select from followed f where f.id = e.next_event_id))
$$;

-- Returns an event's popularity by guests there, likes, RSVPs and start time, as the app calculates it; null if it is over. Exhibitions get
-- no points for being open, or they would lead every evening.
create function app.event_popularity(p_here_count integer, p_engagement integer, p_start timestamptz, p_end timestamptz)
returns double precision
language sql stable
return p_here_count * 10 + ln(1 + greatest(p_engagement, 0)::double precision) * 8
  + case
      when p_start <= now() - interval '8 hours' then case
        when p_end > p_start + interval '3 days' and p_end > now() then 0
        when p_end > now() then 40
      end
      when p_start <= now() then 40
      when p_start <= now() + interval '6 hours' then 30
      when p_start <= now() + interval '24 hours' then 15
      when p_start <= now() + interval '72 hours' then 6
      else 0
    end;

-- Returns the most popular current and coming events, everywhere or around a place.
create function app.popular_events(p_limit integer, p_lat double precision default null, p_lon double precision default null)
returns table (id uuid, heat double precision)
language sql stable security definer set search_path = '' as $$
  select scored.id, scored.heat
  from (
    -- `offset 0`: calculate start, end and heat once for each event. Otherwise each comparison would parse the times again.
    select near.id, app.event_popularity(near.here_count, near.drawn, near.starts_at, near.ends_at) as heat
    from (
      select e.id, e.here_count, e.vibe_count + e.going as drawn, app.event_start(e) as starts_at,
        case when e.event_date <= app.today()
          and (e.end_date is not null or e.end_time <> '' or coalesce(app.parse_time(e.event_time), '20:00') >= '18:00')
          then app.event_end(e) end as ends_at
      from public.events e
      where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
        and app.is_on_between(e, app.today(), app.today() + 4)
        and (e.ends_on > app.today() or e.ends_on = app.today() and app.event_end(e) > now())
        and (p_lat is null or app.is_nearby(p_lat, p_lon, e.lat, e.lon)) offset 0) near
    union all
    -- Later events get no points for their start and have no guests yet, so an index-only scan suffices.
    select later.id, app.event_popularity(0, later.drawn, 'infinity', null)
    from (
      select far.id, far.vibe_count + far.going as drawn
      from public.events far
      where far.deleted_at is null and not far.auto_hidden and not far.by_newcomer and far.status = 'published'
        and far.event_date > app.today() + 4
        and (p_lat is null or app.is_nearby(p_lat, p_lon, far.lat, far.lon))
      order by 2 desc, far.id
      limit least(greatest(p_limit, 0), 100)) later
    offset 0) scored
  where scored.heat is not null
  order by scored.heat desc, scored.id
  limit least(greatest(p_limit, 0), 100)
$$;

create function find_popular_spots(limit_count integer default 8)
returns table (
  event_id uuid, id uuid, title text, description text, image text, rsvp_count integer, vibe_count integer, going integer,
  heat numeric, rank integer, category text, categories text[], category_color text, event_date date, event_time text,
  end_date date, end_time text, venue_name text, address text, city text, lat double precision, lon double precision, media jsonb, poster_mode boolean,
  author_id uuid)
language sql stable security definer set search_path = '' as $$
  select e.id, e.id, e.title, coalesce(nullif(e.description, ''), e.title), coalesce(e.media -> 0 ->> 'url', e.cover_url),
    e.rsvp_count, e.vibe_count, e.going, round(hot.heat::numeric),
    (row_number() over (order by hot.heat desc, e.id))::integer,
    e.category, e.categories, e.category_color, e.event_date, e.event_time, e.end_date, e.end_time, e.venue_name, e.address, e.city,
    e.lat, e.lon, e.media, e.poster_mode, e.author_id
  from app.popular_events(limit_count) hot
  join public.events e on e.id = hot.id
  where e.author_id <> all ((select app.blocked_host_ids())::uuid[])
  order by hot.heat desc, e.id
$$;

create function popular_around(p_lat double precision, p_lon double precision, p_limit integer default 5)
returns setof events
language sql stable set search_path = '' as $$
  select e.* from app.popular_events(p_limit, p_lat, p_lon) hot join public.events e on e.id = hot.id
  where e.author_id <> all ((select app.blocked_host_ids())::uuid[])
  order by hot.heat desc, e.id
$$;

create function get_hot_event_ids() returns table (event_id uuid)
language sql stable security definer set search_path = '' as $$
  select e.id
  from public.events e
  cross join lateral (select
    (select count(*) from public.event_vibes v where v.event_id = e.id and v.created_at > now() - interval '1 day')
    + (select count(*) from public.event_rsvps a
       where a.event_id = e.id and a.created_at > now() - interval '1 day' and a.status in ('going', 'maybe')) as total) fresh
  where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
    and e.event_date between app.today() - 3 and app.today() + 1 and (e.event_date >= app.today() or app.event_end(e) > now())
    and (e.here_count > 0 or fresh.total >= 5)
  order by e.here_count desc, fresh.total desc
  limit 50
$$;

-- Returns the events whose RSVPs and likes grew most compared with the three days before, of the 200 with the most recent ones.
create function get_rising_events(p_limit integer default 12) returns table (event_id uuid, momentum numeric)
language sql stable security definer set search_path = '' as $$
  with latest as (
    (select v.event_id from public.event_vibes v
     where v.created_at > now() - interval '3 days' order by v.created_at desc limit 10000)
    union all
    (select a.event_id from public.event_rsvps a
     where a.created_at > now() - interval '3 days' and a.status in ('going', 'maybe')
     order by a.created_at desc limit 10000)),
  gaining as materialized (
    select e.id, e.vibe_count
    from latest join public.events e on e.id = latest.event_id
    where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
      and e.event_date >= app.today()
    group by e.id, e.vibe_count
    order by count(*) desc, e.vibe_count desc, e.id
    limit 200),
  rise as (
    select g.id, g.vibe_count,
      (1 + count(*) filter (where s.created_at > now() - interval '3 days'))::numeric
        / (1 + count(*) filter (where s.created_at <= now() - interval '3 days')) as momentum
    from gaining g
    cross join lateral (
      select v.created_at from public.event_vibes v
      where v.event_id = g.id and v.created_at > now() - interval '6 days'
      union all
      select a.created_at from public.event_rsvps a
      where a.event_id = g.id and a.created_at > now() - interval '6 days' and a.status in ('going', 'maybe')) s
    group by g.id, g.vibe_count)
  select r.id, round(r.momentum, 4)
  from rise r
  where r.momentum > 1
  order by r.momentum desc, r.vibe_count desc, r.id
  limit least(greatest(p_limit, 0), 100)
$$;

-- Returns whether an event lasts longer than a weekend. Such events would lead the lists every day.
create function app.is_long_running(p_event public.events) returns boolean
language sql immutable
return coalesce(p_event.end_date > p_event.event_date + 3, false);

-- Returns whether an event without an end time may be over, as the app's `isProbablyOver` does: daytime events after some hours, unless
-- somebody is still there.
create function app.is_probably_over(p_event public.events) returns boolean
language sql stable
return coalesce(p_event.here_count = 0 and num_nulls(p_event.end_date, p_event.end_time) = 2 and app.parse_time(p_event.event_time) < '18:00'
  and app.event_start(p_event) < now() - interval '4 hours', false);

-- Returns current events, most liked first, then those that begin until tomorrow, and last exhibitions and events that may be over. With a
-- place, the events near it come before all others. The most liked ones of the rest of today are always included.
create function happening_now(
  p_limit integer default 20, p_lat double precision default null, p_lon double precision default null
) returns setof events
language sql stable set search_path = '' as $$
  with open as (
    select e.id, e.vibe_count, e.event_date > (select app.today()) as is_later,
      app.is_long_running(e) or app.is_probably_over(e) or e.by_newcomer as is_standing,
      app.is_nearby(p_lat, p_lon, e.lat, e.lon) as is_near,
      nullif(greatest(app.event_start(e), now()), now()) as begins_at -- null = runs now
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.listed_newcomer_event_ids())::uuid[]))
      and e.author_id <> all ((select app.blocked_host_ids())::uuid[])
      and app.is_on_between(e, app.today(), app.today() + 1)
      and app.event_end(e) > now()),
  placed as (
    select o.id, row_number() over (order by o.is_near desc, o.is_standing, o.begins_at nulls first, o.vibe_count desc, o.id) as list_rank,
      row_number() over (order by o.is_later, o.is_standing, o.vibe_count desc, o.id) as draw
    from open o)
  select e.* from placed p join public.events e on e.id = p.id
  where p.list_rank <= least(greatest(p_limit, 0), 100) or p.draw = 1 and p_limit > 0
  order by p.list_rank
$$;

-- Returns squares of about 500 m with many events, by their centre.
create function find_yolv_hotspots(user_lat double precision, user_lon double precision, radius_m double precision)
returns table (lat double precision, lon double precision, weight integer)
language sql stable set search_path = '' as $$
  with grid as (select 0.0045 as lat_step, 0.0045 / greatest(cos(radians(user_lat)), 0.01) as lon_step)
  select (cell.y + 0.5) * cell.lat_step, (cell.x + 0.5) * cell.lon_step, sum(cell.people)::integer
  from (
    select g.lat_step, g.lon_step, floor(e.lat / g.lat_step) as y, floor(e.lon / g.lon_step) as x,
      e.here_count + e.going + e.vibe_count as people
    from public.events e, grid g
    where e.lat is not null and e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
      and e.event_date between app.today() - 3 and app.today() + 1 and (e.event_date >= app.today() or app.event_end(e) > now())
      and e.lat between user_lat - radius_m / 111000 and user_lat + radius_m / 111000
      and app.distance_km(user_lat, user_lon, e.lat, e.lon) * 1000 <= radius_m) cell
  group by cell.y, cell.x, cell.lat_step, cell.lon_step
  having sum(cell.people) > 0
  order by sum(cell.people) desc
  limit 20
$$;

-- Returns what the caller did with these events, their roles there, and how many known users are going.
-- - Events that the caller can't read are missing, unless the caller is going: such an event may be suspended.
-- - A Touch Down counts until the next festival day, the next place, or for six hours.
create function own_marks(p_event_ids uuid[])
returns table (event_id uuid, host_id uuid, follows_host boolean, answer text, tier_id text, is_vibed boolean, is_saved boolean,
  is_here boolean, has_reminder boolean, reaction_key text, crew_going integer, performs boolean, in_team boolean)
language sql stable set search_path = '' as $$
  select crew.event_id, e.author_id,
    exists (select from public.follows f where f.follower_id = auth.uid() and f.following_id = e.author_id),
    (select a.status from public.event_rsvps a where a.event_id = crew.event_id and a.user_id = auth.uid()),
    (select a.tier_id from public.event_rsvps a
     where a.event_id = crew.event_id and a.user_id = auth.uid() and a.status in ('going', 'maybe')),
    exists (select from public.event_vibes v where v.event_id = crew.event_id and v.user_id = auth.uid()),
    exists (select from public.saved_events s where s.event_id = crew.event_id and s.user_id = auth.uid()),
    exists (
      select from public.live_checkins c where c.event_id = crew.event_id and c.user_id = auth.uid()
        and not (app.event_end(e) > now() and (app.was_earlier_event_day(crew.event_id, c.checked_in_at)
          or not app.is_here(c.checked_in_at, c.expires_at) or exists (
          select from public.live_checkins away where away.user_id = c.user_id and away.checked_in_at > c.checked_in_at)))),
    exists (select from public.event_reminders r where r.event_id = crew.event_id and r.user_id = auth.uid()),
    (select r.reaction_key from public.event_reactions r where r.event_id = crew.event_id and r.user_id = auth.uid()
      order by r.created_at desc limit 1),
    crew.going,
    exists (select from public.event_guests g where g.event_id = crew.event_id and g.user_id = auth.uid()),
    exists (select from public.event_roles r where r.event_id = crew.event_id and r.user_id = auth.uid())
  from public.crew_going_counts(p_event_ids) crew left join public.events e on e.id = crew.event_id
  where e.id is not null or exists (
    select from public.event_rsvps a where a.event_id = crew.event_id and a.user_id = auth.uid() and a.status = 'going')
$$;

-- Recommends events liked by the 200 users who share most likes with the caller. Likes in ghost or celebrity mode don't count, and neither
-- do those of users who aren't publicly named now: a shared like would otherwise reveal a user's other likes.
create function collaborative_scores(p_event_ids uuid[]) returns table (event_id uuid, score numeric)
language plpgsql stable security definer set search_path = '' as $$
declare
  liked uuid[] := array(
    select v.event_id from public.event_vibes v where v.user_id = auth.uid() order by v.created_at desc limit 300);
  blocked uuid[] := app.blocked_ids();
begin
  return query
  with neighbours as materialized (
    select fan.user_id, count(*) as overlap
    from unnest(liked) own (id)
    cross join lateral (
      select v.user_id from public.event_vibes v
      where v.event_id = own.id and coalesce(v.identity_mode, 'public') = 'public' order by v.created_at desc limit 500) fan
    join public.profiles p on p.id = fan.user_id
    where p.id <> auth.uid() and p.deleted_at is null and p.id <> all (blocked)
      and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      and coalesce(app.calculate_age(p.birth_date, p.age, p.birth_year) >= 18, true)
    group by fan.user_id
    order by count(*) desc, fan.user_id
    limit 200),
  totals as (
    select v.event_id, sum(n.overlap) as total
    from neighbours n join public.event_vibes v on v.user_id = n.user_id and coalesce(v.identity_mode, 'public') = 'public'
    where v.event_id = any (app.truncate_list(p_event_ids, 200))
      and not exists (select from public.event_vibes own where own.event_id = v.event_id and own.user_id = auth.uid())
    group by v.event_id)
  select t.event_id, round(t.total / greatest(1, max(t.total) over ()), 6) from totals t;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  record_event_view, listed_events, is_over, event_category_counts, followed_events, find_popular_spots, popular_around,
  get_hot_event_ids, get_rising_events, happening_now, find_yolv_hotspots, own_marks, collaborative_scores
from public, anon, authenticated;
grant execute on function
  record_event_view, listed_events, event_category_counts, find_popular_spots, popular_around, get_hot_event_ids, get_rising_events,
  happening_now, find_yolv_hotspots
to anon, authenticated, service_role;
grant execute on function is_over, followed_events, own_marks, collaborative_scores to authenticated, service_role;
grant execute on function
  app.listed_newcomer_event_ids, app.blocked_host_ids, app.event_popularity, app.popular_events, app.is_long_running, app.is_probably_over
to anon, authenticated;
