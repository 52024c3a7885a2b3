-- An event's chat. Each message goes to all open pages at once; who wrote it is looked up by each reader.
set search_path = public, extensions;

-- A message in an event's chat.
create table event_chat_messages (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade, -- the only foreign key to profiles
  message text not null check (deleted or btrim(message) <> ''), -- emptied when it is taken down
  reply_to uuid references event_chat_messages on delete set null,
  pinned boolean not null default false,
  pinned_by uuid references auth.users on delete set null,
  deleted boolean not null default false,
  created_at timestamptz not null default now(),
  writer uuid not null default gen_random_uuid(), -- the writer's id within this chat; set by the database
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_chat_messages (event_id, created_at desc, id desc);
create index on event_chat_messages (event_id, writer);
create index on event_chat_messages (event_id, created_at desc) where pinned;
create index on event_chat_messages (user_id);
create index on event_chat_messages (reply_to) where reply_to is not null;
create index on event_chat_messages (pinned_by) where pinned_by is not null;

-- Read and write access

alter table event_chat_messages enable row level security;
revoke all on event_chat_messages from public, anon, authenticated;
grant all on event_chat_messages to service_role;

-- Deleted messages stay readable but empty: an update that makes a row unreadable for its writer fails.
grant select (id, event_id, message, reply_to, pinned, deleted, created_at, writer) on event_chat_messages to anon, authenticated;
grant insert, update on event_chat_messages to authenticated;

-- `pinned_by` would reveal which moderator is at the event.
revoke select (pinned_by) on event_chat_messages from anon, authenticated;

create policy read on event_chat_messages for select using (user_id = (select auth.uid()) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.readable_team_event_ids())::uuid[])));

-- Returns whether a user can chat at an event. Used by the policies below, and by the app before sending.
create function can_send_chat(p_user_id uuid, p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_user_id = auth.uid(), false) and exists (
    select from public.events e
    where e.id = p_event_id and app.can_see_event(e.id) and not app.is_blocked(e.author_id, p_user_id)
      and app.age_refusal(e, p_user_id) is null);
end $$;

create policy "users send messages under their own name" on event_chat_messages for insert to authenticated
  with check (user_id = (select auth.uid()) and can_send_chat(user_id, event_id));
create policy "authors delete, moderators delete and pin" on event_chat_messages for update to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));

-- Triggers

create trigger t70_check_post before insert on event_chat_messages for each row execute function app.check_post('line');
create trigger t61_broadcast_counts after insert or update of deleted on event_chat_messages
for each row execute function app.broadcast_change('counts');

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
create trigger t50_guard_insert before insert on event_chat_messages
  for each row execute function app.guard_new_chat_message();

-- Lets only `deleted` and `pinned` change. Authors can't restore a message that a moderator took down.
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
create trigger t50_guard before update on event_chat_messages for each row execute function app.guard_chat_message();

create function app.clear_deleted_chat_message() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.message := '';
  new.pinned := false;
  return new;
end $$;
create trigger t80_clear_deleted before update on event_chat_messages for each row when (new.deleted)
  execute function app.clear_deleted_chat_message();

-- Signs a message with an author id that exists only in this chat: the message goes to all readers, who may know its author under different
-- names.
-- - The id differs for messages in ghost mode, of children and after a block (app.last_block).
-- - Phones look up the names with room_writers.
-- - After a block, the aliases of the author's earlier messages aren't reused.
create function app.set_chat_author_id() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  block record := app.last_block(new.user_id, new.identity_mode, new.created_at);
  former text[] := array(
    select app.ghost_alias(earlier.writer) from (
      select distinct m.writer from public.event_chat_messages m
      where m.event_id = new.event_id and m.user_id = new.user_id and m.created_at < block.created_at) earlier);
begin
  for attempt in 1..30 loop
    new.writer := app.pseudonym(new.user_id,
      concat_ws(':', 'room', new.event_id, coalesce(new.identity_mode, 'public'), case when app.is_child(new.user_id) then 'child' end,
        block.id, nullif(attempt, 1)));
    exit when app.ghost_alias(new.writer) <> all (former);
  end loop;
  return new;
end $$;
create trigger t80_add_author_id before insert on event_chat_messages for each row execute function app.set_chat_author_id();

-- Sends each message at once: app.queue_broadcast collects changes for a second, which makes a conversation stutter. Changes include the
-- currently pinned message, so that all pages show the same one.
create function app.broadcast_chat_message() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Pages opened before the event was suspended are still subscribed.
  if tg_op = 'INSERT' and exists (select from public.events e where e.id = new.event_id and (e.auto_hidden or e.deleted_at is not null)) then
    return null;
  end if;
  perform realtime.send(
    case tg_op
      when 'INSERT' then jsonb_build_object('id', new.id, 'message', new.message, 'created_at', new.created_at,
        'reply_to', new.reply_to, 'pinned', new.pinned, 'writer', new.writer)
      else jsonb_build_object('id', new.id, 'pinned', new.pinned, 'deleted', new.deleted, 'banner', (
        select jsonb_build_object('id', m.id, 'message', m.message) from public.event_chat_messages m
        where m.event_id = new.event_id and m.pinned and not m.withheld
          and exists (select from public.events e where e.id = new.event_id and e.deleted_at is null)
        order by m.created_at desc limit 1))
    end,
    case tg_op when 'INSERT' then 'new' else 'update' end, 'event_chat:' || new.event_id, true);
  return null;
end $$;
create trigger t60_broadcast after insert on event_chat_messages for each row execute function app.broadcast_chat_message();
create trigger t60_broadcast_update after update on event_chat_messages for each row
when (new.pinned <> old.pinned or new.deleted <> old.deleted) execute function app.broadcast_chat_message();

-- Limits a user to twenty messages a minute, since a thousand people read them.
create function app.limit_chat_rate() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  me constant text := auth.uid();
  place constant text := 'room ' || new.event_id;
begin
  if app.consume_quota(me, place, '1 minute') > 20 then
    raise exception 'permission denied: too many requests. Wait % before trying again', (
      select greatest(1, ceil(extract(epoch from a.since + interval '1 minute' - now()))) || 's'
      from app.quotas a where a.user_key = me and a.resource = place)
    using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t80_limit_rate before insert on event_chat_messages for each row when (auth.uid() is not null)
execute function app.limit_chat_rate();

-- Functions

-- Returns an event's chat messages, newest first, optionally before a known one.
create function event_lines(
  p_event_id uuid, p_limit integer default 60, p_before timestamptz default null, p_before_id uuid default null)
returns table (id uuid, message text, created_at timestamptz, reply_to uuid, pinned boolean, writer uuid, profiles jsonb)
language plpgsql stable security definer set search_path = '' as $$
declare
  silenced constant uuid[] := app.blocked_post_author_ids(p_event_id);
  is_open constant boolean := app.can_see_event(p_event_id);
begin
  return query
  with lines as materialized (
    select m.* from public.event_chat_messages m
    where m.event_id = p_event_id and not m.deleted and (not m.withheld and is_open or m.user_id = auth.uid())
      and (p_before is null or (m.created_at, m.id) < (p_before, p_before_id))
    order by m.created_at desc, m.id desc
    limit least(greatest(p_limit, 0), 1000)),
  writers as materialized (
    select w.writer, app.chat_author_card(w.writer, w.user_id, p_event_id, w.identity_mode, w.created_at, silenced) as card
    from (select distinct on (l.writer) l.* from lines l) w)
  select l.id, l.message, l.created_at, l.reply_to, l.pinned, l.writer, w.card
  from lines l join writers w on w.writer = l.writer
  order by l.created_at desc, l.id desc;
end $$;

-- Returns the names of the authors of new messages, as the caller may know them.
create function room_writers(p_event_id uuid, p_writers uuid[]) returns table (writer uuid, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select asked.writer,
    app.chat_author_card(asked.writer, m.user_id, p_event_id, m.identity_mode, m.created_at, (select app.blocked_post_author_ids(p_event_id)))
  from (select distinct unnest(app.truncate_list(p_writers, 100)) as writer) asked
  cross join lateral (
    select l.user_id, l.identity_mode, l.created_at from public.event_chat_messages l
    where l.event_id = p_event_id and l.writer = asked.writer
      and (not l.withheld and (select app.can_see_event(p_event_id)) or l.user_id = auth.uid())
    limit 1) m
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function can_send_chat, event_lines, room_writers from public, anon, authenticated;
grant execute on function event_lines, room_writers to anon, authenticated, service_role;
grant execute on function can_send_chat to authenticated, service_role;
