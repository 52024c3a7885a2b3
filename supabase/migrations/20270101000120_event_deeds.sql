-- What people do at an event, and what is told of it: answers, reactions, who is there, and figures without names.
set search_path = public, extensions;

-- Likes, answers and reactions. The row rules and triggers of the tables hold inside all of these.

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

create function upsert_rsvp(p_event_id uuid, p_user_id uuid, p_status text) returns event_rsvps
language plpgsql set search_path = '' as $$
declare
  answer public.event_rsvps;
begin
  perform app.require_self(p_user_id);
  insert into public.event_rsvps (event_id, user_id, status) values (p_event_id, p_user_id, p_status)
  on conflict (event_id, user_id) do update set status = excluded.status
  returning * into answer;
  return answer;
end $$;

create function upsert_rsvp_tier(p_event_id uuid, p_user_id uuid, p_tier_id text) returns event_rsvps
language plpgsql set search_path = '' as $$
declare
  answer public.event_rsvps;
begin
  perform app.require_self(p_user_id);
  insert into public.event_rsvps (event_id, user_id, status, tier_id) values (p_event_id, p_user_id, 'going', p_tier_id)
  on conflict (event_id, user_id) do update set status = excluded.status, tier_id = excluded.tier_id
  returning * into answer;
  return answer;
end $$;

create function remove_rsvp(p_event_id uuid, p_user_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  delete from public.event_rsvps a where a.event_id = p_event_id and a.user_id = p_user_id;
  return true;
end $$;

-- Taps follow each other: of two at the same instant one would miss the other's, and both would stand.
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

-- What is switched on and off answers how many have it on by now: it may have been on already, from another device.

create function add_event_reaction(p_event_id uuid, p_user_id uuid, p_key text) returns integer
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.event_reactions (event_id, user_id, reaction_key) values (p_event_id, p_user_id, p_key)
  on conflict do nothing;
  return (select c.total from public.event_reaction_counts(p_event_id) c where c.reaction_key = p_key);
end $$;

-- Without a key all of them.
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

create function submit_event_rating(p_event_id uuid, p_user_id uuid, p_rating integer, p_review text default null)
returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.event_ratings (event_id, user_id, rating, review)
  values (p_event_id, p_user_id, p_rating, p_review)
  on conflict (event_id, user_id) do update set rating = excluded.rating, review = excluded.review;
  return true;
end $$;

create function add_pulse_request(p_event_id uuid, p_user_id uuid, p_content text) returns pulse_requests
language plpgsql set search_path = '' as $$
declare
  request public.pulse_requests;
begin
  perform app.require_self(p_user_id);
  insert into public.pulse_requests (event_id, user_id, content) values (p_event_id, p_user_id, p_content)
  returning id, event_id, p_user_id, content, vote_count, is_live, created_at into request;
  return request;
end $$;

create function cast_pulse_vote(p_request_id uuid, p_user_id uuid) returns integer
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.pulse_votes (request_id, user_id) values (p_request_id, p_user_id) on conflict do nothing;
  return coalesce((select r.vote_count from public.pulse_requests r where r.id = p_request_id), 0);
end $$;

-- The vote row has counted already; this only tells the present number.
create function increment_pulse_votes(p_request_id uuid) returns pulse_requests
language plpgsql stable set search_path = '' as $$
declare
  request public.pulse_requests;
begin
  select r.id, r.event_id, null, r.content, r.vote_count, r.is_live, r.created_at into request
  from public.pulse_requests r where r.id = p_request_id;
  return request;
end $$;

create function add_gallery_item(p_event_id uuid, p_user_id uuid, p_url text, p_type text default 'image')
returns event_gallery
language plpgsql set search_path = '' as $$
declare
  item public.event_gallery;
begin
  perform app.require_self(p_user_id);
  insert into public.event_gallery (event_id, user_id, url, media_type)
  values (p_event_id, p_user_id, p_url, coalesce(p_type, 'image'))
  returning id, event_id, p_user_id, url, media_type, like_count, created_at into item;
  return item;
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

-- A Touch Down without a word on privacy takes the stored mode, which the table's trigger puts in.
create function check_in_live(p_event_id uuid, p_user_id uuid, p_lat double precision, p_lon double precision)
returns boolean
language plpgsql set search_path = '' as $$
declare
  ends_at timestamptz;
begin
  perform app.require_self(p_user_id);
  select app.event_end(e) into ends_at from public.events e where e.id = p_event_id;
  insert into public.live_checkins (event_id, user_id, lat, lon, expires_at)
  values (p_event_id, p_user_id, p_lat, p_lon, case when ends_at > now() then ends_at else now() + interval '4 hours' end)
  on conflict (event_id, user_id) do update
  set lat = excluded.lat, lon = excluded.lon, checked_in_at = excluded.checked_in_at,
    expires_at = excluded.expires_at, identity_mode = excluded.identity_mode;
  return true;
end $$;

-- Adds to what the caller looked at; guests are not followed.
create function record_event_view(p_event_id uuid, p_dwell_ms integer, p_opened boolean) returns void
language sql security definer set search_path = '' as $$
  insert into public.event_views as seen (user_id, event_id, dwell_ms, opened, view_count)
  select auth.uid(), e.id, least(greatest(coalesce(p_dwell_ms, 0), 0), 600000), coalesce(p_opened, false), 1
  from public.events e
  where e.id = p_event_id and auth.uid() is not null
  on conflict (user_id, event_id) do update
  set dwell_ms = seen.dwell_ms + excluded.dwell_ms, opened = seen.opened or excluded.opened,
    view_count = seen.view_count + 1, updated_at = now()
$$;

-- How many came through the door: on this day of several, on all of them once it is over.
create function app.let_in_today(p_event_id uuid) returns bigint
language sql stable set search_path = '' as $$
  select count(*) from public.event_checkins c
  where c.event_id = p_event_id and c.checked_in_at >= (select app.day_began(e) from public.events e where e.id = p_event_id)
$$;

-- How many, and never who: exact totals over all rows, hidden people included. How it was rated, and how many of those who are going
-- perform there and pay nothing, the team alone is told.
create function event_counts(p_event_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    with answers as (
      select a.status, a.tier_id, count(*) as total
      from public.event_rsvps a where a.event_id = p_event_id
      group by a.status, a.tier_id)
    select jsonb_build_object(
      'going', coalesce((select sum(total) from answers where status = 'going'), 0),
      'maybe', coalesce((select sum(total) from answers where status = 'maybe'), 0),
      'not_going', coalesce((select sum(total) from answers where status = 'not_going'), 0),
      'waitlist', (select count(*) from public.event_waitlist w where w.event_id = p_event_id and w.left_at is null),
      'vibes', (select count(*) from public.event_vibes v where v.event_id = p_event_id),
      'here', coalesce((select e.here_count from public.events e where e.id = p_event_id), 0), -- as its card says
      'touchdowns', (select count(*) from public.live_checkins c where c.event_id = p_event_id)
        + (select count(*) from app.unseen_leavers u where u.event_id = p_event_id),
      'door', app.let_in_today(p_event_id),
      'echoes', (select count(*) from public.echoes c where c.event_id = p_event_id and not c.withheld),
      'came', app.came(p_event_id),
      'messages', (select count(*) from public.event_chat_messages m where m.event_id = p_event_id and not m.deleted),
      'followers', (select count(*) from public.event_followers f where f.event_id = p_event_id),
      'sport_followers', (select count(*) from public.sport_event_followers f where f.event_id = p_event_id),
      'tiers', coalesce((
        select jsonb_object_agg(tier.tier_id, tier.total)
        from (select tier_id, sum(total) as total from answers
              where tier_id is not null and status in ('going', 'maybe') group by tier_id) tier), '{}'))
    || case when p_event_id = any (app.team_event_ids()) then jsonb_build_object(
      'rating', (select round(avg(r.rating), 1) from public.event_ratings r where r.event_id = p_event_id),
      'acts', (select count(distinct g.user_id) from public.event_guests g join public.event_rsvps a using (event_id, user_id)
        where g.event_id = p_event_id and a.status = 'going')) else '{}' end);
end $$;

-- Everybody who was there: let in at the door, touched down, or both. Who lets the others in is let in by nobody.
create function app.came(p_event_id uuid) returns bigint
language sql stable security definer set search_path = '' as $$
  select (select count(*) from app.unseen_leavers u where u.event_id = p_event_id) + count(*)
  from (
    -- In one heap: joined to each other, thousands at the door and thousands of Touch Downs would take seconds.
    select one.user_id, bool_or(one.touched_down) as touched_down
    from (
      select c.user_id, true as touched_down from public.live_checkins c where c.event_id = p_event_id
      union all
      select a.user_id, false from public.event_checkins a where a.event_id = p_event_id
      union all
      select r.user_id, false from public.event_roles r
      join public.event_rsvps g on g.event_id = r.event_id and g.user_id = r.user_id and g.status = 'going'
      where r.event_id = p_event_id and r.role in ('co_host', 'scanner')
        and exists (select from public.event_checkins a where a.event_id = p_event_id)) one
    group by one.user_id) person
  -- Aliases are worked out only where somebody has left.
  where person.touched_down or not exists (select from app.unseen_leavers u where u.event_id = p_event_id)
    or app.pseudonym_by((select s.value from app.secrets s where s.name = 'pseudonyms'), person.user_id, 'left ' || p_event_id)
      not in (select u.alias from app.unseen_leavers u where u.event_id = p_event_id)
$$;

-- Who was let in last, of those whose evenings the caller may read. Whoever hides counts at the door and is never named here,
-- not to the event's team either.
create function recent_arrivals(p_event_id uuid) returns table (id uuid, username text, avatar_url text)
language sql stable set search_path = '' as $$
  select p.id, p.username, p.avatar_url
  from (
    select c.user_id, c.checked_in_at from public.event_checkins c
    where c.event_id = p_event_id and coalesce(c.identity_mode, 'public') = 'public'
      and c.checked_in_at >= (select app.day_began(e) from public.events e where e.id = p_event_id)
    order by c.checked_in_at desc offset 0) c
  -- One by one (offset 0): the team would wait until thousands are looked at.
  cross join lateral (
    select one.id, one.username, one.avatar_url from public.profiles one where one.id = c.user_id and app.shows_name(c.user_id) offset 0) p
  order by c.checked_in_at desc
  limit 3
$$;

-- How many hold a place in each tier and wait in each line ('' = for any place), and where the caller stands.
create function event_places(p_event_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object(
      'taken', coalesce((
        select jsonb_object_agg(tier.tier_id, tier.total)
        from (select a.tier_id, count(*) as total from public.event_rsvps a
              where a.event_id = p_event_id and a.tier_id is not null and a.status in ('going', 'maybe')
              group by a.tier_id) tier), '{}'),
      'waiting', coalesce((
        select jsonb_object_agg(coalesce(line.tier_id, ''), line.total)
        from (select w.tier_id, count(*) as total from public.event_waitlist w
              where w.event_id = p_event_id and w.left_at is null group by w.tier_id) line), '{}'),
      'own_tier', (
        select a.tier_id from public.event_rsvps a
        where a.event_id = p_event_id and a.user_id = auth.uid() and a.status in ('going', 'maybe')),
      'own_line', (
        select coalesce(w.tier_id, '') from public.event_waitlist w
        where w.event_id = p_event_id and w.user_id = auth.uid() and w.left_at is null))
    -- To the host, who may know them.
    || case when app.is_event_author(p_event_id) then jsonb_build_object('strangers', (
        select count(*) from public.event_waitlist w where w.event_id = p_event_id and app.waits_as_stranger(w)))
      else '{}' end);
end $$;

-- How full people have found it in the last 45 minutes.
create function event_crowd(p_event_id uuid) returns table (level integer, total integer, mine boolean)
language sql stable security definer set search_path = '' as $$
  select v.level, count(*)::integer, coalesce(bool_or(v.user_id = auth.uid()), false)
  from public.event_crowd_votes v
  where v.event_id = p_event_id and v.created_at >= now() - interval '45 minutes'
  group by v.level
$$;

create function event_reaction_counts(p_event_id uuid)
returns table (reaction_key text, total integer, mine boolean)
language sql stable security definer set search_path = '' as $$
  select r.reaction_key, count(*)::integer, coalesce(bool_or(r.user_id = auth.uid()), false)
  from public.event_reactions r
  where r.event_id = p_event_id
  group by r.reaction_key
  order by count(*) desc, r.reaction_key
$$;

-- Who reacted to an event and with what, the latest first.
create function event_reactors(p_event_id uuid)
returns table (reaction_key text, user_id uuid, username text, avatar_url text)
language sql stable security definer set search_path = '' as $$
  select r.reaction_key, r.user_id, p.username, p.avatar_url
  from public.event_reactions r join public.profiles p on p.id = r.user_id
  where r.event_id = p_event_id and (select app.speaks(p_event_id)) and app.shows_name(r.user_id)
    and (r.user_id = auth.uid() or app.goes_by_name(p.identity_mode, r.identity_mode, p.is_beacon_active, p.beacon_expires_at)
      and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year, r.created_at), p.id))
  order by r.created_at desc
  limit 100
$$;

create function app.changed_requests(p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_object_agg(changed.id, to_jsonb(r))
    from unnest(p_ids) changed (id)
    left join lateral (
      select q.id, q.content, q.vote_count, q.is_live, q.created_at from public.pulse_requests q
      where q.id = changed.id and not q.withheld) r on true);
end $$;

-- Who said it, for whoever may know.
create function app.name_shown(p_user uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('username', p.username) from public.profiles p where p.id = p_user and app.shows_name(p.id)
$$;
revoke execute on function app.name_shown from public;

create function app.changed_updates(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(changed.id, to_jsonb(u))
  from unnest(p_ids) changed (id)
  left join lateral (
    select w.id, w.message, w.update_type, w.created_at, app.name_shown(w.author_id) as profiles
    from public.event_updates w where w.id = changed.id) u on true
$$;

create function media_like_counts(p_urls text[]) returns table (media_url text, total integer, mine boolean)
language sql stable security definer set search_path = '' as $$
  select l.media_url, count(*)::integer, coalesce(bool_or(l.user_id = auth.uid()), false)
  from public.media_likes l
  where l.media_url = any (app.first_of(p_urls, 1000))
  group by l.media_url
$$;

-- Who is there, as far as the caller may know; guests read numbers alone. A ghost is listed under an alias that lasts for the
-- event, another one among those who are there: hosts see by name who answers, and would see when they arrive. It comes without the score: even a rough one fits few of the people who hide. Nor is the hour told exactly, since it would
-- match what was known of them before. Other hidden people are left out altogether.

-- Of 60 events an hour the guests are named, then they are only counted.
create function app.may_read_guests(p_event_id uuid) returns boolean
language sql volatile security definer set search_path = '' as $$
  select app.speaks(p_event_id) and app.may_ask('guests', p_event_id::text, 60, '1 hour')
$$;

-- Null = not for the caller, true = by name, false = as a ghost. Whoever goes as a ghost does so for everybody alike: if a block
-- or a follow decided, blocking people one by one would show whose alias disappears.
create function app.names_attendee(p_person public.profiles, p_mode text, p_blocked uuid[], p_is_told boolean) returns boolean
language sql stable
return case
  when p_person.id = auth.uid() then true
  when p_person.deleted_at is not null or not p_person.share_events then null
  when 'ghost' in (p_person.identity_mode, coalesce(p_mode, 'public')) then case when p_person.is_discoverable then false end
  when p_person.id = any (p_blocked) then null
  when not p_person.is_discoverable and not app.follow_each_other(p_person.id, auth.uid()) then null
  when 'celebrity' in (p_person.identity_mode, coalesce(p_mode, 'public'))
    and not (p_person.is_beacon_active and coalesce(p_person.beacon_expires_at > now(), true)) then null
  else p_is_told
end;

-- An event's team knows its guests by name, however they hide, until everybody is home: one answer would tell a host, and whoever worked
-- at the door, each later name and face for good.
create function app.names_guest(p_guest public.profiles, p_is_on boolean) returns boolean
language sql stable
return p_is_on or app.goes_by_name(p_guest.identity_mode, null, p_guest.is_beacon_active, p_guest.beacon_expires_at)
  or p_guest.id = auth.uid();

create function event_attendees(p_event_id uuid, p_limit integer default 100)
returns table (id uuid, user_id uuid, created_at timestamptz, profiles jsonb)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  is_team boolean := p_event_id = any (app.team_event_ids());
  is_told boolean := is_team or app.may_read_guests(p_event_id);
  is_on constant boolean := app.needs_lifts(p_event_id);
  blocked uuid[] := app.blocked_ids();
  blockers uuid[] := app.blocker_ids();
  followed uuid[] := app.followed_ids();
  most integer := least(greatest(p_limit, 0), 1000);
  -- Thousands may be going: whoever said so after the last that is asked for stands below, unless the caller follows them.
  latest timestamptz := (
    select a.created_at
    from (
      select * from public.event_rsvps r where r.event_id = p_event_id and r.status = 'going' order by r.created_at offset 0) a
    cross join lateral (select * from public.profiles one where one.id = a.user_id offset 0) p
    where case when is_team then p.id <> all (blockers) and app.names_guest(p, is_on) else app.names_attendee(p, a.identity_mode, blocked, is_told) end
    order by a.created_at offset greatest(most - 1, 0) limit 1);
begin
  return query
  select case when shown.named then a.id else alias.id end, case when shown.named then p.id else alias.id end,
    case when shown.named then a.created_at end,
    jsonb_build_object(
      'id', case when shown.named then p.id else alias.id end,
      'username', case when shown.named then p.username else app.ghost_alias(alias.id) end,
      'avatar_url', case when shown.named then p.avatar_url end,
      'vibe_score', case when shown.named then p.vibe_score end,
      'identity_mode', case when shown.named then 'public' else 'ghost' end,
      'is_beacon_active', shown.named and p.is_beacon_active)
  from public.event_rsvps a
  -- One by one, and what is shown of them worked out once (offset 0).
  cross join lateral (select * from public.profiles one where one.id = a.user_id offset 0) p
  cross join lateral (select case when is_team then p.id <> all (blockers) and app.names_guest(p, is_on)
    else app.names_attendee(p, a.identity_mode, blocked, is_told) end as named offset 0) shown
  left join lateral (select app.pseudonym(p.id, p_event_id::text) as id where not shown.named offset 0) alias on true
  where a.event_id = p_event_id and a.status = 'going' and shown.named is not null
    and (latest is null or a.created_at <= latest or a.user_id = any (followed))
  -- Whom the caller follows comes first, unless they hide.
  order by shown.named and p.id = any (followed) desc, 3, 1
  limit most;
end $$;

create function event_presence(p_event_id uuid)
returns table (
  id uuid, user_id uuid, event_id uuid, checked_in_at timestamptz, identity_mode text, expires_at timestamptz,
  lat double precision, lon double precision, profiles jsonb, is_starred boolean, is_match boolean)
language plpgsql volatile security definer set search_path = '' as $$
declare
  is_told boolean := app.may_read_guests(p_event_id);
  blocked uuid[] := app.blocked_ids();
  starred uuid[] := array(
    select s.to_user_id from public.path_stars s where s.event_id = p_event_id and s.from_user_id = auth.uid());
  matches uuid[] := array(
    select s.from_user_id from public.path_stars s
    where s.event_id = p_event_id and s.to_user_id = auth.uid() and s.from_user_id = any (starred));
  -- Whoever came before the last of five hundred names is not listed.
  earliest timestamptz := (
    select c.checked_in_at
    from (
      select * from public.live_checkins t
      where t.event_id = p_event_id and t.checked_in_at >= now() - interval '6 hours' and app.is_here(t.checked_in_at, t.expires_at)
      order by t.checked_in_at desc offset 0) c
    cross join lateral (select * from public.profiles one where one.id = c.user_id offset 0) p
    where app.names_attendee(p, c.identity_mode, blocked, is_told)
    order by c.checked_in_at desc offset 499 limit 1);
begin
  return query
  select case when shown.named then c.id else alias.id end, case when shown.named then p.id else alias.id end,
    c.event_id, case when shown.named then c.checked_in_at else date_trunc('hour', c.checked_in_at) end,
    case when shown.named then c.identity_mode else 'ghost' end, case when shown.named then c.expires_at end,
    case when shown.named then c.lat end, case when shown.named then c.lon end,
    case when shown.named then jsonb_build_object(
      'id', p.id, 'username', p.username, 'avatar_url', p.avatar_url, 'interests', p.interests, 'city', p.city,
      'vibe_score', p.vibe_score, 'identity_mode', p.identity_mode, 'is_beacon_active', p.is_beacon_active,
      'is_online', p.is_online, 'last_seen', p.last_seen)
    else jsonb_build_object(
      'id', alias.id, 'username', app.ghost_alias(alias.id), 'avatar_url', null, 'interests', '[]'::jsonb, 'city', null,
      'vibe_score', null, 'identity_mode', 'ghost', 'is_beacon_active', false,
      'is_online', false, 'last_seen', null) end,
    shown.named and p.id = any (starred), shown.named and p.id = any (matches)
  from public.events e
  join public.live_checkins c on c.event_id = e.id
  cross join lateral (select * from public.profiles one where one.id = c.user_id offset 0) p
  cross join lateral (select app.names_attendee(p, c.identity_mode, blocked, is_told) as named offset 0) shown
  left join lateral (select app.pseudonym(p.id, 'here ' || p_event_id) as id where not shown.named offset 0) alias on true
  where e.id = p_event_id and app.event_end(e) >= now() - interval '1 hour'
    and c.checked_in_at >= coalesce(earliest, now() - interval '6 hours') and app.is_here(c.checked_in_at, c.expires_at)
    and shown.named is not null
  order by 4 desc, 1
  limit 500;
end $$;

-- Who did something openly, as an organiser may know them: by name or, while they hide, under an id made up for this organiser. What was
-- done in hiding has another one at each event: whoever came in hiding last week and openly tonight would else be known by tonight's.
create function app.visitor_ids(p_users uuid[]) returns table (user_id uuid, shown_id uuid)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_generic_plan as $$
declare
  open_people uuid[] := app.open_ids(p_users) || auth.uid(); -- asked inside the query, the planner would ask it too
begin
  return query
  select person, case when o.id is not null then person else app.pseudonym(person, 'visitor of ' || auth.uid()) end
  from unnest(p_users) person left join (select distinct id from unnest(open_people) id) o on o.id = person;
end $$;
create function app.hidden_visitor(p_user uuid, p_event_id uuid) returns uuid
language sql stable security definer set search_path = ''
return app.pseudonym(p_user, 'hidden visitor of ' || p_event_id);

-- For organisers: the newest 10,000 visits, the latest first. Events and people stand there once; a visit names their places in
-- these lists, the second, and the mode where it wasn't public. Whom the door alone saw is there by name or not at all, and whoever has
-- a made-up id by the hour alone: the guest list has their name beside nearly the same second.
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
      select c.event_id, c.mode, coalesce(k.shown_id, app.hidden_visitor(c.user_id, c.event_id)) as shown_id,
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

-- How one event did, for its organiser and co-hosts: the totals count hidden people too. With people, also who it was, of the newest
-- 5,000 deeds of each kind: they stand there once, deeds name their places in that list, likes how many days ago as well. Whoever hides has the
-- made-up id of their visits. So has a visit alone that the organiser mustn't know of: under the name it would tell whose visits at
-- other events these are. One in hiding is only counted.
create function poster_insights(p_event_id uuid, p_with_people boolean default false) returns jsonb
-- It compares lists of thousands, which the planner takes for short ones.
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
    'touchdowns', app.came(p_event_id),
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
    -- As app.shows_name says it of one.
    named as materialized (
      select id from unnest(app.named_ids(array(select user_id from admirers where not in_hiding))) id
      where id <> all ((select app.blocked_ids())::uuid[]) and id <> me
      union all select me),
    fans as materialized (
      select a.user_id, a.in_hiding, case when a.in_hiding then app.hidden_visitor(a.user_id, p_event_id) when n.id is not null then a.user_id
        else app.pseudonym(a.user_id, 'visitor of ' || me) end as shown_id
      from admirers a left join named n on n.id = a.user_id),
    deeds as (
      select 'like' as kind, f.shown_id, l.days from liked l join fans f using (user_id, in_hiding)
      union all
      select 'reaction', f.shown_id, null from reacted r join fans f using (user_id, in_hiding)
      union all
      select 'touchdown', v.shown_id, null from app.visitor_ids(array(select user_id from arrived)) v),
    -- Numbers the people and finds each one's first deed in one sorted pass: joining the lists takes three times as long.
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

-- Who came to the caller's events that have begun, added up: it names nobody, and whoever hides counts too. Of more events the
-- newest 200 count.
create function owner_attendance()
returns table (
  checkins integer, attendees integer, going integer,
  regulars integer, -- who came to several events
  busiest_day integer, -- 0 is Sunday; what happens after midnight belongs to the night before
  events jsonb -- the 12 that most came to: [{"id", "title", "event_date", "attendees", "going"}, …]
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
      extract(dow from app.night(min(c.checked_in_at)))::integer as day
    from (
      select event_id, user_id, checked_in_at, identity_mode from public.live_checkins
      union all select event_id, user_id, checked_in_at, identity_mode from public.event_checkins) c
    where c.event_id in (select id from own) group by c.event_id, c.user_id),
  came as materialized (select o.id, app.came(o.id)::integer as attendees from own o), -- as its page says
  answers as materialized (
    select a.event_id, count(*)::integer as going
    from public.event_rsvps a where a.event_id in (select id from own) and a.status = 'going' group by a.event_id),
  -- Somebody comes to an event once. Whoever comes openly after a night in hiding is somebody new: the host, who sees them come, would
  -- learn from the number that they were there before.
  people as (select count(*) as events from visits group by user_id, in_hiding)
  select (select coalesce(sum(c.attendees), 0) from came c)::integer, count(*)::integer, (select coalesce(sum(a.going), 0) from answers a)::integer,
    (count(*) filter (where p.events > 1))::integer,
    (select v.day from visits v group by v.day order by count(*) desc, v.day limit 1),
    (select coalesce(jsonb_agg(to_jsonb(most) - 'created_at' order by most.attendees desc, most.created_at desc), '[]') from (
      select o.*, came.attendees, coalesce(a.going, 0) as going
      from own o join came using (id)
      left join answers a on a.event_id = o.id
      order by 5 desc, o.created_at desc limit 12) most)
  from people p
$$;

-- Seven days, the last of them today; none for somebody who never posted.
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
