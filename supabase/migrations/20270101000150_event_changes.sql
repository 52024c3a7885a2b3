-- Events that change, are called off or repeat.
set search_path = public, extensions;

-- Writes the columns of the edit form that the payload holds. The other dates of a repeating event take them over, unless
-- only this date changes. The set times move by as much as the start where the host wants that: once, also when it is sent twice.
create function update_event(p_event_id uuid, p_payload jsonb, p_only_this_date boolean default false, p_move_set_times boolean default false)
returns boolean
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
      'contact_email', 'rsvp_tiers', 'schedule', 'cover_url', 'media', 'media_urls', 'min_age', 'age_restriction', 'age_max', 'auto_flagged']);
  if refused is not null then
    raise exception 'permission denied: % cannot be changed here', refused using errcode = '42501';
  end if;
  day := wanted.event_date;
  wanted := jsonb_populate_record(wanted, coalesce(p_payload, '{}'));
  if p_only_this_date then
    perform app.go_on_without(p_event_id, wanted.event_date);
  end if;
  perform set_config('app.moves_set_times', p_move_set_times::text, true);
  update public.events e
  set title = wanted.title, description = wanted.description,
    venue_name = wanted.venue_name, address = wanted.address, city = wanted.city, lat = wanted.lat, lon = wanted.lon,
    event_date = wanted.event_date, end_date = wanted.end_date, next_occurrence = wanted.next_occurrence,
    event_time = wanted.event_time, end_time = wanted.end_time, min_age = wanted.min_age, age_restriction = wanted.age_restriction,
    age_max = wanted.age_max, auto_flagged = wanted.auto_flagged,
    price = wanted.price, price_min = wanted.price_min, price_max = wanted.price_max, capacity = wanted.capacity,
    ticket_url = wanted.ticket_url, contact_phone = wanted.contact_phone, contact_email = wanted.contact_email,
    rsvp_tiers = wanted.rsvp_tiers, schedule = wanted.schedule, cover_url = wanted.cover_url, media = wanted.media, media_urls = wanted.media_urls
  where e.id = p_event_id;
  if wanted.event_date <> day then
    perform app.settle_moved(p_event_id, day);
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
  if exists (select from app.untold_guests u where u.subject_id = p_event_id) then
    return (select count(*) from app.notices('event_cancelled', p_event_id, null, null));
  end if;
  return (
    select count(*) from public.notifications n
    where n.event_id = p_event_id and n.type = 'event_cancelled' and n.created_at = now());
end $$;

-- What thousands have written there takes its time.
create function delete_event(p_event_id uuid, p_only_this_date boolean default false) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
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
    update public.events e set recurrence_end_date = least(e.event_date, app.today() - 1)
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

-- The day of its schedule that a night stands for, also when it takes place on another.
create function app.regular_day(p_night public.events) returns date
language sql immutable
return coalesce(p_night.regular_day, p_night.event_date);

-- The first day of a schedule after the given one; null when it has ended. Counted from the first night, so that a
-- party of the 31st returns to it after February.
create function app.next_night(p_event public.events, p_after date) returns date
language plpgsql stable set search_path = '' as $$
declare
  first date := coalesce(p_event.first_date, app.regular_day(p_event));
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

-- Posts the next night of a repeating event: on the first day of its schedule to come that no night stands for, and to which none was
-- put off, also one that is off by now. It is an event of its own with the same team, and nothing answered yet.
create function app.post_next_night(p_event_id uuid, p_moved_to date default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  nights public.events[];
  last public.events;
  next public.events;
  before uuid;
  day date;
begin
  -- The scheduler may be posting what follows one that is over; guests who arrive at this moment hold its key.
  perform from public.events e
  where e.id in (select n.id from app.nights_of(p_event_id) n) and e.next_event_id is null and app.event_end(e) < now()
  for no key update;
  nights := array(select n from app.nights_of(p_event_id) n order by app.regular_day(n) nulls first);
  last := nights[cardinality(nights)];
  next := last;
  -- Tonight's is posted after last night's, also while that still runs, and not in place of one that moves away today.
  day := greatest(app.regular_day(nights[1]), app.today() - (last.event_date < app.today())::integer);
  loop
    day := app.next_night(last, day);
    next.event_date := day;
    next.end_date := day + (last.end_date - last.event_date);
    exit when day is null or app.event_end(next) > now() and not exists (
      select from unnest(nights) n
      cross join lateral (select coalesce(case n.id when p_event_id then p_moved_to end, n.event_date)) held (day)
      where next.event_date in (app.regular_day(n), held.day) or n.status = 'published' and held.day <> app.regular_day(n)
        and abs(held.day - next.event_date) <= next.end_date - next.event_date);
  end loop;
  -- What comes after the last one waits until that is over, off or changed alone; after one that a moderator deleted comes nothing.
  if day is null or last.regular_day is null
    and (last.deleted_at is not null or day > app.regular_day(last) and last.id <> p_event_id) then
    return;
  end if;
  select n.id, n.next_event_id into before, next.next_event_id from unnest(nights) n
  where app.regular_day(n) < day order by app.regular_day(n) desc limit 1;
  next := jsonb_populate_record(next, jsonb_build_object(
    'id', gen_random_uuid(), 'status', 'published', 'deleted_at', null, 'next_occurrence', day,
    'first_date', coalesce(last.first_date, app.regular_day(last)), 'regular_day', null,
    'secret_act', (select s.secret_act from app.event_secrets s where s.event_id = last.id),
    'rsvp_tiers', (
      select jsonb_agg(t order by place) from jsonb_array_elements(
        case jsonb_typeof(last.rsvp_tiers) when 'array' then last.rsvp_tiers end) with ordinality listed (t, place)
      where t ->> 'sold_out' is distinct from 'true'),
    'vibe_count', 0, 'going', 0, 'rsvp_count', 0, 'reaction_count', 0, 'reactions_summary', null, 'echo_count', 0,
    'here_count', 0, 'touchdown_count', 0, 'is_sold_out', false, 'host_integrity', null, 'match_card', null,
    'created_at', now(), 'updated_at', now()));
  perform set_config('app.night_before', last.id::text, true);
  insert into public.events select next.*;
  perform set_config('app.night_before', '', true);
  update public.events e set next_event_id = next.id where e.id = before;
end $$;

-- Whoever runs a market every week doesn't type its forty stalls anew: they stand there again, as do the stages, and what was sold
-- out is there again too. So is the team; who performs or speaks is another matter each time. Written here, none of it counts as what its
-- host adds within an hour (app.count_rows): whoever calls off eight classes in a storm would be refused at the last one.
create function app.set_up_again() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  last constant uuid := current_setting('app.night_before', true);
begin
  insert into public.event_roles (event_id, user_id, role, granted_by)
  select new.id, r.user_id, r.role, r.granted_by from public.event_roles r where r.event_id = last;
  insert into public.event_stages (event_id, name, description, capacity, color, position, created_at)
  select new.id, s.name, s.description, s.capacity, s.color, s.position, s.created_at
  from public.event_stages s where s.event_id = last;
  insert into public.event_vendors (event_id, name, category, description, stall_number, contact, is_active, is_confirmed, created_at,
    menu_items)
  select new.id, v.name, v.category, v.description, v.stall_number, v.contact, v.is_active, v.is_confirmed, v.created_at, (
    select coalesce(jsonb_agg(dish - 'available' order by place), '[]')
    from jsonb_array_elements(v.menu_items) with ordinality listed (dish, place))
  from public.event_vendors v where v.event_id = last;
  -- Whoever asked for its news, and whom its host means it for, did so for each of its nights.
  insert into public.event_followers (event_id, user_id, notify_lineup, notify_nowplaying, notify_updates, notify_results)
  select new.id, f.user_id, f.notify_lineup, f.notify_nowplaying, f.notify_updates, f.notify_results
  from public.event_followers f where f.event_id = last and not app.is_blocked(f.user_id, new.author_id);
  insert into public.sport_event_followers (event_id, user_id, team_id, notify_goals, notify_results, notify_fixtures)
  select new.id, f.user_id, f.team_id, f.notify_goals, f.notify_results, f.notify_fixtures
  from public.sport_event_followers f where f.event_id = last and not app.is_blocked(f.user_id, new.author_id);
  insert into public.event_traffic_routes (event_id, user_id, route_score, route_reason)
  select new.id, r.user_id, r.route_score, r.route_reason
  from public.event_traffic_routes r where r.event_id = last and app.has_room_for(new, r.user_id);
  return null;
end $$;
create trigger set_up_again after insert on events for each row
when (current_setting('app.night_before', true) <> '') execute function app.set_up_again();

-- They take it back for all of them as well.
create function app.unfollow_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format('delete from public.%I f where f.user_id = $1 and f.event_id in (select n.id from app.nights_of($2) n)', tg_table_name)
  using old.user_id, old.event_id;
  return null;
end $$;
create trigger unfollow_nights after delete on event_followers for each row when (app.is_client()) execute function app.unfollow_nights();
create trigger unfollow_nights after delete on sport_event_followers for each row when (app.is_client())
execute function app.unfollow_nights();

-- A night that was changed alone has its next one posted already: whoever follows it only then hears of that one too.
create function app.follow_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format(
    'insert into public.%1$I select later_one.* from public.events e cross join app.nights_of(e.id) later
     cross join lateral jsonb_populate_record(null::public.%1$I,
       to_jsonb($1) || jsonb_build_object(''id'', gen_random_uuid(), ''event_id'', later.id)) later_one
     where e.id = $2 and app.regular_day(later) > app.regular_day(e)
     on conflict do nothing', tg_table_name)
  using new, new.event_id;
  return null;
end $$;
create trigger follow_next_nights after insert on event_followers for each row when (app.is_client())
execute function app.follow_next_nights();
create trigger follow_next_nights after insert on sport_event_followers for each row when (app.is_client())
execute function app.follow_next_nights();

-- Whoever joins its team then helps there too, unless they have said that they don't come.
create function app.join_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_roles (event_id, user_id, role, granted_by)
  select later.id, new.user_id, new.role, new.granted_by
  from public.events e cross join app.nights_of(e.id) later
  where e.id = new.event_id and app.regular_day(later) > app.regular_day(e) and not exists (
    select from public.event_rsvps a where a.event_id = later.id and a.user_id = new.user_id and a.status not in ('going', 'maybe'))
  on conflict do nothing;
  return null;
end $$;
create trigger join_next_nights after insert on event_roles for each row when (app.is_client())
execute function app.join_next_nights();

-- Whoever is sent away from a night's team, say the day after it, has no part in the nights that were posted with it either.
create function app.leave_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.event_roles r
  where r.user_id = old.user_id and r.role = old.role and r.event_id in (
    select later.id from public.events e cross join app.nights_of(e.id) later
    where e.id = old.event_id and app.regular_day(later) > app.regular_day(e));
  return null;
end $$;
create trigger leave_next_nights after delete on event_roles for each row when (app.is_client())
execute function app.leave_next_nights();

-- After a night that is over. One that can't be posted, say because it is older than a limit, holds up nothing else.
create function app.go_on_after(p_night public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.post_next_night(p_night.id);
  -- Nobody looks again at one whose schedule is used up. A night to come may still move off the last day.
  update public.events e set recurrence_end_date = e.event_date
  where e.id = p_night.id and e.next_event_id is null and public.next_date(e.id) is null;
exception when others then
  raise warning 'the next night of event % could not be posted: %', p_night.id, sqlerrm;
end $$;

-- When a night of a repeating event is over, the next one is posted. What is called off does not go on, and what belongs to
-- somebody who leaves waits until they come back.
create function app.post_next_nights() returns void
language plpgsql security definer set search_path = '' as $$
declare
  past public.events;
  began constant timestamptz := clock_timestamp();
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
    -- Most nights end at four, and thousands may hear of each: guests who rate one that is locked here wait for all of them. The
    -- others follow with the next run.
    exit when clock_timestamp() > began + interval '2 seconds';
  end loop;
end $$;

-- This date is about to be changed or called off by its author, and the others take place as they were.
create function app.go_on_without(p_event_id uuid, p_moved_to date default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.events e set regular_day = app.regular_day(e)
  where e.id = p_event_id and e.author_id = auth.uid() and e.is_recurring and e.status = 'published' and e.deleted_at is null;
  if found then
    perform app.post_next_night(p_event_id, p_moved_to);
  end if;
end $$;

-- This night has another day now, which no other has. It stands for the one it had, unless the schedule counts from it and moves
-- along: else the party that was on Thursday would be announced for Saturday again.
create function app.settle_moved(p_event_id uuid, p_moved_from date) returns void
language plpgsql security definer set search_path = '' as $$
declare
  night public.events;
begin
  update public.events e set regular_day = coalesce(e.regular_day, case when e.next_event_id is not null or e.first_date is not null
    or e.recurrence_type = 'custom' or e.recurrence_days <> '{}' then p_moved_from end)
  where e.id = p_event_id and e.author_id = auth.uid() and e.is_recurring
  returning * into night;
  if exists (select from app.nights_of(night.id) n
    where n.id <> night.id and n.event_date = night.event_date and n.status = 'published' and n.deleted_at is null) then
    raise exception 'invalid input: this event has another date on that day' using errcode = '22023';
  elsif night.status = 'published' and night.regular_day is not null then
    perform app.post_next_night(night.id);
  end if;
end $$;
revoke execute on function app.nights_of, app.end_event, app.settle_moved, app.next_night, app.post_next_night, app.set_up_again, app.unfollow_nights, app.follow_next_nights, app.join_next_nights, app.leave_next_nights, app.go_on_after, app.post_next_nights,
  app.go_on_without from public;
grant execute on function app.go_on_without, app.settle_moved to authenticated;
