-- The waitlist: who is offered a free place, for how long, and who is next.
set search_path = public, extensions;

create table event_waitlist (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  tier_id text, -- waits for this tier; null = for any place
  joined_at timestamptz not null default now(),
  told_at timestamptz, -- when they got the current offer
  left_at timestamptz, -- set = left the waitlist
  unique (event_id, user_id)
);
create index on event_waitlist (event_id, joined_at) where left_at is null;
create index on event_waitlist (user_id);

-- Read and write access

alter table event_waitlist enable row level security;
revoke all on event_waitlist from public, anon, authenticated;
grant all on event_waitlist to service_role;
grant select, insert, update, delete on event_waitlist to authenticated;

create policy own on event_waitlist to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy managers_read on event_waitlist for select to authenticated
  using (event_id = any ((select app.managed_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[]));

-- Triggers

create trigger t60_broadcast after insert or delete or update of left_at on event_waitlist
for each row when (pg_trigger_depth() = 0) execute function app.broadcast_change('places');
create trigger t61_broadcast_counts after insert or delete or update of left_at on event_waitlist
for each row when (pg_trigger_depth() = 0) execute function app.broadcast_change('counts');
create trigger t20_check_participant before insert on event_waitlist for each row
  execute function app.check_participant('user_id', 'event_id', 'event');

-- Users who leave the waitlist and return, or change their tier, go to the end.
create function app.move_to_waitlist_end() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    delete from public.event_waitlist w
    where w.event_id = new.event_id and w.user_id = new.user_id
      and (w.left_at is not null or w.tier_id is distinct from new.tier_id);
    new.left_at := null;
    new.told_at := null;
    new.joined_at := now();
    return new;
  end if;
  new.event_id := old.event_id;
  new.tier_id := old.tier_id;
  new.joined_at := old.joined_at;
  if old.left_at is not null and new.left_at is null then
    new.joined_at := now();
    new.told_at := null;
  elsif app.is_client() then
    new.told_at := old.told_at;
  end if;
  return new;
end $$;
create trigger t90_move_to_end before insert or update on event_waitlist for each row execute function app.move_to_waitlist_end();

-- Refuses to wait for a place that the user couldn't take: each offer would reserve it for an hour.
create function app.refuse_pointless_wait() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_available_event(new.event_id, new.user_id);
  if exists (select from public.events e where e.id = new.event_id and e.author_id = new.user_id) then
    raise exception 'permission denied: organisers do not answer their own events' using errcode = '42501';
  elsif exists (select from public.events e where e.id = new.event_id and app.keeps_tier(e, new.user_id)) then
    raise exception 'permission denied: you were let in, so your place stays taken' using errcode = '42501';
  elsif exists (
    select from public.event_rsvps a
    where a.event_id = new.event_id and a.user_id = new.user_id and a.status = 'going' and coalesce(new.tier_id = a.tier_id, new.tier_id is null))
  then
    raise exception 'permission denied: you have that place already' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t70_refuse_pointless_wait before insert on event_waitlist
for each row when (app.is_client()) execute function app.refuse_pointless_wait();

-- Removes users from the waitlist when they got their place or aren't coming, because each offer reserves a place for an hour. Offers a
-- free place to the next one. Deletes the reminders of users who aren't coming.
create function app.after_rsvp_change() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  answered uuid := coalesce(new.event_id, old.event_id);
  has_left boolean;
begin
  delete from public.event_waitlist w
  where w.event_id = new.event_id and w.user_id = new.user_id
    and (new.status = 'going' and (w.tier_id is null or w.tier_id = new.tier_id)
      or new.status = 'not_going' and old.status is distinct from 'not_going');
  has_left := found;
  if new.status = 'not_going' and old.status is distinct from 'not_going' then
    delete from public.event_reminders r where r.event_id = new.event_id and r.user_id = new.user_id;
  end if;
  if old.user_id = auth.uid() and (old.status = 'going' or old.status = 'maybe' and old.tier_id is not null)
    and (old.status, old.tier_id) is distinct from (new.status, new.tier_id)
    and (new.status, new.tier_id) is distinct from ('going', old.tier_id) -- the same place again: nothing becomes free
    and exists (select from public.event_waitlist w where w.event_id = answered and w.left_at is null) then
    perform app.consume_quota(old.user_id::text, 'changed answer ' || answered, '1 day');
  end if;
  perform app.sync_full_tier(answered, changed.tier_id)
  from (select old.tier_id union select new.tier_id) changed where changed.tier_id is not null;
  perform app.offer_places(answered);
  -- The numbers of the whole event are in its row, which has its own live feed.
  if has_left or coalesce(new.tier_id, old.tier_id) is not null then
    perform app.queue_broadcast('event:' || answered, 'places');
  end if;
  return null;
end $$;

-- Notifies the host, once a day, of newcomers who wait although there are places: the host may know them.
create function app.notify_of_waiting_strangers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.waits_as_stranger(new) then
    perform app.notify('newcomers', new.event_id);
  end if;
  return null;
end $$;
create trigger t62_notify_of_waiting_strangers after insert on event_waitlist
for each row execute function app.notify_of_waiting_strangers();

-- Functions

-- Returns whether a waiting user could take a place: not if the account is deleted or blocked, if they are too young by now, or already
-- inside.
create function app.can_take_place(p_person public.profiles, p_event public.events) returns boolean
language sql stable
return p_person.deleted_at is null and not app.is_blocked(p_person.id, p_event.author_id)
  and (app.calculate_age(p_person.birth_date, null, null) < app.event_min_age(p_event)) is not true
  and not app.keeps_tier(p_event, p_person.id);

-- Returns whether a user waits only because free places are reserved for known guests.
create function app.waits_as_stranger(p_wait public.event_waitlist) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e join public.profiles p on p.id = p_wait.user_id and app.can_take_place(p, e)
    where e.id = p_wait.event_id and p_wait.left_at is null and app.is_stranger_to_event(p_wait.user_id, e)
      and least(app.places_left(e), case when p_wait.tier_id is not null then app.places_left(e, p_wait.tier_id) end) > 0);
end $$;

-- Returns whether a user has a valid offer. Offers last an hour; those made after 21:00 last until 9:00, unless the event begins before
-- noon. Otherwise the whole waitlist would be woken, one each hour.
create function app.has_offer(p_wait public.event_waitlist) returns boolean
language sql stable
return p_wait.told_at is not null and (p_wait.told_at > now() - interval '1 hour'
    or app.local_time(p_wait.told_at) > (app.local_time() - interval '9 hours')::date + interval '21 hours'
      and exists (select from public.events e where e.id = p_wait.event_id
        and app.local_time(app.event_start(e)) >= (app.local_time() - interval '9 hours')::date + interval '36 hours'))
  and exists (select from public.profiles p where p.id = p_wait.user_id and p.deleted_at is null);

-- Offers free places to the first users on the waitlist, for an hour each.
-- - Users who missed an offer keep their position.
-- - Guests who wait for a better tier don't need another place, so they get offers for it even if the event is full or its free places are
--   reserved.
create function app.offer_places(p_event_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  tier_queue record;
  is_full boolean;
  free integer; -- free places without an offer, in the whole event
  places integer;
  for_strangers integer;
  notified_ids uuid[];
  is_left boolean := false; -- a place that nobody on the waitlist could take
  host_heard timestamptz;
begin
  if not exists (select from public.event_waitlist w where w.event_id = p_event_id and w.left_at is null) then
    return;
  end if;
  select * into event from public.events e
  where e.id = p_event_id and e.status = 'published' and e.deleted_at is null and not e.auto_hidden for no key update;
  -- A morning class is over by the afternoon. A party that began at 13:00 continues, and its host may admit more guests.
  if not found or app.event_end(event) < now() or app.is_probably_over(event) and app.parse_time(event.event_time) < '12:00' then
    return;
  end if;
  is_full := (app.places_left(event) <= 0) is true;
  free := app.places_left(event) - (
    select count(*) from public.event_waitlist w
    where w.event_id = p_event_id and w.left_at is null and app.has_offer(w) and not app.is_going(p_event_id, w.user_id));
  for tier_queue in
    select w.tier_id, count(*) filter (where app.has_offer(w) and (not is_full or app.is_going(p_event_id, w.user_id))) as lately
    from public.event_waitlist w
    where w.event_id = p_event_id and w.left_at is null
    group by w.tier_id
    order by min(w.joined_at)
  loop
    places := app.places_left(event, tier_queue.tier_id);
    if is_full or places <= 0 then
      update public.event_waitlist w set told_at = null
      where w.event_id = p_event_id and w.tier_id is not distinct from tier_queue.tier_id and w.told_at is not null
        and (places <= 0 or not app.is_going(p_event_id, w.user_id));
      continue when places <= 0;
    end if;
    places := least(places - tier_queue.lately, case when free > 0 then free end);
    continue when places <= 0;
    for_strangers := least(case when free > 0 then app.places_left_for_strangers(event) end,
      case when tier_queue.tier_id is not null then app.places_left_for_strangers(event, tier_queue.tier_id) end);
    with waiting as materialized (
      select w.id, w.joined_at, w.told_at,
        p.created_at > app.newcomers_since() and app.is_stranger_to_event(w.user_id, event) as is_stranger
      from public.event_waitlist w join public.profiles p on p.id = w.user_id and app.can_take_place(p, event)
      where w.event_id = p_event_id and w.tier_id is not distinct from tier_queue.tier_id
        and w.left_at is null and (w.told_at is null or app.has_offer(w))
        and ((free > 0) is not false or app.is_going(p_event_id, w.user_id))
    ), ranked as (
      select w.*, row_number() over (partition by w.is_stranger order by w.told_at, w.joined_at, w.id) as place from waiting w
    ), next as (
      update public.event_waitlist w set told_at = now()
      where w.id in (
        select first.id from ranked first
        where first.told_at is null and (not first.is_stranger or (first.place <= for_strangers) is not false)
        order by first.joined_at, first.id
        limit places)
      returning w.user_id)
    select array_agg(next.user_id) into notified_ids from next;
    if notified_ids is not null then
      free := free - cardinality(notified_ids);
      perform app.notify('waitlist', p_event_id, null, notified_ids);
    end if;
    is_left := is_left or places > coalesce(cardinality(notified_ids), 0);
  end loop;
  -- The free places are reserved for known guests, and the host may know the waiting ones. Notify the host once of each, and of later ones
  -- after a day: this runs every minute.
  if is_left and (free > 0) is not false then
    select max(n.created_at) into host_heard
    from (
      select n.event_id, n.type, n.created_at from public.notifications n
      union all
      select t.event_id, t.type, t.created_at from app.dismissed_notifications t) n
    where n.event_id = p_event_id and n.type = 'newcomers';
    if (host_heard > now() - interval '1 day') is not true and exists (
      select from public.event_waitlist w
      where w.event_id = p_event_id and (w.joined_at <= host_heard) is not true
        and app.has_offer(w) is not true and app.waits_as_stranger(w)) then
      perform app.notify('newcomers', p_event_id);
    end if;
  end if;
end $$;

create function app.open_tiers(p_tiers jsonb) returns text[]
language sql immutable
return array(
  select t ->> 'id' from jsonb_array_elements(case jsonb_typeof(p_tiers) when 'array' then p_tiers else '[]' end) t
  where t ->> 'sold_out' is distinct from 'true');

create function app.after_capacity_change(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  former constant text[] := app.open_tiers(old.rsvp_tiers);
  present constant text[] := app.open_tiers(new.rsvp_tiers);
  in_vain uuid[];
begin
  -- Delete notifications about tiers that were closed or reopened since.
  if former <> present then
    delete from public.notifications n using public.event_waitlist w
    where n.event_id = new.id and n.type = 'waitlist' and n.recipient_id = w.user_id and w.event_id = new.id
      and (w.tier_id = any (former)) <> (w.tier_id = any (present));
  end if;
  perform app.offer_places(new.id);
  -- Notify users who wait for a closed tier.
  if former <> present and new.status = 'published' and new.deleted_at is null and (app.event_end(new) > now()) is not false then
    in_vain := array(
      select w.user_id from public.event_waitlist w
      where w.event_id = new.id and w.left_at is null and w.tier_id = any (former) and w.tier_id <> all (present));
    if in_vain <> '{}' and app.consume_quota(new.id::text, 'ends lines', '1 day') <= 10 then -- limited per night, as is reopening a tier (app.notify)
      perform app.notify('waitlist', new.id, null, in_vain);
    end if;
  end if;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
