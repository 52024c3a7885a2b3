-- Events: the events themselves, answers, check-ins, likes, posts, photos, ratings and the way events find people.
set search_path = public, extensions;

-- One event; a tour stop or a repeating event is one row too.
create table events (
  id uuid primary key default gen_random_uuid(), -- the app may send it, so that a repeated insert stays one row
  author_id uuid not null default auth.uid() references profiles on delete cascade, -- the only link to profiles, so joins need no hint
  user_id uuid, -- copy of author_id, kept by trigger, without a foreign key
  title text not null check (char_length(title) <= 200),
  description text,
  category text, -- feed filter key or a user-made key
  categories text[] not null default '{}', -- finer category keys
  category_color text,
  event_date date,
  event_time text, -- 'HH:MM'; never a time column
  end_date date,
  end_time text, -- 'HH:MM'; earlier than event_time without end_date = the next day
  date_time timestamptz, -- unused, stays null
  start_time text, -- unused, stays null
  date text, -- unused, stays null
  venue_name text,
  address text,
  city text,
  lat double precision,
  lon double precision,
  price text, -- 'FREE', an amount, or the JSON text of named prices
  price_min numeric,
  price_max numeric,
  media jsonb, -- list of {url, type}
  media_urls jsonb, -- list of addresses
  cover_url text,
  cover_image text, -- older cover, read only
  image_url text, -- older cover, read only
  poster_mode boolean not null default false,
  host_name text,
  organizer_name text,
  contact_phone text,
  contact_email text,
  ticket_url text,
  age_restriction integer, -- minimum age the organiser declares
  age_min integer, -- copy of age_restriction, kept by trigger
  age_max integer,
  min_age integer, -- content rating 13, 16 or 18, or the declared age when higher
  tags jsonb, -- list of keys
  rsvp_tiers jsonb, -- list of {id, name, description, price, capacity, color}
  schedule jsonb, -- list of {time, title, performer, notes, day}
  audience jsonb, -- whom the event is meant for
  match_card jsonb,
  power_backup text,
  secret_act text, -- a row of blocks until enough people are going, then the text
  secret_reveal_threshold integer, -- null or 0 = 25
  competition_id uuid,
  sport_type text,
  series_id uuid, -- tour; no foreign key, the app may make the id
  tour_stop_index integer,
  is_recurring boolean not null default false,
  recurrence_type text,
  recurrence_interval integer default 1,
  recurrence_days integer[], -- 0 = Sunday
  recurrence_dates text[], -- 'YYYY-MM-DD'
  recurrence_end_date date,
  next_occurrence date,
  capacity integer,
  max_attendees integer, -- wins over capacity
  is_sold_out boolean not null default false,
  status text not null default 'published' check (status in ('published','cancelled','deleted')),
  deleted_at timestamptz,
  is_sample boolean not null default false,
  is_verified boolean not null default false,
  auto_flagged boolean not null default false, -- the text rating asks for a look
  auto_hidden boolean not null default false, -- held back by moderation
  host_integrity numeric, -- the author's trust score when posted
  vibe_count integer not null default 0,
  going integer not null default 0,
  rsvp_count integer not null default 0,
  reaction_count integer not null default 0,
  reactions_summary text,
  echo_count integer not null default 0,
  here_count integer not null default 0, -- Touch Downs that have not run out
  touchdown_count integer not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on events (created_at desc) where deleted_at is null;
create index on events (event_date, created_at desc) where deleted_at is null;
create index on events (vibe_count desc) where deleted_at is null;
create index on events (author_id, created_at desc);
create index on events (category, event_date) where deleted_at is null;
create index on events using gin (categories);
create index on events (city, event_date) where deleted_at is null;
create index on events (lat, lon) where lat is not null and deleted_at is null;
create index on events (series_id, tour_stop_index) where series_id is not null;
create index on events using gin (title gin_trgm_ops);
create index on events using gin (venue_name gin_trgm_ops);
create index on events using gin (description gin_trgm_ops);
create index on events using gin (to_tsvector('simple', coalesce(title,'') || ' ' || coalesce(venue_name,'') || ' ' || coalesce(city,'') || ' ' || coalesce(category,'') || ' ' || coalesce(description,'')));
create index on events (competition_id) where competition_id is not null;

-- The text of a secret headliner, readable by server code only.
create table app.event_secrets (
  event_id uuid primary key references events on delete cascade deferrable initially deferred, -- written before the event row exists
  secret_act text not null
);

-- A tour.
create table event_series (
  id uuid primary key default gen_random_uuid(),
  creator_id uuid not null default auth.uid() references profiles on delete cascade,
  name text not null,
  description text,
  cover_url text,
  category text,
  stop_count integer,
  city_count integer,
  starts_on date,
  ends_on date,
  created_at timestamptz not null default now()
);
create index on event_series (creator_id);

-- One user follows one tour.
create table event_series_followers (
  id uuid primary key default gen_random_uuid(),
  series_id uuid not null references event_series on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  notify_before_hours integer not null default 24,
  created_at timestamptz not null default now(),
  unique (series_id, user_id)
);
create index on event_series_followers (user_id);

-- One answer of one person to one event.
create table event_rsvps (
  id uuid primary key default gen_random_uuid(), -- stands in the ticket code
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  status text not null check (status in ('going','maybe','not_going','cancelled')),
  tier_id text, -- id of a tier of the event
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_rsvps (event_id, status);
create index on event_rsvps (user_id, created_at desc);
create index on event_rsvps (event_id, created_at desc);

-- One person waits for a place.
create table event_waitlist (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  joined_at timestamptz not null default now(),
  left_at timestamptz, -- set = gone
  unique (event_id, user_id)
);
create index on event_waitlist (event_id, joined_at) where left_at is null;
create index on event_waitlist (user_id);

-- A ticket reserved for an answer.
create table ticket_tokens (
  id uuid primary key default gen_random_uuid(),
  rsvp_id uuid not null references event_rsvps on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  token_str text not null,
  used boolean not null default false,
  created_at timestamptz not null default now(),
  unique (token_str),
  unique (rsvp_id)
);
create index on ticket_tokens (user_id, created_at desc);
create index on ticket_tokens (event_id);

-- One person's like of one event.
create table event_vibes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_vibes (user_id, created_at desc);
create index on event_vibes (event_id, created_at desc);

-- An event a user keeps.
create table saved_events (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  created_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on saved_events (user_id, created_at desc);
create index on saved_events (event_id);

-- A user's own Touch Down at an event.
create table live_checkins (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  lat double precision, -- rounded to 2 decimals (about 1 km) before it is stored
  lon double precision,
  checked_in_at timestamptz not null default now(),
  expires_at timestamptz, -- end of visibility; null = 3 hours
  identity_mode text, -- privacy mode at the time
  created_at timestamptz not null default now(),
  username text, -- unused, names come from the joined profile
  avatar_url text, -- unused
  unique (event_id, user_id)
);
create index on live_checkins (event_id, checked_in_at desc);
create index on live_checkins (user_id, checked_in_at desc);
create index on live_checkins (checked_in_at desc);

-- A guest admitted at the door by the organiser's team.
create table event_checkins (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade, -- the guest, never the staff member
  event_id uuid not null references events on delete cascade,
  created_at timestamptz not null default now(),
  checked_in_at timestamptz not null default now(),
  city text, -- from the event
  unique (event_id, user_id)
);
create index on event_checkins (event_id, checked_in_at desc);
create index on event_checkins (user_id, created_at desc);

-- A keepsake of an event the user was at.
create table event_stamps (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  event_id uuid references events on delete set null,
  title text,
  venue_name text,
  stamp_color text, -- from the event's category colour
  stamp_icon text,
  created_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on event_stamps (user_id, created_at desc);
create index on event_stamps (event_id) where event_id is not null;

-- One emoji reaction of one person to one event; several keys a person are allowed.
create table event_reactions (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  reaction_key text not null check (char_length(reaction_key) <= 40),
  created_at timestamptz not null default now(),
  unique (event_id, user_id, reaction_key)
);
create index on event_reactions (event_id, created_at desc);
create index on event_reactions (user_id, created_at desc);

-- How full a visitor finds the event.
create table event_crowd_votes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  level integer not null check (level between 1 and 3),
  created_at timestamptz not null default now(), -- time of the latest vote
  unique (event_id, user_id)
);
create index on event_crowd_votes (event_id, created_at desc);
create index on event_crowd_votes (user_id);

-- Who wants notices of an event.
create table event_followers (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  notify_lineup boolean not null default true,
  notify_nowplaying boolean not null default true,
  notify_updates boolean not null default true,
  notify_results boolean not null default true,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_followers (user_id, created_at desc);

-- A short post, at an event or city-wide, or an answer to one.
create table echoes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid references events on delete cascade, -- null = city-wide
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  body text not null check (char_length(btrim(body)) between 1 and 1000),
  parent_id uuid references echoes on delete set null,
  likes integer not null default 0,
  created_at timestamptz not null default now()
);
create index on echoes (event_id, likes desc);
create index on echoes (event_id, created_at desc);
create index on echoes (parent_id, created_at);
create index on echoes (created_at desc) where event_id is null and parent_id is null;
create index on echoes (user_id, created_at desc);

-- One person's like of one post.
create table echo_likes (
  id uuid primary key default gen_random_uuid(),
  echo_id uuid not null references echoes on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (echo_id, user_id)
);
create index on echo_likes (user_id);

-- One person's stars for one event; the review is for the organiser.
create table event_ratings (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  rating integer not null check (rating between 1 and 5),
  review text check (char_length(review) <= 300),
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_ratings (event_id, created_at desc);
create index on event_ratings (user_id);

-- A request on an event's request board.
create table pulse_requests (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  content text not null check (char_length(btrim(content)) between 1 and 200),
  vote_count integer not null default 1,
  is_live boolean not null default false,
  created_at timestamptz not null default now()
);
create index on pulse_requests (event_id, vote_count desc);
create index on pulse_requests (user_id);

-- One person's vote for one request.
create table pulse_votes (
  id uuid primary key default gen_random_uuid(),
  request_id uuid not null references pulse_requests on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (request_id, user_id)
);
create index on pulse_votes (user_id);

-- A photo or video of an event.
create table event_gallery (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  url text not null,
  media_type text not null default 'image' check (media_type in ('image','video')),
  like_count integer not null default 0,
  created_at timestamptz not null default now()
);
create index on event_gallery (event_id, like_count desc, created_at desc);
create index on event_gallery (created_at desc) where media_type = 'image';
create index on event_gallery (user_id, created_at desc);

-- One person's like of one gallery item.
create table event_gallery_likes (
  id uuid primary key default gen_random_uuid(),
  gallery_id uuid not null references event_gallery on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (gallery_id, user_id)
);
create index on event_gallery_likes (user_id);

-- One person's like of one picture, by its address as shown.
create table media_likes (
  id uuid primary key default gen_random_uuid(),
  media_url text not null,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid references events on delete set null,
  created_at timestamptz not null default now(),
  unique (media_url, user_id)
);
create index on media_likes (event_id);
create index on media_likes (user_id);

-- How long and how often a user looked at an event.
create table event_views (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  dwell_ms bigint not null default 0,
  opened boolean not null default false,
  view_count integer not null default 0,
  updated_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on event_views (user_id, updated_at desc);
create index on event_views (event_id);

-- A user's reminder of an event.
create table event_reminders (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  remind_at timestamptz not null,
  minutes_before integer not null default 60,
  sent boolean not null default false,
  created_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on event_reminders (remind_at) where not sent;
create index on event_reminders (event_id);

-- An event put in front of a person, with the reason.
create table event_traffic_routes (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  route_score numeric not null default 0,
  route_reason text,
  cat_score numeric,
  temporal_score numeric,
  price_score numeric,
  location_score numeric,
  social_score numeric,
  trust_score numeric,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_traffic_routes (user_id, route_score desc);

-- An evening's route through several places, offered to others.
create table routes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  title text not null,
  description text,
  color text not null default '#00f2ff',
  steps jsonb, -- ordered [{title, icon}]
  stops jsonb, -- read when steps is empty
  author text,
  author_avatar text,
  vibe_score numeric,
  join_count integer not null default 0,
  active boolean not null default true,
  created_at timestamptz not null default now()
);
create index on routes (join_count desc) where active;
create index on routes (user_id, created_at desc);

-- One event on a route.
create table route_steps (
  id uuid primary key default gen_random_uuid(),
  route_id uuid not null references routes on delete cascade,
  event_id uuid not null references events on delete cascade,
  step_order integer not null default 0,
  arrival_time text, -- as typed or ISO text
  unique (route_id, step_order)
);
create index on route_steps (event_id);

-- One person has joined one route.
create table route_joins (
  id uuid primary key default gen_random_uuid(),
  route_id uuid not null references routes on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  active boolean not null default true,
  created_at timestamptz not null default now(),
  unique (route_id, user_id)
);
create index on route_joins (user_id);

alter table path_stars add foreign key (event_id) references events on delete cascade;
create index on path_stars (event_id) where event_id is not null;

revoke all on
  events, event_series, event_series_followers, event_rsvps, event_waitlist, ticket_tokens, event_vibes,
  saved_events, live_checkins, event_checkins, event_stamps, event_reactions, event_crowd_votes,
  event_followers, echoes, echo_likes, event_ratings, pulse_requests, pulse_votes, event_gallery,
  event_gallery_likes, media_likes, event_views, event_reminders, event_traffic_routes, routes,
  route_steps, route_joins
from public, anon, authenticated;
