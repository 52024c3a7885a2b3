-- Extensions, the private schema "app", and small helpers without tables of their own: who calls, ages, local time.
--
-- Helpers for policies are `security definer`, so that policies don't check each other recursively, and PL/pgSQL, so that their bodies
-- may name tables of later files.
--
-- Postgres fires the triggers of a table in order of their names, so numbers state the order:
--   before a change: t10 user ids, t20 rights, t30 row limits, t40 blocks, t50 guarded columns, t60-t80 checks and defaults, t90 the rest;
--   after a change: those without a number, then t10 length limits, t20 score, t30 pictures, t40-t50 dependent data, t60 broadcasts and
--   notifications, t70 clean-up, t95 row limits.
set search_path = public, extensions;

create extension if not exists pgcrypto with schema extensions;

create extension if not exists pg_trgm with schema extensions;

create extension if not exists unaccent with schema extensions;

-- The REST interface doesn't expose this schema, so clients can't call or read anything in it.
create schema app;

grant usage on schema app to anon, authenticated, service_role;

-- Keys created with the database: 'pseudonyms' for aliases, 'tickets' for ticket signatures.
create table app.secrets (
  name text primary key,
  value text not null
);

insert into app.secrets (name, value)
select name, encode(extensions.gen_random_bytes(32), 'hex') from unnest(array['pseudonyms', 'tickets']) name;

-- Signs the names of upload folders, one for each file. The signature includes the owner's id, so that a URL reveals neither the owner nor
-- other files, and other users can't write to the folder.
insert into app.secrets (name, value) values ('files', encode(gen_random_bytes(32), 'hex'));

-- Settings of the deployment. `npm run live` and `npm start` store what the app is built with (EXPO_PUBLIC_MIN_AGE,
-- EXPO_PUBLIC_LAUNCH).
create table app.settings (
  min_age integer not null default 13 check (min_age between 13 and 21), -- for an account; above 13 the birthday is required
  has_path_map boolean not null default false, -- launched: only then users' paths are stored
  min_app_version text not null default '0' check (min_app_version ~ '^\d{1,9}(\.\d{1,9})*$'), -- older phone apps ask for an update
  store_urls jsonb not null default '{}' -- {ios, android}: the app's page in each store
);

insert into app.settings default values;

-- Functions

create function app.min_age() returns integer
language sql stable security definer set search_path = ''
return (select s.min_age from app.settings s);

-- Returns the store's address if this release of the phone app was retired, else null. '1.2' and '1.2.0-rc.1' count as 1.2.0; a release
-- without a number is never retired.
create function required_update(p_platform text, p_version text) returns text
language sql stable security definer set search_path = '' as $$
  select s.store_urls ->> p_platform from app.settings s
  where string_to_array(substring(p_version from '^\d{1,9}(?:\.\d{1,9})*') || '.0.0', '.')::integer[]
    < string_to_array(s.min_app_version, '.')::integer[]
$$;
revoke execute on function required_update from public;
grant execute on function required_update to anon, authenticated, service_role;

-- Returns whether a client runs the statement itself. Must not be `security definer`: inside such functions it returns false.
create function app.is_client() returns boolean
language sql stable
return current_user in ('anon', 'authenticated');

create function app.require_self(p_user uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if p_user is null or p_user is distinct from auth.uid() then
    raise exception 'permission denied: not your account' using errcode = '42501';
  end if;
end $$;

create function app.is_admin() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = auth.uid() and p.role = 'admin');
end $$;

-- Returns whether a moderator has removed the caller, whose last token may still be valid.
create function app.is_removed() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.removed_people r where r.user_id = auth.uid());
end $$;

-- Returns whether the account is scheduled for deletion. Until the owner restores it, others can't see or block it, and it has no friends.
create function app.is_pending_deletion(p_user uuid default auth.uid()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = p_user and p.deleted_at is not null);
end $$;

-- Returns a user's age as they stated it; null if unknown. With a birth year alone, users count as 17 until the end of the year in which
-- they turn 18, so that none becomes visible to strangers too early.
create function app.calculate_age(p_birth_date date, p_age integer, p_birth_year integer, p_at timestamptz default now()) returns integer
language sql stable
return coalesce(
  extract(year from age((p_at at time zone 'Africa/Johannesburg')::date, p_birth_date)), nullif(p_age, 0),
  extract(year from p_at at time zone 'Africa/Johannesburg') - nullif(greatest(p_birth_year, 0), 0)
    - (p_birth_year = extract(year from p_at at time zone 'Africa/Johannesburg') - 18)::integer)::integer;

create function app.is_child(p_user uuid, p_at timestamptz default now()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.profiles p where p.id = p_user and app.calculate_age(p.birth_date, p.age, p.birth_year, p_at) < 18);
end $$;

-- Returns whether the user has stated an age of 18 or more. While it is unknown, strangers can't find, message or drive the user. Profile
-- pages check app.is_child instead, so that those of venues and organisers stay open.
create function app.is_adult(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.profiles p where p.id = p_user and app.calculate_age(p.birth_date, p.age, p.birth_year) >= 18);
end $$;

-- Returns whether a user is treated as a child by features that lead to strangers' cars and homes: also without a stated age, and for 30
-- days after changing a birthday under 18.
create function app.counts_as_child(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_user is not null and (not app.is_adult(p_user) or exists (
    select from app.former_birthdays f
    where f.user_id = p_user and f.changed_at > now() - interval '30 days' and app.calculate_age(f.birth_date, null, null) < 18));
end $$;

-- Returns a hint to append to an error if the caller's missing birthday may be the reason. The app recognises the text and offers to enter
-- it (`isBirthdayRefusal`).
create function app.birthday_hint() returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when exists (
    select from public.profiles p where p.id = auth.uid() and app.calculate_age(p.birth_date, p.age, p.birth_year) is null)
    then '. Add your birthday on your profile first' else '' end;
end $$;

create function app.gender_key(p_gender text) returns text
language plpgsql immutable security definer set search_path = '' as $$
begin
  return case regexp_replace(lower(p_gender), '[^a-z]', '', 'g')
    when 'male' then 'male' when 'man' then 'male' when 'men' then 'male'
    when 'female' then 'female' when 'woman' then 'female' when 'women' then 'female'
    when 'nonbinary' then 'non_binary'
  end;
end $$;

-- Limits the length of a list that the client sent, and flattens it.
create function app.truncate_list(p_list anyarray, p_max integer) returns anyarray
language sql immutable set search_path = '' as $$
  select case when cardinality(p_list) <= p_max and array_ndims(p_list) = 1 then p_list
    when p_list is not null then array(select entry from unnest(p_list) entry limit p_max) end
$$;

-- Returns a time in South African local time, which events store as text.
create function app.local_time(p_at timestamptz default now()) returns timestamp
language sql stable
return p_at at time zone 'Africa/Johannesburg';

create function app.today() returns date
language sql stable
return app.local_time()::date;

-- Returns the day on which the current night began: until 5:00 it is the day before.
create function app.night_date(p_at timestamptz default now()) returns date
language sql stable
return (app.local_time(p_at) - interval '5 hours')::date;

-- Parses 'HH:MM'; null for anything else.
create function app.parse_time(p_text text) returns time
language sql immutable
return case when p_text ~ '^([01]?[0-9]|2[0-3]):[0-5][0-9]' then substring(p_text, '^[0-9]+:[0-9]{2}')::time end;

create function app.require_admin() returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not app.is_admin() then
    raise exception 'permission denied: admins only' using errcode = '42501';
  end if;
end $$;

create function app.nil_uuid() returns uuid
language sql immutable
return '00000000-0000-4000-a000-000000000000'::uuid;

-- Returns the id in a topic such as 'event:<event id>'; null if the topic has another form.
create function app.topic_id(p_topic text, p_prefix text) returns uuid
language plpgsql immutable security definer set search_path = '' as $$
declare
  rest text := substr(p_topic, length(p_prefix) + 1);
begin
  if not starts_with(p_topic, p_prefix) or rest !~ '^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$' then
    return null;
  end if;
  return rest::uuid;
end $$;

-- Returns a number from untrusted JSON within bounds; null if it isn't a number.
create function app.parse_number(p_value jsonb) returns double precision
language sql immutable
return case when jsonb_typeof(p_value) = 'number'
  then round(least(greatest(p_value::numeric, -1e9), 1e9), 20)::double precision end;

-- Returns the trimmed, lower-case texts of a JSON list, without empty ones.
create function app.normalized_texts(p_list jsonb) returns text[]
language sql immutable
return array(
  select lower(btrim(entry)) from jsonb_array_elements_text(case jsonb_typeof(p_list) when 'array' then p_list else '[]' end) entry
  where btrim(entry) <> '');

-- Returns the texts at a path of a JSON value, joined.
create function app.join_texts_at(p_json jsonb, p_path jsonpath) returns text
language sql immutable set search_path = ''
return (select string_agg(found #>> '{}', ' · ') from jsonb_path_query(p_json, p_path, '{}', true) found
  where jsonb_typeof(found) = 'string' and found <> '""');

-- Raises an error from a check constraint, so that the app gets a readable reason and doesn't retry.
create function app.refuse(p_reason text) returns boolean
language plpgsql volatile set search_path = '' as $$
begin
  raise exception 'invalid input: %', p_reason using errcode = '22023';
end $$;

-- Locks all tables that a migration changes, or none and tries again, so that it neither blocks nor cancels the app's requests. Tables that
-- many others refer to come last, as in the app's own transactions. The timeout must stay below Postgres's deadlock_timeout of 1 s.
create function app.lock_tables(variadic p_tables regclass[]) returns void
language plpgsql set search_path = '' set lock_timeout = '300ms' as $$
declare
  tables constant text := (
    select string_agg(t::text, ', ' order by (select count(*) from pg_constraint c where c.confrelid = t)) from unnest(p_tables) t);
begin
  for attempt in 1..100 loop
    begin
      execute format('lock table %s in access exclusive mode', tables);
      return;
    exception when lock_not_available or deadlock_detected then
      perform pg_sleep(0.1 + random() * 0.4);
    end;
  end loop;
  raise exception 'these tables are too busy now, try again later: %', tables using errcode = '55P03';
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function
  app.is_client, app.require_self, app.is_admin, app.is_removed, app.is_pending_deletion, app.truncate_list, app.local_time, app.today,
  app.night_date,
  app.parse_time, app.topic_id, app.refuse
to anon, authenticated;
