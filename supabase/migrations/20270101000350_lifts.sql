-- Who asks for a seat, and what the open pages of an event hear of its lifts.
set search_path = public, extensions;

-- Who asks for a seat in the caller's own lift: first those who wait. A rider in hiding is named once accepted, and the alias
-- until then holds for this lift alone. Across a block those are left out who are named, as in event_lifts. Whoever has a seat and
-- disappears keeps it: nobody drives home without somebody who is afraid there.
create function lift_requests(p_carpool_id uuid)
returns table (id uuid, status text, created_at timestamptz, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select r.id, r.status, r.created_at, app.lift_card(r.rider_id, app.place('lift', r.carpool_id), r.identity_mode,
    r.status = 'accepted' and app.needs_lifts(c.event_id))
  from public.event_carpool_requests r
  join public.event_carpools c on c.id = r.carpool_id
  join public.profiles p on p.id = r.rider_id
  where r.carpool_id = p_carpool_id and c.driver_id = auth.uid() and (not r.withheld or r.status = 'accepted') and p.deleted_at is null
    and (not app.is_blocked(r.rider_id, c.driver_id) or r.status <> 'accepted'
      and not app.goes_by_name(p.identity_mode, r.identity_mode, p.is_beacon_active, p.beacon_expires_at))
  order by r.status <> 'pending', r.created_at, r.id
  limit 500
$$;
revoke execute on function lift_requests from public, anon, authenticated;
grant execute on function lift_requests to authenticated, service_role;

-- Each page reads for itself: who drives, and whom one may ride with, differs from viewer to viewer.
create trigger tell after insert or update or delete on event_carpools for each row execute function app.tell_change('lifts');
create trigger tell after insert or update of status or delete on event_carpool_requests for each row
execute function app.tell_change('lifts');
create trigger tell after insert or update or delete on tam_lift_clubs for each row execute function app.tell_change('lifts');

-- The driver hears who asks, and the rider what the answer is: neither looks at the event's page all day. Whoever steps back and asks
-- again, all night long, rings twice; and a lift, which has ten seats at most, rings thirty times a day: fifty accounts can ask for one.
create function app.tell_seat() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' or app.use_up(new.rider_id::text, 'seat ' || new.carpool_id, '1 day') <= 2
    and app.use_up(new.carpool_id::text, 'seats asked for', '1 day') <= 30 then
    perform app.tell('lift_seat', new.id);
  end if;
  return null;
end $$;
create trigger tell_seat after insert on event_carpool_requests for each row when (app.is_client()) execute function app.tell_seat();
create trigger tell_answer after update of status on event_carpool_requests for each row when (old.status <> new.status)
execute function app.tell_seat();

-- Who takes whom along is told by name: that goes with the seat, and so with an account that is erased. That somebody asks goes with
-- whoever steps back, but for a word that isn't said again when they change their mind once more (app.tell_seat).
create function app.withdraw_seats() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using gone
  where n.event_id = gone.event_id and n.subject_id = gone.id and n.type in ('lift_seat', 'lift_doubt', 'lift_beside')
    and (gone.status = 'accepted' or gone.status = 'pending' and app.used(gone.rider_id::text, 'seat ' || gone.carpool_id, '1 day') < 2
      and app.used(gone.carpool_id::text, 'seats asked for', '1 day') < 30);
  return null;
end $$;
create trigger withdraw_notices after delete on event_carpool_requests referencing old table as gone
for each statement execute function app.withdraw_seats();

-- Whoever has a seat waits where and when they were told: a driver who can't keep to it takes the lift off, of which they hear, and
-- offers another.
create function app.keep_promised_lift() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.event_carpool_requests r where r.carpool_id = new.id and r.status = 'accepted') then
    raise exception 'permission denied: somebody counts on this lift as it is. Take it off and offer another' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger b_promised before update of departure_area, departure_time, return_trip, return_time, note on event_carpools
for each row when (app.is_client() and (old.departure_area, old.departure_time, old.return_trip, old.return_time, old.note)
  is distinct from (new.departure_area, new.departure_time, new.return_trip, new.return_time, new.note))
execute function app.keep_promised_lift();
revoke execute on function app.keep_promised_lift from public;

-- Nobody stands at a corner at night for whom somebody else has left behind, whatever the reason. Across a block only those hear of
-- it who know each other by name: whoever asks or drives under an alias would be known by it.
create function app.tell_left_behind(p_gone uuid, p_lift uuid default null, p_blocked uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.tell('lift_off', r.id, null, array[case r.rider_id when p_gone then c.driver_id else r.rider_id end])
  from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
  where p_gone in (r.rider_id, c.driver_id) and (p_lift is null or c.id = p_lift)
    and case when p_blocked is null then r.status = 'accepted' or r.status = 'pending' and c.driver_id = p_gone
      else r.status = 'accepted' and p_blocked in (r.rider_id, c.driver_id) end;
end $$;

-- Who shares a lift with somebody they have blocked hears so, whichever came first, the block or the seat.
create function app.tell_beside(p_a uuid, p_b uuid default null, p_lift uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.tell('lift_beside', r.id)
  from public.event_carpool_requests r
  join public.event_carpool_requests o on o.carpool_id = r.carpool_id and o.status = 'accepted'
  join public.user_blocks b on b.blocker_id = r.rider_id and b.blocked_id = o.rider_id
  where r.status = 'accepted' and (p_lift is null or r.carpool_id = p_lift)
    and p_a in (r.rider_id, o.rider_id) and (p_b is null or p_b in (r.rider_id, o.rider_id));
end $$;

-- And whoever has a seat writes to the driver without waiting to be let in, and the other way round: three lines are soon written at a
-- corner at night, while the other one drives. Across a block neither reads whom the other one's alias hides.
create function app.seat_beside() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.dm_rooms (participant_1, participant_2)
  select least(new.rider_id, c.driver_id), greatest(new.rider_id, c.driver_id) from public.event_carpools c
  where c.id = new.carpool_id and not app.is_blocked(new.rider_id, c.driver_id)
  on conflict do nothing;
  perform app.tell_beside(new.rider_id, null, new.carpool_id);
  return null;
end $$;
create trigger tell_beside after update of status on event_carpool_requests for each row
when (old.status <> new.status and new.status = 'accepted') execute function app.seat_beside();

create function app.end_lift() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- With an account that is erased it was told before.
  if exists (select from public.profiles p where p.id = old.driver_id) then
    perform app.tell_left_behind(old.driver_id, old.id);
  end if;
  -- Whoever disappears and comes back doesn't wait for riders who look elsewhere by now.
  if tg_op = 'UPDATE' and exists (
    select from public.profiles p where p.id = old.driver_id and p.before_panic is not null and p.deleted_at is null)
  then
    delete from public.event_carpool_requests r where r.carpool_id = old.id;
  end if;
  return old;
end $$;
create trigger end_lift before delete on event_carpools for each row execute function app.end_lift();
create trigger end_hidden after update of withheld on event_carpools for each row when (new.withheld and not old.withheld)
execute function app.end_lift();

-- Whoever leaves the app and changes their mind, or is let in again by a moderator, finds no seat, and no rider, that others were told
-- are off: they look elsewhere. Lifts to a host's own coming night are off with it, and come back with it.
create function app.leave_lifts(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from public.event_carpools c using public.events e
  where c.driver_id = p_user and e.id = c.event_id
    and app.needs_lifts(e.id)
    and (e.author_id <> p_user or app.event_start(e) < now());
  perform app.tell_left_behind(p_user);
  delete from public.event_carpool_requests r using public.events e
  where r.rider_id = p_user and e.id = r.event_id
    and app.needs_lifts(e.id)
    and (e.author_id <> p_user or app.event_start(e) < now());
end $$;

-- Notifies users who share a lift when one of them blocks the other.
create function app.notify_lifts_of_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.tell_left_behind(new.blocker_id, null, new.blocked_id), app.tell_beside(new.blocker_id, new.blocked_id);
  return null;
end $$;
create trigger leave_lifts after insert on user_blocks for each row execute function app.notify_lifts_of_block();

-- Whoever takes a block back hears that their lift stays off: the other one was told so, and somebody else may have the seat. Until
-- then the old request keeps out of sight a lift under an alias that the two know.
create function app.bring_no_seat_back() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  seat uuid;
begin
  for seat in
    select r.id from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where r.rider_id in (old.blocker_id, old.blocked_id) and c.driver_id in (old.blocker_id, old.blocked_id)
      and r.status = 'accepted' and app.needs_lifts(r.event_id)
      and not app.is_blocked(old.blocker_id, old.blocked_id)
  loop
    perform app.tell('lift_off', seat, null, array[old.blocker_id]);
    delete from public.event_carpool_requests r where r.id = seat;
  end loop;
  return null;
end $$;
create trigger bring_no_seat_back after delete on user_blocks for each row execute function app.bring_no_seat_back();

-- A child rides with people they follow alone. Whom they follow no more could still take them along, out of their sight: both hear that
-- it is off. A block tells so itself; taken back, it brings no seat back.
create function app.part_seat(p_seat uuid, p_one uuid, p_other uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.tell('lift_off', r.id, null, array[p_one, p_other])
  from public.event_carpool_requests r where r.id = p_seat and r.status = 'accepted' and not app.is_blocked(p_one, p_other);
  delete from public.event_carpool_requests r where r.id = p_seat;
end $$;

create function app.part_lifts() returns trigger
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
      select asked.* from public.event_carpools c join public.event_carpool_requests asked on asked.carpool_id = c.id
      where c.driver_id = tie.follower_id and asked.rider_id = tie.following_id) r
  loop
    -- Asked here of those few: an account takes thousands of follows along.
    continue when not app.counts_as_child(seat.follower_id) or not app.needs_lifts(seat.event_id);
    perform app.part_seat(seat.id, seat.follower_id, seat.following_id);
  end loop;
  return null;
end $$;
create trigger part_lifts after delete on follows referencing old table as gone for each statement execute function app.part_lifts();

-- Nor do they ride on with a stranger who say only now how young they are: their page shows that lift no more.
create function app.part_young(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if app.is_child(new.id) then
    perform app.part_seat(r.id, r.rider_id, c.driver_id)
    from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where new.id in (r.rider_id, c.driver_id) and app.needs_lifts(r.event_id) and not exists (
      select from public.follows f where f.follower_id = new.id and f.following_id in (r.rider_id, c.driver_id));
  end if;
end $$;

-- Whoever no longer goes may have forgotten who rides with them. A seat that they only asked for is free again: the driver would give
-- it to nobody, and others read that the car is full.
create function app.doubt_lifts() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  gone constant uuid := coalesce(new.user_id, old.user_id);
begin
  perform app.tell('lift_doubt', r.id, null, array[case r.rider_id when gone then c.driver_id else r.rider_id end])
  from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
  where r.event_id = coalesce(new.event_id, old.event_id) and r.status = 'accepted' and gone in (r.rider_id, c.driver_id);
  delete from public.event_carpool_requests r
  where r.event_id = coalesce(new.event_id, old.event_id) and r.status = 'pending' and r.rider_id = gone;
  return null;
end $$;
create trigger doubt_lifts after update of status on event_rsvps for each row
when (app.is_client() and old.status in ('going', 'maybe') and new.status not in ('going', 'maybe')) execute function app.doubt_lifts();
create trigger doubt_lifts_unanswered after insert on event_rsvps for each row
when (app.is_client() and new.status not in ('going', 'maybe')) execute function app.doubt_lifts();
create trigger doubt_lifts_gone after delete on event_rsvps for each row
when (app.is_client() and old.status in ('going', 'maybe')) execute function app.doubt_lifts();

-- The page of a lift goes with its event, also while people wait at a corner for each other.
create function app.part_with_page(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.tell('lift_doubt', r.id, null, array[r.rider_id, c.driver_id])
  from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
  where r.event_id = new.id and r.status = 'accepted';
end $$;
revoke execute on function app.part_with_page, app.doubt_lifts, app.tell_seat, app.withdraw_seats, app.tell_left_behind, app.tell_beside, app.seat_beside, app.end_lift, app.leave_lifts, app.notify_lifts_of_block, app.bring_no_seat_back, app.part_seat, app.part_lifts, app.part_young from public;
