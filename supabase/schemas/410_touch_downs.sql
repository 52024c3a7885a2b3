-- Touch Downs, by which users report that they are at an event, and the stamps of attended events.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- A user's own Touch Down at an event.
-- Columns marked "unused" belong to the public data model; the app doesn't use them.
create table live_checkins (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  lat double precision, -- rounded to 2 decimals (about 1 km) before it is stored
  lon double precision,
  checked_in_at timestamptz not null default now(),
  expires_at timestamptz, -- end of visibility; null = 3 hours
  identity_mode text, -- the user's mode at the time
  is_located boolean not null default true, -- the device was at the venue: opens the names of others there
  created_at timestamptz not null default now(),
  username text, -- unused, names come from the joined profile
  avatar_url text, -- unused
  unique (event_id, user_id)
);
create index on live_checkins (event_id, checked_in_at desc);
create index on live_checkins (user_id, checked_in_at desc);
create index on live_checkins (checked_in_at desc);

-- A stamp of an attended event. It stays when the event is deleted.
create table event_stamps (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  event_id uuid references events on delete set null,
  title text,
  venue_name text,
  city text,
  category text,
  touched_down_at timestamptz, -- visible to the owner only; null = checked in without a Touch Down
  stamp_color text, -- from the event's category colour
  stamp_icon text,
  identity_mode text, -- the user's mode at the time
  created_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on event_stamps (user_id, created_at desc);
create index on event_stamps (user_id, touched_down_at desc) where touched_down_at is not null;
create index on event_stamps (event_id) where event_id is not null;

-- The first Touch Down of each day that was replaced by a later one. who_was_there uses it to find people who met that day.
create table app.earlier_touchdowns (
  event_id uuid,
  user_id uuid,
  day date,
  checked_in_at timestamptz not null,
  identity_mode text,
  primary key (event_id, user_id, day),
  foreign key (event_id, user_id) references live_checkins (event_id, user_id) on delete cascade
);
create index on app.earlier_touchdowns (checked_in_at desc);

-- Touch Downs of the last two days that opened the names of others, also those taken back since: see app.can_have_travelled.
create table app.located_touchdowns (
  user_id uuid references profiles on delete cascade,
  event_id uuid references events on delete cascade,
  checked_in_at timestamptz,
  primary key (user_id, event_id, checked_in_at)
);
create index on app.located_touchdowns (event_id);
create index on app.located_touchdowns (checked_in_at);

-- Guests who used "Disappear now" at an event. They count until their Touch Down would have ended, under an anonymous id: if the number of
-- guests fell at that moment, it would reveal that they were there.
create table app.anonymous_departures (
  event_id uuid references events on delete cascade,
  alias uuid,
  until timestamptz not null,
  primary key (event_id, alias)
);
alter publication supabase_realtime add table live_checkins;

-- Read and write access

alter table live_checkins enable row level security;
alter table event_stamps enable row level security;
revoke all on live_checkins, event_stamps from public, anon, authenticated;
grant all on live_checkins, event_stamps to service_role;
grant select, insert, update, delete on live_checkins to authenticated;

-- Users read only their own stamps; passport() shows them to others.
grant select on event_stamps to authenticated;

-- Only friends and the event's team can read who is there tonight. Earlier days are available through functions only.
create policy read on live_checkins for select to authenticated using (
  user_id = (select auth.uid())
  or checked_in_at > now() - interval '24 hours' and coalesce(identity_mode, 'public') = 'public' and (
    user_id = any ((select app.readable_friend_ids())::uuid[])
    or event_id = any ((select app.team_event_ids())::uuid[]) and app.can_see_location(user_id)));
create policy add on live_checkins for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on live_checkins for update to authenticated using (user_id = (select auth.uid()));
create policy remove on live_checkins for delete to authenticated using (user_id = (select auth.uid()));
create policy signed_in on live_checkins as restrictive to authenticated using (not (select app.is_signed_out()));
create policy own on event_stamps for select to authenticated using (user_id = (select auth.uid()));

-- Triggers

create trigger t50_guard before insert or update on live_checkins
for each row when (app.is_client()) execute function app.guard_columns('{}', 'event_id', 'user_id', 'is_located');
create trigger t61_broadcast_arrival after insert or update of checked_in_at, expires_at on live_checkins
for each row execute function app.broadcast_change('arrivals');

-- Phones request the score themselves after likes and RSVPs. A Touch Down may arrive hours later, from a phone without a connection.
create trigger t20_queue_score_update_insert after insert on live_checkins for each row execute function app.queue_score_update('user_id');
create trigger t20_queue_score_update_delete after delete on live_checkins for each row execute function app.queue_score_update('user_id');
create trigger t20_check_participant before insert on live_checkins for each row
  execute function app.check_participant('user_id', 'event_id', 'event');
create trigger t30_refuse_foreign_pictures after insert or update of avatar_url on live_checkins for each row
  execute function app.refuse_foreign_pictures();

-- Refuses Touch Downs from more than 3 km away, or outside the event's time. The time of the tap counts, up to a day back, for phones
-- without a connection. Phones allow 2 km, measured with the exact position.
create function app.require_presence(p_touchdown public.live_checkins) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  event public.events;
begin
  -- An account created after the event can't have been there: its Touch Down would open the list of those who were.
  perform app.require_available_event(p_touchdown.event_id, p_touchdown.user_id, greatest(p_touchdown.checked_in_at,
    (select p.created_at from public.profiles p where p.id = p_touchdown.user_id)));
  select * into event from public.events e where e.id = p_touchdown.event_id;
  if p_touchdown.checked_in_at < app.door_opening_time(event) then
    raise exception 'permission denied: this event has not begun' using errcode = '42501';
  elsif p_touchdown.checked_in_at < now() - interval '24 hours' then
    raise exception 'permission denied: this Touch Down is more than a day old' using errcode = '42501';
  elsif num_nulls(event.lat, event.lon, p_touchdown.lat, p_touchdown.lon) = 0
    and app.distance_km(event.lat, event.lon, p_touchdown.lat, p_touchdown.lon) > 3 then
    raise exception 'permission denied: you need to be at the venue to Touch Down' using errcode = '42501';
  end if;
end $$;

-- Returns whether the user can have come to this event from their other Touch Downs, earlier and later ones: at most 120 km/h, and one
-- place at a time.
-- - The time of the tap counts, so Touch Downs that arrive late and in another order are compared correctly.
-- - Events within 200 m count as one place, such as the stages of a venue.
-- - Without a position, such as at streams, events in different cities count as 30 km apart, and others aren't compared.
create function app.can_have_travelled(p_touchdown public.live_checkins) returns boolean
language sql stable security definer set search_path = '' as $$
  select not exists (
    select from app.located_touchdowns t
    join public.events there on there.id = t.event_id
    join public.events here on here.id = p_touchdown.event_id
    where t.user_id = p_touchdown.user_id
      and case when num_nulls(here.lat, here.lon, there.lat, there.lon) = 0 then app.distance_km(here.lat, here.lon, there.lat, there.lon)
        when lower(here.city) <> lower(there.city) then 30 end
        > 0.2 + 120 * abs(extract(epoch from p_touchdown.checked_in_at - t.checked_in_at)) / 3600)
$$;

-- Returns whether a Touch Down shows its user the names of strangers who are there. Without a position anybody could read them from home.
-- - At most twelve events a day count, fewer for newcomers, and only those that the user can have travelled to.
-- - At most two of them may arrive more than two minutes late: with invented times one could be at many places within a second.
create function app.unlocks_guest_names(p_touchdown public.live_checkins) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not (num_nulls(p_touchdown.lat, p_touchdown.lon) = 0
      or exists (select from public.events e where e.id = p_touchdown.event_id and num_nulls(e.lat, e.lon) > 0))
    -- Of several Touch Downs at the same moment one counts. Waiting for the others could deadlock.
    or not pg_try_advisory_xact_lock(hashtextextended('touch downs of ' || p_touchdown.user_id, 0))
    or not app.can_have_travelled(p_touchdown)
    or p_touchdown.checked_in_at < now() - interval '2 minutes'
      and not app.check_lookup_quota('late touch downs', p_touchdown.event_id::text, 2)
    or not app.check_lookup_quota('touch downs', p_touchdown.event_id::text, 12)
  then
    return false;
  end if;
  insert into app.located_touchdowns values (p_touchdown.user_id, p_touchdown.event_id, p_touchdown.checked_in_at) on conflict do nothing;
  return true;
end $$;

-- Rounds positions to about 1 km. Stores none if the user's location isn't public, or if the event has no place: guests of a stream are at
-- home.
create function app.round_touchdown_position() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.checked_in_at := least(coalesce(new.checked_in_at, now()), now());
  -- The stricter mode applies: an offline phone doesn't know that its owner has switched to ghost mode on another device.
  if new.identity_mode is null or new.identity_mode not in ('public', 'ghost', 'celebrity')
    or new.identity_mode <> 'ghost' and new.user_id = auth.uid() and (tg_op = 'INSERT' or new.checked_in_at > old.checked_in_at) then
    select case when new.identity_mode = 'celebrity' and p.identity_mode <> 'ghost' then 'celebrity' else p.identity_mode end
    into new.identity_mode from public.profiles p where p.id = new.user_id;
  end if;
  -- Drop a Touch Down from before "Disappear now" that a phone sends late: it would show where its owner is.
  if (tg_op = 'INSERT' or new.checked_in_at > old.checked_in_at) and exists (
    select from public.profiles p
    where p.id = new.user_id and new.checked_in_at <= (p.before_panic ->> 'at')::timestamptz
  ) then
    return null;
  end if;
  if auth.uid() = new.user_id
    and (tg_op = 'INSERT' or (new.checked_in_at, new.lat, new.lon) is distinct from (old.checked_in_at, old.lat, old.lon)) then
    perform app.require_presence(new);
    new.is_located := app.unlocks_guest_names(new) or tg_op = 'UPDATE' and old.is_located;
  end if;
  if new.expires_at is not null then
    select least(new.expires_at, app.event_end(e) + interval '1 day') into new.expires_at
    from public.events e where e.id = new.event_id;
  end if;
  if app.is_location_public(new.user_id, new.identity_mode)
    and exists (select from public.events e where e.id = new.event_id and num_nulls(e.lat, e.lon) = 0) then
    new.lat := round(new.lat::numeric, 2);
    new.lon := round(new.lon::numeric, 2);
  else
    new.lat := null;
    new.lon := null;
  end if;
  return new;
end $$;
create trigger t70_round_position before insert or update on live_checkins
for each row execute function app.round_touchdown_position();

-- Updates an expired Touch Down, or one from an earlier day, instead of adding a second row. Runs with the caller's rights.
create function app.replace_touchdown() returns trigger
language plpgsql set search_path = '' as $$
begin
  update public.live_checkins c
  set (checked_in_at, expires_at, lat, lon, identity_mode) = (new.checked_in_at, new.expires_at, new.lat, new.lon, new.identity_mode)
  where c.event_id = new.event_id and c.user_id = new.user_id
    and (app.was_earlier_event_day(c.event_id, c.checked_in_at, new.checked_in_at)
      or new.checked_in_at > app.present_until(c.checked_in_at, c.expires_at) or exists (
      select from public.live_checkins away
      where away.user_id = c.user_id and away.checked_in_at > c.checked_in_at and away.checked_in_at < new.checked_in_at));
  return case when not found then new end;
end $$;

-- Runs after the triggers that can refuse.
create trigger t60_replace_touchdown before insert on live_checkins for each row execute function app.replace_touchdown();

create function app.store_earlier_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.earlier_touchdowns
  values (old.event_id, old.user_id, app.night_date(old.checked_in_at), old.checked_in_at, old.identity_mode)
  on conflict do nothing;
  return null;
end $$;
create trigger store_earlier_touchdown after update on live_checkins for each row
when (new.checked_in_at > old.checked_in_at) execute function app.store_earlier_touchdown();

-- Ends the user's Touch Down at another event; the later one wins, whichever is stored first. Events are locked in one order to avoid
-- deadlocks.
create function app.end_previous_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  others uuid[] := array(
    select c.event_id from public.live_checkins c
    where c.user_id = new.user_id and c.event_id <> new.event_id and c.checked_in_at > now() - interval '6 hours'
      and app.is_here(c.checked_in_at, c.expires_at));
begin
  if cardinality(others) = 0 then
    return new;
  end if;
  perform from public.events e where e.id = new.event_id or e.id = any (others) order by e.id for no key update;
  update public.live_checkins c set expires_at = new.checked_in_at
  where c.user_id = new.user_id and c.event_id = any (others) and c.checked_in_at <= new.checked_in_at;
  select least(new.expires_at, min(c.checked_in_at)) into new.expires_at from public.live_checkins c
  where c.user_id = new.user_id and c.event_id = any (others) and c.checked_in_at > new.checked_in_at;
  return new;
end $$;
create trigger t80_end_previous_touchdown before insert on live_checkins
for each row execute function app.end_previous_touchdown();
create trigger t80_end_previous_touchdown_update before update on live_checkins
for each row when (new.checked_in_at > old.checked_in_at) execute function app.end_previous_touchdown();

create function app.count_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_here integer := app.is_here(new.checked_in_at, new.expires_at)::integer;
  was_here integer := app.is_here(old.checked_in_at, old.expires_at)::integer;
  more integer := case tg_op when 'INSERT' then 1 when 'DELETE' then -1 else 0 end;
begin
  if tg_op = 'DELETE' and exists (
    select from public.profiles p where p.id = old.user_id and (p.before_panic ->> 'at')::timestamptz = now())
  then
    insert into app.anonymous_departures
    select e.id, app.pseudonym(old.user_id, 'left ' || e.id), app.present_until(old.checked_in_at, old.expires_at)
    from public.events e where e.id = old.event_id;
    return null;
  elsif tg_op = 'INSERT' then
    delete from app.anonymous_departures u
    where u.event_id = new.event_id and u.alias = app.pseudonym(new.user_id, 'left ' || new.event_id)
    returning 0, (u.until > now())::integer into more, was_here;
    more := coalesce(more, 1);
    was_here := coalesce(was_here, 0);
  end if;
  -- Guests admitted at the door are counted by a job each minute, so that scans don't wait for a lock on the event.
  if is_here <> was_here and exists (
    select from public.event_checkins a
    where a.event_id = coalesce(new.event_id, old.event_id) and a.user_id = coalesce(new.user_id, old.user_id)
      and a.checked_in_at > now() - interval '6 hours'
      and a.checked_in_at < (select j.ran_at from app.job_runs j where j.name = 'run_jobs'))
  then
    is_here := was_here;
  end if;
  if more <> 0 or is_here <> was_here then
    update public.events e
    set touchdown_count = e.touchdown_count + more, here_count = greatest(e.here_count + is_here - was_here, 0)
    where e.id = coalesce(new.event_id, old.event_id);
  end if;
  return null;
end $$;
create trigger count_touchdown after insert or update or delete on live_checkins
for each row when (current_setting('app.counts_together', true) is distinct from 'on') execute function app.count_touchdown();

-- Locks the events of a user's Touch Downs in one order before these are deleted: two users who disappear from the same events could
-- deadlock otherwise.
create function app.lock_touchdown_events() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e
  where e.id in (select c.event_id from public.live_checkins c where c.user_id = auth.uid())
  order by e.id for no key update;
  return null;
end $$;
create trigger t20_lock_events before delete on live_checkins
for each statement execute function app.lock_touchdown_events();

-- Broadcasts that a guest left, and removes a Touch Down that was taken back from friends' feeds. After "Disappear now"
-- app.broadcast_visibility decides instead, because the broadcast would reveal at that moment who disappeared.
create function app.broadcast_departure() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from public.profiles p where p.id = old.user_id and (p.before_panic ->> 'at')::timestamptz = now()) then
    perform app.queue_broadcast('event:' || old.event_id, 'presence', old.id);
    if tg_op = 'DELETE' then
      delete from public.activity_feed a
      where a.actor_id = old.user_id and a.action_type = 'check_in' and a.target_id = old.event_id
        and exists (select from public.events e where e.id = old.event_id);
    end if;
  end if;
  return null;
end $$;
create trigger t60_broadcast after delete or update of identity_mode on live_checkins for each row execute function app.broadcast_departure();

-- Deletes the stamp with the Touch Down, unless the user was checked in or it is from an earlier day. If the event itself was deleted,
-- guests keep theirs.
create function app.delete_stamp() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from public.events e where e.id = old.event_id and e.author_id <> app.nil_uuid())
    or exists (
      select from public.event_stamps s
      where s.event_id = old.event_id and s.user_id = old.user_id and app.night_date(s.touched_down_at) < app.night_date(old.checked_in_at))
  then
    return null;
  end if;
  if exists (select from public.event_checkins c where c.event_id = old.event_id and c.user_id = old.user_id) then
    update public.event_stamps s set touched_down_at = null where s.event_id = old.event_id and s.user_id = old.user_id;
  else
    delete from public.event_stamps s where s.event_id = old.event_id and s.user_id = old.user_id;
  end if;
  return null;
end $$;
create trigger t50_delete_stamp after delete on live_checkins for each row execute function app.delete_stamp();

create function app.update_stamp() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode, new.checked_in_at);
  return null;
end $$;

-- A repeated visit to an exhibition keeps the first visit's stamp.
create trigger t40_update_stamp after update on live_checkins for each row
when (new.checked_in_at <> old.checked_in_at and app.night_date(new.checked_in_at) <= app.night_date(old.checked_in_at))
execute function app.update_stamp();

-- Adds the stamp, the path from the last place and an activity for friends after a Touch Down. Paths are stored only for the path map, and
-- not to or from places visited in Incognito mode.
create function app.after_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
begin
  select * into event from public.events e where e.id = new.event_id;
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode, new.checked_in_at);

  insert into public.user_paths (user_id, origin_lat, origin_lon, dest_lat, dest_lon)
  select new.user_id, origin.lat, origin.lon, event.lat, event.lon
  from (
    select e.lat, e.lon, c.identity_mode
    from public.live_checkins c join public.events e on e.id = c.event_id
    where c.user_id = new.user_id and c.id <> new.id and c.checked_in_at <= new.checked_in_at
    order by c.checked_in_at desc
    limit 1) origin
  where num_nulls(origin.lat, origin.lon, event.lat, event.lon) = 0
    and 'celebrity' not in (coalesce(origin.identity_mode, 'public'), coalesce(new.identity_mode, 'public'))
    and (select s.has_path_map from app.settings s);

  if app.is_location_public(new.user_id, new.identity_mode) then
    perform app.add_activity(new.user_id, 'check_in', event.id, 'event', event.title);
  end if;
  return null;
end $$;
create trigger t05_after_touchdown after insert on live_checkins
for each row execute function app.after_touchdown();

-- Functions

-- Returns until when a Touch Down counts as presence: six hours at most.
create function app.present_until(p_since timestamptz, p_expires_at timestamptz) returns timestamptz
language sql stable
return least(coalesce(p_expires_at, p_since + interval '3 hours'), p_since + interval '6 hours');

create function app.is_here(p_since timestamptz, p_expires_at timestamptz) returns boolean
language sql stable
return coalesce(app.present_until(p_since, p_expires_at) > now(), false);

-- Returns how many guests are at an event, by Touch Down or check-in. Check-ins still count when the guest moves on: a number that falls
-- here while another one rises would show where they went.
create function app.count_here(p_event public.events) returns integer
language sql stable security definer set search_path = '' as $$
  with unseen as materialized (select u.alias from app.anonymous_departures u where u.event_id = p_event.id and u.until > now())
  select ((select count(*) from unseen) + count(*))::integer
  from (
    select c.user_id from public.live_checkins c
    where c.event_id = p_event.id and app.is_here(c.checked_in_at, c.expires_at)
    union
    select a.user_id from public.event_checkins a
    where a.event_id = p_event.id and (select app.event_end(p_event)) > now()
      and a.checked_in_at > (select greatest(now() - interval '6 hours', app.door_opening_time(p_event))) -- the event may have been postponed since
  ) person
  -- Calculate aliases only if guests have disappeared.
  where not exists (select from unseen)
    or app.derive_pseudonym((select s.value from app.secrets s where s.name = 'pseudonyms'), person.user_id, 'left ' || p_event.id)
      not in (select u.alias from unseen u)
$$;

-- Stores a stamp for an event that the user attended, by Touch Down or check-in.
create function app.add_stamp(p_user_id uuid, p_event_id uuid, p_mode text, p_touched_down_at timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_stamps as s (
    user_id, event_id, title, venue_name, city, category, stamp_color, identity_mode, touched_down_at)
  select p_user_id, e.id, e.title, e.venue_name, e.city, e.category, e.category_color, p_mode, p_touched_down_at
  from public.events e where e.id = p_event_id
  on conflict (user_id, event_id) do update set touched_down_at = excluded.touched_down_at
  where excluded.touched_down_at is not null;
end $$;

-- Ends all stays and live sessions when an event is postponed. The stays end at their own start, which marks them: if the date was a typo,
-- they are restored, unless the user moved on.
create function app.after_event_postponed(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- Count all guests of the event together: one by one, thousands would take too long.
  perform set_config('app.counts_together', 'on', true);
  if coalesce(app.door_opening_time(new), 'infinity') > now() then
    update public.event_sessions s set is_live = false where s.event_id = new.id and s.is_live;
    -- Lock the event first: a guest may be leaving at the same time.
    update public.live_checkins c set expires_at = c.checked_in_at
    where c.id in (
      select l.id from public.live_checkins l
      where l.event_id = new.id and app.is_here(l.checked_in_at, l.expires_at) for no key update skip locked);
    update app.anonymous_departures u set until = now() where u.event_id = new.id and u.until > now();
  else
    update public.live_checkins c set expires_at = app.event_end(new)
    where c.event_id = new.id and c.expires_at = c.checked_in_at and not exists (
      select from public.live_checkins later where later.user_id = c.user_id and later.checked_in_at > c.checked_in_at);
  end if;
  perform set_config('app.counts_together', '', true);
  update public.events e set here_count = present.total
  from (select app.count_here(new) as total offset 0) present
  where e.id = new.id and e.here_count <> present.total;
end $$;

-- Extends the stays when an event's end moves later, including those in app.anonymous_departures.
create function app.extend_stays(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  ends_at constant timestamptz := app.event_end(new);
begin
  if ends_at > app.event_end(old) then
    -- Count all guests of the event together: one by one, thousands would take too long.
    perform set_config('app.counts_together', 'on', true);
    update public.live_checkins c set expires_at = ends_at
    where c.id in (
      select l.id from public.live_checkins l
      where l.event_id = new.id and l.expires_at < ends_at and app.is_here(l.checked_in_at, l.expires_at)
      for no key update skip locked); -- skips guests who are just leaving and wait for the event's lock
    perform set_config('app.counts_together', '', true);
    update app.anonymous_departures u set until = ends_at where u.event_id = new.id and u.until = app.event_end(old) and u.until > now();
  end if;
end $$;

-- Returns the caller's latest Touch Downs with the event's data of that time. As one value, because responses are limited to 1,000 rows.
create function my_touchdowns() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('checked_in_at', night.touched_down_at, 'title', night.title,
    'venue_name', night.venue_name, 'city', night.city, 'category', night.category)), '[]')
  from (
    select * from public.event_stamps s
    where s.user_id = auth.uid() and s.touched_down_at is not null
    order by s.touched_down_at desc
    limit 2000) night
$$;

-- Returns why the caller sees only friends among the visitors of an event, or of events in general; null if they see everybody.
create function hidden_names_reason(p_event_id uuid default null) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case
    when p_event_id = any (app.visited_event_ids()) then null
    when app.is_incognito() then 'incognito'
    when app.is_newcomer(auth.uid()) then 'newcomer'
    when exists (select from public.live_checkins c where c.event_id = p_event_id and c.user_id = auth.uid()) then 'unlocated'
    else 'absent'
  end;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function my_touchdowns, hidden_names_reason from public, anon, authenticated;
grant execute on function my_touchdowns, hidden_names_reason to authenticated, service_role;
grant execute on function app.present_until, app.is_here to anon, authenticated;
