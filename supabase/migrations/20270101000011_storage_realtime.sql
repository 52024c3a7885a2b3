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

-- Everybody writes below a first folder named after the own id. Reading it is what an overwriting upload needs.
create policy "own folder" on storage.objects for all to authenticated
  using (
    bucket_id in ('event-media', 'avatars', 'chat_media', 'reels')
    and (storage.foldername(name))[1] = (select auth.uid())::text
    and not (select app.is_removed()));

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

-- What changed at an event: told by the database alone, to whoever may see the event.
create policy event_receive on realtime.messages for select
  using (extension = 'broadcast'
    and exists (select from public.events where id = app.topic_id(realtime.topic(), 'event:')));

-- Who is in an event's room: seen by everybody, entered by those who may write there.
create policy chat_receive on realtime.messages for select
  using (app.topic_id(realtime.topic(), 'event_chat:') is not null);
create policy chat_send on realtime.messages for insert to authenticated
  with check (extension = 'presence' and app.topic_id(realtime.topic(), 'event_chat:') is not null and not app.is_removed()
    and public.can_send_chat((select auth.uid()), app.topic_id(realtime.topic(), 'event_chat:')));

revoke execute on function app.topic_id from public;
grant execute on function app.topic_id to anon, authenticated, service_role;
