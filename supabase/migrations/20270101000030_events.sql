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
  more_days integer, -- that a festival lasts after its first one, while it has no date; kept by trigger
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
  here_count integer not null default 0, -- who is there, by a Touch Down or by the door (app.count_here)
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

-- A guest admitted at the door by the organiser's team. It outlives the event: the guest's weeks in a row are counted by it.
create table event_checkins (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade, -- the guest, never the staff member
  event_id uuid references events on delete set null,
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
  stands_last boolean not null default false, -- written by a new member, listed last (app.yields_to_others)
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  unique (event_id, user_id),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  stands_last boolean not null default false, -- written by a new member, listed last (app.yields_to_others)
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  stands_last boolean not null default false, -- written by a new member, listed last (app.yields_to_others)
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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
  stands_last boolean not null default false, -- written by a new member, listed last (app.yields_to_others)
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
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

-- No access, except what the grants and policies below allow.
alter table events enable row level security;
alter table event_removals enable row level security;
alter table event_series enable row level security;
alter table event_series_followers enable row level security;
alter table event_rsvps enable row level security;
alter table event_waitlist enable row level security;
alter table ticket_tokens enable row level security;
alter table event_vibes enable row level security;
alter table saved_events enable row level security;
alter table live_checkins enable row level security;
alter table event_checkins enable row level security;
alter table event_stamps enable row level security;
alter table event_reactions enable row level security;
alter table event_crowd_votes enable row level security;
alter table event_followers enable row level security;
alter table echoes enable row level security;
alter table echo_likes enable row level security;
alter table event_ratings enable row level security;
alter table pulse_requests enable row level security;
alter table pulse_votes enable row level security;
alter table event_gallery enable row level security;
alter table event_gallery_likes enable row level security;
alter table media_likes enable row level security;
alter table event_views enable row level security;
alter table event_reminders enable row level security;
alter table event_traffic_routes enable row level security;
alter table routes enable row level security;
alter table route_steps enable row level security;
alter table route_joins enable row level security;
revoke all on
  events, event_removals, event_series, event_series_followers, event_rsvps, event_waitlist, ticket_tokens, event_vibes, saved_events,
  live_checkins, event_checkins, event_stamps, event_reactions, event_crowd_votes, event_followers, echoes, echo_likes, event_ratings,
  pulse_requests, pulse_votes, event_gallery, event_gallery_likes, media_likes, event_views, event_reminders, event_traffic_routes,
  routes, route_steps, route_joins
from public, anon, authenticated;
grant all on
  events, event_removals, event_series, event_series_followers, event_rsvps, event_waitlist, ticket_tokens, event_vibes, saved_events,
  live_checkins, event_checkins, event_stamps, event_reactions, event_crowd_votes, event_followers, echoes, echo_likes, event_ratings,
  pulse_requests, pulse_votes, event_gallery, event_gallery_likes, media_likes, event_views, event_reminders, event_traffic_routes,
  routes, route_steps, route_joins
to service_role;
