-- Messages: direct messages, event chat, notices, activity.
set search_path = public, extensions;

-- One direct message between two users.
create table messages (
  id uuid primary key default gen_random_uuid(), -- made on the sender's phone
  sender_id uuid not null default auth.uid() references profiles on delete cascade,
  recipient_id uuid not null references profiles on delete cascade,
  body text,
  message_type text not null default 'text', -- text, image, location, vibe_card
  media_url text,
  parent_id uuid references messages on delete set null,
  event_id uuid references events on delete set null,
  latitude double precision,
  longitude double precision,
  is_request boolean not null default true, -- worked out on insert
  request_accepted boolean not null default false, -- worked out on insert
  delivered_at timestamptz default now(),
  read_at timestamptz,
  deleted_at timestamptz,
  reaction text,
  created_at timestamptz not null default now(),
  check (sender_id <> recipient_id)
);
create index messages_pair_idx on messages
  (least(sender_id, recipient_id), greatest(sender_id, recipient_id), created_at desc);
create index on messages (sender_id, created_at desc);
create index on messages (recipient_id, created_at desc);
create index messages_unread_idx on messages (recipient_id) where read_at is null and deleted_at is null;
create index on messages (parent_id) where parent_id is not null;
create index on messages (event_id) where event_id is not null;

-- Two people who starred each other at an event.
create table dm_rooms (
  id uuid primary key default gen_random_uuid(),
  participant_1 uuid not null references profiles on delete cascade, -- the id that sorts first
  participant_2 uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (participant_1, participant_2),
  check (participant_1 < participant_2)
);
create index on dm_rooms (participant_2);

-- One message in an event's room.
create table event_chat_messages (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade, -- the only link to profiles
  message text not null check (btrim(message) <> ''),
  reply_to uuid references event_chat_messages on delete set null,
  pinned boolean not null default false,
  pinned_by uuid references auth.users on delete set null,
  deleted boolean not null default false,
  created_at timestamptz not null default now()
);
create index on event_chat_messages (event_id, created_at desc);
create index on event_chat_messages (user_id);
create index on event_chat_messages (reply_to) where reply_to is not null;
create index on event_chat_messages (pinned_by) where pinned_by is not null;

-- One notice to one user.
create table notifications (
  id uuid primary key default gen_random_uuid(),
  recipient_id uuid not null references profiles on delete cascade,
  actor_id uuid references profiles on delete set null, -- null = the system or the event's team
  event_id uuid references events on delete set null,
  type text not null,
  title text not null default '',
  body text not null default '',
  data jsonb not null default '{}',
  read boolean not null default false,
  pushed_at timestamptz, -- handed to the push service
  created_at timestamptz not null default now()
);
create index on notifications (recipient_id, created_at desc);
create index notifications_unread_idx on notifications (recipient_id) where not read;
create index on notifications (actor_id, recipient_id, created_at desc);
create index notifications_unpushed_idx on notifications (created_at) where pushed_at is null;
create index on notifications (event_id, created_at desc) where event_id is not null;

-- What people around a user did, ready to show.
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
  created_at timestamptz not null default now()
);
create index on activity_feed (recipient_id, id desc);
create index activity_feed_unread_idx on activity_feed (recipient_id) where not read;
create index on activity_feed (actor_id);

-- Who may chat. Needed by the rules below, called by the app before a message is written.

create function can_send_chat(p_user_id uuid, p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_user_id = auth.uid(), false) and exists (
    select from public.events e
    where e.id = p_event_id and e.deleted_at is null and not exists (
      select from public.user_blocks b where b.blocker_id = e.author_id and b.blocked_id = p_user_id));
end $$;

-- Rights

alter table messages enable row level security;
alter table dm_rooms enable row level security;
alter table event_chat_messages enable row level security;
alter table notifications enable row level security;
alter table activity_feed enable row level security;

revoke all on messages, dm_rooms, event_chat_messages, notifications, activity_feed from public, anon, authenticated;
grant all on messages, dm_rooms, event_chat_messages, notifications, activity_feed to service_role;

-- The two people read, the sender writes, both touch what the guard below leaves them. Nothing is ever erased.
grant select, insert, update on messages to authenticated;
create policy "the two people read" on messages for select to authenticated
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()));
create policy "people write under their own name" on messages for insert to authenticated
  with check (sender_id = (select auth.uid()));
create policy "the two people mark" on messages for update to authenticated
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()));

-- A room needs a star each way; a participant sees both.
grant select, insert, update on dm_rooms to authenticated;
create policy "participants read" on dm_rooms for select to authenticated
  using (participant_1 = (select auth.uid()) or participant_2 = (select auth.uid()));
create policy "two stars open a room" on dm_rooms for insert to authenticated
  with check (
    (select auth.uid()) in (participant_1, participant_2)
    and exists (select from path_stars s where s.from_user_id = participant_1 and s.to_user_id = participant_2)
    and exists (select from path_stars s where s.from_user_id = participant_2 and s.to_user_id = participant_1));
create policy "two stars keep a room" on dm_rooms for update to authenticated
  using ((select auth.uid()) in (participant_1, participant_2))
  with check (
    (select auth.uid()) in (participant_1, participant_2)
    and exists (select from path_stars s where s.from_user_id = participant_1 and s.to_user_id = participant_2)
    and exists (select from path_stars s where s.from_user_id = participant_2 and s.to_user_id = participant_1));

-- Deleted messages stay readable, else the live update that deletes them would reach nobody; the app leaves them out.
grant select on event_chat_messages to anon, authenticated;
grant insert, update on event_chat_messages to authenticated;
create policy read on event_chat_messages for select using (true);
create policy "people chat under their own name" on event_chat_messages for insert to authenticated
  with check (user_id = (select auth.uid()) and can_send_chat(user_id, event_id));
create policy "authors delete, moderators delete and pin" on event_chat_messages for update to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));

-- Notices come from server functions only; the recipient marks them read and throws them away.
grant select, delete, update (read) on notifications to authenticated;
create policy "recipients read" on notifications for select to authenticated
  using (recipient_id = (select auth.uid()));
create policy "recipients mark" on notifications for update to authenticated
  using (recipient_id = (select auth.uid()));
create policy "recipients delete" on notifications for delete to authenticated
  using (recipient_id = (select auth.uid()));

-- What was told once is asked again at every look: who hides or blocks somebody takes the own tracks along.
grant select on activity_feed to authenticated;
create policy "recipients read" on activity_feed for select to authenticated
  using (recipient_id = (select auth.uid()) and case
    when action_type in ('check_in', 'rsvp_going') then app.shows_whereabouts(actor_id)
    else not app.is_blocked(actor_id, recipient_id) end);

-- Triggers

-- A first contact is a request until the other side accepts. Three messages may wait for an answer, not a fourth.
create function app.guard_new_message() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not app.is_client() then
    return new;
  end if;
  if app.is_blocked(new.sender_id, new.recipient_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  new.created_at := now();
  new.delivered_at := now();
  new.read_at := null;
  new.request_accepted := exists (
    select from public.messages m
    where least(m.sender_id, m.recipient_id) = least(new.sender_id, new.recipient_id)
      and greatest(m.sender_id, m.recipient_id) = greatest(new.sender_id, new.recipient_id)
      and m.request_accepted);
  new.is_request := not new.request_accepted;
  if new.is_request then
    -- One at a time, so that messages sent together cannot pass the limit. A repeated id is no further message.
    perform pg_advisory_xact_lock(hashtextextended(new.sender_id::text || new.recipient_id::text, 0));
    if not exists (
        select from public.messages m where m.sender_id = new.recipient_id and m.recipient_id = new.sender_id)
      and (
        select count(*) from public.messages m
        where m.sender_id = new.sender_id and m.recipient_id = new.recipient_id and m.id <> new.id) >= 3
    then
      raise exception 'permission denied: wait for them to accept' using errcode = '42501';
    end if;
  end if;
  return new;
end $$;
create trigger a_guard_new before insert on messages for each row execute function app.guard_new_message();

-- The recipient marks as read and accepts, the sender takes back, both react. The rest stays as it was sent.
create function app.guard_message() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.messages := old;
begin
  if not app.is_client() then
    return new;
  end if;
  if new.reaction is distinct from old.reaction and app.is_blocked(old.sender_id, old.recipient_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  kept.reaction := new.reaction;
  if old.recipient_id = auth.uid() then
    kept.read_at := new.read_at;
    kept.delivered_at := new.delivered_at;
    kept.request_accepted := old.request_accepted or new.request_accepted;
    kept.is_request := old.is_request and not kept.request_accepted;
  else
    kept.deleted_at := new.deleted_at;
  end if;
  return kept;
end $$;
create trigger a_guard before update on messages for each row execute function app.guard_message();

create function app.guard_new_chat_message() returns trigger
language plpgsql set search_path = '' as $$
begin
  if app.is_client() then
    new.pinned := false;
    new.pinned_by := null;
    new.deleted := false;
    new.created_at := now();
  end if;
  return new;
end $$;
create trigger a_guard_new before insert on event_chat_messages
  for each row execute function app.guard_new_chat_message();

-- Only the two flags ever change. A message taken down by a moderator is not put back by its author.
create function app.guard_chat_message() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.event_chat_messages := old;
begin
  if not app.is_client() then
    return new;
  end if;
  kept.deleted := old.deleted or new.deleted;
  if new.pinned <> old.pinned and app.can_moderate_event(old.event_id) then
    kept.pinned := new.pinned;
    kept.pinned_by := case when new.pinned then auth.uid() end;
  end if;
  return kept;
end $$;
create trigger a_guard before update on event_chat_messages for each row execute function app.guard_chat_message();

-- Conversations

-- Sent again with the same id it answers the stored message: a lost answer never makes a second copy.
create function send_message(
  p_sender uuid, p_recipient uuid, p_body text, p_type text default 'text', p_id uuid default null
) returns messages
language plpgsql set search_path = '' as $$
declare
  stored public.messages;
begin
  perform app.require_self(p_sender);
  select * into stored from public.messages m
  where m.id = p_id and m.sender_id = p_sender and m.recipient_id = p_recipient;
  if not found then
    insert into public.messages (id, sender_id, recipient_id, body, message_type)
    values (coalesce(p_id, gen_random_uuid()), p_sender, p_recipient, p_body, coalesce(p_type, 'text'))
    returning * into stored;
  end if;
  return stored;
end $$;

create function get_conversations(p_limit integer default 200)
returns table (
  id uuid, sender_id uuid, recipient_id uuid, body text, message_type text, created_at timestamptz,
  read_at timestamptz, is_request boolean, request_accepted boolean, deleted_at timestamptz,
  partner_id uuid, partner jsonb
)
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  blocked uuid[] := app.blocked_ids();
begin
  return query
  with latest as (
    select distinct on (mine.partner) mine.partner, mine.message_id
    from (
      select m.recipient_id as partner, m.id as message_id, m.created_at as sent
      from public.messages m where m.sender_id = me and m.deleted_at is null
      union all
      select m.sender_id, m.id, m.created_at
      from public.messages m where m.recipient_id = me and m.deleted_at is null
    ) mine
    where mine.partner <> all (blocked)
    order by mine.partner, mine.sent desc
  )
  select m.id, m.sender_id, m.recipient_id, m.body, m.message_type, m.created_at, m.read_at, m.is_request,
    m.request_accepted, m.deleted_at, p.id,
    jsonb_build_object('id', p.id, 'username', p.username, 'avatar_url', p.avatar_url,
      'is_online', p.is_online, 'last_seen', p.last_seen)
  from latest l
  join public.messages m on m.id = l.message_id
  join public.profiles p on p.id = l.partner and p.deleted_at is null
  order by m.created_at desc
  limit least(p_limit, 1000);
end $$;

-- The table's own rule asks for the stars.
create function create_dm_room(p_user_a uuid, p_user_b uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  insert into public.dm_rooms (participant_1, participant_2)
  values (least(p_user_a, p_user_b), greatest(p_user_a, p_user_b))
  on conflict (participant_1, participant_2) do nothing;
  return true;
end $$;

-- Notices

-- False, without an error, where the recipient should simply not be told (again).
create function send_notification(
  p_recipient_id uuid, p_type text, p_title text, p_body text default '', p_data jsonb default '{}',
  p_event_id uuid default null, p_with_actor boolean default true
) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  actor uuid := case when p_with_actor then me end;
  details jsonb := case when jsonb_typeof(p_data) = 'object' and octet_length(p_data::text) <= 2048 then p_data else '{}' end;
begin
  if p_recipient_id <> me then
    if actor is null then
      raise exception 'permission denied: a notice to others carries your name' using errcode = '42501';
    end if;
    if p_type in ('event_cancelled', 'event_day', 'now_playing', 'lineup_change', 'session_starting',
        'sport_goal', 'sport_result', 'sport_fixture') and not app.can_manage_event(p_event_id) then
      raise exception 'permission denied: this notice is for the event''s team' using errcode = '42501';
    end if;
    -- Taps and quick replies go to the person named here, who can only be the sender.
    details := details || coalesce(
      (select jsonb_object_agg(name, me) from unnest(array['sender_id', 'viewer_id', 'actor_id']) name
       where details ? name), '{}');
  end if;

  perform pg_advisory_xact_lock(hashtextextended('notices to ' || p_recipient_id, 0));
  if (select count(*) from public.notifications n
      where n.actor_id = actor and n.recipient_id = p_recipient_id
        and n.created_at > now() - interval '1 minute') >= 10
    or (p_type = 'profile_view' and exists (
      select from public.notifications n
      where n.actor_id = actor and n.recipient_id = p_recipient_id and n.type = p_type
        and n.created_at > now() - interval '1 hour'))
    or (p_type = 'event_day' and exists (
      select from public.notifications n
      where n.recipient_id = p_recipient_id and n.type = p_type and n.event_id = p_event_id
        and n.created_at >= date_trunc('day', now(), 'UTC')))
    -- The notice carries the sender, whose whereabouts may be private.
    or (p_type = 'checkin' and not app.is_out_in_the_open(me))
  then
    return false;
  end if;
  return app.notify(p_recipient_id, actor, p_type, left(p_title, 120), left(p_body, 300), details, p_event_id);
end $$;

-- The team's news for everybody who follows the event and left the switch for this kind on.
create function notify_event_followers(p_event_id uuid, p_kind text, p_title text, p_body text default '')
returns integer
language plpgsql security definer set search_path = '' as $$
declare
  kinds constant text[] :=
    array['now_playing', 'lineup_change', 'session_starting', 'sport_goal', 'sport_result', 'sport_fixture'];
  blocked uuid[] := app.blocked_ids();
  written integer;
begin
  if not app.can_manage_event(p_event_id) then
    raise exception 'permission denied: only the event''s team tells its followers' using errcode = '42501';
  end if;
  if p_kind is null or p_kind <> all (kinds) then
    raise exception 'invalid input: no such kind of notice' using errcode = '22023';
  end if;

  -- All notices of one call carry the same time.
  perform pg_advisory_xact_lock(hashtextextended('followers of ' || p_event_id, 0));
  if (select count(distinct n.created_at) from public.notifications n
      where n.event_id = p_event_id and n.created_at > now() - interval '1 minute'
        and n.actor_id is null and n.type = any (kinds)) >= 10
  then
    return 0;
  end if;

  insert into public.notifications (recipient_id, event_id, type, title, body)
  select told.user_id, p_event_id, p_kind, left(coalesce(p_title, ''), 120), left(coalesce(p_body, ''), 300)
  from (
    select f.user_id from public.event_followers f
    where f.event_id = p_event_id and case p_kind
      when 'now_playing' then f.notify_nowplaying
      when 'lineup_change' then f.notify_lineup
      when 'session_starting' then f.notify_updates
    end
    union all
    select f.user_id from public.sport_event_followers f
    where f.event_id = p_event_id and case p_kind
      when 'sport_goal' then f.notify_goals
      when 'sport_result' then f.notify_results
      when 'sport_fixture' then f.notify_fixtures
    end
  ) told
  where told.user_id <> all (blocked);
  get diagnostics written = row_count;
  return written;
end $$;

-- Wording and role come from what is stored; p_event_title is what the app shows itself.
create function notify_cohost_invite(
  p_event_id uuid, p_invitee_id uuid, p_inviter_id uuid, p_event_title text default null
) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  held record;
begin
  perform app.require_self(p_inviter_id);
  if not app.is_event_author(p_event_id) then
    raise exception 'permission denied: only the organiser builds the team' using errcode = '42501';
  end if;
  select r.role, e.title into held
  from public.event_roles r join public.events e on e.id = r.event_id
  where r.event_id = p_event_id and r.user_id = p_invitee_id;
  if not found then
    raise exception 'permission denied: this person holds no role at the event' using errcode = '42501';
  end if;
  return app.notify(
    p_invitee_id, p_inviter_id, 'event_role', 'You''re on the team! 🎉',
    format('You are now %s at "%s".', case held.role
      when 'co_host' then 'Co-Host'
      when 'moderator' then 'Moderator'
      when 'scanner' then 'Scanner'
      when 'vip_manager' then 'VIP Manager'
    end, held.title),
    jsonb_build_object('role', held.role), p_event_id);
end $$;

create function send_spark_notifications(p_sender_id uuid, p_recipient_ids uuid[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  written integer;
begin
  perform app.require_self(p_sender_id);
  select count(*) filter (where public.send_notification(
    met.id, 'spark', 'Someone sent you a Spark!', 'You crossed paths — they want to connect.',
    jsonb_build_object('sender_id', p_sender_id))) into written
  from (
    select c.other_user_id as id from public.path_crossings c
    where c.user_id = p_sender_id and c.other_user_id = any (p_recipient_ids)
    order by array_position(p_recipient_ids, c.other_user_id)
    limit 3
  ) met;
  return written;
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

-- Hands each notice out once, also to two senders at the same time.
create function claim_pushes(p_limit integer default 500) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  claimed jsonb;
begin
  with due as (
    select n.id, p.push_token
    from public.notifications n join public.profiles p on p.id = n.recipient_id
    where n.pushed_at is null and n.created_at > now() - interval '1 hour' and p.push_token is not null
    order by n.created_at
    limit p_limit
    for update of n skip locked
  ), stamped as (
    update public.notifications n set pushed_at = now() from due where n.id = due.id
    returning n.*, due.push_token
  )
  select coalesce(jsonb_agg(jsonb_build_object(
    'id', s.id,
    'push_token', s.push_token,
    'title', s.title,
    'body', s.body,
    'data', jsonb_strip_nulls(jsonb_build_object(
      'type', s.type,
      'event_id', s.event_id,
      'sender_id', s.actor_id,
      'dm_conversation_id', case when s.type = 'message' then
        least(s.actor_id, s.recipient_id) || '_' || greatest(s.actor_id, s.recipient_id) end)),
    'category', case when s.type = 'message' then 'message_reply' end
  ) order by s.created_at), '[]') into claimed
  from stamped s;
  return claimed;
end $$;

revoke all on function can_send_chat, send_message, get_conversations, create_dm_room, send_notification,
  notify_event_followers, notify_cohost_invite, send_spark_notifications, mark_activity_read, claim_pushes
from public, anon, authenticated;
grant execute on function can_send_chat, send_message, get_conversations, create_dm_room, send_notification,
  notify_event_followers, notify_cohost_invite, send_spark_notifications, mark_activity_read
to authenticated, service_role;
grant execute on function claim_pushes to service_role;

-- Live updates
alter publication supabase_realtime add table messages, event_chat_messages, notifications, activity_feed;
alter table messages replica identity full;
alter table notifications replica identity full;
