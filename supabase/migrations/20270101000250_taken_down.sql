-- Reports and takedowns. Content that is taken down disappears for all users with its files, while moderators can still read it.
set search_path = public, extensions;

-- Reports

-- Reported content as it was, until a moderator decides. If it was edited between two reports, the new lines and all pictures are added.
create table app.reported_words (
  kind text,
  id uuid,
  author uuid references auth.users on delete set null,
  words text,
  pictures text[] not null,
  primary key (kind, id)
);
create index on app.reported_words (author);

-- Returns named prices as text, "general 50 · VIP 150", and other prices unchanged.
create function app.price_words(p_price text) returns text
language plpgsql immutable set search_path = '' as $$
begin
  return (select string_agg(concat_ws(' ', p.key, p.value), ' · ') from jsonb_each_text(p_price::jsonb) p);
exception when others then
  return p_price;
end $$;
revoke execute on function app.price_words from public;

-- Everything that can be reported, with the text and pictures that moderators see. Both include related content that can't be reported
-- by itself, for example an event's updates.
create view app.reportable (kind, source, id, author_id, text, pictures) as
  select 'echo', w.tableoid::regclass, w.id, w.user_id, w.body, '{}'::text[] from public.echoes w
  union all select 'request', w.tableoid::regclass, w.id, w.user_id, w.content, '{}' from public.pulse_requests w
  union all select 'photo', w.tableoid::regclass, w.id, w.user_id, null, array[w.url] from public.event_gallery w
  union all select 'moment', w.tableoid::regclass, w.id, w.user_id, w.caption, array[w.media_url] from public.event_moments w
  union all select 'line', w.tableoid::regclass, w.id, w.user_id, w.message, '{}' from public.event_chat_messages w
  union all select 'poll', w.tableoid::regclass, w.id, coalesce(w.author_id, w.created_by),
    concat_ws(' · ', w.question, app.texts_at(w.options, '$[*]')), '{}' from public.event_polls w
  union all select 'lift', w.tableoid::regclass, w.id, w.driver_id, concat_ws(' ', w.departure_area, w.note), '{}' from public.event_carpools w
  union all select 'song', w.tableoid::regclass, w.id, w.added_by, concat_ws(' ', w.title, w.artist, w.dedication),
    app.pictures_in('event_playlist_tracks', to_jsonb(w)) from public.event_playlist_tracks w
  union all select 'comment', w.tableoid::regclass, w.id, w.user_id, w.body, '{}' from public.reel_comments w
  union all select 'review', w.tableoid::regclass, w.id, w.user_id, w.review, '{}' from public.event_ratings w
  union all select 'message', w.tableoid::regclass, w.id, w.sender_id,
    concat_ws(chr(10), w.body, (select e.title from public.events e where e.id = w.event_id)), array_remove(array[w.media_url], null)
    from public.messages w
  union all select 'story', w.tableoid::regclass, w.id, w.user_id, w.caption, array[w.media_url] from public.stories w
  union all select 'mission', w.tableoid::regclass, w.id, w.owner_id, concat_ws(' ', w.headline, nullif(w.subline, ''),
    nullif(w.cta_text, 'Learn More'), w.cta_url), '{}' from public.ad_campaigns w
  union all select 'question', w.tableoid::regclass, w.id, w.author_id,
    concat_ws(' · ', w.question, nullif(array_to_string(w.options, ' · '), '')), '{}' from public.surveys w
  union all select 'gig', w.tableoid::regclass, w.id, w.user_id, concat_ws(chr(10), w.title, w.description, w.time_window), '{}'
    from public.gig_posts w
  union all select 'feedback', w.tableoid::regclass, w.id, w.reviewer_id, w.comment, '{}' from public.service_reviews w
  union all select 'route', w.tableoid::regclass, w.id, w.user_id, concat_ws(chr(10), w.title, w.description,
    app.texts_at(jsonb_build_array(w.steps, w.stops),
      '$[*][*] ? (@.type() == "object").keyvalue() ? (@.key == "title" || @.key == "name").value')),
    app.pictures_in('routes', to_jsonb(w)) from public.routes w
  -- Any user can create a player card of another person.
  union all select 'card', w.tableoid::regclass, w.id, w.author_id, concat_ws(chr(10), w.full_name, w.known_as, w.headline, w.primary_position,
    w.nationality, w.own_region), array_remove(array[w.own_photo_url], null) from public.players w
  -- Bookings are free, and only the provider can read their texts.
  union all select 'booking', w.tableoid::regclass, w.id, w.client_id,
    concat_ws(chr(10), w.pickup_address, w.dropoff_address, w.cargo_type, w.scheduled_at), '{}' from public.service_bookings w
  -- Clubs and crews stay when their founder is removed.
  union all select 'club', w.tableoid::regclass, w.id, w.owner_id, concat_ws(chr(10), w.name, w.short_name, w.bio, w.home_ground, w.contact_email,
    (select i.message from public.club_invitations i where i.club_id = w.id and i.invitee_id = auth.uid() order by i.created_at desc limit 1)),
    app.pictures_in('clubs', to_jsonb(w)) from public.clubs w
  union all select 'crew', w.tableoid::regclass, w.id, w.owner_id, concat_ws(chr(10), w.name, w.description), '{}' from public.crews w
  union all select 'event', w.tableoid::regclass, w.id, w.author_id, concat_ws(chr(10), w.title, w.venue_name, w.address, w.description, w.ticket_url,
      w.organizer_name, w.contact_phone, w.contact_email, app.texts_at(w.rsvp_tiers, '$[*].name'), app.texts_at(w.rsvp_tiers, '$[*].description'),
      app.texts_at(w.schedule, '$[*].*'), app.texts_at(w.tags, '$[*]'), w.secret_act, app.price_words(w.price),
      (select concat_ws(chr(10), tour.name, tour.description) from public.event_series tour where tour.id = w.series_id),
      (select string_agg(told.message, chr(10)) from (
        select u.message from public.event_updates u where u.event_id = w.id order by u.created_at desc limit 30) told),
      (select string_agg(concat_ws(' · ', a.award_label, a.recipient_name, a.notes), chr(10)) from public.event_awards a where a.event_id = w.id)),
    app.pictures_in('events', to_jsonb(w)) from public.events w
  union all select 'user', w.tableoid::regclass, w.id, w.id, concat_ws(chr(10), w.display_name, '@' || w.username, w.bio, w.career_title,
      w.career_description, w.looks_description, w.location, app.texts_at(to_jsonb(w.interests), '$[*]'),
      (select string_agg(o.service_type, chr(10)) from public.service_nodes o where o.user_id = w.id),
      (select string_agg(concat_ws(chr(10), b.business_name, b.tagline, b.description, b.website, b.phone), chr(10))
       from public.business_profiles b where b.user_id = w.id)),
    app.pictures_in('profiles', to_jsonb(w)) from public.profiles w
  union all select 'reel', w.tableoid::regclass, w.id, w.user_id, concat_ws(chr(10), w.caption, app.texts_at(w.metadata, '$.stickers[*].text'),
    w.sound_name, w.event_title), app.pictures_in('reels', to_jsonb(w)) from public.reels w;

create function app.is_reported(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.reported_words r where r.kind = p_kind and r.id = p_id);
end $$;

-- Returns whether the caller can see content that only functions return.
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
    -- A gig closes when it is accepted: the worker can still report it.
    when 'gig' then exists (select from public.gig_posts g where g.id = p_id and (g.active or not g.withheld and exists (
      select from public.gig_acceptances a where a.gig_id = g.id and a.worker_id = auth.uid())))
    else app.refuse('nothing of this kind can be reported')
  end;
end $$;

-- Posts of a suspended event can still be reported by users who read them before.
create function app.went_with_event(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from app.event_posts p join public.events e on e.id = p.event_id
    where p.kind = p_kind and p.id = p_id and p.news is not null and not p.withheld and e.auto_hidden and e.deleted_at is null);
end $$;
revoke execute on function app.is_reported, app.is_listed, app.went_with_event from public;
grant execute on function app.is_reported, app.is_listed, app.went_with_event to authenticated, service_role;

-- Users can report only what they can read, so that moderators aren't sent into other users' conversations. This function runs with the
-- reporter's rights, so the read policies apply; app.is_listed checks content that only functions return.
create function app.require_target() returns trigger
language plpgsql set search_path = '' as $$
declare
  target constant uuid := new.target_id;
  is_seen boolean;
begin
  is_seen := case new.target_type
    when 'echo' then exists (select from public.echoes where id = target)
    when 'request' then exists (select from public.pulse_requests where id = target)
    when 'photo' then exists (select from public.event_gallery where id = target)
    when 'moment' then exists (select from public.event_moments where id = target)
    when 'line' then exists (select from public.event_chat_messages where id = target)
    when 'poll' then exists (select from public.event_polls where id = target)
    when 'song' then exists (select from public.event_playlist_tracks where id = target)
    when 'comment' then exists (select from public.reel_comments where id = target)
    when 'message' then exists (select from public.messages where id = target)
    when 'story' then exists (select from public.stories where id = target)
    when 'route' then exists (select from public.routes where id = target)
    when 'card' then exists (select from public.players where id = target)
    when 'club' then exists (select from public.clubs where id = target)
    when 'crew' then exists (select from public.crews where id = target)
    else app.is_listed(new.target_type, target) end;
  if not is_seen and not app.is_reported(new.target_type, target) and not app.went_with_event(new.target_type, target) then
    raise exception 'invalid input: this is no longer here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger a_target before insert on reports for each row when (new.target_type not in ('event', 'user'))
execute function app.require_target();

create function app.keep_reported() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  complaint constant jsonb := to_jsonb(new);
  complaint_kind constant text := coalesce(complaint ->> 'target_type', 'reel');
  target constant uuid := coalesce(complaint ->> 'target_id', complaint ->> 'reel_id');
begin
  insert into app.reported_words as reported
  select r.kind, r.id, r.author_id, r.text, r.pictures from app.reportable r where r.kind = complaint_kind and r.id = target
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

-- Deletes the reports of deleted accounts together with the reported content.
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

-- Reported events and reels are only marked as deleted, because their reports refer to the row.
create policy "what was reported stays for moderators" on events as restrictive for delete to authenticated
  using (not app.is_reported('event', id));
create policy "what was reported stays for moderators" on reels as restrictive for delete to authenticated
  using (not app.is_reported('reel', id));

-- A reported row that its author deleted keeps its id: moderators would judge a new row with that id instead.
create function app.require_unused_id(p_kind text, p_id uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_reported(p_kind, p_id) and not exists (select from app.reportable r where r.kind = p_kind and r.id = p_id) then
    raise exception 'invalid input: this was reported and is no longer here' using errcode = '22023';
  end if;
end $$;
-- For content outside events; app.admit_post checks posts at events. The argument is the kind.
create function app.refuse_reported_id() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_unused_id(tg_argv[0], new.id);
  return new;
end $$;
create trigger a_reported before insert on event_ratings for each row when (app.is_client()) execute function app.refuse_reported_id('review');
create trigger a_reported before insert on reel_comments for each row when (app.is_client()) execute function app.refuse_reported_id('comment');
create trigger a_reported before insert on messages for each row when (app.is_client()) execute function app.refuse_reported_id('message');
create trigger a_reported before insert on stories for each row when (app.is_client()) execute function app.refuse_reported_id('story');
create trigger a_reported before insert on ad_campaigns for each row when (app.is_client()) execute function app.refuse_reported_id('mission');
create trigger a_reported before insert on surveys for each row when (app.is_client()) execute function app.refuse_reported_id('question');
create trigger a_reported before insert on gig_posts for each row when (app.is_client()) execute function app.refuse_reported_id('gig');
create trigger a_reported before insert on service_reviews for each row when (app.is_client()) execute function app.refuse_reported_id('feedback');
create trigger a_reported before insert on routes for each row when (app.is_client()) execute function app.refuse_reported_id('route');
create trigger a_reported before insert on players for each row when (app.is_client()) execute function app.refuse_reported_id('card');

-- Taking down

-- Takes reported content down. Chat lines and messages stay as empty rows, so that open pages are updated. Missions, questions and gigs stay
-- so that their owner or worker sees why they ended. Everything else is deleted.
create function app.take_down(p_kind text, p_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  place regclass;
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
    else
      select r.source into place from app.reportable r where r.kind = p_kind and r.id = p_id;
      if found then -- else its author has deleted it
        execute format('delete from %s where id = $1', place) using p_id;
      end if;
  end case;
end $$;

-- Returns the quota key under which a user is banned from posting at an event: their identity mode, or the kind for anonymous posts.
create function app.out_of(p_event uuid, p_kind text, p_mode text) returns text
language sql immutable
return concat_ws(' ', 'out of', p_event, case when p_kind in ('request', 'poll') then p_kind else coalesce(p_mode, 'public') end);

-- Takes down all posts of a flooding user at an event and bans new ones for a day, since users can't block an alias. Returns the number of
-- posts. Posts under an alias and anonymous ones (requests, polls) go only with posts of the same kind: otherwise a host would see which
-- named posts disappear with them.
create function take_down_all(p_kind text, p_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  unnamed constant text[] := '{request,poll}';
  post app.event_posts;
  shown_as text; -- the author's id, or that of an alias
  other record;
  total integer := 0;
begin
  if not exists (select from app.event_posts p where p.kind = p_kind and p.news is not null limit 1) then
    raise exception 'invalid input: nothing of this kind is written at events' using errcode = '22023';
  end if;
  select * into post from app.event_posts p where p.kind = p_kind and p.id = p_id;
  if post.event_id is null or not app.can_moderate_event(post.event_id) then
    raise exception 'permission denied: only the team of the event takes this down' using errcode = '42501';
  -- The author is unknown because the account is deleted, or is one of the hosts: take down only this post.
  elsif post.author_id is null or app.hosts(post.author_id, post.event_id) then
    perform app.take_down(p_kind, p_id);
    return 1;
  end if;
  shown_as := app.person_card(post.author_id, post.event_id, post.identity_mode, p_at => post.created_at) ->> 'id';
  for other in
    select p.kind, p.id from app.event_posts p
    where p.event_id = post.event_id and p.author_id = post.author_id and p.news is not null
      and not (p.kind = 'line' and exists (select from public.event_chat_messages m where m.id = p.id and m.deleted))
      and case when p_kind = any (unnamed) then p.kind = p_kind
        else p.kind <> all (unnamed) and (p.kind = p_kind or shown_as = post.author_id::text)
          and app.person_card(p.author_id, p.event_id, p.identity_mode, p_at => p.created_at) ->> 'id' = shown_as end
  loop
    perform app.take_down(other.kind, other.id);
    total := total + 1;
  end loop;
  perform app.use_up(post.author_id::text, app.out_of(post.event_id, p_kind, post.identity_mode), '1 day');
  return total;
end $$;
revoke execute on function take_down_all from public, anon;
grant execute on function take_down_all to authenticated, service_role;

-- Returns whether the event's team took down the caller's posts of this kind today.
create function app.was_put_out(p_event uuid, p_kind text, p_mode text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.used(auth.uid()::text, app.out_of(p_event, p_kind, p_mode), '1 day') > 0 and not app.can_moderate_event(p_event);
end $$;

-- Users can't block an alias. So after a reel's author removes a comment under an alias, its writer can't comment there in that mode for a
-- day, nor under the author's other reels. For reels made in ghost mode the ban covers only that reel: a refusal elsewhere would reveal the
-- author.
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

-- Public URLs don't open files of removed users ('removed/<user>/…') and of reported content that was deleted ('reported/…').
insert into storage.buckets (id, name, public) values ('held', 'held', false) on conflict (id) do update set public = false;
create policy "moderators see what is held back" on storage.objects for select to authenticated
  using (bucket_id = 'held' and (select app.is_admin()));

-- A reported picture can't be replaced or deleted by its owner until a moderator decides.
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

-- Files without a row. A job deletes them.
create table app.dropped_files (
  bucket_id text,
  name text,
  row_id uuid not null,
  primary key (bucket_id, name)
);

-- Queues a deleted row's file for deletion. The arguments are the columns of the file's URL and of its owner.
create function app.drop_file() returns trigger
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
    insert into app.dropped_files
    select file[1], file[2], old.id from regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
    where file is not null
    on conflict do nothing;
  end if;
  return null;
end $$;
create trigger drop_file after delete on event_gallery for each row execute function app.drop_file('url', 'user_id');
create trigger drop_file after delete on event_moments for each row execute function app.drop_file('media_url', 'user_id');
create trigger drop_file after delete on stories for each row execute function app.drop_file('media_url', 'user_id');
create trigger drop_file after delete on messages for each row when (old.media_url is not null)
execute function app.drop_file('media_url', 'sender_id');
create trigger drop_file after delete on players for each row when (old.own_photo_url is not null)
execute function app.drop_file('own_photo_url', 'author_id');
create trigger drop_taken_back after update on messages for each row
when (old.media_url is not null and new.media_url is null) execute function app.drop_file('media_url', 'sender_id');
create trigger drop_exchanged after update of own_photo_url on players for each row
when (old.own_photo_url <> coalesce(new.own_photo_url, '')) execute function app.drop_file('own_photo_url', 'author_id');

-- Returns whether another event of the author uses the picture: dates of a series and stops of a tour share pictures.
create function app.is_on_event(p_url text, p_author uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.author_id in (p_author, app.file_owner(p_url)) and e.deleted_at is null
      and strpos(concat(e.media, e.media_urls, e.cover_url, e.cover_image, e.image_url), p_url) > 0);
end $$;

-- Queues the files of an event's removed pictures, and of a deleted event's gallery.
create function app.drop_event_files(old public.events, new public.events) returns void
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
end $$;

-- Queues pictures removed from a profile's gallery. The phone deletes them too, but may lose its connection.
create function app.drop_gallery_files(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.dropped_files
  select file[1], file[2], new.id
  from unnest(old.profile_gallery) url, regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  where url <> all (new.profile_gallery) and file[2] like '%/profile.%' -- others stand elsewhere too
  on conflict do nothing;
end $$;
revoke execute on function app.drop_gallery_files from public;

-- Deletes the copies of a story that other users shared. The trigger's name sorts before drop_file, which checks for copies.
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

-- Deletes what was stored for a report once a moderator has decided, and queues pictures that no row uses any more.
create function app.forget_reported(p_kind text, p_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  decided app.reported_words;
begin
  delete from app.reported_words w where w.kind = p_kind and w.id = p_id returning * into decided;
  -- Suspended events may have no report, and reported events may have a new poster.
  if p_kind = 'event' then
    select r.author_id, decided.pictures || r.pictures into decided.author, decided.pictures from app.reportable r
    where r.kind = 'event' and r.id = p_id;
  end if;
  insert into app.dropped_files
  select file[1], file[2], p_id
  from unnest(decided.pictures) url, regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  -- The folder names what a file is for.
  where file[2] like '%/event.%' and not app.is_on_event(url, decided.author)
    or file[2] like '%/profile.%' and not exists (
      select from public.profiles p where p.id = decided.author and url = any (p.profile_gallery))
    or p_kind = 'club' and not exists (select from public.clubs c where c.id = p_id)
  on conflict do nothing;
end $$;

-- Returns queued files that are used again, for example after a retry, when a deleted event is posted again, or by another gallery.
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

-- Runs daily: forgets files that storage has deleted.
create function app.forget_dropped_files() returns void
language sql volatile security definer set search_path = '' as $$
  delete from app.dropped_files d where not exists (
    select from storage.objects o
    where (o.bucket_id, o.name) in ((d.bucket_id, d.name), ('held', 'reported/' || d.bucket_id || '/' || d.name)))
$$;

-- Returns the files to lock when a user is removed, and to unlock when they are restored.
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

-- Returns the bucket and name under which moderators find a reported picture.
create function app.reported_file(p_url text) returns text
language sql stable security definer set search_path = '' as $$
  select o.bucket_id || '/' || o.name
  from regexp_match(p_url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  join storage.objects o on (o.bucket_id, o.name) in ((file[1], file[2]), ('held', 'reported/' || file[1] || '/' || file[2]))
  limit 1
$$;

revoke execute on function dropped_files, files_to_move from public, anon, authenticated;
grant execute on function dropped_files, files_to_move to service_role;
revoke execute on function app.out_of, app.was_put_out, app.require_target, app.keep_reported, app.require_unused_id, app.refuse_reported_id, app.forget_reported, app.take_down, app.empty_line, app.empty_message,
  app.drop_file, app.is_on_event, app.drop_event_files, app.take_story_back, app.forget_dropped_files, app.reported_file
from public;
