-- Storage buckets and private realtime channels: who may store, receive and send.
set search_path = public, extensions;

-- Files are public by URL, but can't be listed. Only pictures and videos are accepted: a web page or SVG could contain a script.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
select id, id, true, 157286400, array[
  'image/jpeg', 'image/png', 'image/webp', 'image/gif', 'image/heic', 'image/heif',
  'video/mp4', 'video/quicktime', 'video/x-m4v', 'video/webm']
from unnest(array['event-media', 'avatars', 'chat_media', 'reels']) id
on conflict (id) do update set public = excluded.public, file_size_limit = excluded.file_size_limit,
  allowed_mime_types = excluded.allowed_mime_types;

-- Public URLs don't open files of removed users ('removed/<user>/…') and of reported content that was deleted ('reported/…').
insert into storage.buckets (id, name, public) values ('held', 'held', false) on conflict (id) do update set public = false;

-- Read and write access

-- Uploads that overwrite a file need to read it.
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
create policy "1 GB a day" on storage.objects as restrictive for insert to authenticated with check (app.can_upload());
-- Two users' chat: fast copies of messages and typing indicators, without presence.
create policy dm_receive on realtime.messages for select to authenticated
  using (extension = 'broadcast' and app.is_dm_topic(realtime.topic()));
create policy dm_send on realtime.messages for insert to authenticated
  with check (extension = 'broadcast' and app.is_dm_topic(realtime.topic()) and not app.is_removed());
-- A user's own devices.
create policy own_receive on realtime.messages for select to authenticated
  using (extension = 'broadcast' and realtime.topic() = 'own:' || (select auth.uid()));
create policy own_send on realtime.messages for insert to authenticated
  with check (extension = 'broadcast' and realtime.topic() = 'own:' || (select auth.uid()) and not app.is_removed());
-- Changes at an event, sent by the database, for users who can see the event.
create policy event_receive on realtime.messages for select
  using (extension = 'broadcast'
    and exists (select from public.events where id = app.topic_id(realtime.topic(), 'event:')));
-- Ids of new reels and events' counters, for everybody.
create policy all_receive on realtime.messages for select
  using (extension = 'broadcast' and realtime.topic() in ('reels', 'events'));
-- An event's chat and the number of readers, sent by the database, for users who can see the event. Users who can write there are counted.
create policy chat_receive on realtime.messages for select
  using (exists (select from public.events where id = app.topic_id(realtime.topic(), 'event_chat:')));
create policy chat_send on realtime.messages for insert to authenticated
  with check (extension = 'presence' and app.topic_id(realtime.topic(), 'event_chat:') is not null and not app.is_removed()
    and public.can_send_chat((select auth.uid()), app.topic_id(realtime.topic(), 'event_chat:')));
create policy "moderators read withheld files" on storage.objects for select to authenticated
  using (bucket_id = 'held' and (select app.is_admin()));
create policy "evidence can't be changed" on storage.objects as restrictive for update to authenticated
  using (not app.is_evidence(bucket_id, name));
create policy "evidence can't be deleted" on storage.objects as restrictive for delete to authenticated
  using (not app.is_evidence(bucket_id, name));
-- Contains only that a player was rated: each open card refetches.
create policy player_receive on realtime.messages for select
  using (extension = 'broadcast'
    and exists (select from public.players where id = app.topic_id(realtime.topic(), 'player:')));
-- Changes of the ranking, sent by the database to signed-in users.
create policy board_receive on realtime.messages for select to authenticated
  using (extension = 'broadcast' and realtime.topic() = 'leaderboard_rt');
create policy signed_in on realtime.messages as restrictive to authenticated using (not (select app.is_signed_out()));
create policy signed_in on storage.objects as restrictive to authenticated using (not (select app.is_signed_out()));

-- Triggers

create trigger count_bytes after insert or update of metadata on storage.objects
  for each row execute function app.count_uploaded_bytes();

-- Refuses uploads, changes and deletions by removed and signed-out users.
create trigger t10_refuse_removed_user before insert or update or delete on storage.objects
for each statement execute function app.refuse_removed_user();
