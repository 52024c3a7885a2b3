-- The room of an event, where everybody who is there reads along: each line goes to all at once, and names to nobody who may not
-- know them.
set search_path = public, extensions;

-- What is sent to all can't say who wrote it: each reader may know something else. A line carries an id that its writer has in
-- this room alone, another one for what they write in hiding, as a child or after a block (app.last_block), and phones ask who that is. There are
-- few aliases: none that their lines had before the block is taken again.
create function app.sign_line() returns trigger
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
create trigger c_sign before insert on event_chat_messages for each row execute function app.sign_line();

-- In hiding nobody is marked as a moderator: there are few of them. The lines of whom the reader has blocked are left out by the phone,
-- since each new one goes to all. An alias is that of the writer's id, which everybody knows.
create function app.room_card(
  p_writer uuid, p_user uuid, p_event_id uuid, p_mode text, p_at timestamptz, p_silenced uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  card jsonb := app.person_card(p_user, p_event_id, p_mode, p_at => p_at);
begin
  if card ->> 'identity_mode' = 'ghost' then
    card := card || jsonb_build_object('id', p_writer, 'username', app.ghost_alias(p_writer));
  end if;
  return card || jsonb_build_object('is_moderator', card ->> 'identity_mode' = 'public' and (
    app.hosts(p_user, p_event_id)
    or exists (
      select from public.event_roles r where r.event_id = p_event_id and r.user_id = p_user and r.role = 'moderator')),
    'is_silenced', app.is_silenced(p_silenced, p_user, p_mode, p_at));
end $$;

-- The newest lines, or those before a known one, the newest first.
create function event_lines(
  p_event_id uuid, p_limit integer default 60, p_before timestamptz default null, p_before_id uuid default null)
returns table (id uuid, message text, created_at timestamptz, reply_to uuid, pinned boolean, writer uuid, profiles jsonb)
language plpgsql stable security definer set search_path = '' as $$
declare
  silenced constant uuid[] := app.silenced_ids(p_event_id);
  is_open constant boolean := app.speaks(p_event_id);
begin
  return query
  with lines as materialized (
    select m.* from public.event_chat_messages m
    where m.event_id = p_event_id and not m.deleted and (not m.withheld and is_open or m.user_id = auth.uid())
      and (p_before is null or (m.created_at, m.id) < (p_before, p_before_id))
    order by m.created_at desc, m.id desc
    limit least(greatest(p_limit, 0), 1000)),
  writers as materialized (
    select w.writer, app.room_card(w.writer, w.user_id, p_event_id, w.identity_mode, w.created_at, silenced) as card
    from (select distinct on (l.writer) l.* from lines l) w)
  select l.id, l.message, l.created_at, l.reply_to, l.pinned, l.writer, w.card
  from lines l join writers w on w.writer = l.writer
  order by l.created_at desc, l.id desc;
end $$;

-- Who they are whose lines have just come in, as the caller may know them.
create function room_writers(p_event_id uuid, p_writers uuid[]) returns table (writer uuid, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select asked.writer,
    app.room_card(asked.writer, m.user_id, p_event_id, m.identity_mode, m.created_at, (select app.silenced_ids(p_event_id)))
  from (select distinct unnest(app.first_of(p_writers, 100)) as writer) asked
  cross join lateral (
    select l.user_id, l.identity_mode, l.created_at from public.event_chat_messages l
    where l.event_id = p_event_id and l.writer = asked.writer
      and (not l.withheld and (select app.speaks(p_event_id)) or l.user_id = auth.uid())
    limit 1) m
$$;

-- Each line by itself, and at once: news (app.note_news) are gathered, and a talk would come in jerks. With a change comes the
-- pinned line as it stands by then, so that every page shows the same one.
create function app.tell_line() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Whoever was in the room when its event was held back still listens.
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
create trigger tell after insert on event_chat_messages for each row execute function app.tell_line();
create trigger tell_change after update on event_chat_messages for each row
when (new.pinned <> old.pinned or new.deleted <> old.deleted) execute function app.tell_line();
create trigger tell_counts after insert or update of deleted on event_chat_messages
for each row execute function app.tell_change('counts');

-- Twenty lines a minute: nobody floods what a thousand people read.
create function app.slow_down() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  me constant text := auth.uid();
  place constant text := 'room ' || new.event_id;
begin
  if app.use_up(me, place, '1 minute') > 20 then
    raise exception 'permission denied: too many requests. Wait % before trying again', (
      select greatest(1, ceil(extract(epoch from a.since + interval '1 minute' - now()))) || 's'
      from app.amounts a where a.who = me and a.what = place)
    using errcode = '42501';
  end if;
  return new;
end $$;
create trigger c_slow_down before insert on event_chat_messages for each row when (auth.uid() is not null)
execute function app.slow_down();

revoke execute on function event_lines, room_writers from public, anon, authenticated;
grant execute on function event_lines, room_writers to anon, authenticated, service_role;
revoke execute on function app.sign_line, app.room_card, app.tell_line, app.slow_down from public;
