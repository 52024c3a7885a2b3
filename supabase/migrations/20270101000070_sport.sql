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
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  updated_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  unique nulls not distinct (player_id, match_id, rater_id),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
