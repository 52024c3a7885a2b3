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
  last_seen timestamptz, -- null while online; the heartbeats stand apart, so that listeners hear of a turn alone
  identity_mode text not null default 'public' check (identity_mode in ('public', 'ghost', 'celebrity')),
  is_beacon_active boolean not null default false,
  beacon_expires_at timestamptz, -- null = until switched off
  is_discoverable boolean not null default true,
  share_events boolean not null default true,
  show_online boolean not null default true,
  vibe_score numeric(20, 8) not null default 0 check (vibe_score >= 0), -- as others see it: see own_score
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
  vibe_coins integer not null default 0, -- below 0 = spent before the deeds that earned them were taken back
  reputation_status text not null default 'Novice Raroz', -- follows vibe_coins
  wallet_balance numeric not null default 0 check (wallet_balance >= 0), -- rand that clients confirmed: no money, nothing may spend it
  last_mint_at timestamptz,
  base_trust_index numeric not null default 50,
  referral_code text, -- first 8 characters of the id, upper case
  referral_count integer not null default 0,
  -- The score as it is. Of people who hide, can't be found, as all children, or don't say where they are others see the one of last
  -- morning: it would jump in the moment in which an event's numbers do.
  own_score numeric(20, 8) not null default 0 check (own_score >= 0),
  before_panic jsonb, -- mode and switches as they were before "Disappear now", and when that was; null = nothing to go back to
  deletion_requested_at timestamptz,
  deleted_at timestamptz, -- set = deactivated, hidden from everybody else
  has_works boolean not null default false, -- something of theirs stands under their name for everybody: see app.public_works
  -- May strangers read the row? Not that of people who can't be found: next to a search it would list everybody who hides.
  is_in_sight boolean not null generated always as (deleted_at is null and (has_works
    or is_discoverable and identity_mode <> 'ghost' and (identity_mode <> 'celebrity' or is_beacon_active))) stored
);

-- When each phone last said that it is there.
create table app.heartbeats (
  user_id uuid primary key references profiles on delete cascade,
  seen_at timestamptz not null default now()
);

-- Earlier birthdays, or the first day of the year that somebody named alone: a new one opens nothing for 30 days that was closed to the old one (see app.age_refusal).
create table app.former_birthdays (
  user_id uuid references profiles on delete cascade,
  birth_date date,
  changed_at timestamptz not null default now(),
  primary key (user_id, birth_date)
);

-- What somebody asked about lately, where the answers add up to more than each of them tells (see app.may_ask).
create unlogged table app.questions (
  user_id uuid references profiles on delete cascade,
  kind text,
  since timestamptz not null,
  things text[] not null,
  primary key (user_id, kind)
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
  known_as text, -- what the other one called the blocker at that time: they learn of no later name
  known_face text, -- and the blocker's picture then, if they saw it: nor do they see a later one
  knew_them boolean not null default true, -- false: a child whom the blocker had no way to, and learns no name of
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
  color text not null default '#7c3aed' check (color ~ '^#[0-9a-fA-F]{6}$'),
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

-- Recorded journeys; nothing fills it, crossings are counted from the Touch Downs.
create table paths (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now()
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
  note text,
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

-- What phones hear of a person at once: coming online, and going. The profile itself is told to nobody live: it would say
-- what people do who hide.
create table profile_signals (
  user_id uuid primary key references profiles on delete cascade,
  is_online boolean not null default false,
  last_seen timestamptz,
  is_beacon_active boolean not null default false,
  beacon_expires_at timestamptz,
  is_farewell boolean not null default false -- has just gone into hiding: for a minute strangers may hear so
);

-- Who had said farewell when the jobs last ran; without a reference, so that they wait for nobody.
create table app.said_farewells (user_id uuid primary key);

-- When the own profile was changed: one's other devices hear of it.
create table profile_edits (
  user_id uuid primary key references profiles on delete cascade,
  updated_at timestamptz not null
);

-- When something was taken from somebody: an answer, a role, or the sight of a person across a new block. Their devices hear of it
-- here, and not of what. The feed of the table itself may know no more than the key of a deleted row, since whoever listens could
-- choose by the rest.
create table own_removals (
  user_id uuid primary key references profiles on delete cascade,
  removed_at timestamptz not null default now()
);
create function app.tell_own_devices() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.own_removals select p.id from public.profiles p where p.id = old.user_id
  on conflict (user_id) do update set removed_at = now();
  return null;
end $$;
alter publication supabase_realtime add table profile_signals, profile_edits, own_removals, crew_members, crew_invites;

-- Indexes

create unique index profiles_username_key on profiles (lower(username));
create index on profiles (vibe_score desc, id);
create index on profiles (vibe_score desc, id) where is_online;
create index on profiles (city, vibe_score desc) where is_discoverable;
create index on profiles using gin (username gin_trgm_ops);
create index on profiles using gin (display_name gin_trgm_ops);
create index on profiles using gin (bio gin_trgm_ops);
create index on profiles (lower(first_name)) where first_name is not null;
create index on profiles (lower(surname)) where surname is not null;
create index on profiles (lower(clan_name)) where clan_name is not null;
create index on profiles (extract(month from birth_date), extract(day from birth_date)) where birth_date is not null;
create index on profiles (lat, lon) where lat is not null;
create index on profiles (push_token) where push_token is not null;
create index on profiles (referral_code);
create index on profiles (created_at);
create index on profiles (beacon_expires_at) where is_beacon_active;
create index on profiles (deletion_requested_at) where deletion_requested_at is not null;
create index on follows (following_id, created_at desc);
create index on follows (follower_id, created_at desc);
create index on user_blocks (blocked_id, blocker_id);
create index on muted_users (muted_id);
create index on crews (owner_id);
create index on crew_members (user_id, joined_at desc);
create index on crew_invites (invitee_id, status, created_at desc);
create index on crew_invites (inviter_id);
create index on paths (user_id);
create index on path_stars (to_user_id, event_id);
create index on path_traces (user_id, created_at desc);
create index on user_paths (user_id, created_at desc);
create index on user_deep_profile (profile_confidence desc);
