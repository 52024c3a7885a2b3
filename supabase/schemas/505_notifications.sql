-- Notifications and the activity feed: who is notified of what, and once a day for the same thing.
set search_path = public, extensions;

create table notifications (
  id uuid primary key default gen_random_uuid(),
  recipient_id uuid not null references profiles on delete cascade,
  actor_id uuid references profiles on delete set null, -- null = the system or the event's team
  event_id uuid references events on delete set null,
  type text not null,
  subject_id uuid, -- the row it refers to
  title text not null default '',
  body text not null default '',
  data jsonb not null default '{}',
  read boolean not null default false,
  is_silent boolean not null default false, -- listed without a push
  pushed_at timestamptz, -- delivered to the push service, or stored for a user without a phone
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on notifications (recipient_id, created_at desc);
create index notifications_unread_idx on notifications (recipient_id) where not read;
create index on notifications (actor_id) where actor_id is not null;
create index notifications_unpushed_idx on notifications (created_at) where pushed_at is null;
create index on notifications (event_id, created_at desc) where event_id is not null;

-- Activities of other users, ready to display.
create table activity_feed (
  id bigint generated always as identity primary key, -- grows with time; pages ask for ids below the last one
  recipient_id uuid not null references profiles on delete cascade,
  actor_id uuid references auth.users on delete cascade,
  action_type text not null, -- rsvp_going, vibe_sent, check_in, new_reel, new_event
  target_id uuid,
  target_type text, -- event, reel
  target_title text,
  actor_username text,
  actor_avatar text,
  read boolean not null default false,
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on activity_feed (recipient_id, id desc);
create index activity_feed_unread_idx on activity_feed (recipient_id) where not read;
create index on activity_feed (actor_id);

-- Notifications to thousands of guests. catch_up() sends them afterwards, so that the host doesn't wait. The latest one about an event
-- replaces earlier ones.
create table app.notification_fanout_queue (
  id bigint generated always as identity primary key,
  subject_id uuid not null, -- the event, or the row it refers to; no foreign key, which would block changes to it
  kind text not null,
  since timestamptz not null default now(),
  caller_id uuid, -- the user who caused it, where that decides the recipients
  sender_id uuid -- p_sender of app.notify
);
alter publication supabase_realtime add table notifications, activity_feed;

-- Read and write access

alter table notifications enable row level security;
alter table activity_feed enable row level security;
revoke all on notifications, activity_feed from public, anon, authenticated;
grant all on notifications, activity_feed to service_role;

-- Only server functions create notifications; recipients mark them as read and delete them. Those from blocked users and deleted accounts
-- aren't readable, except about jobs, and neither are those about roles and invitations at events that can't be opened any more.
grant select, delete, update (read) on notifications to authenticated;
grant select on activity_feed to authenticated;

create policy "recipients read" on notifications for select to authenticated
  using (recipient_id = (select auth.uid()) and not withheld
    and (actor_id is null or type = any ((select app.job_notification_types())::text[])
      or actor_id not in (select b.blocked_id from user_blocks b where b.blocker_id = (select auth.uid()))
        and actor_id not in (select app.deleted_user_ids()))
    and (type not in ('event_role', 'event_invite') or exists (select from events e where e.id = event_id)));
create policy "recipients mark" on notifications for update to authenticated
  using (recipient_id = (select auth.uid()));
create policy "recipients delete" on notifications for delete to authenticated
  using (recipient_id = (select auth.uid()));
create policy signed_in on notifications as restrictive to authenticated using (not (select app.is_signed_out()));

-- Returns whether an entry may still be shown. Checked at each read, because ghost mode and blocks also hide earlier entries. New events
-- and reels are shown to followers only, because their current title would otherwise be a message to strangers.
create function app.can_see_activity(p_action text, p_actor uuid) returns boolean
language sql stable
return case
  when p_action in ('new_event', 'new_reel') and not exists (
    select from public.follows f where f.follower_id = auth.uid() and f.following_id = p_actor) then false
  when p_action in ('check_in', 'rsvp_going') then app.can_see_location(p_actor)
  when p_action in ('vibe_sent', 'new_reel') then app.can_see_name(p_actor)
  else not app.is_blocked(p_actor, auth.uid()) and not app.is_pending_deletion(p_actor) end;

-- Titles of suspended and deleted events aren't shown.
create policy "recipients read" on activity_feed for select to authenticated
  using (recipient_id = (select auth.uid()) and not withheld and not (select app.is_pending_deletion())
    and app.can_see_activity(action_type, actor_id)
    and (target_type is distinct from 'event' or (select true from events e where e.id = target_id)));
create policy signed_in on activity_feed as restrictive to authenticated using (not (select app.is_signed_out()));

-- Triggers

-- Marks the notification of a message as read when its conversation is read, and removes the text of deleted messages.
create function app.sync_message_notification() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.notifications n
  set read = true, body = case when new.deleted_at is null then n.body else '' end
  where n.recipient_id = new.recipient_id and n.type = 'message' and n.subject_id = new.id
    and (not n.read or new.deleted_at is not null);
  return null;
end $$;
create trigger t50_sync_notification after update on messages for each row
  when ((old.read_at is null and new.read_at is not null) or (old.deleted_at is null and new.deleted_at is not null))
  execute function app.sync_message_notification();

-- Functions

-- Adds an activity for the event's author and up to 200 friends; likes are for the author only. Nothing is added while the user's location
-- is private, and repeated actions are added once.
create function app.add_activity(
  p_actor uuid, p_action text, p_target_id uuid, p_target_type text, p_title text
) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  written integer;
begin
  if not app.is_location_public(p_actor) or not app.claim_reward(p_actor, 'told:' || p_action, p_target_id) then
    return 0;
  end if;
  insert into public.activity_feed
    (recipient_id, actor_id, action_type, target_id, target_type, target_title, actor_username, actor_avatar)
  select recipient.id, p_actor, p_action, p_target_id, p_target_type, p_title, actor.username, actor.avatar_url
  from public.profiles actor
  cross join lateral (
    select e.author_id as id from public.events e where p_target_type = 'event' and e.id = p_target_id
    union
    (select fan.follower_id from public.follows fan
     join public.follows back on back.follower_id = p_actor and back.following_id = fan.follower_id
     where fan.following_id = p_actor and p_action <> 'vibe_sent'
     order by fan.created_at desc
     limit 200)
  ) recipient
  where actor.id = p_actor and recipient.id <> p_actor and not app.is_blocked(recipient.id, p_actor);
  get diagnostics written = row_count;
  return written;
end $$;

-- Returns the event's current title: an event's guests have too many friends to update each entry.
create function present_title(activity_feed) returns text
language sql stable as $$
  select coalesce((select e.title from events e where $1.target_type = 'event' and e.id = $1.target_id), $1.target_title)
$$;

-- Updates the name in earlier notifications after a rename. Not while the user isn't publicly named, and not for users whom they have
-- blocked, who would learn the new name.
create function app.rename_in_notifications(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  former constant text := replace(old.username, '.', '\.') || '(?= |$)';
begin
  if not app.is_publicly_named(new.identity_mode, null, new.is_beacon_active, new.beacon_expires_at) then
    return;
  end if;
  update public.activity_feed a set actor_username = new.username where a.actor_id = new.id and a.actor_username <> new.username;
  if new.username = old.username then -- no rename: the user is publicly named again
    return;
  end if;
  with affected as (
    select n.id from public.notifications n where n.actor_id = new.id
    union all -- sent by the app to the other side, so without an actor
    select n.id from public.service_bookings b join public.notifications n on n.recipient_id = b.client_id and n.subject_id = b.id
    where b.provider_id = new.id
    union all
    select n.id from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    join public.notifications n on n.recipient_id in (r.rider_id, c.driver_id) and n.recipient_id <> new.id and n.subject_id = r.id
    where new.id in (r.rider_id, c.driver_id)
  ), renamed as (
    select n.id,
      regexp_replace(n.title, case when n.type in ('echo', 'gift', 'profile_view') then '^' else '(?<=@)' end || former, new.username) as title,
      case when n.type in ('event_invite', 'lift_seat', 'lift_doubt')
        then regexp_replace(n.body, '(?<=^@?)' || former, new.username) else n.body end as body
    from public.notifications n
    where n.id in (select t.id from affected t)
      and n.recipient_id not in (select b.blocked_id from public.user_blocks b where b.blocker_id = new.id))
  update public.notifications n set title = r.title, body = r.body
  from renamed r where n.id = r.id and (n.title, n.body) <> (r.title, r.body);
end $$;

-- Returns whether an event has too many followers to notify at once. catch_up() notifies them afterwards, one message a second.
create function app.has_many_followers(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.event_followers f where f.event_id = p_event_id offset 2000)
    or exists (select from public.sport_event_followers f where f.event_id = p_event_id offset 2000);
end $$;

create function app.has_many_guests(p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.rsvp_count + p_event.vibe_count > 300 or app.has_many_followers(p_event.id);
end $$;

create function app.notify_guests(p_kind text, p_event public.events) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from app.notification_fanout_queue u where u.subject_id = p_event.id;
  if app.has_many_guests(p_event) or (select count(*) from app.notified_of_next_night_ids(p_event.id)) > 300 then
    insert into app.notification_fanout_queue (subject_id, kind) values (p_event.id, p_kind);
  else
    perform app.notify_now(p_kind, p_event.id);
  end if;
end $$;

-- Notifies followers of something that happened at an event. For many followers it is queued, so that a goal is stored at once. Messages
-- are sent in order.
create function app.notify_followers(p_kind text, p_subject uuid, p_event_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if app.has_many_followers(p_event_id) then
    insert into app.notification_fanout_queue (subject_id, kind, caller_id) values (p_subject, p_kind, auth.uid());
  else
    perform app.notify_now(p_kind, p_subject);
  end if;
end $$;

create function app.notify_now(p_kind text, p_subject uuid, p_sender uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if p_kind = 'sport_corrected' then
    perform app.correct_result_in_notifications(p_subject);
    return;
  elsif p_kind = 'event_cancelled' then
    perform app.delete_plan_notifications(p_subject);
  end if;
  perform app.notify(p_kind, p_subject, p_sender);
end $$;

-- Creates the notifications for an action of the caller. p_chosen: the users or events selected by the caller, where the kind allows it.
-- Messages notify by themselves.
create function send_notification(p_type text, p_subject_id uuid, p_chosen uuid[] default null) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  notified_count integer;
  notified_event uuid;
begin
  if p_type = 'message' then
    raise exception 'invalid input: no such kind of notice' using errcode = '22023';
  end if;
  perform pg_advisory_xact_lock(hashtextextended('notices of ' || auth.uid(), 0));
  if p_type in ('now_playing', 'lineup_change') then
    select count(*), (array_agg(n.event))[1] into notified_count, notified_event
      from app.build_notifications(p_type, p_subject_id, auth.uid(), null) n;
    if app.has_many_followers(notified_event) then
      insert into app.notification_fanout_queue (subject_id, kind, caller_id, sender_id)
      select p_subject_id, p_type, auth.uid(), auth.uid()
      where not exists (select from app.notification_fanout_queue u where u.subject_id = p_subject_id and u.kind = p_type);
      return notified_count;
    end if;
  end if;
  notified_count := app.notify(p_type, p_subject_id, auth.uid(), app.truncate_list(p_chosen, 600));
  -- Delete the notification of a user who is in the crew already, but whose name the caller can't see. The result doesn't reveal it.
  if p_type = 'crew_invite' and notified_count > 0 then
    delete from public.notifications n using public.crew_invites i
    where i.id = p_subject_id and n.recipient_id = i.invitee_id and n.subject_id = i.id and n.type = p_type
      and app.is_crew_member(i.crew_id, i.invitee_id);
  end if;
  return notified_count;
end $$;

create function send_spark_notifications(p_sender_id uuid, p_recipient_ids uuid[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  chosen constant uuid[] := app.truncate_list(p_recipient_ids, 100);
begin
  perform app.require_self(p_sender_id);
  return (
    select coalesce(sum(public.send_notification('spark', met.id)), 0)
    from (
      select other.id from unnest(chosen) with ordinality other(id, place)
      where app.can_see_location(other.id) and exists (select from app.crossed_paths_of(p_sender_id, other.id))
      group by other.id
      order by min(other.place)
      limit 3) met);
end $$;

create function mark_activity_read(p_user_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  marked integer;
begin
  perform app.require_self(p_user_id);
  update public.activity_feed a set read = true where a.recipient_id = p_user_id and not a.read;
  get diagnostics marked = row_count;
  return marked;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function present_title, send_notification, send_spark_notifications, mark_activity_read from public, anon, authenticated;
grant execute on function present_title, send_notification, send_spark_notifications, mark_activity_read to authenticated, service_role;
grant execute on function app.can_see_activity to authenticated;
