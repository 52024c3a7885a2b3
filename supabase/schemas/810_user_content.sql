-- Content that users write: it disappears with its author and can be reported and taken down.
--
-- A new kind of content takes:
--   1. the columns identity_mode and withheld, and a policy that checks withheld (model: echoes);
--   2. its line in app.event_posts, and one in app.reportable_content;
--   3. a trigger that calls app.check_post;
--   4. a function that lists it. Clients can't read the author's column;
--   5. its texts in app.posted_texts, which can't contain refused words.
set search_path = public, extensions;

create view app.public_content_authors (author_id) as
  select e.author_id from public.events e where e.deleted_at is null and not e.auto_hidden
  union all select r.user_id from public.reels r
    where not r.is_deleted and not r.auto_hidden and coalesce(r.visibility, 'public') = 'public' and coalesce(r.identity_mode, 'public') = 'public'
  union all select r.user_id from public.routes r where r.active
  union all select c.owner_id from public.clubs c
  union all select c.organizer_id from public.competitions c
  union all select p.user_id from public.players p where not p.is_young
  union all select b.user_id from public.business_profiles b where b.store_enabled;

-- All posts at events. `news` is the kind of broadcast that open event pages get; null = the event page doesn't show these posts.
create view app.event_posts as
  select 'echo' as kind, 'echoes' as news, w.tableoid::regclass as source, w.id, w.event_id, w.user_id as author_id,
    w.identity_mode, w.withheld, w.created_at from public.echoes w
  union all select 'request', 'requests', w.tableoid::regclass, w.id, w.event_id, w.user_id, w.identity_mode, w.withheld, w.created_at
    from public.pulse_requests w
  union all select 'photo', 'gallery', w.tableoid::regclass, w.id, w.event_id, w.user_id, w.identity_mode, w.withheld, w.created_at
    from public.event_gallery w
  union all select 'moment', 'moments', w.tableoid::regclass, w.id, w.event_id, w.user_id, w.identity_mode, w.withheld, w.created_at
    from public.event_moments w
  union all select 'line', 'room', w.tableoid::regclass, w.id, w.event_id, w.user_id, w.identity_mode, w.withheld, w.created_at
    from public.event_chat_messages w
  union all select 'lift', 'lifts', w.tableoid::regclass, w.id, w.event_id, w.driver_id, w.identity_mode, w.withheld, w.created_at
    from public.event_carpools w
  union all select 'song', 'songs', w.tableoid::regclass, w.id, p.event_id, w.added_by, w.identity_mode, w.withheld, w.created_at
    from public.event_playlist_tracks w join public.event_playlists p on p.id = w.playlist_id
  -- A poll on a programme slot has an author_id, one on the polls tab a created_by.
  union all select 'poll', 'polls', w.tableoid::regclass, w.id, w.event_id, w.author_id, w.identity_mode, w.withheld, w.created_at
    from public.event_polls w where w.created_by is null
  union all select 'poll', 'polls', w.tableoid::regclass, w.id, w.event_id, w.created_by, w.identity_mode, w.withheld, w.created_at
    from public.event_polls w where w.created_by is not null
  union all select 'reel', null, w.tableoid::regclass, w.id, w.event_id, w.user_id, w.identity_mode, w.withheld, w.created_at
    from public.reels w
  union all select 'comment', null, w.tableoid::regclass, w.id, r.event_id, w.user_id, w.identity_mode, w.withheld, w.created_at
    from public.reel_comments w join public.reels r on r.id = w.reel_id
  union all select 'review', null, w.tableoid::regclass, w.id, w.event_id, w.user_id, w.identity_mode, w.withheld, w.created_at
    from public.event_ratings w
  union all select 'player_rating', null, w.tableoid::regclass, w.id, w.event_id, w.rater_id, w.identity_mode, w.withheld, w.created_at
    from public.player_match_ratings w
  union all select 'seat', null, w.tableoid::regclass, w.id, w.event_id, w.rider_id, w.identity_mode, w.withheld, w.created_at
    from public.event_carpool_requests w;

-- Everything that an event's team writes, a row each. Moderators read all their texts and pictures: a new table belongs here.
-- `is_live` rows change all the time while the event is on.
create view app.event_content (event_id, source, content, is_live) as
  select e.id, 'events', to_jsonb(e) - '{status,match_card,reactions_summary,full_tiers,media,media_urls}'::text[]
    || jsonb_build_object('price', app.price_text(e.price),
      'secret_act', (select s.secret_act from app.event_secrets s where s.event_id = e.id)), false from public.events e
  union all select e.id, 'event_series', to_jsonb(w), false from public.events e join public.event_series w on w.id = e.series_id
  union all select e.id, 'competitions', to_jsonb(w), false from public.events e join public.competitions w on w.id = e.competition_id
  union all select w.event_id, 'event_updates', to_jsonb(w), false from public.event_updates w
  union all select w.event_id, 'event_lineup', to_jsonb(w), false from public.event_lineup w where w.deleted_at is null
  union all select w.event_id, 'event_stages', to_jsonb(w), false from public.event_stages w
  union all select w.event_id, 'event_sessions', to_jsonb(w), false from public.event_sessions w
  union all select w.event_id, 'event_speakers', to_jsonb(w), false from public.event_speakers w
  union all select w.event_id, 'event_setlists', to_jsonb(w), false from public.event_setlists w
  union all select w.event_id, 'event_vendors', to_jsonb(w), false from public.event_vendors w
  union all select w.event_id, 'event_guests', to_jsonb(w), false from public.event_guests w
  union all select w.event_id, 'event_awards', to_jsonb(w), false from public.event_awards w
  union all select w.event_id, 'event_teams', to_jsonb(w), false from public.event_teams w
  union all select w.event_id, 'event_sport_config', to_jsonb(w), false from public.event_sport_config w
  union all select w.event_id, 'sport_groups', to_jsonb(w), false from public.sport_groups w
  union all select w.event_id, 'sport_teams', to_jsonb(w), false from public.sport_teams w
  union all select w.event_id, 'sport_athletes', to_jsonb(w), false from public.sport_athletes w
  union all select w.event_id, 'sport_media', to_jsonb(w), false from public.sport_media w
  union all select w.event_id, 'event_now_playing', to_jsonb(w), true from public.event_now_playing w
  union all select w.event_id, 'event_judge_scores', to_jsonb(w), true from public.event_judge_scores w
  union all select w.event_id, 'sport_matches', to_jsonb(w), true from public.sport_matches w
  union all select w.event_id, 'sport_match_events', to_jsonb(w), true from public.sport_match_events w
  union all select w.event_id, 'sport_live_commentary', to_jsonb(w), true from public.sport_live_commentary w
  union all select w.event_id, 'sport_individual_results', to_jsonb(w), true from public.sport_individual_results w
  union all select w.event_id, 'sport_league_table', to_jsonb(w), true from public.sport_league_table w
  union all select w.event_id, 'sport_top_performers', to_jsonb(w), true from public.sport_top_performers w;

-- Returns the texts of a row, without its ids, dates, colours and pictures.
create function app.texts_in_row(p_source text, p_row jsonb) returns setof text
language plpgsql stable security definer set search_path = '' as $$
declare
  pictures constant text[] := app.picture_urls_in_row(p_source, p_row);
begin
  return query
  select btrim(item #>> '{}') from jsonb_path_query(p_row, 'strict $.** ? (@.type() == "string")') item
  where btrim(item #>> '{}') <> '' and item #>> '{}' <> all (pictures)
    and item #>> '{}' !~* '^([0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}|\d{4}-\d\d-\d\d(T\d\d:\d\d:\d\d(\.\d+)?[+-]\d\d:\d\d)?|#[0-9a-f]{3,8})$';
end $$;

-- Returns all text on an event's page, a line each. What most events have comes first.
create function app.event_text(p_event public.events) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  main constant text := concat_ws(chr(10), p_event.title, p_event.venue_name, p_event.address, p_event.city, p_event.description,
    p_event.ticket_url, p_event.host_name, p_event.organizer_name,
    coalesce(p_event.contact_phone, (select c.contact_phone from app.past_event_contacts c where c.event_id = p_event.id)),
    coalesce(p_event.contact_email, (select c.contact_email from app.past_event_contacts c where c.event_id = p_event.id)),
    app.join_texts_at(p_event.rsvp_tiers, '$[*].name'), app.join_texts_at(p_event.rsvp_tiers, '$[*].description'),
    app.join_texts_at(p_event.schedule, '$[*].*'), app.join_texts_at(p_event.tags, '$[*]'), app.price_text(p_event.price));
begin
  return concat_ws(chr(10), main, (
    select string_agg(other.line, chr(10) order by other.place)
    from (
      select t.line, min(t.place) as place
      from (
        select text.line, row_number() over () as place
        from app.event_content r cross join lateral app.texts_in_row(r.source, r.content) text (line) where r.event_id = p_event.id) t
      group by t.line) other
    where strpos(main, other.line) = 0));
end $$;

create function app.event_pictures(p_event_id uuid) returns text[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select distinct url from (
      select to_jsonb(e) as content, 'events' as source from public.events e where e.id = p_event_id
      union all select r.content, r.source from app.event_content r where r.event_id = p_event_id and r.source <> 'events'
      -- The page shows the card of a tagged guest, whose author can change its picture.
      union all select to_jsonb(p), 'players' from public.event_guests g join public.players p on p.id = g.player_id
      where g.event_id = p_event_id and not p.is_young) shown
    cross join lateral unnest(app.picture_urls_in_row(shown.source, shown.content)) url);
end $$;

-- Returns whether the fields of a row contain a link or phone number, also one that is split between two fields or typed in full-width
-- digits.
create function app.contains_contact(p_texts text[]) returns boolean
language sql immutable set search_path = '' as $$
  select bool_or(app.contains_link(line) or app.mask_phone_numbers(line) <> line)
  from (
    select string_agg(text, ' ' order by index), string_agg(text, ' ' order by index desc)
    from unnest(p_texts) with ordinality as field (text, index)) joined (forwards, backwards)
  cross join lateral unnest(array[normalize(forwards, nfkc), normalize(backwards, nfkc)]) line
$$;

-- Returns a hash of the texts and files of an event, reel or mission.
-- - It stays the same for other times of day, capacities and sold-out tiers, and for what is added while the event is on, unless that
--   contains a link or phone number.
-- - It changes when a file is replaced, because storage gives the file a new version. The smaller copies that lists show count too, since
--   they can be replaced alone.
create function app.content_hash(p_kind text, p_id uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  content constant text := case p_kind
    when 'event' then (
      select jsonb_agg(text.line order by text.line)::text
      from app.event_content r cross join lateral (select array(select app.texts_in_row(r.source, r.content)) as texts offset 0) fields
      cross join lateral unnest(fields.texts) text (line)
      where r.event_id = p_id and (text.line !~* '^\d{1,2}(\s*[:.h]\s*\d\d){0,2}\s*h?\s*([ap]m)?$' or r.is_live)
        and (not r.is_live or app.contains_contact(fields.texts)))
      || (select coalesce(app.tiers_without_capacity(e.rsvp_tiers)::text, '') from public.events e where e.id = p_id)
    when 'reel' then (
      select jsonb_build_array(r.caption, r.sound_name, r.metadata -> 'stickers')::text from public.reels r where r.id = p_id)
    when 'mission' then (select r.text from app.reportable_content r where r.kind = 'mission' and r.id = p_id) end;
begin
  return md5(content || coalesce((
    select string_agg(concat(url, ' ', o.version), ' ' order by url, size)
    from app.reportable_content w cross join lateral unnest(w.pictures) url
    left join lateral regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file on true
    left join lateral unnest(app.picture_sizes(file[2])) size on true
    left join storage.objects o on o.bucket_id = file[1] and o.name = size
    where w.kind = p_kind and w.id = p_id), ''));
end $$;

-- Returns a club with the texts of its founder, for moderators: after a removal others see neutral ones.
create function app.club_with_original_texts(p_club public.clubs) returns public.clubs
language plpgsql stable security definer set search_path = '' as $$
begin
  return jsonb_populate_record(p_club, coalesce((
    select r.names -> p_club.id::text from app.removed_people r where r.names ? p_club.id::text and p_club.name = 'Club' limit 1), '{}'));
end $$;

-- Everything that can be reported, with the text and pictures that moderators see. Both include related content that can't be reported
-- by itself, for example an event's updates.
create view app.reportable_content (kind, source, id, author_id, text, pictures) as
  select 'echo', w.tableoid::regclass, w.id, w.user_id, w.body, '{}'::text[] from public.echoes w
  union all select 'request', w.tableoid::regclass, w.id, w.user_id, w.content, '{}' from public.pulse_requests w
  union all select 'photo', w.tableoid::regclass, w.id, w.user_id, null, array[w.url] from public.event_gallery w
  union all select 'moment', w.tableoid::regclass, w.id, w.user_id, w.caption, array[w.media_url] from public.event_moments w
  union all select 'line', w.tableoid::regclass, w.id, w.user_id, w.message, '{}' from public.event_chat_messages w
  union all select 'poll', w.tableoid::regclass, w.id, coalesce(w.author_id, w.created_by),
    concat_ws(' · ', w.question, app.join_texts_at(w.options, '$[*]')), '{}' from public.event_polls w
  union all select 'lift', w.tableoid::regclass, w.id, w.driver_id, concat_ws(' ', w.departure_area, w.note), '{}' from public.event_carpools w
  union all select 'song', w.tableoid::regclass, w.id, w.added_by, concat_ws(' ', w.title, w.artist, w.dedication),
    app.picture_urls_in_row('event_playlist_tracks', to_jsonb(w)) from public.event_playlist_tracks w
  union all select 'comment', w.tableoid::regclass, w.id, w.user_id, w.body, '{}' from public.reel_comments w
  union all select 'review', w.tableoid::regclass, w.id, w.user_id, w.review, '{}' from public.event_ratings w
  union all select 'message', w.tableoid::regclass, w.id, w.sender_id,
    concat_ws(chr(10), w.body, (select e.title from public.events e where e.id = w.event_id)), array_remove(array[w.media_url], null)
    from public.messages w
  union all select 'story', w.tableoid::regclass, w.id, w.user_id, w.caption, array[w.media_url] from public.stories w
  union all select 'mission', w.tableoid::regclass, w.id, w.owner_id, concat_ws(' · ', concat_ws(' ', w.headline,
    nullif(w.subline, ''), nullif(w.cta_text, 'Learn More'), w.cta_url),
    (select b.business_name from public.business_profiles b where b.id = w.business_id)), '{}' from public.ad_campaigns w
  union all select 'question', w.tableoid::regclass, w.id, w.author_id,
    concat_ws(' · ', w.question, nullif(array_to_string(w.options, ' · '), '')), '{}' from public.surveys w
  union all select 'gig', w.tableoid::regclass, w.id, w.user_id, concat_ws(chr(10), w.title, w.description, w.time_window), '{}'
    from public.gig_posts w
  union all select 'feedback', w.tableoid::regclass, w.id, w.reviewer_id, w.comment, '{}' from public.service_reviews w
  union all select 'route', w.tableoid::regclass, w.id, w.user_id, concat_ws(chr(10), w.title, w.description,
    app.join_texts_at(jsonb_build_array(w.steps, w.stops),
      '$[*][*] ? (@.type() == "object").keyvalue() ? (@.key == "title" || @.key == "name").value')),
    app.picture_urls_in_row('routes', to_jsonb(w)) from public.routes w
  -- Any user can create a player card of another person.
  union all select 'card', w.tableoid::regclass, w.id, w.author_id, concat_ws(chr(10), w.own_full_name, w.own_known_as, w.headline, w.primary_position,
    w.nationality, w.own_region), array_remove(array[w.own_photo_url], null) from public.players w
  -- Bookings are free, and only the provider can read their texts.
  union all select 'booking', w.tableoid::regclass, w.id, w.client_id,
    concat_ws(chr(10), w.pickup_address, w.dropoff_address, w.cargo_type, w.scheduled_at), '{}' from public.service_bookings w
  -- Clubs and crews stay when their founder is removed.
  union all select 'club', w.tableoid::regclass, w.id, w.owner_id, concat_ws(chr(10), said.name, said.short_name, said.bio, w.home_ground, w.contact_email,
    (select i.message from public.club_invitations i where i.club_id = w.id and i.invitee_id = auth.uid() order by i.created_at desc limit 1)),
    app.picture_urls_in_row('clubs', to_jsonb(w)) from public.clubs w cross join lateral app.club_with_original_texts(w) said
  union all select 'crew', w.tableoid::regclass, w.id, w.owner_id, concat_ws(chr(10), w.name, w.description), '{}' from public.crews w
  union all select 'event', w.tableoid::regclass, w.id, w.author_id, app.event_text(w), app.event_pictures(w.id) from public.events w
  union all select 'user', w.tableoid::regclass, w.id, w.id, concat_ws(chr(10), w.display_name, '@' || w.username, w.bio, w.career_title,
      w.career_description, w.looks_description, w.location, app.join_texts_at(to_jsonb(w.interests), '$[*]'),
      (select string_agg(o.service_type, chr(10)) from public.service_nodes o where o.user_id = w.id),
      (select string_agg(concat_ws(chr(10), b.business_name, b.tagline, b.description, b.website, b.phone), chr(10))
       from public.business_profiles b where b.user_id = w.id),
      (select string_agg(text.line, chr(10) order by k.position)
       from public.business_page_blocks k join public.business_profiles b on b.id = k.business_id
       cross join lateral app.texts_in_row('business_page_blocks', k.config) text (line) where b.user_id = w.id)),
    app.picture_urls_in_row('profiles', to_jsonb(w)) from public.profiles w
  union all select 'reel', w.tableoid::regclass, w.id, w.user_id,
    concat_ws(chr(10), w.caption, app.join_texts_at(w.metadata, '$.stickers[*].text'),
    w.sound_name, w.event_title), app.picture_urls_in_row('reels', to_jsonb(w)) from public.reels w;

-- Triggers

-- Updates friends' activity feeds after an event or reel changes: removes the entry when it is taken down, else shows the current title.
create function app.sync_post_activity() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  post constant jsonb := to_jsonb(new);
  author constant uuid := coalesce(post ->> 'author_id', post ->> 'user_id');
begin
  if new.auto_hidden or post ->> 'deleted_at' is not null or post ->> 'is_deleted' = 'true' then
    delete from public.activity_feed a where a.actor_id = author and a.action_type = tg_argv[0] and a.target_id = new.id;
  else
    update public.activity_feed a set target_title = coalesce(post ->> 'title', left(post ->> 'caption', 40))
    where a.actor_id = author and a.action_type = tg_argv[0] and a.target_id = new.id;
  end if;
  return null;
end $$;
create trigger t50_sync_activity after update on reels for each row
when (old.caption is distinct from new.caption or old.auto_hidden <> new.auto_hidden or old.is_deleted <> new.is_deleted)
execute function app.sync_post_activity('new_reel');

-- Functions

-- Hides or shows a user's posts after "Disappear now" or a moderator's decision. "Disappear now" hides only posts at events that were on. A
-- child's pictures are then hidden without a broadcast, which would tell strangers that the child disappeared.
create function app.sync_post_visibility(p_user uuid, p_by_moderator boolean default false) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  is_removed constant boolean := exists (select from app.removed_people r where r.user_id = p_user);
  gone_at constant timestamptz := (select p.before_panic ->> 'at' from public.profiles p where p.id = p_user);
  hides constant boolean := is_removed or gone_at is not null;
  posts record;
begin
  -- This changes the echo counts of several events: lock them in a fixed order to avoid deadlocks.
  perform from public.events e
  where e.id in (
    select c.event_id from public.live_checkins c where c.user_id = p_user
    union all select o.event_id from public.echoes o where o.user_id = p_user)
  order by e.id for no key update;
  for posts in
    select p.source, p.kind, p.news, array_agg(p.id) as ids, array_agg(p.event_id) as events
    from app.event_posts p
    where p.author_id = p_user and p.withheld <> hides
      and (is_removed or gone_at is null or p.created_at <= gone_at and app.was_event_on(p.event_id, gone_at, p.kind = 'lift'))
    group by p.source, p.kind, p.news
  loop
    execute format('update %s set withheld = $1 where id = any ($2)', posts.source) using hides, posts.ids;
    continue when posts.news is null or not p_by_moderator and posts.kind in ('photo', 'moment') and app.is_child(p_user);
    perform app.queue_broadcast('event:' || post.event_id, posts.news, post.id) from unnest(posts.events, posts.ids) post (event_id, id);
  end loop;
end $$;

-- Hides everything that a user wrote when a moderator removes them, and shows it again when they are restored.
create function app.sync_content_of_removed_user(p_user uuid, p_is_removed boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.sync_post_visibility(p_user, true);
  update public.messages set withheld = p_is_removed where sender_id = p_user and withheld <> p_is_removed;
  update public.stories set withheld = p_is_removed where user_id = p_user and withheld <> p_is_removed;
  update public.routes set withheld = p_is_removed where user_id = p_user and withheld <> p_is_removed;
  update public.players set withheld = p_is_removed where author_id = p_user and withheld <> p_is_removed;
  update public.gig_posts set withheld = p_is_removed where user_id = p_user and withheld <> p_is_removed;
  update public.service_nodes set withheld = p_is_removed where user_id = p_user and withheld <> p_is_removed;
  update public.service_reviews set withheld = p_is_removed where reviewer_id = p_user and withheld <> p_is_removed;
  update public.business_profiles set withheld = p_is_removed where user_id = p_user and withheld <> p_is_removed;
  update public.ad_campaigns set withheld = p_is_removed where owner_id = p_user and withheld <> p_is_removed;
  update public.surveys set withheld = p_is_removed where author_id = p_user and withheld <> p_is_removed;
  update public.club_invitations set withheld = p_is_removed where inviter_id = p_user and withheld <> p_is_removed;
  update public.event_updates set withheld = p_is_removed where author_id = p_user and withheld <> p_is_removed;
  update public.sport_live_commentary set withheld = p_is_removed where author_id = p_user and withheld <> p_is_removed;
  update public.sport_media set withheld = p_is_removed where uploader_id = p_user and withheld <> p_is_removed;
  update public.notifications set withheld = p_is_removed where actor_id = p_user and withheld <> p_is_removed;
  update public.activity_feed set withheld = p_is_removed where actor_id = p_user and withheld <> p_is_removed;
end $$;

-- Makes open pages refetch everything when a suspended event is restored: those opened while it was suspended have no posts.
create function app.broadcast_event_restored(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('event:' || new.id, 'all');
end $$;

-- Makes open pages refetch the lists that show a user's name when it changes, for example with the identity mode. Skipped are:
-- - posts written in ghost mode, whose alias stays,
-- - polls, songs and requests: their broadcasts contain rows without names, and all rows of one user at once would reveal that they belong
--   together.
create function app.broadcast_name_in_posts(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('event:' || p.event_id, p.news)
  from (
    select distinct w.event_id, w.news from app.event_posts w
    where w.author_id = p_user and w.created_at > now() - interval '1 day' and w.identity_mode is distinct from 'ghost'
      and w.news in ('echoes', 'gallery', 'moments', 'room', 'lifts')) p;
end $$;

-- Returns whether the event's team took down the caller's posts of this kind today.
create function app.is_banned_from_posting(p_event uuid, p_kind text, p_mode text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.quota_used(auth.uid()::text, app.posting_ban_key(p_event, p_kind, p_mode), '1 day') > 0 and not app.can_moderate_event(p_event);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
