-- Statistics for hosts: visits, reach, ratings.
set search_path = public, extensions;

-- A user's rating of an event; the host reads the text.
create table event_ratings (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  rating integer not null check (rating between 1 and 5),
  review text,
  created_at timestamptz not null default now(),
  unique (event_id, user_id),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_ratings (event_id, created_at desc);
create index on event_ratings (user_id);
alter publication supabase_realtime add table event_ratings;

-- Read and write access

alter table event_ratings enable row level security;
revoke all on event_ratings from public, anon, authenticated;
grant all on event_ratings to service_role;

-- Ratings are for the host, who reads them by name or alias through host_activity.
grant select, insert, update on event_ratings to authenticated;

create policy read on event_ratings for select to authenticated using (user_id = (select auth.uid()));
create policy add on event_ratings for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_ratings for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Triggers

create trigger t50_guard before insert or update on event_ratings
for each row when (app.is_client()) execute function app.guard_columns('{"withheld": false}', 'event_id', 'user_id', 'identity_mode');
create trigger t70_check_not_cancelled before insert or update on event_ratings
for each row when (app.is_client()) execute function app.refuse_cancelled_event();
create trigger t61_broadcast_counts after insert or update of rating or delete on event_ratings
for each row execute function app.broadcast_change('counts');
create trigger t62_broadcast_to_team after insert or update of rating or delete on event_ratings
for each row execute function app.broadcast_change('team_counts');
create trigger t20_check_participant before insert on event_ratings for each row
  execute function app.check_participant('user_id', 'event_id', 'event');
create trigger t40_refuse_blocked_pair_update before update of rating, review on event_ratings for each row
  execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger t70_copy_identity_mode before insert on event_ratings for each row execute function app.copy_identity_mode('user_id');
create trigger t60_refuse_reported_id before insert on event_ratings for each row when (app.is_client())
  execute function app.refuse_reported_id('review');

-- Refuses ratings by the event's team, and those before the event began. The text reaches the host like a message, so children get it only
-- from users they follow.
create function app.refuse_early_rating() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  host constant uuid := (select e.author_id from public.events e where e.id = new.event_id);
begin
  if exists (
    select from public.events e
    where e.id = new.event_id and e.event_date + coalesce(app.parse_time(e.event_time), '00:00') > app.local_time()) then
    raise exception 'permission denied: this event has not begun' using errcode = '42501';
  elsif new.event_id = any (app.team_event_ids()) then
    raise exception 'permission denied: you cannot rate your own event' using errcode = '42501';
  elsif btrim(new.review) <> '' and app.is_child(host) and not app.can_contact(new.user_id, host) then
    raise exception 'permission denied: only stars are possible here, unless the host follows you' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t70_check_event_started before insert or update on event_ratings
for each row when (app.is_client()) execute function app.refuse_early_rating();

-- Functions

-- Returns the newest 10,000 visits to the organiser's events.
-- - `events` and `people` contain each id once. A visit contains its positions in these lists, the time in seconds, and the identity mode
--   if it isn't public.
-- - Guests who were only checked in appear by name or not at all.
-- - Times of visits with a pseudonym are rounded to the hour, because the guest list has the name beside nearly the same second.
create function event_touchdowns(p_event_ids uuid[] default null) returns jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  managed uuid[] := app.managed_event_ids();
  chosen uuid[] := case
    when p_event_ids is null then array(select e.id from public.events e where e.author_id = auth.uid())
    else array(select unnest(p_event_ids) intersect select unnest(managed)) end;
begin
  return (
    with came as materialized (
      select c.event_id, c.user_id, c.checked_in_at, coalesce(c.identity_mode, 'public') as mode, false as is_by_door
      from public.live_checkins c where c.event_id = any (chosen)
      union all
      select a.event_id, a.user_id, a.checked_in_at, 'public', true
      from public.event_checkins a
      where a.event_id = any (chosen) and coalesce(a.identity_mode, 'public') = 'public' and not exists (
        select from public.live_checkins c where c.event_id = a.event_id and c.user_id = a.user_id)
      order by checked_in_at desc limit 10000),
    known as materialized (
      select * from app.visitor_ids(array(select distinct user_id from came where mode = 'public'))),
    visits as materialized (
      select c.event_id, c.mode, coalesce(k.shown_id, app.visitor_pseudonym(c.user_id, c.event_id)) as shown_id,
        case when k.shown_id = c.user_id then c.checked_in_at else date_trunc('hour', c.checked_in_at) end as checked_in_at
      from came c left join known k on k.user_id = c.user_id and c.mode = 'public'
      where not c.is_by_door or k.shown_id = c.user_id),
    places as materialized (
      select v.event_id, row_number() over () - 1 as place from visits v group by v.event_id),
    people as materialized (
      select v.shown_id, row_number() over () - 1 as place from visits v group by v.shown_id)
    select jsonb_build_object(
      'events', (select coalesce(jsonb_agg(event_id order by place), '[]') from places),
      'people', (select coalesce(jsonb_agg(shown_id order by place), '[]') from people),
      'visits', (
        select coalesce(jsonb_agg(case v.mode when 'public' then jsonb_build_array(e.place, p.place, at.second)
          else jsonb_build_array(e.place, p.place, at.second, v.mode) end order by v.checked_in_at desc, p.place), '[]')
        from visits v cross join lateral (select floor(extract(epoch from v.checked_in_at))::bigint as second) at
        join places e using (event_id) join people p using (shown_id))));
end $$;

-- Returns an event's numbers for its organiser and co-hosts, including users in ghost mode. With p_with_people, also the users behind the
-- newest 5,000 actions of each kind:
-- - `people` contains each user once. Actions contain the position in that list, likes also their age in days.
-- - Users whose name or visits the organiser may not know get the pseudonym of their visits: their name would link these visits to other
--   events.
-- - Visits in ghost or celebrity mode are only counted.
create function poster_insights(p_event_id uuid, p_with_people boolean default false) returns jsonb
-- Avoid nested loops: the planner underestimates the lists, which have thousands of rows.
language plpgsql stable security definer set search_path = '' set enable_nestloop = off as $$
declare
  me constant uuid := auth.uid();
  managed uuid[] := app.managed_event_ids();
  today constant date := app.today();
  totals jsonb;
begin
  if p_event_id is null or p_event_id <> all (managed) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  select jsonb_build_object(
    'likes', (select count(*) from public.media_likes l where l.event_id = p_event_id),
    'reactions', (select count(*) from public.event_reactions r where r.event_id = p_event_id),
    'touchdowns', app.event_attendance_count(p_event_id),
    'views', coalesce(sum(greatest(v.view_count, 1)), 0),
    'reach', count(*),
    'fans', (
      select count(*) from (
        select l.user_id, coalesce(l.identity_mode, 'public') <> 'public' as in_hiding from public.media_likes l where l.event_id = p_event_id
        union
        select r.user_id, coalesce(r.identity_mode, 'public') <> 'public' from public.event_reactions r where r.event_id = p_event_id
        union
        select c.user_id, false from public.live_checkins c
        where c.event_id = p_event_id and coalesce(c.identity_mode, 'public') = 'public') fan))
  into totals from public.event_views v
  where v.event_id = p_event_id and v.user_id <> (select e.author_id from public.events e where e.id = p_event_id);
  if not p_with_people then
    return jsonb_build_object('totals', totals);
  end if;
  return (
    with liked as materialized (
      select l.user_id, coalesce(l.identity_mode, 'public') <> 'public' as in_hiding, today - app.local_time(l.created_at)::date as days
      from public.media_likes l where l.event_id = p_event_id order by l.created_at desc limit 5000),
    reacted as materialized (
      select r.user_id, coalesce(r.identity_mode, 'public') <> 'public' as in_hiding
      from public.event_reactions r where r.event_id = p_event_id order by r.created_at desc limit 5000),
    arrived as materialized (
      select c.user_id from public.live_checkins c
      where c.event_id = p_event_id and coalesce(c.identity_mode, 'public') = 'public'
      order by c.checked_in_at desc limit 5000),
    admirers as materialized (select user_id, in_hiding from liked union select user_id, in_hiding from reacted),
    -- Applies the rule of app.can_see_name to all users at once.
    named as materialized (
      select id from unnest(app.publicly_named_ids(array(select user_id from admirers where not in_hiding))) id
      where id <> all ((select app.blocked_ids())::uuid[]) and id <> me
      union all select me),
    fans as materialized (
      select a.user_id, a.in_hiding, case when a.in_hiding then app.visitor_pseudonym(a.user_id, p_event_id) when n.id is not null then a.user_id
        else app.pseudonym(a.user_id, 'visitor of ' || me) end as shown_id
      from admirers a left join named n on n.id = a.user_id),
    deeds as (
      select 'like' as kind, f.shown_id, l.days from liked l join fans f using (user_id, in_hiding)
      union all
      select 'reaction', f.shown_id, null from reacted r join fans f using (user_id, in_hiding)
      union all
      select 'touchdown', v.shown_id, null from app.visitor_ids(array(select user_id from arrived)) v),
    -- Number the users and find each one's first action in one sorted pass: joining the lists is slower.
    placed as (
      select d.*, dense_rank() over by_person - 1 as place, lag(d.shown_id) over by_person is distinct from d.shown_id as is_first
      from deeds d window by_person as (order by d.shown_id))
    select jsonb_build_object(
      'totals', totals,
      'people', coalesce(jsonb_agg(d.shown_id order by d.place) filter (where d.is_first), '[]'),
      'likes', coalesce(jsonb_agg(jsonb_build_array(d.place, d.days)) filter (where d.kind = 'like'), '[]'),
      'reactions', coalesce(jsonb_agg(d.place) filter (where d.kind = 'reaction'), '[]'),
      'touchdowns', coalesce(jsonb_agg(d.place) filter (where d.kind = 'touchdown'), '[]'))
    from placed d);
end $$;

-- Returns the attendance of the caller's last 200 events in total, including guests in ghost mode, without names.
create function owner_attendance()
returns table (
  checkins integer, attendees integer, going integer,
  regulars integer, -- users who came to several events
  busiest_day integer, -- 0 = Sunday; after midnight it counts as the day before
  events jsonb -- the 12 most attended events: [{"id", "title", "event_date", "attendees", "going"}, …]
)
language sql stable security definer set search_path = '' as $$
  with own as materialized (
    select e.id, e.title, e.event_date, e.created_at
    from public.events e
    where e.author_id = auth.uid()
      and ((app.event_start(e) <= now()) is not false or exists (select from public.live_checkins c where c.event_id = e.id))
    order by e.created_at desc limit 200),
  visits as materialized (
    select c.event_id, c.user_id, coalesce(bool_or(c.identity_mode <> 'public'), false) as in_hiding,
      extract(dow from app.night_date(min(c.checked_in_at)))::integer as day
    from (
      select event_id, user_id, checked_in_at, identity_mode from public.live_checkins
      union all select event_id, user_id, checked_in_at, identity_mode from public.event_checkins) c
    where c.event_id in (select id from own) group by c.event_id, c.user_id),
  came as materialized (select o.id, app.event_attendance_count(o.id)::integer as attendees from own o), -- as on its page
  answers as materialized (
    select a.event_id, count(*)::integer as going
    from public.event_rsvps a where a.event_id in (select id from own) and a.status = 'going' group by a.event_id),
  -- A public visit after one in ghost mode counts as a new guest: otherwise the host would learn from the number that this guest had been
  -- there before.
  people as (select count(*) as events from visits group by user_id, in_hiding)
  select (select coalesce(sum(c.attendees), 0) from came c)::integer, count(*)::integer, (select coalesce(sum(a.going), 0) from answers a)::integer,
    (count(*) filter (where p.events > 1))::integer,
    (select v.day from visits v group by v.day order by count(*) desc, v.day limit 1),
    (select coalesce(jsonb_agg(to_jsonb(top_event) - 'created_at' order by top_event.attendees desc, top_event.created_at desc), '[]') from (
      select o.*, came.attendees, coalesce(a.going, 0) as going
      from own o join came using (id)
      left join answers a on a.event_id = o.id
      order by 5 desc, o.created_at desc limit 12) top_event)
  from people p
$$;

-- Returns the RSVPs and likes at the caller's events for each of the last seven days; nothing for users who never posted an event.
create function host_week(p_timezone text default 'Africa/Johannesburg')
returns table (day date, rsvps integer, vibes integer)
language plpgsql stable security definer set search_path = '' as $$
declare
  today date := (now() at time zone p_timezone)::date;
  since timestamptz := (today - 6)::timestamp at time zone p_timezone;
  own uuid[] := array(select e.id from public.events e where e.author_id = auth.uid());
begin
  return query
  select week.day::date,
    (select count(*)::integer from unnest(answered) at where at = week.day::date),
    (select count(*)::integer from unnest(liked) at where at = week.day::date)
  from (select
      array(select (a.created_at at time zone p_timezone)::date from public.event_rsvps a
            where a.event_id = any (own) and a.created_at >= since) as answered,
      array(select (v.created_at at time zone p_timezone)::date from public.event_vibes v
            where v.event_id = any (own) and v.created_at >= since) as liked) found,
    generate_series(today - 6, today, interval '1 day') week (day)
  where own <> '{}'
  order by week.day;
end $$;

-- Returns what people did at one of the caller's events, newest first; without p_event_id, at all of them, and new followers.
-- - RSVPs show the name if the guest list does; all else shows an alias if the user isn't publicly named.
-- - The next page begins after the action of `p_before` with the id `p_after`.
create function host_activity(
  p_event_id uuid default null, p_kind text default null, p_before timestamptz default null, p_after uuid default null,
  p_limit integer default 50)
returns table (id uuid, kind text, created_at timestamptz, title text, person jsonb, words text, rating integer)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me constant uuid := auth.uid();
  max_rows constant integer := least(greatest(p_limit, 0), 200);
  -- 'infinity' = first page.
  before constant timestamptz := coalesce(p_before, 'infinity');
  after constant uuid := coalesce(p_after, 'ffffffff-ffff-ffff-ffff-ffffffffffff');
begin
  return query
  with own as materialized (
    select e.id, e.title from public.events e
    where e.author_id = me and e.deleted_at is null and (p_event_id is null or e.id = p_event_id)
  ), deeds as (
    select done.*, own.title from own cross join lateral (
      (select v.id, 'vibe' as kind, v.created_at, v.user_id, v.event_id as place, v.identity_mode as mode, null as words, null::integer as rating
       from public.event_vibes v
       where v.event_id = own.id and v.user_id <> me and (v.created_at, v.id) < (before, after)
         and coalesce(p_kind, 'vibe') = 'vibe'
       order by v.created_at desc, v.id desc limit max_rows)
      union all
      (select a.id, 'rsvp', a.created_at, a.user_id, a.event_id, null, a.status, null
       from public.event_rsvps a
       where a.event_id = own.id and a.user_id <> me and (a.created_at, a.id) < (before, after)
         and coalesce(p_kind, 'rsvp') = 'rsvp'
       order by a.created_at desc, a.id desc limit max_rows)
      union all
      (select o.id, 'echo', o.created_at, o.user_id, o.event_id, o.identity_mode, left(o.body, 100), null
       from public.echoes o
       where o.event_id = own.id and o.user_id <> me and not o.withheld and (o.created_at, o.id) < (before, after)
         and coalesce(p_kind, 'echo') = 'echo'
       order by o.created_at desc, o.id desc limit max_rows)
      union all
      (select r.id, 'rating', r.created_at, r.user_id, r.event_id, r.identity_mode, r.review, r.rating
       from public.event_ratings r
       where r.event_id = own.id and r.user_id <> me and not r.withheld and (r.created_at, r.id) < (before, after)
         and coalesce(p_kind, 'rating') = 'rating'
       order by r.created_at desc, r.id desc limit max_rows)) done
    union all
    (select f.id, 'follow', f.created_at, f.follower_id, app.alias_scope('host', me), null, null, null, null
     from public.follows f
     where p_event_id is null and f.following_id = me and (f.created_at, f.id) < (before, after)
       and coalesce(p_kind, 'follow') = 'follow'
     order by f.created_at desc, f.id desc limit max_rows)
  ), newest as materialized (
    select * from deeds d order by d.created_at desc, d.id desc limit max_rows
  )
  select n.id, n.kind, n.created_at, n.title,
    -- RSVPs may show the name, and a like follows within seconds. With one alias for likes, ratings and Echoes the host could match them
    -- all.
    app.person_card(n.user_id, n.place, n.mode, n.kind = 'rsvp' and not app.has_blocked_me(n.user_id) and exists (
        select from public.profiles p where p.id = n.user_id and app.is_guest_named(p, app.are_lifts_needed(n.place))),
      case when n.kind <> 'follow' then n.created_at end, -- a follow has no time of writing: it still applies
      case when n.kind in ('rsvp', 'vibe', 'rating') then n.kind end), n.words, n.rating
  from newest n order by n.created_at desc, n.id desc;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function event_touchdowns, poster_insights, owner_attendance, host_week, host_activity from public, anon, authenticated;
grant execute on function event_touchdowns, poster_insights, owner_attendance, host_week, host_activity to authenticated, service_role;
