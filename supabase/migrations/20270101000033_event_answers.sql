-- Answers: places, tiers, the waitlist, tickets; likes and saved events.
set search_path = public, extensions;

grant select, insert, update, delete on event_rsvps to authenticated;
-- Row by row, evenings are for friends and the event's team: in one request anybody else would have all of somebody's, or hear
-- when they arrive. What was done in hiding isn't read by friends either, and whoever has blocked one of the team has an alias at its door.
create policy read on event_rsvps for select to authenticated using (
  user_id = (select auth.uid())
  or event_id = any ((select app.team_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[])
  or user_id = any ((select app.open_friend_ids())::uuid[]) and coalesce(identity_mode, 'public') = 'public');
create policy add on event_rsvps for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_rsvps for update to authenticated using (user_id = (select auth.uid()));
create policy remove on event_rsvps for delete to authenticated using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on event_rsvps
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');

-- One person's answers follow each other from the first moment: an insert locks the event before the stored answer, an
-- update the other way round, and two of them at once would wait for each other.
create function app.answer_in_turn() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('answers ' || auth.uid(), 0));
  return null;
end $$;
create trigger answer_in_turn before insert or update or delete on event_rsvps
for each statement execute function app.answer_in_turn();

-- Places that nobody has taken, of the event or of one of its tiers. Null without a limit; none in a tier that is gone or was
-- closed by the host.
-- Who asks for a tier is not in their own way.
create function app.places_left(p_event public.events, p_tier_id text default null, p_guest uuid default null) returns integer
language plpgsql stable security definer set search_path = '' as $$
declare
  tier jsonb;
begin
  if p_tier_id is null then
    return case when p_event.is_sold_out then 0
      else coalesce(nullif(p_event.max_attendees, 0), nullif(p_event.capacity, 0)) - p_event.going end;
  end if;
  select t into tier
  from jsonb_array_elements(case jsonb_typeof(p_event.rsvp_tiers) when 'array' then p_event.rsvp_tiers else '[]' end) t
  where t ->> 'id' = p_tier_id;
  return case when tier is null or tier ->> 'sold_out' = 'true' then 0
    else nullif(substring(tier ->> 'capacity', '^[0-9]{1,9}')::integer, 0) - (
      select count(*) from public.event_rsvps a
      where a.event_id = p_event.id and a.tier_id = p_tier_id and a.status in ('going', 'maybe')
        and a.user_id is distinct from p_guest) end;
end $$;

-- Cards, filters and pages tell no price at which nobody gets in any more. So an event notes when a tier is full, closed by its host or
-- free again, and not each answer.
create function app.note_full_tiers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.full_tiers := array(
    select t ->> 'id' from jsonb_array_elements(case jsonb_typeof(new.rsvp_tiers) when 'array' then new.rsvp_tiers else '[]' end) t
    where t ->> 'id' is not null and app.places_left(new, t ->> 'id') <= 0);
  return new;
end $$;
create trigger e_full_tiers before insert or update of rsvp_tiers on events for each row execute function app.note_full_tiers();

create function app.note_full_tier(p_event_id uuid, p_tier_id text) returns void
language sql volatile security definer set search_path = '' as $$
  update public.events e
  set full_tiers = case when p_tier_id = any (e.full_tiers) then array_remove(e.full_tiers, p_tier_id) else e.full_tiers || p_tier_id end
  where e.id = p_event_id and (app.places_left(e, p_tier_id) <= 0) <> (p_tier_id = any (e.full_tiers))
$$;

-- Whom its author has let in or invited, who came through the door or works there is known at an event.
create function app.is_known_at(p_user uuid, p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_let_in(p_event.author_id, p_user)
    or exists (select from public.event_checkins c where c.event_id = p_event.id and c.user_id = p_user)
    or exists (select from public.event_roles r where r.event_id = p_event.id and r.user_id = p_user)
    or exists (
      select from public.notifications n
      where n.recipient_id = p_user and n.type = 'event_invite' and n.event_id = p_event.id);
end $$;

-- Newcomers whom nobody at the event knows could all be the same person. So they leave room for others: half of the places that others
-- have not taken, and half of what is read there. Where a newcomer invites, or the author opened the event to them, all are welcome.
-- Without an event it is about the whole city.
create function app.is_stranger_at(p_user uuid, p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.by_newcomer is not true and p_event.welcomes_newcomers is not true and app.is_newcomer(p_user)
    and (p_event.id is null or p_event.author_id <> p_user and not app.is_known_at(p_user, p_event));
end $$;

-- How many of the event's places, or of a tier's, are left for strangers. Null without a limit.
create function app.strangers_places(p_event public.events, p_tier_id text default null) returns integer
language plpgsql stable security definer set search_path = '' as $$
declare
  free constant integer := app.places_left(p_event, p_tier_id);
  taken integer; -- by newcomers
begin
  if free is null or free <= 0 then
    return free;
  end if;
  select count(*) into taken
  from public.event_rsvps a join public.profiles p on p.id = a.user_id
  where a.event_id = p_event.id and p.created_at > app.newcomers_since()
    and case when p_tier_id is null then a.status = 'going' else a.tier_id = p_tier_id and a.status in ('going', 'maybe') end;
  return greatest((free + taken) / 2 - taken, 0);
end $$;

-- Who has been let in uses their place until the event ends, of a festival on that day.
create function app.uses_place(p_event public.events, p_guest uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.status <> 'cancelled' and (now() between app.door_opens(p_event) and app.event_end(p_event)) is true and exists (
    select from public.event_checkins c
    where c.event_id = p_event.id and c.user_id = p_guest and c.checked_in_at >= app.day_began(p_event));
end $$;

-- And stays in the tier that the door has read, and taken the money for.
create function app.keeps_tier(p_event public.events, p_guest uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.event_rsvps a
    where a.event_id = p_event.id and a.user_id = p_guest and a.status = 'going' and a.tier_id is not null)
    and app.uses_place(p_event, p_guest);
end $$;

-- Could whoever waits take a place? Not if they have left the app or are blocked, are too young since the limit was raised, or are
-- inside with another one.
create function app.may_take_place(p_person public.profiles, p_event public.events) returns boolean
language sql stable
return p_person.deleted_at is null and not app.is_blocked(p_person.id, p_event.author_id)
  and (app.years(p_person.birth_date, null, null) < app.asked_age(p_event)) is not true
  and not app.keeps_tier(p_event, p_person.id);

-- Does somebody wait for a place that others could take?
create function app.waits_as_stranger(p_wait public.event_waitlist) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e join public.profiles p on p.id = p_wait.user_id and app.may_take_place(p, e)
    where e.id = p_wait.event_id and p_wait.left_at is null and app.is_stranger_at(p_wait.user_id, e)
      and least(app.places_left(e), case when p_wait.tier_id is not null then app.places_left(e, p_wait.tier_id) end) > 0);
end $$;

-- At how many coming events with limited places somebody holds one.
create function app.places_held(p_user uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select count(*) from public.event_rsvps a join public.events e on e.id = a.event_id
    where a.user_id = p_user and a.status = 'going' and e.status = 'published' and e.deleted_at is null
      and coalesce(e.ends_on, app.today()) >= app.today() and (a.tier_id is not null or app.places_left(e) is not null));
end $$;

-- Is what is free left to those who were told of it? Everybody may be quicker, but not whoever has changed their mind three times that
-- day: those who wait would be rung all night for a place that is gone when they look.
create function app.is_promised(p_event public.events, p_guest uuid, p_tier_id text default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.used(p_guest::text, 'changed answer ' || p_event.id, '1 day') >= 3
    and app.places_left(p_event, p_tier_id, p_guest) between 1 and (
      select case when bool_or(w.user_id = p_guest) then 0 else count(*) end from public.event_waitlist w -- they were told as well
      where w.event_id = p_event.id and w.left_at is null and app.has_offer(w)
        and case when p_tier_id is null then not app.is_going(p_event.id, w.user_id) else w.tier_id = p_tier_id end);
end $$;

-- Places are given out one at a time: the event row is locked until the answer is stored and counted.
create function app.take_place() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  held record; -- the stored answer, which an upsert is about to change
begin
  select * into event from public.events e where e.id = new.event_id for no key update;
  if event.author_id = new.user_id then
    raise exception 'permission denied: organisers do not answer their own events' using errcode = '42501';
  end if;
  select a.status, a.tier_id into held
  from public.event_rsvps a where a.event_id = new.event_id and a.user_id = new.user_id;

  if auth.uid() = new.user_id and new.status in ('going', 'maybe')
    and (new.status, new.tier_id) is distinct from (held.status, held.tier_id) then
    perform app.require_standing(new.event_id, new.user_id);
  end if;
  if new.status = 'going' and held.status is distinct from 'going' and app.places_left(event) <= 0 then
    raise exception 'permission denied: this event is full' using errcode = '42501';
  elsif new.status = 'going' and held.status is distinct from 'going' and app.is_promised(event, new.user_id)
    or new.status in ('going', 'maybe') and new.tier_id is not null
      and (held.tier_id is distinct from new.tier_id or held.status not in ('going', 'maybe'))
      and app.is_promised(event, new.user_id, new.tier_id)
  then
    raise exception 'permission denied: you gave your place back, and somebody who waits was told of it' using errcode = '42501';
  elsif new.status = 'going' and held.status is distinct from 'going' and auth.uid() = new.user_id
    and (app.places_left(event) is not null or new.tier_id is not null) and app.is_newcomer(new.user_id)
    and app.places_held(new.user_id) >= 3 and not app.is_known_at(new.user_id, event)
  then
    raise exception 'permission denied: new accounts take places at three events, and at more after three days'
      using errcode = '42501';
  elsif auth.uid() = new.user_id and app.is_stranger_at(new.user_id, event) and (
    new.status = 'going' and held.status is distinct from 'going' and app.strangers_places(event) = 0
    or new.status in ('going', 'maybe') and new.tier_id is not null
      and (held.tier_id is distinct from new.tier_id or held.status not in ('going', 'maybe'))
      and app.places_left(event, new.tier_id) > 0 and app.strangers_places(event, new.tier_id) = 0)
  then
    raise exception 'permission denied: new members have taken their half of the free places'
      using errcode = '42501';
  end if;

  -- Whoever comes after all books anew: one who had tapped a dear tier by mistake would have it again.
  if new.status = 'not_going' then
    new.tier_id := null;
  end if;
  if new.tier_id is null or new.status not in ('going', 'maybe')
    or (held.tier_id = new.tier_id and held.status in ('going', 'maybe')) then
    return new;
  end if;
  if app.places_left(event, new.tier_id, new.user_id) <= 0 then
    if tg_op = 'UPDATE' and old.tier_id = new.tier_id then
      new.tier_id := null; -- comes back without asking for the old tier, which is gone by now
    else
      raise exception 'permission denied: this tier is full' using errcode = '42501';
    end if;
  end if;
  return new;
end $$;
create trigger b_place before insert or update on event_rsvps for each row execute function app.take_place();

-- Given back, the place of somebody who is inside would let in one friend after the other at a full event, and one in a cheaper tier
-- as many at its price.
create function app.keep_used_place() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.events e
    where e.id = old.event_id and (old.tier_id is not null or app.places_left(e) is not null) and app.uses_place(e, old.user_id))
  then
    raise exception 'permission denied: you were let in, so your place stays taken' using errcode = '42501';
  end if;
  return coalesce(new, old);
end $$;
create trigger b_used before update on event_rsvps for each row
when (app.is_client() and old.status = 'going' and (new.status <> 'going' or old.tier_id <> coalesce(new.tier_id, '')))
execute function app.keep_used_place();
create trigger b_used_gone before delete on event_rsvps for each row when (app.is_client() and old.status = 'going')
execute function app.keep_used_place();

-- Who answered in hiding stays hidden there, also after showing up again.
create function app.keep_mode() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' and new.status = old.status then
    new.identity_mode := old.identity_mode;
  else
    select p.identity_mode into new.identity_mode from public.profiles p where p.id = new.user_id;
  end if;
  return new;
end $$;
create trigger c_mode before insert on event_rsvps for each row execute function app.keep_mode();
create trigger c_mode_change before update on event_rsvps for each row when (app.is_client()) execute function app.keep_mode();

-- An answer that waited on a phone without a connection gives way to one that another phone gave since.
create function app.time_answer() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.answered_at := case when tg_op = 'UPDATE' and (new.status, new.tier_id) is not distinct from (old.status, old.tier_id)
    then old.answered_at else now() end;
  return new;
end $$;
create trigger d_time before insert or update on event_rsvps for each row when (app.is_client()) execute function app.time_answer();

create function app.count_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more_going integer := coalesce((new.status = 'going')::integer, 0) - coalesce((old.status = 'going')::integer, 0);
  more_answers integer := coalesce((new.status in ('going', 'maybe'))::integer, 0)
    - coalesce((old.status in ('going', 'maybe'))::integer, 0);
begin
  if more_going <> 0 or more_answers <> 0 then
    update public.events e set going = e.going + more_going, rsvp_count = e.rsvp_count + more_answers,
      stands_last = e.stands_last and (more_answers <= 0 or app.is_newcomer(new.user_id))
    where e.id = coalesce(new.event_id, old.event_id);
  elsif (new.status, new.tier_id) is distinct from (old.status, old.tier_id) then
    -- A first "not going" or another ticket tier doesn't change the event's row, whose trigger would send this update.
    perform app.note_news('event:' || coalesce(new.event_id, old.event_id), 'counts');
  end if;
  if more_going <> 0 and exists (
    select from public.event_guests g
    where g.event_id = coalesce(new.event_id, old.event_id) and g.user_id = coalesce(new.user_id, old.user_id))
  then
    perform app.note_news('event:' || coalesce(new.event_id, old.event_id), 'team_counts');
  end if;
  if more_going = 1 then
    perform app.add_activity(new.user_id, 'rsvp_going', e.id, 'event', e.title)
    from public.events e where e.id = new.event_id;
  elsif more_going = -1 then
    -- "Is going to" is true no longer. Where the event itself goes, nobody needs to be asked one by one.
    delete from public.activity_feed a
    where a.actor_id = old.user_id and a.action_type = 'rsvp_going' and a.target_id = old.event_id
      and exists (select from public.events e where e.id = old.event_id);
  end if;
  return null;
end $$;
create trigger count_answer after insert or update or delete on event_rsvps
for each row execute function app.count_answer();

grant select, insert, update, delete on event_waitlist to authenticated;
create policy own on event_waitlist to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy managers_read on event_waitlist for select to authenticated
  using (event_id = any ((select app.managed_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[]));

-- The place in the line is the server's time. Who left and joins again, or changes the line, starts at the back.
create function app.queue_up() returns trigger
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
create trigger queue_up before insert or update on event_waitlist for each row execute function app.queue_up();

-- Nobody waits for a place that they couldn't take: each is told of a free one, and holds it up for an hour.
create function app.refuse_idle_wait() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_standing(new.event_id, new.user_id);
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
create trigger b_standing before insert on event_waitlist
for each row when (app.is_client()) execute function app.refuse_idle_wait();
create trigger tell after insert or delete or update of left_at on event_waitlist
for each row when (pg_trigger_depth() = 0) execute function app.tell_change('places');
create trigger tell_counts after insert or delete or update of left_at on event_waitlist
for each row when (pg_trigger_depth() = 0) execute function app.tell_change('counts');

-- Nobody waits for who has left the app. An hour at night is none: of a place that was told after nine in the evening the next one hears
-- at nine in the morning, unless the event begins before noon. Else it would wake the whole line, one each hour.
create function app.has_offer(p_wait public.event_waitlist) returns boolean
language sql stable
return p_wait.told_at is not null and (p_wait.told_at > now() - interval '1 hour'
    or app.local_time(p_wait.told_at) > (app.local_time() - interval '9 hours')::date + interval '21 hours'
      and exists (select from public.events e where e.id = p_wait.event_id
        and app.local_time(app.event_start(e)) >= (app.local_time() - interval '9 hours')::date + interval '36 hours'))
  and exists (select from public.profiles p where p.id = p_wait.user_id and p.deleted_at is null);

-- Whoever is first in line hears of a place that is free, and has an hour before the next one hears of the same place.
-- Once it is taken, those who came too late stand in the line where they stood. Whoever is going and waits for a better tier needs no
-- other place, also when the event is full or its free places are promised.
create function app.offer_places(p_event_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  line record;
  is_full boolean;
  free integer; -- that nobody has heard of yet, in the whole event
  places integer;
  for_strangers integer;
  told uuid[];
  is_left boolean := false; -- a place that nobody in line could be told of
  host_heard timestamptz;
begin
  if not exists (select from public.event_waitlist w where w.event_id = p_event_id and w.left_at is null) then
    return;
  end if;
  select * into event from public.events e
  where e.id = p_event_id and e.status = 'published' and e.deleted_at is null and not e.auto_hidden for no key update;
  -- A morning's class is over by the afternoon. A party that began at one goes on, and its host may let in more.
  if not found or app.event_end(event) < now() or app.may_be_over(event) and app.clock(event.event_time) < '12:00' then
    return;
  end if;
  is_full := (app.places_left(event) <= 0) is true;
  free := app.places_left(event) - (
    select count(*) from public.event_waitlist w
    where w.event_id = p_event_id and w.left_at is null and app.has_offer(w) and not app.is_going(p_event_id, w.user_id));
  for line in
    select w.tier_id, count(*) filter (where app.has_offer(w) and (not is_full or app.is_going(p_event_id, w.user_id))) as lately
    from public.event_waitlist w
    where w.event_id = p_event_id and w.left_at is null
    group by w.tier_id
    order by min(w.joined_at)
  loop
    places := app.places_left(event, line.tier_id);
    if is_full or places <= 0 then
      update public.event_waitlist w set told_at = null
      where w.event_id = p_event_id and w.tier_id is not distinct from line.tier_id and w.told_at is not null
        and (places <= 0 or not app.is_going(p_event_id, w.user_id));
      continue when places <= 0;
    end if;
    places := least(places - line.lately, case when free > 0 then free end);
    continue when places <= 0;
    for_strangers := least(case when free > 0 then app.strangers_places(event) end,
      case when line.tier_id is not null then app.strangers_places(event, line.tier_id) end);
    with waiting as materialized (
      select w.id, w.joined_at, w.told_at,
        p.created_at > app.newcomers_since() and app.is_stranger_at(w.user_id, event) as is_stranger
      from public.event_waitlist w join public.profiles p on p.id = w.user_id and app.may_take_place(p, event)
      where w.event_id = p_event_id and w.tier_id is not distinct from line.tier_id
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
    select array_agg(next.user_id) into told from next;
    if told is not null then
      free := free - cardinality(told);
      perform app.tell('waitlist', p_event_id, null, told);
    end if;
    is_left := is_left or places > coalesce(cardinality(told), 0);
  end loop;
  -- It is kept from strangers, who may have come to the line while all was full: the host may know them. Of each they hear once, and
  -- of who came after that a day later: this is asked every minute, and a new date would ring them at midnight.
  if is_left and (free > 0) is not false then
    select max(n.created_at) into host_heard
    from (
      select n.event_id, n.type, n.created_at from public.notifications n
      union all
      select t.event_id, t.type, t.created_at from app.thrown_notices t) n
    where n.event_id = p_event_id and n.type = 'newcomers';
    if (host_heard > now() - interval '1 day') is not true and exists (
      select from public.event_waitlist w
      where w.event_id = p_event_id and (w.joined_at <= host_heard) is not true
        and app.has_offer(w) is not true and app.waits_as_stranger(w)) then
      perform app.tell('newcomers', p_event_id);
    end if;
  end if;
end $$;

-- Who has the place they waited for leaves the line, and who doesn't come leaves them all: each free place would be held for them for
-- an hour. Nor are they reminded of it, unless they ask for that afterwards. A place given back goes to the next.
create function app.follow_answer() returns trigger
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
    and (new.status, new.tier_id) is distinct from ('going', old.tier_id) -- takes it again, and gives nothing back
    and exists (select from public.event_waitlist w where w.event_id = answered and w.left_at is null) then
    perform app.use_up(old.user_id::text, 'changed answer ' || answered, '1 day');
  end if;
  perform app.note_full_tier(answered, changed.tier_id)
  from (select old.tier_id union select new.tier_id) changed where changed.tier_id is not null;
  perform app.offer_places(answered);
  -- The numbers of the whole event stand in its row, which is live by itself.
  if has_left or coalesce(new.tier_id, old.tier_id) is not null then
    perform app.note_news('event:' || answered, 'places');
  end if;
  return null;
end $$;
create trigger follow_answer after insert or update or delete on event_rsvps
for each row execute function app.follow_answer();
create trigger tell_own_devices after delete on event_rsvps for each row execute function app.tell_own_devices();

-- What somebody had answered who has left the app, or was removed by a moderator.
create table app.answers_of_gone (
  answer_id uuid primary key references event_rsvps on delete cascade,
  status text not null
);

-- An empty chair helps nobody who waits for one: whoever is gone holds no place, and their ticket opens no door. Should they come back
-- they have it again, if there is still room. Who has been let in is there.
create function app.settle_places(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  answer record;
begin
  -- As if they answered themselves (app.answer_in_turn).
  perform pg_advisory_xact_lock(hashtextextended('answers ' || new.id, 0));
  for answer in
    select a.id, a.status, gone.status as former
    from public.event_rsvps a join public.events e on e.id = a.event_id left join app.answers_of_gone gone on gone.answer_id = a.id
    where a.user_id = new.id and e.deleted_at is null and (app.event_end(e) > now() - interval '6 hours') is not false
      and not exists (select from public.event_checkins c where c.event_id = a.event_id and c.user_id = a.user_id)
    order by a.event_id
  loop
    if new.deleted_at is null then
      begin
        update public.event_rsvps a set status = answer.former
        where a.id = answer.id and a.status = 'cancelled' and answer.former is not null;
      exception when insufficient_privilege then
        null; -- full by now, or not for them any more
      end;
    elsif answer.status in ('going', 'maybe') then
      insert into app.answers_of_gone values (answer.id, answer.status)
      on conflict (answer_id) do update set status = excluded.status;
      update public.event_rsvps a set status = 'cancelled' where a.id = answer.id;
    end if;
  end loop;
  if new.deleted_at is null then
    delete from app.answers_of_gone gone using public.event_rsvps a where a.id = gone.answer_id and a.user_id = new.id;
  end if;
end $$;

create function app.open_tiers(p_tiers jsonb) returns text[]
language sql immutable
return array(
  select t ->> 'id' from jsonb_array_elements(case jsonb_typeof(p_tiers) when 'array' then p_tiers else '[]' end) t
  where t ->> 'sold_out' is distinct from 'true');

create function app.follow_more_places(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  former constant text[] := app.open_tiers(old.rsvp_tiers);
  present constant text[] := app.open_tiers(new.rsvp_tiers);
  in_vain uuid[];
begin
  -- What somebody read of their tier is no longer true when its host has closed it, or opened it again.
  if former <> present then
    delete from public.notifications n using public.event_waitlist w
    where n.event_id = new.id and n.type = 'waitlist' and n.recipient_id = w.user_id and w.event_id = new.id
      and (w.tier_id = any (former)) <> (w.tier_id = any (present));
  end if;
  perform app.offer_places(new.id);
  -- Nobody waits in vain for a place in a tier that is closed.
  if former <> present and new.status = 'published' and new.deleted_at is null and (app.event_end(new) > now()) is not false then
    in_vain := array(
      select w.user_id from public.event_waitlist w
      where w.event_id = new.id and w.left_at is null and w.tier_id = any (former) and w.tier_id <> all (present));
    if in_vain <> '{}' and app.use_up(new.id::text, 'ends lines', '1 day') <= 10 then -- not all night long, nor does opening it again (app.tell)
      perform app.tell('waitlist', new.id, null, in_vain);
    end if;
  end if;
end $$;

grant select, insert, update on ticket_tokens to authenticated;
create policy read on ticket_tokens for select to authenticated
  using (user_id = (select auth.uid()) or app.can_scan_event(event_id));
create policy add on ticket_tokens for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on ticket_tokens for update to authenticated using (app.can_scan_event(event_id));

-- A ticket follows its answer whatever was sent, can't be guessed, and is used once.
create function app.issue_ticket() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    select a.user_id, a.event_id into new.user_id, new.event_id
    from public.event_rsvps a where a.id = new.rsvp_id and a.status = 'going' and a.user_id = coalesce(auth.uid(), a.user_id);
    if not found then
      raise exception 'permission denied: a ticket needs a going answer' using errcode = '42501';
    end if;
    perform app.require_standing(new.event_id, new.user_id);
    new.token_str := encode(extensions.gen_random_bytes(16), 'hex');
    new.used := false;
    new.created_at := now();
    return new;
  end if;
  old.used := old.used or new.used;
  return old;
end $$;
create trigger issue before insert or update on ticket_tokens for each row execute function app.issue_ticket();

-- Likes and saved events

-- Others are told how many, never who: everybody's likes, row by row, would be their evenings.
grant select, insert, delete on event_vibes to authenticated;
create policy own on event_vibes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before insert on event_vibes
for each row when (app.is_client()) execute function app.keep_stored('{}');

create function app.refuse_own_vibe() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.events e where e.id = new.event_id and e.author_id = new.user_id) then
    raise exception 'permission denied: nobody likes the own event' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger b_not_own before insert on event_vibes for each row execute function app.refuse_own_vibe();
create trigger count_row after insert or delete on event_vibes
for each row execute function app.count_row('events', 'vibe_count', 'event_id');

create function app.tell_vibe() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.user_id, 'vibe_sent', e.id, 'event', e.title)
  from public.events e where e.id = new.event_id;
  return null;
end $$;
create trigger tell after insert on event_vibes for each row execute function app.tell_vibe();

grant select, insert, update, delete on saved_events to authenticated;
create policy own on saved_events to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
