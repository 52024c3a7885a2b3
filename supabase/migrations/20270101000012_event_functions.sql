-- Functions around events: answers, the door, attendance without names, search, heat, and who hears of an event.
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

-- How many, and never who: exact totals over all rows, hidden people included. How it was rated, the team alone is told.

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
      'here', (select count(*) from public.live_checkins c
               where c.event_id = p_event_id and app.is_here(c.checked_in_at, c.expires_at))
        + (select count(*) from app.unseen_leavers u where u.event_id = p_event_id and u.until > now()),
      'touchdowns', (select count(*) from public.live_checkins c where c.event_id = p_event_id)
        + (select count(*) from app.unseen_leavers u where u.event_id = p_event_id),
      'door', (select count(*) from public.event_checkins c where c.event_id = p_event_id),
      'echoes', (select count(*) from public.echoes c where c.event_id = p_event_id and not c.withheld),
      'messages', (select count(*) from public.event_chat_messages m where m.event_id = p_event_id and not m.deleted),
      'followers', (select count(*) from public.event_followers f where f.event_id = p_event_id),
      'sport_followers', (select count(*) from public.sport_event_followers f where f.event_id = p_event_id),
      'tiers', coalesce((
        select jsonb_object_agg(tier.tier_id, tier.total)
        from (select tier_id, sum(total) as total from answers
              where tier_id is not null and status in ('going', 'maybe') group by tier_id) tier), '{}'))
    || case when p_event_id = any (app.team_event_ids()) then jsonb_build_object(
      'rating', (select round(avg(r.rating), 1) from public.event_ratings r where r.event_id = p_event_id)) else '{}' end);
end $$;

-- Everybody who was there: let in at the door, touched down, or both.
create function app.came(p_event_id uuid) returns bigint
language sql stable security definer set search_path = '' as $$
  select (select count(*) from public.live_checkins c where c.event_id = p_event_id)
    + (select count(*) from app.unseen_leavers u where u.event_id = p_event_id)
    + (select count(*) from public.event_checkins a
       where a.event_id = p_event_id
         and not exists (select from public.live_checkins c where c.event_id = a.event_id and c.user_id = a.user_id)
         and not exists (
           select from app.unseen_leavers u
           where u.event_id = a.event_id and u.alias = app.pseudonym(a.user_id, 'left ' || a.event_id)))
$$;

-- Who was let in last, of those whose evenings the caller may read. Whoever hides counts at the door and is never named here,
-- not to the event's team either.
create function recent_arrivals(p_event_id uuid) returns table (id uuid, username text, avatar_url text)
language sql stable set search_path = '' as $$
  select p.id, p.username, p.avatar_url
  from public.event_checkins c join public.profiles p on p.id = c.user_id
  where c.event_id = p_event_id and coalesce(c.identity_mode, 'public') = 'public' and app.shows_name(c.user_id)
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
  where r.event_id = p_event_id and app.shows_name(r.user_id)
  order by r.created_at desc
  limit 100
$$;

-- What the open pages of an event are told: numbers, and rows that everybody may read, without who did it. People, and
-- what they wrote, each page reads for itself.
insert into app.news_kinds (topic, kind, news) values
  ('event', 'counts', 'public.event_counts($1)'),
  ('event', 'door', '(select to_jsonb(count(*)) from public.event_checkins c where c.event_id = $1)'),
  ('event', 'places', 'public.event_places($1) - array[''own_tier'', ''own_line'']'),
  ('event', 'crowd', '(select coalesce(jsonb_object_agg(c.level, c.total), ''{}'') from public.event_crowd($1) c)'),
  ('event', 'reactions',
    '(select coalesce(jsonb_object_agg(r.reaction_key, r.total), ''{}'') from public.event_reaction_counts($1) r)'),
  ('event', 'likes', '(select jsonb_object_agg(e.id, e.likes) from public.echoes e where e.id = any ($2))'),
  ('event', 'photo_likes', '(select jsonb_object_agg(g.id, g.like_count) from public.event_gallery g where g.id = any ($2))'),
  ('event', 'requests', 'app.changed_requests($2)'),
  ('event', 'updates', 'app.changed_updates($2)'),
  ('event', 'playing', 'jsonb_build_object(''entry'', (
    select to_jsonb(act) from (
      select n.id, n.artist_name, n.song_title, n.started_at, n.lineup_id from public.event_now_playing n
      where n.event_id = $1 and n.is_active) act))');
insert into app.news_kinds (topic, kind, every)
select 'event', kind, '3 seconds' from unnest(array['presence', 'guests', 'echoes', 'gallery', 'moments', 'programme']) kind;

create function app.changed_requests(p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_object_agg(changed.id, to_jsonb(r))
    from unnest(p_ids) changed (id)
    left join lateral (
      select q.id, q.content, q.vote_count, q.is_live from public.pulse_requests q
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
-- event, without the score: even a rough one fits few of the people who hide. Nor is the hour told exactly, since it would
-- match what was known of them before. Other hidden people are left out altogether.

-- Of 60 events an hour the guests are named, then they are only counted.
create function app.may_read_guests(p_event_id uuid) returns boolean
language sql volatile security definer set search_path = '' as $$
  select app.may_ask('guests', p_event_id::text, 60, '1 hour')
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

create function event_attendees(p_event_id uuid, p_limit integer default 100)
returns table (id uuid, user_id uuid, created_at timestamptz, profiles jsonb)
language plpgsql volatile security definer set search_path = '' as $$
declare
  is_team boolean := p_event_id = any (app.team_event_ids());
  is_told boolean := is_team or app.may_read_guests(p_event_id);
  blocked uuid[] := app.blocked_ids();
  blockers uuid[] := app.blocker_ids();
  followed uuid[] := app.followed_ids();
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
  join public.profiles p on p.id = a.user_id
  cross join lateral (select case when is_team then p.id <> all (blockers)
    else app.names_attendee(p, a.identity_mode, blocked, is_told) end as named) shown
  left join lateral (select app.pseudonym(p.id, p_event_id::text) as id) alias on not shown.named
  where a.event_id = p_event_id and a.status = 'going' and shown.named is not null
  -- Whom the caller follows comes first, unless they hide.
  order by shown.named and p.id = any (followed) desc, 3, 1
  limit least(greatest(p_limit, 0), 1000);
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
  join public.profiles p on p.id = c.user_id
  cross join lateral (select app.names_attendee(p, c.identity_mode, blocked, is_told) as named) shown
  left join lateral (select app.pseudonym(p.id, p_event_id::text) as id) alias on not shown.named
  where e.id = p_event_id and app.event_end(e) >= now() - interval '1 hour'
    and c.checked_in_at >= now() - interval '6 hours' and app.is_here(c.checked_in_at, c.expires_at)
    and shown.named is not null
  order by 4 desc, 1
  limit 500;
end $$;

-- Who touched down, as an organiser may know them. Whoever was hidden at any event of the organiser carries a made-up id at all of
-- them, whichever are asked for, and another one with every other organiser.
create function app.visitor_id(p_user uuid, p_managed uuid[]) returns uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when app.shows_whereabouts(p_user) and not exists (
      select from public.live_checkins c
      where c.user_id = p_user and c.event_id = any (p_managed) and c.identity_mode <> 'public') then p_user
    else app.pseudonym(p_user, 'visitor of ' || auth.uid()) end;
end $$;

-- For organisers: the newest 10,000 Touch Downs, the latest first. Events and people stand there once; a visit names their places in
-- these lists, the second, and the mode where it wasn't public.
create function event_touchdowns(p_event_ids uuid[] default null) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  managed uuid[] := app.managed_event_ids();
  chosen uuid[] := case
    when p_event_ids is null then array(select e.id from public.events e where e.author_id = auth.uid())
    else array(select unnest(p_event_ids) intersect select unnest(managed)) end;
begin
  return (
    with visits as materialized (
      select c.event_id, c.user_id, c.checked_in_at, coalesce(c.identity_mode, 'public') as mode
      from public.live_checkins c where c.event_id = any (chosen)
      order by c.checked_in_at desc limit 10000),
    places as materialized (
      select v.event_id, row_number() over () - 1 as place from visits v group by v.event_id),
    people as materialized (
      select v.user_id, app.visitor_id(v.user_id, managed) as shown_id, row_number() over () - 1 as place
      from visits v group by v.user_id)
    select jsonb_build_object(
      'events', (select coalesce(jsonb_agg(event_id order by place), '[]') from places),
      'people', (select coalesce(jsonb_agg(shown_id order by place), '[]') from people),
      'visits', (
        select coalesce(jsonb_agg(jsonb_build_array(e.place, p.place, floor(extract(epoch from v.checked_in_at)))
          || case v.mode when 'public' then '[]' else to_jsonb(array[v.mode]) end order by v.checked_in_at desc), '[]')
        from visits v join places e using (event_id) join people p using (user_id))));
end $$;

-- How one event did, for its organiser and co-hosts: the totals count hidden people too. With people, also who it was, of the newest
-- 5,000 deeds of each kind: they stand there once, deeds name their places in that list, likes how many days ago as well. Whoever hides has the
-- made-up id of their visits. So has a visit alone that the organiser mustn't know of: under the name it would tell whose visits at
-- other events these are. One in hiding is only counted.
create function poster_insights(p_event_id uuid, p_with_people boolean default false) returns jsonb
-- It compares lists of thousands, which the planner takes for short ones.
language plpgsql stable security definer set search_path = '' set enable_nestloop = off as $$
declare
  managed uuid[] := app.managed_event_ids();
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
        select l.user_id from public.media_likes l where l.event_id = p_event_id
        union
        select r.user_id from public.event_reactions r where r.event_id = p_event_id
        union
        select c.user_id from public.live_checkins c
        where c.event_id = p_event_id and coalesce(c.identity_mode, 'public') = 'public') fan))
  into totals from public.event_views v
  where v.event_id = p_event_id and v.user_id <> (select e.author_id from public.events e where e.id = p_event_id);
  if not p_with_people then
    return jsonb_build_object('totals', totals);
  end if;
  return (
    with liked as materialized (
      select l.user_id, app.today() - app.local_time(l.created_at)::date as days
      from public.media_likes l where l.event_id = p_event_id order by l.created_at desc limit 5000),
    reacted as materialized (
      select r.user_id from public.event_reactions r where r.event_id = p_event_id order by r.created_at desc limit 5000),
    arrived as materialized (
      select c.user_id from public.live_checkins c
      where c.event_id = p_event_id and coalesce(c.identity_mode, 'public') = 'public'
      order by c.checked_in_at desc limit 5000),
    -- As app.visitor_id and app.shows_name say it of one.
    visitors as materialized (
      select a.user_id, case when o.id is not null then a.user_id else app.pseudonym(a.user_id, 'visitor of ' || auth.uid()) end as shown_id
      from arrived a left join (
        select unnest(app.open_ids(array(select user_id from arrived)) || auth.uid()) as id
        except
        select c.user_id from public.live_checkins c where c.event_id = any (managed) and c.identity_mode <> 'public') o
        on o.id = a.user_id),
    admirers as materialized (select user_id from liked union select user_id from reacted),
    fans as materialized (
      select a.user_id, case when n.id is not null then a.user_id else app.pseudonym(a.user_id, 'visitor of ' || auth.uid()) end as shown_id
      from admirers a left join (
        (select unnest(app.named_ids(array(select user_id from admirers))) as id except select unnest(app.blocked_ids()))
        union select auth.uid()) n
        on n.id = a.user_id),
    people as materialized (
      select p.shown_id, row_number() over () - 1 as place
      from (select shown_id from fans union select shown_id from visitors) p)
    select jsonb_build_object(
      'totals', totals,
      'people', (select coalesce(jsonb_agg(shown_id order by place), '[]') from people),
      'likes', (
        select coalesce(jsonb_agg(jsonb_build_array(p.place, l.days)), '[]')
        from liked l join fans f using (user_id) join people p using (shown_id)),
      'reactions', (
        select coalesce(jsonb_agg(p.place), '[]') from reacted r join fans f using (user_id) join people p using (shown_id)),
      'touchdowns', (select coalesce(jsonb_agg(p.place), '[]') from visitors v join people p using (shown_id))));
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
    select c.event_id, c.user_id, extract(dow from app.night(min(c.checked_in_at)))::integer as day
    from (
      select event_id, user_id, checked_in_at from public.live_checkins
      union all select event_id, user_id, checked_in_at from public.event_checkins) c
    where c.event_id in (select id from own) group by c.event_id, c.user_id),
  answers as materialized (
    select a.event_id, count(*)::integer as going
    from public.event_rsvps a where a.event_id in (select id from own) and a.status = 'going' group by a.event_id),
  -- Somebody comes to an event once.
  people as (select count(*) as events from visits group by user_id)
  select (select count(*) from visits)::integer, count(*)::integer, (select coalesce(sum(a.going), 0) from answers a)::integer,
    (count(*) filter (where p.events > 1))::integer,
    (select v.day from visits v group by v.day order by count(*) desc, v.day limit 1),
    (select coalesce(jsonb_agg(to_jsonb(most) - 'created_at' order by most.attendees desc, most.created_at desc), '[]') from (
      select o.*, coalesce(came.attendees, 0) as attendees, coalesce(a.going, 0) as going
      from own o
      left join (select v.event_id, count(*)::integer as attendees from visits v group by v.event_id) came on came.event_id = o.id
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

-- Tickets and the door

-- Its last part is a signature: nobody else can write a ticket for this answer.
create function app.ticket_text(p_answer public.event_rsvps) returns text
language sql stable security definer set search_path = '' as $$
  select format('rararudezuz://%s/%s/%s/', p_answer.event_id, p_answer.user_id, p_answer.id) || left(encode(extensions.hmac(
    p_answer.event_id::text || p_answer.user_id::text || p_answer.id::text, s.value, 'sha256'), 'hex'), 32)
  from app.secrets s where s.name = 'tickets'
$$;

create function generate_ticket_token(p_rsvp_id uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  answer public.event_rsvps;
begin
  select * into answer from public.event_rsvps a
  where a.id = p_rsvp_id and a.user_id = auth.uid() and a.status = 'going';
  if answer.id is null then
    raise exception 'permission denied: not a going answer of yours' using errcode = '42501';
  end if;
  perform app.require_door(answer.event_id, answer.user_id);
  return app.ticket_text(answer);
end $$;

-- Who stands at the door, what they answered, and whether they are in: `admission_id` is `p_id` when they came in by this very
-- attempt, however often it was repeated, and another one when they were in already. `refusal`: why somebody who is going
-- isn't let in. `door`: how many are in.
create function app.let_in(p_id uuid, p_answer public.event_rsvps) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  admission uuid := (select c.id from public.event_checkins c where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id));
  refusal text;
begin
  if admission is null and p_answer.status = 'going' then
    begin
      -- Whichever is taken: an attempt that is repeated at the same moment brings its own id again.
      insert into public.event_checkins (id, event_id, user_id) values (p_id, p_answer.event_id, p_answer.user_id)
      on conflict do nothing;
      select c.id into admission from public.event_checkins c
      where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id);
    exception when insufficient_privilege then
      refusal := sqlerrm;
    end;
  end if;
  return (
    select jsonb_build_object(
      'user_id', p.id, 'username', case when shown.here then p.username else app.ghost_alias(p.id) end,
      'avatar_url', case when shown.here then p.avatar_url end, 'vibe_score', p.vibe_score, 'status', p_answer.status, 'admission_id', admission, 'refusal', refusal,
      'door', (select count(*) from public.event_checkins c where c.event_id = p_answer.event_id))
    from public.profiles p cross join lateral (select not app.has_blocked_me(p.id) as here) shown
    where p.id = p_answer.user_id);
end $$;

create function app.require_scanner(p_event_id uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not app.can_scan_event(p_event_id) then
    raise exception 'permission denied: not your door' using errcode = '42501';
  end if;
end $$;

-- Null: not on the guest list.
create function secure_check_in(p_id uuid, p_event_id uuid, p_user_id uuid, p_ticket text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  answer public.event_rsvps;
begin
  perform app.require_scanner(p_event_id);
  select * into answer from public.event_rsvps a where a.event_id = p_event_id and a.user_id = p_user_id;
  if answer.id is null then
    return null;
  elsif p_ticket is distinct from app.ticket_text(answer) then
    raise exception 'permission denied: this ticket is not valid here' using errcode = '42501';
  end if;
  return app.let_in(p_id, answer);
end $$;

-- What people read to each other when a code cannot be scanned: the beginning of the answer's id.
create function app.ticket_reference(p_answer_id uuid) returns text
language sql immutable
return left(p_answer_id::text, 8);

-- Without the sign that people put before a name or a reference.
create function app.typed_guest(p_text text) returns text
language sql immutable
return lower(btrim(regexp_replace(left(coalesce(p_text, ''), 100), '^\s*(ref:|[@#])', '', 'i')));

-- By what was typed: the whole username, a ticket's reference, or a part of a username that fits one guest alone. Null: nobody,
-- or several.
create function check_in_attendee(p_id uuid, p_event_id uuid, p_text text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  typed text := app.typed_guest(p_text);
  found uuid[];
begin
  perform app.require_scanner(p_event_id);
  if typed = '' then
    return null;
  end if;
  with hits as (
    select a.id, case when lower(p.username) = typed then 1 when app.ticket_reference(a.id) = typed then 2 else 3 end as rank
    from public.event_rsvps a join public.profiles p on p.id = a.user_id
    where a.event_id = p_event_id
      and (strpos(lower(p.username), typed) > 0 or app.ticket_reference(a.id) = typed))
  select array_agg(h.id) into found from hits h where h.rank = (select min(best.rank) from hits best);
  if cardinality(found) = 1 then
    return (select app.let_in(p_id, a) from public.event_rsvps a where a.id = found[1]);
  end if;
  return null;
end $$;

-- Everybody who answered, the newest first, by name: for the door's team. A page begins behind the answer that was given at
-- `p_before` and has the id `p_after`.
create function guest_list(
  p_event_id uuid, p_text text default '', p_status text default null, p_before timestamptz default null,
  p_after uuid default null, p_limit integer default 50)
returns table (
  id uuid, user_id uuid, username text, avatar_url text, status text, created_at timestamptz, checked_in_at timestamptz,
  city text)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  typed text := app.typed_guest(p_text);
  blockers uuid[] := app.blocker_ids();
begin
  perform app.require_scanner(p_event_id);
  return query
  select a.id, a.user_id, shown.name, case when shown.name = p.username then p.avatar_url end, a.status, a.created_at, c.checked_in_at,
    case when shown.name = p.username and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      then p.city end
  from public.event_rsvps a
  join public.profiles p on p.id = a.user_id
  cross join lateral (select case when p.id = any (blockers) then app.ghost_alias(p.id) else p.username end as name) shown
  left join public.event_checkins c on c.event_id = a.event_id and c.user_id = a.user_id
  where a.event_id = p_event_id
    and (p_status is null or a.status = p_status)
    and (typed = '' or strpos(lower(shown.name), typed) > 0 or app.ticket_reference(a.id) = typed)
    and (p_before is null or (a.created_at, a.id) < (p_before, p_after))
  order by a.created_at desc, a.id desc
  limit least(greatest(p_limit, 0), 1000);
end $$;

-- Who helps at an event, by name, for its author.
create function event_team(p_event_id uuid)
returns table (id uuid, user_id uuid, role text, username text, avatar_url text)
language sql stable security definer set search_path = '' as $$
  select r.id, r.user_id, r.role, p.username, p.avatar_url
  from public.event_roles r join public.profiles p on p.id = r.user_id
  where r.event_id = p_event_id and app.is_event_author(p_event_id)
  order by r.created_at, r.id
$$;

-- What people did at one event of the caller's, the newest first; without an event, at all of them, and who follows the caller.
-- An answer names its guest, as the guest list does; for all else whoever hides has an alias. A page begins behind the deed
-- that was done at `p_before` and has the id `p_after`.
create function host_activity(
  p_event_id uuid default null, p_kind text default null, p_before timestamptz default null, p_after uuid default null,
  p_limit integer default 50)
returns table (id uuid, kind text, created_at timestamptz, title text, person jsonb, words text, rating integer)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me constant uuid := auth.uid();
  wanted constant integer := least(greatest(p_limit, 0), 200);
  -- No row at all stands behind the first page.
  before constant timestamptz := coalesce(p_before, 'infinity');
  after constant uuid := coalesce(p_after, 'ffffffff-ffff-ffff-ffff-ffffffffffff');
begin
  return query
  with own as materialized (
    select e.id, e.title from public.events e
    where e.author_id = me and e.deleted_at is null and (p_event_id is null or e.id = p_event_id)
  ), deeds as (
    select done.*, own.title from own cross join lateral (
      (select v.id, 'vibe' as kind, v.created_at, v.user_id, v.event_id as place, null as mode, null as words, null::integer as rating
       from public.event_vibes v
       where v.event_id = own.id and v.user_id <> me and (v.created_at, v.id) < (before, after)
         and coalesce(p_kind, 'vibe') = 'vibe'
       order by v.created_at desc, v.id desc limit wanted)
      union all
      (select a.id, 'rsvp', a.created_at, a.user_id, a.event_id, null, a.status, null
       from public.event_rsvps a
       where a.event_id = own.id and a.user_id <> me and (a.created_at, a.id) < (before, after)
         and coalesce(p_kind, 'rsvp') = 'rsvp'
       order by a.created_at desc, a.id desc limit wanted)
      union all
      (select o.id, 'echo', o.created_at, o.user_id, o.event_id, o.identity_mode, left(o.body, 100), null
       from public.echoes o
       where o.event_id = own.id and o.user_id <> me and not o.withheld and (o.created_at, o.id) < (before, after)
         and coalesce(p_kind, 'echo') = 'echo'
       order by o.created_at desc, o.id desc limit wanted)
      union all
      (select r.id, 'rating', r.created_at, r.user_id, r.event_id, null, left(r.review, 100), r.rating
       from public.event_ratings r
       where r.event_id = own.id and r.user_id <> me and not r.withheld and (r.created_at, r.id) < (before, after)
         and coalesce(p_kind, 'rating') = 'rating'
       order by r.created_at desc, r.id desc limit wanted)) done
    union all
    (select f.id, 'follow', f.created_at, f.follower_id, app.place('host', me), null, null, null, null
     from public.follows f
     where p_event_id is null and f.following_id = me and (f.created_at, f.id) < (before, after)
       and coalesce(p_kind, 'follow') = 'follow'
     order by f.created_at desc, f.id desc limit wanted)
  ), newest as materialized (
    select * from deeds d order by d.created_at desc, d.id desc limit wanted
  )
  select n.id, n.kind, n.created_at, n.title, app.person_card(n.user_id, n.place, n.mode, n.kind = 'rsvp' and not app.has_blocked_me(n.user_id)), n.words, n.rating
  from newest n order by n.created_at desc, n.id desc;
end $$;

-- Distances

create function app.distance_km(
  p_lat_a double precision, p_lon_a double precision, p_lat_b double precision, p_lon_b double precision
) returns double precision
language sql immutable
return 12742 * asin(sqrt(least(1, sin(radians(p_lat_b - p_lat_a) / 2) ^ 2
  + cos(radians(p_lat_a)) * cos(radians(p_lat_b)) * sin(radians(p_lon_b - p_lon_a) / 2) ^ 2)));

-- Whether something lies as far from a place as people go for an event, or nearer; what has no position doesn't. Most of
-- the country is ruled out by its latitude alone.
create function app.is_around(
  p_lat double precision, p_lon double precision, p_event_lat double precision, p_event_lon double precision
) returns boolean
language sql immutable
return coalesce(abs(p_event_lat - p_lat) < 1 and app.distance_km(p_lat, p_lon, p_event_lat, p_event_lon) <= 100, false);

-- What new hosts bring

-- A festival stands on the list of each of its days, a night only on that of the day on which it began.
create function app.listed_until(p_event public.events) returns date
language sql immutable
return greatest(p_event.event_date,
  p_event.end_date - (coalesce(nullif(p_event.end_time, ''), '24:00') <= '06:00')::integer);

-- Of newcomers' events that nobody older has answered (stands_last) each viewer meets three a day, and others meet others: a flood
-- is never more than that, and an honest host is met by some, whose first answer lets the event stand where all stand. What lies
-- around the viewer's place comes first, the rest by lots, drawn anew each day with a key, so that no id can be made to win. Beyond
-- the three stand their own, and what they answered, saved or follow. Lists ask it; search, links and profiles show every event.
create function app.met_newcomers() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant uuid := auth.uid();
  draw constant bigint := hashtextextended(
    concat((select s.value from app.secrets s where s.name = 'pseudonyms'), me, app.today()), 0);
  home record;
begin
  select p.lat, p.lon into home from public.profiles p where p.id = me;
  return array(
    with lots as (
      select e.id, e.event_date as day, least(app.listed_until(e) - e.event_date, 30) as more_days,
        row_number() over (
          order by app.is_around(home.lat, home.lon, e.lat, e.lon) desc, hashtextextended(e.id::text, draw)) as lot
      from public.events e
      where e.stands_last and e.deleted_at is null and not e.auto_hidden and e.status = 'published'),
    -- What lasts takes a place on each of its days.
    places as (
      select l.id, row_number() over (partition by l.day + later.n order by l.lot) as place
      from lots l cross join lateral generate_series(0, l.more_days) later (n))
    select p.id from places p group by p.id having max(p.place) <= 3
    union all
    select e.id from public.events e where e.author_id = me and e.stands_last
    union all
    select e.id from public.events e
    where me is not null and e.stands_last and e.deleted_at is null and not e.auto_hidden and (
      exists (select from public.follows f where f.follower_id = me and f.following_id = e.author_id)
      or exists (select from public.event_rsvps a where a.user_id = me and a.event_id = e.id)
      or exists (select from public.saved_events s where s.user_id = me and s.event_id = e.id)
      or exists (select from public.event_followers f where f.user_id = me and f.event_id = e.id)));
end $$;

-- All events that a list may show its viewer. It sets nothing, so that what the caller asks of them becomes part of it, and the
-- table's indexes answer.
create function listed_events() returns setof events
language sql stable as $$
  select e.* from public.events e where not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[])
$$;

-- How many events are coming under each filter, which names the categories that count for it; null counts them all. Each
-- category counts for the first five filters that name it: more would cost as many looks at all events.
create function event_category_counts(p_filters jsonb) returns table (category text, total integer)
language sql stable security definer set search_path = '' as $$
  with kinds as materialized (
    select row_number() over () as id, e.category, e.categories, count(*) as total
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and e.event_date >= app.today()
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
    group by e.category, e.categories),
  filters as materialized (
    select f.key, f.value from jsonb_each(p_filters) f where pg_column_size(p_filters) < 100000 order by f.key limit 50),
  wanted as materialized (
    select w.key, w.name from (
      select f.key, name, row_number() over (partition by name order by f.key) as place
      from filters f
      cross join lateral jsonb_array_elements_text(case jsonb_typeof(f.value) when 'array' then f.value else '[]' end) name
      group by f.key, name) w
    where w.place <= 5),
  hits as (
    select distinct w.key, k.id
    from wanted w
    join (
      select kinds.id, kinds.category as name from kinds
      union all
      select kinds.id, more from kinds cross join unnest(kinds.categories) more) k on k.name = w.name)
  select hits.key, sum(kinds.total)::integer from hits join kinds on kinds.id = hits.id group by hits.key
  union all
  select f.key, (select coalesce(sum(kinds.total), 0) from kinds)::integer from filters f where f.value = 'null'
$$;

-- Search and heat

create function app.is_ahead(p_event public.events) returns boolean
language sql stable
return p_event.ends_on > app.today() or p_event.ends_on = app.today() and app.event_end(p_event) > now();

-- Row rules keep text indexes from being used, so the matches come from here and the rows through their rule.
-- A word that thousands of events hold is ranked among the 500 best liked of them. Words may be typed in part.
create function app.match_events(p_text text, p_limit integer, p_ahead boolean default false)
returns table (id uuid, place bigint)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  wanted tsquery := to_tsquery('simple',
    regexp_replace(plainto_tsquery('simple', left(p_text, 200))::text, '''( |$)', ''':*\1', 'g'));
begin
  return query
    select hit.id, row_number() over (
      order by ts_rank(to_tsvector('simple', hit.words), wanted) desc, hit.vibe_count desc, hit.id)
    from (
      select e.id, e.vibe_count, coalesce(e.title, '') || ' ' || coalesce(e.venue_name, '') || ' '
        || coalesce(e.city, '') || ' ' || coalesce(e.category, '') || ' ' || coalesce(e.description, '') as words
      from public.events e
      where to_tsvector('simple', coalesce(e.title, '') || ' ' || coalesce(e.venue_name, '') || ' '
          || coalesce(e.city, '') || ' ' || coalesce(e.category, '') || ' ' || coalesce(e.description, '')) @@ wanted
        and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
        and (not p_ahead or app.is_ahead(e))
      order by e.vibe_count desc
      limit 500) hit
    order by 2
    limit p_limit;
end $$;

-- The event's own words, where it is and of what kind. Without settings of its own it costs a search next to nothing.
create function app.words_of(p_event public.events) returns text
language sql stable
return concat_ws(' ', p_event.title, p_event.venue_name, p_event.address, app.city_words(p_event.city), p_event.category,
  p_event.description);

-- Any part of a word, found through the letter indexes for the same reason: the 500 best liked events. The longest word
-- leads to them; the others may stand anywhere, as in "jazz cape town".
-- Planned anew for every text: a common one is found soonest among the best liked, a rare one by its letters.
create function app.events_containing(p_text text, p_ahead boolean default false) returns setof uuid
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  parts text[] := array(
    select '%' || regexp_replace(word, '([\\%_])', '\\\1', 'g') || '%'
    from regexp_split_to_table(left(p_text, 200), '\s+@?|^@') word
    where word <> ''
    order by length(word) desc);
  part text := parts[1];
  others text[] := parts[2:];
begin
  return query
    select hit.id from (
      (select e.id, e.vibe_count from public.events e
      where (e.title ilike part or e.venue_name ilike part or e.address ilike part
          or app.city_words(e.city) ilike part or e.category ilike part or e.description ilike part)
        and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
        and (not p_ahead or app.is_ahead(e))
        and (others = '{}' or concat_ws(' ', app.words_of(e),
          (select concat_ws(' ', host.username, host.display_name) from public.profiles host
           where host.id = e.author_id and host.deleted_at is null)) ilike all (others))
      order by e.vibe_count desc
      limit 500)
      union
      (select e.id, e.vibe_count from public.profiles host join public.events e on e.author_id = host.id
      where (host.username ilike part or host.display_name ilike part) and host.deleted_at is null
        and e.deleted_at is null and not e.auto_hidden and e.status = 'published'
        and (not p_ahead or app.is_ahead(e))
        and (others = '{}' or concat_ws(' ', app.words_of(e), host.username, host.display_name) ilike all (others))
      order by e.vibe_count desc
      limit 500)) hit
    order by hit.vibe_count desc
    limit 500;
end $$;

create function find_events(p_text text) returns setof events
language sql stable set search_path = '' as $$
  select e.* from app.events_containing(p_text) hit join public.events e on e.id = hit
$$;

-- What the caller follows, sport or not.
create function followed_events() returns setof events
language sql stable set search_path = '' as $$
  select e.* from public.events e
  where e.deleted_at is null and e.id in (
    select f.event_id from public.event_followers f where f.user_id = auth.uid()
    union
    select s.event_id from public.sport_event_followers s where s.user_id = auth.uid())
$$;

-- What is coming first, and what is past where that leaves room; whole words before parts of them.
create function app.found_events(p_text text, p_limit integer) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  found uuid[] := '{}';
  ahead boolean;
begin
  foreach ahead in array array[true, false] loop
    found := found || array(
      select m.id from app.match_events(p_text, p_limit, ahead) m where m.id <> all (found) order by m.place);
    if cardinality(found) < p_limit then
      found := found || array(
        select part.id from app.events_containing(p_text, ahead) with ordinality part (id, place)
        where part.id <> all (found) order by part.place limit p_limit);
    end if;
    exit when cardinality(found) >= p_limit;
  end loop;
  return found[1:p_limit];
end $$;

create function search_events_fts(search_query text, limit_count integer default 20) returns setof events
language sql stable set search_path = '' as $$
  select e.*
  from unnest(app.found_events(search_query, least(greatest(limit_count, 0), 100))) with ordinality hit (id, place)
  join public.events e on e.id = hit.id
  order by hit.place
$$;

-- The same heat as on the phones: people there, likes and answers, and how soon it starts. Null = over, which a day event that
-- names no end is after 8 hours. An exhibition of weeks earns nothing for being open: it would lead every evening.
create function app.heat(p_here integer, p_engagement integer, p_start timestamptz, p_end timestamptz)
returns double precision
language sql stable
return p_here * 10 + ln(1 + greatest(p_engagement, 0)::double precision) * 8
  + case
      when p_start <= now() - interval '8 hours' then case
        when p_end > p_start + interval '3 days' and p_end > now() then 0
        when p_end > now() then 40
      end
      when p_start <= now() then 40
      when p_start <= now() + interval '6 hours' then 30
      when p_start <= now() + interval '24 hours' then 15
      when p_start <= now() + interval '72 hours' then 6
      else 0
    end;

-- What draws most people these days, and what will; of all, or around a place.
create function app.popular_events(p_limit integer, p_lat double precision default null, p_lon double precision default null)
returns table (id uuid, heat double precision)
language sql stable security definer set search_path = '' as $$
  select warm.id, warm.heat
  from (
    select near.id, app.heat(near.here_count, near.vibe_count + near.going, app.event_start(near),
      case when near.event_date <= app.today()
        and (near.end_date is not null or near.end_time <> '' or coalesce(app.clock(near.event_time), '20:00') >= '18:00')
        then app.event_end(near) end) as heat
    from public.events near
    where near.deleted_at is null and not near.auto_hidden and not near.by_newcomer and near.status = 'published'
      and (near.event_date between app.today() - 1 and app.today() + 4
        or near.event_date < app.today() - 1 and near.end_date >= app.today() - 1)
      and (near.ends_on > app.today() or near.ends_on = app.today() and app.event_end(near) > now())
      and (p_lat is null or app.is_around(p_lat, p_lon, near.lat, near.lon))
    union all
    -- Later ones earn nothing for their start, and nobody is there yet: their index alone answers.
    select later.id, app.heat(0, later.drawn, 'infinity', null)
    from (
      select far.id, far.vibe_count + far.going as drawn
      from public.events far
      where far.deleted_at is null and not far.auto_hidden and not far.by_newcomer and far.status = 'published'
        and far.event_date > app.today() + 4
        and (p_lat is null or app.is_around(p_lat, p_lon, far.lat, far.lon))
      order by 2 desc, far.id
      limit least(greatest(p_limit, 0), 100)) later) warm
  where warm.heat is not null
  order by warm.heat desc, warm.id
  limit least(greatest(p_limit, 0), 100)
$$;

create function find_popular_spots(limit_count integer default 8)
returns table (
  event_id uuid, id uuid, title text, description text, image text, rsvp_count integer, vibe_count integer, going integer,
  heat numeric, rank integer, category text, categories text[], category_color text, event_date date, event_time text,
  venue_name text, address text, city text, lat double precision, lon double precision, media jsonb, poster_mode boolean,
  author_id uuid)
language sql stable security definer set search_path = '' as $$
  select e.id, e.id, e.title, coalesce(nullif(e.description, ''), e.title), coalesce(e.media -> 0 ->> 'url', e.cover_url),
    e.rsvp_count, e.vibe_count, e.going, round(hot.heat::numeric),
    (row_number() over (order by hot.heat desc, e.id))::integer,
    e.category, e.categories, e.category_color, e.event_date, e.event_time, e.venue_name, e.address, e.city, e.lat, e.lon,
    e.media, e.poster_mode, e.author_id
  from app.popular_events(limit_count) hot
  join public.events e on e.id = hot.id
  order by hot.heat desc, e.id
$$;

create function popular_around(p_lat double precision, p_lon double precision, p_limit integer default 5)
returns setof events
language sql stable set search_path = '' as $$
  select e.* from app.popular_events(p_limit, p_lat, p_lon) hot join public.events e on e.id = hot.id
  order by hot.heat desc, e.id
$$;

create function get_hot_event_ids() returns table (event_id uuid)
language sql stable security definer set search_path = '' as $$
  select e.id
  from public.events e
  cross join lateral (select
    (select count(*) from public.event_vibes v where v.event_id = e.id and v.created_at > now() - interval '1 day')
    + (select count(*) from public.event_rsvps a
       where a.event_id = e.id and a.created_at > now() - interval '1 day' and a.status in ('going', 'maybe')) as total) fresh
  where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
    and e.event_date between app.today() and app.today() + 1
    and (e.here_count > 0 or fresh.total >= 5)
  order by e.here_count desc, fresh.total desc
  limit 50
$$;

-- How much more events gain than in the three days before; asked of the 200 that gained most lately.
create function get_rising_events(p_limit integer default 12) returns table (event_id uuid, momentum numeric)
language sql stable security definer set search_path = '' as $$
  with latest as (
    (select v.event_id from public.event_vibes v
     where v.created_at > now() - interval '3 days' order by v.created_at desc limit 10000)
    union all
    (select a.event_id from public.event_rsvps a
     where a.created_at > now() - interval '3 days' and a.status in ('going', 'maybe')
     order by a.created_at desc limit 10000)),
  gaining as materialized (
    select e.id, e.vibe_count
    from latest join public.events e on e.id = latest.event_id
    where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
      and e.event_date >= app.today()
    group by e.id, e.vibe_count
    order by count(*) desc, e.vibe_count desc, e.id
    limit 200),
  rise as (
    select g.id, g.vibe_count,
      (1 + count(*) filter (where s.created_at > now() - interval '3 days'))::numeric
        / (1 + count(*) filter (where s.created_at <= now() - interval '3 days')) as momentum
    from gaining g
    cross join lateral (
      select v.created_at from public.event_vibes v
      where v.event_id = g.id and v.created_at > now() - interval '6 days'
      union all
      select a.created_at from public.event_rsvps a
      where a.event_id = g.id and a.created_at > now() - interval '6 days' and a.status in ('going', 'maybe')) s
    group by g.id, g.vibe_count)
  select r.id, round(r.momentum, 4)
  from rise r
  where r.momentum > 1
  order by r.momentum desc, r.vibe_count desc, r.id
  limit least(greatest(p_limit, 0), 100)
$$;

-- Festivals last a weekend. What stands for longer would lead the lists every day.
create function app.is_standing(p_event public.events) returns boolean
language sql immutable
return coalesce(p_event.end_date > p_event.event_date + 3, false);

-- What is on at this moment, the most liked first, then what begins next until tomorrow, and last what stands for weeks.
-- Whatever comes before it, the most liked of what is left of today is among them.
create function happening_now(p_limit integer default 20) returns setof events
language sql stable set search_path = '' as $$
  with open as (
    select e.id, e.vibe_count, e.event_date > (select app.today()) as is_later, app.is_standing(e) or e.by_newcomer as is_standing,
      nullif(greatest(app.event_start(e), now()), now()) as begins_at -- null = it runs
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and (e.event_date between app.today() - 1 and app.today() + 1
        or e.event_date < app.today() - 1 and e.end_date >= app.today() - 1)
      and app.event_end(e) > now()),
  placed as (
    select o.id, row_number() over (order by o.is_standing, o.begins_at nulls first, o.vibe_count desc, o.id) as turn,
      row_number() over (order by o.is_later, o.is_standing, o.vibe_count desc, o.id) as draw
    from open o)
  select e.* from placed p join public.events e on e.id = p.id
  where p.turn <= least(greatest(p_limit, 0), 100) or p.draw = 1 and p_limit > 0
  order by p.turn
$$;

-- Squares of about 500 m, named by their middle.
create function find_yolv_hotspots(user_lat double precision, user_lon double precision, radius_m double precision)
returns table (lat double precision, lon double precision, weight integer)
language sql stable set search_path = '' as $$
  with grid as (select 0.0045 as lat_step, 0.0045 / greatest(cos(radians(user_lat)), 0.01) as lon_step)
  select (cell.y + 0.5) * cell.lat_step, (cell.x + 0.5) * cell.lon_step, sum(cell.people)::integer
  from (
    select g.lat_step, g.lon_step, floor(e.lat / g.lat_step) as y, floor(e.lon / g.lon_step) as x,
      e.here_count + e.going + e.vibe_count as people
    from public.events e, grid g
    where e.lat is not null and e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
      and e.event_date between app.today() and app.today() + 1
      and e.lat between user_lat - radius_m / 111000 and user_lat + radius_m / 111000
      and app.distance_km(user_lat, user_lon, e.lat, e.lon) * 1000 <= radius_m) cell
  group by cell.y, cell.x, cell.lat_step, cell.lon_step
  having sum(cell.people) > 0
  order by sum(cell.people) desc
  limit 20
$$;

-- Finding by place

-- What lists and maps show of an event.
create function app.event_brief(p_event public.events) returns jsonb
language sql stable
return jsonb_build_object(
  'id', p_event.id, 'author_id', p_event.author_id, 'title', p_event.title, 'category', p_event.category,
  'categories', p_event.categories, 'category_color', p_event.category_color, 'event_date', p_event.event_date,
  'event_time', p_event.event_time, 'end_date', p_event.end_date, 'end_time', p_event.end_time,
  'venue_name', p_event.venue_name, 'address', p_event.address, 'city', p_event.city, 'lat', p_event.lat, 'lon', p_event.lon,
  'price', p_event.price, 'rsvp_tiers', p_event.rsvp_tiers, 'media', p_event.media, 'media_urls', p_event.media_urls, 'cover_url', p_event.cover_url,
  'cover_image', p_event.cover_image, 'image_url', p_event.image_url, 'poster_mode', p_event.poster_mode,
  'vibe_count', p_event.vibe_count, 'going', p_event.going, 'status', p_event.status,
  'stands_last', p_event.stands_last);

-- Where people the caller follows are going, as far as the caller may know.
create function app.crew_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  open_people uuid[] := app.open_ids(app.followed_ids());
begin
  return array(
    select distinct a.event_id from public.event_rsvps a
    where a.user_id = any (open_people) and a.status = 'going'
      and (coalesce(a.identity_mode, 'public') = 'public' or app.shows_whereabouts(a.user_id, a.identity_mode)));
end $$;

-- All that isn't over, by radius, window, category and crew; a bound that is null leaves nothing out.
create function app.events_ahead(
  p_lat double precision, p_lon double precision, p_radius_km double precision,
  p_south double precision, p_west double precision, p_north double precision, p_east double precision,
  p_categories text[], p_crew boolean
) returns table (id uuid, event_date date, lat double precision, lon double precision, km double precision)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  today constant date := app.today();
  -- A square around the circle, which the index on positions can answer.
  reach constant double precision := p_radius_km / 111;
  wide_reach constant double precision := reach / greatest(cos(radians(p_lat)), 0.01);
  south constant double precision := greatest(p_south, p_lat - reach);
  north constant double precision := least(p_north, p_lat + reach);
  west constant double precision := greatest(p_west, p_lon - wide_reach);
  east constant double precision := least(p_east, p_lon + wide_reach);
  crew constant uuid[] := case when p_crew then app.crew_event_ids() end;
  kinds constant text[] := app.first_of(p_categories, 500);
  met constant uuid[] := app.met_newcomers();
begin
  return query
  select e.id, e.event_date, e.lat, e.lon, app.distance_km(p_lat, p_lon, e.lat, e.lon)
  from (
    -- Later days are answered by their index alone.
    select later.id, later.event_date, later.lat, later.lon, later.category, later.categories
    from public.events later
    where later.deleted_at is null and not later.auto_hidden and later.status = 'published' and later.event_date > today
      and (not later.stands_last or later.id = any (met))
    union all
    select near.id, near.event_date, near.lat, near.lon, near.category, near.categories
    from public.events near
    where near.deleted_at is null and not near.auto_hidden and near.status = 'published'
      and (not near.stands_last or near.id = any (met))
      and (near.event_date between today - 1 and today or near.event_date < today - 1 and near.end_date >= today - 1)
      and app.event_end(near) > now()) e
  where (south is null or (e.lat between south and north and e.lon between west and east))
    and (reach is null or app.distance_km(p_lat, p_lon, e.lat, e.lon) <= p_radius_km)
    and (kinds is null or e.category = any (kinds) or e.categories && kinds)
    and (crew is null or e.id = any (crew));
end $$;

-- Events of some kinds in the order of time. Each of the next seven days gets its turn with its most liked ones, so that
-- a busy today leaves room for Friday; then come the soonest of later days. What stands for weeks comes behind the others.
create function coming_events(p_categories text[], p_sports text[] default null, p_limit integer default 40)
returns setof jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  today constant date := app.today();
  wanted constant integer := least(greatest(p_limit, 0), 100);
  kinds constant text[] := app.first_of(p_categories, 500);
  sports constant text[] := app.first_of(p_sports, 500);
  met constant uuid[] := app.met_newcomers();
begin
  return query
  with near as (
    select e.id, greatest(e.event_date, today) as day, app.is_standing(e) or e.by_newcomer as is_standing, e.vibe_count
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any (met))
      and (e.event_date between today - 1 and today + 6 or e.event_date < today - 1 and e.end_date >= today - 1)
      and (e.category = any (kinds) or e.categories && kinds)
      and (sports is null or e.sport_type = any (sports) or e.category = any (sports) or e.categories && sports)
      and app.event_end(e) > now()),
  later as (
    select e.id, e.event_date as day
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and e.event_date > today + 6
      and (not e.stands_last or e.id = any (met))
      and (e.category = any (kinds) or e.categories && kinds)
      and (sports is null or e.sport_type = any (sports) or e.category = any (sports) or e.categories && sports)
    order by e.event_date
    limit wanted),
  places as (
    select n.id, n.day, false as is_later, row_number() over (partition by n.day order by n.is_standing, n.vibe_count desc, n.id) as place
    from near n
    union all
    select l.id, l.day, true, 1 from later l),
  chosen as (
    select * from places p order by p.is_later, p.place, p.day limit wanted)
  select app.event_brief(e)
  from chosen c join public.events e on e.id = c.id
  order by c.day, greatest(c.day - e.event_date, 0), e.event_time, e.id;
end $$;

-- Listed events in the order of their days, of which each begins with what lies around a place: their index answers a page.
create function events_near_first(p_lat double precision, p_lon double precision) returns setof events
language sql stable as $$
  select e.* from public.listed_events() e
  order by e.event_date, e.stands_last, app.is_around(p_lat, p_lon, e.lat, e.lon) desc, e.event_time, e.id
$$;

-- What suits the caller, the best first: what was routed to them, then what the coming weeks bring around their place that is
-- to their taste and not theirs or answered already. Their taste is a list of categories for each thing they like, and the
-- kinds they go to most; the more of it names an event, the better that suits.
create function app.suited_events(p_tastes jsonb, p_lat double precision, p_lon double precision)
returns table (id uuid, place bigint)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me constant uuid := auth.uid();
  today constant date := app.today();
  known constant uuid[] := array(
    select e.id from public.events e where e.author_id = me and e.ends_on >= today
    union
    select a.event_id from public.event_rsvps a where a.user_id = me);
begin
  return query
  with tastes as materialized (
    select liked.place, name
    from jsonb_array_elements(case jsonb_typeof(p_tastes) when 'array' then p_tastes else '[]' end)
      with ordinality liked (names, place)
    cross join lateral jsonb_array_elements_text(case jsonb_typeof(liked.names) when 'array' then liked.names else '[]' end) name
    where liked.place <= 20 and pg_column_size(p_tastes) < 100000
    union
    select 0, often.key
    from public.user_deep_profile d
    cross join lateral jsonb_each(case jsonb_typeof(d.subcategory_vector) when 'object' then d.subcategory_vector else '{}' end) often
    where d.user_id = me and app.figure(often.value) >= 0.1),
  routed as (
    select r.event_id, r.route_score from public.event_traffic_routes r
    join public.events e on e.id = r.event_id and e.ends_on >= today
    where r.user_id = me order by r.route_score desc limit 10),
  liked as (
    select e.id, count(distinct t.place) as tastes, count(distinct t.name) as names, e.event_date > today + 7 as is_later,
      e.vibe_count
    from public.events e
    cross join lateral unnest(e.categories || e.category) kind
    join tastes t on t.name = kind
    where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
      and e.event_date between today and today + 30
      and (p_lat is null or app.is_around(p_lat, p_lon, e.lat, e.lon))
      and e.id <> all (known)
    group by e.id, e.event_date, e.vibe_count
    order by 2 desc, 3 desc, 4, 5 desc, 1
    limit 20)
  select found.id, row_number() over (order by min(found.kind), min(found.place))
  from (
    select r.event_id as id, 1 as kind, row_number() over (order by r.route_score desc, r.event_id) as place from routed r
    union all
    select l.id, 2, row_number() over (order by l.tastes desc, l.names desc, l.is_later, l.vibe_count desc, l.id)
    from liked l) found
  group by found.id;
end $$;

create function events_for_me(
  p_tastes jsonb default '[]', p_lat double precision default null, p_lon double precision default null
) returns setof events
language sql stable set search_path = '' as $$
  select e.* from app.suited_events(p_tastes, p_lat, p_lon) suited join public.events e on e.id = suited.id
  order by suited.place
$$;

create function find_nearby_events(
  lat double precision, lon double precision, radius_km double precision, limit_count integer default 40
) returns setof jsonb
language sql stable set search_path = '' as $$
  select to_jsonb(e) || jsonb_build_object('dist_km', round(near.km::numeric, 3))
  from (
    select ahead.id, ahead.km
    from app.events_ahead($1, $2, coalesce($3, 0), null, null, null, null, null, false) ahead
    order by ahead.km, ahead.id
    limit least(greatest($4, 0), 200)) near
  join public.events e on e.id = near.id
  order by near.km, e.id
$$;

-- One page: what begins today first, and the nearest of it, or without a place the soonest; and how many there are in all.
create function scout_events(
  p_lat double precision default null, p_lon double precision default null, p_radius_km double precision default null,
  p_categories text[] default null, p_crew boolean default false, p_limit integer default 40, p_offset integer default 0
) returns jsonb
language sql stable security definer set search_path = '' as $$
  with ahead as materialized (
    select a.*, a.event_date <> (select app.today()) as is_later
    from app.events_ahead(p_lat, p_lon, p_radius_km, null, null, null, null, p_categories, p_crew) a),
  page as (
    select a.* from ahead a
    order by a.is_later, a.km, a.event_date, a.id
    limit least(greatest(p_limit, 0), 100) offset greatest(p_offset, 0))
  select jsonb_build_object(
    'total', (select count(*) from ahead),
    'events', coalesce((
      select jsonb_agg(app.event_brief(e) order by page.is_later, page.km, page.event_date, page.id)
      from page join public.events e on e.id = page.id), '[]'))
$$;

-- At most 100 marks for a window. Events in one field of the grid share a mark, with their number and the bounds they lie
-- in; the grid stands still while the window moves, and `p_step` is a field's width in degrees.
create function map_events(
  p_south double precision, p_west double precision, p_north double precision, p_east double precision,
  p_step double precision default 0, p_lat double precision default null, p_lon double precision default null,
  p_radius_km double precision default null, p_categories text[] default null, p_crew boolean default false
) returns table (
  total integer, lat double precision, lon double precision,
  south double precision, west double precision, north double precision, east double precision, event jsonb)
language plpgsql stable security definer set search_path = '' as $$
declare
  narrowing constant double precision := greatest(cos(radians(round((p_south + p_north) / 2))), 0.1);
  step constant double precision := greatest(
    p_step, sqrt(abs((p_east - p_west) * (p_north - p_south)) / (80 * narrowing)), 0.00001);
begin
  return query
  select field.total, field.lat, field.lon, field.south, field.west, field.north, field.east,
    case when field.total = 1 then app.event_brief(e) end
  from (
    select count(*)::integer as total, avg(a.lat) as lat, avg(a.lon) as lon, min(a.lat) as south, min(a.lon) as west,
      max(a.lat) as north, max(a.lon) as east, (array_agg(a.id))[1] as id
    from app.events_ahead(p_lat, p_lon, p_radius_km, p_south, p_west, p_north, p_east, p_categories, p_crew) a
    group by floor(a.lon / step), floor(a.lat / (step * narrowing))
    order by 1 desc, 8
    limit 100) field
  join public.events e on e.id = field.id
  order by field.total desc, field.id;
end $$;

-- Finding by day

-- Where tiers are sold, is one of them for nothing? Those that are sold out count once all are.
create function app.has_free_tier(p_tiers jsonb) returns boolean
language sql immutable
return (
  select coalesce(bool_or(tier.is_free) filter (where not tier.is_gone), bool_or(tier.is_free))
  from (
    select coalesce(t ->> 'price', '') !~ '[1-9]' as is_free, coalesce(t ->> 'sold_out', '') = 'true' as is_gone
    from jsonb_array_elements(p_tiers) t) tier);

-- Whether the app calls this free (`eventPrice`): no price, a word for it, zero, names without an amount, or free entry beside
-- dearer names; and no tiers that all cost something.
create function app.is_free(p_price text, p_tiers jsonb default null) returns boolean
language sql immutable
return case
    when p_price is null then true
    when p_price ~ '^\s*[{[]' then regexp_replace(p_price, '"([^"\\]|\\.)*"\s*:', '', 'g') !~ '[1-9]'
      or p_price ~* '"general"\s*:\s*"?\s*(free|0+([.,]0*)?)\s*("|,|})'
    else p_price ~* '^\s*(free|[+-]?0*\.?0*)\s*$'
  end and case when jsonb_typeof(p_tiers) = 'array' and p_tiers <> '[]' then app.has_free_tier(p_tiers) else true end;

-- A month's days that have events, and those around today, which stay in sight whatever month is open. `begun` and
-- `going` count an event on its first day alone, so that they add up to the month's.
create function event_days(p_month date)
returns table (day date, total integer, begun integer, going integer, categories text[], has_free boolean)
language sql stable security definer set search_path = '' as $$
  with shown as (
    select date_trunc('month', p_month)::date as first,
      (date_trunc('month', p_month) + interval '1 month - 1 day')::date as last, app.today() as today)
  select listed.day, count(*)::integer, (count(*) filter (where listed.is_first))::integer,
    coalesce(sum(listed.going) filter (where listed.is_first), 0)::integer,
    coalesce(array_agg(distinct listed.category) filter (where listed.category <> ''), '{}'),
    bool_or(app.is_free(listed.price, listed.rsvp_tiers))
  from (
    select e.event_date as day, true as is_first, e.going, e.category, e.price, e.rsvp_tiers
    from public.events e, shown
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and (e.event_date between shown.first and shown.last
        or e.event_date between shown.today - 10 and shown.today + 10)
    union all
    select e.event_date + later.n, false, e.going, e.category, e.price, e.rsvp_tiers
    from shown
    join public.events e on e.end_date > least(shown.first, shown.today - 10) and e.end_date > e.event_date
    cross join lateral generate_series(1, least(app.listed_until(e) - e.event_date, 30)) later(n)
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and (e.event_date + later.n between shown.first and shown.last
        or e.event_date + later.n between shown.today - 10 and shown.today + 10)) listed
  group by listed.day
  order by listed.day
$$;

-- One page of some days' events in the order of time, what was over at the given moment last; and how many there are
-- in all. Further pages are asked for with the first one's moment. A single day also lists what began earlier and goes on:
-- behind what begins that day, and last what has stood longest.
create function events_by_time(
  p_from date, p_to date, p_categories text[] default null, p_free boolean default false,
  p_limit integer default 40, p_offset integer default 0, p_at timestamptz default now()
) returns jsonb
language sql stable security definer set search_path = '' as $$
  with chosen as materialized (
    select e.id, case when e.event_date < p_from then p_from - e.event_date else 0 end as days_on, e.event_date,
      e.stands_last,
      coalesce(nullif(e.event_time, ''), '20:00') as event_time,
      -- Only the latest nights need their end worked out.
      case when e.ends_on between app.today() - 1 and app.today() + 1 then app.event_end(e) <= p_at
        else e.ends_on < app.today() end as is_over
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published'
      and (not e.stands_last or e.id = any ((select app.met_newcomers())::uuid[]))
      and (e.event_date between p_from and least(p_to, p_from + 30)
        or p_from = p_to and e.end_date >= p_from and e.event_date < p_from and app.listed_until(e) >= p_from)
      and (p_categories is null or e.category = any ((select app.first_of(p_categories, 500))::text[])
        or e.categories && (select app.first_of(p_categories, 500)))
      and (p_free is not true or app.is_free(e.price, e.rsvp_tiers))),
  page as (
    select c.* from chosen c
    order by c.is_over, c.days_on, c.event_date, c.stands_last, c.event_time, c.id
    limit least(greatest(p_limit, 0), 100) offset greatest(p_offset, 0))
  select jsonb_build_object(
    'total', (select count(*) from chosen),
    'events', coalesce((
      select jsonb_agg(app.event_brief(e) order by page.is_over, page.days_on, page.event_date, page.stands_last, page.event_time, page.id)
      from page join public.events e on e.id = page.id), '[]'))
$$;

-- What the caller could plan: of each day the best event near a place, where more vibes count for the nearest few
-- kilometres, and the most liked ones of the region. Without a place, of the whole country. What they post or have answered
-- is left out, and so is everybody across a block.
create function events_to_plan(
  p_from date, p_to date, p_lat double precision default null, p_lon double precision default null,
  p_near_km double precision default 40
) returns setof jsonb
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  region_km constant double precision := greatest(p_near_km, 150);
  reach constant double precision := case when p_lat is not null then region_km / 111 end;
  wide_reach constant double precision := reach / greatest(cos(radians(p_lat)), 0.01);
  left_out constant uuid[] := app.blocked_ids() || auth.uid();
  answered constant uuid[] := array(select a.event_id from public.event_rsvps a where a.user_id = auth.uid());
begin
  return query
  with open as (
    select e.id, e.event_date, e.vibe_count, app.distance_km(p_lat, p_lon, e.lat, e.lon) as km
    from public.events e
    where e.deleted_at is null and not e.auto_hidden and e.status = 'published' and not e.by_newcomer
      and e.event_date between greatest(p_from, app.today()) and least(p_to, p_from + 60)
      and (reach is null or e.lat between p_lat - reach and p_lat + reach and e.lon between p_lon - wide_reach and p_lon + wide_reach)
      and e.author_id <> all (left_out) and e.id <> all (answered)),
  ranked as (
    select o.id,
      row_number() over (partition by o.event_date
        order by o.km <= least(o.nearest + 3, p_near_km) desc nulls last, o.vibe_count desc, o.id) as near_place,
      row_number() over (partition by o.event_date order by o.vibe_count desc, o.id) as liked_place
    from (select open.*, min(open.km) over (partition by open.event_date) as nearest from open) o),
  -- Four a day at most; with the limit, each is looked up by its id.
  chosen as (select r.id from ranked r where r.near_place = 1 or r.liked_place <= 3 limit 250)
  select jsonb_build_object(
    'id', e.id, 'author_id', e.author_id, 'title', e.title, 'venue_name', e.venue_name, 'city', e.city, 'event_date', e.event_date,
    'event_time', e.event_time, 'lat', e.lat, 'lon', e.lon, 'vibe_count', e.vibe_count, 'category', e.category,
    'min_age', e.min_age, 'age_min', e.age_min)
  from chosen c join public.events e on e.id = c.id
  order by e.event_date, e.vibe_count desc, e.id;
end $$;

-- Changing, cancelling and deleting

-- Writes the columns of the edit form that the payload holds.
create function update_event(p_event_id uuid, p_payload jsonb) returns boolean
language plpgsql set search_path = '' as $$
declare
  wanted public.events;
  refused text;
begin
  select * into wanted from public.events e
  where e.id = p_event_id and e.author_id = auth.uid() and e.deleted_at is null
  for no key update;
  if wanted.id is null then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  -- All of it is stored or nothing; a flag is for others to take away.
  select string_agg(sent.key, ', ') into refused from jsonb_each(p_payload) sent
  where sent.key = 'auto_flagged' and sent.value <> 'true'
    or sent.key <> all (array['title', 'description', 'venue_name', 'address', 'city', 'lat', 'lon', 'event_date', 'end_date',
      'next_occurrence', 'event_time', 'end_time', 'price', 'price_min', 'price_max', 'capacity', 'ticket_url', 'contact_phone',
      'contact_email', 'rsvp_tiers', 'cover_url', 'media', 'media_urls', 'min_age', 'auto_flagged']);
  if refused is not null then
    raise exception 'permission denied: % cannot be changed here', refused using errcode = '42501';
  end if;
  wanted := jsonb_populate_record(wanted, coalesce(p_payload, '{}'));
  update public.events e
  set title = wanted.title, description = wanted.description,
    venue_name = wanted.venue_name, address = wanted.address, city = wanted.city, lat = wanted.lat, lon = wanted.lon,
    event_date = wanted.event_date, end_date = wanted.end_date, next_occurrence = wanted.next_occurrence,
    event_time = wanted.event_time, end_time = wanted.end_time, min_age = wanted.min_age, auto_flagged = wanted.auto_flagged,
    price = wanted.price, price_min = wanted.price_min, price_max = wanted.price_max, capacity = wanted.capacity,
    ticket_url = wanted.ticket_url, contact_phone = wanted.contact_phone, contact_email = wanted.contact_email,
    rsvp_tiers = wanted.rsvp_tiers, cover_url = wanted.cover_url, media = wanted.media, media_urls = wanted.media_urls
  where e.id = p_event_id;
  return true;
end $$;

-- Answers how many were told; -1 when the event is cancelled and telling them failed. A repeating event ends with it, unless
-- only this date is off.
create function cancel_event(p_event_id uuid, p_caller_id uuid, p_only_this_date boolean default false) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_caller_id);
  if p_only_this_date then
    perform app.go_on_without(p_event_id);
  end if;
  update public.events e set status = 'cancelled', updated_at = now()
  where e.id = p_event_id and e.author_id = p_caller_id and e.deleted_at is null;
  if not found then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  if current_setting('app.untold_event', true) = p_event_id::text then
    return -1;
  end if;
  if exists (select from app.untold_guests u where u.event_id = p_event_id) then
    return (select count(*) from app.notices('event_cancelled', p_event_id, null, null));
  end if;
  return (
    select count(*) from public.notifications n
    where n.event_id = p_event_id and n.type = 'event_cancelled' and n.created_at = now());
end $$;

create function delete_event(p_event_id uuid, p_only_this_date boolean default false) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  if p_only_this_date then
    perform app.go_on_without(p_event_id);
  end if;
  update public.events e set status = 'deleted', deleted_at = coalesce(e.deleted_at, now())
  where e.id = p_event_id and e.author_id = auth.uid();
  if not found then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  return true;
end $$;

-- Repeating events

-- The first day of a schedule after the given one; null when it has ended. Counted from the first night, so that a
-- party of the 31st returns to it after February.
create function app.next_night(p_event public.events, p_after date) returns date
language plpgsql stable set search_path = '' as $$
declare
  first date := coalesce(p_event.first_date, p_event.event_date);
  every integer := greatest(1, coalesce(p_event.recurrence_interval, 1));
  weekdays integer[] := coalesce(nullif(p_event.recurrence_days, '{}'), array[extract(dow from first)::integer]);
  week date := first - extract(dow from first)::integer; -- its Sunday
  months integer := case p_event.recurrence_type when 'annually' then 12 else every end;
  next date;
begin
  case p_event.recurrence_type
  when 'custom' then
    -- Sought among the days there are: a text like '2027-02-30' is none.
    select min(day::date) into next from generate_series(p_after + 1, date '2099-12-31', interval '1 day') day
    where day::date::text = any (p_event.recurrence_dates);
  when 'weekly' then
    select min(day::date) into next
    from generate_series(p_after + 1, p_after + 7 * every + 7, interval '1 day') day
    where extract(dow from day) = any (weekdays) and (day::date - week) / 7 % every = 0;
  when 'daily' then
    next := first + every * ((p_after - first) / every + 1);
  else
    select min((first + make_interval(months => months * n))::date) into next
    from generate_series(0, 1 + ((p_after - first) / 28) / months) n
    where first + make_interval(months => months * n) > p_after;
  end case;
  return case when next <= least(p_event.recurrence_end_date, '2099-12-31') then next end;
end $$;

-- Posts the night after this one: an event of its own with the same team, and nothing answered yet.
create function app.post_next_night(p_night public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  next public.events;
  day date := app.next_night(p_night, greatest(p_night.event_date, app.today() - 1));
begin
  if day is null then -- the schedule is used up, and nobody looks at it again
    update public.events e set recurrence_end_date = e.event_date where e.id = p_night.id;
    return;
  end if;
  next := jsonb_populate_record(p_night, jsonb_build_object(
    'id', gen_random_uuid(), 'event_date', day, 'end_date', day + (p_night.end_date - p_night.event_date),
    'next_occurrence', day, 'first_date', coalesce(p_night.first_date, p_night.event_date),
    'secret_act', (select s.secret_act from app.event_secrets s where s.event_id = p_night.id),
    'rsvp_tiers', (
      select jsonb_agg(t order by place) from jsonb_array_elements(
        case jsonb_typeof(p_night.rsvp_tiers) when 'array' then p_night.rsvp_tiers end) with ordinality listed (t, place)
      where t ->> 'sold_out' is distinct from 'true'),
    'vibe_count', 0, 'going', 0, 'rsvp_count', 0, 'reaction_count', 0, 'reactions_summary', null, 'echo_count', 0,
    'here_count', 0, 'touchdown_count', 0, 'is_sold_out', false, 'host_integrity', null, 'match_card', null,
    'created_at', now(), 'updated_at', now()));
  insert into public.events select next.*;
  insert into public.event_roles (event_id, user_id, role, granted_by)
  select next.id, r.user_id, r.role, r.granted_by from public.event_roles r where r.event_id = p_night.id;
  update public.events e set next_event_id = next.id where e.id = p_night.id;
end $$;

-- Whoever is sent away from a night's team, say the day after it, has no part in the nights that were posted with it either.
create function app.leave_next_nights() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.event_roles r
  where r.user_id = old.user_id and r.role = old.role and r.event_id in (
    with recursive later as (
      select e.next_event_id as id from public.events e where e.id = old.event_id
      union
      select e.next_event_id from later join public.events e on e.id = later.id)
    select later.id from later);
  return null;
end $$;
create trigger leave_next_nights after delete on event_roles for each row when (app.is_client())
execute function app.leave_next_nights();

-- When a night of a repeating event is over, the next one is posted. What is called off does not go on.
create function app.post_next_nights() returns void
language plpgsql security definer set search_path = '' as $$
declare
  past public.events;
begin
  for past in
    select * from public.events e
    where e.is_recurring and e.next_event_id is null and e.status = 'published' and e.deleted_at is null
      and not e.auto_hidden and e.event_date <= app.today() and app.event_end(e) < now()
      and (e.recurrence_end_date is null or e.recurrence_end_date > e.event_date)
    order by e.event_date desc limit 200
    for update skip locked
  loop
    -- One that can't be posted, say because it is older than a limit, holds up neither the others nor the other jobs.
    begin
      perform app.post_next_night(past);
    exception when others then
      raise warning 'the next night of event % could not be posted: %', past.id, sqlerrm;
    end;
  end loop;
end $$;

-- This date is about to be called off by its author, and the others take place: the next one is posted at once.
create function app.go_on_without(p_event_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  night public.events;
begin
  select * into night from public.events e
  where e.id = p_event_id and e.author_id = auth.uid() and e.is_recurring and e.next_event_id is null
    and e.status = 'published' and e.deleted_at is null
  for update;
  if found then
    perform app.post_next_night(night);
  end if;
end $$;
revoke execute on function app.next_night, app.post_next_night, app.leave_next_nights, app.post_next_nights, app.go_on_without
from public;

-- Who hears of an event

create function invite_to_event(p_event_id uuid, p_user_ids uuid[]) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  if not app.can_manage_event(p_event_id) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  return public.send_notification('event_invite', p_event_id, p_user_ids);
end $$;

-- Invites everybody who shares one of these names ('firstName', 'surname', 'clan') with the caller, as far as strangers may be
-- rung today, and answers how many were counted of them; null when they are too few to be counted. Neither the answer nor what
-- it leaves of the day's budget tells who was there to be rung, or stands across a block. Asked again on the same day it
-- answers the same, and rings nobody.
create function invite_kin(p_event_id uuid, p_names text[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  me constant text := auth.uid();
  chosen constant text[] := array(select distinct name from unnest(p_names) name order by name);
  deed constant text := 'kin:' || md5(concat(p_event_id, chosen, public.find_kin() -> 'terms'));
  counted integer;
  uncounted integer;
  ready integer;
  due integer;
begin
  select coalesce(sum(case when cardinality(k.names) % 2 = 1 then k.total else -k.total end), 0),
    cardinality(chosen) - count(*) filter (where cardinality(k.names) = 1)
  into counted, uncounted
  from app.counted_kin() k where k.names <@ chosen;

  perform pg_advisory_xact_lock(hashtextextended('notices of ' || me, 0));
  due := app.used(me, deed, '1 day');
  if due = 0 then
    ready := app.rings_left(auth.uid());
    -- Two for each name that is not counted, whoever bears it.
    due := least(ready, counted + 2 * uncounted);
    perform public.invite_to_event(p_event_id,
      array(select k.id from app.kin() k where k.names && chosen order by k.id limit due));
    perform app.use_up(me, 'rings:approach', '1 day', due - (ready - app.rings_left(auth.uid())));
    perform app.use_up(me, deed, '1 day', due);
  end if;
  return case when due = 0 then 0 when counted > 0 then least(counted, due) end;
end $$;

-- Who hears of an event. The phones hold the same scoring; this side sees the people they may not.

-- A number out of JSON that somebody else wrote: bounded, and null for anything that is none.
create function app.figure(p_value jsonb) returns double precision
language sql immutable
return case when jsonb_typeof(p_value) = 'number'
  then round(least(greatest(p_value::numeric, -1e9), 1e9), 20)::double precision end;

-- The trimmed, lower-case texts of a JSON list, without empty ones.
create function app.texts(p_list jsonb) returns text[]
language sql immutable
return array(
  select lower(btrim(entry)) from jsonb_array_elements_text(case jsonb_typeof(p_list) when 'array' then p_list else '[]' end) entry
  where btrim(entry) <> '');

create function app.plain_text(p_text text) returns text
language sql immutable
return lower(btrim(p_text));

-- Events find whoever can be found, and children, whom nobody else does; but nobody who is too young for them.
create function app.may_be_told(p_person public.profiles, p_event public.events) returns boolean
language sql stable
return p_person.deleted_at is null
  and (p_person.is_discoverable or app.years(p_person.birth_date, p_person.age, p_person.birth_year) < 18)
  and coalesce(app.years(p_person.birth_date, p_person.age, p_person.birth_year) >= app.asked_age(p_event), true);

-- Scores the taste profiles against an event, best first.
create function app.match_taste(p_event public.events, p_limit integer)
returns table (
  user_id uuid, route_score double precision, route_reason text, cat_score double precision, temporal_score double precision,
  price_score double precision, location_score double precision, social_score double precision, trust_score double precision)
language plpgsql stable security definer set search_path = '' as $$
declare
  hour integer := extract(hour from app.clock(p_event.event_time));
  weekday integer := extract(dow from p_event.event_date);
  weekdays integer[] := array(
    select distinct day
    from unnest(weekday || case when p_event.recurrence_type = 'weekly' then p_event.recurrence_days end) day
    where weekday is not null and day between 0 and 6);
  price double precision := coalesce(app.figure(to_jsonb(p_event.price_min)), 0);
  integrity double precision := coalesce(app.figure(to_jsonb(p_event.host_integrity)), 70);
  blocked uuid[] := app.blocked_ids();
begin
  return query
  with subject as materialized (
    select word.key, sum(word.weight) as weight
    from (
      select p_event.category as key, 1.0::double precision as weight where p_event.category <> ''
      union all
      select finer, 0.6 from unnest(p_event.categories) finer where finer <> '') word
    group by word.key),
  people as materialized (
    select d.user_id, d.hour_buckets, d.day_buckets, d.category_vector, d.preferred_cities, d.home_lat, d.home_lon,
      coalesce(d.social_mode, 'mixed') as social_mode,
      coalesce(nullif(app.figure(to_jsonb(d.price_ceiling)), 0), 200) as price_ceiling,
      coalesce(app.figure(to_jsonb(d.avg_spend)), 0) as avg_spend,
      coalesce(nullif(app.figure(to_jsonb(d.avg_distance_km)), 0), 15) as avg_distance_km,
      coalesce(app.figure(to_jsonb(d.avg_group_size)), 30) as avg_group_size,
      coalesce(app.figure(to_jsonb(d.host_trust_threshold)), 50) as trust_threshold,
      coalesce(nullif(app.figure(to_jsonb(d.completion_rate)), 0), 0.5) as completion_rate,
      coalesce(nullif(app.figure(to_jsonb(d.engagement_velocity)), 0), 1) as engagement_velocity
    from public.user_deep_profile d join public.profiles p on p.id = d.user_id
    where d.profile_confidence > 0.1 and app.may_be_told(p, p_event) and p.id <> all (blocked)
    order by d.profile_confidence desc
    limit 5000),
  scored as (
    select h.user_id, h.completion_rate, h.engagement_velocity,
      coalesce(taste.dot / nullif(taste.norm * (select sqrt(sum(s.weight ^ 2)) from subject s), 0), 0) as cat,
      0.6 * coalesce(hours.match, 0) + 0.4 * coalesce(days.match, 0) as temporal,
      case
        when price > h.price_ceiling then greatest(0, 1 - (price - h.price_ceiling) / h.price_ceiling)
        when price <> 0 then 1
        else least(1, 1 + 0.2 * (1 - h.avg_spend / 500))
      end as price,
      case
        when p_event.lat is not null and p_event.lon is not null and h.home_lat is not null and h.home_lon is not null
          then exp(greatest(-700, -0.5 * (app.distance_km(p_event.lat, p_event.lon, h.home_lat, h.home_lon)
            / (1.5 * h.avg_distance_km)) ^ 2))
        when p_event.city = any (h.preferred_cities) then 0.9
        else 0.5
      end as location,
      case
        when (h.social_mode = 'small' and p_event.going < 30) or (h.social_mode = 'large' and p_event.going > 80) then 1
        when h.social_mode = 'mixed' then 0.75
        else greatest(0.2, 1 - abs(p_event.going - h.avg_group_size) / 100)
      end as social,
      case when integrity >= h.trust_threshold then 1 else integrity / h.trust_threshold end as trust
    from people h
    cross join lateral (
      select sum(s.weight * app.figure(liked.value)) as dot, sqrt(sum(app.figure(liked.value) ^ 2)) as norm
      from jsonb_each(case jsonb_typeof(h.category_vector) when 'object' then h.category_vector else '{}' end) liked
      left join subject s on s.key = liked.key) taste
    cross join lateral (
      select sum(at.weight * coalesce(app.figure(h.hour_buckets -> ((hour + at.shift + 24) % 24)), 1 / 24.0)) as match
      from (values (-1, 0.4::double precision), (0, 1), (1, 0.7), (2, 0.4)) at (shift, weight)
      where hour is not null) hours
    cross join lateral (
      select sum(coalesce(app.figure(h.day_buckets -> day), 1 / 7.0)) as match from unnest(weekdays) day) days)
  select s.user_id,
    least(1, (0.35 * s.cat + 0.25 * s.temporal + 0.15 * s.price + 0.15 * s.location + 0.05 * s.social + 0.05 * s.trust)
      * (0.7 + 0.6 * s.completion_rate) * least(1.3, 0.85 + 0.15 * s.engagement_velocity)),
    coalesce(nullif(concat_ws(', ',
      case when s.cat > 0.6 then 'strong category match' when s.cat > 0.3 then 'category overlap' end,
      case when s.temporal > 0.5 then 'matches typical active hours' end,
      case when s.location > 0.7 then 'within usual travel radius' end,
      case when s.completion_rate > 0.7 then 'high-intent attendee' end,
      case when s.engagement_velocity > 1.3 then 'trending engagement' end), ''), 'general interest signal'),
    s.cat, s.temporal, s.price::double precision, s.location::double precision, s.social::double precision,
    s.trust::double precision
  from scored s
  order by 2 desc, s.user_id
  limit p_limit;
end $$;

-- The people an event is meant for, by what its audience asks: every criterion, or any one of them.
-- How far away somebody is gets measured on a grid of about 500 m: a small circle moved about locates nobody.
create function app.match_audience(p_event public.events, p_limit integer)
returns table (user_id uuid, route_reason text)
language plpgsql stable security definer set search_path = '' as $$
declare
  audience jsonb := case jsonb_typeof(p_event.audience) when 'object' then p_event.audience else '{}' end;
  every_one boolean := audience ->> 'match_mode' = 'all';
  youngest double precision := nullif(greatest(app.figure(audience -> 'age_min'), 0), 0);
  oldest double precision := nullif(greatest(app.figure(audience -> 'age_max'), 0), 0);
  genders text[] := array(select coalesce(app.gender_key(g), g) from unnest(app.texts(audience -> 'genders')) g);
  clans text[] := app.texts(audience -> 'clans');
  surnames text[] := app.texts(audience -> 'surnames');
  villages text[] := app.texts(audience -> 'villages');
  cities text[] := app.texts(audience -> 'cities');
  tongues text[] := app.texts(audience -> 'languages');
  tags text[] := array(
    select jsonb_array_elements_text(case jsonb_typeof(audience -> 'community_tags')
      when 'array' then audience -> 'community_tags' else '[]' end));
  reach double precision := nullif(greatest(app.figure(audience -> 'radius_km'), 0), 0);
  careers text[] := app.texts(audience -> 'careers');
  criteria text[] := array_remove(array[
    case when youngest is not null or oldest is not null then 'your age group' end,
    case when genders <> '{}' then 'you' end,
    case when clans <> '{}' then 'your clan' end,
    case when surnames <> '{}' then 'your family name' end,
    case when villages <> '{}' then 'your home area' end,
    case when cities <> '{}' then 'your city' end,
    case when tongues <> '{}' then 'your language' end,
    case when tags <> '{}' then 'your community' end,
    case when reach is not null then 'nearby you' end,
    case when careers <> '{}' then 'your profession' end], null);
  this_year integer := extract(year from app.today());
  blocked uuid[] := app.blocked_ids();
begin
  if criteria = '{}' then
    return;
  end if;
  return query
  select p.id, 'for you — ' || array_to_string(criteria[1:2], ' & ')
  from public.profiles p
  cross join lateral (select array[
    case when youngest is not null or oldest is not null then
      coalesce(this_year - p.birth_year >= coalesce(youngest, 0) and this_year - p.birth_year <= coalesce(oldest, 1000), false) end,
    case when genders <> '{}' then
      coalesce(coalesce(app.gender_key(p.gender), app.plain_text(p.gender)) = any (genders), false) end,
    case when clans <> '{}' then coalesce(app.plain_text(p.clan_name) = any (clans), false) end,
    case when surnames <> '{}' then coalesce(app.plain_text(p.surname) = any (surnames), false) end,
    case when villages <> '{}' then coalesce(app.plain_text(p.home_village) = any (villages), false) end,
    case when cities <> '{}' then coalesce(app.plain_text(p.city) = any (cities), false) end,
    case when tongues <> '{}' then
      exists (select from unnest(p.languages) spoken where app.plain_text(spoken) = any (tongues)) end,
    case when tags <> '{}' then p.community_tags && tags end,
    case when reach is not null then
      coalesce(app.distance_km(p_event.lat, p_event.lon, round(p.lat / 0.005) * 0.005, round(p.lon / 0.005) * 0.005)
        <= reach, false) end,
    case when careers <> '{}' then
      exists (select from unnest(careers) career
              where app.plain_text(p.career_title) <> '' and (
                strpos(app.plain_text(p.career_title), career) > 0
                or strpos(career, app.plain_text(p.career_title)) > 0)) end] as tests) passed
  where app.may_be_told(p, p_event) and p.id <> all (blocked)
    and case when every_one then (false = any (passed.tests)) is not true else true = any (passed.tests) end
  limit p_limit;
end $$;

-- Of newcomers' events two a day are put before a person: others' would have no place on their first page.
create function app.has_room_for(p_event public.events, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not p_event.by_newcomer or (
    select count(*) from public.event_traffic_routes r join public.events e on e.id = r.event_id
    where r.user_id = p_user and r.created_at > now() - interval '1 day' and e.by_newcomer and e.id <> p_event.id) < 2;
end $$;

-- Puts an event before the people it suits. How many is told with the first call alone, in tens, with up to 50 left out by chance,
-- and none below 50: with 49 accounts of one's own beside them, a narrow audience would tell what somebody is called and where
-- they live.
create function route_event(p_event_id uuid, p_kind text default 'audience', p_limit integer default 5000) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  reached integer;
  is_first constant boolean := not exists (select from public.event_traffic_routes r where r.event_id = p_event_id);
begin
  select * into event from public.events e where e.id = p_event_id and e.author_id = auth.uid() and e.deleted_at is null;
  if event.id is null then
    raise exception 'permission denied: not your event' using errcode = '42501';
  elsif event.auto_hidden then
    return 0;
  end if;
  if p_kind = 'taste' then
    insert into public.event_traffic_routes as route (event_id, user_id, route_score, route_reason,
      cat_score, temporal_score, price_score, location_score, social_score, trust_score)
    select event.id, m.* from app.match_taste(event, least(greatest(p_limit, 0), 500)) m where app.has_room_for(event, m.user_id)
    on conflict (event_id, user_id) do update
    set route_score = excluded.route_score, route_reason = excluded.route_reason, cat_score = excluded.cat_score,
      temporal_score = excluded.temporal_score, price_score = excluded.price_score,
      location_score = excluded.location_score, social_score = excluded.social_score, trust_score = excluded.trust_score;
  elsif p_kind = 'audience' then
    insert into public.event_traffic_routes (event_id, user_id, route_score, route_reason)
    select event.id, m.user_id, 0.95, m.route_reason from app.match_audience(event, least(greatest(p_limit, 0), 5000)) m
    where app.has_room_for(event, m.user_id)
    on conflict (event_id, user_id) do update
    set route_score = excluded.route_score, route_reason = excluded.route_reason;
  else
    raise exception 'invalid input: audience or taste' using errcode = '22023';
  end if;
  get diagnostics reached = row_count;
  reached := case when is_first then reached - floor(random() * 50) else 0 end;
  return case when reached < 50 then 0 else ceil(reached / 10.0) * 10 end;
end $$;

-- What a list shows of the viewer

-- What the caller did with these events, whether they perform there or follow who invites, and how many they know are going. Rows that
-- they may not read are missing.
create function own_marks(p_event_ids uuid[])
returns table (event_id uuid, host_id uuid, follows_host boolean, answer text, is_vibed boolean, is_saved boolean,
  is_here boolean, has_reminder boolean, reaction_key text, crew_going integer, performs boolean)
language sql stable set search_path = '' as $$
  select e.id, e.author_id,
    exists (select from public.follows f where f.follower_id = auth.uid() and f.following_id = e.author_id),
    (select a.status from public.event_rsvps a where a.event_id = e.id and a.user_id = auth.uid()),
    exists (select from public.event_vibes v where v.event_id = e.id and v.user_id = auth.uid()),
    exists (select from public.saved_events s where s.event_id = e.id and s.user_id = auth.uid()),
    exists (select from public.live_checkins c where c.event_id = e.id and c.user_id = auth.uid()),
    exists (select from public.event_reminders r where r.event_id = e.id and r.user_id = auth.uid()),
    (select r.reaction_key from public.event_reactions r where r.event_id = e.id and r.user_id = auth.uid()
      order by r.created_at desc limit 1),
    crew.going,
    exists (select from public.event_guests g where g.event_id = e.id and g.user_id = auth.uid())
  from public.crew_going_counts(p_event_ids) crew join public.events e on e.id = crew.event_id
$$;

-- What people with the caller's taste like: 200 neighbours by shared likes, each weighing as much as they share. Those whose
-- likes the caller may read speak alone: one shared like with somebody who hides would tell all others of theirs.
create function collaborative_scores(p_event_ids uuid[]) returns table (event_id uuid, score numeric)
language plpgsql stable security definer set search_path = '' as $$
declare
  liked uuid[] := array(
    select v.event_id from public.event_vibes v where v.user_id = auth.uid() order by v.created_at desc limit 300);
  blocked uuid[] := app.blocked_ids();
begin
  return query
  with neighbours as materialized (
    select fan.user_id, count(*) as overlap
    from unnest(liked) own (id)
    cross join lateral (
      select v.user_id from public.event_vibes v where v.event_id = own.id order by v.created_at desc limit 500) fan
    join public.profiles p on p.id = fan.user_id
    where p.id <> auth.uid() and p.deleted_at is null and p.id <> all (blocked)
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      and coalesce(app.years(p.birth_date, p.age, p.birth_year) >= 18, true)
    group by fan.user_id
    order by count(*) desc, fan.user_id
    limit 200),
  totals as (
    select v.event_id, sum(n.overlap) as total
    from neighbours n join public.event_vibes v on v.user_id = n.user_id
    where v.event_id = any (app.first_of(p_event_ids, 200))
      and not exists (select from public.event_vibes own where own.event_id = v.event_id and own.user_id = auth.uid())
    group by v.event_id)
  select t.event_id, round(t.total / greatest(1, max(t.total) over ()), 6) from totals t;
end $$;

-- Who may call what

do $$
declare
  everybody text[] := array[
    'event_counts', 'event_places', 'event_crowd', 'event_reaction_counts', 'media_like_counts', 'event_category_counts',
    'search_events_fts', 'find_events', 'record_event_view', 'find_popular_spots', 'get_hot_event_ids', 'get_rising_events',
    'find_nearby_events', 'find_yolv_hotspots', 'scout_events', 'map_events', 'event_days', 'events_by_time',
    'happening_now', 'coming_events', 'popular_around', 'listed_events', 'events_near_first'];
  signed_in text[] := array[
    'increment_vibe_count', 'decrement_vibe_count', 'upsert_rsvp', 'upsert_rsvp_tier', 'remove_rsvp',
    'event_attendees', 'event_reactors', 'event_presence', 'event_touchdowns', 'poster_insights', 'owner_attendance', 'host_week', 'upsert_event_reaction', 'add_event_reaction',
    'remove_event_reaction', 'like_photo',
    'generate_ticket_token', 'secure_check_in', 'check_in_attendee', 'recent_arrivals', 'guest_list', 'event_team', 'host_activity', 'check_in_live', 'increment_echo_like',
    'decrement_echo_like', 'submit_event_rating', 'add_pulse_request', 'cast_pulse_vote', 'increment_pulse_votes',
    'add_gallery_item', 'update_event', 'cancel_event', 'delete_event', 'route_event', 'followed_events',
    'collaborative_scores', 'events_for_me', 'own_marks', 'events_to_plan', 'invite_to_event', 'invite_kin', 'join_route', 'leave_route'];
  name text;
begin
  foreach name in array everybody || signed_in loop
    execute format('revoke all on function public.%I from public, anon, authenticated', name);
    execute format('grant execute on function public.%I to authenticated, service_role', name);
    if name = any (everybody) then
      execute format('grant execute on function public.%I to anon', name);
    end if;
  end loop;
end $$;

revoke all on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.came, app.found_events, app.events_containing, app.is_standing, app.heat, app.distance_km, app.is_around,
  app.events_ahead, app.popular_events, app.met_newcomers, app.city_words to anon, authenticated;
grant execute on function app.suited_events to authenticated;
