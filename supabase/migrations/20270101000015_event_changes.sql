-- Events that change, are called off or repeat.
set search_path = public, extensions;

-- Writes the columns of the edit form that the payload holds. The other dates of a repeating event take them over, unless
-- only this date changes.
create function update_event(p_event_id uuid, p_payload jsonb, p_only_this_date boolean default false) returns boolean
language plpgsql set search_path = '' as $$
declare
  wanted public.events;
  day date;
  refused text;
begin
  select * into wanted from public.events e
  where e.id = p_event_id and e.author_id = auth.uid() and e.deleted_at is null
  for no key update;
  if wanted.id is null then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  -- All of it is stored or nothing; a flag is for others to take away.
  select string_agg(sent.key, ', ') into refused from jsonb_each(p_payload) sent
  where sent.key = 'auto_flagged' and sent.value <> 'true'
    or sent.key <> all (array['title', 'description', 'venue_name', 'address', 'city', 'lat', 'lon', 'event_date', 'end_date',
      'next_occurrence', 'event_time', 'end_time', 'price', 'price_min', 'price_max', 'capacity', 'ticket_url', 'contact_phone',
      'contact_email', 'rsvp_tiers', 'cover_url', 'media', 'media_urls', 'min_age', 'auto_flagged']);
  if refused is not null then
    raise exception 'permission denied: % cannot be changed here', refused using errcode = '42501';
  end if;
  day := wanted.event_date;
  wanted := jsonb_populate_record(wanted, coalesce(p_payload, '{}'));
  if p_only_this_date then
    perform app.go_on_without(p_event_id, p_moved_to => wanted.event_date);
  end if;
  update public.events e
  set title = wanted.title, description = wanted.description,
    venue_name = wanted.venue_name, address = wanted.address, city = wanted.city, lat = wanted.lat, lon = wanted.lon,
    event_date = wanted.event_date, end_date = wanted.end_date, next_occurrence = wanted.next_occurrence,
    event_time = wanted.event_time, end_time = wanted.end_time, min_age = wanted.min_age, auto_flagged = wanted.auto_flagged,
    price = wanted.price, price_min = wanted.price_min, price_max = wanted.price_max, capacity = wanted.capacity,
    ticket_url = wanted.ticket_url, contact_phone = wanted.contact_phone, contact_email = wanted.contact_email,
    rsvp_tiers = wanted.rsvp_tiers, cover_url = wanted.cover_url, media = wanted.media, media_urls = wanted.media_urls
  where e.id = p_event_id;
  if wanted.event_date <> day then
    perform app.settle_moved(p_event_id);
    perform app.go_on_without(p_event_id, p_moved_from => day);
  end if;
  return true;
end $$;

-- Answers how many were told; -1 when the event is cancelled and telling them failed. A repeating event ends with it, and with
-- it whatever of its dates is to come, unless only this date is off.
create function cancel_event(p_event_id uuid, p_caller_id uuid, p_only_this_date boolean default false) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_caller_id);
  if p_only_this_date then
    perform app.go_on_without(p_event_id);
  end if;
  if not app.end_event(p_event_id, p_caller_id, 'cancelled', p_only_this_date) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  if current_setting('app.untold_event', true) = p_event_id::text then
    return -1;
  end if;
  if exists (select from app.untold_guests u where u.event_id = p_event_id) then
    return (select count(*) from app.notices('event_cancelled', p_event_id, null, null));
  end if;
  return (
    select count(*) from public.notifications n
    where n.event_id = p_event_id and n.type = 'event_cancelled' and n.created_at = now());
end $$;

create function delete_event(p_event_id uuid, p_only_this_date boolean default false) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  if p_only_this_date then
    perform app.go_on_without(p_event_id);
  end if;
  if not app.end_event(p_event_id, auth.uid(), 'deleted', p_only_this_date) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  return true;
end $$;

-- Repeating events

-- All nights of one, whichever it is asked by.
create function app.nights_of(p_event_id uuid) returns setof public.events
language sql stable set search_path = '' as $$
  with recursive nights (id, next) as (
    select e.id, e.next_event_id from public.events e where e.id = p_event_id
    union
    select e.id, e.next_event_id from nights n join public.events e on e.id = n.next or e.next_event_id = n.id)
  select e.* from nights n join public.events e on e.id = n.id
$$;

-- The one that takes place next: an old link to a weekly party leads to this week's. Null when there is none.
create function next_date(p_event_id uuid) returns uuid
language sql stable security definer set search_path = '' as $$
  select n.id from public.events e cross join app.nights_of(e.id) n
  where e.id = p_event_id and n.id <> e.id and n.status = 'published' and n.deleted_at is null and not n.auto_hidden
    and app.event_end(n) > now()
  order by n.event_date < e.event_date, n.event_date
  limit 1
$$;

-- Called off or deleted, in one step: guests of one night are not sent to another that ends with it. Answers whether the event is
-- this host's.
create function app.end_event(p_event_id uuid, p_host uuid, p_status text, p_only_this_date boolean) returns boolean
language plpgsql set search_path = '' as $$
declare
  ending uuid[] := '{}';
begin
  if not exists (select from public.events e
    where e.id = p_event_id and e.author_id = p_host and (e.deleted_at is null or p_status = 'deleted')) then
    return false;
  end if;
  if not p_only_this_date then
    ending := array(select n.id from app.nights_of(p_event_id) n
      where n.status = 'published' and n.deleted_at is null and (app.event_end(n) > now()) is not false);
    -- The last one may be over, and its next about to be posted.
    update public.events e set recurrence_end_date = e.event_date
    where e.id in (select n.id from app.nights_of(p_event_id) n where n.is_recurring and n.next_event_id is null);
  end if;
  -- A night that took place is not called off with those that follow.
  if p_only_this_date or p_status = 'deleted' or not exists (select from app.nights_of(p_event_id) n where n.id <> p_event_id) then
    ending := ending || p_event_id;
  end if;
  update public.events e set status = p_status, updated_at = now() where e.id = any (ending);
  -- From the night before, people find the next one that takes place.
  update public.events e set next_event_id = off.next_event_id from public.events off
  where p_only_this_date and off.id = p_event_id and off.next_event_id is not null and e.next_event_id = off.id;
  return true;
end $$;

-- The first day of a schedule after the given one; null when it has ended. Counted from the first night, so that a
-- party of the 31st returns to it after February.
create function app.next_night(p_event public.events, p_after date) returns date
language plpgsql stable set search_path = '' as $$
declare
  first date := coalesce(p_event.first_date, p_event.event_date);
  every integer := greatest(1, coalesce(p_event.recurrence_interval, 1));
  weekdays integer[] := coalesce(nullif(p_event.recurrence_days, '{}'), array[extract(dow from first)::integer]);
  week date := first - extract(dow from first)::integer; -- its Sunday
  months integer := case p_event.recurrence_type when 'annually' then 12 else every end;
  next date;
begin
  case p_event.recurrence_type
  when 'custom' then
    -- Sought among the days there are: a text like '2027-02-30' is none.
    select min(day::date) into next from generate_series(p_after + 1, date '2099-12-31', interval '1 day') day
    where day::date::text = any (p_event.recurrence_dates);
  when 'weekly' then
    select min(day::date) into next
    from generate_series(p_after + 1, p_after + 7 * every + 7, interval '1 day') day
    where extract(dow from day) = any (weekdays) and (day::date - week) / 7 % every = 0;
  when 'daily' then
    next := first + every * ((p_after - first) / every + 1);
  else
    select min((first + make_interval(months => months * n))::date) into next
    from generate_series(0, 1 + ((p_after - first) / 28) / months) n
    where first + make_interval(months => months * n) > p_after;
  end case;
  return case when next <= least(p_event.recurrence_end_date, '2099-12-31') then next end;
end $$;

-- The next date that was left out because a night had been put off to it.
create table app.left_out_nights (
  event_id uuid primary key references events on delete cascade, -- what was put off
  day date not null
);

-- Posts the night after this one: an event of its own with the same team, and nothing answered yet. One that has moved is followed
-- by what comes after the day it had; days to which it or an earlier one was put off have their night already.
create function app.post_next_night(p_night public.events, p_day date, p_moved_to date) returns void
language plpgsql security definer set search_path = '' as $$
declare
  next public.events;
  day date := greatest(p_day, app.today() - 1);
  more_days constant integer := p_night.end_date - p_night.event_date;
  taken constant date[] := array(
    with recursive nights (id, day, is_on) as (
      select p_night.id, p_moved_to, true
      union all
      select e.id, e.event_date, e.status = 'published' and e.deleted_at is null
      from nights n join public.events e on e.next_event_id = n.id)
    select n.day from nights n where n.is_on and n.day > p_day);
begin
  p_night.first_date := coalesce(p_night.first_date, p_day);
  loop
    day := app.next_night(p_night, day);
    p_night.event_date := day;
    p_night.end_date := day + more_days;
    exit when day is null or app.event_end(p_night) > now()
      and not exists (select from unnest(taken) t where abs(day - t) <= greatest(more_days, 0));
    insert into app.left_out_nights (event_id, day)
    select n.id, day from app.nights_of(p_night.id) n
    cross join lateral (select case n.id when p_night.id then p_moved_to else n.event_date end) put_off (to_day)
    where n.status = 'published' and n.deleted_at is null
      and put_off.to_day > p_day and abs(day - put_off.to_day) <= greatest(more_days, 0)
    on conflict do nothing;
  end loop;
  if day is null then -- the schedule is used up, and nobody looks at it again
    update public.events e set recurrence_end_date = e.event_date where e.id = p_night.id;
    return;
  end if;
  next := jsonb_populate_record(p_night, jsonb_build_object(
    'id', gen_random_uuid(), 'status', 'published', 'next_occurrence', day,
    'secret_act', (select s.secret_act from app.event_secrets s where s.event_id = p_night.id),
    'rsvp_tiers', (
      select jsonb_agg(t order by place) from jsonb_array_elements(
        case jsonb_typeof(p_night.rsvp_tiers) when 'array' then p_night.rsvp_tiers end) with ordinality listed (t, place)
      where t ->> 'sold_out' is distinct from 'true'),
    'vibe_count', 0, 'going', 0, 'rsvp_count', 0, 'reaction_count', 0, 'reactions_summary', null, 'echo_count', 0,
    'here_count', 0, 'touchdown_count', 0, 'is_sold_out', false, 'host_integrity', null, 'match_card', null,
    'created_at', now(), 'updated_at', now()));
  perform set_config('app.night_before', p_night.id::text, true);
  insert into public.events select next.*;
  perform set_config('app.night_before', '', true);
  insert into public.event_roles (event_id, user_id, role, granted_by)
  select next.id, r.user_id, r.role, r.granted_by from public.event_roles r where r.event_id = p_night.id;
  update public.events e set next_event_id = next.id where e.id = p_night.id;
end $$;

-- Whoever is sent away from a night's team, say the day after it, has no part in the nights that were posted with it either.
create function app.leave_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.event_roles r
  where r.user_id = old.user_id and r.role = old.role and r.event_id in (
    with recursive later as (
      select e.next_event_id as id from public.events e where e.id = old.event_id
      union
      select e.next_event_id from later join public.events e on e.id = later.id)
    select later.id from later);
  return null;
end $$;
create trigger leave_next_nights after delete on event_roles for each row when (app.is_client())
execute function app.leave_next_nights();

-- After a night that is over. One that can't be posted, say because it is older than a limit, holds up nothing else.
create function app.go_on_after(p_night public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.post_next_night(p_night, p_night.event_date, p_night.event_date);
exception when others then
  raise warning 'the next night of event % could not be posted: %', p_night.id, sqlerrm;
end $$;

-- When a night of a repeating event is over, the next one is posted. What is called off does not go on, and what belongs to
-- somebody who leaves waits until they come back.
create function app.post_next_nights() returns void
language plpgsql security definer set search_path = '' as $$
declare
  past public.events;
begin
  for past in
    select * from public.events e
    where e.is_recurring and e.next_event_id is null and e.status = 'published' and e.deleted_at is null
      and not e.auto_hidden and e.event_date <= app.today() and app.event_end(e) < now()
      and (e.recurrence_end_date is null or e.recurrence_end_date > e.event_date)
      and exists (select from public.profiles p where p.id = e.author_id and p.deleted_at is null)
    order by e.event_date desc limit 200
    for update skip locked
  loop
    perform app.go_on_after(past);
  end loop;
end $$;

-- This date is about to be changed or called off by its author, and the others take place as they were: the next one is
-- posted at once. So it is when this one has moved from a day, unless the schedule counts from it and moves along: else the party
-- that was on Thursday would be announced for Saturday again.
create function app.go_on_without(p_event_id uuid, p_moved_from date default null, p_moved_to date default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  night public.events;
begin
  select * into night from public.events e
  where e.id = p_event_id and e.author_id = auth.uid() and e.is_recurring and e.next_event_id is null
    and e.status = 'published' and e.deleted_at is null
  for no key update; -- guests who arrive at this moment hold its key
  if found and (p_moved_from is null or night.first_date is not null or night.recurrence_type = 'custom'
    or night.recurrence_days <> '{}') then
    perform app.post_next_night(night, coalesce(p_moved_from, night.event_date), coalesce(p_moved_to, night.event_date));
  end if;
end $$;

-- This night has another day now. No other has the same one; and what was left out for it takes place when it has moved back, as
-- after a mistyped date.
create function app.settle_moved(p_event_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  night public.events;
  next public.events;
  left_out date;
begin
  select * into night from public.events e where e.id = p_event_id and e.author_id = auth.uid() and e.is_recurring;
  if exists (select from app.nights_of(night.id) n
    where n.id <> night.id and n.event_date = night.event_date and n.status = 'published' and n.deleted_at is null) then
    raise exception 'invalid input: this event has another date on that day' using errcode = '22023';
  end if;
  delete from app.left_out_nights l
  where l.event_id = night.id and abs(l.day - night.event_date) > greatest(night.end_date - night.event_date, 0)
    and night.status = 'published'
  returning l.day into left_out;
  if left_out > app.today() then
    select * into next from public.events e where e.id = night.next_event_id and e.deleted_at is null;
    if next.id is null then -- the schedule had ended with it
      next := night;
      next.first_date := coalesce(night.first_date, night.event_date);
      next.recurrence_end_date := greatest(night.recurrence_end_date, left_out);
    end if;
    next.id := night.id;
    next.next_event_id := night.next_event_id;
    perform app.post_next_night(next, left_out - 1, night.event_date);
  end if;
end $$;
revoke execute on function app.nights_of, app.end_event, app.settle_moved, app.next_night, app.post_next_night, app.leave_next_nights, app.go_on_after, app.post_next_nights,
  app.go_on_without from public;
grant execute on function app.go_on_without, app.settle_moved to authenticated;
