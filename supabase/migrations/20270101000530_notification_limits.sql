-- Limits for the notifications that users can cause, and the types that replace earlier ones.
set search_path = public, extensions;

-- Types of notification that reach users without prior contact.
-- - Each user can send 20 a day to strangers, 5 in the first week of the account. Common reactions have a budget of their own.
-- - Beyond the budget the action is stored but doesn't notify, except bookings.
-- - New kinds of contact add their line here.
create table app.contact_notification_types (
  kind text primary key, -- the type of notification, or the kind in its data
  budget text not null default 'approach',
  to_children boolean not null default false -- also from users whom the child doesn't follow
);

insert into app.contact_notification_types (kind) select unnest(array[
  'message', 'event_invite', 'crew_invite', 'club_invite', 'event_role', 'rating', 'spark']);

insert into app.contact_notification_types values
  ('profile_view', 'profile_view', false),
  ('booking', 'booking', false),
  ('gig_taken', 'booking', false),
  ('gift', 'gift', false),
  ('follow', 'follow', true),
  ('vibe', 'vibe', true),
  ('echo', 'echo', false); -- contains a stranger's text

-- Deleted notifications still count towards the limits, except those replaced before they were delivered.
create unlogged table app.dismissed_notifications (
  recipient_id uuid not null,
  actor_id uuid,
  event_id uuid,
  type text not null,
  subject_id uuid,
  title text not null,
  body text not null,
  created_at timestamptz not null,
  unique nulls not distinct (recipient_id, type, subject_id, actor_id, event_id, title, body)
);
create index on app.dismissed_notifications (event_id);

-- Triggers

create function app.store_dismissed_notification() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.dismissed_notifications
  values (old.recipient_id, old.actor_id, old.event_id, old.type, old.subject_id, old.title, left(old.body, 300), old.created_at)
  on conflict (recipient_id, type, subject_id, actor_id, event_id, title, body) do update set created_at = excluded.created_at;
  return null;
end $$;
create trigger store_dismissed after delete on notifications for each row
  when (old.created_at > now() - interval '1 day' and not old.is_silent and (old.pushed_at is not null or old.type <> 'event_changed'))
  execute function app.store_dismissed_notification();

-- Functions

create function app.notification_quota_left(p_user uuid, p_budget text default 'approach') returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return greatest(0, (
    select case when p.created_at > now() - interval '7 days' then 5 else 20 end from public.profiles p where p.id = p_user
  ) - app.quota_used(p_user::text, 'rings:' || p_budget, '1 day'));
end $$;

-- Returns the types that say whether, when and where an event takes place. The latest notification replaces the others.
create function app.event_status_notification_types() returns text[]
language sql immutable
return array['event_cancelled', 'event_back', 'event_changed'];

-- Returns the group in which notifications from strangers are limited together: a host with two hundred new RSVPs still hears of messages
-- and bookings.
create function app.notification_quota_group(p_type text) returns text
language sql immutable
return case when p_type = 'message' then 'written' when p_type in ('booking', 'gig_taken') then 'booked' else 'rung' end;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
