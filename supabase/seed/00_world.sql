-- The demo world: a living city for development. Only the local backend applies these files.
create schema demo;

-- Who can sign in; printed at start.
create table demo.accounts (
  role text primary key,
  email text not null,
  password text not null
);

-- Where the pictures are served from, and the day and time that all stored dates are relative to.
create table demo.world (
  url text not null,
  today date not null,
  rolled_at timestamptz not null
);

-- When an event takes place, seen from today: so many days away, on one of these weekdays (0 = Sunday) if it has any.
create table demo.programme (
  event_id uuid primary key,
  away integer not null,
  lasts integer not null default 0,
  weekdays integer[]
);

-- The same name always has the same id.
create function demo.id(p_name text) returns uuid language sql immutable as $$
  select overlay(overlay(md5(p_name) placing '4' from 13) placing 'a' from 17)::uuid
$$;

create function demo.today() returns date language sql stable as $$
  select (now() at time zone 'Africa/Johannesburg')::date
$$;

create function demo.picture(p_path text) returns text language sql stable as $$
  select url || '/storage/v1/object/public/event-media/' || p_path || '.webp' from demo.world
$$;

-- A number from 0 to 1 that only depends on the name.
create function demo.chance(p_name text) returns double precision language sql immutable as $$
  select ('x' || substr(md5(p_name), 1, 7))::bit(28)::integer / 268435456.0
$$;

-- Coming events move on to the next fitting weekday, past ones back to the last.
create function demo.day(p_away integer, p_weekdays integer[]) returns date language sql stable as $$
  select day
  from generate_series(0, 6) step, lateral (select demo.today() + p_away + case when p_away < 0 then -step else step end) d (day)
  where p_weekdays is null or extract(dow from day) = any (p_weekdays)
  order by step
  limit 1
$$;

-- Moves every stored date by whole days. What happened at a past event stays with the event.
create function demo.move_days(p_days integer) returns void language plpgsql as $$
declare
  stored record;
begin
  for stored in
    select c.table_name,
      string_agg(format(
        case c.data_type when 'date' then '%1$I = t.%1$I + by.days' else '%1$I = t.%1$I + by.days * interval ''1 day''' end,
        c.column_name), ', ') filter (where c.column_name <> 'event_id') as changes
    from information_schema.columns c
    join information_schema.tables t using (table_schema, table_name)
    where c.table_schema = 'public' and t.table_type = 'BASE TABLE'
      and (c.column_name = 'event_id' or c.data_type in ('date', 'timestamp with time zone'))
      and c.column_name not in ('birth_date', 'date_of_birth')
    group by c.table_name
    having count(*) filter (where c.column_name <> 'event_id') > 0
  loop
    execute format(
      'update public.%I t set %s from (select $1 as days) by', stored.table_name, stored.changes) using p_days;
  end loop;

  update public.events e
  set event_date = demo.day(p.away, p.weekdays), end_date = demo.day(p.away, p.weekdays) + nullif(p.lasts, 0)
  from demo.programme p
  where p.event_id = e.id;
end $$;

-- Pictures are stored under the backend's address, which changes with the network.
create function demo.move_pictures(p_from text, p_to text) returns void language plpgsql as $$
declare
  stored record;
begin
  for stored in
    select c.table_name, c.column_name, format_type(a.atttypid, a.atttypmod) as type
    from information_schema.columns c
    join information_schema.tables t using (table_schema, table_name)
    join pg_attribute a on a.attrelid = format('public.%I', c.table_name)::regclass and a.attname = c.column_name
    where c.table_schema = 'public' and t.table_type = 'BASE TABLE' and c.data_type in ('text', 'jsonb', 'ARRAY')
  loop
    execute format(
      'update public.%1$I set %2$I = replace(%2$I::text, $1, $2)::%3$s where position($1 in %2$I::text) > 0',
      stored.table_name, stored.column_name, stored.type) using p_from || '/storage/', p_to || '/storage/';
  end loop;
end $$;

-- Called at every start: today stays today, and pictures come from where the backend is.
create function demo.roll(p_url text) returns void language plpgsql as $$
declare
  world demo.world;
begin
  select * into world from demo.world for update;
  perform set_config('session_replication_role', 'replica', true);
  if world.url <> p_url then
    perform demo.move_pictures(world.url, p_url);
  end if;
  if world.today <> demo.today() then
    perform demo.move_days(demo.today() - world.today);
  end if;
  update demo.world set url = p_url, today = demo.today(), rolled_at = now();
  perform set_config('session_replication_role', 'origin', true);
end $$;

insert into demo.world values ('http://localhost:54321', demo.today(), now());
