-- Responses of outside services (places, weather), shared by all users. The edge function `lookup` asks for them.

create table app.lookups (
  service text not null,
  query text not null,
  response jsonb not null,
  fetched_at timestamptz not null default now(),
  primary key (service, query)
);
create index on app.lookups (fetched_at);

-- When the next request may be sent to a service.
create table app.lookup_schedule (
  service text primary key,
  next_at timestamptz not null
);

-- Returns the cached response, or null.
create function cached_lookup(p_service text, p_query text, p_max_age interval) returns jsonb
language sql stable security definer set search_path = '' as $$
  select l.response from app.lookups l
  where l.service = p_service and l.query = p_query and l.fetched_at > now() - p_max_age
    and (l.response <> '[]' or l.fetched_at > now() - interval '1 week') -- empty results expire after a week
$$;

-- Returns how many milliseconds to wait for the next free slot: OpenStreetMap allows one request a second for all users together. Null if the
-- queue is too long, or if the caller has used up the share of one user: 20 requests a minute, and 5 in 5 seconds, so that one caller can't
-- fill the queue.
create function start_lookup(p_service text, p_pause interval, p_user_id uuid, p_ip text) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  caller constant text := coalesce(p_user_id::text, app.ip_network(p_ip), 'guests');
  next_slot timestamptz;
begin
  if app.consume_quota(caller, 'lookups at once', '5 seconds') > 5 or app.consume_quota(caller, 'lookups', '1 minute') > 20 then
    return null;
  end if;
  insert into app.lookup_schedule as t (service, next_at) values (p_service, clock_timestamp() + p_pause)
  on conflict (service) do update set next_at = greatest(t.next_at, clock_timestamp()) + p_pause
    where t.next_at < clock_timestamp() + interval '8 seconds'
  returning t.next_at - p_pause into next_slot;
  return ceil(extract(epoch from next_slot - clock_timestamp()) * 1000);
end $$;

create function store_lookup(p_service text, p_query text, p_response jsonb) returns void
language sql security definer set search_path = '' as $$
  -- A forecast is useless the next day, and signed-out users can ask for any place.
  delete from app.lookups l
  where l.fetched_at < now() - case l.service when 'weather' then interval '1 day' else interval '1 year' end;
  insert into app.lookups (service, query, response) values (p_service, p_query, p_response)
  on conflict (service, query) do update set response = excluded.response, fetched_at = now();
$$;

revoke execute on function cached_lookup, start_lookup, store_lookup from public, anon, authenticated;
grant execute on function cached_lookup, start_lookup, store_lookup to service_role;
