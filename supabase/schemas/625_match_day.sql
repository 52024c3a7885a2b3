-- Tables of a sport event: groups, teams, athletes, matches and incidents.
set search_path = public, extensions;

-- Sport, format and periods of a sport event.
create table event_sport_config (
  event_id uuid primary key references events on delete cascade,  -- the upsert names no other key
  sport_type text,
  format text,  -- 'knockout' = winners advance
  periods integer,
  updated_at timestamptz not null default now()
);

create table sport_groups (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null
);
create index on sport_groups (event_id);

-- A team at one event.
create table sport_teams (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  club_id uuid references clubs on delete set null,
  name text not null,
  short_name text,
  logo_url text,
  color1 text,
  color2 text,
  players jsonb not null default '[]', -- for the event's team only
  player_count integer not null generated always as (
    case jsonb_typeof(players) when 'array' then jsonb_array_length(players) else 0 end) stored,
  position integer,
  group_id uuid references sport_groups on delete set null,
  won integer not null default 0,
  drawn integer not null default 0,
  lost integer not null default 0,
  points integer not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on sport_teams (event_id, position, name);
create index on sport_teams using gin (players jsonb_path_ops);
create index on sport_teams (club_id, created_at desc);
create index on sport_teams (group_id) where group_id is not null;

-- A competitor at one event.
create table sport_athletes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  team_id uuid references sport_teams on delete set null,
  player_id uuid references players on delete set null,
  user_id uuid references profiles on delete set null,
  group_id uuid references sport_groups on delete set null,
  name text not null,
  seed integer,
  bib_number text,
  photo_url text,
  nationality text,
  created_at timestamptz not null default now()
);
create unique index on sport_athletes (event_id, player_id) where player_id is not null;
create index on sport_athletes (event_id, seed, name);
create index on sport_athletes (user_id);
create index on sport_athletes (player_id);
create index on sport_athletes (team_id) where team_id is not null;
create index on sport_athletes (group_id) where group_id is not null;

create table sport_matches (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  group_id uuid references sport_groups on delete set null,
  round text,
  round_number integer,
  match_number integer,
  home_team_id uuid references sport_teams on delete set null,
  away_team_id uuid references sport_teams on delete set null,
  home_athlete_id uuid references sport_athletes on delete set null,
  away_athlete_id uuid references sport_athletes on delete set null,
  home_score integer,
  away_score integer,
  home_score_pens integer,
  away_score_pens integer,
  status text not null default 'scheduled' check (status in ('scheduled','live','half_time','completed','postponed')),
  result text check (result in ('home_win','away_win','draw')),
  winner_team_id uuid references sport_teams on delete set null,
  winner_athlete_id uuid references sport_athletes on delete set null,
  current_minute integer,
  current_period integer,
  match_data jsonb,
  scheduled_at timestamptz,  -- an empty text from the form is sent as null
  started_at timestamptz,
  ended_at timestamptz,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on sport_matches (event_id, round_number, match_number);
create index on sport_matches (group_id) where group_id is not null;
create index on sport_matches (home_team_id) where home_team_id is not null;
create index on sport_matches (away_team_id) where away_team_id is not null;
create index on sport_matches (home_athlete_id) where home_athlete_id is not null;
create index on sport_matches (away_athlete_id) where away_athlete_id is not null;
create index on sport_matches (winner_team_id) where winner_team_id is not null;
create index on sport_matches (winner_athlete_id) where winner_athlete_id is not null;

alter table sport_matches replica identity full;

-- An incident of a match, such as a goal.
create table sport_match_events (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  match_id uuid not null references sport_matches on delete cascade,
  event_type text not null,
  team_id uuid references sport_teams on delete set null,
  athlete_id uuid references sport_athletes on delete set null,
  player_name text,
  minute integer,
  score_home integer,
  score_away integer,
  created_at timestamptz not null default now()
);
create index on sport_match_events (match_id, minute, created_at);
create index on sport_match_events (event_id, event_type);
create index on sport_match_events (athlete_id);
create index on sport_match_events (team_id) where team_id is not null;

-- A competitor's result in one discipline.
create table sport_individual_results (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  athlete_id uuid references sport_athletes on delete cascade,
  discipline text,
  finish_position integer,
  result_score numeric,
  created_at timestamptz not null default now()
);
create index on sport_individual_results (event_id, discipline, finish_position);
create index on sport_individual_results (athlete_id) where athlete_id is not null;

create table sport_live_commentary (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  match_id uuid not null references sport_matches on delete cascade,
  author_id uuid not null default auth.uid() references profiles on delete cascade,
  text text,
  body text,  -- shown when text is empty
  minute integer,
  event_type text not null default 'comment',
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on sport_live_commentary (match_id, created_at desc);
create index on sport_live_commentary (event_id);
create index on sport_live_commentary (author_id);
alter publication supabase_realtime add table sport_matches, sport_match_events, sport_live_commentary;

-- Read and write access

alter table event_sport_config enable row level security;
alter table sport_groups enable row level security;
alter table sport_teams enable row level security;
alter table sport_athletes enable row level security;
alter table sport_matches enable row level security;
alter table sport_match_events enable row level security;
alter table sport_live_commentary enable row level security;
alter table sport_individual_results enable row level security;
revoke all on
  event_sport_config, sport_groups, sport_teams, sport_athletes, sport_matches, sport_match_events, sport_individual_results,
  sport_live_commentary
from public, anon, authenticated;
grant all on
  event_sport_config, sport_groups, sport_teams, sport_athletes, sport_matches, sport_match_events, sport_individual_results,
  sport_live_commentary
to service_role;
grant select on
  event_sport_config, sport_groups, sport_athletes, sport_matches, sport_match_events, sport_individual_results, sport_live_commentary
to anon, authenticated;

-- Rosters are private, because children play.
grant select (
  id, event_id, club_id, name, short_name, logo_url, color1, color2, player_count, position, group_id, won, drawn, lost, points,
  created_at, updated_at
) on sport_teams to anon, authenticated;
grant insert, update, delete on
  event_sport_config, sport_groups, sport_teams, sport_athletes, sport_matches, sport_match_events, sport_individual_results
to authenticated;
grant insert, delete on sport_live_commentary to authenticated;

create policy "everyone reads" on event_sport_config for select using (true);
create policy "managers write" on event_sport_config for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "everyone reads" on sport_groups for select using (true);
create policy "managers write" on sport_groups for all to authenticated
  using (app.can_manage_matches(event_id)) with check (app.can_manage_matches(event_id));
-- Not readable after the event was taken down, because its names and texts may be the reason.
create policy "read with its event" on sport_groups as restrictive for select using (
  (select true from events e where e.id = sport_groups.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "everyone reads" on sport_teams for select using (true);
create policy "managers write" on sport_teams for all to authenticated
  using (app.can_manage_matches(event_id)) with check (app.can_manage_matches(event_id));
create policy "read with its event" on sport_teams as restrictive for select using (
  (select true from events e where e.id = sport_teams.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
-- Readable for the event's team and the athlete, because children play. Reading doesn't lock the event.
create policy "the event's team sees who competes" on sport_athletes for select to authenticated
  using (user_id = (select auth.uid()) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers enter athletes" on sport_athletes for insert to authenticated
  with check (app.can_manage_matches(event_id));
create policy "managers edit athletes" on sport_athletes for update to authenticated
  using (app.can_manage_matches(event_id));
create policy "managers remove athletes" on sport_athletes for delete to authenticated
  using (app.can_manage_matches(event_id));
create policy "everyone reads" on sport_matches for select using (true);
create policy "managers write" on sport_matches for all to authenticated
  using (app.can_manage_matches(event_id)) with check (app.can_manage_matches(event_id));
create policy "read with its event" on sport_matches as restrictive for select using (
  (select true from events e where e.id = sport_matches.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
-- Only managers of the same event can write about a match.
create policy "everyone reads" on sport_match_events for select using (true);
create policy "managers log incidents of their matches" on sport_match_events for all to authenticated
  using (app.can_manage_matches(event_id))
  with check (
    app.can_manage_matches(event_id)
    and exists (select from sport_matches m where m.id = match_id and m.event_id = sport_match_events.event_id));
create policy "read with its event" on sport_match_events as restrictive for select using (
  (select true from events e where e.id = sport_match_events.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "everyone reads" on sport_individual_results for select using (true);
create policy "managers write" on sport_individual_results for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "read with its event" on sport_individual_results as restrictive for select using (
  (select true from events e where e.id = sport_individual_results.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
-- Only for the event's team: commentary may say which child is hurt, and where they wait.
create policy "the event's team reads commentary" on sport_live_commentary for select to authenticated
  using ((not withheld or author_id = (select auth.uid())) and event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers comment on their matches" on sport_live_commentary for insert to authenticated
  with check (
    author_id = (select auth.uid()) and app.can_manage_event(event_id)
    and exists (select from sport_matches m where m.id = match_id and m.event_id = sport_live_commentary.event_id));
create policy "managers remove commentary" on sport_live_commentary for delete to authenticated
  using (app.can_manage_event(event_id));

-- Triggers

create trigger t70_check_name before insert or update of name, short_name on sport_teams for each row
  execute function app.check_names('name', 'short_name');
create trigger t50_guard before insert or update on sport_teams for each row when (app.is_client())
  execute function app.guard_columns('{"won": 0, "drawn": 0, "lost": 0, "points": 0}', 'event_id');
create trigger count_club_events after insert or delete or update of club_id on sport_teams
  for each row execute function app.count_club_events();
create trigger t30_refuse_foreign_pictures after insert or update of logo_url, players on sport_teams
for each row execute function app.refuse_foreign_pictures();

-- Runs only for the event's managers. The policies refuse others, with an error that doesn't reveal a block.
create trigger t40_refuse_blocked_club before insert or update of club_id on sport_teams for each row
  when (new.club_id is not null and (not app.is_client() or app.can_manage_event(new.event_id)))
  execute function app.refuse_club_across_block('club_id');
create trigger t40_refuse_blocked_caller before insert on sport_athletes for each row
  execute function app.refuse_across_block('caller', 'user_id');
create trigger t40_refuse_blocked_caller_update before update of user_id on sport_athletes for each row
when (new.user_id is distinct from old.user_id) execute function app.refuse_across_block('caller', 'user_id');
create trigger t40_refuse_blocked_host before insert on sport_athletes for each row
  when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger t40_refuse_blocked_host_update before update of user_id, event_id on sport_athletes for each row
when ((new.user_id, new.event_id) is distinct from (old.user_id, old.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger t40_refuse_blocked_player before insert on sport_athletes for each row
execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');
create trigger t40_refuse_blocked_player_update before update of player_id on sport_athletes for each row
when (new.player_id is distinct from old.player_id) execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');
create trigger t30_refuse_foreign_pictures after insert or update of photo_url on sport_athletes for each row
  execute function app.refuse_foreign_pictures();
create trigger t20_link_claimer before insert or update on sport_athletes for each row when (app.is_client())
  execute function app.set_claimer();
create trigger t40_update_careers after insert or delete or update of player_id, team_id on sport_athletes
  for each row execute function app.after_career_data_change();
create trigger t70_delete_notifications after delete on sport_matches referencing old table as gone
for each statement execute function app.delete_row_notifications('sport_fixture', 'sport_result');
create trigger t40_update_careers
  after delete or update of status, home_score, away_score, home_team_id, away_team_id on sport_matches
  for each row execute function app.after_career_data_change();
create trigger t70_delete_notifications after delete on sport_match_events referencing old table as gone
for each statement execute function app.delete_row_notifications('sport_goal');
create trigger t40_update_careers after insert or delete or update on sport_match_events
  for each row execute function app.after_career_data_change();
create trigger t50_guard before insert on sport_live_commentary for each row when (app.is_client())
  execute function app.guard_columns('{"withheld": false}');

-- Refuses athletes of another event: matches and incidents cause notifications and change career figures, and a match of one's own could
-- reveal another event's children.
create function app.refuse_foreign_athlete() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from unnest(tg_argv) place join public.sport_athletes a on a.id = (to_jsonb(new) ->> place)::uuid
    where a.event_id <> new.event_id)
  then
    raise exception 'invalid input: this athlete does not compete here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t70_refuse_foreign_athlete before insert or update of event_id, home_athlete_id, away_athlete_id on sport_matches for each row
when (coalesce(new.home_athlete_id, new.away_athlete_id) is not null)
execute function app.refuse_foreign_athlete('home_athlete_id', 'away_athlete_id');
create trigger t70_refuse_foreign_athlete before insert or update of event_id, athlete_id on sport_match_events for each row
when (new.athlete_id is not null) execute function app.refuse_foreign_athlete('athlete_id');
create trigger t70_refuse_foreign_athlete before insert or update of event_id, athlete_id on sport_individual_results for each row
when (new.athlete_id is not null) execute function app.refuse_foreign_athlete('athlete_id');

-- Returns a young athlete's name for incidents, which everybody reads: the first word, and a number if others at the event have the same.
create function app.young_athlete_name(p_athlete_id uuid) returns text
language sql stable security definer set search_path = '' as $$
  select app.first_word(a.name) || case when namesakes.earlier > 0 then ' ' || namesakes.earlier + 1 else '' end
  from public.sport_athletes a
  cross join lateral (
    select count(*) as earlier from public.sport_athletes o
    where o.event_id = a.event_id and lower(app.first_word(o.name)) = lower(app.first_word(a.name)) and (o.created_at, o.id) < (a.created_at, a.id)
  ) namesakes
  where a.id = p_athlete_id and (app.is_child(a.user_id) or exists (
    select from public.players p where p.id = a.player_id and p.is_young))
$$;

-- Links an incident to the event's only athlete of that name.
create function app.link_incident_to_athlete() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  found_ids uuid[];
begin
  if tg_op = 'INSERT' and new.athlete_id is null and btrim(new.player_name) <> '' then
    found_ids := array(
      select a.id from public.sport_athletes a
      where a.event_id = new.event_id and lower(btrim(a.name)) = lower(btrim(new.player_name)) and a.player_id is not null
      limit 2);
    if cardinality(found_ids) = 1 then
      new.athlete_id := found_ids[1];
    end if;
  end if;
  if new.athlete_id is not null and btrim(new.player_name) <> '' then
    new.player_name := coalesce(app.young_athlete_name(new.athlete_id), new.player_name);
  end if;
  return new;
end $$;
create trigger t70_link_athlete before insert or update of player_name, athlete_id on sport_match_events for each row
  execute function app.link_incident_to_athlete();

create function app.end_match_by_knockout() returns trigger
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
create trigger end_by_knockout after insert on sport_match_events
for each row when (new.event_type in ('ko', 'tko', 'submission')) execute function app.end_match_by_knockout();

-- Functions

-- Adds a goal to the stored score, so that two concurrent goals both count. Repeated calls with the same id count once. Runs with the
-- caller's rights.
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

create function team_roster(p_team_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select t.players from public.sport_teams t where t.id = p_team_id and app.can_manage_event(t.event_id)
$$;

-- Removes a player from a roster and adds another one in a single update, so that concurrent changes are all stored.
create function change_roster(p_team_id uuid, p_player_id text, p_player jsonb default null) returns boolean
language plpgsql volatile set search_path = '' as $$
begin
  perform from public.sport_teams t where t.id = p_team_id for update;
  update public.sport_teams t
  set players = (
    select coalesce(jsonb_agg(one.player order by one.index), '[]')
    from jsonb_array_elements(case jsonb_typeof(roster.players) when 'array' then roster.players else '[]' end)
      with ordinality one (player, index)
    where one.player ->> 'id' is distinct from p_player_id) || coalesce(jsonb_build_array(p_player), '[]')
  from public.team_roster(p_team_id) roster (players)
  where t.id = p_team_id;
  return found;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function log_goal, team_roster, change_roster from public, anon, authenticated;
grant execute on function log_goal, team_roster, change_roster to authenticated, service_role;
