-- What is taken down or taken back is gone for everybody, its file included, while moderators still read what was reported.
-- It holds for every table in app.written that names a kind.
set search_path = public, extensions;

-- Complaints

-- What somebody complained about as it was then, until a moderator has decided. Where it was changed between two complaints, its new
-- lines as well, and all pictures.
create table app.reported_words (
  kind text,
  id uuid,
  author uuid references auth.users on delete set null,
  words text,
  pictures text[] not null,
  primary key (kind, id)
);
create index on app.reported_words (author);

-- Named prices as people read them, "general 50 · VIP 150"; any other price as it was typed.
create function app.price_words(p_price text) returns text
language plpgsql immutable set search_path = '' as $$
begin
  return (select string_agg(concat_ws(' ', p.key, p.value), ' · ') from jsonb_each_text(p_price::jsonb) p);
exception when others then
  return p_price;
end $$;
revoke execute on function app.price_words from public;

-- What people complain about, and what moderators read of it: also what stands there or is sent from there, and can't be reported by itself.
create view app.reportable as
  select w.kind, w.name, w.authors, w.words from app.written w where w.kind is not null
  union all values
    ('event', 'events', '{author_id}'::text[], 'concat_ws(chr(10), w.title, w.venue_name, w.address, w.description, w.ticket_url,
      w.organizer_name, w.contact_phone, w.contact_email, app.texts_at(w.rsvp_tiers, ''$[*].name''), app.texts_at(w.rsvp_tiers, ''$[*].description''),
      app.texts_at(w.schedule, ''$[*].*''), app.texts_at(w.tags, ''$[*]''), w.secret_act, app.price_words(w.price),
      (select concat_ws(chr(10), tour.name, tour.description) from public.event_series tour where tour.id = w.series_id),
      (select string_agg(told.message, chr(10)) from (
        select u.message from public.event_updates u where u.event_id = w.id order by u.created_at desc limit 30) told),
      (select string_agg(concat_ws('' · '', a.award_label, a.recipient_name, a.notes), chr(10)) from public.event_awards a where a.event_id = w.id))'),
    ('user', 'profiles', '{id}', 'concat_ws(chr(10), w.display_name, ''@'' || w.username, w.bio, w.career_title, w.career_description,
      w.looks_description, w.location, app.texts_at(to_jsonb(w.interests), ''$[*]''),
      (select string_agg(o.service_type, chr(10)) from public.service_nodes o where o.user_id = w.id),
      (select string_agg(concat_ws(chr(10), b.business_name, b.tagline, b.description, b.website, b.phone), chr(10))
       from public.business_profiles b where b.user_id = w.id))'),
    ('reel', 'reels', '{user_id}', 'concat_ws(chr(10), w.caption, app.texts_at(w.metadata, ''$.stickers[*].text''), w.sound_name, w.event_title)'),
    -- Anybody books without paying, and types what they like for the other one alone to read.
    ('booking', 'service_bookings', '{client_id}', 'concat_ws(chr(10), w.pickup_address, w.dropoff_address, w.cargo_type, w.scheduled_at)'),
    -- These have other members, and stay when their founder is removed.
    ('club', 'clubs', '{owner_id}', 'concat_ws(chr(10), w.name, w.short_name, w.bio, w.home_ground, w.contact_email,
      (select i.message from public.club_invitations i where i.club_id = w.id and i.invitee_id = auth.uid() order by i.created_at desc limit 1))'),
    ('crew', 'crews', '{owner_id}', 'concat_ws(chr(10), w.name, w.description)');

create function app.table_of(p_kind text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case p_kind when 'club' then 'clubs' when 'crew' then 'crews' when 'booking' then 'service_bookings' else (select w.name from app.written w where w.kind = p_kind) end;
end $$;

create function app.is_reported(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.reported_words r where r.kind = p_kind and r.id = p_id);
end $$;

-- What others read by a function alone, which gives the ids to whoever sees it.
create function app.is_listed(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return case p_kind
    when 'lift' then exists (
      select from public.event_carpools c cross join lateral public.event_lifts(c.event_id) listed
      where c.id = p_id and listed.id = p_id)
    when 'review' then exists (
      select from public.event_ratings r where r.id = p_id and not r.withheld and app.is_event_author(r.event_id))
    when 'booking' then exists (select from public.service_bookings b where b.id = p_id and b.provider_id = auth.uid())
    when 'feedback' then exists (select from public.service_reviews r where r.id = p_id and not r.withheld and r.provider_id = auth.uid())
    when 'mission' then exists (select from public.ad_campaigns c where c.id = p_id and c.status = 'active')
    when 'question' then exists (select from public.surveys s where s.id = p_id and s.is_active)
    -- A fraud is closed as soon as somebody has taken it.
    when 'gig' then exists (select from public.gig_posts g where g.id = p_id and (g.active or not g.withheld and exists (
      select from public.gig_acceptances a where a.gig_id = g.id and a.worker_id = auth.uid())))
  end;
end $$;

-- What stands on the page of an event that is held back: whoever read it before can still complain about it.
create function app.went_with_event(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  place app.written;
  is_so boolean;
begin
  select * into place from app.written w where w.kind = p_kind and w.news is not null;
  if found then
    execute format('select exists (
      select from public.%I w join public.events e on e.id = %s
      where w.id = $1 and not w.withheld and e.auto_hidden and e.deleted_at is null)', place.name, place.event)
    into is_so using p_id;
  end if;
  return coalesce(is_so, false);
end $$;
revoke execute on function app.table_of, app.is_reported, app.is_listed, app.went_with_event from public;
grant execute on function app.table_of, app.is_reported, app.is_listed, app.went_with_event to authenticated, service_role;

-- Whoever complains has it before their eyes: nobody leads moderators into other people's conversations.
create function app.require_target() returns trigger
language plpgsql set search_path = '' as $$
declare
  place text := app.table_of(new.target_type);
  is_there boolean;
begin
  if place is null then
    raise exception 'invalid input: nothing of this kind can be reported' using errcode = '22023';
  end if;
  is_there := app.is_listed(new.target_type, new.target_id);
  if is_there is null then
    execute format('select exists (select from public.%I where id = $1)', place) into is_there using new.target_id;
  end if;
  if not is_there and not app.is_reported(new.target_type, new.target_id) and not app.went_with_event(new.target_type, new.target_id) then
    raise exception 'invalid input: this is no longer here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger a_target before insert on reports for each row when (new.target_type not in ('event', 'user'))
execute function app.require_target();

create function app.as_it_stands(p_kind text, p_id uuid) returns table (author uuid, words text, pictures text[])
language plpgsql stable security definer set search_path = '' as $$
declare
  place app.reportable;
begin
  select * into strict place from app.reportable r where r.kind = p_kind;
  return query execute format('
    select coalesce(%s), %s, app.pictures_in(%L, to_jsonb(w)) from public.%I w where w.id = $1',
    (select string_agg(format('w.%I', name), ', ') from unnest(place.authors) name), place.words, place.name, place.name)
  using p_id;
end $$;

create function app.keep_reported() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  complaint constant jsonb := to_jsonb(new);
  kind constant text := coalesce(complaint ->> 'target_type', 'reel');
  target constant uuid := coalesce(complaint ->> 'target_id', complaint ->> 'reel_id');
begin
  insert into app.reported_words as reported
  select kind, target, now.author, now.words, now.pictures from app.as_it_stands(kind, target) now
  on conflict on constraint reported_words_pkey do update set
    words = left(concat_ws(chr(10), reported.words, (
      select string_agg(line, chr(10) order by place) from string_to_table(excluded.words, chr(10)) with ordinality now (line, place)
      where line not in (select string_to_table(reported.words, chr(10))))), 200000), -- a long programme has 60,000 letters
    pictures = (reported.pictures || array(
      select unnest(excluded.pictures) except select unnest(reported.pictures)))[1:100];
  return null;
end $$;
create trigger keep_reported after insert on reports for each row execute function app.keep_reported();
create trigger keep_reported after insert on reel_reports for each row execute function app.keep_reported();
create trigger keep_reported_again after update on reports for each row
when (new.resolved_at is null) execute function app.keep_reported();
create trigger keep_reported_again after update on reel_reports for each row
when (new.resolved_at is null) execute function app.keep_reported();

-- With it goes what people said of it who have left the app since.
create function app.forget_unsigned() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.reports r
  where r.reporter_id is null and (r.target_type, r.target_id) = (old.kind, old.id) and r.resolved_at is null;
  delete from public.reel_reports r where r.reporter_id is null and old.kind = 'reel' and r.reel_id = old.id;
  return null;
end $$;
revoke execute on function app.forget_unsigned from public;
create trigger forget_unsigned after delete on app.reported_words for each row execute function app.forget_unsigned();

-- These are marked as deleted; without their row nobody would find the complaints.
create policy "what was reported stays for moderators" on events as restrictive for delete to authenticated
  using (not app.is_reported('event', id));
create policy "what was reported stays for moderators" on reels as restrictive for delete to authenticated
  using (not app.is_reported('reel', id));

-- Nor does its author put something else in its place: moderators would decide about the one and mean the other.
create function app.refuse_reported_id() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_there boolean; -- sent again
begin
  if app.is_reported(tg_argv[0], new.id) then
    execute format('select exists (select from public.%I where id = $1)', tg_table_name) into is_there using new.id;
    if not is_there then
      raise exception 'invalid input: this was reported and is no longer here' using errcode = '22023';
    end if;
  end if;
  return new;
end $$;
do $$
declare
  place app.written;
begin
  for place in select * from app.written w where w.kind is not null loop
    execute format('create trigger a_reported before insert on public.%I for each row when (app.is_client())
      execute function app.refuse_reported_id(%L)', place.name, place.kind);
  end loop;
end $$;

-- Taking down

-- A line of a room or a message stays as an empty place, so that open pages hear of it, a mission or question for its owner,
-- who reads why it ended, a gig so that whoever took it hears that it is off; all else goes.
create function app.take_down(p_kind text, p_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  case p_kind
    when 'line' then update public.event_chat_messages m set deleted = true where m.id = p_id;
    when 'message' then update public.messages m set deleted_at = coalesce(m.deleted_at, now()) where m.id = p_id;
    when 'mission' then update public.ad_campaigns c set status = 'ended', is_taken_down = true where c.id = p_id;
    when 'question' then update public.surveys s set is_active = false, is_taken_down = true where s.id = p_id;
    when 'gig' then
      update public.gig_posts g set active = false, withheld = true where g.id = p_id;
      perform app.tell('gig_doubt', a.id, null, array[a.worker_id]) from public.gig_acceptances a where a.gig_id = p_id;
      delete from public.notifications n using public.gig_acceptances a -- which repeats its words
      where a.gig_id = p_id and n.recipient_id = a.worker_id and n.type = 'took_gig' and n.subject_id = p_id;
    when 'booking' then -- without them it is still somebody's job, or dispute
      update public.service_bookings b set pickup_address = null, dropoff_address = null, cargo_type = null, scheduled_at = null
      where b.id = p_id;
    when 'feedback' then -- and what it did to the provider's trust
      update public.service_bookings b set sis_review = b.sis_review + app.move_trust(b.provider_id, -b.sis_review)
      from public.service_reviews r where r.id = p_id and b.id = r.booking_id and b.sis_review <> 0;
      delete from public.service_reviews r where r.id = p_id;
    when 'card' then
      delete from public.event_guests g where g.player_id = p_id;
      delete from public.players p where p.id = p_id;
    else execute format('delete from public.%I where id = $1', app.table_of(p_kind)) using p_id;
  end case;
end $$;

-- Under what somebody is out of an event's page: the mode they write in, or the kind of what names nobody.
create function app.out_of(p_event uuid, p_kind text, p_mode text) returns text
language sql immutable
return concat_ws(' ', 'out of', p_event, case when p_kind in ('request', 'poll') then p_kind else coalesce(p_mode, 'public') end);

-- Whoever floods an event's page is out of it with one deed: all that stands there under the same name goes, and for a day nothing new
-- comes: nobody can block an alias, which would write on all night. What stands under an alias,
-- or names nobody like requests and polls, goes with its like alone: else a host would see whose other words disappear with it.
-- Answers how much it was.
create function take_down_all(p_kind text, p_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  unnamed constant text[] := '{request,poll}';
  card constant text := 'app.person_card($2, %s, w.identity_mode, p_at => w.created_at) ->> ''id''';
  place app.written;
  found_event uuid;
  author uuid;
  mode text;
  shown text; -- the author's id, or that of an alias
  ids uuid[];
  total integer := 0;
begin
  select * into place from app.written w where w.kind = p_kind and w.news is not null;
  if not found then
    raise exception 'invalid input: nothing of this kind is written at events' using errcode = '22023';
  end if;
  execute format('select %s, coalesce(%s), w.identity_mode from public.%I w where w.id = $1', place.event,
    (select string_agg(format('w.%I', name), ', ') from unnest(place.authors) name), place.name)
  into found_event, author, mode using p_id;
  if found_event is null or not app.can_moderate_event(found_event) then
    raise exception 'permission denied: only the team of the event takes this down' using errcode = '42501';
  -- They have left the app, and nobody knows what else was theirs; or it is one of the hosts, on a board that names nobody.
  elsif author is null or app.hosts(author, found_event) then
    perform app.take_down(p_kind, p_id);
    return 1;
  end if;
  execute format('select %s from public.%I w where w.id = $1', format(card, place.event), place.name) into shown using p_id, author;
  for place in
    select * from app.written w
    where w.kind is not null and w.news is not null
      and (w.kind = p_kind or shown = author::text and w.kind <> all (unnamed) and p_kind <> all (unnamed))
  loop
    execute format('select array_agg(w.id) from public.%I w where %s = $1 and (%s)%s%s', place.name, place.event,
      replace(app.is_author(place), '$1', '$2'), case place.kind when 'line' then ' and not w.deleted' else '' end,
      case when place.kind <> all (unnamed) then format(' and %s = $3', format(card, place.event)) else '' end)
    into ids using found_event, author, shown;
    perform app.take_down(place.kind, id) from unnest(ids) id;
    total := total + coalesce(cardinality(ids), 0);
  end loop;
  perform app.use_up(author::text, app.out_of(found_event, p_kind, mode), '1 day');
  return total;
end $$;
revoke execute on function take_down_all from public, anon;
grant execute on function take_down_all to authenticated, service_role;

create function app.refuse_put_out() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  place constant uuid := app.end_of_way(to_jsonb(new), tg_argv[1:]);
begin
  if app.used(auth.uid()::text, app.out_of(place, tg_argv[0], new.identity_mode), '1 day') > 0 and not app.can_moderate_event(place) then
    raise exception 'permission denied: the team of this event has taken down what you wrote there' using errcode = '42501';
  end if;
  return new;
end $$;
do $$
declare
  place app.written;
begin
  for place in select * from app.written w where w.kind is not null and w.news is not null loop
    execute format('create trigger c_put_out before insert on public.%I for each row when (auth.uid() is not null)
      execute function app.refuse_put_out(%L, %s)', place.name, place.kind,
      case place.kind when 'song' then '''playlist_id'', ''event_playlists'', ''event_id''' else '''event_id''' end);
  end loop;
end $$;

-- Nor does an alias go on under a reel whose author took its comment off, however they hide by now, nor under their others: by name they
-- can be blocked. Of a reel made in hiding that holds for itself alone: a "no" elsewhere would say whose it is. A child's others read
-- under an alias too, and it holds for them all.
create function app.put_out_of_reels() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  reel public.reels;
  places uuid[];
begin
  select * into reel from public.reels r where r.id = coalesce(new.reel_id, old.reel_id);
  places := array[reel.id] || case when app.is_signed(reel.user_id, reel.event_id, reel.identity_mode)
    or app.is_child(reel.user_id) and reel.identity_mode is distinct from 'ghost' then array[reel.user_id] end;
  if tg_op = 'INSERT' then
    if exists (
      select from unnest(places) place where app.used(new.user_id::text, app.out_of(place, 'comment', new.identity_mode), '1 day') > 0)
    then
      raise exception 'permission denied: whoever posted this has taken down what you wrote' using errcode = '42501';
    end if;
  elsif auth.uid() = reel.user_id and old.user_id <> reel.user_id
    and app.reel_card(old.user_id, reel.id, reel.event_id, old.identity_mode) ->> 'identity_mode' = 'ghost'
  then
    perform app.use_up(old.user_id::text, app.out_of(place, 'comment', old.identity_mode), '1 day') from unnest(places) place;
  end if;
  return new;
end $$;
revoke execute on function app.put_out_of_reels from public;
create trigger c_put_out before insert on reel_comments for each row when (app.is_client()) execute function app.put_out_of_reels();
create trigger put_out after delete on reel_comments for each row when (app.is_client()) execute function app.put_out_of_reels();

create function app.empty_line() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.message := '';
  new.pinned := false;
  return new;
end $$;
create trigger c_empty before update on event_chat_messages for each row when (new.deleted) execute function app.empty_line();

create function app.empty_message() returns trigger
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
create trigger c_empty before update on messages for each row when (new.deleted_at is not null)
execute function app.empty_message();

-- Files

-- Nobody opens these by their address: files of people who were removed ('removed/<person>/…'), and of what was reported and
-- has gone since ('reported/…').
insert into storage.buckets (id, name, public) values ('held', 'held', false) on conflict (id) do update set public = false;
create policy "moderators see what is held back" on storage.objects for select to authenticated
  using (bucket_id = 'held' and (select app.is_admin()));

-- Nor does anybody exchange or remove a picture while somebody's complaint about it waits, though it stands nowhere any more.
create function app.is_evidence(p_bucket text, p_name text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from app.reported_words w, unnest(w.pictures) url
    where strpos(url, concat('/object/public/', p_bucket, '/', p_name)) > 0);
end $$;
revoke execute on function app.is_evidence from public;
grant execute on function app.is_evidence to authenticated, service_role;
create policy "evidence stays as it is" on storage.objects as restrictive for update to authenticated
  using (not app.is_evidence(bucket_id, name));
create policy "evidence stays" on storage.objects as restrictive for delete to authenticated
  using (not app.is_evidence(bucket_id, name));

-- Files whose row has gone: a job removes them.
create table app.dropped_files (
  bucket_id text,
  name text,
  row_id uuid not null,
  primary key (bucket_id, name)
);

create function app.drop_file() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  place app.written;
  author uuid;
  url text;
  is_shown boolean;
begin
  select * into place from app.written w where w.name = tg_table_name;
  author := to_jsonb(old) ->> place.authors[1];
  url := to_jsonb(old) ->> place.picture;
  -- The same picture may have been sent twice, and a story passed on.
  execute format('select exists (select from public.%I w where (w.%I = $1 or $4) and w.%I = $2 and w.id <> $3)',
    place.name, place.authors[1], place.picture)
  into is_shown using author, url, old.id, place.kind = 'story';
  -- Whoever passed somebody else's on takes only their own row away.
  if not is_shown and (place.kind = 'story' and app.file_owner(url) <> author) is not true then
    insert into app.dropped_files
    select file[1], file[2], old.id from regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
    where file is not null
    on conflict do nothing;
  end if;
  return null;
end $$;
do $$
declare
  place app.written;
begin
  for place in select * from app.written w where w.picture is not null loop
    execute format('create trigger drop_file after delete on public.%I for each row when (old.%I is not null)
      execute function app.drop_file()', place.name, place.picture);
  end loop;
end $$;
create trigger drop_taken_back after update on messages for each row
when (old.media_url is not null and new.media_url is null) execute function app.drop_file();
create trigger drop_exchanged after update of own_photo_url on players for each row
when (old.own_photo_url <> coalesce(new.own_photo_url, '')) execute function app.drop_file();

-- The dates of a party share their pictures, as do the stops of a tour.
create function app.is_on_event(p_url text, p_author uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.author_id in (p_author, app.file_owner(p_url)) and e.deleted_at is null
      and strpos(concat(e.media, e.media_urls, e.cover_url, e.cover_image, e.image_url), p_url) > 0);
end $$;

-- So does what a host takes off an event, say a flyer with their address; and with one that was deleted all that people took there.
create function app.drop_event_files() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.dropped_files
  select file[1], file[2], new.id
  from (
    select was.url from unnest(app.pictures_in('events', to_jsonb(old))) was (url)
    where not app.is_on_event(was.url, old.author_id)
    union all
    select g.url from public.event_gallery g
    where g.event_id = new.id and new.deleted_at is not null
  ) lost, regexp_match(lost.url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  where file is not null
  on conflict do nothing;
  return null;
end $$;
create trigger drop_files after update of status, deleted_at, media, media_urls, cover_url, cover_image, image_url on events
for each row when (old.deleted_at is null and new.deleted_at is not null
  or (old.media, old.media_urls, old.cover_url, old.cover_image, old.image_url)
    is distinct from (new.media, new.media_urls, new.cover_url, new.cover_image, new.image_url))
execute function app.drop_event_files();

-- And what people delete from their gallery: their phone removes it at once, unless its line breaks off.
create function app.drop_gallery_files() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.dropped_files
  select file[1], file[2], new.id
  from unnest(old.profile_gallery) url, regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  where url <> all (new.profile_gallery) and file[2] like '%/profile.%' -- others stand elsewhere too
  on conflict do nothing;
  return null;
end $$;
revoke execute on function app.drop_gallery_files from public;
create trigger drop_files after update of profile_gallery on profiles for each row
when (old.profile_gallery <> new.profile_gallery) execute function app.drop_gallery_files();

-- A story that is taken back or taken down goes from those who passed it on, too, unless its time is over: before its file,
-- hence the name.
create function app.take_story_back() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.stories s
  where s.media_url = old.media_url and s.user_id <> old.user_id and app.file_owner(old.media_url) = old.user_id
    and not exists (select from public.stories own where own.media_url = old.media_url and own.user_id = old.user_id);
  return null;
end $$;
create trigger a_take_back after delete on stories for each row
when (old.created_at > now() - interval '48 hours') execute function app.take_story_back();

-- A moderator has decided: nothing is kept any longer, nor are pictures that an event or profile has lost since. All others go with
-- their rows.
create function app.forget_reported(p_kind text, p_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  decided app.reported_words;
begin
  delete from app.reported_words w where w.kind = p_kind and w.id = p_id returning * into decided;
  -- An event that was held back may have had no complaint, and a reported one shows another poster by now.
  if p_kind = 'event' then
    select now.author, decided.pictures || now.pictures into decided.author, decided.pictures from app.as_it_stands('event', p_id) now;
  end if;
  insert into app.dropped_files
  select file[1], file[2], p_id
  from unnest(decided.pictures) url, regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  -- Files are called by what they are for.
  where file[2] like '%/event.%' and not app.is_on_event(url, decided.author)
    or file[2] like '%/profile.%' and not exists (
      select from public.profiles p where p.id = decided.author and url = any (p.profile_gallery))
    or p_kind = 'club' and not exists (select from public.clubs c where c.id = p_id)
  on conflict do nothing;
end $$;

-- A moment whose answer got lost stands there again, with other words and the same picture. So does an event that was deleted and is
-- posted anew from its draft, and a photo in the gallery of a phone that had not heard; and another gallery may show the same one.
create view app.lost_files as
  select d.bucket_id, d.name
  from app.dropped_files d cross join lateral concat('/storage/v1/object/public/', d.bucket_id, '/', d.name) place
  where not exists (select from public.event_moments m where m.id = d.row_id)
    and not app.is_on_event(place, null)
    and not exists (
      select from public.event_gallery g join public.events e on e.id = g.event_id and e.deleted_at is null
      where g.user_id = app.file_owner(place) and strpos(g.url, place) > 0)
    and not exists (select from public.profiles p, unnest(p.profile_gallery) url where p.id = d.row_id and strpos(url, place) > 0);

create function dropped_files(p_limit integer) returns table (bucket_id text, name text)
language sql stable security definer set search_path = '' as $$
  select o.bucket_id, o.name
  from app.lost_files d
  join storage.objects o on (o.bucket_id, o.name) in ((d.bucket_id, d.name), ('held', 'reported/' || d.bucket_id || '/' || d.name))
  where not app.is_evidence(d.bucket_id, d.name)
  limit p_limit
$$;

-- Each morning: those that have been removed.
create function app.forget_dropped_files() returns void
language sql volatile security definer set search_path = '' as $$
  delete from app.dropped_files d where not exists (
    select from storage.objects o
    where (o.bucket_id, o.name) in ((d.bucket_id, d.name), ('held', 'reported/' || d.bucket_id || '/' || d.name)))
$$;

-- What is to be held back, and what comes back with a person who was restored.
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
   from app.lost_files d join storage.objects o on o.bucket_id = d.bucket_id and o.name = d.name
   where app.is_evidence(d.bucket_id, d.name)
   limit p_limit)
$$;

-- Where a moderator finds a picture that was reported: bucket and name.
create function app.reported_file(p_url text) returns text
language sql stable security definer set search_path = '' as $$
  select o.bucket_id || '/' || o.name
  from regexp_match(p_url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  join storage.objects o on (o.bucket_id, o.name) in ((file[1], file[2]), ('held', 'reported/' || file[1] || '/' || file[2]))
  limit 1
$$;

revoke execute on function dropped_files, files_to_move from public, anon, authenticated;
grant execute on function dropped_files, files_to_move to service_role;
revoke execute on function app.out_of, app.refuse_put_out, app.require_target, app.as_it_stands, app.keep_reported, app.forget_reported, app.refuse_reported_id, app.take_down, app.empty_line, app.empty_message,
  app.drop_file, app.is_on_event, app.drop_event_files, app.take_story_back, app.forget_dropped_files, app.reported_file
from public;
