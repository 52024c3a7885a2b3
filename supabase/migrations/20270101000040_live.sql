-- Live: what runs on an event page while the event is on, and the organiser's programme, team and door.
-- "Managers" are the event's author and co-hosts.
set search_path = public, extensions;

-- The team

-- A right at one event given to one person.
create table event_roles (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null references profiles on delete cascade, -- the only link to profiles, so joins need no hint
  role text not null check (role in ('co_host', 'moderator', 'scanner', 'vip_manager')),
  granted_by uuid default auth.uid() references auth.users on delete set null,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_roles (user_id, role, created_at desc);
create index on event_roles (granted_by);

-- News from the organiser.
create table event_updates (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  author_id uuid not null default auth.uid() references profiles on delete cascade,
  message text, -- the same text as body
  body text,
  content text, -- unused
  update_type text not null default 'general', -- free key, two vocabularies
  media_url text,
  is_pinned boolean not null default false,
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_updates (event_id, created_at desc);
create index on event_updates (author_id);

-- The programme

create table event_lineup (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  role text,
  stage text,
  set_start text, -- as typed, may be empty; never a time column
  set_end text,
  set_date date,
  position integer,
  social_handle text,
  bio text,
  deleted_at timestamptz,
  created_at timestamptz not null default now()
);
create index on event_lineup (event_id, set_date, set_start, position);

create table event_stages (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  description text,
  capacity integer,
  color text,
  position integer,
  created_at timestamptz not null default now()
);
create index on event_stages (event_id, position);

create table event_sessions (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  title text not null,
  speaker text,
  type text,
  room text,
  start_time text, -- as typed; never a time column
  end_time text,
  description text,
  is_live boolean not null default false,
  went_live_at timestamptz, -- the first time; its followers were told then
  session_date date,
  position integer,
  created_at timestamptz not null default now()
);
create index on event_sessions (event_id, session_date, start_time, position);

create table event_speakers (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  is_keynote boolean not null default false,
  position integer,
  bio text,
  photo_url text,
  created_at timestamptz not null default now()
);
create index on event_speakers (event_id, is_keynote desc, position);

-- The songs of an act.
create table event_setlists (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  lineup_id uuid references event_lineup on delete cascade,
  track_number integer,
  song_title text not null,
  is_played boolean not null default false,
  played_at timestamptz,
  created_at timestamptz not null default now()
);
create index on event_setlists (event_id, track_number);
create index on event_setlists (lineup_id);

create table event_now_playing (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  lineup_id uuid references event_lineup on delete set null,
  setlist_id uuid references event_setlists on delete set null,
  artist_name text not null,
  song_title text,
  is_active boolean not null default true,
  started_at timestamptz not null default now(),
  ended_at timestamptz
);
create unique index on event_now_playing (event_id) where is_active;
create index on event_now_playing (event_id, started_at desc);
create index on event_now_playing (lineup_id) where lineup_id is not null;
create index on event_now_playing (setlist_id) where setlist_id is not null;

-- Stalls and their menus.
create table event_vendors (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  category text,
  description text,
  logo_url text,
  stall_number text,
  menu_items jsonb not null default '[]', -- list of {id, name, description, price, available}
  contact text,
  is_active boolean not null default true,
  is_confirmed boolean not null default false,
  created_at timestamptz not null default now()
);
create index on event_vendors (event_id, stall_number);

-- Contests

create table event_teams (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  project_title text,
  project_desc text,
  project_url text,
  demo_url text,
  tech_stack text[] not null default '{}',
  members jsonb not null default '[]',
  leader_id uuid references profiles on delete set null,
  submitted boolean not null default false,
  submitted_at timestamptz,
  score numeric,
  judge_notes text not null default '',
  created_at timestamptz not null default now()
);
create index on event_teams (event_id, score desc nulls last, name);
create index on event_teams (leader_id) where leader_id is not null;

create table event_judge_scores (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  judge_id uuid not null default auth.uid() references profiles on delete cascade,
  judge_name text,
  participant_id uuid references event_teams on delete cascade,
  participant_name text,
  category text,
  score numeric not null,
  max_score numeric default 10,
  notes text,
  created_at timestamptz not null default now(),
  check (score >= 0 and score <= coalesce(nullif(max_score, 0), 10))
);
create index on event_judge_scores (event_id, created_at desc);
create index on event_judge_scores (participant_id);
create index on event_judge_scores (judge_id);

-- Song requests

create table event_playlists (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  created_by uuid references auth.users on delete set null,
  created_at timestamptz not null default now(),
  unique (event_id)
);
create index on event_playlists (created_by);

create table event_playlist_tracks (
  id uuid primary key default gen_random_uuid(),
  playlist_id uuid not null references event_playlists on delete cascade,
  track_id text not null, -- id in the music catalogue
  platform text,
  title text not null,
  artist text,
  thumbnail text,
  duration_ms integer,
  votes integer not null default 0,
  added_by uuid default auth.uid() references profiles on delete set null,
  dedication text,
  status text not null default 'requested' check (status in ('requested', 'played')),
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_playlist_tracks (playlist_id, votes desc, created_at);
create index on event_playlist_tracks (added_by);

create table event_track_votes (
  id uuid primary key default gen_random_uuid(),
  track_id uuid not null references event_playlist_tracks on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (track_id, user_id)
);
create index on event_track_votes (user_id);

-- A question to the crowd, in one of two forms: on a programme slot (author_id, votes in the row)
-- or on the polls tab (created_by, votes in event_poll_votes).
create table event_polls (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  question text not null,
  options jsonb not null check (jsonb_typeof(options) = 'array'), -- list of texts
  author_id uuid references profiles on delete set null,
  schedule_slot jsonb, -- null = about the event as a whole
  votes jsonb not null default '{}', -- {option text: [voters]}, each under an id made up for this poll
  vote_counts integer[] not null default '{}', -- of event_poll_votes, in the order of the options
  created_by uuid references auth.users on delete set null,
  allow_multi_choice boolean not null default false,
  ends_at timestamptz,
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
-- With thousands of voters, packing them anew took half of each vote's time, in which nobody else votes.
alter table event_polls alter column votes set storage external;
create index on event_polls (event_id, created_at);
create index on event_polls (author_id) where author_id is not null;
create index on event_polls (created_by) where created_by is not null;

create table event_poll_votes (
  id uuid primary key default gen_random_uuid(),
  poll_id uuid not null references event_polls on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  option_ids jsonb not null, -- option indexes from 0
  created_at timestamptz not null default now(),
  unique (poll_id, user_id)
);
create index on event_poll_votes (user_id);

-- A photo or clip shown for 24 hours at an event.
create table event_moments (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  media_url text not null,
  media_type text not null default 'image' check (media_type in ('image', 'video')),
  caption text,
  expires_at timestamptz not null default now() + interval '24 hours',
  view_count integer not null default 0,
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_moments (event_id, created_at desc);
create index on event_moments (created_at desc) where media_type = 'image';
create index on event_moments (user_id);

create table event_moment_views (
  id uuid primary key default gen_random_uuid(),
  moment_id uuid not null references event_moments on delete cascade,
  viewer_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (moment_id, viewer_id)
);
create index on event_moment_views (viewer_id);

create table event_moment_reactions (
  id uuid primary key default gen_random_uuid(),
  moment_id uuid not null references event_moments on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  emoji text not null check (emoji in ('🔥', '❤️', '😍', '🙌', '💥', '👑')),
  created_at timestamptz not null default now()
);
create index on event_moment_reactions (moment_id);
create index on event_moment_reactions (user_id);

-- Lifts

create table event_carpools (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  driver_id uuid not null default auth.uid() references profiles on delete cascade,
  seats_available integer not null check (seats_available between 1 and 10), -- seats offered, never lowered
  seats_taken integer not null default 0, -- by requests that were not declined
  departure_area text not null check (btrim(departure_area) <> ''),
  departure_time timestamptz,
  return_trip boolean not null default false,
  return_time timestamptz,
  note text,
  created_at timestamptz not null default now(),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_carpools (event_id, created_at desc);
create index on event_carpools (driver_id);

create table event_carpool_requests (
  id uuid primary key default gen_random_uuid(),
  carpool_id uuid not null references event_carpools on delete cascade,
  rider_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  created_at timestamptz not null default now(),
  unique (carpool_id, rider_id),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on event_carpool_requests (rider_id);
create index on event_carpool_requests (event_id);

-- Lifts of the sibling transport service.
create table tam_lift_clubs (
  id uuid primary key default gen_random_uuid(),
  event_id uuid references events on delete cascade,
  driver_id uuid, -- an id of that service
  driver_name text,
  origin text,
  destination text,
  departure_time timestamptz,
  price_per_seat numeric check (price_per_seat >= 0),
  currency text default 'ZAR',
  available_seats integer not null default 0,
  total_seats integer not null default 0,
  created_at timestamptz not null default now()
);
create index on tam_lift_clubs (event_id, created_at desc);
