-- League tables and top scorers, calculated from the matches.
set search_path = public, extensions;

-- A team's row in an event's table.
create table sport_league_table (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  team_id uuid not null references sport_teams on delete cascade,
  group_id uuid references sport_groups on delete set null,
  team_name text,
  position integer,
  p integer not null default 0,  -- played
  gp integer not null default 0,  -- played
  w integer not null default 0,
  d integer not null default 0,
  l integer not null default 0,
  t integer not null default 0,  -- tied
  nr integer,  -- no result; the app doesn't record them yet
  gf integer not null default 0,
  ga integer not null default 0,
  gd integer not null default 0,
  pf integer not null default 0,
  pa integer not null default 0,
  pd integer not null default 0,
  bp integer,  -- bonus points; the app doesn't record them yet
  sw integer not null default 0,  -- sets won
  sl integer not null default 0,
  gw integer not null default 0,  -- games won
  gl integer not null default 0,
  otl integer,  -- overtime losses; the app doesn't record them yet
  pts integer not null default 0,
  sr numeric,  -- set ratio
  nrr numeric,  -- net run rate
  gb numeric,  -- games behind
  pct numeric,  -- share of wins
  created_at timestamptz not null default now(),
  unique (event_id, team_id)
);
create index on sport_league_table (event_id, group_id, position);
create index on sport_league_table (team_id);
create index on sport_league_table (group_id) where group_id is not null;

-- An entry in a list of an event's best players.
create table sport_top_performers (
  event_id uuid not null references events on delete cascade,
  category text not null,
  player_name text not null,
  team_id uuid references sport_teams on delete set null,
  value numeric not null default 0,
  position integer,
  updated_at timestamptz not null default now(),
  primary key (event_id, category, player_name)
);
create index on sport_top_performers (team_id) where team_id is not null;

-- Read and write access

alter table sport_league_table enable row level security;
alter table sport_top_performers enable row level security;
revoke all on sport_league_table, sport_top_performers from public, anon, authenticated;
grant all on sport_league_table, sport_top_performers to service_role;
grant select on sport_league_table, sport_top_performers to anon, authenticated;
grant insert, update, delete on sport_top_performers to authenticated;

-- League figures come only from the matches.
grant insert (id, event_id, team_id, group_id, team_name), update (event_id, team_id, group_id)
on sport_league_table to authenticated;

create policy "everyone reads" on sport_league_table for select using (true);
create policy "managers enter teams" on sport_league_table for insert to authenticated
  with check (app.can_manage_event(event_id));
create policy "managers group teams" on sport_league_table for update to authenticated
  using (app.can_manage_event(event_id));
create policy "read with its event" on sport_league_table as restrictive for select using (
  (select true from events e where e.id = sport_league_table.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "everyone reads" on sport_top_performers for select using (true);
create policy "managers write" on sport_top_performers for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "read with its event" on sport_top_performers as restrictive for select using (
  (select true from events e where e.id = sport_top_performers.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));

-- Functions

-- Returns the points of a team in its league.
create function app.league_points(p_sport text, p_won integer, p_drawn integer, p_lost integer) returns integer
language sql immutable
return case
  when p_sport in ('rugby', 'rugby_sevens') then 4 * p_won + 2 * p_drawn
  when p_sport in ('netball', 'handball', 'cricket') then 2 * p_won + p_drawn
  when p_sport = 'basketball' then 2 * p_won + p_drawn + p_lost
  else 3 * p_won + p_drawn end;

-- Recalculates the table from all matches with two teams and both scores.
create function app.recalculate_standings(p_event_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  sport constant text := (select c.sport_type from public.event_sport_config c where c.event_id = p_event_id);
  lines integer;
begin
  perform from public.events where id = p_event_id for no key update;

  delete from public.sport_league_table l
  where l.event_id = p_event_id
    and not exists (select from public.sport_teams t where t.id = l.team_id and t.event_id = p_event_id);

  with played as (
    select side.team_id, side.scored, side.conceded
    from public.sport_matches m
    cross join lateral (values
      (m.home_team_id, m.home_score, m.away_score),
      (m.away_team_id, m.away_score, m.home_score)) side (team_id, scored, conceded)
    where m.event_id = p_event_id and m.home_team_id <> m.away_team_id
      and m.home_score is not null and m.away_score is not null and m.status <> 'postponed'
  ), sums as (
    select t.id, t.name, t.group_id,
      count(r.team_id)::integer as games,
      count(*) filter (where r.scored > r.conceded)::integer as won,
      count(*) filter (where r.scored = r.conceded)::integer as drawn,
      count(*) filter (where r.scored < r.conceded)::integer as lost,
      coalesce(sum(r.scored), 0)::integer as scored,
      coalesce(sum(r.conceded), 0)::integer as conceded
    from public.sport_teams t left join played r on r.team_id = t.id
    where t.event_id = p_event_id
    group by t.id
  ), ranked as (
    select *, scored - conceded as difference, (max(won - lost) over () - (won - lost)) / 2.0 as behind,
      row_number() over (order by points desc, scored - conceded desc, scored desc, name, id)::integer as place
    from (select *, app.league_points(sport, won, drawn, lost) as points from sums) s
  ), lines as (
    insert into public.sport_league_table as l
      (event_id, team_id, group_id, team_name, position, p, gp, w, d, t, l, gf, ga, gd, pf, pa, pd, sw, sl, gw, gl,
       pts, sr, gb, pct)
    select p_event_id, id, group_id, name, place, games, games, won, drawn, drawn, lost,
      scored, conceded, difference, scored, conceded, difference, scored, conceded, scored, conceded,
      points, round(scored::numeric / nullif(conceded, 0), 3), round(behind, 1), round(won::numeric / nullif(games, 0), 3)
    from ranked
    on conflict (event_id, team_id) do update set
      group_id = excluded.group_id, team_name = excluded.team_name, position = excluded.position,
      p = excluded.p, gp = excluded.gp, w = excluded.w, d = excluded.d, t = excluded.t, l = excluded.l,
      gf = excluded.gf, ga = excluded.ga, gd = excluded.gd, pf = excluded.pf, pa = excluded.pa, pd = excluded.pd,
      sw = excluded.sw, sl = excluded.sl, gw = excluded.gw, gl = excluded.gl,
      pts = excluded.pts, sr = excluded.sr, gb = excluded.gb, pct = excluded.pct
    returning 1
  ), teams as (
    update public.sport_teams t
    set won = r.won, drawn = r.drawn, lost = r.lost, points = r.points
    from ranked r where t.id = r.id
  )
  select count(*) into lines from lines;
  -- Cancelled events count for their clubs if they were played.
  if exists (select from public.events e where e.id = p_event_id and e.status = 'cancelled') then
    perform app.recount_club_events(variadic array(select t.club_id from public.sport_teams t where t.event_id = p_event_id
      and t.club_id is not null));
  end if;
  return lines;
end $$;

create function recompute_league_table(p_event_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  if not app.can_manage_matches(p_event_id) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  return app.recalculate_standings(p_event_id);
end $$;

-- Recalculates the top scorers by name. Without any goals the list stays as it was entered.
create function recompute_top_scorers(p_event_id uuid) returns setof sport_top_performers
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.can_manage_matches(p_event_id) then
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

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function recompute_league_table, recompute_top_scorers from public, anon, authenticated;
grant execute on function recompute_league_table, recompute_top_scorers to authenticated, service_role;
