-- Posts by guests of an event: Echoes, requests, photos, moments. Authors are shown by name or alias, because a post reveals where its
-- author is.
set search_path = public, extensions;

-- A short post at an event or for the whole city, or a reply to one.
create table echoes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid references events on delete cascade, -- null = city-wide
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  body text not null check (btrim(body) <> ''),
  parent_id uuid references echoes on delete set null,
  likes integer not null default 0,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false, -- written by a new member, listed last (app.check_newcomer_post)
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on echoes (event_id, stands_last, likes desc);
create index on echoes (event_id, created_at desc);
create index on echoes (parent_id, created_at);
create index on echoes (created_at desc) where event_id is null and parent_id is null;
create index on echoes (user_id, created_at desc);
create index on echoes (created_at desc) where not stands_last;
create index on echoes (user_id) where stands_last;

create table echo_likes (
  id uuid primary key default gen_random_uuid(),
  echo_id uuid not null references echoes on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (echo_id, user_id)
);
create index on echo_likes (user_id);

-- A request on an event's request board.
create table pulse_requests (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  content text not null check (btrim(content) <> ''),
  vote_count integer not null default 1,
  is_live boolean not null default false,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false, -- written by a new member, listed last (app.check_newcomer_post)
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on pulse_requests (event_id, vote_count desc);
create index on pulse_requests (user_id);
create index on pulse_requests (user_id) where stands_last;

create table pulse_votes (
  id uuid primary key default gen_random_uuid(),
  request_id uuid not null references pulse_requests on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (request_id, user_id)
);
create index on pulse_votes (user_id);

create table event_gallery (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  url text not null,
  media_type text not null default 'image' check (media_type in ('image','video')),
  like_count integer not null default 0,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false, -- written by a new member, listed last (app.check_newcomer_post)
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_gallery (event_id, stands_last, like_count desc, created_at desc);
create index on event_gallery (created_at desc) where media_type = 'image';
create index on event_gallery (user_id, created_at desc);
create index on event_gallery (user_id) where stands_last;

create table event_gallery_likes (
  id uuid primary key default gen_random_uuid(),
  gallery_id uuid not null references event_gallery on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (gallery_id, user_id)
);
create index on event_gallery_likes (user_id);

-- A photo or clip shown for 24 hours at an event.
create table event_moments (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  media_url text not null,
  media_type text not null default 'image' check (media_type in ('image', 'video')),
  caption text,
  expires_at timestamptz not null default now() + interval '24 hours',
  view_count integer not null default 0,
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_moments (event_id, created_at desc);
create index on event_moments (created_at desc) where media_type = 'image';
create index on event_moments (user_id);

create table event_moment_views (
  id uuid primary key default gen_random_uuid(),
  moment_id uuid not null references event_moments on delete cascade,
  viewer_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (moment_id, viewer_id)
);
create index on event_moment_views (viewer_id);

create table event_moment_reactions (
  id uuid primary key default gen_random_uuid(),
  moment_id uuid not null references event_moments on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  emoji text not null check (emoji in ('🔥', '❤️', '😍', '🙌', '💥', '👑')),
  created_at timestamptz not null default now()
);
create index on event_moment_reactions (moment_id);
create index on event_moment_reactions (user_id);
alter publication supabase_realtime add table echoes, pulse_requests;

-- Read and write access

alter table echoes enable row level security;
alter table echo_likes enable row level security;
alter table pulse_requests enable row level security;
alter table pulse_votes enable row level security;
alter table event_gallery enable row level security;
alter table event_gallery_likes enable row level security;
alter table event_moments enable row level security;
alter table event_moment_views enable row level security;
alter table event_moment_reactions enable row level security;
revoke all on
  echoes, echo_likes, pulse_requests, pulse_votes, event_gallery, event_gallery_likes, event_moments, event_moment_views,
  event_moment_reactions
from public, anon, authenticated;
grant all on
  echoes, echo_likes, pulse_requests, pulse_votes, event_gallery, event_gallery_likes, event_moments, event_moment_views,
  event_moment_reactions
to service_role;

-- Clients can't read the authors of posts: the functions of the post lists show them by name or alias. The team can take posts down.
grant select (id, event_id, body, parent_id, likes, created_at) on echoes to anon, authenticated;
grant insert, delete on echoes, event_gallery, event_moments to authenticated;
grant select, insert, update, delete on echo_likes, pulse_votes, event_gallery_likes to authenticated;
grant select (id, event_id, content, vote_count, is_live, created_at) on pulse_requests to anon, authenticated;
grant insert, update, delete on pulse_requests to authenticated;
grant select (id, event_id, url, media_type, like_count, created_at) on event_gallery to anon, authenticated;
grant select (id, event_id, media_url, media_type, caption, expires_at, view_count, created_at) on event_moments to anon, authenticated;
grant select, insert, update on event_moment_views to authenticated;

-- Reactions have no name in any identity mode: one that appears and disappears with the mode would reveal the user.
grant insert, select (id, moment_id, emoji, created_at) on event_moment_reactions to authenticated;

-- Uses `select true` instead of `exists`, with which the planner would read all events first.
create policy read on echoes for select using (user_id = (select auth.uid()) or not withheld and (event_id is null or (select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.readable_team_event_ids())::uuid[])));
create policy add on echoes for insert to authenticated with check (user_id = (select auth.uid()));
create policy remove on echoes for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create policy own on echo_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy read on pulse_requests for select using (user_id = (select auth.uid()) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.readable_team_event_ids())::uuid[])));
create policy add on pulse_requests for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on pulse_requests for update to authenticated using (app.can_manage_event(event_id));
create policy remove on pulse_requests for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create policy own on pulse_votes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy read on event_gallery for select using (user_id = (select auth.uid()) or not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
  or event_id = any ((select app.readable_team_event_ids())::uuid[])));
create policy add on event_gallery for insert to authenticated with check (user_id = (select auth.uid()));
create policy remove on event_gallery for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create policy "blocked users can't see pictures" on event_gallery as restrictive for select
  using (not app.is_picture_hidden_by_block((select app.blocked_picture_author_ids()), user_id, identity_mode, event_id, created_at));
create policy own on event_gallery_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy "moments expire after a day" on event_moments for select
  using (user_id = (select auth.uid()) or expires_at > now() and not withheld and ((select true from events e where e.id = event_id and e.deleted_at is null)
    or event_id = any ((select app.readable_team_event_ids())::uuid[])));
create policy "users post moments" on event_moments for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "the author and moderators remove moments" on event_moments for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create policy "blocked users can't see pictures" on event_moments as restrictive for select
  using (not app.is_picture_hidden_by_block((select app.blocked_picture_author_ids()), user_id, identity_mode, event_id, created_at));
create policy "users manage their own views" on event_moment_views for all to authenticated
  using (viewer_id = (select auth.uid())) with check (viewer_id = (select auth.uid()));
create policy "reactions are for the moment's author" on event_moment_reactions for select to authenticated
  using (user_id = (select auth.uid()) or app.is_own_moment(moment_id));
create policy "users react to current moments" on event_moment_reactions for insert to authenticated
  with check (user_id = (select auth.uid())
    and exists (select from event_moments m where m.id = moment_id and m.expires_at > now()));

-- Triggers

create trigger t50_guard before insert on echoes
for each row when (app.is_client()) execute function app.guard_columns('{"likes": 0}');
create trigger t60_broadcast after insert or delete on echoes for each row execute function app.broadcast_change('echoes');
create trigger t60_broadcast_likes after update of likes on echoes for each row execute function app.broadcast_change('likes');
create trigger t70_check_post before insert on echoes for each row execute function app.check_post('echo');
create trigger t70_delete_notifications after delete on echoes referencing old table as gone
for each statement execute function app.delete_row_notifications('echo');
create trigger t50_guard before update on echo_likes
for each row when (app.is_client()) execute function app.guard_columns('{}', 'echo_id');
create trigger count_row after insert or delete on echo_likes
for each row execute function app.update_row_count('echoes', 'likes', 'echo_id');
create trigger t20_check_participant before insert on echo_likes for each row
  execute function app.check_participant('user_id', 'echo_id', 'echo');
create trigger t50_list_normally after insert on echo_likes
for each row execute function app.list_normally_after_reaction('echoes', 'echo_id');
create trigger t60_broadcast after insert or delete or update of vote_count, is_live on pulse_requests
for each row execute function app.broadcast_change('requests');
create trigger t20_queue_score_update_delete after delete on pulse_requests for each row execute function app.queue_score_update('user_id');
create trigger t70_check_post before insert on pulse_requests for each row execute function app.check_post('request');
create trigger t50_guard before update on pulse_votes
for each row when (app.is_client()) execute function app.guard_columns('{}', 'request_id');
create trigger count_vote after insert on pulse_votes
for each row when (pg_trigger_depth() = 0) execute function app.update_row_count('pulse_requests', 'vote_count', 'request_id');
create trigger subtract_vote after delete on pulse_votes
for each row execute function app.update_row_count('pulse_requests', 'vote_count', 'request_id');
create trigger t20_check_participant before insert on pulse_votes for each row
  execute function app.check_participant('user_id', 'request_id', 'request');
create trigger t50_list_normally after insert on pulse_votes
for each row execute function app.list_normally_after_reaction('pulse_requests', 'request_id');
create trigger t50_guard before insert on event_gallery
for each row when (app.is_client()) execute function app.guard_columns('{"like_count": 0}');
create trigger t60_broadcast after insert or delete on event_gallery for each row execute function app.broadcast_change('gallery');
create trigger t60_broadcast_likes after update of like_count on event_gallery for each row execute function app.broadcast_change('photo_likes');
create trigger t20_queue_score_update_delete after delete on event_gallery for each row execute function app.queue_score_update('user_id');
create trigger t30_refuse_foreign_pictures after insert or update of url on event_gallery for each row
  execute function app.refuse_foreign_pictures();
create trigger t70_check_post before insert on event_gallery for each row execute function app.check_post('photo');
create trigger queue_file_deletion after delete on event_gallery for each row execute function app.queue_file_deletion('url', 'user_id');
create trigger t50_guard before update on event_gallery_likes
for each row when (app.is_client()) execute function app.guard_columns('{}', 'gallery_id');
create trigger count_row after insert or delete on event_gallery_likes
for each row execute function app.update_row_count('event_gallery', 'like_count', 'gallery_id');
create trigger t20_check_participant before insert on event_gallery_likes for each row
  execute function app.check_participant('user_id', 'gallery_id', 'photo');
create trigger t50_list_normally after insert on event_gallery_likes
for each row execute function app.list_normally_after_reaction('event_gallery', 'gallery_id');
create trigger t60_broadcast after insert or delete on event_moments for each row execute function app.broadcast_change('moments');
create trigger t30_refuse_foreign_pictures after insert or update of media_url on event_moments for each row
  execute function app.refuse_foreign_pictures();
create trigger t70_check_post before insert on event_moments for each row execute function app.check_post('moment');
create trigger queue_file_deletion after delete on event_moments for each row execute function app.queue_file_deletion('media_url', 'user_id');
create trigger t20_check_participant before insert on event_moment_reactions for each row
execute function app.check_participant('user_id', 'moment_id', 'moment');

-- Refuses replies to a missing echo or one of another event. A reply is always newer than its parent, so threads have no cycles.
create function app.refuse_misplaced_reply() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (
    select from public.echoes e where e.id = new.parent_id and e.event_id is not distinct from new.event_id) then
    raise exception 'invalid input: what this answers is no longer here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t80_refuse_misplaced_reply before insert on echoes for each row when (new.parent_id is not null)
execute function app.refuse_misplaced_reply();

-- Lets the organiser change only which request is live.
create function app.guard_request() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.vote_count := 1;
    new.is_live := false;
    new.created_at := now();
    return new;
  end if;
  old.is_live := new.is_live;
  return old;
end $$;
create trigger t50_guard before insert or update on pulse_requests
for each row when (app.is_client()) execute function app.guard_request();

-- Adds the author's vote to a new request.
create function app.add_author_vote() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.pulse_votes (request_id, user_id) values (new.id, new.user_id);
  return null;
end $$;
create trigger t70_add_author_vote after insert on pulse_requests for each row execute function app.add_author_vote();

create function app.guard_new_moment() returns trigger
language plpgsql set search_path = '' as $$
begin
  if app.is_client() then
    new.view_count := 0;
    new.created_at := now();
    new.expires_at := least(new.expires_at, now() + interval '24 hours');
  end if;
  return new;
end $$;
create trigger t50_guard before insert on event_moments for each row execute function app.guard_new_moment();

-- Refuses moments earlier than two hours before the start or later than a day after the end, as the app's `acceptsMoments` does.
create function app.refuse_moment_outside_event() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
begin
  select * into event from public.events e where e.id = new.event_id;
  if (event.event_date + coalesce(app.parse_time(event.event_time),
    '00:00')) at time zone 'Africa/Johannesburg' > now() + interval '2 hours' then
    raise exception 'permission denied: this event has not begun' using errcode = '42501';
  elsif app.event_end(event) < now() - interval '1 day' then
    raise exception 'permission denied: this event is over' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t80_check_time before insert on event_moments for each row when (app.is_client())
  execute function app.refuse_moment_outside_event();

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

-- Functions

-- Counts the moments that the caller watched, when they close the viewer: each view except the author's own, up to ten per user and day.
create function see_moments(p_moment_ids uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  shown uuid[] := app.truncate_list(p_moment_ids, 200);
begin
  -- Many viewers close at once: lock in one order to avoid deadlocks.
  perform from public.event_moments m where m.id = any (shown) order by m.id for no key update;
  insert into public.event_moment_views (moment_id, viewer_id)
  select m.id, auth.uid() from public.event_moments m where m.id = any (shown) and m.user_id <> auth.uid()
  on conflict do nothing;
  update public.event_moments m set view_count = m.view_count + s.times
  from (
    select s.id, least(s.times, greatest(10 + s.times - app.consume_quota(auth.uid()::text, 'moment ' || s.id, '1 day', s.times), 0)) as times
    from (select id, count(*) as times from unnest(shown) id group by id order by id) s) s
  where m.id = s.id and m.user_id <> auth.uid();
end $$;

create function increment_echo_like(p_echo_id uuid) returns integer
language plpgsql set search_path = '' as $$
begin
  insert into public.echo_likes (echo_id, user_id) values (p_echo_id, auth.uid()) on conflict do nothing;
  return coalesce((select e.likes from public.echoes e where e.id = p_echo_id), 0);
end $$;

create function decrement_echo_like(p_echo_id uuid) returns integer
language plpgsql set search_path = '' as $$
begin
  delete from public.echo_likes l where l.echo_id = p_echo_id and l.user_id = auth.uid();
  return coalesce((select e.likes from public.echoes e where e.id = p_echo_id), 0);
end $$;

create function cast_pulse_vote(p_request_id uuid, p_user_id uuid) returns integer
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.pulse_votes (request_id, user_id) values (p_request_id, p_user_id) on conflict do nothing;
  return coalesce((select r.vote_count from public.pulse_requests r where r.id = p_request_id), 0);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function see_moments, increment_echo_like, decrement_echo_like, cast_pulse_vote from public, anon, authenticated;
grant execute on function see_moments, increment_echo_like, decrement_echo_like, cast_pulse_vote to authenticated, service_role;
