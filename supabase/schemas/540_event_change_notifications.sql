-- Notifications to guests when an event's date, place or price changes. Earlier ones that are no longer true are deleted or corrected.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Recent changes of an event, for the text to its guests.
create table app.event_changes (
  event_id uuid primary key references events on delete cascade,
  changes text[] not null, -- date, time, end, place, price, age limit
  since timestamptz not null default now(),
  moved_at timestamptz, -- the last change of date, time, end or place: guests with a later RSVP know it
  known_day date -- the day by which guests distinguish several nights or stops
);

-- Functions

-- Returns who performs, plays, judges or works at an event, and drivers and riders, who need no RSVP.
-- - Only users who know the host: tagging a stranger must not notify them. Claiming the card that tagged a user counts as agreement.
-- - Young performers are included even if the tag doesn't show whose card it is (app.visible_claimer).
create function app.event_contributor_ids(p_event events) returns setof uuid
language sql stable security definer set search_path = '' as $$
  with team as ( -- not those who declined this night
    select r.user_id from public.event_roles r
    where r.event_id = p_event.id and not exists (
      select from public.event_rsvps a where a.event_id = r.event_id and a.user_id = r.user_id and a.status not in ('going', 'maybe')))
  select contributor.user_id
  from (
    select coalesce(g.user_id, p.user_id) as user_id
    from public.event_guests g left join public.players p on p.id = g.player_id where g.event_id = p_event.id
    union
    select t.user_id from team t) contributor
  where contributor.user_id <> p_event.author_id and app.has_prior_contact(contributor.user_id, p_event.author_id)
    and not app.is_blocked(contributor.user_id, p_event.author_id)
  union
  -- Includes team members who are going to any night of a weekly party.
  select t.user_id from team t join app.nights_of(p_event.id) night on app.is_going(night.id, t.user_id)
  where not app.is_blocked(t.user_id, p_event.author_id)
  union
  select p.user_id from public.event_guests g
  join public.players p on p.id = g.player_id and p.created_by = g.added_by
  where g.event_id = p_event.id and p.user_id not in (p_event.author_id, g.added_by)
    and not app.is_blocked(p.user_id, p_event.author_id)
  union
  select c.driver_id from public.event_carpools c where c.event_id = p_event.id and c.driver_id <> p_event.author_id
  union
  select r.rider_id from public.event_carpool_requests r
  where r.event_id = p_event.id and r.status <> 'declined' and r.rider_id <> p_event.author_id
$$;

-- Returns users who follow an event's updates or a sport event's fixtures.
create function app.event_subscriber_ids(p_event events) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select f.user_id from public.event_followers f
  where f.event_id = p_event.id and f.notify_updates and f.user_id <> p_event.author_id
  union
  select f.user_id from public.sport_event_followers f
  where f.event_id = p_event.id and f.notify_fixtures and f.user_id <> p_event.author_id
$$;

-- Returns users who were notified that another night is cancelled and this one is next.
create function app.notified_of_next_night_ids(p_event_id uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select n.recipient_id from public.notifications n
  where n.event_id in (select e.id from app.nights_of(p_event_id) e where e.status <> 'published') and n.type = 'event_cancelled'
    and n.data ->> 'next_event_id' = p_event_id::text
$$;

-- Returns the title that guests know: a suspended event's host may have changed it.
create function app.title_known_to_guests(p_night events) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce((select h.words ->> 'title' from app.suspended_event_snapshots h where h.event_id = p_night.id), p_night.title)
$$;

-- Adds the day to the title if there are several nights or stops, because a guest may be preparing for an earlier one.
create function app.title_with_day(p_night events) returns text
language sql stable
return left(p_night.title, 80) || case when (p_night.is_recurring or p_night.series_id is not null) and p_night.event_date > app.today()
  then to_char(p_night.event_date, '" ("Dy, FMDD Mon")"') else '' end;

-- Returns the text of a cancellation, with the next night, or the stop of a tour. For a suspended event only the day: its host may have
-- written payment details into the city.
create function app.cancellation_text(p_night events, p_next uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case
    when next.event_date is null then format('"%s"%s has been %s.', app.title_known_to_guests(p_night),
      case when p_night.series_id is not null then to_char(p_night.event_date, '", on "Dy, FMDD Mon')
        || coalesce(' in ' || case when not p_night.auto_hidden then nullif(btrim(p_night.city), '') end, '') || ',' end,
      case when exists (select from public.event_removals r where r.event_id = p_night.id and r.by_moderators)
        then 'removed by our moderators' else 'cancelled by the organizer' end)
    else format('"%s" is off%s. Next: %s.', app.title_known_to_guests(p_night), coalesce(to_char(p_night.event_date, '" on "Dy, FMDD Mon'), ''),
      to_char(next.event_date, case when next.event_date > p_night.event_date + 300 then 'Dy, FMDD Mon YYYY' else 'Dy, FMDD Mon' end))
    end
  from (values (p_next)) after (id) left join public.events next on next.id = after.id
$$;

create function app.reinstatement_text(p_night events) returns text
language sql stable
return format('"%s" takes place after all%s.', p_night.title,
  to_char(p_night.event_date, '", on "Dy, FMDD Mon') || coalesce(' at ' || left(nullif(p_night.event_time, ''), 5), ''));

-- Returns the text for users who have blocked the host (see app.text_unless_blocked). Nights of one party differ only after ", on ", so
-- that they notify once (app.notify).
create function app.neutral_change_text(p_night events) returns text
language sql immutable
return 'About your plans' || coalesce(to_char(p_night.event_date, '", on "Dy, FMDD Mon'), '') || '. Read more on its page.';

-- Updates earlier notifications that name this event as the next night, when it is cancelled or moved. Those about past nights stay. Each
-- text is created once for thousands of readers.
create function app.correct_next_night_in_notifications(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- `execute` plans the statement for each call. A plan cached while the table was nearly empty compares all notifications with each other:
  -- 3,000 took 2 s.
  execute $sql$
    with night as materialized (
      select e.id, 'event_cancelled' as type, left(app.cancellation_text(e, public.next_date(e.id)), 300) as words,
        app.neutral_change_text(e) as instead
      from app.nights_of($2.id) e
      where (e.event_date > app.today() - 31) is not false
        and exists (select from public.notifications n where n.event_id = e.id and n.type = 'event_cancelled')
      union all
      select $2.id, 'event_back', left(app.reinstatement_text($2), 300), app.neutral_change_text($2)),
    -- Skip locked rows: a user who is reading notifications may wait for the host's transaction.
    wrong as materialized (
      select n.id, case when $1.auto_hidden then app.text_unless_suspended($2, n.recipient_id, night.words, night.instead)
        else app.text_unless_blocked($2.author_id, n.recipient_id, night.words, night.instead) end as words
      from night join public.notifications n on n.event_id = night.id and n.type = night.type
      where n.body <> night.words for no key update of n skip locked)
    update public.notifications n set body = wrong.words from wrong where n.id = wrong.id $sql$
  using old, new;
end $$;

create function app.event_venue_text(p_event events) returns text
language sql immutable
return coalesce(nullif(btrim(p_event.venue_name), ''), nullif(btrim(p_event.address), ''), '');

-- Returns the place for a text, such as "The Yard, Durban"; without the city if the address contains it.
create function app.event_place_text(p_event events) returns text
language sql immutable
return left(app.event_venue_text(p_event), 80) || case
  when p_event.city is null or position(lower(btrim(p_event.city)) in lower(app.event_venue_text(p_event))) > 0 then ''
  when app.event_venue_text(p_event) = '' then btrim(p_event.city)
  else ', ' || left(btrim(p_event.city), 40) end;

-- Returns an event's prices by tier id or name. Other text in the price isn't an amount.
create function app.price_list(p_event events) returns table (name text, amount numeric, is_tier boolean)
language plpgsql immutable set search_path = '' as $$
declare
  prices jsonb;
begin
  begin
    prices := case when p_event.price ~ '^\s*\{' then p_event.price::jsonb else jsonb_build_object('general', p_event.price) end;
  exception when others then
    prices := '{}';
  end;
  return query
  select listed.name, coalesce(
      substring(regexp_replace(listed.price, '(\d)[ ,](?=\d{3})', '\1', 'g'), '\d{1,9}(?:\.\d{1,2})?')::numeric, 0),
    listed.is_tier
  from (
    select p.key, p.value, false from jsonb_each_text(prices) p where p.key <> 'other'
    union all
    select t ->> 'id', t ->> 'price', true
    from jsonb_array_elements(case jsonb_typeof(p_event.rsvp_tiers) when 'array' then p_event.rsvp_tiers else '[]' end) t
  ) listed (name, price, is_tier)
  where btrim(listed.price) <> '';
end $$;

-- Returns whether a ticket, or the cheapest one, costs more than before.
create function app.is_more_expensive(p_before events, p_now events) returns boolean
language sql immutable
return exists (
    select from app.price_list(p_now) n join app.price_list(p_before) b on (b.name, b.is_tier) = (n.name, n.is_tier)
    where n.amount > b.amount)
  or coalesce((select min(n.amount) from app.price_list(p_now) n where not n.is_tier), 0)
    > coalesce((select min(b.amount) from app.price_list(p_before) b where not b.is_tier), 0);

create function app.changed_event_details(p_before events, p_now events) returns text[]
language sql stable
return array_remove(array[
  case when p_before.event_date is distinct from p_now.event_date then 'date' end,
  case when coalesce(app.parse_time(p_before.event_time), '20:00') <> coalesce(app.parse_time(p_now.event_time), '20:00') then 'time' end,
  -- Guests who come late must know if the event ends at least an hour earlier. If it had no end time before, this counts only if it ends
  -- within the next hour.
  case when app.parse_time(p_now.end_time) is not null and app.event_start(p_before) = app.event_start(p_now)
    and (app.parse_time(p_before.end_time) is not null or app.event_end(p_now) < now() + interval '1 hour')
    and app.event_end(p_now) <= app.event_end(p_before) - interval '1 hour' then 'end' end,
  case when app.normalize_place_text(app.event_venue_text(p_before)) <> app.normalize_place_text(app.event_venue_text(p_now))
    or app.normalize_place_text(p_before.city) <> app.normalize_place_text(p_now.city) then 'place' end,
  case when app.is_more_expensive(p_before, p_now) then 'price' end,
  -- Users who are too young now would only learn it at the door.
  case when app.event_min_age(p_now) > app.event_min_age(p_before) then 'age limit' end], null);

create function app.format_rand(p_amount numeric) returns text
language sql immutable
return 'R ' || to_char(p_amount, case when p_amount = trunc(p_amount) then 'FM999,999,990' else 'FM999,999,990.00' end);

-- Returns the text about a changed event. It describes the current state, so that it is right even if a later change reverts the first. It
-- names the day for guests of several nights.
create function app.event_change_text(p_event events, p_changes text[], p_known_day date, out title text, out body text)
language plpgsql stable set search_path = '' as $$
declare
  has_moved constant boolean := p_changes && '{date,time,end}';
  news constant text[] := array(select k from unnest(array['date', 'time', 'end', 'place', 'price', 'age limit']) k
    where k = any (p_changes) and (k <> 'time' or 'date' <> all (p_changes)));
  facts text[];
  lowest numeric;
  highest numeric;
  cost text;
begin
  title := '📢 New ' || regexp_replace(array_to_string(news, ', '), ', ([^,]+)$', ' and \1');
  if has_moved then
    facts := array[coalesce('on ' || to_char(p_event.event_date, 'Dy, FMDD Mon')
      || coalesce(' at ' || left(nullif(p_event.event_time, ''), 5), '')
      || case
        when 'end' <> all (p_changes) then ''
        when app.parse_time(p_event.end_time) is null then ' with an open end'
        else to_char(app.local_time(app.event_end(p_event)),
          case when p_event.end_date > p_event.event_date then '" until "Dy, FMDD Mon" at "HH24:MI' else '" until "HH24:MI' end) end,
      'without a date')];
  end if;
  if 'place' = any (p_changes) then
    facts := facts || coalesce('at ' || nullif(app.event_place_text(p_event), ''), 'without a venue');
  end if;
  if 'age limit' = any (p_changes) then
    facts := facts || coalesce('for people of ' || nullif(app.event_min_age(p_event), 0) || ' and older', 'for all ages');
  end if;
  if 'price' = any (p_changes) then
    select min(p.amount), max(p.amount) into lowest, highest from app.price_list(p_event) p;
    cost := case
      when coalesce(highest, 0) = 0 then 'nothing'
      when lowest = highest then app.format_rand(highest)
      when lowest = 0 then 'up to ' || app.format_rand(highest)
      else app.format_rand(lowest) || ' to ' || app.format_rand(highest) end;
  end if;
  body := format('"%s"', left(p_event.title, 80))
    || case when has_moved and p_known_day = p_event.event_date then '' else coalesce(to_char(p_known_day, '" ("Dy, FMDD Mon")"'), '') end
    || coalesce(' is now ' || array_to_string(facts, ', '), '')
    || coalesce(case when facts is null then ' now costs ' else '. It now costs ' end || cost, '') || '.';
end $$;

-- Deletes notifications that are no longer true, for example about a time.
create function app.delete_event_notifications(p_event_id uuid, p_types text[]) returns void
language sql volatile set search_path = '' as $$
  delete from public.notifications n where n.event_id = p_event_id and n.type = any (p_types)
$$;

-- Deletes notifications that a night takes place, when it is cancelled.
create function app.delete_plan_notifications(p_event_id uuid) returns void
language sql volatile set search_path = '' as $$
  select app.delete_event_notifications(p_event_id, array['event_day', 'event_changed', 'event_back', 'set_changed']);
  delete from app.dismissed_notifications t where t.event_id = p_event_id and t.type in ('event_day', 'event_changed');
$$;

-- Notifies guests of a changed event, with one notification each that contains the latest change.
-- - It makes a sound once an hour, and again for those who have read the last one.
-- - Guests who were only notified of a price or age limit are notified again when the event moves, and on the day itself each time, up to
--   five times, because many read only the lock screen.
-- - Past events send nothing, except when they close early.
-- - If notifying fails, the change is still stored.
create function app.notify_of_event_change(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  earlier_change constant app.event_changes := (select c from app.event_changes c where c.event_id = new.id);
  -- Report an improvement only after a change for the worse, for example a mistyped price.
  changes text[] := app.changed_event_details(old, new)
    || case when 'end' = any (earlier_change.changes) and app.event_end(new) > app.event_end(old) then array['end'] end
    || case when 'price' = any (earlier_change.changes) and app.is_more_expensive(new, old) then array['price'] end
    || case when 'age limit' = any (earlier_change.changes) and app.event_min_age(new) < app.event_min_age(old) then array['age limit'] end;
  informed uuid[];
  rings_anew boolean;
begin
  if changes = '{}' or app.event_end(new) < now() and ('end' = any (changes) and app.event_end(old) > now()) is not true then
    return;
  end if;
  if changes && '{date,time}' then
    update public.event_reminders r set remind_at = app.event_start(new) - r.minutes_before * interval '1 minute'
    where r.event_id = new.id and new.event_date is not null;
    -- Reminders that are due already are replaced by this notification.
    update public.event_reminders r set sent = true where r.event_id = new.id and r.remind_at <= now() and not r.sent;
  end if;
  insert into app.event_changes as c (event_id, changes, moved_at, known_day)
  values (new.id, changes, case when changes && '{date,time,end,place}' then now() end,
    case when new.is_recurring or new.series_id is not null then old.event_date end)
  on conflict (event_id) do update set
    (changes, known_day) = (
      select case when goes_on then array(select distinct unnest(c.changes || excluded.changes)) else excluded.changes end,
        case when goes_on then coalesce(c.known_day, excluded.known_day) else excluded.known_day end
      from (values (c.since > now() - interval '1 hour' or exists (
        select from public.notifications n where n.event_id = new.id and n.type = 'event_changed' and not n.read))) last (goes_on)),
    since = case when c.since > now() - interval '1 hour' then c.since else excluded.since end,
    moved_at = coalesce(excluded.moved_at, c.moved_at);
  informed := array(select n.recipient_id from public.notifications n
    where n.event_id = new.id and n.type = 'event_changed' and n.read);
  perform app.delete_event_notifications(new.id, array['event_changed'] || case when changes && '{date,time}' then array['event_day'] end);
  rings_anew := changes && '{date,time,end,place}' and least(app.event_start(old), app.event_start(new)) < now() + interval '6 hours'
    and app.consume_quota(new.id::text, 'moves tonight', '1 day') <= 5;
  delete from app.dismissed_notifications t
  where t.event_id = new.id and t.type = 'event_changed' and (t.recipient_id = any (informed)
    or changes && '{date,time,end,place}' and (earlier_change.moved_at > now() - interval '1 hour') is not true
    or rings_anew and t.created_at < now() - interval '2 minutes');
  -- Remind them again an hour before the new time.
  delete from app.dismissed_notifications t
  where t.event_id = new.id and t.type = 'event_day' and t.subject_id <> t.recipient_id and rings_anew and changes && '{date,time}';
  perform app.notify_guests('event_changed', new);
exception when others then
  raise warning 'guests of event % could not be notified of its change: %', new.id, sqlerrm;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
