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

-- Two people who starred each other at an event, or share a lift.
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
  writer uuid not null default gen_random_uuid(), -- whoever wrote it, under an id of this room alone: the database puts it in
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()) and not withheld);
create policy "people write under their own name, to whom they may reach" on messages for insert to authenticated
  with check (sender_id = (select auth.uid()) and app.may_reach(sender_id, recipient_id));
create policy "the two people mark" on messages for update to authenticated
  using (sender_id = (select auth.uid()) or recipient_id = (select auth.uid()) and not withheld);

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
grant select (id, event_id, message, reply_to, pinned, deleted, created_at, writer) on event_chat_messages to anon, authenticated;
grant insert, update on event_chat_messages to authenticated;
create policy read on event_chat_messages for select using (user_id = (select auth.uid()) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.open_team_event_ids())::uuid[])));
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
  using (recipient_id = (select auth.uid()) and not withheld and (actor_id is null or type in ('booking', 'gig_taken', 'took_gig')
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
  using (recipient_id = (select auth.uid()) and not withheld and not (select app.is_leaving()) and app.may_still_hear(action_type, actor_id)
    and (target_type is distinct from 'event' or (select true from events e where e.id = target_id)));
-- And it goes by what the event is called now: its guests' friends are too many to be told of every new name.
create function present_title(activity_feed) returns text
language sql stable as $$
  select coalesce((select e.title from events e where $1.target_type = 'event' and e.id = $1.target_id), $1.target_title)
$$;
revoke execute on function present_title from public, anon, authenticated;
grant execute on function present_title to authenticated, service_role;

-- Triggers

-- Whoever takes another name is called by it in what others were told before, too: not while they hide, and never where they have
-- blocked the other one, who would be told whom to look for.
create function app.rename_in_news(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  former constant text := replace(old.username, '.', '\.') || '(?= |$)';
begin
  if not app.goes_by_name(new.identity_mode, null, new.is_beacon_active, new.beacon_expires_at) then
    return;
  end if;
  update public.activity_feed a set actor_username = new.username where a.actor_id = new.id and a.actor_username <> new.username;
  if new.username = old.username then -- they hide no more
    return;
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
end $$;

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

-- A first contact is a request until the other side accepts or answers. Three messages may wait for that, not a fourth; more of whoever
-- stands at the gate for a booking (lines_before_answer).
create function app.guard_new_message() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_first boolean;
begin
  perform app.require_self(new.sender_id);
  if not app.may_reach(new.recipient_id, new.sender_id) and not app.is_blocked(new.recipient_id, new.sender_id) then
    raise exception 'permission denied: follow them first, so that they can answer you' using errcode = '42501';
  end if;
  new.withheld := false; -- it rings the other one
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
      where m.sender_id = new.sender_id and m.recipient_id = new.recipient_id and m.id <> new.id)
      >= public.lines_before_answer(new.recipient_id)
    then
      raise exception 'permission denied: wait for them to accept' using errcode = '42501';
    end if;
    is_first := not new.request_accepted and not exists (
      select from public.messages m where m.sender_id = new.sender_id and m.recipient_id = new.recipient_id);
    -- More than a whole class on the first day. A swindler's script would write to everybody there is in an evening.
    if is_first and app.use_up(new.sender_id::text, 'people written to', '1 day') > 100 then
      raise exception 'permission denied: you have written to 100 new people today, go on tomorrow' using errcode = '42501';
    end if;
    -- Fifty accounts of one person would fill all that somebody sees of their messages. Whom a host's door has let in is somebody,
    -- and may have lost their keys there.
    if is_first and app.is_newcomer(new.sender_id)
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

-- Whom the other one had let in before needs no room: its end would close that door as well.
create function app.open_room() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.dm_rooms r
  where r.id = new.id and exists (
    select from public.messages m
    where least(m.sender_id, m.recipient_id) = new.participant_1 and greatest(m.sender_id, m.recipient_id) = new.participant_2
      and m.request_accepted);
  perform app.accept_earlier(new.participant_1, new.participant_2);
  return null;
end $$;
create trigger accept after insert on dm_rooms for each row execute function app.open_room();
create trigger a_dated before insert or update on dm_rooms for each row when (app.is_client())
  execute function app.keep_stored('{}', 'participant_1', 'participant_2');
create trigger a_dated before insert or update on path_stars for each row when (app.is_client())
  execute function app.keep_stored('{}', 'from_user_id', 'to_user_id', 'event_id');

create function app.ride_together(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.event_carpool_requests r join public.event_carpools c on c.id = r.carpool_id
    where r.status = 'accepted' and (r.rider_id, c.driver_id) in ((p_a, p_b), (p_b, p_a)) and app.needs_lifts(r.event_id));
end $$;

-- After two days it closes, that of people who share a lift once they are home. Who wrote there and got no answer has asked, as any
-- stranger does. Nor do the stars that opened it open another one: it takes two new ones.
create function app.close_rooms() returns void
language sql volatile security definer set search_path = '' as $$
  with closed as (
    delete from public.dm_rooms r
    where r.created_at < now() - interval '48 hours' and not app.ride_together(r.participant_1, r.participant_2) returning r.*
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
revoke execute on function app.ride_together, app.close_rooms from public;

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

revoke all on function can_send_chat, send_message, get_conversations, create_dm_room, unread_counts
from public, anon, authenticated;
grant execute on function can_send_chat, send_message, get_conversations, create_dm_room, unread_counts
to authenticated, service_role;

-- Live updates
alter publication supabase_realtime add table messages, notifications, activity_feed;
