-- People: profiles, follows, blocks, crews, crossed paths, taste profile.
set search_path = public, extensions;

-- Tables

create table profiles (
  id uuid primary key references auth.users on delete cascade,
  username text not null check (username ~ '^[A-Za-z0-9_.]{3,24}$'),
  display_name text,
  avatar_url text,
  cover_url text,
  bio text,
  location text, -- free text place
  city text, -- home city
  interests text[] not null default '{}', -- most important first; category keys or sign-up labels
  career_title text,
  career_description text,
  looks_description text,
  gender text, -- as written by sign-up or editor; compared through app.gender_key
  hair_style text,
  body_type text,
  skin_tone text,
  outfit_vibe text,
  age_range text,
  profile_gallery text[] not null default '{}', -- oldest first
  writing_style text,
  is_verified boolean not null default false,
  is_online boolean not null default false,
  last_seen timestamptz, -- heartbeat every 4 minutes; never indexed
  identity_mode text not null default 'public' check (identity_mode in ('public', 'ghost', 'celebrity')),
  is_beacon_active boolean not null default false,
  beacon_expires_at timestamptz, -- null = until switched off
  is_discoverable boolean not null default true,
  share_events boolean not null default true,
  show_online boolean not null default true,
  vibe_score numeric(20, 8) not null default 0 check (vibe_score >= 0),
  social_integrity_score numeric not null default 50 check (social_integrity_score between 0 and 100),
  followers_count integer not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(), -- the last profile edit, as the app sends it
  -- From here on private: nobody but the owner reads these, through my_profile().
  real_name text,
  email text, -- contact address typed by the user, not the sign-in address
  first_name text,
  surname text,
  clan_name text,
  home_village text,
  languages text[] not null default '{}',
  community_tags text[] not null default '{}',
  siblings jsonb not null default '[]',
  emergency_contacts jsonb not null default '[]',
  birth_date date,
  birth_year integer,
  age integer,
  lat double precision, -- last saved device position
  lon double precision,
  country text,
  suburb text,
  address text,
  home_base text,
  website text,
  looking_for text,
  preferred_areas text,
  theme_id text,
  push_token text,
  wants_email boolean not null default false,
  email_confirmed boolean not null default false, -- copied from the account
  confirm_later boolean not null default false,
  role text, -- 'admin' opens the console; set with the service key only
  xp integer not null default 0 check (xp >= 0),
  current_streak integer not null default 0,
  last_active date, -- last local day counted for the streak
  last_active_at timestamptz, -- latest activity, for the trust score
  badges text[] not null default '{}',
  vibe_coins integer not null default 0 check (vibe_coins >= 0),
  reputation_status text not null default 'Novice Raroz', -- follows vibe_coins
  wallet_balance numeric not null default 0 check (wallet_balance >= 0), -- rand from released bookings
  last_mint_at timestamptz,
  base_trust_index numeric not null default 50,
  referral_code text, -- first 8 characters of the id, upper case
  referral_count integer not null default 0,
  deletion_requested_at timestamptz,
  deleted_at timestamptz -- set = deactivated, hidden from everybody else
);

create table follows (
  id uuid primary key default gen_random_uuid(),
  follower_id uuid not null references profiles on delete cascade,
  following_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (follower_id, following_id),
  check (follower_id <> following_id)
);

create table user_blocks (
  id uuid primary key default gen_random_uuid(),
  blocker_id uuid not null references profiles on delete cascade,
  blocked_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (blocker_id, blocked_id),
  check (blocker_id <> blocked_id)
);

create table muted_users (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade, -- who mutes
  muted_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (user_id, muted_id)
);

create table crews (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> ''),
  description text,
  icon text not null default 'account-group',
  color text not null default '#7c3aed',
  owner_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now()
);

create table crew_members (
  id uuid primary key default gen_random_uuid(),
  crew_id uuid not null references crews on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  role text not null default 'member' check (role in ('owner', 'member')),
  joined_at timestamptz not null default now(),
  unique (crew_id, user_id)
);

create table crew_invites (
  id uuid primary key default gen_random_uuid(),
  crew_id uuid not null references crews on delete cascade,
  inviter_id uuid not null references profiles on delete cascade, -- latest sender
  invitee_id uuid not null references profiles on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  created_at timestamptz not null default now(),
  unique (crew_id, invitee_id)
);

-- Recorded journeys; nothing fills it, crossings are counted by count_path_crossings.
create table paths (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now()
);

-- How often two people touched down at the same events: one row for each of the two.
create table path_crossings (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users on delete cascade, -- whose list the row stands in
  other_user_id uuid not null references profiles on delete cascade, -- the only link to profiles, so joins need no hint
  cross_count integer not null default 1,
  created_at timestamptz not null default now(), -- latest crossing
  path_id_a uuid,
  path_id_b uuid,
  user_id_a uuid, -- set on one of the two rows only, so that a pair counts once
  user_id_b uuid,
  unique (user_id, other_user_id)
);

create table path_stars (
  id uuid primary key default gen_random_uuid(),
  from_user_id uuid not null references profiles on delete cascade,
  to_user_id uuid not null references profiles on delete cascade,
  event_id uuid, -- null = given on the path map; the events migration adds the key
  created_at timestamptz not null default now(),
  unique nulls not distinct (from_user_id, to_user_id, event_id),
  check (from_user_id <> to_user_id)
);

create table path_traces (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  lat double precision not null,
  lon double precision not null,
  note text check (char_length(note) <= 120),
  created_at timestamptz not null default now()
);

-- A user's way from one Touch Down to the next.
create table user_paths (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  origin_lat double precision not null,
  origin_lon double precision not null,
  dest_lat double precision not null,
  dest_lon double precision not null,
  created_at timestamptz not null default now()
);

-- What a user likes, computed on the user's own phone.
create table user_deep_profile (
  user_id uuid primary key references profiles on delete cascade,
  hour_buckets jsonb not null default '[]', -- 24 numbers
  day_buckets jsonb not null default '[]', -- 7 numbers, Sunday first
  category_vector jsonb not null default '{}',
  subcategory_vector jsonb not null default '{}',
  price_ceiling numeric default 200,
  price_floor numeric default 0,
  avg_spend numeric default 0,
  avg_distance_km numeric default 15,
  home_lat double precision,
  home_lon double precision,
  preferred_cities text[] not null default '{}',
  social_mode text,
  avg_group_size numeric default 30,
  discovery_lag_days numeric default 5,
  completion_rate numeric default 0.5,
  rsvp_cancel_rate numeric default 0.1,
  avg_echo_sentiment numeric default 0.7,
  trend_sensitivity numeric default 0.5,
  host_trust_threshold numeric default 50,
  days_since_last_visit numeric default 0,
  engagement_velocity numeric default 1,
  cohort_tags text[] not null default '{}',
  profile_confidence numeric default 0,
  last_computed timestamptz,
  updated_at timestamptz not null default now()
);

alter publication supabase_realtime add table profiles;

revoke all on profiles, follows, user_blocks, muted_users, crews, crew_members, crew_invites, paths,
  path_crossings, path_stars, path_traces, user_paths, user_deep_profile from public, anon, authenticated;
