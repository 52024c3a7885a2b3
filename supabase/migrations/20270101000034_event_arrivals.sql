-- Who is there: Touch Downs are one's own word, admissions the door's.
set search_path = public, extensions;

grant select, insert, update, delete on live_checkins to authenticated;
-- Friends and the event's team see who is there tonight, not where somebody used to be: functions answer for earlier days.
create policy read on live_checkins for select to authenticated using (
  user_id = (select auth.uid())
  or checked_in_at > now() - interval '24 hours' and coalesce(identity_mode, 'public') = 'public' and (
    user_id = any ((select app.open_friend_ids())::uuid[])
    or event_id = any ((select app.team_event_ids())::uuid[]) and app.shows_whereabouts(user_id)));
create policy add on live_checkins for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on live_checkins for update to authenticated using (user_id = (select auth.uid()));
create policy remove on live_checkins for delete to authenticated using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on live_checkins
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');

-- A Touch Down counts from when the door opens until the event's end, by the time of the tap, which a phone without a
-- connection tells up to a day later. Phones allow 2 km with a finer position than the one they send.
create function app.require_presence(p_touchdown public.live_checkins) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  event public.events;
begin
  perform app.require_standing(p_touchdown.event_id, p_touchdown.user_id, p_touchdown.checked_in_at);
  select * into event from public.events e where e.id = p_touchdown.event_id;
  if p_touchdown.checked_in_at < app.door_opens(event) then
    raise exception 'permission denied: this event has not begun' using errcode = '42501';
  elsif p_touchdown.checked_in_at < now() - interval '24 hours' then
    raise exception 'permission denied: this Touch Down is more than a day old' using errcode = '42501';
  elsif num_nulls(event.lat, event.lon, p_touchdown.lat, p_touchdown.lon) = 0
    and app.distance_km(event.lat, event.lon, p_touchdown.lat, p_touchdown.lon) > 3 then
    raise exception 'permission denied: you need to be at the venue to Touch Down' using errcode = '42501';
  end if;
end $$;

-- Positions are stored to about 1 km, and not at all while the person is hidden, or where the event itself has no place: those who
-- touch down at a stream do so at home.
create function app.settle_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.checked_in_at := least(coalesce(new.checked_in_at, now()), now());
  -- The stricter mode counts: a phone without a connection doesn't know that its owner went into hiding on another one.
  if new.identity_mode is null or new.identity_mode not in ('public', 'ghost', 'celebrity')
    or new.identity_mode <> 'ghost' and new.user_id = auth.uid() and (tg_op = 'INSERT' or new.checked_in_at > old.checked_in_at) then
    select case when new.identity_mode = 'celebrity' and p.identity_mode <> 'ghost' then 'celebrity' else p.identity_mode end
    into new.identity_mode from public.profiles p where p.id = new.user_id;
  end if;
  -- It waited on a phone while its owner disappeared: it no longer says where they are.
  if (tg_op = 'INSERT' or new.checked_in_at > old.checked_in_at) and exists (
    select from public.profiles p
    where p.id = new.user_id and new.checked_in_at <= (p.before_panic ->> 'at')::timestamptz
  ) then
    return null;
  end if;
  if auth.uid() = new.user_id
    and (tg_op = 'INSERT' or (new.checked_in_at, new.lat, new.lon) is distinct from (old.checked_in_at, old.lat, old.lon)) then
    perform app.require_presence(new);
  end if;
  if new.expires_at is not null then
    select least(new.expires_at, app.event_end(e) + interval '1 day') into new.expires_at
    from public.events e where e.id = new.event_id;
  end if;
  if app.is_out_in_the_open(new.user_id, new.identity_mode)
    and exists (select from public.events e where e.id = new.event_id and num_nulls(e.lat, e.lon) = 0) then
    new.lat := round(new.lat::numeric, 2);
    new.lon := round(new.lon::numeric, 2);
  else
    new.lat := null;
    new.lon := null;
  end if;
  return new;
end $$;
create trigger b_settle before insert or update on live_checkins
for each row execute function app.settle_touchdown();

-- One on a later day, after the first has run out, or by somebody who is back from another place, takes the place of the first. It is
-- its owner's to change, as their own rights have it.
create function app.touch_down_again() returns trigger
language plpgsql set search_path = '' as $$
begin
  update public.live_checkins c
  set (checked_in_at, expires_at, lat, lon, identity_mode) = (new.checked_in_at, new.expires_at, new.lat, new.lon, new.identity_mode)
  where c.event_id = new.event_id and c.user_id = new.user_id
    and (app.was_earlier_day(c.event_id, c.checked_in_at, new.checked_in_at)
      or new.checked_in_at > app.here_until(c.checked_in_at, c.expires_at) or exists (
      select from public.live_checkins away
      where away.user_id = c.user_id and away.checked_in_at > c.checked_in_at and away.checked_in_at < new.checked_in_at));
  return case when not found then new end;
end $$;
-- Behind those that refuse somebody.
create trigger a_z_again before insert on live_checkins for each row execute function app.touch_down_again();

-- The first Touch Down of each day, once a later one has taken its place: by it people are found whom somebody lost sight of that day
-- (who_was_there).
create table app.earlier_touchdowns (
  event_id uuid,
  user_id uuid,
  day date,
  checked_in_at timestamptz not null,
  identity_mode text,
  primary key (event_id, user_id, day),
  foreign key (event_id, user_id) references live_checkins (event_id, user_id) on delete cascade
);
create index on app.earlier_touchdowns (checked_in_at desc);

create function app.keep_earlier_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.earlier_touchdowns
  values (old.event_id, old.user_id, app.night(old.checked_in_at), old.checked_in_at, old.identity_mode)
  on conflict do nothing;
  return null;
end $$;
create trigger keep_earlier after update on live_checkins for each row
when (new.checked_in_at > old.checked_in_at) execute function app.keep_earlier_touchdown();

-- Nobody is at two places: the later Touch Down ends the earlier one, whichever arrives first. The events' rows are locked
-- in one order: two who change places would wait for each other otherwise.
create function app.leave_last_place() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  others uuid[] := array(
    select c.event_id from public.live_checkins c
    where c.user_id = new.user_id and c.event_id <> new.event_id and c.checked_in_at > now() - interval '6 hours'
      and app.is_here(c.checked_in_at, c.expires_at));
begin
  if cardinality(others) = 0 then
    return new;
  end if;
  perform from public.events e where e.id = new.event_id or e.id = any (others) order by e.id for no key update;
  update public.live_checkins c set expires_at = new.checked_in_at
  where c.user_id = new.user_id and c.event_id = any (others) and c.checked_in_at <= new.checked_in_at;
  select least(new.expires_at, min(c.checked_in_at)) into new.expires_at from public.live_checkins c
  where c.user_id = new.user_id and c.event_id = any (others) and c.checked_in_at > new.checked_in_at;
  return new;
end $$;
create trigger c_leave_last_place before insert on live_checkins
for each row execute function app.leave_last_place();
create trigger c_leave_last_place_again before update on live_checkins
for each row when (new.checked_in_at > old.checked_in_at) execute function app.leave_last_place();

-- How long a Touch Down says that somebody is there: nobody stays for more than six hours without a new one.
create function app.here_until(p_since timestamptz, p_expires_at timestamptz) returns timestamptz
language sql stable
return least(coalesce(p_expires_at, p_since + interval '3 hours'), p_since + interval '6 hours');

create function app.is_here(p_since timestamptz, p_expires_at timestamptz) returns boolean
language sql stable
return coalesce(app.here_until(p_since, p_expires_at) > now(), false);

-- A number that falls in the second in which somebody disappears would say that they were there. So they go on counting for as long
-- as their Touch Down would have lasted, under an id that leads to nobody.
create table app.unseen_leavers (
  event_id uuid references events on delete cascade,
  alias uuid,
  until timestamptz not null,
  primary key (event_id, alias)
);

-- Everybody who is at an event, once each, whether they touched down, were let in at the door, or both. An admission says so for as
-- long as a Touch Down, wherever its holder goes on to: a number that fell here as another rose there would tell where to.
create function app.count_here(p_event public.events) returns integer
language sql stable security definer set search_path = '' as $$
  with unseen as materialized (select u.alias from app.unseen_leavers u where u.event_id = p_event.id and u.until > now())
  select ((select count(*) from unseen) + count(*))::integer
  from (
    select c.user_id from public.live_checkins c
    where c.event_id = p_event.id and app.is_here(c.checked_in_at, c.expires_at)
    union
    select a.user_id from public.event_checkins a
    where a.event_id = p_event.id and (select app.event_end(p_event)) > now()
      and a.checked_in_at > (select greatest(now() - interval '6 hours', app.door_opens(p_event))) -- the night may have been put off since
  ) person
  -- Aliases are worked out only where somebody has left.
  where not exists (select from unseen)
    or app.pseudonym_by((select s.value from app.secrets s where s.name = 'pseudonyms'), person.user_id, 'left ' || p_event.id)
      not in (select u.alias from unseen u)
$$;

create function app.count_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_here integer := app.is_here(new.checked_in_at, new.expires_at)::integer;
  was_here integer := app.is_here(old.checked_in_at, old.expires_at)::integer;
  more integer := case tg_op when 'INSERT' then 1 when 'DELETE' then -1 else 0 end;
begin
  if tg_op = 'DELETE' and exists (
    select from public.profiles p where p.id = old.user_id and (p.before_panic ->> 'at')::timestamptz = now())
  then
    insert into app.unseen_leavers
    select e.id, app.pseudonym(old.user_id, 'left ' || e.id), app.here_until(old.checked_in_at, old.expires_at)
    from public.events e where e.id = old.event_id;
    return null;
  elsif tg_op = 'INSERT' then
    delete from app.unseen_leavers u
    where u.event_id = new.event_id and u.alias = app.pseudonym(new.user_id, 'left ' || new.event_id)
    returning 0, (u.until > now())::integer into more, was_here;
    more := coalesce(more, 1);
    was_here := coalesce(was_here, 0);
  end if;
  -- Whom the door let in was counted by the last minute's jobs: a scan waits for no other at the event's row.
  if is_here <> was_here and exists (
    select from public.event_checkins a
    where a.event_id = coalesce(new.event_id, old.event_id) and a.user_id = coalesce(new.user_id, old.user_id)
      and a.checked_in_at > now() - interval '6 hours'
      and a.checked_in_at < (select j.ran_at from app.job_runs j where j.name = 'run_jobs'))
  then
    is_here := was_here;
  end if;
  if more <> 0 or is_here <> was_here then
    update public.events e
    set touchdown_count = e.touchdown_count + more, here_count = greatest(e.here_count + is_here - was_here, 0)
    where e.id = coalesce(new.event_id, old.event_id);
  end if;
  return null;
end $$;
create trigger count_touchdown after insert or update or delete on live_checkins
for each row when (current_setting('app.counts_together', true) is distinct from 'on') execute function app.count_touchdown();

-- Whoever disappears leaves several events at once. Their rows are locked in one order: two who leave the same places
-- would wait for each other otherwise.
create function app.leave_in_order() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e
  where e.id in (select c.event_id from public.live_checkins c where c.user_id = auth.uid())
  order by e.id for no key update;
  return null;
end $$;
create trigger leave_in_order before delete on live_checkins
for each statement execute function app.leave_in_order();
-- Whoever takes a Touch Down back leaves the open pages soon. Who else comes or goes may take a while to show in a crowd. Of those who
-- disappear app.tell_hiding tells, where strangers could read that they are there: everybody hears at this moment that they hide.
create function app.tell_gone() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from public.profiles p where p.id = old.user_id and (p.before_panic ->> 'at')::timestamptz = now()) then
    perform app.note_news('event:' || old.event_id, 'presence', old.id);
  end if;
  return null;
end $$;
create trigger tell after delete or update of identity_mode on live_checkins for each row execute function app.tell_gone();
create trigger tell_arrival after insert or update of checked_in_at, expires_at on live_checkins
for each row execute function app.tell_change('arrivals');

-- Who goes into hiding, or stands across a new block, leaves the lists that stand open. Events speak up where a name stands that
-- strangers may read, and nowhere else: those that do when one blocks somebody would be all their evenings.
create function app.tell_lists(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.note_news('event:' || known.event_id, known.kind)
  from (
    select c.event_id, 'presence' as kind from public.live_checkins c
    where c.user_id = p_user and c.checked_in_at > now() - interval '6 hours' and c.identity_mode is distinct from 'ghost'
    union
    select r.event_id, 'guests' from public.event_rsvps r join public.events e on e.id = r.event_id
    where r.user_id = p_user and r.status = 'going' and e.ends_on >= app.today() - 1
      and r.identity_mode is distinct from 'ghost') known;
end $$;

create function app.tell_hiding(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  -- A child's name stands before friends alone. Their page goes for strangers at this moment: the event that speaks up is where they are.
  if app.is_child(new.id) then
    return;
  end if;
  if old.share_events and old.is_discoverable or new.share_events and new.is_discoverable then
    perform app.tell_lists(new.id);
  end if;
  perform app.tell_words(new.id);
end $$;

create function app.tell_block() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  block public.user_blocks := coalesce(new, old);
begin
  perform app.tell_words(p.id), case when p.share_events and p.is_discoverable then app.tell_lists(p.id) end
  from public.profiles p
  where p.id in (block.blocker_id, block.blocked_id) and p.deleted_at is null and not app.is_child(p.id)
    and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at);
  return null;
end $$;
create trigger tell_block after insert or delete on user_blocks for each row execute function app.tell_block();

-- The second star makes a match, and both hear of it. One at a time: two at the same instant would miss each other.
create function app.tell_match() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended(
    'stars of ' || least(new.from_user_id, new.to_user_id) || greatest(new.from_user_id, new.to_user_id), 0));
  if exists (
    select from public.path_stars s
    where s.from_user_id = new.to_user_id and s.to_user_id = new.from_user_id and s.event_id = new.event_id)
  then
    perform app.note_news('event:' || new.event_id, 'presence');
  end if;
  return null;
end $$;
create trigger tell_match after insert on path_stars for each row when (new.event_id is not null)
execute function app.tell_match();

-- A keepsake of every event somebody was at, by the own word or by the door's.
create function app.add_stamp(p_user_id uuid, p_event_id uuid, p_mode text, p_touched_down_at timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_stamps as s (
    user_id, event_id, title, venue_name, city, category, stamp_color, identity_mode, touched_down_at)
  select p_user_id, e.id, e.title, e.venue_name, e.city, e.category, e.category_color, p_mode, p_touched_down_at
  from public.events e where e.id = p_event_id
  on conflict (user_id, event_id) do update set touched_down_at = excluded.touched_down_at
  where excluded.touched_down_at is not null;
end $$;

-- With a Touch Down that is taken back goes its stamp, unless the door let the person in, or it is of an earlier day. Where the event
-- itself is gone, its host took nobody's night.
create function app.take_back_stamp() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from public.events e where e.id = old.event_id and e.author_id <> app.nobody())
    or exists (
      select from public.event_stamps s
      where s.event_id = old.event_id and s.user_id = old.user_id and app.night(s.touched_down_at) < app.night(old.checked_in_at))
  then
    return null;
  end if;
  if exists (select from public.event_checkins c where c.event_id = old.event_id and c.user_id = old.user_id) then
    update public.event_stamps s set touched_down_at = null where s.event_id = old.event_id and s.user_id = old.user_id;
  else
    delete from public.event_stamps s where s.event_id = old.event_id and s.user_id = old.user_id;
  end if;
  return null;
end $$;
create trigger take_back_stamp after delete on live_checkins for each row execute function app.take_back_stamp();

create function app.renew_stamp() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode, new.checked_in_at);
  return null;
end $$;
-- An exhibition that is visited again weeks later keeps the night that was counted.
create trigger renew_stamp after update on live_checkins for each row
when (new.checked_in_at <> old.checked_in_at and app.night(new.checked_in_at) <= app.night(old.checked_in_at))
execute function app.renew_stamp();

-- What a Touch Down leaves behind: a stamp, the way from the last one, and news for the crew.
create function app.follow_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
begin
  select * into event from public.events e where e.id = new.event_id;
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode, new.checked_in_at);

  insert into public.user_paths (user_id, origin_lat, origin_lon, dest_lat, dest_lon)
  select new.user_id, origin.lat, origin.lon, event.lat, event.lon
  from (
    select e.lat, e.lon
    from public.live_checkins c join public.events e on e.id = c.event_id
    where c.user_id = new.user_id and c.id <> new.id and c.checked_in_at <= new.checked_in_at
    order by c.checked_in_at desc
    limit 1) origin
  where origin.lat is not null and origin.lon is not null and event.lat is not null and event.lon is not null;

  if app.is_out_in_the_open(new.user_id, new.identity_mode) then
    perform app.add_activity(new.user_id, 'check_in', event.id, 'event', event.title);
  end if;
  return null;
end $$;
create trigger follow_touchdown after insert on live_checkins
for each row execute function app.follow_touchdown();

-- Admissions: the door's word

-- Written by `secure_check_in` and `check_in_attendee` alone.
grant select on event_checkins to authenticated;
create policy read on event_checkins for select to authenticated using (
  user_id = (select auth.uid())
  or event_id = any ((select app.team_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[])
  or checked_in_at > now() - interval '24 hours' and coalesce(identity_mode, 'public') = 'public'
    and user_id = any ((select app.open_friend_ids())::uuid[]));

-- Only people who are going get in, while the door is open.
create function app.admit() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  select case when p.identity_mode = 'ghost' or a.identity_mode = 'public' then p.identity_mode else a.identity_mode end
  into new.identity_mode
  from public.event_rsvps a join public.profiles p on p.id = a.user_id
  where a.event_id = new.event_id and a.user_id = new.user_id and a.status = 'going'
  for share of a; -- given back at this moment, the place would be used twice
  if not found then
    raise exception 'permission denied: this person has no going answer' using errcode = '42501';
  end if;
  if auth.uid() is not null then
    perform app.require_door(new.event_id, new.user_id);
    if exists (select from public.events e where e.id = new.event_id and app.door_opens(e) > now()) then
      raise exception 'permission denied: the door opens on the day of the event' using errcode = '42501';
    end if;
  end if;
  select e.city into new.city from public.events e where e.id = new.event_id;
  new.created_at := now();
  new.checked_in_at := now();
  return new;
end $$;
create trigger admit before insert on event_checkins for each row execute function app.admit();
create trigger tell after insert or delete on event_checkins for each row execute function app.tell_change('door');
create trigger tell_came after insert or delete on event_checkins for each row execute function app.tell_change('counts');

create function app.stamp_admission() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode);
  return null;
end $$;
create trigger stamp after insert on event_checkins for each row execute function app.stamp_admission();

-- Others see them through passport().
grant select on event_stamps to authenticated;
create policy own on event_stamps for select to authenticated using (user_id = (select auth.uid()));
