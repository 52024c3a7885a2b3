-- Events on the map, around a place and in the calendar.
set search_path = public, extensions;

-- Returns the columns that lists and maps need.
create function app.event_summary(p_event public.events) returns jsonb
language sql stable
return jsonb_build_object(
  'id', p_event.id, 'author_id', p_event.author_id, 'title', p_event.title, 'category', p_event.category,
  'categories', p_event.categories, 'category_color', p_event.category_color, 'event_date', p_event.event_date,
  'event_time', p_event.event_time, 'end_date', p_event.end_date, 'end_time', p_event.end_time,
  'venue_name', p_event.venue_name, 'address', p_event.address, 'city', p_event.city, 'lat', p_event.lat, 'lon', p_event.lon,
  'price', p_event.price, 'rsvp_tiers', p_event.rsvp_tiers, 'full_tiers', p_event.full_tiers, 'media', p_event.media, 'media_urls', p_event.media_urls, 'cover_url', p_event.cover_url,
  'cover_image', p_event.cover_image, 'image_url', p_event.image_url, 'poster_mode', p_event.poster_mode,
  'vibe_count', p_event.vibe_count, 'going', p_event.going, 'capacity', p_event.capacity, 'max_attendees', p_event.max_attendees,
  'is_sold_out', p_event.is_sold_out, 'status', p_event.status, 'stands_last', p_event.stands_last);

-- Returns the events that followed users are going to, as far as the caller may know.
create function app.followed_users_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  open_people uuid[] := app.followed_location_ids();
begin
  return array(
    select distinct a.event_id from public.event_rsvps a
    where a.user_id = any (open_people) and a.status = 'going'
      and (coalesce(a.identity_mode, 'public') = 'public' or app.can_see_location(a.user_id, a.identity_mode)));
end $$;

-- Returns all events that aren't over within the given bounds; null = no bound.
create function app.events_in_bounds(
  p_lat double precision, p_lon double precision, p_radius_km double precision,
  p_south double precision, p_west double precision, p_north double precision, p_east double precision,
  p_categories text[], p_crew boolean
) returns table (id uuid, event_date date, lat double precision, lon double precision, km double precision)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  today constant date := app.today();
  -- A bounding box, which the position index can search.
  reach constant double precision := p_radius_km / 111;
  wide_reach constant double precision := reach / greatest(cos(radians(p_lat)), 0.01);
  south constant double precision := greatest(p_south, p_lat - reach);
  north constant double precision := least(p_north, p_lat + reach);
  west constant double precision := greatest(p_west, p_lon - wide_reach);
  east constant double precision := least(p_east, p_lon + wide_reach);
  crew constant uuid[] := case when p_crew then app.followed_users_event_ids() end;
  kinds constant text[] := app.truncate_list(p_categories, 500);
  met constant uuid[] := app.listed_newcomer_event_ids();
  blocked constant uuid[] := array(
    select b.id from public.events b where b.author_id = any (app.blocked_host_ids()) and b.ends_on >= today);
begin
  return query
  select e.id, e.event_date, e.lat, e.lon, app.distance_km(p_lat, p_lon, e.lat, e.lon)
  from (
    -- Later days need only the index.
    select later.id, later.event_date, later.lat, later.lon, later.category, later.categories
    from public.events later
    where later.deleted_at is null and not later.auto_hidden and later.status = 'published' and later.event_date > today
      and (not later.stands_last or later.id = any (met))
    union all
    select near.id, near.event_date, near.lat, near.lon, near.category, near.categories
    from public.events near
    where near.deleted_at is null and not near.auto_hidden and near.status = 'published'
      and (not near.stands_last or near.id = any (met))
      and app.is_on_between(near, today, today)
      and app.event_end(near) > now()) e
  where (south is null or (e.lat between south and north and e.lon between west and east))
    and (reach is null or app.distance_km(p_lat, p_lon, e.lat, e.lon) <= p_radius_km)
    and (kinds is null or e.category = any (kinds) or e.categories && kinds)
    and (crew is null or e.id = any (crew)) and e.id <> all (blocked);
end $$;

-- Returns events of some categories by time. Each of the next seven days gets a share with its most liked events, so that a busy today
-- leaves room for Friday. Later events follow, exhibitions last.
create function coming_events(p_categories text[], p_sports text[] default null, p_limit integer default 40)
returns setof jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  today constant date := app.today();
  max_rows constant integer := least(greatest(p_limit, 0), 100);
  kinds constant text[] := app.truncate_list(p_categories, 500);
  sports constant text[] := app.truncate_list(p_sports, 500);
  met constant uuid[] := app.listed_newcomer_event_ids();
  blocked constant uuid[] := app.blocked_host_ids();
begin
  return query
  with near as (
    select e.id, greatest(e.event_date, today) as day, app.is_long_running(e) or e.by_newcomer as is_standing, e.vibe_count
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any (met)) and e.author_id <> all (blocked)
      and app.is_on_between(e, today, today + 6)
      and (e.category = any (kinds) or e.categories && kinds)
      and (sports is null or e.sport_type = any (sports) or e.category = any (sports) or e.categories && sports)
      and app.event_end(e) > now()),
  later as (
    select e.id, e.event_date as day
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and e.event_date > today + 6
      and (not e.stands_last or e.id = any (met)) and e.author_id <> all (blocked)
      and (e.category = any (kinds) or e.categories && kinds)
      and (sports is null or e.sport_type = any (sports) or e.category = any (sports) or e.categories && sports)
    order by e.event_date
    limit max_rows),
  places as (
    select n.id, n.day, false as is_later, row_number() over (partition by n.day order by n.is_standing, n.vibe_count desc, n.id) as place
    from near n
    union all
    select l.id, l.day, true, 1 from later l),
  chosen as (
    select * from places p order by p.is_later, p.place, p.day limit max_rows)
  select app.event_summary(e)
  from chosen c join public.events e on e.id = c.id
  order by c.day, greatest(c.day - e.event_date, 0), e.event_time, e.id;
end $$;

-- Returns the events of the next seven days that the caller has an RSVP for, or that followed users go to.
create function app.events_of_friends() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant uuid := auth.uid();
  friends uuid[];
begin
  if me is null then return '{}'; end if;
  friends := app.followed_location_ids();
  return array(
    select distinct a.event_id
    from public.events e join public.event_rsvps a on a.event_id = e.id
    where e.event_date between app.today() - 1 and app.today() + 6 and (
      a.user_id = me
      or a.user_id = any (friends) and a.status = 'going'
        and (coalesce(a.identity_mode, 'public') = 'public' or app.can_see_location(a.user_id, a.identity_mode))));
end $$;

-- Returns the events that lists can show the caller and that aren't over: in the morning, last night's parties would fill the first page.
-- Inlined like `listed_events`.
create function upcoming_events() returns setof events
language sql stable as $$ select e.* from public.listed_events() e where app.is_upcoming(e) $$;

-- Returns the events that aren't over, by day. Those that began before p_from count as that day's.
-- - With a place, the events near it of the first 30 days come before all others, together with those of the caller's friends.
-- - Within a day, distant events come after nearby ones, and exhibitions that opened earlier last. They would otherwise fill the first page.
create function upcoming_by_day(
  p_lat double precision default null, p_lon double precision default null, p_from date default app.today()
) returns setof events
language sql stable as $$
  (select e.* from public.upcoming_events() e
   where p_lat is not null and e.ends_on >= p_from and app.is_on_between(e, p_from, p_from + 29)
     and (app.is_nearby(p_lat, p_lon, e.lat, e.lon) or e.id = any ((select app.events_of_friends())::uuid[]))
   order by greatest(e.event_date, p_from), e.stands_last, app.is_nearby(p_lat, p_lon, e.lat, e.lon) desc,
     e.event_date < p_from and app.is_long_running(e), e.event_date, e.event_time, e.id)
  union all
  (select e.* from public.upcoming_events() e
   where e.ends_on >= p_from and app.is_on_between(e, p_from, p_from)
     and (p_lat is null
       or not (app.is_nearby(p_lat, p_lon, e.lat, e.lon) or e.id = any ((select app.events_of_friends())::uuid[])))
   order by e.stands_last, e.event_date < p_from and app.is_long_running(e), e.event_date, e.event_time, e.id)
  union all
  (select e.* from public.upcoming_events() e
   where e.event_date > p_from and (p_lat is null or e.event_date > p_from + 29
     or not (app.is_nearby(p_lat, p_lon, e.lat, e.lon) or e.id = any ((select app.events_of_friends())::uuid[])))
   order by e.event_date, e.stands_last, app.is_nearby(p_lat, p_lon, e.lat, e.lon) desc, e.event_time, e.id)
$$;

-- Counts the events with an age limit near a place, or everywhere if no place is given: tonight's, or those of the next seven days when
-- there are none tonight. A tour counts once.
create function age_limited_soon(
  p_lat double precision default null, p_lon double precision default null, p_categories text[] default null
) returns table (total integer, is_tonight boolean, is_adult boolean)
language sql stable as $$
  select count(distinct coalesce(e.series_id, e.id))::integer, e.event_date <= app.today(), bool_and(e.min_age = 18)
  from public.upcoming_events() e
  where e.min_age > 13 and app.is_on_between(e, app.today(), app.today() + 6)
    and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
    and (p_lat is null or app.is_nearby(p_lat, p_lon, e.lat, e.lon))
    and (p_categories is null or e.category = any (app.truncate_list(p_categories, 500)) or e.categories && app.truncate_list(p_categories, 500))
  group by 2
  order by 2 desc
  limit 1
$$;

-- Returns events around a place: today's nearest first, then later ones, as `scout_events` does. Otherwise a venue next door with fifty
-- dates would fill the list.
create function find_nearby_events(
  lat double precision, lon double precision, radius_km double precision, limit_count integer default 40
) returns setof jsonb
language sql stable set search_path = '' as $$
  select to_jsonb(e) || jsonb_build_object('dist_km', round(near.km::numeric, 3))
  from (
    select ahead.id, ahead.km, row_number() over (
      order by ahead.event_date <> all ((select array[app.today(), app.night_date()])::date[]), ahead.km, ahead.event_date, ahead.id) as place
    from app.events_in_bounds($1, $2, coalesce($3, 0), null, null, null, null, null, false) ahead
    order by place
    limit least(greatest($4, 0), 200)) near
  join public.events e on e.id = near.id
  order by near.place
$$;

-- Returns a page of events and the total: today's first (until 5:00 also last night's), then by distance, or without a place by time.
create function scout_events(
  p_lat double precision default null, p_lon double precision default null, p_radius_km double precision default null,
  p_categories text[] default null, p_crew boolean default false, p_limit integer default 40, p_offset integer default 0
) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant date := app.today();
  night constant date := app.night_date();
begin
  return (
    with ahead as materialized (
      select a.id, a.event_date, a.km from app.events_in_bounds(p_lat, p_lon, p_radius_km, null, null, null, null, p_categories, p_crew) a),
    page as (
      select a.*, a.event_date <> today and a.event_date <> night as is_later from ahead a
      order by is_later, a.km, a.event_date, a.id
      limit least(greatest(p_limit, 0), 100) offset greatest(p_offset, 0))
    select jsonb_build_object(
      'total', (select count(*) from ahead),
      'events', coalesce((
        select jsonb_agg(app.event_summary(e) order by page.is_later, page.km, page.event_date, page.id)
        from page join public.events e on e.id = page.id), '[]')));
end $$;

-- Returns up to 100 markers for a map section. Events in one grid cell share a marker with their number and bounds. The grid doesn't move
-- with the map; `p_step` is a cell's width in degrees.
create function map_events(
  p_south double precision, p_west double precision, p_north double precision, p_east double precision,
  p_step double precision default 0, p_lat double precision default null, p_lon double precision default null,
  p_radius_km double precision default null, p_categories text[] default null, p_crew boolean default false
) returns table (
  total integer, lat double precision, lon double precision,
  south double precision, west double precision, north double precision, east double precision, event jsonb)
language plpgsql stable security definer set search_path = '' as $$
declare
  narrowing constant double precision := greatest(cos(radians(round((p_south + p_north) / 2))), 0.1);
  step constant double precision := greatest(
    p_step, sqrt(abs((p_east - p_west) * (p_north - p_south)) / (60 * narrowing)), 0.00001);
begin
  return query
  select field.total, field.lat, field.lon, field.south, field.west, field.north, field.east,
    case when field.total = 1 then app.event_summary(e) end
  from (
    select count(*)::integer as total, avg(a.lat) as lat, avg(a.lon) as lon, min(a.lat) as south, min(a.lon) as west,
      max(a.lat) as north, max(a.lon) as east, (array_agg(a.id))[1] as id
    from app.events_in_bounds(p_lat, p_lon, p_radius_km, p_south, p_west, p_north, p_east, p_categories, p_crew) a
    group by floor(a.lon / step), floor(a.lat / (step * narrowing))
    order by 1 desc, 8
    limit 100) field
  join public.events e on e.id = field.id
  order by field.total desc, field.id;
end $$;

-- Returns whether one of the tiers is free. Sold-out tiers count only if all are sold out.
create function app.has_free_tier(p_tiers jsonb, p_full_tiers text[]) returns boolean
language sql immutable
return (
  select coalesce(bool_or(tier.is_free) filter (where not tier.is_gone), bool_or(tier.is_free))
  from (
    select coalesce(t ->> 'price', '') !~ '[1-9]' as is_free,
      coalesce(t ->> 'sold_out' = 'true' or t ->> 'id' = any (p_full_tiers), false) as is_gone
    from jsonb_array_elements(p_tiers) t) tier);

-- Returns whether the app shows a price as free (`eventPriceText`): none, a word for free, zero, or a free entry among others, unless all
-- tiers cost something.
create function app.is_free(p_price text, p_tiers jsonb default null, p_full_tiers text[] default '{}') returns boolean
language sql immutable
return case
    when p_price is null then true
    when p_price ~ '^\s*[{[]' then regexp_replace(p_price, '"([^"\\]|\\.)*"\s*:', '', 'g') !~ '[1-9]'
      or p_price ~* '"general"\s*:\s*"?\s*(free|0+([.,]0*)?)\s*("|,|})'
    else p_price ~* '^\s*(free|[+-]?0*\.?0*)\s*$'
  end and case when jsonb_typeof(p_tiers) = 'array' and p_tiers <> '[]' then app.has_free_tier(p_tiers, p_full_tiers) else true end;

-- Returns the days of a month that have events, and those around today, which the calendar always shows. `begun` and `going` count an event
-- on its first day only, so that they add up to the month's total.
create function event_days(p_month date)
returns table (day date, total integer, begun integer, going integer, categories text[], has_free boolean)
language sql stable security definer set search_path = '' as $$
  with shown as (
    select date_trunc('month', p_month)::date as first,
      (date_trunc('month', p_month) + interval '1 month - 1 day')::date as last, app.today() as today)
  select listed.day, count(*)::integer, (count(*) filter (where listed.is_first))::integer,
    coalesce(sum(listed.going) filter (where listed.is_first), 0)::integer,
    coalesce(array_agg(distinct listed.category) filter (where listed.category <> ''), '{}'),
    bool_or(app.is_free(listed.price, listed.rsvp_tiers, listed.full_tiers))
  from (
    select e.event_date as day, true as is_first, e.going, e.category, e.price, e.rsvp_tiers, e.full_tiers
    from public.events e, shown
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.listed_newcomer_event_ids())::uuid[]))
      and e.author_id <> all ((select app.blocked_host_ids())::uuid[])
      and (e.event_date between shown.first and shown.last
        or e.event_date between shown.today - 10 and shown.today + 10)
    union all
    select e.event_date + later.n, false, e.going, e.category, e.price, e.rsvp_tiers, e.full_tiers
    from shown
    join public.events e on e.end_date > least(shown.first, shown.today - 10) and e.end_date > e.event_date
      and e.event_date < greatest(shown.last, shown.today + 10)
    cross join lateral generate_series(
      greatest(least(shown.first, shown.today - 10) - e.event_date, 1),
      least(app.listed_until(e), greatest(shown.last, shown.today + 10)) - e.event_date) later(n)
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.listed_newcomer_event_ids())::uuid[]))
      and e.author_id <> all ((select app.blocked_host_ids())::uuid[])
      and (e.event_date + later.n between shown.first and shown.last
        or e.event_date + later.n between shown.today - 10 and shown.today + 10)) listed
  group by listed.day
  order by listed.day
$$;

-- Returns a page of events by day and time, and the total.
-- - Events that were over at p_at come last. Further pages pass the first page's p_at and position.
-- - With a position, each day lists the events around it first.
-- - A single day also lists events that began earlier, after its own. One host gets five places there; further events are listed last
--   (stands_behind), or a shop with fifty offers would fill the evening.
create function events_by_time(
  p_from date, p_to date, p_categories text[] default null, p_free boolean default false,
  p_limit integer default 40, p_offset integer default 0, p_at timestamptz default now(),
  p_lat double precision default null, p_lon double precision default null
) returns jsonb
language sql stable security definer set search_path = '' as $$
  with chosen as materialized (
    select e.id, greatest(e.event_date, p_from) as day, greatest(p_from - e.event_date, 0) as days_on,
      not app.is_nearby(p_lat, p_lon, e.lat, e.lon) as is_far, e.author_id, e.stands_last,
      coalesce(nullif(e.event_time, ''), '20:00') as event_time,
      -- Calculate the end only for the latest nights.
      case when e.ends_on between app.today() - 1 and app.today() + 1 then app.event_end(e) <= p_at
        else e.ends_on < app.today() end as is_over
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.listed_newcomer_event_ids())::uuid[]))
      and e.author_id <> all ((select app.blocked_host_ids())::uuid[])
      and (e.event_date between p_from and least(p_to, p_from + 30)
        or p_from = p_to and e.end_date >= p_from and e.event_date < p_from and app.listed_until(e) >= p_from)
      and (p_categories is null or e.category = any ((select app.truncate_list(p_categories, 500))::text[])
        or e.categories && (select app.truncate_list(p_categories, 500)))
      and (p_free is not true or app.is_free(e.price, e.rsvp_tiers, e.full_tiers))),
  counted as (
    select c.id, row_number() over (partition by c.author_id order by c.stands_last, c.event_time, c.id) as place
    from chosen c where p_from = p_to and c.days_on = 0 and not c.is_over),
  page as (
    select c.*, c.id in (select many.id from counted many where many.place > 5) as stands_behind
    from chosen c
    order by c.is_over, c.day, c.is_far, c.days_on, c.stands_last, stands_behind, c.event_time, c.id
    limit least(greatest(p_limit, 0), 100) offset greatest(p_offset, 0))
  select jsonb_build_object(
    'total', (select count(*) from chosen),
    'events', coalesce((
      select jsonb_agg(app.event_summary(e) || jsonb_build_object('stands_behind', page.stands_behind)
        order by page.is_over, page.day, page.is_far, page.days_on, page.stands_last, page.stands_behind, page.event_time, page.id)
      from page join public.events e on e.id = page.id), '[]'))
$$;

-- Suggests events to plan: for each day the best one near a place and the region's most liked ones; without a place, the whole country's.
-- Leaves out full events, those of blocked hosts, the caller's own and those they have an RSVP for.
create function events_to_plan(
  p_from date, p_to date, p_lat double precision default null, p_lon double precision default null,
  p_near_km double precision default 40
) returns setof jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  region_km constant double precision := greatest(p_near_km, 150);
  reach constant double precision := case when p_lat is not null then region_km / 111 end;
  wide_reach constant double precision := reach / greatest(cos(radians(p_lat)), 0.01);
  left_out constant uuid[] := app.blocked_ids() || auth.uid();
  answered constant uuid[] := array(select a.event_id from public.event_rsvps a where a.user_id = auth.uid());
  first constant date := greatest(p_from, app.today());
begin
  return query
  with open as materialized (
    select e.id, e.event_date, e.vibe_count, app.distance_km(p_lat, p_lon, e.lat, e.lon) as km,
      case when e.end_date > e.event_date and not app.is_long_running(e) then app.listed_until(e) end as last_day
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and not e.by_newcomer
      and e.event_date between first - 3 and least(p_to, p_from + 60) and greatest(e.event_date, e.end_date) >= first
      and (reach is null or e.lat between p_lat - reach and p_lat + reach and e.lon between p_lon - wide_reach and p_lon + wide_reach)
      and e.author_id <> all (left_out) and e.id <> all (answered)
      -- Equivalent to app.places_left, but fast enough for thousands of events.
      and not e.is_sold_out and (e.going < coalesce(nullif(e.max_attendees, 0), nullif(e.capacity, 0))) is not false),
  days as (
    select o.*, o.event_date as day from open o where o.event_date >= first
    union all
    select o.*, o.event_date + later.n from open o cross join generate_series(1, 3) later (n)
    where o.last_day is not null and o.event_date + later.n between first and o.last_day),
  ranked as (
    select o.id, o.day,
      row_number() over (partition by o.day
        order by o.km <= least(o.nearest + 3, p_near_km) desc nulls last, o.vibe_count desc, o.id) as near_place,
      row_number() over (partition by o.day order by o.vibe_count desc, o.id) as liked_place
    from (select days.*, min(days.km) over (partition by days.day) as nearest from days) o),
  -- Up to four a day. The limit makes the planner look up each one by id.
  chosen as (
    select r.id, array_agg(r.day order by r.day) as days from ranked r where r.near_place = 1 or r.liked_place <= 3 group by r.id limit 250)
  select jsonb_build_object(
    'id', e.id, 'author_id', e.author_id, 'title', e.title, 'venue_name', e.venue_name, 'city', e.city, 'event_date', e.event_date,
    'event_time', e.event_time, 'lat', e.lat, 'lon', e.lon, 'vibe_count', e.vibe_count, 'category', e.category,
    'min_age', e.min_age, 'age_min', e.age_min, 'days', c.days)
  from chosen c join public.events e on e.id = c.id
  order by e.event_date, e.vibe_count desc, e.id;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  coming_events, upcoming_events, upcoming_by_day, age_limited_soon, find_nearby_events, scout_events, map_events, event_days,
  events_by_time, events_to_plan
from public, anon, authenticated;
grant execute on function
  coming_events, upcoming_events, upcoming_by_day, age_limited_soon, find_nearby_events, scout_events, map_events, event_days,
  events_by_time
to anon, authenticated, service_role;
grant execute on function events_to_plan to authenticated, service_role;
grant execute on function app.events_in_bounds, app.events_of_friends, app.is_upcoming(events), app.is_on_between to anon, authenticated;
