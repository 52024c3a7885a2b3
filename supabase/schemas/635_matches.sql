-- Consequences of a score: the result, the next round, the event's card. They are stored in the same transaction.
set search_path = public, extensions;

-- Triggers

-- Returns how many sets or games win a match; null if it ends by time.
create function app.periods_to_win(p_sport text, p_periods integer) returns integer
language sql immutable set search_path = '' as $$
  select case when p_sport in ('tennis', 'volleyball', 'badminton', 'table_tennis', 'squash', 'sepak_takraw')
    then ceil(coalesce(nullif(p_periods, 0),
      case when p_sport in ('volleyball', 'table_tennis', 'squash') then 5 else 3 end) / 2.0) end
$$;

-- Returns the kind of incident for a higher score; null if single points aren't incidents.
create function app.incident_kind_for_points(p_sport text, p_points integer) returns text
language sql immutable set search_path = '' as $$
  select case
    when p_sport in ('soccer', 'hockey', 'netball', 'water_polo', 'handball', 'ice_hockey') then 'goal'
    when p_sport in ('rugby', 'rugby_sevens') and p_points in (5, 7) then 'try' end -- 7: with its conversion
$$;

create function app.set_match_result() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  was public.sport_matches; -- all null for a new match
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
    -- If the host continued a match after it was won, for example over five sets, only the host ends it.
    if greatest(new.home_score, new.away_score) >= app.periods_to_win(config.sport_type, config.periods)
      and (was.ended_at is null or greatest(was.home_score, was.away_score) < app.periods_to_win(config.sport_type, config.periods))
    then
      new.status := 'completed';
    end if;
  end if;

  -- A match that was stopped by rain is played on another day: its next result counts as the first.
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
  -- `ended_at` stays when a wrong result is taken back, so that the next result doesn't count as the first.
  if new.status = 'completed' then
    new.ended_at := coalesce(new.ended_at, now());
  end if;
  return new;
end $$;
create trigger t90_set_result before insert or update on sport_matches for each row execute function app.set_match_result();

-- Creates incidents for a higher score and deletes them for a lower one. Returns the last one.
create function app.sync_score_incidents(
  p_match public.sport_matches, p_team uuid, p_athlete uuid, p_is_home boolean, p_before integer, p_after integer, p_minute integer
) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  kind text := app.incident_kind_for_points(
    (select c.sport_type from public.event_sport_config c where c.event_id = p_match.event_id), p_after - p_before);
  last uuid;
begin
  if p_after < p_before then
    delete from public.sport_match_events i
    where i.match_id = p_match.id and i.event_type in ('goal', 'try')
      and (i.team_id = p_team or p_team is null and i.athlete_id = p_athlete)
      and case when p_is_home then i.score_home else i.score_away end > p_after;
    -- Later goals of the other side have changed the score in these incidents.
    update public.sport_match_events i
    set score_home = case when p_is_home then p_after else i.score_home end,
      score_away = case when p_is_home then i.score_away else p_after end
    where i.match_id = p_match.id and i.event_type in ('goal', 'try')
      and case when p_is_home then i.score_home else i.score_away end > p_after;
  elsif p_after > p_before and kind is not null then
    -- A result entered at half time creates several goals. The number is limited.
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

-- Updates an event after a score. Locks it, so that the last call sees all scores. Does nothing for deleted events.
create function app.refresh_match_day(p_event_id uuid, p_has_scored boolean) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = p_event_id for no key update;
  if not found then
    return;
  end if;
  if p_has_scored then
    perform app.recalculate_standings(p_event_id);
  end if;
  perform app.refresh_match_card(p_event_id);
  perform app.queue_broadcast('event:' || p_event_id, 'match');
end $$;

-- Closes knockout matches that have one side or none and get no other. Outside a knockout it closes only those of the first round.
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

-- Returns whether the winner advances to another match.
create function app.has_next_round(p_match public.sport_matches) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_match.match_number is not null and exists (
    select from public.event_sport_config c where c.event_id = p_match.event_id and c.format = 'knockout')
$$;

-- Sends the winner to the next round: odd match numbers become the home side, even ones the away side. If a match was entered twice and one
-- is deleted, the other counts; without any, the place stays empty.
create function app.advance_winner(p_match public.sport_matches) returns void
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

create function app.after_match_change() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  incident uuid;
  minute integer;
  has_two boolean;
begin
  if tg_op = 'DELETE' then
    if app.has_next_round(old) then
      perform app.advance_winner(old), app.close_byes(old.event_id);
    end if;
    -- Delete the notification about a wrong pairing and send a new one, at most twice an hour.
    if exists (
        select from public.notifications n
        where n.event_id = old.event_id and n.type = 'sport_fixture' and n.subject_id = old.id
        union all
        select from app.notification_fanout_queue u where u.subject_id = old.id and u.kind = 'sport_fixture')
      and app.consume_quota(old.event_id::text, 'wrong fixtures', '1 hour') <= 2
    then
      delete from app.quotas a where a.user_key = old.event_id::text and a.resource = 'fixtures';
    end if;
    perform app.refresh_match_day(old.event_id, true);
    return null;
  end if;
  has_two := app.side_name(new.home_team_id, new.home_athlete_id) is not null
    and app.side_name(new.away_team_id, new.away_athlete_id) is not null;

  if tg_op = 'UPDATE' and has_two then
    minute := case when new.current_minute is distinct from old.current_minute then nullif(new.current_minute, 0) end;
    -- An array, because a goal counted for the wrong side changes both scores in one update.
    incident := (array_remove(array[
      app.sync_score_incidents(new, new.home_team_id, new.home_athlete_id, true, coalesce(old.home_score, 0), coalesce(new.home_score, 0),
      minute),
      app.sync_score_incidents(new, new.away_team_id, new.away_athlete_id, false, coalesce(old.away_score, 0), coalesce(new.away_score, 0),
      minute)
    ], null))[1];
    -- Netball matches have fifty goals, so they aren't notified one by one. Goals entered after the end are covered by the result, and
    -- postponed matches have none.
    if incident is not null and new.status not in ('completed', 'postponed') and exists (
      select from public.event_sport_config c
      where c.event_id = new.event_id and c.sport_type in ('soccer', 'hockey', 'rugby', 'rugby_sevens'))
    then
      perform app.notify_followers('sport_goal', incident, new.event_id);
    end if;
    -- After a corrected result this reaches only users who have followed the match since: the others were notified today.
    if new.status = 'completed' and (old.ended_at is distinct from new.ended_at
      or old.status <> 'completed' and old.ended_at >= date_trunc('day', now(), 'Africa/Johannesburg'))
    then
      perform app.notify_followers('sport_result', new.id, new.event_id);
    end if;
    if old.status = 'completed' or new.status = 'completed' and old.ended_at = new.ended_at
      or new.home_score < old.home_score or new.away_score < old.away_score
    then
      perform app.notify_followers('sport_corrected', new.id, new.event_id);
    end if;
  elsif has_two and new.status = 'scheduled' and app.quota_used(new.event_id::text, 'fixtures', '1 hour') = 0
    -- Results entered after the event aren't notified.
    and (select app.event_end(e) > now() from public.events e where e.id = new.event_id) is not false
  then
    perform app.consume_quota(new.event_id::text, 'fixtures', '1 hour');
    perform app.notify_followers('sport_fixture', new.id, new.event_id);
  end if;

  if tg_op = 'UPDATE' and app.has_next_round(new)
    and (new.winner_team_id, new.winner_athlete_id) is distinct from (old.winner_team_id, old.winner_athlete_id)
  then
    perform app.advance_winner(new);
  end if;
  if tg_op = 'UPDATE' and new.status = 'completed' and old.status <> 'completed' and app.has_next_round(new) then
    perform app.close_byes(new.event_id);
  end if;

  perform app.refresh_match_day(new.event_id, tg_op = 'INSERT' and new.home_score is not null
    or tg_op = 'UPDATE' and (new.status, new.home_score, new.away_score, new.home_team_id, new.away_team_id)
      is distinct from (old.status, old.home_score, old.away_score, old.home_team_id, old.away_team_id));
  return null;
end $$;
create trigger t05_after_change after insert or update or delete on sport_matches for each row execute function app.after_match_change();

-- Deletes a removed team's matches. In a knockout its opponents advance.
create function app.delete_matches_of_team() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.sport_teams t
    where t.id in (case when new.home_team_id is null then old.home_team_id end, case when new.away_team_id is null then old.away_team_id end))
  then
    return null; -- it exists and was only removed from this match
  end if;
  if not app.has_next_round(new) then
    delete from public.sport_matches m where m.id = new.id;
  elsif new.winner_team_id is null then
    update public.sport_matches m set status = 'scheduled', home_score = null, away_score = null where m.id = new.id;
    perform app.close_byes(new.event_id);
  end if;
  return null;
end $$;
create trigger t70_delete_matches after update of home_team_id, away_team_id on sport_matches for each row
when (old.home_team_id is not null and new.home_team_id is null or old.away_team_id is not null and new.away_team_id is null)
execute function app.delete_matches_of_team();

create function app.close_byes_of_new_matches() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.close_byes(draw.event_id)
  from (select distinct a.event_id from added a where a.round_number = 1 and a.match_number is not null) draw;
  return null;
end $$;
create trigger close_byes after insert on sport_matches referencing new table as added
for each statement execute function app.close_byes_of_new_matches();

-- Gives a new team the last place and a colour that differs from the others. Locks the event first, as its policy does, because two users
-- may add teams at the same time.
create function app.set_team_position() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  colors constant text[] := '{#f59e0b,#3b82f6,#ef4444,#10b981,#8b5cf6,#06b6d4,#ec4899,#eab308}';
begin
  perform app.can_manage_matches(new.event_id);
  select coalesce(max(t.position), 0) + 1 into new.position from public.sport_teams t where t.event_id = new.event_id;
  new.color1 := coalesce(new.color1, colors[(new.position - 1) % cardinality(colors) + 1]);
  return new;
end $$;
create trigger t80_set_position before insert on sport_teams for each row when (new.position is null and app.is_client())
execute function app.set_team_position();

create function app.after_team_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Predictions are counted by the team's name.
  if tg_op = 'UPDATE' and new.name <> old.name then
    update public.match_predictions p set predicted_label = new.name where p.predicted_team_id = new.id;
  end if;
  perform app.refresh_match_day(case tg_op when 'DELETE' then old.event_id else new.event_id end, true);
  return null;
end $$;
create trigger t05_after_change after insert or delete or update of name, short_name, logo_url, color1, position, group_id, players, club_id
on sport_teams for each row execute function app.after_team_change();

-- Functions

-- Returns the matches of athletes: as a side, in a team, or with an incident.
create function app.matches_of(p_athletes uuid[]) returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
    select m.id from public.sport_athletes a
    join public.sport_matches m on m.event_id = a.event_id and m.status in ('live', 'half_time', 'completed')
      and (a.id in (m.home_athlete_id, m.away_athlete_id) or a.team_id in (m.home_team_id, m.away_team_id))
    where a.id = any (p_athletes)
    union
    select i.match_id from public.sport_match_events i where i.athlete_id = any (p_athletes);
end $$;

create function app.side_name(p_team uuid, p_athlete uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(
    (select t.name from public.sport_teams t where t.id = p_team),
    (select a.name from public.sport_athletes a where a.id = p_athlete));
end $$;

create function app.score_text(p_match sport_matches, p_home integer, p_away integer) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return format('%s %s – %s %s',
    app.side_name(p_match.home_team_id, p_match.home_athlete_id), p_home,
    p_away, app.side_name(p_match.away_team_id, p_match.away_athlete_id));
end $$;

-- Returns whether an event's matches are over: after the last result, or when the event ends. Later rounds of a cup are entered when their
-- teams are known, so four teams have three matches.
create function app.are_matches_over(p_event uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (select app.event_end(e) < now() from public.events e where e.id = p_event)
    or (select bool_and(m.status = 'completed')
          and count(*) >= (select count(*) - 1 from public.sport_teams t where t.event_id = p_event)
        from public.sport_matches m where m.event_id = p_event), false)
$$;

-- Returns whether an event's category is a sport. The app has the same list.
create function app.is_sport(p_category text) returns boolean
language sql immutable set search_path = '' as $$
  select coalesce(lower(p_category) = any (regexp_split_to_array(btrim('
    sport football soccer basketball rugby cricket tennis boxing mma athletics swimming cycling golf
    volleyball netball hockey baseball softball tabletennis badminton squash handball polo equestrian archery
    judo karate taekwondo kungfu muaythai bjj capoeira kickboxing fencing rowing kayaking marathon triathlon
    crossfit weightlifting powerlifting gymnastics parkour skateboarding surfing snowboarding skiing icehockey
    esports_sport sportsday charity_run fun_run', E' \n'), '\s+')), false)
$$;

-- Updates the match card that the feed and the event page show for events with two teams. Other events have none.
create function app.refresh_match_card(p_event_id uuid) returns void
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
      and not exists (select from public.sport_matches other_match where other_match.event_id = p_event_id and other_match.id <> m.id);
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

create function app.after_category_change(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.refresh_match_card(new.id);
end $$;

-- Stops the live matches of a postponed event, and keeps their score until somebody continues. Matches stopped by a mistyped date go on
-- when it is corrected.
create function app.postpone_matches(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
declare
  opens constant timestamptz := case when new.status <> 'cancelled' then
    case when app.parse_time(new.event_time) is null then app.door_opening_time(new) else app.event_start(new) - interval '2 hours' end end;
begin
  if new.status = 'cancelled' and app.event_end(new) < now() then
    return; -- it was played without a result
  end if;
  update public.sport_matches m set status = case when opens <= now() then 'live' else 'postponed' end
  where m.id in (
    select same.id from public.sport_matches same
    where same.event_id = new.id and case when opens <= now() then same.status = 'postponed' and same.started_at >= opens
      else same.status in ('live', 'half_time') end
    -- Skip matches that are being updated: their transaction waits for the event.
    for no key update skip locked);
end $$;

-- Updates the notifications about a match to the final result, without a sound.
create function app.correct_result_in_notifications(p_match_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  match public.sport_matches;
begin
  select * into match from public.sport_matches m where m.id = p_match_id;
  update public.notifications n set body = final.score
  from public.sport_match_events i
  -- `offset 0` prevents building the text again for each notification.
  cross join lateral (select app.score_text(match, i.score_home, i.score_away) as score offset 0) final
  where i.match_id = match.id and n.event_id = match.event_id and n.type = 'sport_goal' and n.subject_id = i.id
    and n.body <> final.score and app.gets_match_notifications(n.recipient_id, match.event_id);
  if match.status = 'completed' then
    update public.notifications n set title = corrected.title, body = corrected.body, read = false
    from app.build_notifications('sport_result', match.id, null, null) corrected
    where n.event_id = match.event_id and n.type = 'sport_result' and n.subject_id = match.id and n.recipient_id = corrected.recipient
      and n.created_at >= match.ended_at
      and (n.title, n.body) <> (corrected.title, corrected.body);
  else
    update public.notifications n set title = '⏱️ Not over yet', read = false,
      body = format('%s vs %s: the whistle came too early.',
        app.side_name(match.home_team_id, match.home_athlete_id), app.side_name(match.away_team_id, match.away_athlete_id))
    where n.event_id = match.event_id and n.type = 'sport_result' and n.subject_id = match.id
      and n.title <> '⏱️ Not over yet' and app.gets_match_notifications(n.recipient_id, match.event_id);
  end if;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
