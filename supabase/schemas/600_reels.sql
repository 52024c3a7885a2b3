-- Reels: short videos, their likes, views and reports.
set search_path = public, extensions;

create table reels (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  caption text,
  media_url text not null,
  media_type text not null default 'video' check (media_type in ('video', 'image')),
  thumbnail_url text,
  cover_url text,
  sound_name text,
  event_id uuid references events on delete set null,
  event_title text,
  visibility text check (visibility in ('public', 'private', 'attendees')), -- null = public
  metadata jsonb,
  min_age integer, -- content rating 13, 16 or 18, as the author's app rates the caption
  auto_flagged boolean not null default false, -- as for events
  auto_hidden boolean not null default false, -- suspended by reports or a moderator
  is_deleted boolean not null default false,
  deleted_at timestamptz,
  like_count integer not null default 0,
  comment_count integer not null default 0,
  view_count integer not null default 0,
  identity_mode text, -- the author's mode at the time; for this and the next column see app.event_posts
  withheld boolean not null default false,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false -- written by a new member, listed last (app.check_newcomer_post)
);
create index on reels (created_at desc, id desc) where not is_deleted;
create index on reels (like_count desc, created_at desc, id desc) where not is_deleted;
create index on reels (user_id, created_at desc);
create index on reels using gin (caption gin_trgm_ops);
create index on reels (event_id);
create index on reels (id) where auto_hidden;
create index on reels (id) where auto_flagged and not is_deleted;
create index on reels (deleted_at) where is_deleted;
create index on reels (user_id) where stands_last;

create table reel_likes (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references reels on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (reel_id, user_id)
);
create index on reel_likes (user_id, created_at desc);

create table saved_reels (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references reels on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (reel_id, user_id)
);
create index on saved_reels (user_id, created_at desc);

create table reel_views (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references reels on delete cascade,
  viewer_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (reel_id, viewer_id)
);
create index on reel_views (viewer_id);

create table reel_reports (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references reels on delete cascade,
  reporter_id uuid default auth.uid() references profiles on delete cascade, -- null = the account was deleted
  gone_as uuid, -- as in reports
  reason text not null check (reason in ('spam', 'inappropriate', 'misleading', 'Safety concern')), -- the last is urgent, as in reports
  counts boolean not null default true, -- valid, so it counts towards hiding the reel: see app.set_report_weight
  resolved_at timestamptz, -- a moderator has decided
  overruled boolean not null default false, -- and rejected the report
  created_at timestamptz not null default now(),
  unique (reel_id, reporter_id)
);
create index on reel_reports (reporter_id);

-- Read and write access

alter table reels enable row level security;
alter table reel_likes enable row level security;
alter table saved_reels enable row level security;
alter table reel_views enable row level security;
alter table reel_reports enable row level security;
revoke all on reels, reel_likes, saved_reels, reel_views, reel_reports from public, anon, authenticated;
grant all on reels, reel_likes, saved_reels, reel_views, reel_reports to service_role;

-- Users always read their own reels, also deleted ones: otherwise the update that deletes them would fail. Others' authors are shown only
-- by app.reel_card.
grant select (id, caption, media_url, media_type, thumbnail_url, cover_url, sound_name, event_id, event_title, visibility, metadata,
  min_age, auto_flagged, auto_hidden, is_deleted, like_count, comment_count, view_count, created_at) on reels to anon, authenticated;
grant insert, delete, update (caption, min_age, visibility, is_deleted) on reels to authenticated;

-- Likes, saved reels and views are private; the counters are public. Users can't like, save or count reels that they can't see, but always
-- undo it.
grant select, insert, update, delete on reel_likes, saved_reels to authenticated;
grant select, insert, update on reel_views, reel_reports to authenticated;

-- Returns whether a viewer with these attended events, blocked users and age can see a reel. Reels posted in public mode stay hidden across
-- a block even if the author is in ghost mode now, because an alias doesn't hide a face.
create function app.is_reel_visible(p_reel reels, p_attended uuid[], p_blocked uuid[], p_age integer) returns boolean
language sql stable
return not p_reel.is_deleted and not p_reel.auto_hidden and not p_reel.withheld and coalesce(p_reel.min_age, 13) <= p_age
  and (p_reel.user_id <> all (p_blocked) or not app.is_author_named(p_reel.user_id, p_reel.event_id, p_reel.identity_mode)
    and not (coalesce(p_reel.identity_mode, 'public') = 'public' and app.has_blocked_me(p_reel.user_id)))
  and not app.are_pictures_hidden(p_reel.user_id, p_reel.identity_mode, p_reel.event_id)
  and (coalesce(p_reel.visibility, 'public') = 'public'
    or (p_reel.visibility = 'attendees' and p_reel.event_id = any (p_attended)));

create policy read on reels for select using (
  user_id = (select auth.uid())
  or not withheld and (app.is_reel_visible(reels, (select app.attended_event_ids())::uuid[], (select app.blocked_ids())::uuid[],
    (select app.viewer_age_rating()))
  or (select app.is_admin())));
create policy "users post under their own name" on reels for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "authors edit" on reels for update to authenticated
  using (user_id = (select auth.uid()));
create policy "authors delete" on reels for delete to authenticated
  using (user_id = (select auth.uid()));
create policy "reported content can't be deleted" on reels as restrictive for delete to authenticated
  using (not app.is_reported('reel', id));
create policy own on reel_likes for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy own on saved_reels for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy own on reel_views for all to authenticated
  using (viewer_id = (select auth.uid()))
  with check (viewer_id = (select auth.uid()) and exists (select from reels r where r.id = reel_id));
create policy "reporters read their own" on reel_reports for select to authenticated
  using (reporter_id = (select auth.uid()));
create policy "users report under their own name" on reel_reports for insert to authenticated
  with check (reporter_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy "reporters change the reason" on reel_reports for update to authenticated
  using (reporter_id = (select auth.uid()));

-- Triggers

-- Deletion is final, so that nobody can undo a moderator's decision.
create trigger t50_guard_deleted before update on reels for each row when (old.is_deleted and app.is_client())
  execute function app.guard_columns('{}', 'is_deleted');
create trigger t05_clear_approval after delete on reels for each row execute function app.clear_approval('reel');
create trigger t30_refuse_foreign_pictures after insert or update of cover_url, media_url, thumbnail_url on reels
for each row execute function app.refuse_foreign_pictures();
create trigger t60_flag_for_review before insert or update of caption on reels
for each row when (not new.auto_flagged and app.has_adult_term(new.caption)) execute function app.flag_for_review();
create trigger t51_mark_public_author after insert or update of is_deleted, auto_hidden, visibility on reels
for each row execute function app.mark_public_author('user_id');
create trigger t70_check_post before insert on reels for each row execute function app.check_post('reel');

-- A like or view can't be moved to another reel or comment: the counters would be wrong.
create trigger t50_guard before update on reel_likes for each row when (app.is_client()) execute function app.guard_columns('{}', 'reel_id');
create trigger t50_list_normally after insert on reel_likes
for each row execute function app.list_normally_after_reaction('reels', 'reel_id');
create trigger t50_guard before update on reel_views for each row when (app.is_client()) execute function app.guard_columns('{}', 'reel_id');
create trigger store_reported_content after insert on reel_reports for each row execute function app.store_reported_content();
create trigger store_reported_content_update after update on reel_reports for each row
when (new.resolved_at is null) execute function app.store_reported_content();

create function app.guard_new_reel() returns trigger
language plpgsql set search_path = '' as $$
begin
  if app.is_client() then
    new.like_count := 0;
    new.comment_count := 0;
    new.view_count := 0;
    new.auto_hidden := false;
    new.created_at := now();
    new.event_title := (
      select e.title from public.events e where e.id = new.event_id and e.deleted_at is null and not e.auto_hidden);
    -- Every player renders the metadata, so its size and form are limited.
    if app.is_json_within_limits(new.metadata -> 'stickers', 8000, 'records') is false
      or jsonb_typeof(new.metadata -> 'trim') <> 'object' or jsonb_typeof(new.metadata -> 'filter') <> 'string'
    then
      perform app.refuse('metadata is too large or of another form');
    end if;
  end if;
  return new;
end $$;
create trigger t50_guard before insert on reels for each row execute function app.guard_new_reel();

-- Makes a child's reel private when its event is deleted. Only friends and the event's team could see it, but without an event it would be
-- public.
create function app.keep_child_reel_private() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.is_child(new.user_id) then
    new.visibility := 'private';
  end if;
  return new;
end $$;
create trigger t60_keep_child_reel_private before update of event_id on reels for each row
  when (old.event_id is not null and new.event_id is null)
execute function app.keep_child_reel_private();

create function app.add_reel_activity() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.user_id, 'new_reel', new.id, 'reel', left(new.caption, 40));
  return null;
end $$;
create trigger add_activity after insert on reels
  for each row when (coalesce(new.visibility, 'public') = 'public') execute function app.add_reel_activity();

-- Broadcasts ids of new reels to open tabs, every ten seconds at most. Each client reads what it may see, so reels with an age rating are
-- included.
create function app.broadcast_new_reel() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('reels', 'new', new.id);
  return null;
end $$;
create trigger t61_broadcast_new_reel after insert on reels
  for each row when (coalesce(new.visibility, 'public') = 'public') execute function app.broadcast_new_reel();

-- Queues the files of a deleted reel for deletion, unless another reel of the user shows them.
create function app.queue_reel_file_deletion() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.file_deletion_queue
  select file[1], file[2], old.id
  from unnest(array[old.media_url, old.thumbnail_url, old.cover_url]) url,
    regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  where file is not null and not exists (
    select from public.reels r
    where r.user_id = old.user_id and r.id <> old.id and not r.is_deleted and url in (r.media_url, r.thumbnail_url, r.cover_url))
  on conflict do nothing;
  return null;
end $$;
create trigger queue_file_deletion after delete on reels for each row execute function app.queue_reel_file_deletion();

create function app.set_reel_deleted_at() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.deleted_at := now();
  return new;
end $$;
create trigger t70_set_deleted_at before update on reels for each row when (new.is_deleted and not old.is_deleted)
  execute function app.set_reel_deleted_at();
create trigger queue_file_deletion_update after update on reels for each row when (new.is_deleted and not old.is_deleted)
  execute function app.queue_reel_file_deletion();

create function app.count_reel_like() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.reels r set like_count = r.like_count + case tg_op when 'INSERT' then 1 else -1 end
  where r.id = coalesce(new.reel_id, old.reel_id);
  return null;
end $$;
create trigger count_like after insert or delete on reel_likes for each row execute function app.count_reel_like();

-- Counts new views. Clients send them in batches, so the reels are locked in one order to avoid deadlocks.
create function app.count_reel_views() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.reels r where r.id in (select a.reel_id from added a) order by r.id for no key update;
  update public.reels r set view_count = r.view_count + a.views
  from (select reel_id, count(*) as views from added group by reel_id) a
  where r.id = a.reel_id;
  return null;
end $$;
create trigger count_views after insert on reel_views referencing new table as added
  for each statement execute function app.count_reel_views();

-- Lets users change only the reason of their report. After a moderator's decision this counts as a new report. If the first one was
-- rejected, it helps to hide the reel only after the reel has changed.
create function app.guard_reel_report() returns trigger
language plpgsql set search_path = '' as $$
declare
  stored public.reel_reports := old;
begin
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'INSERT' then
    new.resolved_at := null;
    new.created_at := now();
    return new;
  end if;
  stored.reason := new.reason;
  if old.resolved_at is not null or not old.counts then
    stored.resolved_at := null;
    stored.created_at := now();
    stored.counts := app.has_report_weight(old.reporter_id) and not (old.overruled and app.is_approved('reel', old.reel_id));
  end if;
  return stored;
end $$;
create trigger t50_guard before insert or update on reel_reports
  for each row execute function app.guard_reel_report();

-- Hides a reel once enough valid reports are open, until a moderator decides. Locks, so that concurrent reports are counted.
create function app.hide_reported_reel() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.reels r where r.id = new.reel_id for no key update;
  if (select count(*) from public.reel_reports c
      where c.reel_id = new.reel_id and c.resolved_at is null and c.counts) >= app.reports_needed_to_hide('reels')
    and exists (select from public.reels r where r.id = new.reel_id and not r.auto_hidden)
    and not app.is_approved('reel', new.reel_id)
  then
    update public.reels r set auto_hidden = true where r.id = new.reel_id;
    perform app.consume_quota('everybody', 'hidden reels', '1 day');
  end if;
  return null;
end $$;
create trigger hide_reported_reel after insert or update of reason on reel_reports for each row when (new.counts and new.resolved_at is null)
  execute function app.hide_reported_reel();

-- Functions

-- Updates the event's title on its reels. Removed for suspended and deleted events: the title may be what was reported, or contain an
-- address.
create function app.sync_event_title_on_reels(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.reels r set event_title = case when new.deleted_at is null and not new.auto_hidden then new.title end
  where r.event_id = old.id;
end $$;

create function increment_reel_like(p_reel_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.reel_likes (reel_id, user_id) values (p_reel_id, p_user_id) on conflict (reel_id, user_id) do nothing;
  return true;
end $$;

create function decrement_reel_like(p_reel_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.reel_likes l where l.reel_id = p_reel_id and l.user_id = p_user_id;
  return true;
end $$;

create function save_reel(p_reel_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.saved_reels (reel_id, user_id) values (p_reel_id, p_user_id) on conflict (reel_id, user_id) do nothing;
  return true;
end $$;

create function unsave_reel(p_reel_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.saved_reels s where s.reel_id = p_reel_id and s.user_id = p_user_id;
  return true;
end $$;

-- Returns the author of a reel or comment as the caller may see it. Until the event is over the rules for posts at events apply.
create function app.reel_card(p_user uuid, p_reel_id uuid, p_event_id uuid, p_mode text, p_at timestamptz default null) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  is_author constant boolean := exists (select from public.reels r where r.id = p_reel_id and r.user_id = p_user);
begin
  return app.person_card(p_user, coalesce(p_event_id, app.alias_scope('reel', p_reel_id)), p_mode,
    app.is_author_named(p_user, p_event_id, p_mode, coalesce(case when not is_author then p_at end, now()))
    and not app.is_blocked(p_user, auth.uid())
    and exists (select from public.profiles p where p.id = p_user and p.deleted_at is null)
    and app.is_event_over(p_event_id), p_at, 'reels');
end $$;

-- Returns reels for the caller, after the last one they know: newest, most liked, saved, or by followed users (all, if there are none); or
-- only those in p_ids.
create function watch_reels(
  p_tab text default 'foryou', p_hashtag text default null, p_limit integer default 30,
  p_after_at timestamptz default 'infinity', p_after_id uuid default 'ffffffff-ffff-ffff-ffff-ffffffffffff',
  p_after_likes integer default 2147483647, p_ids uuid[] default null
)
returns table (
  id uuid, user_id uuid, caption text, media_url text, media_type text, thumbnail_url text, sound_name text,
  event_id uuid, event_title text, metadata jsonb, min_age integer, like_count integer, comment_count integer,
  view_count integer, created_at timestamptz, profiles jsonb, _liked boolean, _saved boolean, _following boolean
)
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  blocked uuid[] := app.blocked_ids();
  attended uuid[] := app.attended_event_ids();
  age integer := app.viewer_age_rating();
  follows uuid[] := app.followed_ids();
  followed uuid[] := case when p_tab = 'following' and p_ids is null then nullif(follows, '{}') end;
  ids uuid[] := case when p_tab = 'saved' and p_ids is null
    then array(select s.reel_id from public.saved_reels s where s.user_id = me) else app.truncate_list(p_ids, 100) end;
  tag text := app.search_pattern(p_hashtag);
  max_rows integer := least(greatest(p_limit, 0), 1000);
begin
  return query
  with open as not materialized (
    -- `offset 0` prevents a check of all reels: they are checked one by one in the requested order, until there are enough.
    select r.* from public.reels r cross join lateral (
      select where r.user_id = me or app.is_reel_visible(r, attended, blocked, age) offset 0) seen
    where not r.is_deleted and (ids is null or r.id = any (ids)) and (tag is null or r.caption ilike tag)
      and (followed is null or r.user_id = any (followed))),
  chosen as (
    -- Reels under an alias are left out among followed users, or the alias would be revealed. `offset 0` prevents a check of all of them
    -- instead of the newest.
    (select * from (
       select * from open o where p_tab is distinct from 'trending' and (o.created_at, o.id) < (p_after_at, p_after_id)
       order by o.created_at desc, o.id desc offset 0) n
     where followed is null or app.reel_card(n.user_id, n.id, n.event_id, n.identity_mode, n.created_at) ->> 'identity_mode' = 'public'
     limit max_rows)
    union all
    (select * from open o
     where p_tab = 'trending' and not o.stands_last and (o.like_count, o.created_at, o.id) < (p_after_likes, p_after_at, p_after_id)
     order by o.like_count desc, o.created_at desc, o.id desc limit max_rows))
  select c.id, (author.card ->> 'id')::uuid, c.caption, c.media_url, c.media_type, c.thumbnail_url, c.sound_name,
    c.event_id, c.event_title, c.metadata, c.min_age, c.like_count,
    -- Count only comments that others can read.
    c.comment_count - (
      select count(*)::integer from public.reel_comments w where w.reel_id = c.id and w.withheld and w.user_id is distinct from me),
    c.view_count, c.created_at, author.card,
    exists (select from public.reel_likes l where l.reel_id = c.id and l.user_id = me),
    exists (select from public.saved_reels s where s.reel_id = c.id and s.user_id = me),
    (author.card ->> 'id')::uuid = any (follows)
  from chosen c
  -- `offset 0` prevents building the card again for each use.
  cross join lateral (select app.reel_card(c.user_id, c.id, c.event_id, c.identity_mode, c.created_at) as card offset 0) author
  order by case when p_tab = 'trending' then c.like_count end desc, c.created_at desc, c.id desc;
end $$;

-- Returns the caller's own reels, newest first.
create function own_reels(p_limit integer default 1000, p_offset integer default 0)
returns table (id uuid, media_url text, media_type text, thumbnail_url text, like_count integer, is_liked boolean)
language sql stable security definer set search_path = '' as $$
  select r.id, r.media_url, r.media_type, r.thumbnail_url, r.like_count,
    exists (select from public.reel_likes l where l.reel_id = r.id and l.user_id = r.user_id)
  from public.reels r
  where r.user_id = auth.uid() and not r.is_deleted
  order by r.created_at desc, r.id
  limit least(greatest(p_limit, 0), 1000) offset greatest(p_offset, 0)
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  increment_reel_like, decrement_reel_like, save_reel, unsave_reel, watch_reels, own_reels
from public, anon, authenticated;
grant execute on function watch_reels to anon, authenticated, service_role;
grant execute on function increment_reel_like, decrement_reel_like, save_reel, unsave_reel, own_reels to authenticated, service_role;
grant execute on function app.is_reel_visible to anon, authenticated;
