-- Demo data for development. Only the local backend applies these files, in order. All dates are relative to today:
-- `demo.roll` moves them at each start, and `demo.breathe` changes who is online and checked in.
create schema demo;

-- Demo accounts, which are printed at startup.
create table demo.accounts (
  role text primary key,
  email text not null,
  password text not null
);

-- The pictures' address, the reference day of events, the reference time of users' activity, and the offset of the demo clock
-- from the real one.
create table demo.world (
  url text not null,
  today date not null,
  told_at timestamptz not null,
  ahead interval not null default '0',
  days_ahead integer not null default 0
);
insert into demo.world values ('http://localhost:54321', app.today(), now());

-- The demo data includes the path map. `npm start` then stores whether it is launched.
update app.settings set has_path_map = true;

-- The programme, from which the events are created.
create table demo.programme (
  slug text primary key,
  away integer not null, -- days from today
  weekdays text not null, -- the first matching day after that, 0 = Sunday; empty = any day
  hours text not null, -- from-to
  crowd integer not null, -- number of guests
  host text not null,
  venue text not null,
  picture text not null,
  keys text not null, -- main category / subcategories
  price text not null, -- general/vip/vvip, or FREE
  title text not null,
  description text not null,
  more jsonb not null
);

-- Returns the same id for the same name.
create function demo.id(p_name text) returns uuid language sql immutable as $$
  select overlay(overlay(md5(p_name) placing '4' from 13) placing 'a' from 17)::uuid
$$;

create function demo.person(p_username text) returns uuid language sql immutable as $$
  select demo.id('person ' || p_username)
$$;

create function demo.event(p_slug text) returns uuid language sql immutable as $$
  select demo.id('event ' || p_slug)
$$;

create function demo.picture(p_path text) returns text language sql stable as $$
  select url || '/storage/v1/object/public/event-media/' || p_path || '.webp' from demo.world
$$;
create function demo.film(p_path text) returns text language sql stable as $$
  select url || '/storage/v1/object/public/event-media/' || p_path || '.mp4' from demo.world
$$;

-- Returns a number from 0 to 1 that depends only on the name.
create function demo.chance(p_name text) returns double precision language sql immutable as $$
  select ('x' || substr(md5(p_name), 1, 7))::bit(28)::integer / 268435456.0
$$;

-- Returns the nearest matching weekday. Coming events stay in the future, past ones in the past.
create function demo.day(p_away integer, p_weekdays text) returns date language sql stable as $$
  select app.today() + away
  from generate_series(p_away - 6, p_away + 6) away
  where (p_weekdays = '' and away = p_away)
    or (position(extract(dow from app.today() + away)::text in p_weekdays) > 0 and (away > 0) = (p_away > 0))
  order by abs(away - p_away), away
  limit 1
$$;

-- Each day has one row, so moving them one by one would violate the unique key. Move all far away first.
create function demo.move_campaign_days(p_days integer) returns void language sql as $$
  update public.campaign_analytics set day = day + 100000;
  update public.campaign_analytics set day = day - 100000 + p_days;
$$;

-- Moves all stored dates: those of an event's day with the event, users' activity by whole days, so that none is in the
-- future.
create function demo.move_days(p_days integer, p_hours interval) returns void language plpgsql as $$
declare
  stored record;
  planned constant text[] := '{remind_at,departure_time,return_time,set_date,session_date,scheduled_at}';
begin
  create temp table moved on commit drop as
  select e.id as event_id, demo.day(p.away, p.weekdays) - e.event_date as days, p.away < -1 as is_over
  from demo.programme p join public.events e on e.id = demo.event(p.slug);

  for stored in
    select c.table_name,
      bool_or(c.column_name = 'event_id') as at_event,
      string_agg(format(
        case when c.data_type = 'date' then '%1$I = t.%1$I + by.days'
          when c.column_name = any (planned) then '%1$I = t.%1$I + by.days * interval ''1 day'''
          else '%1$I = case when by.is_over then least(t.%1$I + by.days * interval ''1 day'', now()) else t.%1$I + $2 end' end,
        c.column_name), ', ') filter (where c.column_name <> 'event_id') as changes
    from information_schema.columns c
    join information_schema.tables t using (table_schema, table_name)
    where c.table_schema = 'public' and t.table_type = 'BASE TABLE'
      and (c.column_name = 'event_id' or c.data_type in ('date', 'timestamp with time zone'))
      and c.column_name not in ('birth_date', 'date_of_birth') and c.table_name <> 'campaign_analytics'
    group by c.table_name
  loop
    continue when stored.changes is null;
    execute format(
      'update public.%1$I t set %2$s from public.%1$I same left join moved m on m.event_id = %3$s,
         lateral (select coalesce(m.days, $1) as days, coalesce(m.is_over, false) as is_over) by
       where same.ctid = t.ctid',
      stored.table_name, stored.changes, case when stored.at_event then 'same.event_id' else 'null' end)
    using p_days, p_hours;
  end loop;

  perform demo.move_campaign_days(p_days);
  perform demo.set_days();
  perform app.refresh_match_card(e.id) from public.events e where e.match_card is not null;
end $$;

create function demo.set_tours() returns void language sql as $$
  update public.event_series s set starts_on = tour.first, ends_on = tour.last
  from (
    select series_id, min(event_date) as first, max(event_date) as last
    from public.events where series_id is not null group by series_id
  ) tour
  where tour.series_id = s.id
$$;

create function demo.set_days() returns void language plpgsql as $$
begin
  update public.events e
  set event_date = day, end_date = day + (p.more ->> 'days')::integer,
    next_occurrence = case when e.is_recurring then day end
  from demo.programme p, lateral (select demo.day(p.away, p.weekdays) as day) d
  where e.id = demo.event(p.slug) and e.event_date is distinct from day;
  update public.events e set ends_on = app.last_event_day(e) where e.ends_on is distinct from app.last_event_day(e);

  perform demo.set_tours();

  -- Always include a birthday.
  update public.profiles p
  set birth_date = (app.today() - extract(year from age(p.birth_date)) * interval '1 year')::date
  where p.id in (demo.person('lerato.molefe'), demo.person('kiran.pillay'));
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
    where c.table_schema = 'public' and t.table_type = 'BASE TABLE' and c.is_generated = 'NEVER' and c.data_type in ('text', 'jsonb', 'ARRAY')
  loop
    execute format(
      'update public.%1$I set %2$I = replace(%2$I::text, $1, $2)::%3$s where position($1 in %2$I::text) > 0',
      stored.table_name, stored.column_name, stored.type) using p_from || '/storage/', p_to || '/storage/';
  end loop;
  -- Snapshots of reported content for moderators.
  update app.reported_content_snapshots
  set pictures = replace(pictures::text, p_from || '/storage/', p_to || '/storage/')::text[]
  where pictures <> '{}';
end $$;

-- Plays today's derby.
create table demo.goals (minute integer primary key, side integer not null, player text not null);
insert into demo.goals values (11, 2, 'Katlego Mabena'), (23, 1, 'Thabo Lekota'), (34, 2, 'Lwazi Vilakazi'), (71, 1, 'Pule Matlala'), (88, 2, 'Katlego Mabena');

create function demo.play_match(p_kick_off timestamptz) returns void language plpgsql as $$
declare
  match public.sport_matches;
  played integer := extract(epoch from now() - p_kick_off) / 60;
  clock integer := case when played < 45 then played when played < 60 then 45 else least(played - 15, 90) end;
  state text := case when played < 0 then 'scheduled' when played between 45 and 59 then 'half_time'
    when played < 107 then 'live' else 'completed' end;
  score integer[];
begin
  select array[count(*) filter (where g.side = 1), count(*) filter (where g.side = 2)] into score
  from demo.goals g where g.minute <= clock;
  select * into match from public.sport_matches m where m.id = demo.id('match derby');
  delete from public.sport_match_events h where h.match_id = match.id and h.minute > greatest(clock, 0);
  insert into public.sport_match_events (id, event_id, match_id, event_type, team_id, player_name, minute, score_home, score_away, created_at)
  select demo.id('goal ' || g.minute), match.event_id, match.id, 'goal',
    case g.side when 1 then match.home_team_id else match.away_team_id end, g.player, g.minute,
    count(*) filter (where g.side = 1) over so_far, count(*) filter (where g.side = 2) over so_far,
    p_kick_off + (g.minute + case when g.minute > 45 then 15 else 0 end) * interval '1 minute'
  from demo.goals g where g.minute <= clock
  window so_far as (order by g.minute)
  on conflict (id) do nothing;

  -- The score's trigger doesn't add goals that exist already.
  update public.sport_matches m
  set scheduled_at = p_kick_off, started_at = case when played >= 0 then p_kick_off end, status = state,
    ended_at = case when state = 'completed' then p_kick_off + interval '107 minutes' end,
    current_minute = greatest(clock, 0), current_period = case when played < 60 then 1 else 2 end,
    home_score = case when played >= 0 then score[1] end, away_score = case when played >= 0 then score[2] end,
    result = case when state = 'completed' then 'away_win' end, updated_at = now()
  where m.id = demo.id('match derby');
end $$;

-- Sets some users online, and checks some guests in at current events. Called every few minutes.
create function demo.breathe() returns void language plpgsql as $$
begin
  insert into app.heartbeats (user_id)
  select demo.person(who.username) from demo.people who
  where who.role is null and who.gender is not null
    and demo.chance(who.username || extract(hour from now())) < case when who.picture is null then 0.12 else 0.45 end
  on conflict (user_id) do update set seen_at = now();
  update public.profiles p set is_online = true, last_seen = null
  from app.heartbeats h
  where h.user_id = p.id and h.seen_at = now() and not p.is_online;

  insert into public.live_checkins as here (user_id, event_id, lat, lon, checked_in_at, expires_at)
  select distinct on (a.user_id) a.user_id, e.id, e.lat, e.lon, greatest(app.event_start(e), now() - demo.chance('here' || a.id) * interval '90 minutes'),
    least(app.event_end(e), now() + interval '4 hours')
  from public.events e
  join public.event_rsvps a on a.event_id = e.id and a.status = 'going'
  join demo.people who on demo.person(who.username) = a.user_id and who.role is null
  where e.event_date between app.today() - 1 and app.today() and e.status = 'published'
    and now() between app.event_start(e) and app.event_end(e)
    and demo.chance('comes' || a.id) < 0.45
  order by a.user_id, demo.chance('here' || a.id) desc
  on conflict (event_id, user_id) do update
  set checked_in_at = excluded.checked_in_at, expires_at = excluded.expires_at
  where not app.is_here(here.checked_in_at, here.expires_at);
  -- Check in all guests who are inside, except the demo accounts: these can still show their ticket.
  insert into public.event_checkins (user_id, event_id)
  select here.user_id, here.event_id
  from public.live_checkins here
  join public.events e on e.id = here.event_id
  join public.event_rsvps a on a.event_id = here.event_id and a.user_id = here.user_id and a.status = 'going'
  join demo.people who on demo.person(who.username) = here.user_id and who.role is null
  where now() between app.event_start(e) and app.event_end(e) and app.is_here(here.checked_in_at, here.expires_at)
  on conflict (event_id, user_id) do nothing;

  -- Restart the current song, so that it doesn't play for hours.
  update public.event_now_playing n set started_at = now() - interval '4 minutes'
  where n.event_id = demo.event('kasi-market') and n.artist_name = 'Bra Joe Sekgobela' and n.started_at < now() - interval '20 minutes';

  perform demo.play_match(m.scheduled_at)
  from public.sport_matches m where m.id = demo.id('match derby') and m.status in ('live', 'half_time');
end $$;

-- Called at every start. Moves the data to today and updates the pictures' address. While asleep, no guests are checked in.
create function demo.roll(p_url text, p_awake boolean default true) returns void language plpgsql as $$
declare
  told demo.world;
  hour integer := extract(hour from app.local_time());
  passed interval;
begin
  perform demo.put_ahead('0');
  select * into told from demo.world for update;
  passed := floor(extract(epoch from now() - told.told_at) / 86400) * interval '24 hours';
  perform set_config('session_replication_role', 'replica', true);
  if told.url <> p_url then
    perform demo.move_pictures(told.url, p_url);
  end if;
  if told.today <> app.today() then
    perform demo.move_days(app.today() - told.today, passed);
    told.told_at := told.told_at + passed;
    -- Their events have moved to another day.
    delete from public.notifications n where n.type in ('event_day', 'event_changed');
  end if;
  update demo.world set url = p_url, today = app.today(), told_at = told.told_at;

  -- Keep the pictures of today up to date.
  update public.stories s set created_at = s.created_at + late.by, expires_at = s.expires_at + late.by
  from (select now() - interval '40 minutes' - max(created_at) as by from public.stories) late where late.by > interval '1 hour';
  update public.event_moments m set created_at = m.created_at + late.by, expires_at = m.expires_at + late.by
  from (select now() - interval '30 minutes' - max(created_at) as by from public.event_moments) late where late.by > interval '1 hour';
  update public.event_reminders set sent = false where remind_at > now() and sent;
  perform set_config('session_replication_role', 'origin', true);

  if told.today <> app.today() then
    -- Remove earlier check-ins from events that move to tonight.
    delete from public.live_checkins c using demo.programme p where c.event_id = demo.event(p.slug) and p.away >= -1;
    delete from public.event_checkins c using demo.programme p where c.event_id = demo.event(p.slug) and p.away >= -1;
    delete from public.event_stamps s using demo.programme p where s.event_id = demo.event(p.slug) and p.away >= -1;
    -- Remove all presence from the last start.
    update public.events e set here_count = app.count_here(e) where e.here_count > 0;
  end if;

  -- In the daytime, the derby is always live.
  update public.events set event_time = to_char(kick_off.at, 'HH24:MI'), end_time = to_char(kick_off.at + interval '2 hours', 'HH24:MI')
  from (
    select case when hour between 10 and 21 then app.local_time() - interval '38 minutes' else app.today() + time '15:00' end as at
  ) kick_off
  where id = demo.event('derby');
  perform demo.play_match(app.event_start(e)) from public.events e where e.id = demo.event('derby');
  if p_awake then
    perform demo.breathe();
  end if;
end $$;
