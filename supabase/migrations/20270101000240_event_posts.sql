-- Content that users post at events. A post reveals where its author is. So readers get a name or an alias (app.person_card) instead of
-- the author's id, the post is hidden while its author hides, and it can be reported and taken down.
--
-- To add a kind of post:
--   1. the columns identity_mode and withheld, and a read policy that checks withheld and the event (example: echoes);
--   2. a line in app.event_posts, and one in app.reportable (taken_down.sql);
--   3. the trigger app.admit_post;
--   4. a function that lists the posts, since clients can't read the author's column.
set search_path = public, extensions;

-- Returns the texts at a path of a JSON value, joined.
create function app.texts_at(p_json jsonb, p_path jsonpath) returns text
language sql immutable set search_path = ''
return (select string_agg(found #>> '{}', ' · ') from jsonb_path_query(p_json, p_path, '{}', true) found
  where jsonb_typeof(found) = 'string' and found <> '""');
revoke execute on function app.texts_at from public;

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

-- Checks a new post at an event, in this order. The argument is the kind of post.
create function app.admit_post() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := tg_argv[0];
  sent constant jsonb := to_jsonb(new);
  author constant uuid := coalesce(sent ->> 'user_id', sent ->> 'author_id', sent ->> 'created_by', sent ->> 'driver_id', sent ->> 'added_by');
  event public.events;
begin
  select * into event from public.events e where e.id = case kind
    when 'song' then (select p.event_id from public.event_playlists p where p.id = (sent ->> 'playlist_id')::uuid)
    else (sent ->> 'event_id')::uuid end;
  perform app.require_no_block(author, event.author_id);
  perform app.require_age(event, author);
  new.withheld := false;
  select p.identity_mode into new.identity_mode from public.profiles p where p.id = author;

  if auth.uid() is not null then
    -- Photos, reels and chat messages are allowed after a cancellation.
    if kind not in ('photo', 'line', 'reel') and (event.status <> 'published' or event.deleted_at is not null) then
      raise exception 'permission denied: this event was called off' using errcode = '42501';
    elsif app.was_put_out(event.id, kind, new.identity_mode) then
      raise exception 'permission denied: the team of this event has taken down what you wrote there' using errcode = '42501';
    end if;
    perform app.require_unused_id(kind, new.id);
    if app.yields_to_others(event, kind, new.id) then
      new := jsonb_populate_record(new, '{"stands_last": true}');
    end if;
  end if;
  return new;
end $$;
create trigger b_admit before insert on echoes for each row execute function app.admit_post('echo');
create trigger b_admit before insert on pulse_requests for each row execute function app.admit_post('request');
create trigger b_admit before insert on event_gallery for each row execute function app.admit_post('photo');
create trigger b_admit before insert on event_moments for each row execute function app.admit_post('moment');
create trigger b_admit before insert on event_chat_messages for each row execute function app.admit_post('line');
create trigger b_admit before insert on event_polls for each row execute function app.admit_post('poll');
create trigger b_admit before insert on event_carpools for each row execute function app.admit_post('lift');
create trigger b_admit before insert on event_playlist_tracks for each row execute function app.admit_post('song');
create trigger b_admit before insert on reels for each row execute function app.admit_post('reel');

-- Stores the author's current identity mode in the row: a post written in ghost mode keeps its alias later. The argument is the author's
-- column.
create function app.stamp_mode() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  select p.identity_mode into new.identity_mode from public.profiles p where p.id = (to_jsonb(new) ->> tg_argv[0])::uuid;
  return new;
end $$;
create trigger b_mode before insert on reel_comments for each row execute function app.stamp_mode('user_id');
create trigger b_mode before insert on event_ratings for each row execute function app.stamp_mode('user_id');
create trigger b_mode before insert on player_match_ratings for each row execute function app.stamp_mode('rater_id');
create trigger b_mode before insert on event_carpool_requests for each row execute function app.stamp_mode('rider_id');
create trigger b_mode before insert on event_vibes for each row execute function app.stamp_mode('user_id');
create trigger b_mode before insert on event_reactions for each row execute function app.stamp_mode('user_id');
create trigger b_mode before insert on media_likes for each row execute function app.stamp_mode('user_id');
create trigger b_mode before insert on story_views for each row execute function app.stamp_mode('viewer_id');

-- Returns whether an event was on at a time: from its first day until its end, as for a Touch Down. For drivers it begins 9 hours earlier
-- and ends a day later, because riders rely on them before and after.
create function app.was_on(p_event_id uuid, p_at timestamptz, p_drives boolean) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.id = p_event_id
      and (app.local_time(app.event_start(e) - case when p_drives then interval '9 hours' else '0' end)::date <= app.local_time(p_at)::date)
        is not false
      and (app.event_end(e) > p_at - case when p_drives then interval '1 day' else '0' end) is not false);
end $$;

-- Hides or shows a user's posts after "Disappear now" or a moderator's decision. "Disappear now" hides only posts at events that were on.
-- A child's pictures are then hidden without a broadcast: strangers can't see them, and would learn from it that the child is hiding.
create function app.settle_posts_of(p_user uuid, p_by_moderator boolean default false) returns void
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
      and (is_removed or gone_at is null or p.created_at <= gone_at and app.was_on(p.event_id, gone_at, p.kind = 'lift'))
    group by p.source, p.kind, p.news
  loop
    execute format('update %s set withheld = $1 where id = any ($2)', posts.source) using hides, posts.ids;
    continue when posts.news is null or not p_by_moderator and posts.kind in ('photo', 'moment') and app.is_child(p_user);
    perform app.note_news('event:' || post.event_id, posts.news, post.id) from unnest(posts.events, posts.ids) post (event_id, id);
  end loop;
end $$;

-- Hides everything that a user wrote when a moderator removes them, and shows it again when they are restored.
create function app.withhold_person(p_user uuid, p_is_removed boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.settle_posts_of(p_user, true);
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

-- Pages that were opened while the event was suspended have no posts: they refetch everything.
create function app.tell_restored(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('event:' || new.id, 'all');
end $$;

-- Called when a user's visible name changes, for example with the identity mode: open pages refetch the lists that show it. Skipped are
-- posts written in ghost mode, whose alias stays, and polls, songs and requests: their broadcasts contain rows without names, and all rows
-- of one user at once would reveal that they belong together.
create function app.tell_words(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.note_news('event:' || p.event_id, p.news)
  from (
    select distinct w.event_id, w.news from app.event_posts w
    where w.author_id = p_user and w.created_at > now() - interval '1 day' and w.identity_mode is distinct from 'ghost'
      and w.news in ('echoes', 'gallery', 'moments', 'room', 'lifts')) p;
end $$;

-- Revokes read access to columns from guests and members. They keep access to the table's other columns.
create function app.close_columns(p_table text, p_columns text[]) returns void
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

create index on reel_comments (reel_id) where withheld;

-- Counts the echoes that others can read.
create function app.count_echo() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more integer := case when tg_op = 'DELETE' then 0 else (not new.withheld)::integer end
    - case when tg_op = 'INSERT' then 0 else (not old.withheld)::integer end;
begin
  update public.events e set echo_count = e.echo_count + more
  where e.id = coalesce(new.event_id, old.event_id) and more <> 0 and e.deleted_at is null;
  return null;
end $$;
create trigger count_row after insert or delete or update of withheld on echoes
for each row execute function app.count_echo();

-- Would reveal which moderator is at the event.
revoke select (pinned_by) on event_chat_messages from anon, authenticated;
-- Would reveal which member of the team works at the event.
select app.close_columns('event_updates', '{author_id}');
select app.close_columns('event_guests', '{added_by}');
select app.close_columns('event_awards', '{created_by}');
select app.close_columns('event_teams', '{leader_id}');
select app.close_columns('sport_live_commentary', '{author_id}');
select app.close_columns('sport_media', '{uploader_id}');

-- Deletes the notifications about a deleted row, for example an echo's text or a goal entered by mistake. The arguments are their types.
create function app.withdraw_told() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using gone
  where n.event_id = gone.event_id and n.subject_id = gone.id and n.type = any (tg_argv);
  return null;
end $$;
create trigger withdraw_notices after delete on echoes referencing old table as gone
for each statement execute function app.withdraw_told('echo');
create trigger withdraw_notices after delete on event_awards referencing old table as gone
for each statement execute function app.withdraw_told('rating');
create trigger withdraw_notices after delete on sport_match_events referencing old table as gone
for each statement execute function app.withdraw_told('sport_goal');
create trigger withdraw_notices after delete on sport_matches referencing old table as gone
for each statement execute function app.withdraw_told('sport_fixture', 'sport_result');
create trigger withdraw_notices after delete on event_sessions referencing old table as gone
for each statement execute function app.withdraw_told('session_starting');

-- Deletes the notification about a withdrawn invitation.
create function app.withdraw_invited() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.notifications n using gone
  where n.recipient_id = gone.invitee_id and n.subject_id = gone.id and n.type = tg_argv[0];
  return null;
end $$;
create trigger withdraw_notices after delete on crew_invites referencing old table as gone
for each statement execute function app.withdraw_invited('crew_invite');
create trigger withdraw_notices after delete on club_invitations referencing old table as gone
for each statement execute function app.withdraw_invited('follow');
revoke execute on function app.withdraw_told, app.withdraw_invited from public;

-- Updates friends' activity feeds after an event or reel changes: removes the entry when it is taken down, else shows the current title.
create function app.settle_posted() returns trigger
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
create trigger settle_posted after update on events for each row
when (old.title <> new.title or old.auto_hidden <> new.auto_hidden or old.deleted_at is null and new.deleted_at is not null)
execute function app.settle_posted('new_event');
create trigger settle_posted after update on reels for each row
when (old.caption is distinct from new.caption or old.auto_hidden <> new.auto_hidden or old.is_deleted <> new.is_deleted)
execute function app.settle_posted('new_reel');
revoke execute on function app.settle_posted from public;

-- Returns the users whose posts the caller doesn't see because of a block. Posts under an alias stay visible, in both directions: if they
-- disappeared with the block, that would reveal whose they are. Moderators of the event see all posts.
create function app.silenced_ids(p_event_id uuid) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.can_moderate_event(p_event_id) then
    return '{}';
  end if;
  return array(
    select p.id from public.user_blocks b join public.profiles p on p.id = b.blocked_id
    where b.blocker_id = auth.uid() and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year), p.id));
end $$;
create function app.is_silenced(p_silenced uuid[], p_author uuid, p_mode text, p_at timestamptz) returns boolean
language sql stable
return p_author = any (p_silenced) and coalesce(p_mode, 'public') = 'public' and not app.has_blocked_me(p_author, p_at)
  and not app.is_child(p_author, p_at);

-- Pictures are hidden in both directions across a block, since an alias hides no face. Pictures taken in ghost mode stay visible: their
-- absence would reveal whose they are.
create function app.unseen_ids() returns uuid[]
language sql stable security definer set search_path = ''
return app.blocker_ids() || app.silenced_ids(null);
create function app.is_unseen(p_unseen uuid[], p_author uuid, p_mode text, p_event_id uuid, p_at timestamptz) returns boolean
language sql stable
return app.is_kept_close(p_author, p_mode, p_event_id, p_at) or coalesce(
  p_author = any (p_unseen) and coalesce(p_mode, 'public') = 'public' and not app.can_moderate_event(p_event_id), false);
grant execute on function app.unseen_ids, app.is_unseen to anon, authenticated;
create policy "a block keeps pictures out of sight" on event_gallery as restrictive for select
  using (not app.is_unseen((select app.unseen_ids()), user_id, identity_mode, event_id, created_at));
create policy "a block keeps pictures out of sight" on event_moments as restrictive for select
  using (not app.is_unseen((select app.unseen_ids()), user_id, identity_mode, event_id, created_at));

revoke execute on function app.admit_post, app.stamp_mode, app.was_on, app.settle_posts_of, app.withhold_person,
  app.tell_restored, app.tell_words, app.close_columns, app.silenced_ids, app.is_silenced from public;
