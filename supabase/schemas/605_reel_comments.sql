-- Comments on reels.
set search_path = public, extensions;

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
create index on reel_comments (reel_id) where withheld;

create table reel_comment_likes (
  id uuid primary key default gen_random_uuid(),
  comment_id uuid not null references reel_comments on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (comment_id, user_id)
);
create index on reel_comment_likes (user_id);

-- Read and write access

alter table reel_comments enable row level security;
alter table reel_comment_likes enable row level security;
revoke all on reel_comments, reel_comment_likes from public, anon, authenticated;
grant all on reel_comments, reel_comment_likes to service_role;
grant select, insert, update, delete on reel_comment_likes to authenticated;

-- Users who can see a reel can read its comments and add one. Repeating a comment changes nothing (see app.guard_reel_comment).
grant select (id, reel_id, body, like_count, created_at) on reel_comments to anon, authenticated;
grant insert, update, delete on reel_comments to authenticated;

create policy read on reel_comments for select
  using ((not withheld or user_id = (select auth.uid())) and app.can_see_reel(reel_id));
create policy "users comment under their own name" on reel_comments for insert to authenticated
  with check (user_id = (select auth.uid()) and app.can_see_reel(reel_id));
create policy "authors can repeat an upsert" on reel_comments for update to authenticated
  using (user_id = (select auth.uid()));
create policy "the commenter and the reel's author delete" on reel_comments for delete to authenticated
  using (user_id = (select auth.uid())
    or app.owns_reel(reel_id));
create policy own on reel_comment_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) and exists (select from reel_comments c where c.id = comment_id));

-- Triggers

create trigger t70_copy_identity_mode before insert on reel_comments for each row execute function app.copy_identity_mode('user_id');
create trigger t60_refuse_reported_id before insert on reel_comments for each row when (app.is_client())
  execute function app.refuse_reported_id('comment');
create trigger t50_guard before update on reel_comment_likes for each row when (app.is_client())
  execute function app.guard_columns('{}', 'comment_id');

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
create trigger t50_guard before insert or update on reel_comments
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

-- Refuses comments for a day after the reel's author has removed one that was written under an alias, because users can't block an alias.
-- - The ban applies to comments in the same identity mode.
-- - It also covers the author's other reels, but not after a comment on a reel made in ghost mode: a refusal elsewhere would reveal the
--   author.
create function app.ban_from_reel_comments() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  reel public.reels;
  scopes uuid[];
begin
  select * into reel from public.reels r where r.id = coalesce(new.reel_id, old.reel_id);
  scopes := array[reel.id] || case when app.is_author_named(reel.user_id, reel.event_id, reel.identity_mode)
    or app.is_child(reel.user_id) and reel.identity_mode is distinct from 'ghost' then array[reel.user_id] end;
  if tg_op = 'INSERT' then
    if exists (
      select from unnest(scopes) scope where app.quota_used(new.user_id::text, app.posting_ban_key(scope, 'comment', new.identity_mode),
        '1 day') > 0)
    then
      raise exception 'permission denied: the author has removed your comments' using errcode = '42501';
    end if;
  elsif auth.uid() = reel.user_id and old.user_id <> reel.user_id
    and app.reel_card(old.user_id, reel.id, reel.event_id, old.identity_mode) ->> 'identity_mode' = 'ghost'
  then
    perform app.consume_quota(old.user_id::text, app.posting_ban_key(scope, 'comment', old.identity_mode), '1 day') from unnest(scopes) scope;
  end if;
  return new;
end $$;
create trigger t80_refuse_banned_author before insert on reel_comments for each row when (app.is_client())
  execute function app.ban_from_reel_comments();
create trigger t05_ban_author after delete on reel_comments for each row when (app.is_client()) execute function app.ban_from_reel_comments();

-- Functions

-- Returns a reel's comments, newest first, after the last known one.
-- - Comments across a block with the reel's author are hidden from all, because the author can't see them and take them down.
-- - If the author has an alias, as all children have, they stay visible: a gap would reveal the author.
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
        app.is_blocked(r.user_id, c.user_id) and app.is_author_named(r.user_id, r.event_id, r.identity_mode))
      or not app.is_author_named(c.user_id, r.event_id, c.identity_mode, c.created_at))
    and (not c.withheld or c.user_id = me)
    and (c.created_at, c.id) < (p_after_at, p_after_id)
  order by c.created_at desc, c.id desc
  limit least(greatest(p_limit, 0), 1000);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function read_reel_comments from public, anon, authenticated;
grant execute on function read_reel_comments to anon, authenticated, service_role;
