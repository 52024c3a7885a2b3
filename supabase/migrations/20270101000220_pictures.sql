-- Pictures and videos come from the app's own storage: any other server would learn who looks at them.
-- A new picture column needs a row in app.picture_places and the trigger `pictures` on its table.
set search_path = public, extensions;

-- Where in a row addresses of pictures stand, and whose they may be: 'own' lies in a folder of the writer's; 'stored' was
-- stored by anybody, for columns that copy another row's picture; 'song' may be a cover of the music catalogue too; 'story'
-- may be passed on from a story that the writer sees.
create table app.picture_places (
  table_name text not null,
  column_name text not null,
  path jsonpath not null default '$',
  takes text not null default 'own' check (takes in ('own', 'stored', 'song', 'story'))
);
insert into app.picture_places (table_name, column_name)
select split_part(place, '.', 1), split_part(place, '.', 2) from unnest(array[
  'profiles.avatar_url', 'profiles.cover_url', 'live_checkins.avatar_url', 'routes.author_avatar',
  'events.cover_url', 'events.cover_image', 'events.image_url', 'event_series.cover_url',
  'event_gallery.url', 'event_moments.media_url', 'event_updates.media_url', 'event_speakers.photo_url', 'event_vendors.logo_url',
  'messages.media_url', 'reels.media_url', 'reels.thumbnail_url', 'reels.cover_url',
  'clubs.logo_url', 'clubs.banner_url', 'players.own_photo_url', 'sport_media.media_url', 'business_profiles.logo_url']) place;
insert into app.picture_places values
  ('stories', 'media_url', '$', 'story'),
  ('profiles', 'profile_gallery', '$[*]', 'own'),
  ('events', 'media', '$[*].url', 'own'),
  ('events', 'media_urls', '$[*]', 'own'),
  -- Crests and faces of clubs, members and players
  ('sport_teams', 'logo_url', '$', 'stored'),
  ('sport_teams', 'players', '$[*].photo_url', 'stored'),
  ('sport_athletes', 'photo_url', '$', 'stored'),
  ('club_memberships', 'photo_url', '$', 'stored'),
  ('event_playlist_tracks', 'thumbnail', '$', 'song');

-- Storage is where the caller's sign-in was made. An installation that is reached under further addresses lists them.
create table app.picture_hosts (
  address text primary key check (address ~ '^https?://[^/]+$'),
  holds text not null default 'files' check (holds in ('files', 'songs'))
);
insert into app.picture_hosts values ('https://i.scdn.co', 'songs');

-- The pictures that a row shows.
create function app.pictures_in(p_table text, p_row jsonb) returns text[]
language sql stable security definer set search_path = ''
return array(
  select distinct picture #>> '{}'
  from app.picture_places p, jsonb_path_query(p_row -> p.column_name, p.path) picture
  where p.table_name = p_table and picture not in ('null', '""'));

-- Only plain names: "..", "%2e" and "\" would lead out of the folder.
create function app.is_own_picture(p_url text, p_takes text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  host text := substring(p_url from '^https?://[^/]+');
  place text := substr(p_url, length(host) + 1);
begin
  if host is null or place !~ '^/[A-Za-z0-9_./-]+(\?[A-Za-z0-9_=&.-]*)?$' or place ~ '\.\.' then
    return false;
  end if;
  if p_takes = 'song' and exists (select from app.picture_hosts h where h.address = host and h.holds = 'songs') then
    return true;
  end if;
  if p_takes = 'story' and exists (
    select from public.stories s
    where s.media_url = p_url and s.user_id <> auth.uid() and s.created_at > now() - interval '24 hours'
      and app.shows_story(s.user_id, s.media_url))
  then
    return true;
  end if;
  return (host || '/auth/v1' = auth.jwt() ->> 'iss'
      or exists (select from app.picture_hosts h where h.address = host and h.holds = 'files'))
    and place ~ '^/storage/v1/object/public/[a-z_-]+/'
    and (p_takes = 'stored' or app.is_own_folder(split_part(place, '/', 7)));
end $$;

-- After the change, so that an upsert too is measured by what stood in the row: that stays, whoever put it there. The next night
-- of a repeating event is measured by the one before.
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
    select from app.picture_places p, jsonb_path_query(stored -> p.column_name, p.path) picture
    where p.table_name = tg_table_name and picture not in ('null', '""')
      and not exists (
        select from app.picture_places q, jsonb_path_query(before -> q.column_name, q.path) stood
        where q.table_name = tg_table_name and stood = picture)
      and not app.is_own_picture(picture #>> '{}', p.takes))
  then
    perform app.refuse('pictures come from your own uploads');
  end if;
  return null;
end $$;
revoke execute on function app.pictures_in, app.is_own_picture, app.refuse_foreign_pictures from public;

create trigger pictures after insert or update of logo_url on business_profiles for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of photo_url on club_memberships for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of banner_url, logo_url on clubs for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of url on event_gallery for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of media_url on event_moments for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of thumbnail on event_playlist_tracks
for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of cover_url on event_series for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of photo_url on event_speakers for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of media_url on event_updates for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of logo_url on event_vendors for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of cover_image, cover_url, image_url, media, media_urls on events
for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of avatar_url on live_checkins for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of media_url on messages for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of own_photo_url on players for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of avatar_url, cover_url, profile_gallery on profiles
for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of cover_url, media_url, thumbnail_url on reels
for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of author_avatar on routes for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of photo_url on sport_athletes for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of media_url on sport_media for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of logo_url, players on sport_teams
for each row execute function app.refuse_foreign_pictures();
create trigger pictures after insert or update of media_url on stories for each row execute function app.refuse_foreign_pictures();
