-- Trigger functions that many tables share. The triggers themselves are created in the files of their tables.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Triggers

-- Guards columns against clients, without an error, because the app may send whole rows. Argument 1: columns with the value they start
-- with. On updates these columns, `id`, `created_at` and the columns in further arguments keep their value.
create function app.guard_columns() returns trigger
language plpgsql set search_path = '' as $$
declare
  starts constant jsonb := tg_argv[0];
begin
  if tg_op = 'INSERT' then
    return jsonb_populate_record(new, starts || jsonb_build_object('created_at', now()));
  end if;
  return jsonb_populate_record(new, (
    select jsonb_object_agg(stored.key, stored.value) from jsonb_each(to_jsonb(old)) stored
    where stored.key in ('id', 'created_at') or starts ? stored.key or stored.key = any (tg_argv[1:])));
end $$;

-- Follows a path from a row to a user: {event_id,events,author_id} is the event's author.
create function app.resolve_user_path(p_row jsonb, p_path text[]) returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  current_id uuid := p_row ->> p_path[1];
begin
  for step in 2 .. cardinality(p_path) - 1 by 2 loop
    execute format('select %I from public.%I where id = $1', p_path[step + 1], p_path[step]) into current_id using current_id;
  end loop;
  return current_id;
end $$;

-- Refuses a row that connects two users with a block between them. Arguments: the first user's column or 'caller', then the path to the second
-- user. ('user_id', 'event_id', 'events', 'author_id') checks the guest and the event's host.
create function app.refuse_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_no_block(case tg_argv[0] when 'caller' then auth.uid() else (to_jsonb(new) ->> tg_argv[0])::uuid end,
    app.resolve_user_path(to_jsonb(new), tg_argv[1:]));
  return new;
end $$;

-- Refuses to invite users who can't be contacted. The message is the same after a block, so that it doesn't reveal one, and tells coaches
-- that a child must follow them first.
create function app.refuse_unreachable_invitee() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not app.can_contact(new.inviter_id, new.invitee_id) then
    raise exception 'permission denied: not possible with this person unless they follow you' using errcode = '42501';
  end if;
  return new;
end $$;

create function app.require_visible_profile() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not app.can_see_profile(new.following_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  return new;
end $$;

-- Refuses users below the event's minimum age. Arguments: the user's column or 'caller', then the path to the event, as in
-- app.refuse_across_block.
create function app.refuse_too_young() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_event_min_age(e, case tg_argv[0] when 'caller' then auth.uid() else (to_jsonb(new) ->> tg_argv[0])::uuid end)
  from public.events e where e.id = app.resolve_user_path(to_jsonb(new), tg_argv[1:]);
  return new;
end $$;

-- Refuses new content at a cancelled event. Content is still accepted after the event is over. The arguments lead to the event as in
-- app.refuse_across_block; without any, the row has an event_id.
create function app.refuse_cancelled_event() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  target_event uuid := app.resolve_user_path(to_jsonb(new), case tg_nargs when 0 then '{event_id}' else tg_argv[0:] end);
begin
  if exists (select from public.events e where e.id = target_event and (e.status <> 'published' or e.deleted_at is not null)) then
    raise exception 'permission denied: this event was called off' using errcode = '42501';
  end if;
  return new;
end $$;

-- Updates a counter by the difference. Arguments: its table, its column, the column that refers to it. A parent that is being deleted isn't
-- found, which is fine.
create function app.update_row_count() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format('update public.%I set %2$I = %2$I + $1 where id = $2', tg_argv[0], tg_argv[1])
  using case when tg_op = 'INSERT' then 1 else -1 end,
    (to_jsonb(case when tg_op = 'INSERT' then new else old end) ->> tg_argv[2])::uuid;
  return null;
end $$;

create function app.set_created_at() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.created_at := now();
  return new;
end $$;

-- Refuses offers and gigs by users who are treated as children.
create function app.require_adult() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.counts_as_child(auth.uid()) then
    raise exception 'permission denied: services and gigs are for people of 18 and over%',
      case when app.birthday_hint() <> '' then app.birthday_hint()
        when not app.is_child(auth.uid()) then ', and a changed birthday counts after 30 days'
        when exists (select from public.profiles p where p.id = auth.uid() and p.birth_date is null)
          then '. Add your birthday on your profile if this is a mistake'
        else '' end using errcode = '42501';
  end if;
  return new;
end $$;

-- Queues a recalculation of the user's score instead of updating the profile, so that a like or its removal never waits for a lock on the
-- profile.
create function app.queue_score_update() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.score_update_queue (user_id)
  select p.id from public.profiles p where p.id = (to_jsonb(coalesce(old, new)) ->> tg_argv[0])::uuid;
  return null;
end $$;

-- Deletes a moderator's approval together with the approved row. The argument is the row's kind.
create function app.clear_approval() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from app.dismissed_reports l where l.kind = tg_argv[0] and l.id = old.id;
  return null;
end $$;

-- Checks that a user may take part in an event. Arguments: the user's column, the column that leads to the event, and what that column
-- refers to: 'event', 'guest', 'media' or a kind of app.event_posts.
create function app.check_participant() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  participant constant uuid := to_jsonb(new) ->> tg_argv[0];
  target constant uuid := to_jsonb(new) ->> tg_argv[1];
  event public.events;
begin
  if tg_op = 'UPDATE' and to_jsonb(old) ->> tg_argv[1] is not distinct from target::text then
    return new;
  end if;
  select * into event from public.events e where e.id = case tg_argv[2]
    when 'event' then target
    when 'guest' then (select g.event_id from public.event_guests g where g.id = target)
    when 'media' then (select m.event_id from public.sport_media m where m.id = target)
    else (select p.event_id from app.event_posts p where p.kind = tg_argv[2] and p.id = target) end;
  perform app.require_no_block(participant, event.author_id);
  perform app.require_event_min_age(event, participant);
  return new;
end $$;

-- Refuses new pictures that aren't the user's own uploads. Runs after the change, so that an upsert is compared with the stored row:
-- existing addresses stay valid. The next night of a repeating event is compared with the one before.
create function app.refuse_foreign_pictures() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  stored jsonb := to_jsonb(new);
  before jsonb := case tg_op when 'UPDATE' then to_jsonb(old) end;
begin
  if coalesce(auth.role(), 'service_role') = 'service_role' then
    return null;
  end if;
  if tg_op = 'INSERT' and tg_table_name = 'events' then
    select to_jsonb(e) into before from public.events e
    where e.id = nullif(current_setting('app.night_before', true), '')::uuid;
  end if;
  if exists (
    select from app.picture_columns p, jsonb_path_query(stored -> p.column_name, p.path) picture
    where p.table_name = tg_table_name and picture not in ('null', '""')
      and not exists (
        select from app.picture_columns q, jsonb_path_query(before -> q.column_name, q.path) old_picture
        where q.table_name = tg_table_name and old_picture = picture)
      and not app.is_own_picture(picture #>> '{}', p.allowed))
  then
    perform app.refuse('pictures come from your own uploads');
  end if;
  return null;
end $$;

-- Marks the author of new or restored public content. The argument is the author's column.
create function app.mark_public_author() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  author constant uuid := to_jsonb(new) ->> tg_argv[0];
begin
  update public.profiles p set has_works = true
  where p.id = author and not p.has_works and exists (select from app.public_content_authors w where w.author_id = author);
  return null;
end $$;

-- Checks a new post at an event. The argument is the kind of post.
create function app.check_post() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := tg_argv[0];
  new_row constant jsonb := to_jsonb(new);
  author constant uuid := coalesce(new_row ->> 'user_id', new_row ->> 'author_id', new_row ->> 'created_by', new_row ->> 'driver_id',
    new_row ->> 'added_by');
  event public.events;
begin
  select * into event from public.events e where e.id = case kind
    when 'song' then (select p.event_id from public.event_playlists p where p.id = (new_row ->> 'playlist_id')::uuid)
    else (new_row ->> 'event_id')::uuid end;
  perform app.require_no_block(author, event.author_id);
  perform app.require_event_min_age(event, author);
  new.withheld := false;
  select p.identity_mode into new.identity_mode from public.profiles p where p.id = author;

  if auth.uid() is not null then
    -- Photos, reels and chat messages are allowed after a cancellation.
    if kind not in ('photo', 'line', 'reel') and (event.status <> 'published' or event.deleted_at is not null) then
      raise exception 'permission denied: this event was called off' using errcode = '42501';
    elsif app.is_banned_from_posting(event.id, kind, new.identity_mode) then
      raise exception 'permission denied: the team of this event has removed your posts' using errcode = '42501';
    end if;
    perform app.require_unused_id(kind, new.id);
    if app.check_newcomer_post(event, kind, new.id) then
      new := jsonb_populate_record(new, '{"stands_last": true}');
    end if;
  end if;
  return new;
end $$;

-- Stores the author's current identity mode in the row: a post written in ghost mode keeps its alias later. The argument is the author's
-- column.
create function app.copy_identity_mode() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  select p.identity_mode into new.identity_mode from public.profiles p where p.id = (to_jsonb(new) ->> tg_argv[0])::uuid;
  return new;
end $$;

-- Deletes the notifications about a deleted row, for example an echo's text or a goal entered by mistake. The arguments are their types.
create function app.delete_row_notifications() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using gone
  where n.event_id = gone.event_id and n.subject_id = gone.id and n.type = any (tg_argv);
  return null;
end $$;

-- Deletes the notification about a withdrawn invitation.
create function app.delete_invitation_notification() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using gone
  where n.recipient_id = gone.invitee_id and n.subject_id = gone.id and n.type = tg_argv[0];
  return null;
end $$;

create function app.store_reported_content() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  complaint constant jsonb := to_jsonb(new);
  complaint_kind constant text := coalesce(complaint ->> 'target_type', 'reel');
  target constant uuid := coalesce(complaint ->> 'target_id', complaint ->> 'reel_id');
begin
  insert into app.reported_content_snapshots as reported
  select r.kind, r.id, r.author_id, r.text, r.pictures, array_remove(array[app.content_hash(r.kind, r.id)], null)
  from app.reportable_content r where r.kind = complaint_kind and r.id = target
  on conflict on constraint reported_content_snapshots_pkey do update set
    words = left(concat_ws(chr(10), reported.words, (
      select string_agg(line, chr(10) order by index) from string_to_table(excluded.words, chr(10)) with ordinality now (line, index)
      where line not in (select string_to_table(reported.words, chr(10))))), 200000), -- a long programme has 60,000 characters
    pictures = (reported.pictures || array(
      select unnest(excluded.pictures) except select unnest(reported.pictures)))[1:100],
    hashes = array(select unnest(reported.hashes) union select unnest(excluded.hashes));
  return null;
end $$;

-- Refuses a new row with the id of a reported row that its author deleted: moderators would judge the new row instead.
create function app.require_unused_id(p_kind text, p_id uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_reported(p_kind, p_id) and not exists (select from app.reportable_content r where r.kind = p_kind and r.id = p_id) then
    raise exception 'invalid input: this was reported and is no longer here' using errcode = '22023';
  end if;
end $$;

-- Refuses new content outside events that reuses the id of a reported, deleted row; app.check_post does so for posts at events. The
-- argument is the kind.
create function app.refuse_reported_id() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_unused_id(tg_argv[0], new.id);
  return new;
end $$;

-- Queues a deleted row's file for deletion. The arguments are the columns of the file's URL and of its owner.
create function app.queue_file_deletion() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  url constant text := to_jsonb(old) ->> tg_argv[0];
  author constant uuid := to_jsonb(old) ->> tg_argv[1];
  is_story constant boolean := tg_table_name = 'stories';
  is_shown boolean;
begin
  -- Keep the file while another row uses it: pictures can be sent twice, and stories can be shared.
  execute format('select exists (select from public.%I w where (w.%I = $1 or $4) and w.%I = $2 and w.id <> $3)',
    tg_table_name, tg_argv[1], tg_argv[0])
  into is_shown using author, url, old.id, is_story;
  -- Users who shared another user's story delete only their own row.
  if not is_shown and (is_story and app.file_owner(url) <> author) is not true then
    insert into app.file_deletion_queue
    select file[1], file[2], old.id from regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
    where file is not null
    on conflict do nothing;
  end if;
  return null;
end $$;

-- Refuses a statement at the first row beyond the limit, before it takes long. The rows are counted at the end of the statement, so that
-- concurrent writes wait only briefly.
create function app.limit_rows() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  max_rows constant integer := tg_argv[0];
  so_far bigint := nullif(current_setting('app.rows', true), '');
begin
  if tg_level = 'ROW' then
    so_far := 1 + coalesce(so_far, app.quota_used(auth.uid()::text, tg_table_name, '1 hour'));
    perform set_config('app.rows', so_far::text, true);
  elsif so_far is not null then
    perform set_config('app.rows', '', true);
    so_far := (select count(*) from added);
    if so_far > 0 then
      so_far := app.consume_quota(auth.uid()::text, tg_table_name, '1 hour', so_far);
    end if;
  end if;
  if so_far > max_rows then
    raise exception 'permission denied: you have reached the hourly limit, try again later' using errcode = '42501';
  end if;
  return new;
end $$;

-- Refuses writes by removed users, whose last token may still be valid, and after a password change those of other sign-ins. Accounts that
-- wait for deletion can't add rows, because others could neither find nor block the sender.
create function app.refuse_removed_user() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_log constant boolean := tg_table_name in ('client_errors', 'security_logs', 'analytics_events');
begin
  if app.is_removed() then
    raise exception 'permission denied: this account was removed by a moderator' using errcode = '42501';
  end if;
  if not is_log then
    perform app.refuse_signed_out();
  end if;
  if tg_op = 'INSERT' and pg_trigger_depth() = 1 and not is_log
    and exists (select from public.profiles p where p.id = auth.uid() and p.deleted_at is not null)
  then
    raise exception 'permission denied: this account is being deleted' using errcode = '42501';
  end if;
  return null;
end $$;

-- Refuses rows in the name of another user; updates keep a row's owner. Runs before all other triggers, because their errors would reveal
-- whether that user is too young, has blocked the host, holds a place or is in ghost mode.
create function app.refuse_other_user() returns trigger
language plpgsql set search_path = '' as $$
declare
  new_row constant jsonb := to_jsonb(new);
begin
  if tg_op = 'UPDATE' then
    return jsonb_populate_record(new, (
      select jsonb_object_agg(name, to_jsonb(old) -> name) from unnest(tg_argv) name where new_row ->> name is distinct from auth.uid()::text));
  end if;
  if exists (select from unnest(tg_argv) name where new_row ->> name <> coalesce(auth.uid()::text, '')) then
    -- Use the text of the policy's error, which the app doesn't show.
    raise exception 'new row violates row-level security policy for table "%"', tg_table_name using errcode = '42501';
  end if;
  return new;
end $$;

-- Functions

-- Revokes read access to columns from signed-out and signed-in users. They keep access to the table's other columns.
create function app.revoke_column_access(p_table text, p_columns text[]) returns void
language plpgsql set search_path = '' as $$
declare
  reader text;
  open_columns text;
begin
  foreach reader in array '{anon,authenticated}'::text[] loop
    select string_agg(quote_ident(a.attname), ', ') into open_columns from pg_catalog.pg_attribute a
    where a.attrelid = format('public.%I', p_table)::regclass and a.attnum > 0 and not a.attisdropped
      and a.attname <> all (p_columns) and has_column_privilege(reader, a.attrelid, a.attnum, 'select');
    execute format('revoke select on public.%I from %I', p_table, reader);
    if open_columns is not null then
      execute format('grant select (%s) on public.%I to %I', open_columns, p_table, reader);
    end if;
  end loop;
end $$;

-- Returns the quota key under which a user is banned from posting at an event: their identity mode, or the kind for anonymous posts.
create function app.posting_ban_key(p_event uuid, p_kind text, p_mode text) returns text
language sql immutable
return concat_ws(' ', 'out of', p_event, case when p_kind in ('request', 'poll') then p_kind else coalesce(p_mode, 'public') end);

-- Returns whether a file can't be replaced or deleted: a reported one until a moderator decides, a removed one for 90 days. Also finds it by
-- its name in the bucket 'held'.
create function app.is_evidence(p_bucket text, p_name text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  file constant text[] := case p_bucket when 'held' then regexp_match(p_name, '^(?:reported|removed/[^/]+)/([^/]+)/(.+)$')
    else array[p_bucket, p_name] end;
  address constant text := '/object/public/' || file[1] || '/' || app.full_picture(file[2]);
begin
  return exists (select from app.reported_content_snapshots w, unnest(w.pictures) url where strpos(url, address) > 0)
    or exists (select from app.removed_content r, unnest(r.pictures) url where strpos(url, address) > 0);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.is_evidence to authenticated;
