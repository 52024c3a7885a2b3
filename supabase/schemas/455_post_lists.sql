-- Lists of what guests posted. Authors are shown by app.person_card.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Returns an event's most liked or newest echoes, and the echoes that they reply to, so that threads are complete.
create function event_echoes(p_event_id uuid, p_newest boolean default false, p_limit integer default 30)
returns table (id uuid, body text, likes integer, parent_id uuid, created_at timestamptz, is_liked boolean, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  with recursive seen as not materialized (
    select * from public.echoes e
    where e.event_id = p_event_id and (not e.withheld and (select app.can_see_event(p_event_id)) or e.user_id = auth.uid())
      and not app.is_post_hidden_by_block((select app.blocked_post_author_ids(p_event_id)), e.user_id, e.identity_mode, e.created_at)),
  chosen as (
    select first.* from (
      (select * from seen e where not p_newest
       order by e.stands_last, e.likes desc, e.created_at desc limit least(greatest(p_limit, 0), 300))
      union all
      (select * from seen e where p_newest order by e.created_at desc limit least(greatest(p_limit, 0), 300))) first
    union
    -- `offset 0` prevents a scan of all echoes: the planner expects as many replies as the limit, but there are few.
    select answered.* from chosen c cross join lateral (
      select * from public.echoes e
      where e.id = c.parent_id and e.event_id = c.event_id
        and (not e.withheld and (select app.can_see_event(p_event_id)) or e.user_id = auth.uid())
        and not app.is_post_hidden_by_block((select app.blocked_post_author_ids(p_event_id)), e.user_id, e.identity_mode,
        e.created_at) offset 0) answered)
  select c.id, c.body, c.likes, c.parent_id, c.created_at,
    exists (select from public.echo_likes l where l.echo_id = c.id and l.user_id = auth.uid()),
    app.person_card(c.user_id, c.event_id, c.identity_mode, p_at => c.created_at)
  from chosen c order by not p_newest and c.stands_last, case when not p_newest then c.likes end desc, c.created_at desc, c.id
$$;

-- Returns recent texts for the trending topics. Leaves out posts of new members without a like from an older member, and suspended events.
create function newest_echoes(p_limit integer default 100) returns setof text
language sql stable security definer set search_path = '' as $$
  select e.body from public.echoes e where not e.stands_last and not e.withheld
    -- `offset 0` prevents a join, which would read all echoes instead of the newest.
    and not exists (select from public.events gone where gone.id = e.event_id and (gone.auto_hidden or gone.deleted_at is not null) offset 0)
  order by e.created_at desc limit least(greatest(p_limit, 0), 300)
$$;

-- Returns this week's reel captions for the trending topics.
create function newest_captions() returns setof text
language sql stable security definer set search_path = '' as $$
  select r.caption from public.reels r
  -- `offset 0` prevents a check of all reels of the week: they are checked one by one from the newest, until there are enough.
  cross join lateral (select where app.is_reel_visible(r, (select app.attended_event_ids())::uuid[], (select app.blocked_ids())::uuid[],
    (select app.viewer_age_rating())) offset 0) open
  where not r.is_deleted and not r.stands_last and r.caption is not null and r.created_at > now() - interval '7 days'
  order by r.created_at desc limit 200
$$;

-- Returns echoes outside events: the newest, a single one, or the replies to one, oldest first.
create function city_echoes(
  p_id uuid default null, p_parent_id uuid default null, p_limit integer default 1000, p_offset integer default 0)
returns table (id uuid, body text, likes integer, parent_id uuid, created_at timestamptz, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select e.id, e.body, e.likes, e.parent_id, e.created_at,
    app.person_card(e.user_id, app.alias_scope('thread', coalesce(e.parent_id, e.id)), e.identity_mode, p_at => e.created_at)
  from public.echoes e
  where e.event_id is null and (not e.withheld or e.user_id = auth.uid())
    and not app.is_post_hidden_by_block((select app.blocked_post_author_ids(null)), e.user_id, e.identity_mode, e.created_at)
    and case when p_id is not null then e.id = p_id else e.parent_id is not distinct from p_parent_id end
  order by case when p_parent_id is not null then e.created_at end, e.stands_last, e.created_at desc
  limit least(greatest(p_limit, 0), 1000) offset greatest(p_offset, 0)
$$;

-- Counts the caller's echoes for the weekly report.
create function count_own_echoes(p_from timestamptz, p_to timestamptz) returns integer
language sql stable security definer set search_path = '' as $$
  select count(*)::integer from public.echoes e
  where e.user_id = auth.uid() and e.created_at >= p_from and e.created_at < p_to
$$;

-- Returns the photos of an event, most liked first.
create function event_photos(p_event_id uuid, p_limit integer default 1000, p_offset integer default 0)
returns table (id uuid, url text, media_type text, like_count integer, is_liked boolean, profiles jsonb)
language sql stable security definer set search_path = '' as $$
  select g.id, g.url, g.media_type, g.like_count,
    exists (select from public.event_gallery_likes l where l.gallery_id = g.id and l.user_id = auth.uid()),
    app.person_card(g.user_id, g.event_id, g.identity_mode, p_at => g.created_at, p_list => 'pictures')
  from public.event_gallery g
  where g.event_id = p_event_id and (not g.withheld and (select app.can_see_event(p_event_id)) or g.user_id = auth.uid())
    and not app.is_picture_hidden_by_block((select app.blocked_picture_author_ids()), g.user_id, g.identity_mode, g.event_id, g.created_at)
  order by g.stands_last, g.like_count desc, g.created_at desc, g.id
  limit least(greatest(p_limit, 0), 1000) offset greatest(p_offset, 0)
$$;

-- Returns the newest pictures of all events for Explore. Signed-out users and minors see them too, so pictures of newcomers without a like
-- from an older member are left out, and pictures of events for adults unless the caller is one.
create function newest_pictures(p_limit integer default 30)
returns table (id uuid, kind text, media_url text, event_id uuid, created_at timestamptz, title text, category text)
language plpgsql stable security definer set search_path = '' as $$
declare
  unseen constant uuid[] := app.blocked_picture_author_ids();
  attended constant uuid[] := app.attended_event_ids();
  blocked constant uuid[] := app.blocked_ids();
  age constant integer := app.viewer_age_rating();
  max_rows constant integer := least(greatest(p_limit, 0), 100);
begin
  -- `offset 0` prevents a check of all pictures: they are checked one by one from the newest, until there are enough.
  return query
  (select g.id, 'photo', g.url, g.event_id, g.created_at, night.title, night.category
   from public.event_gallery g cross join lateral (
     select e.title, e.category from public.events e
     where e.id = g.event_id and e.deleted_at is null and not e.auto_hidden and app.event_min_age(e) <= age
       and not app.is_picture_hidden_by_block(unseen, g.user_id, g.identity_mode, g.event_id, g.created_at) offset 0) night
   where g.media_type = 'image' and not g.stands_last and not g.withheld
   order by g.created_at desc limit max_rows)
  union all
  (select m.id, 'moment', m.media_url, m.event_id, m.created_at, night.title, night.category
   from public.event_moments m cross join lateral (
     select e.title, e.category from public.events e
     where e.id = m.event_id and e.deleted_at is null and not e.auto_hidden and app.event_min_age(e) <= age
       and not app.is_picture_hidden_by_block(unseen, m.user_id, m.identity_mode, m.event_id, m.created_at)
       and not app.is_newcomer(m.user_id) offset 0) night
   where m.media_type = 'image' and m.expires_at > now() and not m.withheld
   order by m.created_at desc limit max_rows)
  union all
  (select r.id, 'reel', coalesce(nullif(r.thumbnail_url, ''), r.cover_url), r.event_id, r.created_at, night.title, night.category
   from public.reels r
   cross join lateral (
     select e.title, e.category
     from (select) reel left join public.events e on e.id = r.event_id and e.deleted_at is null and not e.auto_hidden
     where app.is_reel_visible(r, attended, blocked, age)
       and not exists (select from public.events asked where asked.id = r.event_id and app.event_min_age(asked) > age) offset 0) night
   where not r.is_deleted and not r.stands_last and not r.withheld and coalesce(nullif(r.thumbnail_url, ''), r.cover_url) <> ''
   order by r.created_at desc limit max_rows);
end $$;

-- Returns an event's moments of the last day, newest first. Includes all of the caller's, who may want to delete one.
create function moments_at(p_event_id uuid)
returns table (id uuid, media_url text, media_type text, caption text, expires_at timestamptz, view_count integer, reactions text,
  profiles jsonb)
language sql stable security definer set search_path = '' as $$
  with seen as not materialized (
    select * from public.event_moments m
    where m.event_id = p_event_id and m.expires_at > now()
      and (not m.withheld and (select app.can_see_event(p_event_id)) or m.user_id = auth.uid())
      and not app.is_picture_hidden_by_block((select app.blocked_picture_author_ids()), m.user_id, m.identity_mode, m.event_id, m.created_at))
  select m.id, m.media_url, m.media_type, m.caption, m.expires_at, m.view_count,
    -- For the author: "🔥 3  👑 1".
    case when m.user_id = auth.uid() then (
      select string_agg(r.emoji || ' ' || r.total, '  ' order by r.total desc, r.emoji)
      from (select emoji, count(distinct user_id) as total from public.event_moment_reactions where moment_id = m.id group by emoji) r) end,
    app.person_card(m.user_id, m.event_id, m.identity_mode, p_at => m.created_at, p_list => 'pictures')
  from (
    (select * from seen order by created_at desc limit 30)
    union
    (select * from seen where user_id = auth.uid() order by created_at desc limit 100)) m
  order by m.created_at desc
$$;

-- Returns an event's requests by votes. Includes the newest ones, which would otherwise never get votes, and the caller's own. Requests
-- are anonymous.
create function event_requests(p_event_id uuid, p_limit integer default 20)
returns table (id uuid, content text, vote_count integer, is_live boolean, created_at timestamptz, is_voted boolean, is_mine boolean)
language sql stable security definer set search_path = '' as $$
  with seen as not materialized (
    select * from public.pulse_requests r
    where r.event_id = p_event_id and (not r.withheld and (select app.can_see_event(p_event_id)) or r.user_id = auth.uid()))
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

-- Execute privileges
revoke execute on function
  event_echoes, newest_echoes, newest_captions, city_echoes, count_own_echoes, event_photos, newest_pictures, moments_at, event_requests
from public, anon, authenticated;
grant execute on function
  event_echoes, newest_echoes, newest_captions, city_echoes, event_photos, newest_pictures, moments_at, event_requests
to anon, authenticated, service_role;
grant execute on function count_own_echoes to authenticated, service_role;
