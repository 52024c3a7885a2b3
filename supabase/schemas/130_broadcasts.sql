-- Messages to open pages over realtime channels: triggers queue them with app.queue_broadcast, tell_news() sends them once a second.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

-- Changes queue a broadcast on a topic such as 'event:<id>'. A job sends them each second with the data of that moment, so that many
-- changes need one broadcast.
create unlogged table app.broadcast_queue (
  topic text not null,
  kind text not null,
  row_id uuid -- the changed row, for kinds whose payload contains rows
);

-- The minimum interval between two broadcasts of a kind. Kinds without a row: one second.
create table app.broadcast_types (
  topic text not null, -- the part before the colon
  kind text not null,
  min_interval interval not null,
  primary key (topic, kind)
);

insert into app.broadcast_types values
  ('event', 'scores', '2 seconds'),
  ('event', 'lifts', '2 seconds'),
  ('event', 'presence', '3 seconds'),
  ('event', 'arrivals', '3 seconds'),
  ('event', 'guests', '3 seconds'),
  ('event', 'echoes', '3 seconds'),
  ('event', 'gallery', '3 seconds'),
  ('event', 'moments', '3 seconds'),
  ('event', 'programme', '3 seconds'),
  ('event', 'stalls', '3 seconds'),
  ('event', 'tagged', '3 seconds'),
  ('event', 'team_counts', '3 seconds'),
  ('event', 'room', '10 seconds'), -- all open chats refetch their writers
  ('events', 'counts', '2 seconds'),
  ('leaderboard_rt', 'scores', '10 seconds'),
  ('reels', 'new', '10 seconds');

-- The number of each broadcast tells a page whether it missed one.
create unlogged table app.broadcast_log (
  topic text not null,
  kind text not null,
  number bigint not null,
  sent_at timestamptz not null,
  primary key (topic, kind)
);

-- Triggers

create function app.broadcast_to_own_devices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.own_removals select p.id from public.profiles p where p.id = old.user_id
  on conflict (user_id) do update set removed_at = now();
  return null;
end $$;

-- Broadcasts changes of a table's rows to the event's open pages. The argument is the kind of broadcast.
create function app.broadcast_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    perform app.queue_broadcast('event:' || old.event_id, tg_argv[0], old.id);
  else
    perform app.queue_broadcast('event:' || new.event_id, tg_argv[0], new.id);
  end if;
  return null;
end $$;

-- Functions

-- Returns whether 'dm_fast_<a>_<b>' is the caller's topic with a user: after contact was accepted, while both can write.
create function app.is_dm_topic(p_topic text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  uuid_form constant text := '[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}';
  pair text[] := regexp_match(p_topic, '^dm_fast_(' || uuid_form || ')_(' || uuid_form || ')$');
begin
  if pair is null or auth.uid() is null or auth.uid()::text <> all (pair) then
    return false;
  end if;
  return app.have_accepted_contact(pair[1]::uuid, pair[2]::uuid)
    and app.can_contact(pair[1]::uuid, pair[2]::uuid) and app.can_contact(pair[2]::uuid, pair[1]::uuid);
end $$;

-- Returns the payload of a broadcast. Everybody on the topic gets it, so it contains only what signed-out users may read. Null = the pages
-- refetch, for example where users see different names.
create function app.broadcast_payload(p_topic text, p_kind text, p_id uuid, p_row_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_topic || ' ' || p_kind
    when 'event counts' then return public.event_counts(p_id);
    when 'event door' then return to_jsonb(app.count_checked_in_guests(p_id));
    when 'event places' then return public.event_places(p_id) - array['own_tier', 'own_line'];
    when 'event crowd' then return (select coalesce(jsonb_object_agg(c.level, c.total), '{}') from public.event_crowd(p_id) c);
    when 'event reactions' then
      return (select coalesce(jsonb_object_agg(r.reaction_key, r.total), '{}') from public.event_reaction_counts(p_id) r);
    when 'event likes' then return (select jsonb_object_agg(e.id, e.likes) from public.echoes e where e.id = any (p_row_ids));
    when 'event photo_likes' then
      return (select jsonb_object_agg(g.id, g.like_count) from public.event_gallery g where g.id = any (p_row_ids));
    when 'event requests' then return app.requests_payload(p_row_ids);
    when 'event updates' then return app.updates_payload(p_row_ids);
    when 'event polls' then return app.polls_payload(p_row_ids);
    when 'event songs' then return app.songs_payload(p_row_ids);
    when 'event playing' then
      return jsonb_build_object('entry', (
        select to_jsonb(act) from (
          select n.id, n.artist_name, n.song_title, n.started_at, n.lineup_id from public.event_now_playing n
          where n.event_id = p_id and n.is_active) act));
    when 'events counts' then return app.event_counts_payload(p_row_ids);
    when 'leaderboard_rt leaders' then return app.leaderboard_payload(p_row_ids);
    when 'leaderboard_rt scores' then return app.scores_payload(p_row_ids);
    when 'reels new' then return app.new_reels_payload(p_row_ids);
    else return null;
  end case;
end $$;

create function app.queue_broadcast(p_topic text, p_kind text, p_row_id uuid default null) returns void
language sql volatile security definer set search_path = '' as $$
  insert into app.broadcast_queue select p_topic, p_kind, p_row_id where p_topic is not null
$$;

-- Sends the changes of events on cards less often while many apps are open: the platform counts each broadcast once for every app
-- that gets it. Runs every minute.
create function app.pace_broadcasts() returns void
language sql volatile security definer set search_path = '' as $$
  update app.broadcast_types k set min_interval = paced.min_interval
  from (
    select case when count(*) > 50 then interval '10 seconds' else interval '2 seconds' end as min_interval
    from (select from app.heartbeats h where h.seen_at > now() - interval '5 minutes' limit 51) open) paced
  where k.topic = 'events' and k.kind = 'counts' and k.min_interval <> paced.min_interval
$$;

-- Sends the queued broadcasts, one for each topic with the news of all kinds, and returns their number. Runs every second. The payload is
-- what a signed-out user may read, regardless of the caller.
create function tell_news() returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  caller text := current_setting('request.jwt.claims', true);
  due record;
  news jsonb;
  number bigint;
  open_topic text;
  message jsonb;
  size integer;
  sent_count integer := 0;
begin
  if not pg_try_advisory_xact_lock(hashtext('tell_news')) then
    return 0;
  end if;
  perform set_config('request.jwt.claims', '', true);
  for due in
    with taken as (
      delete from app.broadcast_queue d
      where not exists (
        select from app.broadcast_log t
        left join app.broadcast_types k on k.topic = split_part(t.topic, ':', 1) and k.kind = t.kind
        where t.topic = d.topic and t.kind = d.kind
          -- Send half a second early instead of one late, because the job is never exactly on time.
          and t.sent_at > now() - coalesce(k.min_interval, '1 second') + interval '0.5 seconds')
      returning d.*)
    select split_part(n.topic, ':', 1) as place, nullif(split_part(n.topic, ':', 2), '')::uuid as id, n.topic, n.kind,
      array_agg(distinct n.row_id) as row_ids
    from taken n
    group by n.topic, n.kind
    order by n.topic, n.kind
  loop
    if open_topic is distinct from due.topic then
      if message is not null then
        perform realtime.send(message, 'news', open_topic, true);
      end if;
      open_topic := due.topic;
      message := '{}';
      size := 0;
      sent_count := sent_count + 1;
    end if;
    news := null;
    -- Suspended event: send no payload, since other users may still listen. The pages of its team refetch.
    if due.place <> 'event' or app.can_see_event(due.id) then
      begin -- an error stops no other broadcast: the pages refetch
        news := app.broadcast_payload(due.place, due.kind, due.id, due.row_ids);
      exception when others then
        raise warning 'no news of % on %: %', due.kind, due.topic, sqlerrm;
      end;
    end if;
    size := size + coalesce(length(news::text), 0);
    if length(news::text) > 20000 or size > 100000 then -- too large for a broadcast: the pages refetch what they show
      news := null;
    end if;
    insert into app.broadcast_log as before values (due.topic, due.kind, 1, now())
    on conflict (topic, kind) do update set number = before.number + 1, sent_at = now()
    returning before.number into number;
    message := message || jsonb_build_object(due.kind, jsonb_build_object('number', number, 'news', news));
  end loop;
  if message is not null then
    perform realtime.send(message, 'news', open_topic, true);
  end if;
  perform set_config('request.jwt.claims', coalesce(caller, ''), true);
  return sent_count;
end $$;

-- Returns the kinds of broadcasts that a topic got in this period, at most a minute. Pages call it after joining the topic: they have already
-- read their data, but missed the broadcasts before the join.
create function recent_broadcasts(p_topic text, p_milliseconds integer) returns setof text
language sql stable security definer set search_path = '' as $$
  select t.kind from app.broadcast_log t
  where t.topic = p_topic and t.sent_at > now() - least(p_milliseconds, 60000) * interval '1 millisecond'
    and app.can_see_event(app.topic_id(p_topic, 'event:'))
$$;

-- Returns the counters of the changed events; if there are many, of the 80 most popular ones. The others follow with the next read.
create function app.event_counts_payload(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(hit)), '[]') from (
    select e.id, e.vibe_count, e.going, e.rsvp_count, e.reaction_count, e.reactions_summary, e.echo_count, e.here_count,
      e.touchdown_count, e.full_tiers
    from public.events e
    where e.id = any (p_ids) and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
    order by e.vibe_count + e.going + e.here_count desc, e.id
    limit 80) hit
$$;

create function app.new_reels_payload(p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select coalesce(jsonb_agg(r.id order by r.created_at), '[]') from public.reels r
    where r.id = any (p_ids) and app.is_reel_visible(r, '{}', '{}', greatest(r.min_age, 13)));
end $$;

create function app.requests_payload(p_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_object_agg(changed.id, to_jsonb(r))
    from unnest(p_ids) changed (id)
    left join lateral (
      select q.id, q.content, q.vote_count, q.is_live, q.created_at from public.pulse_requests q
      where q.id = changed.id and not q.withheld) r on true);
end $$;

create function app.updates_payload(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(changed.id, to_jsonb(u))
  from unnest(p_ids) changed (id)
  left join lateral (
    select w.id, w.message, w.update_type, w.created_at, app.visible_name(w.author_id) as profiles
    from public.event_updates w where w.id = changed.id) u on true
$$;

-- Votes change only numbers, so the broadcast contains them: otherwise each open page would send a request for every vote.
create function app.polls_payload(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(changed.id, case when p.id is not null then
    jsonb_build_object('totals', app.poll_totals(p), 'vote_counts', p.vote_counts) end)
  from unnest(p_ids) changed (id) left join public.event_polls p on p.id = changed.id and not p.withheld
$$;

create function app.songs_payload(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_object_agg(changed.id, case when t.id is not null then jsonb_build_object('votes', t.votes, 'status', t.status) end)
  from unnest(p_ids) changed (id) left join public.event_playlist_tracks t on t.id = changed.id and not t.withheld
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function tell_news, recent_broadcasts from public, anon, authenticated;
grant execute on function tell_news to service_role;
grant execute on function recent_broadcasts to anon, authenticated, service_role;
grant execute on function app.is_dm_topic to anon, authenticated;
