-- Rules for event values, start and end by South African time, and the minimum age.
set search_path = public, extensions;

-- Triggers

-- Refuses new events that are over already, and those that last more than a year: advertisements would otherwise lead the lists every day.
create function app.refuse_implausible_dates() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.end_date > new.event_date + interval '1 year' then
    raise exception 'invalid input: an event lasts a year at most' using errcode = '22023';
  elsif tg_op = 'INSERT' and greatest(new.event_date, new.end_date) < app.today() and app.event_end(new) < now()
    and not exists (select from public.events e where e.id = new.id) then
    raise exception 'invalid input: that day is over already' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t80_check_dates before insert or update of event_date, end_date on events
for each row when (app.is_client()) execute function app.refuse_implausible_dates();

-- Refuses impossible values. An end time before the start is on the next day, but an end date can't be before the start date.
create function app.refuse_implausible_values() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.title := app.clean_name(new.title);
  new.venue_name := app.clean_name(new.venue_name);
  if new.title !~ '[0-9A-Za-z\u00C0-\u1FFF\u2C00-\u2DFF\u3040-\uD7FF\uF900-\uFDFF\uFE70-\uFEFC\uFF10-\uFFDC]' then
    raise exception 'invalid input: a title needs a letter or a digit' using errcode = '22023';
  elsif num_nulls(app.parse_time(new.event_time), app.parse_time(new.end_time)) > num_nulls(new.event_time, new.end_time) then
    raise exception 'invalid input: there is no such time' using errcode = '22023';
  elsif new.end_date < new.event_date then
    raise exception 'invalid input: an event ends after it begins' using errcode = '22023';
  elsif least(new.capacity, new.max_attendees, new.price_min, new.price_max) < 0
    or new.rsvp_tiers @? '$[*] ? (@.price < 0 || @.capacity < 0)' then
    raise exception 'invalid input: places and prices begin at 0' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t80_check_values before insert or update of
  title, venue_name, event_date, event_time, end_date, end_time, capacity, max_attendees, price_min, price_max, rsvp_tiers on events
for each row execute function app.refuse_implausible_values();

-- Functions

create function app.event_start(p_event events) returns timestamptz
language sql stable
return (p_event.event_date + coalesce(app.parse_time(p_event.event_time), '20:00')) at time zone 'Africa/Johannesburg';

-- Returns when an event ends, as the app's `eventEnd` does. Each date of a repeating event is an event of its own.
-- - Without an end time it ends at 4:00 if it starts from 18:00 on, else at midnight.
-- - An end before the start is on the next day.
create function app.event_end(p_event events) returns timestamptz
language plpgsql stable set search_path = '' as $$
declare
  last_day date := greatest(p_event.end_date, p_event.event_date);
  starts_at time := coalesce(app.parse_time(p_event.event_time), '20:00');
  ends_at time := app.parse_time(p_event.end_time);
  local_end timestamp := coalesce(last_day + ends_at,
    last_day + case when starts_at >= '18:00' then interval '28 hours' else interval '24 hours' end);
begin
  if last_day = p_event.event_date and ends_at <= starts_at then
    local_end := local_end + interval '1 day';
  end if;
  return local_end at time zone 'Africa/Johannesburg';
end $$;

-- Returns the day of an event's last minute.
create function app.last_event_day(p_event events) returns date
language sql stable
return app.local_time(app.event_end(p_event) - interval '1 minute')::date;

-- Returns since when guests are admitted: from midnight of the day, or two hours before a start soon after midnight.
create function app.door_opening_time(p_event events) returns timestamptz
language sql stable
return least(p_event.event_date::timestamp at time zone 'Africa/Johannesburg', app.event_start(p_event) - interval '2 hours');

-- Returns since when check-ins count as today's.
-- - Each day of a festival starts a new count, and so does a postponed event.
-- - An event of up to 18 hours, or that ends by noon of the next day, is a single night whatever its dates: otherwise a copied ticket would
--   work again at 5:00.
-- - The morning on which an event ends doesn't start a new day.
create function app.checkin_day_start(p_event events, p_now timestamptz default now()) returns timestamptz
language plpgsql stable set search_path = '' as $$
declare
  day constant date := least(app.night_date(p_now), case
    when p_event.end_date > p_event.event_date and app.event_end(p_event) > least(app.event_start(p_event) + interval '1 day', greatest(
      app.event_start(p_event) + interval '18 hours', (p_event.event_date + interval '36 hours') at time zone 'Africa/Johannesburg'))
    then p_event.end_date - coalesce(app.parse_time(p_event.end_time) <= '06:00', false)::integer else p_event.event_date end);
begin
  return case
    when app.event_end(p_event) < p_now - interval '6 hours' then '-infinity' -- the event is over, so all days count
    when day = p_event.event_date then app.door_opening_time(p_event)
    else (day + interval '5 hours') at time zone 'Africa/Johannesburg' end;
end $$;

create function app.was_earlier_event_day(p_event_id uuid, p_earlier timestamptz, p_now timestamptz default now()) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_earlier < app.checkin_day_start(e, p_now) from public.events e where e.id = p_event_id
$$;

-- Returns the minimum age: the host's limit or the text's rating. A rating of 13 is open to all; 0 means no limit.
create function app.event_min_age(p_event events) returns integer
language sql immutable
return coalesce(greatest(p_event.age_restriction, nullif(greatest(p_event.min_age, 13), 13), 0), 0);

-- Returns why a user is too young for an event, or null. Users without a birthday are refused too, except at the door, where staff can see
-- them. The text addresses the staff then.
create function app.age_refusal(p_event events, p_guest uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  min_age integer := app.event_min_age(p_event);
  born date;
  once date; -- the latest birthday of the last 30 days
begin
  if min_age = 0 then
    return null;
  end if;
  select p.birth_date, greatest(p.birth_date, (
    select max(f.birth_date) from app.former_birthdays f
    where f.user_id = p.id and f.changed_at > now() - interval '30 days'))
  into born, once from public.profiles p where p.id = p_guest;
  return case
    when born is null and p_guest = auth.uid() then format('this Yolv is %s+. Add your birthday on your profile first', min_age)
    when app.calculate_age(born, null, null) < min_age and p_guest <> auth.uid() then
      format('this Yolv is %s+, and by their profile this guest is younger', min_age)
    when app.calculate_age(born, null, null) < min_age then
      format('this Yolv is %s+. Add your birthday on your profile if this is a mistake', min_age)
    when app.calculate_age(once, null, null) < min_age then format('this Yolv is %s+, and a changed birthday counts after 30 days', min_age)
  end;
end $$;

-- Refuses RSVPs, Touch Downs and tickets if the event isn't available to the user or they are too young.
create function app.require_available_event(p_event_id uuid, p_guest uuid, p_at timestamptz default now()) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  event public.events;
  too_young text;
begin
  select * into event from public.events e where e.id = p_event_id;
  too_young := app.age_refusal(event, p_guest);
  if event.id is null or event.deleted_at is not null
    or event.auto_hidden and not (app.is_suspended(event) and app.is_going(event.id, p_guest)) then
    raise exception 'permission denied: this event is no longer here' using errcode = '42501';
  elsif event.status = 'cancelled' then
    raise exception 'permission denied: this event was cancelled' using errcode = '42501';
  elsif app.event_end(event) < p_at then
    raise exception 'permission denied: this event is over' using errcode = '42501';
  elsif too_young is not null then
    raise exception 'permission denied: %', too_young using errcode = '42501';
  end if;
end $$;

-- Refuses check-ins and tickets from six hours after the end, not from the end, because good nights run late.
create function app.require_open_door(p_event_id uuid, p_guest uuid) returns void
language sql stable security definer set search_path = '' as $$
  select app.require_available_event(p_event_id, p_guest, now() - interval '6 hours')
$$;

-- Refuses users below the event's minimum age. The host and the team are exempt.
create function app.require_event_min_age(p_event public.events, p_person uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  too_young text;
begin
  if app.event_min_age(p_event) > 0 and not app.has_event_role(p_event.id, array['co_host', 'moderator', 'scanner', 'vip_manager']) then
    too_young := app.age_refusal(p_event, p_person);
    if too_young is not null then
      raise exception 'permission denied: %', too_young using errcode = '42501';
    end if;
  end if;
end $$;

-- Notifies the guests of a cancelled or deleted event, unless it is over. If that fails, the cancellation still stands.
create function app.notify_of_cancellation(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if app.event_end(old) > now() is not false then
    if new is null then
      perform app.notify_now('event_cancelled', old.id);
    else
      perform app.notify_guests('event_cancelled', new);
    end if;
  end if;
exception when others then
  raise warning 'guests of event % could not be notified: %', old.id, sqlerrm;
  perform set_config('app.notification_failed_event', old.id::text, true);
end $$;

-- Returns whether an event was on at a time, from its first day until its end. For drivers it begins 9 hours earlier and ends a day later,
-- because riders rely on them before and after.
create function app.was_event_on(p_event_id uuid, p_at timestamptz, p_is_driver boolean) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.id = p_event_id
      and (app.local_time(app.event_start(e) - case when p_is_driver then interval '9 hours' else '0' end)::date <= app.local_time(p_at)::date)
        is not false
      and (app.event_end(e) > p_at - case when p_is_driver then interval '1 day' else '0' end) is not false);
end $$;

-- Refuses a newcomer's post if newcomers wrote too much within an hour; else returns whether it is listed last until an older member likes
-- it.
-- - At an event the limit is 100 chat messages, 5 polls or lifts, or 20 other posts, outside events 30 posts; each post by others adds one.
-- - One newcomer can use half of it at most, or a single one could silence all others.
create function app.check_newcomer_post(p_event public.events, p_kind text, p_id uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  max_posts constant integer := case when p_event.id is null then 30 when p_kind = 'line' then 100 when p_kind in ('poll', 'lift') then 5
    else 20 end;
  by_newcomers integer;
  by_others integer;
begin
  if p_kind = 'song' or not app.is_newcomer(auth.uid()) then
    return false;
  elsif not app.is_stranger_to_event(auth.uid(), p_event) then
    -- No limit at their own events and where the host welcomes them. The post is still listed last, because lists of the whole city show it
    -- too; they don't show requests.
    return p_kind <> 'request' and (p_event.by_newcomer or p_event.welcomes_newcomers and not app.is_known_to_event(auth.uid(), p_event));
  end if;
  -- Locks, so that posts sent at the same time are counted.
  perform pg_advisory_xact_lock(hashtextextended(concat('newcomers ', p_kind, p_event.id), 0));
  select coalesce(greatest(sum(least(author_posts.fresh, (author_posts.others + max_posts + 1) / 2)),
    max(author_posts.fresh) filter (where author_posts.id = auth.uid())), 0),
    coalesce(max(author_posts.others), 0)
  into by_newcomers, by_others
  from (
    select p.id, count(*) filter (where is_new) as fresh, (sum(count(*) filter (where not is_new)) over ())::integer as others
    from app.event_posts w join public.profiles p on p.id = w.author_id
    -- Checked-in guests don't count as new: at a first party nearly all guests are.
    left join public.event_checkins c on c.event_id = w.event_id and c.user_id = p.id
    cross join lateral (select p.created_at > app.newcomers_since() and c.id is null as is_new) writer
    where w.kind = p_kind and w.created_at > now() - interval '1 hour' and w.id <> p_id
      and (w.event_id = p_event.id or p_event.id is null and w.event_id is null)
    group by p.id) author_posts;
  if by_newcomers >= by_others + max_posts then
    raise exception 'permission denied: too many new members are posting right now, try again later' using errcode = '42501';
  end if;
  return true;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function
  app.event_start, app.event_end, app.last_event_day, app.door_opening_time, app.checkin_day_start, app.was_earlier_event_day
to anon, authenticated;
