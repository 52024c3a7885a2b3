-- Files and private live channels: who may store, receive and send.
set search_path = public, extensions;

-- Files are public by address and can't be listed. Pictures and videos only: a page or drawing could carry a script.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
select id, id, true, 157286400, array[
  'image/jpeg', 'image/png', 'image/webp', 'image/gif', 'image/heic', 'image/heif',
  'video/mp4', 'video/quicktime', 'video/x-m4v', 'video/webm']
from unnest(array['event-media', 'avatars', 'chat_media', 'reels']) id
on conflict (id) do update set public = excluded.public, file_size_limit = excluded.file_size_limit,
  allowed_mime_types = excluded.allowed_mime_types;

-- A file's address names nobody, and leads to no other file of the same person: each lies in a folder of its own, whose
-- name ends with a seal over the rest and its owner. So nobody else ever writes there, not even once the file is gone
-- and its address still stands somewhere.
insert into app.secrets (name, value) values ('files', encode(gen_random_bytes(32), 'hex'));

create function app.sealed_folder(p_word text, p_owner uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select p_word || left(encode(extensions.hmac(p_word || ':' || p_owner, s.value, 'sha256'), 'hex'), 24)
    from app.secrets s where s.name = 'files');
end $$;

create function app.is_own_folder(p_folder text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_folder = app.sealed_folder(left(p_folder, 16), auth.uid()), false);
end $$;

create function new_folder() returns text
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.may_store() then
    raise exception 'permission denied: you have stored 1 GB today, go on tomorrow' using errcode = '42501';
  end if;
  return app.sealed_folder(encode(extensions.gen_random_bytes(8), 'hex'), auth.uid());
end $$;

-- Who stored the file that an address leads to; null when there is none.
create function app.file_owner(p_url text) returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  place text[] := regexp_match(p_url, '/storage/v1/object/public/([^/]+)/([^?#]+)');
begin
  return (select o.owner_id::uuid from storage.objects o where o.bucket_id = place[1] and o.name = place[2]);
end $$;

-- Reading the own ones is what an overwriting upload needs.
create policy "own files" on storage.objects for all to authenticated
  using (
    bucket_id in ('event-media', 'avatars', 'chat_media', 'reels')
    and owner_id = (select auth.uid())::text
    and not (select app.is_removed()))
  with check (
    bucket_id in ('event-media', 'avatars', 'chat_media', 'reels')
    and owner_id = (select auth.uid())::text
    and app.is_own_folder((storage.foldername(name))[1])
    and not (select app.is_removed()));

-- Stories and faces that no row shows any more; a new one may still be waiting for its row, a face until its owner's phone has a
-- connection again.
create function unshown_files(p_limit integer) returns table (bucket_id text, name text)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select unshown.* from (
    select o.bucket_id, o.name from storage.objects o
    where o.bucket_id = 'event-media' and storage.filename(o.name) like 'story%'
      and o.created_at < now() - interval '1 hour'
      and not exists (
        select from public.stories s where substring(s.media_url from '/event-media/([^?]+)') = o.name)
    union all
    select o.bucket_id, o.name from storage.objects o
    where o.bucket_id = 'avatars' and o.created_at < now() - interval '1 day'
      and not exists (
        select from public.profiles p where substring(p.avatar_url from '/avatars/([^?]+)') = o.name)
      and not exists (
        select from public.profiles p where substring(p.cover_url from '/avatars/([^?]+)') = o.name)
    offset 0) unshown -- few are left to be looked at one by one
  where not app.is_evidence(unshown.bucket_id, unshown.name)
  limit p_limit;
end $$;

-- Files that outlived their account: removing them can fail, and an upload can come in after it.
create function ownerless_files(p_limit integer) returns table (bucket_id text, name text)
language sql stable security definer set search_path = '' as $$
  select o.bucket_id, o.name from storage.objects o
  where o.owner_id is not null and not exists (select from auth.users u where u.id::text = o.owner_id)
  limit p_limit
$$;

revoke execute on function new_folder, unshown_files, ownerless_files from public, anon, authenticated;
grant execute on function new_folder to authenticated, service_role;
grant execute on function unshown_files, ownerless_files to service_role;
revoke execute on function app.sealed_folder, app.is_own_folder, app.file_owner from public;
grant execute on function app.is_own_folder to authenticated, service_role;

-- A person stores 1 GB a day. What was removed again or replaced counts as well.
create function app.count_bytes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.owner_id is not null and new.metadata ->> 'size' is not null then
    perform app.use_up(new.owner_id, 'bytes', '1 day', (new.metadata ->> 'size')::bigint);
  end if;
  return null;
end $$;
revoke execute on function app.count_bytes from public;
create trigger count_bytes after insert or update of metadata on storage.objects
  for each row execute function app.count_bytes();

create function app.may_store() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.used(auth.uid()::text, 'bytes', '1 day') < 1000000000;
end $$;
revoke execute on function app.may_store from public;
grant execute on function app.may_store to authenticated, service_role;
create policy "1 GB a day" on storage.objects as restrictive for insert to authenticated with check (app.may_store());

-- The id in a topic such as 'event:<event id>'; null when the topic has another form.
create function app.topic_id(p_topic text, p_prefix text) returns uuid
language plpgsql immutable security definer set search_path = '' as $$
declare
  rest text := substr(p_topic, length(p_prefix) + 1);
begin
  if not starts_with(p_topic, p_prefix) or rest !~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then
    return null;
  end if;
  return rest::uuid;
end $$;

-- Two people's fast copies of messages, and who of them types. Who is there stays untold.
create policy dm_receive on realtime.messages for select to authenticated
  using (extension = 'broadcast' and app.is_dm_topic(realtime.topic()));
create policy dm_send on realtime.messages for insert to authenticated
  with check (extension = 'broadcast' and app.is_dm_topic(realtime.topic()) and not app.is_removed());

-- What somebody does on one of their devices, for the others.
create policy own_receive on realtime.messages for select to authenticated
  using (extension = 'broadcast' and realtime.topic() = 'own:' || (select auth.uid()));
create policy own_send on realtime.messages for insert to authenticated
  with check (extension = 'broadcast' and realtime.topic() = 'own:' || (select auth.uid()) and not app.is_removed());

-- What changed at an event: told by the database alone, to whoever may see the event.
create policy event_receive on realtime.messages for select
  using (extension = 'broadcast'
    and exists (select from public.events where id = app.topic_id(realtime.topic(), 'event:')));

-- That there are new reels, by id, and how the numbers of events stand: told to everybody.
create policy all_receive on realtime.messages for select
  using (extension = 'broadcast' and realtime.topic() in ('reels', 'events'));

-- What is written in an event's room, told by the database alone, and how many are there: for everybody who may see the event.
-- Those who may write there are counted.
create policy chat_receive on realtime.messages for select
  using (exists (select from public.events where id = app.topic_id(realtime.topic(), 'event_chat:')));
create policy chat_send on realtime.messages for insert to authenticated
  with check (extension = 'presence' and app.topic_id(realtime.topic(), 'event_chat:') is not null and not app.is_removed()
    and public.can_send_chat((select auth.uid()), app.topic_id(realtime.topic(), 'event_chat:')));

revoke execute on function app.topic_id from public;
grant execute on function app.topic_id to anon, authenticated, service_role;
