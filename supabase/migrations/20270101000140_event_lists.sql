-- Which events are found, and in what order: by search, heat, place, day and taste.
set search_path = public, extensions;

-- Distances

create function app.distance_km(
  p_lat_a double precision, p_lon_a double precision, p_lat_b double precision, p_lon_b double precision
) returns double precision
language sql immutable
return 12742 * asin(sqrt(least(1, sin(radians(p_lat_b - p_lat_a) / 2) ^ 2
  + cos(radians(p_lat_a)) * cos(radians(p_lat_b)) * sin(radians(p_lon_b - p_lon_a) / 2) ^ 2)));

-- Whether something lies as far from a place as people go for an event, or nearer; what has no position doesn't. Most of
-- the country is ruled out by its latitude alone.
create function app.is_around(
  p_lat double precision, p_lon double precision, p_event_lat double precision, p_event_lon double precision
) returns boolean
language sql immutable
return coalesce(abs(p_event_lat - p_lat) < 1 and app.distance_km(p_lat, p_lon, p_event_lat, p_event_lon) <= 100, false);

-- What new hosts bring

-- A festival stands on the list of each of its days, a night only on that of the day on which it began.
create function app.listed_until(p_event public.events) returns date
language sql immutable
return greatest(p_event.event_date,
  p_event.end_date - (coalesce(nullif(p_event.end_time, ''), '24:00') <= '06:00')::integer);

-- Of newcomers' events that nobody older has answered (stands_last) each viewer meets three a day, and others meet others: a flood
-- is never more than that, and an honest host is met by some, whose first answer lets the event stand where all stand. What lies
-- around the viewer's place comes first, the rest by lots, drawn anew each day with a key, so that no id can be made to win. Beyond
-- the three stand their own, and what they answered, saved or follow. Lists ask it; search, links and profiles show every event.
create function app.met_newcomers() returns uuid[]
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
      select e.id, e.event_date as day, least(app.listed_until(e) - e.event_date, 30) as more_days,
        row_number() over (
          order by app.is_around(home.lat, home.lon, e.lat, e.lon) desc, hashtextextended(e.id::text, draw)) as lot
      from public.events e
      where e.stands_last and e.deleted_at is null and not e.auto_hidden and e.status = 'published'),
    -- What lasts takes a place on each of its days.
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

-- Whom the caller has blocked: nothing that they host stands in the caller's lists. Search, links and profiles show it.
create function app.blocked_hosts() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(select b.blocked_id from public.user_blocks b where b.blocker_id = auth.uid());
end $$;

-- All events that a list may show its viewer. It sets nothing, so that what the caller asks of them becomes part of it, and the
-- table's indexes answer.
create function listed_events() returns setof events
language sql stable as $$
  select e.* from public.events e
  where (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
    and e.author_id <> all ((select app.blocked_hosts())::uuid[])
$$;

-- By its day: a list that is ordered by this brings what is coming before what is over, whatever else orders it.
create function is_over(events) returns boolean
language sql stable as $$ select coalesce($1.ends_on < app.today(), false) $$;

-- How many events are coming under each filter, which names the categories that count for it; null counts them all. Each
-- category counts for the first five filters that name it: more would cost as many looks at all events.
create function event_category_counts(p_filters jsonb) returns table (category text, total integer)
language sql stable security definer set search_path = '' as $$
  with kinds as materialized (
    select row_number() over () as id, e.category, e.categories, count(*) as total
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and e.event_date >= app.today()
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      -- By their ids, which the index on days knows: it answers alone.
      and e.id <> all (array(
        select b.id from public.events b where b.author_id = any ((select app.blocked_hosts())::uuid[]) and b.event_date >= app.today()))
    group by e.category, e.categories
    union all
    -- What began earlier and goes on, a few.
    select -row_number() over (), e.category, e.categories, 1
    from public.events e
    where e.end_date >= app.today() and e.event_date < app.today() and app.event_end(e) > now()
      and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and e.author_id <> all ((select app.blocked_hosts())::uuid[])),
  filters as materialized (
    select f.key, f.value from jsonb_each(p_filters) f where pg_column_size(p_filters) < 100000 order by f.key limit 50),
  wanted as materialized (
    select w.key, w.name from (
      select f.key, name, row_number() over (partition by name order by f.key) as place
      from filters f
      cross join lateral jsonb_array_elements_text(case jsonb_typeof(f.value) when 'array' then f.value else '[]' end) name
      group by f.key, name) w
    where w.place <= 5),
  hits as (
    select distinct w.key, k.id
    from wanted w
    join (
      select kinds.id, kinds.category as name from kinds
      union all
      select kinds.id, more from kinds cross join unnest(kinds.categories) more) k on k.name = w.name)
  select hits.key, sum(kinds.total)::integer from hits join kinds on kinds.id = hits.id group by hits.key
  union all
  select f.key, (select coalesce(sum(kinds.total), 0) from kinds)::integer from filters f where f.value = 'null'
$$;

-- Search and heat

create function app.is_ahead(p_event public.events) returns boolean
language sql stable
return p_event.ends_on > app.today() or p_event.ends_on = app.today() and app.event_end(p_event) > now();

-- Two letters are part of every "people": whoever types PE means the city. "Stand-up" is filed as "standup", but the parts of
-- "5-a-side" and "25/12" are in every text.
create function app.typed_words(p_text text) returns text
language sql immutable
return regexp_replace(regexp_replace(left(p_text, 200), '\mp\.?e\M\.?', 'Gqeberha', 'gi'),
  '([^\s\d/-]{2})[/-](?=[^\s\d/-]{2})', '\1 ', 'g');

-- Row rules keep text indexes from being used, so the matches come from here and the rows through their rule.
-- What a search is narrowed to is asked for with it: the 500 best liked of a city may be none of today's, or all cost something.
create type app.wanted as (kinds text[], is_free boolean, answered uuid[], hosts uuid[]);

create function app.wanted_of(p_wanted jsonb) returns app.wanted
language plpgsql stable security definer set search_path = '' as $$
declare
  wanted app.wanted;
begin
  if jsonb_typeof(p_wanted -> 'kinds') = 'array' then
    wanted.kinds := app.first_of(array(select jsonb_array_elements_text(p_wanted -> 'kinds')), 500);
  end if;
  wanted.is_free := p_wanted -> 'free' is not distinct from 'true';
  case p_wanted ->> 'whose'
    when 'answered' then wanted.answered := array(
      select a.event_id from public.event_rsvps a where a.user_id = auth.uid() and a.status in ('going', 'maybe'));
    when 'mine' then wanted.hosts := array[auth.uid()];
    when 'followed' then wanted.hosts := app.followed_ids();
    else null;
  end case;
  return wanted;
end $$;

-- A word that thousands of events hold is ranked among the 500 best liked of them. Words may be typed in part. Each match holds all
-- of them: those whose title, place and kind name them come first, and of these the best liked. How often, or whether the title says
-- it all, means nothing: else somebody's "official tickets" would be found before the festival itself.
create function app.match_events(p_text text, p_limit integer, p_ahead boolean default false, p_wanted jsonb default null)
returns table (id uuid, place bigint)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  wanted tsquery := to_tsquery('simple',
    regexp_replace(plainto_tsquery('simple', app.typed_words(p_text))::text, '''( |$)', ''':*\1', 'g'));
  sought constant app.wanted := app.wanted_of(p_wanted);
begin
  return query
    select hit.id, row_number() over (
      order by hit.stands_last, to_tsvector('simple', hit.names) @@ wanted desc, hit.vibe_count desc, hit.id)
    from (
      select e.id, concat_ws(' ', e.title, e.venue_name, e.city, e.category) as names, e.vibe_count, e.stands_last
      from public.events e
      where to_tsvector('simple', coalesce(e.title, '') || ' ' || coalesce(e.venue_name, '') || ' '
          || coalesce(e.city, '') || ' ' || coalesce(e.category, '') || ' ' || coalesce(e.description, '')) @@ wanted
        and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
        and (not p_ahead or app.is_ahead(e))
        and (sought.kinds is null or e.category = any (sought.kinds) or e.categories && sought.kinds)
        and (not sought.is_free or app.is_free(e.price, e.rsvp_tiers, e.full_tiers))
        and (sought.answered is null or e.id = any (sought.answered)) and (sought.hosts is null or e.author_id = any (sought.hosts))
      order by e.vibe_count desc
      limit 500) hit
    order by 2
    limit p_limit;
end $$;

-- Does a host's name lead the caller to what they host? A child's would tell strangers where the child will be.
create function app.is_named_host(p_host public.profiles) returns boolean
language sql stable
return p_host.id = auth.uid() or app.is_named_at(app.years(p_host.birth_date, p_host.age, p_host.birth_year), p_host.id);

-- Any part of each word, in the event's own words or its host's names: the 500 best liked events. Signs between words are
-- none: cards say "Vilakazi Yard, Soweto". "Markets" finds each market. Every word is a condition of its own that the letter
-- indexes answer, so that one which nothing holds ends the search at once. The hosts whom a word names are looked up before; where
-- they are many, or two letters have no index, each event's host is asked, one by one (offset 0): everybody would be looked at first.
-- Planned anew for every text: common words are found soonest among the best liked, rare ones by their letters.
-- Of some days (the app's `isInDays`) no word at all finds everything that is ahead. From a day on, the soonest 500 are found instead.
create function app.events_containing(
  p_text text, p_ahead boolean default false, p_day jsonb default null, p_wanted jsonb default null,
  p_from date default null, p_to date default null
) returns setof uuid
language plpgsql stable security definer rows 100 set search_path = '' as $$
declare
  many constant integer := 5000;
  sought constant app.wanted := app.wanted_of(p_wanted);
  part text;
  name text;
  hosts uuid[];
  conditions text := '';
begin
  for part in
    select distinct '%' || regexp_replace(regexp_replace(word, '(...[^s])s$', '\1', 'i'), '([\\%_])', '\\\1', 'g') || '%'
    from regexp_split_to_table(app.typed_words(p_text), '[\s,;]+@?|^@') typed, btrim(typed, '.:!?()"“”·–—&+|/-') word
    where word <> ''
  loop
    name := translate(part, '''‘’`´', '_____'); -- as app.containing does
    hosts := case when length(part) >= length('%abc%') then array(
      select host.id from public.profiles host
      where (host.username ilike name or host.display_name ilike name) and host.deleted_at is null and app.is_named_host(host)
      limit many) end;
    -- No index answers one or two letters: most titles hold them, which is quicker to see than all words of an event. Without hosts there
    -- is no "or": with one the words of each hit would be put together twice.
    conditions := conditions || format(' and (' || case when length(part) < length('%abc%') then 'e.title ilike %1$L or ' else '' end
      || 'app.event_words(e.title, e.venue_name, e.address, e.city, e.category, e.categories, e.description) ilike app.plain_letters(%1$L)'
      || case when hosts = '{}' then '' when cardinality(hosts) < many then ' or e.author_id = any (%2$L)'
        else ' or exists (select from public.profiles host where host.id = e.author_id and host.deleted_at is null
          and (host.username ilike %3$L or host.display_name ilike %3$L) and app.is_named_host(host) offset 0)' end || ')', part, hosts, name);
  end loop;
  if p_day is not null then
    if conditions = '' then
      conditions := ' and e.author_id <> all ((select app.blocked_hosts())::uuid[])'; -- it is a list then
    end if;
    conditions := conditions || format(' and e.event_date between %1$L::date - 31 and %2$L::date
      and (greatest(e.event_date, e.end_date) >= %1$L or %1$L <= (select app.today()))', p_day ->> 'from', p_day ->> 'to');
  end if;
  if conditions = '' then return; end if;
  conditions := 'select e.id, e.vibe_count, e.stands_last from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = ''published''
      and (not $1 or e.ends_on >= (select app.today()) and app.is_ahead(e))
      and ($2 is null or e.category = any ($2) or e.categories && $2)
      and (not $3 or app.is_free(e.price, e.rsvp_tiers, e.full_tiers))
      and ($4 is null or e.id = any ($4)) and ($5 is null or e.author_id = any ($5))' || conditions;
  if p_from is null then
    conditions := conditions || ' order by e.vibe_count desc limit 500';
  else
    conditions := conditions || ' and e.event_date >= $6 - 31 and e.ends_on >= $6 and ($7 is null or e.event_date <= $7)';
    -- What new hosts bring has places of its own: a flood of it takes nobody else's.
    conditions := format('(%1$s and not e.stands_last order by e.event_date limit 500)
      union all (%1$s and e.stands_last order by e.event_date limit 100)', conditions);
  end if;
  return query execute 'select hit.id from (' || conditions || ') hit order by hit.stands_last, hit.vibe_count desc'
    using p_ahead, sought.kinds, sought.is_free, sought.answered, sought.hosts, p_from, p_to;
end $$;

-- Whoever types "jazz saturday" looks for the jazz of that day, or for "Jazz Saturdays": the app's `typedDay` tells the day
-- and what else was typed. What is coming is looked for by itself: a town has more than 500 better liked nights behind it. A list by
-- day names its first one, and gets the soonest: as many better liked nights are still to come.
create function find_events(
  p_text text, p_day jsonb default null, p_wanted jsonb default null, p_from date default null, p_to date default null
) returns setof events
language sql stable set search_path = '' as $$
  select e.* from public.events e join (
    select app.events_containing(p_text, true, null, p_wanted, p_from, p_to) as id
    union select app.events_containing(p_text, false, null, p_wanted)
    union select app.events_containing(p_day ->> 'named', true, p_day, p_wanted) where p_day is not null) hit using (id)
$$;

-- What the caller follows, sport or not. Of one that repeats, a night that is over makes way for the next.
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

-- What is coming first, and what is past where that leaves room; a typed day's events before others, but after what is called just so, as
-- "Sunday Service" is; whole words before parts.
create function app.found_events(p_text text, p_limit integer, p_day jsonb, p_wanted jsonb default null) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  found uuid[] := '{}';
  ahead boolean;
begin
  if p_day is not null then
    found := array(
      select m.id from app.match_events(p_text, p_limit, true, p_wanted) m join public.events e on e.id = m.id
      where p_day ->> 'named' <> '' and strpos(lower(e.title), lower(btrim(p_text))) > 0
        and not e.stands_last -- else a minute-old account's "official tickets" would come first
      order by m.place limit p_limit / 2);
    found := found || array(
      select day.id from app.events_containing(p_day ->> 'named', true, p_day, p_wanted) day (id) where day.id <> all (found) limit p_limit);
  end if;
  foreach ahead in array array[true, false] loop
    found := found || array(
      select m.id from app.match_events(p_text, p_limit, ahead, p_wanted) m where m.id <> all (found) order by m.place);
    if cardinality(found) < p_limit then
      found := found || array(
        select part.id from app.events_containing(p_text, ahead, null, p_wanted) with ordinality part (id, place)
        where part.id <> all (found) order by part.place limit p_limit);
    end if;
    exit when cardinality(found) >= p_limit;
  end loop;
  return found[1:p_limit];
end $$;

create function search_events_fts(
  search_query text, limit_count integer default 20, p_day jsonb default null, p_wanted jsonb default null
) returns setof events
language sql stable set search_path = '' as $$
  select e.*
  from unnest(app.found_events(search_query, least(greatest(limit_count, 0), 100), p_day, p_wanted)) with ordinality hit (id, place)
  join public.events e on e.id = hit.id
  order by hit.place
$$;

-- The same heat as on the phones: people there, likes and answers, and how soon it starts. Null = over, which a day event that
-- names no end is after 8 hours. An exhibition of weeks earns nothing for being open: it would lead every evening.
create function app.heat(p_here integer, p_engagement integer, p_start timestamptz, p_end timestamptz)
returns double precision
language sql stable
return p_here * 10 + ln(1 + greatest(p_engagement, 0)::double precision) * 8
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

-- What draws most people these days, and what will; of all, or around a place.
create function app.popular_events(p_limit integer, p_lat double precision default null, p_lon double precision default null)
returns table (id uuid, heat double precision)
language sql stable security definer set search_path = '' as $$
  select warm.id, warm.heat
  from (
    -- Start, end and heat are worked out once for each event (offset 0): else each comparison would read the typed times again.
    select near.id, app.heat(near.here_count, near.drawn, near.starts_at, near.ends_at) as heat
    from (
      select e.id, e.here_count, e.vibe_count + e.going as drawn, app.event_start(e) as starts_at,
        case when e.event_date <= app.today()
          and (e.end_date is not null or e.end_time <> '' or coalesce(app.clock(e.event_time), '20:00') >= '18:00')
          then app.event_end(e) end as ends_at
      from public.events e
      where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
        and (e.event_date between app.today() - 1 and app.today() + 4
          or e.event_date < app.today() - 1 and e.end_date >= app.today() - 1)
        and (e.ends_on > app.today() or e.ends_on = app.today() and app.event_end(e) > now())
        and (p_lat is null or app.is_around(p_lat, p_lon, e.lat, e.lon)) offset 0) near
    union all
    -- Later ones earn nothing for their start, and nobody is there yet: their index alone answers.
    select later.id, app.heat(0, later.drawn, 'infinity', null)
    from (
      select far.id, far.vibe_count + far.going as drawn
      from public.events far
      where far.deleted_at is null and not far.auto_hidden and not far.by_newcomer and far.status = 'published'
        and far.event_date > app.today() + 4
        and (p_lat is null or app.is_around(p_lat, p_lon, far.lat, far.lon))
      order by 2 desc, far.id
      limit least(greatest(p_limit, 0), 100)) later
    offset 0) warm
  where warm.heat is not null
  order by warm.heat desc, warm.id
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
  where e.author_id <> all ((select app.blocked_hosts())::uuid[])
  order by hot.heat desc, e.id
$$;

create function popular_around(p_lat double precision, p_lon double precision, p_limit integer default 5)
returns setof events
language sql stable set search_path = '' as $$
  select e.* from app.popular_events(p_limit, p_lat, p_lon) hot join public.events e on e.id = hot.id
  where e.author_id <> all ((select app.blocked_hosts())::uuid[])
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

-- How much more events gain than in the three days before; asked of the 200 that gained most lately.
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

-- Festivals last a weekend. What stands for longer would lead the lists every day.
create function app.is_standing(p_event public.events) returns boolean
language sql immutable
return coalesce(p_event.end_date > p_event.event_date + 3, false);

-- By day, one that names no end lasts some hours (the phones' `mayBeOver`), or as long as somebody is there: it is no news at night that
-- this morning's market opened.
create function app.may_be_over(p_event public.events) returns boolean
language sql stable
return coalesce(p_event.here_count = 0 and num_nulls(p_event.end_date, p_event.end_time) = 2 and app.clock(p_event.event_time) < '18:00'
  and app.event_start(p_event) < now() - interval '4 hours', false);

-- What is on at this moment, the most liked first, then what begins next until tomorrow, and last what stands for weeks or may be over.
-- Whatever comes before it, the most liked of what is left of today is among them.
create function happening_now(p_limit integer default 20) returns setof events
language sql stable set search_path = '' as $$
  with open as (
    select e.id, e.vibe_count, e.event_date > (select app.today()) as is_later,
      app.is_standing(e) or app.may_be_over(e) or e.by_newcomer as is_standing,
      nullif(greatest(app.event_start(e), now()), now()) as begins_at -- null = it runs
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and e.author_id <> all ((select app.blocked_hosts())::uuid[])
      and (e.event_date between app.today() - 1 and app.today() + 1
        or e.event_date < app.today() - 1 and e.end_date >= app.today() - 1)
      and app.event_end(e) > now()),
  placed as (
    select o.id, row_number() over (order by o.is_standing, o.begins_at nulls first, o.vibe_count desc, o.id) as turn,
      row_number() over (order by o.is_later, o.is_standing, o.vibe_count desc, o.id) as draw
    from open o)
  select e.* from placed p join public.events e on e.id = p.id
  where p.turn <= least(greatest(p_limit, 0), 100) or p.draw = 1 and p_limit > 0
  order by p.turn
$$;

-- Squares of about 500 m, named by their middle.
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

-- Finding by place

-- What lists and maps show of an event.
create function app.event_brief(p_event public.events) returns jsonb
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

-- Where people the caller follows are going, as far as the caller may know.
create function app.crew_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  open_people uuid[] := app.open_ids(app.followed_ids());
begin
  return array(
    select distinct a.event_id from public.event_rsvps a
    where a.user_id = any (open_people) and a.status = 'going'
      and (coalesce(a.identity_mode, 'public') = 'public' or app.shows_whereabouts(a.user_id, a.identity_mode)));
end $$;

-- All that isn't over, by radius, window, category and crew; a bound that is null leaves nothing out.
create function app.events_ahead(
  p_lat double precision, p_lon double precision, p_radius_km double precision,
  p_south double precision, p_west double precision, p_north double precision, p_east double precision,
  p_categories text[], p_crew boolean
) returns table (id uuid, event_date date, lat double precision, lon double precision, km double precision)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  today constant date := app.today();
  -- A square around the circle, which the index on positions can answer.
  reach constant double precision := p_radius_km / 111;
  wide_reach constant double precision := reach / greatest(cos(radians(p_lat)), 0.01);
  south constant double precision := greatest(p_south, p_lat - reach);
  north constant double precision := least(p_north, p_lat + reach);
  west constant double precision := greatest(p_west, p_lon - wide_reach);
  east constant double precision := least(p_east, p_lon + wide_reach);
  crew constant uuid[] := case when p_crew then app.crew_event_ids() end;
  kinds constant text[] := app.first_of(p_categories, 500);
  met constant uuid[] := app.met_newcomers();
  blocked constant uuid[] := array(
    select b.id from public.events b where b.author_id = any (app.blocked_hosts()) and b.ends_on >= today);
begin
  return query
  select e.id, e.event_date, e.lat, e.lon, app.distance_km(p_lat, p_lon, e.lat, e.lon)
  from (
    -- Later days are answered by their index alone.
    select later.id, later.event_date, later.lat, later.lon, later.category, later.categories
    from public.events later
    where later.deleted_at is null and not later.auto_hidden and later.status = 'published' and later.event_date > today
      and (not later.stands_last or later.id = any (met))
    union all
    select near.id, near.event_date, near.lat, near.lon, near.category, near.categories
    from public.events near
    where near.deleted_at is null and not near.auto_hidden and near.status = 'published'
      and (not near.stands_last or near.id = any (met))
      and (near.event_date between today - 1 and today or near.event_date < today - 1 and near.end_date >= today - 1)
      and app.event_end(near) > now()) e
  where (south is null or (e.lat between south and north and e.lon between west and east))
    and (reach is null or app.distance_km(p_lat, p_lon, e.lat, e.lon) <= p_radius_km)
    and (kinds is null or e.category = any (kinds) or e.categories && kinds)
    and (crew is null or e.id = any (crew)) and e.id <> all (blocked);
end $$;

-- Events of some kinds in the order of time. Each of the next seven days gets its turn with its most liked ones, so that
-- a busy today leaves room for Friday; then come the soonest of later days. What stands for weeks comes behind the others.
create function coming_events(p_categories text[], p_sports text[] default null, p_limit integer default 40)
returns setof jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  today constant date := app.today();
  wanted constant integer := least(greatest(p_limit, 0), 100);
  kinds constant text[] := app.first_of(p_categories, 500);
  sports constant text[] := app.first_of(p_sports, 500);
  met constant uuid[] := app.met_newcomers();
  blocked constant uuid[] := app.blocked_hosts();
begin
  return query
  with near as (
    select e.id, greatest(e.event_date, today) as day, app.is_standing(e) or e.by_newcomer as is_standing, e.vibe_count
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any (met)) and e.author_id <> all (blocked)
      and (e.event_date between today - 1 and today + 6 or e.event_date < today - 1 and e.end_date >= today - 1)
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
    limit wanted),
  places as (
    select n.id, n.day, false as is_later, row_number() over (partition by n.day order by n.is_standing, n.vibe_count desc, n.id) as place
    from near n
    union all
    select l.id, l.day, true, 1 from later l),
  chosen as (
    select * from places p order by p.is_later, p.place, p.day limit wanted)
  select app.event_brief(e)
  from chosen c join public.events e on e.id = c.id
  order by c.day, greatest(c.day - e.event_date, 0), e.event_time, e.id;
end $$;

-- Listed events in the order of their days, of which each begins with what lies around a place: their index answers a page.
create function events_near_first(p_lat double precision, p_lon double precision) returns setof events
language sql stable as $$
  select e.* from public.listed_events() e
  order by e.event_date, e.stands_last, app.is_around(p_lat, p_lon, e.lat, e.lon) desc, e.event_time, e.id
$$;

-- What suits the caller, the best first: what was routed to them, then what the coming weeks bring around their place that is
-- to their taste and not theirs or answered already. Their taste is a list of categories for each thing they like, and the
-- kinds they go to most; the more of it names an event, the better that suits.
create function app.suited_events(p_tastes jsonb, p_lat double precision, p_lon double precision)
returns table (id uuid, place bigint)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me constant uuid := auth.uid();
  today constant date := app.today();
  known constant uuid[] := array(
    select e.id from public.events e where e.author_id = me and e.ends_on >= today
    union
    select a.event_id from public.event_rsvps a where a.user_id = me);
  blocked constant uuid[] := app.blocked_hosts();
begin
  return query
  with tastes as materialized (
    select liked.place, name
    from jsonb_array_elements(case jsonb_typeof(p_tastes) when 'array' then p_tastes else '[]' end)
      with ordinality liked (names, place)
    cross join lateral jsonb_array_elements_text(case jsonb_typeof(liked.names) when 'array' then liked.names else '[]' end) name
    where liked.place <= 20 and pg_column_size(p_tastes) < 100000
    union
    select 0, often.key
    from public.user_deep_profile d
    cross join lateral jsonb_each(case jsonb_typeof(d.subcategory_vector) when 'object' then d.subcategory_vector else '{}' end) often
    where d.user_id = me and app.figure(often.value) >= 0.1),
  routed as (
    select r.event_id as id, row_number() over (order by r.route_score desc, e.ends_on, e.id) as place
    from public.event_traffic_routes r
    join public.events e on e.id = r.event_id and e.ends_on >= today and e.status = 'published' and not e.auto_hidden
    where r.user_id = me and not exists (
      select from public.event_rsvps a where a.event_id = r.event_id and a.user_id = me and a.status = 'not_going')),
  -- Whoever ticks more than six categories suits by as much less: else what names them all would suit everybody best.
  liked as (
    select e.id, count(distinct t.place) * 6.0 / greatest(cardinality(e.categories), 6) as tastes,
      count(distinct t.name) as names, e.event_date > today + 7 as is_later, e.vibe_count
    from public.events e
    cross join lateral unnest(e.categories || e.category) kind
    join tastes t on t.name = kind
    where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
      and e.event_date between today and today + 30
      and (p_lat is null or app.is_around(p_lat, p_lon, e.lat, e.lon))
      and e.id <> all (known)
    group by e.id, e.event_date, e.vibe_count, e.categories
    order by 2 desc, 3 desc, 4, 5 desc, 1
    limit 100),
  found as (
    select f.id, min(f.kind) as kind, min(f.place) as place
    from (
      select r.id, 1 as kind, r.place from routed r
      union all
      select l.id, 2, row_number() over (order by l.tastes desc, l.names desc, l.is_later, l.vibe_count desc, l.id)
      from liked l) f
    group by f.id),
  -- Three of each host: a dozen that one of them addresses to a whole city would be all that it is shown. Of a tour they hold the
  -- stop around the caller.
  spread as (
    select f.*, row_number() over (
      partition by e.author_id order by f.kind, app.is_around(p_lat, p_lon, e.lat, e.lon) desc, f.place) as of_host
    from found f join public.events e on e.id = f.id and e.author_id <> all (blocked)),
  placed as (
    select s.*, row_number() over (partition by s.kind order by s.place) as turn from spread s where s.of_host <= 3)
  select p.id, row_number() over (order by p.kind, p.place) from placed p where p.turn <= case p.kind when 1 then 10 else 20 end;
end $$;

create function events_for_me(
  p_tastes jsonb default '[]', p_lat double precision default null, p_lon double precision default null
) returns setof events
language sql stable set search_path = '' as $$
  select e.* from app.suited_events(p_tastes, p_lat, p_lon) suited join public.events e on e.id = suited.id
  order by suited.place
$$;

-- The nearest of what begins today, then of what is later, as `scout_events` lists them: the house next door has fifty nights to come.
create function find_nearby_events(
  lat double precision, lon double precision, radius_km double precision, limit_count integer default 40
) returns setof jsonb
language sql stable set search_path = '' as $$
  select to_jsonb(e) || jsonb_build_object('dist_km', round(near.km::numeric, 3))
  from (
    select ahead.id, ahead.km, row_number() over (
      order by ahead.event_date <> all ((select array[app.today(), app.night()])::date[]), ahead.km, ahead.event_date, ahead.id) as place
    from app.events_ahead($1, $2, coalesce($3, 0), null, null, null, null, null, false) ahead
    order by place
    limit least(greatest($4, 0), 200)) near
  join public.events e on e.id = near.id
  order by near.place
$$;

-- One page: what begins today first, until five in the morning also what began last night, and the nearest of it, or without a
-- place the soonest; and how many there are in all.
create function scout_events(
  p_lat double precision default null, p_lon double precision default null, p_radius_km double precision default null,
  p_categories text[] default null, p_crew boolean default false, p_limit integer default 40, p_offset integer default 0
) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant date := app.today();
  night constant date := app.night();
begin
  return (
    with ahead as materialized (
      select a.id, a.event_date, a.km from app.events_ahead(p_lat, p_lon, p_radius_km, null, null, null, null, p_categories, p_crew) a),
    page as (
      select a.*, a.event_date <> today and a.event_date <> night as is_later from ahead a
      order by is_later, a.km, a.event_date, a.id
      limit least(greatest(p_limit, 0), 100) offset greatest(p_offset, 0))
    select jsonb_build_object(
      'total', (select count(*) from ahead),
      'events', coalesce((
        select jsonb_agg(app.event_brief(e) order by page.is_later, page.km, page.event_date, page.id)
        from page join public.events e on e.id = page.id), '[]')));
end $$;

-- At most 100 marks for a window. Events in one field of the grid share a mark, with their number and the bounds they lie
-- in; the grid stands still while the window moves, and `p_step` is a field's width in degrees.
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
    p_step, sqrt(abs((p_east - p_west) * (p_north - p_south)) / (80 * narrowing)), 0.00001);
begin
  return query
  select field.total, field.lat, field.lon, field.south, field.west, field.north, field.east,
    case when field.total = 1 then app.event_brief(e) end
  from (
    select count(*)::integer as total, avg(a.lat) as lat, avg(a.lon) as lon, min(a.lat) as south, min(a.lon) as west,
      max(a.lat) as north, max(a.lon) as east, (array_agg(a.id))[1] as id
    from app.events_ahead(p_lat, p_lon, p_radius_km, p_south, p_west, p_north, p_east, p_categories, p_crew) a
    group by floor(a.lon / step), floor(a.lat / (step * narrowing))
    order by 1 desc, 8
    limit 100) field
  join public.events e on e.id = field.id
  order by field.total desc, field.id;
end $$;

-- Finding by day

-- Where tiers are sold, is one of them for nothing? Those that are sold out count once all are.
create function app.has_free_tier(p_tiers jsonb, p_full text[]) returns boolean
language sql immutable
return (
  select coalesce(bool_or(tier.is_free) filter (where not tier.is_gone), bool_or(tier.is_free))
  from (
    select coalesce(t ->> 'price', '') !~ '[1-9]' as is_free, coalesce(t ->> 'sold_out' = 'true' or t ->> 'id' = any (p_full), false) as is_gone
    from jsonb_array_elements(p_tiers) t) tier);

-- Whether the app calls this free (`eventPrice`): no price, a word for it, zero, names without an amount, or free entry beside
-- dearer names; and no tiers that all cost something.
create function app.is_free(p_price text, p_tiers jsonb default null, p_full text[] default '{}') returns boolean
language sql immutable
return case
    when p_price is null then true
    when p_price ~ '^\s*[{[]' then regexp_replace(p_price, '"([^"\\]|\\.)*"\s*:', '', 'g') !~ '[1-9]'
      or p_price ~* '"general"\s*:\s*"?\s*(free|0+([.,]0*)?)\s*("|,|})'
    else p_price ~* '^\s*(free|[+-]?0*\.?0*)\s*$'
  end and case when jsonb_typeof(p_tiers) = 'array' and p_tiers <> '[]' then app.has_free_tier(p_tiers, p_full) else true end;

-- A month's days that have events, and those around today, which stay in sight whatever month is open. `begun` and
-- `going` count an event on its first day alone, so that they add up to the month's.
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
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and e.author_id <> all ((select app.blocked_hosts())::uuid[])
      and (e.event_date between shown.first and shown.last
        or e.event_date between shown.today - 10 and shown.today + 10)
    union all
    select e.event_date + later.n, false, e.going, e.category, e.price, e.rsvp_tiers, e.full_tiers
    from shown
    join public.events e on e.end_date > least(shown.first, shown.today - 10) and e.end_date > e.event_date
    cross join lateral generate_series(1, least(app.listed_until(e) - e.event_date, 30)) later(n)
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and e.author_id <> all ((select app.blocked_hosts())::uuid[])
      and (e.event_date + later.n between shown.first and shown.last
        or e.event_date + later.n between shown.today - 10 and shown.today + 10)) listed
  group by listed.day
  order by listed.day
$$;

-- One page of some days' events in the order of time, what was over at the given moment last; and how many there are
-- in all. Further pages are asked for with the first one's moment. A single day also lists what began earlier and goes on:
-- behind what begins that day, and last what has stood longest. Of one host it lists five in the order of time, and more behind the
-- others (stands_behind): a shop that enters fifty offers would fill the evening.
create function events_by_time(
  p_from date, p_to date, p_categories text[] default null, p_free boolean default false,
  p_limit integer default 40, p_offset integer default 0, p_at timestamptz default now()
) returns jsonb
language sql stable security definer set search_path = '' as $$
  with chosen as materialized (
    select e.id, case when e.event_date < p_from then p_from - e.event_date else 0 end as days_on, e.event_date,
      e.author_id, e.stands_last,
      coalesce(nullif(e.event_time, ''), '20:00') as event_time,
      -- Only the latest nights need their end worked out.
      case when e.ends_on between app.today() - 1 and app.today() + 1 then app.event_end(e) <= p_at
        else e.ends_on < app.today() end as is_over
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and e.author_id <> all ((select app.blocked_hosts())::uuid[])
      and (e.event_date between p_from and least(p_to, p_from + 30)
        or p_from = p_to and e.end_date >= p_from and e.event_date < p_from and app.listed_until(e) >= p_from)
      and (p_categories is null or e.category = any ((select app.first_of(p_categories, 500))::text[])
        or e.categories && (select app.first_of(p_categories, 500)))
      and (p_free is not true or app.is_free(e.price, e.rsvp_tiers, e.full_tiers))),
  counted as (
    select c.id, row_number() over (partition by c.author_id order by c.stands_last, c.event_time, c.id) as place
    from chosen c where p_from = p_to and c.days_on = 0 and not c.is_over),
  page as (
    select c.*, c.id in (select many.id from counted many where many.place > 5) as stands_behind
    from chosen c
    order by c.is_over, c.days_on, c.event_date, c.stands_last, stands_behind, c.event_time, c.id
    limit least(greatest(p_limit, 0), 100) offset greatest(p_offset, 0))
  select jsonb_build_object(
    'total', (select count(*) from chosen),
    'events', coalesce((
      select jsonb_agg(app.event_brief(e) || jsonb_build_object('stands_behind', page.stands_behind)
        order by page.is_over, page.days_on, page.event_date, page.stands_last, page.stands_behind, page.event_time, page.id)
      from page join public.events e on e.id = page.id), '[]'))
$$;

-- What the caller could plan: of each day the best event near a place, where more vibes count for the nearest few
-- kilometres, and the most liked ones of the region. Without a place, of the whole country. What they post or have answered
-- is left out, and so are everybody across a block and what is full: that is mostly what is liked most.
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
      case when e.end_date > e.event_date and not app.is_standing(e) then app.listed_until(e) end as last_day
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and not e.by_newcomer
      and e.event_date between first - 3 and least(p_to, p_from + 60) and greatest(e.event_date, e.end_date) >= first
      and (reach is null or e.lat between p_lat - reach and p_lat + reach and e.lon between p_lon - wide_reach and p_lon + wide_reach)
      and e.author_id <> all (left_out) and e.id <> all (answered)
      -- app.places_left, of thousands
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
  -- Four a day at most; with the limit, each is looked up by its id.
  chosen as (
    select r.id, array_agg(r.day order by r.day) as days from ranked r where r.near_place = 1 or r.liked_place <= 3 group by r.id limit 250)
  select jsonb_build_object(
    'id', e.id, 'author_id', e.author_id, 'title', e.title, 'venue_name', e.venue_name, 'city', e.city, 'event_date', e.event_date,
    'event_time', e.event_time, 'lat', e.lat, 'lon', e.lon, 'vibe_count', e.vibe_count, 'category', e.category,
    'min_age', e.min_age, 'age_min', e.age_min, 'days', c.days)
  from chosen c join public.events e on e.id = c.id
  order by e.event_date, e.vibe_count desc, e.id;
end $$;

-- What a list shows of the viewer

-- What the caller did with these events, whether they perform there, are on its team or follow who invites, and how many they know are going. Rows that
-- they may not read are missing, unless they are going: it may be held back. Whoever was at a festival yesterday isn't there yet today,
-- nor whoever has gone on to another place or was last heard of six hours ago: they touch down again.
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
        and not (app.event_end(e) > now() and (app.was_earlier_day(crew.event_id, c.checked_in_at)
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

-- What people with the caller's taste like: 200 neighbours by shared likes, each weighing as much as they share. Those whose
-- likes the caller may read speak alone, and of these none that was given in hiding: one shared like would tell all others of theirs,
-- and what somebody likes openly whose heart from hiding that was.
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
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      and coalesce(app.years(p.birth_date, p.age, p.birth_year) >= 18, true)
    group by fan.user_id
    order by count(*) desc, fan.user_id
    limit 200),
  totals as (
    select v.event_id, sum(n.overlap) as total
    from neighbours n join public.event_vibes v on v.user_id = n.user_id and coalesce(v.identity_mode, 'public') = 'public'
    where v.event_id = any (app.first_of(p_event_ids, 200))
      and not exists (select from public.event_vibes own where own.event_id = v.event_id and own.user_id = auth.uid())
    group by v.event_id)
  select t.event_id, round(t.total / greatest(1, max(t.total) over ()), 6) from totals t;
end $$;
