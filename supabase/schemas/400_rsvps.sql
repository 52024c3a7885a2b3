-- RSVPs: places, ticket tiers, and the places that newcomers leave free for others.
set search_path = public, extensions;

create table event_rsvps (
  id uuid primary key default gen_random_uuid(), -- part of the ticket code
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  status text not null check (status in ('going','maybe','not_going','cancelled')),
  tier_id text, -- id of a tier of the event
  identity_mode text, -- the user's mode at the time
  created_at timestamptz not null default now(),
  answered_at timestamptz not null default now(), -- since when the RSVP has this status
  unique (event_id, user_id)
);
create index on event_rsvps (event_id, status);
create index on event_rsvps (event_id, tier_id) include (status, user_id) where tier_id is not null;
create index on event_rsvps (user_id, created_at desc);
create index on event_rsvps (event_id, created_at desc) include (status);
-- Used by get_rising_events, which reads only the latest days.
create index on event_rsvps (created_at) include (event_id) where status in ('going', 'maybe');

-- RSVPs of users who deleted their account or were removed by a moderator.
create table app.suspended_rsvps (
  answer_id uuid primary key references event_rsvps on delete cascade,
  status text not null
);
alter publication supabase_realtime add table event_rsvps;

-- Read and write access

alter table event_rsvps enable row level security;
revoke all on event_rsvps from public, anon, authenticated;
grant all on event_rsvps to service_role;
grant select, insert, update, delete on event_rsvps to authenticated;

-- Only friends and the event's team can read single RSVPs: others could download a user's evenings. Friends can't read RSVPs made in ghost
-- or celebrity mode, and the team can't read those of users who blocked them: the guest list shows an alias.
create policy read on event_rsvps for select to authenticated using (
  user_id = (select auth.uid())
  or event_id = any ((select app.team_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[])
  or user_id = any ((select app.readable_friend_ids())::uuid[]) and coalesce(identity_mode, 'public') = 'public');
create policy add on event_rsvps for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_rsvps for update to authenticated using (user_id = (select auth.uid()));
create policy remove on event_rsvps for delete to authenticated using (user_id = (select auth.uid()));
create policy signed_in on event_rsvps as restrictive to authenticated using (not (select app.is_signed_out()));

-- Triggers

create trigger t50_guard before insert or update on event_rsvps
for each row when (app.is_client()) execute function app.guard_columns('{}', 'event_id', 'user_id');
create trigger t62_broadcast_to_own_devices after delete on event_rsvps for each row execute function app.broadcast_to_own_devices();
create trigger t20_queue_score_update after update of status on event_rsvps for each row when (old.status <> new.status)
execute function app.queue_score_update('user_id');
create trigger t20_queue_score_update_delete after delete on event_rsvps for each row execute function app.queue_score_update('user_id');

-- Checked again when a row from before the block gets new content.
create trigger t40_refuse_blocked_pair before insert or update on event_rsvps for each row when (new.status in ('going', 'maybe'))
  execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');

-- Locks a user's RSVPs before anything else: inserts lock the event first and updates the RSVP first, so concurrent ones could deadlock.
create function app.lock_own_rsvps() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('answers ' || auth.uid(), 0));
  return null;
end $$;
create trigger t20_lock_rsvps before insert or update or delete on event_rsvps
for each statement execute function app.lock_own_rsvps();

-- Stores in the event which tiers are full, because lists, filters and event pages hide their prices. So the row changes only when a tier
-- becomes full, closes or reopens, and not with each RSVP.
create function app.store_full_tiers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.full_tiers := array(
    select t ->> 'id' from jsonb_array_elements(case jsonb_typeof(new.rsvp_tiers) when 'array' then new.rsvp_tiers else '[]' end) t
    where t ->> 'id' is not null and app.places_left(new, t ->> 'id') <= 0);
  return new;
end $$;

-- Returns the number of current and coming events with limited places where the user has a place.
create function app.count_held_places(p_user uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select count(*) from public.event_rsvps a join public.events e on e.id = a.event_id
    where a.user_id = p_user and a.status = 'going' and e.status = 'published' and e.deleted_at is null
      and coalesce(e.ends_on, app.today()) >= app.today() and (a.tier_id is not null or app.places_left(e) is not null));
end $$;

-- Returns whether p_guest must leave the free places to notified users on the waitlist. That applies only after changing their mind three
-- times that day: the waitlist would otherwise be notified all night about places that are gone.
create function app.is_reserved_for_waitlist(p_event public.events, p_guest uuid, p_tier_id text default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.quota_used(p_guest::text, 'changed answer ' || p_event.id, '1 day') >= 3
    and app.places_left(p_event, p_tier_id, p_guest) between 1 and (
      select case when bool_or(w.user_id = p_guest) then 0 else count(*) end from public.event_waitlist w -- they were notified as well
      where w.event_id = p_event.id and w.left_at is null and app.has_offer(w)
        and case when p_tier_id is null then not app.is_going(p_event.id, w.user_id) else w.tier_id = p_tier_id end);
end $$;

-- Gives out places one at a time: the event is locked until the RSVP is stored and counted.
create function app.allocate_place() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  stored_rsvp record; -- the stored RSVP, which an upsert is about to change
begin
  select * into event from public.events e where e.id = new.event_id for no key update;
  if event.author_id = new.user_id then
    raise exception 'permission denied: organisers do not answer their own events' using errcode = '42501';
  end if;
  select a.status, a.tier_id into stored_rsvp
  from public.event_rsvps a where a.event_id = new.event_id and a.user_id = new.user_id;

  if auth.uid() = new.user_id and new.status in ('going', 'maybe')
    and (new.status, new.tier_id) is distinct from (stored_rsvp.status, stored_rsvp.tier_id) then
    perform app.require_available_event(new.event_id, new.user_id);
  end if;
  if new.status = 'going' and stored_rsvp.status is distinct from 'going' and app.places_left(event) <= 0 then
    raise exception 'permission denied: this event is full' using errcode = '42501';
  elsif new.status = 'going' and stored_rsvp.status is distinct from 'going' and app.is_reserved_for_waitlist(event, new.user_id)
    or new.status in ('going', 'maybe') and new.tier_id is not null
      and (stored_rsvp.tier_id is distinct from new.tier_id or stored_rsvp.status not in ('going', 'maybe'))
      and app.is_reserved_for_waitlist(event, new.user_id, new.tier_id)
  then
    raise exception 'permission denied: you gave up your place, and it was offered to the waitlist' using errcode = '42501';
  elsif new.status = 'going' and stored_rsvp.status is distinct from 'going' and auth.uid() = new.user_id
    and (app.places_left(event) is not null or new.tier_id is not null) and app.is_newcomer(new.user_id)
    and app.count_held_places(new.user_id) >= 3 and not app.is_known_to_event(new.user_id, event)
  then
    raise exception 'permission denied: new accounts take places at three events, and at more after three days'
      using errcode = '42501';
  elsif auth.uid() = new.user_id and app.is_stranger_to_event(new.user_id, event) and (
    new.status = 'going' and stored_rsvp.status is distinct from 'going' and app.places_left_for_strangers(event) = 0
    or new.status in ('going', 'maybe') and new.tier_id is not null
      and (stored_rsvp.tier_id is distinct from new.tier_id or stored_rsvp.status not in ('going', 'maybe'))
      and app.places_left(event, new.tier_id) > 0 and app.places_left_for_strangers(event, new.tier_id) = 0)
  then
    raise exception 'permission denied: new members have taken their half of the free places'
      using errcode = '42501';
  end if;

  -- Users who return choose a tier again: the old one may have been a mistake.
  if new.status = 'not_going' then
    new.tier_id := null;
  end if;
  if new.tier_id is null or new.status not in ('going', 'maybe')
    or (stored_rsvp.tier_id = new.tier_id and stored_rsvp.status in ('going', 'maybe')) then
    return new;
  end if;
  if app.places_left(event, new.tier_id, new.user_id) <= 0 then
    if tg_op = 'UPDATE' and old.tier_id = new.tier_id then
      new.tier_id := null; -- the user returns without choosing a tier, and the old one is full
    else
      raise exception 'permission denied: this tier is full' using errcode = '42501';
    end if;
  end if;
  return new;
end $$;
create trigger t70_allocate_place before insert or update on event_rsvps for each row execute function app.allocate_place();

-- Refuses to give up the place or tier of a guest who is inside, until the event ends. Otherwise guests could let in one friend after
-- another at a full event, or several at the price of a cheaper tier.
create function app.guard_used_place() returns trigger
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
create trigger t70_guard_used_place before update on event_rsvps for each row
when (app.is_client() and old.status = 'going' and (new.status <> 'going' or old.tier_id <> coalesce(new.tier_id, '')))
execute function app.guard_used_place();
create trigger t70_guard_used_place_delete before delete on event_rsvps for each row when (app.is_client() and old.status = 'going')
execute function app.guard_used_place();

-- Stores the user's identity mode when the status changes: an RSVP made in ghost mode stays hidden after the user leaves that mode.
create function app.keep_rsvp_identity_mode() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' and new.status = old.status then
    new.identity_mode := old.identity_mode;
  else
    select p.identity_mode into new.identity_mode from public.profiles p where p.id = new.user_id;
  end if;
  return new;
end $$;
create trigger t80_keep_identity_mode before insert on event_rsvps for each row execute function app.keep_rsvp_identity_mode();
create trigger t80_keep_identity_mode_update before update on event_rsvps for each row when (app.is_client())
  execute function app.keep_rsvp_identity_mode();

-- Stores when the RSVP last changed. A phone that was offline compares this time, so that its older RSVP doesn't replace a newer one.
create function app.ignore_stale_rsvp() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.answered_at := case when tg_op = 'UPDATE' and (new.status, new.tier_id) is not distinct from (old.status, old.tier_id)
    then old.answered_at else now() end;
  return new;
end $$;
create trigger t90_ignore_stale before insert or update on event_rsvps for each row when (app.is_client())
  execute function app.ignore_stale_rsvp();

create function app.count_rsvp() returns trigger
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
    perform app.queue_broadcast('event:' || coalesce(new.event_id, old.event_id), 'counts');
  end if;
  if more_going <> 0 and exists (
    select from public.event_guests g
    where g.event_id = coalesce(new.event_id, old.event_id) and g.user_id = coalesce(new.user_id, old.user_id))
  then
    perform app.queue_broadcast('event:' || coalesce(new.event_id, old.event_id), 'team_counts');
  end if;
  if more_going = 1 then
    perform app.add_activity(new.user_id, 'rsvp_going', e.id, 'event', e.title)
    from public.events e where e.id = new.event_id;
  elsif more_going = -1 then
    -- Delete the "is going to" entries from the activity feed. If the event itself is deleted, its entries go with it.
    delete from public.activity_feed a
    where a.actor_id = old.user_id and a.action_type = 'rsvp_going' and a.target_id = old.event_id
      and exists (select from public.events e where e.id = old.event_id);
  end if;
  return null;
end $$;
create trigger count_rsvp after insert or update or delete on event_rsvps
for each row execute function app.count_rsvp();

-- Marks removed tiers that have holders as sold out instead: their guests paid, and the tier is printed on the ticket.
create function app.keep_tiers_with_holders() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  tiers jsonb := case jsonb_typeof(new.rsvp_tiers) when 'array' then new.rsvp_tiers else '[]' end;
  tiers_with_holders jsonb;
begin
  select jsonb_agg(t || '{"sold_out": true}' order by index) into tiers_with_holders
  from jsonb_array_elements(case jsonb_typeof(old.rsvp_tiers) when 'array' then old.rsvp_tiers else '[]' end)
    with ordinality listed (t, index)
  where not exists (select from jsonb_array_elements(tiers) kept where kept ->> 'id' = t ->> 'id')
    and exists (
      select from public.event_rsvps a where a.event_id = new.id and a.tier_id = t ->> 'id' and a.status in ('going', 'maybe'));
  if tiers_with_holders is not null then
    new.rsvp_tiers := tiers || tiers_with_holders;
  end if;
  return new;
end $$;

-- Functions

-- Returns the free places of an event or one of its tiers, not counting p_guest's own. Null = no limit; 0 if the tier is closed or removed.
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

create function app.sync_full_tier(p_event_id uuid, p_tier_id text) returns void
language sql volatile security definer set search_path = '' as $$
  update public.events e
  set full_tiers = case when p_tier_id = any (e.full_tiers) then array_remove(e.full_tiers, p_tier_id) else e.full_tiers || p_tier_id end
  where e.id = p_event_id and (app.places_left(e, p_tier_id) <= 0) <> (p_tier_id = any (e.full_tiers))
$$;

-- Returns whether the event knows the user: invited or accepted by the author, checked in, or on the team.
create function app.is_known_to_event(p_user uuid, p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_prior_contact(p_event.author_id, p_user)
    or exists (select from public.event_checkins c where c.event_id = p_event.id and c.user_id = p_user)
    or exists (select from public.event_roles r where r.event_id = p_event.id and r.user_id = p_user)
    or exists (
      select from public.notifications n
      where n.recipient_id = p_user and n.type = 'event_invite' and n.event_id = p_event.id);
end $$;

-- Returns whether the user is a newcomer without a connection to the event; without an event, whether they are a newcomer.
-- - Such users may all be one person, so they get at most half of the free places and half of what is listed.
-- - Events by newcomers, and those that their host opened, welcome all.
create function app.is_stranger_to_event(p_user uuid, p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.by_newcomer is not true and p_event.welcomes_newcomers is not true and app.is_newcomer(p_user)
    and (p_event.id is null or p_event.author_id <> p_user and not app.is_known_to_event(p_user, p_event));
end $$;

-- Returns how many of the event's or tier's places are left for unknown newcomers; null = no limit.
create function app.places_left_for_strangers(p_event public.events, p_tier_id text default null) returns integer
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

-- Returns whether a guest who was checked in still uses the place: until the event ends, at a festival until the day ends.
create function app.uses_place(p_event public.events, p_guest uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.status <> 'cancelled' and (now() between app.door_opening_time(p_event) and app.event_end(p_event)) is true and exists (
    select from public.event_checkins c
    where c.event_id = p_event.id and c.user_id = p_guest and c.checked_in_at >= app.checkin_day_start(p_event));
end $$;

-- Returns whether a guest keeps the tier that was checked and paid at the door.
create function app.keeps_tier(p_event public.events, p_guest uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.event_rsvps a
    where a.event_id = p_event.id and a.user_id = p_guest and a.status = 'going' and a.tier_id is not null)
    and app.uses_place(p_event, p_guest);
end $$;

-- Frees the places of deleted and removed accounts, and invalidates their tickets. If they return, they get the place back if there is one.
-- Guests who are inside keep theirs.
create function app.sync_places_of_user(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  rsvp record;
begin
  -- Lock as for the user's own RSVPs (app.lock_own_rsvps).
  perform pg_advisory_xact_lock(hashtextextended('answers ' || new.id, 0));
  for rsvp in
    select a.id, a.status, suspended.status as former
    from public.event_rsvps a join public.events e on e.id = a.event_id left join app.suspended_rsvps suspended on suspended.answer_id = a.id
    where a.user_id = new.id and e.deleted_at is null and (app.event_end(e) > now() - interval '6 hours') is not false
      and not exists (select from public.event_checkins c where c.event_id = a.event_id and c.user_id = a.user_id)
    order by a.event_id
  loop
    if new.deleted_at is null then
      begin
        update public.event_rsvps a set status = rsvp.former
        where a.id = rsvp.id and a.status = 'cancelled' and rsvp.former is not null;
      exception when insufficient_privilege then
        null; -- full, or not available to the user any more
      end;
    elsif rsvp.status in ('going', 'maybe') then
      insert into app.suspended_rsvps values (rsvp.id, rsvp.status)
      on conflict (answer_id) do update set status = excluded.status;
      update public.event_rsvps a set status = 'cancelled' where a.id = rsvp.id;
    end if;
  end loop;
  if new.deleted_at is null then
    delete from app.suspended_rsvps suspended using public.event_rsvps a where a.id = suspended.answer_id and a.user_id = new.id;
  end if;
end $$;

create function upsert_rsvp(p_event_id uuid, p_user_id uuid, p_status text) returns event_rsvps
language plpgsql set search_path = '' as $$
declare
  rsvp public.event_rsvps;
begin
  perform app.require_self(p_user_id);
  insert into public.event_rsvps (event_id, user_id, status) values (p_event_id, p_user_id, p_status)
  on conflict (event_id, user_id) do update set status = excluded.status
  returning * into rsvp;
  return rsvp;
end $$;

create function upsert_rsvp_tier(p_event_id uuid, p_user_id uuid, p_tier_id text) returns event_rsvps
language plpgsql set search_path = '' as $$
declare
  rsvp public.event_rsvps;
begin
  perform app.require_self(p_user_id);
  insert into public.event_rsvps (event_id, user_id, status, tier_id) values (p_event_id, p_user_id, 'going', p_tier_id)
  on conflict (event_id, user_id) do update set status = excluded.status, tier_id = excluded.tier_id
  returning * into rsvp;
  return rsvp;
end $$;

create function remove_rsvp(p_event_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.event_rsvps a where a.event_id = p_event_id and a.user_id = p_user_id;
  return true;
end $$;

-- Returns how many users hold a place in each tier and wait on each waitlist ('' = any place), and the caller's position.
create function event_places(p_event_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object(
      'taken', coalesce((
        select jsonb_object_agg(tier.tier_id, tier.total)
        from (select a.tier_id, count(*) as total from public.event_rsvps a
              where a.event_id = p_event_id and a.tier_id is not null and a.status in ('going', 'maybe')
              group by a.tier_id) tier), '{}'),
      'waiting', coalesce((
        select jsonb_object_agg(coalesce(waiting.tier_id, ''), waiting.total)
        from (select w.tier_id, count(*) as total from public.event_waitlist w
              where w.event_id = p_event_id and w.left_at is null group by w.tier_id) waiting), '{}'),
      'own_tier', (
        select a.tier_id from public.event_rsvps a
        where a.event_id = p_event_id and a.user_id = auth.uid() and a.status in ('going', 'maybe')),
      'own_line', (
        select coalesce(w.tier_id, '') from public.event_waitlist w
        where w.event_id = p_event_id and w.user_id = auth.uid() and w.left_at is null))
    -- Only for the host, who may know these newcomers.
    || case when app.is_event_author(p_event_id) then jsonb_build_object('strangers', (
        select count(*) from public.event_waitlist w where w.event_id = p_event_id and app.waits_as_stranger(w)))
      else '{}' end);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function upsert_rsvp, upsert_rsvp_tier, remove_rsvp, event_places from public, anon, authenticated;
grant execute on function event_places to anon, authenticated, service_role;
grant execute on function upsert_rsvp, upsert_rsvp_tier, remove_rsvp to authenticated, service_role;
