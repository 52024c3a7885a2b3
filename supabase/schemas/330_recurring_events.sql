-- Events that repeat: each night is an event of its own, and the next one is posted when a night is over.
set search_path = public, extensions;

-- Triggers

-- Copies team, stages and stalls to the next night, with the full menu again. Performers and speakers aren't copied. The rows don't count
-- towards the host's hourly limit (app.limit_rows), or cancelling eight classes at once would fail.
create function app.copy_setup_to_next_night() returns trigger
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
    select coalesce(jsonb_agg(dish - 'available' order by index), '[]')
    from jsonb_array_elements(v.menu_items) with ordinality listed (dish, index))
  from public.event_vendors v where v.event_id = last;
  -- Followers and invited audiences apply to all nights.
  insert into public.event_followers (event_id, user_id, notify_lineup, notify_nowplaying, notify_updates, notify_results)
  select new.id, f.user_id, f.notify_lineup, f.notify_nowplaying, f.notify_updates, f.notify_results
  from public.event_followers f where f.event_id = last and not app.is_blocked(f.user_id, new.author_id);
  insert into public.sport_event_followers (event_id, user_id, team_id, notify_goals, notify_results, notify_fixtures)
  select new.id, f.user_id, f.team_id, f.notify_goals, f.notify_results, f.notify_fixtures
  from public.sport_event_followers f where f.event_id = last and not app.is_blocked(f.user_id, new.author_id);
  insert into public.event_traffic_routes (event_id, user_id, route_score, route_reason)
  select new.id, r.user_id, r.route_score, r.route_reason
  from public.event_traffic_routes r where r.event_id = last and app.has_recommendation_quota(new, r.user_id);
  return null;
end $$;

-- Unfollows all other nights when a user unfollows one.
create function app.unfollow_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format('delete from public.%I f where f.user_id = $1 and f.event_id in (select n.id from app.nights_of($2) n)', tg_table_name)
  using old.user_id, old.event_id;
  return null;
end $$;

-- Follows the later nights that are posted already when a user follows one.
create function app.follow_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format(
    'insert into public.%1$I select later_one.* from public.events e cross join app.nights_of(e.id) later
     cross join lateral jsonb_populate_record(null::public.%1$I,
       to_jsonb($1) || jsonb_build_object(''id'', gen_random_uuid(), ''event_id'', later.id)) later_one
     where e.id = $2 and app.scheduled_day(later) > app.scheduled_day(e)
     on conflict do nothing', tg_table_name)
  using new, new.event_id;
  return null;
end $$;

-- Adds new team members to the later nights that are posted already, unless they declined those.
create function app.join_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_roles (event_id, user_id, role, granted_by)
  select later.id, new.user_id, new.role, new.granted_by
  from public.events e cross join app.nights_of(e.id) later
  where e.id = new.event_id and app.scheduled_day(later) > app.scheduled_day(e) and not exists (
    select from public.event_rsvps a where a.event_id = later.id and a.user_id = new.user_id and a.status not in ('going', 'maybe'))
  on conflict do nothing;
  return null;
end $$;

-- Removes former team members from the later nights that are posted already.
create function app.leave_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.event_roles r
  where r.user_id = old.user_id and r.role = old.role and r.event_id in (
    select later.id from public.events e cross join app.nights_of(e.id) later
    where e.id = old.event_id and app.scheduled_day(later) > app.scheduled_day(e));
  return null;
end $$;

-- Functions

-- Returns all dates of a repeating event, from any of them.
create function app.nights_of(p_event_id uuid) returns setof public.events
language sql stable set search_path = '' as $$
  with recursive nights (id, next) as (
    select e.id, e.next_event_id from public.events e where e.id = p_event_id
    union
    select e.id, e.next_event_id from nights n join public.events e on e.id = n.next or e.next_event_id = n.id)
  select e.* from nights n join public.events e on e.id = n.id
$$;

-- Returns the next date that takes place, so that an old link to a weekly party works; null if there is none.
create function next_date(p_event_id uuid) returns uuid
language sql stable security definer set search_path = '' as $$
  select n.id from public.events e cross join app.nights_of(e.id) n
  where e.id = p_event_id and n.id <> e.id and n.status = 'published' and n.deleted_at is null and not n.auto_hidden
    and app.event_end(n) > now()
  order by n.event_date < e.event_date, n.event_date
  limit 1
$$;

-- Cancels or deletes an event and, if requested, its coming dates in one transaction, so that guests aren't sent from one cancelled night
-- to the next. Returns whether the event belongs to the host.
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
    -- The last night may be over, with the next one about to be posted.
    update public.events e set recurrence_end_date = least(e.event_date, app.today() - 1)
    where e.id in (select n.id from app.nights_of(p_event_id) n where n.is_recurring and n.next_event_id is null);
  end if;
  -- Past nights aren't cancelled with the coming ones.
  if p_only_this_date or p_status = 'deleted' or not exists (select from app.nights_of(p_event_id) n where n.id <> p_event_id) then
    ending := ending || p_event_id;
  end if;
  update public.events e set status = p_status, updated_at = now() where e.id = any (ending);
  -- Link the previous night to the next one that takes place.
  update public.events e set next_event_id = ended.next_event_id from public.events ended
  where p_only_this_date and ended.id = p_event_id and ended.next_event_id is not null and e.next_event_id = ended.id;
  return true;
end $$;

-- Returns the scheduled day that a night stands for, even if it was moved.
create function app.scheduled_day(p_night public.events) returns date
language sql immutable
return coalesce(p_night.regular_day, p_night.event_date);

-- Returns the first scheduled day after a given one; null if the schedule has ended. Counted from the first night, so that a party on the
-- 31st returns to it after February.
create function app.next_night_date(p_event public.events, p_after date) returns date
language plpgsql stable set search_path = '' as $$
declare
  first date := coalesce(p_event.first_date, app.scheduled_day(p_event));
  every integer := greatest(1, coalesce(p_event.recurrence_interval, 1));
  weekdays integer[] := coalesce(nullif(p_event.recurrence_days, '{}'), array[extract(dow from first)::integer]);
  week date := first - extract(dow from first)::integer; -- the Sunday of that week
  months integer := case p_event.recurrence_type when 'annually' then 12 else every end;
  next date;
begin
  case p_event.recurrence_type
  when 'custom' then
    -- Search existing days: '2027-02-30' can't be cast to a date.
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

-- Posts the next night of a repeating event, on the first coming day of the schedule that no other night stands for or was moved to,
-- including cancelled ones. It gets the same team and no RSVPs.
create function app.post_next_night(p_event_id uuid, p_moved_to date default null) returns void
language plpgsql security definer set search_path = '' as $$
declare
  nights public.events[];
  last public.events;
  next public.events;
  before uuid;
  day date;
begin
  -- Lock the event: the job may be posting its next night at the same time, and arriving guests lock its key.
  perform from public.events e
  where e.id in (select n.id from app.nights_of(p_event_id) n) and e.next_event_id is null and app.event_end(e) < now()
  for no key update;
  nights := array(select n from app.nights_of(p_event_id) n order by app.scheduled_day(n) nulls first);
  last := nights[cardinality(nights)];
  next := last;
  -- Tonight's event is posted even while last night's is still running, and doesn't replace one that moves to another day today.
  day := greatest(app.scheduled_day(nights[1]), app.today() - (last.event_date < app.today())::integer);
  loop
    day := app.next_night_date(last, day);
    next.event_date := day;
    next.end_date := day + (last.end_date - last.event_date);
    exit when day is null or app.event_end(next) > now() and not exists (
      select from unnest(nights) n
      cross join lateral (select coalesce(case n.id when p_event_id then p_moved_to end, n.event_date)) actual (day)
      where next.event_date in (app.scheduled_day(n), actual.day) or n.status = 'published' and actual.day <> app.scheduled_day(n)
        and abs(actual.day - next.event_date) <= next.end_date - next.event_date);
  end loop;
  -- The next night is posted after the last one is over, cancelled or changed by itself. After a moderator's deletion there is none.
  if day is null or last.regular_day is null
    and (last.deleted_at is not null or day > app.scheduled_day(last) and last.id <> p_event_id) then
    return;
  end if;
  select n.id, n.next_event_id into before, next.next_event_id from unnest(nights) n
  where app.scheduled_day(n) < day order by app.scheduled_day(n) desc limit 1;
  next := jsonb_populate_record(next, jsonb_build_object(
    'id', gen_random_uuid(), 'status', 'published', 'deleted_at', null, 'next_occurrence', day,
    'first_date', coalesce(last.first_date, app.scheduled_day(last)), 'regular_day', null,
    'secret_act', (select s.secret_act from app.event_secrets s where s.event_id = last.id),
    'contact_phone', coalesce(last.contact_phone, (select c.contact_phone from app.past_event_contacts c where c.event_id = last.id)),
    'contact_email', coalesce(last.contact_email, (select c.contact_email from app.past_event_contacts c where c.event_id = last.id)),
    'rsvp_tiers', (
      select jsonb_agg(t order by index) from jsonb_array_elements(
        case jsonb_typeof(last.rsvp_tiers) when 'array' then last.rsvp_tiers end) with ordinality listed (t, index)
      where t ->> 'sold_out' is distinct from 'true'),
    'vibe_count', 0, 'going', 0, 'rsvp_count', 0, 'reaction_count', 0, 'reactions_summary', null, 'echo_count', 0,
    'here_count', 0, 'touchdown_count', 0, 'is_sold_out', false, 'host_integrity', null, 'match_card', null,
    'created_at', now(), 'updated_at', now()));
  perform set_config('app.night_before', last.id::text, true);
  insert into public.events select next.*;
  perform set_config('app.night_before', '', true);
  update public.events e set next_event_id = next.id where e.id = before;
end $$;

-- Posts the night after one that is over. Errors, for example because the event exceeds a new limit, are ignored, so that other events
-- continue.
create function app.post_night_after(p_night public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.post_next_night(p_night.id);
  -- The schedule has ended: store that, so that it isn't checked again. A coming night may still move past the last day.
  update public.events e set recurrence_end_date = e.event_date
  where e.id = p_night.id and e.next_event_id is null and public.next_date(e.id) is null;
exception when others then
  raise warning 'the next night of event % could not be posted: %', p_night.id, sqlerrm;
end $$;

-- Posts the next night of each event that is over. Runs regularly. Cancelled events end, and those of deleted accounts wait until the owner
-- returns.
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
    perform app.post_night_after(past);
    -- Most nights end at 4:00 and may have thousands of followers. Stop after two seconds, because guests who rate these events wait for
    -- the locks; the next run continues.
    exit when clock_timestamp() > began + interval '2 seconds';
  end loop;
end $$;

-- Separates a date that its author changes or cancels alone, so that the other dates continue unchanged.
create function app.detach_night(p_event_id uuid, p_moved_to date default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.events e set regular_day = app.scheduled_day(e)
  where e.id = p_event_id and e.author_id = auth.uid() and e.is_recurring and e.status = 'published' and e.deleted_at is null;
  if found then
    perform app.post_next_night(p_event_id, p_moved_to);
  end if;
end $$;

-- Keeps a moved night assigned to its old day, unless the schedule counts from it: otherwise the same party would be announced twice.
create function app.sync_moved_night(p_event_id uuid, p_moved_from date) returns void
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

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function next_date from public, anon, authenticated;
grant execute on function next_date to anon, authenticated, service_role;
grant execute on function app.detach_night, app.sync_moved_night to authenticated;
