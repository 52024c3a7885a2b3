-- The demo clock. The real clock stays unchanged; the dates of the demo data move instead.

create function demo.moved_time(p_text text, p_by interval) returns text language sql immutable as $$
  select case when app.parse_time(p_text) is null then p_text
    else regexp_replace(p_text, '^\d+:\d\d', to_char(app.parse_time(p_text) + p_by, 'HH24:MI')) end
$$;

-- Moves a text that contains a date by whole days, or one with a timestamp by the exact time. Leaves others unchanged.
create function demo.moved_text(p_text text, p_by interval, p_days integer) returns text language sql immutable as $$
  select case
    when p_text ~ '^\d{4}-\d\d-\d\d$' then (p_text::date + p_days)::text
    when p_text ~ '^\d{4}-\d\d-\d\d[T ]\d\d:\d\d' then
      overlay(p_text placing to_char(replace(left(p_text, 16), 'T', ' ')::timestamp + p_by, 'YYYY-MM-DD"' || substr(p_text, 11, 1) || '"HH24:MI') from 1 for 16)
    else p_text end
$$;

create function demo.moved_json(p_value jsonb, p_by interval, p_days integer) returns jsonb language plpgsql immutable as $$
begin
  return case jsonb_typeof(p_value)
    when 'string' then to_jsonb(demo.moved_text(p_value #>> '{}', p_by, p_days))
    when 'array' then coalesce((
      select jsonb_agg(demo.moved_json(item, p_by, p_days) order by place)
      from jsonb_array_elements(p_value) with ordinality one (item, place)), p_value)
    when 'object' then coalesce((
      select jsonb_object_agg(key, demo.moved_json(value, p_by, p_days)) from jsonb_each(p_value)), p_value)
    else p_value end;
end $$;

-- Keeps each entry on its day: a time before the event's start is after midnight, before and after the move.
create function demo.moved_schedule(p_schedule jsonb, p_by interval) returns jsonb language sql immutable as $$
  select coalesce(jsonb_agg(
    case when app.parse_time(item ->> 'time') is null then item
      else jsonb_set(item, '{time}', to_jsonb(demo.moved_time(item ->> 'time', p_by))) end order by place), p_schedule)
  from jsonb_array_elements(case jsonb_typeof(p_schedule) when 'array' then p_schedule end) with ordinality one (item, place)
$$;

-- Moves dates together with their time column, also past midnight.
create function demo.move_programme(p_by interval, p_days integer) returns void language sql as $$
  update public.events e
  set event_date = m.day, event_time = demo.moved_time(e.event_time, p_by), end_time = demo.moved_time(e.end_time, p_by),
    end_date = case when app.parse_time(e.end_time) is null then e.end_date + m.days
      else (e.end_date + app.parse_time(e.end_time) + p_by
        + case when e.end_date <= e.event_date and app.parse_time(e.end_time) <= app.parse_time(e.event_time) then interval '1 day'
          else '0' end)::date end,
    next_occurrence = e.next_occurrence + m.days, first_date = e.first_date + m.days, regular_day = e.regular_day + m.days,
    recurrence_end_date = e.recurrence_end_date + m.days,
    recurrence_days = (select array_agg((weekday + m.days % 7 + 7) % 7) from unnest(e.recurrence_days) weekday),
    recurrence_dates = (select array_agg(demo.moved_text(day, p_by, m.days)) from unnest(e.recurrence_dates) day),
    schedule = demo.moved_schedule(e.schedule, p_by)
  from (
    select id, day, day - event_date as days
    from public.events, lateral (select coalesce((event_date + app.parse_time(event_time) + p_by)::date, event_date + p_days) as day) d
  ) m
  where m.id = e.id;
  update public.events e set ends_on = app.last_event_day(e);

  update public.event_lineup set set_start = demo.moved_time(set_start, p_by), set_end = demo.moved_time(set_end, p_by);
  update public.event_sessions set start_time = demo.moved_time(start_time, p_by), end_time = demo.moved_time(end_time, p_by);
  update public.route_steps set arrival_time = demo.moved_time(arrival_time, p_by);
  select demo.set_tours();
$$;

-- Sets the demo clock ahead of the real one. Past activity stays in the past when the clock is set back.
create function demo.put_ahead(p_ahead interval) returns void language plpgsql as $$
declare
  world demo.world;
  stored record;
  shift interval;
  days integer;
  new_days constant integer := (app.local_time() + p_ahead)::date - app.today();
  planned constant text[] := '{remind_at,departure_time,return_time,scheduled_at,date_time,ends_at,expires_at,beacon_expires_at}';
  with_time constant text[] := '{event_date,end_date,ends_on,next_occurrence,first_date,regular_day,recurrence_end_date,event_time,end_time,schedule}';
begin
  select * into world from demo.world for update;
  shift := world.ahead - p_ahead;
  days := world.days_ahead - new_days;
  if shift = interval '0' then
    return;
  end if;
  perform set_config('session_replication_role', 'replica', true);
  for stored in
    select c.table_name, string_agg(format(
      case
        when c.data_type = 'date' then '%1$I = %1$I + $2'
        when c.data_type = 'text' then '%1$I = demo.moved_text(%1$I, $1, $2)'
        when c.data_type = 'jsonb' then '%1$I = case when %1$I::text ~ ''"\d{4}-\d\d-\d\d'' then demo.moved_json(%1$I, $1, $2) else %1$I end'
        when c.column_name = any (planned) then '%1$I = %1$I + $1'
        else '%1$I = case when %1$I <= now() then least(%1$I + $1, now() - (now() - %1$I) / 1000) else %1$I + $1 end' end,
      c.column_name), ', ') as changes
    from information_schema.columns c
    join information_schema.tables t using (table_schema, table_name)
    where c.table_schema = 'public' and t.table_type = 'BASE TABLE' and c.is_generated = 'NEVER'
      and c.data_type in ('date', 'timestamp with time zone', 'text', 'jsonb')
      and c.column_name <> all (with_time || '{birth_date,date_of_birth}') and c.table_name <> 'campaign_analytics'
    group by c.table_name
  loop
    execute format('update public.%I set %s', stored.table_name, stored.changes) using shift, days;
  end loop;
  perform demo.move_campaign_days(days);
  perform demo.move_programme(shift, days);
  update demo.world set ahead = p_ahead, days_ahead = new_days;
  perform set_config('session_replication_role', 'origin', true);
end $$;

-- Sets the demo clock: '23:50' is the next 23:50, '+7 days' is relative to its current time. Returns the new time.
create function demo.set_clock(p_wanted text) returns timestamp language plpgsql as $$
declare
  real_time constant timestamp := date_trunc('minute', app.local_time());
  shown timestamp;
  wanted timestamp;
begin
  select real_time + ahead into shown from demo.world;
  if p_wanted ~ '^\d\d?:\d\d$' then
    wanted := shown::date + p_wanted::time;
    if wanted < shown then
      wanted := wanted + interval '1 day';
    end if;
  else
    wanted := shown + p_wanted::interval;
  end if;
  perform demo.put_ahead(wanted - real_time);
  perform public.run_jobs();
  -- The jobs only count matches since their last run, so recalculate those of the skipped days.
  perform app.recalculate_careers(array(select p.id from public.players p), true);
  perform demo.play_match(app.event_start(e)) from public.events e where e.id = demo.event('derby');
  perform demo.breathe();
  return wanted;
end $$;
