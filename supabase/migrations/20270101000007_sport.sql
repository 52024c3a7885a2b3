-- Sport and talent: identities, clubs, competitions, guests, awards, fixtures and tables.
set search_path = public, extensions;

-- a club or team
create table clubs (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null default auth.uid() references profiles on delete cascade,
  name text not null check (btrim(name) <> ''),
  short_name text,
  sport_type text,
  category text not null default 'sport',
  city text,
  country text not null default 'ZA',
  bio text,
  logo_url text,
  banner_url text,
  home_ground text,
  contact_email text,
  founded_year integer,
  is_active boolean not null default true,
  is_verified boolean not null default false,
  members_count integer not null default 0,
  events_count integer not null default 0,
  trophies_count integer not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on clubs (owner_id, created_at desc);
create index on clubs using gin (name gin_trgm_ops);

-- a person in a club, now or earlier
create table club_memberships (
  id uuid primary key default gen_random_uuid(),
  club_id uuid not null references clubs on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  role text not null default 'player',
  position text,
  display_name text,
  jersey_number text,
  photo_url text,
  season text,
  is_active boolean not null default true,
  joined_at timestamptz not null default now(),
  left_at date
);
create unique index on club_memberships (club_id, user_id) where is_active;
create index on club_memberships (club_id, role, display_name);
create index on club_memberships (user_id, joined_at desc);

-- an invitation into a club
create table club_invitations (
  id uuid primary key default gen_random_uuid(),
  club_id uuid not null references clubs on delete cascade,
  inviter_id uuid not null default auth.uid() references profiles on delete cascade,
  invitee_id uuid not null references profiles on delete cascade,
  role text not null default 'player',
  position text,
  message text not null default '',
  status text not null default 'pending' check (status in ('pending','accepted','declined')),
  expires_at timestamptz not null default now() + interval '14 days',
  created_at timestamptz not null default now()
);
create unique index on club_invitations (club_id, invitee_id) where status = 'pending';
create index on club_invitations (invitee_id, status, created_at desc);
create index on club_invitations (inviter_id);

-- a league or cup
create table competitions (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> ''),
  sport_type text not null default 'general',
  kind text not null default 'league',
  region text,
  country text not null default 'ZA',
  organizer_id uuid not null default auth.uid() references profiles on delete cascade,
  vote_threshold integer not null default 5,
  created_at timestamptz not null default now()
);
create index on competitions (organizer_id, created_at desc);

-- a season of a competition
create table seasons (
  id uuid primary key default gen_random_uuid(),
  competition_id uuid not null references competitions on delete cascade,
  name text not null,
  is_current boolean not null default false
);
create index on seasons (competition_id);

-- a club's vote for an official of a competition
create table tournament_role_votes (
  id uuid primary key default gen_random_uuid(),
  competition_id uuid not null references competitions on delete cascade,
  role text not null check (role in ('results_editor','log_keeper','fixtures_manager','disciplinary','head_organizer')),
  candidate_id uuid not null references profiles on delete cascade,
  voter_club_id uuid not null references clubs on delete cascade,
  created_at timestamptz not null default now(),
  unique (competition_id, role, voter_club_id)
);
create index on tournament_role_votes (candidate_id);
create index on tournament_role_votes (voter_club_id);

-- an elected official; the office carries no right to write anything
create table tournament_officials (
  id uuid primary key default gen_random_uuid(),
  competition_id uuid not null references competitions on delete cascade,
  role text not null,
  user_id uuid not null references profiles on delete cascade,
  votes_at_election integer not null default 0,
  elected_at timestamptz not null default now(),
  unique (competition_id, role)
);
create index on tournament_officials (user_id);

-- a talent identity (player, artist, comedian, builder, model, gamer, debater), claimed by a user or not
create table players (
  id uuid primary key default gen_random_uuid(),
  full_name text not null check (btrim(full_name) <> ''),
  known_as text,
  category text,
  sport_type text,
  headline text,
  primary_position text,
  nationality text,
  own_region text,
  own_photo_url text,
  date_of_birth date,  -- withheld as the two above; own_player tells them to whoever may edit
  age integer,  -- from date_of_birth
  is_young boolean not null default false,  -- under 18
  -- What others see of the two
  region text generated always as (case when not is_young then own_region end) stored,
  photo_url text generated always as (case when not is_young then own_photo_url end) stored,
  user_id uuid references profiles on delete set null,  -- who claimed it; others read the two below
  claimer_id uuid generated always as (case when not is_young then user_id end) stored,
  is_claimed boolean not null generated always as (user_id is not null) stored,
  created_by uuid default auth.uid() references auth.users on delete set null,
  author_id uuid generated always as (coalesce(user_id, created_by)) stored,  -- whose words it holds
  metrics jsonb not null default '{}',  -- shows, sets, builds and wins: counted, as all that follows
  current_club_id uuid references clubs on delete set null,
  is_verified boolean not null default false,
  career_goals integer not null default 0,
  career_assists integer not null default 0,
  career_apps integer not null default 0,
  career_rating numeric not null default 0,
  career_events integer not null default 0,
  career_awards integer not null default 0,
  follower_count integer not null default 0,
  rater_count integer not null default 0,
  was_seen boolean not null default false,  -- at their events there were people who don't belong to the team
  is_rated boolean not null generated always as (was_seen and rater_count >= 5) stored,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create unique index on players (user_id) where user_id is not null;
create index on players using gin (full_name gin_trgm_ops);
create index on players using gin (known_as gin_trgm_ops);
-- The board: whoever made their figures alone comes last.
create index on players (category, is_rated desc, career_rating desc);
create index on players (is_rated desc, career_rating desc);
create index on players (was_seen desc, follower_count desc);
create index on players (was_seen desc, career_events desc);
create index on players (was_seen desc, career_goals desc);
create index on players (was_seen desc, career_awards desc);
create index on players (current_club_id);
create index on players (created_by) where created_by is not null;
create index on players (author_id);

-- one user follows one identity
create table player_followers (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  follower_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (player_id, follower_id)
);
create index on player_followers (follower_id);

-- an identity's time at a club
create table player_team_spells (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  club_id uuid references clubs on delete cascade,  -- whose words these are: nobody else takes them off the card
  season_id uuid references seasons on delete set null,
  joined_at date,
  left_at date,
  club_name text,
  position text,
  shirt_number integer,
  is_current boolean not null default false
);
create index on player_team_spells (player_id, joined_at desc);
create index on player_team_spells (club_id) where club_id is not null;
create index on player_team_spells (season_id) where season_id is not null;

-- an identity's figures of one season
create table player_season_stats (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  season_id uuid references seasons on delete set null,
  competition_id uuid references competitions on delete set null,
  club_id uuid references clubs on delete set null,
  appearances integer not null default 0,
  goals integer not null default 0,
  assists integer not null default 0,
  avg_rating numeric,
  updated_at timestamptz not null default now()
);
create index on player_season_stats (player_id, updated_at desc);
create index on player_season_stats (season_id) where season_id is not null;
create index on player_season_stats (competition_id) where competition_id is not null;
create index on player_season_stats (club_id) where club_id is not null;

-- a user's figures per sport, from logged match incidents
create table player_career_stats (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  sport_type text not null,
  goals integer not null default 0,
  assists integer not null default 0,
  yellow_cards integer not null default 0,
  red_cards integer not null default 0,
  matches_count integer not null default 0,
  last_updated timestamptz not null default now(),
  unique (user_id, sport_type)
);

-- a performer, player or other guest tagged on an event
create table event_guests (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  player_id uuid references players on delete set null,
  user_id uuid references profiles on delete set null,  -- the only link to profiles
  guest_name text,
  role text not null default 'guest',
  team_side text check (team_side in ('home','away')),
  club_id uuid references clubs on delete set null,
  added_by uuid default auth.uid() references auth.users on delete set null,
  rating numeric check (rating between 0 and 10),
  placement integer check (placement > 0),
  award text,
  like_count integer not null default 0,
  created_at timestamptz not null default now()
);
create index on event_guests (event_id, created_at);
create unique index on event_guests (player_id, event_id, role);
create index on event_guests (user_id);
create index on event_guests (club_id) where club_id is not null;
create index on event_guests (added_by) where added_by is not null;

-- one user's cheer for one guest
create table event_guest_likes (
  id uuid primary key default gen_random_uuid(),
  guest_id uuid not null references event_guests on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid references events on delete cascade,
  created_at timestamptz not null default now(),
  unique (guest_id, user_id)
);
create index on event_guest_likes (user_id);
create index on event_guest_likes (event_id) where event_id is not null;

-- an award given at an event
create table event_awards (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  created_by uuid default auth.uid() references auth.users on delete set null,
  category text,
  award_label text,
  award_icon text,
  recipient_user_id uuid references profiles on delete set null,  -- the only link to profiles
  recipient_name text,
  recipient_club_id uuid references clubs on delete set null,
  recipient_club_name text,
  stat_value numeric,
  stat_label text,
  season text,
  notes text,
  is_published boolean not null default false,
  created_at timestamptz not null default now()
);
create index on event_awards (event_id, created_at);
create index on event_awards (recipient_user_id, created_at desc);
create index on event_awards (recipient_club_id, created_at desc);
create index on event_awards (created_by) where created_by is not null;

-- how a sport event is played
create table event_sport_config (
  event_id uuid primary key references events on delete cascade,  -- the upsert names no key
  sport_type text,
  format text,  -- 'knockout' = winners advance
  periods integer,
  updated_at timestamptz not null default now()
);

-- a group of a tournament
create table sport_groups (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null
);
create index on sport_groups (event_id);

-- a team at one event
create table sport_teams (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  club_id uuid references clubs on delete set null,
  name text not null,
  short_name text,
  logo_url text,
  color1 text,
  color2 text,
  players jsonb not null default '[]', -- for the event's team alone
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

-- a competitor at one event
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

-- a fixture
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

-- an incident of a match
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

-- a competitor's result in one discipline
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

-- one line of an event's table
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
  nr integer not null default 0,  -- no result
  gf integer not null default 0,
  ga integer not null default 0,
  gd integer not null default 0,
  pf integer not null default 0,
  pa integer not null default 0,
  pd integer not null default 0,
  bp integer not null default 0,  -- bonus points
  sw integer not null default 0,  -- sets won
  sl integer not null default 0,
  gw integer not null default 0,  -- games won
  gl integer not null default 0,
  otl integer not null default 0,  -- overtime losses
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

-- a line of a best-of list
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

-- a line of commentary
create table sport_live_commentary (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  match_id uuid not null references sport_matches on delete cascade,
  author_id uuid not null default auth.uid() references profiles on delete cascade,
  text text,
  body text,  -- shown when text is empty
  minute integer,
  event_type text not null default 'comment',
  created_at timestamptz not null default now()
);
create index on sport_live_commentary (match_id, created_at desc);
create index on sport_live_commentary (event_id);
create index on sport_live_commentary (author_id);

-- a picture or clip of a match
create table sport_media (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  match_id uuid references sport_matches on delete set null,
  uploader_id uuid not null default auth.uid() references profiles on delete cascade,
  media_url text not null,
  media_type text,
  caption text,
  minute integer,
  likes_count integer not null default 0,
  deleted_at timestamptz,
  created_at timestamptz not null default now()
);
create index on sport_media (event_id, created_at desc);
create index on sport_media (match_id) where match_id is not null;
create index on sport_media (uploader_id);

-- one user's like of one match picture
create table sport_media_likes (
  id uuid primary key default gen_random_uuid(),
  media_id uuid not null references sport_media on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (media_id, user_id)
);
create index on sport_media_likes (user_id);

-- who wants a sport event's notices
create table sport_event_followers (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  team_id uuid references sport_teams on delete set null,
  notify_goals boolean not null default true,
  notify_results boolean not null default true,
  notify_fixtures boolean not null default true,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on sport_event_followers (user_id, created_at desc);
create index on sport_event_followers (team_id) where team_id is not null;

-- one user's guess of an event's winner
create table match_predictions (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  match_id uuid references sport_matches on delete set null,
  predicted_side text not null check (predicted_side in ('home','away','team_2','team_3','draw')),
  predicted_label text,
  predicted_team_id uuid references sport_teams on delete cascade,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on match_predictions (user_id);
create index on match_predictions (match_id) where match_id is not null;
create index on match_predictions (predicted_team_id) where predicted_team_id is not null;

-- one fan's rating of an identity, as a whole or for one match
create table player_match_ratings (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  match_id uuid references sport_matches on delete cascade,
  event_id uuid references events on delete set null,
  rater_id uuid not null default auth.uid() references profiles on delete cascade,
  rating numeric not null check (rating between 0 and 10),
  note text default '',  -- null: taken off the card, where this fan writes no other
  created_at timestamptz not null default now(),
  unique nulls not distinct (player_id, match_id, rater_id)
);
create index on player_match_ratings (player_id, created_at desc);
create index on player_match_ratings (match_id) where match_id is not null;
create index on player_match_ratings (event_id) where event_id is not null;
create index on player_match_ratings (rater_id);

-- The competition an event belongs to

-- Asked at the end: while an organiser's account goes, likes and answers taken off an event touch its row
-- before the link to the organiser's competition is cleared.
alter table events add foreign key (competition_id) references competitions on delete set null
  deferrable initially deferred;

-- Live feeds: fixtures, incidents, commentary

alter publication supabase_realtime add table sport_matches, sport_match_events, sport_live_commentary;
alter table sport_matches replica identity full;

-- Rights. Nobody starts with any; each table then gives what its rules need.

revoke all on
  clubs, club_memberships, club_invitations, competitions, seasons, tournament_role_votes, tournament_officials,
  players, player_followers, player_team_spells, player_season_stats, player_career_stats, player_match_ratings,
  event_guests, event_guest_likes, event_awards, event_sport_config, sport_groups, sport_teams, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_league_table, sport_top_performers,
  sport_live_commentary, sport_media, sport_media_likes, sport_event_followers, match_predictions
from public, anon, authenticated;

grant all on
  clubs, club_memberships, club_invitations, competitions, seasons, tournament_role_votes, tournament_officials,
  players, player_followers, player_team_spells, player_season_stats, player_career_stats, player_match_ratings,
  event_guests, event_guest_likes, event_awards, event_sport_config, sport_groups, sport_teams, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_league_table, sport_top_performers,
  sport_live_commentary, sport_media, sport_media_likes, sport_event_followers, match_predictions
to service_role;

-- What everybody may read; the row rules below narrow it.
grant select on
  clubs, club_memberships, competitions, seasons, tournament_role_votes, tournament_officials,
  player_team_spells, player_season_stats, player_career_stats,
  event_guests, event_awards, event_sport_config, sport_groups, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_league_table, sport_top_performers,
  sport_live_commentary, sport_media
to anon, authenticated;

-- Children play: who stands in a team is nobody else's business.
grant select (
  id, event_id, club_id, name, short_name, logo_url, color1, color2, player_count, position, group_id, won, drawn, lost, points,
  created_at, updated_at
) on sport_teams to anon, authenticated;

-- What only its owner reads.
grant select on
  club_invitations, player_followers, player_match_ratings, event_guest_likes, sport_media_likes, sport_event_followers,
  match_predictions
to authenticated;

-- A date of birth is nobody else's business, nor are account, photo and region of somebody young.
grant select (
  id, full_name, known_as, category, sport_type, headline, primary_position, nationality, region, photo_url, age,
  claimer_id, is_claimed, metrics, current_club_id, is_verified, career_goals, career_assists, career_apps,
  career_rating, career_events, career_awards, follower_count, created_at, updated_at
) on players to anon, authenticated;

grant insert, update on clubs, club_memberships, players to authenticated;
grant insert, update, delete on
  club_invitations, competitions, seasons, player_followers, player_team_spells, player_match_ratings,
  event_guests, event_guest_likes, event_awards, event_sport_config, sport_groups, sport_teams, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_top_performers,
  sport_media, sport_media_likes, sport_event_followers
to authenticated;
grant insert, delete on sport_live_commentary to authenticated;

-- The figures of a league table come from the matches alone.
grant insert (id, event_id, team_id, group_id, team_name), update (event_id, team_id, group_id)
on sport_league_table to authenticated;

-- Gives a client's new row the values named in the trigger, without an error, whatever was sent.
create function app.start_with() returns trigger
language plpgsql set search_path = '' as $$
begin
  return jsonb_populate_record(new, tg_argv[0]::jsonb);
end $$;

-- Clubs

alter table clubs enable row level security;
create policy "everybody sees clubs" on clubs for select using (true);
create policy "one founds one's own club" on clubs for insert to authenticated
  with check (owner_id = (select auth.uid()));
create policy "owners edit their club" on clubs for update to authenticated
  using (owner_id = (select auth.uid()));

create trigger a_guard_insert before insert on clubs for each row when (app.is_client())
  execute function app.start_with('{"is_verified": false, "members_count": 0, "events_count": 0, "trophies_count": 0}');
create trigger b_name before insert or update of name, short_name on clubs for each row
  execute function app.keep_names('name', 'short_name');
create trigger a_guard_update before update on clubs for each row
  execute function app.keep_columns(
    'id', 'owner_id', 'is_verified', 'members_count', 'events_count', 'trophies_count', 'created_at');

create function app.enrol_club_owner() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.club_memberships (club_id, user_id, role) values (new.id, new.owner_id, 'owner');
  return null;
end $$;
create trigger enrol_owner after insert on clubs for each row execute function app.enrol_club_owner();

-- Members

alter table club_memberships enable row level security;
-- Who hides stands on no roster, and who can't be found on that of their own club alone. Who stands across a block from the owner is
-- there for the two of them alone, until they leave: the owner says what the club is called, and what each is in it.
create function app.stands_on_roster(p_club_id uuid, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_user is not distinct from auth.uid() or app.owns_club(p_club_id)
    or app.shows_name(p_user) and (app.is_found_by(p_user, auth.uid()) or exists (
      select from public.club_memberships own
      where own.club_id = p_club_id and own.user_id = auth.uid() and own.is_active))
      and not exists (select from public.clubs c where c.id = p_club_id and app.is_blocked(c.owner_id, p_user));
end $$;
grant execute on function app.stands_on_roster to anon, authenticated;
create policy "everybody sees rosters" on club_memberships for select using (app.stands_on_roster(club_id, user_id));
-- Everybody else comes in by accepting an invitation.
create policy "owners enter their own club" on club_memberships for insert to authenticated
  with check (user_id = (select auth.uid()) and app.owns_club(club_id));
create policy "owners edit members, members may leave" on club_memberships for update to authenticated
  using (user_id = (select auth.uid()) or app.owns_club(club_id));

create function app.guard_membership() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.club_memberships := old;
begin
  if app.owns_club(old.club_id) then
    -- Their clubs are found by membership: without it nobody could run this one again.
    if old.user_id = auth.uid() and old.is_active and not new.is_active then
      raise exception 'permission denied: a club keeps its owner' using errcode = '42501';
    end if;
    new.id := old.id;
    new.club_id := old.club_id;
    new.user_id := old.user_id;
    new.is_active := new.is_active and (old.is_active or old.user_id = auth.uid());
    if old.user_id = auth.uid() or app.may_reach(auth.uid(), old.user_id) then
      return new;
    end if;
    -- Whom they may not write to is called in the club what they were, and can be sent away.
    kept.is_active := new.is_active;
    kept.left_at := new.left_at;
    return kept;
  end if;
  if old.is_active and not new.is_active then
    kept.is_active := false;
    kept.left_at := coalesce(new.left_at, current_date);
  end if;
  return kept;
end $$;
create trigger a_guard before update on club_memberships for each row when (app.is_client())
  execute function app.guard_membership();

-- Whoever has left the app is on no roster. The lock first: whoever joins meanwhile would not be counted.
create function app.count_members(p_clubs uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.clubs c where c.id = any (p_clubs) order by c.id for no key update;
  update public.clubs c set members_count = (
    select count(*) from public.club_memberships m join public.profiles p on p.id = m.user_id and p.deleted_at is null
    where m.club_id = c.id and m.is_active)
  where c.id = any (p_clubs);
end $$;

create function app.count_club_members() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.is_active is distinct from new.is_active then
    perform app.count_members(array[coalesce(new.club_id, old.club_id)]);
  end if;
  return null;
end $$;
create trigger count_members after insert or update or delete on club_memberships
  for each row execute function app.count_club_members();

create function app.count_clubs_of() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_members(array(select m.club_id from public.club_memberships m where m.user_id = new.id and m.is_active));
  return null;
end $$;
create trigger count_clubs after update of deleted_at on profiles for each row
when ((old.deleted_at is null) <> (new.deleted_at is null)) execute function app.count_clubs_of();

-- Invitations

alter table club_invitations enable row level security;
create policy "the invited and the club's owner see an invitation" on club_invitations for select to authenticated
  using (invitee_id = (select auth.uid()) or app.owns_club(club_id));
create policy "owners invite into their club" on club_invitations for insert to authenticated
  with check (inviter_id = (select auth.uid()) and app.owns_club(club_id) and role <> 'owner');
create policy "the invited answer once and in time" on club_invitations for update to authenticated
  using (invitee_id = (select auth.uid()) and status = 'pending' and expires_at > now())
  with check (invitee_id = (select auth.uid()) and status in ('accepted', 'declined'));
create policy "owners withdraw invitations" on club_invitations for delete to authenticated
  using (app.owns_club(club_id));

create trigger a_guard_insert before insert on club_invitations for each row when (app.is_client())
  execute function app.start_with('{"status": "pending", "created_at": "now"}');
create trigger a_guard_update before update on club_invitations for each row
  execute function app.keep_columns(
    'id', 'club_id', 'inviter_id', 'invitee_id', 'role', 'position', 'message', 'expires_at', 'created_at');

create trigger refuse_unwelcome before insert on club_invitations for each row execute function app.refuse_unwelcome();
create trigger strangers before insert on club_invitations for each row when (app.is_client())
  execute function app.refuse_fourth('club_id');

-- Members need no invitation; one that ran out, or went out of sight with whoever wrote it, makes room for the next.
create function app.clear_old_invitation() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.club_memberships m
             where m.club_id = new.club_id and m.user_id = new.invitee_id and m.is_active) then
    raise exception 'permission denied: already in the club' using errcode = '42501';
  end if;
  delete from public.club_invitations i
  where i.club_id = new.club_id and i.invitee_id = new.invitee_id and i.status = 'pending'
    and (i.expires_at <= now() or i.withheld);
  return new;
end $$;
-- To others "already in the club" would say where somebody trains.
create trigger clear_old before insert on club_invitations for each row when (not app.is_client() or app.owns_club(new.club_id))
  execute function app.clear_old_invitation();

create function app.enrol_invited() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.club_memberships (club_id, user_id, role, position)
  values (new.club_id, new.invitee_id, new.role, new.position)
  on conflict (club_id, user_id) where is_active do nothing;
  return null;
end $$;
create trigger enrol after update on club_invitations
  for each row when (old.status = 'pending' and new.status = 'accepted') execute function app.enrol_invited();

-- Competitions and their officials

alter table competitions enable row level security;
create trigger b_name before insert or update of name on competitions for each row execute function app.keep_names('name');
create policy "everybody sees competitions" on competitions for select using (true);
create policy "organisers run their competition" on competitions for all to authenticated
  using (organizer_id = (select auth.uid()))
  with check (organizer_id = (select auth.uid()));

alter table seasons enable row level security;
create policy "everybody sees seasons" on seasons for select using (true);
create policy "organisers set the seasons" on seasons for all to authenticated
  using (exists (select from competitions c where c.id = competition_id and c.organizer_id = (select auth.uid())))
  with check (exists (select from competitions c where c.id = competition_id and c.organizer_id = (select auth.uid())));

alter table tournament_role_votes enable row level security;
create policy "everybody sees the votes, but not for those who hide" on tournament_role_votes for select
  using (app.shows_name(candidate_id));

alter table tournament_officials enable row level security;
create policy "everybody sees the officials who don't hide" on tournament_officials for select using (app.shows_name(user_id));

-- Talent identities

alter table players enable row level security;
create policy "everybody sees identities" on players for select using (true);
create policy "one makes an identity, claimed by oneself or by nobody" on players for insert to authenticated
  with check (created_by = (select auth.uid()) and (user_id is null or user_id = (select auth.uid())));
-- Anyone may claim what nobody has claimed; without the claim an edit is the maker's alone.
create policy "claimers edit theirs, makers what is unclaimed" on players for update to authenticated
  using (user_id is null or user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) or (user_id is null and created_by = (select auth.uid())));

create trigger b_name before insert or update of full_name, known_as on players for each row
  execute function app.keep_names('full_name', 'known_as');
create trigger a_guard_insert before insert on players for each row when (app.is_client())
  execute function app.start_with(
    '{"is_verified": false, "current_club_id": null, "metrics": {}, "career_goals": 0, "career_assists": 0,
      "career_apps": 0, "career_rating": 0, "career_events": 0, "career_awards": 0, "follower_count": 0,
      "rater_count": 0, "was_seen": false}');
create trigger a_guard_update before update on players for each row
  execute function app.keep_columns(
    'id', 'created_by', 'is_verified', 'current_club_id', 'metrics', 'career_goals', 'career_assists', 'career_apps',
    'career_rating', 'career_events', 'career_awards', 'follower_count', 'rater_count', 'was_seen', 'created_at');

-- An identity changes hands once: from nobody to the one who claims it. That of somebody young tells its owner where they train and
-- play: it goes to whoever has the same birthday, and didn't change theirs to try. Of a thousand cards some have anybody's, so its maker
-- has to know them too.
create function app.guard_claim() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.user_id is not null or new.user_id is distinct from auth.uid() then
    new.user_id := old.user_id;
  elsif old.is_young and (
    not exists (select from public.profiles p where p.id = auth.uid() and p.birth_date = old.date_of_birth)
    or old.created_by is distinct from auth.uid() and not app.has_let_in(old.created_by, auth.uid())
    -- Who had only named the year has now said the day, and tried none before.
    or exists (
      select from app.former_birthdays f
      where f.user_id = auth.uid() and f.changed_at > now() - interval '30 days'
        and f.birth_date not in (old.date_of_birth, date_trunc('year', old.date_of_birth))))
  then
    raise exception 'permission denied: this card has another birthday than your profile, or its maker does not know you' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger a_guard_claim before update of user_id on players for each row when (app.is_client())
  execute function app.guard_claim();

-- Of the young, others learn the name, the age and the figures.
create function app.set_player_age() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.date_of_birth > app.today() then
    raise exception 'invalid input: this birthday is still to come' using errcode = '22023';
  end if;
  new.age := app.years(new.date_of_birth, null, null);
  new.is_young := coalesce(new.age < 18, false) or app.is_child(new.user_id);
  if new.is_young then
    new.current_club_id := null;
  end if;
  return new;
end $$;
create trigger set_age before insert or update on players for each row execute function app.set_player_age();

alter table player_followers enable row level security;
create function app.count_player_followers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op <> 'INSERT' then
    update public.players set follower_count = follower_count - 1 where id = old.player_id;
  end if;
  if tg_op <> 'DELETE' then
    update public.players set follower_count = follower_count + 1 where id = new.player_id;
  end if;
  return null;
end $$;
create trigger count_followers after insert or delete or update of player_id on player_followers
  for each row execute function app.count_player_followers();

alter table player_match_ratings enable row level security;
create function app.is_own_player(p_player_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.players p where p.id = p_player_id and p.user_id = auth.uid());
end $$;
grant execute on function app.is_own_player to authenticated;
-- Fans are a figure of the board: nobody is their own.
create policy "fans keep their own list" on player_followers for all to authenticated
  using (follower_id = (select auth.uid()))
  with check (follower_id = (select auth.uid()) and not app.is_own_player(player_id));
-- Others' ratings tell who watched a match: player_ratings lists them.
create policy "fans rate, but not themselves" on player_match_ratings for all to authenticated
  using (rater_id = (select auth.uid()))
  with check (
    rater_id = (select auth.uid())
    and not app.is_own_player(player_id));

alter table player_team_spells enable row level security;
-- The clubs and seasons of somebody young lead to where they train.
create function app.shows_career(p_player_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.players p
    where p.id = p_player_id and (not p.is_young or coalesce(p.user_id, p.created_by) = auth.uid()));
end $$;
grant execute on function app.shows_career to anon, authenticated;
-- Anybody founds a club of any name: on a card that somebody has claimed stand those alone that they have been in.
create function app.was_in_club(p_player_id uuid, p_club_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.players p
    where p.id = p_player_id and (p.user_id is null
      or exists (select from public.club_memberships m where m.club_id = p_club_id and m.user_id = p.user_id)));
end $$;
revoke execute on function app.was_in_club from public;
grant execute on function app.was_in_club to authenticated;
create policy "everybody sees careers of adults" on player_team_spells for select using (app.shows_career(player_id));
create policy "clubs record who played for them" on player_team_spells for all to authenticated
  using (app.owns_club(club_id))
  with check (app.owns_club(club_id) and app.shows_career(player_id) and app.was_in_club(player_id, club_id));

alter table player_season_stats enable row level security;
create policy "everybody sees season figures of adults" on player_season_stats for select
  using (app.shows_career(player_id));

alter table player_career_stats enable row level security;
-- Compared with the cards of the young, they would say whose account it is.
create function app.shows_figures(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.shows_name(p_user) and (
    coalesce(p_user = auth.uid(), false)
    or app.follow_each_other(p_user, auth.uid())
    or not exists (select from public.players p where p.user_id = p_user and p.is_young));
end $$;
grant execute on function app.shows_figures to anon, authenticated;
create policy "figures are seen with the name of their player" on player_career_stats for select
  using (app.shows_figures(user_id));

-- Guests and awards of an event

alter table event_guests enable row level security;
-- Where somebody young will be, and when, is for those who run the event, as a roster is.
create policy "everybody sees the guests who are adults" on event_guests for select
  using ((player_id is null or app.shows_career(player_id)) and app.speaks(event_id));
create policy "the event's team sees all guests" on event_guests for select to authenticated
  using (user_id = (select auth.uid()) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers tag guests" on event_guests for insert to authenticated
  with check (added_by = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers edit guests" on event_guests for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove guests" on event_guests for delete to authenticated
  using (app.can_manage_event(event_id));
create policy "whoever is tagged takes their name off" on event_guests for delete to authenticated
  using (user_id = (select auth.uid()));
create trigger a_guard_update before update on event_guests for each row
  execute function app.keep_columns('id', 'event_id', 'player_id', 'user_id', 'added_by', 'like_count', 'created_at');
create trigger a_guard_insert before insert on event_guests for each row when (app.is_client())
  execute function app.start_with('{"like_count": 0}');
create trigger tell after insert or delete or update of role, team_side on event_guests
  for each row execute function app.tell_change('tagged');

alter table event_guest_likes enable row level security;
create policy "one cheers for oneself" on event_guest_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));

create trigger count_row after insert or delete on event_guest_likes
  for each row execute function app.count_row('event_guests', 'like_count', 'guest_id');
create trigger a_guard before update on event_guest_likes for each row execute function app.keep_columns('guest_id');

alter table event_awards enable row level security;
-- What somebody won tells where they were, in words of an organiser's choice: it is for them and the event's team, and a block
-- takes it off their profile. A club's is for everybody. Neither outlasts an event that was taken down.
create function app.is_awarded_across_block(p_event_id uuid, p_giver uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.id = p_event_id and array[e.author_id, p_giver] && app.blocked_ids());
end $$;
revoke execute on function app.is_awarded_across_block from public;
grant execute on function app.is_awarded_across_block to anon, authenticated;
create policy "winners see their awards, everybody those of clubs, managers drafts too" on event_awards for select
  using (is_published and case
      when recipient_user_id = (select auth.uid()) then not app.is_awarded_across_block(event_id, created_by)
        and not exists (select from event_removals r where r.event_id = event_awards.event_id and r.by_moderators)
      else recipient_user_id is null and recipient_club_id is not null
        and exists (select from events e where e.id = event_awards.event_id) end
    or app.can_manage_event(event_id));
create policy "managers give awards" on event_awards for insert to authenticated
  with check (created_by = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers edit awards" on event_awards for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers take awards back" on event_awards for delete to authenticated
  using (app.can_manage_event(event_id));
-- Its words stay: one award would bring those of a stranger anew each day, also to a child who no longer follows them.
create trigger a_guard_update before update on event_awards for each row
  execute function app.keep_columns('id', 'event_id', 'created_by', 'created_at', 'award_label', 'award_icon', 'category',
    'stat_label', 'season', 'notes', 'recipient_name', 'recipient_club_name');

-- What an award is called is words as well: like lines, whoever neither knows its giver nor comes to the event is given three, and a
-- child none. One to a club is one to its owner, who has to live with it on the club's page; a player who comes, comes for the club.
create function app.refuse_fourth_award() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  winner constant uuid := coalesce(new.recipient_user_id, (select c.owner_id from public.clubs c where c.id = new.recipient_club_id));
begin
  if tg_op = 'UPDATE' and (new.recipient_user_id, new.recipient_club_id) is not distinct from (old.recipient_user_id, old.recipient_club_id)
      -- A child reads one only now that it is published, and may have stopped following its giver.
      and not (new.is_published and not old.is_published and app.is_child(winner))
    or winner is null or winner = auth.uid()
    -- Any friend brings others into a child's crew or club.
    or (case when app.is_child(winner) then app.may_reach(auth.uid(), winner) else app.has_let_in(winner, auth.uid()) end)
    or exists (select from public.event_rsvps a where a.event_id = new.event_id and a.user_id = winner and a.status in ('going', 'maybe'))
    or new.recipient_user_id is null and exists (
      select from public.club_memberships m join public.event_rsvps a on a.event_id = new.event_id and a.user_id = m.user_id
      where m.club_id = new.recipient_club_id and m.is_active and a.status in ('going', 'maybe'))
  then
    return new;
  elsif app.is_child(winner) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  elsif (select count(*) from public.event_awards w where w.recipient_user_id = winner and w.created_by = auth.uid()) >= 3
    -- One that was taken back has rung as well.
    or app.use_up(auth.uid()::text, 'awards to ' || winner, '30 days') > 3
  then
    raise exception 'permission denied: they have three awards of yours. Give them more once they have answered the event' using errcode = '42501';
  end if;
  return new;
end $$;
-- Others are refused by the row rules alone, which tell nothing of answers.
create trigger c_strangers before insert or update of recipient_user_id, recipient_club_id, is_published on event_awards for each row
when (coalesce(new.recipient_user_id, new.recipient_club_id) is not null and app.is_client() and app.can_manage_event(new.event_id))
execute function app.refuse_fourth_award();

create function app.count_trophies() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_for_clubs(
    case when tg_op <> 'INSERT' then old.recipient_club_id end, case when tg_op <> 'DELETE' then new.recipient_club_id end);
  return null;
end $$;
create trigger count_trophies after insert or delete or update of is_published, recipient_club_id on event_awards
  for each row execute function app.count_trophies();

-- The sport side of an event: everybody watches, the event's managers run it.

-- A goal leads from its match to the teams, a team that is removed to its matches: who changes any of it first takes the
-- event's turn, so that nobody waits for somebody who waits for them.
create function app.runs_match_day(p_event_id uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.can_manage_event(p_event_id) then
    return false;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('match day ' || p_event_id, 0));
  return true;
end $$;
grant execute on function app.runs_match_day to authenticated;

alter table event_sport_config enable row level security;
create policy "everybody watches" on event_sport_config for select using (true);
create policy "managers run it" on event_sport_config for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));

alter table sport_groups enable row level security;
create policy "everybody watches" on sport_groups for select using (true);
create policy "managers run it" on sport_groups for all to authenticated
  using (app.runs_match_day(event_id)) with check (app.runs_match_day(event_id));

alter table sport_teams enable row level security;
create policy "everybody watches" on sport_teams for select using (true);
create policy "managers run it" on sport_teams for all to authenticated
  using (app.runs_match_day(event_id)) with check (app.runs_match_day(event_id));
create trigger b_name before insert or update of name, short_name on sport_teams for each row
  execute function app.keep_names('name', 'short_name');
create trigger a_guard_insert before insert on sport_teams for each row when (app.is_client())
  execute function app.start_with('{"won": 0, "drawn": 0, "lost": 0, "points": 0}');
create trigger a_guard_update before update on sport_teams for each row
  execute function app.keep_columns('id', 'event_id', 'won', 'drawn', 'lost', 'points', 'created_at');

-- Counted anew behind a lock: two teams of one club at the same event are one event, and one that was deleted is none.
create function app.count_for_clubs(variadic p_clubs uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  club uuid;
begin
  for club in select distinct c.id from public.clubs c where c.id = any (p_clubs) order by c.id loop
    perform from public.clubs where id = club for no key update;
    update public.clubs
    set events_count = (
      select count(distinct t.event_id) from public.sport_teams t join public.events e on e.id = t.event_id
      where t.club_id = club and e.deleted_at is null),
      trophies_count = (
      select count(*) from public.event_awards w join public.events e on e.id = w.event_id
      where w.recipient_club_id = club and w.is_published and e.deleted_at is null)
    where id = club;
  end loop;
end $$;

create function app.count_club_events() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_for_clubs(
    case when tg_op <> 'INSERT' then old.club_id end, case when tg_op <> 'DELETE' then new.club_id end);
  return null;
end $$;
create trigger count_club_events after insert or delete or update of club_id on sport_teams
  for each row execute function app.count_club_events();

create function app.follow_deleted_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_for_clubs(variadic array(
    select t.club_id from public.sport_teams t where t.event_id = new.id and t.club_id is not null
    union
    select w.recipient_club_id from public.event_awards w where w.event_id = new.id and w.recipient_club_id is not null));
  return null;
end $$;
create trigger count_club_events after update of status, deleted_at on events for each row
  when ((old.deleted_at is null) <> (new.deleted_at is null)) execute function app.follow_deleted_event();

-- Children play too: who is in which team is for those who run the event, and for each of them. Reading takes no turn.
alter table sport_athletes enable row level security;
create policy "the event's team sees who competes" on sport_athletes for select to authenticated
  using (user_id = (select auth.uid()) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers enter athletes" on sport_athletes for insert to authenticated
  with check (app.runs_match_day(event_id));
create policy "managers edit athletes" on sport_athletes for update to authenticated
  using (app.runs_match_day(event_id));
create policy "managers remove athletes" on sport_athletes for delete to authenticated
  using (app.runs_match_day(event_id));

alter table sport_matches enable row level security;
create policy "everybody watches" on sport_matches for select using (true);
create policy "managers run it" on sport_matches for all to authenticated
  using (app.runs_match_day(event_id)) with check (app.runs_match_day(event_id));

-- What is said about a match comes from its own event: managing one event gives no voice at another.
alter table sport_match_events enable row level security;
create policy "everybody watches" on sport_match_events for select using (true);
create policy "managers log incidents of their matches" on sport_match_events for all to authenticated
  using (app.runs_match_day(event_id))
  with check (
    app.runs_match_day(event_id)
    and exists (select from sport_matches m where m.id = match_id and m.event_id = sport_match_events.event_id));

alter table sport_live_commentary enable row level security;
create policy "everybody watches" on sport_live_commentary for select using (true);
create policy "managers comment on their matches" on sport_live_commentary for insert to authenticated
  with check (
    author_id = (select auth.uid()) and app.can_manage_event(event_id)
    and exists (select from sport_matches m where m.id = match_id and m.event_id = sport_live_commentary.event_id));
create policy "managers remove commentary" on sport_live_commentary for delete to authenticated
  using (app.can_manage_event(event_id));

alter table sport_media enable row level security;
-- Children play: their pictures go with the event.
create policy "everybody watches" on sport_media for select
  using (exists (select from events e where e.id = sport_media.event_id) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers add pictures of their matches" on sport_media for insert to authenticated
  with check (
    uploader_id = (select auth.uid()) and app.can_manage_event(event_id)
    and (match_id is null
      or exists (select from sport_matches m where m.id = match_id and m.event_id = sport_media.event_id)));
create policy "managers edit captions" on sport_media for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove pictures" on sport_media for delete to authenticated
  using (app.can_manage_event(event_id));
create trigger a_guard_insert before insert on sport_media for each row when (app.is_client())
  execute function app.start_with('{"likes_count": 0}');
create trigger a_guard_update before update on sport_media for each row
  execute function app.keep_columns(
    'id', 'event_id', 'match_id', 'uploader_id', 'media_url', 'media_type', 'minute', 'likes_count', 'created_at');

alter table sport_media_likes enable row level security;
create policy "one likes for oneself" on sport_media_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));

create function app.count_sport_media_likes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op <> 'INSERT' then
    update public.sport_media set likes_count = likes_count - 1 where id = old.media_id;
  end if;
  if tg_op <> 'DELETE' then
    update public.sport_media set likes_count = likes_count + 1 where id = new.media_id;
  end if;
  return null;
end $$;
create trigger count_likes after insert or delete or update of media_id on sport_media_likes
  for each row execute function app.count_sport_media_likes();

-- Answers how many like it by now: the caller may have done so already, on another device.
create function like_match_photo(p_photo_id uuid, p_on boolean) returns integer
language plpgsql set search_path = '' as $$
begin
  if p_on then
    insert into public.sport_media_likes (media_id, user_id) values (p_photo_id, auth.uid()) on conflict do nothing;
  else
    delete from public.sport_media_likes l where l.media_id = p_photo_id and l.user_id = auth.uid();
  end if;
  return coalesce((select m.likes_count from public.sport_media m where m.id = p_photo_id), 0);
end $$;
revoke execute on function like_match_photo from public, anon;
grant execute on function like_match_photo to authenticated, service_role;

alter table sport_individual_results enable row level security;
create policy "everybody watches" on sport_individual_results for select using (true);
create policy "managers run it" on sport_individual_results for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));

alter table sport_league_table enable row level security;
create policy "everybody watches" on sport_league_table for select using (true);
create policy "managers enter teams" on sport_league_table for insert to authenticated
  with check (app.can_manage_event(event_id));
create policy "managers group teams" on sport_league_table for update to authenticated
  using (app.can_manage_event(event_id));

alter table sport_top_performers enable row level security;
create policy "everybody watches" on sport_top_performers for select using (true);
create policy "managers run it" on sport_top_performers for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));

-- It goes with its event: names and words may be what that was taken down for.
do $$
declare
  name text;
begin
  foreach name in array '{sport_groups,sport_teams,sport_matches,sport_match_events,sport_live_commentary,sport_individual_results,sport_league_table,sport_top_performers}'::text[] loop
    execute format('create policy "read with its event" on public.%1$I as restrictive for select using (
      (select true from public.events e where e.id = %1$I.event_id) or event_id = any ((select app.team_event_ids())::uuid[]))', name);
  end loop;
end $$;

alter table sport_event_followers enable row level security;
create policy "one follows for oneself" on sport_event_followers for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));

alter table match_predictions enable row level security;
create policy "a guess is one's own" on match_predictions for select to authenticated
  using (user_id = (select auth.uid()));

-- Functions: talent

-- Matches these athletes took part in: as a side, in a team that played, or with an incident.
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

-- A sport in which nobody ever entered this person leaves no row behind.
create function recompute_career_stats(p_user_id uuid, p_sport_type text) returns player_career_stats
language plpgsql security definer set search_path = '' as $$
declare
  athletes uuid[] := array(
    select a.id from public.sport_athletes a
    join public.events e on e.id = a.event_id
    left join public.event_sport_config c on c.event_id = a.event_id
    where (a.user_id = p_user_id
        or a.player_id in (select p.id from public.players p where p.user_id = p_user_id))
      and lower(coalesce(nullif(e.sport_type, ''), c.sport_type, e.category)) = lower(p_sport_type));
  figures public.player_career_stats;
begin
  if not app.shows_figures(p_user_id) then
    return null;
  end if;
  select p_user_id, p_sport_type,
    count(*) filter (where i.event_type in ('goal', 'try')),
    count(*) filter (where i.event_type = 'assist'),
    count(*) filter (where i.event_type = 'yellow_card'),
    count(*) filter (where i.event_type = 'red_card'),
    (select count(*) from app.matches_of(athletes)),
    now()
  into figures.user_id, figures.sport_type, figures.goals, figures.assists, figures.yellow_cards,
    figures.red_cards, figures.matches_count, figures.last_updated
  from public.sport_match_events i where i.athlete_id = any (athletes);

  if cardinality(athletes) = 0 then
    delete from public.player_career_stats s where s.user_id = p_user_id and s.sport_type = p_sport_type;
    return figures;
  end if;
  insert into public.player_career_stats as s
    (user_id, sport_type, goals, assists, yellow_cards, red_cards, matches_count, last_updated)
  values (figures.user_id, figures.sport_type, figures.goals, figures.assists, figures.yellow_cards,
    figures.red_cards, figures.matches_count, figures.last_updated)
  on conflict (user_id, sport_type) do update set
    goals = excluded.goals, assists = excluded.assists, yellow_cards = excluded.yellow_cards,
    red_cards = excluded.red_cards, matches_count = excluded.matches_count, last_updated = excluded.last_updated
  returning s.* into figures;
  return figures;
end $$;

-- What notices say of a match

create function app.side_name(p_team uuid, p_athlete uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(
    (select t.name from public.sport_teams t where t.id = p_team),
    (select a.name from public.sport_athletes a where a.id = p_athlete));
end $$;

create function app.score_line(p_match sport_matches, p_home integer, p_away integer) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return format('%s %s – %s %s',
    app.side_name(p_match.home_team_id, p_match.home_athlete_id), p_home,
    p_away, app.side_name(p_match.away_team_id, p_match.away_athlete_id));
end $$;

-- Functions: elections and predictions

-- Votes of one competition are counted one after the other. A tie leaves the holder in office. However many clubs somebody
-- founds, theirs is one vote: that of the club that voted last.
create function cast_role_vote(p_competition uuid, p_role text, p_candidate uuid, p_club uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  needed integer;
  holder uuid;
  leader record;
begin
  if not app.owns_club(p_club) then
    raise exception 'permission denied: NOT_TEAM_REP' using errcode = '42501';
  end if;
  select coalesce(nullif(greatest(c.vote_threshold, 0), 0), 5) into needed
  from public.competitions c where c.id = p_competition for no key update;
  if not found then
    raise exception 'invalid input: no such competition' using errcode = '22023';
  end if;
  -- One stands by voting for oneself: nobody is put up there by others, under whatever name a competition has.
  if p_candidate is distinct from auth.uid() and not exists (
    select from public.tournament_role_votes v
    where v.competition_id = p_competition and v.role = p_role and v.candidate_id = p_candidate) then
    raise exception 'permission denied: this person does not stand' using errcode = '42501';
  end if;

  delete from public.tournament_role_votes v using public.clubs c
  where v.competition_id = p_competition and v.role = p_role
    and c.id = v.voter_club_id and c.owner_id = auth.uid() and c.id <> p_club;
  insert into public.tournament_role_votes as v (competition_id, role, candidate_id, voter_club_id)
  values (p_competition, p_role, p_candidate, p_club)
  on conflict (competition_id, role, voter_club_id)
  do update set candidate_id = excluded.candidate_id, created_at = now() where v.candidate_id <> excluded.candidate_id;

  select o.user_id into holder from public.tournament_officials o
  where o.competition_id = p_competition and o.role = p_role;
  select v.candidate_id, count(*)::integer as votes into leader
  from public.tournament_role_votes v
  where v.competition_id = p_competition and v.role = p_role
  group by v.candidate_id
  order by votes desc, (v.candidate_id = holder) desc nulls last, max(v.created_at)
  limit 1;

  if leader.votes >= needed and leader.candidate_id is distinct from holder then
    insert into public.tournament_officials (competition_id, role, user_id, votes_at_election)
    values (p_competition, p_role, leader.candidate_id, leader.votes)
    on conflict (competition_id, role) do update set
      user_id = excluded.user_id, votes_at_election = excluded.votes_at_election, elected_at = now();
  end if;
  -- The vote that seated somebody is as old as their office: sent again, because its answer got lost, it is told the same.
  return jsonb_build_object('leader_votes', leader.votes, 'threshold', needed, 'elected', exists (
    select from public.tournament_officials o
    join public.tournament_role_votes v using (competition_id, role)
    where o.competition_id = p_competition and o.role = p_role and o.user_id = p_candidate
      and v.voter_club_id = p_club and v.created_at = o.elected_at));
end $$;

-- After the last whistle, or once the event is over. A cup's later rounds are entered once it is known who plays them: of four teams
-- nobody has won before the third match.
create function app.is_played_out(p_event uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select coalesce(
    (select app.event_end(e) < now() from public.events e where e.id = p_event)
    or (select bool_and(m.status = 'completed')
          and count(*) >= (select count(*) - 1 from public.sport_teams t where t.event_id = p_event)
        from public.sport_matches m where m.event_id = p_event), false)
$$;

create function prediction_tally(p_event uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object(
      'total', coalesce(sum(guesses.number), 0), 'tally', coalesce(jsonb_object_agg(guesses.label, guesses.number), '{}'))
      || case when app.is_played_out(p_event) then '{"is_over": true}' else '{}'::jsonb end
    from (
      select coalesce(m.predicted_label, m.predicted_side) as label, count(*) as number
      from public.match_predictions m where m.event_id = p_event group by 1) guesses);
end $$;

create function cast_match_prediction(
  p_event uuid, p_side text, p_team uuid default null, p_label text default null, p_match uuid default null
) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  label text := 'Draw';
begin
  if auth.uid() is null then
    raise exception 'permission denied: sign in to predict' using errcode = '42501';
  end if;
  if app.is_played_out(p_event) then
    raise exception 'invalid input: it has been played' using errcode = '22023';
  end if;
  if p_side is distinct from 'draw' then
    select t.name into label from public.sport_teams t where t.id = p_team and t.event_id = p_event;
    if not found then
      raise exception 'invalid input: this team does not play here' using errcode = '22023';
    end if;
  end if;
  if p_match is not null
    and not exists (select from public.sport_matches m where m.id = p_match and m.event_id = p_event) then
    raise exception 'invalid input: this match is not played here' using errcode = '22023';
  end if;
  insert into public.match_predictions
    (event_id, user_id, match_id, predicted_side, predicted_label, predicted_team_id)
  values (p_event, auth.uid(), p_match, p_side, label, case when p_side <> 'draw' then p_team end)
  on conflict (event_id, user_id) do update set
    match_id = excluded.match_id, predicted_side = excluded.predicted_side,
    predicted_label = excluded.predicted_label, predicted_team_id = excluded.predicted_team_id;
  return public.prediction_tally(p_event);
end $$;

-- Functions: running a sport event

-- Every match with two teams and both scores counts, finished or not; 3 points a win, 1 a draw.
create function app.renew_table(p_event_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
declare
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
    select *, 3 * won + drawn as points, scored - conceded as difference,
      (max(won - lost) over () - (won - lost)) / 2.0 as behind,
      row_number() over (order by 3 * won + drawn desc, scored - conceded desc, scored desc, name, id)::integer as place
    from sums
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
  return lines;
end $$;

create function recompute_league_table(p_event_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  if not app.runs_match_day(p_event_id) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  end if;
  return app.renew_table(p_event_id);
end $$;

revoke all on all functions in schema app from public;
revoke all on function
  recompute_career_stats, cast_role_vote,
  cast_match_prediction, prediction_tally, recompute_league_table
from public, anon, authenticated;
grant execute on function
  recompute_career_stats, cast_role_vote,
  cast_match_prediction, prediction_tally, recompute_league_table
to authenticated, service_role;
grant execute on function prediction_tally to anon;
