-- What people have been through, told to themselves, and who leads.
set search_path = public, extensions;

-- The own nights

-- The caller's newest Touch Downs, as they were: what the host changes or erases later takes nothing away. One value, since an
-- answer ends at 1,000 rows.
create function my_touchdowns() returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(jsonb_build_object('checked_in_at', night.touched_down_at, 'title', night.title,
    'venue_name', night.venue_name, 'city', night.city, 'category', night.category)), '[]')
  from (
    select * from public.event_stamps s
    where s.user_id = auth.uid() and s.touched_down_at is not null
    order by s.touched_down_at desc
    limit 2000) night
$$;

-- What the caller's badges are for. `standing_events` are those that count for a badge of the server's own (save_badges).
create function my_badge_counts() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
      'standing_events', (select count(*) from app.deeds(auth.uid(), 'event')),
      'following', (select count(*) from public.follows f where f.follower_id = auth.uid()),
      'echoes', (select count(*) from public.echoes e where e.user_id = auth.uid()),
      'saves', (select count(*) from public.saved_events s where s.user_id = auth.uid()),
      'admissions', (select count(*) from public.event_checkins c where c.user_id = auth.uid()))
    || (select jsonb_build_object('events', count(*), 'most_vibes', coalesce(max(e.vibe_count), 0))
        from public.events e where e.author_id = auth.uid())
    || (select jsonb_build_object('answers', count(*),
          'late_answers', count(*) filter (where start.hour >= 22 or start.hour < 4),
          'early_answers', count(*) filter (where start.hour < 12),
          'cities', count(distinct lower(btrim(e.city))) filter (where e.city <> ''))
        from public.event_rsvps r
        join public.events e on e.id = r.event_id
        cross join lateral (select extract(hour from app.clock(e.event_time)) as hour) start
        where r.user_id = auth.uid())
$$;

-- The board

-- Since when somebody was here who takes part. A month ago is the same day of the month before; one that it lacks is as many days
-- into the next.
create function app.board_since(p_period text) returns timestamptz
language sql stable set search_path = '' as $$
  select case p_period
    when 'Weekly' then here - interval '7 days'
    when 'Monthly' then date_trunc('month', here) - interval '1 month' + (here - date_trunc('month', here))
    else '-infinity' end at time zone 'Africa/Johannesburg'
  from (select now() at time zone 'Africa/Johannesburg' as here) clock
$$;

-- The highest scores as others see them, of those whom search_people() lists.
create index on profiles (greatest(updated_at, last_active_at));
create function app.leaders(p_period text, p_most integer, p_without uuid[] default '{}')
returns table (id uuid, username text, avatar_url text, city text, vibe_score numeric)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  since timestamptz := app.board_since(p_period);
begin
  if since = '-infinity' then
    return query
    select p.id, p.username, p.avatar_url, p.city, p.vibe_score::numeric from app.listed_people p
    where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> all (p_without)
    order by p.vibe_score desc, p.id limit p_most;
  else
    return query
    select p.id, p.username, p.avatar_url, p.city, p.vibe_score::numeric from app.listed_people p
    where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> all (p_without)
      and greatest(p.updated_at, p.last_active_at) >= since
    order by p.vibe_score desc, p.id limit p_most;
  end if;
end $$;

-- The fifty who lead, and the caller among them, who is here now: by the score that their own page shows, however they hide.
create function score_board(p_period text default 'All-Time')
returns table (id uuid, username text, avatar_url text, city text, vibe_score numeric)
language sql stable security definer set search_path = '' as $$
  select * from (
    select * from app.leaders(p_period, 50, app.blocked_ids() || auth.uid())
    union all
    select p.id, p.username, p.avatar_url, p.city, p.own_score::numeric from public.profiles p where p.id = auth.uid()) leader
  order by leader.vibe_score desc, leader.id
  limit 50
$$;

revoke execute on function my_touchdowns, my_badge_counts, score_board from public, anon, authenticated;
grant execute on function my_touchdowns, my_badge_counts, score_board to authenticated, service_role;

-- What open boards hear

-- Whom some board may show: each leaves out the people whom its viewer blocked.
create function app.on_boards() returns table (id uuid, vibe_score numeric)
language sql stable security definer set search_path = '' as $$
  select distinct leader.id, leader.vibe_score
  from unnest(array['Weekly', 'Monthly', 'All-Time']) period, app.leaders(period, 100) leader
$$;

-- A score that moves tells that its owner has just arrived somewhere: told of those alone who show where they are.
create function app.moved_scores(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_object_agg(b.id, b.vibe_score), '{}') from app.on_boards() b
  where b.id = any (p_ids) and app.is_out_in_the_open(b.id)
$$;

-- Null, so that the boards read anew, where somebody changed how they are found who could stand there by their score.
create function app.same_leaders(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select case when not exists (
    select from public.profiles p where p.id = any (p_ids)
      and p.vibe_score >= (select coalesce(min(b.vibe_score), 0) from app.on_boards() b)) then '{}'::jsonb end
$$;

create function app.tell_board_of_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('leaderboard_rt', 'leaders', person) from unnest(array[new.blocker_id, new.blocked_id]) person;
  return null;
end $$;
create trigger tell_board after insert on user_blocks for each row execute function app.tell_board_of_block();

-- Told by the database alone, to members.
create policy board_receive on realtime.messages for select to authenticated
  using (extension = 'broadcast' and realtime.topic() = 'leaderboard_rt');

revoke execute on function app.board_since, app.leaders, app.on_boards, app.moved_scores, app.same_leaders, app.tell_board_of_block from public;
