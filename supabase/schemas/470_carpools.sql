-- Lifts to an event and back home.
set search_path = public, extensions;

create table event_carpools (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  driver_id uuid not null default auth.uid() references profiles on delete cascade,
  seats_available integer not null check (seats_available between 1 and 10), -- seats offered, never lowered
  seats_taken integer not null default 0, -- by requests that were not declined
  departure_area text not null check (btrim(departure_area) <> ''),
  departure_time timestamptz,
  return_trip boolean not null default false,
  return_time timestamptz,
  note text,
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_carpools (event_id, created_at desc);
create index on event_carpools (driver_id);

create table event_carpool_requests (
  id uuid primary key default gen_random_uuid(),
  carpool_id uuid not null references event_carpools on delete cascade,
  rider_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  created_at timestamptz not null default now(),
  unique (carpool_id, rider_id),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_carpool_requests (rider_id);
create index on event_carpool_requests (event_id);

-- Lifts of the sibling transport service.
create table tam_lift_clubs (
  id uuid primary key default gen_random_uuid(),
  event_id uuid references events on delete cascade,
  driver_id uuid, -- an id of that service
  driver_name text,
  origin text,
  destination text,
  departure_time timestamptz,
  price_per_seat numeric check (price_per_seat >= 0),
  currency text default 'ZAR',
  available_seats integer not null default 0,
  total_seats integer not null default 0,
  created_at timestamptz not null default now()
);
create index on tam_lift_clubs (event_id, created_at desc);

-- Read and write access

alter table event_carpools enable row level security;
alter table event_carpool_requests enable row level security;
alter table tam_lift_clubs enable row level security;
revoke all on event_carpools, event_carpool_requests, tam_lift_clubs from public, anon, authenticated;
grant all on event_carpools, event_carpool_requests, tam_lift_clubs to service_role;
grant select on tam_lift_clubs to anon, authenticated;

-- Users read other users' lifts only through event_lifts: direct access would show blocked users who drives, and from where.
grant select on event_carpool_requests to authenticated;
grant select (id, event_id, seats_available, seats_taken, departure_area, departure_time, return_trip, return_time, note, created_at)
  on event_carpools to authenticated;
grant insert, update, delete on event_carpools to authenticated;

-- Riders can cancel a request until the driver accepts or declines it. Only the driver's functions change the status.
grant insert, delete on event_carpool_requests to authenticated;

create policy "drivers manage their own carpool" on event_carpools for all to authenticated
  using (driver_id = (select auth.uid())) with check (driver_id = (select auth.uid()));
-- Drivers use lift_requests, which shows the names of riders in ghost mode only after they were accepted.
create policy "riders see their own requests" on event_carpool_requests for select to authenticated
  using (rider_id = (select auth.uid()));
create policy "riders request a seat" on event_carpool_requests for insert to authenticated
  with check (rider_id = (select auth.uid()));
create policy "riders withdraw pending requests" on event_carpool_requests for delete to authenticated
  using (rider_id = (select auth.uid()) and status = 'pending');
create policy read on tam_lift_clubs for select using (true);

-- Triggers

create trigger t50_guard before insert or update on event_carpools for each row when (app.is_client())
  execute function app.guard_columns('{"seats_taken": 0}', 'event_id', 'driver_id', 'identity_mode', 'withheld');
create trigger t70_check_post before insert on event_carpools for each row execute function app.check_post('lift');

-- Broadcast without content: who drives, and with whom a user may ride, differs between viewers, so each page refetches.
create trigger t60_broadcast after insert or update or delete on event_carpools for each row execute function app.broadcast_change('lifts');
create trigger t70_check_not_cancelled before insert on event_carpool_requests for each row when (app.is_client())
  execute function app.refuse_cancelled_event();
create trigger t20_check_participant before insert on event_carpool_requests for each row
execute function app.check_participant('rider_id', 'carpool_id', 'lift');
create trigger t70_copy_identity_mode before insert on event_carpool_requests for each row execute function app.copy_identity_mode('rider_id');
create trigger t60_broadcast after insert or update of status or delete on event_carpool_requests for each row
execute function app.broadcast_change('lifts');
create trigger t60_broadcast after insert or update or delete on tam_lift_clubs for each row execute function app.broadcast_change('lifts');

create function app.guard_carpool_request() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  offer public.event_carpools;
begin
  select * into offer from public.event_carpools c where c.id = new.carpool_id;
  new.event_id := coalesce(offer.event_id, new.event_id);
  new.status := 'pending';
  new.withheld := false; -- clients can't withhold a request, because it notifies the driver
  if new.rider_id = offer.driver_id then
    raise exception 'permission denied: this is your own lift' using errcode = '42501';
  elsif not app.are_lifts_needed(new.event_id) then
    raise exception 'permission denied: this event is over' using errcode = '42501';
  end if;
  if not app.can_share_lift(offer.driver_id, new.rider_id, offer.identity_mode) then
    raise exception 'permission denied: not possible with this person%', app.birthday_hint() using errcode = '42501';
  end if;
  -- If the driver uses an alias, an error would reveal them to the blocked rider: store the request, and don't show it to the driver.
  if app.is_blocked(new.rider_id, offer.driver_id) and exists (
    select from public.profiles p where p.id = offer.driver_id
      and app.is_publicly_named(p.identity_mode, offer.identity_mode, p.is_beacon_active, p.beacon_expires_at)) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t50_guard before insert on event_carpool_requests
  for each row when (app.is_client()) execute function app.guard_carpool_request();

create function app.count_seats() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more integer := coalesce((new.status <> 'declined')::integer, 0) - coalesce((old.status <> 'declined')::integer, 0);
begin
  if more <> 0 then
    update public.event_carpools c set seats_taken = c.seats_taken + more where c.id = coalesce(new.carpool_id, old.carpool_id);
  end if;
  return null;
end $$;
create trigger count_seats after insert or update of status or delete on event_carpool_requests
  for each row execute function app.count_seats();

-- Notifies the driver of a request and the rider of the answer. A rider who cancels and asks again causes two notifications at most, and a
-- lift thirty a day: fifty accounts could ask for its ten seats.
create function app.notify_of_seat() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' or app.consume_quota(new.rider_id::text, 'seat ' || new.carpool_id, '1 day') <= 2
    and app.consume_quota(new.carpool_id::text, 'seats asked for', '1 day') <= 30 then
    perform app.notify('lift_seat', new.id);
  end if;
  return null;
end $$;
create trigger t61_notify_driver after insert on event_carpool_requests for each row when (app.is_client())
  execute function app.notify_of_seat();
create trigger t61_notify_of_answer after update of status on event_carpool_requests for each row when (old.status <> new.status)
execute function app.notify_of_seat();

-- Deletes the notifications with the seat, because they contain names. The notification of a request is deleted when the rider cancels,
-- except one that isn't sent again (see app.notify_of_seat).
create function app.delete_seat_notifications() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using gone
  where n.event_id = gone.event_id and n.subject_id = gone.id and n.type in ('lift_seat', 'lift_doubt', 'lift_beside')
    and (gone.status = 'accepted' or gone.status = 'pending' and app.quota_used(gone.rider_id::text, 'seat ' || gone.carpool_id, '1 day') < 2
      and app.quota_used(gone.carpool_id::text, 'seats asked for', '1 day') < 30);
  return null;
end $$;
create trigger t70_delete_notifications after delete on event_carpool_requests referencing old table as gone
for each statement execute function app.delete_seat_notifications();

-- Refuses changes to a lift with accepted riders, who wait at the agreed place. The driver can cancel it, which notifies them.
create function app.guard_promised_lift() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.event_carpool_requests r where r.carpool_id = new.id and r.status = 'accepted') then
    raise exception 'permission denied: a passenger relies on this lift. Cancel it and offer another' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t70_guard_promised_lift before update of departure_area, departure_time, return_trip, return_time, note on event_carpools
for each row when (app.is_client() and (old.departure_area, old.departure_time, old.return_trip, old.return_time, old.note)
  is distinct from (new.departure_area, new.departure_time, new.return_trip, new.return_time, new.note))
execute function app.guard_promised_lift();

-- Notifies users who share a lift with somebody they have blocked, whether the block or the seat came first.
create function app.notify_of_blocked_passenger(p_a uuid, p_b uuid default null, p_lift uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.notify('lift_beside', r.id)
  from public.event_carpool_requests r
  join public.event_carpool_requests o on o.carpool_id = r.carpool_id and o.status = 'accepted'
  join public.user_blocks b on b.blocker_id = r.rider_id and b.blocked_id = o.rider_id
  where r.status = 'accepted' and (p_lift is null or r.carpool_id = p_lift)
    and p_a in (r.rider_id, o.rider_id) and (p_b is null or p_b in (r.rider_id, o.rider_id));
end $$;

-- Opens a chat between rider and driver, so that they can write without accepting a request first: the limit of three messages is soon used
-- up while they look for each other. Not after a block: one of them may appear under an alias.
create function app.after_seat_accepted() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.dm_rooms (participant_1, participant_2)
  select least(new.rider_id, c.driver_id), greatest(new.rider_id, c.driver_id) from public.event_carpools c
  where c.id = new.carpool_id and not app.is_blocked(new.rider_id, c.driver_id)
  on conflict do nothing;
  perform app.notify_of_blocked_passenger(new.rider_id, null, new.carpool_id);
  return null;
end $$;
create trigger t62_notify_of_blocked_passenger after update of status on event_carpool_requests for each row
when (old.status <> new.status and new.status = 'accepted') execute function app.after_seat_accepted();

create function app.end_lift() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- The riders of a deleted account's lifts were notified before.
  if exists (select from public.profiles p where p.id = old.driver_id) then
    perform app.notify_of_ended_lift(old.driver_id, old.id);
  end if;
  -- After "Disappear now" the driver's lift loses its riders, who look elsewhere.
  if tg_op = 'UPDATE' and exists (
    select from public.profiles p where p.id = old.driver_id and p.before_panic is not null and p.deleted_at is null)
  then
    delete from public.event_carpool_requests r where r.carpool_id = old.id;
  end if;
  return old;
end $$;
create trigger end_lift before delete on event_carpools for each row execute function app.end_lift();
create trigger end_lift_update after update of withheld on event_carpools for each row when (new.withheld and not old.withheld)
execute function app.end_lift();

-- Notifies users who share a lift when one of them blocks the other.
create function app.notify_lifts_of_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.notify_of_ended_lift(new.blocker_id, null, new.blocked_id), app.notify_of_blocked_passenger(new.blocker_id, new.blocked_id);
  return null;
end $$;

-- Deletes the request of a lift that a block had ended when the block is removed, and notifies the user who removes it: the other side was
-- told that the lift is off, and the seat may be taken.
create function app.keep_seat_ended_after_unblock() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  seat uuid;
begin
  for seat in
    select r.id from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where r.rider_id in (old.blocker_id, old.blocked_id) and c.driver_id in (old.blocker_id, old.blocked_id)
      and r.status = 'accepted' and app.are_lifts_needed(r.event_id)
      and not app.is_blocked(old.blocker_id, old.blocked_id)
  loop
    perform app.notify('lift_off', seat, null, array[old.blocker_id]);
    delete from public.event_carpool_requests r where r.id = seat;
  end loop;
  return null;
end $$;

create function app.unlink_lifts() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  seat record;
begin
  for seat in
    select r.id, r.event_id, tie.follower_id, tie.following_id
    from gone tie
    cross join lateral (
      select own.* from public.event_carpool_requests own join public.event_carpools c on c.id = own.carpool_id
      where own.rider_id = tie.follower_id and c.driver_id = tie.following_id
      union all
      select request.* from public.event_carpools c join public.event_carpool_requests request on request.carpool_id = c.id
      where c.driver_id = tie.follower_id and request.rider_id = tie.following_id) r
  loop
    -- Check only these few: deleting an account removes thousands of follows.
    continue when not app.counts_as_child(seat.follower_id) or not app.are_lifts_needed(seat.event_id);
    perform app.unlink_seat(seat.id, seat.follower_id, seat.following_id);
  end loop;
  return null;
end $$;

-- Asks the other side to confirm a lift when its driver or rider no longer goes. Deletes the pending requests of that user, because they
-- block a seat.
create function app.request_lift_confirmation() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  absent_user constant uuid := coalesce(new.user_id, old.user_id);
begin
  perform app.notify('lift_doubt', r.id, null, array[case r.rider_id when absent_user then c.driver_id else r.rider_id end])
  from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
  where r.event_id = coalesce(new.event_id, old.event_id) and r.status = 'accepted' and absent_user in (r.rider_id, c.driver_id);
  delete from public.event_carpool_requests r
  where r.event_id = coalesce(new.event_id, old.event_id) and r.status = 'pending' and r.rider_id = absent_user;
  return null;
end $$;

-- Functions

-- Returns whether two users may share a lift. Children ride only with users they follow and know by name: otherwise following one user
-- after another would reveal who drives in ghost mode. p_mode is the identity mode in which the lift was offered.
create function app.can_share_lift(p_driver uuid, p_rider uuid, p_mode text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_driver = p_rider, false)
    or (not app.counts_as_child(p_driver)
      or exists (select from public.follows f where f.follower_id = p_driver and f.following_id = p_rider))
    and (not app.counts_as_child(p_rider) or exists (
      select from public.follows f join public.profiles p on p.id = f.following_id
      where f.follower_id = p_rider and f.following_id = p_driver
        and app.is_publicly_named(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at)));
end $$;

-- Returns whether lifts of an event may still be needed: until a day after its end, because campers drive home in the morning.
create function app.are_lifts_needed(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e where e.id = p_event_id and (app.event_end(e) > now() - interval '1 day') is not false);
end $$;

-- Returns whether the other side may still wait for this lift. After a single night they are home within six hours unless the request is
-- newer; a later notification would only reveal a block.
create function app.is_seat_expected(p_seat event_carpool_requests, p_event events) returns boolean
language sql stable as $$
  select p_seat.created_at > now() - interval '6 hours' or (app.event_end(p_event) > now() - case
    when app.event_end(p_event) - app.event_start(p_event) > interval '18 hours' then interval '1 day' else interval '6 hours' end) is not false
$$;

-- Answers a request; the first answer is final. The driver may accept more riders than seats. Withheld requests, and those for past or
-- cancelled events, can't be accepted: the notification would reveal the driver's name.
create function app.answer_carpool_request(p_request_id uuid, p_driver_id uuid, p_status text) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_driver_id);
  if p_status = 'accepted' and exists (
    select from public.event_carpool_requests r join public.events e on e.id = r.event_id
    where r.id = p_request_id and r.status = 'pending' and e.status <> 'published' and (app.event_start(e) < now()) is not true)
  then
    raise exception 'permission denied: this event was called off' using errcode = '42501';
  end if;
  update public.event_carpool_requests r set status = p_status
  from public.event_carpools c
  where r.id = p_request_id and r.status = 'pending' and c.id = r.carpool_id and c.driver_id = p_driver_id
    and (p_status = 'declined' or not r.withheld and app.are_lifts_needed(c.event_id));
  -- A repeated call after a lost response succeeds.
  if not found and not exists (
    select from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where r.id = p_request_id and r.status = p_status and c.driver_id = p_driver_id
  ) then
    raise exception 'permission denied: this request is not open to you' using errcode = '42501';
  end if;
  return true;
end $$;

create function accept_carpool_request(p_request_id uuid, p_driver_id uuid) returns boolean
language sql security definer set search_path = '' as $$
  select app.answer_carpool_request(p_request_id, p_driver_id, 'accepted')
$$;

create function decline_carpool_request(p_request_id uuid, p_driver_id uuid) returns boolean
language sql security definer set search_path = '' as $$
  select app.answer_carpool_request(p_request_id, p_driver_id, 'declined')
$$;

-- Returns the card of a driver or rider. Users who share a car see each other's name until both are home, even in ghost mode ('known').
create function app.lift_card(p_user uuid, p_scope uuid, p_mode text, p_is_known boolean, p_at timestamptz default null) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  card jsonb := app.person_card(p_user, p_scope, p_mode, p_is_known, p_at, 'lifts');
begin
  if p_is_known and exists (
    select from public.profiles p
    where p.id = p_user and not app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at))
  then
    return card || '{"identity_mode": "known"}';
  end if;
  return card;
end $$;

-- Returns the lifts to an event, newest first.
-- - Accepted riders see the driver's name in any mode. For others a driver in ghost mode has an alias for this lift only, which doesn't
--   lead to their posts at the event.
-- - In Incognito mode callers see only friends by name: a lift shows when and where its driver leaves.
-- - A block hides lifts only where the driver is named: an alias that disappears with a block would reveal whose it is.
create function event_lifts(p_event_id uuid)
returns table (
  id uuid, event_id uuid, driver_id uuid, seats_available integer, seats_taken integer, departure_area text,
  departure_time timestamptz, return_trip boolean, return_time timestamptz, note text, created_at timestamptz,
  my_request_status text, profiles jsonb
)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
  is_open constant boolean := app.can_see_event(p_event_id);
  is_deleted constant boolean := exists (select from public.events e where e.id = p_event_id and e.deleted_at is not null);
  is_needed constant boolean := app.are_lifts_needed(p_event_id);
  sees_all constant boolean := not app.is_incognito() or p_event_id = any (app.team_event_ids());
  named constant uuid[] := case when not sees_all then app.readable_friend_ids() || auth.uid() end;
begin
  return query
  select c.id, c.event_id, (driver.card ->> 'id')::uuid, c.seats_available, c.seats_taken - left_behind.seats, c.departure_area,
    c.departure_time, c.return_trip, c.return_time, c.note, c.created_at, mine.status, driver.card
  from public.event_carpools c
  join public.profiles p on p.id = c.driver_id
  left join public.event_carpool_requests mine on mine.carpool_id = c.id and mine.rider_id = auth.uid()
  cross join lateral (
    select case when sees_all or c.driver_id = any (named) then c.identity_mode else 'ghost' end as mode) shown
  cross join lateral (
    select app.is_publicly_named(p.identity_mode, shown.mode, p.is_beacon_active, p.beacon_expires_at) as is_named) open
  -- Requests that the driver can't see any more don't take a seat.
  cross join lateral (
    select count(*)::integer as seats from public.event_carpool_requests r
    join public.profiles rider on rider.id = r.rider_id
    where r.carpool_id = c.id and r.status <> 'declined' and (rider.deleted_at is not null or r.withheld and r.status = 'pending'
      or app.is_blocked(r.rider_id, c.driver_id) and (r.status = 'accepted' or open.is_named
        and app.is_publicly_named(rider.identity_mode, r.identity_mode, rider.is_beacon_active, rider.beacon_expires_at)))) left_behind
  cross join lateral (
    select app.lift_card(c.driver_id, case when open.is_named then c.event_id else app.alias_scope('lift', c.id) end, shown.mode,
      coalesce(mine.status = 'accepted' and is_needed, false), c.created_at) as card) driver
  where c.event_id = p_event_id and p.deleted_at is null
    -- Riders who have a seat or requested one still see the lift while the event is suspended.
    and (not c.withheld and (is_open or mine.id is not null and not is_deleted) or c.driver_id = auth.uid())
    and (c.driver_id <> all (blocked) or not open.is_named and mine.status is distinct from 'accepted')
    -- Minors see lifts of users they may ride with; an accepted seat stays visible.
    and (mine.status = 'accepted' and is_needed or app.can_share_lift(c.driver_id, auth.uid(), c.identity_mode))
  order by c.created_at desc
  limit 500;
end $$;

-- Returns the requests for the caller's lift, pending ones first.
-- - Riders in ghost mode appear under an alias for this lift, and by name once accepted.
-- - Across a block, riders who would be named are left out.
-- - Accepted riders keep their seat after "Disappear now", to get home.
create function lift_requests(p_carpool_id uuid)
returns table (id uuid, status text, created_at timestamptz, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select r.id, r.status, r.created_at, app.lift_card(r.rider_id, app.alias_scope('lift', r.carpool_id), r.identity_mode,
    r.status = 'accepted' and app.are_lifts_needed(c.event_id))
  from public.event_carpool_requests r
  join public.event_carpools c on c.id = r.carpool_id
  join public.profiles p on p.id = r.rider_id
  where r.carpool_id = p_carpool_id and c.driver_id = auth.uid() and (not r.withheld or r.status = 'accepted') and p.deleted_at is null
    and (not app.is_blocked(r.rider_id, c.driver_id) or r.status <> 'accepted'
      and not app.is_publicly_named(p.identity_mode, r.identity_mode, p.is_beacon_active, p.beacon_expires_at))
  order by r.status <> 'pending', r.created_at, r.id
  limit 500
$$;

-- Notifies the other side when a lift ends for any reason, so that nobody waits at night. Across a block only users who know each other by
-- name are notified: otherwise it would reveal who used the alias.
create function app.notify_of_ended_lift(p_user uuid, p_lift uuid default null, p_blocked uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.notify('lift_off', r.id, null, array[case r.rider_id when p_user then c.driver_id else r.rider_id end])
  from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
  where p_user in (r.rider_id, c.driver_id) and (p_lift is null or c.id = p_lift)
    and case when p_blocked is null then r.status = 'accepted' or r.status = 'pending' and c.driver_id = p_user
      else r.status = 'accepted' and p_blocked in (r.rider_id, c.driver_id) end;
end $$;

-- Ends the lifts of a deleted account: if the user returns, the others have looked elsewhere. Lifts to the user's own coming events are
-- cancelled and restored with the event.
create function app.end_lifts_of_user(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from public.event_carpools c using public.events e
  where c.driver_id = p_user and e.id = c.event_id
    and app.are_lifts_needed(e.id)
    and (e.author_id <> p_user or app.event_start(e) < now());
  perform app.notify_of_ended_lift(p_user);
  delete from public.event_carpool_requests r using public.events e
  where r.rider_id = p_user and e.id = r.event_id
    and app.are_lifts_needed(e.id)
    and (e.author_id <> p_user or app.event_start(e) < now());
end $$;

-- Ends a lift between a child and a user whom the child no longer follows, and notifies both. A block sends its own notification.
create function app.unlink_seat(p_seat uuid, p_user uuid, p_other_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.notify('lift_off', r.id, null, array[p_user, p_other_user])
  from public.event_carpool_requests r where r.id = p_seat and r.status = 'accepted' and not app.is_blocked(p_user, p_other_user);
  delete from public.event_carpool_requests r where r.id = p_seat;
end $$;

-- Ends lifts with strangers when a user turns out to be a child.
create function app.unlink_lifts_of_child(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if app.is_child(new.id) then
    perform app.unlink_seat(r.id, r.rider_id, c.driver_id)
    from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where new.id in (r.rider_id, c.driver_id) and app.are_lifts_needed(r.event_id) and not exists (
      select from public.follows f where f.follower_id = new.id and f.following_id in (r.rider_id, c.driver_id));
  end if;
end $$;

-- Notifies both sides of the lifts to a deleted event: its page disappears while riders may be waiting.
create function app.notify_lifts_of_deleted_event(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.notify('lift_doubt', r.id, null, array[r.rider_id, c.driver_id])
  from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
  where r.event_id = new.id and r.status = 'accepted';
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function accept_carpool_request, decline_carpool_request, event_lifts, lift_requests from public, anon, authenticated;
grant execute on function event_lifts to anon, authenticated, service_role;
grant execute on function accept_carpool_request, decline_carpool_request, lift_requests to authenticated, service_role;
