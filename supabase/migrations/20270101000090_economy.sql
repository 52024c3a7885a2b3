-- Economy: score, experience, coins, diamonds, wallet, services and gigs.
-- Every figure moves in server functions and triggers only, and each deed pays once.
set search_path = public, extensions;

-- what happens once in the life of an account: a thank-you, a word to friends
create table app.activity_rewards (
  user_id uuid not null references auth.users on delete cascade,
  kind text not null,
  ref uuid not null,
  created_at timestamptz not null default now(),
  primary key (user_id, kind, ref)
);

-- what deeds have paid (see app.deeds), so that none pays twice, and that it goes again with a deed that is taken back
create table app.paid_deeds (
  user_id uuid not null references profiles on delete cascade,
  figure text not null check (figure in ('xp', 'coins', 'score', 'equity')),
  deed text not null,
  ref uuid not null,
  day date not null,
  amount numeric not null,
  counts boolean not null default true,  -- false while the deed is taken back
  primary key (user_id, figure, deed, ref, day)
);

-- who posted an event, whose deeds were taken back, or stand again, or whose followers changed, since their figures were counted
create table app.changed_deeds (
  user_id uuid not null references profiles on delete cascade,
  due timestamptz not null default now()
);
create index on app.changed_deeds (user_id);

-- a movement of bought coins
create table coin_ledger (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  amount integer not null,  -- purchases above 0, spending below
  reason text,
  reference text unique,  -- of the payment that bought them
  created_at timestamptz not null default now()
);
create index on coin_ledger (user_id, created_at desc);

-- a movement of diamonds
create table diamond_ledger (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  amount numeric(20,8) not null,
  reason text,
  created_at timestamptz not null default now()
);
create index on diamond_ledger (user_id, created_at desc);

-- a gift one can send to a host
create table gift_registry (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  tier text not null default 'other',  -- legend, heat, other
  coin_cost integer not null check (coin_cost > 0),
  is_active boolean not null default true
);

-- what was given, under the id that the giver's phone made: sent again, it is paid once
create table app.gifts (
  id uuid primary key,
  sender_id uuid not null references profiles on delete cascade,
  host_id uuid not null,
  event_id uuid not null,
  gift_id uuid not null,
  coins integer not null,
  diamonds numeric not null,
  created_at timestamptz not null default now()
);
create index on app.gifts (sender_id);

-- diamonds to be paid out
create table cashout_requests (
  id uuid primary key default gen_random_uuid(),  -- made on the phone: a request sent again is the same one
  user_id uuid not null references profiles on delete cascade,
  diamond_amount numeric not null,
  fiat_amount numeric not null,  -- rand
  status text not null default 'pending' check (status in ('pending','processing','completed','failed')),
  created_at timestamptz not null default now()
);
create index on cashout_requests (user_id, created_at desc);

-- the one row of shared rates
create table global_economy_params (
  id integer primary key default 1 check (id = 1),
  vibe_tax_rate numeric not null default 0.05
);

-- a movement shown in the wallet's history
create table wallet_transactions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  amount numeric not null check (amount >= 0),
  direction text not null check (direction in ('credit','debit')),
  reason text not null,  -- event_hosting, physical_checkin, social_resonance, booking_complete, burn, taken_back
  created_at timestamptz not null default now()
);
create index on wallet_transactions (user_id, created_at desc);

-- what a user offers as a service provider
create table service_nodes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,  -- the only link to profiles
  service_type text,
  price_min numeric check (price_min between 0 and 10000000),  -- rand; a booking counts them in cents
  price_max numeric check (price_max between 0 and 10000000),
  available boolean not null default false,
  -- What is done, and for how much: nothing else is listed or booked.
  is_complete boolean not null generated always as (coalesce(tab is not null and price_min + price_max > 0, false)) stored,
  tab text,  -- from service_type by trigger: 'Moving Help', 'Event Logistics', or null for anybody's own words
  distance_km numeric,  -- unused
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (user_id),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on service_nodes (created_at desc, id desc) where available;

-- a booked job whose price is held until the client releases it; it stays when one of the two erases their account
create table service_bookings (
  id uuid primary key default gen_random_uuid(),  -- made on the phone
  client_id uuid default auth.uid() references profiles on delete set null,
  provider_id uuid references profiles on delete set null,
  client_key uuid not null default gen_random_uuid(),  -- tells clients apart, also after they have left: by trigger
  client_name text,  -- what the two were called then, by trigger: see app.deal_side
  provider_name text,
  service_node_id uuid references service_nodes on delete set null,
  service_type text,
  cargo_type text,
  pickup_address text,
  dropoff_address text,
  scheduled_at text,  -- as typed
  amount_cents integer not null default 0 check (amount_cents >= 0),
  estimated_price numeric,
  status text not null default 'escrow_held' check (status in ('escrow_held','completed','disputed','unpaid')),
  created_at timestamptz not null default now(),
  completed_at timestamptz,
  paid_at timestamptz,  -- when the client's money came: the service key alone writes it, and nothing does yet
  credited_at timestamptz,
  sis_release_at timestamptz,
  sis_release numeric,  -- the trust that it brought: less than others for whoever has nearly all
  sis_review_at timestamptz,
  sis_review numeric,  -- and what its review did, so that other stars begin where it began
  xp_at timestamptz,
  check (client_id <> provider_id)
);
create index on service_bookings (client_id, created_at desc);
create index on service_bookings (provider_id, created_at desc);
create index on service_bookings (service_node_id) where service_node_id is not null;

-- a complaint about a booking
create table disputes (
  id uuid primary key default gen_random_uuid(),
  booking_id uuid not null references service_bookings on delete cascade,
  raised_by uuid default auth.uid() references profiles on delete set null,
  reason text,
  status text not null default 'open' check (status in ('open','done','unpaid')),
  created_at timestamptz not null default now(),
  unique (booking_id)
);
create index on disputes (raised_by);

-- a client's review of a finished job
create table service_reviews (
  id uuid primary key default gen_random_uuid(),
  booking_id uuid not null references service_bookings on delete cascade,
  provider_id uuid references profiles on delete set null,
  reviewer_id uuid default auth.uid() references profiles on delete set null,
  rating integer not null check (rating between 1 and 5),
  comment text,
  created_at timestamptz not null default now(),
  unique (booking_id),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on service_reviews (provider_id, created_at desc);
create index on service_reviews (reviewer_id);

-- a small paid job offered to everybody
create table gig_posts (
  id uuid primary key default gen_random_uuid(),  -- made on the phone
  user_id uuid not null default auth.uid() references profiles on delete cascade,  -- the only link to profiles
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

-- a person takes a gig
create table gig_acceptances (
  id uuid primary key default gen_random_uuid(),
  gig_id uuid not null references gig_posts on delete cascade,
  worker_id uuid not null default auth.uid() references profiles on delete cascade,
  worker_name text,  -- what they were called then
  status text not null default 'accepted',
  created_at timestamptz not null default now(),
  unique (gig_id, worker_id)
);
create index on gig_acceptances (worker_id);


insert into gift_registry (name, tier, coin_cost) values
  ('High Five', 'other', 10), ('Heat Wave', 'heat', 50), ('Living Legend', 'legend', 250);
insert into global_economy_params default values;

-- Rights. Nobody starts with any; each table then gives what its rules need. No client writes a ledger.

revoke all on
  coin_ledger, diamond_ledger, gift_registry, cashout_requests, global_economy_params, wallet_transactions,
  service_nodes, service_bookings, disputes, service_reviews, gig_posts, gig_acceptances
from public, anon, authenticated;
grant all on
  coin_ledger, diamond_ledger, gift_registry, cashout_requests, global_economy_params, wallet_transactions,
  service_nodes, service_bookings, disputes, service_reviews, gig_posts, gig_acceptances
to service_role;

grant select on gift_registry, global_economy_params to anon, authenticated;
grant select on
  coin_ledger, diamond_ledger, cashout_requests, wallet_transactions, service_nodes, service_bookings, disputes, service_reviews,
  gig_posts, gig_acceptances
to authenticated;
grant insert, update, delete on gift_registry, global_economy_params, service_nodes, gig_posts to authenticated;
grant insert, update on service_bookings, service_reviews to authenticated;
