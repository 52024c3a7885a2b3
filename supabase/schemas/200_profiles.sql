-- Profiles: how an account gets one, and what its owner reads and changes.
set search_path = public, extensions;

create table profiles (
  id uuid primary key references auth.users on delete cascade,
  username text not null check (username ~ '^[A-Za-z0-9_.]{3,24}$'),
  display_name text,
  avatar_url text,
  cover_url text,
  bio text,
  location text, -- place as free text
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
  last_seen timestamptz, -- null while online; heartbeats are stored separately, so that subscribers receive only changes
  identity_mode text not null default 'public' check (identity_mode in ('public', 'ghost', 'celebrity')),
  is_beacon_active boolean not null default false,
  beacon_expires_at timestamptz, -- null = until switched off
  is_discoverable boolean not null default true,
  share_events boolean not null default true,
  show_online boolean not null default true,
  vibe_score numeric(20, 8) not null default 0 check (vibe_score >= 0), -- visible to others: see own_score
  social_integrity_score numeric not null default 50 check (social_integrity_score between 0 and 100),
  followers_count integer not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(), -- the last profile edit, as the app sends it
  -- The columns below are private: only the owner reads them, through my_profile().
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
  lat double precision, -- last saved device position, rounded to 2 decimals (about 1 km); deleted after 30 days without use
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
  wants_discovery boolean not null default true, -- is_discoverable as the user chose it: that is off while the age is unknown
  terms_version text, -- accepted at sign-up
  terms_accepted_at timestamptz,
  email_confirmed boolean not null default false, -- copied from the account
  confirm_later boolean not null default false,
  role text, -- 'admin' opens the console; set with the service key only
  xp integer not null default 0 check (xp >= 0),
  current_streak integer not null default 0,
  last_active date, -- last local day counted for the streak
  last_active_at timestamptz, -- latest activity, for the trust score
  badges text[] not null default '{}',
  vibe_coins integer not null default 0, -- below 0: spent before the actions that earned them were undone
  reputation_status text not null default 'Novice Raroz', -- follows vibe_coins
  wallet_balance numeric not null default 0 check (wallet_balance >= 0), -- rand that clients confirmed: no money, nothing may spend it
  last_mint_at timestamptz,
  base_trust_index numeric not null default 50,
  referral_code text, -- first 8 characters of the id, upper case
  referral_count integer not null default 0,
  -- The exact score. Of users who are in ghost mode, undiscoverable or don't share their events, others see this morning's score
  -- (vibe_score): a live one would change at the same moment as an event's counters.
  own_score numeric(20, 8) not null default 0 check (own_score >= 0),
  before_panic jsonb, -- settings before "Disappear now" and its time; null = not active
  deletion_requested_at timestamptz,
  deleted_at timestamptz, -- set = hidden from everybody else
  has_works boolean not null default false, -- has public content: see app.public_content_authors
  -- Whether strangers can read the row. False for undiscoverable users without public content: comparing readable rows with search results
  -- would otherwise list them.
  is_in_sight boolean not null generated always as (deleted_at is null and (has_works
    or is_discoverable and identity_mode <> 'ghost' and (identity_mode <> 'celebrity' or is_beacon_active))) stored
);
create unique index profiles_username_key on profiles (lower(username));
create index on profiles (vibe_score desc, id);
create index on profiles (vibe_score desc, id) where is_online;
create index on profiles (last_active_at desc nulls last) where is_discoverable; -- score_sample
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
-- Used by app.deleted_user_ids, for lists of notifications.
create index on profiles (id) where deleted_at is not null;
-- Used by app.top_scores for a period: users who were active since its start.
create index on profiles (greatest(updated_at, last_active_at));

-- When each phone last reported that it is online.
create table app.heartbeats (
  user_id uuid primary key references profiles on delete cascade,
  seen_at timestamptz not null default now()
);

-- A user's taste, computed on the user's own phone.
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
create index on user_deep_profile (profile_confidence desc);

-- Presence changes, broadcast at once. Profiles themselves have no live feed: it would reveal what users in ghost mode do.
create table profile_signals (
  user_id uuid primary key references profiles on delete cascade,
  is_online boolean not null default false,
  last_seen timestamptz,
  is_beacon_active boolean not null default false,
  beacon_expires_at timestamptz,
  is_farewell boolean not null default false -- the last signal before the user disappears: strangers may receive it for a minute
);

-- When a profile was changed. The user's other devices listen to it.
create table profile_edits (
  user_id uuid primary key references profiles on delete cascade,
  updated_at timestamptz not null
);

-- Tells a user's devices that something was taken away, such as an RSVP or a role, without saying what. The tables' own feeds contain only
-- the key of a deleted row.
create table own_removals (
  user_id uuid primary key references profiles on delete cascade,
  removed_at timestamptz not null default now()
);

-- Profiles that lists may show: no deleted accounts, and no users in celebrity mode without an active beacon.
create view app.listed_people as
select * from public.profiles p
where p.deleted_at is null
  and (p.identity_mode <> 'celebrity'
    or (p.is_beacon_active and (p.beacon_expires_at is null or p.beacon_expires_at > now())));
alter publication supabase_realtime add table profile_signals, profile_edits, own_removals;

-- Read and write access

alter table profiles enable row level security;
alter table user_deep_profile enable row level security;
alter table profile_signals enable row level security;
alter table profile_edits enable row level security;
alter table own_removals enable row level security;
revoke all on profiles, user_deep_profile from public, anon, authenticated;
grant all on profiles, user_deep_profile, profile_signals, profile_edits, own_removals to service_role;

-- Public columns; private ones are only in my_profile(). Signed-out users read only what event cards show: a list of all users with their
-- city and interests is for members, and a blocked user could sign out to see who is online.
grant select (id, username, display_name, avatar_url, is_verified, vibe_score) on profiles to anon;
grant select (
  id, username, display_name, avatar_url, cover_url, bio, location, city, interests, career_title, career_description,
  looks_description, gender, hair_style, body_type, skin_tone, outfit_vibe, age_range, profile_gallery, writing_style,
  is_verified, is_online, is_beacon_active, beacon_expires_at, vibe_score, social_integrity_score, followers_count,
  created_at, last_seen
) on profiles to authenticated;
grant insert, update on profiles to authenticated;
revoke all on profile_signals, profile_edits, own_removals from anon, authenticated;
grant select on profile_signals, profile_edits, own_removals to authenticated;
grant select, insert, update on user_deep_profile to authenticated;

-- Readable are discoverable users, authors of public content and the caller's connections, but not across a block. The arrays are
-- calculated once per statement: a function call per row would slow down every list.
create policy read on profiles for select to authenticated using (id = (select auth.uid())
  or deleted_at is null and (is_in_sight or id = any ((select app.connected_user_ids())::uuid[]))
    and id <> all ((select app.blocked_ids())::uuid[]));
-- Signed-out users see authors beside their public content, such as events. Reading `profiles` itself would list them all, and a GET request
-- can't be counted because its transaction is read-only. Pages and search are counted: see app.allowed_profile_reads.
create policy read_authors on profiles for select to anon using (
  has_works and deleted_at is null and (select coalesce(current_setting('request.path', true), '') !~ '(^|/)profiles|%'));
create policy add on profiles for insert to authenticated with check (id = (select auth.uid()));
create policy change on profiles for update to authenticated using (id = (select auth.uid()));
create policy own on user_deep_profile to authenticated using (user_id = (select auth.uid()));
-- Users who can read a profile get its presence changes. A child's presence is only for users whom the child follows, not for hosts of
-- events that the child has an RSVP for.
create policy read on profile_signals for select to authenticated using (
  exists (select from profiles p where p.id = user_id)
    and (user_id = (select auth.uid()) or app.can_contact((select auth.uid()), user_id))
  or is_farewell and user_id <> all ((select app.blocked_ids())::uuid[]));
create policy signed_in on profile_signals as restrictive to authenticated using (not (select app.is_signed_out()));
create policy own on profile_edits for select to authenticated using (user_id = (select auth.uid()));
create policy own on own_removals for select to authenticated using (user_id = (select auth.uid()));

-- Triggers

create trigger t80_check_names before insert or update of username, display_name, real_name, first_name, surname, clan_name on profiles
  for each row execute function app.check_names('username', 'display_name', 'real_name', 'first_name', 'surname', 'clan_name');
create trigger t30_refuse_foreign_pictures after insert or update of avatar_url, cover_url, profile_gallery on profiles
for each row execute function app.refuse_foreign_pictures();

create function app.sync_profile_with_account() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    perform app.add_profile(new.id, coalesce(new.raw_user_meta_data, '{}'), new.email_confirmed_at is not null);
  else
    update public.profiles p set email_confirmed = new.email_confirmed_at is not null where p.id = new.id;
  end if;
  return null;
end $$;
create trigger create_profile after insert on auth.users for each row execute function app.sync_profile_with_account();
create trigger sync_profile after update of email_confirmed_at on auth.users for each row
  when (old.email_confirmed_at is distinct from new.email_confirmed_at) execute function app.sync_profile_with_account();

-- Functions

-- Creates a profile from the sign-up data. Missing, invalid or taken usernames become 'raroz_' and the start of the id; the app's own names
-- count as taken.
create function app.add_profile(p_user uuid, p_data jsonb, p_email_confirmed boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  sign_up public.profiles;
  digits text := replace(p_user::text, '-', '');
  name text;
begin
  begin
    sign_up := jsonb_populate_record(null::public.profiles, jsonb_strip_nulls(p_data));
  exception when data_exception then
    sign_up := jsonb_populate_record(null::public.profiles, jsonb_build_object('username', p_data ->> 'username'));
  end;
  foreach name in array array[sign_up.username, 'raroz_' || left(digits, 8), 'raroz_' || left(digits, 18)] loop
    continue when name is null or name !~ '^[A-Za-z0-9_.]{3,24}$' or app.is_official_name(name) or app.contains_refused_term(name);
    insert into public.profiles (id, username, display_name, location, city, gender, birth_date, birth_year, interests,
      wants_email, confirm_later, terms_version, terms_accepted_at, email_confirmed)
    values (p_user, name, case when not app.is_official_name(sign_up.display_name) and not app.contains_refused_term(sign_up.display_name)
        then sign_up.display_name end, sign_up.location,
      sign_up.city, sign_up.gender, sign_up.birth_date, sign_up.birth_year,
      coalesce(sign_up.interests, '{}'), coalesce(sign_up.wants_email, false), coalesce(sign_up.confirm_later, false),
      sign_up.terms_version, case when sign_up.terms_version is not null then now() end, p_email_confirmed)
    on conflict do nothing;
    exit when found;
  end loop;
end $$;

-- Checks sign-up data before the account is created, because the sign-in server returns no reasons. Inserts a row so that all triggers and
-- constraints run; it always fails in the end, because the account doesn't exist.
create function check_sign_up(p_data jsonb) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.refuse_official_name(p_data ->> 'display_name');
  perform app.require_allowed_words(concat_ws('. ', p_data ->> 'username', p_data ->> 'display_name'));
  perform app.add_profile(gen_random_uuid(), p_data, false);
exception when foreign_key_violation then null;
end $$;

create function my_profile() returns setof profiles
language plpgsql stable security definer set search_path = '' as $$
declare
  me public.profiles;
begin
  select * into me from public.profiles p where p.id = auth.uid();
  if found then
    me.vibe_score := me.own_score;
    return next me;
  end if;
end $$;

-- Stores those members of p_updates that the owner may write; ignores the rest.
create function update_profile(p_user_id uuid, p_updates jsonb) returns setof profiles
language plpgsql security definer set search_path = '' as $$
declare
  changes public.profiles;
begin
  perform app.require_self(p_user_id);
  select * into changes from public.profiles p where p.id = p_user_id for update;
  changes := jsonb_populate_record(changes, p_updates);
  update public.profiles p set
    username = changes.username, display_name = changes.display_name, avatar_url = changes.avatar_url,
    cover_url = changes.cover_url, bio = changes.bio, location = changes.location, city = changes.city,
    interests = changes.interests, career_title = changes.career_title, career_description = changes.career_description,
    looks_description = changes.looks_description, gender = changes.gender, hair_style = changes.hair_style,
    body_type = changes.body_type, skin_tone = changes.skin_tone, outfit_vibe = changes.outfit_vibe,
    age_range = changes.age_range, profile_gallery = changes.profile_gallery, writing_style = changes.writing_style,
    is_online = changes.is_online, last_seen = changes.last_seen, identity_mode = changes.identity_mode,
    is_beacon_active = changes.is_beacon_active, beacon_expires_at = changes.beacon_expires_at,
    is_discoverable = changes.is_discoverable, share_events = changes.share_events, show_online = changes.show_online,
    updated_at = changes.updated_at, real_name = changes.real_name, email = changes.email, first_name = changes.first_name,
    surname = changes.surname, clan_name = changes.clan_name, home_village = changes.home_village,
    languages = changes.languages, community_tags = changes.community_tags, siblings = changes.siblings,
    emergency_contacts = changes.emergency_contacts, birth_date = changes.birth_date, birth_year = changes.birth_year,
    age = changes.age, lat = changes.lat, lon = changes.lon, country = changes.country, suburb = changes.suburb,
    address = changes.address, home_base = changes.home_base, website = changes.website, looking_for = changes.looking_for,
    preferred_areas = changes.preferred_areas, theme_id = changes.theme_id, push_token = changes.push_token,
    wants_email = changes.wants_email, confirm_later = changes.confirm_later,
    wants_discovery = coalesce((p_updates ->> 'is_discoverable')::boolean, p.wants_discovery)
  where p.id = p_user_id;
  return query select * from public.my_profile();
end $$;

create function update_username(p_user_id uuid, p_username text) returns text
language plpgsql set search_path = '' as $$
declare
  stored text;
begin
  perform app.require_self(p_user_id);
  if p_username !~ '^[A-Za-z0-9_.]{3,24}$' then
    raise exception 'invalid input: a username has 3 to 24 letters, digits, dots and underscores' using errcode = '22023';
  end if;
  update public.profiles p set username = p_username, updated_at = now() -- updates the user's other devices
  where p.id = p_user_id returning p.username into stored;
  return stored;
end $$;

create function username_taken(p_username text) returns boolean
language sql stable security definer set search_path = '' as $$
  select app.is_official_name(p_username)
    or exists (select from public.profiles p where lower(p.username) = lower(p_username))
$$;

-- Counts a visit once a day; consecutive days are the streak. With p_is_online it also does what stay_online does.
create function log_visit(p_is_online boolean default false) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  today date := app.today();
  me public.profiles;
  counts boolean;
begin
  select * into me from public.profiles p where p.id = auth.uid() for update;
  counts := me.id is not null and (me.last_active is null or me.last_active < today);
  if counts then
    me.current_streak := case when me.last_active = today - 1 then me.current_streak + 1 else 1 end;
    if me.current_streak >= 7 and 'loyal_raroz' <> all (me.badges) then
      me.badges := me.badges || 'loyal_raroz'::text;
    end if;
    update public.profiles p set current_streak = me.current_streak, last_active = today, last_active_at = now(),
      badges = me.badges
    where p.id = me.id;
  end if;
  if p_is_online then
    perform public.stay_online();
  end if;
  return jsonb_build_object('current_streak', coalesce(me.current_streak, 0), 'counted', counts,
    'badges', to_jsonb(coalesce(me.badges, '{}')));
end $$;

-- Stores that the caller's phone is online; phones call it every few minutes. Writes the profile only when the user comes online.
create function stay_online() returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.heartbeats (user_id) select p.id from public.profiles p where p.id = auth.uid()
  on conflict (user_id) do update set seen_at = now();
  update public.profiles p set is_online = true
  where p.id = auth.uid() and not p.is_online and p.show_online and p.identity_mode <> 'ghost'
    and p.id in (select l.id from app.listed_people l);
end $$;

create function claim_referral(p_code text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  host uuid;
begin
  select p.id into host from public.profiles p
  where p.referral_code = upper(btrim(p_code)) and p.id <> auth.uid()
  order by p.created_at limit 1;
  if host is null
    or not exists (select from public.profiles p where p.id = auth.uid() and p.created_at > now() - interval '7 days')
    or not app.claim_reward(auth.uid(), 'referral', auth.uid())
  then
    return false;
  end if;
  update public.profiles p set referral_count = p.referral_count + 1 where p.id = host;
  return true;
end $$;

-- Returns whether strangers can read the user's name. Users in ghost mode are named only beside their public content.
create function app.is_named_to_strangers(p_person public.profiles) returns boolean
language sql stable
return p_person.is_in_sight
  or app.is_publicly_named(p_person.identity_mode, null, p_person.is_beacon_active, p_person.beacon_expires_at);

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  check_sign_up, my_profile, update_profile, update_username, username_taken, log_visit, stay_online, claim_referral
from public, anon, authenticated;
grant execute on function check_sign_up, my_profile, username_taken to anon, authenticated, service_role;
grant execute on function update_profile, update_username, log_visit, stay_online, claim_referral to authenticated, service_role;
