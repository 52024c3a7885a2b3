-- Tickets, the guest list and the check-in at the venue's entrance.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

create table ticket_tokens (
  id uuid primary key default gen_random_uuid(),
  rsvp_id uuid not null references event_rsvps on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  token_str text not null,
  used boolean not null default false,
  created_at timestamptz not null default now(),
  unique (token_str),
  unique (rsvp_id)
);
create index on ticket_tokens (user_id, created_at desc);
create index on ticket_tokens (event_id);

-- A guest checked in by the event's team. It stays when the event is deleted, because it counts for the guest's weekly streak.
create table event_checkins (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade, -- the guest, never the staff member
  event_id uuid references events on delete set null,
  created_at timestamptz not null default now(), -- at a festival the first day
  checked_in_at timestamptz not null default now(), -- at a festival the latest day
  city text, -- from the event
  identity_mode text, -- of the RSVP, or the stricter one at the time of the check-in
  unique (event_id, user_id)
);
create index on event_checkins (event_id, checked_in_at desc);
create index on event_checkins (user_id, created_at desc);

-- The check-in of an earlier festival day that a later one replaced: undoing the later one restores it.
create table app.replaced_checkins (
  checkin_id uuid primary key references event_checkins on delete cascade,
  checked_in_at timestamptz not null,
  identity_mode text
);

-- The event's title and price when it was suspended, because the host may change them, for example to other payment details. `involved`:
-- who performed there or shared a lift; users who were tagged later can't read the event.
create table app.suspended_event_snapshots (
  event_id uuid primary key references events on delete cascade,
  words jsonb not null,
  involved uuid[] not null
);
alter publication supabase_realtime add table event_checkins;

-- Read and write access

alter table ticket_tokens enable row level security;
alter table event_checkins enable row level security;
revoke all on ticket_tokens, event_checkins from public, anon, authenticated;
grant all on ticket_tokens, event_checkins to service_role;
grant select, insert, update on ticket_tokens to authenticated;

-- Only `secure_check_in`, `check_in_attendee` and `undo_check_in` write this table.
grant select on event_checkins to authenticated;

create policy read on ticket_tokens for select to authenticated
  using (user_id = (select auth.uid()) or app.can_scan_event(event_id));
create policy add on ticket_tokens for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on ticket_tokens for update to authenticated using (app.can_scan_event(event_id));
create policy read on event_checkins for select to authenticated using (
  user_id = (select auth.uid())
  or event_id = any ((select app.team_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[])
  or checked_in_at > now() - interval '24 hours' and coalesce(identity_mode, 'public') = 'public'
    and user_id = any ((select app.readable_friend_ids())::uuid[]));
create policy signed_in on event_checkins as restrictive to authenticated using (not (select app.is_signed_out()));

-- Triggers

create trigger t60_broadcast after insert or delete on event_checkins for each row execute function app.broadcast_change('door');
create trigger t61_broadcast_presence after insert or delete on event_checkins for each row execute function app.broadcast_change('counts');

-- Creates the ticket's code on the server: it belongs to the RSVP, can't be guessed and works once.
create function app.issue_ticket() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    select a.user_id, a.event_id into new.user_id, new.event_id
    from public.event_rsvps a where a.id = new.rsvp_id and a.status = 'going' and a.user_id = coalesce(auth.uid(), a.user_id);
    if not found then
      raise exception 'permission denied: only guests who are going have a ticket' using errcode = '42501';
    end if;
    perform app.require_available_event(new.event_id, new.user_id);
    new.token_str := encode(extensions.gen_random_bytes(16), 'hex');
    new.used := false;
    new.created_at := now();
    return new;
  end if;
  old.used := old.used or new.used;
  return old;
end $$;
create trigger t90_set_code before insert or update on ticket_tokens for each row execute function app.issue_ticket();

-- Refuses check-ins of guests who aren't going, and all of them while the door is closed.
create function app.check_admission() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  select case when p.identity_mode = 'ghost' or a.identity_mode = 'public' then p.identity_mode else a.identity_mode end
  into new.identity_mode
  from public.event_rsvps a join public.profiles p on p.id = a.user_id
  where a.event_id = new.event_id and a.user_id = new.user_id and a.status = 'going'
  for share of a; -- locked: if the RSVP were withdrawn now, the place would be used twice
  if not found then
    raise exception 'permission denied: this person is not going' using errcode = '42501';
  end if;
  if auth.uid() is not null then
    perform app.require_open_door(new.event_id, new.user_id);
    if exists (select from public.events e where e.id = new.event_id and app.door_opening_time(e) > now()) then
      raise exception 'permission denied: the door opens on the day of the event' using errcode = '42501';
    end if;
  end if;
  select e.city into new.city from public.events e where e.id = new.event_id;
  new.created_at := now();
  new.checked_in_at := now();
  return new;
end $$;
create trigger t90_check_admission before insert on event_checkins for each row execute function app.check_admission();

create function app.add_admission_stamp() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode);
  return null;
end $$;
create trigger t50_add_stamp after insert on event_checkins for each row execute function app.add_admission_stamp();

-- Functions

-- Returns how many guests were checked in: today, or on all days once the event is over.
create function app.count_checked_in_guests(p_event_id uuid) returns bigint
language sql stable set search_path = '' as $$
  select count(*) from public.event_checkins c
  where c.event_id = p_event_id and c.checked_in_at >= (select app.checkin_day_start(e) from public.events e where e.id = p_event_id)
$$;

-- Returns how many people attended: checked in, touched down, or both. Door staff count too, although nobody checks them in.
create function app.event_attendance_count(p_event_id uuid) returns bigint
language sql stable security definer set search_path = '' as $$
  select (select count(*) from app.anonymous_departures u where u.event_id = p_event_id) + count(*)
  from (
    -- `union all` and `group by`: joining both tables took seconds with thousands of rows.
    select attendee.user_id, bool_or(attendee.touched_down) as touched_down
    from (
      select c.user_id, true as touched_down from public.live_checkins c where c.event_id = p_event_id
      union all
      select a.user_id, false from public.event_checkins a where a.event_id = p_event_id
      union all
      select r.user_id, false from public.event_roles r
      join public.event_rsvps g on g.event_id = r.event_id and g.user_id = r.user_id and g.status = 'going'
      where r.event_id = p_event_id and r.role in ('co_host', 'moderator', 'scanner')
        and exists (select from public.event_checkins a where a.event_id = p_event_id)) attendee
    group by attendee.user_id) person
  -- Calculate aliases only if guests have disappeared.
  where person.touched_down or not exists (select from app.anonymous_departures u where u.event_id = p_event_id)
    or app.derive_pseudonym((select s.value from app.secrets s where s.name = 'pseudonyms'), person.user_id, 'left ' || p_event_id)
      not in (select u.alias from app.anonymous_departures u where u.event_id = p_event_id)
$$;

-- Returns whether the event's team sees a guest by name. Until everybody is home it does, even in ghost mode. Afterwards only if the guest
-- is publicly named: old guest lists would reveal later names and pictures.
create function app.is_guest_named(p_guest public.profiles, p_is_on boolean) returns boolean
language sql stable
return p_is_on or app.is_publicly_named(p_guest.identity_mode, null, p_guest.is_beacon_active, p_guest.beacon_expires_at)
  or p_guest.id = auth.uid();

-- Returns the code of an RSVP's ticket. Its last part is a signature, so that nobody else can create one.
create function app.ticket_code(p_event_id uuid, p_user_id uuid, p_answer_id text) returns text
language sql stable security definer set search_path = '' as $$
  select format('rararudezuz://%s/%s/%s/', p_event_id, p_user_id, p_answer_id) || left(encode(extensions.hmac(
    p_event_id::text || p_user_id::text || p_answer_id, s.value, 'sha256'), 'hex'), 32)
  from app.secrets s where s.name = 'tickets'
$$;

create function generate_ticket_token(p_rsvp_id uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  rsvp public.event_rsvps;
begin
  select * into rsvp from public.event_rsvps a
  where a.id = p_rsvp_id and a.user_id = auth.uid() and a.status = 'going';
  if rsvp.id is null then
    raise exception 'permission denied: you are not going to this event' using errcode = '42501';
  end if;
  perform app.require_open_door(rsvp.event_id, rsvp.user_id);
  return app.ticket_code(rsvp.event_id, rsvp.user_id, rsvp.id::text);
end $$;

-- Returns the code of the caller's ticket, or null if the door is closed to them.
create function app.open_ticket_code(p_event_id uuid, p_answer_id uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.require_open_door(p_event_id, auth.uid());
  return app.ticket_code(p_event_id, auth.uid(), p_answer_id::text);
exception when insufficient_privilege then
  return null;
end $$;

-- Returns the id under which a guest appears at the door if the staff may not see the name: the guest's own id would lead to it.
create function app.guest_door_id(p_user uuid, p_event_id uuid) returns uuid
language sql stable security definer set search_path = ''
return app.pseudonym(p_user, 'door of ' || p_event_id);

create function app.store_suspended_event_snapshot(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  delete from app.suspended_event_snapshots h where h.event_id = new.id;
  if new.auto_hidden then
    insert into app.suspended_event_snapshots
    values (new.id, jsonb_build_object('title', new.title, 'price', new.price, 'rsvp_tiers', new.rsvp_tiers), array(
      select coalesce(g.user_id, p.user_id)
      from public.event_guests g left join public.players p on p.id = g.player_id and g.tags_account
      where g.event_id = new.id
      union
      select c.driver_id from public.event_carpools c where c.event_id = new.id
      union
      select r.rider_id from public.event_carpool_requests r where r.event_id = new.id));
  end if;
end $$;

-- Returns the caller's tickets, nearest event first, with the codes of those for the coming week: phones store them in case there is no
-- signal at the door. For a suspended event:
-- - Tickets show the title and price from before, no pictures, but the current time and place.
-- - Users with a "maybe" RSVP, performers, drivers and riders get it as well, because they are notified when the event moves. Users with a
--   block between them and the host don't.
create function own_tickets(p_event_id uuid default null)
returns table (id uuid, event_id uuid, user_id uuid, status text, tier_id text, created_at timestamptz, performs boolean, code text,
  events jsonb)
language sql stable security definer set search_path = '' as $$
  select a.id, a.event_id, auth.uid(), a.status, a.tier_id, a.created_at,
    a.status = 'performs' or exists (select from public.event_guests g where g.event_id = a.event_id and g.user_id = auth.uid()),
    case when a.status = 'going' and e.event_date <= app.today() + 8 and e.ends_on >= app.today() - 1 then
      app.open_ticket_code(a.event_id, a.id) end,
    (jsonb_build_object('id', e.id, 'title', e.title, 'event_date', e.event_date, 'event_time', e.event_time, 'end_date', e.end_date,
      'end_time', e.end_time, 'venue_name', e.venue_name, 'address', e.address, 'city', e.city, 'lat', e.lat, 'lon', e.lon,
      'price', e.price, 'rsvp_tiers', e.rsvp_tiers, 'status', e.status, 'auto_hidden', e.auto_hidden,
      'age_restriction', e.age_restriction, 'min_age', e.min_age)
    || case when e.auto_hidden then jsonb_build_object('event_time', left(e.event_time, 5), 'end_time', left(e.end_time, 5),
        'venue_name', app.mask_phone_numbers(e.venue_name), 'address', app.mask_phone_numbers(e.address), 'city',
        app.mask_phone_numbers(e.city))
        || coalesce(snapshot.words, '{}')
      else jsonb_build_object('poster_mode', e.poster_mode, 'media', e.media, 'media_urls', e.media_urls, 'cover_url', e.cover_url,
        'image_url', e.image_url, 'cover_image', e.cover_image, 'category', e.category, 'category_color', e.category_color) end)
      - case a.status when 'going' then '{}' else '{price,rsvp_tiers}' end::text[]
  from (
    select r.id, r.event_id, r.status, r.tier_id, r.created_at from public.event_rsvps r
    where r.user_id = auth.uid() and r.status in ('going', 'maybe')
    union all
    (select distinct on (part.event_id) part.id, part.event_id, part.status, null, part.created_at
    from (
      select g.id, g.event_id, 'performs' as status, g.created_at from public.event_guests g
      where g.user_id = auth.uid()
        or g.tags_account and g.player_id = any (array(select p.id from public.players p where p.user_id = auth.uid()))
      union all
      select c.id, c.event_id, 'rides', c.created_at from public.event_carpools c where c.driver_id = auth.uid()
      union all
      select r.id, r.event_id, 'rides', r.created_at from public.event_carpool_requests r
      where r.rider_id = auth.uid() and r.status <> 'declined') part
    where not exists (
      select from public.event_rsvps r where r.event_id = part.event_id and r.user_id = auth.uid() and r.status in ('going', 'maybe'))
    order by part.event_id, part.status)) a
  join public.events e on e.id = a.event_id left join app.suspended_event_snapshots snapshot on snapshot.event_id = e.id
  where e.deleted_at is null and (not e.auto_hidden or app.is_suspended(e))
    and (a.status = 'going' or e.auto_hidden and (a.status = 'maybe' or auth.uid() = any (snapshot.involved))
      and not app.is_blocked(auth.uid(), e.author_id))
    and (p_event_id is null or e.id = p_event_id)
  -- Coming events before past ones, nearest first, so that tonight's ticket is always included.
  order by coalesce(e.ends_on < app.today() - 1, false), greatest(e.event_date - app.today(), app.today() - e.ends_on)
  limit 100
$$;

-- Checks in a guest. Result:
-- - `admission_id`: equals `p_id` if this attempt admitted the guest, also when it is repeated after a lost response. After half an hour it
--   doesn't, or a phone that retries would admit copies of the ticket all night.
-- - `admitted_at`: the time of the check-in.
-- - `refusal`: why the guest isn't admitted.
-- - `tier`: what the guest booked and pays.
-- - `door`: how many guests are in.
create function app.check_in_guest(p_id uuid, p_answer public.event_rsvps) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  admission uuid := (
    select c.id from public.event_checkins c
    where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id) and not app.was_earlier_event_day(c.event_id, c.checked_in_at));
  earlier public.event_checkins;
  refusal text;
begin
  if admission is null and p_answer.status = 'going' then
    begin
      delete from public.event_checkins c
      where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id) and app.was_earlier_event_day(c.event_id, c.checked_in_at)
      returning c.* into earlier;
      -- On conflict with any key: a concurrent retry brings its own id.
      insert into public.event_checkins (id, event_id, user_id) values (p_id, p_answer.event_id, p_answer.user_id)
      on conflict do nothing;
      select c.id into admission from public.event_checkins c
      where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id);
      if earlier.id is not null then
        -- The streak counts the week of the first night, so that a festival doesn't lose one.
        update public.event_checkins c set created_at = earlier.created_at where c.id = admission;
        insert into app.replaced_checkins values (admission, earlier.checked_in_at, earlier.identity_mode) on conflict do nothing;
      end if;
    exception when insufficient_privilege then
      refusal := sqlerrm;
    end;
  end if;
  return (
    select jsonb_build_object(
      'user_id', shown.id, 'username', case when shown.id = p.id then p.username else app.ghost_alias(shown.id) end,
      'avatar_url', case when shown.id = p.id then p.avatar_url end, 'vibe_score', case when shown.id = p.id then p.vibe_score end,
      'status', p_answer.status,
      'admission_id', case when came.checked_in_at < now() - interval '30 minutes' then p_answer.id else admission end,
      'admitted_at', came.checked_in_at, 'refusal', refusal,
      'tier', (
        -- Performers pay nothing. The door staff see under which name they were tagged.
        select case when act.name is not null
          then t || jsonb_build_object('price', 0, 'name', concat_ws(' · ', t ->> 'name', 'here as ' || act.name)) else t end
        from public.events e
        cross join jsonb_array_elements(case jsonb_typeof(e.rsvp_tiers) when 'array' then e.rsvp_tiers else '[]' end) t
        cross join lateral (select min(coalesce(g.guest_name, 'a guest')) as name from public.event_guests g where g.event_id = e.id and g.user_id = p.id) act
        where e.id = p_answer.event_id and t ->> 'id' = p_answer.tier_id limit 1),
      'door', app.count_checked_in_guests(p_answer.event_id))
    from public.profiles p
    left join public.event_checkins came on came.id = admission
    cross join lateral (select case when app.has_blocked_me(p.id) or not app.is_guest_named(p, app.are_lifts_needed(p_answer.event_id))
      then app.guest_door_id(p.id, p_answer.event_id) else p.id end as id offset 0) shown
    where p.id = p_answer.user_id);
end $$;

create function app.require_scanner(p_event_id uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not app.can_scan_event(p_event_id) then
    raise exception 'permission denied: not your door' using errcode = '42501';
  end if;
end $$;

-- Checks in a guest by a scanned ticket; null if the guest deleted the RSVP. Invalid tickets get an error before the guest list is read:
-- otherwise made-up ones would reveal who comes, including users who have blocked the caller.
create function secure_check_in(p_id uuid, p_event_id uuid, p_user_id uuid, p_ticket text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  shown constant text := split_part(p_ticket, '/', 5);
  rsvp public.event_rsvps;
begin
  perform app.require_scanner(p_event_id);
  select * into rsvp from public.event_rsvps a where a.event_id = p_event_id and a.user_id = p_user_id;
  if (p_ticket = app.ticket_code(p_event_id, p_user_id, shown)) is not true or rsvp.id::text <> shown then
    raise exception 'permission denied: this ticket is not valid here' using errcode = '42501';
  elsif rsvp.id is null then
    return null;
  end if;
  return app.check_in_guest(p_id, rsvp);
end $$;

-- Returns the reference that guests can read out if a code can't be scanned: the beginning of the RSVP's id.
create function app.ticket_reference(p_answer_id uuid) returns text
language sql immutable
return left(p_answer_id::text, 8);

-- Removes the sign that users type before a name or reference.
create function app.parse_guest_search(p_text text) returns text
language sql immutable
return lower(btrim(regexp_replace(left(coalesce(p_text, ''), 100), '^\s*(ref:|[@#])', '', 'i')));

-- Checks in a guest by typed text: the full username, a ticket's reference, or a part that only one guest's username contains; null if no
-- guest matches.
-- - Users who have blocked the caller match by the alias on the guest list.
-- - Their full name matches only while the door is open: earlier it would reveal that they come, and letter by letter their new name.
create function check_in_attendee(p_id uuid, p_event_id uuid, p_text text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  typed text := app.parse_guest_search(p_text);
  found uuid[];
  blockers uuid[] := app.blocker_ids();
  is_on constant boolean := app.are_lifts_needed(p_event_id);
begin
  perform app.require_scanner(p_event_id);
  if typed = '' then
    return null;
  end if;
  -- Try the full username first, which an index finds.
  select array[a.id] into found from public.event_rsvps a join public.profiles p on p.id = a.user_id
  where a.event_id = p_event_id and lower(p.username) = typed
    and (a.user_id <> all (blockers) and app.is_guest_named(p, is_on) or not exists (
      select from public.events e
      where e.id = p_event_id and (app.door_opening_time(e) > now() or app.event_end(e) < now() - interval '6 hours')));
  if found is null then
    with hits as (
      select a.id, app.ticket_reference(a.id) = typed as is_reference
      from public.event_rsvps a
      -- `offset 0`: look up profiles per guest instead of scanning the table.
      cross join lateral (
        select coalesce(app.ghost_alias(app.guest_alias(profile, p_event_id, is_on, blockers)), profile.username) as name
        from public.profiles profile where profile.id = a.user_id offset 0) p
      where a.event_id = p_event_id
        and (app.matches_username(p.name, typed) or app.ticket_reference(a.id) = typed))
    select array_agg(h.id) into found from hits h where h.is_reference = (select bool_or(best.is_reference) from hits best);
  end if;
  if cardinality(found) = 1 then
    return (select app.check_in_guest(p_id, a) from public.event_rsvps a where a.id = found[1]);
  elsif exists (select from public.event_rsvps a where a.id = any (found) and a.status = 'going') then
    raise exception 'invalid input: several guests match. Choose one from the list' using errcode = '22023';
  end if;
  return null;
end $$;

-- Undoes a check-in and returns how many guests are in. `p_checked_in_at` identifies it: a device with an outdated list can't undo a newer
-- one. Restores an earlier festival day's check-in, and deletes a stamp that only this one granted.
create function undo_check_in(p_event_id uuid, p_rsvp_id uuid, p_checked_in_at timestamptz) returns bigint
language plpgsql security definer set search_path = '' as $$
declare
  undone public.event_checkins;
  earlier app.replaced_checkins;
begin
  perform app.require_scanner(p_event_id);
  select c.* into undone
  from public.event_rsvps a join public.event_checkins c on c.event_id = a.event_id and c.user_id = a.user_id
  where a.id = p_rsvp_id and a.event_id = p_event_id and c.checked_in_at = p_checked_in_at
  for update of c;
  if undone.id is null then -- undone already, for example by a request whose response was lost
    return app.count_checked_in_guests(p_event_id);
  elsif exists (select from public.events e where e.id = p_event_id and app.event_end(e) < now() - interval '6 hours')
    or app.was_earlier_event_day(p_event_id, undone.checked_in_at)
  then
    raise exception 'permission denied: only check-ins of today can be undone' using errcode = '42501';
  end if;
  select r.* into earlier from app.replaced_checkins r where r.checkin_id = undone.id;
  if earlier.checkin_id is not null then
    delete from app.replaced_checkins r where r.checkin_id = undone.id;
    update public.event_checkins c set checked_in_at = earlier.checked_in_at, identity_mode = earlier.identity_mode
    where c.id = undone.id;
    perform app.queue_broadcast('event:' || p_event_id, 'door', undone.id);
    perform app.queue_broadcast('event:' || p_event_id, 'counts', undone.id);
  else
    delete from public.event_checkins c where c.id = undone.id;
    delete from public.event_stamps s
    where s.event_id = p_event_id and s.user_id = undone.user_id and s.touched_down_at is null
      and not exists (select from public.live_checkins t where t.event_id = s.event_id and t.user_id = s.user_id);
    update public.events e set here_count = present.total
    from (select app.count_here(o) as total from public.events o where o.id = p_event_id offset 0) present
    where e.id = p_event_id and e.here_count <> present.total;
  end if;
  return app.count_checked_in_guests(p_event_id);
end $$;

-- Returns the alias under which a user appears on the guest list; null if they appear by name.
create function app.guest_alias(p_guest public.profiles, p_event_id uuid, p_is_on boolean, p_blockers uuid[]) returns uuid
language sql stable
return case when p_guest.id = any (p_blockers) or not app.is_guest_named(p_guest, p_is_on) then app.guest_door_id(p_guest.id, p_event_id) end;

-- Returns the guest list for the door staff: all RSVPs, newest first, and who is in. 'going' includes guests who changed their RSVP after
-- their check-in. The next page begins after the RSVP of `p_before` with the id `p_after`.
create function guest_list(
  p_event_id uuid, p_text text default '', p_status text default null, p_before timestamptz default null,
  p_after uuid default null, p_limit integer default 50)
returns table (
  id uuid, user_id uuid, username text, avatar_url text, status text, created_at timestamptz, checked_in_at timestamptz,
  city text, display_name text)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  typed text := app.parse_guest_search(p_text);
  blockers uuid[] := app.blocker_ids();
  is_on constant boolean := app.are_lifts_needed(p_event_id);
  today constant timestamptz := (select app.checkin_day_start(e) from public.events e where e.id = p_event_id);
  matching uuid[];
begin
  perform app.require_scanner(p_event_id);
  if typed <> '' then
    -- Look them up together: one by one, in the order of their RSVPs, thousands of guests take three times as long.
    matching := array(
      select guest.id
      from (
        select p.id, p.username, app.guest_alias(p, p_event_id, is_on, blockers) as alias from public.profiles p
        where p.id = any (array(select a.user_id from public.event_rsvps a where a.event_id = p_event_id)) offset 0) guest
      where app.matches_username(case when guest.alias is null then guest.username else app.ghost_alias(guest.alias) end, typed));
  end if;
  return query
  select a.id, coalesce(p.alias, a.user_id), case when p.alias is null then p.username else app.ghost_alias(p.alias) end,
    case when p.alias is null then p.avatar_url end, a.status, a.created_at, case when c.checked_in_at >= today then c.checked_in_at end,
    case when p.alias is null and p.is_open then p.city end, case when p.alias is null then p.display_name end
  from public.event_rsvps a
  cross join lateral (
    select profile.username, profile.display_name, profile.avatar_url, profile.city,
      app.guest_alias(profile, p_event_id, is_on, blockers) as alias,
      app.is_publicly_named(profile.identity_mode, null, profile.is_beacon_active, profile.beacon_expires_at) as is_open
    from public.profiles profile where profile.id = a.user_id offset 0) p
  left join public.event_checkins c on c.event_id = a.event_id and c.user_id = a.user_id
  where a.event_id = p_event_id
    and (p_status is null or a.status = p_status or p_status = 'going' and c.checked_in_at >= today)
    and (typed = '' or a.user_id = any (matching) or app.ticket_reference(a.id) = typed)
    and (p_before is null or (a.created_at, a.id) < (p_before, p_after))
  order by a.created_at desc, a.id desc
  limit least(greatest(p_limit, 0), 1000);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  generate_ticket_token, own_tickets, secure_check_in, check_in_attendee, undo_check_in, guest_list
from public, anon, authenticated;
grant execute on function generate_ticket_token, own_tickets, secure_check_in, check_in_attendee, undo_check_in, guest_list
to authenticated, service_role;
grant execute on function app.event_attendance_count to anon, authenticated;
