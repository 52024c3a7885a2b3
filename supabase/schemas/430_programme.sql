-- An event's programme: line-up, stages, sessions, speakers, set lists, vendors.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

create table event_lineup (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  role text,
  stage text,
  set_start text, -- text as typed, may be empty
  set_end text,
  set_date date,
  position integer,
  social_handle text,
  bio text,
  deleted_at timestamptz,
  created_at timestamptz not null default now()
);
create index on event_lineup (event_id, set_date, set_start, position);

create table event_stages (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  description text,
  capacity integer,
  color text,
  position integer,
  created_at timestamptz not null default now()
);
create index on event_stages (event_id, position);

create table event_sessions (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  title text not null,
  speaker text,
  type text,
  room text,
  start_time text, -- text as typed
  end_time text,
  description text,
  is_live boolean not null default false,
  went_live_at timestamptz, -- the first time, when its followers were notified
  session_date date,
  position integer,
  created_at timestamptz not null default now()
);
create index on event_sessions (event_id, session_date, start_time, position);

alter table event_sessions replica identity full;

create table event_speakers (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  is_keynote boolean not null default false,
  position integer,
  bio text,
  photo_url text,
  created_at timestamptz not null default now()
);
create index on event_speakers (event_id, is_keynote desc, position);

-- The songs of an act.
create table event_setlists (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  lineup_id uuid references event_lineup on delete cascade,
  track_number integer,
  song_title text not null,
  is_played boolean not null default false,
  played_at timestamptz,
  created_at timestamptz not null default now()
);
create index on event_setlists (event_id, track_number);
create index on event_setlists (lineup_id);

create table event_now_playing (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  lineup_id uuid references event_lineup on delete set null,
  setlist_id uuid references event_setlists on delete set null,
  artist_name text not null,
  song_title text,
  is_active boolean not null default true,
  started_at timestamptz not null default now(),
  ended_at timestamptz
);
create unique index on event_now_playing (event_id) where is_active;
create index on event_now_playing (event_id, started_at desc);
create index on event_now_playing (lineup_id) where lineup_id is not null;
create index on event_now_playing (setlist_id) where setlist_id is not null;

-- Stalls and their menus.
create table event_vendors (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  category text,
  description text,
  logo_url text,
  stall_number text,
  menu_items jsonb not null default '[]', -- list of {id, name, description, price, available}
  contact text,
  is_active boolean not null default true,
  is_confirmed boolean not null default false,
  created_at timestamptz not null default now()
);
create index on event_vendors (event_id, stall_number);
alter publication supabase_realtime add table event_sessions;

-- Read and write access

alter table event_lineup enable row level security;
alter table event_stages enable row level security;
alter table event_sessions enable row level security;
alter table event_speakers enable row level security;
alter table event_setlists enable row level security;
alter table event_now_playing enable row level security;
alter table event_vendors enable row level security;
revoke all on
  event_lineup, event_stages, event_sessions, event_speakers, event_setlists, event_now_playing, event_vendors
from public, anon, authenticated;
grant all on event_lineup, event_stages, event_sessions, event_speakers, event_setlists, event_now_playing, event_vendors to service_role;

-- The programme is public. Who watched, reacted or voted is private, and so is who asked for a song, started a poll or posted a moment
-- (app.event_posts).
grant select on
  event_lineup, event_stages, event_sessions, event_speakers, event_setlists, event_now_playing, event_vendors
to anon, authenticated;

-- Managers edit the programme and the stalls.
grant insert, update, delete on
  event_lineup, event_stages, event_sessions, event_speakers, event_setlists, event_now_playing, event_vendors
to authenticated;

create policy read on event_lineup for select
  using (deleted_at is null and exists (select from events e where e.id = event_lineup.event_id));
create policy "managers run the line-up" on event_lineup for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy read on event_stages for select
  using (exists (select from events e where e.id = event_stages.event_id));
create policy "managers run the stages" on event_stages for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy read on event_sessions for select
  using (exists (select from events e where e.id = event_sessions.event_id));
create policy "managers run the sessions" on event_sessions for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy read on event_speakers for select
  using (exists (select from events e where e.id = event_speakers.event_id));
create policy "managers run the speakers" on event_speakers for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy read on event_setlists for select
  using (exists (select from events e where e.id = event_setlists.event_id));
create policy "managers run the setlists" on event_setlists for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy read on event_now_playing for select
  using (exists (select from events e where e.id = event_now_playing.event_id));
create policy "managers set the current song" on event_now_playing for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
-- Stalls contain a phone number, so they are readable only with their event.
create policy read on event_vendors for select
  using (exists (select from events e where e.id = event_vendors.event_id));
create policy "managers run the stalls" on event_vendors for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));

-- Triggers

create trigger t60_broadcast after insert or update or delete on event_lineup for each row execute function app.broadcast_change('programme');
create trigger t60_broadcast after insert or update or delete on event_stages for each row execute function app.broadcast_change('stalls');
create trigger t60_broadcast after insert or update or delete on event_sessions for each row execute function app.broadcast_change('programme');

-- No sessions start at a cancelled event: a co-host may not know yet, and followers would be notified.
create trigger t70_check_not_cancelled before insert or update of is_live on event_sessions
  for each row when (new.is_live and app.is_client()) execute function app.refuse_cancelled_event();
create trigger t70_delete_notifications after delete on event_sessions referencing old table as gone
for each statement execute function app.delete_row_notifications('session_starting');
create trigger t30_refuse_foreign_pictures after insert or update of photo_url on event_speakers for each row
  execute function app.refuse_foreign_pictures();
create trigger t60_broadcast after insert or update or delete on event_now_playing
  for each row execute function app.broadcast_change('playing');
create trigger t70_check_not_cancelled before insert on event_now_playing
  for each row when (new.is_active and app.is_client()) execute function app.refuse_cancelled_event();
create trigger t60_broadcast after insert or update or delete on event_vendors for each row execute function app.broadcast_change('stalls');
create trigger t30_refuse_foreign_pictures after insert or update of logo_url on event_vendors for each row
  execute function app.refuse_foreign_pictures();

-- Ends the current act before a new one starts, so that clients receive the end first. Locks the event, so that two managers can't start
-- acts at the same time.
create function app.end_current_act() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = new.event_id for no key update;
  update public.event_now_playing n set is_active = false, ended_at = now()
  where n.event_id = new.event_id and n.is_active;
  return new;
end $$;
create trigger t90_end_current_act before insert on event_now_playing
  for each row when (new.is_active) execute function app.end_current_act();

-- Renames the act that is playing together with its line-up entry.
create function app.rename_current_act() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.event_now_playing n set artist_name = new.name where n.lineup_id = new.id and n.artist_name = old.name;
  return null;
end $$;
create trigger t40_rename_current_act after update of name on event_lineup for each row
  when (old.name <> new.name) execute function app.rename_current_act();

-- Stores when a session went live, which notifies its followers: for at most ten sessions of an event an hour, and again after twelve
-- hours, for example on the new day of a postponed event.
create function app.set_went_live_at() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.went_live_at := case when tg_op = 'UPDATE' and (not new.is_live or old.is_live or old.went_live_at > now() - interval '12 hours')
    then old.went_live_at end;
  if new.is_live then
    new.went_live_at := coalesce(new.went_live_at, now());
  end if;
  return new;
end $$;
create trigger t50_guard before insert or update on event_sessions for each row execute function app.set_went_live_at();

create function app.notify_of_live_session() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.went_live_at is distinct from old.went_live_at and app.consume_quota(new.event_id::text, 'live sessions', '1 hour') <= 10 then
    perform app.notify_followers('session_starting', new.id, new.event_id);
  end if;
  return null;
end $$;
create trigger t61_notify_followers after insert or update of is_live on event_sessions
  for each row when (new.went_live_at is not null) execute function app.notify_of_live_session();

-- Notifies the host when performers remove themselves from a line-up. Runs before the row is deleted.
create function app.notify_of_performer_leaving() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.notify('team_gap', old.id);
  return old;
end $$;

-- Moves a typed time such as "22:30", "22h30" or "10:30 pm"; leaves other text unchanged.
create function app.shift_time_text(p_time text, p_by interval) returns text
language sql immutable set search_path = '' as $$
  select case when p_by <> '0' and t[1]::integer <= 24 and coalesce(t[2], '0')::integer < 60
    then to_char(time '00:00' + p_by + make_interval(
      hours => case lower(t[3]) when 'am' then t[1]::integer % 12 when 'pm' then t[1]::integer % 12 + 12 else t[1]::integer end,
      mins => coalesce(t[2], '0')::integer), 'HH24:MI')
    else p_time end
  from regexp_match(p_time, '^\s*(\d{1,2})(?:\s*[:.h]\s*(\d\d))?\s*h?\s*([ap]m)?\s*$', 'i') t
$$;

-- Moves the programme's days with a postponed event, and its times if the host chose that (update_event). Performers are notified with all
-- others, and not again for their time.
create function app.move_programme() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  days constant integer := coalesce(new.event_date - old.event_date, 0);
  later constant interval := coalesce(case when current_setting('app.moves_set_times', true) = 'true'
    then app.parse_time(new.event_time) - app.parse_time(old.event_time) end, '0');
begin
  if days = 0 and later = '0' then
    return new;
  end if;
  update public.event_lineup l
  set set_date = l.set_date + days, set_start = app.shift_time_text(l.set_start, later), set_end = app.shift_time_text(l.set_end, later)
  where l.event_id = new.id;
  update public.event_sessions s
  set session_date = s.session_date + days, start_time = app.shift_time_text(s.start_time, later),
    end_time = app.shift_time_text(s.end_time, later)
  where s.event_id = new.id;
  if jsonb_typeof(new.schedule) = 'array' and new.schedule = old.schedule then
    new.schedule := (
      select coalesce(jsonb_agg(case when slot ->> 'time' <> ''
        then slot || jsonb_build_object('time', app.shift_time_text(slot ->> 'time', later)) else slot end order by index), '[]')
      from jsonb_array_elements(new.schedule) with ordinality listed (slot, index));
  end if;
  return new;
end $$;

-- Notifies all performers when the line-up changes: once an hour, or sooner for those who have read the last notification, unless it only
-- got longer. A first line-up that is still being typed notifies nobody.
create function app.notify_line_up() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  target_event constant uuid := coalesce(new.event_id, old.event_id);
begin
  if tg_op = 'INSERT'
    and not exists (select from public.event_lineup l where l.event_id = target_event and l.created_at < now() - interval '1 hour')
    and not exists (select from public.notifications n where n.event_id = target_event and n.type = 'set_changed')
  then
    return null;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('line-up of ' || target_event, 0)); -- concurrent changes cause one notification
  delete from public.notifications n
  where n.event_id = target_event and n.type = 'set_changed' and (n.created_at < now() - interval '1 hour' or n.read and tg_op <> 'INSERT');
  delete from app.dismissed_notifications t where t.event_id = target_event and t.type = 'set_changed' and tg_op <> 'INSERT';
  perform app.notify('set_changed', target_event);
  return null;
end $$;
create trigger t61_notify_performers after insert or delete on event_lineup
for each row when (app.is_client()) execute function app.notify_line_up();
create trigger t61_notify_performers_update after update of name, set_date, set_start, set_end on event_lineup for each row
when (app.is_client() and (old.name, old.set_date, old.set_start, old.set_end)
  is distinct from (new.name, new.set_date, new.set_start, new.set_end))
execute function app.notify_line_up();

-- Notifies a performer who was removed from the line-up or is back. The latest notification replaces the earlier one; three a day at most.
create function app.notify_performer() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  tag constant public.event_guests := coalesce(new, old);
  act constant uuid := coalesce(tag.user_id, (select p.user_id from public.players p where p.id = tag.player_id));
  times_off constant text := 'is off ' || tag.event_id;
  was_told boolean;
begin
  if act is null or exists (
    select from public.event_guests other_tag
    where other_tag.event_id = tag.event_id and other_tag.id <> tag.id and (other_tag.user_id = act or other_tag.player_id = tag.player_id))
  then
    return tag;
  end if;
  delete from public.notifications n
  where n.event_id = tag.event_id and n.recipient_id = act and n.type in ('set_changed', 'act_off');
  was_told := found;
  delete from app.dismissed_notifications t
  where t.event_id = tag.event_id and t.recipient_id = act and t.type in ('set_changed', 'act_off');
  if tg_op = 'DELETE' then
    if app.consume_quota(act::text, times_off, '1 day') <= 3 then
      perform app.notify('act_off', tag.event_id, null, array[act]);
    end if;
  elsif was_told or app.quota_used(act::text, times_off, '1 day') between 1 and 3 then
    perform app.notify('set_changed', tag.event_id, null, array[act]);
  end if;
  return tag;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
