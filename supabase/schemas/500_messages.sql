-- Direct messages. The first one is a request until the recipient accepts or replies.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

create table messages (
  id uuid primary key default gen_random_uuid(), -- created by the client
  sender_id uuid not null default auth.uid() references profiles on delete cascade,
  recipient_id uuid not null references profiles on delete cascade,
  body text,
  message_type text not null default 'text', -- text, image, location, vibe_card
  media_url text,
  parent_id uuid references messages on delete set null,
  event_id uuid references events on delete set null,
  latitude double precision,
  longitude double precision,
  is_request boolean not null default true, -- calculated on insert
  request_accepted boolean not null default false, -- calculated on insert
  delivered_at timestamptz default now(),
  read_at timestamptz,
  deleted_at timestamptz,
  reaction text,
  created_at timestamptz not null default now(),
  check (sender_id <> recipient_id),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index messages_pair_idx on messages
  (least(sender_id, recipient_id), greatest(sender_id, recipient_id), created_at desc, id desc);
create index on messages (sender_id, recipient_id);
create index on messages (recipient_id, sender_id);
create index messages_unread_idx on messages (recipient_id, sender_id) where read_at is null;
create index messages_waiting_idx on messages (recipient_id, sender_id) where not request_accepted;
create index on messages (parent_id) where parent_id is not null;
create index on messages (event_id) where event_id is not null;

-- A chat between two users who starred each other at an event or share a lift.
create table dm_rooms (
  id uuid primary key default gen_random_uuid(),
  participant_1 uuid not null references profiles on delete cascade, -- the smaller id
  participant_2 uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (participant_1, participant_2),
  check (participant_1 < participant_2)
);
create index on dm_rooms (participant_2);

-- Live updates
alter publication supabase_realtime add table messages;

-- Read and write access

alter table messages enable row level security;
alter table dm_rooms enable row level security;
revoke all on messages, dm_rooms from public, anon, authenticated;
grant all on messages, dm_rooms to service_role;

-- Both users read; the sender writes; app.guard_message limits what each can change. Rows are never deleted. Blocks fail with the policy's
-- error and without a reason: it would reveal a block, a child or a deleted account.
grant select, insert, update on messages, dm_rooms to authenticated;

create policy "participants read messages" on messages for select to authenticated
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()) and not withheld);
create policy "users send messages to users they can contact" on messages for insert to authenticated
  with check (sender_id = (select auth.uid()) and app.can_contact(sender_id, recipient_id));
create policy "participants update messages" on messages for update to authenticated
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()) and not withheld);
-- Realtime and storage don't call app.refuse_signed_out, so the tables with private data check it too. Else a thief of an old password
-- would still receive messages and locations until the token expires.
create policy signed_in on messages as restrictive to authenticated using (not (select app.is_signed_out()));
create policy "participants read rooms" on dm_rooms for select to authenticated
  using (participant_1 = (select auth.uid()) or participant_2 = (select auth.uid()));
create policy "mutual stars create a room" on dm_rooms for insert to authenticated
  with check ((select auth.uid()) in (participant_1, participant_2) and app.starred_each_other(participant_1, participant_2));
create policy "mutual stars update a room" on dm_rooms for update to authenticated
  using ((select auth.uid()) in (participant_1, participant_2))
  with check ((select auth.uid()) in (participant_1, participant_2) and app.starred_each_other(participant_1, participant_2));

-- Triggers

create trigger t30_refuse_foreign_pictures after insert or update of media_url on messages for each row
  execute function app.refuse_foreign_pictures();
create trigger t60_refuse_reported_id before insert on messages for each row when (app.is_client())
  execute function app.refuse_reported_id('message');
create trigger queue_file_deletion after delete on messages for each row when (old.media_url is not null)
execute function app.queue_file_deletion('media_url', 'sender_id');
create trigger queue_file_deletion_update after update on messages for each row
when (old.media_url is not null and new.media_url is null) execute function app.queue_file_deletion('media_url', 'sender_id');
create trigger t50_guard_time before insert or update on dm_rooms for each row when (app.is_client())
  execute function app.guard_columns('{}', 'participant_1', 'participant_2');

-- Accepts the requests that two users sent before they accepted contact.
create function app.accept_earlier_requests(p_a uuid, p_b uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.messages m set request_accepted = true, is_request = false
  where not m.request_accepted and (m.recipient_id, m.sender_id) in ((p_a, p_b), (p_b, p_a));
end $$;

-- Marks first messages as requests until the recipient accepts or replies. Three may wait, more for a booking (lines_before_answer).
create function app.guard_new_message() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_first boolean;
begin
  perform app.require_self(new.sender_id);
  if not app.can_contact(new.recipient_id, new.sender_id) and not app.is_blocked(new.recipient_id, new.sender_id) then
    raise exception 'permission denied: follow them first, so that they can answer you%', app.birthday_hint() using errcode = '42501';
  end if;
  new.withheld := false; -- clients can't withhold a message, because it notifies the recipient
  new.created_at := now();
  new.delivered_at := now();
  new.read_at := null;
  new.deleted_at := null;
  new.reaction := null;
  new.request_accepted := app.have_accepted_contact(new.sender_id, new.recipient_id);
  if not new.request_accepted then
    -- Lock, so that messages sent together can't exceed the limit. A repeated id isn't another message.
    perform pg_advisory_xact_lock(hashtextextended(
      least(new.sender_id, new.recipient_id)::text || greatest(new.sender_id, new.recipient_id), 0));
    new.request_accepted := app.have_accepted_contact(new.sender_id, new.recipient_id)
      or exists (select from public.messages m where m.sender_id = new.recipient_id and m.recipient_id = new.sender_id);
    if not new.request_accepted and (
      select count(*) from public.messages m
      where m.sender_id = new.sender_id and m.recipient_id = new.recipient_id and m.id <> new.id)
      >= public.lines_before_answer(new.recipient_id)
    then
      raise exception 'permission denied: wait for them to accept' using errcode = '42501';
    end if;
    is_first := not new.request_accepted and not exists (
      select from public.messages m where m.sender_id = new.sender_id and m.recipient_id = new.recipient_id);
    -- Limits new contacts to 100 per day: enough for a school class, too few for a spam script.
    if is_first and app.consume_quota(new.sender_id::text, 'people written to', '1 day') > 100 then
      raise exception 'permission denied: you have written to 100 new people today, go on tomorrow' using errcode = '42501';
    end if;
    -- Limits requests from newcomers, because fifty accounts can belong to one person. Guests who were checked in at an event are exempt:
    -- they may have lost their keys there.
    if is_first and app.is_newcomer(new.sender_id)
      and not exists (
        select from public.event_checkins c join public.events e on e.id = c.event_id
        where c.user_id = new.sender_id and e.author_id = new.recipient_id)
      and app.consume_quota(new.recipient_id::text, 'newcomers who write', '1 day') > 10
    then
      raise exception 'permission denied: many new members have written to them today, try again tomorrow' using errcode = '42501';
    end if;
  end if;
  new.is_request := not new.request_accepted;
  return new;
end $$;
create trigger t50_guard_insert before insert on messages for each row when (app.is_client())
  execute function app.guard_new_message();

-- Notifies the recipient. A reply also accepts the message requests between the two users.
create function app.notify_of_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.request_accepted then
    perform app.accept_earlier_requests(new.sender_id, new.recipient_id);
  end if;
  perform pg_advisory_xact_lock(hashtextextended('notices of ' || new.sender_id, 0));
  perform app.notify('message', new.id, new.sender_id);
  return null;
end $$;
create trigger t60_notify_recipient after insert on messages for each row when (app.is_client()) execute function app.notify_of_message();

-- Deletes a new temporary chat between users who had accepted contact before: its end would close their conversation.
create function app.after_temporary_chat_opened() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.dm_rooms r
  where r.id = new.id and exists (
    select from public.messages m
    where least(m.sender_id, m.recipient_id) = new.participant_1 and greatest(m.sender_id, m.recipient_id) = new.participant_2
      and m.request_accepted);
  perform app.accept_earlier_requests(new.participant_1, new.participant_2);
  return null;
end $$;
create trigger after_opened after insert on dm_rooms for each row execute function app.after_temporary_chat_opened();

-- Lets recipients mark a message as read, accept it and react, and senders delete it. All else stays as sent, and there are no reactions to
-- one's own message, which would be another message.
create function app.guard_message() returns trigger
language plpgsql set search_path = '' as $$
declare
  stored public.messages := old;
begin
  if not app.is_client() then
    return new;
  end if;
  -- Reactions are text, so they reach only users whom a message could reach. They can always be removed.
  if new.reaction is distinct from old.reaction and new.reaction is not null and not app.can_contact(old.recipient_id, old.sender_id) then
    raise exception 'permission denied' using errcode = '42501';
  end if;
  if old.recipient_id = auth.uid() then
    stored.reaction := new.reaction;
    stored.read_at := new.read_at;
    stored.delivered_at := new.delivered_at;
    stored.request_accepted := old.request_accepted or new.request_accepted;
    stored.is_request := old.is_request and not stored.request_accepted;
  else
    stored.deleted_at := coalesce(old.deleted_at, new.deleted_at);
  end if;
  return stored;
end $$;
create trigger t50_guard before update on messages for each row execute function app.guard_message();

create function app.clear_deleted_message() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.body := null;
  new.media_url := null;
  new.event_id := null;
  new.latitude := null;
  new.longitude := null;
  new.reaction := null;
  return new;
end $$;
create trigger t80_clear_deleted before update on messages for each row when (new.deleted_at is not null)
execute function app.clear_deleted_message();

-- Functions

create function app.deleted_user_ids() returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return query select p.id from public.profiles p where p.deleted_at is not null;
end $$;

-- Returns whether two users accepted contact: explicitly, by a reply, or through a temporary chat.
create function app.have_accepted_contact(p_a uuid, p_b uuid) returns boolean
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

create function app.are_sharing_lift(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where r.status = 'accepted' and (r.rider_id, c.driver_id) in ((p_a, p_b), (p_b, p_a)) and app.are_lifts_needed(r.event_id));
end $$;

-- Deletes temporary chats after two days, or later while the two share a lift. Unanswered messages become requests. Used stars are deleted,
-- so a new chat needs new ones.
create function app.close_temporary_chats() returns void
language sql volatile security definer set search_path = '' as $$
  with closed as (
    delete from public.dm_rooms r
    where r.created_at < now() - interval '48 hours' and not app.are_sharing_lift(r.participant_1, r.participant_2) returning r.*
  ), used as (
    delete from public.path_stars s using closed r
    where (s.from_user_id, s.to_user_id) in ((r.participant_1, r.participant_2), (r.participant_2, r.participant_1))
      and s.created_at <= r.created_at and exists (
        select from public.path_stars back
        where (back.from_user_id, back.to_user_id) = (s.to_user_id, s.from_user_id) and back.created_at <= r.created_at))
  update public.messages m set request_accepted = false, is_request = true
  from closed r
  where least(m.sender_id, m.recipient_id) = r.participant_1 and greatest(m.sender_id, m.recipient_id) = r.participant_2
    and not exists (
      select from public.messages o
      where least(o.sender_id, o.recipient_id) = r.participant_1 and greatest(o.sender_id, o.recipient_id) = r.participant_2
        and o.sender_id <> m.sender_id)
$$;

-- Stores a message. Repeated calls with the same id return the stored one, so that a lost response causes no duplicate.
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

-- Returns whether the caller can still read messages of a deleted account: those of the last 30 days, but none of a user whom a moderator
-- removed.
create function app.has_kept_messages(p_sender uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.messages m
    where m.sender_id = p_sender and m.recipient_id = auth.uid() and m.created_at > now() - interval '30 days'
      and m.deleted_at is null and not m.withheld);
end $$;

-- Counts the caller's unread messages, without those of users whose conversation isn't listed.
create function app.count_unread_messages() returns integer
language sql stable security definer set search_path = '' as $$
  select count(*)::integer
  from public.messages m join public.profiles p on p.id = m.sender_id
  where m.recipient_id = auth.uid() and m.read_at is null and m.deleted_at is null
    and (p.deleted_at is null or app.has_kept_messages(p.id))
    and m.sender_id not in (select b.blocked_id from public.user_blocks b where b.blocker_id = auth.uid())
$$;

-- Returns the numbers of unread notifications and messages for the badges.
create function unread_counts() returns table (notices integer, messages integer)
language sql stable set search_path = '' as $$
  select
    (select count(*)::integer from public.notifications n where n.recipient_id = auth.uid() and not n.read),
    app.count_unread_messages()
$$;

-- Returns a chat partner's name. Users in ghost mode who haven't replied keep their alias, except for friends, who see the name on the
-- profile page.
create function app.chat_display_name(p_viewer uuid, p_partner public.profiles) returns text
language sql stable
return case when not app.is_named_to_strangers(p_partner) and not app.have_accepted_contact(p_viewer, p_partner.id)
    and not app.follow_each_other(p_viewer, p_partner.id)
    and not exists (select from public.messages m where m.sender_id = p_partner.id and m.recipient_id = p_viewer)
  then app.ghost_alias(p_partner.id) else p_partner.username end;

-- Returns the users with whom p_user has a conversation. Steps from one to the next by the index, because each conversation may contain
-- thousands of messages.
create function app.chat_partners(p_user uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  with recursive recipients (id) as (
    (select m.recipient_id from public.messages m where m.sender_id = p_user order by m.recipient_id limit 1)
    union all
    select (select m.recipient_id from public.messages m where m.sender_id = p_user and m.recipient_id > w.id
      order by m.recipient_id limit 1)
    from recipients w where w.id is not null),
  senders (id) as (
    (select m.sender_id from public.messages m where m.recipient_id = p_user order by m.sender_id limit 1)
    union all
    select (select m.sender_id from public.messages m where m.recipient_id = p_user and m.sender_id > h.id
      order by m.sender_id limit 1)
    from senders h where h.id is not null)
  select w.id from recipients w where w.id is not null union select h.id from senders h where h.id is not null
$$;

-- Returns the caller's conversations, optionally filtered by name or only unread ones. Blocked users still see the conversation as it was,
-- without presence, new names or pictures, so that it doesn't reveal the block. Messages of deleted accounts stay readable for 30 days.
create function get_conversations(
  p_limit integer default 200, p_offset integer default 0, p_name text default null, p_unread boolean default false
)
returns table (
  id uuid, sender_id uuid, recipient_id uuid, body text, message_type text, created_at timestamptz,
  read_at timestamptz, is_request boolean, request_accepted boolean, deleted_at timestamptz,
  partner_id uuid, partner jsonb,
  has_unread boolean -- also if the user replied without opening the conversation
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
    jsonb_build_object('id', p.id, 'username', shown.name, 'is_deleted', p.deleted_at is not null,
      'avatar_url', case when shown.name = p.username and (theirs.id is null or theirs.known_face = p.avatar_url) then p.avatar_url end,
      'is_online', p.is_online and tells, 'last_seen', case when tells then p.last_seen end),
    p.id = any (waiting)
  from app.chat_partners(me) partners (id)
  cross join lateral (select * from public.profiles profile 
    where profile.id = partners.id and (profile.deleted_at is null or app.has_kept_messages(profile.id)) offset 0) p
  left join public.user_blocks theirs on theirs.blocker_id = p.id and theirs.blocked_id = me
  cross join lateral (select case when p.deleted_at is not null then 'Deleted account'
    else coalesce(theirs.known_as, app.chat_display_name(me, p)) end as name) shown
  cross join lateral (
    select * from public.messages n
    where least(n.sender_id, n.recipient_id) = least(me, p.id)
      and greatest(n.sender_id, n.recipient_id) = greatest(me, p.id) and n.deleted_at is null
    order by n.created_at desc, n.id desc
    limit 1) m
  -- Hide the presence of partners whom strangers can't see until they reply, and that of children who don't follow the caller.
  cross join lateral (select p.id <> all (across) and p.deleted_at is null
    and (p.is_in_sight or m.request_accepted or m.sender_id = p.id or app.follow_each_other(me, p.id))
    and (coalesce(app.calculate_age(p.birth_date, p.age, p.birth_year) >= 18, true)
      or exists (select from public.follows f where f.follower_id = p.id and f.following_id = me))) there (tells)
  where not exists (select from public.user_blocks b where b.blocker_id = me and b.blocked_id = p.id)
    and (p_name is null or app.matches_username(shown.name, p_name))
    and (not p_unread or p.id = any (waiting))
  order by m.created_at desc, m.id desc
  limit least(p_limit, 1000) offset greatest(p_offset, 0);
end $$;

-- Opens a temporary chat. The policy checks that both users starred each other.
create function create_dm_room(p_user_a uuid, p_user_b uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  insert into public.dm_rooms (participant_1, participant_2)
  values (least(p_user_a, p_user_b), greatest(p_user_a, p_user_b))
  on conflict (participant_1, participant_2) do nothing;
  return true;
end $$;

-- Returns how many messages the caller can write to a user who hasn't replied yet. Both sides of a booking may need several to meet.
create function lines_before_answer(p_to uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when exists (
    select from public.service_bookings b
    where (b.client_id, b.provider_id) in ((auth.uid(), p_to), (p_to, auth.uid())) and app.is_upcoming(b)) then 30 else 3 end;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  send_message, unread_counts, get_conversations, create_dm_room, lines_before_answer
from public, anon, authenticated;
grant execute on function
  send_message, unread_counts, get_conversations, create_dm_room, lines_before_answer
to authenticated, service_role;
grant execute on function app.deleted_user_ids, app.count_unread_messages to authenticated;
