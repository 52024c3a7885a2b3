-- Reels and stories.
set search_path = public, extensions;

-- A short video or photo.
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
  auto_flagged boolean not null default false,
  auto_hidden boolean not null default false, -- held back by moderation
  is_deleted boolean not null default false,
  like_count integer not null default 0,
  comment_count integer not null default 0,
  view_count integer not null default 0,
  identity_mode text, -- in which it was made; for this and the next one see app.event_posts
  withheld boolean not null default false,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false -- written by a new member, listed last (app.yields_to_others)
);
create index on reels (created_at desc, id desc) where not is_deleted;
create index on reels (like_count desc, created_at desc, id desc) where not is_deleted;
create index on reels (user_id, created_at desc);
create index on reels using gin (caption gin_trgm_ops);
create index on reels (event_id);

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

create table reel_comments (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references reels on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  body text not null check (btrim(body) <> ''),
  like_count integer not null default 0,
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on reel_comments (reel_id, created_at desc);
create index on reel_comments (user_id);

create table reel_comment_likes (
  id uuid primary key default gen_random_uuid(),
  comment_id uuid not null references reel_comments on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (comment_id, user_id)
);
create index on reel_comment_likes (user_id);

create table reel_reports (
  id uuid primary key default gen_random_uuid(),
  reel_id uuid not null references reels on delete cascade,
  reporter_id uuid default auth.uid() references profiles on delete cascade, -- null: has left the app
  gone_as uuid, -- as in reports
  reason text not null check (reason in ('spam', 'inappropriate', 'misleading', 'Safety concern')), -- the last is urgent, as in reports
  counts boolean not null default true, -- towards hiding the reel: see app.weigh_complaint
  resolved_at timestamptz, -- an admin has decided
  overruled boolean not null default false, -- and left the reel standing
  created_at timestamptz not null default now(),
  unique (reel_id, reporter_id)
);
create index on reel_reports (reporter_id);

-- A picture or clip shown to followers for 24 hours.
create table stories (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  media_url text not null,
  media_type text not null default 'image' check (media_type in ('image', 'video')),
  caption text not null default '',
  expires_at timestamptz,
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on stories (user_id, created_at desc);
create index on stories (created_at);
create index on stories using hash (media_url);

create table story_views (
  id uuid primary key default gen_random_uuid(),
  story_id uuid not null references stories on delete cascade,
  viewer_id uuid not null default auth.uid() references profiles on delete cascade,
  identity_mode text, -- in which it was watched
  created_at timestamptz not null default now(),
  unique (story_id, viewer_id)
);
create index on story_views (viewer_id, created_at desc);

-- Rights

alter table reels enable row level security;
alter table reel_likes enable row level security;
alter table saved_reels enable row level security;
alter table reel_views enable row level security;
alter table reel_comments enable row level security;
alter table reel_comment_likes enable row level security;
alter table reel_reports enable row level security;
alter table stories enable row level security;
alter table story_views enable row level security;

revoke all on reels, reel_likes, saved_reels, reel_views, reel_comments, reel_comment_likes, reel_reports, stories,
  story_views from public, anon, authenticated;
grant all on reels, reel_likes, saved_reels, reel_views, reel_comments, reel_comment_likes, reel_reports, stories,
  story_views to service_role;

-- Events the caller answered with going or touched down at: asked once a statement, not once a reel.
create function app.attended_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select r.event_id from public.event_rsvps r where r.user_id = auth.uid() and r.status = 'going'
    union
    select c.event_id from public.live_checkins c where c.user_id = auth.uid());
end $$;
revoke all on function app.attended_event_ids from public;
grant execute on function app.attended_event_ids to anon, authenticated, service_role;

-- The rating up to which the caller watches: their age as far as they say. What is rated 13 is open to everybody, and whoever
-- tells no age, as guests do, sees that alone. A later birthday of the last 30 days counts on (see app.former_birthdays).
create function app.viewer_age() returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return greatest(13, (
    select app.years(greatest(p.birth_date, (
      select max(f.birth_date) from app.former_birthdays f
      where f.user_id = p.id and f.changed_at > now() - interval '30 days')), p.age, p.birth_year)
    from public.profiles p where p.id = auth.uid()));
end $$;
revoke all on function app.viewer_age from public;
grant execute on function app.viewer_age to anon, authenticated, service_role;

-- Is nobody at this event any more, nor will be?
create function app.is_event_over(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not exists (select from public.events e where e.id = p_event_id and (app.event_end(e) < now()) is not true);
end $$;
revoke all on function app.is_event_over from public;

-- Does a reel, or what somebody says of one, stand under their name? Under an alias it stays across a block too: one that
-- disappeared with it would say whose it is. What was signed comes back into nobody's sight when its author leaves the app.
create function app.is_signed(p_user uuid, p_event_id uuid, p_mode text, p_at timestamptz default now()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  -- While its event is on or still to come, it tells where they are. Else they stand as they did then, however they hide today.
  return exists (
    select from public.profiles p
    where p.id = p_user and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year, p_at), p.id)
      and (app.goes_by_name(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at)
        or app.goes_by_name('public', p_mode, p.is_beacon_active, p.beacon_expires_at) and app.is_event_over(p_event_id)));
end $$;
revoke all on function app.is_signed from public;
grant execute on function app.is_signed to anon, authenticated, service_role;

-- What somebody shows openly from an event is gone for whom they have blocked: an alias hides no face. Where strangers would see it under
-- an alias, what is missing would say whose it is, and where they are. So what a child shows is for friends and the event's team, in hiding
-- for the team alone; and what an adult who hides by now showed before waits until the event is over.
create function app.is_kept_close(p_author uuid, p_mode text, p_event_id uuid, p_at timestamptz default now()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event_id is not null and p_author is distinct from auth.uid()
    and (coalesce(p_mode, 'public') = 'public' or app.is_child(p_author, p_at))
    and not app.is_signed(p_author, p_event_id, p_mode, p_at) and not app.can_moderate_event(p_event_id);
end $$;
revoke all on function app.is_kept_close from public;
grant execute on function app.is_kept_close to anon, authenticated, service_role;

-- Whether others see a reel, who attended these events, stand across a block from these people and are of this age. What somebody
-- posted openly stays away from whom they have blocked also while they hide, as at events: an alias hides no face.
create function app.is_open_reel(p_reel reels, p_attended uuid[], p_blocked uuid[], p_age integer) returns boolean
language sql stable
return not p_reel.is_deleted and not p_reel.auto_hidden and not p_reel.withheld and coalesce(p_reel.min_age, 13) <= p_age
  and (p_reel.user_id <> all (p_blocked) or not app.is_signed(p_reel.user_id, p_reel.event_id, p_reel.identity_mode)
    and not (coalesce(p_reel.identity_mode, 'public') = 'public' and app.has_blocked_me(p_reel.user_id)))
  and not app.is_kept_close(p_reel.user_id, p_reel.identity_mode, p_reel.event_id)
  and (coalesce(p_reel.visibility, 'public') = 'public'
    or (p_reel.visibility = 'attendees' and p_reel.event_id = any (p_attended)));
revoke all on function app.is_open_reel from public;
grant execute on function app.is_open_reel, app.has_blocked_me to anon, authenticated, service_role;

-- The own ones always show, deleted ones too, else the soft delete itself would be refused. Whose the others are is told by
-- app.reel_card alone.
grant select (id, caption, media_url, media_type, thumbnail_url, cover_url, sound_name, event_id, event_title, visibility, metadata,
  min_age, auto_flagged, auto_hidden, is_deleted, like_count, comment_count, view_count, created_at) on reels to anon, authenticated;
grant insert, delete, update (caption, min_age, visibility, is_deleted) on reels to authenticated;
create policy read on reels for select using (
  user_id = (select auth.uid())
  or not withheld and (app.is_open_reel(reels, (select app.attended_event_ids())::uuid[], (select app.blocked_ids())::uuid[],
    (select app.viewer_age()))
  or (select app.is_admin())));
create policy "people post their own" on reels for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "authors edit" on reels for update to authenticated
  using (user_id = (select auth.uid()));
create policy "authors delete" on reels for delete to authenticated
  using (user_id = (select auth.uid()));

create function app.owns_reel(p_reel_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.reels r where r.id = p_reel_id and r.user_id = auth.uid());
end $$;
revoke all on function app.owns_reel from public;
grant execute on function app.owns_reel to authenticated, service_role;

-- Likes, kept reels and views are each person's own business; the totals stand in the counters. What somebody can't see they
-- neither like, keep nor count as seen; taking it back stays possible.
grant select, insert, update, delete on reel_likes, saved_reels, reel_comment_likes to authenticated;
grant select, insert, update on reel_views to authenticated;
create policy own on reel_likes for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy own on saved_reels for all to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy own on reel_comment_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from reel_comments c where c.id = comment_id));
create policy own on reel_views for all to authenticated
  using (viewer_id = (select auth.uid()))
  with check (viewer_id = (select auth.uid()) and exists (select from reels r where r.id = reel_id));

-- Who sees the reel sees its comments and may add one. A comment sent again changes nothing (see the guard).
grant select (id, reel_id, body, like_count, created_at) on reel_comments to anon, authenticated;
grant insert, update, delete on reel_comments to authenticated;
create policy read on reel_comments for select
  using ((not withheld or user_id = (select auth.uid())) and app.can_see_reel(reel_id));
create policy "people comment under their own name" on reel_comments for insert to authenticated
  with check (user_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy "sent again" on reel_comments for update to authenticated
  using (user_id = (select auth.uid()));
create policy "the commenter and the reel's author delete" on reel_comments for delete to authenticated
  using (user_id = (select auth.uid())
    or app.owns_reel(reel_id));

grant select, insert, update on reel_reports to authenticated;
create policy "reporters read their own" on reel_reports for select to authenticated
  using (reporter_id = (select auth.uid()));
create policy "people complain under their own name" on reel_reports for insert to authenticated
  with check (reporter_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy "reporters change the reason" on reel_reports for update to authenticated
  using (reporter_id = (select auth.uid()));

-- Stories are told by people who show themselves to the caller; one that was passed on belongs to two of them. Whoever can't be found
-- tells them to who follows them, whoever passes them on: a list of all stories would show their face, and lead to their new name.
create function app.shows_story(p_user uuid, p_url text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not exists (
    select from unnest(array[p_user, nullif(app.file_owner(p_url), p_user)]) teller
    where teller is not null and not (app.shows_name(teller) and (
      teller is not distinct from auth.uid() or app.is_found_by(teller, auth.uid())
      or exists (select from public.follows f where f.follower_id = auth.uid() and f.following_id = teller))));
end $$;
revoke all on function app.shows_story from public;
grant execute on function app.shows_story to authenticated, service_role;

-- A story lives 24 hours for others and never crosses a block. Sent again it changes nothing.
grant select, insert, update, delete on stories to authenticated;
create policy "own ones, and others' of the last day" on stories for select to authenticated
  using (user_id = (select auth.uid())
    or (created_at > now() - interval '24 hours' and not withheld and app.shows_story(user_id, media_url)));
create policy "people post their own" on stories for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "sent again" on stories for update to authenticated
  using (user_id = (select auth.uid()));
create policy "authors delete" on stories for delete to authenticated
  using (user_id = (select auth.uid()));

grant select, insert, update on story_views to authenticated;
create policy "viewers and the story's author read" on story_views for select to authenticated
  using (viewer_id = (select auth.uid())
    or (exists (select from stories s where s.id = story_id and s.user_id = (select auth.uid()))
      and coalesce(identity_mode, 'public') = 'public' and app.shows_name(viewer_id)));
create policy "people mark what they may see" on story_views for insert to authenticated
  with check (viewer_id = (select auth.uid()) and exists (select from stories s where s.id = story_id));
create policy "seen again" on story_views for update to authenticated
  using (viewer_id = (select auth.uid()));

-- Triggers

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
    -- Every player draws it.
    if app.json_fits(new.metadata -> 'stickers', 8000, 'records') is false
      or jsonb_typeof(new.metadata -> 'trim') <> 'object' or jsonb_typeof(new.metadata -> 'filter') <> 'string'
    then
      perform app.refuse('metadata is too large or of another form');
    end if;
  end if;
  return new;
end $$;
create trigger a_guard before insert on reels for each row execute function app.guard_new_reel();

-- It names its event as that is called by now, and none that was taken down, is held back or is gone: its title may be what that was for,
-- or its host's address.
create function app.name_on_reels(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.reels r set event_title = case when new.deleted_at is null and not new.auto_hidden then new.title end
  where r.event_id = old.id;
end $$;
revoke execute on function app.name_on_reels from public;

-- Without its event a reel is everybody's. What a child showed to friends and the team of one that is erased stays theirs alone.
create function app.keep_young_reel() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.is_child(new.user_id) then
    new.visibility := 'private';
  end if;
  return new;
end $$;
revoke execute on function app.keep_young_reel from public;
create trigger a_keep_young before update of event_id on reels for each row when (old.event_id is not null and new.event_id is null)
execute function app.keep_young_reel();

-- Taking a reel down is final, so nobody undoes a moderator's decision.
create trigger a_guard_deleted before update on reels for each row when (old.is_deleted and app.is_client())
  execute function app.keep_stored('{}', 'is_deleted');

create function app.announce_reel() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.user_id, 'new_reel', new.id, 'reel', left(new.caption, 40));
  return null;
end $$;
create trigger announce after insert on reels
  for each row when (coalesce(new.visibility, 'public') = 'public') execute function app.announce_reel();

-- Open tabs hear at most every ten seconds what is new, by id alone: each reads for itself what it may see.
-- So those rated for some ages are told to all.
create function app.tell_new_reel() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('reels', 'new', new.id);
  return null;
end $$;
create trigger tell_new after insert on reels
  for each row when (coalesce(new.visibility, 'public') = 'public') execute function app.tell_new_reel();

create function app.new_reels(p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select coalesce(jsonb_agg(r.id order by r.created_at), '[]') from public.reels r
    where r.id = any (p_ids) and app.is_open_reel(r, '{}', '{}', greatest(r.min_age, 13)));
end $$;

-- What is deleted is gone from its address too: a job removes the files, unless another reel of theirs shows the same.
create function app.drop_reel_files() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.dropped_files
  select file[1], file[2], old.id
  from unnest(array[old.media_url, old.thumbnail_url, old.cover_url]) url,
    regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  where file is not null and not exists (
    select from public.reels r
    where r.user_id = old.user_id and r.id <> old.id and not r.is_deleted and url in (r.media_url, r.thumbnail_url, r.cover_url))
  on conflict do nothing;
  return null;
end $$;
create trigger drop_files after delete on reels for each row execute function app.drop_reel_files();
create trigger drop_files_deleted after update on reels for each row when (new.is_deleted and not old.is_deleted)
  execute function app.drop_reel_files();

create function app.count_reel_like() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.reels r set like_count = r.like_count + case tg_op when 'INSERT' then 1 else -1 end
  where r.id = coalesce(new.reel_id, old.reel_id);
  return null;
end $$;
create trigger count_like after insert or delete on reel_likes for each row execute function app.count_reel_like();

-- A like or view moved to another reel or comment would be counted for the first and taken from the second.
create trigger a_guard before update on reel_likes for each row when (app.is_client()) execute function app.keep_stored('{}', 'reel_id');
create trigger a_guard before update on reel_views for each row when (app.is_client()) execute function app.keep_stored('{}', 'reel_id');
create trigger a_guard before update on reel_comment_likes for each row when (app.is_client())
  execute function app.keep_stored('{}', 'comment_id');

-- Phones send views in batches: taking the reels in one order keeps two batches from locking each other out.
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

create function app.guard_reel_comment() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'UPDATE' then
    return old;
  end if;
  new.like_count := 0;
  new.withheld := false;
  new.created_at := now();
  return new;
end $$;
create trigger a_guard before insert or update on reel_comments
  for each row execute function app.guard_reel_comment();

create function app.count_reel_comment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.reels r set comment_count = r.comment_count + case tg_op when 'INSERT' then 1 else -1 end
  where r.id = coalesce(new.reel_id, old.reel_id);
  return null;
end $$;
create trigger count_comment after insert or delete on reel_comments
  for each row execute function app.count_reel_comment();

create function app.count_comment_like() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.reel_comments c set like_count = c.like_count + case tg_op when 'INSERT' then 1 else -1 end
  where c.id = coalesce(new.comment_id, old.comment_id);
  return null;
end $$;
create trigger count_like after insert or delete on reel_comment_likes
  for each row execute function app.count_comment_like();

-- A second complaint by the same person replaces the reason and nothing else. Once a moderator has decided about the first it waits
-- anew, and hides nothing before they have looked if that one was overruled.
create function app.guard_reel_report() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.reel_reports := old;
begin
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'INSERT' then
    new.resolved_at := null;
    new.created_at := now();
    return new;
  end if;
  kept.reason := new.reason;
  if old.resolved_at is not null then
    kept.resolved_at := null;
    kept.created_at := now();
    kept.counts := old.counts and not old.overruled;
  end if;
  return kept;
end $$;
create trigger a_guard before insert or update on reel_reports
  for each row execute function app.guard_reel_report();

-- Five open complaints that count hold a reel back until an admin has decided. Those about one reel are counted in turn.
create function app.hide_reported_reel() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.reels r where r.id = new.reel_id for no key update;
  if (select count(*) from public.reel_reports c
      where c.reel_id = new.reel_id and c.resolved_at is null and c.counts) >= 5
    and exists (select from public.reels r where r.id = new.reel_id and not r.auto_hidden)
    and not exists (select from app.left_standing l where l.kind = 'reel' and l.id = new.reel_id) and app.may_hide('reels')
  then
    update public.reels r set auto_hidden = true where r.id = new.reel_id;
  end if;
  return null;
end $$;
create trigger hide_reported after insert on reel_reports for each row when (new.counts)
  execute function app.hide_reported_reel();

create function app.guard_story() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'UPDATE' then
    return old;
  end if;
  new.created_at := now();
  new.expires_at := least(new.expires_at, now() + interval '24 hours');
  new.withheld := false;
  return new;
end $$;
create trigger a_guard before insert or update on stories for each row execute function app.guard_story();
create trigger a_guard before insert or update on story_views
for each row when (app.is_client()) execute function app.keep_stored('{}', 'story_id');

-- Functions. All run under the caller's own rights.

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

create function add_reel_comment(p_reel_id uuid, p_user_id uuid, p_body text) returns uuid
language plpgsql set search_path = '' as $$
declare
  stored uuid;
begin
  perform app.require_self(p_user_id);
  insert into public.reel_comments (reel_id, user_id, body) values (p_reel_id, p_user_id, p_body)
  returning id into stored;
  return stored;
end $$;

create function update_reel_caption(p_reel_id uuid, p_caption text) returns boolean
language plpgsql set search_path = '' as $$
begin
  update public.reels r set caption = left(p_caption, 500) where r.id = p_reel_id; -- the row rules let the caller's own through
  if not found then
    raise exception 'permission denied: not your reel' using errcode = '42501';
  end if;
  return true;
end $$;

-- Who posted a reel, or wrote under it. While its event is on or still to come, the rule for all that is written there holds.
create function app.reel_card(p_user uuid, p_reel_id uuid, p_event_id uuid, p_mode text, p_at timestamptz default null) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  is_author constant boolean := exists (select from public.reels r where r.id = p_reel_id and r.user_id = p_user);
begin
  return app.person_card(p_user, coalesce(p_event_id, app.place('reel', p_reel_id)), p_mode,
    app.is_signed(p_user, p_event_id, p_mode, coalesce(case when not is_author then p_at end, now()))
    and not app.is_blocked(p_user, auth.uid())
    and exists (select from public.profiles p where p.id = p_user and p.deleted_at is null)
    and app.is_event_over(p_event_id), p_at, 'reels');
end $$;
revoke all on function app.reel_card from public;

-- What the caller may watch: the newest, the most liked, those they saved, or those of people they follow (everybody's, while that is
-- nobody), behind the last one they know. Or these reels alone.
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
  age integer := app.viewer_age();
  follows uuid[] := app.followed_ids();
  followed uuid[] := case when p_tab = 'following' and p_ids is null then nullif(follows, '{}') end;
  ids uuid[] := case when p_tab = 'saved' and p_ids is null
    then array(select s.reel_id from public.saved_reels s where s.user_id = me) else app.first_of(p_ids, 100) end;
  tag text := app.containing(p_hashtag);
  most integer := least(greatest(p_limit, 0), 1000);
begin
  return query
  with open as not materialized (
    -- One by one (offset 0), the first of the order first: else all reels there are would be asked for.
    select r.* from public.reels r cross join lateral (
      select where r.user_id = me or app.is_open_reel(r, attended, blocked, age) offset 0) seen
    where not r.is_deleted and (ids is null or r.id = any (ids)) and (tag is null or r.caption ilike tag)
      and (followed is null or r.user_id = any (followed))),
  chosen as (
    -- An alias among the followed would say whose it is. That is asked of the newest alone (offset 0).
    (select * from (
       select * from open o where p_tab is distinct from 'trending' and (o.created_at, o.id) < (p_after_at, p_after_id)
       order by o.created_at desc, o.id desc offset 0) n
     where followed is null or app.reel_card(n.user_id, n.id, n.event_id, n.identity_mode, n.created_at) ->> 'identity_mode' = 'public'
     limit most)
    union all
    (select * from open o
     where p_tab = 'trending' and not o.stands_last and (o.like_count, o.created_at, o.id) < (p_after_likes, p_after_at, p_after_id)
     order by o.like_count desc, o.created_at desc, o.id desc limit most))
  select c.id, (author.card ->> 'id')::uuid, c.caption, c.media_url, c.media_type, c.thumbnail_url, c.sound_name,
    c.event_id, c.event_title, c.metadata, c.min_age, c.like_count,
    -- As many as others find there.
    c.comment_count - (
      select count(*)::integer from public.reel_comments w where w.reel_id = c.id and w.withheld and w.user_id is distinct from me),
    c.view_count, c.created_at, author.card,
    exists (select from public.reel_likes l where l.reel_id = c.id and l.user_id = me),
    exists (select from public.saved_reels s where s.reel_id = c.id and s.user_id = me),
    (author.card ->> 'id')::uuid = any (follows)
  from chosen c
  -- Asked once a reel (offset 0).
  cross join lateral (select app.reel_card(c.user_id, c.id, c.event_id, c.identity_mode, c.created_at) as card offset 0) author
  order by case when p_tab = 'trending' then c.like_count end desc, c.created_at desc, c.id desc;
end $$;

-- What people say of a reel, the newest first, behind the last one that is known. What stands across a block from its author is
-- read by nobody: the author doesn't see it any more, and could not take it down. Where the author has an alias, as every child has,
-- others read on, since the gap would say whose it is; so does the author.
create function read_reel_comments(
  p_reel_id uuid, p_limit integer default 50,
  p_after_at timestamptz default 'infinity', p_after_id uuid default 'ffffffff-ffff-ffff-ffff-ffffffffffff')
returns table (id uuid, body text, like_count integer, created_at timestamptz, profiles jsonb, is_liked boolean)
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  blocked uuid[] := app.blocked_ids();
begin
  return query
  select c.id, c.body, c.like_count, c.created_at, app.reel_card(c.user_id, r.id, r.event_id, c.identity_mode, c.created_at),
    exists (select from public.reel_comment_likes l where l.comment_id = c.id and l.user_id = me)
  from public.reel_comments c join public.reels r on r.id = c.reel_id
  where c.reel_id = p_reel_id and app.can_see_reel(p_reel_id)
    and ((c.user_id <> all (blocked) or r.user_id = me) and not (
        app.is_blocked(r.user_id, c.user_id) and app.is_signed(r.user_id, r.event_id, r.identity_mode))
      or not app.is_signed(c.user_id, r.event_id, c.identity_mode, c.created_at))
    and (not c.withheld or c.user_id = me)
    and (c.created_at, c.id) < (p_after_at, p_after_id)
  order by c.created_at desc, c.id desc
  limit least(greatest(p_limit, 0), 1000);
end $$;
-- The caller's own, the newest first.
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
revoke all on function own_reels from public, anon, authenticated;
grant execute on function own_reels to authenticated, service_role;

revoke all on function watch_reels, read_reel_comments from public, anon, authenticated;
grant execute on function watch_reels, read_reel_comments to anon, authenticated, service_role;

create function create_story(
  p_user_id uuid, p_url text, p_type text default 'image', p_expires_at timestamptz default null
) returns stories
language plpgsql set search_path = '' as $$
declare
  stored public.stories;
begin
  perform app.require_self(p_user_id);
  insert into public.stories (user_id, media_url, media_type, expires_at)
  values (p_user_id, p_url, coalesce(p_type, 'image'), p_expires_at)
  returning * into stored;
  return stored;
end $$;

create function mark_stories_seen(p_story_ids uuid[], p_viewer_id uuid) returns integer
language plpgsql set search_path = '' as $$
declare
  marked integer;
begin
  perform app.require_self(p_viewer_id);
  insert into public.story_views (story_id, viewer_id)
  select s.id, p_viewer_id from public.stories s where s.id = any (app.first_of(p_story_ids, 1000))
  on conflict (story_id, viewer_id) do nothing;
  get diagnostics marked = row_count;
  return marked;
end $$;

-- Who has told a story in the last day: the caller first, then the people they follow, by their newest.
create function story_rings() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  authors uuid[] := me || app.followed_ids();
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', p.id, 'username', p.username, 'avatar_url', p.avatar_url,
      'count', told.count, 'unseen', told.unseen, 'newest_at', told.newest_at
    ) order by p.id = me desc, told.newest_at desc), '[]')
    from (
      select s.user_id, max(s.created_at) as newest_at, count(*), count(*) filter (where not exists (
        select from public.story_views v where v.story_id = s.id and v.viewer_id = me)) as unseen
      from public.stories s
      where s.user_id = any (authors) and s.created_at > now() - interval '24 hours'
        and app.shows_story(s.user_id, s.media_url)
      group by s.user_id
      order by s.user_id = me desc, newest_at desc limit 100
    ) told
    join public.profiles p on p.id = told.user_id);
end $$;

revoke all on function increment_reel_like, decrement_reel_like, save_reel, unsave_reel, add_reel_comment,
  update_reel_caption, create_story, mark_stories_seen, story_rings
from public, anon, authenticated;
grant execute on function increment_reel_like, decrement_reel_like, save_reel, unsave_reel, add_reel_comment,
  update_reel_caption, create_story, mark_stories_seen, story_rings
to authenticated, service_role;
