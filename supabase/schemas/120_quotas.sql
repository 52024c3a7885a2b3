-- Quotas: the usage of limited resources within a time span.
set search_path = public, extensions;

-- A user's usage of a limited resource within a time span, for example rows an hour, bytes or notifications a day. Signed-out users are
-- counted by IP address. Bans from posting are stored here too, so the table must survive a crash.
create table app.quotas (
  user_key text,
  resource text,
  since timestamptz not null default now(),
  time_window interval not null, -- length of the time span
  amount bigint not null,
  primary key (user_key, resource)
) with (fillfactor = 50);

-- The profiles that signed-out users read from an IP address within an hour.
create unlogged table app.guest_reads (
  address text primary key,
  since timestamptz not null default now(),
  profile_ids uuid[] not null
);

-- Triggers

-- Limits how many of one host's new events lead "For You": the first five count as new, each further one as a day older.
-- - The profile is locked, so that the events of a batch are counted one after the other.
-- - An event that is sent again isn't new, and a tour counts once.
create function app.demote_event_flood() returns trigger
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
    and e.first_date is null; -- not the next nights of repeating events
  if posted >= 50 then
    raise exception 'permission denied: you can post up to 50 events a day' using errcode = '42501';
  end if;
  new.new_since := new.created_at - greatest(others - 4, 0) * interval '1 day';
  return new;
end $$;

-- Functions

-- Returns the usage within the current time span.
create function app.quota_used(p_user_key text, p_resource text, p_window interval) returns bigint
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce((
    select a.amount from app.quotas a where a.user_key = p_user_key and a.resource = p_resource and a.since > now() - p_window), 0);
end $$;

-- Adds to the usage and returns the new total. Concurrent calls wait for each other.
create function app.consume_quota(p_user_key text, p_resource text, p_window interval, p_amount bigint default 1) returns bigint
language plpgsql volatile security definer set search_path = '' as $$
declare
  used bigint;
begin
  insert into app.quotas as a (user_key, resource, time_window, amount) values (p_user_key, p_resource, p_window, p_amount)
  on conflict (user_key, resource) do update set
    since = case when a.since > now() - p_window then a.since else now() end,
    amount = case when a.since > now() - p_window then a.amount else 0 end + p_amount
  returning a.amount into used;
  return used;
end $$;

-- Returns those of the given profiles that the caller may read: members all, signed-out users `p_max` different ones an hour and IP address.
-- Many phones share an address, so a profile that was read before isn't counted again. Names beside events and reels aren't counted at all.
create function app.allowed_profile_reads(p_ids uuid[], p_max integer default 100) returns uuid[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  caller constant text := coalesce(app.client_ip_network(), 'guests');
  hour_ago constant timestamptz := now() - interval '1 hour';
  known uuid[];
begin
  if auth.uid() is not null or cardinality(p_ids) = 0
    or p_ids <@ (select r.profile_ids from app.guest_reads r where r.address = caller and r.since > hour_ago)
  then
    return p_ids;
  end if;
  insert into app.guest_reads as r (address, profile_ids) values (caller, p_ids[:p_max])
  on conflict (address) do update set
    since = case when r.since > hour_ago then r.since else now() end,
    profile_ids = case when r.since > hour_ago
      then (r.profile_ids || array(select id from unnest(p_ids) id where id <> all (r.profile_ids)))[:greatest(p_max, cardinality(r.profile_ids))]
      else excluded.profile_ids end
  returning r.profile_ids into known;
  return array(select id from unnest(p_ids) id where id = any (known));
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
