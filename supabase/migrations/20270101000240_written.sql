-- What people write at events tells where they are. So it never stands under an id: whoever reads gets a card with name and
-- picture, or with an alias; it goes out of sight with its author; and it can be complained about and taken down.
--
-- A later table that people write at events takes three steps:
--   1. its line in app.written;
--   2. `select app.guard_written();` at the end of its migration;
--   3. a function that lists it, since nobody reads the author's id any more:
--        select w.id, w.words, w.created_at,
--          app.person_card(w.user_id, w.event_id, w.identity_mode, p_at => w.created_at) as profiles
--        from public.room_lines w
--        where w.event_id = p_event_id and (not w.withheld and (select app.speaks(p_event_id)) or w.user_id = auth.uid())
set search_path = public, extensions;

-- The texts at a place in what is stored as JSON.
create function app.texts_at(p_json jsonb, p_path jsonpath) returns text
language sql immutable set search_path = ''
return (select string_agg(found #>> '{}', ' · ') from jsonb_path_query(p_json, p_path, '{}', true) found
  where jsonb_typeof(found) = 'string' and found <> '""');
revoke execute on function app.texts_at from public;

create table app.written (
  name text primary key, -- the table; its rows are called w below
  authors text[] not null default '{user_id}',
  event text default 'w.event_id', -- null: not written at an event, and goes out of sight with somebody who was removed alone
  news text, -- what the open pages of the event are told
  kind text unique, -- what one of them is called in a complaint; null: complaints have a place of their own, or none
  words text not null default 'null', -- what moderators read of it: all that others do
  picture text, -- the column with a file's address
  is_named boolean not null default false -- the author's column stays open all the same
);
insert into app.written (name, kind, news, words, picture) values
  ('echoes', 'echo', 'echoes', 'w.body', null),
  ('pulse_requests', 'request', 'requests', 'w.content', null),
  ('event_gallery', 'photo', 'gallery', default, 'url'),
  ('event_moments', 'moment', 'moments', 'w.caption', 'media_url'),
  ('event_chat_messages', 'line', 'room', 'w.message', null);
insert into app.written (name, kind, news, words, authors, event) values
  ('event_polls', 'poll', 'polls', 'concat_ws('' · '', w.question, app.texts_at(w.options, ''$[*]''))', '{author_id,created_by}', default),
  ('event_carpools', 'lift', 'lifts', 'concat_ws('' '', w.departure_area, w.note)', '{driver_id}', default),
  ('event_playlist_tracks', 'song', 'songs', 'concat_ws('' '', w.title, w.artist, w.dedication)', '{added_by}',
    '(select p.event_id from public.event_playlists p where p.id = w.playlist_id)');
insert into app.written (name, authors, is_named) values
  ('player_match_ratings', '{rater_id}', true), -- an upsert names it; others' rows are read by nobody
  ('event_carpool_requests', '{rider_id}', true); -- so are these
insert into app.written (name, kind, words, is_named) values
  ('event_ratings', 'review', 'w.review', true); -- as well: the event's host alone reads them (host_activity)
insert into app.written (name) values ('reels'); -- complaints about them have a table of their own
-- Everywhere else
insert into app.written (name, kind, words, picture, authors, event) values
  ('messages', 'message', 'concat_ws(chr(10), w.body, (select e.title from public.events e where e.id = w.event_id))',
    'media_url', '{sender_id}', null),
  ('stories', 'story', 'w.caption', 'media_url', default, null),
  ('reel_comments', 'comment', 'w.body', null, default, '(select r.event_id from public.reels r where r.id = w.reel_id)'),
  ('ad_campaigns', 'mission', 'concat_ws('' '', w.headline, nullif(w.subline, ''''), nullif(w.cta_text, ''Learn More''), w.cta_url)', null, '{owner_id}', null),
  ('surveys', 'question', 'concat_ws('' · '', w.question, nullif(array_to_string(w.options, '' · ''), ''''))', null, '{author_id}', null),
  ('gig_posts', 'gig', 'concat_ws(chr(10), w.title, w.description, w.time_window)', null, '{user_id}', null),
  ('service_reviews', 'feedback', 'w.comment', null, '{reviewer_id}', null), -- whoever did the job reads it alone
  ('routes', 'route', 'concat_ws(chr(10), w.title, w.description, app.texts_at(jsonb_build_array(w.steps, w.stops),
    ''$[*][*] ? (@.type() == "object").keyvalue() ? (@.key == "title" || @.key == "name").value''))', null, default, null),
  -- Anybody makes a card of somebody else.
  ('players', 'card', 'concat_ws(chr(10), w.full_name, w.known_as, w.headline, w.primary_position, w.nationality, w.own_region)',
    'own_photo_url', '{author_id}', null);
insert into app.written (name, authors, event)
select split_part(place, '.', 1), array[split_part(place, '.', 2)], null from unnest(array[
  'notifications.actor_id', 'activity_feed.actor_id', 'event_updates.author_id',
  'sport_live_commentary.author_id', 'sport_media.uploader_id',
  'service_nodes.user_id', 'business_profiles.user_id', 'club_invitations.inviter_id']) place;

-- The test that somebody ($1) wrote a row.
create function app.is_author(p_place app.written) returns text
language sql stable set search_path = '' as $$
  select string_agg(format('w.%I = $1', author), ' or ') from unnest(p_place.authors) author
$$;

-- Each row keeps the mode in which it was written.
create function app.keep_mode_written() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  author uuid;
begin
  select to_jsonb(new) ->> name into author from unnest(tg_argv) name where to_jsonb(new) ->> name is not null;
  select p.identity_mode into new.identity_mode from public.profiles p where p.id = author;
  return new;
end $$;

-- Nobody puts their own words out of others' sight, where a notice would still tell of them.
create function app.keep_in_sight() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.withheld := false;
  return new;
end $$;

-- Was somebody there who wrote at an event? From its first day until its end, as for a Touch Down. Others count on who drives from the
-- day before, if it begins at night or early in the morning, until everybody is home.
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

-- Out of others' sight is all that somebody wrote whom a moderator has removed, and what somebody who disappeared had written
-- at events that were on, until they come back. What went with its event stays away. Events don't speak up for the pictures of a child who
-- disappears: strangers see none, and hear at this moment that the child hides.
create function app.settle_words(p_user uuid, p_everywhere boolean default false) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  is_removed boolean := exists (select from app.removed_people r where r.user_id = p_user);
  gone_at timestamptz := (select p.before_panic ->> 'at' from public.profiles p where p.id = p_user);
  is_quiet boolean := not p_everywhere and app.is_child(p_user);
  place app.written;
begin
  -- Their Echoes are counted at several events: locked in one order, as for whoever leaves them.
  perform from public.events e
  where e.id in (
    select c.event_id from public.live_checkins c where c.user_id = p_user
    union all select o.event_id from public.echoes o where o.user_id = p_user)
  order by e.id for no key update;
  for place in select * from app.written w where p_everywhere or w.event is not null loop
    execute format('
      with changed as (
        update public.%1$I w set withheld = $2 or $3 is not null
        where (%2$s) and w.withheld <> ($2 or $3 is not null)
          and ($2 or $3 is null or w.created_at <= $3 and app.was_on(%3$s, $3, %5$L))
          and (%4$L is null or not exists (select from public.events e where e.id = %3$s and e.deleted_at is not null))
        returning %3$s as event_id, w.id)
      select app.note_news(''event:'' || c.event_id, %4$L, c.id::text::uuid) from changed c
      where c.event_id is not null and %4$L is not null and not $4',
      place.name, app.is_author(place), coalesce(place.event, 'null::uuid'), place.news,
      place.kind is not distinct from 'lift')
    using p_user, is_removed, case when place.event is not null then gone_at end, is_quiet and place.picture is not null;
  end loop;
end $$;

-- What stood on the page of an event goes out of others' sight with it. Deleting is final.
create function app.withhold_with_event() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  place app.written;
begin
  for place in select * from app.written w where w.news is not null loop
    execute format('update public.%I w set withheld = true where %s = $1 and not w.withheld', place.name, place.event)
    using new.id;
  end loop;
  return null;
end $$;
create trigger withhold_words after update of status, deleted_at on events
for each row when (old.deleted_at is null and new.deleted_at is not null) execute function app.withhold_with_event();

-- Open pages that were read meanwhile had none of it: they read everything anew once the event is back.
create function app.tell_restored() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('event:' || new.id, 'all');
  return null;
end $$;
revoke execute on function app.tell_restored from public;
create trigger tell_restored after update of auto_hidden on events
for each row when (old.auto_hidden and not new.auto_hidden) execute function app.tell_restored();

-- Names on open pages change with their owner's mode. What was written in hiding keeps its alias, so nothing is told of it. Nor is
-- where the news carry rows: they hold no names, and all those of one person at once would tell whose they are.
create function app.tell_words(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  place app.written;
begin
  for place in
    select * from app.written w
    where w.news is not null
      and not exists (select from app.news_kinds k where k.topic = 'event' and k.kind = w.news and k.news is not null)
  loop
    execute format('
      select app.note_news(''event:'' || recent.event_id, %4$L, recent.id)
      from (select %3$s as event_id, w.id from public.%1$I w
            where (%2$s) and w.created_at > now() - interval ''1 day'' and w.identity_mode is distinct from ''ghost''
            order by w.created_at desc limit 50) recent',
      place.name, app.is_author(place), place.event, place.news)
    using p_user;
  end loop;
end $$;

create function app.settle_own_words() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.settle_words(new.id);
  return null;
end $$;
create trigger settle_words after update on profiles for each row
when ((old.before_panic is null) <> (new.before_panic is null) or old.before_panic ->> 'at' <> new.before_panic ->> 'at')
execute function app.settle_own_words();

-- Takes columns from guests and members, whatever else of the table they read.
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

create function app.guard_written() returns void
language plpgsql set search_path = '' as $$
declare
  place app.written;
begin
  for place in select * from app.written loop
    execute format('alter table public.%I add column if not exists withheld boolean not null default false', place.name);
    execute format('drop policy if exists "withheld words are their author''s alone" on public.%1$I;
      create policy "withheld words are their author''s alone" on public.%1$I as restrictive for select
      using (not withheld%3$s or (select auth.uid()) in (%2$s))', place.name,
      (select string_agg(quote_ident(author), ', ') from unnest(place.authors) author),
      -- What stands on the page of an event is read with it: app.speaks for many rows. With "exists" all events would be read first.
      case when place.news is not null then format(' and (%1$s is null or (select true from public.events e where e.id = %1$s)
        or %1$s = any ((select app.team_event_ids())::uuid[]))', replace(place.event, 'w.', place.name || '.')) else '' end);
    execute format('create or replace trigger b_in_sight before insert on public.%I for each row when (new.withheld)
      execute function app.keep_in_sight()', place.name);
    execute format('create or replace trigger b_keep_sight before update on public.%I for each row
      when (new.withheld <> old.withheld) execute function app.keep_columns(''withheld'')', place.name);
    continue when place.event is null;

    execute format('alter table public.%I add column if not exists identity_mode text', place.name);
    execute format('create or replace trigger b_mode before insert on public.%I for each row
      execute function app.keep_mode_written(%s)', place.name,
      (select string_agg(quote_literal(author), ', ') from unnest(place.authors) author));
    execute format('create or replace trigger b_keep_mode before update on public.%I for each row
      when (new.identity_mode is distinct from old.identity_mode) execute function app.keep_columns(''identity_mode'')', place.name);
    continue when place.is_named;

    perform app.close_columns(place.name, place.authors || '{identity_mode,withheld,stands_last}');
  end loop;
end $$;
select app.guard_written();
-- Hearts, reactions and looks at a story are no words, but name nobody either who gave them in hiding, also once they are back.
create trigger b_mode before insert on event_vibes for each row execute function app.keep_mode_written('user_id');
create trigger b_mode before insert on event_reactions for each row execute function app.keep_mode_written('user_id');
create trigger b_mode before insert on media_likes for each row execute function app.keep_mode_written('user_id');
create trigger b_mode before insert on story_views for each row execute function app.keep_mode_written('viewer_id');
create index on reel_comments (reel_id) where withheld;

-- An event has as many Echoes as others find there.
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

-- Which of the moderators is there.
revoke select (pinned_by) on event_chat_messages from anon, authenticated;
-- Who of an event's team entered something, and so was at work there: the team may hide too.
select app.close_columns(split_part(place, '.', 1), array[split_part(place, '.', 2)]) from unnest(array[
  'event_updates.author_id', 'event_guests.added_by', 'event_awards.created_by', 'event_teams.leader_id',
  'sport_live_commentary.author_id', 'sport_media.uploader_id']) place;

-- A notice repeats an echo's words, and doesn't name an author who hides. An award, a goal, a match or a session begun by mistake that
-- is taken back is none for whoever was told of it either: notices go with what they tell.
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

-- Nobody is invited any more whose invitation was withdrawn, or went with its crew or club.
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

-- Nor is what somebody posted news for their friends once it is taken down or held back, and it goes by its present words.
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

-- Whom the caller has blocked has no say in what they read, as long as it would stand under a name. An alias stays: one that
-- disappeared with the block would say whose it is. So do the aliases of those who have blocked the caller, whom the words that only
-- guests see would lead to, also when the caller blocks them in turn. Whoever moderates the event reads everybody.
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

-- Pictures are gone both ways across a block: an alias hides no face. What somebody took in hiding stays, or its absence would say whose
-- it is.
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

-- What the pages of an event list

-- The echoes that are liked most, or the newest, and whatever they answer: each finds its thread.
create function event_echoes(p_event_id uuid, p_newest boolean default false, p_limit integer default 30)
returns table (id uuid, body text, likes integer, parent_id uuid, created_at timestamptz, is_liked boolean, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  with recursive seen as not materialized (
    select * from public.echoes e
    where e.event_id = p_event_id and (not e.withheld and (select app.speaks(p_event_id)) or e.user_id = auth.uid())
      and not app.is_silenced((select app.silenced_ids(p_event_id)), e.user_id, e.identity_mode, e.created_at)),
  chosen as (
    select first.* from (
      (select * from seen e where not p_newest
       order by e.stands_last, e.likes desc, e.created_at desc limit least(greatest(p_limit, 0), 300))
      union all
      (select * from seen e where p_newest order by e.created_at desc limit least(greatest(p_limit, 0), 300))) first
    union
    -- One by one (offset 0): there are few, whatever the planner takes the limit for.
    select answered.* from chosen c cross join lateral (
      select * from public.echoes e
      where e.id = c.parent_id and e.event_id = c.event_id
        and (not e.withheld and (select app.speaks(p_event_id)) or e.user_id = auth.uid())
        and not app.is_silenced((select app.silenced_ids(p_event_id)), e.user_id, e.identity_mode, e.created_at) offset 0) answered)
  select c.id, c.body, c.likes, c.parent_id, c.created_at,
    exists (select from public.echo_likes l where l.echo_id = c.id and l.user_id = auth.uid()),
    app.person_card(c.user_id, c.event_id, c.identity_mode, p_at => c.created_at)
  from chosen c order by not p_newest and c.stands_last, case when not p_newest then c.likes end desc, c.created_at desc, c.id
$$;

-- Out of which everybody is told what people write about these days: not by newcomers whom nobody older has liked, nor at an event that
-- is held back.
create function newest_echoes(p_limit integer default 100) returns setof text
language sql stable security definer set search_path = '' as $$
  select e.body from public.echoes e where not e.stands_last and not e.withheld
    -- One by one (offset 0): as a join, all echoes there ever were would be read.
    and not exists (select from public.events held where held.id = e.event_id and held.auto_hidden offset 0)
  order by e.created_at desc limit least(greatest(p_limit, 0), 300)
$$;

-- Nor by this week's reels of theirs.
create function newest_captions() returns setof text
language sql stable security definer set search_path = '' as $$
  select r.caption from public.reels r
  -- One by one (offset 0), the newest first: else every reel of the week would be asked for.
  cross join lateral (select where app.is_open_reel(r, (select app.attended_event_ids())::uuid[], (select app.blocked_ids())::uuid[],
    (select app.viewer_age())) offset 0) open
  where not r.is_deleted and not r.stands_last and r.caption is not null and r.created_at > now() - interval '7 days'
  order by r.created_at desc limit 200
$$;

-- Echoes of the whole city, which belong to no event: the newest, one of them, or what was answered to one, the oldest first.
create function city_echoes(
  p_id uuid default null, p_parent_id uuid default null, p_limit integer default 1000, p_offset integer default 0)
returns table (id uuid, body text, likes integer, parent_id uuid, created_at timestamptz, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select e.id, e.body, e.likes, e.parent_id, e.created_at,
    app.person_card(e.user_id, app.place('thread', coalesce(e.parent_id, e.id)), e.identity_mode, p_at => e.created_at)
  from public.echoes e
  where e.event_id is null and (not e.withheld or e.user_id = auth.uid())
    and not app.is_silenced((select app.silenced_ids(null)), e.user_id, e.identity_mode, e.created_at)
    and case when p_id is not null then e.id = p_id else e.parent_id is not distinct from p_parent_id end
  order by case when p_parent_id is not null then e.created_at end, e.stands_last, e.created_at desc
  limit least(greatest(p_limit, 0), 1000) offset greatest(p_offset, 0)
$$;

-- For one's own weekly report.
create function count_own_echoes(p_from timestamptz, p_to timestamptz) returns integer
language sql stable security definer set search_path = '' as $$
  select count(*)::integer from public.echoes e
  where e.user_id = auth.uid() and e.created_at >= p_from and e.created_at < p_to
$$;

-- What people took at an event, the most liked first.
create function event_photos(p_event_id uuid, p_limit integer default 1000, p_offset integer default 0)
returns table (id uuid, url text, media_type text, like_count integer, is_liked boolean, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select g.id, g.url, g.media_type, g.like_count,
    exists (select from public.event_gallery_likes l where l.gallery_id = g.id and l.user_id = auth.uid()),
    app.person_card(g.user_id, g.event_id, g.identity_mode, p_at => g.created_at, p_list => 'pictures')
  from public.event_gallery g
  where g.event_id = p_event_id and (not g.withheld and (select app.speaks(p_event_id)) or g.user_id = auth.uid())
    and not app.is_unseen((select app.unseen_ids()), g.user_id, g.identity_mode, g.event_id, g.created_at)
  order by g.stands_last, g.like_count desc, g.created_at desc, g.id
  limit least(greatest(p_limit, 0), 1000) offset greatest(p_offset, 0)
$$;

-- What people took lately, at whatever event: it stands before everybody in Explore, guests and children too. So newcomers' pictures
-- wait until somebody older likes them or they are new no more, and those of nights for adults are for adults.
create function newest_pictures(p_limit integer default 30)
returns table (id uuid, kind text, media_url text, event_id uuid, created_at timestamptz, title text, category text)
language plpgsql stable security definer set search_path = '' as $$
declare
  unseen constant uuid[] := app.unseen_ids();
  attended constant uuid[] := app.attended_event_ids();
  blocked constant uuid[] := app.blocked_ids();
  age constant integer := app.viewer_age();
  most constant integer := least(greatest(p_limit, 0), 100);
begin
  -- The newest are asked for one by one (offset 0), until there are enough.
  return query
  (select g.id, 'photo', g.url, g.event_id, g.created_at, night.title, night.category
   from public.event_gallery g cross join lateral (
     select e.title, e.category from public.events e
     where e.id = g.event_id and e.deleted_at is null and not e.auto_hidden and app.asked_age(e) <= age
       and not app.is_unseen(unseen, g.user_id, g.identity_mode, g.event_id, g.created_at) offset 0) night
   where g.media_type = 'image' and not g.stands_last and not g.withheld
   order by g.created_at desc limit most)
  union all
  (select m.id, 'moment', m.media_url, m.event_id, m.created_at, night.title, night.category
   from public.event_moments m cross join lateral (
     select e.title, e.category from public.events e
     where e.id = m.event_id and e.deleted_at is null and not e.auto_hidden and app.asked_age(e) <= age
       and not app.is_unseen(unseen, m.user_id, m.identity_mode, m.event_id, m.created_at) and not app.is_newcomer(m.user_id) offset 0) night
   where m.media_type = 'image' and m.expires_at > now() and not m.withheld
   order by m.created_at desc limit most)
  union all
  (select r.id, 'reel', coalesce(nullif(r.thumbnail_url, ''), r.cover_url), r.event_id, r.created_at, night.title, night.category
   from public.reels r
   cross join lateral (
     select e.title, e.category
     from (select) reel left join public.events e on e.id = r.event_id and e.deleted_at is null and not e.auto_hidden
     where app.is_open_reel(r, attended, blocked, age)
       and not exists (select from public.events asked where asked.id = r.event_id and app.asked_age(asked) > age) offset 0) night
   where not r.is_deleted and not r.stands_last and not r.withheld and coalesce(nullif(r.thumbnail_url, ''), r.cover_url) <> ''
   order by r.created_at desc limit most);
end $$;

-- What the event's team told everybody, the newest first.
create function updates_at(p_event_id uuid)
returns table (id uuid, message text, update_type text, created_at timestamptz, is_mine boolean, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select u.id, u.message, u.update_type, u.created_at, u.author_id is not distinct from auth.uid(), app.name_shown(u.author_id)
  from public.event_updates u
  where u.event_id = p_event_id and (not u.withheld or u.author_id = auth.uid())
    and app.speaks(p_event_id)
  order by u.created_at desc limit 30
$$;

-- What the team took at its matches, the newest first.
create function match_pictures(p_event_id uuid, p_match_id uuid default null, p_limit integer default 100)
returns table (id uuid, media_url text, media_type text, caption text, minute integer, likes_count integer, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select m.id, m.media_url, m.media_type, m.caption, m.minute, m.likes_count, app.name_shown(m.uploader_id)
  from public.sport_media m
  where m.event_id = p_event_id and (p_match_id is null or m.match_id = p_match_id) and m.deleted_at is null
    and (not m.withheld or m.uploader_id = auth.uid())
    and app.speaks(p_event_id)
  order by m.created_at desc limit least(greatest(p_limit, 0), 1000)
$$;

-- What people show of an event for a day: the newest first, and all of the caller's own, who may want to take one back.
create function moments_at(p_event_id uuid)
returns table (id uuid, media_url text, media_type text, caption text, expires_at timestamptz, view_count integer, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  with seen as not materialized (
    select * from public.event_moments m
    where m.event_id = p_event_id and m.expires_at > now()
      and (not m.withheld and (select app.speaks(p_event_id)) or m.user_id = auth.uid())
      and not app.is_unseen((select app.unseen_ids()), m.user_id, m.identity_mode, m.event_id, m.created_at))
  select m.id, m.media_url, m.media_type, m.caption, m.expires_at, m.view_count,
    app.person_card(m.user_id, m.event_id, m.identity_mode, p_at => m.created_at, p_list => 'pictures')
  from (
    (select * from seen order by created_at desc limit 30)
    union
    (select * from seen where user_id = auth.uid() order by created_at desc limit 100)) m
  order by m.created_at desc
$$;

-- What is asked for on an event's board, by votes; among as many the newest. Beside those with the most stand the last ones, else nobody
-- could vote them up, and the caller's own. Nobody learns who asked.
create function event_requests(p_event_id uuid, p_limit integer default 20)
returns table (id uuid, content text, vote_count integer, is_live boolean, created_at timestamptz, is_voted boolean, is_mine boolean)
language sql stable security definer set search_path = '' as $$
  with seen as not materialized (
    select * from public.pulse_requests r
    where r.event_id = p_event_id and (not r.withheld and (select app.speaks(p_event_id)) or r.user_id = auth.uid()))
  select r.id, r.content, r.vote_count, r.is_live, r.created_at,
    exists (select from public.pulse_votes v where v.request_id = r.id and v.user_id = auth.uid()),
    coalesce(r.user_id = auth.uid(), false)
  from (
    (select * from seen order by stands_last, vote_count desc, created_at desc limit least(greatest(p_limit, 0), 1000))
    union
    (select * from seen order by stands_last, created_at desc limit 5)
    union
    (select * from seen where user_id = auth.uid() order by created_at desc limit 20)) r
  order by r.stands_last, r.vote_count desc, r.created_at desc
$$;

-- The songs asked for, most votes first. A song of whom the caller has blocked stays, to be voted for, without the words beside it.
create function playlist_tracks(p_playlist_id uuid)
returns table (
  id uuid, playlist_id uuid, track_id text, platform text, title text, artist text, thumbnail text, duration_ms integer,
  votes integer, added_by uuid, dedication text, status text, created_at timestamptz, profiles jsonb
)
language sql stable security definer set search_path = '' as $$
  select t.id, t.playlist_id, t.track_id, t.platform, t.title, t.artist, t.thumbnail, t.duration_ms, t.votes,
    (asker.card ->> 'id')::uuid, case when app.is_silenced((select app.silenced_ids((
      select list.event_id from public.event_playlists list where list.id = p_playlist_id))), t.added_by, t.identity_mode, t.created_at)
      then null else t.dedication end, t.status, t.created_at, asker.card
  from public.event_playlist_tracks t join public.event_playlists p on p.id = t.playlist_id,
    lateral (select app.person_card(t.added_by, p.event_id, t.identity_mode, p_at => t.created_at) as card) asker
  where t.playlist_id = p_playlist_id and (not t.withheld and app.speaks(p.event_id) or t.added_by = auth.uid())
  order by t.votes desc, t.created_at
  limit 1000
$$;

-- Who shares a car. Until both are home they know each other by name, also while one's page hides them from everybody ('known').
create function app.lift_card(p_user uuid, p_place uuid, p_mode text, p_is_known boolean, p_at timestamptz default null) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  card jsonb := app.person_card(p_user, p_place, p_mode, p_is_known, p_at, 'lifts');
begin
  if p_is_known and exists (
    select from public.profiles p
    where p.id = p_user and not app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at))
  then
    return card || '{"identity_mode": "known"}';
  end if;
  return card;
end $$;

-- Lifts to an event, newest first. Who is taken along learns who drives, whatever the driver's mode; so the alias of
-- somebody in hiding holds for the one lift, and doesn't lead to what they wrote at the event. Across a block those are
-- left out who would be named: a lift under an alias that disappears with a block would tell whose it is. Nor does anybody who was
-- taken along keep a seat there.
create function event_lifts(p_event_id uuid)
returns table (
  id uuid, event_id uuid, driver_id uuid, seats_available integer, seats_taken integer, departure_area text,
  departure_time timestamptz, return_trip boolean, return_time timestamptz, note text, created_at timestamptz,
  my_request_status text, profiles jsonb
)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
  is_open constant boolean := app.speaks(p_event_id);
  is_needed constant boolean := app.needs_lifts(p_event_id);
begin
  return query
  select c.id, c.event_id, (driver.card ->> 'id')::uuid, c.seats_available, c.seats_taken - left_behind.seats, c.departure_area,
    c.departure_time, c.return_trip, c.return_time, c.note, c.created_at, mine.status, driver.card
  from public.event_carpools c
  join public.profiles p on p.id = c.driver_id
  left join public.event_carpool_requests mine on mine.carpool_id = c.id and mine.rider_id = auth.uid()
  cross join lateral (
    select app.goes_by_name(p.identity_mode, c.identity_mode, p.is_beacon_active, p.beacon_expires_at) as is_named) open
  -- A request that its driver no longer sees, and so can't answer, takes nobody's seat; who drives under an alias would be known by it.
  cross join lateral (
    select count(*)::integer as seats from public.event_carpool_requests r
    join public.profiles rider on rider.id = r.rider_id
    where r.carpool_id = c.id and r.status <> 'declined' and (rider.deleted_at is not null or r.withheld and r.status = 'pending'
      or app.is_blocked(r.rider_id, c.driver_id) and (r.status = 'accepted' or open.is_named
        and app.goes_by_name(rider.identity_mode, r.identity_mode, rider.is_beacon_active, rider.beacon_expires_at)))) left_behind
  cross join lateral (
    select app.lift_card(c.driver_id, case when open.is_named then c.event_id else app.place('lift', c.id) end, c.identity_mode,
      coalesce(mine.status = 'accepted' and is_needed, false), c.created_at) as card) driver
  where c.event_id = p_event_id and p.deleted_at is null
    -- Whoever has a seat, or asked for one, goes on seeing with whom.
    and (not c.withheld and (is_open or mine.id is not null) or c.driver_id = auth.uid())
    and (c.driver_id <> all (blocked) or not open.is_named and mine.status is distinct from 'accepted')
    -- Also a child whose driver hides by now.
    and (mine.status = 'accepted' and is_needed or app.may_share_lift(c.driver_id, auth.uid(), c.identity_mode))
  order by c.created_at desc
  limit 500;
end $$;

-- What fans think of somebody who plays, the newest first.
create function player_ratings(p_player_id uuid, p_limit integer default 10)
returns table (id uuid, rating numeric, note text, created_at timestamptz, rater jsonb)
language sql stable security definer set search_path = '' as $$
  select r.id, r.rating, r.note, r.created_at,
    app.person_card(r.rater_id, coalesce(r.event_id, app.place('player', r.player_id)), r.identity_mode, p_at => r.created_at)
  from public.player_match_ratings r
  where r.player_id = p_player_id and (not r.withheld or r.rater_id = auth.uid())
  order by r.created_at desc
  limit least(greatest(p_limit, 0), 100)
$$;

revoke execute on function count_own_echoes, event_echoes, newest_echoes, newest_captions, city_echoes, event_photos, newest_pictures, moments_at, updates_at, match_pictures, event_requests, playlist_tracks, event_lifts,
  player_ratings
from public, anon, authenticated;
grant execute on function event_echoes, newest_echoes, newest_captions, city_echoes, event_photos, newest_pictures, moments_at, updates_at, match_pictures, event_requests, playlist_tracks, event_lifts,
  player_ratings
to anon, authenticated, service_role;
grant execute on function count_own_echoes to authenticated, service_role;
revoke execute on function app.silenced_ids, app.is_silenced, app.is_author, app.keep_mode_written, app.keep_in_sight, app.was_on, app.settle_words,
  app.withhold_with_event, app.lift_card, app.tell_words, app.settle_own_words, app.close_columns,
  app.guard_written
from public;
