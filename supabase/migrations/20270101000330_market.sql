-- What the marketplace lists: offers and gigs, of adults who don't hide. Tables stand in …_economy.sql, bookings in …_services.sql.
set search_path = public, extensions;

create view app.traders as
select p.id, p.username, p.display_name, p.avatar_url, p.social_integrity_score, p.lat, p.lon
from app.listed_people p
where p.is_discoverable and p.identity_mode <> 'ghost' and (app.years(p.birth_date, p.age, p.birth_year) >= 18) is not false;

-- Distances are told as those of people nearby, and asked for from the same ten fields a day: the list would map where drivers
-- live. Guests, and who asks from more places, hear of none, so that the radius leaves nobody out.
create function app.market_place(p_lat double precision, p_lon double precision, out lat double precision, out lon double precision)
language plpgsql volatile security definer set search_path = '' as $$
begin
  if app.may_ask('nearby', format('%s %s', round(p_lat / 0.05), round(p_lon / 0.05)), 10) then
    lat := round(p_lat / 0.05) * 0.05;
    lon := round(p_lon / 0.05) * 0.05;
  end if;
end $$;

-- The newest first, behind the one that was read last. Of their clients those count who moved their trust: not the accounts
-- that were made for it today.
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
  place record;
  blocked uuid[] := app.blocked_ids();
begin
  select * into place from app.market_place(p_lat, p_lon);
  return query
  with page as materialized (
    select n.id, n.user_id, n.service_type, n.price_min, n.price_max, n.available, away.km, n.created_at, t.username,
      t.display_name, t.avatar_url, t.social_integrity_score::numeric as trust
    -- From the newest on until the page is full (offset 0): the planner would look at everybody who offers something.
    from (
      select o.id, o.user_id, o.service_type, o.price_min, o.price_max, o.available, o.created_at from public.service_nodes o
      where o.available and o.is_complete and not o.withheld and (p_tab is null or coalesce(o.tab, p_tab) = p_tab)
        and (p_before is null or (o.created_at, o.id) < (p_before, p_before_id)) and o.user_id <> all (blocked)
      order by o.created_at desc, o.id desc offset 0) n
    cross join lateral (select * from app.traders one where one.id = n.user_id offset 0) t
    cross join lateral (select app.steps_away(t.lat, t.lon, place.lat, place.lon) as km) away
    where (away.km <= greatest(p_radius_km, 5)) is not false
    order by n.created_at desc, n.id desc
    limit least(greatest(p_limit, 0), 300)
  )
  select page.*, (
    select count(distinct b.client_key)::integer from public.service_bookings b
    where b.provider_id = page.user_id and b.status = 'completed' and coalesce(b.sis_release_at, b.sis_review_at) is not null)
  from page order by page.created_at desc, page.id desc;
end $$;

-- One's own gigs stand among the others with the people who took them, also while one hides: to be closed.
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
  place record;
  blocked uuid[] := app.blocked_ids();
begin
  select * into place from app.market_place(p_lat, p_lon);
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
      select one.username, one.avatar_url, one.social_integrity_score, one.lat, one.lon from public.profiles one
      where one.id = g.user_id and (one.id = me or exists (select from app.traders t where t.id = one.id)) offset 0) p
    cross join lateral (
      select case when g.user_id is distinct from me then app.steps_away(p.lat, p.lon, place.lat, place.lon) end as km) away
    where (away.km <= greatest(p_radius_km, 5)) is not false
    order by g.created_at desc, g.id desc
    limit least(greatest(p_limit, 0), 300)
  )
  select page.id, page.user_id, page.title, page.description, page.category, page.pay_rands, page.time_window, page.km,
    page.created_at, page.username, page.avatar_url, page.trust,
    exists (select from public.gig_acceptances a where a.gig_id = page.id and a.worker_id = me),
    case when page.is_mine then (
      select coalesce(jsonb_agg(taker.card order by a.created_at), '[]')
      from public.gig_acceptances a cross join lateral (select app.deal_side(a.worker_id, a.worker_name) as card) taker
      where a.gig_id = page.id and taker.card is not null and a.worker_id <> all (blocked)) end
  from page order by page.created_at desc, page.id desc;
end $$;

revoke execute on function app.market_place, market_offers, market_gigs from public, anon, authenticated;
grant execute on function market_offers, market_gigs to anon, authenticated, service_role;
