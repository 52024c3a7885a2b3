-- Follows, blocks and mutes.
set search_path = public, extensions;

create table follows (
  id uuid primary key default gen_random_uuid(),
  follower_id uuid not null references profiles on delete cascade,
  following_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (follower_id, following_id),
  check (follower_id <> following_id)
);
create index on follows (following_id, created_at desc);
create index on follows (follower_id, created_at desc);

create table user_blocks (
  id uuid primary key default gen_random_uuid(),
  blocker_id uuid not null references profiles on delete cascade,
  blocked_id uuid not null references profiles on delete cascade,
  known_as text, -- the blocker's name as the other user saw it then: later ones stay hidden
  known_face text, -- the blocker's picture then, if the other user saw it
  knew_them boolean not null default true, -- false: a child whom the blocker couldn't see by name
  created_at timestamptz not null default now(),
  unique (blocker_id, blocked_id),
  check (blocker_id <> blocked_id)
);
create index on user_blocks (blocked_id, blocker_id);

create table muted_users (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade, -- the user who muted
  muted_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (user_id, muted_id)
);
create index on muted_users (muted_id);

-- Read and write access

alter table follows enable row level security;
alter table user_blocks enable row level security;
alter table muted_users enable row level security;
revoke all on follows, user_blocks, muted_users from public, anon, authenticated;
grant all on follows, user_blocks, muted_users to service_role;

-- Users read and write their own list; other lists come from follow_list and ties_with.
grant select, insert, delete on follows to authenticated;

-- Only the user who made a block or mute can read and change it.
grant select, insert, update, delete on muted_users to authenticated;

-- The server sets the time of a block, because it decides who blocked first.
grant select, insert (blocker_id, blocked_id), update (blocker_id, blocked_id), delete on user_blocks to authenticated;

create policy read on follows for select to authenticated using (follower_id = (select auth.uid()));
create policy add on follows for insert to authenticated with check (follower_id = (select auth.uid()));
create policy remove on follows for delete to authenticated using (follower_id = (select auth.uid()));
create policy own on user_blocks to authenticated using (blocker_id = (select auth.uid()));
create policy own on muted_users to authenticated using (user_id = (select auth.uid()));

-- Triggers

create trigger t40_refuse_blocked_pair before insert on follows for each row
  execute function app.refuse_across_block('follower_id', 'following_id');
create trigger t70_require_visible_profile before insert on follows for each row when (app.is_client())
  execute function app.require_visible_profile();

-- The server sets the time, so that nobody can stay at the top of a list of followers.
create trigger t50_guard_time before insert on follows for each row when (app.is_client()) execute function app.guard_columns('{}');

-- Locks a pair of users, so that a concurrent follow and block don't miss each other.
create function app.lock_user_pair() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  user_a text := to_jsonb(new) ->> tg_argv[0];
  user_b text := to_jsonb(new) ->> tg_argv[1];
begin
  perform pg_advisory_xact_lock(hashtextextended('tie of ' || least(user_a, user_b) || greatest(user_a, user_b), 0));
  return new;
end $$;
create trigger t20_lock_user_pair before insert on follows for each row execute function app.lock_user_pair('follower_id', 'following_id');
create trigger t20_lock_user_pair before insert on user_blocks for each row execute function app.lock_user_pair('blocker_id', 'blocked_id');

create function app.count_followers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set followers_count = p.followers_count + 1 where p.id = new.following_id;
  return null;
end $$;
create trigger count_follower after insert on follows for each row execute function app.count_followers();

-- Counts the follows of a deleted account together: one by one, a famous user's would exceed the time limit. Profiles are locked in one
-- order to avoid deadlocks.
create function app.subtract_followers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.profiles p where p.id in (select g.following_id from gone g) order by p.id for no key update;
  update public.profiles p set followers_count = greatest(p.followers_count - g.follows, 0)
  from (select following_id, count(*) as follows from gone group by following_id) g
  where p.id = g.following_id;
  return null;
end $$;
create trigger subtract_followers after delete on follows referencing old table as gone
for each statement execute function app.subtract_followers();

-- Ends the follows between two users, their part in each other's events, and open invitations after a block.
create function app.unlink_blocked_pair() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Insert this first and in one order, because the deletes below broadcast too. Only for users who lose something: otherwise the row would
  -- reveal the block to a stranger.
  insert into public.own_removals
  select p.id from public.profiles p
  where p.id = new.blocker_id or p.id = new.blocked_id and (
    exists (
      select from public.follows f
      where (f.follower_id, f.following_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id)))
    or exists (
      select from public.messages m
      where least(m.sender_id, m.recipient_id) = least(new.blocker_id, new.blocked_id)
        and greatest(m.sender_id, m.recipient_id) = greatest(new.blocker_id, new.blocked_id)))
  order by p.id
  on conflict (user_id) do update set removed_at = now();
  delete from public.follows f
  where (f.follower_id, f.following_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  delete from public.event_roles r using public.events e
  where e.id = r.event_id
    and (e.author_id, r.user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  delete from public.crew_invites i using public.crews c
  where c.id = i.crew_id and i.status = 'pending' and i.invitee_id in (new.blocker_id, new.blocked_id)
    and array[i.inviter_id, c.owner_id] && array_remove(array[new.blocker_id, new.blocked_id], i.invitee_id);
  delete from public.club_invitations i
  where i.status = 'pending'
    and (i.inviter_id, i.invitee_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  -- Delete notifications about profile views: they would reveal who made the block.
  delete from public.notifications n
  where n.recipient_id = new.blocked_id and n.actor_id = new.blocker_id and n.type = 'profile_view';
  perform app.unlink_in_sport(array[new.blocker_id, new.blocked_id]);
  return null;
end $$;

create function app.store_name_at_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- An upsert must not redirect a block to another user: the side effects of a new block would be skipped.
  if tg_op = 'UPDATE' then
    return old;
  end if;
  select shown.name, case when shown.name = p.username then p.avatar_url end into new.known_as, new.known_face
  from public.profiles p
  cross join lateral (select app.chat_display_name(new.blocked_id, p) as name) shown
  where p.id = new.blocker_id;
  new.knew_them := not app.is_child(new.blocked_id) or app.can_see_profile(new.blocked_id);
  return new;
end $$;
create trigger t70_store_name before insert or update on user_blocks for each row execute function app.store_name_at_block();

create trigger t40_unlink_blocked_pair after insert on user_blocks for each row execute function app.unlink_blocked_pair();

-- Functions

create function follow_user(p_follower_id uuid, p_following_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_follower_id);
  if p_follower_id = p_following_id then
    raise exception 'invalid input: you cannot follow yourself' using errcode = '22023';
  end if;
  insert into public.follows (follower_id, following_id) values (p_follower_id, p_following_id) on conflict do nothing;
  return true;
end $$;

create function unfollow_user(p_follower_id uuid, p_following_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_follower_id);
  delete from public.follows f where f.follower_id = p_follower_id and f.following_id = p_following_id;
  return true;
end $$;

-- Returns whether a user's list of followers or followed users shows this person to the caller. Only the list's owner sees entries of
-- undiscoverable users, and those of users who aren't publicly named only if they are friends.
create function app.is_follow_listed(p_person public.profiles, p_owner uuid, p_blocked uuid[]) returns boolean
language sql stable
return p_person.deleted_at is null and p_person.id <> all (p_blocked) and case
  when app.is_publicly_named(p_person.identity_mode, null, p_person.is_beacon_active, p_person.beacon_expires_at)
    then p_person.is_discoverable or coalesce(p_owner = auth.uid(), false)
  else coalesce(p_owner = auth.uid(), false) and app.follow_each_other(p_person.id, p_owner) end;

-- Returns how many entries these lists have. From 5,000 on all are counted: checking each would be slow, and nobody reads so long a list.
create function app.count_listed_follows(p_user uuid, out followers integer, out following integer)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked constant uuid[] := app.blocked_ids();
begin
  select count(*) into followers from public.follows f where f.following_id = p_user;
  if followers < 5000 then
    select count(*) into followers from public.follows f join public.profiles p on p.id = f.follower_id
    where f.following_id = p_user and app.is_follow_listed(p, p_user, blocked);
  end if;
  select count(*) into following from public.follows f where f.follower_id = p_user;
  if following < 5000 then
    select count(*) into following from public.follows f join public.profiles p on p.id = f.following_id
    where f.follower_id = p_user and app.is_follow_listed(p, p_user, blocked);
  end if;
end $$;

-- Returns the follows between the caller and a user, and the lengths of the user's lists. Aliases have none, which could be matched to a
-- profile.
create function ties_with(p_user_id uuid)
returns table (follows boolean, follows_back boolean, is_blocked boolean, followers integer, following integer)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select
    exists (select from public.follows f where f.follower_id = auth.uid() and f.following_id = p.id),
    exists (select from public.follows f where f.follower_id = p.id and f.following_id = auth.uid()),
    exists (select from public.user_blocks b where b.blocker_id = auth.uid() and b.blocked_id = p.id),
    counts.followers, counts.following
  from public.profiles p
  cross join lateral (select coalesce(p.id = auth.uid(), false)
    or app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) as here) named
  left join lateral app.count_listed_follows(p.id) counts on named.here
  where p.id = p_user_id and p.deleted_at is null and app.can_see_profile(p.id);
end $$;

-- Returns a user's followers or followed users, newest first; none for users in ghost mode.
create function follow_list(p_user_id uuid, p_mode text, p_offset integer default 0)
returns table (id uuid, username text, display_name text, avatar_url text, vibe_score numeric, is_verified boolean)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  own boolean := coalesce(p_user_id = auth.uid(), false);
  blocked uuid[] := app.blocked_ids();
begin
  if not own and not exists (
    select from app.listed_people p
    where p.id = p_user_id and p.identity_mode <> 'ghost' and app.can_see_profile(p.id)
  ) then
    return;
  end if;
  return query
  -- Return no score of users who aren't publicly named: a change would reveal that they go out.
  select p.id, p.username, p.display_name, p.avatar_url, case when open then p.vibe_score::numeric end, p.is_verified
  -- The subquery lets an index return the page in order. Otherwise all 40,000 followers of a star would be sorted.
  from (
    select 'followers' as mode, f.following_id as whose, f.follower_id as person, f.created_at, f.id from public.follows f
    union all
    select 'following', f.follower_id, f.following_id, f.created_at, f.id from public.follows f
  ) tie
  join public.profiles p on p.id = tie.person
  cross join lateral (select app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) as open) shown
  where tie.mode = p_mode and tie.whose = p_user_id and app.is_follow_listed(p, p_user_id, blocked)
  order by tie.created_at desc, tie.id
  offset greatest(p_offset, 0) limit 50;
end $$;

-- Returns the users whom the caller has blocked, latest first. Users whose name the caller didn't know appear under the alias that the
-- caller saw. Users who also blocked the caller keep the name they had then.
create function blocked_people()
returns table (id uuid, username text, display_name text, avatar_url text)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select p.id, shown.name, case when p.deleted_at is not null then 'Deleted account' when shown.name = p.username then p.display_name end,
    case when shown.name = p.username and (theirs.id is null or theirs.known_face = p.avatar_url) then p.avatar_url end
  from public.user_blocks b
  join public.profiles p on p.id = b.blocked_id and (p.deleted_at is null or app.has_kept_messages(p.id))
  left join public.user_blocks theirs on theirs.blocker_id = p.id and theirs.blocked_id = b.blocker_id
  cross join lateral (select coalesce(
    case when p.deleted_at is not null then 'deleted_account' end, theirs.known_as, case when b.knew_them and app.is_named_to_strangers(p) then p.username else app.ghost_alias(p.id) end) as name) shown
  where b.blocker_id = auth.uid()
  order by b.created_at desc, b.id;
end $$;

-- Returns the caller's friends: users who follow the caller back.
create function mutual_ids() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select mine.following_id from public.follows mine
  join public.follows back on back.follower_id = mine.following_id and back.following_id = mine.follower_id
  where mine.follower_id = auth.uid()
$$;

create function mutuals_online()
returns table (id uuid, username text, avatar_url text, bio text, vibe_score numeric, last_seen timestamptz)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
begin
  return query
  select p.id, p.username, p.avatar_url, p.bio, p.vibe_score::numeric, p.last_seen
  from public.follows mine
  join public.follows back on back.follower_id = mine.following_id and back.following_id = mine.follower_id
  join app.listed_people p on p.id = mine.following_id
  where mine.follower_id = auth.uid()
    and p.is_online and not (select app.is_pending_deletion())
    and p.identity_mode <> 'ghost' and p.id <> all (blocked)
  order by p.vibe_score desc;
end $$;

-- Returns whether p_to has accepted contact with p_from: follows them, writes with them, or shares a crew or club.
create function app.has_prior_contact(p_to uuid, p_from uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.follows f where f.follower_id = p_to and f.following_id = p_from)
    or app.have_accepted_contact(p_from, p_to)
    or exists (
      select from public.crew_members mine join public.crew_members theirs on theirs.crew_id = mine.crew_id
      where mine.user_id = p_from and theirs.user_id = p_to)
    or exists (
      select from public.club_memberships mine join public.club_memberships theirs on theirs.club_id = mine.club_id
      where mine.user_id = p_from and theirs.user_id = p_to and mine.is_active and theirs.is_active);
end $$;

-- Returns whether notifications between the two are expected: prior contact, or host and guest.
create function app.is_connected(p_from uuid, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_prior_contact(p_to, p_from)
    or exists (
      select from public.event_rsvps a join public.events e on e.id = a.event_id
      where a.status in ('going', 'maybe')
        and (a.user_id = p_from and e.author_id = p_to or a.user_id = p_to and e.author_id = p_from));
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  follow_user, unfollow_user, ties_with, follow_list, blocked_people, mutual_ids, mutuals_online
from public, anon, authenticated;
grant execute on function ties_with to anon, authenticated, service_role;
grant execute on function follow_list, follow_user, unfollow_user, blocked_people, mutual_ids, mutuals_online to authenticated, service_role;
