-- Stories, which last a day.
set search_path = public, extensions;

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
  identity_mode text, -- the viewer's mode at the time
  created_at timestamptz not null default now(),
  unique (story_id, viewer_id)
);
create index on story_views (viewer_id, created_at desc);

-- Read and write access

alter table stories enable row level security;
alter table story_views enable row level security;
revoke all on stories, story_views from public, anon, authenticated;
grant all on stories, story_views to service_role;

-- Stories are visible for 24 hours and never across a block. Storing one again changes nothing.
grant select, insert, update, delete on stories to authenticated;
grant select, insert, update on story_views to authenticated;

create policy "users read their own stories and current ones" on stories for select to authenticated
  using (user_id = (select auth.uid())
    or (created_at > now() - interval '24 hours' and not withheld and app.can_see_story(user_id, media_url)));
create policy "users post under their own name" on stories for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "authors can repeat an upsert" on stories for update to authenticated
  using (user_id = (select auth.uid()));
create policy "authors delete" on stories for delete to authenticated
  using (user_id = (select auth.uid()));
create policy "viewers and the story's author read" on story_views for select to authenticated
  using (viewer_id = (select auth.uid())
    or (exists (select from stories s where s.id = story_id and s.user_id = (select auth.uid()))
      and coalesce(identity_mode, 'public') = 'public' and app.can_see_name(viewer_id)));
create policy "users mark visible stories as seen" on story_views for insert to authenticated
  with check (viewer_id = (select auth.uid()) and exists (select from stories s where s.id = story_id));
create policy "viewers can repeat an upsert" on story_views for update to authenticated
  using (viewer_id = (select auth.uid()));

-- Triggers

create trigger t30_refuse_foreign_pictures after insert or update of media_url on stories for each row
  execute function app.refuse_foreign_pictures();
create trigger t60_refuse_reported_id before insert on stories for each row when (app.is_client())
  execute function app.refuse_reported_id('story');
create trigger queue_file_deletion after delete on stories for each row execute function app.queue_file_deletion('media_url', 'user_id');
create trigger t50_guard before insert or update on story_views
for each row when (app.is_client()) execute function app.guard_columns('{}', 'story_id');
create trigger t70_copy_identity_mode before insert on story_views for each row execute function app.copy_identity_mode('viewer_id');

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
create trigger t50_guard before insert or update on stories for each row execute function app.guard_story();

-- Deletes the copies of a story that other users shared. The trigger's name sorts before queue_file_deletion, which checks for copies.
create function app.delete_story_copies() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.stories s
  where s.media_url = old.media_url and s.user_id <> old.user_id and app.file_owner(old.media_url) = old.user_id
    and not exists (select from public.stories own where own.media_url = old.media_url and own.user_id = old.user_id);
  return null;
end $$;
create trigger delete_copies after delete on stories for each row
when (old.created_at > now() - interval '48 hours') execute function app.delete_story_copies();

-- Functions

create function mark_stories_seen(p_story_ids uuid[], p_viewer_id uuid) returns integer
language plpgsql set search_path = '' as $$
declare
  marked integer;
begin
  perform app.require_self(p_viewer_id);
  insert into public.story_views (story_id, viewer_id)
  select s.id, p_viewer_id from public.stories s where s.id = any (app.truncate_list(p_story_ids, 1000))
  on conflict (story_id, viewer_id) do nothing;
  get diagnostics marked = row_count;
  return marked;
end $$;

-- Returns users with a story from the last day: the caller first, then followed users by their newest story.
create function story_rings() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  authors uuid[] := me || app.followed_ids();
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', p.id, 'username', p.username, 'avatar_url', p.avatar_url,
      'count', ring.count, 'unseen', ring.unseen, 'newest_at', ring.newest_at
    ) order by p.id = me desc, ring.newest_at desc), '[]')
    from (
      select s.user_id, max(s.created_at) as newest_at, count(*), count(*) filter (where not exists (
        select from public.story_views v where v.story_id = s.id and v.viewer_id = me)) as unseen
      from public.stories s
      where s.user_id = any (authors) and s.created_at > now() - interval '24 hours'
        and app.can_see_story(s.user_id, s.media_url)
      group by s.user_id
      order by s.user_id = me desc, newest_at desc limit 100
    ) ring
    join public.profiles p on p.id = ring.user_id);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function mark_stories_seen, story_rings from public, anon, authenticated;
grant execute on function mark_stories_seen, story_rings to authenticated, service_role;
