-- Activity of followed users.
set search_path = public, extensions;

-- Returns the newest 1000 users whom the caller follows, without blocked ones and without children who don't follow back, whose posts say
-- where they will be. Empty while the caller's account waits for deletion.
create function app.followed_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
begin
  return array(
    select f.following_id from public.follows f
    join public.profiles p on p.id = f.following_id and p.deleted_at is null
    where f.follower_id = auth.uid() and f.following_id <> all (blocked) and not (select app.is_pending_deletion())
      and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year), p.id)
    order by f.created_at desc limit 1000);
end $$;

-- Returns those of the given users whose location the caller may know.
create function app.visible_location_ids(p_ids uuid[]) returns uuid[]
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_generic_plan as $$
declare
  blocked uuid[] := app.blocked_ids();
begin
  return array(
    select p.id from public.profiles p
    where p.id = any (p_ids) and p.deleted_at is null and p.share_events and p.id <> all (blocked)
      and (p.is_discoverable or app.follow_each_other(p.id, auth.uid()))
      and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at));
end $$;

-- Returns the followed users whose location and plans the caller may know. In Ghost and Incognito mode these are friends only: lists of
-- followers leave out the caller, so the others couldn't block them.
create function app.followed_location_ids() returns uuid[]
language sql stable security definer set search_path = ''
return case when not app.has_just_returned() and exists (
    select from public.profiles p
    where p.id = auth.uid() and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at))
  then app.visible_location_ids(app.followed_ids()) else app.readable_friend_ids() end;

-- Returns those of the given users who are shown by name.
create function app.publicly_named_ids(p_ids uuid[]) returns uuid[]
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_generic_plan as $$
begin
  return array(
    select p.id from public.profiles p
    where p.id = any (p_ids) and p.deleted_at is null
      and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year), p.id));
end $$;

-- Returns the latest actions, up to `p_max` of each kind.
-- - RSVPs and likes are returned for `p_visible_ids`, posts for `p_followed_ids`, and arrivals only of friends or at events where the
--   caller was too.
-- - Events that ended two days ago and RSVPs to cancelled ones are left out.
create function app.latest_activity(
  p_visible_ids uuid[], p_followed_ids uuid[], p_since timestamptz, p_kinds text[], p_max integer
) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  friends constant uuid[] := app.readable_friend_ids();
  visited constant uuid[] := app.visited_event_ids();
begin
  return (
    select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
      'kind', activity.kind, 'id', activity.id, 'at', activity.at, 'expires_at', activity.expires_at)) || jsonb_build_object(
      'actor', jsonb_build_object('id', p.id, 'username', p.username, 'avatar_url', p.avatar_url,
        'is_online', p.is_online, 'last_seen', p.last_seen),
      'event', case when e.id is not null then jsonb_build_object('id', e.id, 'title', e.title,
        'event_date', e.event_date, 'event_time', e.event_time, 'venue_name', e.venue_name, 'address', e.address,
        'city', e.city, 'category', e.category, 'media', e.media, 'going', e.going) end,
      'reel', case when r.id is not null then jsonb_build_object('id', r.id, 'caption', r.caption) end
    ) order by activity.at desc), '[]')
    from (
      (select 'rsvp' as kind, d.* from unnest(p_visible_ids) person cross join lateral (
        select a.id, a.user_id, a.created_at as at, null::timestamptz as expires_at, a.event_id, null::uuid as reel_id
        from public.event_rsvps a where a.user_id = person and a.status = 'going' and a.created_at > p_since
          and (coalesce(a.identity_mode, 'public') = 'public' or app.can_see_location(a.user_id, a.identity_mode))
        order by a.created_at desc limit p_max) d
      where 'rsvp' = any (p_kinds) order by d.at desc limit p_max)
      union all
      (select 'vibe', d.* from unnest(p_visible_ids) person cross join lateral (
        select v.id, v.user_id, v.created_at as at, null::timestamptz, v.event_id, null::uuid
        from public.event_vibes v join public.profiles g on g.id = v.user_id
        where v.user_id = person and v.created_at > p_since
          and app.is_publicly_named(g.identity_mode, v.identity_mode, g.is_beacon_active, g.beacon_expires_at)
        order by v.created_at desc limit p_max) d
      where 'vibe' = any (p_kinds) order by d.at desc limit p_max)
      union all
      (select 'checkin', d.* from unnest(p_visible_ids) person cross join lateral (
        select c.id, c.user_id, c.checked_in_at as at, c.expires_at, c.event_id, null::uuid
        from public.live_checkins c where c.user_id = person and c.checked_in_at > p_since
          and (person = any (friends) or c.event_id = any (visited))
          and (coalesce(c.identity_mode, 'public') = 'public' or app.can_see_location(c.user_id, c.identity_mode))
        order by c.checked_in_at desc limit p_max) d
      where 'checkin' = any (p_kinds) order by d.at desc limit p_max)
      union all
      (select 'door', d.* from unnest(p_visible_ids) person cross join lateral (
        select c.id, c.user_id, c.checked_in_at as at, null::timestamptz, c.event_id, null::uuid
        from public.event_checkins c where c.user_id = person and c.checked_in_at > p_since
          and (person = any (friends) or c.event_id = any (visited))
          and (coalesce(c.identity_mode, 'public') = 'public' or app.can_see_location(c.user_id, c.identity_mode))
        order by c.checked_in_at desc limit p_max) d
      where 'door' = any (p_kinds) order by d.at desc limit p_max)
      union all
      (select 'event', d.* from unnest(p_followed_ids) person cross join lateral (
        select n.id, n.author_id, n.created_at as at, null::timestamptz, n.id as event_id, null::uuid
        from public.events n where n.author_id = person and n.created_at > p_since
          and n.deleted_at is null and not n.auto_hidden
        order by n.created_at desc limit p_max) d
      where 'event' = any (p_kinds) order by d.at desc limit p_max)
      union all
      (select 'reel', d.* from unnest(p_followed_ids) person cross join lateral (
        select n.id, n.user_id, n.created_at as at, null::timestamptz, null::uuid, n.id as reel_id
        from public.reels n where n.user_id = person and n.created_at > p_since and app.can_see_reel(n.id)
          and app.reel_card(n.user_id, n.id, n.event_id, n.identity_mode, n.created_at) ->> 'identity_mode' = 'public'
        order by n.created_at desc limit p_max) d
      where 'reel' = any (p_kinds) order by d.at desc limit p_max)
    ) activity
    join public.profiles p on p.id = activity.user_id
    left join public.events e on e.id = activity.event_id and e.deleted_at is null and not e.auto_hidden
      and coalesce(app.night_date(app.event_end(e)), app.today()) > app.today() - 2
      and (e.status = 'published' or activity.kind in ('checkin', 'door'))
    left join public.reels r on r.id = activity.reel_id
    where e.id is not null or r.id is not null
  );
end $$;

-- Returns the latest activity of followed users. Events and reels are public; RSVPs, check-ins and likes are shown for users who share
-- them.
create function crew_activity(p_since timestamptz default null, p_kinds text[] default null, p_limit integer default 40)
returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.latest_activity(app.followed_location_ids(), app.followed_ids(), coalesce(p_since, '-infinity'),
    coalesce(app.truncate_list(p_kinds, 20), array['rsvp', 'vibe', 'checkin', 'door', 'event', 'reel']), least(greatest(p_limit, 0), 500));
end $$;

-- Returns how many followed users go to each event. Past events have none: for callers who follow one user it would list that user's past.
create function crew_going_counts(p_event_ids uuid[]) returns table (event_id uuid, going integer)
language plpgsql stable security definer set search_path = '' as $$
declare
  open_people uuid[] := app.followed_location_ids();
begin
  return query
  select listed.id, (
    select count(*)::integer from public.event_rsvps a
    where a.event_id = listed.id and a.user_id = any (open_people) and a.status = 'going'
      and (coalesce(a.identity_mode, 'public') = 'public' or app.can_see_location(a.user_id, a.identity_mode))
      and exists (select from public.events e where e.id = listed.id
      and coalesce(app.night_date(app.event_end(e)), app.today()) > app.today() - 2))
  from unnest(app.truncate_list(p_event_ids, 200)) listed(id);
end $$;

create function crew_moves(p_limit integer default 50) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  open_people uuid[] := app.followed_location_ids();
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object('event', move.event, 'attendees', move.attendees)
      order by move.event_date, move.event_time), '[]')
    from (
      select next.event_date, next.event_time,
        jsonb_build_object('id', next.id, 'title', next.title, 'event_date', next.event_date, 'address', next.address,
          'city', next.city, 'category', next.category, 'categories', next.categories, 'media', next.media) as event,
        jsonb_agg(jsonb_build_object('username', p.username, 'avatar_url', p.avatar_url) order by next.answered) as attendees
      from (
        select e.id, e.title, e.event_date, e.event_time, e.address, e.city, e.category, e.categories, e.media,
          a.user_id, a.created_at as answered
        from public.event_rsvps a join public.events e on e.id = a.event_id
        where a.user_id = any (open_people) and a.status = 'going'
          and e.ends_on >= app.today() -- has an index
          and (e.event_date > app.today() or app.event_end(e) > now())
          and (coalesce(a.identity_mode, 'public') = 'public' or app.can_see_location(a.user_id, a.identity_mode))
          and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
        order by e.event_date, e.event_time, a.created_at
        limit least(greatest(p_limit, 0), 500)
      ) next
      join public.profiles p on p.id = next.user_id
      group by next.id, next.title, next.event_date, next.event_time, next.address, next.city, next.category, next.categories, next.media
    ) move
  );
end $$;

-- Returns all about people that the feed shows, in one response. Leaves out users who aren't publicly named, those who don't share their
-- events, and blocked ones. Lists are as long as the feed shows them; counts are complete.
create function feed_people() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  open_people uuid[] := app.followed_location_ids();
  friends constant uuid[] := app.readable_friend_ids();
  visited constant uuid[] := app.visited_event_ids();
begin
  return jsonb_build_object(
    'stories', public.story_rings(),
    'online', (
      select jsonb_build_object('count', count(*), 'people', coalesce(jsonb_agg(jsonb_build_object(
        'id', m.id, 'username', m.username, 'avatar_url', m.avatar_url) order by m.place) filter (where m.place <= 3), '[]'))
      from (select *, row_number() over (order by vibe_score desc, id) as place from public.mutuals_online()) m),
    'out', (
      select jsonb_build_object('count', count(*), 'people', coalesce(jsonb_agg(jsonb_build_object(
        'id', p.id, 'username', p.username, 'avatar_url', p.avatar_url, 'at', o.checked_in_at,
        'event', case when e.id is not null then jsonb_build_object('id', e.id, 'title', e.title,
          'venue_name', e.venue_name, 'address', e.address, 'city', e.city) end
        ) order by o.place) filter (where o.place <= 5), '[]'))
      from (
        select c.*, row_number() over (order by c.checked_in_at desc, c.user_id) as place
        from unnest(open_people) person cross join lateral (
          select c.user_id, c.event_id, c.checked_in_at from public.live_checkins c
          where c.user_id = person and (person = any (friends) or c.event_id = any (visited))
            and c.checked_in_at between now() - interval '6 hours' and now() + interval '1 minute'
            and app.is_here(c.checked_in_at, c.expires_at)
            and (coalesce(c.identity_mode, 'public') = 'public' or app.can_see_location(c.user_id, c.identity_mode))
          order by c.checked_in_at desc limit 1) c
      ) o
      join public.profiles p on p.id = o.user_id
      left join public.events e on e.id = o.event_id and o.place <= 5 and e.deleted_at is null and not e.auto_hidden),
    'activity', (
      select coalesce(jsonb_agg(jsonb_build_object('id', activity -> 'id', 'kind', activity -> 'kind', 'at', activity -> 'at',
        'actor', jsonb_build_object('id', activity #> '{actor,id}', 'username', activity #> '{actor,username}',
          'avatar_url', activity #> '{actor,avatar_url}'),
        'event_id', activity #> '{event,id}', 'reel_id', activity #> '{reel,id}',
        'title', coalesce(activity #>> '{event,title}', left(activity #>> '{reel,caption}', 40))) order by place), '[]')
      from jsonb_array_elements(app.latest_activity(open_people, open_people, now() - interval '48 hours',
        array['rsvp', 'vibe', 'door', 'event', 'reel'], 10)) with ordinality listed(activity, place)
      where place <= 20),
    'unread', (
      select count(*) from (
        select a.action_type, a.actor_id from public.activity_feed a
        where a.recipient_id = me and not a.read order by a.id desc limit 100) news
      where app.can_see_activity(news.action_type, news.actor_id)),
    'has_hosted', exists (
      select from public.events e where e.author_id = me and e.deleted_at is null
        and e.created_at >= date_trunc('month', app.today()::timestamp) at time zone 'Africa/Johannesburg'),
    'moves', (
      select coalesce(jsonb_agg(jsonb_build_object('event', (move -> 'event') - 'media',
        'going', jsonb_array_length(move -> 'attendees'),
        'people', jsonb_path_query_array(move, '$.attendees[0 to 3]')) order by place), '[]')
      from jsonb_array_elements(public.crew_moves()) with ordinality moves(move, place)
      where place <= 10),
    'suggestions', (
      select coalesce(jsonb_agg(jsonb_build_object('id', p.id, 'username', p.username, 'display_name', p.display_name,
        'avatar_url', p.avatar_url, 'is_verified', p.is_verified, 'bio', p.bio, 'career_title', p.career_title,
        'mutual_count', s.mutual_count) order by s.mutual_count desc, p.vibe_score desc), '[]')
      from public.suggested_follows(me) s join public.profiles p on p.id = s.suggested_id),
    'birthdays', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', b.id, 'username', b.username, 'display_name', b.display_name, 'avatar_url', b.avatar_url)), '[]')
      from public.birthdays_on(p_limit => 11) b where b.id <> me));
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function crew_activity, crew_going_counts, crew_moves, feed_people from public, anon, authenticated;
grant execute on function crew_activity, crew_going_counts, crew_moves, feed_people to authenticated, service_role;
