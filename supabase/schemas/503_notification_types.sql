-- How each type of notification behaves: how often, how loud, and who may send it to whom. Its text and recipients are in
-- 510_notification_texts.sql, its icon and link in src/messages/notifications/notificationStyles.ts.
set search_path = public, extensions;

create table app.notification_types (
  type text primary key, -- or the `kind` in a notification's data, where it differs from the type
  -- When the same notification may be sent again: after an hour, on the next day, or on the next night (from 5:00 on).
  repeats text not null default 'daily' check (repeats in ('hourly', 'daily', 'nightly')),
  -- When it makes a sound: always, by day only, also at night about events within a day, or never.
  sound text not null default 'by day' check (sound in ('always', 'by day', 'soon', 'never')),
  -- Says whether, when or where an event takes place: never left out, and the latest one replaces the others.
  is_event_status boolean not null default false,
  -- About an agreed job: also reaches users who have blocked each other since.
  is_about_job boolean not null default false,
  -- The sender's daily budget for users who don't know them (app.notification_quota_left). Null = unlimited.
  stranger_budget text,
  -- False = children get it only from users whom they follow.
  reaches_children boolean not null default true,
  -- Notifications by strangers are limited together for each group: a host with two hundred new RSVPs still hears of messages.
  stranger_group text not null default 'other'
);
comment on table app.notification_types is 'rules';

-- Events and their programme
insert into app.notification_types (type, repeats, sound, is_event_status) values
  ('event_cancelled', 'daily', 'soon', true),
  ('event_back', 'daily', 'soon', true),
  ('event_changed', 'hourly', 'soon', true),
  ('event_update', 'daily', 'soon', false),
  ('event_day', 'daily', 'always', false), -- a reminder again after an hour, if the event was postponed
  ('waitlist', 'hourly', 'always', false),
  ('missed_digest', 'daily', 'by day', false),
  ('now_playing', 'daily', 'soon', false),
  ('lineup_change', 'daily', 'by day', false),
  ('set_changed', 'hourly', 'soon', false),
  ('act_off', 'daily', 'soon', false),
  ('session_starting', 'daily', 'soon', false),
  ('sport_goal', 'daily', 'soon', false),
  ('sport_result', 'daily', 'soon', false),
  ('sport_fixture', 'daily', 'by day', false);

-- Hosts and their teams
insert into app.notification_types (type, repeats, sound) values
  ('rsvp', 'daily', 'by day'),
  ('checkin', 'nightly', 'by day'),
  ('newcomers', 'daily', 'by day'),
  ('event_held', 'daily', 'soon'),
  ('team_gap', 'daily', 'soon'),
  ('role_over', 'daily', 'soon'),
  ('moderation_case', 'hourly', 'by day'); -- for moderators

-- Lifts and jobs
insert into app.notification_types (type, sound, is_about_job, stranger_budget, reaches_children, stranger_group) values
  ('lift_seat', 'soon', false, null, true, 'other'),
  ('lift_off', 'soon', false, null, true, 'other'),
  ('lift_doubt', 'soon', false, null, true, 'other'),
  ('lift_beside', 'soon', false, null, true, 'other'),
  ('booking', 'by day', true, 'booking', false, 'bookings'),
  ('booked', 'by day', false, null, true, 'other'),
  ('booking_doubt', 'by day', false, null, true, 'other'),
  ('disputed', 'by day', false, null, true, 'other'),
  ('settled', 'by day', false, null, true, 'other'),
  ('gig_taken', 'by day', true, 'booking', false, 'bookings'),
  ('took_gig', 'by day', true, null, true, 'other'),
  ('gig_off', 'by day', false, null, true, 'other'),
  ('gig_doubt', 'by day', false, null, true, 'other');

-- People. New ways to contact a stranger need a budget here.
insert into app.notification_types (type, repeats, sound, stranger_budget, reaches_children, stranger_group) values
  ('message', 'daily', 'always', 'approach', false, 'messages'),
  ('event_invite', 'daily', 'by day', 'approach', false, 'other'),
  ('event_role', 'daily', 'soon', 'approach', false, 'other'),
  ('crew_invite', 'daily', 'by day', 'approach', false, 'other'),
  ('club_invite', 'daily', 'by day', 'approach', false, 'other'), -- stored as type 'follow'
  ('rating', 'daily', 'by day', 'approach', false, 'other'),
  ('spark', 'daily', 'by day', 'approach', false, 'other'),
  ('profile_view', 'hourly', 'never', 'profile_view', false, 'other'),
  ('gift', 'daily', 'by day', 'gift', false, 'other'),
  ('echo', 'daily', 'by day', 'echo', false, 'other'), -- contains the stranger's text
  ('vibe', 'daily', 'by day', 'vibe', true, 'other'),
  ('follow', 'daily', 'by day', 'follow', true, 'other'),
  ('level_up', 'daily', 'by day', null, true, 'other'),
  ('mission_down', 'daily', 'by day', null, true, 'other');

-- Types that also reach users who have blocked each other since.
create function app.job_notification_types() returns text[]
language sql stable security definer set search_path = '' as $$
  select array_agg(t.type) from app.notification_types t where t.is_about_job
$$;
grant execute on function app.job_notification_types to authenticated;
