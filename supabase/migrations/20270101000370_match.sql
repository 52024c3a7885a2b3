-- The match day: one write of a score moves everything that follows from it, or nothing.
set search_path = public, extensions;

-- What the database knows of a sport

-- Is an event of this category played rather than performed? The app knows the same ones.
create function app.is_sport(p_category text) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(lower(p_category) = any (regexp_split_to_array(btrim('
    sport football soccer basketball rugby cricket tennis boxing mma athletics swimming cycling golf
    volleyball netball hockey baseball softball tabletennis badminton squash handball polo equestrian archery
    judo karate taekwondo kungfu muaythai bjj capoeira kickboxing fencing rowing kayaking marathon triathlon
    crossfit weightlifting powerlifting gymnastics parkour skateboarding surfing snowboarding skiing icehockey
    esports_sport sportsday charity_run fun_run', E' \n'), '\s+')), false)
$$;

-- Sets or games that win a match; null where only the whistle ends it.
create function app.wins_at(p_sport text, p_periods integer) returns integer
language sql immutable set search_path = '' as $$
  select case when p_sport in ('tennis', 'volleyball', 'badminton', 'table_tennis', 'squash', 'sepak_takraw')
    then ceil(coalesce(nullif(p_periods, 0),
      case when p_sport in ('volleyball', 'table_tennis', 'squash') then 5 else 3 end) / 2.0) end
$$;

-- Which incident a higher score is; null where points come one by one all the time.
create function app.scored_by(p_sport text, p_more integer) returns text
language sql immutable set search_path = '' as $$
  select case
    when p_sport in ('soccer', 'hockey', 'netball', 'water_polo', 'handball', 'ice_hockey') then 'goal'
    when p_sport in ('rugby', 'rugby_sevens') and p_more = 5 then 'try' end
$$;

-- What follows from a score within its match

create function app.settle_match() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  was public.sport_matches; -- all null for a new one
  config public.event_sport_config;
  has_two constant boolean := coalesce(new.home_team_id, new.home_athlete_id) is not null
    and coalesce(new.away_team_id, new.away_athlete_id) is not null;
begin
  if tg_op = 'UPDATE' then
    was := old;
    new.updated_at := now();
  end if;
  if (new.home_score, new.away_score) is distinct from (was.home_score, was.away_score) and new.status <> 'completed' then
    select * into config from public.event_sport_config c where c.event_id = new.event_id;
    -- Once somebody has said that it goes on, over five sets or in single games, only they end it.
    if greatest(new.home_score, new.away_score) >= app.wins_at(config.sport_type, config.periods)
      and (was.ended_at is null or greatest(was.home_score, was.away_score) < app.wins_at(config.sport_type, config.periods))
    then
      new.status := 'completed';
    end if;
  end if;

  -- What the rain ended is played on another day: its whistle is a first one again.
  if was.status in ('scheduled', 'postponed') and new.status <> was.status and new.ended_at < date_trunc('day', now(), 'Africa/Johannesburg') then
    new.ended_at := null;
  end if;
  if new.status in ('live', 'half_time', 'completed') and has_two then
    new.home_score := coalesce(new.home_score, 0);
    new.away_score := coalesce(new.away_score, 0);
    new.started_at := coalesce(new.started_at, now());
  end if;
  if new.status = 'half_time' and was.status is distinct from 'half_time' then
    new.current_period := 1;
  elsif new.status = 'live' and was.status = 'half_time' then
    new.current_period := 2;
  end if;

  new.result := case when new.status = 'completed' then case sign(new.home_score - new.away_score)
    when 1 then 'home_win' when -1 then 'away_win' when 0 then 'draw' end end;
  new.winner_team_id := case new.result when 'home_win' then new.home_team_id when 'away_win' then new.away_team_id end;
  new.winner_athlete_id := case new.result when 'home_win' then new.home_athlete_id when 'away_win' then new.away_athlete_id end;
  -- Kept when a wrong whistle is taken back: the next one is no first one.
  if new.status = 'completed' then
    new.ended_at := coalesce(new.ended_at, now());
  end if;
  return new;
end $$;
create trigger settle before insert or update on sport_matches for each row execute function app.settle_match();

-- Goals are incidents, also those that were only counted, and a lower score takes them back. Answers the last one.
create function app.note_scored(
  p_match public.sport_matches, p_team uuid, p_athlete uuid, p_is_home boolean, p_before integer, p_after integer, p_minute integer
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  kind text := app.scored_by(
    (select c.sport_type from public.event_sport_config c where c.event_id = p_match.event_id), p_after - p_before);
  last uuid;
begin
  if p_after < p_before then
    delete from public.sport_match_events i
    where i.match_id = p_match.id and i.event_type in ('goal', 'try')
      and (i.team_id = p_team or p_team is null and i.athlete_id = p_athlete)
      and case when p_is_home then i.score_home else i.score_away end > p_after;
    -- The other side's goals since then made another score.
    update public.sport_match_events i
    set score_home = case when p_is_home then p_after else i.score_home end,
      score_away = case when p_is_home then i.score_away else p_after end
    where i.match_id = p_match.id and i.event_type in ('goal', 'try')
      and case when p_is_home then i.score_home else i.score_away end > p_after;
  elsif p_after > p_before and kind is not null then
    -- A score that is typed in at half time is many goals; nobody scores thousands.
    insert into public.sport_match_events (event_id, match_id, event_type, team_id, athlete_id, minute, score_home, score_away)
    select p_match.event_id, p_match.id, kind, p_team, case when p_team is null then p_athlete end, p_minute,
      case when p_is_home then goal else p_match.home_score end, case when p_is_home then p_match.away_score else goal end
    from generate_series(case kind when 'try' then p_after else greatest(p_before + 1, p_after - 99) end, p_after) goal
    where not exists (
      select from public.sport_match_events i
      where i.match_id = p_match.id and i.event_type = kind
        and (i.team_id = p_team or p_team is null and i.athlete_id = p_athlete)
        and case when p_is_home then i.score_home else i.score_away end = goal);
    select i.id into last from public.sport_match_events i
    where i.match_id = p_match.id and i.event_type = kind
      and (i.team_id = p_team or p_team is null and i.athlete_id = p_athlete)
      and case when p_is_home then i.score_home else i.score_away end = p_after
    limit 1;
  end if;
  return last;
end $$;

-- What follows for the event

-- The card of an event with two teams, as the feed and the event's page show it. Nobody else writes it, and a concert has none.
create function app.draw_match_card(p_event_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  match public.sport_matches;
  card jsonb;
  sides constant jsonb[] := array(
    select jsonb_build_object('id', t.id, 'name', t.name, 'logo_url', t.logo_url, 'color', t.color1)
    from public.sport_teams t where t.event_id = p_event_id
    order by t.position, t.name, t.id limit 3);
begin
  if cardinality(sides) = 2 and app.is_sport((select e.category from public.events e where e.id = p_event_id)) then
    select * into match from public.sport_matches m
    where m.event_id = p_event_id
      and not exists (select from public.sport_matches other where other.event_id = p_event_id and other.id <> m.id);
    card := case when (match.home_team_id, match.away_team_id) = ((sides[2] ->> 'id')::uuid, (sides[1] ->> 'id')::uuid)
      then jsonb_build_object('home', sides[2], 'away', sides[1])
      else jsonb_build_object('home', sides[1], 'away', sides[2]) end;
    if match.id is not null then
      card := card || jsonb_build_object('status', match.status, 'scheduled_at', match.scheduled_at);
    end if;
    if match.status in ('live', 'half_time', 'completed') then
      card := card || jsonb_build_object(
        'home_score', coalesce(match.home_score, 0), 'away_score', coalesce(match.away_score, 0));
      if match.home_score_pens is not null and match.away_score_pens is not null then
        card := card || jsonb_build_object('home_score_pens', match.home_score_pens, 'away_score_pens', match.away_score_pens);
      end if;
    end if;
  end if;
  update public.events e set match_card = card where e.id = p_event_id and e.match_card is distinct from card;
end $$;

create function app.follow_category(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.draw_match_card(new.id);
end $$;

-- One after the other, so that the last one knows all scores. An event that is being deleted needs nothing any more.
create function app.renew_match_day(p_event_id uuid, p_has_scored boolean) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = p_event_id for no key update;
  if not found then
    return;
  end if;
  if p_has_scored then
    perform app.renew_table(p_event_id);
  end if;
  perform app.draw_match_card(p_event_id);
  perform app.note_news('event:' || p_event_id, 'match');
end $$;

-- What the rain ended is not on when its new day or hour begins, nor won where it was called off: its score waits for whoever counts
-- on. With a date that was only mistyped it is on again.
create function app.put_off_matches(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  opens constant timestamptz := case when new.status <> 'cancelled' then
    case when app.clock(new.event_time) is null then app.door_opens(new) else app.event_start(new) - interval '2 hours' end end;
begin
  if new.status = 'cancelled' and app.event_end(new) < now() then
    return; -- it was played, and nobody whistled
  end if;
  update public.sport_matches m set status = case when opens <= now() then 'live' else 'postponed' end
  where m.id in (
    select same.id from public.sport_matches same
    where same.event_id = new.id and case when opens <= now() then same.status = 'postponed' and same.started_at >= opens
      else same.status in ('live', 'half_time') end
    -- Whoever is just counting waits for the event in turn.
    for no key update skip locked);
end $$;

-- In a knockout somebody may have nobody to play against, and a match nobody at all: neither is waited for. Outside of one that
-- is so in the first round alone.
create function app.close_byes(p_event_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.sport_matches m
  set status = 'completed',
    home_score = case when side.home or side.away then side.home::integer end,
    away_score = case when side.home or side.away then side.away::integer end
  from public.sport_matches same
  cross join lateral (select coalesce(same.home_team_id, same.home_athlete_id) is not null as home,
    coalesce(same.away_team_id, same.away_athlete_id) is not null as away) side
  where same.id = m.id and m.event_id = p_event_id and m.status = 'scheduled' and m.match_number is not null
    and not (side.home and side.away)
    and (m.round_number = 1 or exists (
      select from public.event_sport_config c where c.event_id = p_event_id and c.format = 'knockout'))
    and not exists (
      select from public.sport_matches feeder
      where feeder.event_id = p_event_id and feeder.round_number = m.round_number - 1
        and feeder.match_number in (case when not side.home then 2 * m.match_number - 1 end, case when not side.away then 2 * m.match_number end)
        and (feeder.status <> 'completed' or feeder.result is not null));
end $$;

-- Does its winner go on to another match?
create function app.is_drawn(p_match public.sport_matches) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_match.match_number is not null and exists (
    select from public.event_sport_config c where c.event_id = p_match.event_id and c.format = 'knockout')
$$;

-- Odd numbers play for the home side of the next round's match, even ones for the other. Of a match that was entered twice the
-- other one counts when one is removed; without any, nobody comes from there.
create function app.send_on(p_match public.sport_matches) returns void
language plpgsql security definer set search_path = '' as $$
declare
  won public.sport_matches;
begin
  select * into won from public.sport_matches m
  where m.event_id = p_match.event_id and m.round_number = p_match.round_number and m.match_number = p_match.match_number
  order by m.id <> p_match.id, m.created_at limit 1;
  update public.sport_matches next set
    home_team_id = case p_match.match_number % 2 when 1 then won.winner_team_id else next.home_team_id end,
    home_athlete_id = case p_match.match_number % 2 when 1 then won.winner_athlete_id else next.home_athlete_id end,
    away_team_id = case p_match.match_number % 2 when 0 then won.winner_team_id else next.away_team_id end,
    away_athlete_id = case p_match.match_number % 2 when 0 then won.winner_athlete_id else next.away_athlete_id end
  where next.event_id = p_match.event_id and next.round_number = p_match.round_number + 1
    and next.match_number = (p_match.match_number + 1) / 2;
end $$;

-- What was told of a match says how it went, and how it ended, without a second ring: where three teams play nothing else does.
create function app.correct_result(p_match_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  match public.sport_matches;
begin
  select * into match from public.sport_matches m where m.id = p_match_id;
  update public.notifications n set body = said.score
  from public.sport_match_events i
  cross join lateral (select app.score_line(match, i.score_home, i.score_away) as score offset 0) said -- made once for all (offset 0)
  where i.match_id = match.id and n.event_id = match.event_id and n.type = 'sport_goal' and n.subject_id = i.id
    and n.body <> said.score and app.hears_of_match(n.recipient_id, match.event_id);
  if match.status = 'completed' then
    update public.notifications n set title = told.title, body = told.body, read = false
    from app.notices('sport_result', match.id, null, null) told
    where n.event_id = match.event_id and n.type = 'sport_result' and n.subject_id = match.id and n.recipient_id = told.recipient
      and n.created_at >= match.ended_at
      and (n.title, n.body) <> (told.title, told.body);
  else
    update public.notifications n set title = '⏱️ Not over yet', read = false,
      body = format('%s vs %s: the whistle came too early.',
        app.side_name(match.home_team_id, match.home_athlete_id), app.side_name(match.away_team_id, match.away_athlete_id))
    where n.event_id = match.event_id and n.type = 'sport_result' and n.subject_id = match.id
      and n.title <> '⏱️ Not over yet' and app.hears_of_match(n.recipient_id, match.event_id);
  end if;
end $$;

create function app.follow_match() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  incident uuid;
  minute integer;
  has_two boolean;
begin
  if tg_op = 'DELETE' then
    if app.is_drawn(old) then
      perform app.send_on(old), app.close_byes(old.event_id);
    end if;
    -- Its notice goes too: whoever heard of the wrong pair hears of the right one, and not of twenty tries.
    if exists (
        select from public.notifications n
        where n.event_id = old.event_id and n.type = 'sport_fixture' and n.subject_id = old.id
        union all
        select from app.untold_guests u where u.subject_id = old.id and u.kind = 'sport_fixture')
      and app.use_up(old.event_id::text, 'wrong fixtures', '1 hour') <= 2
    then
      delete from app.amounts a where a.who = old.event_id::text and a.what = 'fixtures';
    end if;
    perform app.renew_match_day(old.event_id, true);
    return null;
  end if;
  has_two := app.side_name(new.home_team_id, new.home_athlete_id) is not null
    and app.side_name(new.away_team_id, new.away_athlete_id) is not null;

  if tg_op = 'UPDATE' and has_two then
    minute := case when new.current_minute is distinct from old.current_minute then nullif(new.current_minute, 0) end;
    -- In an array, so that both sides are noted: a goal that was counted for the wrong one is corrected in one write.
    incident := (array_remove(array[
      app.note_scored(new, new.home_team_id, new.home_athlete_id, true, coalesce(old.home_score, 0), coalesce(new.home_score, 0), minute),
      app.note_scored(new, new.away_team_id, new.away_athlete_id, false, coalesce(old.away_score, 0), coalesce(new.away_score, 0), minute)
    ], null))[1];
    -- Fifty goals of a netball match would be fifty notices. Of one that is entered or corrected after the whistle the result tells, and
    -- nobody scores in a match that was put off.
    if incident is not null and new.status not in ('completed', 'postponed') and exists (
      select from public.event_sport_config c
      where c.event_id = new.event_id and c.sport_type in ('soccer', 'hockey', 'rugby', 'rugby_sevens'))
    then
      perform app.tell_followers('sport_goal', incident, new.event_id);
    end if;
    -- Whoever began to follow after a wrong whistle hears of the true one; who heard the wrong one today isn't rung again.
    if new.status = 'completed' and (old.ended_at is distinct from new.ended_at
      or old.status <> 'completed' and old.ended_at >= date_trunc('day', now(), 'Africa/Johannesburg'))
    then
      perform app.tell_followers('sport_result', new.id, new.event_id);
    end if;
    if old.status = 'completed' or new.status = 'completed' and old.ended_at = new.ended_at
      or new.home_score < old.home_score or new.away_score < old.away_score
    then
      perform app.tell_followers('sport_corrected', new.id, new.event_id);
    end if;
  elsif has_two and new.status = 'scheduled' and app.used(new.event_id::text, 'fixtures', '1 hour') = 0
    -- Entered with its result when all have gone home, it is no news.
    and (select app.event_end(e) > now() from public.events e where e.id = new.event_id) is not false
  then
    perform app.use_up(new.event_id::text, 'fixtures', '1 hour');
    perform app.tell_followers('sport_fixture', new.id, new.event_id);
  end if;

  if tg_op = 'UPDATE' and app.is_drawn(new)
    and (new.winner_team_id, new.winner_athlete_id) is distinct from (old.winner_team_id, old.winner_athlete_id)
  then
    perform app.send_on(new);
  end if;
  if tg_op = 'UPDATE' and new.status = 'completed' and old.status <> 'completed' and app.is_drawn(new) then
    perform app.close_byes(new.event_id);
  end if;

  perform app.renew_match_day(new.event_id, tg_op = 'INSERT' and new.home_score is not null
    or tg_op = 'UPDATE' and (new.status, new.home_score, new.away_score, new.home_team_id, new.away_team_id)
      is distinct from (old.status, old.home_score, old.away_score, old.home_team_id, old.away_team_id));
  return null;
end $$;
create trigger follow after insert or update or delete on sport_matches for each row execute function app.follow_match();

-- A team that was removed plays nobody: its matches go with it. In a knockout whoever lost to it, or was to meet it, goes on.
create function app.withdraw_team() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.sport_teams t
    where t.id in (case when new.home_team_id is null then old.home_team_id end, case when new.away_team_id is null then old.away_team_id end))
  then
    return null; -- it is there and was only taken out of this match
  end if;
  if not app.is_drawn(new) then
    delete from public.sport_matches m where m.id = new.id;
  elsif new.winner_team_id is null then
    update public.sport_matches m set status = 'scheduled', home_score = null, away_score = null where m.id = new.id;
    perform app.close_byes(new.event_id);
  end if;
  return null;
end $$;
create trigger withdraw after update of home_team_id, away_team_id on sport_matches for each row
when (old.home_team_id is not null and new.home_team_id is null or old.away_team_id is not null and new.away_team_id is null)
execute function app.withdraw_team();

create function app.open_round() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.close_byes(draw.event_id)
  from (select distinct a.event_id from added a where a.round_number = 1 and a.match_number is not null) draw;
  return null;
end $$;
create trigger open_round after insert on sport_matches referencing new table as added
for each statement execute function app.open_round();

-- Behind all others, and in a colour of its own: a table can be told apart from across the field. One after the other, since two
-- people may add one at the same moment: in the event's turn, which its rule would else take only after this.
create function app.place_team() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  colors constant text[] := '{#f59e0b,#3b82f6,#ef4444,#10b981,#8b5cf6,#06b6d4,#ec4899,#eab308}';
begin
  perform app.runs_match_day(new.event_id);
  select coalesce(max(t.position), 0) + 1 into new.position from public.sport_teams t where t.event_id = new.event_id;
  new.color1 := coalesce(new.color1, colors[(new.position - 1) % cardinality(colors) + 1]);
  return new;
end $$;
create trigger c_place before insert on sport_teams for each row when (new.position is null and app.is_client())
execute function app.place_team();

create function app.follow_team() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Calls are counted by name.
  if tg_op = 'UPDATE' and new.name <> old.name then
    update public.match_predictions p set predicted_label = new.name where p.predicted_team_id = new.id;
  end if;
  perform app.renew_match_day(case tg_op when 'DELETE' then old.event_id else new.event_id end, true);
  return null;
end $$;
create trigger follow after insert or delete or update of name, short_name, logo_url, color1, position, group_id, players, club_id
on sport_teams for each row execute function app.follow_team();

-- Incidents

-- A name that one athlete of the event has is that athlete; a knock-out ends the match for whoever landed it.
create function app.name_athlete() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  found_ids uuid[];
begin
  if new.athlete_id is null and btrim(new.player_name) <> '' then
    found_ids := array(
      select a.id from public.sport_athletes a
      where a.event_id = new.event_id and lower(btrim(a.name)) = lower(btrim(new.player_name)) and a.player_id is not null
      limit 2);
    if cardinality(found_ids) = 1 then
      new.athlete_id := found_ids[1];
    end if;
  end if;
  return new;
end $$;
create trigger b_name_athlete before insert on sport_match_events for each row execute function app.name_athlete();

create function app.end_by_knockout() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.sport_matches m
  set status = 'completed', home_score = side.is_home::integer, away_score = (not side.is_home)::integer
  from (
    select same.id, case
      when new.athlete_id = same.home_athlete_id or coalesce(new.team_id, a.team_id) = same.home_team_id then true
      when new.athlete_id = same.away_athlete_id or coalesce(new.team_id, a.team_id) = same.away_team_id then false
    end as is_home
    from public.sport_matches same left join public.sport_athletes a on a.id = new.athlete_id
    where same.id = new.match_id) side
  where m.id = side.id and m.status <> 'completed' and side.is_home is not null;
  return null;
end $$;
create trigger end_match after insert on sport_match_events
for each row when (new.event_type in ('ko', 'tko', 'submission')) execute function app.end_by_knockout();

-- Counts up what is stored, so that two goals at once are two. The same goal sent again, by its id, is one. The caller's own
-- rights decide.
create function log_goal(
  p_match_id uuid, p_is_home boolean, p_player_name text default null, p_minute integer default null,
  p_id uuid default gen_random_uuid()
) returns jsonb
language plpgsql volatile set search_path = '' as $$
declare
  match public.sport_matches;
begin
  select * into match from public.sport_matches m where m.id = p_match_id for update;
  if not found then
    raise exception 'permission denied: not your match' using errcode = '42501';
  end if;
  if not exists (select from public.sport_match_events i where i.id = p_id) then
    match.home_score := coalesce(match.home_score, 0) + p_is_home::integer;
    match.away_score := coalesce(match.away_score, 0) + (not p_is_home)::integer;
    insert into public.sport_match_events
      (id, event_id, match_id, event_type, team_id, athlete_id, player_name, minute, score_home, score_away)
    values (p_id, match.event_id, match.id, 'goal', case when p_is_home then match.home_team_id else match.away_team_id end,
      case when p_is_home then match.home_athlete_id else match.away_athlete_id end, p_player_name, p_minute,
      match.home_score, match.away_score);
    update public.sport_matches m
    set home_score = match.home_score, away_score = match.away_score, current_minute = coalesce(p_minute, m.current_minute)
    where m.id = p_match_id;
  end if;
  return jsonb_build_object('homeScore', match.home_score, 'awayScore', match.away_score);
end $$;

-- Whoever scored most, by name; without a goal the list stays as it was typed.
create function recompute_top_scorers(p_event_id uuid) returns setof sport_top_performers
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.runs_match_day(p_event_id) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  if not exists (
    select from public.sport_match_events i
    where i.event_id = p_event_id and i.event_type in ('goal', 'try', 'basket_2pt', 'basket_3pt')) then
    return;
  end if;
  delete from public.sport_top_performers t where t.event_id = p_event_id and t.category = 'top_scorers';
  return query
    insert into public.sport_top_performers as t (event_id, category, player_name, team_id, value, position)
    select p_event_id, 'top_scorers', i.player_name, (array_agg(i.team_id order by i.created_at, i.id))[1], count(*),
      row_number() over (order by count(*) desc, min(i.created_at), i.player_name)
    from public.sport_match_events i
    where i.event_id = p_event_id and i.event_type in ('goal', 'try', 'basket_2pt', 'basket_3pt') and i.player_name <> ''
    group by i.player_name
    returning t.*;
end $$;

-- Rosters

create function team_roster(p_team_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select t.players from public.sport_teams t where t.id = p_team_id and app.can_manage_event(t.event_id)
$$;

-- Takes out whoever has this id, and puts in who is given: two changes at once are both stored.
create function change_roster(p_team_id uuid, p_player_id text, p_player jsonb default null) returns boolean
language plpgsql volatile set search_path = '' as $$
begin
  perform from public.sport_teams t where t.id = p_team_id for update;
  update public.sport_teams t
  set players = (
    select coalesce(jsonb_agg(one.player order by one.place), '[]')
    from jsonb_array_elements(case jsonb_typeof(roster.players) when 'array' then roster.players else '[]' end)
      with ordinality one (player, place)
    where one.player ->> 'id' is distinct from p_player_id) || coalesce(jsonb_build_array(p_player), '[]')
  from public.team_roster(p_team_id) roster (players)
  where t.id = p_team_id;
  return found;
end $$;

revoke execute on function
  app.is_sport, app.follow_category, app.wins_at, app.scored_by, app.settle_match, app.note_scored, app.draw_match_card, app.renew_match_day, app.put_off_matches,
  app.close_byes, app.is_drawn, app.send_on, app.correct_result, app.follow_match, app.withdraw_team, app.open_round, app.place_team, app.follow_team,
  app.name_athlete, app.end_by_knockout
from public;
revoke execute on function log_goal, recompute_top_scorers, team_roster, change_roster from public, anon, authenticated;
grant execute on function log_goal, recompute_top_scorers, team_roster, change_roster to authenticated, service_role;
