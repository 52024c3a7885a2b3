-- Files: their owners, the URLs that pictures may have, and the deletion of unused ones.
-- A later file that adds a picture's column adds it to app.picture_columns.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Columns with URLs of files, and which files are allowed:
-- - 'own': in the writer's folders.
-- - 'stored': any stored file, for columns that copy another row's picture.
-- - 'song': also covers from the music catalogue.
-- - 'story': also shared from a story that the writer can see.
create table app.picture_columns (
  table_name text not null,
  column_name text not null,
  path jsonpath not null default '$',
  allowed text not null default 'own' check (allowed in ('own', 'stored', 'song', 'story'))
);
comment on table app.picture_columns is 'rules';

insert into app.picture_columns (table_name, column_name)
select split_part(place, '.', 1), split_part(place, '.', 2) from unnest(array[
  'profiles.avatar_url', 'profiles.cover_url', 'live_checkins.avatar_url', 'routes.author_avatar',
  'events.cover_url', 'events.cover_image', 'events.image_url', 'event_series.cover_url',
  'event_gallery.url', 'event_moments.media_url', 'event_updates.media_url', 'event_speakers.photo_url', 'event_vendors.logo_url',
  'messages.media_url', 'reels.media_url', 'reels.thumbnail_url', 'reels.cover_url',
  'clubs.logo_url', 'clubs.banner_url', 'players.own_photo_url', 'sport_media.media_url', 'business_profiles.logo_url']) place;

insert into app.picture_columns values
  ('stories', 'media_url', '$', 'story'),
  ('profiles', 'profile_gallery', '$[*]', 'own'),
  ('events', 'media', '$[*].url', 'own'),
  ('events', 'media_urls', '$[*]', 'own'),
  -- Logos and faces of clubs, members and players
  ('sport_teams', 'logo_url', '$', 'stored'),
  ('sport_teams', 'players', '$[*].photo_url', 'stored'),
  ('sport_athletes', 'photo_url', '$', 'stored'),
  ('club_memberships', 'photo_url', '$', 'stored'),
  ('event_playlist_tracks', 'thumbnail', '$', 'song');

-- Additional hosts of allowed addresses. The host of the caller's sign-in is always allowed.
create table app.picture_hosts (
  address text primary key check (address ~ '^https?://[^/]+$'),
  holds text not null default 'files' check (holds in ('files', 'songs'))
);

insert into app.picture_hosts values ('https://i.scdn.co', 'songs');

-- Files without a row. A job deletes them.
create table app.file_deletion_queue (
  bucket_id text,
  name text,
  row_id uuid not null,
  primary key (bucket_id, name)
);

-- Returns whether another event of the author uses the picture: dates of a series and stops of a tour share pictures.
create function app.is_picture_on_event(p_url text, p_author uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.author_id in (p_author, app.file_owner(p_url)) and e.deleted_at is null
      and strpos(concat(e.media, e.media_urls, e.cover_url, e.cover_image, e.image_url), p_url) > 0);
end $$;

-- Returns the file names of a photo and its two smaller copies: "event.full.jpg" has "event.card.jpg" and "event.icon.jpg". Rows contain
-- the address of the full one only.
create function app.picture_sizes(p_name text) returns text[]
language sql immutable set search_path = ''
return case when p_name ~ '\.full\.\w+$'
  then array[p_name, regexp_replace(p_name, '\.full(\.\w+)$', '.card\1'), regexp_replace(p_name, '\.full(\.\w+)$', '.icon\1')]
  else array[p_name] end;

create function app.full_picture(p_name text) returns text
language sql immutable set search_path = ''
return regexp_replace(p_name, '\.(card|icon)(\.\w+)$', '.full\2');

-- Queued files that no row uses. The queue also contains files that are in use again, for example after a retry, when a deleted event is
-- posted again, or in another gallery.
create view app.unused_files as
  select d.bucket_id, size.name
  from app.file_deletion_queue d cross join lateral concat('/storage/v1/object/public/', d.bucket_id, '/', d.name) place
  cross join unnest(app.picture_sizes(d.name)) size (name)
  where not exists (select from public.event_moments m where m.id = d.row_id)
    and not app.is_picture_on_event(place, null)
    and not exists (
      select from public.event_gallery g join public.events e on e.id = g.event_id and e.deleted_at is null
      where g.user_id = app.file_owner(place) and strpos(g.url, place) > 0)
    and not exists (select from public.profiles p, unnest(p.profile_gallery) url where p.id = d.row_id and strpos(url, place) > 0);

-- Triggers

-- Counts uploaded bytes for the limit of 1 GB per user and day, including deleted and replaced files.
create function app.count_uploaded_bytes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.owner_id is not null and new.metadata ->> 'size' is not null then
    perform app.consume_quota(new.owner_id, 'bytes', '1 day', (new.metadata ->> 'size')::bigint);
  end if;
  return null;
end $$;

-- Functions

create function new_folder() returns text
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.can_upload() then
    raise exception 'permission denied: you have stored 1 GB today, go on tomorrow' using errcode = '42501';
  end if;
  return app.signed_folder(encode(extensions.gen_random_bytes(8), 'hex'), auth.uid());
end $$;

-- Returns files of stories and faces that no row uses. New ones may still be waiting for their row, faces until their owner's phone is
-- online.
create function unshown_files(p_limit integer) returns table (bucket_id text, name text)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select unshown.* from (
    select o.bucket_id, o.name from storage.objects o
    where o.bucket_id = 'event-media' and storage.filename(o.name) like 'story%'
      and o.created_at < now() - interval '1 hour'
      and not exists (
        select from public.stories s where substring(s.media_url from '/event-media/([^?]+)') = app.full_picture(o.name))
    union all
    select o.bucket_id, o.name from storage.objects o
    where o.bucket_id = 'avatars' and o.created_at < now() - interval '1 day'
      and not exists (
        select from public.profiles p where substring(p.avatar_url from '/avatars/([^?]+)') = app.full_picture(o.name))
      and not exists (
        select from public.profiles p where substring(p.cover_url from '/avatars/([^?]+)') = app.full_picture(o.name))
    offset 0) unshown -- `offset 0` prevents a check of all files for evidence: here only few are left
  where not app.is_evidence(unshown.bucket_id, unshown.name)
  limit p_limit;
end $$;

-- Returns files left over from deleted accounts, except evidence and pictures in messages that others keep for 30 days. Deleting a file can
-- fail, and an upload may arrive late.
create function ownerless_files(p_limit integer) returns table (bucket_id text, name text)
language sql stable security definer set search_path = '' as $$
  select o.bucket_id, o.name from storage.objects o
  where o.owner_id is not null and not exists (select from auth.users u where u.id::text = o.owner_id)
    and not app.is_evidence(o.bucket_id, o.name)
    and not exists (
      select from app.deleted_senders d join public.messages m on m.sender_id = d.user_id
      where strpos(m.media_url, concat('/', o.bucket_id, '/', app.full_picture(o.name))) > 0)
  limit p_limit
$$;

create function app.can_upload() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.quota_used(auth.uid()::text, 'bytes', '1 day') < 1000000000;
end $$;

-- Returns the addresses of pictures in a row.
create function app.picture_urls_in_row(p_table text, p_row jsonb) returns text[]
language sql stable security definer set search_path = ''
return array(
  select distinct picture #>> '{}'
  from app.picture_columns p, jsonb_path_query(p_row -> p.column_name, p.path) picture
  where p.table_name = p_table and picture not in ('null', '""'));

-- Returns whether the caller may store a picture's URL: one of their own files, or another one that `p_allowed` permits (see
-- app.picture_columns). Only plain paths: "..", "%2e" and "\" could lead out of the folder, and "/./" to a file that is stored under
-- another name, so that replacing it would go unnoticed.
create function app.is_own_picture(p_url text, p_allowed text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  host text := substring(p_url from '^https?://[^/]+');
  path text := substr(p_url, length(host) + 1);
begin
  if host is null or path !~ '^/[A-Za-z0-9_./-]+(\?[A-Za-z0-9_=&.-]*)?$' or path ~ '\.\.|/\.?/' then
    return false;
  end if;
  if p_allowed = 'song' and exists (select from app.picture_hosts h where h.address = host and h.holds = 'songs') then
    return true;
  end if;
  if p_allowed = 'story' and exists (
    select from public.stories s
    where s.media_url = p_url and s.user_id <> auth.uid() and s.created_at > now() - interval '24 hours'
      and app.can_see_story(s.user_id, s.media_url))
  then
    return true;
  end if;
  return (host || '/auth/v1' = auth.jwt() ->> 'iss'
      or exists (select from app.picture_hosts h where h.address = host and h.holds = 'files'))
    and path ~ '^/storage/v1/object/public/[a-z_-]+/'
    and (p_allowed = 'stored' or app.is_own_folder(split_part(path, '/', 7)));
end $$;

-- Queues the files of an event's removed pictures, and of a deleted event's gallery.
create function app.queue_event_file_deletion(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.file_deletion_queue
  select file[1], file[2], new.id
  from (
    select was.url from unnest(app.picture_urls_in_row('events', to_jsonb(old))) was (url)
    where not app.is_picture_on_event(was.url, old.author_id)
    union all
    select g.url from public.event_gallery g
    where g.event_id = new.id and new.deleted_at is not null
  ) lost, regexp_match(lost.url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  where file is not null
  on conflict do nothing;
end $$;

-- Queues pictures removed from a profile's gallery. The phone deletes them too, but may lose its connection.
create function app.queue_gallery_file_deletion(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.file_deletion_queue
  select file[1], file[2], new.id
  from unnest(old.profile_gallery) url, regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  where url <> all (new.profile_gallery) and file[2] like '%/profile.%' -- others are used elsewhere
  on conflict do nothing;
end $$;

create function dropped_files(p_limit integer) returns table (bucket_id text, name text)
language sql stable security definer set search_path = '' as $$
  select o.bucket_id, o.name
  from app.unused_files d
  join storage.objects o on (o.bucket_id, o.name) in ((d.bucket_id, d.name), ('held', 'reported/' || d.bucket_id || '/' || d.name))
  where not app.is_evidence(d.bucket_id, d.name)
  limit p_limit
$$;

-- Runs daily: removes files from the queue that storage has deleted.
create function app.clean_file_deletion_queue() returns void
language sql volatile security definer set search_path = '' as $$
  delete from app.file_deletion_queue d where not exists (
    select from unnest(app.picture_sizes(d.name)) size (name)
    join storage.objects o on (o.bucket_id, o.name) in ((d.bucket_id, size.name), ('held', 'reported/' || d.bucket_id || '/' || size.name)))
$$;

-- Returns files to move into the closed bucket 'held', because their owner was removed or they are evidence, and those to move back because
-- their owner was restored.
create function files_to_move(p_limit integer)
returns table (bucket_id text, name text, to_bucket text, to_name text)
language sql stable security definer set search_path = '' as $$
  (select o.bucket_id, o.name, 'held', concat_ws('/', 'removed', r.user_id, o.bucket_id, o.name)
   from app.removed_people r join storage.objects o on o.owner_id = r.user_id::text and o.bucket_id <> 'held'
   limit p_limit)
  union all
  (select o.bucket_id, o.name, split_part(o.name, '/', 3), regexp_replace(o.name, '^([^/]+/){3}', '')
   from storage.objects o
   where o.bucket_id = 'held' and o.name like 'removed/%'
     and not exists (select from app.removed_people r where r.user_id::text = split_part(o.name, '/', 2))
   limit p_limit)
  union all
  (select o.bucket_id, o.name, 'held', concat_ws('/', 'reported', o.bucket_id, o.name)
   from app.unused_files d join storage.objects o on o.bucket_id = d.bucket_id and o.name = d.name
   where app.is_evidence(d.bucket_id, d.name)
   limit p_limit)
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function new_folder, unshown_files, ownerless_files, dropped_files, files_to_move from public, anon, authenticated;
grant execute on function new_folder to authenticated, service_role;
grant execute on function unshown_files, ownerless_files, dropped_files, files_to_move to service_role;
grant execute on function app.can_upload to authenticated;
