-- Likes, reactions and saved events; routes that lead through several events.
set search_path = public, extensions;

-- A user's like of an event.
create table event_vibes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  identity_mode text, -- the user's mode at the time
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_vibes (user_id, created_at desc);
create index on event_vibes (event_id, created_at desc);
create index on event_vibes (created_at) include (event_id);

create table saved_events (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  created_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on saved_events (user_id, created_at desc);
create index on saved_events (event_id);

-- A user's emoji reaction to an event; several keys per user are possible.
create table event_reactions (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  -- The keys that the app offers: others would count too.
  reaction_key text not null check (reaction_key = any ('{fire, heart, hype, wow, laugh, crown, gem, rocket, 100, wave, star, magic, electric, goat, clap, muscle,
    vibe, legend, drip, gang, real, growth, peace, mind, sad, pulse, drop, heat, eyes, confetti, skull, frost,
    alien, unicorn, comet, cosmic, mystic, erupt, storm, rainbow, boom, gold, respect, genius, bag, rock,
    angel, devilish, spooky, dragon, love_eyes, kiss, cool, party, sparkleheart, starstruck, pray, perfect,
    up, salute, wink, cheeky, hush, hmm, smirk, melt, butterfly, lion, wolf, bloom, moon, sun, cash, bullseye}')),
  identity_mode text, -- the user's mode at the time
  created_at timestamptz not null default now(),
  unique (event_id, user_id, reaction_key)
);
create index on event_reactions (event_id, created_at desc);
create index on event_reactions (user_id, created_at desc);

-- A guest's vote on how full an event is.
create table event_crowd_votes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  level integer not null check (level between 1 and 3),
  created_at timestamptz not null default now(), -- time of the latest vote
  unique (event_id, user_id)
);
create index on event_crowd_votes (event_id, created_at desc);
create index on event_crowd_votes (user_id);

-- A user's like of a picture, identified by its URL.
create table media_likes (
  id uuid primary key default gen_random_uuid(),
  media_url text not null,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid references events on delete set null,
  identity_mode text, -- the user's mode at the time
  created_at timestamptz not null default now(),
  unique (media_url, user_id)
);
create index on media_likes (event_id);
create index on media_likes (user_id);

-- An event recommended to a user, with the reason.
create table event_traffic_routes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  route_score numeric not null default 0,
  route_reason text,
  cat_score numeric,
  temporal_score numeric,
  price_score numeric,
  location_score numeric,
  social_score numeric,
  trust_score numeric,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_traffic_routes (user_id, route_score desc);

-- A route through several places, offered to others.
create table routes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  title text not null,
  description text,
  color text not null default '#00f2ff',
  steps jsonb, -- ordered [{title, icon}]
  stops jsonb, -- read when steps is empty
  author text,
  author_avatar text,
  vibe_score numeric,
  join_count integer not null default 0,
  active boolean not null default true,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false, -- written by a new member, listed last (app.check_newcomer_post)
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on routes (join_count desc) where active and not stands_last;
create index on routes (user_id, created_at desc);
create index on routes (user_id) where stands_last;

create table route_steps (
  id uuid primary key default gen_random_uuid(),
  route_id uuid not null references routes on delete cascade,
  event_id uuid not null references events on delete cascade,
  step_order integer not null default 0,
  arrival_time text, -- as typed or ISO text
  unique (route_id, step_order)
);
create index on route_steps (event_id);

create table route_joins (
  id uuid primary key default gen_random_uuid(),
  route_id uuid not null references routes on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  active boolean not null default true,
  created_at timestamptz not null default now(),
  unique (route_id, user_id)
);
create index on route_joins (user_id);

-- Read and write access

alter table event_vibes enable row level security;
alter table saved_events enable row level security;
alter table event_reactions enable row level security;
alter table event_crowd_votes enable row level security;
alter table media_likes enable row level security;
alter table event_traffic_routes enable row level security;
alter table routes enable row level security;
alter table route_steps enable row level security;
alter table route_joins enable row level security;
revoke all on
  event_vibes, saved_events, event_reactions, event_crowd_votes, media_likes, event_traffic_routes, routes, route_steps, route_joins
from public, anon, authenticated;
grant all on
  event_vibes, saved_events, event_reactions, event_crowd_votes, media_likes, event_traffic_routes, routes, route_steps, route_joins
to service_role;

-- Users read only their own rows (see the policies below), and totals of the others: single rows would reveal where a user goes.
grant select, insert, delete on event_vibes to authenticated;
grant select, insert, update, delete on saved_events, event_reactions, media_likes, route_joins to authenticated;
grant select, insert, update on event_crowd_votes to authenticated;
grant select on event_traffic_routes to authenticated;
grant select on routes, route_steps to anon, authenticated;
grant insert, update, delete on routes, route_steps to authenticated;

create policy own on event_vibes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy own on saved_events to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy own on event_reactions to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy read on event_crowd_votes for select to authenticated using (user_id = (select auth.uid()));
create policy add on event_crowd_votes for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_crowd_votes for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy own on media_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy read on event_traffic_routes for select to authenticated using (user_id = (select auth.uid()));
create policy read on routes for select using (
  active and not withheld and user_id <> all ((select app.blocked_ids())::uuid[]) or user_id = (select auth.uid()));
create policy add on routes for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on routes for update to authenticated using (user_id = (select auth.uid()));
create policy remove on routes for delete to authenticated using (user_id = (select auth.uid()));
-- Steps are readable if their route is.
create policy read on route_steps for select using (exists (select from routes r where r.id = route_id));
create policy own on route_steps to authenticated
  using (exists (select from routes r where r.id = route_id and r.user_id = (select auth.uid())))
  with check (exists (select from routes r where r.id = route_id and r.user_id = (select auth.uid())));
-- Users can still leave a route that is closed.
create policy own on route_joins to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid())
    and (not active or exists (select from routes r where r.id = route_id and r.active)));

-- Triggers

create trigger t50_guard before insert on event_vibes
for each row when (app.is_client()) execute function app.guard_columns('{}');
create trigger count_row after insert or delete on event_vibes
for each row execute function app.update_row_count('events', 'vibe_count', 'event_id');
create trigger t20_queue_score_update_delete after delete on event_vibes for each row execute function app.queue_score_update('user_id');
create trigger t20_check_participant before insert on event_vibes for each row
  execute function app.check_participant('user_id', 'event_id', 'event');
create trigger t70_copy_identity_mode before insert on event_vibes for each row execute function app.copy_identity_mode('user_id');
create trigger t50_guard before insert or update on event_reactions
for each row when (app.is_client()) execute function app.guard_columns('{}', 'event_id', 'user_id');
create trigger t60_broadcast after insert or delete or update of reaction_key on event_reactions
for each row execute function app.broadcast_change('reactions');
create trigger t20_check_participant before insert on event_reactions for each row
  execute function app.check_participant('user_id', 'event_id', 'event');
create trigger t70_copy_identity_mode before insert on event_reactions for each row execute function app.copy_identity_mode('user_id');
create trigger t70_check_not_cancelled before insert or update on event_crowd_votes
for each row when (app.is_client()) execute function app.refuse_cancelled_event();
create trigger t90_set_created_at before insert or update on event_crowd_votes for each row execute function app.set_created_at();
create trigger t60_broadcast after insert or update on event_crowd_votes for each row execute function app.broadcast_change('crowd');
create trigger t20_check_participant before insert or update of event_id on event_crowd_votes for each row
execute function app.check_participant('user_id', 'event_id', 'event');
create trigger t20_check_participant before insert or update of event_id on media_likes for each row
execute function app.check_participant('user_id', 'event_id', 'event');
create trigger t70_copy_identity_mode before insert on media_likes for each row execute function app.copy_identity_mode('user_id');
create trigger t50_guard before insert or update on routes
for each row when (app.is_client()) execute function app.guard_columns(
  '{"join_count": 0, "author": null, "author_avatar": null, "vibe_score": null, "withheld": false}', 'user_id', 'stands_last');
create trigger t30_refuse_foreign_pictures after insert or update of author_avatar on routes for each row
  execute function app.refuse_foreign_pictures();
create trigger t51_mark_public_author after insert or update of active on routes for each row execute function app.mark_public_author('user_id');
create trigger t60_refuse_reported_id before insert on routes for each row when (app.is_client())
  execute function app.refuse_reported_id('route');
create trigger t90_list_last before insert on routes for each row when (auth.uid() is not null) execute function app.list_newcomer_route_last();
create trigger t50_guard before update on route_joins
for each row when (app.is_client()) execute function app.guard_columns('{}', 'route_id');
create trigger t50_list_normally after insert on route_joins
for each row execute function app.list_normally_after_reaction('routes', 'route_id');

create function app.refuse_own_vibe() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.events e where e.id = new.event_id and e.author_id = new.user_id) then
    raise exception 'permission denied: you cannot like your own event' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t70_refuse_own_vibe before insert on event_vibes for each row execute function app.refuse_own_vibe();

create function app.add_vibe_activity() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.user_id, 'vibe_sent', e.id, 'event', e.title)
  from public.events e where e.id = new.event_id;
  return null;
end $$;
create trigger t60_add_activity after insert on event_vibes for each row execute function app.add_vibe_activity();

-- Stores the number of reactions and the three most frequent recent keys.
create function app.count_reaction() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  reacted uuid := case when tg_op = 'DELETE' then old.event_id else new.event_id end;
begin
  update public.events set
    reaction_count = reaction_count + case tg_op when 'INSERT' then 1 when 'DELETE' then -1 else 0 end,
    reactions_summary = (
      select string_agg(top.reaction_key, ' ' order by top.total desc, top.reaction_key)
      from (
        select latest.reaction_key, count(*) as total
        from (
          select r.reaction_key from public.event_reactions r
          where r.event_id = reacted order by r.created_at desc limit 100) latest
        group by latest.reaction_key order by total desc, latest.reaction_key limit 3) top)
  where id = reacted;
  return null;
end $$;
create trigger count_row after insert or delete or update of reaction_key on event_reactions
for each row execute function app.count_reaction();

-- Stores the steps in the route too, because its card shows them.
create function app.sync_route_steps() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.routes r
  set steps = (
    select coalesce(jsonb_agg(jsonb_build_object('title', e.title, 'icon', 'map-marker') order by s.step_order), '[]')
    from public.route_steps s join public.events e on e.id = s.event_id
    where s.route_id = r.id and e.deleted_at is null and not e.auto_hidden)
  where r.id in (new.route_id, old.route_id);
  return null;
end $$;
create trigger t40_sync_route_steps after insert or update or delete on route_steps
for each row execute function app.sync_route_steps();

-- Deletes the row of an earlier join when a user joins a route again.
create function app.replace_route_join() returns trigger
language plpgsql set search_path = '' as $$
begin
  delete from public.route_joins j where j.route_id = new.route_id and j.user_id = new.user_id and not j.active;
  return new;
end $$;
create trigger t90_replace_earlier_join before insert on route_joins
for each row when (new.active) execute function app.replace_route_join();

create function app.count_route_joins() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more integer := coalesce(new.active::integer, 0) - coalesce(old.active::integer, 0);
begin
  if more <> 0 then
    update public.routes r set join_count = r.join_count + more where r.id = coalesce(new.route_id, old.route_id);
  end if;
  return null;
end $$;
create trigger count_join after insert or update or delete on route_joins
for each row execute function app.count_route_joins();

-- Functions

-- Stores the caller's like of an event. Like the next functions it runs with the caller's rights, so policies and triggers apply.
create function increment_vibe_count(p_event_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.event_vibes (event_id, user_id) values (p_event_id, p_user_id) on conflict do nothing;
  return true;
end $$;

create function decrement_vibe_count(p_event_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.event_vibes v where v.event_id = p_event_id and v.user_id = p_user_id;
  return true;
end $$;

-- Replaces the caller's reaction to an event. Locks per user: two concurrent calls would not see each other's row and would store two
-- reactions.
create function upsert_event_reaction(p_event_id uuid, p_user_id uuid, p_key text) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  perform pg_advisory_xact_lock(hashtextextended('reactions of ' || p_user_id, 0));
  delete from public.event_reactions r
  where r.event_id = p_event_id and r.user_id = p_user_id and r.reaction_key <> p_key;
  insert into public.event_reactions (event_id, user_id, reaction_key) values (p_event_id, p_user_id, p_key)
  on conflict do nothing;
  return true;
end $$;

-- Adds a reaction and returns its new total: the caller may have added it already, from another device.
create function add_event_reaction(p_event_id uuid, p_user_id uuid, p_key text) returns integer
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.event_reactions (event_id, user_id, reaction_key) values (p_event_id, p_user_id, p_key)
  on conflict do nothing;
  return (select c.total from public.event_reaction_counts(p_event_id) c where c.reaction_key = p_key);
end $$;

-- Removes the caller's reaction with this key, or all their reactions if no key is given.
create function remove_event_reaction(p_event_id uuid, p_user_id uuid, p_reaction_key text default null) returns integer
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.event_reactions r
  where r.event_id = p_event_id and r.user_id = p_user_id
    and (p_reaction_key is null or r.reaction_key = p_reaction_key);
  return coalesce((
    select sum(c.total) from public.event_reaction_counts(p_event_id) c
    where p_reaction_key is null or c.reaction_key = p_reaction_key), 0);
end $$;

create function like_photo(p_photo_id uuid, p_on boolean) returns integer
language plpgsql set search_path = '' as $$
begin
  if p_on then
    insert into public.event_gallery_likes (gallery_id, user_id) values (p_photo_id, auth.uid()) on conflict do nothing;
  else
    delete from public.event_gallery_likes l where l.gallery_id = p_photo_id and l.user_id = auth.uid();
  end if;
  return coalesce((select g.like_count from public.event_gallery g where g.id = p_photo_id), 0);
end $$;

create function join_route(p_route_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.route_joins (route_id, user_id) values (p_route_id, p_user_id) on conflict do nothing;
  return true;
end $$;

create function leave_route(p_route_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  update public.route_joins j set active = false where j.route_id = p_route_id and j.user_id = p_user_id and j.active;
  return true;
end $$;

create function event_reaction_counts(p_event_id uuid)
returns table (reaction_key text, total integer, mine boolean)
language sql stable security definer set search_path = '' as $$
  select r.reaction_key, count(*)::integer, coalesce(bool_or(r.user_id = auth.uid()), false)
  from public.event_reactions r
  where r.event_id = p_event_id
  group by r.reaction_key
  order by count(*) desc, r.reaction_key
$$;

-- Returns the reactions to an event with their users, latest first. In Incognito mode only those of friends, like the guest list.
create function event_reactors(p_event_id uuid)
returns table (reaction_key text, user_id uuid, username text, avatar_url text)
language sql stable security definer set search_path = '' as $$
  select r.reaction_key, r.user_id, p.username, p.avatar_url
  from public.event_reactions r join public.profiles p on p.id = r.user_id
  where r.event_id = p_event_id and (select app.can_see_event(p_event_id)) and app.can_see_name(r.user_id)
    and (r.user_id = auth.uid() or app.is_publicly_named(p.identity_mode, r.identity_mode, p.is_beacon_active, p.beacon_expires_at)
      and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year, r.created_at), p.id)
      and ((select not app.is_incognito() or p_event_id = any (app.team_event_ids()))
        or r.user_id = any ((select app.readable_friend_ids())::uuid[])))
  order by r.created_at desc
  limit 100
$$;

create function media_like_counts(p_urls text[]) returns table (media_url text, total integer, mine boolean)
language sql stable security definer set search_path = '' as $$
  select l.media_url, count(*)::integer, coalesce(bool_or(l.user_id = auth.uid()), false)
  from public.media_likes l
  where l.media_url = any (app.truncate_list(p_urls, 1000))
  group by l.media_url
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  increment_vibe_count, decrement_vibe_count, upsert_event_reaction, add_event_reaction, remove_event_reaction, like_photo, join_route,
  leave_route, event_reaction_counts, event_reactors, media_like_counts
from public, anon, authenticated;
grant execute on function event_reaction_counts, media_like_counts to anon, authenticated, service_role;
grant execute on function
  increment_vibe_count, decrement_vibe_count, upsert_event_reaction, add_event_reaction, remove_event_reaction, like_photo, join_route,
  leave_route, event_reactors
to authenticated, service_role;
