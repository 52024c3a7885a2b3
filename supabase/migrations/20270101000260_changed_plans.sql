-- Whoever holds a place plans by what they read when they took it. When that changes they are told, their reminders move along,
-- and nothing says the old thing any more.
set search_path = public, extensions;

-- Who performs, plays, judges or works at an event, as far as they know its host: a tag alone is no way to ring a stranger. And who
-- drives others there, or rides along: the lift asks for no answer. Whoever took the card that was made to tag them has said yes too.
-- The young hear of it also where the tag doesn't say whose card it is (app.claimer_at).
create function app.booked_for(p_event events) returns setof uuid
language sql stable security definer set search_path = '' as $$
  with team as ( -- who has said no to this night is out of it
    select r.user_id from public.event_roles r
    where r.event_id = p_event.id and not exists (
      select from public.event_rsvps a where a.event_id = r.event_id and a.user_id = r.user_id and a.status not in ('going', 'maybe')))
  select known.user_id
  from (
    select coalesce(g.user_id, p.user_id) as user_id
    from public.event_guests g left join public.players p on p.id = g.player_id where g.event_id = p_event.id
    union
    select t.user_id from team t) known
  where known.user_id <> p_event.author_id and app.has_let_in(known.user_id, p_event.author_id)
    and not app.is_blocked(known.user_id, p_event.author_id)
  union
  -- The team of a weekly party is on that of each night, and answers one.
  select t.user_id from team t join app.nights_of(p_event.id) night on app.is_going(night.id, t.user_id)
  where not app.is_blocked(t.user_id, p_event.author_id)
  union
  select g.user_id from public.event_guests g
  join public.players p on p.id = g.player_id and p.user_id = g.user_id and p.created_by = g.added_by
  where g.event_id = p_event.id and g.user_id not in (p_event.author_id, g.added_by)
    and not app.is_blocked(g.user_id, p_event.author_id)
  union
  select c.driver_id from public.event_carpools c where c.event_id = p_event.id and c.driver_id <> p_event.author_id
  union
  select r.rider_id from public.event_carpool_requests r
  where r.event_id = p_event.id and r.status <> 'declined' and r.rider_id <> p_event.author_id
$$;

-- Whoever asked for an event's announcements, or a sport event's fixtures.
create function app.news_readers(p_event events) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select f.user_id from public.event_followers f
  where f.event_id = p_event.id and f.notify_updates and f.user_id <> p_event.author_id
  union
  select f.user_id from public.sport_event_followers f
  where f.event_id = p_event.id and f.notify_fixtures and f.user_id <> p_event.author_id
$$;

-- Whoever heard that another night is off, and that this one is next.
create function app.sent_on_to(p_event_id uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select n.recipient_id from public.notifications n
  where n.event_id in (select e.id from app.nights_of(p_event_id) e where e.status <> 'published') and n.type = 'event_cancelled'
    and n.data ->> 'next_event_id' = p_event_id::text
$$;
revoke execute on function app.booked_for, app.news_readers, app.sent_on_to from public;

-- And a host plans with them: nobody opens the door whose scanner has left the app, has blocked the host or isn't going any more. A
-- stranger who never said yes blocks without a word: it would tell of the block alone. Who took the card that was made to tag them has
-- said it.
create function app.tell_team_gaps(p_user uuid, p_event uuid default null, p_host uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.tell('team_gap', part.id)
  from (
    select distinct on (held.event_id) held.id
    from (
      select r.id, r.event_id, 1 as rank, false as took_card from public.event_roles r where r.user_id = p_user
      union all
      select g.id, g.event_id, 2, p.created_by = g.added_by
      from public.event_guests g left join public.players p on p.id = g.player_id where g.user_id = p_user) held
    join public.events e on e.id = held.event_id and (app.event_end(e) > now()) is not false
    where (p_event is null or e.id = p_event)
      and (p_host is null or e.author_id = p_host and (held.took_card or app.has_let_in(p_user, p_host) or exists (
        select from public.event_rsvps a where a.user_id = p_user and a.status in ('going', 'maybe')
          and (a.event_id = e.id or held.rank = 1 and a.event_id in (select night.id from app.nights_of(e.id) night)))))
    order by held.event_id, held.rank) part;
end $$;

-- The argument is the column of the user who may have a part in the event.
create function app.leave_team() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  changed constant jsonb := case tg_op when 'DELETE' then to_jsonb(old) else to_jsonb(new) end;
begin
  perform app.tell_team_gaps((changed ->> tg_argv[0])::uuid, (changed ->> 'event_id')::uuid, (changed ->> 'blocked_id')::uuid);
  return null;
end $$;
create trigger leave_team after insert on user_blocks for each row execute function app.leave_team('blocker_id');
create trigger leave_team after update of status on event_rsvps for each row
when (app.is_client() and old.status in ('going', 'maybe') and new.status not in ('going', 'maybe'))
execute function app.leave_team('user_id');
-- The team of a weekly night is on the next one's too, and has answered nothing there yet.
create trigger leave_team_unanswered after insert on event_rsvps for each row
when (app.is_client() and new.status not in ('going', 'maybe')) execute function app.leave_team('user_id');
create trigger leave_team_gone after delete on event_rsvps for each row when (app.is_client() and old.status in ('going', 'maybe'))
execute function app.leave_team('user_id');

-- Whoever takes their own name off a line-up says so; the notice is made of the row that is going.
create function app.leave_line_up() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.tell('team_gap', old.id);
  return old;
end $$;
create trigger leave_line_up before delete on event_guests for each row when (app.is_client() and old.user_id = auth.uid())
execute function app.leave_line_up();
revoke execute on function app.leave_line_up from public;

-- Who comes after all, say after a wrong tap: that they don't is true no more for their host and whoever shares a lift with them, and
-- is news again the next time; not all day long.
create function app.come_after_all() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  parts constant uuid[] := array(
    select r.id from public.event_roles r where r.event_id = new.event_id and r.user_id = new.user_id
    union all
    select g.id from public.event_guests g where g.event_id = new.event_id and g.user_id = new.user_id
    union all
    select r.id from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where r.event_id = new.event_id and new.user_id in (r.rider_id, c.driver_id));
begin
  if parts <> '{}' and app.use_up(new.user_id::text, 'comes after all ' || new.event_id, '1 day') <= 5 then
    delete from public.notifications n
    where n.event_id = new.event_id and n.subject_id = any (parts) and n.type in ('team_gap', 'lift_doubt')
      and n.recipient_id <> new.user_id;
    delete from app.thrown_notices t
    where t.event_id = new.event_id and t.subject_id = any (parts) and t.type in ('team_gap', 'lift_doubt')
      and t.recipient_id <> new.user_id;
  end if;
  return null;
end $$;
create trigger come_after_all after update of status on event_rsvps for each row
when (old.status not in ('going', 'maybe') and new.status in ('going', 'maybe')) execute function app.come_after_all();

-- So does who keeps their account after all, unless they had said that they don't come.
create function app.stay_on_teams(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using (
    select r.id, r.event_id from public.event_roles r where r.user_id = new.id
    union all
    select g.id, g.event_id from public.event_guests g where g.user_id = new.id) part
  where n.event_id = part.event_id and n.subject_id = part.id and n.type = 'team_gap' and not exists (
    select from public.event_rsvps a where a.event_id = part.event_id and a.user_id = new.id and a.status not in ('going', 'maybe'));
end $$;

-- And whoever is sent away doesn't come early to open a door. That rings nobody all day long either, however many nights the same
-- host posts.
create function app.send_away() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n where n.event_id = old.event_id and n.subject_id = old.id and n.type = 'event_role';
  if app.use_up(old.user_id::text, 'sent away by ' || auth.uid(), '1 day') <= 5 then
    perform app.tell('role_over', old.id);
  end if;
  return old;
end $$;
create trigger send_away before delete on event_roles for each row when (app.is_client()) execute function app.send_away();
revoke execute on function app.tell_team_gaps, app.leave_team, app.come_after_all, app.stay_on_teams, app.send_away from public;

-- What its guests know it by: its host may have written something else since it was held back.
create function app.known_title(p_night events) returns text
language sql stable security definer set search_path = '' as $$
  select coalesce((select h.words ->> 'title' from app.held_words h where h.event_id = p_night.id), p_night.title)
$$;

-- Of several nights or stops, the day tells a later one from the one that somebody is getting ready for.
create function app.named_by_day(p_night events) returns text
language sql stable
return left(p_night.title, 80) || case when (p_night.is_recurring or p_night.series_id is not null) and p_night.event_date > app.today()
  then to_char(p_night.event_date, '" ("Dy, FMDD Mon")"') else '' end;

-- Who is told that a night is off reads when the next one is; of a tour, which stop it is: they may go to another. Of what is held back
-- its day says so alone: its host may have written where to pay in place of the city.
create function app.off_text(p_night events, p_next uuid) returns text
language sql stable security definer set search_path = '' as $$
  select case
    when next.event_date is null then format('"%s"%s has been %s.', app.known_title(p_night),
      case when p_night.series_id is not null then to_char(p_night.event_date, '", on "Dy, FMDD Mon')
        || coalesce(' in ' || case when not p_night.auto_hidden then nullif(btrim(p_night.city), '') end, '') || ',' end,
      case when exists (select from public.event_removals r where r.event_id = p_night.id and r.by_moderators)
        then 'removed by our moderators' else 'cancelled by the organizer' end)
    else format('"%s" is off%s. Next: %s.', app.known_title(p_night), coalesce(to_char(p_night.event_date, '" on "Dy, FMDD Mon'), ''),
      to_char(next.event_date, case when next.event_date > p_night.event_date + 300 then 'Dy, FMDD Mon YYYY' else 'Dy, FMDD Mon' end))
    end
  from (values (p_next)) after (id) left join public.events next on next.id = after.id
$$;

create function app.back_text(p_night events) returns text
language sql stable
return format('"%s" takes place after all%s.', p_night.title,
  to_char(p_night.event_date, '", on "Dy, FMDD Mon') || coalesce(' at ' || left(nullif(p_night.event_time, ''), 5), ''));

-- For whoever has blocked the host: app.unless_blocked. Nights of one party differ after ", on " alone, so that they ring once (app.tell).
create function app.day_text(p_night events) returns text
language sql immutable
return 'About your plans' || coalesce(to_char(p_night.event_date, '", on "Dy, FMDD Mon'), '') || '. Read more on its page.';

-- It is called off too, or has another day or hour. What was said of nights long past stays; each text is made once, for thousands who read it.
create function app.correct_next_night(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  with night as materialized (
    select e.id, 'event_cancelled' as type, left(app.off_text(e, public.next_date(e.id)), 300) as words, app.day_text(e) as instead
    from app.nights_of(new.id) e
    where (e.event_date > app.today() - 31) is not false
      and exists (select from public.notifications n where n.event_id = e.id and n.type = 'event_cancelled')
    union all
    select new.id, 'event_back', left(app.back_text(new), 300), app.day_text(new)),
  -- Who reads or clears their notices at this moment may wait for the host in turn.
  wrong as materialized (
    select n.id, case when old.auto_hidden then app.unless_held(new, n.recipient_id, night.words, night.instead)
      else app.unless_blocked(new.author_id, n.recipient_id, night.words, night.instead) end as words
    from night join public.notifications n on n.event_id = night.id and n.type = night.type
    where n.body <> night.words for no key update of n skip locked)
  update public.notifications n set body = wrong.words from wrong where n.id = wrong.id;
end $$;
revoke execute on function app.known_title, app.named_by_day, app.off_text, app.back_text, app.day_text, app.correct_next_night from public;

-- What has changed lately, for people who are going
create table app.event_changes (
  event_id uuid primary key references events on delete cascade,
  what text[] not null, -- date, time, end, place, price, age limit
  since timestamptz not null default now(),
  moved_at timestamptz, -- the last change of date, time, end or place: whoever came in after it knows them
  known_day date -- by which guests tell one of several nights or stops from the others
);

create function app.venue_of(p_event events) returns text
language sql immutable
return coalesce(nullif(btrim(p_event.venue_name), ''), nullif(btrim(p_event.address), ''), '');

-- "The Yard, Durban"; an address names its city mostly itself.
create function app.place_of(p_event events) returns text
language sql immutable
return left(app.venue_of(p_event), 80) || case
  when p_event.city is null or position(lower(btrim(p_event.city)) in lower(app.venue_of(p_event))) > 0 then ''
  when app.venue_of(p_event) = '' then btrim(p_event.city)
  else ', ' || left(btrim(p_event.city), 40) end;

-- Other spaces, capitals or commas are no other place.
create function app.plain_words(p_text text) returns text
language sql immutable
return btrim(regexp_replace(lower(p_text), '[^[:alnum:]]+', ' ', 'g'));

-- What a host wrote about further packages is no amount; tiers go by their id.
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

-- A ticket costs more than it did, or the cheapest way in does.
create function app.is_dearer(p_before events, p_now events) returns boolean
language sql immutable
return exists (
    select from app.price_list(p_now) n join app.price_list(p_before) b on (b.name, b.is_tier) = (n.name, n.is_tier)
    where n.amount > b.amount)
  or coalesce((select min(n.amount) from app.price_list(p_now) n where not n.is_tier), 0)
    > coalesce((select min(b.amount) from app.price_list(p_before) b where not b.is_tier), 0);

create function app.changes(p_before events, p_now events) returns text[]
language sql stable
return array_remove(array[
  case when p_before.event_date is distinct from p_now.event_date then 'date' end,
  case when coalesce(app.clock(p_before.event_time), '20:00') <> coalesce(app.clock(p_now.event_time), '20:00') then 'time' end,
  -- Whoever comes late would find it closed; an end that nobody had named is news when it comes at once.
  case when app.clock(p_now.end_time) is not null and app.event_start(p_before) = app.event_start(p_now)
    and (app.clock(p_before.end_time) is not null or app.event_end(p_now) < now() + interval '1 hour')
    and app.event_end(p_now) <= app.event_end(p_before) - interval '1 hour' then 'end' end,
  case when app.plain_words(app.venue_of(p_before)) <> app.plain_words(app.venue_of(p_now))
    or app.plain_words(p_before.city) <> app.plain_words(p_now.city) then 'place' end,
  case when app.is_dearer(p_before, p_now) then 'price' end,
  -- Whoever is too young for it now would find out at the door.
  case when app.asked_age(p_now) > app.asked_age(p_before) then 'age limit' end], null);

create function app.rand(p_amount numeric) returns text
language sql immutable
return 'R ' || to_char(p_amount, case when p_amount = trunc(p_amount) then 'FM999,999,990' else 'FM999,999,990.00' end);

-- Says how it is now and not how it was, so that it is true also when the last of several changes took back the first. Whoever goes
-- to this week's night and to the one after reads which of them it is.
create function app.change_notice(p_event events, p_what text[], p_known_day date, out title text, out body text)
language plpgsql stable set search_path = '' as $$
declare
  has_moved constant boolean := p_what && '{date,time,end}';
  news constant text[] := array(select k from unnest(array['date', 'time', 'end', 'place', 'price', 'age limit']) k
    where k = any (p_what) and (k <> 'time' or 'date' <> all (p_what)));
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
        when 'end' <> all (p_what) then ''
        when app.clock(p_event.end_time) is null then ' with an open end'
        else to_char(app.local_time(app.event_end(p_event)),
          case when p_event.end_date > p_event.event_date then '" until "Dy, FMDD Mon" at "HH24:MI' else '" until "HH24:MI' end) end,
      'without a date')];
  end if;
  if 'place' = any (p_what) then
    facts := facts || coalesce('at ' || nullif(app.place_of(p_event), ''), 'without a venue');
  end if;
  if 'age limit' = any (p_what) then
    facts := facts || coalesce('for people of ' || nullif(app.asked_age(p_event), 0) || ' and older', 'for all ages');
  end if;
  if 'price' = any (p_what) then
    select min(p.amount), max(p.amount) into lowest, highest from app.price_list(p_event) p;
    cost := case
      when coalesce(highest, 0) = 0 then 'nothing'
      when lowest = highest then app.rand(highest)
      when lowest = 0 then 'up to ' || app.rand(highest)
      else app.rand(lowest) || ' to ' || app.rand(highest) end;
  end if;
  body := format('"%s"', left(p_event.title, 80))
    || case when has_moved and p_known_day = p_event.event_date then '' else coalesce(to_char(p_known_day, '" ("Dy, FMDD Mon")"'), '') end
    || coalesce(' is now ' || array_to_string(facts, ', '), '')
    || coalesce(case when facts is null then ' now costs ' else '. It now costs ' end || cost, '') || '.';
end $$;

-- Notices that say when something is, or that it is on, and aren't true any more.
create function app.withdraw_notices(p_event_id uuid, p_types text[]) returns void
language sql volatile set search_path = '' as $$
  delete from public.notifications n where n.event_id = p_event_id and n.type = any (p_types)
$$;

-- That a night takes place, when and where, when it is off.
create function app.withdraw_plans(p_event_id uuid) returns void
language sql volatile set search_path = '' as $$
  select app.withdraw_notices(p_event_id, array['event_day', 'event_changed', 'event_back', 'set_changed']);
  delete from app.thrown_notices t where t.event_id = p_event_id and t.type in ('event_day', 'event_changed');
$$;

-- One notice to each guest, which rings once an hour and says what was changed last, and before that while somebody hasn't read it;
-- whoever has read the one before goes by it, and is rung again. So is everybody who was rung for a price or an age alone when it
-- moves, and on the evening itself whenever it does, five times: many read on their locked phone alone, and are on their way by then.
-- What is over needs no word, but for whoever is still on the way when it closes early. The change stands also when nobody could be told.
create function app.tell_changed(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  told constant app.event_changes := (select c from app.event_changes c where c.event_id = new.id);
  -- Good news are no news, unless people were told worse: of an end, a price or an age that was mistyped.
  what text[] := app.changes(old, new)
    || case when 'end' = any (told.what) and app.event_end(new) > app.event_end(old) then array['end'] end
    || case when 'price' = any (told.what) and app.is_dearer(new, old) then array['price'] end
    || case when 'age limit' = any (told.what) and app.asked_age(new) < app.asked_age(old) then array['age limit'] end;
  informed uuid[];
  rings_anew boolean;
begin
  if what = '{}' or app.event_end(new) < now() and ('end' = any (what) and app.event_end(old) > now()) is not true then
    return;
  end if;
  if what && '{date,time}' then
    update public.event_reminders r set remind_at = app.event_start(new) - r.minutes_before * interval '1 minute'
    where r.event_id = new.id and new.event_date is not null;
    -- This word is the reminder of what begins before that.
    update public.event_reminders r set sent = true where r.event_id = new.id and r.remind_at <= now() and not r.sent;
  end if;
  insert into app.event_changes as c (event_id, what, moved_at, known_day)
  values (new.id, what, case when what && '{date,time,end,place}' then now() end,
    case when new.is_recurring or new.series_id is not null then old.event_date end)
  on conflict (event_id) do update set
    (what, known_day) = (
      select case when goes_on then array(select distinct unnest(c.what || excluded.what)) else excluded.what end,
        case when goes_on then coalesce(c.known_day, excluded.known_day) else excluded.known_day end
      from (values (c.since > now() - interval '1 hour' or exists (
        select from public.notifications n where n.event_id = new.id and n.type = 'event_changed' and not n.read))) last (goes_on)),
    since = case when c.since > now() - interval '1 hour' then c.since else excluded.since end,
    moved_at = coalesce(excluded.moved_at, c.moved_at);
  informed := array(select n.recipient_id from public.notifications n
    where n.event_id = new.id and n.type = 'event_changed' and n.read);
  perform app.withdraw_notices(new.id, array['event_changed'] || case when what && '{date,time}' then array['event_day'] end);
  rings_anew := what && '{date,time,end,place}' and least(app.event_start(old), app.event_start(new)) < now() + interval '6 hours'
    and app.use_up(new.id::text, 'moves tonight', '1 day') <= 5;
  delete from app.thrown_notices t
  where t.event_id = new.id and t.type = 'event_changed' and (t.recipient_id = any (informed)
    or what && '{date,time,end,place}' and (told.moved_at > now() - interval '1 hour') is not true
    or rings_anew and t.created_at < now() - interval '2 minutes');
  -- An hour before its new hour they are reminded once more.
  delete from app.thrown_notices t
  where t.event_id = new.id and t.type = 'event_day' and t.subject_id <> t.recipient_id and rings_anew and what && '{date,time}';
  perform app.tell_guests('event_changed', new);
exception when others then
  raise warning 'guests of event % could not be told of its change: %', new.id, sqlerrm;
end $$;

-- Who was inside when a night was put off is not there before it begins. Their stay ends with its first moment, by which they are
-- found again when the date was mistyped, unless they have gone on to another place. Nor is a session on, which would be on for ever.
create function app.follow_put_off(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- One after the other, those of a full house would keep the host waiting.
  perform set_config('app.counts_together', 'on', true);
  if coalesce(app.door_opens(new), 'infinity') > now() then
    update public.event_sessions s set is_live = false where s.event_id = new.id and s.is_live;
    -- Whoever is just leaving waits for the event in turn.
    update public.live_checkins c set expires_at = c.checked_in_at
    where c.id in (
      select l.id from public.live_checkins l
      where l.event_id = new.id and app.is_here(l.checked_in_at, l.expires_at) for no key update skip locked);
    update app.unseen_leavers u set until = now() where u.event_id = new.id and u.until > now();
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

-- What stands in a programme as "22:30", "22h30" or "10:30 pm", so much later; what is no time stays as it was typed.
create function app.later_clock(p_typed text, p_by interval) returns text
language sql immutable set search_path = '' as $$
  select case when p_by <> '0' and t[1]::integer <= 24 and coalesce(t[2], '0')::integer < 60
    then to_char(time '00:00' + p_by + make_interval(
      hours => case lower(t[3]) when 'am' then t[1]::integer % 12 when 'pm' then t[1]::integer % 12 + 12 else t[1]::integer end,
      mins => coalesce(t[2], '0')::integer), 'HH24:MI')
    else p_typed end
  from regexp_match(p_typed, '^\s*(\d{1,2})(?:\s*[:.h]\s*(\d\d))?\s*h?\s*([ap]m)?\s*$', 'i') t
$$;

-- A night that is put off takes the days of its programme along, and the set times where its host wants that (update_event). Who plays
-- hears with all others that it has moved: the time of their set rings them no second time.
create function app.move_programme() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  days constant integer := coalesce(new.event_date - old.event_date, 0);
  later constant interval := coalesce(case when current_setting('app.moves_set_times', true) = 'true'
    then app.clock(new.event_time) - app.clock(old.event_time) end, '0');
begin
  if days = 0 and later = '0' then
    return new;
  end if;
  update public.event_lineup l
  set set_date = l.set_date + days, set_start = app.later_clock(l.set_start, later), set_end = app.later_clock(l.set_end, later)
  where l.event_id = new.id;
  update public.event_sessions s
  set session_date = s.session_date + days, start_time = app.later_clock(s.start_time, later), end_time = app.later_clock(s.end_time, later)
  where s.event_id = new.id;
  if jsonb_typeof(new.schedule) = 'array' and new.schedule = old.schedule then
    new.schedule := (
      select coalesce(jsonb_agg(case when slot ->> 'time' <> ''
        then slot || jsonb_build_object('time', app.later_clock(slot ->> 'time', later)) else slot end order by place), '[]')
      from jsonb_array_elements(new.schedule) with ordinality listed (slot, place));
  end if;
  return new;
end $$;
create trigger f_programme before update of event_date, event_time on events for each row
when ((old.event_date, old.event_time) is distinct from (new.event_date, new.event_time)) execute function app.move_programme();
revoke execute on function app.later_clock, app.move_programme from public;

-- A night that goes on is not empty from the hour on that was its end. Who disappeared goes on counting with the others.
create function app.stay_longer(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  ends_at constant timestamptz := app.event_end(new);
begin
  if ends_at > app.event_end(old) then
    -- As many are there as before: counted one after the other, those of a full house would keep the host waiting.
    perform set_config('app.counts_together', 'on', true);
    update public.live_checkins c set expires_at = ends_at
    where c.id in (
      select l.id from public.live_checkins l
      where l.event_id = new.id and l.expires_at < ends_at and app.is_here(l.checked_in_at, l.expires_at)
      for no key update skip locked); -- whoever is just leaving waits for the event in turn
    perform set_config('app.counts_together', '', true);
    update app.unseen_leavers u set until = ends_at where u.event_id = new.id and u.until = app.event_end(old) and u.until > now();
  end if;
end $$;
revoke execute on function app.follow_put_off, app.stay_longer from public;

-- What the team says reaches whoever asked for it, and what changes the evening everybody who is going.
create function app.tell_update() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    delete from app.untold_guests u where u.subject_id = old.id; -- while thousands are being told this waits, and finds what they got
    delete from public.notifications n where n.event_id = old.event_id and n.subject_id = old.id and n.type = 'event_update';
  elsif exists (select from public.events e where e.id = new.event_id and app.has_many_guests(e)) then
    insert into app.untold_guests (subject_id, kind) values (new.id, 'event_update');
  else
    perform app.tell('event_update', new.id);
  end if;
  return null;
end $$;
create trigger tell_people after insert or delete on event_updates for each row execute function app.tell_update();

-- Whoever performs plans by the line-up: when it changes all acts hear so, and look when they are on. Once an hour, and before that whoever
-- has looked, unless it only got longer. A first line-up that is still being typed changes nobody's plans.
create function app.tell_line_up() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  place constant uuid := coalesce(new.event_id, old.event_id);
begin
  if tg_op = 'INSERT'
    and not exists (select from public.event_lineup l where l.event_id = place and l.created_at < now() - interval '1 hour')
    and not exists (select from public.notifications n where n.event_id = place and n.type = 'set_changed')
  then
    return null;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('line-up of ' || place, 0)); -- two changes at once are one word
  delete from public.notifications n
  where n.event_id = place and n.type = 'set_changed' and (n.created_at < now() - interval '1 hour' or n.read and tg_op <> 'INSERT');
  delete from app.thrown_notices t where t.event_id = place and t.type = 'set_changed' and tg_op <> 'INSERT';
  perform app.tell('set_changed', place);
  return null;
end $$;
create trigger tell_line_up after insert or delete on event_lineup
for each row when (app.is_client()) execute function app.tell_line_up();
create trigger tell_line_up_changed after update of name, set_date, set_start, set_end on event_lineup for each row
when (app.is_client() and (old.name, old.set_date, old.set_start, old.set_end)
  is distinct from (new.name, new.set_date, new.set_start, new.set_end))
execute function app.tell_line_up();

-- So does whoever is taken off it, and whoever is back: the last word takes the place of the one before. Three times a day.
create function app.tell_act() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  tag constant public.event_guests := coalesce(new, old);
  act constant uuid := coalesce(tag.user_id, (select p.user_id from public.players p where p.id = tag.player_id));
  times_off constant text := 'is off ' || tag.event_id;
  was_told boolean;
begin
  if act is null or exists (
    select from public.event_guests other
    where other.event_id = tag.event_id and other.id <> tag.id and (other.user_id = act or other.player_id = tag.player_id))
  then
    return tag;
  end if;
  delete from public.notifications n
  where n.event_id = tag.event_id and n.recipient_id = act and n.type in ('set_changed', 'act_off');
  was_told := found;
  delete from app.thrown_notices t
  where t.event_id = tag.event_id and t.recipient_id = act and t.type in ('set_changed', 'act_off');
  if tg_op = 'DELETE' then
    if app.use_up(act::text, times_off, '1 day') <= 3 then
      perform app.tell('act_off', tag.event_id, null, array[act]);
    end if;
  elsif was_told or app.used(act::text, times_off, '1 day') between 1 and 3 then
    perform app.tell('set_changed', tag.event_id, null, array[act]);
  end if;
  return tag;
end $$;
create trigger tell_act_off before delete on event_guests for each row when (app.is_client()) execute function app.tell_act();
create trigger tell_act_back after insert on event_guests for each row when (app.is_client()) execute function app.tell_act();
revoke execute on function app.tell_line_up, app.tell_act from public;

-- A tier in which somebody holds a place is sold out, and not gone: they paid for it, and it stands on their ticket.
create function app.keep_held_tiers() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  tiers jsonb := case jsonb_typeof(new.rsvp_tiers) when 'array' then new.rsvp_tiers else '[]' end;
  held jsonb;
begin
  select jsonb_agg(t || '{"sold_out": true}' order by place) into held
  from jsonb_array_elements(case jsonb_typeof(old.rsvp_tiers) when 'array' then old.rsvp_tiers else '[]' end)
    with ordinality listed (t, place)
  where not exists (select from jsonb_array_elements(tiers) kept where kept ->> 'id' = t ->> 'id')
    and exists (
      select from public.event_rsvps a where a.event_id = new.id and a.tier_id = t ->> 'id' and a.status in ('going', 'maybe'));
  if held is not null then
    new.rsvp_tiers := tiers || held;
  end if;
  return new;
end $$;
create trigger d_held_tiers before update of rsvp_tiers on events for each row
when (old.rsvp_tiers is distinct from new.rsvp_tiers) execute function app.keep_held_tiers();

-- Stars are for guests, and for what has begun. Their words are read by the host alone: a child's come from people they follow.
create function app.refuse_early_rating() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  host constant uuid := (select e.author_id from public.events e where e.id = new.event_id);
begin
  if exists (
    select from public.events e
    where e.id = new.event_id and e.event_date + coalesce(app.clock(e.event_time), '00:00') > app.local_time()) then
    raise exception 'permission denied: this event has not begun' using errcode = '42501';
  elsif new.event_id = any (app.team_event_ids()) then
    raise exception 'permission denied: nobody rates the own event' using errcode = '42501';
  elsif btrim(new.review) <> '' and app.is_child(host) and not app.may_reach(new.user_id, host) then
    raise exception 'permission denied: only stars are possible here, unless the host follows you' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger b_begun before insert or update on event_ratings
for each row when (app.is_client()) execute function app.refuse_early_rating();

revoke execute on function app.venue_of, app.place_of, app.plain_words, app.price_list, app.is_dearer, app.changes, app.rand,
  app.change_notice, app.withdraw_notices, app.withdraw_plans, app.tell_changed, app.tell_update, app.keep_held_tiers, app.refuse_early_rating
from public;
