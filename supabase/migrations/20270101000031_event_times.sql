-- When an event begins and ends, who is old enough for it, and the triggers that its tables share.
set search_path = public, extensions;

-- Event dates and times are local texts of the one country the app serves.
create function app.local_time(p_at timestamptz default now()) returns timestamp
language sql stable
return p_at at time zone 'Africa/Johannesburg';

create function app.today() returns date
language sql stable
return app.local_time()::date;

-- Nights belong to the day on which they began: whoever asks about days that people spent, means this one.
create function app.night(p_at timestamptz default now()) returns date
language sql stable
return (app.local_time(p_at) - interval '5 hours')::date;

-- 'HH:MM' as a time; null for anything else.
create function app.clock(p_text text) returns time
language sql immutable
return case when p_text ~ '^([01]?[0-9]|2[0-3]):[0-5][0-9]' then substring(p_text, '^[0-9]+:[0-9]{2}')::time end;

create function app.event_start(p_event events) returns timestamptz
language sql stable
return (p_event.event_date + coalesce(app.clock(p_event.event_time), '20:00')) at time zone 'Africa/Johannesburg';

-- Until when people answer, arrive and are let in: the phones' `eventEnd`. Who names no end from 18:00 on dances until four;
-- earlier in the day it may last until midnight. An end that is not after the start lies on the next day. Each night of a
-- repeating event is an event of its own.
create function app.event_end(p_event events) returns timestamptz
language plpgsql stable set search_path = '' as $$
declare
  last_day date := greatest(p_event.end_date, p_event.event_date);
  starts_at time := coalesce(app.clock(p_event.event_time), '20:00');
  ends_at time := app.clock(p_event.end_time);
  local_end timestamp := coalesce(last_day + ends_at,
    last_day + case when starts_at >= '18:00' then interval '28 hours' else interval '24 hours' end);
begin
  if last_day = p_event.event_date and ends_at <= starts_at then
    local_end := local_end + interval '1 day';
  end if;
  return local_end at time zone 'Africa/Johannesburg';
end $$;

-- The day of its last minute.
create function app.last_day(p_event events) returns date
language sql stable
return app.local_time(app.event_end(p_event) - interval '1 minute')::date;

-- On the day itself, and before midnight already where it begins soon after.
create function app.door_opens(p_event events) returns timestamptz
language sql stable
return least(p_event.event_date::timestamp at time zone 'Africa/Johannesburg', app.event_start(p_event) - interval '2 hours');

-- A festival's guests arrive on each of its days, and anew at a night that was put off: whoever came before this moment isn't in yet.
-- What is over within 18 hours, or within a day by noon, is one night, whichever dates it has: else a copied ticket would open the door
-- again at five. An opening on Friday evening and the Saturday after it are two days. No new day begins in the morning on which the
-- last one ends.
create function app.day_began(p_event events, p_now timestamptz default now()) returns timestamptz
language plpgsql stable set search_path = '' as $$
declare
  day constant date := least(app.night(p_now), case
    when p_event.end_date > p_event.event_date and app.event_end(p_event) > least(app.event_start(p_event) + interval '1 day', greatest(
      app.event_start(p_event) + interval '18 hours', (p_event.event_date + interval '36 hours') at time zone 'Africa/Johannesburg'))
    then p_event.end_date - coalesce(app.clock(p_event.end_time) <= '06:00', false)::integer else p_event.event_date end);
begin
  return case
    when app.event_end(p_event) < p_now - interval '6 hours' then '-infinity' -- its door is closed, and all days count
    when day = p_event.event_date then app.door_opens(p_event)
    else (day + interval '5 hours') at time zone 'Africa/Johannesburg' end;
end $$;

create function app.was_earlier_day(p_event_id uuid, p_then timestamptz, p_now timestamptz default now()) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_then < app.day_began(e, p_now) from public.events e where e.id = p_event_id
$$;

-- The age that the organiser asks for, or that the text is rated. A rating of 13 is open to everybody; 0 = so is the event.
create function app.asked_age(p_event events) returns integer
language sql immutable
return coalesce(greatest(p_event.age_restriction, nullif(greatest(p_event.min_age, 13), 13), 0), 0);

-- Why somebody is too young for an event; null = they aren't. They themselves need a birthday for that, while the door, who
-- sees them, lets in whoever gave none and is told of them, not spoken to as them.
create function app.age_refusal(p_event events, p_guest uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  asked integer := app.asked_age(p_event);
  born date;
  once date; -- the latest birthday of the last 30 days
begin
  if asked = 0 then
    return null;
  end if;
  select p.birth_date, greatest(p.birth_date, (
    select max(f.birth_date) from app.former_birthdays f
    where f.user_id = p.id and f.changed_at > now() - interval '30 days'))
  into born, once from public.profiles p where p.id = p_guest;
  return case
    when born is null and p_guest = auth.uid() then format('this Yolv is %s+. Add your birthday on your profile first', asked)
    when app.years(born, null, null) < asked and p_guest <> auth.uid() then
      format('this Yolv is %s+, and by their profile this guest is younger', asked)
    when app.years(born, null, null) < asked then
      format('this Yolv is %s+. Add your birthday on your profile if this is a mistake', asked)
    when app.years(once, null, null) < asked then format('this Yolv is %s+, and a changed birthday counts after 30 days', asked)
  end;
end $$;

-- Complaints hold an event back until a moderator has looked, and may be wrong: its team goes on working there, and whoever is going
-- keeps their place. What a moderator removed, or left behind with its host, is gone for all.
create function app.is_held_back(p_event events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.auto_hidden and p_event.deleted_at is null
    and not exists (select from app.removed_people r where r.user_id = p_event.author_id);
end $$;

-- Whether somebody can answer, touch down or hold a ticket there: the event stands, and they are old enough.
create function app.require_standing(p_event_id uuid, p_guest uuid, p_at timestamptz default now()) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  event public.events;
  too_young text;
begin
  select * into event from public.events e where e.id = p_event_id;
  too_young := app.age_refusal(event, p_guest);
  if event.id is null or event.deleted_at is not null
    or event.auto_hidden and not (app.is_held_back(event) and app.is_going(event.id, p_guest)) then
    raise exception 'permission denied: this event is no longer here' using errcode = '42501';
  elsif event.status = 'cancelled' then
    raise exception 'permission denied: this event was cancelled' using errcode = '42501';
  elsif app.event_end(event) < p_at then
    raise exception 'permission denied: this event is over' using errcode = '42501';
  elsif too_young is not null then
    raise exception 'permission denied: %', too_young using errcode = '42501';
  end if;
end $$;

-- People are let in, and their tickets told, until six hours after the end: a night that goes well is longer than was said.
create function app.require_door(p_event_id uuid, p_guest uuid) returns void
language sql stable security definer set search_path = '' as $$
  select app.require_standing(p_event_id, p_guest, now() - interval '6 hours')
$$;

-- Refuses users below the event's minimum age. The host and the team are exempt.
create function app.require_age(p_event public.events, p_person uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  too_young text;
begin
  if app.asked_age(p_event) > 0 and not app.holds_event_role(p_event.id, array['co_host', 'moderator', 'scanner', 'vip_manager']) then
    too_young := app.age_refusal(p_event, p_person);
    if too_young is not null then
      raise exception 'permission denied: %', too_young using errcode = '42501';
    end if;
  end if;
end $$;

-- Arguments: the user's column or 'caller', then the path to the event, as in app.refuse_across_block.
create function app.refuse_too_young() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_age(e, case tg_argv[0] when 'caller' then auth.uid() else (to_jsonb(new) ->> tg_argv[0])::uuid end)
  from public.events e where e.id = app.end_of_way(to_jsonb(new), tg_argv[1:]);
  return new;
end $$;

-- Words about an event go on when it is over, and end when it is called off. Arguments lead to the event, as in
-- app.refuse_across_block; without any it stands in the row.
create function app.refuse_called_off() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  place uuid := app.end_of_way(to_jsonb(new), case tg_nargs when 0 then '{event_id}' else tg_argv[0:] end);
begin
  if exists (select from public.events e where e.id = place and (e.status <> 'published' or e.deleted_at is not null)) then
    raise exception 'permission denied: this event was called off' using errcode = '42501';
  end if;
  return new;
end $$;

-- Nobody leads a list of followers for good with a date of their own.
create trigger a_dated before insert on follows for each row when (app.is_client()) execute function app.keep_stored('{}');

-- Keeps a counter (arguments: its table, its column, the column that points there) by difference.
-- A parent that was deleted with its rows is not found, and nothing happens.
create function app.count_row() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format('update public.%I set %2$I = %2$I + $1 where id = $2', tg_argv[0], tg_argv[1])
  using case when tg_op = 'INSERT' then 1 else -1 end,
    (to_jsonb(case when tg_op = 'INSERT' then new else old end) ->> tg_argv[2])::uuid;
  return null;
end $$;

-- For tables of rows at an event: its open pages hear of each change. The argument names the kind of news.
create function app.tell_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    perform app.note_news('event:' || old.event_id, tg_argv[0], old.id);
  else
    perform app.note_news('event:' || new.event_id, tg_argv[0], new.id);
  end if;
  return null;
end $$;
