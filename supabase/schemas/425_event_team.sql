-- An event's team (co-hosts, moderators, scanners) and its updates for guests.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

create table event_roles (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null references profiles on delete cascade, -- the only foreign key to profiles: joins need no hint
  role text not null check (role in ('co_host', 'moderator', 'scanner', 'vip_manager')),
  granted_by uuid default auth.uid() references auth.users on delete set null,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_roles (user_id, role, created_at desc);
create index on event_roles (granted_by);

-- An update by the event's team.
-- Columns marked "unused" belong to the public data model; the app doesn't use them.
create table event_updates (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  author_id uuid not null default auth.uid() references profiles on delete cascade,
  message text, -- the same text as body
  body text,
  content text, -- unused
  update_type text not null default 'general', -- free key, two vocabularies
  media_url text,
  is_pinned boolean not null default false,
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_updates (event_id, created_at desc);
create index on event_updates (author_id);

alter publication supabase_realtime add table event_roles, event_updates;

-- Read and write access

alter table event_roles enable row level security;
alter table event_updates enable row level security;
revoke all on event_roles, event_updates from public, anon, authenticated;
grant all on event_roles, event_updates to service_role;
grant select on event_updates to anon, authenticated;
grant select on event_roles to authenticated;

-- Only the event's author can add team members, and has no role in the team.
-- - Members must have an RSVP for the event: strangers would otherwise be notified with any title. "Maybe" suffices, because the event may
--   be full.
-- - Nobody joins a suspended event, because its team can read the new text.
grant insert, delete on event_roles to authenticated;

-- Managers post updates under their own name, pin them and delete them. The text can't be changed after it was sent.
grant insert, delete, update (is_pinned) on event_updates to authenticated;

-- Roles are private: they would reveal where somebody works on Fridays.
create policy "assignees and hosts read roles" on event_roles for select to authenticated
  using (user_id = (select auth.uid()) or app.is_event_author(event_id));
create policy "hosts create roles" on event_roles for insert to authenticated
  with check (app.is_event_author(event_id) and granted_by = (select auth.uid()) and user_id <> (select auth.uid())
    and exists (
      select from event_rsvps a
      where a.event_id = event_roles.event_id and a.user_id = event_roles.user_id and a.status in ('going', 'maybe'))
    and not exists (select from events e where e.id = event_roles.event_id and e.auto_hidden));
create policy "hosts delete roles" on event_roles for delete to authenticated
  using (app.is_event_author(event_id));
-- Updates are readable with the event. Withheld ones are readable only by their author, as they may contain a phone number.
create policy read on event_updates for select
  using ((not withheld or author_id = (select auth.uid())) and (exists (select from events e where e.id = event_updates.event_id) or event_id = any ((select app.team_event_ids())::uuid[])));
create policy "managers post updates" on event_updates for insert to authenticated
  with check (author_id = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers pin updates" on event_updates for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove updates" on event_updates for delete to authenticated
  using (app.can_manage_event(event_id));

-- Triggers

-- The team counts as attending (app.event_attendance_count).
create trigger t61_broadcast_counts after insert or delete on event_roles for each row execute function app.broadcast_change('counts');
create trigger t62_broadcast_to_own_devices after delete on event_roles for each row execute function app.broadcast_to_own_devices();
create trigger join_next_nights after insert on event_roles for each row when (app.is_client())
execute function app.join_next_nights();
create trigger leave_next_nights after delete on event_roles for each row when (app.is_client())
execute function app.leave_next_nights();

-- Runs only for callers who can manage the event. The policies refuse all others: an error from here would tell them of other users'
-- blocks.
create trigger t40_refuse_blocked_host before insert on event_roles for each row when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger t60_broadcast after insert or delete on event_updates for each row execute function app.broadcast_change('updates');
create trigger t30_refuse_foreign_pictures after insert or update of media_url on event_updates for each row
  execute function app.refuse_foreign_pictures();

-- Stores the text in both columns, because two screens use different ones.
create function app.fill_event_update() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.message := coalesce(nullif(btrim(new.message), ''), nullif(btrim(new.body), ''));
  new.body := coalesce(nullif(btrim(new.body), ''), new.message);
  if new.message is null then
    raise exception 'invalid input: an update needs a text' using errcode = '22023';
  end if;
  if app.is_client() then
    new.created_at := now();
    new.withheld := false;
  end if;
  return new;
end $$;
create trigger t50_guard before insert on event_updates for each row execute function app.fill_event_update();

-- Refuses updates that nobody would get, so that the author knows. Safety messages are sent anyway, with a standard text.
create function app.refuse_update_without_recipients() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.events e
    where e.id = new.event_id and e.auto_hidden and not (new.update_type = 'safety' and app.is_suspended(e)))
  then
    raise exception 'permission denied: this Yolv is hidden for now, so nobody would be notified' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t70_require_recipients before insert on event_updates for each row when (app.is_client())
  execute function app.refuse_update_without_recipients();

-- Notifies the new team member in the same transaction: the host's phone at a crowded event may not manage another request.
create function app.notify_of_role() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform public.notify_cohost_invite(new.event_id, new.user_id, auth.uid());
  return null;
end $$;
create trigger t62_notify_of_role after insert on event_roles for each row when (app.is_client()) execute function app.notify_of_role();

-- Notifies the host when a team member no longer goes. The argument is the user's column.
create function app.notify_of_team_absence() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  changed constant jsonb := case tg_op when 'DELETE' then to_jsonb(old) else to_jsonb(new) end;
begin
  perform app.notify_of_team_gaps((changed ->> tg_argv[0])::uuid, (changed ->> 'event_id')::uuid, (changed ->> 'blocked_id')::uuid);
  return null;
end $$;

-- Deletes the notifications "isn't coming" when a guest comes after all, for example after a wrong tap. The next change notifies again, a
-- few times a day at most.
create function app.withdraw_team_absence() returns trigger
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
  if parts <> '{}' and app.consume_quota(new.user_id::text, 'comes after all ' || new.event_id, '1 day') <= 5 then
    delete from public.notifications n
    where n.event_id = new.event_id and n.subject_id = any (parts) and n.type in ('team_gap', 'lift_doubt')
      and n.recipient_id <> new.user_id;
    delete from app.dismissed_notifications t
    where t.event_id = new.event_id and t.subject_id = any (parts) and t.type in ('team_gap', 'lift_doubt')
      and t.recipient_id <> new.user_id;
  end if;
  return null;
end $$;

-- Notifies a removed team member, so that they don't come early. Limited per day, however many nights the host posts.
create function app.notify_removed_team_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n where n.event_id = old.event_id and n.subject_id = old.id and n.type = 'event_role';
  if app.consume_quota(old.user_id::text, 'sent away by ' || auth.uid(), '1 day') <= 5 then
    perform app.notify('role_over', old.id);
  end if;
  return old;
end $$;
create trigger notify_removed_team_member before delete on event_roles for each row when (app.is_client())
  execute function app.notify_removed_team_member();

-- Notifies followers of an update, and all guests if it changes their plans.
create function app.notify_of_update() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    -- Waits while guests are being notified, so that the next statement finds all notifications.
    delete from app.notification_fanout_queue u where u.subject_id = old.id;
    delete from public.notifications n where n.event_id = old.event_id and n.subject_id = old.id and n.type = 'event_update';
  elsif exists (select from public.events e where e.id = new.event_id and app.has_many_guests(e)) then
    insert into app.notification_fanout_queue (subject_id, kind) values (new.id, 'event_update');
  else
    perform app.notify('event_update', new.id);
  end if;
  return null;
end $$;
create trigger t61_notify_followers after insert or delete on event_updates for each row execute function app.notify_of_update();

-- Functions

-- Notifies a new team member. The text and role come from the stored row; p_event_title is ignored.
create function notify_cohost_invite(
  p_event_id uuid, p_invitee_id uuid, p_inviter_id uuid, p_event_title text default null
) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_inviter_id);
  return public.send_notification('event_role',
    (select r.id from public.event_roles r where r.event_id = p_event_id and r.user_id = p_invitee_id)) > 0;
end $$;

-- Returns an event's team to its author, by name or alias.
create function event_team(p_event_id uuid)
returns table (id uuid, user_id uuid, role text, username text, avatar_url text)
language sql stable security definer set search_path = '' as $$
  select r.id, r.user_id, r.role, case when shown.named then p.username else app.ghost_alias(app.guest_door_id(p.id, p_event_id)) end,
    case when shown.named then p.avatar_url end
  from public.event_roles r join public.profiles p on p.id = r.user_id and p.deleted_at is null
  cross join lateral (select app.is_guest_named(p, app.are_lifts_needed(p_event_id)) as named offset 0) shown
  where r.event_id = p_event_id and app.is_event_author(p_event_id)
  order by r.created_at, r.id
$$;

-- Returns the updates of an event's team, newest first.
create function updates_at(p_event_id uuid)
returns table (id uuid, message text, update_type text, created_at timestamptz, is_mine boolean, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select u.id, u.message, u.update_type, u.created_at, u.author_id is not distinct from auth.uid(), app.visible_name(u.author_id)
  from public.event_updates u
  where u.event_id = p_event_id and (not u.withheld or u.author_id = auth.uid())
    and app.can_see_event(p_event_id)
  order by u.created_at desc limit 30
$$;

-- Notifies the host when a team member or performer deletes the account, blocks the host or isn't going any more. Not for strangers who
-- never agreed: it would reveal the block. Claiming the card that tagged them counts as agreement.
create function app.notify_of_team_gaps(p_user uuid, p_event uuid default null, p_host uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.notify('team_gap', part.id)
  from (
    select distinct on (commitment.event_id) commitment.id
    from (
      select r.id, r.event_id, 1 as rank, false as took_card from public.event_roles r where r.user_id = p_user
      union all
      select g.id, g.event_id, 2, p.created_by = g.added_by
      from public.event_guests g left join public.players p on p.id = g.player_id where g.user_id = p_user) commitment
    join public.events e on e.id = commitment.event_id and (app.event_end(e) > now()) is not false
    where (p_event is null or e.id = p_event)
      and (p_host is null or e.author_id = p_host and (commitment.took_card or app.has_prior_contact(p_user, p_host) or exists (
        select from public.event_rsvps a where a.user_id = p_user and a.status in ('going', 'maybe')
          and (a.event_id = e.id or commitment.rank = 1 and a.event_id in (select night.id from app.nights_of(e.id) night)))))
    order by commitment.event_id, commitment.rank) part;
end $$;

-- Deletes the notifications that a user isn't coming when the account is restored, unless the user had declined.
create function app.delete_team_gap_notifications(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using (
    select r.id, r.event_id from public.event_roles r where r.user_id = new.id
    union all
    select g.id, g.event_id from public.event_guests g where g.user_id = new.id) part
  where n.event_id = part.event_id and n.subject_id = part.id and n.type = 'team_gap' and not exists (
    select from public.event_rsvps a where a.event_id = part.event_id and a.user_id = new.id and a.status not in ('going', 'maybe'));
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function notify_cohost_invite, event_team, updates_at from public, anon, authenticated;
grant execute on function updates_at to anon, authenticated, service_role;
grant execute on function notify_cohost_invite, event_team to authenticated, service_role;
