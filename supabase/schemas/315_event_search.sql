-- Searching events by text.
set search_path = public, extensions;

-- Policies prevent the use of text indexes, so `security definer` functions return ids, and the rows are then read through their policy.
-- The filters are applied inside: the 500 most liked events may include no free one.
create type app.event_filters as (kinds text[], is_free boolean, answered uuid[], hosts uuid[]);

-- Functions

create function app.parse_event_filters(p_filters jsonb) returns app.event_filters
language plpgsql stable security definer set search_path = '' as $$
declare
  filters app.event_filters;
begin
  if jsonb_typeof(p_filters -> 'kinds') = 'array' then
    filters.kinds := app.truncate_list(array(select jsonb_array_elements_text(p_filters -> 'kinds')), 500);
  end if;
  filters.is_free := p_filters -> 'free' is not distinct from 'true';
  case p_filters ->> 'whose'
    when 'answered' then filters.answered := array(
      select a.event_id from public.event_rsvps a where a.user_id = auth.uid() and a.status in ('going', 'maybe'));
    when 'mine' then filters.hosts := array[auth.uid()];
    when 'followed' then filters.hosts := app.followed_ids();
    else null;
  end case;
  return filters;
end $$;

-- Searches the full text of events, also for incomplete words: of the 500 most liked hits, those with all words in title, place or category
-- come first. Frequency and title length don't count, or a fake "official tickets" event would lead.
create function app.search_event_texts(p_text text, p_limit integer, p_only_upcoming boolean default false, p_filters jsonb default null)
returns table (id uuid, place bigint)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  search_query tsquery := to_tsquery('simple',
    regexp_replace(plainto_tsquery('simple', app.normalize_search_text(p_text))::text, '''( |$)', ''':*\1', 'g'));
  sought constant app.event_filters := app.parse_event_filters(p_filters);
begin
  return query
    select hit.id, row_number() over (
      order by hit.stands_last, to_tsvector('simple', hit.names) @@ search_query desc, hit.vibe_count desc, hit.id)
    from (
      select e.id, concat_ws(' ', e.title, e.venue_name, e.city, e.category) as names, e.vibe_count, e.stands_last
      from public.events e
      where to_tsvector('simple', coalesce(e.title, '') || ' ' || coalesce(e.venue_name, '') || ' '
          || coalesce(e.city, '') || ' ' || coalesce(e.category, '') || ' ' || coalesce(e.description, '')) @@ search_query
        and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
        and (not p_only_upcoming or app.is_upcoming(e))
        and (sought.kinds is null or e.category = any (sought.kinds) or e.categories && sought.kinds)
        and (not sought.is_free or app.is_free(e.price, e.rsvp_tiers, e.full_tiers))
        and (sought.answered is null or e.id = any (sought.answered)) and (sought.hosts is null or e.author_id = any (sought.hosts))
      order by e.vibe_count desc
      limit 500) hit
    order by 2
    limit p_limit;
end $$;

-- Returns whether a search for the host's name finds the host's events. Only friends find a child's: they tell where the child will be.
create function app.is_findable_host(p_host public.profiles) returns boolean
language sql stable
return p_host.id = auth.uid() or app.can_see_name_at_age(app.calculate_age(p_host.birth_date, p_host.age, p_host.birth_year), p_host.id);

-- Returns the 500 most liked events that contain all words, in their own text or the host's name.
-- - Punctuation between words is ignored, and plurals also match the singular.
-- - Each word is a separate condition that the trigram indexes answer, so a word without hits ends the search early.
-- - Hosts that match a word are looked up first. If there are many, or the word has only two letters, each event's host is checked instead;
--   `offset 0` prevents a scan of all profiles.
-- - The query is planned for each text: common words are found fastest among the most liked events, rare ones by the index.
-- - With a day and no words it returns all coming events of that day; with p_from the 500 soonest ones.
create function app.events_containing(
  p_text text, p_only_upcoming boolean default false, p_day jsonb default null, p_filters jsonb default null,
  p_from date default null, p_to date default null
) returns setof uuid
language plpgsql stable security definer rows 100 set search_path = '' as $$
declare
  many constant integer := 5000;
  sought constant app.event_filters := app.parse_event_filters(p_filters);
  part text;
  name text;
  hosts uuid[];
  conditions text := '';
begin
  for part in
    select distinct '%' || regexp_replace(regexp_replace(word, '(...[^s])s$', '\1', 'i'), '([\\%_])', '\\\1', 'g') || '%'
    from regexp_split_to_table(app.normalize_search_text(p_text), '[\s,;]+@?|^@') typed, btrim(typed, '.:!?()"“”·–—&+|/#-') word
    where word <> ''
  loop
    name := translate(part, '''‘’`´', '_____'); -- as app.search_pattern does
    hosts := case when length(part) >= length('%abc%') then array(
      select host.id from public.profiles host
      where (host.username ilike name or host.display_name ilike name) and host.deleted_at is null and app.is_findable_host(host)
      limit many) end;
    -- One or two letters have no index: most titles contain them, which is cheaper to check than the whole text. Hosts are only added if
    -- there are any: with an "or" the text of each hit would be built twice.
    conditions := conditions || format(' and (' || case when length(part) < length('%abc%') then 'e.title ilike %1$L or ' else '' end
      || 'app.event_search_text(e.title, e.venue_name, e.address, e.city, e.category, e.categories, e.description) ilike app.strip_accents(%1$L)'
      || case when hosts = '{}' then '' when cardinality(hosts) < many then ' or e.author_id = any (%2$L)'
        else ' or exists (select from public.profiles host where host.id = e.author_id and host.deleted_at is null
          and (host.username ilike %3$L or host.display_name ilike %3$L)
          and app.is_findable_host(host) offset 0)' end || ')', part, hosts, name);
  end loop;
  if p_day is not null then
    if conditions = '' then
      -- Without search words the result is a list of the day's events, which leaves out blocked hosts.
      conditions := ' and e.author_id <> all ((select app.blocked_host_ids())::uuid[])';
    end if;
    conditions := conditions || format(' and app.is_on_between(e, %1$L, %2$L)
      and (greatest(e.event_date, e.end_date) >= %1$L or %1$L <= (select app.today()))', p_day ->> 'from', p_day ->> 'to');
  end if;
  if conditions = '' then return; end if;
  conditions := 'select e.id, e.vibe_count, e.stands_last from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = ''published''
      and (not $1 or e.ends_on >= (select app.today()) and app.is_upcoming(e))
      and ($2 is null or e.category = any ($2) or e.categories && $2)
      and (not $3 or app.is_free(e.price, e.rsvp_tiers, e.full_tiers))
      and ($4 is null or e.id = any ($4)) and ($5 is null or e.author_id = any ($5))' || conditions;
  if p_from is null then
    conditions := conditions || ' order by e.vibe_count desc limit 500';
  else
    conditions := conditions || ' and e.ends_on >= $6 and ($7 is null or e.event_date <= $7)';
    -- Newcomers' events and those that began earlier have separate limits, so that a flood of them displaces no others.
    conditions := format('(%1$s and e.event_date >= $6 - 1 and not e.stands_last order by e.event_date limit 500)
      union all (%1$s and e.event_date >= $6 - 1 and e.stands_last order by e.event_date limit 100)
      union all (%1$s and e.event_date < $6 - 1 and e.end_date >= $6 - 1 order by e.stands_last, e.event_date desc limit 100)', conditions);
  end if;
  return query execute 'select hit.id from (' || conditions || ') hit order by hit.stands_last, hit.vibe_count desc'
    using p_only_upcoming, sought.kinds, sought.is_free, sought.answered, sought.hosts, p_from, p_to;
end $$;

-- Searches events. "jazz saturday" means jazz on that day, or "Jazz Saturdays": the app's `parseSearchDay` separates the day.
-- - Coming events are searched separately, because a town has more than 500 better liked past ones.
-- - Lists by day pass their first day and get the soonest events.
create function find_events(
  p_text text, p_day jsonb default null, p_wanted jsonb default null, p_from date default null, p_to date default null
) returns setof events
language sql stable set search_path = '' as $$
  select e.* from public.events e join (
    select app.events_containing(p_text, true, null, p_wanted, p_from, p_to) as id
    union select app.events_containing(p_text, false, null, p_wanted)
    union select app.events_containing(p_day ->> 'named', true, p_day, p_wanted) where p_day is not null) hit using (id)
$$;

-- Returns search results in this order: coming events, then past ones; events of a typed day first, except after an exact title such as
-- "Sunday Service"; whole words before parts.
create function app.find_event_ids(p_text text, p_limit integer, p_day jsonb, p_filters jsonb default null) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  found uuid[] := '{}';
  ahead boolean;
begin
  if p_day is not null then
    found := array(
      select m.id from app.search_event_texts(p_text, p_limit, true, p_filters) m join public.events e on e.id = m.id
      where p_day ->> 'named' <> '' and strpos(lower(e.title), lower(btrim(p_text))) > 0
        and not e.stands_last -- else a fake "official tickets" event would come first
      order by m.place limit p_limit / 2);
    found := found || array(
      select day.id from app.events_containing(p_day ->> 'named', true, p_day, p_filters) day (id) where day.id <> all (found) limit p_limit);
  end if;
  foreach ahead in array array[true, false] loop
    found := found || array(
      select m.id from app.search_event_texts(p_text, p_limit, ahead, p_filters) m where m.id <> all (found) order by m.place);
    if cardinality(found) < p_limit then
      found := found || array(
        select part.id from app.events_containing(p_text, ahead, null, p_filters) with ordinality part (id, place)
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
  from unnest(app.find_event_ids(search_query, least(greatest(limit_count, 0), 100), p_day, p_wanted)) with ordinality hit (id, place)
  join public.events e on e.id = hit.id
  order by hit.place
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function find_events, search_events_fts from public, anon, authenticated;
grant execute on function find_events, search_events_fts to anon, authenticated, service_role;
grant execute on function app.events_containing, app.find_event_ids to anon, authenticated;
