-- Events: the events themselves, answers, check-ins, likes, posts, photos, ratings and the way events find people.
set search_path = public, extensions;

-- One event; a tour stop or a repeating event is one row too.
create table events (
  id uuid primary key default gen_random_uuid(), -- the app may send it, so that a repeated insert stays one row
  author_id uuid not null default auth.uid() references profiles on delete cascade, -- the only link to profiles, so joins need no hint
  user_id uuid, -- copy of author_id, kept by trigger, without a foreign key
  title text not null,
  description text,
  category text, -- feed filter key or a user-made key
  categories text[] not null default '{}', -- finer category keys
  category_color text,
  event_date date,
  event_time text, -- 'HH:MM'; never a time column
  end_date date,
  end_time text, -- 'HH:MM'; earlier than event_time without end_date = the next day
  ends_on date, -- the day on which it ends, after midnight the next one; kept by trigger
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
  full_tiers text[] not null default '{}', -- those in which nobody finds a place, by their ids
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
  tour_stops integer, -- how many its tour has, in how many cities
  tour_cities integer,
  is_recurring boolean not null default false,
  recurrence_type text,
  recurrence_interval integer default 1,
  recurrence_days integer[], -- 0 = Sunday
  recurrence_dates text[], -- 'YYYY-MM-DD'
  recurrence_end_date date,
  next_occurrence date,
  first_date date, -- of a repeating event's first night; null for the first itself
  regular_day date, -- of the schedule, for which a night stands that was moved or changed alone
  next_event_id uuid references events on delete set null, -- the night after this one, posted when this one is over
  capacity integer,
  max_attendees integer, -- wins over capacity
  is_sold_out boolean not null default false,
  status text not null default 'published' check (status in ('published','cancelled','deleted')),
  deleted_at timestamptz,
  is_sample boolean not null default false,
  is_verified boolean not null default false,
  auto_flagged boolean not null default false, -- the text rating asks for a look
  auto_hidden boolean not null default false, -- held back by moderation
  by_newcomer boolean not null default false, -- leads no list of what is popular: see app.mark_newcomer
  stands_last boolean not null default false, -- in its day, and not for everybody (app.met_newcomers): a newcomer's that nobody older has answered
  welcomes_newcomers boolean not null default false, -- its author lets them take all places and write freely
  host_integrity numeric, -- the author's trust score when posted
  vibe_count integer not null default 0,
  going integer not null default 0,
  rsvp_count integer not null default 0,
  reaction_count integer not null default 0,
  reactions_summary text,
  echo_count integer not null default 0,
  here_count integer not null default 0, -- Touch Downs that have not run out
  touchdown_count integer not null default 0,
  only_counted boolean not null default false, -- its last change was one of these numbers: see app.mark_counted
  new_since timestamptz not null default now(), -- its place among what is new: see app.refuse_flood
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

-- A city by the one name of its many: Port Elizabeth is Gqeberha, Soweto lies in Johannesburg. The app's own list is
-- `cityKey`, and a test holds both together.
create function app.city_key(p_city text) returns text
language plpgsql immutable as $$
declare
  name text := lower(btrim(p_city));
begin
  return case
    when name in ('joburg', 'jozi', 'jhb', 'egoli', 'soweto', 'sandton', 'rosebank', 'braamfontein', 'maboneng', 'melville',
      'parktown', 'newtown', 'randburg', 'fourways', 'alexandra', 'kempton park', 'germiston', 'roodepoort', 'orlando',
      'hillbrow', 'yeoville', 'kensington', 'houghton', 'parkhurst') then 'johannesburg'
    when name in ('kaapstad', 'capetown', 'cpt', 'woodstock', 'observatory', 'sea point', 'camps bay', 'green point',
      'claremont', 'khayelitsha', 'gugulethu', 'langa', 'mitchells plain', 'bellville', 'muizenberg', 'hout bay',
      'durbanville', 'somerset west', 'milnerton', 'gardens') then 'cape town'
    when name in ('ethekwini', 'dbn', 'durbs', 'umlazi', 'kwamashu', 'morningside', 'glenwood', 'pinetown', 'westville',
      'umhlanga') then 'durban'
    when name in ('tshwane', 'pta', 'hatfield', 'centurion', 'mamelodi', 'menlyn', 'soshanguve', 'arcadia') then 'pretoria'
    when name in ('port elizabeth', 'pe', 'nelson mandela bay') then 'gqeberha'
    when name = 'nelspruit' then 'mbombela'
    when name = 'mangaung' then 'bloemfontein'
    when name = 'buffalo city' then 'east london'
    when name = 'pietersburg' then 'polokwane'
    when name = 'grahamstown' then 'makhanda'
    when name = 'witbank' then 'emalahleni'
    when name = 'queenstown' then 'komani'
    when name = 'umtata' then 'mthatha'
    when name = 'mafikeng' then 'mahikeng'
    else name end;
end $$;

-- A city by all names that people look for: "Pretoria East" and "Northcliff, Johannesburg" lie in the one that they name.
create function app.city_words(p_city text) returns text
language plpgsql immutable as $$
declare
  words text := ' ' || replace(lower(p_city), ',', ' ') || ' ';
  key text := case
    when words like any ('{% johannesburg %,% joburg %,% jozi %,% jhb %}') then 'johannesburg'
    when words like any ('{% cape town %,% cpt %}') then 'cape town'
    when words like any ('{% durban %,% ethekwini %,% dbn %}') then 'durban'
    when words like any ('{% pretoria %,% tshwane %,% pta %}') then 'pretoria'
    when words like any ('{% gqeberha %,% port elizabeth %,% pe %,% nelson mandela bay %}') then 'gqeberha'
    when words like any ('{% mbombela %,% nelspruit %}') then 'mbombela'
    when words like any ('{% bloemfontein %,% mangaung %}') then 'bloemfontein'
    when words like any ('{% east london %,% buffalo city %}') then 'east london'
    else app.city_key(split_part(p_city, ',', 1)) end;
begin
  return p_city || case key
    when 'johannesburg' then ' Johannesburg Joburg Jozi JHB eGoli'
    when 'cape town' then ' Cape Town Capetown Kaapstad CPT'
    when 'durban' then ' Durban eThekwini DBN Durbs'
    when 'pretoria' then ' Pretoria Tshwane PTA'
    when 'gqeberha' then ' Gqeberha Port Elizabeth Nelson Mandela Bay'
    when 'mbombela' then ' Mbombela Nelspruit'
    when 'bloemfontein' then ' Bloemfontein Mangaung'
    when 'east london' then ' East London Buffalo City'
    when 'polokwane' then ' Polokwane Pietersburg'
    when 'makhanda' then ' Makhanda Grahamstown'
    when 'emalahleni' then ' Emalahleni Witbank'
    when 'komani' then ' Komani Queenstown'
    when 'mthatha' then ' Mthatha Umtata'
    when 'mahikeng' then ' Mahikeng Mafikeng'
    else '' end;
end $$;

-- Without accents and apostrophes, which people leave out and phones write in several ways: "new years" is "New Year’s".
-- Asked of every event where two letters have no index, and faster so than as one expression in SQL.
create function app.plain_letters(p_text text) returns text
language plpgsql immutable as $$
begin
  return replace(replace(replace(extensions.unaccent(p_text), '''', ''), '`', ''), '´', '');
end $$;

-- What an event is filed under, also as the app shows it and as people say: a match is "football", and most look for soccer.
-- The app's own list is `ALSO_CALLED`, and a test holds both together. A kind that its host made up is "custom_rooftop_yoga", and
-- nothing for whoever looks for custom bikes.
create function app.kind_words(p_category text, p_categories text[]) returns text
language plpgsql immutable as $$
declare
  words text := replace(replace(concat_ws(' ', '', p_category, array_to_string(p_categories, ' ')), ' custom_', ' '), '_', ' ');
  key text;
  called text;
begin
  foreach key in array p_categories || p_category loop
    called := '{
      "football": "soccer footie diski sokker", "rugby": "rugga", "braai": "shisa nyama shisanyama bbq barbecue",
      "amapiano": "yanos", "christianity": "church kerk", "gospel_praise": "worship church kerk", "religion": "faith",
      "kids": "family children kinders", "party": "jol parties", "club_night": "jol nightclub", "nightlife": "jol",
      "film": "movie bioscope", "cinema": "movie bioscope", "theatre": "theater", "lgbtq": "gay queer", "christmas": "xmas",
      "standup": "comedy", "esports": "e-sports", "dnb": "drum bass", "rnb": "r&b", "edu": "education", "biz": "business", "tech": "technology",
      "womeninbiz": "business", "youthbiz": "business", "safaari": "safari", "mountainbike": "biking", "scuba": "diving",
      "snorkeling": "snorkelling", "spa": "relaxation", "beer": "brewing", "gaming_tourney": "tournament",
      "streetphotog": "photography", "portraitphotog": "photography", "film_photog": "photography",
      "naturalhai": "hair", "ai": "machine learning", "thriftstore": "swap", "dancesocial": "dancing"
    }'::jsonb ->> key;
    if called is not null then words := words || ' ' || called; end if;
  end loop;
  return words;
end $$;

-- All that a search finds an event by, in one text: its own words, where it is and of what kind. "PE Pub Crawl" says where too, as
-- whoever types it does: see `app.typed_words`. Half of the country writes NYE, the other half New Year's Eve.
create function app.event_words(
  p_title text, p_venue_name text, p_address text, p_city text, p_category text, p_categories text[], p_description text
) returns text
language sql immutable
return app.plain_letters(coalesce(p_title, '') || case when p_title ~* '\mp\.?e\M' then ' Gqeberha ' else ' ' end
  || case when p_title ~* '\mnye(?![a-z])|new year\S{0,2} eve' then 'NYE New Years Eve ' else '' end
  || coalesce(p_venue_name, '') || ' ' || coalesce(p_address, '') || ' ' || coalesce(app.city_words(p_city), '') || ' '
  || app.kind_words(p_category, p_categories) || ' ' || coalesce(p_description, ''));

create index on events (created_at desc) where deleted_at is null;
create index on events (stands_last, new_since desc) where deleted_at is null;
create index on events (event_date, created_at desc) where deleted_at is null;
create index on events (event_date, stands_last, event_time, id, ends_on) where deleted_at is null; -- what is coming, with what began earlier and goes on
create index on events (vibe_count desc) where deleted_at is null;
create index on events (author_id, created_at desc);
create index on events (category, event_date) where deleted_at is null;
create index on events using gin (categories);
create index on events (city, event_date) where deleted_at is null;
create index on events (lat, lon) where lat is not null and deleted_at is null;
create index on events (event_date) include (id, lat, lon, category, categories, vibe_count, going, by_newcomer, stands_last)
  where deleted_at is null and not auto_hidden and status = 'published';
create index on events (end_date) where end_date is not null;
create index on events (series_id, tour_stop_index) where series_id is not null;
create index on events using gin (app.event_words(title, venue_name, address, city, category, categories, description) gin_trgm_ops);
create index on events using gin (venue_name gin_trgm_ops);
create index on events using gin (to_tsvector('simple', coalesce(title,'') || ' ' || coalesce(venue_name,'') || ' ' || coalesce(city,'') || ' ' || coalesce(category,'') || ' ' || coalesce(description,'')));
create index on events (competition_id) where competition_id is not null;
create index on events (next_event_id) where next_event_id is not null;
create index on events (created_at) where by_newcomer;
create index on events (event_date) where stands_last and deleted_at is null and not auto_hidden;
create index events_to_repeat_idx on events (event_date)
  where is_recurring and next_event_id is null and status = 'published' and deleted_at is null;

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

-- That an event was deleted, or hidden with its host. Its own row is closed from then on, and with it the live feed of the pages that show it.
create table event_removals (
  event_id uuid primary key references events on delete cascade,
  by_moderators boolean not null default false,
  removed_at timestamptz not null default now()
);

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
  identity_mode text, -- privacy mode at the time
  created_at timestamptz not null default now(),
  answered_at timestamptz not null default now(), -- since when it says this
  unique (event_id, user_id)
);
create index on event_rsvps (event_id, status);
create index on event_rsvps (event_id, tier_id) include (status, user_id) where tier_id is not null;
create index on event_rsvps (user_id, created_at desc);
create index on event_rsvps (event_id, created_at desc) include (status);

-- One person waits for a place.
create table event_waitlist (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  tier_id text, -- waits in the line of this tier; null = for any place of the event
  joined_at timestamptz not null default now(),
  told_at timestamptz, -- when they heard of the place that is free now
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
  identity_mode text, -- in which it was given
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
  created_at timestamptz not null default now(), -- of a festival, when they first came
  checked_in_at timestamptz not null default now(), -- the last day's
  city text, -- from the event
  identity_mode text, -- of the answer, or of the evening when they hide by then
  unique (event_id, user_id)
);
create index on event_checkins (event_id, checked_in_at desc);
create index on event_checkins (user_id, created_at desc);

-- A keepsake of an event the user was at: it outlives the event.
create table event_stamps (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  event_id uuid references events on delete set null,
  title text,
  venue_name text,
  city text,
  category text,
  touched_down_at timestamptz, -- told to the owner alone; null = the door's word alone
  stamp_color text, -- from the event's category colour
  stamp_icon text,
  identity_mode text, -- privacy mode at the time
  created_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on event_stamps (user_id, created_at desc);
create index on event_stamps (user_id, touched_down_at desc) where touched_down_at is not null;
create index on event_stamps (event_id) where event_id is not null;

-- One emoji reaction of one person to one event; several keys a person are allowed.
create table event_reactions (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  -- What the app offers: made-up keys would count like any other.
  reaction_key text not null check (reaction_key = any ('{fire, heart, hype, wow, laugh, crown, gem, rocket, 100, wave, star, magic, electric, goat, clap, muscle,
    vibe, legend, drip, gang, real, growth, peace, mind, sad, pulse, drop, heat, eyes, confetti, skull, frost,
    alien, unicorn, comet, cosmic, mystic, erupt, storm, rainbow, boom, gold, respect, genius, bag, rock,
    angel, devilish, spooky, dragon, love_eyes, kiss, cool, party, sparkleheart, starstruck, pray, perfect,
    up, salute, wink, cheeky, hush, hmm, smirk, melt, butterfly, lion, wolf, bloom, moon, sun, cash, bullseye}')),
  identity_mode text, -- in which it was given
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
  body text not null check (btrim(body) <> ''),
  parent_id uuid references echoes on delete set null,
  likes integer not null default 0,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false -- a newcomer's: see app.leave_room
);
create index on echoes (event_id, stands_last, likes desc);
create index on echoes (event_id, created_at desc);
create index on echoes (parent_id, created_at);
create index on echoes (created_at desc) where event_id is null and parent_id is null;
create index on echoes (user_id, created_at desc);
create index on echoes (created_at desc) where not stands_last;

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
  review text,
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
  content text not null check (btrim(content) <> ''),
  vote_count integer not null default 1,
  is_live boolean not null default false,
  created_at timestamptz not null default now(),
  stands_last boolean not null default false -- a newcomer's: see app.leave_room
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
  created_at timestamptz not null default now(),
  stands_last boolean not null default false -- a newcomer's: see app.leave_room
);
create index on event_gallery (event_id, stands_last, like_count desc, created_at desc);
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
  identity_mode text, -- in which it was given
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
  created_at timestamptz not null default now(),
  stands_last boolean not null default false -- a newcomer's: see app.leave_room
);
create index on routes (join_count desc) where active and not stands_last;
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

-- Live feeds. Likes and reactions are none: a phone would ring when one certain person is at an event. Of a row that is deleted
-- listeners hear the key, and may choose by whatever the change stream still knows of it: where that says who was at which event,
-- it knows no more than the key.
alter publication supabase_realtime add table
  events, event_removals, event_rsvps, live_checkins, event_checkins, echoes, event_ratings, pulse_requests;

-- Rising events look at the latest days of two tables that grow in the order of time.
create index on event_rsvps (created_at) include (event_id) where status in ('going', 'maybe');
create index on event_vibes (created_at) include (event_id);

-- Nothing is open until a rule below opens it.
do $$
declare
  name text;
begin
  foreach name in array array[
    'events', 'event_removals', 'event_series', 'event_series_followers', 'event_rsvps', 'event_waitlist', 'ticket_tokens', 'event_vibes',
    'saved_events', 'live_checkins', 'event_checkins', 'event_stamps', 'event_reactions', 'event_crowd_votes',
    'event_followers', 'echoes', 'echo_likes', 'event_ratings', 'pulse_requests', 'pulse_votes', 'event_gallery',
    'event_gallery_likes', 'media_likes', 'event_views', 'event_reminders', 'event_traffic_routes', 'routes',
    'route_steps', 'route_joins']
  loop
    execute format('alter table public.%I enable row level security', name);
    execute format('revoke all on public.%I from public, anon, authenticated', name);
    execute format('grant all on public.%I to service_role', name);
  end loop;
end $$;

-- Helpers of this domain

-- Event dates and times are local texts of the one country the app serves.
create function app.local_time(p_at timestamptz default now()) returns timestamp
language sql stable
return p_at at time zone 'Africa/Johannesburg';

create function app.today() returns date
language sql stable
return app.local_time()::date;

-- Nights belong to the day on which they began: whoever asks about days that people spent, means this one.
create function app.night(p_at timestamptz default now()) returns date
language sql stable
return (app.local_time(p_at) - interval '5 hours')::date;

-- 'HH:MM' as a time; null for anything else.
create function app.clock(p_text text) returns time
language sql immutable
return case when p_text ~ '^([01]?[0-9]|2[0-3]):[0-5][0-9]' then substring(p_text, '^[0-9]+:[0-9]{2}')::time end;

create function app.event_start(p_event events) returns timestamptz
language sql stable
return (p_event.event_date + coalesce(app.clock(p_event.event_time), '20:00')) at time zone 'Africa/Johannesburg';

-- Until when people answer, arrive and are let in: the phones' `eventEnd`. Who names no end from 18:00 on dances until four;
-- earlier in the day it may last until midnight. An end that is not after the start lies on the next day. Each night of a
-- repeating event is an event of its own.
create function app.event_end(p_event events) returns timestamptz
language plpgsql stable set search_path = '' as $$
declare
  last_day date := greatest(p_event.end_date, p_event.event_date);
  starts_at time := coalesce(app.clock(p_event.event_time), '20:00');
  ends_at time := app.clock(p_event.end_time);
  local_end timestamp := coalesce(last_day + ends_at,
    last_day + case when starts_at >= '18:00' then interval '28 hours' else interval '24 hours' end);
begin
  if last_day = p_event.event_date and ends_at <= starts_at then
    local_end := local_end + interval '1 day';
  end if;
  return local_end at time zone 'Africa/Johannesburg';
end $$;

-- The day of its last minute.
create function app.last_day(p_event events) returns date
language sql stable
return app.local_time(app.event_end(p_event) - interval '1 minute')::date;

-- On the day itself, and before midnight already where it begins soon after.
create function app.door_opens(p_event events) returns timestamptz
language sql stable
return least(p_event.event_date::timestamp at time zone 'Africa/Johannesburg', app.event_start(p_event) - interval '2 hours');

-- A festival's guests arrive on each of its days, and anew at a night that was put off: whoever came before this moment isn't in yet.
-- What is over within 18 hours, or within a day by noon, is one night, whichever dates it has: else a copied ticket would open the door
-- again at five. An opening on Friday evening and the Saturday after it are two days. No new day begins in the morning on which the
-- last one ends.
create function app.day_began(p_event events, p_now timestamptz default now()) returns timestamptz
language plpgsql stable set search_path = '' as $$
declare
  day constant date := least(app.night(p_now), case
    when p_event.end_date > p_event.event_date and app.event_end(p_event) > least(app.event_start(p_event) + interval '1 day', greatest(
      app.event_start(p_event) + interval '18 hours', (p_event.event_date + interval '36 hours') at time zone 'Africa/Johannesburg'))
    then p_event.end_date - coalesce(app.clock(p_event.end_time) <= '06:00', false)::integer else p_event.event_date end);
begin
  return case
    when app.event_end(p_event) < p_now - interval '6 hours' then '-infinity' -- its door is closed, and all days count
    when day = p_event.event_date then app.door_opens(p_event)
    else (day + interval '5 hours') at time zone 'Africa/Johannesburg' end;
end $$;

create function app.was_earlier_day(p_event_id uuid, p_then timestamptz, p_now timestamptz default now()) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_then < app.day_began(e, p_now) from public.events e where e.id = p_event_id
$$;

-- The age that the organiser asks for, or that the text is rated. A rating of 13 is open to everybody; 0 = so is the event.
create function app.asked_age(p_event events) returns integer
language sql immutable
return coalesce(greatest(p_event.age_restriction, nullif(greatest(p_event.min_age, 13), 13), 0), 0);

-- Why somebody is too young for an event; null = they aren't. They themselves need a birthday for that, while the door, who
-- sees them, lets in whoever gave none and is told of them, not spoken to as them.
create function app.age_refusal(p_event events, p_guest uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  asked integer := app.asked_age(p_event);
  born date;
  once date; -- the latest birthday of the last 30 days
begin
  if asked = 0 then
    return null;
  end if;
  select p.birth_date, greatest(p.birth_date, (
    select max(f.birth_date) from app.former_birthdays f
    where f.user_id = p.id and f.changed_at > now() - interval '30 days'))
  into born, once from public.profiles p where p.id = p_guest;
  return case
    when born is null and p_guest = auth.uid() then format('this Yolv is %s+. Add your birthday on your profile first', asked)
    when app.years(born, null, null) < asked and p_guest <> auth.uid() then
      format('this Yolv is %s+, and by their profile this guest is younger', asked)
    when app.years(born, null, null) < asked then
      format('this Yolv is %s+. Add your birthday on your profile if this is a mistake', asked)
    when app.years(once, null, null) < asked then format('this Yolv is %s+, and a changed birthday counts after 30 days', asked)
  end;
end $$;

-- Complaints hold an event back until a moderator has looked, and may be wrong: its team goes on working there, and whoever is going
-- keeps their place. What a moderator removed, or left behind with its host, is gone for all.
create function app.is_held_back(p_event events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.auto_hidden and p_event.deleted_at is null
    and not exists (select from app.removed_people r where r.user_id = p_event.author_id);
end $$;

-- Whether somebody can answer, touch down or hold a ticket there: the event stands, and they are old enough.
create function app.require_standing(p_event_id uuid, p_guest uuid, p_at timestamptz default now()) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  event public.events;
  too_young text;
begin
  select * into event from public.events e where e.id = p_event_id;
  too_young := app.age_refusal(event, p_guest);
  if event.id is null or event.deleted_at is not null
    or event.auto_hidden and not (app.is_held_back(event) and app.is_going(event.id, p_guest)) then
    raise exception 'permission denied: this event is no longer here' using errcode = '42501';
  elsif event.status = 'cancelled' then
    raise exception 'permission denied: this event was cancelled' using errcode = '42501';
  elsif app.event_end(event) < p_at then
    raise exception 'permission denied: this event is over' using errcode = '42501';
  elsif too_young is not null then
    raise exception 'permission denied: %', too_young using errcode = '42501';
  end if;
end $$;

-- People are let in, and their tickets told, until six hours after the end: a night that goes well is longer than was said.
create function app.require_door(p_event_id uuid, p_guest uuid) returns void
language sql stable security definer set search_path = '' as $$
  select app.require_standing(p_event_id, p_guest, now() - interval '6 hours')
$$;

-- `before insert … execute function app.refuse_too_young('user_id', 'event_id')`: who may not answer an event takes no other
-- part in it. Further arguments lead on to the event, as in app.refuse_across_block. Its author and team work there.
create function app.refuse_too_young() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  person uuid := case tg_argv[0] when 'caller' then auth.uid() else (to_jsonb(new) ->> tg_argv[0])::uuid end;
  place uuid := app.end_of_way(to_jsonb(new), tg_argv[1:]);
  event public.events;
  too_young text;
begin
  select * into event from public.events e where e.id = place and app.asked_age(e) > 0;
  if found and not app.holds_event_role(place, array['co_host', 'moderator', 'scanner', 'vip_manager']) then
    too_young := app.age_refusal(event, person);
    if too_young is not null then
      raise exception 'permission denied: %', too_young using errcode = '42501';
    end if;
  end if;
  return new;
end $$;

-- Words about an event go on when it is over, and end when it is called off. Arguments lead to the event, as in
-- app.refuse_across_block; without any it stands in the row.
create function app.refuse_called_off() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  place uuid := app.end_of_way(to_jsonb(new), case tg_nargs when 0 then '{event_id}' else tg_argv[0:] end);
begin
  if exists (select from public.events e where e.id = place and (e.status <> 'published' or e.deleted_at is not null)) then
    raise exception 'permission denied: this event was called off' using errcode = '42501';
  end if;
  return new;
end $$;

-- Guards a client's writes (argument 1: columns with the value they start with; the others: columns fixed after
-- insert, besides id and created_at). What the client sent for them is ignored without an error.
create function app.keep_stored() returns trigger
language plpgsql set search_path = '' as $$
declare
  starts jsonb := tg_argv[0];
  stored jsonb;
begin
  if tg_op = 'INSERT' then
    return jsonb_populate_record(new, starts || jsonb_build_object('created_at', now()));
  end if;
  select jsonb_object_agg(kept.key, kept.value) into stored
  from jsonb_each(to_jsonb(old)) kept
  where kept.key in ('id', 'created_at') or starts ? kept.key or kept.key = any (tg_argv[1:]);
  return jsonb_populate_record(new, stored);
end $$;

-- Nobody leads a list of followers for good with a date of their own.
create trigger a_dated before insert on follows for each row when (app.is_client()) execute function app.keep_stored('{}');

-- Keeps a counter (arguments: its table, its column, the column that points there) by difference.
-- A parent that was deleted with its rows is not found, and nothing happens.
create function app.count_row() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  execute format('update public.%I set %2$I = %2$I + $1 where id = $2', tg_argv[0], tg_argv[1])
  using case when tg_op = 'INSERT' then 1 else -1 end,
    (to_jsonb(case when tg_op = 'INSERT' then new else old end) ->> tg_argv[2])::uuid;
  return null;
end $$;

-- For tables of rows at an event: its open pages hear of each change. The argument names the kind of news.
create function app.tell_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'DELETE' then
    perform app.note_news('event:' || old.event_id, tg_argv[0], old.id);
  else
    perform app.note_news('event:' || new.event_id, tg_argv[0], new.id);
  end if;
  return null;
end $$;

-- Events

grant select on events to anon, authenticated;
grant insert, update, delete on events to authenticated;
-- Everybody sees what is neither deleted nor held back; authors and admins see every row, and an event's team what is held back. Its
-- guests read their tickets alone (own_tickets): the rest may be what people complained about.
create policy read on events for select using (
  (deleted_at is null and not auto_hidden)
  or author_id = (select auth.uid())
  or (select app.is_admin())
  or id = any ((select app.team_event_ids())::uuid[]) and app.is_held_back(events));
create policy add on events for insert to authenticated with check (author_id = (select auth.uid()));
create policy change on events for update to authenticated using (author_id = (select auth.uid()));
create policy remove on events for delete to authenticated using (author_id = (select auth.uid()));

-- Counts, moderation and standing are the server's. Deleting is final, so nobody undoes a moderator's decision.
create function app.guard_event() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.vibe_count := 0;
    new.going := 0;
    new.rsvp_count := 0;
    new.reaction_count := 0;
    new.reactions_summary := null;
    new.echo_count := 0;
    new.here_count := 0;
    new.touchdown_count := 0;
    new.is_verified := false;
    new.is_sold_out := false;
    new.auto_hidden := false;
    new.by_newcomer := false;
    new.stands_last := false;
    new.host_integrity := null;
    new.first_date := null;
    new.regular_day := null;
    new.next_event_id := null;
    new.match_card := null;
    new.tour_stops := null;
    new.tour_cities := null;
    new.created_at := now();
  else
    new.id := old.id;
    new.author_id := old.author_id;
    new.vibe_count := old.vibe_count;
    new.going := old.going;
    new.rsvp_count := old.rsvp_count;
    new.reaction_count := old.reaction_count;
    new.reactions_summary := old.reactions_summary;
    new.echo_count := old.echo_count;
    new.here_count := old.here_count;
    new.touchdown_count := old.touchdown_count;
    new.is_verified := old.is_verified;
    new.is_sold_out := old.is_sold_out;
    new.full_tiers := old.full_tiers;
    new.auto_hidden := old.auto_hidden;
    new.by_newcomer := old.by_newcomer;
    new.stands_last := old.stands_last;
    new.auto_flagged := old.auto_flagged or new.auto_flagged;
    new.host_integrity := old.host_integrity;
    new.first_date := old.first_date;
    new.regular_day := old.regular_day;
    new.next_event_id := old.next_event_id;
    new.match_card := old.match_card;
    new.tour_stops := old.tour_stops;
    new.tour_cities := old.tour_cities;
    new.new_since := old.new_since;
    new.created_at := old.created_at;
    if old.deleted_at is not null then
      new.status := old.status;
      new.deleted_at := old.deleted_at;
    end if;
  end if;
  new.updated_at := now();
  return new;
end $$;
create trigger a_guard before insert or update on events
for each row when (app.is_client()) execute function app.guard_event();

-- Counted one after the other, so that many sent at once are many. An event sent again is no new one. Whoever enters a year's
-- programme in an evening would be all that others read in "For You": five are as new as they are, each further one a day older.
-- A tour is one card there, that of the stop around the reader: it counts once, and its stops stay together.
create function app.refuse_flood() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  posted integer;
  others integer;
begin
  perform from public.profiles p where p.id = new.author_id for no key update;
  if exists (select from public.events e where e.id = new.id) then
    return new;
  end if;
  select count(*), count(distinct coalesce(e.series_id, e.id)) filter (where (e.series_id = new.series_id) is not true)
  into posted, others
  from public.events e
  where e.author_id = new.author_id and e.created_at > now() - interval '1 day'
    and e.first_date is null; -- not the next nights of what repeats
  if posted >= 50 then
    raise exception 'permission denied: nobody posts more than 50 events a day' using errcode = '42501';
  end if;
  new.new_since := new.created_at - greatest(others - 4, 0) * interval '1 day';
  return new;
end $$;
create trigger b_flood before insert on events
for each row when (app.is_client()) execute function app.refuse_flood();

create function app.complete_event() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.user_id := new.author_id;
  new.age_min := new.age_restriction;
  new.ends_on := app.last_day(new);
  if tg_op = 'INSERT' then
    new.new_since := new.created_at;
  end if;
  if new.status = 'deleted' then
    new.deleted_at := coalesce(new.deleted_at, now());
  end if;
  if tg_op = 'INSERT' and new.host_integrity is null then
    select p.social_integrity_score into new.host_integrity from public.profiles p where p.id = new.author_id;
  end if;
  return new;
end $$;
create trigger b_complete before insert or update on events for each row execute function app.complete_event();

-- What is posted ends today or later, also what has been running, and lasts a year at most: advertisements would lead every day
-- to come.
create function app.refuse_odd_days() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.end_date > new.event_date + interval '1 year' then
    raise exception 'invalid input: an event lasts a year at most' using errcode = '22023';
  elsif tg_op = 'INSERT' and greatest(new.event_date, new.end_date) < app.today() and app.event_end(new) < now()
    and not exists (select from public.events e where e.id = new.id) then
    raise exception 'invalid input: that day is over already' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger c_days before insert or update of event_date, end_date on events
for each row when (app.is_client()) execute function app.refuse_odd_days();

-- What no evening can have. An end before the start is the next day's: only the days can't turn round.
create function app.refuse_nonsense() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.title := app.clean_name(new.title);
  new.venue_name := app.clean_name(new.venue_name);
  if new.title !~ '[0-9A-Za-z\u00C0-\u1FFF\u2C00-\u2DFF\u3040-\uD7FF\uF900-\uFDFF\uFE70-\uFEFC\uFF10-\uFFDC]' then
    raise exception 'invalid input: a title needs a letter or a digit' using errcode = '22023';
  elsif num_nulls(app.clock(new.event_time), app.clock(new.end_time)) > num_nulls(new.event_time, new.end_time) then
    raise exception 'invalid input: there is no such time' using errcode = '22023';
  elsif new.end_date < new.event_date then
    raise exception 'invalid input: an event ends after it begins' using errcode = '22023';
  elsif least(new.capacity, new.max_attendees, new.price_min, new.price_max) < 0
    or new.rsvp_tiers @? '$[*] ? (@.price < 0 || @.capacity < 0)' then
    raise exception 'invalid input: places and prices begin at 0' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger c_nonsense before insert or update of
  title, venue_name, event_date, event_time, end_date, end_time, capacity, max_attendees, price_min, price_max, rsvp_tiers on events
for each row execute function app.refuse_nonsense();

-- A secret headliner is kept away from everybody, the live feeds included, until enough people are going;
-- once shown it stays shown. A form that sends the row of blocks back changes nothing.
create function app.hide_secret_act() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  blocks constant text := '▓▓▓▓▓▓';
  shown boolean := new.going >= coalesce(nullif(new.secret_reveal_threshold, 0), 25);
begin
  if tg_op = 'INSERT' then
    -- An upsert comes by here before it finds the stored event, and once more as the update that it is.
    if exists (select from public.events e where e.id = new.id) then
      return new;
    end if;
    if new.secret_act = blocks or btrim(new.secret_act) = '' then
      new.secret_act := null;
    end if;
    if new.secret_act is not null then
      insert into app.event_secrets (event_id, secret_act) values (new.id, new.secret_act) on conflict do nothing;
      new.secret_act := case when shown then new.secret_act else blocks end;
    end if;
    return new;
  end if;
  if new.secret_act = blocks then
    new.secret_act := old.secret_act;
  end if;
  if new.secret_act is distinct from old.secret_act then
    delete from app.event_secrets where event_id = new.id;
    if btrim(new.secret_act) <> '' then
      insert into app.event_secrets (event_id, secret_act) values (new.id, new.secret_act);
      new.secret_act := case when shown then new.secret_act else blocks end;
    else
      new.secret_act := null;
    end if;
  elsif new.secret_act = blocks and shown then
    select secret_act into new.secret_act from app.event_secrets where event_id = new.id;
  end if;
  return new;
end $$;
create trigger c_secret_act before insert or update of secret_act, secret_reveal_threshold, going on events
for each row execute function app.hide_secret_act();

create function app.tell_new_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.author_id, 'new_event', new.id, 'event', new.title);
  return null;
end $$;
create trigger tell after insert on events
for each row when (new.status = 'published' and not new.auto_hidden) execute function app.tell_new_event();

-- Open pages hear that an event is gone.
create function app.follow_removal() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_removals (event_id, by_moderators) values (new.id, coalesce(auth.uid() <> old.author_id, false))
  on conflict do nothing;
  return null;
end $$;
create trigger follow_removal after update of status, deleted_at on events
for each row when (old.deleted_at is null and new.deleted_at is not null) execute function app.follow_removal();

-- Whichever way an event is called off, whoever counted on it hears of it. What is over needs no word. A night that is
-- off is off, also when nobody could be told.
create function app.tell_called_off() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.event_end(old) > now() is not false then
    perform app.withdraw_plans(old.id);
    if tg_op = 'DELETE' then
      perform app.tell('event_cancelled', old.id);
    else
      perform app.tell_guests('event_cancelled', new);
    end if;
  end if;
  return old;
exception when others then
  raise warning 'guests of event % could not be told: %', old.id, sqlerrm;
  perform set_config('app.untold_event', old.id::text, true);
  return old;
end $$;
create trigger tell_called_off after update of status, deleted_at on events for each row
when (old.status = 'published' and old.deleted_at is null and (new.status <> 'published' or new.deleted_at is not null))
execute function app.tell_called_off();
-- Not when an account takes its events along: its own answers are on their way out too.
create trigger tell_called_off_for_good before delete on events for each row
when (old.status = 'published' and old.deleted_at is null and old.author_id = auth.uid())
execute function app.tell_called_off();

create function app.tell_counts() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('event:' || new.id, 'counts');
  return null;
end $$;
create trigger tell_counts after update of going, rsvp_count, vibe_count, echo_count, here_count, touchdown_count on events
for each row when (
  (old.going, old.rsvp_count, old.vibe_count, old.echo_count, old.here_count, old.touchdown_count)
  is distinct from (new.going, new.rsvp_count, new.vibe_count, new.echo_count, new.here_count, new.touchdown_count))
execute function app.tell_counts();

-- A like is no news to everybody who has the app open: they listen to rows with something else new, and hear of the numbers
-- together, as the news 'counts' of 'events'.
create function app.mark_counted() returns trigger
language plpgsql set search_path = '' as $$
declare
  numbers constant text[] := array['vibe_count', 'going', 'rsvp_count', 'reaction_count', 'reactions_summary', 'echo_count',
    'here_count', 'touchdown_count', 'full_tiers', 'only_counted', 'updated_at'];
begin
  new.only_counted := to_jsonb(new) - numbers = to_jsonb(old) - numbers;
  return new;
end $$;
create trigger z_counted before update on events for each row execute function app.mark_counted();

create function app.tell_numbers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('events', 'counts', new.id);
  return null;
end $$;
create trigger tell_numbers after update on events for each row when (new.only_counted) execute function app.tell_numbers();

-- In a rush those that most people look at; the others' numbers come with the next read.
create function app.event_numbers(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(hit)), '[]') from (
    select e.id, e.vibe_count, e.going, e.rsvp_count, e.reaction_count, e.reactions_summary, e.echo_count, e.here_count,
      e.touchdown_count, e.full_tiers
    from public.events e
    where e.id = any (p_ids) and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
    order by e.vibe_count + e.going + e.here_count desc, e.id
    limit 80) hit
$$;
insert into app.news_kinds (topic, kind, every, news) values ('events', 'counts', '2 seconds', 'app.event_numbers($2)');

grant select on event_removals to anon, authenticated;
create policy read on event_removals for select using (true);

-- Tours

-- The id of a tour is made on the phone: its stops may be stored without it.
create function app.join_own() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.series_id is not null and (tg_op = 'INSERT' or new.series_id is distinct from old.series_id) and (
      exists (select from public.event_series s where s.id = new.series_id and s.creator_id <> new.author_id)
      or exists (select from public.events e where e.series_id = new.series_id and e.author_id <> new.author_id)) then
    raise exception 'permission denied: not your tour' using errcode = '42501';
  end if;
  if new.competition_id is not null and (tg_op = 'INSERT' or new.competition_id is distinct from old.competition_id)
    and exists (select from public.competitions c where c.id = new.competition_id and c.organizer_id <> new.author_id) then
    raise exception 'permission denied: not your competition' using errcode = '42501';
  end if;
  return new;
end $$;
-- Each stop knows how many there are: lists hold some of them.
create function app.count_stops() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if coalesce(old.series_id, new.series_id) is null then
    return null;
  end if;
  update public.events e set tour_stops = tour.stops, tour_cities = tour.cities
  from (
    select s.series_id, count(*) as stops, count(distinct nullif(lower(btrim(s.city)), '')) as cities
    from public.events s
    where s.series_id in (old.series_id, new.series_id) and s.status = 'published' and s.deleted_at is null and not s.auto_hidden
    group by s.series_id) tour
  where e.series_id = tour.series_id and (e.tour_stops, e.tour_cities) is distinct from (tour.stops, tour.cities);
  return null;
exception when deadlock_detected then -- another stop is changed at this moment: both changes stand, and the next one counts anew
  return null;
end $$;
create trigger count_stops after insert or delete or update of series_id, city, status, deleted_at, auto_hidden on events
for each row execute function app.count_stops();

create trigger b_join_own before insert or update of series_id, competition_id on events
for each row when (app.is_client()) execute function app.join_own();

create function app.keep_tour_of_others() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.events e where e.series_id = new.id and e.author_id <> new.creator_id) then
    raise exception 'permission denied: not your tour' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger keep_tour before insert or update on event_series
for each row when (app.is_client()) execute function app.keep_tour_of_others();

grant select on event_series to anon, authenticated;
grant insert, update, delete on event_series to authenticated;
-- A tour's name and words go with its last stop.
create policy read on event_series for select using (
  (select true from events e where e.series_id = event_series.id limit 1));
create policy own on event_series to authenticated
  using (creator_id = (select auth.uid())) with check (creator_id = (select auth.uid()));

grant select, insert, update, delete on event_series_followers to authenticated;
create policy own on event_series_followers to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy creator_reads on event_series_followers for select to authenticated
  using (app.shows_name(user_id)
    and exists (select from event_series s where s.id = series_id and s.creator_id = (select auth.uid())));

-- Answers

grant select, insert, update, delete on event_rsvps to authenticated;
-- Row by row, evenings are for friends and the event's team: in one request anybody else would have all of somebody's, or hear
-- when they arrive. What was done in hiding isn't read by friends either, and whoever has blocked one of the team has an alias at its door.
create policy read on event_rsvps for select to authenticated using (
  user_id = (select auth.uid())
  or event_id = any ((select app.team_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[])
  or user_id = any ((select app.open_friend_ids())::uuid[]) and coalesce(identity_mode, 'public') = 'public');
create policy add on event_rsvps for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_rsvps for update to authenticated using (user_id = (select auth.uid()));
create policy remove on event_rsvps for delete to authenticated using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on event_rsvps
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');

-- One person's answers follow each other from the first moment: an insert locks the event before the stored answer, an
-- update the other way round, and two of them at once would wait for each other.
create function app.answer_in_turn() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended('answers ' || auth.uid(), 0));
  return null;
end $$;
create trigger answer_in_turn before insert or update or delete on event_rsvps
for each statement execute function app.answer_in_turn();

-- Places that nobody has taken, of the event or of one of its tiers. Null without a limit; none in a tier that is gone or was
-- closed by the host.
-- Who asks for a tier is not in their own way.
create function app.places_left(p_event public.events, p_tier_id text default null, p_guest uuid default null) returns integer
language plpgsql stable security definer set search_path = '' as $$
declare
  tier jsonb;
begin
  if p_tier_id is null then
    return case when p_event.is_sold_out then 0
      else coalesce(nullif(p_event.max_attendees, 0), nullif(p_event.capacity, 0)) - p_event.going end;
  end if;
  select t into tier
  from jsonb_array_elements(case jsonb_typeof(p_event.rsvp_tiers) when 'array' then p_event.rsvp_tiers else '[]' end) t
  where t ->> 'id' = p_tier_id;
  return case when tier is null or tier ->> 'sold_out' = 'true' then 0
    else nullif(substring(tier ->> 'capacity', '^[0-9]{1,9}')::integer, 0) - (
      select count(*) from public.event_rsvps a
      where a.event_id = p_event.id and a.tier_id = p_tier_id and a.status in ('going', 'maybe')
        and a.user_id is distinct from p_guest) end;
end $$;

-- Cards, filters and pages tell no price at which nobody gets in any more. So an event notes when a tier is full, closed by its host or
-- free again, and not each answer.
create function app.note_full_tiers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.full_tiers := array(
    select t ->> 'id' from jsonb_array_elements(case jsonb_typeof(new.rsvp_tiers) when 'array' then new.rsvp_tiers else '[]' end) t
    where t ->> 'id' is not null and app.places_left(new, t ->> 'id') <= 0);
  return new;
end $$;
create trigger e_full_tiers before insert or update of rsvp_tiers on events for each row execute function app.note_full_tiers();

create function app.note_full_tier(p_event_id uuid, p_tier_id text) returns void
language sql volatile security definer set search_path = '' as $$
  update public.events e
  set full_tiers = case when p_tier_id = any (e.full_tiers) then array_remove(e.full_tiers, p_tier_id) else e.full_tiers || p_tier_id end
  where e.id = p_event_id and (app.places_left(e, p_tier_id) <= 0) <> (p_tier_id = any (e.full_tiers))
$$;

-- Whom its author has let in or invited, who came through the door or works there is known at an event.
create function app.is_known_at(p_user uuid, p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_let_in(p_event.author_id, p_user)
    or exists (select from public.event_checkins c where c.event_id = p_event.id and c.user_id = p_user)
    or exists (select from public.event_roles r where r.event_id = p_event.id and r.user_id = p_user)
    or exists (
      select from public.notifications n
      where n.recipient_id = p_user and n.type = 'event_invite' and n.event_id = p_event.id);
end $$;

-- Newcomers whom nobody at the event knows could all be the same person. So they leave room for others: half of the places that others
-- have not taken, and half of what is read there. Where a newcomer invites, or the author opened the event to them, all are welcome.
-- Without an event it is about the whole city.
create function app.is_stranger_at(p_user uuid, p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.by_newcomer is not true and p_event.welcomes_newcomers is not true and app.is_newcomer(p_user)
    and (p_event.id is null or p_event.author_id <> p_user and not app.is_known_at(p_user, p_event));
end $$;

-- How many of the event's places, or of a tier's, are left for strangers. Null without a limit.
create function app.strangers_places(p_event public.events, p_tier_id text default null) returns integer
language plpgsql stable security definer set search_path = '' as $$
declare
  free constant integer := app.places_left(p_event, p_tier_id);
  taken integer; -- by newcomers
begin
  if free is null or free <= 0 then
    return free;
  end if;
  select count(*) into taken
  from public.event_rsvps a join public.profiles p on p.id = a.user_id
  where a.event_id = p_event.id and p.created_at > now() - interval '3 days'
    and case when p_tier_id is null then a.status = 'going' else a.tier_id = p_tier_id and a.status in ('going', 'maybe') end;
  return greatest((free + taken) / 2 - taken, 0);
end $$;

-- Who has been let in uses their place until the event ends, of a festival on that day.
create function app.uses_place(p_event public.events, p_guest uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.status <> 'cancelled' and (now() between app.door_opens(p_event) and app.event_end(p_event)) is true and exists (
    select from public.event_checkins c
    where c.event_id = p_event.id and c.user_id = p_guest and c.checked_in_at >= app.day_began(p_event));
end $$;

-- And stays in the tier that the door has read, and taken the money for.
create function app.keeps_tier(p_event public.events, p_guest uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.event_rsvps a
    where a.event_id = p_event.id and a.user_id = p_guest and a.status = 'going' and a.tier_id is not null)
    and app.uses_place(p_event, p_guest);
end $$;

-- Could whoever waits take a place? Not if they have left the app or are blocked, are too young since the limit was raised, or are
-- inside with another one.
create function app.may_take_place(p_person public.profiles, p_event public.events) returns boolean
language sql stable
return p_person.deleted_at is null and not app.is_blocked(p_person.id, p_event.author_id)
  and (app.years(p_person.birth_date, null, null) < app.asked_age(p_event)) is not true
  and not app.keeps_tier(p_event, p_person.id);

-- Does somebody wait for a place that others could take?
create function app.waits_as_stranger(p_wait public.event_waitlist) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e join public.profiles p on p.id = p_wait.user_id and app.may_take_place(p, e)
    where e.id = p_wait.event_id and p_wait.left_at is null and app.is_stranger_at(p_wait.user_id, e)
      and least(app.places_left(e), case when p_wait.tier_id is not null then app.places_left(e, p_wait.tier_id) end) > 0);
end $$;

-- At how many coming events with limited places somebody holds one.
create function app.places_held(p_user uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select count(*) from public.event_rsvps a join public.events e on e.id = a.event_id
    where a.user_id = p_user and a.status = 'going' and e.status = 'published' and e.deleted_at is null
      and coalesce(e.ends_on, app.today()) >= app.today() and (a.tier_id is not null or app.places_left(e) is not null));
end $$;

-- Is what is free left to those who were told of it? Everybody may be quicker, but not whoever has changed their mind three times that
-- day: those who wait would be rung all night for a place that is gone when they look.
create function app.is_promised(p_event public.events, p_guest uuid, p_tier_id text default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.used(p_guest::text, 'changed answer ' || p_event.id, '1 day') >= 3
    and app.places_left(p_event, p_tier_id, p_guest) between 1 and (
      select case when bool_or(w.user_id = p_guest) then 0 else count(*) end from public.event_waitlist w -- they were told as well
      where w.event_id = p_event.id and w.left_at is null and app.has_offer(w)
        and case when p_tier_id is null then not app.is_going(p_event.id, w.user_id) else w.tier_id = p_tier_id end);
end $$;

-- Places are given out one at a time: the event row is locked until the answer is stored and counted.
create function app.take_place() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  held record; -- the stored answer, which an upsert is about to change
begin
  select * into event from public.events e where e.id = new.event_id for no key update;
  if event.author_id = new.user_id then
    raise exception 'permission denied: organisers do not answer their own events' using errcode = '42501';
  end if;
  select a.status, a.tier_id into held
  from public.event_rsvps a where a.event_id = new.event_id and a.user_id = new.user_id;

  if auth.uid() = new.user_id and new.status in ('going', 'maybe')
    and (new.status, new.tier_id) is distinct from (held.status, held.tier_id) then
    perform app.require_standing(new.event_id, new.user_id);
  end if;
  if new.status = 'going' and held.status is distinct from 'going' and app.places_left(event) <= 0 then
    raise exception 'permission denied: this event is full' using errcode = '42501';
  elsif new.status = 'going' and held.status is distinct from 'going' and app.is_promised(event, new.user_id)
    or new.status in ('going', 'maybe') and new.tier_id is not null
      and (held.tier_id is distinct from new.tier_id or held.status not in ('going', 'maybe'))
      and app.is_promised(event, new.user_id, new.tier_id)
  then
    raise exception 'permission denied: you gave your place back, and somebody who waits was told of it' using errcode = '42501';
  elsif new.status = 'going' and held.status is distinct from 'going' and auth.uid() = new.user_id
    and (app.places_left(event) is not null or new.tier_id is not null) and app.is_newcomer(new.user_id)
    and app.places_held(new.user_id) >= 3 and not app.is_known_at(new.user_id, event)
  then
    raise exception 'permission denied: new accounts take places at three events, and at more after three days'
      using errcode = '42501';
  elsif auth.uid() = new.user_id and app.is_stranger_at(new.user_id, event) and (
    new.status = 'going' and held.status is distinct from 'going' and app.strangers_places(event) = 0
    or new.status in ('going', 'maybe') and new.tier_id is not null
      and (held.tier_id is distinct from new.tier_id or held.status not in ('going', 'maybe'))
      and app.places_left(event, new.tier_id) > 0 and app.strangers_places(event, new.tier_id) = 0)
  then
    raise exception 'permission denied: new members have taken their half of the free places'
      using errcode = '42501';
  end if;

  -- Whoever comes after all books anew: one who had tapped a dear tier by mistake would have it again.
  if new.status = 'not_going' then
    new.tier_id := null;
  end if;
  if new.tier_id is null or new.status not in ('going', 'maybe')
    or (held.tier_id = new.tier_id and held.status in ('going', 'maybe')) then
    return new;
  end if;
  if app.places_left(event, new.tier_id, new.user_id) <= 0 then
    if tg_op = 'UPDATE' and old.tier_id = new.tier_id then
      new.tier_id := null; -- comes back without asking for the old tier, which is gone by now
    else
      raise exception 'permission denied: this tier is full' using errcode = '42501';
    end if;
  end if;
  return new;
end $$;
create trigger b_place before insert or update on event_rsvps for each row execute function app.take_place();

-- Given back, the place of somebody who is inside would let in one friend after the other at a full event, and one in a cheaper tier
-- as many at its price.
create function app.keep_used_place() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.events e
    where e.id = old.event_id and (old.tier_id is not null or app.places_left(e) is not null) and app.uses_place(e, old.user_id))
  then
    raise exception 'permission denied: you were let in, so your place stays taken' using errcode = '42501';
  end if;
  return coalesce(new, old);
end $$;
create trigger b_used before update on event_rsvps for each row
when (app.is_client() and old.status = 'going' and (new.status <> 'going' or old.tier_id <> coalesce(new.tier_id, '')))
execute function app.keep_used_place();
create trigger b_used_gone before delete on event_rsvps for each row when (app.is_client() and old.status = 'going')
execute function app.keep_used_place();

-- Who answered in hiding stays hidden there, also after showing up again.
create function app.keep_mode() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' and new.status = old.status then
    new.identity_mode := old.identity_mode;
  else
    select p.identity_mode into new.identity_mode from public.profiles p where p.id = new.user_id;
  end if;
  return new;
end $$;
create trigger c_mode before insert on event_rsvps for each row execute function app.keep_mode();
create trigger c_mode_change before update on event_rsvps for each row when (app.is_client()) execute function app.keep_mode();

-- An answer that waited on a phone without a connection gives way to one that another phone gave since.
create function app.time_answer() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.answered_at := case when tg_op = 'UPDATE' and (new.status, new.tier_id) is not distinct from (old.status, old.tier_id)
    then old.answered_at else now() end;
  return new;
end $$;
create trigger d_time before insert or update on event_rsvps for each row when (app.is_client()) execute function app.time_answer();

create function app.count_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more_going integer := coalesce((new.status = 'going')::integer, 0) - coalesce((old.status = 'going')::integer, 0);
  more_answers integer := coalesce((new.status in ('going', 'maybe'))::integer, 0)
    - coalesce((old.status in ('going', 'maybe'))::integer, 0);
begin
  if more_going <> 0 or more_answers <> 0 then
    update public.events e set going = e.going + more_going, rsvp_count = e.rsvp_count + more_answers,
      stands_last = e.stands_last and (more_answers <= 0 or app.is_newcomer(new.user_id))
    where e.id = coalesce(new.event_id, old.event_id);
  end if;
  if more_going = 1 then
    perform app.add_activity(new.user_id, 'rsvp_going', e.id, 'event', e.title)
    from public.events e where e.id = new.event_id;
  elsif more_going = -1 then
    -- "Is going to" is true no longer. Where the event itself goes, nobody needs to be asked one by one.
    delete from public.activity_feed a
    where a.actor_id = old.user_id and a.action_type = 'rsvp_going' and a.target_id = old.event_id
      and exists (select from public.events e where e.id = old.event_id);
  end if;
  return null;
end $$;
create trigger count_answer after insert or update or delete on event_rsvps
for each row execute function app.count_answer();

grant select, insert, update, delete on event_waitlist to authenticated;
create policy own on event_waitlist to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy managers_read on event_waitlist for select to authenticated
  using (event_id = any ((select app.managed_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[]));

-- The place in the line is the server's time. Who left and joins again, or changes the line, starts at the back.
create function app.queue_up() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    delete from public.event_waitlist w
    where w.event_id = new.event_id and w.user_id = new.user_id
      and (w.left_at is not null or w.tier_id is distinct from new.tier_id);
    new.left_at := null;
    new.told_at := null;
    new.joined_at := now();
    return new;
  end if;
  new.event_id := old.event_id;
  new.tier_id := old.tier_id;
  new.joined_at := old.joined_at;
  if old.left_at is not null and new.left_at is null then
    new.joined_at := now();
    new.told_at := null;
  elsif app.is_client() then
    new.told_at := old.told_at;
  end if;
  return new;
end $$;
create trigger queue_up before insert or update on event_waitlist for each row execute function app.queue_up();

-- Nobody waits for a place that they couldn't take: each is told of a free one, and holds it up for an hour.
create function app.refuse_idle_wait() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_standing(new.event_id, new.user_id);
  if exists (select from public.events e where e.id = new.event_id and e.author_id = new.user_id) then
    raise exception 'permission denied: organisers do not answer their own events' using errcode = '42501';
  elsif exists (select from public.events e where e.id = new.event_id and app.keeps_tier(e, new.user_id)) then
    raise exception 'permission denied: you were let in, so your place stays taken' using errcode = '42501';
  elsif exists (
    select from public.event_rsvps a
    where a.event_id = new.event_id and a.user_id = new.user_id and a.status = 'going' and coalesce(new.tier_id = a.tier_id, new.tier_id is null))
  then
    raise exception 'permission denied: you have that place already' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger b_standing before insert on event_waitlist
for each row when (app.is_client()) execute function app.refuse_idle_wait();
create trigger tell after insert or delete or update of left_at on event_waitlist
for each row when (pg_trigger_depth() = 0) execute function app.tell_change('places');

-- Nobody waits for who has left the app.
create function app.has_offer(p_wait public.event_waitlist) returns boolean
language sql stable
return p_wait.told_at > now() - interval '1 hour'
  and exists (select from public.profiles p where p.id = p_wait.user_id and p.deleted_at is null);

-- Whoever is first in line hears of a place that is free, and has an hour before the next one hears of the same place.
-- Once it is taken, those who came too late stand in the line where they stood. Whoever is going and waits for a better tier needs no
-- other place, also when the event is full or its free places are promised.
create function app.offer_places(p_event_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  line record;
  is_full boolean;
  free integer; -- that nobody has heard of yet, in the whole event
  places integer;
  for_strangers integer;
  told uuid[];
  is_left boolean := false; -- a place that nobody in line could be told of
  host_heard timestamptz;
begin
  if not exists (select from public.event_waitlist w where w.event_id = p_event_id and w.left_at is null) then
    return;
  end if;
  select * into event from public.events e
  where e.id = p_event_id and e.status = 'published' and e.deleted_at is null and not e.auto_hidden for no key update;
  if not found or app.event_end(event) < now() then
    return;
  end if;
  is_full := (app.places_left(event) <= 0) is true;
  free := app.places_left(event) - (
    select count(*) from public.event_waitlist w
    where w.event_id = p_event_id and w.left_at is null and app.has_offer(w) and not app.is_going(p_event_id, w.user_id));
  for line in
    select w.tier_id, count(*) filter (where app.has_offer(w) and (not is_full or app.is_going(p_event_id, w.user_id))) as lately
    from public.event_waitlist w
    where w.event_id = p_event_id and w.left_at is null
    group by w.tier_id
    order by min(w.joined_at)
  loop
    places := app.places_left(event, line.tier_id);
    if is_full or places <= 0 then
      update public.event_waitlist w set told_at = null
      where w.event_id = p_event_id and w.tier_id is not distinct from line.tier_id and w.told_at is not null
        and (places <= 0 or not app.is_going(p_event_id, w.user_id));
      continue when places <= 0;
    end if;
    places := least(places - line.lately, case when free > 0 then free end);
    continue when places <= 0;
    for_strangers := least(case when free > 0 then app.strangers_places(event) end,
      case when line.tier_id is not null then app.strangers_places(event, line.tier_id) end);
    with waiting as materialized (
      select w.id, w.joined_at, w.told_at,
        p.created_at > now() - interval '3 days' and app.is_stranger_at(w.user_id, event) as is_stranger
      from public.event_waitlist w join public.profiles p on p.id = w.user_id and app.may_take_place(p, event)
      where w.event_id = p_event_id and w.tier_id is not distinct from line.tier_id
        and w.left_at is null and (w.told_at is null or w.told_at > now() - interval '1 hour')
        and ((free > 0) is not false or app.is_going(p_event_id, w.user_id))
    ), ranked as (
      select w.*, row_number() over (partition by w.is_stranger order by w.told_at, w.joined_at, w.id) as place from waiting w
    ), next as (
      update public.event_waitlist w set told_at = now()
      where w.id in (
        select first.id from ranked first
        where first.told_at is null and (not first.is_stranger or (first.place <= for_strangers) is not false)
        order by first.joined_at, first.id
        limit places)
      returning w.user_id)
    select array_agg(next.user_id) into told from next;
    if told is not null then
      free := free - cardinality(told);
      perform app.tell('waitlist', p_event_id, null, told);
    end if;
    is_left := is_left or places > coalesce(cardinality(told), 0);
  end loop;
  -- It is kept from strangers, who may have come to the line while all was full: the host may know them. Of each they hear once, and
  -- of who came after that a day later: this is asked every minute, and a new date would ring them at midnight.
  if is_left and (free > 0) is not false then
    select max(n.created_at) into host_heard
    from (
      select n.event_id, n.type, n.created_at from public.notifications n
      union all
      select t.event_id, t.type, t.created_at from app.thrown_notices t) n
    where n.event_id = p_event_id and n.type = 'newcomers';
    if (host_heard > now() - interval '1 day') is not true and exists (
      select from public.event_waitlist w
      where w.event_id = p_event_id and (w.joined_at <= host_heard) is not true
        and app.has_offer(w) is not true and app.waits_as_stranger(w)) then
      perform app.tell('newcomers', p_event_id);
    end if;
  end if;
end $$;

-- Who has the place they waited for leaves the line, and who doesn't come leaves them all: each free place would be held for them for
-- an hour. A place given back goes to the next.
create function app.follow_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  answered uuid := coalesce(new.event_id, old.event_id);
  has_left boolean;
begin
  delete from public.event_waitlist w
  where w.event_id = new.event_id and w.user_id = new.user_id
    and (new.status = 'going' and (w.tier_id is null or w.tier_id = new.tier_id)
      or new.status = 'not_going' and old.status is distinct from 'not_going');
  has_left := found;
  if old.user_id = auth.uid() and (old.status = 'going' or old.status = 'maybe' and old.tier_id is not null)
    and (old.status, old.tier_id) is distinct from (new.status, new.tier_id)
    and (new.status, new.tier_id) is distinct from ('going', old.tier_id) -- takes it again, and gives nothing back
    and exists (select from public.event_waitlist w where w.event_id = answered and w.left_at is null) then
    perform app.use_up(old.user_id::text, 'changed answer ' || answered, '1 day');
  end if;
  perform app.note_full_tier(answered, changed.tier_id)
  from (select old.tier_id union select new.tier_id) changed where changed.tier_id is not null;
  perform app.offer_places(answered);
  -- The numbers of the whole event stand in its row, which is live by itself.
  if has_left or coalesce(new.tier_id, old.tier_id) is not null then
    perform app.note_news('event:' || answered, 'places');
  end if;
  return null;
end $$;
create trigger follow_answer after insert or update or delete on event_rsvps
for each row execute function app.follow_answer();
create trigger tell_own_devices after delete on event_rsvps for each row execute function app.tell_own_devices();

-- What somebody had answered who has left the app, or was removed by a moderator.
create table app.answers_of_gone (
  answer_id uuid primary key references event_rsvps on delete cascade,
  status text not null
);

-- An empty chair helps nobody who waits for one: whoever is gone holds no place, and their ticket opens no door. Should they come back
-- they have it again, if there is still room. Who has been let in is there.
create function app.settle_places() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  answer record;
begin
  -- As if they answered themselves (app.answer_in_turn).
  perform pg_advisory_xact_lock(hashtextextended('answers ' || new.id, 0));
  for answer in
    select a.id, a.status, gone.status as former
    from public.event_rsvps a join public.events e on e.id = a.event_id left join app.answers_of_gone gone on gone.answer_id = a.id
    where a.user_id = new.id and e.deleted_at is null and (app.event_end(e) > now() - interval '6 hours') is not false
      and not exists (select from public.event_checkins c where c.event_id = a.event_id and c.user_id = a.user_id)
    order by a.event_id
  loop
    if new.deleted_at is null then
      begin
        update public.event_rsvps a set status = answer.former
        where a.id = answer.id and a.status = 'cancelled' and answer.former is not null;
      exception when insufficient_privilege then
        null; -- full by now, or not for them any more
      end;
    elsif answer.status in ('going', 'maybe') then
      insert into app.answers_of_gone values (answer.id, answer.status)
      on conflict (answer_id) do update set status = excluded.status;
      update public.event_rsvps a set status = 'cancelled' where a.id = answer.id;
    end if;
  end loop;
  if new.deleted_at is null then
    delete from app.answers_of_gone gone using public.event_rsvps a where a.id = gone.answer_id and a.user_id = new.id;
  end if;
  return null;
end $$;
create trigger settle_places after update of deleted_at on profiles
for each row when ((old.deleted_at is null) <> (new.deleted_at is null)) execute function app.settle_places();

create function app.open_tiers(p_tiers jsonb) returns text[]
language sql immutable
return array(
  select t ->> 'id' from jsonb_array_elements(case jsonb_typeof(p_tiers) when 'array' then p_tiers else '[]' end) t
  where t ->> 'sold_out' is distinct from 'true');

create function app.follow_more_places() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  former constant text[] := app.open_tiers(old.rsvp_tiers);
  present constant text[] := app.open_tiers(new.rsvp_tiers);
  in_vain uuid[];
begin
  -- What somebody read of their tier is no longer true when its host has closed it, or opened it again.
  if former <> present then
    delete from public.notifications n using public.event_waitlist w
    where n.event_id = new.id and n.type = 'waitlist' and n.recipient_id = w.user_id and w.event_id = new.id
      and (w.tier_id = any (former)) <> (w.tier_id = any (present));
  end if;
  perform app.offer_places(new.id);
  -- Nobody waits in vain for a place in a tier that is closed.
  if former <> present and new.status = 'published' and new.deleted_at is null and (app.event_end(new) > now()) is not false then
    in_vain := array(
      select w.user_id from public.event_waitlist w
      where w.event_id = new.id and w.left_at is null and w.tier_id = any (former) and w.tier_id <> all (present));
    if in_vain <> '{}' and app.use_up(new.id::text, 'ends lines', '1 day') <= 10 then -- not all night long, nor does opening it again (app.tell)
      perform app.tell('waitlist', new.id, null, in_vain);
    end if;
  end if;
  return null;
end $$;
create trigger follow_more_places after update of capacity, max_attendees, is_sold_out, rsvp_tiers, welcomes_newcomers on events
for each row when ((old.capacity, old.max_attendees, old.is_sold_out, old.rsvp_tiers, old.welcomes_newcomers)
  is distinct from (new.capacity, new.max_attendees, new.is_sold_out, new.rsvp_tiers, new.welcomes_newcomers))
execute function app.follow_more_places();

grant select, insert, update on ticket_tokens to authenticated;
create policy read on ticket_tokens for select to authenticated
  using (user_id = (select auth.uid()) or app.can_scan_event(event_id));
create policy add on ticket_tokens for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on ticket_tokens for update to authenticated using (app.can_scan_event(event_id));

-- A ticket follows its answer whatever was sent, can't be guessed, and is used once.
create function app.issue_ticket() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    select a.user_id, a.event_id into new.user_id, new.event_id
    from public.event_rsvps a where a.id = new.rsvp_id and a.status = 'going' and a.user_id = coalesce(auth.uid(), a.user_id);
    if not found then
      raise exception 'permission denied: a ticket needs a going answer' using errcode = '42501';
    end if;
    perform app.require_standing(new.event_id, new.user_id);
    new.token_str := encode(extensions.gen_random_bytes(16), 'hex');
    new.used := false;
    new.created_at := now();
    return new;
  end if;
  old.used := old.used or new.used;
  return old;
end $$;
create trigger issue before insert or update on ticket_tokens for each row execute function app.issue_ticket();

-- Likes and saved events

-- Others are told how many, never who: everybody's likes, row by row, would be their evenings.
grant select, insert, delete on event_vibes to authenticated;
create policy own on event_vibes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before insert on event_vibes
for each row when (app.is_client()) execute function app.keep_stored('{}');

create function app.refuse_own_vibe() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.events e where e.id = new.event_id and e.author_id = new.user_id) then
    raise exception 'permission denied: nobody likes the own event' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger b_not_own before insert on event_vibes for each row execute function app.refuse_own_vibe();
create trigger count_row after insert or delete on event_vibes
for each row execute function app.count_row('events', 'vibe_count', 'event_id');

create function app.tell_vibe() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.user_id, 'vibe_sent', e.id, 'event', e.title)
  from public.events e where e.id = new.event_id;
  return null;
end $$;
create trigger tell after insert on event_vibes for each row execute function app.tell_vibe();

grant select, insert, update, delete on saved_events to authenticated;
create policy own on saved_events to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Touch Downs: one's own word, with one's own privacy

grant select, insert, update, delete on live_checkins to authenticated;
-- Friends and the event's team see who is there tonight, not where somebody used to be: functions answer for earlier days.
create policy read on live_checkins for select to authenticated using (
  user_id = (select auth.uid())
  or checked_in_at > now() - interval '24 hours' and coalesce(identity_mode, 'public') = 'public' and (
    user_id = any ((select app.open_friend_ids())::uuid[])
    or event_id = any ((select app.team_event_ids())::uuid[]) and app.shows_whereabouts(user_id)));
create policy add on live_checkins for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on live_checkins for update to authenticated using (user_id = (select auth.uid()));
create policy remove on live_checkins for delete to authenticated using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on live_checkins
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');

-- A Touch Down counts from when the door opens until the event's end, by the time of the tap, which a phone without a
-- connection tells up to a day later. Phones allow 2 km with a finer position than the one they send.
create function app.require_presence(p_touchdown public.live_checkins) returns void
language plpgsql stable security definer set search_path = '' as $$
declare
  event public.events;
begin
  perform app.require_standing(p_touchdown.event_id, p_touchdown.user_id, p_touchdown.checked_in_at);
  select * into event from public.events e where e.id = p_touchdown.event_id;
  if p_touchdown.checked_in_at < app.door_opens(event) then
    raise exception 'permission denied: this event has not begun' using errcode = '42501';
  elsif p_touchdown.checked_in_at < now() - interval '24 hours' then
    raise exception 'permission denied: this Touch Down is more than a day old' using errcode = '42501';
  elsif num_nulls(event.lat, event.lon, p_touchdown.lat, p_touchdown.lon) = 0
    and app.distance_km(event.lat, event.lon, p_touchdown.lat, p_touchdown.lon) > 3 then
    raise exception 'permission denied: you need to be at the venue to Touch Down' using errcode = '42501';
  end if;
end $$;

-- Positions are stored to about 1 km, and not at all while the person is hidden, or where the event itself has no place: those who
-- touch down at a stream do so at home.
create function app.settle_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.checked_in_at := least(coalesce(new.checked_in_at, now()), now());
  -- The stricter mode counts: a phone without a connection doesn't know that its owner went into hiding on another one.
  if new.identity_mode is null or new.identity_mode not in ('public', 'ghost', 'celebrity')
    or new.identity_mode <> 'ghost' and new.user_id = auth.uid() and (tg_op = 'INSERT' or new.checked_in_at > old.checked_in_at) then
    select case when new.identity_mode = 'celebrity' and p.identity_mode <> 'ghost' then 'celebrity' else p.identity_mode end
    into new.identity_mode from public.profiles p where p.id = new.user_id;
  end if;
  -- It waited on a phone while its owner disappeared: it no longer says where they are.
  if (tg_op = 'INSERT' or new.checked_in_at > old.checked_in_at) and exists (
    select from public.profiles p
    where p.id = new.user_id and new.checked_in_at <= (p.before_panic ->> 'at')::timestamptz
  ) then
    return null;
  end if;
  if auth.uid() = new.user_id
    and (tg_op = 'INSERT' or (new.checked_in_at, new.lat, new.lon) is distinct from (old.checked_in_at, old.lat, old.lon)) then
    perform app.require_presence(new);
  end if;
  if new.expires_at is not null then
    select least(new.expires_at, app.event_end(e) + interval '1 day') into new.expires_at
    from public.events e where e.id = new.event_id;
  end if;
  if app.is_out_in_the_open(new.user_id, new.identity_mode)
    and exists (select from public.events e where e.id = new.event_id and num_nulls(e.lat, e.lon) = 0) then
    new.lat := round(new.lat::numeric, 2);
    new.lon := round(new.lon::numeric, 2);
  else
    new.lat := null;
    new.lon := null;
  end if;
  return new;
end $$;
create trigger b_settle before insert or update on live_checkins
for each row execute function app.settle_touchdown();

-- One on a later day, after the first has run out, or by somebody who is back from another place, takes the place of the first. It is
-- its owner's to change, as their own rights have it.
create function app.touch_down_again() returns trigger
language plpgsql set search_path = '' as $$
begin
  update public.live_checkins c
  set (checked_in_at, expires_at, lat, lon, identity_mode) = (new.checked_in_at, new.expires_at, new.lat, new.lon, new.identity_mode)
  where c.event_id = new.event_id and c.user_id = new.user_id
    and (app.was_earlier_day(c.event_id, c.checked_in_at, new.checked_in_at)
      or new.checked_in_at > app.here_until(c.checked_in_at, c.expires_at) or exists (
      select from public.live_checkins away
      where away.user_id = c.user_id and away.checked_in_at > c.checked_in_at and away.checked_in_at < new.checked_in_at));
  return case when not found then new end;
end $$;
-- Behind those that refuse somebody.
create trigger a_z_again before insert on live_checkins for each row execute function app.touch_down_again();

-- The first Touch Down of each day, once a later one has taken its place: by it people are found whom somebody lost sight of that day
-- (who_was_there).
create table app.earlier_touchdowns (
  event_id uuid,
  user_id uuid,
  day date,
  checked_in_at timestamptz not null,
  identity_mode text,
  primary key (event_id, user_id, day),
  foreign key (event_id, user_id) references live_checkins (event_id, user_id) on delete cascade
);
create index on app.earlier_touchdowns (checked_in_at desc);

create function app.keep_earlier_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.earlier_touchdowns
  values (old.event_id, old.user_id, app.night(old.checked_in_at), old.checked_in_at, old.identity_mode)
  on conflict do nothing;
  return null;
end $$;
create trigger keep_earlier after update on live_checkins for each row
when (new.checked_in_at > old.checked_in_at) execute function app.keep_earlier_touchdown();

-- Nobody is at two places: the later Touch Down ends the earlier one, whichever arrives first. The events' rows are locked
-- in one order: two who change places would wait for each other otherwise.
create function app.leave_last_place() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  others uuid[] := array(
    select c.event_id from public.live_checkins c
    where c.user_id = new.user_id and c.event_id <> new.event_id and c.checked_in_at > now() - interval '6 hours'
      and app.is_here(c.checked_in_at, c.expires_at));
begin
  if cardinality(others) = 0 then
    return new;
  end if;
  perform from public.events e where e.id = new.event_id or e.id = any (others) order by e.id for no key update;
  update public.live_checkins c set expires_at = new.checked_in_at
  where c.user_id = new.user_id and c.event_id = any (others) and c.checked_in_at <= new.checked_in_at;
  select least(new.expires_at, min(c.checked_in_at)) into new.expires_at from public.live_checkins c
  where c.user_id = new.user_id and c.event_id = any (others) and c.checked_in_at > new.checked_in_at;
  return new;
end $$;
create trigger c_leave_last_place before insert on live_checkins
for each row execute function app.leave_last_place();
create trigger c_leave_last_place_again before update on live_checkins
for each row when (new.checked_in_at > old.checked_in_at) execute function app.leave_last_place();

-- How long a Touch Down says that somebody is there: nobody stays for more than six hours without a new one.
create function app.here_until(p_since timestamptz, p_expires_at timestamptz) returns timestamptz
language sql stable
return least(coalesce(p_expires_at, p_since + interval '3 hours'), p_since + interval '6 hours');

create function app.is_here(p_since timestamptz, p_expires_at timestamptz) returns boolean
language sql stable
return coalesce(app.here_until(p_since, p_expires_at) > now(), false);

-- A number that falls in the second in which somebody disappears would say that they were there. So they go on counting for as long
-- as their Touch Down would have lasted, under an id that leads to nobody.
create table app.unseen_leavers (
  event_id uuid references events on delete cascade,
  alias uuid,
  until timestamptz not null,
  primary key (event_id, alias)
);

create function app.count_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  is_here integer := app.is_here(new.checked_in_at, new.expires_at)::integer;
  was_here integer := app.is_here(old.checked_in_at, old.expires_at)::integer;
  more integer := case tg_op when 'INSERT' then 1 when 'DELETE' then -1 else 0 end;
begin
  if tg_op = 'DELETE' and exists (
    select from public.profiles p where p.id = old.user_id and (p.before_panic ->> 'at')::timestamptz = now())
  then
    insert into app.unseen_leavers
    select e.id, app.pseudonym(old.user_id, 'left ' || e.id), app.here_until(old.checked_in_at, old.expires_at)
    from public.events e where e.id = old.event_id;
    return null;
  elsif tg_op = 'INSERT' then
    delete from app.unseen_leavers u
    where u.event_id = new.event_id and u.alias = app.pseudonym(new.user_id, 'left ' || new.event_id)
    returning 0, (u.until > now())::integer into more, was_here;
    more := coalesce(more, 1);
    was_here := coalesce(was_here, 0);
  end if;
  if more <> 0 or is_here <> was_here then
    update public.events e
    set touchdown_count = e.touchdown_count + more, here_count = greatest(e.here_count + is_here - was_here, 0)
    where e.id = coalesce(new.event_id, old.event_id);
  end if;
  return null;
end $$;
create trigger count_touchdown after insert or update or delete on live_checkins
for each row when (current_setting('app.counts_together', true) is distinct from 'on') execute function app.count_touchdown();

-- Whoever disappears leaves several events at once. Their rows are locked in one order: two who leave the same places
-- would wait for each other otherwise.
create function app.leave_in_order() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e
  where e.id in (select c.event_id from public.live_checkins c where c.user_id = auth.uid())
  order by e.id for no key update;
  return null;
end $$;
create trigger leave_in_order before delete on live_checkins
for each statement execute function app.leave_in_order();
-- Whoever disappears or hides leaves the open pages soon. Who else comes or goes may take a while to show in a crowd.
create trigger tell after delete or update of identity_mode on live_checkins
for each row execute function app.tell_change('presence');
create trigger tell_arrival after insert or update of checked_in_at, expires_at on live_checkins
for each row execute function app.tell_change('arrivals');

-- Who goes into hiding, or stands across a new block, leaves the lists that stand open. Events speak up where a name stands that
-- strangers may read, and nowhere else: those that do when one blocks somebody would be all their evenings.
create function app.tell_lists(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.note_news('event:' || known.event_id, known.kind)
  from (
    select c.event_id, 'presence' as kind from public.live_checkins c
    where c.user_id = p_user and c.checked_in_at > now() - interval '6 hours' and c.identity_mode is distinct from 'ghost'
    union
    select r.event_id, 'guests' from public.event_rsvps r join public.events e on e.id = r.event_id
    where r.user_id = p_user and r.status = 'going' and e.ends_on >= app.today() - 1
      and r.identity_mode is distinct from 'ghost') known;
end $$;

create function app.tell_hiding() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.share_events and old.is_discoverable or new.share_events and new.is_discoverable then
    perform app.tell_lists(new.id);
  end if;
  perform app.tell_words(new.id);
  return null;
end $$;
create trigger tell_hiding after update on profiles for each row
when ((old.identity_mode, old.share_events, old.is_discoverable, old.is_beacon_active, old.deleted_at) is distinct from
  (new.identity_mode, new.share_events, new.is_discoverable, new.is_beacon_active, new.deleted_at))
execute function app.tell_hiding();

create function app.tell_block() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  block public.user_blocks := coalesce(new, old);
begin
  perform app.tell_words(p.id), case when p.share_events and p.is_discoverable then app.tell_lists(p.id) end
  from public.profiles p
  where p.id in (block.blocker_id, block.blocked_id) and p.deleted_at is null and not app.is_child(p.id)
    and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at);
  return null;
end $$;
create trigger tell_block after insert or delete on user_blocks for each row execute function app.tell_block();

-- The second star makes a match, and both hear of it. One at a time: two at the same instant would miss each other.
create function app.tell_match() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform pg_advisory_xact_lock(hashtextextended(
    'stars of ' || least(new.from_user_id, new.to_user_id) || greatest(new.from_user_id, new.to_user_id), 0));
  if exists (
    select from public.path_stars s
    where s.from_user_id = new.to_user_id and s.to_user_id = new.from_user_id and s.event_id = new.event_id)
  then
    perform app.note_news('event:' || new.event_id, 'presence');
  end if;
  return null;
end $$;
create trigger tell_match after insert on path_stars for each row when (new.event_id is not null)
execute function app.tell_match();

-- A keepsake of every event somebody was at, by the own word or by the door's.
create function app.add_stamp(p_user_id uuid, p_event_id uuid, p_mode text, p_touched_down_at timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_stamps as s (
    user_id, event_id, title, venue_name, city, category, stamp_color, identity_mode, touched_down_at)
  select p_user_id, e.id, e.title, e.venue_name, e.city, e.category, e.category_color, p_mode, p_touched_down_at
  from public.events e where e.id = p_event_id
  on conflict (user_id, event_id) do update set touched_down_at = excluded.touched_down_at
  where excluded.touched_down_at is not null;
end $$;

-- With a Touch Down that is taken back goes its stamp, unless the door let the person in, or it is of an earlier day. Where the event
-- itself is gone, its host took nobody's night.
create function app.take_back_stamp() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (select from public.events e where e.id = old.event_id and e.author_id <> app.nobody())
    or exists (
      select from public.event_stamps s
      where s.event_id = old.event_id and s.user_id = old.user_id and app.night(s.touched_down_at) < app.night(old.checked_in_at))
  then
    return null;
  end if;
  if exists (select from public.event_checkins c where c.event_id = old.event_id and c.user_id = old.user_id) then
    update public.event_stamps s set touched_down_at = null where s.event_id = old.event_id and s.user_id = old.user_id;
  else
    delete from public.event_stamps s where s.event_id = old.event_id and s.user_id = old.user_id;
  end if;
  return null;
end $$;
create trigger take_back_stamp after delete on live_checkins for each row execute function app.take_back_stamp();

create function app.renew_stamp() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode, new.checked_in_at);
  return null;
end $$;
-- An exhibition that is visited again weeks later keeps the night that was counted.
create trigger renew_stamp after update on live_checkins for each row
when (new.checked_in_at <> old.checked_in_at and app.night(new.checked_in_at) <= app.night(old.checked_in_at))
execute function app.renew_stamp();

-- What a Touch Down leaves behind: a stamp, the way from the last one, and news for the crew.
create function app.follow_touchdown() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
begin
  select * into event from public.events e where e.id = new.event_id;
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode, new.checked_in_at);

  insert into public.user_paths (user_id, origin_lat, origin_lon, dest_lat, dest_lon)
  select new.user_id, origin.lat, origin.lon, event.lat, event.lon
  from (
    select e.lat, e.lon
    from public.live_checkins c join public.events e on e.id = c.event_id
    where c.user_id = new.user_id and c.id <> new.id and c.checked_in_at <= new.checked_in_at
    order by c.checked_in_at desc
    limit 1) origin
  where origin.lat is not null and origin.lon is not null and event.lat is not null and event.lon is not null;

  if app.is_out_in_the_open(new.user_id, new.identity_mode) then
    perform app.add_activity(new.user_id, 'check_in', event.id, 'event', event.title);
  end if;
  return null;
end $$;
create trigger follow_touchdown after insert on live_checkins
for each row execute function app.follow_touchdown();

-- Admissions: the door's word

-- Written by `secure_check_in` and `check_in_attendee` alone.
grant select on event_checkins to authenticated;
create policy read on event_checkins for select to authenticated using (
  user_id = (select auth.uid())
  or event_id = any ((select app.team_event_ids())::uuid[]) and user_id <> all ((select app.blocker_ids())::uuid[])
  or checked_in_at > now() - interval '24 hours' and coalesce(identity_mode, 'public') = 'public'
    and user_id = any ((select app.open_friend_ids())::uuid[]));

-- Only people who are going get in, while the door is open.
create function app.admit() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  select case when p.identity_mode = 'ghost' or a.identity_mode = 'public' then p.identity_mode else a.identity_mode end
  into new.identity_mode
  from public.event_rsvps a join public.profiles p on p.id = a.user_id
  where a.event_id = new.event_id and a.user_id = new.user_id and a.status = 'going'
  for share of a; -- given back at this moment, the place would be used twice
  if not found then
    raise exception 'permission denied: this person has no going answer' using errcode = '42501';
  end if;
  if auth.uid() is not null then
    perform app.require_door(new.event_id, new.user_id);
    if exists (select from public.events e where e.id = new.event_id and app.door_opens(e) > now()) then
      raise exception 'permission denied: the door opens on the day of the event' using errcode = '42501';
    end if;
  end if;
  select e.city into new.city from public.events e where e.id = new.event_id;
  new.created_at := now();
  new.checked_in_at := now();
  return new;
end $$;
create trigger admit before insert on event_checkins for each row execute function app.admit();
create trigger tell after insert or delete on event_checkins for each row execute function app.tell_change('door');
create trigger tell_came after insert or delete on event_checkins for each row execute function app.tell_change('counts');

create function app.stamp_admission() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_stamp(new.user_id, new.event_id, new.identity_mode);
  return null;
end $$;
create trigger stamp after insert on event_checkins for each row execute function app.stamp_admission();

-- Others see them through passport().
grant select on event_stamps to authenticated;
create policy own on event_stamps for select to authenticated using (user_id = (select auth.uid()));

-- Reactions, crowd votes and followers

grant select, insert, update, delete on event_reactions to authenticated;
create policy own on event_reactions to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before insert or update on event_reactions
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');

-- How many there are, and the three keys that are given most these days, the first the most.
create function app.count_reaction() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  reacted uuid := case when tg_op = 'DELETE' then old.event_id else new.event_id end;
begin
  update public.events set
    reaction_count = reaction_count + case tg_op when 'INSERT' then 1 when 'DELETE' then -1 else 0 end,
    reactions_summary = (
      select string_agg(top.reaction_key, ' ' order by top.total desc, top.reaction_key)
      from (
        select latest.reaction_key, count(*) as total
        from (
          select r.reaction_key from public.event_reactions r
          where r.event_id = reacted order by r.created_at desc limit 100) latest
        group by latest.reaction_key order by total desc, latest.reaction_key limit 3) top)
  where id = reacted;
  return null;
end $$;
create trigger count_row after insert or delete or update of reaction_key on event_reactions
for each row execute function app.count_reaction();
create trigger tell after insert or delete or update of reaction_key on event_reactions
for each row execute function app.tell_change('reactions');

grant select, insert, update on event_crowd_votes to authenticated;
create policy read on event_crowd_votes for select to authenticated using (user_id = (select auth.uid()));
create policy add on event_crowd_votes for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_crowd_votes for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create function app.stamp_time() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.created_at := now();
  return new;
end $$;
create trigger b_called_off before insert or update on event_crowd_votes
for each row when (app.is_client()) execute function app.refuse_called_off();
create trigger stamp_time before insert or update on event_crowd_votes for each row execute function app.stamp_time();
create trigger tell after insert or update on event_crowd_votes for each row execute function app.tell_change('crowd');

grant select, insert, update, delete on event_followers to authenticated;
create policy own on event_followers to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before insert or update on event_followers
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');

-- What people write at the event: who did is told by cards alone (app.written), and its team takes down what it must

grant select on echoes to anon, authenticated;
grant insert, delete on echoes to authenticated;
create policy read on echoes for select using (true);
create policy add on echoes for insert to authenticated with check (user_id = (select auth.uid()));
create policy remove on echoes for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create trigger a_guard before insert on echoes
for each row when (app.is_client()) execute function app.keep_stored('{"likes": 0}');
create trigger b_called_off before insert on echoes for each row execute function app.refuse_called_off();

-- An answer stands where the other one does, and comes after it: no thread runs in a circle.
create function app.refuse_lost_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not exists (
    select from public.echoes e where e.id = new.parent_id and e.event_id is not distinct from new.event_id) then
    raise exception 'invalid input: what this answers is no longer here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger c_answer before insert on echoes for each row when (new.parent_id is not null)
execute function app.refuse_lost_answer();
create trigger tell after insert or delete on echoes for each row execute function app.tell_change('echoes');
create trigger tell_likes after update of likes on echoes for each row execute function app.tell_change('likes');

grant select, insert, update, delete on echo_likes to authenticated;
create policy own on echo_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before update on echo_likes
for each row when (app.is_client()) execute function app.keep_stored('{}', 'echo_id');
create trigger count_row after insert or delete on echo_likes
for each row execute function app.count_row('echoes', 'likes', 'echo_id');

-- Ratings, for the organiser's eyes: host_activity tells them, by name or alias

grant select, insert, update on event_ratings to authenticated;
create policy read on event_ratings for select to authenticated using (user_id = (select auth.uid()));
create policy add on event_ratings for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on event_ratings for update to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create trigger a_guard before insert or update on event_ratings
for each row when (app.is_client()) execute function app.keep_stored('{}', 'event_id', 'user_id');
create trigger b_called_off before insert or update on event_ratings
for each row when (app.is_client()) execute function app.refuse_called_off();

-- Request board

grant select on pulse_requests to anon, authenticated;
grant insert, update, delete on pulse_requests to authenticated;
create policy read on pulse_requests for select using (true);
create policy add on pulse_requests for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on pulse_requests for update to authenticated using (app.can_manage_event(event_id));
create policy remove on pulse_requests for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));

-- The organiser picks what is live and changes nothing else.
create function app.guard_request() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.vote_count := 1;
    new.is_live := false;
    new.created_at := now();
    return new;
  end if;
  old.is_live := new.is_live;
  return old;
end $$;
create trigger a_guard before insert or update on pulse_requests
for each row when (app.is_client()) execute function app.guard_request();

create trigger b_called_off before insert on pulse_requests
for each row when (app.is_client()) execute function app.refuse_called_off();

-- A request starts with its author's own vote, which is counted from the start.
create function app.vote_own_request() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.pulse_votes (request_id, user_id) values (new.id, new.user_id);
  return null;
end $$;
create trigger vote_own after insert on pulse_requests for each row execute function app.vote_own_request();
create trigger tell after insert or delete or update of vote_count, is_live on pulse_requests
for each row execute function app.tell_change('requests');

grant select, insert, update, delete on pulse_votes to authenticated;
create policy own on pulse_votes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before update on pulse_votes
for each row when (app.is_client()) execute function app.keep_stored('{}', 'request_id');
create trigger count_vote after insert on pulse_votes
for each row when (pg_trigger_depth() = 0) execute function app.count_row('pulse_requests', 'vote_count', 'request_id');
create trigger uncount_vote after delete on pulse_votes
for each row execute function app.count_row('pulse_requests', 'vote_count', 'request_id');

-- Gallery

grant select on event_gallery to anon, authenticated;
grant insert, delete on event_gallery to authenticated;
create policy read on event_gallery for select using (true);
create policy add on event_gallery for insert to authenticated with check (user_id = (select auth.uid()));
create policy remove on event_gallery for delete to authenticated
  using (user_id = (select auth.uid()) or app.can_moderate_event(event_id));
create trigger a_guard before insert on event_gallery
for each row when (app.is_client()) execute function app.keep_stored('{"like_count": 0}');
create trigger tell after insert or delete on event_gallery for each row execute function app.tell_change('gallery');
create trigger tell_likes after update of like_count on event_gallery for each row execute function app.tell_change('photo_likes');

grant select, insert, update, delete on event_gallery_likes to authenticated;
create policy own on event_gallery_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create trigger a_guard before update on event_gallery_likes
for each row when (app.is_client()) execute function app.keep_stored('{}', 'gallery_id');
create trigger count_row after insert or delete on event_gallery_likes
for each row execute function app.count_row('event_gallery', 'like_count', 'gallery_id');

grant select, insert, update, delete on media_likes to authenticated;
create policy own on media_likes to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Views, reminders and recommendations

-- Hosts are told how many looked (poster_insights). Who did, and when, would name whoever an audience of one surname and village finds.
grant select on event_views to authenticated;
create policy own on event_views for select to authenticated using (user_id = (select auth.uid()));

grant select, insert, update, delete on event_reminders to authenticated;
create policy own on event_reminders to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

create function app.renew_reminder() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.sent := false;
  return new;
end $$;
create trigger renew before update on event_reminders
for each row when (new.remind_at is distinct from old.remind_at) execute function app.renew_reminder();

grant select on event_traffic_routes to authenticated;
create policy read on event_traffic_routes for select to authenticated using (user_id = (select auth.uid()));

-- Routes through an evening

grant select on routes to anon, authenticated;
grant insert, update, delete on routes to authenticated;
create policy read on routes for select using (
  active and user_id <> all ((select app.blocked_ids())::uuid[]) or user_id = (select auth.uid()));
create policy add on routes for insert to authenticated with check (user_id = (select auth.uid()));
create policy change on routes for update to authenticated using (user_id = (select auth.uid()));
create policy remove on routes for delete to authenticated using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on routes
for each row when (app.is_client()) execute function app.keep_stored(
  '{"join_count": 0, "author": null, "author_avatar": null, "vibe_score": null}', 'user_id');

grant select on route_steps to anon, authenticated;
grant insert, update, delete on route_steps to authenticated;
-- The route's own rule decides who may read it.
create policy read on route_steps for select using (exists (select from routes r where r.id = route_id));
create policy own on route_steps to authenticated
  using (exists (select from routes r where r.id = route_id and r.user_id = (select auth.uid())))
  with check (exists (select from routes r where r.id = route_id and r.user_id = (select auth.uid())));

-- The cards draw routes.steps.
create function app.redraw_route() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.routes r
  set steps = (
    select coalesce(jsonb_agg(jsonb_build_object('title', e.title, 'icon', 'map-marker') order by s.step_order), '[]')
    from public.route_steps s join public.events e on e.id = s.event_id
    where s.route_id = r.id and e.deleted_at is null and not e.auto_hidden)
  where r.id in (new.route_id, old.route_id);
  return null;
end $$;
create trigger redraw after insert or update or delete on route_steps
for each row execute function app.redraw_route();

grant select, insert, update, delete on route_joins to authenticated;
-- A route that is closed can still be left.
create policy own on route_joins to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid())
    and (not active or exists (select from routes r where r.id = route_id and r.active)));

-- A join that was left makes room for a new one.
create function app.join_again() returns trigger
language plpgsql set search_path = '' as $$
begin
  delete from public.route_joins j where j.route_id = new.route_id and j.user_id = new.user_id and not j.active;
  return new;
end $$;
create trigger join_again before insert on route_joins
for each row when (new.active) execute function app.join_again();
create trigger a_guard before update on route_joins
for each row when (app.is_client()) execute function app.keep_stored('{}', 'route_id');

create function app.count_join() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more integer := coalesce(new.active::integer, 0) - coalesce(old.active::integer, 0);
begin
  if more <> 0 then
    update public.routes r set join_count = r.join_count + more where r.id = coalesce(new.route_id, old.route_id);
  end if;
  return null;
end $$;
create trigger count_join after insert or update or delete on route_joins
for each row execute function app.count_join();

-- Helpers are closed to clients but for those that their own statements need.
revoke all on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.local_time, app.today, app.night, app.clock, app.event_start, app.event_end, app.last_day,
  app.door_opens, app.day_began, app.was_earlier_day, app.here_until, app.is_here to anon, authenticated;
