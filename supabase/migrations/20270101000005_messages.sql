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
  (least(sender_id, recipient_id), greatest(sender_id, recipient_id), created_at desc, id desc);
create index on messages (sender_id, recipient_id);
create index on messages (recipient_id, sender_id);
create index messages_unread_idx on messages (recipient_id, sender_id) where read_at is null;
create index messages_waiting_idx on messages (recipient_id, sender_id) where not request_accepted;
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
  message text not null check (deleted or btrim(message) <> ''), -- emptied when it is taken down
  reply_to uuid references event_chat_messages on delete set null,
  pinned boolean not null default false,
  pinned_by uuid references auth.users on delete set null,
  deleted boolean not null default false,
  created_at timestamptz not null default now(),
  writer uuid not null default gen_random_uuid() -- whoever wrote it, under an id of this room alone: the database puts it in
);
create index on event_chat_messages (event_id, created_at desc, id desc);
create index on event_chat_messages (event_id, writer);
create index on event_chat_messages (event_id, created_at desc) where pinned;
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
  subject_id uuid, -- the row it is about
  title text not null default '',
  body text not null default '',
  data jsonb not null default '{}',
  read boolean not null default false,
  is_silent boolean not null default false, -- stands in the list and rings nowhere
  pushed_at timestamptz, -- handed to the push service, or written where no phone is
  created_at timestamptz not null default now()
);
create index on notifications (recipient_id, created_at desc);
create index notifications_unread_idx on notifications (recipient_id) where not read;
create index on notifications (actor_id) where actor_id is not null;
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
    where e.id = p_event_id and app.speaks(e.id) and not app.is_blocked(e.author_id, p_user_id)
      and app.age_refusal(e, p_user_id) is null);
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
-- A block is refused by the rule alone, without a word: nobody is told that somebody blocked them, is a child or has left.
grant select, insert, update on messages to authenticated;
create policy "the two people read" on messages for select to authenticated
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()));
create policy "people write under their own name, to whom they may reach" on messages for insert to authenticated
  with check (sender_id = (select auth.uid()) and app.may_reach(sender_id, recipient_id));
create policy "the two people mark" on messages for update to authenticated
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()));

-- A room needs a star each way, the second one not older than the two days for which it is open. Each sees their own alone.
create function app.starred_each_other(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.path_stars s join public.path_stars back on (back.from_user_id, back.to_user_id) = (s.to_user_id, s.from_user_id)
    where s.from_user_id = p_a and s.to_user_id = p_b and greatest(s.created_at, back.created_at) > now() - interval '48 hours');
end $$;
grant execute on function app.starred_each_other to authenticated, service_role;
grant select, insert, update on dm_rooms to authenticated;
create policy "participants read" on dm_rooms for select to authenticated
  using (participant_1 = (select auth.uid()) or participant_2 = (select auth.uid()));
create policy "two stars open a room" on dm_rooms for insert to authenticated
  with check ((select auth.uid()) in (participant_1, participant_2) and app.starred_each_other(participant_1, participant_2));
create policy "two stars keep a room" on dm_rooms for update to authenticated
  using ((select auth.uid()) in (participant_1, participant_2))
  with check ((select auth.uid()) in (participant_1, participant_2) and app.starred_each_other(participant_1, participant_2));

-- Deleted messages stay readable, else nobody could delete them: what somebody changes stays in their sight. They are empty.
grant select on event_chat_messages to anon, authenticated;
grant insert, update on event_chat_messages to authenticated;
create policy read on event_chat_messages for select using (true);
create policy "people chat under their own name" on event_chat_messages for insert to authenticated
  with check (user_id = (select auth.uid()) and can_send_chat(user_id, event_id));
create policy "authors delete, moderators delete and pin" on event_chat_messages for update to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));

-- Read once for a whole list of notices.
create index on profiles (id) where deleted_at is not null;
create function app.gone_ids() returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return query select p.id from public.profiles p where p.deleted_at is not null;
end $$;
grant execute on function app.gone_ids to authenticated, service_role;

-- Notices come from server functions only; the recipient marks them read and throws them away. What somebody did or wrote whom they
-- have blocked since, or who has left the app, is out of their sight, except for jobs, which may have to be settled. So is a part in an
-- event that nobody can open any more.
grant select, delete, update (read) on notifications to authenticated;
create policy "recipients read" on notifications for select to authenticated
  using (recipient_id = (select auth.uid()) and (actor_id is null or type in ('booking', 'gig_taken', 'took_gig')
    or actor_id not in (select b.blocked_id from user_blocks b where b.blocker_id = (select auth.uid()))
      and actor_id not in (select app.gone_ids()))
    and (type not in ('event_role', 'event_invite') or exists (select from events e where e.id = event_id)));
create policy "recipients mark" on notifications for update to authenticated
  using (recipient_id = (select auth.uid()));
create policy "recipients delete" on notifications for delete to authenticated
  using (recipient_id = (select auth.uid()));

-- What was told once is asked again at every look: who hides or blocks somebody takes the own tracks along. A reel leads to the event
-- where they are. What somebody posted goes by its present words: to whoever follows them no more, they would write new ones in this way.
create function app.may_still_hear(p_action text, p_actor uuid) returns boolean
language sql stable
return case
  when p_action in ('new_event', 'new_reel') and not exists (
    select from public.follows f where f.follower_id = auth.uid() and f.following_id = p_actor) then false
  when p_action in ('check_in', 'rsvp_going') then app.shows_whereabouts(p_actor)
  when p_action in ('vibe_sent', 'new_reel') then app.shows_name(p_actor)
  else not app.is_blocked(p_actor, auth.uid()) and not app.is_leaving(p_actor) end;
grant execute on function app.may_still_hear to authenticated, service_role;
grant select on activity_feed to authenticated;
-- Nor does it go on telling what an event is called that was taken down or is held back.
create policy "recipients read" on activity_feed for select to authenticated
  using (recipient_id = (select auth.uid()) and app.may_still_hear(action_type, actor_id)
    and (target_type is distinct from 'event' or (select true from events e where e.id = target_id)));

-- Triggers

-- Whoever takes another name is called by it in what others were told before, too: not while they hide, and never where they have
-- blocked the other one, who would be told whom to look for.
create function app.rename_in_news() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  former constant text := replace(old.username, '.', '\.') || '(?= |$)';
begin
  if not app.goes_by_name(new.identity_mode, null, new.is_beacon_active, new.beacon_expires_at) then
    return null;
  end if;
  update public.activity_feed a set actor_username = new.username where a.actor_id = new.id and a.actor_username <> new.username;
  if new.username = old.username then -- they hide no more
    return null;
  end if;
  with told as (
    select n.id from public.notifications n where n.actor_id = new.id
    union all -- these are the app's own word to the other side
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
    where n.id in (select t.id from told t)
      and n.recipient_id not in (select b.blocked_id from public.user_blocks b where b.blocker_id = new.id))
  update public.notifications n set title = r.title, body = r.body
  from renamed r where n.id = r.id and (n.title, n.body) <> (r.title, r.body);
  return null;
end $$;
create trigger rename_in_news after update on profiles for each row
when ((old.username, old.identity_mode, old.is_beacon_active, old.beacon_expires_at)
  is distinct from (new.username, new.identity_mode, new.is_beacon_active, new.beacon_expires_at))
execute function app.rename_in_news();

-- Have the two let each other in: by accepting, by an answer, or by a star each way?
create function app.are_linked(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
      select from public.messages m
      where least(m.sender_id, m.recipient_id) = least(p_a, p_b)
        and greatest(m.sender_id, m.recipient_id) = greatest(p_a, p_b)
        and m.request_accepted)
    or exists (
      select from public.dm_rooms r where r.participant_1 = least(p_a, p_b) and r.participant_2 = greatest(p_a, p_b));
end $$;

-- What either wrote before they let each other in waits no longer.
create function app.accept_earlier(p_a uuid, p_b uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.messages m set request_accepted = true, is_request = false
  where not m.request_accepted and (m.recipient_id, m.sender_id) in ((p_a, p_b), (p_b, p_a));
end $$;

-- A first contact is a request until the other side accepts or answers. Three messages may wait for that, not a fourth.
create function app.guard_new_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(new.sender_id);
  if not app.may_reach(new.recipient_id, new.sender_id) and not app.is_blocked(new.recipient_id, new.sender_id) then
    raise exception 'permission denied: follow them first, so that they can answer you' using errcode = '42501';
  end if;
  new.created_at := now();
  new.delivered_at := now();
  new.read_at := null;
  new.deleted_at := null;
  new.reaction := null;
  new.request_accepted := app.are_linked(new.sender_id, new.recipient_id);
  if not new.request_accepted then
    -- One at a time, so that messages sent together cannot pass the limit. A repeated id is no further message.
    perform pg_advisory_xact_lock(hashtextextended(
      least(new.sender_id, new.recipient_id)::text || greatest(new.sender_id, new.recipient_id), 0));
    new.request_accepted := app.are_linked(new.sender_id, new.recipient_id)
      or exists (select from public.messages m where m.sender_id = new.recipient_id and m.recipient_id = new.sender_id);
    if not new.request_accepted and (
      select count(*) from public.messages m
      where m.sender_id = new.sender_id and m.recipient_id = new.recipient_id and m.id <> new.id) >= 3
    then
      raise exception 'permission denied: wait for them to accept' using errcode = '42501';
    end if;
    -- Fifty accounts of one person would fill all that somebody sees of their messages. Whom a host's door has let in is somebody,
    -- and may have lost their keys there.
    if not new.request_accepted and app.is_newcomer(new.sender_id) and not exists (
      select from public.messages m where m.sender_id = new.sender_id and m.recipient_id = new.recipient_id)
      and not exists (
        select from public.event_checkins c join public.events e on e.id = c.event_id
        where c.user_id = new.sender_id and e.author_id = new.recipient_id)
      and app.use_up(new.recipient_id::text, 'newcomers who write', '1 day') > 10
    then
      raise exception 'permission denied: many new members have written to them today, try again tomorrow' using errcode = '42501';
    end if;
  end if;
  new.is_request := not new.request_accepted;
  return new;
end $$;
create trigger a_guard_new before insert on messages for each row when (app.is_client())
  execute function app.guard_new_message();

-- The recipient hears of it, and an answer accepts.
create function app.tell_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.request_accepted then
    perform app.accept_earlier(new.sender_id, new.recipient_id);
  end if;
  perform pg_advisory_xact_lock(hashtextextended('notices of ' || new.sender_id, 0));
  perform app.tell('message', new.id, new.sender_id);
  return null;
end $$;
create trigger tell after insert on messages for each row when (app.is_client()) execute function app.tell_message();

create function app.open_room() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.accept_earlier(new.participant_1, new.participant_2);
  return null;
end $$;
create trigger accept after insert on dm_rooms for each row execute function app.open_room();
create trigger a_dated before insert or update on dm_rooms for each row when (app.is_client())
  execute function app.keep_stored('{}', 'participant_1', 'participant_2');
create trigger a_dated before insert or update on path_stars for each row when (app.is_client())
  execute function app.keep_stored('{}', 'from_user_id', 'to_user_id', 'event_id');

-- After two days it closes. Who wrote there and got no answer has asked, as any stranger does. Nor do the stars that opened it open
-- another one: it takes two new ones.
create function app.close_rooms() returns void
language sql volatile security definer set search_path = '' as $$
  with closed as (
    delete from public.dm_rooms r where r.created_at < now() - interval '48 hours' returning r.*
  ), used as (
    delete from public.path_stars s using closed r
    where (s.from_user_id, s.to_user_id) in ((r.participant_1, r.participant_2), (r.participant_2, r.participant_1))
      and s.created_at <= r.created_at)
  update public.messages m set request_accepted = false, is_request = true
  from closed r
  where least(m.sender_id, m.recipient_id) = r.participant_1 and greatest(m.sender_id, m.recipient_id) = r.participant_2
    and not exists (
      select from public.messages o
      where least(o.sender_id, o.recipient_id) = r.participant_1 and greatest(o.sender_id, o.recipient_id) = r.participant_2
        and o.sender_id <> m.sender_id)
$$;
revoke execute on function app.close_rooms from public;

-- The recipient marks as read, accepts and reacts, the sender takes back. The rest stays as it was sent: a reaction to
-- one's own message would be a further line.
create function app.guard_message() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.messages := old;
begin
  if not app.is_client() then
    return new;
  end if;
  -- A reaction is a few letters: it reaches nobody whom a message wouldn't. One's own can be taken back.
  if new.reaction is distinct from old.reaction and new.reaction is not null and not app.may_reach(old.recipient_id, old.sender_id) then
    raise exception 'permission denied' using errcode = '42501';
  end if;
  if old.recipient_id = auth.uid() then
    kept.reaction := new.reaction;
    kept.read_at := new.read_at;
    kept.delivered_at := new.delivered_at;
    kept.request_accepted := old.request_accepted or new.request_accepted;
    kept.is_request := old.is_request and not kept.request_accepted;
  else
    kept.deleted_at := coalesce(old.deleted_at, new.deleted_at);
  end if;
  return kept;
end $$;
create trigger a_guard before update on messages for each row execute function app.guard_message();

-- What was read in its conversation is no news among the notices, and what was taken back is not quoted there.
create function app.settle_notice() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.notifications n
  set read = true, body = case when new.deleted_at is null then n.body else '' end
  where n.recipient_id = new.recipient_id and n.type = 'message' and n.subject_id = new.id
    and (not n.read or new.deleted_at is not null);
  return null;
end $$;
create trigger settle after update on messages for each row
  when ((old.read_at is null and new.read_at is not null) or (old.deleted_at is null and new.deleted_at is not null))
  execute function app.settle_notice();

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

-- Those of people whom the caller has blocked, or who are gone, are hidden: nobody could ever read them.
create function app.unread_messages() returns integer
language sql stable security definer set search_path = '' as $$
  select count(*)::integer
  from public.messages m join public.profiles p on p.id = m.sender_id and p.deleted_at is null
  where m.recipient_id = auth.uid() and m.read_at is null and m.deleted_at is null
    and m.sender_id not in (select b.blocked_id from public.user_blocks b where b.blocker_id = auth.uid())
$$;
grant execute on function app.unread_messages to authenticated, service_role;

-- For the badges.
create function unread_counts() returns table (notices integer, messages integer)
language sql stable set search_path = '' as $$
  select
    (select count(*)::integer from public.notifications n where n.recipient_id = auth.uid() and not n.read),
    app.unread_messages()
$$;

-- Do others who know no more than the id read the name? Not of whoever hides, unless it stands beside what they show everybody.
create function app.is_openly_named(p_person public.profiles) returns boolean
language sql stable
return p_person.is_in_sight
  or app.goes_by_name(p_person.identity_mode, null, p_person.is_beacon_active, p_person.beacon_expires_at);

-- Whoever hides and hasn't answered keeps the alias, but not before friends, who read the name on their page.
create function app.name_in_chat(p_viewer uuid, p_partner public.profiles) returns text
language sql stable
return case when not app.is_openly_named(p_partner) and not app.are_linked(p_viewer, p_partner.id)
    and not app.follow_each_other(p_viewer, p_partner.id)
    and not exists (select from public.messages m where m.sender_id = p_partner.id and m.recipient_id = p_viewer)
  then app.ghost_alias(p_partner.id) else p_partner.username end;
revoke execute on function app.is_openly_named, app.name_in_chat from public;

-- With whom somebody has a conversation. From one to the next: each may hold thousands of messages.
create function app.chat_partners(p_user uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  with recursive wrote (id) as (
    (select m.recipient_id from public.messages m where m.sender_id = p_user order by m.recipient_id limit 1)
    union all
    select (select m.recipient_id from public.messages m where m.sender_id = p_user and m.recipient_id > w.id
      order by m.recipient_id limit 1)
    from wrote w where w.id is not null),
  heard (id) as (
    (select m.sender_id from public.messages m where m.recipient_id = p_user order by m.sender_id limit 1)
    union all
    select (select m.sender_id from public.messages m where m.recipient_id = p_user and m.sender_id > h.id
      order by m.sender_id limit 1)
    from heard h where h.id is not null)
  select w.id from wrote w where w.id is not null union select h.id from heard h where h.id is not null
$$;
revoke execute on function app.chat_partners from public;

-- Whoever is blocked keeps the conversation as it was and sees nobody online in it: nothing there tells of the block, nor of another
-- name or face since. Among many they are found by the partner's name, and by what waits to be read.
create function get_conversations(
  p_limit integer default 200, p_offset integer default 0, p_name text default null, p_unread boolean default false
)
returns table (
  id uuid, sender_id uuid, recipient_id uuid, body text, message_type text, created_at timestamptz,
  read_at timestamptz, is_request boolean, request_accepted boolean, deleted_at timestamptz,
  partner_id uuid, partner jsonb,
  has_unread boolean -- also below an answer that was written without opening the conversation
)
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  across uuid[] := app.blocked_ids();
  waiting uuid[] := array(
    select distinct m.sender_id from public.messages m
    where m.recipient_id = me and m.read_at is null and m.deleted_at is null);
begin
  return query
  select m.id, m.sender_id, m.recipient_id, m.body, m.message_type, m.created_at, m.read_at, m.is_request,
    m.request_accepted, m.deleted_at, p.id,
    jsonb_build_object('id', p.id, 'username', shown.name,
      'avatar_url', case when shown.name = p.username and (theirs.id is null or theirs.known_face = p.avatar_url) then p.avatar_url end,
      'is_online', p.is_online and tells, 'last_seen', case when tells then p.last_seen end),
    p.id = any (waiting)
  from app.chat_partners(me) partners (id)
  cross join lateral (select * from public.profiles one where one.id = partners.id and one.deleted_at is null offset 0) p
  left join public.user_blocks theirs on theirs.blocker_id = p.id and theirs.blocked_id = me
  cross join lateral (select coalesce(
    theirs.known_as, app.name_in_chat(me, p)) as name) shown
  cross join lateral (
    select * from public.messages n
    where least(n.sender_id, n.recipient_id) = least(me, p.id)
      and greatest(n.sender_id, n.recipient_id) = greatest(me, p.id) and n.deleted_at is null
    order by n.created_at desc, n.id desc
    limit 1) m
  -- Who can't be found doesn't tell whoever writes to them when they are there, until they answer; nor does a child whom they no longer
  -- follow.
  cross join lateral (select p.id <> all (across)
    and (p.is_in_sight or m.request_accepted or m.sender_id = p.id or app.follow_each_other(me, p.id))
    and (coalesce(app.years(p.birth_date, p.age, p.birth_year) >= 18, true)
      or exists (select from public.follows f where f.follower_id = p.id and f.following_id = me))) there (tells)
  where not exists (select from public.user_blocks b where b.blocker_id = me and b.blocked_id = p.id)
    and (p_name is null or app.is_called(shown.name, p_name))
    and (not p_unread or p.id = any (waiting))
  order by m.created_at desc, m.id desc
  limit least(p_limit, 1000) offset greatest(p_offset, 0);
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

-- Does a notice name who did it to this person? Not in hiding, and children to friends alone.
create function app.signs_to(p_actor profiles, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_actor.identity_mode = 'public' and (not app.is_child(p_actor.id) or app.follow_each_other(p_actor.id, p_to));
end $$;
revoke execute on function app.signs_to from public;

-- Nobody writes onto the phone of whoever has blocked them; it may be about the way out all the same, so there are other words instead.
create function app.unless_blocked(p_writer uuid, p_reader uuid, p_words text, p_instead text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when exists (select from public.user_blocks b where b.blocker_id = p_reader and b.blocked_id = p_writer)
    then p_instead else p_words end;
end $$;

-- The same for what stands on an event. While it is held back nobody else reads its host's words either: they may be new ones, such as
-- where to pay. What a moderator removed is told by its name.
create function app.unless_held(p_event public.events, p_reader uuid, p_words text, p_instead text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when p_event.auto_hidden
      and not exists (select from public.event_removals r where r.event_id = p_event.id and r.by_moderators) then p_instead
    else app.unless_blocked(p_event.author_id, p_reader, p_words, p_instead) end;
end $$;
-- Its page shows its guests neither this news nor what it changes by itself.
create function app.closed_page(p_event public.events) returns jsonb
language sql immutable
return case when p_event.auto_hidden then '{"is_page_closed": true}' else '{}' end::jsonb;
revoke execute on function app.unless_blocked, app.unless_held, app.closed_page from public;

-- Whoever was at an event can't take their answer back any more: a week after its end nothing that is said there rings them,
-- nor who follows it. What is held back rings nobody either: it may be the very words that people complained about.
create function app.still_rings(p_event_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select (app.event_end(e) > now() - interval '7 days') is not false and e.deleted_at is null and not e.auto_hidden
  from public.events e where e.id = p_event_id
$$;
revoke execute on function app.still_rings from public;

-- Who hears of a match: not whoever typed it, nor whoever has blocked them or the host, whose words the names of the sides are; and
-- nobody while its event is held back.
create function app.hears_of_match(p_fan uuid, p_event uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_fan is distinct from auth.uid() and not exists (
    select from public.events e
    where e.id = p_event and (e.auto_hidden or exists (
      select from public.user_blocks b where b.blocker_id = p_fan and b.blocked_id in (e.author_id, auth.uid()))));
end $$;
revoke execute on function app.hears_of_match from public;

-- Every kind of notice: which deed it tells of, who hears of it, and the words. p_subject is the row it is about; a deed
-- that isn't stored, or isn't the sender's, has no line and rings nowhere. Without an actor a notice comes from the event
-- or the app itself; without a sender only the backend causes it.
create function app.notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
declare
  next_night uuid;
begin
  case p_kind
    -- About an event: what somebody did there, to its author. In hiding one is not named by a heart, and a Touch Down
    -- stays unheard.
    when 'vibe' then return query
      select e.author_id, case when app.signs_to(me, e.author_id) then me.id end, e.id,
        'New Voru on your Yolv 🔥', format('Someone Vibed "%s"', e.title), jsonb_build_object('event_id', e.id)
      from public.events e
      join public.event_vibes v on v.event_id = e.id and v.user_id = p_sender
      join public.profiles me on me.id = p_sender
      where e.id = p_subject and e.author_id <> p_sender;
    when 'rsvp' then return query
      select e.author_id, p_sender, e.id, 'New RSVP on your Yolv', format('Someone locked in to "%s"', e.title),
        jsonb_build_object('event_id', e.id)
      from public.events e join public.event_rsvps a on a.event_id = e.id and a.user_id = p_sender and a.status = 'going'
      where e.id = p_subject and e.author_id <> p_sender;
    when 'checkin' then return query
      select e.author_id, p_sender, e.id, 'Someone Touched Down 📍', format('A Voru just Touched Down at "%s"', e.title),
        jsonb_build_object('event_id', e.id)
      from public.events e join public.live_checkins c on c.event_id = e.id and c.user_id = p_sender
      where e.id = p_subject and e.author_id <> p_sender and app.is_out_in_the_open(p_sender, c.identity_mode)
        and app.is_found_by(p_sender, e.author_id);

    -- About an event: to the people its team picked, as far as they can be found, and to everybody with a like or an answer.
    when 'event_invite' then return query
      select guest.id, p_sender, e.id, 'You''re invited 🎉',
        format('%s invited you to "%s"', host.username, coalesce(nullif(e.title, ''), 'an event')),
        jsonb_build_object('event_id', e.id, 'event_title', coalesce(nullif(e.title, ''), 'an event'))
      from public.events e
      join public.profiles host on host.id = p_sender
      join public.profiles guest on guest.id = any (p_chosen) and guest.id <> p_sender and guest.deleted_at is null
      where e.id = p_subject and app.can_manage_event(e.id)
        and e.status = 'published' and not e.auto_hidden and coalesce(app.event_end(e) > now(), true)
        and (guest.is_discoverable and app.goes_by_name(guest.identity_mode, null, guest.is_beacon_active, guest.beacon_expires_at)
          or app.is_connected(p_sender, guest.id))
        -- Nobody under 18 is invited to a night for adults. Any other age would tell hosts how old somebody is: they hear who was invited.
        and (app.asked_age(e) >= 18 and app.years(guest.birth_date, guest.age, guest.birth_year) < 18) is not true;
    when 'event_cancelled', 'event_back' then
      next_night := case p_kind when 'event_cancelled' then public.next_date(p_subject) end;
      return query
      select guest.user_id, null::uuid, e.id,
        case p_kind when 'event_back' then '🎉 It''s on again' else '🚫 Event Cancelled' end,
        app.unless_held(e, guest.user_id, said.words, app.day_text(e)),
        jsonb_strip_nulls(jsonb_build_object('event_id', e.id, 'event_title', app.unless_held(e, guest.user_id, said.title, null),
          'next_event_id', next_night)) || app.closed_page(e)
      from public.events e
      cross join lateral ( -- made once for all (offset 0)
        select app.known_title(e) as title, case p_kind when 'event_cancelled' then app.off_text(e, next_night) else app.back_text(e) end as words
        offset 0) said
      join lateral (
        select v.user_id from public.event_vibes v where v.event_id = e.id
        union
        select a.user_id from public.event_rsvps a where a.event_id = e.id
        union
        select r.user_id from public.event_reminders r where r.event_id = e.id
        union
        select w.user_id from public.event_waitlist w where w.event_id = e.id and w.left_at is null
        union
        select app.sent_on_to(e.id)
        union
        select app.news_readers(e)
        union
        select app.booked_for(e)
        union -- the host, too, who would wait for guests: whoever was removed as well reads nothing any more
        select e.author_id from public.event_removals r
        where r.event_id = e.id and r.by_moderators and e.deleted_at is not null) guest on true
      where e.id = p_subject and (p_chosen is null or guest.user_id = any (p_chosen)) and p_sender is null;

    -- About an event that was changed: to whoever is going, waits for a place, was sent on to it, wanted to be reminded, asked for its
    -- news, or plays there.
    when 'event_changed' then return query
      select guest.user_id, null::uuid, e.id, notice.title,
        app.unless_held(e, guest.user_id, notice.body, app.day_text(e)), jsonb_build_object('event_id', e.id) || app.closed_page(e)
      from public.events e
      join app.event_changes c on c.event_id = e.id
      cross join app.change_notice(e, c.what) notice
      join lateral (
        select a.user_id from public.event_rsvps a where a.event_id = e.id and a.status in ('going', 'maybe')
        union
        select r.user_id from public.event_reminders r where r.event_id = e.id
        union
        select told.user_id
        from (
          select app.news_readers(e)
          union
          select w.user_id from public.event_waitlist w where w.event_id = e.id and w.left_at is null
          union
          select app.sent_on_to(e.id)
          union
          select app.booked_for(e)) told (user_id)
        where c.what && '{date,time,end,place}') guest on true
      where e.id = p_subject and p_sender is null
        -- Who is in has paid: it often costs more from eleven on.
        and not exists (
          select from public.event_checkins i
          where i.event_id = e.id and i.user_id = guest.user_id and i.checked_in_at >= app.day_began(e)
            and (c.what && '{date,time,end,place}' and i.checked_in_at <= c.moved_at) is not true);

    -- About the team's word to everybody: news to whoever asked for them, and changed plans to whoever is going, wants to be
    -- reminded or is there without an answer as well, and to the host. What only says what is on rings nobody. While the event is held
    -- back its team can still say that something is wrong there, and nothing else.
    when 'event_update' then return query
      select told.user_id, null::uuid, u.event_id,
        app.unless_held(e, told.user_id, '📢 ' || e.title, case when e.auto_hidden then '⚠️ Safety' else '📢 News' end),
        case when e.auto_hidden then 'If you are at this Yolv, look around you and do what the staff say. Leave if they ask you to.'
          else app.unless_blocked(u.author_id, told.user_id, u.message, 'There is news for everybody who is going. Read it on its page.') end,
        app.closed_page(e)
      from public.event_updates u
      join public.events e on e.id = u.event_id and e.deleted_at is null
      join lateral (
        select f.user_id from public.event_followers f
        where f.event_id = u.event_id and (f.notify_results and u.update_type = 'result' or f.notify_updates and u.update_type in (
          'info', 'hype', 'shoutout', 'announcement', 'change', 'delay', 'cancellation', 'safety'))
        union
        select a.user_id from public.event_rsvps a
        where a.event_id = u.event_id and a.status in ('going', 'maybe')
          and u.update_type in ('change', 'delay', 'cancellation', 'safety')
        union
        select r.user_id from public.event_reminders r
        where r.event_id = u.event_id and u.update_type in ('change', 'delay', 'cancellation', 'safety')
        union
        select app.news_readers(e) where u.update_type in ('change', 'delay', 'cancellation', 'safety')
        union
        select app.booked_for(e) where u.update_type in ('change', 'delay', 'cancellation', 'safety')
        union
        select here.user_id
        from (
          select c.user_id from public.live_checkins c where c.event_id = e.id and app.is_here(c.checked_in_at, c.expires_at)
          union all
          select e.author_id) here
        where u.update_type in ('change', 'delay', 'cancellation', 'safety')) told on told.user_id <> u.author_id
      where u.id = p_subject and p_sender is null and (app.still_rings(u.event_id) or u.update_type = 'safety' and app.is_held_back(e))
        -- Once everybody is home a block ends it: nobody takes back their answer to a night that was.
        and ((app.event_end(e) > now() - interval '6 hours') is not false or not exists (
          select from public.user_blocks b where b.blocker_id = told.user_id and b.blocked_id in (e.author_id, u.author_id)));

    -- About an event: to the next in line, or to a line that has ended, by the database alone.
    when 'waitlist' then return query
      select w.user_id, null::uuid, e.id,
        case when w.tier_id is null or w.tier_id = any (app.open_tiers(e.rsvp_tiers)) then 'A spot opened up 🎟️'
          else 'Your waitlist has ended' end,
        format(case when w.tier_id is null then '"%s" has a place for you. First come, first served.'
          when w.tier_id <> all (app.open_tiers(e.rsvp_tiers)) then 'What you wait for at "%s" is no longer offered. See what else there is.'
          else '%2$s at "%1$s" has a place for you. First come, first served.' end,
          app.unless_held(e, w.user_id, e.title, 'an event'), (
          select t ->> 'name' from jsonb_array_elements(e.rsvp_tiers) t where t ->> 'id' = w.tier_id limit 1)),
        jsonb_build_object('event_id', e.id)
      from public.event_waitlist w join public.events e on e.id = w.event_id
      where e.id = p_subject and w.user_id = any (p_chosen) and p_sender is null;

    -- About an event that complaints have hidden, or on which a moderator has decided since: to its host. Nobody tells who complained, nor
    -- how many did.
    when 'event_held' then return query
      select e.author_id, null::uuid, e.id,
        case when e.auto_hidden then 'Your Yolv is being checked' else 'Your Yolv has been checked' end,
        format(case when e.auto_hidden
          then '"%s" is hidden from others for now: our team is looking at it. Whoever is going keeps their ticket.'
          else 'Our team has looked at "%s". Everybody can see it.' end, left(e.title, 80)), jsonb_build_object('event_id', e.id)
      from public.events e where e.id = p_subject and e.deleted_at is null and p_sender is null;

    when 'newcomers' then return query
      select e.author_id, null::uuid, e.id, 'New members want to come 👋',
        format('"%s" keeps half of its places for others. If you know them, let everybody in on its page.', e.title),
        jsonb_build_object('event_id', e.id)
      from public.events e where e.id = p_subject and p_sender is null;

    -- About a row of the event's programme: to everybody who follows the event and left the switch for this kind on.
    when 'now_playing' then return query
      select f.user_id, null::uuid, n.event_id, '🎵 Now Playing',
        n.artist_name || coalesce(' — ' || nullif(n.song_title, ''), ' is on stage'), null::jsonb
      from public.event_now_playing n join public.event_followers f on f.event_id = n.event_id and f.notify_nowplaying
      where n.id = p_subject and n.is_active and app.can_manage_event(n.event_id) and app.still_rings(n.event_id);
    when 'lineup_change' then return query
      select f.user_id, null::uuid, l.event_id, '📋 Lineup Update', l.name || coalesce(' — ' || nullif(l.stage, ''), ''), null::jsonb
      from public.event_lineup l join public.event_followers f on f.event_id = l.event_id and f.notify_lineup
      where l.id = p_subject and l.deleted_at is null and app.can_manage_event(l.event_id) and app.still_rings(l.event_id);
    -- And to the act itself, when the time of its set is another, or when it is off the bill: whoever is tagged there by that name, and
    -- knows the host or has answered. It doesn't say the time, which may change again before they look, nor which of several
    -- sets it is: they ring once.
    when 'set_changed', 'act_off' then return query
      select distinct act.id, null::uuid, e.id,
        case when p_kind = 'set_changed' then '⏰ Your set has a new time'
          when part.tag is null then 'Your set is off the programme' else 'You''re off the line-up' end,
        format(case p_kind when 'set_changed' then 'When you are on at "%s" has changed. The new time is on its page.'
          else 'Ask the host of "%s" if you didn''t know.' end, left(e.title, 80)),
        jsonb_build_object('event_id', e.id)
      from (
        select l.event_id, nullif(app.plain_words(l.name), '') as name, null::uuid as tag
        from public.event_lineup l where l.id = p_subject and l.deleted_at is null
        union all
        select t.event_id, null, t.id from public.event_guests t where t.id = p_subject) part
      join public.events e on e.id = part.event_id and e.status = 'published' and (app.event_end(e) > now()) is not false
      join public.event_guests g on g.event_id = e.id
      left join public.players p on p.id = g.player_id
      cross join lateral (select coalesce(g.user_id, p.user_id)) act (id)
      where p_sender is null and app.still_rings(e.id)
        and (part.name in (app.plain_words(g.guest_name), app.plain_words(p.known_as))
          -- Whoever is listed as something else as well is still there.
          or g.id = part.tag and not exists (
            select from public.event_guests other
            where other.event_id = e.id and other.id <> g.id and (other.player_id = g.player_id or other.user_id = g.user_id)))
        and act.id is distinct from auth.uid() and (act.id in (select app.booked_for(e)) or exists (
          select from public.event_rsvps a where a.event_id = e.id and a.user_id = g.user_id and a.status in ('going', 'maybe')))
        -- Its set and its name go one after the other.
        and not exists (
          select from public.notifications n where n.recipient_id = act.id and n.event_id = e.id and n.type = p_kind
            and (p_kind = 'act_off' or not n.read and n.created_at > now() - interval '1 hour'));
    when 'session_starting' then return query
      select f.user_id, null::uuid, s.event_id, '🎤 Starting Now',
        app.unless_held(e, f.user_id, s.title || coalesce(' — ' || nullif(s.room, ''), ''), 'Read on its page what it is.'),
        null::jsonb
      from public.event_sessions s join public.events e on e.id = s.event_id
      join public.event_followers f on f.event_id = s.event_id and f.notify_updates
      where s.id = p_subject and s.is_live and p_sender is null and app.still_rings(s.event_id);

    -- About an incident of a match, or a match: by the database alone.
    when 'sport_goal' then return query
      select f.user_id, null::uuid, m.event_id, concat_ws(' ', case when g.event_type = 'try' then '🏉 TRY!' else '⚽ GOAL!' end, g.player_name, g.minute || ''''),
        app.score_line(m, g.score_home, g.score_away), null::jsonb
      from public.sport_match_events g
      join public.sport_matches m on m.id = g.match_id
      join public.sport_event_followers f on f.event_id = m.event_id and f.notify_goals
      where g.id = p_subject and p_sender is null and app.hears_of_match(f.user_id, m.event_id);
    when 'sport_result' then return query
      select f.user_id, null::uuid, m.event_id, '🏁 Full Time: ' || case m.result
          when 'home_win' then app.side_name(m.home_team_id, m.home_athlete_id) || ' win'
          when 'away_win' then app.side_name(m.away_team_id, m.away_athlete_id) || ' win'
          else 'Draw' end,
        app.score_line(m, m.home_score, m.away_score), null::jsonb
      from public.sport_matches m join public.sport_event_followers f on f.event_id = m.event_id and f.notify_results
      where m.id = p_subject and m.status = 'completed' and p_sender is null and app.hears_of_match(f.user_id, m.event_id);
    when 'sport_fixture' then return query
      select f.user_id, null::uuid, m.event_id, format('📅 Fixture: %s vs %s',
          app.side_name(m.home_team_id, m.home_athlete_id), app.side_name(m.away_team_id, m.away_athlete_id)),
        coalesce('Scheduled for ' || to_char(m.scheduled_at at time zone 'Africa/Johannesburg', 'DD Mon, HH24:MI'),
          'New fixture added'), null::jsonb
      from public.sport_matches m join public.sport_event_followers f on f.event_id = m.event_id and f.notify_fixtures
      where m.id = p_subject and m.status = 'scheduled' and p_sender is null and app.hears_of_match(f.user_id, m.event_id);

    -- About a role, an award, an Echo, a message, an invitation into a crew: to the person it names.
    when 'event_role', 'role_over' then return query
      select r.user_id, p_sender, e.id,
        case p_kind when 'event_role' then 'You''re on the team! 🎉' else 'You''re no longer on the team' end,
        format('You are %s %s at "%s".', case p_kind when 'event_role' then 'now' else 'no longer' end, case r.role
          when 'co_host' then 'Co-Host' when 'moderator' then 'Moderator'
          when 'scanner' then 'Scanner' when 'vip_manager' then 'VIP Manager' end, app.unless_held(e, r.user_id, e.title, 'an event')),
        jsonb_build_object('role', r.role)
      from public.event_roles r join public.events e on e.id = r.event_id
      where r.id = p_subject and case p_kind when 'event_role' then e.author_id = p_sender
        -- What is over needs nobody, unless there are further nights.
        else p_sender is null and ((app.event_end(e) > now()) is not false or e.next_event_id is not null) end;
    when 'rating' then return query
      select w.recipient_user_id, p_sender, e.id, concat('🏆 You won: ', w.award_label), 'Awarded at ' || e.title, null::jsonb
      from public.event_awards w join public.events e on e.id = w.event_id
      where w.id = p_subject and w.is_published and w.created_at > now() - interval '1 hour' and app.can_manage_event(e.id)
        and not e.auto_hidden;
    when 'echo' then return query
      select e.author_id, case when app.signs_to(me, e.author_id) then me.id end, e.id,
        case when app.signs_to(me, e.author_id) then me.username else 'Someone' end || ' echoed your event', left(o.body, 80), null::jsonb
      from public.echoes o join public.events e on e.id = o.event_id join public.profiles me on me.id = o.user_id
      where o.id = p_subject and o.user_id = p_sender and e.author_id <> p_sender;
    when 'message' then return query
      select m.recipient_id, p_sender, null::uuid, 'New Message', case m.message_type
          when 'image' then 'Sent a photo' when 'location' then 'Shared a location' when 'vibe_card' then 'Sent a Rera Vode'
          else left(btrim(m.body), 80) end,
        jsonb_build_object('sender_id', p_sender)
      from public.messages m where m.id = p_subject and m.sender_id = p_sender and m.deleted_at is null;
    when 'crew_invite' then return query
      select i.invitee_id, p_sender, null::uuid, 'Crew invite', format('You were invited to join %s.', c.name),
        jsonb_build_object('kind', 'crew_invite', 'crewId', c.id)
      from public.crew_invites i join public.crews c on c.id = i.crew_id
      where i.id = p_subject and i.inviter_id = p_sender and i.status = 'pending' and i.created_at > now() - interval '1 hour';

    -- About a booking: to the provider, without a word that the client typed. Like a gig and a gift it rings only while it is
    -- new: who sends for the notice again on another day rings nobody.
    when 'booking' then return query
      select b.provider_id, p_sender, null::uuid, 'You have a new booking',
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), 'See when and where'), null::jsonb
      from public.service_bookings b
      where b.id = p_subject and b.client_id = p_sender and b.created_at > now() - interval '1 hour';
    -- And to the client, who ends it days later and has to find it then.
    when 'booked' then return query
      select p_sender, null::uuid, null::uuid, 'You booked @' || b.provider_name,
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), 'Once the job is done, release it here'), null::jsonb
      from public.service_bookings b
      where b.id = p_subject and b.client_id = p_sender and b.provider_id is not null;
    -- Who has loaded the bakkie hears that nothing is released for now, and both how support saw it. Nobody raised the dispute
    -- about the booking of a client who left, and there is none when the provider did.
    when 'disputed' then return query
      select side.id, null::uuid, null::uuid, 'A booking is disputed',
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), case when d.raised_by is null
          then 'Your client has left the app' end, 'Support decides. Until then nothing is released'), null::jsonb
      from public.service_bookings b join public.disputes d on d.booking_id = b.id
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      where b.id = p_subject and side.id is distinct from d.raised_by and p_sender is null;
    when 'settled' then return query
      select side.id, null::uuid, null::uuid,
        case when d.id is null then 'Your booking is off' else 'Support has decided about your booking' end,
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), case d.status
          when 'done' then 'The job counts as done' when 'unpaid' then 'It stays unpaid'
          else 'Who you booked has left the app. It stays unpaid' end), null::jsonb
      from public.service_bookings b left join public.disputes d on d.booking_id = b.id
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      where b.id = p_subject and b.status <> 'escrow_held' and p_sender is null;

    -- About a gig: to whoever posted it, that somebody does it.
    when 'gig_taken' then return query
      select g.user_id, p_sender, null::uuid, format('@%s takes your gig', who.username),
        concat_ws(' · ', g.title, app.rand(g.pay_rands), 'Write to them about when and where',
          'Others can take it too until you close it'), null::jsonb
      from public.gig_posts g
      join public.gig_acceptances a on a.gig_id = g.id and a.worker_id = p_sender
      join public.profiles who on who.id = p_sender
      where g.id = p_subject and a.created_at > now() - interval '1 hour';
    -- And to whoever takes it: once it is closed for others, nothing else tells what it was and whose.
    when 'took_gig' then return query
      select p_sender, g.user_id, null::uuid, format('You take the gig of @%s', poster.username),
        concat_ws(' · ', g.title, app.rand(g.pay_rands), g.time_window, case -- "tomorrow" may have been last week
          when (g.created_at at time zone 'Africa/Johannesburg')::date < app.today()
          then to_char(g.created_at at time zone 'Africa/Johannesburg', '"posted on" Dy, DD Mon') end,
          nullif(btrim(regexp_replace(g.description, '\s+', ' ', 'g')), '')), null::jsonb
      from public.gig_posts g
      join public.gig_acceptances a on a.gig_id = g.id and a.worker_id = p_sender
      join public.profiles poster on poster.id = g.user_id
      where g.id = p_subject and a.created_at > now() - interval '1 hour';

    -- And to whoever is left of the two. Nothing tells whether it was done already.
    when 'gig_off' then return query
      select side.id, null::uuid, null::uuid,
        case side.id when g.user_id then 'About your gig' else 'About the gig you took' end,
        concat_ws(' · ', app.unless_blocked(g.user_id, side.id, g.title, 'A gig'), app.rand(g.pay_rands), case side.id
          when g.user_id then 'Who took it has left the app. If it isn''t done yet, it needs somebody else'
          else 'Who posted it has left the app. If it isn''t done yet, it is off' end), null::jsonb
      from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      join public.profiles side on side.id in (g.user_id, a.worker_id) and side.deleted_at is null
      where a.id = p_subject and p_sender is null;

    -- About a booking or gig with somebody who has blocked the other side since: whether it was done already, the two know.
    when 'booking_doubt' then return query
      select side.id, null::uuid, null::uuid, 'Is your booking still on?',
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), case side.id
          when b.client_id then 'You can''t reach who you booked any more. If the job isn''t done yet, look for somebody else'
          else 'You can''t reach your client any more. If the job isn''t done yet, it is off' end), null::jsonb
      from public.service_bookings b
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      where b.id = p_subject and side.id = any (p_chosen) and p_sender is null;
    when 'gig_doubt' then return query
      select side.id, null::uuid, null::uuid,
        case side.id when g.user_id then 'About your gig' else 'About the gig you took' end,
        concat_ws(' · ', app.unless_blocked(g.user_id, side.id, g.title, 'A gig'), app.rand(g.pay_rands), case
          when g.withheld then 'A moderator took it down. If it isn''t done yet, it is off'
          when side.id = g.user_id then 'You can''t reach who took it any more. If it isn''t done yet, it needs somebody else'
          else 'You can''t reach who posted it any more. If it isn''t done yet, it is off' end), null::jsonb
      from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      join public.profiles side on side.id in (g.user_id, a.worker_id) and side.deleted_at is null
      where a.id = p_subject and side.id = any (p_chosen) and p_sender is null;

    -- About a seat in a lift: to the driver, who is asked for it, then to the rider, who waits for the answer. They know each other
    -- by name once it is yes.
    when 'lift_seat' then return query
      select case r.status when 'pending' then c.driver_id else r.rider_id end, null::uuid, e.id,
        case r.status when 'pending' then 'Somebody asks for a seat 🚗' when 'accepted' then 'You have a seat 🚗' else 'No seat in this lift' end,
        case r.status when 'pending' then format('Somebody wants to ride along to "%s". Say yes or no on its page.', shown.title)
          when 'accepted' then concat_ws(' · ', format('@%s takes you along to "%s"', driver.username, shown.title), c.departure_area,
            to_char(c.departure_time at time zone 'Africa/Johannesburg', 'HH24:MI'))
          else format('The lift you asked for has no seat for you. Look for another way to "%s".', shown.title) end,
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id
      join public.profiles driver on driver.id = c.driver_id
      cross join lateral (
        select app.unless_held(e, case r.status when 'pending' then c.driver_id else r.rider_id end, e.title, 'an event') as title) shown
      where r.id = p_subject and p_sender is null and not app.is_blocked(r.rider_id, c.driver_id);
    -- And to whoever waits for the other one in vain, until everybody is home.
    when 'lift_off' then return query
      select side.id, null::uuid, e.id,
        case side.id when r.rider_id then 'Your lift is off 🚫' else 'A rider isn''t coming along' end,
        format(case side.id when r.rider_id then 'Nobody takes you along to "%s" as planned. Look for another way there, and home.'
          else 'A seat in your lift to "%s" is free again. See who is still coming.' end, shown.title),
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id and e.deleted_at is null
      join public.profiles host on host.id = e.author_id
      join public.profiles side on side.id in (r.rider_id, c.driver_id) and side.deleted_at is null
      cross join lateral (select app.unless_held(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and side.id = any (p_chosen) and p_sender is null
        and app.counts_on_seat(r, e)
        -- Nobody is sent to a night that is off, or will be in a moment because its host leaves; who is there already needs a way home.
        and (e.status <> 'cancelled' and host.deleted_at is null or app.event_start(e) < now());
    -- They may still ride together: the two settle that.
    when 'lift_doubt' then return query
      select side.id, null::uuid, e.id, 'Is your lift still on? 🚗',
        format('@%s is no longer going to "%s". Ask them whether your lift still stands.', other.username, shown.title),
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id and e.deleted_at is null and e.status <> 'cancelled'
      join public.profiles side on side.id in (r.rider_id, c.driver_id) and side.deleted_at is null
      join public.profiles other on other.id in (r.rider_id, c.driver_id) and other.id <> side.id and other.deleted_at is null
      cross join lateral (select app.unless_held(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and r.status = 'accepted' and side.id = any (p_chosen) and p_sender is null
        and not app.is_blocked(side.id, other.id) and (app.event_end(e) > now()) is not false;

    -- Nobody gets into a car with somebody they have blocked without knowing. The other one hears nothing, and who hides isn't told of;
    -- nor are children to adults, nor whoever blocked first to somebody who hides from them: a block back would find them.
    when 'lift_beside' then return query
      select side.id, null::uuid, e.id, 'Who rides with you 🚗',
        format('Somebody you have blocked has a seat in your lift to "%s" too. Talk to the driver, or look for another way.', shown.title),
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.events e on e.id = r.event_id and e.deleted_at is null and e.status <> 'cancelled'
      join public.profiles side on side.id = r.rider_id and side.deleted_at is null
      cross join lateral (select app.unless_held(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and r.status = 'accepted' and p_sender is null and app.counts_on_seat(r, e)
        and exists (
          select from public.event_carpool_requests o
          join public.user_blocks b on b.blocker_id = r.rider_id and b.blocked_id = o.rider_id
          join public.profiles beside on beside.id = o.rider_id and beside.deleted_at is null
          where o.carpool_id = r.carpool_id and o.status = 'accepted'
            and app.goes_by_name(beside.identity_mode, o.identity_mode, beside.is_beacon_active, beside.beacon_expires_at)
            and (app.counts_as_child(side.id) or not app.counts_as_child(beside.id))
            and (app.goes_by_name(side.identity_mode, r.identity_mode, side.is_beacon_active, side.beacon_expires_at) or not exists (
              select from public.user_blocks first
              where first.blocker_id = beside.id and first.blocked_id = side.id and first.created_at < b.created_at)));

    -- About somebody's part in an event, to its author, while somebody else can still be found. Why they don't come is not said: it may
    -- be a block.
    when 'team_gap' then return query
      select e.author_id, null::uuid, e.id, 'Somebody on your team isn''t coming',
        format('Your %s isn''t coming to "%s" any more. Look for somebody else.', part.name, e.title),
        jsonb_build_object('event_id', e.id)
      from (
        select r.event_id, r.user_id, case r.role when 'co_host' then 'co-host' when 'vip_manager' then 'VIP manager' else r.role end
        from public.event_roles r where r.id = p_subject
        union all
        select g.event_id, g.user_id, case g.role when 'dj' then 'DJ' else g.role end
        from public.event_guests g where g.id = p_subject) part (event_id, user_id, name)
      join public.events e on e.id = part.event_id
      where e.author_id <> part.user_id and e.status = 'published' and e.deleted_at is null and p_sender is null
        and (app.event_end(e) > now()) is not false;

    -- About a gift: to the host whom it was for. In hiding one gives without a name.
    when 'gift' then return query
      select g.host_id, case when app.signs_to(me, g.host_id) then me.id end, e.id,
        case when app.signs_to(me, g.host_id) then me.username else 'Someone' end || ' sent you a gift 🎁',
        concat_ws(' · ', gift.name, trim_scale(g.diamonds) || ' diamonds', e.title), jsonb_build_object('event_id', e.id)
      from app.gifts g
      join public.events e on e.id = g.event_id
      join public.gift_registry gift on gift.id = g.gift_id
      join public.profiles me on me.id = g.sender_id
      where g.id = p_subject and g.sender_id = p_sender and g.created_at > now() - interval '1 hour';

    -- About a person: to them. Whoever can't be found is not found by looking at a page either. An invitation into a club comes as a
    -- "follow" too, about the invitation.
    when 'follow' then return query
      select f.following_id, p_sender, null::uuid, 'Someone locked in to your Zuzez', '', null::jsonb
      from public.follows f join public.profiles me on me.id = f.follower_id
      where f.follower_id = p_sender and f.following_id = p_subject
        -- Whoever hides stands in the lists of friends alone (see follow_list), and a notice leads to who it was.
        and (app.goes_by_name(me.identity_mode, null, me.is_beacon_active, me.beacon_expires_at)
          or app.follow_each_other(me.id, f.following_id))
      union all
      select i.invitee_id, p_sender, null::uuid, left(c.name, 80) || ' invited you to join', 'Tap to view and accept the invitation',
        jsonb_build_object('kind', 'club_invite', 'clubId', c.id)
      from public.club_invitations i join public.clubs c on c.id = i.club_id
      where i.id = p_subject and i.inviter_id = p_sender and i.status = 'pending' and i.created_at > now() - interval '1 hour';
    when 'profile_view' then return query
      select seen.id, p_sender, null::uuid, me.username || ' viewed your profile', 'Tap to see who visited',
        jsonb_build_object('viewer_id', me.id, 'viewer_username', me.username, 'viewer_avatar', me.avatar_url)
      from public.profiles me join public.profiles seen on seen.id = p_subject and seen.id <> me.id
      where me.id = p_sender and me.identity_mode = 'public' and app.is_found_by(me.id, seen.id)
        -- Nobody is named to whom they have just reported, nor a moderator to whom they decide about.
        and me.role is distinct from 'admin' and not exists (
          select from public.reports r
          where r.reporter_id = me.id and r.target_id = seen.id and r.target_type = 'user' and r.created_at > now() - interval '1 day');
    when 'spark' then return query
      select c.user_id, p_sender, null::uuid, 'Someone sent you a Spark!', 'You crossed paths — they want to connect.',
        jsonb_build_object('sender_id', p_sender)
      from app.crossings_of(p_sender, p_subject) c
      where app.shows_whereabouts(p_subject);

    -- To oneself: today's events of the own answers (about oneself), or one event (about the reminder that is due).
    when 'event_day' then return query
      select p_sender, null::uuid, e.id, '🎉 Today''s the day!',
        app.unless_held(e, p_sender, e.title, 'An event') || ' is happening today. Check in when you arrive!', null::jsonb
      from public.event_rsvps a join public.events e on e.id = a.event_id join public.profiles me on me.id = a.user_id
      where p_subject = p_sender and a.user_id = p_sender and a.status in ('going', 'maybe')
        and e.event_date = app.today() and coalesce(app.event_end(e) > now(), true)
        and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
        -- The limit may have been raised since.
        and (app.years(me.birth_date, null, null) < app.asked_age(e)) is not true
        -- Who is there already has checked in.
        and not exists (select from public.live_checkins c where c.event_id = e.id and c.user_id = p_sender)
        and not exists (select from public.event_checkins c where c.event_id = e.id and c.user_id = p_sender)
      union all
      select p_sender, null::uuid, e.id, '⏰ Coming up',
        app.unless_held(e, p_sender, e.title, 'An event') || coalesce(case e.event_date when app.today() then ' is today'
          else ' is on ' || to_char(e.event_date, 'FMDD FMMonth') end || coalesce(' at ' || to_char(app.clock(e.event_time), 'HH24:MI'), '') || '.', ''),
        null::jsonb
      from public.event_reminders r join public.events e on e.id = r.event_id
      where r.id = p_subject and r.user_id = p_sender and r.sent and r.remind_at > now() - interval '1 day'
        and e.event_date is not null and app.event_end(e) > now() -- put off to some day, it isn't coming up
        and e.status = 'published' and e.deleted_at is null and not e.auto_hidden;
    -- The phone alone knows what was near; the first of its events gives the name.
    when 'missed_digest' then return query
      select p_sender, null::uuid, e.id,
        case total when 1 then 'You missed a yolv near you' else format('You missed %s yolvs near you', total) end,
        format(case total when 1 then '%s happened nearby — catch the next one.'
          else 'Including %s. Check Rovor so you don''t miss the next.' end, concat_ws(' · ', e.title, nullif(e.venue_name, ''))),
        jsonb_build_object('kind', 'missed_digest', 'count', total, 'eventIds', p_chosen[1:10])
      from public.events e cross join cardinality(p_chosen[1:10]) total
      where e.id = p_subject and e.id = any (p_chosen[1:10]) and e.deleted_at is null and not e.auto_hidden
        -- Who is new has missed nothing yet.
        and exists (select from public.profiles p where p.id = p_sender and p.created_at < now() - interval '7 days');
    when 'level_up' then return query
      select p.id, p.id, null::uuid, format('Reached Level %s!', app.level(p.xp)), 'You''ve unlocked new aura colors.', null::jsonb
      from public.profiles p where p.id = p_subject and p.id = p_sender;
    else
      raise exception 'invalid input: no such kind of notice' using errcode = '22023';
  end case;
end $$;

-- By what people approach each other. Who isn't connected with the sender is rung by it 20 times a day, in an account's first
-- week 5 times: all of it together, except for what people do anyway and what only gets noticed, which has a budget of its
-- own. Beyond that the deed stands and rings nobody. A later kind that reaches strangers adds its line here.
create table app.approaches (
  kind text primary key, -- of the notice, or what its data call it
  budget text not null default 'approach',
  to_children boolean not null default false -- also from people they don't follow
);
insert into app.approaches (kind) select unnest(array[
  'message', 'event_invite', 'crew_invite', 'club_invite', 'event_role', 'rating', 'spark']);
insert into app.approaches values
  ('profile_view', 'profile_view', false),
  ('booking', 'booking', false),
  ('gig_taken', 'booking', false),
  ('gift', 'gift', false),
  ('follow', 'follow', true),
  ('vibe', 'vibe', true),
  ('echo', 'echo', false); -- it brings a stranger's words

-- Has somebody let the other one in themselves: follows them, writes with them, or shares a crew or club with them?
create function app.has_let_in(p_to uuid, p_from uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.follows f where f.follower_id = p_to and f.following_id = p_from)
    or app.are_linked(p_from, p_to)
    or exists (
      select from public.crew_members mine join public.crew_members theirs on theirs.crew_id = mine.crew_id
      where mine.user_id = p_from and theirs.user_id = p_to)
    or exists (
      select from public.club_memberships mine join public.club_memberships theirs on theirs.club_id = mine.club_id
      where mine.user_id = p_from and theirs.user_id = p_to and mine.is_active and theirs.is_active);
end $$;

-- Whom it is no surprise to hear from: they, and hosts and their guests.
create function app.is_connected(p_from uuid, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_let_in(p_to, p_from)
    or exists (
      select from public.event_rsvps a join public.events e on e.id = a.event_id
      where a.status in ('going', 'maybe')
        and (a.user_id = p_from and e.author_id = p_to or a.user_id = p_to and e.author_id = p_from));
end $$;

create function app.rings_left(p_user uuid, p_budget text default 'approach') returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return greatest(0, (
    select case when p.created_at > now() - interval '7 days' then 5 else 20 end from public.profiles p where p.id = p_user
  ) - app.used(p_user::text, 'rings:' || p_budget, '1 day'));
end $$;

-- Notices that were thrown away have rung all the same.
create unlogged table app.thrown_notices (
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
create index on app.thrown_notices (event_id);

create function app.remember_notice() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.thrown_notices
  values (old.recipient_id, old.actor_id, old.event_id, old.type, old.subject_id, old.title, left(old.body, 300), old.created_at)
  on conflict (recipient_id, type, subject_id, actor_id, event_id, title, body) do update set created_at = excluded.created_at;
  return null;
end $$;
create trigger remember after delete on notifications for each row
  when (old.created_at > now() - interval '1 day' and not old.is_silent)
  execute function app.remember_notice();

-- Whether, when and where an event takes place: the last word of these is the true one, and takes the place of the others.
create function app.standing_notices() returns text[]
language sql immutable
return array['event_cancelled', 'event_back', 'event_changed'];

-- What strangers ring somebody with, counted apart: a host whose party two hundred answer within the hour hears who writes to them
-- from the door, and who books them.
create function app.crowd_of(p_type text) returns text
language sql immutable
return case when p_type = 'message' then 'written' when p_type in ('booking', 'gig_taken') then 'booked' else 'rung' end;

-- Writes the notices of one deed and answers how many there were. The same deed rings once a day, except that a profile may be seen
-- and an event changed every hour, a reminder comes again when its event was put off, a new role or level is news, and so is
-- another free place for who has read of the last one, or heard of it ten minutes ago and came too late; one person or event rings
-- ten times a minute with the same kind at most, and with one invitation a day, others stand in silence. How an event stands is
-- told in any case, if need be in silence:
-- whoever goes to three nights of a party that ends for good, or is on again, is rung once. Each kind
-- counts by itself: ten sessions that begin at eight don't keep back "leave by the north gate", nor ten lines of talk a role. People whom
-- somebody hasn't let in ring them ten times an hour, all of them together (app.crowd_of), then twenty more stand in silence; newcomers among them
-- five times a day, and fifteen in silence: anybody can answer an event or open fifty accounts.
create function app.tell(p_kind text, p_subject uuid, p_sender uuid default null, p_chosen uuid[] default null) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  since timestamptz := case
    when p_kind in ('profile_view', 'waitlist', 'event_changed') or p_kind = 'event_day' and p_subject <> p_sender
      then now() - interval '1 hour'
    when p_kind = 'checkin' then (app.night() + interval '5 hours') at time zone 'Africa/Johannesburg' -- not again after midnight
    else date_trunc('day', now(), 'Africa/Johannesburg') end;
  is_standing constant boolean := p_kind = any (app.standing_notices());
  opens_all_night constant boolean := p_kind = 'waitlist' and app.used(p_subject::text, 'ends lines', '1 day') > 10;
  is_newcomer constant boolean := p_sender is not null and app.is_newcomer(p_sender);
  crowd constant text := app.crowd_of(p_kind);
  told integer;
  strangers integer;
  budget text;
  surprised uuid[];
begin
  with due as materialized (
    select due.*, approach.budget, row_number() over () as place,
      heard.lately >= 10 or heard.thrown > 0 or heard.invited > 0 or heard.said > 0
        or unasked.here and (unasked.lately >= 10 or unasked.by_newcomers >= 5) or opens_all_night as is_silent,
      unasked.here as is_unasked,
      approach.budget is not null and not app.is_connected(p_sender, due.recipient) as is_stranger
    from app.notices(p_kind, p_subject, p_sender, p_chosen) due
    left join app.approaches approach on approach.kind = coalesce(due.data ->> 'kind', p_kind)
    cross join lateral (
      select count(*) filter (where n.created_at > now() - interval '1 minute'
          and n.actor_id is not distinct from due.actor and (due.actor is not null or n.event_id = due.event)
          and n.type = p_kind) as lately,
        array_agg(n.actor_id) filter (where n.created_at > now() - interval '1 hour'
          and (n.actor_id is not null or n.type in ('vibe', 'echo'))
          and app.crowd_of(n.type) = crowd) as actors,
        count(*) filter (where p_kind = 'event_invite' and n.type = p_kind and n.actor_id = due.actor) as invited,
        count(*) filter (where is_standing and n.type = p_kind and n.created_at > now() - interval '1 minute' and n.event_id <> due.event
          and split_part(n.body, ', on ', 1) = split_part(left(due.body, 300), ', on ', 1)) as said,
        count(*) filter (where same.here and not n.is_thrown) as standing, count(*) filter (where same.here and n.is_thrown) as thrown
      from (
        select n.actor_id, n.event_id, n.type, n.subject_id, n.title, n.body, n.read, n.created_at, false as is_thrown
        from public.notifications n where n.recipient_id = due.recipient and n.created_at >= since
        union all
        select t.actor_id, t.event_id, t.type, t.subject_id, t.title, t.body, true, t.created_at, true
        from app.thrown_notices t where t.recipient_id = due.recipient and t.created_at >= since) n
      cross join lateral (select n.type = p_kind and n.subject_id = p_subject
        and n.actor_id is not distinct from due.actor and n.event_id is not distinct from due.event
        and (p_kind not in ('event_role', 'level_up') or (n.title, n.body) = (due.title, due.body))
        and (p_kind <> 'waitlist' or not n.read and n.created_at > now() - interval '10 minutes') as here) same) heard
    cross join lateral (
      select by_stranger.here,
        -- Who chats with friends goes on hearing of others.
        case when by_stranger.here then (
          select coalesce(sum(a.times), 0)
          from (select actor, count(*) as times from unnest(heard.actors) actor group by actor offset 0) a
          where a.actor is null or not app.has_let_in(due.recipient, a.actor)) end as lately,
        case when is_newcomer then app.used(due.recipient::text, crowd || ' by newcomers', '1 day') else 0 end as by_newcomers
      from (
        select (due.actor is not null or p_kind in ('vibe', 'echo')) and due.recipient <> p_sender
          and not app.has_let_in(due.recipient, p_sender) as here offset 0) by_stranger
      offset 0) unasked
    where heard.standing = 0 and (is_standing or heard.thrown = 0 and heard.lately < 10)
      and (not unasked.here or unasked.lately < 30 and unasked.by_newcomers < 20)
      and case when approach.to_children is false then app.may_reach(p_sender, due.recipient)
        else not app.is_blocked(p_sender, due.recipient) end
      and not exists (select from public.muted_users m where m.user_id = due.recipient and m.muted_id = due.actor)
  ), rung as materialized (
    select * from (select due.*, count(*) filter (where due.is_stranger) over (order by due.place) as strangers from due) d
    where not d.is_stranger or d.strangers <= app.rings_left(p_sender, d.budget)
  ), stored as (
    insert into public.notifications (recipient_id, actor_id, event_id, type, subject_id, title, body, data, is_silent, pushed_at)
    select r.recipient, r.actor, r.event, p_kind, p_subject, left(r.title, 120),
      left(coalesce(r.body, ''), case p_kind when 'took_gig' then 1000 else 300 end), -- a gig's description stands nowhere else then
      coalesce(r.data, '{}'), r.is_silent,
      -- Nothing waits for a push where no phone is: each call of the push service would look through all that does.
      (select now() from public.profiles p where p.id = r.recipient and p.push_token is null)
    from rung r order by r.place
  )
  select count(*), count(*) filter (where r.is_stranger), max(r.budget), array_agg(r.recipient) filter (where r.is_unasked)
  into told, strangers, budget, surprised from rung r;
  if is_newcomer then
    perform app.use_up(person::text, crowd || ' by newcomers', '1 day') from unnest(surprised) person;
  end if;
  if strangers > 0 then
    perform app.use_up(p_sender::text, 'rings:' || budget, '1 day', strangers);
  end if;
  return told;
end $$;

-- Thousands of guests are told by catch_up(), moments later, so that their host doesn't wait. Of several words about an event the
-- last is the true one.
create table app.untold_guests (
  event_id uuid primary key, -- without a reference: it must not hold up whoever changes the event
  kind text not null,
  since timestamptz not null default now()
);

create function app.has_many_guests(p_event public.events) returns boolean
language sql immutable
return p_event.rsvp_count + p_event.vibe_count > 300;

create function app.tell_guests(p_kind text, p_event public.events) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if app.has_many_guests(p_event) or (select count(*) from app.sent_on_to(p_event.id)) > 300 then
    insert into app.untold_guests as u (event_id, kind) values (p_event.id, p_kind)
    on conflict (event_id) do update set kind = excluded.kind, since = excluded.since;
  else
    delete from app.untold_guests u where u.event_id = p_event.id;
    perform app.tell(p_kind, p_event.id);
  end if;
end $$;

-- p_chosen: the people or events that the sender picked, where the kind lets them. A message rings by itself.
create function send_notification(p_type text, p_subject_id uuid, p_chosen uuid[] default null) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  told integer;
begin
  if p_type = 'message' then
    raise exception 'invalid input: no such kind of notice' using errcode = '22023';
  end if;
  perform pg_advisory_xact_lock(hashtextextended('notices of ' || auth.uid(), 0));
  told := app.tell(p_type, p_subject_id, auth.uid(), app.first_of(p_chosen, 600));
  -- Whoever hides and is in the crew already hears of no invitation, and the answer doesn't say so.
  if p_type = 'crew_invite' and told > 0 then
    delete from public.notifications n using public.crew_invites i
    where i.id = p_subject_id and n.recipient_id = i.invitee_id and n.subject_id = i.id and n.type = p_type
      and app.is_crew_member(i.crew_id, i.invitee_id);
  end if;
  return told;
end $$;

-- Wording and role come from what is stored; p_event_title is what the app shows itself.
create function notify_cohost_invite(
  p_event_id uuid, p_invitee_id uuid, p_inviter_id uuid, p_event_title text default null
) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_inviter_id);
  return public.send_notification('event_role',
    (select r.id from public.event_roles r where r.event_id = p_event_id and r.user_id = p_invitee_id)) > 0;
end $$;

create function send_spark_notifications(p_sender_id uuid, p_recipient_ids uuid[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  chosen constant uuid[] := app.first_of(p_recipient_ids, 100);
begin
  perform app.require_self(p_sender_id);
  return (
    select coalesce(sum(public.send_notification('spark', met.id)), 0)
    from (
      select other.id from unnest(chosen) with ordinality other(id, place)
      where app.shows_whereabouts(other.id) and exists (select from app.crossings_of(p_sender_id, other.id))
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

-- May a notice of this type sound on a phone? At night only what people wait for or have to know, and of events that are days away only
-- what they asked for: a host who plans next month after midnight wakes nobody. `notificationPriority` in the app draws the line by type.
create function app.may_sound(p_type text, p_at timestamptz default now(), p_event uuid default null) returns boolean
language sql stable
return case
  when p_type = 'profile_view' then false
  when extract(hour from p_at at time zone 'Africa/Johannesburg') between 8 and 21 then true
  when p_type in ('message', 'event_day', 'waitlist') then true
  when p_type = any (array['event_changed', 'event_cancelled', 'event_back', 'event_update', 'session_starting', 'now_playing',
    'lift_seat', 'lift_off', 'lift_doubt', 'lift_beside', 'team_gap', 'event_held', 'set_changed', 'act_off',
    'sport_goal', 'sport_result']) then not exists (
      select from public.events e where e.id = p_event and app.event_start(e) > p_at + interval '1 day')
  else false end;

-- Hands each notice out once, also to two senders at the same time; the sender hands back what it could not deliver. A message
-- that was taken back rings no phone; one that was read does, since a page that is left open at home reads too. How an event stands has
-- one place on a phone, and a later word there makes no sound if it comes in silence. What is played has another: an act sounds there,
-- and not song after song all night.
create function claim_pushes(p_limit integer default 500) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  claimed jsonb;
begin
  with due as (
    select n.id, p.push_token
    from public.notifications n
    -- One by one (offset 0): before the planner knows how many have phones, it would look through all of them for each notice.
    cross join lateral (select one.push_token from public.profiles one where one.id = n.recipient_id offset 0) p
    where n.pushed_at is null and (not n.is_silent or n.type = any (app.standing_notices())) and n.created_at > now() - interval '1 hour' and p.push_token is not null
      and not (n.type = 'message' and n.read and n.body = '')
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
    -- Beside the words of a message nothing else there says whose they are.
    'title', s.title || coalesce(' from ' || (
      select p.username from public.profiles p where p.id = s.actor_id and s.type = 'message'), ''),
    'body', left(s.body, 300),
    'data', jsonb_strip_nulls(jsonb_build_object(
      'notice_id', s.id,
      'type', s.type,
      'recipient_id', s.recipient_id,
      'event_id', s.event_id,
      'sender_id', s.actor_id,
      'dm_conversation_id', case when s.type = 'message' then
        least(s.actor_id, s.recipient_id) || '_' || greatest(s.actor_id, s.recipient_id) end)),
    'category', case when s.type = 'message' then 'message_reply' end
  ) || case when s.type = 'event_day' or s.type = any (app.standing_notices()) then jsonb_build_object('place', s.event_id)
      when s.type = 'now_playing' then jsonb_build_object('place', s.event_id || '-stage') else '{}' end
    || case when s.is_silent or not app.may_sound(s.type, p_event => case
      -- It may have been tonight.
      when s.type = 'event_changed' and exists (select from app.event_changes c where c.event_id = s.event_id and 'date' = any (c.what)) then null
      else s.event_id end) or s.type = 'now_playing' and exists (
        select from public.notifications n
        where n.event_id = s.event_id and n.recipient_id = s.recipient_id and n.type = s.type
          and n.created_at < s.created_at and n.created_at > s.created_at - interval '30 minutes')
      then jsonb_build_object('is_quiet', true) else '{}' end
    order by s.created_at), '[]') into claimed
  from stamped s;
  return claimed;
end $$;

revoke all on function can_send_chat, send_message, get_conversations, create_dm_room, send_notification,
  notify_cohost_invite, send_spark_notifications, mark_activity_read, claim_pushes, unread_counts
from public, anon, authenticated;
grant execute on function can_send_chat, send_message, get_conversations, create_dm_room, send_notification,
  notify_cohost_invite, send_spark_notifications, mark_activity_read, unread_counts
to authenticated, service_role;
grant execute on function claim_pushes to service_role;

-- Live updates
alter publication supabase_realtime add table messages, notifications, activity_feed;
