-- Score, XP, badges and the rankings. Each action counts once. If it is undone, its reward is taken back.
set search_path = public, extensions;

-- Rewards that are given once per account.
create table app.activity_rewards (
  user_id uuid not null references auth.users on delete cascade,
  kind text not null,
  ref uuid not null,
  created_at timestamptz not null default now(),
  primary key (user_id, kind, ref)
);

-- Rewards for actions (see app.scored_actions): each is paid once, and taken back with the action.
create table app.rewarded_actions (
  user_id uuid not null references profiles on delete cascade,
  balance text not null check (balance in ('xp', 'coins', 'score', 'equity')),
  action_kind text not null,
  ref uuid not null,
  day date not null,
  amount numeric not null,
  counts boolean not null default true,  -- false = the action was undone
  primary key (user_id, balance, action_kind, ref, day)
);

-- Users whose score must be recalculated.
create table app.score_update_queue (
  user_id uuid not null references profiles on delete cascade,
  due timestamptz not null default now()
);
create index on app.score_update_queue (user_id);

-- Triggers

-- Queues a recalculation when followers change, once a minute at most. It is the last trigger: counting followers has locked the profile by
-- then, so a single entry is enough for concurrent follows.
create function app.queue_score_update_of_followed() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.score_update_queue (user_id, due)
  select p.id, now() + interval '1 minute' from public.profiles p
  where p.id in (select m.following_id from moved m) and not exists (select from app.score_update_queue c where c.user_id = p.id);
  return null;
end $$;

create function app.broadcast_leaderboard_after_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('leaderboard_rt', 'leaders', person) from unnest(array[new.blocker_id, new.blocked_id]) person;
  return null;
end $$;

-- Functions

create function app.reputation_for_coins(p_coins integer) returns text
language sql immutable
return case when p_coins >= 500 then 'Neighborhood Legend' when p_coins >= 100 then 'Local Regular' else 'Novice Raroz' end;

-- Returns the level that the profile page shows.
create function app.level_for_xp(p_xp integer) returns integer
language sql immutable
return least(floor(sqrt(p_xp / 50.0))::integer + 1, 100);

-- Adds XP and returns the new total. Notifies the user of a new level.
create function app.increase_xp(p_user uuid, p_amount integer) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  total integer;
begin
  update public.profiles set xp = xp + p_amount where id = p_user returning xp into total;
  if app.level_for_xp(total) > app.level_for_xp(total - p_amount) then
    perform app.notify('level_up', p_user, p_user);
  end if;
  return total;
end $$;

-- Returns by how much the trust score changed; it stays between 0 and 100.
create function app.change_trust(p_user uuid, p_change numeric) returns numeric
language plpgsql volatile security definer set search_path = '' as $$
declare
  trust numeric;
  moved numeric;
begin
  select p.social_integrity_score into trust from public.profiles p where p.id = p_user for no key update;
  moved := least(greatest(trust + p_change, 0), 100);
  update public.profiles set social_integrity_score = moved where id = p_user;
  return moved - trust;
end $$;

-- Returns how many actions of a kind count per evening.
create function app.max_actions_per_night(p_action text) returns integer
language sql immutable
return case p_action when 'touchdown' then 3 when 'photo' then 3 when 'request' then 3 when 'booking' then 5 when 'vibe' then 30 else 10 end;

-- Returns a user's actions that count for score and rewards, by the server's clock.
-- - Once per event and day, with a limit per evening for each kind.
-- - Bookings count once a day per client and not with newcomers, votes once per proposal.
-- - Undone actions aren't included.
create function app.scored_actions(p_user uuid, variadic p_actions text[])
returns table (action_kind text, ref uuid, day date, done_at timestamptz)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select counted.action_kind, counted.ref, counted.day, counted.done_at
  from (
    select done.action_kind, done.ref, app.night_date(done.at) as day, max(done.at) as done_at,
      row_number() over (partition by done.action_kind, app.night_date(done.at) order by min(done.at), done.ref) as nth
    from (
      select 'event' as action_kind, e.id as ref, e.created_at as at from public.events e
      where e.author_id = p_user and e.status = 'published' and e.deleted_at is null
      union all
      select 'answer', r.event_id, r.created_at from public.event_rsvps r
      where r.user_id = p_user and r.status in ('going', 'maybe')
      union all
      select 'touchdown', c.event_id, c.created_at from public.live_checkins c where c.user_id = p_user
      union all
      select 'vibe', v.event_id, v.created_at from public.event_vibes v where v.user_id = p_user
      union all
      select 'photo', g.event_id, g.created_at from public.event_gallery g join public.events e on e.id = g.event_id
      where g.user_id = p_user and e.deleted_at is null and app.file_owner(g.url) = p_user
      union all
      select 'request', q.event_id, q.created_at from public.pulse_requests q where q.user_id = p_user
      union all
      select 'vote', v.proposal_id, v.created_at from public.governance_votes v where v.user_id = p_user
      union all
      select 'booking', b.client_key, coalesce(b.xp_at, b.created_at) from public.service_bookings b
      where b.provider_id = p_user and b.status = 'completed' and not app.is_newcomer(b.client_id)) done
    where done.action_kind = any (p_actions)
    group by 1, 2, 3) counted
  where counted.nth <= app.max_actions_per_night(counted.action_kind);
end $$;

-- Returns whether a reward is kept: guests keep those from events that the host's account deletion erased, and for photos of deleted
-- events.
create function app.is_reward_kept(p_reward app.rewarded_actions) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return p_reward.action_kind not in ('event', 'booking') and not exists (
    select from public.events e where e.id = p_reward.ref and e.author_id <> app.nil_uuid()
      and (p_reward.action_kind <> 'photo' or e.deleted_at is null or e.author_id = p_reward.user_id));
end $$;

-- Marks the user's newest unpaid action as paid for a balance; returns false if there is none.
-- - Locks the profile first, so that concurrent calls find different actions.
-- - Rewards kept from deleted events still count towards the evening's limit: a friend could otherwise delete one event after the other.
create function app.claim_newest_action(
  p_user uuid, p_balance text, p_action text, p_amount numeric, p_since timestamptz default '-infinity'
) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.profiles where id = p_user for no key update;
  with done as materialized (
    select * from app.scored_actions(p_user, p_action)
  ), full_nights as materialized (
    select before.day from app.rewarded_actions before
    where (before.user_id, before.balance, before.action_kind) = (p_user, p_balance, p_action) and before.counts
      and ((before.ref, before.day) in (select still.ref, still.day from done still) or app.is_reward_kept(before))
    group by before.day having count(*) >= app.max_actions_per_night(p_action)
  )
  insert into app.rewarded_actions as paid (user_id, balance, action_kind, ref, day, amount)
  select p_user, p_balance, p_action, d.ref, d.day, p_amount from done d
  where d.done_at >= p_since and d.day not in (select f.day from full_nights f) and not exists (
    select from app.rewarded_actions before
    where (before.user_id, before.balance, before.action_kind, before.ref, before.day) = (p_user, p_balance, p_action, d.ref, d.day)
      and before.counts)
  order by d.done_at desc
  limit 1
  on conflict (user_id, balance, action_kind, ref, day) do update set amount = excluded.amount, counts = true;
  return found;
end $$;

-- Takes back rewards for undone actions, and restores them with the action. Coins spent meanwhile become a debt.
create function app.sync_action_rewards(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.profiles where id = p_user for no key update;
  delete from app.score_update_queue c where c.user_id = p_user;
  if not found then
    return;
  end if;
  with standing as materialized (
    select d.action_kind, d.ref, d.day
    from app.scored_actions(p_user, variadic array(select distinct d.action_kind from app.rewarded_actions d where d.user_id = p_user)) d
  ), turned as (
    update app.rewarded_actions paid set counts = not paid.counts
    where paid.user_id = p_user
      and case when paid.counts = exists (
        select from standing s where (s.action_kind, s.ref, s.day) = (paid.action_kind, paid.ref, paid.day)) then false
          else not app.is_reward_kept(paid) end
    returning paid.balance, case when paid.counts then paid.amount else -paid.amount end as change
  ), equity as (
    insert into public.wallet_transactions (user_id, amount, direction, reason)
    select p_user, abs(sum(t.change)), case when sum(t.change) > 0 then 'credit' else 'debit' end, 'taken_back'
    from turned t where t.balance = 'equity' having sum(t.change) <> 0
  )
  update public.profiles p set xp = greatest(p.xp + total.xp, 0), vibe_coins = p.vibe_coins + total.coins,
    reputation_status = app.reputation_for_coins(p.vibe_coins + total.coins)
  from (
    select coalesce(sum(t.change) filter (where t.balance = 'xp'), 0)::integer as xp,
      coalesce(sum(t.change) filter (where t.balance = 'coins'), 0)::integer as coins
    from turned t) total
  where p.id = p_user and (total.xp <> 0 or total.coins <> 0);
end $$;

create function check_milestones(p_user_id uuid) returns text[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  earned text[];
begin
  perform app.require_self(p_user_id);
  select array_remove(array[
      case when p.current_streak >= 7 and 'loyal_raroz' <> all (p.badges) then 'loyal_raroz' end,
      case when p.social_integrity_score >= 100 and 'social_elite' <> all (p.badges) then 'social_elite' end], null)
  into earned
  from public.profiles p where p.id = p_user_id for no key update;
  if cardinality(earned) > 0 then
    update public.profiles set badges = badges || earned where id = p_user_id;
  end if;
  return coalesce(earned, '{}');
end $$;

-- Calculates a user's score from their actions, plus what was credited, minus what was burnt. For deleted events the stamps count.
create function app.calculate_score(p_user uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  score integer;
begin
  perform app.sync_action_rewards(p_user);
  update public.profiles p set own_score = greatest(0, round(
    180 * ln(1 + done.events) + 20 * ln(1 + done.vibes) + 50 * ln(1 + done.answers) + 300 * ln(1 + done.touchdowns + (
      select coalesce(sum(least(night.stamps, 3)), 0)
      from (
        select count(*) as stamps from public.event_stamps s
        where s.user_id = p_user and s.touched_down_at is not null
          and not exists (select from public.events e where e.id = s.event_id and e.author_id <> app.nil_uuid())
        group by app.night_date(s.touched_down_at)) night))
    + 280 * ln(1 + p.followers_count) + 800 * ln(1 + done.clients)
    + 8 * (select count(*) from app.rewarded_actions d where d.user_id = p_user and d.balance = 'score' and d.counts)
    + (select coalesce(sum(case t.direction when 'credit' then t.amount else -t.amount end), 0)
       from public.wallet_transactions t where t.user_id = p_user and t.reason <> 'booking_complete')))
  from (
    select count(*) filter (where d.action_kind = 'event') as events, count(*) filter (where d.action_kind = 'vibe') as vibes,
      count(*) filter (where d.action_kind = 'answer') as answers, count(*) filter (where d.action_kind = 'touchdown') as touchdowns,
      count(distinct d.ref) filter (where d.action_kind = 'booking') as clients
    from app.scored_actions(p_user, 'event', 'vibe', 'answer', 'touchdown', 'booking') d) done
  where p.id = p_user
  returning p.own_score into score;
  return score;
end $$;

create function recompute_vibe_score(p_user_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  score integer;
begin
  perform app.require_self(p_user_id);
  score := app.calculate_score(p_user_id);
  perform public.check_milestones(p_user_id);
  return score;
end $$;

create function increment_profile_score(uid uuid, amount numeric) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.require_self(increment_profile_score.uid);
  if increment_profile_score.amount = 8 and app.claim_newest_action(auth.uid(), 'score', 'touchdown', 8) then
    update public.profiles p set own_score = p.own_score + 8 where p.id = increment_profile_score.uid;
  end if;
  return true;
end $$;

-- Runs the jobs if no scheduler does. The app calls it before the score is recalculated.
create function apply_vibe_decay() returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not exists (select from app.job_runs j where j.ran_at > now() - interval '10 minutes') then
    perform public.run_jobs();
  end if;
end $$;

-- Stores the caller's badges. The server awards loyal_raroz, social_elite, vibe_starter and yolv_master itself; yolv_master is given here
-- after five events.
create function save_badges(p_badges text[]) returns text[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  reserved constant text[] := array['loyal_raroz', 'social_elite', 'vibe_starter', 'yolv_master'];
  sent_badges text[] := array(select badge from unnest(p_badges) with ordinality as s (badge, index)
                       group by badge order by min(index));
  kept text[];
begin
  if cardinality(sent_badges) > 60 or exists (select from unnest(sent_badges) badge where badge is null or badge !~ '^[a-z0-9_]+$') then
    raise exception 'invalid input: no such badges' using errcode = '22023';
  end if;
  update public.profiles p set badges =
    array(select badge from unnest(p.badges) badge where badge = any (reserved))
    || case when 'yolv_master' = any (sent_badges) and 'yolv_master' <> all (p.badges)
              and (select count(*) from app.scored_actions(p.id, 'event')) >= 5
            then array['yolv_master'] else '{}' end
    || array(select badge from unnest(sent_badges) badge where badge <> all (reserved))
  where p.id = auth.uid()
  returning p.badges into kept;
  return kept;
end $$;

create function add_xp(p_user_id uuid, p_action text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  reward record;
  total integer;
  gained integer := 0;
begin
  if not (p_action = 'BOOKING_COMPLETE' and exists (
    select from public.service_bookings b
    where b.client_id = auth.uid() and b.provider_id = p_user_id and b.status = 'completed')) then
    perform app.require_self(p_user_id);
  end if;
  select * into reward from (values
    ('EVENT_POST', 100, 'event'), ('RSVP', 20, 'answer'), ('CHECK_IN', 50, 'touchdown'), ('VIBE_GIVEN', 10, 'vibe')
  ) r (action, xp, action_kind) where r.action = p_action;
  if found and app.claim_newest_action(auth.uid(), 'xp', reward.action_kind, reward.xp) then
    gained := reward.xp;
    total := app.increase_xp(p_user_id, gained);
  else
    select p.xp into total from public.profiles p where p.id = p_user_id;
  end if;
  return jsonb_build_object(
    'xp', total, 'level', app.level_for_xp(total), 'leveledUp', app.level_for_xp(total) > app.level_for_xp(total - gained));
end $$;

-- Recalculates a few scores at a time, because their locks are held until the last one is done.
create function app.recalculate_changed_scores() returns void
language sql volatile security definer set search_path = '' as $$
  select app.calculate_score(changed.id)
  from (
    select p.id from public.profiles p where p.id in (select c.user_id from app.score_update_queue c where c.due <= now() limit 50)
    order by p.id for no key update skip locked) changed
$$;

-- Returns the numbers on which the caller's badges depend. `standing_events` count for the badges that the server awards (save_badges).
create function my_badge_counts() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
      'standing_events', (select count(*) from app.scored_actions(auth.uid(), 'event')),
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
        cross join lateral (select extract(hour from app.parse_time(e.event_time)) as hour) start
        where r.user_id = auth.uid())
$$;

-- Returns since when activity counts for a period's ranking. A month ago is the same day of the month before, or the next day that exists.
create function app.leaderboard_start(p_period text) returns timestamptz
language sql stable set search_path = '' as $$
  select case p_period
    when 'Weekly' then here - interval '7 days'
    when 'Monthly' then date_trunc('month', here) - interval '1 month' + (here - date_trunc('month', here))
    else '-infinity' end at time zone 'Africa/Johannesburg'
  from (select now() at time zone 'Africa/Johannesburg' as here) clock
$$;

create function app.top_scores(p_period text, p_limit integer, p_excluded_ids uuid[] default '{}')
returns table (id uuid, username text, avatar_url text, city text, vibe_score numeric)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  since timestamptz := app.leaderboard_start(p_period);
begin
  if since = '-infinity' then
    return query
    select p.id, p.username, p.avatar_url, p.city, p.vibe_score::numeric from app.listed_people p
    where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> all (p_excluded_ids)
    order by p.vibe_score desc, p.id limit p_limit;
  else
    return query
    select p.id, p.username, p.avatar_url, p.city, p.vibe_score::numeric from app.listed_people p
    where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> all (p_excluded_ids)
      and greatest(p.updated_at, p.last_active_at) >= since
    order by p.vibe_score desc, p.id limit p_limit;
  end if;
end $$;

-- Returns the top fifty and the caller, whose own score is exact even in ghost mode.
create function score_board(p_period text default 'All-Time')
returns table (id uuid, username text, avatar_url text, city text, vibe_score numeric)
language sql stable security definer set search_path = '' as $$
  select * from (
    select * from app.top_scores(p_period, 50, app.blocked_ids() || auth.uid())
    union all
    select p.id, p.username, p.avatar_url, p.city, p.own_score::numeric from public.profiles p where p.id = auth.uid()) leader
  order by leader.vibe_score desc, leader.id
  limit 50
$$;

-- Returns users whom a ranking may show; each viewer's blocks are applied later.
create function app.leaderboard_candidates() returns table (id uuid, vibe_score numeric)
language sql stable security definer set search_path = '' as $$
  select distinct leader.id, leader.vibe_score
  from unnest(array['Weekly', 'Monthly', 'All-Time']) period, app.top_scores(period, 100) leader
$$;

-- Returns changed scores for the broadcast. A change shows that a user has just arrived somewhere, so only users who share their location
-- are included.
create function app.scores_payload(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_object_agg(b.id, b.vibe_score), '{}') from app.leaderboard_candidates() b
  where b.id = any (p_ids) and app.is_location_public(b.id)
$$;

-- Returns null, so that clients refetch the ranking, if a user's visibility changed who could be on it.
create function app.leaderboard_payload(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select case when not exists (
    select from public.profiles p where p.id = any (p_ids)
      and p.vibe_score >= (select coalesce(min(b.vibe_score), 0) from app.leaderboard_candidates() b)) then '{}'::jsonb end
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  check_milestones, recompute_vibe_score, increment_profile_score, apply_vibe_decay, save_badges, add_xp, my_badge_counts, score_board
from public, anon, authenticated;
grant execute on function
  check_milestones, recompute_vibe_score, increment_profile_score, apply_vibe_decay, save_badges, add_xp, my_badge_counts, score_board
to authenticated, service_role;
