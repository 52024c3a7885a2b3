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
  has_works boolean not null default false, -- something of theirs stands under their name for everybody: see app.works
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

-- Who reads and writes

alter table profiles enable row level security;
alter table follows enable row level security;
alter table user_blocks enable row level security;
alter table muted_users enable row level security;
alter table crews enable row level security;
alter table crew_members enable row level security;
alter table crew_invites enable row level security;
alter table paths enable row level security;
alter table path_stars enable row level security;
alter table path_traces enable row level security;
alter table user_paths enable row level security;
alter table user_deep_profile enable row level security;

revoke all on profiles, follows, user_blocks, muted_users, crews, crew_members, crew_invites, paths,
  path_stars, path_traces, user_paths, user_deep_profile from public, anon, authenticated;
grant all on profiles, follows, user_blocks, muted_users, crews, crew_members, crew_invites, paths,
  path_stars, path_traces, user_paths, user_deep_profile to service_role;

-- Of people whom the rule below shows, everybody sees the public columns; the private ones are for my_profile() alone. Guests
-- aren't told when somebody was here.
grant select (
  id, username, display_name, avatar_url, cover_url, bio, location, city, interests, career_title, career_description,
  looks_description, gender, hair_style, body_type, skin_tone, outfit_vibe, age_range, profile_gallery, writing_style,
  is_verified, is_online, is_beacon_active, beacon_expires_at, vibe_score, social_integrity_score, followers_count,
  created_at
) on profiles to anon, authenticated;
grant select (last_seen) on profiles to authenticated;
grant insert, update on profiles to authenticated;
-- Who can be found or shows something of their own is in sight, others for those who have to do with them, and nobody across
-- a block. A column and two arrays a statement say so: a function asked for each row would slow every list.
create policy read on profiles for select using (id = (select auth.uid())
  or deleted_at is null and (is_in_sight or id = any ((select app.known_ids())::uuid[]))
    and id <> all ((select app.blocked_ids())::uuid[]));
create policy add on profiles for insert to authenticated with check (id = (select auth.uid()));
create policy change on profiles for update to authenticated using (id = (select auth.uid()));

revoke all on profile_signals, profile_edits, own_removals from anon, authenticated;
grant all on profile_signals, profile_edits, own_removals to service_role;
grant select on profile_signals, profile_edits, own_removals to authenticated;
alter table profile_signals enable row level security;
alter table profile_edits enable row level security;
alter table own_removals enable row level security;
-- Whoever may read a profile hears of its owner's coming and going; of a child's, whom the child follows: not each host whose event they
-- answered.
create policy read on profile_signals for select to authenticated using (
  exists (select from profiles p where p.id = user_id)
    and (user_id = (select auth.uid()) or app.may_reach((select auth.uid()), user_id))
  or is_farewell and user_id <> all ((select app.blocked_ids())::uuid[]));
create policy own on profile_edits for select to authenticated using (user_id = (select auth.uid()));
create policy own on own_removals for select to authenticated using (user_id = (select auth.uid()));

-- Everybody keeps and reads the own list; follow_list and ties_with tell of others'.
grant select, insert, delete on follows to authenticated;
create policy read on follows for select to authenticated using (follower_id = (select auth.uid()));
create policy add on follows for insert to authenticated with check (follower_id = (select auth.uid()));
create policy remove on follows for delete to authenticated using (follower_id = (select auth.uid()));

-- A block is known to its maker only; the blocked person never learns of it.
grant select, insert, update, delete on muted_users to authenticated;
-- Who blocked whom first is not theirs to say.
grant select, insert (blocker_id, blocked_id), update (blocker_id, blocked_id), delete on user_blocks to authenticated;
create policy own on user_blocks to authenticated using (blocker_id = (select auth.uid()));
create policy own on muted_users to authenticated using (user_id = (select auth.uid()));

-- Crews are seen by their members and by people asked to join; they begin with create_crew.
grant select, update, delete on crews to authenticated;
create policy read on crews for select to authenticated using (id = any ((select app.crew_ids())::uuid[]));
create policy change on crews for update to authenticated using (owner_id = (select auth.uid()));
create policy remove on crews for delete to authenticated using (owner_id = (select auth.uid()));

-- Members leave by themselves, except the owner, who may send away everybody else. Who hides stands in no list; whom the owner has
-- blocked stands in the owner's, to be sent away.
grant select, delete on crew_members to authenticated;
create policy read on crew_members for select to authenticated using (
  user_id = (select auth.uid()) or (app.is_crew_member(crew_id) and app.shows_name(user_id))
  or (user_id in (select b.blocked_id from user_blocks b where b.blocker_id = (select auth.uid()))
    and crew_id in (select c.id from crews c where c.owner_id = (select auth.uid()))));
create policy remove on crew_members for delete to authenticated using (
  case when user_id = (select auth.uid()) then role <> 'owner'
  else crew_id in (select c.id from crews c where c.owner_id = (select auth.uid())) end);

-- Any member invites, again if need be; the invited person may decline, and accepts through accept_crew_invite. Whom the list of members
-- doesn't name to somebody isn't known to them as invited either, nor as somebody who accepted.
grant select, insert, update on crew_invites to authenticated;
create policy read on crew_invites for select to authenticated using (
  (select auth.uid()) in (invitee_id, inviter_id) or app.is_crew_member(crew_id) and app.shows_name(invitee_id));
create policy add on crew_invites for insert to authenticated with check (
  inviter_id = (select auth.uid()) and status = 'pending' and app.is_crew_member(crew_id));
create policy change on crew_invites for update to authenticated
  using (invitee_id = (select auth.uid()) or app.is_crew_member(crew_id))
  with check (
    (invitee_id = (select auth.uid()) and status = 'declined')
    or (inviter_id = (select auth.uid()) and status = 'pending' and app.is_crew_member(crew_id)));

-- Journeys are written by the Touch Downs; people read their own.
grant select on paths, user_paths to authenticated;
create policy read on paths for select to authenticated using (user_id = (select auth.uid()));
create policy read on user_paths for select to authenticated using (user_id = (select auth.uid()));

-- A star is known to giver and receiver.
grant select, insert, update, delete on path_stars to authenticated;
-- Whom somebody starred stays theirs: a star tells where its giver was, also of people who hide.
create policy read on path_stars for select to authenticated using (from_user_id = (select auth.uid()));
create policy add on path_stars for insert to authenticated with check (from_user_id = (select auth.uid()));
create policy change on path_stars for update to authenticated using (from_user_id = (select auth.uid()));
create policy remove on path_stars for delete to authenticated using (from_user_id = (select auth.uid()));

grant select, insert, delete on path_traces to authenticated;
create policy own on path_traces to authenticated using (user_id = (select auth.uid()));

grant select, insert, update on user_deep_profile to authenticated;
create policy own on user_deep_profile to authenticated using (user_id = (select auth.uid()));

-- Profiles are made with the account

-- Takes the sign-up data that fit; a missing, malformed or taken username becomes 'raroz_' and the start of the id. The
-- house's own names count as taken.
create function app.add_profile(p_user uuid, p_data jsonb, p_email_confirmed boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  sent public.profiles;
  digits text := replace(p_user::text, '-', '');
  name text;
begin
  begin
    sent := jsonb_populate_record(null::public.profiles, jsonb_strip_nulls(p_data));
  exception when data_exception then
    sent := jsonb_populate_record(null::public.profiles, jsonb_build_object('username', p_data ->> 'username'));
  end;
  foreach name in array array[sent.username, 'raroz_' || left(digits, 8), 'raroz_' || left(digits, 18)] loop
    continue when name is null or name !~ '^[A-Za-z0-9_.]{3,24}$' or app.is_house_name(name);
    insert into public.profiles (id, username, display_name, city, gender, birth_date, birth_year, interests,
      wants_email, confirm_later, email_confirmed)
    values (p_user, name, case when not app.is_house_name(sent.display_name) then sent.display_name end, sent.city, sent.gender, sent.birth_date, sent.birth_year,
      coalesce(sent.interests, '{}'), coalesce(sent.wants_email, false), coalesce(sent.confirm_later, false),
      p_email_confirmed)
    on conflict do nothing;
    exit when found;
  end loop;
end $$;

-- Asked before an account is made, since the sign-in server names no reasons: raises what the rules above and the
-- table's own would refuse. The row fails in any case, for want of its account, and is never stored.
create function check_sign_up(p_data jsonb) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.refuse_house_name(p_data ->> 'display_name');
  perform app.add_profile(gen_random_uuid(), p_data, false);
exception when foreign_key_violation then null;
end $$;

create function app.follow_account() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    perform app.add_profile(new.id, coalesce(new.raw_user_meta_data, '{}'), new.email_confirmed_at is not null);
  else
    update public.profiles p set email_confirmed = new.email_confirmed_at is not null where p.id = new.id;
  end if;
  return null;
end $$;
create trigger make_profile after insert on auth.users for each row execute function app.follow_account();
create trigger confirm_profile after update of email_confirmed_at on auth.users for each row
  when (old.email_confirmed_at is distinct from new.email_confirmed_at) execute function app.follow_account();

-- What clients can't change about themselves: the write goes through, the stored value stays.
create function app.guard_profile() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.profiles := old;
begin
  if tg_op = 'INSERT' then
    new.referral_code := upper(left(new.id::text, 8));
  end if;
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'INSERT' then
    kept := jsonb_populate_record(new, '{
      "is_verified": false, "vibe_score": 0, "own_score": 0, "has_works": false, "social_integrity_score": 50, "followers_count": 0,
      "email_confirmed": false, "role": null, "xp": 0, "current_streak": 0, "last_active": null,
      "last_active_at": null, "badges": [], "vibe_coins": 0, "reputation_status": "Novice Raroz",
      "wallet_balance": 0, "last_mint_at": null, "base_trust_index": 50, "referral_count": 0,
      "before_panic": null, "deletion_requested_at": null, "deleted_at": null}');
    kept.created_at := now();
  end if;
  new.id := kept.id;
  new.is_verified := kept.is_verified;
  new.vibe_score := kept.vibe_score;
  new.own_score := kept.own_score;
  new.has_works := kept.has_works;
  new.social_integrity_score := kept.social_integrity_score;
  new.followers_count := kept.followers_count;
  new.created_at := kept.created_at;
  new.email_confirmed := kept.email_confirmed;
  new.role := kept.role;
  new.xp := kept.xp;
  new.current_streak := kept.current_streak;
  new.last_active := kept.last_active;
  new.last_active_at := kept.last_active_at;
  new.badges := kept.badges;
  new.vibe_coins := kept.vibe_coins;
  new.reputation_status := kept.reputation_status;
  new.wallet_balance := kept.wallet_balance;
  new.last_mint_at := kept.last_mint_at;
  new.base_trust_index := kept.base_trust_index;
  new.referral_code := kept.referral_code;
  new.referral_count := kept.referral_count;
  new.before_panic := kept.before_panic;
  -- Leaving and coming back are functions of their own: a profile taken down by an admin stays down.
  new.deletion_requested_at := kept.deletion_requested_at;
  new.deleted_at := kept.deleted_at;
  return new;
end $$;
create trigger a_guard before insert or update on profiles for each row execute function app.guard_profile();

-- Phones with a wrong clock: both times are by it, so how long a beacon is meant to burn is true, and it burns that long from now.
create function app.time_beacon() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.beacon_expires_at := now() + (new.beacon_expires_at - new.updated_at);
  return new;
end $$;
create trigger a_time_beacon before update on profiles for each row
when (new.is_beacon_active and new.beacon_expires_at > new.updated_at and new.updated_at <> old.updated_at
  and new.beacon_expires_at is distinct from old.beacon_expires_at)
execute function app.time_beacon();

-- Nobody under 13, nobody under 18 whom strangers find, no empty names; and presence is stored only while it may be shown. Whoever may be seen again and is
-- there is online.
create function app.keep_profile_rules() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hidden boolean := new.identity_mode = 'celebrity'
    and not (new.is_beacon_active and (new.beacon_expires_at is null or new.beacon_expires_at > now()));
begin
  -- One truth about how old somebody is.
  if new.birth_date is not null then
    new.birth_year := extract(year from new.birth_date);
    new.age := extract(year from age((now() at time zone 'Africa/Johannesburg')::date, new.birth_date));
  elsif tg_op = 'UPDATE' and old.birth_date is not null then
    new.birth_year := null;
    new.age := null;
  end if;
  if app.years(new.birth_date, new.age, new.birth_year) < 13 then
    raise exception 'invalid input: You must be 13 or older' using errcode = '22023';
  elsif app.years(new.birth_date, new.age, new.birth_year) < 18 then
    new.is_discoverable := false;
    new.has_works := false; -- nor does what they make lead to them
    -- A stranger whom they follow needs one tap to follow them back, and would read where they go: so that waits for their own word.
    if tg_op = 'INSERT' or app.years(old.birth_date, old.age, old.birth_year) < 18 is not true then
      new.share_events := false;
      new.before_panic := new.before_panic || '{"share_events": false}';
    end if;
  end if;
  -- A name is seen, on one line; and blank lines don't push away what stands below the words.
  if char_length(concat(new.display_name, new.bio)) < 1000 then -- longer ones are refused as they are
    new.display_name := nullif(btrim(regexp_replace(new.display_name, '\s+', ' ', 'g')), '');
    new.bio := btrim(regexp_replace(new.bio, '\s*\n\s*\n\s*', E'\n\n', 'g'), E' \n');
  end if;
  if new.identity_mode <> 'ghost' then
    new.before_panic := null; -- came back by hand
  end if;
  if new.last_seen > now() then
    new.last_seen := now();
  end if;
  new.updated_at := least(new.updated_at, now()); -- the latest edits stand first in lists
  if tg_op = 'INSERT' or new.last_seen is distinct from old.last_seen then
    new.last_active_at := greatest(new.last_active_at, new.last_seen);
  end if;
  if hidden or new.identity_mode = 'ghost' or not new.show_online then
    new.is_online := false;
    new.last_seen := null;
  elsif new.is_online or tg_op = 'UPDATE'
    and (old.identity_mode, old.show_online) is distinct from (new.identity_mode, new.show_online)
    and exists (select from app.heartbeats h where h.user_id = new.id and h.seen_at > now() - interval '10 minutes')
  then
    new.is_online := true;
    new.last_seen := null;
  end if;
  if hidden or new.before_panic is not null then
    new.lat := null;
    new.lon := null;
  end if;
  if tg_op = 'INSERT' or new.vibe_score <> old.vibe_score then
    new.own_score := new.vibe_score;
  elsif new.share_events and new.is_discoverable and not hidden and new.identity_mode <> 'ghost' then
    new.vibe_score := new.own_score;
  end if;
  return new;
end $$;
create trigger b_rules before insert or update on profiles for each row execute function app.keep_profile_rules();
create trigger c_names before insert or update of username, display_name, real_name, first_name, surname, clan_name on profiles
  for each row execute function app.keep_names('username', 'display_name', 'real_name', 'first_name', 'surname', 'clan_name');

create function app.keep_birthday() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  year constant integer := coalesce(extract(year from app.today()) - nullif(old.age, 0), old.birth_year);
begin
  insert into app.former_birthdays (user_id, birth_date)
  select old.id, born from coalesce(old.birth_date, case when year between 1900 and 2100 then make_date(year, 1, 1) end) born
  where born is not null
  on conflict (user_id, birth_date) do update set changed_at = now();
  return null;
end $$;
create trigger keep_birthday after update of birth_date, birth_year, age on profiles for each row
  when ((old.birth_date, old.birth_year, old.age) is distinct from (new.birth_date, new.birth_year, new.age))
  execute function app.keep_birthday();

-- Who hides has nothing to say, like everybody who tells nobody when they are online: whoever saw them online hears that
-- they no longer do, and nothing after that.
create function app.signal_profile() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  was_known boolean := old.deleted_at is null and old.is_discoverable
    and app.goes_by_name(old.identity_mode, null, old.is_beacon_active, null);
  is_known boolean := new.deleted_at is null
    and app.goes_by_name(new.identity_mode, null, new.is_beacon_active, new.beacon_expires_at);
begin
  insert into public.profile_signals as s
  values (new.id, is_known and new.is_online, case when is_known then new.last_seen end, new.is_beacon_active,
    new.beacon_expires_at, was_known and not (is_known and new.is_discoverable))
  on conflict (user_id) do update set is_online = excluded.is_online, last_seen = excluded.last_seen,
    is_beacon_active = excluded.is_beacon_active, beacon_expires_at = excluded.beacon_expires_at,
    is_farewell = excluded.is_farewell
  -- Who never says when they are online goes into hiding without another word of theirs.
  where s is distinct from excluded or not is_known and old.deleted_at is null
    and app.goes_by_name(old.identity_mode, null, old.is_beacon_active, old.beacon_expires_at);
  return null;
end $$;
create trigger signal after update on profiles for each row
when ((old.is_online, old.last_seen, old.is_beacon_active, old.beacon_expires_at, old.identity_mode, old.is_discoverable,
    old.deleted_at)
  is distinct from (new.is_online, new.last_seen, new.is_beacon_active, new.beacon_expires_at, new.identity_mode,
    new.is_discoverable, new.deleted_at))
execute function app.signal_profile();

create function app.signal_edit() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.profile_edits values (new.id, new.updated_at)
  on conflict (user_id) do update set updated_at = excluded.updated_at;
  return null;
end $$;
create trigger signal_edit after update on profiles for each row when (old.updated_at <> new.updated_at)
execute function app.signal_edit();

-- A phone belongs to the account that signed in last.
create function app.take_push_token() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.push_token = new.push_token and p.id <> new.id;
  return null;
end $$;
create trigger take_push_token after insert or update of push_token on profiles for each row
  when (new.push_token is not null) execute function app.take_push_token();

-- A new password ends the sign-ins on other devices. One of them may be the phone that rings, in the pocket of somebody who is to read
-- no message any more. Whoever chooses the password on their own phone has it ring again.
create function app.silence_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.id = new.id and p.push_token is not null;
  return null;
end $$;
create trigger silence_phone after update of encrypted_password on auth.users for each row
  when (old.encrypted_password is distinct from new.encrypted_password) execute function app.silence_phone();

-- Signing out of one phone leaves the account's other phone ringing. Whoever signed out without a connection is told of
-- later, when nobody is signed in: only the phone itself knows its address.
create function drop_push_token(p_token text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.push_token = p_token and (auth.uid() is null or p.id = auth.uid());
end $$;

-- Follows and blocks

-- A follow and a block of the same two people come one after the other: made at the same instant, neither would see the
-- other one, and both would stand.
create function app.take_turns() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  one text := to_jsonb(new) ->> tg_argv[0];
  other text := to_jsonb(new) ->> tg_argv[1];
begin
  perform pg_advisory_xact_lock(hashtextextended('tie of ' || least(one, other) || greatest(one, other), 0));
  return new;
end $$;
create trigger a_alone before insert on follows for each row execute function app.take_turns('follower_id', 'following_id');
create trigger a_alone before insert on user_blocks for each row execute function app.take_turns('blocker_id', 'blocked_id');
create trigger a_block before insert on follows for each row
  execute function app.refuse_across_block('follower_id', 'following_id');

create function app.count_follower() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set followers_count = p.followers_count + 1 where p.id = new.following_id;
  return null;
end $$;
create trigger count_follower after insert on follows for each row execute function app.count_follower();

-- An account takes all its follows along at once: counted one by one, those of somebody famous would outlast the time limit.
-- Profiles are taken in one order: two who leave the same people would wait for each other otherwise.
create function app.uncount_followers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.profiles p where p.id in (select g.following_id from gone g) order by p.id for no key update;
  update public.profiles p set followers_count = greatest(p.followers_count - g.follows, 0)
  from (select following_id, count(*) as follows from gone group by following_id) g
  where p.id = g.following_id;
  return null;
end $$;
create trigger uncount_followers after delete on follows referencing old table as gone
for each statement execute function app.uncount_followers();

-- Whoever blocks somebody ends the follows between the two, their part in each other's events, and open invitations.
create function app.part_blocked_pair() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- First, and in one order: what is deleted below tells the same. Strangers to each other have nothing to lose: a word without a
  -- loss would say that somebody has blocked them.
  insert into public.own_removals
  select p.id from public.profiles p
  where p.id = new.blocker_id or p.id = new.blocked_id and (
    exists (
      select from public.follows f
      where (f.follower_id, f.following_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id)))
    or exists (
      select from public.messages m
      where least(m.sender_id, m.recipient_id) = least(new.blocker_id, new.blocked_id)
        and greatest(m.sender_id, m.recipient_id) = greatest(new.blocker_id, new.blocked_id)))
  order by p.id
  on conflict (user_id) do update set removed_at = now();
  delete from public.follows f
  where (f.follower_id, f.following_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  delete from public.event_roles r using public.events e
  where e.id = r.event_id
    and (e.author_id, r.user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  delete from public.crew_invites i using public.crews c
  where c.id = i.crew_id and i.status = 'pending' and i.invitee_id in (new.blocker_id, new.blocked_id)
    and array[i.inviter_id, c.owner_id] && array_remove(array[new.blocker_id, new.blocked_id], i.invitee_id);
  delete from public.club_invitations i
  where i.status = 'pending'
    and (i.inviter_id, i.invitee_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  -- Whoever is blocked by a stranger who looked at their page would read who it was.
  delete from public.notifications n
  where n.recipient_id = new.blocked_id and n.actor_id = new.blocker_id and n.type = 'profile_view';
  perform app.part_in_sport(array[new.blocker_id, new.blocked_id]);
  return null;
end $$;
create function app.keep_known_as() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Sent again it stays as it is: moved on to somebody else, it would part nobody, and who blocks a friend in this way would go on
  -- reading where they are, out of their sight.
  if tg_op = 'UPDATE' then
    return old;
  end if;
  select shown.name, case when shown.name = p.username then p.avatar_url end into new.known_as, new.known_face
  from public.profiles p
  cross join lateral (select app.name_in_chat(new.blocked_id, p) as name) shown
  where p.id = new.blocker_id;
  new.knew_them := not app.is_child(new.blocked_id) or app.shows_page(new.blocked_id);
  return new;
end $$;
create trigger b_known_as before insert or update on user_blocks for each row execute function app.keep_known_as();
create trigger part_blocked_pair after insert on user_blocks for each row execute function app.part_blocked_pair();

create trigger a_block before insert or update on path_stars for each row
  execute function app.refuse_across_block('from_user_id', 'to_user_id');

-- Crews

create trigger a_guard before update on crews for each row
  execute function app.keep_columns('id', 'owner_id', 'created_at');
create trigger b_name before insert or update of name on crews for each row execute function app.keep_names('name');
-- Everybody in a crew reads what it is called, also whoever has blocked its owner since. The app names one once, and again only when the
-- first answer was lost.
create function app.keep_crew_words() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.crew_members m where m.crew_id = old.id and m.user_id <> old.owner_id)
    or exists (select from public.crew_invites i where i.crew_id = old.id)
  then
    new.name := old.name;
    new.description := old.description;
    new.icon := old.icon;
  end if;
  return new;
end $$;
revoke execute on function app.keep_crew_words from public;
create trigger c_words before update of name, description, icon on crews for each row when (auth.uid() is not null)
execute function app.keep_crew_words();

-- Who is invited into which crew stays as it was; declining changes nothing but the status.
create function app.guard_crew_invite() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'UPDATE' then
    new.id := old.id;
    new.crew_id := old.crew_id;
    new.invitee_id := old.invitee_id;
    if new.status = 'declined' then
      new.inviter_id := old.inviter_id;
    end if;
  end if;
  -- Sent again within the hour it is the same one: else it would never grow old, and never count as asked again.
  new.created_at := case
    when new.status = 'pending' and (tg_op = 'INSERT' or old.status <> 'pending' or old.inviter_id <> new.inviter_id
      or old.created_at < now() - interval '1 hour') then now()
    else old.created_at end;
  -- Of whoever hides nobody in the crew knows that they are in it: they are asked like anybody else, and hear nothing of it.
  if new.status = 'pending' and app.is_crew_member(new.crew_id) and app.is_crew_member(new.crew_id, new.invitee_id)
    and app.shows_name(new.invitee_id)
  then
    raise exception 'permission denied: already in the crew' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger a_guard before insert or update on crew_invites for each row execute function app.guard_crew_invite();
-- Another member's, which the inviter can't see while the invited person hides, makes room: a refusal would tell of it.
create function app.clear_unseen_invite() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.crew_invites i
  where i.crew_id = new.crew_id and i.invitee_id = new.invitee_id and i.inviter_id <> new.inviter_id
    and not app.shows_name(new.invitee_id);
  return new;
end $$;
create trigger b_unseen before insert on crew_invites for each row when (app.is_client()) execute function app.clear_unseen_invite();
create trigger b_unwelcome before insert or update on crew_invites for each row
  when (new.status = 'pending') execute function app.refuse_unwelcome();

-- The name of a crew or club is words as well: like lines, a stranger sends three and waits. So does whoever asks into the
-- same one again, which may have another name by now. An upsert of a crew's invitation is counted by its update.
create function app.refuse_fourth() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  asked integer;
  is_again boolean;
begin
  if app.are_linked(new.inviter_id, new.invitee_id)
    or exists (select from public.follows f where f.follower_id = new.invitee_id and f.following_id = new.inviter_id)
  then
    return new;
  end if;
  execute format('select count(*) filter (where i.inviter_id = $1 and i.%2$I::text <> $3 and i.status <> ''accepted''),
      count(*) filter (where i.%2$I::text = $3 and (i.status = ''pending'' or %1$L = ''crew_invites'')) > 0
    from public.%1$I i where i.invitee_id = $2', tg_table_name, tg_argv[0])
  into asked, is_again using new.inviter_id, new.invitee_id, to_jsonb(new) ->> tg_argv[0];
  -- One that was withdrawn, or went with its crew, has rung as well. Whoever hides is asked no more often by those in a crew with them:
  -- it would tell that they are.
  if asked >= 3 or (tg_op = 'UPDATE' or not is_again)
    and not (app.shows_name(new.invitee_id) and app.has_let_in(new.invitee_id, new.inviter_id))
    and app.use_up(new.inviter_id::text, 'asks ' || new.invitee_id, '30 days') > 3
  then
    raise exception 'permission denied: wait for them to accept' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger c_strangers before insert on crew_invites for each row when (app.is_client()) execute function app.refuse_fourth('crew_id');
create trigger c_strangers_again before update on crew_invites for each row
  when (app.is_client() and new.status = 'pending' and (old.status <> 'pending' or old.inviter_id <> new.inviter_id
    or old.created_at < now() - interval '1 hour'))
  execute function app.refuse_fourth('crew_id');

-- Nobody comes in across a block with the owner. A refusal would tell the member who invites of that block: they see an invitation
-- that was declined, and the invited person hears of none.
create function app.decline_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.crew_invites i set status = 'declined'
  from public.crews c
  where i.id = new.id and c.id = i.crew_id and app.is_blocked(c.owner_id, i.invitee_id);
  return null;
end $$;
create trigger decline_across_block after insert or update on crew_invites for each row
  when (new.status = 'pending') execute function app.decline_across_block();

-- With a member whom the owner sends away go the invitations they gave; and with anybody those that they got while they were in.
create function app.withdraw_crew_invites() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.crew_invites i
  where i.crew_id = old.crew_id and i.status = 'pending'
    and (i.invitee_id = old.user_id or i.inviter_id = old.user_id and old.user_id is distinct from auth.uid());
  return null;
end $$;
create trigger withdraw_invites after delete on crew_members for each row execute function app.withdraw_crew_invites();

-- Functions: the own profile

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

-- Stores the members of p_updates that name columns the owner may write; everything else in it is ignored.
create function update_profile(p_user_id uuid, p_updates jsonb) returns setof profiles
language plpgsql security definer set search_path = '' as $$
declare
  sent public.profiles;
begin
  perform app.require_self(p_user_id);
  select * into sent from public.profiles p where p.id = p_user_id for update;
  sent := jsonb_populate_record(sent, p_updates);
  update public.profiles p set
    username = sent.username, display_name = sent.display_name, avatar_url = sent.avatar_url,
    cover_url = sent.cover_url, bio = sent.bio, location = sent.location, city = sent.city,
    interests = sent.interests, career_title = sent.career_title, career_description = sent.career_description,
    looks_description = sent.looks_description, gender = sent.gender, hair_style = sent.hair_style,
    body_type = sent.body_type, skin_tone = sent.skin_tone, outfit_vibe = sent.outfit_vibe,
    age_range = sent.age_range, profile_gallery = sent.profile_gallery, writing_style = sent.writing_style,
    is_online = sent.is_online, last_seen = sent.last_seen, identity_mode = sent.identity_mode,
    is_beacon_active = sent.is_beacon_active, beacon_expires_at = sent.beacon_expires_at,
    is_discoverable = sent.is_discoverable, share_events = sent.share_events, show_online = sent.show_online,
    updated_at = sent.updated_at, real_name = sent.real_name, email = sent.email, first_name = sent.first_name,
    surname = sent.surname, clan_name = sent.clan_name, home_village = sent.home_village,
    languages = sent.languages, community_tags = sent.community_tags, siblings = sent.siblings,
    emergency_contacts = sent.emergency_contacts, birth_date = sent.birth_date, birth_year = sent.birth_year,
    age = sent.age, lat = sent.lat, lon = sent.lon, country = sent.country, suburb = sent.suburb,
    address = sent.address, home_base = sent.home_base, website = sent.website, looking_for = sent.looking_for,
    preferred_areas = sent.preferred_areas, theme_id = sent.theme_id, push_token = sent.push_token,
    wants_email = sent.wants_email, confirm_later = sent.confirm_later
  where p.id = p_user_id;
  return query select * from public.my_profile();
end $$;

-- The last step of sign-up: the row is there already unless the account is older than its profile.
create function create_user_profile(p_payload jsonb) returns setof profiles
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (p_payload ->> 'id')::uuid;
begin
  perform app.require_self(me);
  if not exists (select from public.profiles p where p.id = me) then
    perform app.add_profile(u.id, '{}', u.email_confirmed_at is not null) from auth.users u where u.id = me;
  end if;
  return query select * from public.update_profile(me, (
    select coalesce(jsonb_object_agg(sent.key, sent.value), '{}') from jsonb_each(p_payload) sent
    where sent.key in ('username', 'display_name', 'city', 'gender', 'birth_year', 'birth_date', 'interests',
      'is_discoverable', 'wants_email', 'confirm_later')));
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
  update public.profiles p set username = p_username where p.id = p_user_id returning p.username into stored;
  return stored;
end $$;

create function username_taken(p_username text) returns boolean
language sql stable security definer set search_path = '' as $$
  select app.is_house_name(p_username)
    or exists (select from public.profiles p where lower(p.username) = lower(p_username))
$$;

-- A day counts once; days in a row make the streak.
create function log_visit() returns jsonb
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
  return jsonb_build_object('current_streak', coalesce(me.current_streak, 0), 'counted', counts,
    'badges', to_jsonb(coalesce(me.badges, '{}')));
end $$;

-- The phone says every few minutes that it is there; the profile is written only when its owner comes online by that.
create function stay_online() returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.heartbeats (user_id) select p.id from public.profiles p where p.id = auth.uid()
  on conflict (user_id) do update set seen_at = now();
  update public.profiles p set is_online = true
  where p.id = auth.uid() and not p.is_online and p.show_online and p.identity_mode <> 'ghost'
    and p.id in (select l.id from app.listed_people l);
end $$;

-- All at once: no mode, beacon, position or Touch Down of this night is left to follow the caller by. Phones repeat it until
-- they have an answer, and after changes that arrived late: a switch that is on again was on before.
create function panic_disappear() returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set
    before_panic = jsonb_build_object('at', now(),
      'identity_mode', coalesce(p.before_panic ->> 'identity_mode', p.identity_mode),
      'is_discoverable', p.is_discoverable or (p.before_panic ->> 'is_discoverable')::boolean is true,
      'show_online', p.show_online or (p.before_panic ->> 'show_online')::boolean is true,
      'share_events', p.share_events or (p.before_panic ->> 'share_events')::boolean is true),
    updated_at = now(), -- older choices that other devices still hold come too late
    identity_mode = 'ghost', is_beacon_active = false, beacon_expires_at = null, is_discoverable = false,
    show_online = false, share_events = false, is_online = false, last_seen = null, lat = null, lon = null
  where p.id = auth.uid();
  if not found then
    raise exception 'permission denied: no profile to hide' using errcode = '42501';
  end if;
  delete from public.live_checkins c
  where c.user_id = auth.uid()
    and (c.expires_at > now() or c.checked_in_at > now() - interval '6 hours');
  return true;
end $$;

-- The way back, from any device.
create function undo_panic() returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set
    identity_mode = p.before_panic ->> 'identity_mode',
    is_discoverable = (p.before_panic ->> 'is_discoverable')::boolean,
    show_online = (p.before_panic ->> 'show_online')::boolean,
    share_events = (p.before_panic ->> 'share_events')::boolean,
    before_panic = null, updated_at = now()
  where p.id = auth.uid() and p.before_panic is not null;
  return true;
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

-- Functions: finding people

-- Some answers are harmless one by one and tell where everybody lives or goes when asked without end. Of such a kind the caller
-- may ask about `p_most` different things (places, nights, events) within a span, each as often as they like.
create function app.may_ask(p_kind text, p_thing text, p_most integer, p_span interval default '1 day') returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  if app.is_newcomer(auth.uid()) then
    p_most := greatest(1, p_most / 3);
  end if;
  if auth.uid() is null or exists (
    select from app.questions q
    where q.user_id = auth.uid() and q.kind = p_kind and q.since > now() - p_span and p_thing = any (q.things)) then
    return auth.uid() is not null;
  end if;
  insert into app.questions as q values (auth.uid(), p_kind, now(), array[p_thing])
  on conflict (user_id, kind) do update set
    since = case when q.since > now() - p_span then q.since else now() end,
    things = case when q.since > now() - p_span then q.things || p_thing else array[p_thing] end
  where q.since <= now() - p_span or cardinality(q.things) < p_most;
  return found;
end $$;

-- Who can't be found is there for members who know the whole username: that's how friends find each other. Nobody guesses more
-- than twenty a day. Who follows the caller, or is followed by them, stands in their own lists anyway: a coach finds the whole team.
create function app.knows_name(p_username text) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
declare
  hidden uuid := (
    select p.id from public.profiles p
    where lower(p.username) = lower(p_username) and not p.is_discoverable and not exists (
      select from public.follows f where (f.follower_id, f.following_id) in ((p.id, auth.uid()), (auth.uid(), p.id))));
begin
  return auth.uid() is not null and (hidden is null or hidden = auth.uid() or app.may_ask('by name', hidden::text, 20));
end $$;

-- May the caller open somebody's page? Not across a block that the other one made; that of a child only who has to do with
-- them, follows or is followed, or knew the username today. Their ids alone, which stand beside reels and results, open nothing.
create function app.shows_page(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
begin
  return not app.has_blocked_me(p_user) and (not app.is_child(p_user) or me is not null and (
    p_user = me
    or exists (select from public.follows f where (f.follower_id, f.following_id) in ((me, p_user), (p_user, me)))
    or exists (
      select from app.questions q
      where q.user_id = me and q.kind = 'by name' and q.since > now() - interval '1 day' and p_user::text = any (q.things))
    or exists (select from public.event_rsvps a where a.user_id = p_user and a.event_id = any (app.team_event_ids()))
    or p_user = any (app.known_ids())));
end $$;

create function app.refuse_unmet() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not app.shows_page(new.following_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger b_unmet before insert on follows for each row when (app.is_client()) execute function app.refuse_unmet();

-- Lists show nobody who has left, and nobody in celebrity mode without a live beacon.
create view app.listed_people as
select * from public.profiles p
where p.deleted_at is null
  and (p.identity_mode <> 'celebrity'
    or (p.is_beacon_active and (p.beacon_expires_at is null or p.beacon_expires_at > now())));

-- A ghost as others may see them: an alias, and no word or figure that would match a profile. Everybody else stays as
-- they are.
create function app.masked(p_person app.listed_people) returns app.listed_people
language plpgsql stable security definer set search_path = '' as $$
begin
  if p_person.identity_mode <> 'ghost' or p_person.id = auth.uid() then
    return p_person;
  end if;
  return jsonb_populate_record(null::app.listed_people, jsonb_build_object(
    'id', p_person.id, 'username', app.ghost_alias(p_person.id), 'display_name', app.ghost_alias(p_person.id),
    'identity_mode', 'ghost',
    'vibe_score', floor(p_person.vibe_score / 100) * 100, 'interests', '[]'::jsonb, 'is_online', false,
    'is_verified', false, 'is_beacon_active', false));
end $$;

-- One person as the caller may see them. By name only those are found who go by it, and who can't be found only as a search finds them.
create function shown_profile(p_user_id uuid default null, p_username text default null)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, is_verified boolean,
  is_online boolean, last_seen timestamptz, identity_mode text, is_beacon_active boolean, interests text[], location text,
  career_title text, is_discoverable boolean, share_events boolean, gender text, cover_url text, career_description text,
  looks_description text, profile_gallery text[], show_online boolean
)
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.knows_name(p_username) and exists (
    select from public.profiles p where lower(p.username) = lower(p_username) and not p.is_discoverable and not p.is_in_sight)
  then
    p_username := null;
  end if;
  return query
  select shown.id, shown.username, shown.display_name, shown.avatar_url, shown.bio, shown.vibe_score::numeric,
    shown.is_verified, shown.is_online and not across, case when auth.uid() is not null and not across then shown.last_seen end,
    shown.identity_mode,
    shown.is_beacon_active, shown.interests, shown.location, shown.career_title, shown.is_discoverable,
    -- The events that a child hosts say where they will be.
    shown.share_events and not (across and app.is_child(p.id)), shown.gender, shown.cover_url, shown.career_description,
    shown.looks_description, shown.profile_gallery, shown.show_online
  from app.listed_people p, lateral app.masked(p) shown,
    -- Who is known by no more than the username doesn't tell when they are there, as in profile_signals, nor does a child tell a host.
    lateral (select p.id is distinct from auth.uid()
      and not (app.may_reach(auth.uid(), p.id) and (p.is_in_sight or p.id = any (app.known_ids())))) told (across)
  where p.id = any (array[p_user_id, (select named.id from public.profiles named where lower(named.username) = lower(p_username))])
    and (p.id = p_user_id or shown.username = p.username)
    and app.shows_page(p.id);
end $$;

-- How much somebody did. Where they go counts only for those who may know it, and what they keep for nobody else.
create function profile_counts(p_user_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  own boolean := coalesce(p_user_id = auth.uid(), false);
  is_open boolean := auth.uid() is not null and app.shows_whereabouts(p_user_id);
begin
  return jsonb_build_object(
    'events', (select count(*) from public.events e
               where e.author_id = p_user_id and e.deleted_at is null and e.status = 'published' and (own or not e.auto_hidden)),
    'saved', case when own then (select count(*) from public.saved_events s where s.user_id = p_user_id) else 0 end,
    'vibes', case when is_open
      then (select count(*) from public.event_vibes v
            where v.user_id = p_user_id and (own or coalesce(v.identity_mode, 'public') <> 'ghost')) else 0 end,
    'touchdowns', case when own
      then (select count(*) from public.event_stamps s where s.user_id = p_user_id and s.touched_down_at is not null)
      when is_open
      then (select count(*) from public.live_checkins c
            where c.user_id = p_user_id and (own or coalesce(c.identity_mode, 'public') <> 'ghost')) else 0 end,
    'followers', (select count(*) from public.follows f where f.following_id = p_user_id),
    'following', case when own then (select count(*) from public.follows f where f.follower_id = p_user_id) else 0 end);
end $$;

-- The events somebody was at, the latest first, as others may know them: title and place, from the day after, without hours. A
-- festival's stamp shows when it is over, an exhibition's after a week. The owner's are memories; others read what the event is called
-- by now, since its host may have taken the own address out, and nothing of one that moderators took down, that is held back or that went
-- with its host's account.
create function passport(p_user_id uuid)
returns table (id uuid, title text, venue_name text, stamp_color text, stamp_icon text)
language plpgsql stable security definer set search_path = '' as $$
declare
  is_own constant boolean := coalesce(p_user_id = auth.uid(), false);
begin
  return query
  select s.id, case when is_own then s.title else e.title end, case when is_own then s.venue_name else e.venue_name end,
    s.stamp_color, s.stamp_icon
  from public.event_stamps s
  left join public.events e on e.id = s.event_id
  where s.user_id = p_user_id and (is_own
    or app.shows_whereabouts(s.user_id, s.identity_mode)
      and greatest(app.night(s.created_at), least(app.night(app.event_end(e)), app.night(s.created_at) + 7)) < app.night()
      and not e.auto_hidden and not exists (select from public.event_removals r where r.event_id = e.id and r.by_moderators))
  order by s.created_at desc
  limit 1000;
end $$;

-- Years of birth are told in steps of five.
create function app.about_born(p_year integer) returns integer language sql immutable
return (round(p_year / 5.0) * 5)::integer;

-- More words than any group of interests holds.
create function app.words_of(p_list jsonb) returns text[] language sql immutable
return array(select word from jsonb_array_elements_text(p_list) word limit 200);

-- Can it be the person who is described, as { gender, hair_style, body_type, skin_tone, interests: [], ages: [18, 30] }? What
-- isn't known of them speaks for them, and so does the age of whoever can't be found: it is told to nobody.
create function app.looks_like(p_person app.listed_people, p_looks jsonb) returns boolean language sql stable
return p_looks is null or (
  (p_looks->>'gender' is null or coalesce(app.gender_key(p_person.gender), p_looks->>'gender') = p_looks->>'gender')
  and (p_looks->>'hair_style' is null or coalesce(p_person.hair_style, '') = ''
    or position(lower(p_looks->>'hair_style') in lower(p_person.hair_style)) > 0)
  and (p_looks->>'body_type' is null or coalesce(p_person.body_type, '') in ('', p_looks->>'body_type'))
  and (p_looks->>'skin_tone' is null or coalesce(p_person.skin_tone, '') in ('', p_looks->>'skin_tone'))
  and (p_looks->'interests' is null or p_person.interests is null
    or lower(p_person.interests::text)::text[] && app.words_of(p_looks->'interests'))
  and (p_looks->'ages' is null or p_person.birth_year is null or not p_person.is_discoverable
    or extract(year from now()) - app.about_born(p_person.birth_year)
      between (p_looks#>>'{ages,0}')::integer - 2 and (p_looks#>>'{ages,1}')::integer + 2));

-- The highest Voru Scores first. Who can't be found is there for members who know the whole username. Ghosts stand in no list:
-- the answer to a message would name them. A search looks into names, and into what people say of themselves unless only names
-- count.
create function search_people(
  p_mode text default 'all', p_query text default null, p_limit integer default 100, p_city text default null,
  p_only_names boolean default false, p_offset integer default 0, p_looks jsonb default null
)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, location text, city text, is_online boolean,
  last_seen timestamptz, is_verified boolean, vibe_score numeric, interests text[], gender text, hair_style text,
  body_type text, skin_tone text, birth_year integer, identity_mode text, is_beacon_active boolean
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  blocked uuid[] := app.blocked_ids();
  name text := nullif(ltrim(btrim(p_query), '@'), '');
  pattern text := app.containing(name);
  whole_name text := case when name is not null and app.knows_name(name) then lower(name) end;
  known uuid[] := array( -- of those who can't be found the others don't tell when they are there
    select p.id from public.profiles p
    -- Asked of who was found alone (select): the planner would begin with everybody whom a host of thousands knows.
    where lower(p.username) = whole_name and app.may_reach(auth.uid(), p.id) and (select p.id = any (app.known_ids())));
begin
  return query
  with found as not materialized (
    select p.* from app.listed_people p
    where (p.is_discoverable or lower(p.username) = whole_name) and p.identity_mode <> 'ghost'
      and p.id is distinct from auth.uid()
      and p.id <> all (blocked)
      and (p_mode is distinct from 'online' or p.is_online and (p.is_discoverable or p.id = any (known)))
      and (p_city is null or p.city = p_city)
      and (pattern is null or p.username ilike pattern or p.display_name ilike pattern
        or (not p_only_names and p.bio ilike pattern))
      and app.looks_like(p, p_looks))
  select p.id, p.username, p.display_name, p.avatar_url, p.bio, p.location, p.city,
    p.is_online and (p.is_discoverable or p.id = any (known)),
    case when auth.uid() is not null and (p.is_discoverable or p.id = any (known)) then p.last_seen end, p.is_verified, p.vibe_score::numeric, p.interests, p.gender,
    p.hair_style, p.body_type, p.skin_tone, case when p.is_discoverable then app.about_born(p.birth_year) end,
    p.identity_mode, p.is_beacon_active
  from (
    select * from found f where lower(f.username) = whole_name
    union all
    -- By the score alone, which an index knows: for a word that half the country has nobody looks at all of them.
    (select * from found f where lower(f.username) is distinct from whole_name order by f.vibe_score desc, f.id
      limit least(greatest(p_limit, 0)::bigint + greatest(p_offset, 0), 1000))) p
  order by lower(p.username) = whole_name desc nulls last, p.vibe_score desc, p.id
  -- Nobody leafs through everybody.
  limit least(greatest(p_limit, 0), greatest(1000 - greatest(p_offset, 0), 0)) offset greatest(p_offset, 0);
end $$;

-- How far somebody is from the middle of a field of 0.05° (some 5 km): their own position is moved to the middle of its field too,
-- and the answer tells steps of 5 km ("5" = under 5 km): a finer one would lead to somebody's door. Null
-- while one of the two is unknown.
create function app.steps_away(p_lat double precision, p_lon double precision, p_lat0 double precision, p_lon0 double precision)
returns integer
language sql immutable
return case when p_lat + p_lat0 is not null then
  greatest(ceil(12742 * asin(sqrt(least(1, sind((round(p_lat / 0.05) * 0.05 - p_lat0) / 2) ^ 2
  + cosd(p_lat0) * cosd(round(p_lat / 0.05) * 0.05) * sind((round(p_lon / 0.05) * 0.05 - p_lon0) / 2) ^ 2))) / 5), 1)::integer * 5 end;

-- Who is around, of those seen within the last day.
-- The square that the index answers holds the whole circle, so that its edge never decides about a person, and nobody looks
-- around from more than ten fields a day.
create function get_safe_nearby_ravazu(
  u_lat double precision, u_lon double precision, radius_km numeric, p_looks jsonb default null
)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, interests text[],
  career_title text, gender text, hair_style text, body_type text, skin_tone text, birth_year integer,
  is_online boolean, last_seen timestamptz, is_verified boolean, identity_mode text, is_beacon_active boolean,
  distance_km integer
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  field constant double precision := 0.05;
  radius constant double precision := greatest(radius_km, 5);
  blocked uuid[] := app.blocked_ids();
  lat0 double precision := round(least(greatest(u_lat, -90), 90) / field) * field;
  lon0 double precision := round(least(greatest(u_lon, -180), 180) / field) * field;
  reach double precision := least(radius, 20100) / 111.0; -- as degrees, a little more than it is
  lon_reach double precision := case when abs(lat0) + reach < 90 then asind(sind(reach) / cosd(lat0)) else 360 end;
begin
  if not app.may_ask('nearby', format('%s %s', round(lat0 / field), round(lon0 / field)), 10) then
    raise exception 'permission denied: people are found around ten places a day' using errcode = '42501';
  end if;
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.bio, p.vibe_score::numeric, p.interests, p.career_title,
    p.gender, p.hair_style, p.body_type, p.skin_tone, app.about_born(p.birth_year), p.is_online,
    p.last_seen, p.is_verified, p.identity_mode, p.is_beacon_active, away.km
  from app.listed_people p
  cross join lateral (select app.steps_away(p.lat, p.lon, lat0, lon0) as km) away
  where p.lat between lat0 - reach - field and lat0 + reach + field
    and p.lon between lon0 - lon_reach - field and lon0 + lon_reach + field
    and p.is_discoverable and p.identity_mode <> 'ghost' and (p.is_online or p.last_active_at > now() - interval '1 day')
    and p.id <> auth.uid() and p.id <> all (blocked)
    and away.km <= radius and app.looks_like(p, p_looks)
  order by away.km, p.vibe_score desc
  limit 100;
end $$;

-- Whom the people I follow follow, most shared first, filled up with the highest Voru Scores. Whoever hides shows no list of theirs (see
-- follow_list), so nor is it counted here: to somebody who follows nobody else it would be that list.
create function suggested_follows(p_user uuid, p_limit integer default 14)
returns table (suggested_id uuid, mutual_count integer, username text, avatar_url text, is_verified boolean)
language plpgsql stable security definer set search_path = '' as $$
declare
  wanted integer := least(greatest(p_limit, 0), 100);
  blocked uuid[] := app.blocked_ids();
begin
  perform app.require_self(p_user);
  return query
  with followed as (
    select f.following_id as id from public.follows f where f.follower_id = p_user
  ), open_people as not materialized (
    select p.id, p.vibe_score from app.listed_people p
    where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> p_user and p.id <> all (blocked)
      and not exists (select from followed where followed.id = p.id)
  ), shared as (
    select theirs.following_id as id, count(*)::integer as mutuals
    from (select f.following_id from public.follows f where f.follower_id = p_user
          order by f.created_at desc limit 300) mine
    join app.listed_people p on p.id = mine.following_id and p.identity_mode <> 'ghost'
    cross join lateral (
      select f.following_id from public.follows f where f.follower_id = mine.following_id
      order by f.created_at desc limit 200) theirs
    group by theirs.following_id
  ), near as (
    select p.id, shared.mutuals, p.vibe_score from shared join open_people p using (id)
    order by shared.mutuals desc, p.vibe_score desc limit wanted
  ), far as (
    select p.id, 0, p.vibe_score from open_people p
    where not exists (select from near where near.id = p.id)
    order by p.vibe_score desc limit wanted
  )
  select found.id, found.mutuals, p.username, p.avatar_url, p.is_verified
  from (select * from near union all select * from far) found join public.profiles p using (id)
  order by found.mutuals desc, found.vibe_score desc limit wanted;
end $$;

-- People who can be found and share one of the caller's names, whatever the letter case. Names are for their owner alone: a
-- typed one must not lead to the account that somebody opened under another, so relatives are counted and invited here and
-- never named. Blocks leave nobody out: the number would tell whom it counts.
create function app.kin() returns table (id uuid, names text[])
language plpgsql stable security definer set search_path = '' as $$
declare
  me public.profiles;
begin
  select * into me from public.profiles p where p.id = auth.uid();
  return query
  select p.id, array_agg(shared.name order by shared.name)
  from (
    select k.id, 'firstName' as name from public.profiles k where lower(k.first_name) = lower(nullif(btrim(me.first_name), ''))
    union all
    select k.id, 'surname' from public.profiles k where lower(k.surname) = lower(nullif(btrim(me.surname), ''))
    union all
    select k.id, 'clan' from public.profiles k where lower(k.clan_name) = lower(nullif(btrim(me.clan_name), ''))
  ) shared
  join app.listed_people p on p.id = shared.id
  where p.is_discoverable and p.identity_mode <> 'ghost' and p.id <> me.id
  group by p.id;
end $$;

-- How many people share these names with the caller, all of them: { names: ['surname', 'clan'], total: 4 }. Fewer than three
-- are never counted: whoever types a rare name would learn whether its bearer is here.
create function app.counted_kin() returns table (names text[], total integer)
language sql stable security definer set search_path = '' as $$
  select chosen.names, count(*)::integer
  from app.kin() kin
  join (values (array['firstName']), (array['surname']), (array['clan']), (array['firstName', 'surname']),
    (array['firstName', 'clan']), (array['surname', 'clan']), (array['firstName', 'surname', 'clan'])) chosen (names)
    on kin.names @> chosen.names
  group by chosen.names having count(*) >= 3
$$;

-- The caller's names, and how many share them.
create function find_kin() returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'terms', jsonb_build_object('firstName', coalesce(btrim(me.first_name), ''), 'surname', coalesce(btrim(me.surname), ''),
      'clan', coalesce(btrim(me.clan_name), '')),
    'shared', (
      select coalesce(jsonb_agg(to_jsonb(k) order by cardinality(k.names), k.names), '[]') from app.counted_kin() k))
  from public.profiles me where me.id = auth.uid()
$$;

-- Birthdays of today; the year stays private, and so do other days: they would lead from a date to its person. Asked about
-- certain people it answers for those whom the caller follows.
create function birthdays_on(p_day date default null, p_user_ids uuid[] default null, p_limit integer default 30)
returns table (id uuid, username text, display_name text, avatar_url text, city text, birth_date date)
language plpgsql stable security definer set search_path = '' as $$
declare
  today date := app.today();
  blocked uuid[] := app.blocked_ids();
begin
  if p_day <> today then
    raise exception 'invalid input: birthdays are told on their day' using errcode = '22023';
  end if;
  if cardinality(p_user_ids) > 500 then
    raise exception 'invalid input: at most 500 people' using errcode = '22023';
  end if;
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.city,
    make_date(1904, extract(month from p.birth_date)::integer, extract(day from p.birth_date)::integer)
  from app.listed_people p
  where extract(month from p.birth_date) = extract(month from today)
    and extract(day from p.birth_date) = extract(day from today)
    and case when p_user_ids is null then p.is_discoverable
      else p.id = any (p_user_ids) and exists (
        select from public.follows f where f.follower_id = auth.uid() and f.following_id = p.id)
        and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year), p.id) end
    and p.identity_mode <> 'ghost' and p.id <> all (blocked)
  order by p.vibe_score desc
  limit least(greatest(p_limit, 0), 500);
end $$;

-- Without those who can't be found: a page tells their exact score, and here it would say that they are online.
create function score_sample() returns numeric[]
language sql stable security definer set search_path = '' as $$
  select array(
    select p.vibe_score::numeric from public.profiles p
    where p.is_online and p.is_discoverable and p.vibe_score > 0
    order by random() limit 80)
$$;

-- Counting whole tables is slow: from 50,000 rows on the planner's estimate is good enough.
create function global_stats() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  people bigint := (select reltuples from pg_class where oid = 'public.profiles'::regclass);
  events bigint := (select reltuples from pg_class where oid = 'public.events'::regclass);
  vibes bigint := (select reltuples from pg_class where oid = 'public.event_vibes'::regclass);
begin
  if people < 50000 then people := (select count(*) from public.profiles); end if;
  if events < 50000 then events := (select count(*) from public.events); end if;
  if vibes < 50000 then vibes := (select count(*) from public.event_vibes); end if;
  return jsonb_build_object('users', people, 'events', events, 'vibes', vibes);
end $$;

-- Functions: follows

create function follow_user(p_follower_id uuid, p_following_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_follower_id);
  if p_follower_id = p_following_id then
    raise exception 'invalid input: nobody follows themselves' using errcode = '22023';
  end if;
  insert into public.follows (follower_id, following_id) values (p_follower_id, p_following_id) on conflict do nothing;
  return true;
end $$;

create function unfollow_user(p_follower_id uuid, p_following_id uuid) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_follower_id);
  delete from public.follows f where f.follower_id = p_follower_id and f.following_id = p_following_id;
  return true;
end $$;

-- How the caller stands to somebody, and how many follow them and are followed. An alias has no figures: they would match
-- a profile.
create function ties_with(p_user_id uuid)
returns table (follows boolean, follows_back boolean, is_blocked boolean, followers integer, following integer)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select
    exists (select from public.follows f where f.follower_id = auth.uid() and f.following_id = p.id),
    exists (select from public.follows f where f.follower_id = p.id and f.following_id = auth.uid()),
    exists (select from public.user_blocks b where b.blocker_id = auth.uid() and b.blocked_id = p.id),
    case when named.here then p.followers_count end,
    case when named.here then (select count(*) from public.follows f where f.follower_id = p.id)::integer end
  from public.profiles p
  cross join lateral (select coalesce(p.id = auth.uid(), false)
    or app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) as here) named
  where p.id = p_user_id and p.deleted_at is null and app.shows_page(p.id);
end $$;

-- Who follows somebody ('followers') or is followed by them ('following'), the newest first. Whoever hides shows no list and stands in
-- none, but in those of the people they follow each other with: these are read where they are, and have to find who reads it. Whoever
-- can't be found stands in the own lists alone.
create function follow_list(p_user_id uuid, p_mode text, p_offset integer default 0)
returns table (id uuid, username text, display_name text, avatar_url text, vibe_score numeric, is_verified boolean)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  own boolean := coalesce(p_user_id = auth.uid(), false);
  blocked uuid[] := app.blocked_ids();
begin
  if not own and not exists (
    select from app.listed_people p
    where p.id = p_user_id and p.identity_mode <> 'ghost' and app.shows_page(p.id)
  ) then
    return;
  end if;
  return query
  -- A score that moves would tell that somebody who hides goes out.
  select p.id, p.username, p.display_name, p.avatar_url, case when open then p.vibe_score::numeric end, p.is_verified
  -- Asked from outside, an index gives the page in its order; inside, all 40,000 followers of a star would be sorted for it.
  from (
    select 'followers' as mode, f.following_id as whose, f.follower_id as person, f.created_at, f.id from public.follows f
    union all
    select 'following', f.follower_id, f.following_id, f.created_at, f.id from public.follows f
  ) tie
  join public.profiles p on p.id = tie.person and p.deleted_at is null
  cross join lateral (select app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) as open) shown
  where tie.mode = p_mode and tie.whose = p_user_id and p.id <> all (blocked)
    and case when open then own or p.is_discoverable else own and app.follow_each_other(p.id, p_user_id) end
  order by tie.created_at desc, tie.id
  offset greatest(p_offset, 0) limit 50;
end $$;

-- Whom the caller has blocked, the latest first; whoever hides under the alias, as a child whom they don't know: its id stands beside the
-- party that it hosts. Whoever has blocked the caller too is called as they were known then.
create function blocked_people()
returns table (id uuid, username text, display_name text, avatar_url text)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select p.id, shown.name, case when shown.name = p.username then p.display_name end,
    case when shown.name = p.username and (theirs.id is null or theirs.known_face = p.avatar_url) then p.avatar_url end
  from public.user_blocks b
  join public.profiles p on p.id = b.blocked_id and p.deleted_at is null
  left join public.user_blocks theirs on theirs.blocker_id = p.id and theirs.blocked_id = b.blocker_id
  cross join lateral (select coalesce(
    theirs.known_as, case when b.knew_them and app.is_openly_named(p) then p.username else app.ghost_alias(p.id) end) as name) shown
  where b.blocker_id = auth.uid()
  order by b.created_at desc, b.id;
end $$;

-- Whom the caller follows and is followed by.
create function mutual_ids() returns setof uuid
language sql stable security definer set search_path = '' as $$
  select mine.following_id from public.follows mine
  join public.follows back on back.follower_id = mine.following_id and back.following_id = mine.follower_id
  where mine.follower_id = auth.uid()
$$;

create function mutuals_online()
returns table (id uuid, username text, avatar_url text, bio text, vibe_score numeric, last_seen timestamptz)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
begin
  return query
  select p.id, p.username, p.avatar_url, p.bio, p.vibe_score::numeric, p.last_seen
  from public.follows mine
  join public.follows back on back.follower_id = mine.following_id and back.following_id = mine.follower_id
  join app.listed_people p on p.id = mine.following_id
  where mine.follower_id = auth.uid()
    and p.is_online
    and p.identity_mode <> 'ghost' and p.id <> all (blocked)
  order by p.vibe_score desc;
end $$;

-- The newest 1000 people the caller follows, without those across a block, and without children who don't follow back: what they post
-- would say where they will be. Who waits to be erased follows nobody.
create function app.followed_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
begin
  return array(
    select f.following_id from public.follows f
    join public.profiles p on p.id = f.following_id and p.deleted_at is null
    where f.follower_id = auth.uid() and f.following_id <> all (blocked) and not (select app.is_leaving())
      and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year), p.id)
    order by f.created_at desc limit 1000);
end $$;

-- Of these people, the ones whose whereabouts the caller may know.
create function app.open_ids(p_ids uuid[]) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
begin
  return array(
    select p.id from public.profiles p
    where p.id = any (p_ids) and p.deleted_at is null and p.share_events and p.id <> all (blocked)
      and (p.is_discoverable or app.follow_each_other(p.id, auth.uid()))
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at));
end $$;

-- Of these people, the ones who go by their own name.
create function app.named_ids(p_ids uuid[]) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select p.id from public.profiles p
    where p.id = any (p_ids) and p.deleted_at is null
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      and app.is_named_at(app.years(p.birth_date, p.age, p.birth_year), p.id));
end $$;

-- What people did lately: as many as `p_most` of each kind, the latest first. Where somebody goes is told of `p_open`, whom
-- they like of `p_named`, what they post of `p_followed`; of events that ended two days ago nothing is.
create function app.deeds_of(
  p_open uuid[], p_named uuid[], p_followed uuid[], p_since timestamptz, p_kinds text[], p_most integer
) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select coalesce(jsonb_agg(jsonb_strip_nulls(jsonb_build_object(
      'kind', deed.kind, 'id', deed.id, 'at', deed.at, 'expires_at', deed.expires_at)) || jsonb_build_object(
      'actor', jsonb_build_object('id', p.id, 'username', p.username, 'avatar_url', p.avatar_url,
        'is_online', p.is_online, 'last_seen', p.last_seen),
      'event', case when e.id is not null then jsonb_build_object('id', e.id, 'title', e.title,
        'event_date', e.event_date, 'event_time', e.event_time, 'venue_name', e.venue_name, 'address', e.address,
        'city', e.city, 'category', e.category, 'media', e.media, 'going', e.going) end,
      'reel', case when r.id is not null then jsonb_build_object('id', r.id, 'caption', r.caption) end
    ) order by deed.at desc), '[]')
    from (
      (select 'rsvp' as kind, d.* from unnest(p_open) person cross join lateral (
        select a.id, a.user_id, a.created_at as at, null::timestamptz as expires_at, a.event_id, null::uuid as reel_id
        from public.event_rsvps a where a.user_id = person and a.status = 'going' and a.created_at > p_since
          and (coalesce(a.identity_mode, 'public') = 'public' or app.shows_whereabouts(a.user_id, a.identity_mode))
        order by a.created_at desc limit p_most) d
      where 'rsvp' = any (p_kinds) order by d.at desc limit p_most)
      union all
      (select 'vibe', d.* from unnest(p_named) person cross join lateral (
        select v.id, v.user_id, v.created_at as at, null::timestamptz, v.event_id, null::uuid
        from public.event_vibes v join public.profiles g on g.id = v.user_id
        where v.user_id = person and v.created_at > p_since
          and app.goes_by_name(g.identity_mode, v.identity_mode, g.is_beacon_active, g.beacon_expires_at)
        order by v.created_at desc limit p_most) d
      where 'vibe' = any (p_kinds) order by d.at desc limit p_most)
      union all
      (select 'checkin', d.* from unnest(p_open) person cross join lateral (
        select c.id, c.user_id, c.checked_in_at as at, c.expires_at, c.event_id, null::uuid
        from public.live_checkins c where c.user_id = person and c.checked_in_at > p_since
          and (coalesce(c.identity_mode, 'public') = 'public' or app.shows_whereabouts(c.user_id, c.identity_mode))
        order by c.checked_in_at desc limit p_most) d
      where 'checkin' = any (p_kinds) order by d.at desc limit p_most)
      union all
      (select 'door', d.* from unnest(p_open) person cross join lateral (
        select c.id, c.user_id, c.checked_in_at as at, null::timestamptz, c.event_id, null::uuid
        from public.event_checkins c where c.user_id = person and c.checked_in_at > p_since
          and (coalesce(c.identity_mode, 'public') = 'public' or app.shows_whereabouts(c.user_id, c.identity_mode))
        order by c.checked_in_at desc limit p_most) d
      where 'door' = any (p_kinds) order by d.at desc limit p_most)
      union all
      (select 'event', d.* from unnest(p_followed) person cross join lateral (
        select n.id, n.author_id, n.created_at as at, null::timestamptz, n.id as event_id, null::uuid
        from public.events n where n.author_id = person and n.created_at > p_since
          and n.deleted_at is null and not n.auto_hidden
        order by n.created_at desc limit p_most) d
      where 'event' = any (p_kinds) order by d.at desc limit p_most)
      union all
      (select 'reel', d.* from unnest(p_followed) person cross join lateral (
        select n.id, n.user_id, n.created_at as at, null::timestamptz, null::uuid, n.id as reel_id
        from public.reels n where n.user_id = person and n.created_at > p_since and app.can_see_reel(n.id)
          and app.reel_card(n.user_id, n.id, n.event_id, n.identity_mode) ->> 'identity_mode' = 'public'
        order by n.created_at desc limit p_most) d
      where 'reel' = any (p_kinds) order by d.at desc limit p_most)
    ) deed
    join public.profiles p on p.id = deed.user_id
    left join public.events e on e.id = deed.event_id and e.deleted_at is null and not e.auto_hidden
      and coalesce(app.night(app.event_end(e)), app.today()) > app.today() - 2
    left join public.reels r on r.id = deed.reel_id
    where e.id is not null or r.id is not null
  );
end $$;

-- Events and reels are public deeds; a like tells who somebody is, answers and check-ins where.
create function crew_activity(p_since timestamptz default null, p_kinds text[] default null, p_limit integer default 40)
returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  followed uuid[] := app.followed_ids();
begin
  return app.deeds_of(app.open_ids(followed), app.named_ids(followed), followed, coalesce(p_since, '-infinity'),
    coalesce(app.first_of(p_kinds, 20), array['rsvp', 'vibe', 'checkin', 'door', 'event', 'reel']), least(greatest(p_limit, 0), 500));
end $$;

-- How many of the followed go there. Past events have none: whoever follows one person would read their past from it.
create function crew_going_counts(p_event_ids uuid[]) returns table (event_id uuid, going integer)
language plpgsql stable security definer set search_path = '' as $$
declare
  open_people uuid[] := app.open_ids(app.followed_ids());
begin
  return query
  select listed.id, (
    select count(*)::integer from public.event_rsvps a
    where a.event_id = listed.id and a.user_id = any (open_people) and a.status = 'going'
      and (coalesce(a.identity_mode, 'public') = 'public' or app.shows_whereabouts(a.user_id, a.identity_mode))
      and exists (select from public.events e where e.id = listed.id and coalesce(app.night(app.event_end(e)), app.today()) > app.today() - 2))
  from unnest(app.first_of(p_event_ids, 200)) listed(id);
end $$;

create function crew_moves(p_limit integer default 50) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  open_people uuid[] := app.open_ids(app.followed_ids());
begin
  return (
    select coalesce(jsonb_agg(jsonb_build_object('event', move.event, 'attendees', move.attendees)
      order by move.event_date, move.event_time), '[]')
    from (
      select next.event_date, next.event_time,
        jsonb_build_object('id', next.id, 'title', next.title, 'event_date', next.event_date, 'address', next.address,
          'city', next.city, 'category', next.category, 'media', next.media) as event,
        jsonb_agg(jsonb_build_object('username', p.username, 'avatar_url', p.avatar_url) order by next.answered) as attendees
      from (
        select e.id, e.title, e.event_date, e.event_time, e.address, e.city, e.category, e.media,
          a.user_id, a.created_at as answered
        from public.event_rsvps a join public.events e on e.id = a.event_id
        where a.user_id = any (open_people) and a.status = 'going'
          and e.ends_on >= app.today() -- an index knows it
          and (e.event_date > app.today() or app.event_end(e) > now())
          and (coalesce(a.identity_mode, 'public') = 'public' or app.shows_whereabouts(a.user_id, a.identity_mode))
          and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
        order by e.event_date, e.event_time, a.created_at
        limit least(greatest(p_limit, 0), 500)
      ) next
      join public.profiles p on p.id = next.user_id
      group by next.id, next.title, next.event_date, next.event_time, next.address, next.city, next.category, next.media
    ) move
  );
end $$;

-- All that the feed tells of people, in one answer: nobody who hides, keeps their evenings private or stands across a
-- block. The lists are as long as the feed shows them, the counts are whole.
create function feed_people() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  followed uuid[] := app.followed_ids();
  open_people uuid[] := app.open_ids(followed);
begin
  return jsonb_build_object(
    'stories', public.story_rings(),
    'online', (
      select jsonb_build_object('count', count(*), 'people', coalesce(jsonb_agg(jsonb_build_object(
        'id', m.id, 'username', m.username, 'avatar_url', m.avatar_url) order by m.place) filter (where m.place <= 3), '[]'))
      from (select *, row_number() over (order by vibe_score desc, id) as place from public.mutuals_online()) m),
    'out', (
      select jsonb_build_object('count', count(*), 'people', coalesce(jsonb_agg(jsonb_build_object(
        'id', p.id, 'username', p.username, 'avatar_url', p.avatar_url, 'at', o.checked_in_at,
        'event', case when e.id is not null then jsonb_build_object('id', e.id, 'title', e.title,
          'venue_name', e.venue_name, 'address', e.address, 'city', e.city) end
        ) order by o.place) filter (where o.place <= 5), '[]'))
      from (
        select c.*, row_number() over (order by c.checked_in_at desc, c.user_id) as place
        from unnest(open_people) person cross join lateral (
          select c.user_id, c.event_id, c.checked_in_at from public.live_checkins c
          where c.user_id = person
            and c.checked_in_at between now() - interval '6 hours' and now() + interval '1 minute'
            and app.is_here(c.checked_in_at, c.expires_at)
            and (coalesce(c.identity_mode, 'public') = 'public' or app.shows_whereabouts(c.user_id, c.identity_mode))
          order by c.checked_in_at desc limit 1) c
      ) o
      join public.profiles p on p.id = o.user_id
      left join public.events e on e.id = o.event_id and o.place <= 5 and e.deleted_at is null and not e.auto_hidden),
    'activity', (
      select coalesce(jsonb_agg(jsonb_build_object('id', deed -> 'id', 'kind', deed -> 'kind', 'at', deed -> 'at',
        'actor', jsonb_build_object('id', deed #> '{actor,id}', 'username', deed #> '{actor,username}',
          'avatar_url', deed #> '{actor,avatar_url}'),
        'event_id', deed #> '{event,id}', 'reel_id', deed #> '{reel,id}',
        'title', coalesce(deed #>> '{event,title}', left(deed #>> '{reel,caption}', 40))) order by place), '[]')
      from jsonb_array_elements(app.deeds_of(open_people, open_people, open_people, now() - interval '48 hours',
        array['rsvp', 'vibe', 'door', 'event', 'reel'], 10)) with ordinality deeds(deed, place)
      where place <= 20),
    'unread', (
      select count(*) from (
        select a.action_type, a.actor_id from public.activity_feed a
        where a.recipient_id = me and not a.read order by a.id desc limit 100) news
      where app.may_still_hear(news.action_type, news.actor_id)),
    'has_hosted', exists (
      select from public.events e where e.author_id = me and e.deleted_at is null
        and e.created_at >= date_trunc('month', app.today()::timestamp) at time zone 'Africa/Johannesburg'),
    'moves', (
      select coalesce(jsonb_agg(jsonb_build_object('event', (move -> 'event') - 'media',
        'going', jsonb_array_length(move -> 'attendees'),
        'people', jsonb_path_query_array(move, '$.attendees[0 to 3]')) order by place), '[]')
      from jsonb_array_elements(public.crew_moves()) with ordinality moves(move, place)
      where place <= 10),
    'suggestions', (
      select coalesce(jsonb_agg(jsonb_build_object('id', p.id, 'username', p.username, 'display_name', p.display_name,
        'avatar_url', p.avatar_url, 'is_verified', p.is_verified, 'bio', p.bio, 'career_title', p.career_title,
        'mutual_count', s.mutual_count) order by s.mutual_count desc, p.vibe_score desc), '[]')
      from public.suggested_follows(me) s join public.profiles p on p.id = s.suggested_id),
    'birthdays', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', b.id, 'username', b.username, 'display_name', b.display_name, 'avatar_url', b.avatar_url)), '[]')
      from public.birthdays_on(p_limit => 11) b where b.id <> me));
end $$;

-- Functions: crews

-- With an id of the phone's own, a second try makes no second crew.
create function create_crew(
  p_name text, p_description text default null, p_icon text default null, p_color text default null, p_id uuid default null
) returns crews
language plpgsql security definer set search_path = '' as $$
declare
  crew public.crews;
begin
  if btrim(coalesce(p_name, '')) = '' then
    raise exception 'invalid input: a crew needs a name' using errcode = '22023';
  end if;
  -- The first answer was lost, and something may have been changed since.
  update public.crews c
  set name = btrim(p_name), description = p_description, icon = coalesce(p_icon, c.icon), color = coalesce(p_color, c.color)
  where c.id = p_id and c.owner_id = auth.uid() returning * into crew;
  if found then
    return crew;
  end if;
  insert into public.crews (id, name, description, icon, color, owner_id)
  values (coalesce(p_id, gen_random_uuid()), btrim(p_name), p_description, coalesce(p_icon, 'account-group'),
    coalesce(p_color, '#7c3aed'), auth.uid())
  returning * into crew;
  insert into public.crew_members (crew_id, user_id, role) values (crew.id, auth.uid(), 'owner');
  return crew;
end $$;

create function accept_crew_invite(p_invite_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  joined uuid;
begin
  update public.crew_invites i set status = 'accepted'
  where i.id = p_invite_id and i.invitee_id = auth.uid() and i.status = 'pending'
  returning i.crew_id into joined;
  if joined is null then
    raise exception 'permission denied: no open invitation' using errcode = '42501';
  end if;
  insert into public.crew_members (crew_id, user_id) values (joined, auth.uid()) on conflict do nothing;
  return true;
end $$;

-- Whom a member may ask to join: people they follow who are not in the crew yet, the latest followed first; of many, those
-- who go by such a name.
create function crew_candidates(p_crew_id uuid, p_name text default null)
returns table (id uuid, username text, avatar_url text)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
  pattern text := app.containing(p_name);
begin
  if not app.is_crew_member(p_crew_id) then
    return;
  end if;
  return query
  select p.id, p.username, p.avatar_url
  from public.follows f
  join public.profiles p on p.id = f.following_id and p.deleted_at is null
  where f.follower_id = auth.uid() and p.id <> all (blocked)
    and (pattern is null or p.username ilike pattern or p.display_name ilike pattern)
    and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    and not exists (select from public.crew_members m where m.crew_id = p_crew_id and m.user_id = p.id)
    and app.may_reach(auth.uid(), p.id)
  order by f.created_at desc, f.id
  limit 200;
end $$;

-- Functions: crossed paths

-- Whom somebody met, or whether they met `p_other`: at how many of their last 100 events the other one was too. Whoever hid
-- there isn't counted.
create function app.crossings_of(p_user uuid, p_other uuid default null)
returns table (user_id uuid, crossings integer, last_crossed_at timestamptz, event_ids uuid[])
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  return query
  select other.user_id, count(*)::integer, max(greatest(mine.checked_in_at, other.checked_in_at)), array_agg(other.event_id)
  from (select c.event_id, c.checked_in_at from public.live_checkins c where c.user_id = p_user
        order by c.checked_in_at desc limit 100) mine
  join public.live_checkins other on other.event_id = mine.event_id
  where other.user_id <> p_user and (p_other is null or other.user_id = p_other)
    and (coalesce(other.identity_mode, 'public') = 'public'
      or app.shows_whereabouts(other.user_id, other.identity_mode))
  group by other.user_id;
end $$;

create function count_path_crossings(p_user_a uuid, p_user_b uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
declare
  other uuid := case auth.uid() when p_user_a then p_user_b when p_user_b then p_user_a end;
begin
  if other is null then
    raise exception 'permission denied: not your path' using errcode = '42501';
  end if;
  return coalesce((select c.crossings from app.crossings_of(auth.uid(), other) c where app.shows_whereabouts(other)), 0);
end $$;

-- Who touched down within two days at most, at every place or at one: everybody once with their latest Touch Down there,
-- the last who came first. Whoever hides now or hid then, or wants to be found neither there nor at all, isn't named. Nor
-- are the days before the last 30, or more than three nights a day: window by window they would tell somebody's whole past.
create function who_was_there(p_from timestamptz, p_to timestamptz, p_venue text default null)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, is_verified boolean,
  is_online boolean, last_seen timestamptz, gender text, hair_style text, body_type text, skin_tone text,
  outfit_vibe text, age_range text, venue_name text, checked_in_at timestamptz
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  blocked uuid[] := app.blocked_ids();
  pattern text := app.containing(split_part(p_venue, ',', 1)); -- cards add the city: "Vilakazi Yard, Soweto"
begin
  if coalesce(p_to < p_from or p_to - p_from > interval '48 hours', true) then
    raise exception 'invalid input: people are found within two days at most' using errcode = '22023';
  end if;
  if app.local_time(p_from)::date < app.today() - 30 then
    raise exception 'invalid input: people are found within the last 30 days' using errcode = '22023';
  end if;
  for day in 0 .. app.night(p_to) - app.night(p_from) loop
    if not app.may_ask('who was there', (app.night(p_from) + day)::text, 3) then
      raise exception 'permission denied: people are found on three nights a day' using errcode = '42501';
    end if;
  end loop;
  return query
  select met.* from (
    select distinct on (p.id) p.id, p.username, p.display_name, p.avatar_url, p.bio, p.vibe_score::numeric, p.is_verified,
      p.is_online, p.last_seen, p.gender, p.hair_style, p.body_type, p.skin_tone, p.outfit_vibe, p.age_range,
      there.venue_name, there.checked_in_at
    from (
      select c.user_id, e.venue_name, c.checked_in_at
      from (
        select t.event_id, t.user_id, t.checked_in_at, t.identity_mode from public.live_checkins t
        union all
        select t.event_id, t.user_id, t.checked_in_at, t.identity_mode from app.earlier_touchdowns t) c
      join public.events e on e.id = c.event_id
      join app.listed_people p on p.id = c.user_id
      where c.checked_in_at between p_from and p_to
        and e.deleted_at is null and not e.auto_hidden and (pattern is null or e.venue_name ilike pattern)
        and p.is_discoverable and p.share_events
        and app.goes_by_name(p.identity_mode, c.identity_mode, p.is_beacon_active, p.beacon_expires_at)
        and p.id <> auth.uid() and p.id <> all (blocked)
      order by c.checked_in_at desc
      limit 400) there
    join public.profiles p on p.id = there.user_id
    order by p.id, there.checked_in_at desc) met
  order by met.checked_in_at desc
  limit 200;
end $$;

-- The most often met first. People are ranked first and asked for their privacy last, so that only those on the list cost a
-- look.
create function get_crossed_paths(p_user_id uuid, p_limit integer default 50)
returns table (
  user_id uuid, username text, display_name text, avatar_url text, vibe_score numeric, is_online boolean,
  last_seen timestamptz, is_verified boolean, identity_mode text, crossings integer, venues text[],
  last_crossed_at timestamptz
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.vibe_score::numeric, p.is_online, p.last_seen,
    p.is_verified, p.identity_mode, met.crossings,
    array(select distinct e.venue_name from public.events e
          where e.id = any (met.event_ids) and e.venue_name <> '' order by e.venue_name limit 4),
    met.last_crossed_at
  from (
    select * from app.crossings_of(p_user_id) c
    order by c.crossings desc, c.last_crossed_at desc, c.user_id
    offset 0
  ) met
  join public.profiles p on p.id = met.user_id and p.is_discoverable
  where app.shows_whereabouts(met.user_id)
  order by met.crossings desc, met.last_crossed_at desc, met.user_id
  limit least(greatest(p_limit, 0), 500);
end $$;

create function send_path_star(p_from uuid, p_to uuid, p_event_id uuid default null) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_from);
  insert into public.path_stars (from_user_id, to_user_id, event_id) values (p_from, p_to, p_event_id)
  on conflict do nothing;
  return true;
end $$;

create function drop_path_trace(
  p_user_id uuid, p_lat double precision, p_lon double precision, p_note text default null
) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.path_traces (user_id, lat, lon, note) values (p_user_id, p_lat, p_lon, p_note);
  return true;
end $$;

-- Guests may look people up; everything else needs an account.
revoke execute on function
  my_profile, update_profile, create_user_profile, update_username, username_taken, log_visit,
  panic_disappear, undo_panic, claim_referral, shown_profile, profile_counts, search_people, get_safe_nearby_ravazu,
  suggested_follows, passport, find_kin, birthdays_on, score_sample, global_stats, follow_user, unfollow_user, mutual_ids, mutuals_online,
  crew_activity, crew_going_counts, crew_moves, feed_people,
  create_crew, accept_crew_invite, crew_candidates, count_path_crossings, get_crossed_paths, send_path_star,
  who_was_there, drop_path_trace,
  check_sign_up, stay_online, drop_push_token, ties_with, follow_list, blocked_people
from public, anon, authenticated;
grant execute on function
  my_profile, update_profile, create_user_profile, update_username, username_taken, log_visit,
  panic_disappear, undo_panic, claim_referral, shown_profile, profile_counts, search_people, get_safe_nearby_ravazu,
  suggested_follows, passport, find_kin, birthdays_on, score_sample, global_stats, follow_user, unfollow_user, mutual_ids, mutuals_online,
  crew_activity, crew_going_counts, crew_moves, feed_people,
  create_crew, accept_crew_invite, crew_candidates, count_path_crossings, get_crossed_paths, send_path_star,
  who_was_there, drop_path_trace,
  check_sign_up, stay_online, drop_push_token, ties_with, follow_list, blocked_people
to authenticated, service_role;
grant execute on function
  my_profile, username_taken, check_sign_up, shown_profile, profile_counts, search_people, global_stats, ties_with,
  follow_list, drop_push_token
to anon;
revoke execute on function
  app.add_profile, app.follow_account, app.guard_profile, app.time_beacon, app.keep_profile_rules, app.keep_birthday, app.signal_profile, app.signal_edit, app.take_turns,
  app.take_push_token, app.silence_phone,
  app.count_follower, app.uncount_followers, app.keep_known_as, app.part_blocked_pair, app.guard_crew_invite, app.clear_unseen_invite, app.refuse_fourth, app.decline_across_block, app.withdraw_crew_invites, app.masked, app.may_ask, app.knows_name, app.shows_page,
  app.refuse_unmet, app.followed_ids, app.open_ids,
  app.named_ids, app.kin, app.counted_kin, app.deeds_of, app.crossings_of
from public;
