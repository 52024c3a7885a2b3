-- Services that users offer and gigs that they post; the marketplace lists both, of discoverable adults.
set search_path = public, extensions;

-- A service that a user offers.
-- Columns marked "unused" belong to the public data model; the app doesn't use them.
create table service_nodes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,  -- the only foreign key to profiles
  service_type text,
  price_min numeric check (price_min between 0 and 10000000),  -- in rand; bookings use cents
  price_max numeric check (price_max between 0 and 10000000),
  available boolean not null default false,
  -- Offers need a price and a known service to be listed and booked. Offers can't be reported, so those with free text as service type
  -- aren't listed.
  is_complete boolean not null generated always as (coalesce(tab is not null and price_min + price_max > 0, false)) stored,
  tab text,  -- from service_type, by trigger: 'Moving Help', 'Event Logistics', or null for other services
  distance_km numeric,  -- unused
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (user_id),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on service_nodes (created_at desc, id desc) where available;

-- A small paid job offered to everybody.
-- Columns marked "unused" belong to the public data model; the app doesn't use them.
create table gig_posts (
  id uuid primary key default gen_random_uuid(),  -- created by the client
  user_id uuid not null default auth.uid() references profiles on delete cascade,  -- the only foreign key to profiles
  title text not null check (btrim(title) <> ''),
  description text not null default '',
  category text not null default 'moving' check (category in ('moving','assembly','packing','crew')),
  pay_rands numeric check (pay_rands between 0 and 10000000),
  time_window text not null default 'Flexible',
  active boolean not null default true,
  tab text,  -- from category by trigger: 'Event Logistics' for crew, else 'Moving Help'
  distance_km numeric,  -- unused
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on gig_posts (created_at desc, id desc) where active;
create index on gig_posts (user_id);

-- A user's acceptance of a gig.
create table gig_acceptances (
  id uuid primary key default gen_random_uuid(),
  gig_id uuid not null references gig_posts on delete cascade,
  worker_id uuid not null default auth.uid() references profiles on delete cascade,
  worker_name text,  -- their name at that time
  status text not null default 'accepted',
  created_at timestamptz not null default now(),
  unique (gig_id, worker_id)
);
create index on gig_acceptances (worker_id);

create view app.visible_providers as
select p.id, p.username, p.display_name, p.avatar_url, p.social_integrity_score, p.lat, p.lon
from app.listed_people p
where p.is_discoverable and p.identity_mode <> 'ghost' and (app.calculate_age(p.birth_date, p.age, p.birth_year) >= 18) is not false;

-- Read and write access

alter table service_nodes enable row level security;
alter table gig_posts enable row level security;
alter table gig_acceptances enable row level security;
revoke all on service_nodes, gig_posts, gig_acceptances from public, anon, authenticated;
grant all on service_nodes, gig_posts, gig_acceptances to service_role;
grant select on service_nodes, gig_posts, gig_acceptances to authenticated;
grant insert, update, delete on service_nodes, gig_posts to authenticated;

create policy "providers see their offer" on service_nodes for select to authenticated
  using (user_id = (select auth.uid()));
create policy "users offer their own services" on service_nodes for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "providers edit their offer" on service_nodes for update to authenticated
  using (user_id = (select auth.uid()));
create policy "providers withdraw their offer" on service_nodes for delete to authenticated
  using (user_id = (select auth.uid()));
create policy "posters see their gigs" on gig_posts for select to authenticated
  using (user_id = (select auth.uid()));
create policy "users post their own gigs" on gig_posts for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "posters edit their gig" on gig_posts for update to authenticated
  using (user_id = (select auth.uid()));
create policy "posters delete their gig" on gig_posts for delete to authenticated
  using (user_id = (select auth.uid()));
create policy "workers and posters read assignments" on gig_acceptances for select to authenticated using (
  worker_id = (select auth.uid())
  or exists (select from gig_posts g where g.id = gig_id and g.user_id = (select auth.uid())));

-- Triggers

create trigger t50_guard before insert or update on service_nodes for each row when (app.is_client())
  execute function app.guard_columns('{"withheld": false}');
create trigger t20_require_adult before insert or update on service_nodes for each row when (new.available) execute function app.require_adult();
create trigger t50_guard before insert or update on gig_posts for each row when (app.is_client())
  execute function app.guard_columns('{"withheld": false}');
create trigger t20_require_adult before insert or update on gig_posts for each row when (new.active) execute function app.require_adult();
create trigger t60_refuse_reported_id before insert on gig_posts for each row when (app.is_client())
  execute function app.refuse_reported_id('gig');
create trigger t20_require_adult before insert on gig_acceptances for each row execute function app.require_adult();

create function app.set_service_tab() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.tab := case
    when new.service_type in ('Bakkie', 'Muscle', 'Packing', 'Full Move') then 'Moving Help'
    when new.service_type in ('Photography', 'DJ', 'Equipment') then 'Event Logistics' end;
  if app.is_client() then
    new.created_at := coalesce(old.created_at, now()); -- lists are sorted by the newest
  end if;
  return new;
end $$;
create trigger t90_set_tab before insert or update on service_nodes for each row execute function app.set_service_tab();

create function app.set_gig_tab() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.title := app.clean_name(new.title);
  new.tab := case when new.category = 'crew' then 'Event Logistics' else 'Moving Help' end;
  if app.is_client() then
    new.created_at := coalesce(old.created_at, now()); -- lists are sorted by the newest
  end if;
  return new;
end $$;
create trigger t90_set_tab before insert or update on gig_posts for each row execute function app.set_gig_tab();

-- Refuses changes to a gig that was taken, above all to its pay. It can be closed and posted again.
create function app.guard_taken_gig() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.gig_acceptances a where a.gig_id = new.id) then
    raise exception 'permission denied: somebody has taken this gig. Close it and post another' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t91_guard_taken before update on gig_posts for each row -- after app.set_gig_tab
when (app.is_client() and (old.title, old.description, old.category, old.pay_rands, old.time_window)
  is distinct from (new.title, new.description, new.category, new.pay_rands, new.time_window))
execute function app.guard_taken_gig();

-- Functions

-- Returns whether others see a user's offers: not those of children, undiscoverable users, users in ghost mode, and deleted or removed
-- accounts.
create function app.is_provider_visible(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.visible_providers t where t.id = p_user);
end $$;

create function app.trust_for_stars(p_stars integer) returns numeric
language sql immutable
return 0.4 * case when p_stars >= 4 then 40 else -10 end
  + 0.35 * case when p_stars >= 3 then 35 else -15 end
  + 0.25 * case when p_stars >= 4 then 25 else -5 end;

-- Posts a gig. The client creates its id, so that a repeated call creates one row.
create function create_gig_post(p_payload jsonb) returns gig_posts
language plpgsql volatile security invoker set search_path = '' as $$
declare
  gig public.gig_posts := jsonb_populate_record(null::public.gig_posts, p_payload);
  stored public.gig_posts;
begin
  gig.id := coalesce(gig.id, gen_random_uuid());
  insert into public.gig_posts as g (id, user_id, title, description, category, pay_rands, time_window, active)
  values (gig.id, auth.uid(), gig.title, coalesce(gig.description, ''), coalesce(gig.category, 'moving'),
    gig.pay_rands, coalesce(gig.time_window, 'Flexible'), coalesce(gig.active, true))
  -- A repeated call after a lost response: the form may have been changed since.
  on conflict (id) do update set title = excluded.title, description = excluded.description, category = excluded.category,
    pay_rands = excluded.pay_rands, time_window = excluded.time_window where g.user_id = auth.uid();
  select * into stored from public.gig_posts g where g.id = gig.id and g.user_id = auth.uid();
  if not found then
    raise exception 'permission denied: not your gig' using errcode = '42501';
  end if;
  return stored;
end $$;

create function accept_gig(p_gig_id uuid, p_worker_id uuid) returns gig_acceptances
language plpgsql volatile security definer set search_path = '' as $$
declare
  accepted public.gig_acceptances;
begin
  perform app.require_self(p_worker_id);
  select * into accepted from public.gig_acceptances a where a.gig_id = p_gig_id and a.worker_id = p_worker_id;
  if found then
    return accepted;
  end if;
  if not exists (
    select from public.gig_posts g
    where g.id = p_gig_id and g.active and not g.withheld and g.user_id <> p_worker_id and app.is_provider_visible(g.user_id)
      and not app.is_blocked(g.user_id, p_worker_id)) then
    raise exception 'permission denied: this gig is not open to you any more' using errcode = '42501';
  end if;
  insert into public.gig_acceptances (gig_id, worker_id, worker_name)
  select p_gig_id, p.id, p.username from public.profiles p where p.id = p_worker_id
  on conflict (gig_id, worker_id) do update set status = 'accepted'
  returning * into accepted;
  perform app.notify('gig_taken', p_gig_id, p_worker_id), app.notify('took_gig', p_gig_id, p_worker_id);
  return accepted;
end $$;

-- Returns the position for distances in the marketplace, rounded to a grid as for people nearby.
-- - A caller can use ten cells a day: the list would otherwise reveal where providers live.
-- - Signed-out users and callers beyond the limit get no distances, and the radius then excludes nobody.
create function app.market_position(p_lat double precision, p_lon double precision, out lat double precision, out lon double precision)
language plpgsql volatile security definer set search_path = '' as $$
begin
  if app.check_lookup_quota('nearby', format('%s %s', round(p_lat / 0.05), round(p_lon / 0.05)), 10) then
    lat := round(p_lat / 0.05) * 0.05;
    lon := round(p_lon / 0.05) * 0.05;
  end if;
end $$;

-- Returns offers, newest first, after the last known one. `clients` counts those whose booking changed the provider's trust, so not
-- accounts made for it.
create function market_offers(
  p_tab text default null, p_radius_km numeric default null, p_lat double precision default null,
  p_lon double precision default null, p_before timestamptz default null, p_before_id uuid default null,
  p_limit integer default 30
)
returns table (
  id uuid, user_id uuid, service_type text, price_min numeric, price_max numeric, available boolean, distance_km integer,
  created_at timestamptz, username text, display_name text, avatar_url text, social_integrity_score numeric, clients integer
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  viewer_position record;
  blocked uuid[] := app.blocked_ids();
begin
  select * into viewer_position from app.market_position(p_lat, p_lon);
  return query
  with page as materialized (
    select n.id, n.user_id, n.service_type, n.price_min, n.price_max, n.available, away.km, n.created_at, t.username,
      t.display_name, t.avatar_url, t.social_integrity_score::numeric as trust
    -- `offset 0` prevents reading the profiles of all providers: offers are checked from the newest on, until the page is full.
    from (
      select o.id, o.user_id, o.service_type, o.price_min, o.price_max, o.available, o.created_at from public.service_nodes o
      where o.available and o.is_complete and not o.withheld and (p_tab is null or coalesce(o.tab, p_tab) = p_tab)
        and (p_before is null or (o.created_at, o.id) < (p_before, p_before_id)) and o.user_id <> all (blocked)
      order by o.created_at desc, o.id desc offset 0) n
    cross join lateral (select * from app.visible_providers provider where provider.id = n.user_id offset 0) t
    cross join lateral (select app.grid_distance(t.lat, t.lon, viewer_position.lat, viewer_position.lon) as km) away
    where (away.km <= greatest(p_radius_km, 5)) is not false
    order by n.created_at desc, n.id desc
    limit least(greatest(p_limit, 0), 300)
  )
  select page.*, (
    select count(distinct b.client_key)::integer from public.service_bookings b
    where b.provider_id = page.user_id and b.status = 'completed' and coalesce(b.sis_release_at, b.sis_review_at) is not null)
  from page order by page.created_at desc, page.id desc;
end $$;

-- Returns gigs, newest first. The caller's own are included with the users who took them, even while the caller is in ghost mode, so that
-- they can be closed.
create function market_gigs(
  p_tab text default null, p_radius_km numeric default null, p_lat double precision default null,
  p_lon double precision default null, p_before timestamptz default null, p_before_id uuid default null,
  p_limit integer default 30
)
returns table (
  id uuid, user_id uuid, title text, description text, category text, pay_rands numeric, time_window text, distance_km integer,
  created_at timestamptz, username text, avatar_url text, social_integrity_score numeric, is_accepted boolean, takers jsonb
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me uuid := auth.uid();
  viewer_position record;
  blocked uuid[] := app.blocked_ids();
begin
  select * into viewer_position from app.market_position(p_lat, p_lon);
  return query
  with page as materialized (
    select g.id, g.user_id, g.title, g.description, g.category, g.pay_rands, g.time_window, away.km, g.created_at, p.username,
      p.avatar_url, p.social_integrity_score::numeric as trust, coalesce(g.user_id = me, false) as is_mine
    from (
      select o.id, o.user_id, o.title, o.description, o.category, o.pay_rands, o.time_window, o.created_at from public.gig_posts o
      where o.active and not o.withheld and (p_tab is null or coalesce(o.tab, p_tab) = p_tab)
        and (p_before is null or (o.created_at, o.id) < (p_before, p_before_id)) and o.user_id <> all (blocked)
      order by o.created_at desc, o.id desc offset 0) g
    cross join lateral (
      select profile.username, profile.avatar_url, profile.social_integrity_score, profile.lat, profile.lon from public.profiles profile
      where profile.id = g.user_id and (profile.id = me or exists (select from app.visible_providers t where t.id = profile.id)) offset 0) p
    cross join lateral (
      select case when g.user_id is distinct from me then app.grid_distance(p.lat, p.lon, viewer_position.lat,
        viewer_position.lon) end as km) away
    where (away.km <= greatest(p_radius_km, 5)) is not false
    order by g.created_at desc, g.id desc
    limit least(greatest(p_limit, 0), 300)
  )
  select page.id, page.user_id, page.title, page.description, page.category, page.pay_rands, page.time_window, page.km,
    page.created_at, page.username, page.avatar_url, page.trust,
    exists (select from public.gig_acceptances a where a.gig_id = page.id and a.worker_id = me),
    case when page.is_mine then (
      select coalesce(jsonb_agg(taker.card order by a.created_at), '[]')
      from public.gig_acceptances a cross join lateral (select app.deal_partner_card(a.worker_id, a.worker_name) as card) taker
      where a.gig_id = page.id and taker.card is not null and a.worker_id <> all (blocked)) end
  from page order by page.created_at desc, page.id desc;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function create_gig_post, accept_gig, market_offers, market_gigs from public, anon, authenticated;
grant execute on function market_offers, market_gigs to anon, authenticated, service_role;
grant execute on function create_gig_post, accept_gig to authenticated, service_role;
