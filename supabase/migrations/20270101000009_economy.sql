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
  unique (user_id)
);
create index on service_nodes (created_at desc) where available;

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
  unique (booking_id)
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
  created_at timestamptz not null default now()
);
create index on gig_posts (created_at desc) where active;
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

-- Ledgers and rates

alter table coin_ledger enable row level security;
create policy "one sees one's own coins" on coin_ledger for select to authenticated
  using (user_id = (select auth.uid()));

alter table diamond_ledger enable row level security;
create policy "one sees one's own diamonds" on diamond_ledger for select to authenticated
  using (user_id = (select auth.uid()));

alter table wallet_transactions enable row level security;
create policy "one sees one's own wallet" on wallet_transactions for select to authenticated
  using (user_id = (select auth.uid()));

alter table cashout_requests enable row level security;
create policy "one sees one's own requests, admins all" on cashout_requests for select to authenticated
  using (user_id = (select auth.uid()) or (select app.is_admin()));

alter table gift_registry enable row level security;
create policy "everybody sees the gifts" on gift_registry for select using (true);
create policy "admins set the gifts" on gift_registry for all to authenticated
  using ((select app.is_admin())) with check ((select app.is_admin()));

alter table global_economy_params enable row level security;
create policy "everybody sees the rates" on global_economy_params for select using (true);
create policy "admins set the rates" on global_economy_params for all to authenticated
  using ((select app.is_admin())) with check ((select app.is_admin()));

-- Services. Others find offers and gigs by the marketplace's lists alone, which know who hides.

create function app.require_adult() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.counts_as_child(auth.uid()) then
    raise exception 'permission denied: services and gigs are for people of 18 and over%',
      case when not app.is_child(auth.uid()) then ', and a changed birthday counts after 30 days'
        when exists (select from public.profiles p where p.id = auth.uid() and p.birth_date is null)
          then '. Add your birthday on your profile if this is a mistake'
        else '' end using errcode = '42501';
  end if;
  return new;
end $$;
create trigger a_adult before insert or update on service_nodes for each row when (new.available) execute function app.require_adult();
create trigger a_adult before insert or update on gig_posts for each row when (new.active) execute function app.require_adult();
create trigger a_adult before insert on service_bookings for each row execute function app.require_adult();
create trigger a_adult before insert on gig_acceptances for each row execute function app.require_adult();

alter table service_nodes enable row level security;
create policy "providers see their offer" on service_nodes for select to authenticated
  using (user_id = (select auth.uid()));
create policy "one offers one's own services" on service_nodes for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "providers edit their offer" on service_nodes for update to authenticated
  using (user_id = (select auth.uid()));
create policy "providers withdraw their offer" on service_nodes for delete to authenticated
  using (user_id = (select auth.uid()));

create function app.sort_service() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.tab := case
    when new.service_type in ('Bakkie', 'Muscle', 'Packing', 'Full Move') then 'Moving Help'
    when new.service_type in ('Photography', 'DJ', 'Equipment') then 'Event Logistics' end;
  if app.is_client() then
    new.created_at := coalesce(old.created_at, now()); -- the newest stand first
  end if;
  return new;
end $$;
create trigger sort_service before insert or update on service_nodes for each row execute function app.sort_service();

-- Bookings: job and price come from the provider's offer, and have to be those that the client was shown.

alter table service_bookings enable row level security;
create policy "both sides see a booking" on service_bookings for select to authenticated
  using (client_id = (select auth.uid()) or provider_id = (select auth.uid()));
create policy "one books for oneself" on service_bookings for insert to authenticated
  with check (client_id = (select auth.uid()));
create policy "clients release their booking" on service_bookings for update to authenticated
  using (client_id = (select auth.uid()) or provider_id = (select auth.uid()));

-- Do others find what this person offers? Not that of children, nor of whoever hides, has left or was removed.
create function app.trades(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.traders t where t.id = p_user);
end $$;

create function app.price_booking() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  node public.service_nodes;
  price integer;
begin
  if exists (select from public.service_bookings b where b.id = new.id) then
    return new; -- sent again: its key says that it is stored, whatever has become of the offer
  end if;
  select * into node from public.service_nodes n
  where n.id = new.service_node_id and n.user_id = new.provider_id and n.available and n.is_complete;
  if not found or not app.trades(new.provider_id) then
    raise exception 'permission denied: this provider is not available' using errcode = '42501';
  end if;
  if app.is_blocked(new.client_id, new.provider_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  if new.service_type <> node.service_type then
    raise exception 'invalid input: they offer something else now, %. Nothing was booked', node.service_type using errcode = '22023';
  end if;
  price := 100 * round((coalesce(node.price_min, 0) + coalesce(node.price_max, 0)) / 2);
  if new.amount_cents is distinct from price then
    raise exception 'invalid input: the price is now R %', price / 100 using errcode = '22023', detail = price;
  end if;
  new.estimated_price := round(nullif(price, 0) / 100.0, 2);
  new.service_type := node.service_type;
  new.status := 'escrow_held';
  new.created_at := now();
  new.completed_at := null;
  new.paid_at := null;
  new.credited_at := null;
  new.sis_release_at := null;
  new.sis_release := null;
  new.sis_review_at := null;
  new.sis_review := null;
  new.xp_at := null;
  return new;
end $$;
create trigger a_guard_insert before insert on service_bookings for each row when (app.is_client())
  execute function app.price_booking();

create function app.key_client() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.client_key := app.pseudonym(new.client_id, 'bookings');
  new.client_name := (select p.username from public.profiles p where p.id = new.client_id);
  new.provider_name := (select p.username from public.profiles p where p.id = new.provider_id);
  return new;
end $$;
create trigger b_client before insert on service_bookings for each row execute function app.key_client();

create function app.tell_booking() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.tell('booking', new.id, new.client_id), app.tell('booked', new.id, new.client_id);
  return null;
end $$;
create trigger tell after insert on service_bookings for each row when (app.is_client()) execute function app.tell_booking();

-- The client releases what is held; nothing else about a booking ever changes by a client's hand.
create function app.guard_booking() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.service_bookings := old;
begin
  if new.status = old.status then
    return old;
  end if;
  if new.status = 'completed' and old.status = 'escrow_held' and old.client_id = auth.uid() then
    kept.status := new.status;
    kept.completed_at := now();
    return kept;
  end if;
  raise exception 'permission denied: a booking cannot go from % to % here', old.status, new.status
    using errcode = '42501';
end $$;
create trigger a_guard_update before update on service_bookings for each row when (app.is_client())
  execute function app.guard_booking();

-- With an account goes what leads to its owner.
create function app.forget_side() returns trigger
language plpgsql set search_path = '' as $$
begin
  if new.client_id is null then
    new.client_name := null;
    new.pickup_address := null;
    new.dropoff_address := null;
  end if;
  if new.provider_id is null then
    new.provider_name := null;
  end if;
  return new;
end $$;
create trigger b_forget before update on service_bookings for each row
when ((new.client_id is null) <> (old.client_id is null) or (new.provider_id is null) <> (old.provider_id is null))
execute function app.forget_side();

-- Of what somebody did for the same client within a day, one job moves their trust; none for newcomers does.
create function app.moves_trust(p_booking public.service_bookings) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not app.is_newcomer(p_booking.client_id) and not exists (
    select from public.service_bookings b
    where b.provider_id = p_booking.provider_id and b.client_key = p_booking.client_key and b.id <> p_booking.id
      and greatest(b.sis_release_at, b.sis_review_at) > now() - interval '1 day');
end $$;

-- A release pays, trusts and rewards the provider in the same transaction, each once.
create function app.release_booking() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pay numeric := round(new.amount_cents / 100.0, 2);
  trusts boolean;
  trust numeric;
begin
  -- One after the other, so that two jobs of the same evening know of each other.
  perform from public.profiles where id = new.provider_id for no key update;
  if not found then
    return null;
  end if;
  trusts := new.sis_release_at is null and app.moves_trust(new);
  if trusts then
    trust := app.move_trust(new.provider_id, 34.5);
  end if;
  update public.service_bookings set
    credited_at = coalesce(credited_at, now()), xp_at = coalesce(xp_at, now()),
    sis_release_at = case when trusts then now() else sis_release_at end,
    sis_release = coalesce(trust, sis_release)
  where id = new.id;
  if new.credited_at is null then
    update public.profiles set wallet_balance = wallet_balance + pay where id = new.provider_id;
    insert into public.wallet_transactions (user_id, amount, direction, reason)
    values (new.provider_id, pay, 'credit', 'booking_complete');
  end if;
  if new.xp_at is null and app.claim_newest_deed(new.provider_id, 'xp', 'booking', 200, now()) then
    perform app.give_xp(new.provider_id, 200);
  end if;
  return null;
end $$;
create trigger release after update of status on service_bookings
  for each row when (old.status <> 'completed' and new.status = 'completed') execute function app.release_booking();

-- Both sides' open lists follow, on each of their devices: who moves it hears of it by no notice.
create function app.tell_booking_moved() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('own:' || new.provider_id, 'bookings');
  perform app.note_news('own:' || new.client_id, 'bookings');
  return null;
end $$;
create trigger tell_moved after update of status on service_bookings
  for each row when (old.status <> new.status) execute function app.tell_booking_moved();

-- Both sides see who they have to do with, hidden or not; null once they have left, or blocked the caller. Anybody may book somebody once:
-- whoever hides since is called as they were then, unless their conversations tell the caller more.
create function app.deal_side(p_user uuid, p_name text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object('id', p.id, 'username', case when known.here then p.username else coalesce(p_name, app.ghost_alias(p.id)) end,
      'avatar_url', case when known.here then p.avatar_url end)
    from public.profiles p
    cross join lateral (select p.id = auth.uid() or app.name_in_chat(auth.uid(), p) = p.username as here offset 0) known
    where p.id = p_user and p.deleted_at is null and not app.has_blocked_me(p.id));
end $$;

-- What a client typed is for the provider alone who may still come: neither threats nor an address stand there across a block, or of
-- whom a moderator removed. The things of whoever leaves the app may be in the bakkie already.
create function my_bookings()
returns table (
  id uuid, client_id uuid, provider_id uuid, service_node_id uuid, service_type text, cargo_type text, pickup_address text,
  dropoff_address text, scheduled_at text, amount_cents integer, estimated_price numeric, status text, created_at timestamptz,
  completed_at timestamptz, paid_at timestamptz, is_reviewed boolean, provider jsonb, client jsonb
)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select b.id, b.client_id, b.provider_id, b.service_node_id, b.service_type, case when typed.here then b.cargo_type end,
    case when typed.here then b.pickup_address end, case when typed.here then b.dropoff_address end,
    case when typed.here then b.scheduled_at end, b.amount_cents, b.estimated_price, b.status, b.created_at, b.completed_at, b.paid_at,
    exists (select from public.service_reviews r where r.booking_id = b.id),
    app.deal_side(b.provider_id, b.provider_name), app.deal_side(b.client_id, b.client_name)
  from public.service_bookings b
  cross join lateral (
    select b.client_id = auth.uid() or not app.is_blocked(b.client_id, b.provider_id)
      and exists (select from auth.users u where u.id = b.client_id and u.banned_until is null) as here offset 0) typed
  where auth.uid() in (b.client_id, b.provider_id)
  order by b.created_at desc, b.id;
end $$;

-- Disputes: either side complains, once; support alone ends it.

alter table disputes enable row level security;
create policy "both sides and admins see a dispute" on disputes for select to authenticated using (
  (select app.is_admin())
  or exists (select from service_bookings b where b.id = booking_id)); -- of which one sees one's own

-- Marks the booking and files the complaint; said again, it changes nothing.
create function dispute_booking(p_booking_id uuid, p_reason text) returns text
language plpgsql volatile security definer set search_path = '' as $$
declare
  state text;
begin
  select b.status into state from public.service_bookings b
  where b.id = p_booking_id and auth.uid() in (b.client_id, b.provider_id) for no key update;
  if not found then
    raise exception 'permission denied: not your booking' using errcode = '42501';
  elsif state = 'disputed' then
    return state;
  elsif exists (select from public.disputes d where d.booking_id = p_booking_id) then
    raise exception 'permission denied: support has decided about this booking' using errcode = '42501';
  end if;
  insert into public.disputes (booking_id, raised_by, reason) values (p_booking_id, auth.uid(), p_reason);
  update public.service_bookings b set status = 'disputed' where b.id = p_booking_id;
  perform app.tell('disputed', p_booking_id);
  return 'disputed';
end $$;

-- For support: the job was 'done', which pays the provider, or it stays 'unpaid', which takes back what a release had brought.
create function settle_dispute(p_booking_id uuid, p_outcome text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  booking public.service_bookings;
  pay numeric;
begin
  select * into booking from public.service_bookings b where b.id = p_booking_id for no key update;
  if p_outcome is null or p_outcome not in ('done', 'unpaid') then
    raise exception 'invalid input: a dispute ends as done or unpaid' using errcode = '22023';
  elsif booking.status is distinct from 'disputed' then
    if exists (select from public.disputes d where d.booking_id = p_booking_id and d.status = p_outcome) then
      return; -- said again
    end if;
    raise exception 'invalid input: this booking is not disputed' using errcode = '22023';
  end if;
  update public.disputes d set status = p_outcome where d.booking_id = p_booking_id;
  perform app.tell('settled', p_booking_id);
  if p_outcome = 'done' then
    update public.service_bookings b set status = 'completed', completed_at = coalesce(b.completed_at, now())
    where b.id = p_booking_id;
    return;
  end if;
  update public.service_bookings b set status = 'unpaid', credited_at = null, sis_release_at = null, sis_release = null
  where b.id = p_booking_id;
  if booking.credited_at is not null and booking.provider_id is not null then
    pay := round(booking.amount_cents / 100.0, 2);
    update public.profiles p set wallet_balance = greatest(p.wallet_balance - pay, 0) where p.id = booking.provider_id;
    insert into public.wallet_transactions (user_id, amount, direction, reason)
    values (booking.provider_id, pay, 'debit', 'booking_complete');
  end if;
  if booking.sis_release_at is not null then
    perform app.move_trust(booking.provider_id, -booking.sis_release);
  end if;
end $$;

-- Nobody waits for whoever has left the app, for good or until they change their mind. The client's money is theirs again; whether
-- the job of a client who left was done, support alone can find out. Of gigs nobody says when they are over: the latest may be open,
-- and are taken by nobody any more, should whoever left come back.
create function app.end_deals() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  deal uuid;
begin
  for deal in
    update public.service_bookings b set status = 'unpaid'
    where b.provider_id = new.id and b.status = 'escrow_held' returning b.id
  loop
    perform app.tell('settled', deal);
  end loop;
  for deal in
    update public.service_bookings b set status = 'disputed'
    where b.client_id = new.id and b.status = 'escrow_held' returning b.id
  loop
    insert into public.disputes (booking_id, raised_by, reason) values (deal, null, 'The client has left the app');
    perform app.tell('disputed', deal);
  end loop;
  perform app.tell('gig_off', a.id)
  from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
  where new.id in (a.worker_id, g.user_id) and a.created_at > now() - interval '14 days';
  -- Should they take it again, that is news.
  delete from public.notifications n using public.gig_acceptances a, public.gig_posts g
  where g.id = a.gig_id and new.id in (a.worker_id, g.user_id) and a.created_at > now() - interval '14 days'
    and n.type in ('gig_taken', 'took_gig') and n.subject_id = g.id
    and (n.recipient_id, n.actor_id) in ((g.user_id, a.worker_id), (a.worker_id, g.user_id));
  delete from app.thrown_notices t where t.type in ('gig_taken', 'took_gig') and new.id in (t.recipient_id, t.actor_id);
  delete from public.gig_acceptances a using public.gig_posts g
  where g.id = a.gig_id and new.id in (a.worker_id, g.user_id)
    and a.created_at > now() - interval '14 days';
  return null;
end $$;
create trigger end_deals after update of deleted_at on profiles
  for each row when (old.deleted_at is null and new.deleted_at is not null) execute function app.end_deals();

-- Nor does anybody wait at home, or drive to the door, for somebody who has blocked them. What was done can still be released.
create function app.doubt_deals() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.tell('booking_doubt', b.id, null, array[new.blocked_id])
  from public.service_bookings b
  where (b.client_id, b.provider_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id))
    and b.status = 'escrow_held' and b.created_at > now() - interval '14 days';
  perform app.tell('gig_doubt', a.id, null, array[new.blocked_id])
  from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
  where (a.worker_id, g.user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id))
    and a.created_at > now() - interval '14 days';
  return null;
end $$;
create trigger doubt_deals after insert on user_blocks for each row execute function app.doubt_deals();

-- Reviews: they say who let whom into their home, so that the two alone read them. Nobody writes to whoever has blocked them by one.

alter table service_reviews enable row level security;
create policy "both sides see a review" on service_reviews for select to authenticated
  using (reviewer_id = (select auth.uid()) or provider_id = (select auth.uid())
    and (reviewer_id in (select b.blocked_id from user_blocks b where b.blocker_id = (select auth.uid()))) is not true);
create policy "clients review a finished job" on service_reviews for insert to authenticated with check (
  reviewer_id = (select auth.uid())
  and exists (select from service_bookings b
              where b.id = booking_id and b.client_id = (select auth.uid()) and b.status = 'completed'));
create policy "clients change their review" on service_reviews for update to authenticated
  using (reviewer_id = (select auth.uid()))
  with check (
    reviewer_id = (select auth.uid())
    and exists (select from service_bookings b
                where b.id = booking_id and b.client_id = (select auth.uid()) and b.status = 'completed'));

create trigger a_guard_update before update on service_reviews for each row
  execute function app.keep_columns('id', 'booking_id', 'provider_id', 'reviewer_id');

create function app.name_reviewed_provider() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.provider_id := (select b.provider_id from public.service_bookings b where b.id = new.booking_id);
  return new;
end $$;
create trigger name_provider before insert on service_reviews
  for each row execute function app.name_reviewed_provider();

create function app.trust_of_stars(p_stars integer) returns numeric
language sql immutable
return 0.4 * case when p_stars >= 4 then 40 else -10 end
  + 0.35 * case when p_stars >= 3 then 35 else -15 end
  + 0.25 * case when p_stars >= 4 then 25 else -5 end;

-- A review moves the provider's trust by its stars, once; whoever changes their mind takes back what it did first. The difference alone
-- would be more than that where the trust was full: five stars and then one took half of it.
create function app.follow_review() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  booking public.service_bookings;
begin
  perform from public.profiles where id = new.provider_id for no key update;
  select * into booking from public.service_bookings b where b.id = new.booking_id;
  if tg_op = 'UPDATE' and booking.sis_review_at is not null or tg_op = 'INSERT' and app.moves_trust(booking) then
    update public.service_bookings b set sis_review_at = coalesce(b.sis_review_at, now()),
      sis_review = coalesce(b.sis_review, 0) + app.move_trust(new.provider_id, app.trust_of_stars(new.rating) - coalesce(b.sis_review, 0))
    where b.id = new.booking_id;
  end if;
  perform app.note_news('own:' || new.provider_id, 'bookings'); -- their open hub shows stars and trust
  return null;
end $$;
create trigger follow after insert or update of rating on service_reviews for each row execute function app.follow_review();

-- Gigs

alter table gig_posts enable row level security;
create policy "posters see their gigs" on gig_posts for select to authenticated
  using (user_id = (select auth.uid()));
create policy "one offers one's own gigs" on gig_posts for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "posters edit their gig" on gig_posts for update to authenticated
  using (user_id = (select auth.uid()));
create policy "posters delete their gig" on gig_posts for delete to authenticated
  using (user_id = (select auth.uid()));

create function app.sort_gig() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.title := app.clean_name(new.title);
  new.tab := case when new.category = 'crew' then 'Event Logistics' else 'Moving Help' end;
  if app.is_client() then
    new.created_at := coalesce(old.created_at, now()); -- the newest stand first
  end if;
  return new;
end $$;
create trigger sort_gig before insert or update on gig_posts for each row execute function app.sort_gig();

alter table gig_acceptances enable row level security;
create policy "workers and posters see who took a gig" on gig_acceptances for select to authenticated using (
  worker_id = (select auth.uid())
  or exists (select from gig_posts g where g.id = gig_id and g.user_id = (select auth.uid())));

-- What moves a person's figures. Never open to clients.

create function app.reputation(p_coins integer) returns text
language sql immutable
return case when p_coins >= 500 then 'Neighborhood Legend' when p_coins >= 100 then 'Local Regular' else 'Novice Raroz' end;

-- As the own page shows it.
create function app.level(p_xp integer) returns integer
language sql immutable
return least(floor(sqrt(p_xp / 50.0))::integer + 1, 100);

-- Answers the new total; a new level is told to its owner.
create function app.give_xp(p_user uuid, p_amount integer) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  total integer;
begin
  update public.profiles set xp = xp + p_amount where id = p_user returning xp into total;
  if app.level(total) > app.level(total - p_amount) then
    perform app.tell('level_up', p_user, p_user);
  end if;
  return total;
end $$;

-- Answers by how much it moved: it stays between 0 and 100.
create function app.move_trust(p_user uuid, p_change numeric) returns numeric
language plpgsql volatile security definer set search_path = '' as $$
declare
  trust numeric;
  moved numeric;
begin
  select p.social_integrity_score into trust from public.profiles p where p.id = p_user for no key update;
  moved := least(greatest(trust + p_change, 0), 100);
  update public.profiles set social_integrity_score = moved where id = p_user;
  return moved - trust;
end $$;

-- What somebody did and didn't take back, by the server's clock: once for each event and day, however often, and of each kind as
-- much as an evening holds. Of their bookings one a day counts with the same client, none with newcomers, and of their votes one
-- a proposal.
create function app.deeds(p_user uuid, variadic p_deeds text[])
returns table (deed text, ref uuid, day date, done_at timestamptz)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select counted.deed, counted.ref, counted.day, counted.done_at
  from (
    select done.deed, done.ref, app.night(done.at) as day, max(done.at) as done_at,
      row_number() over (partition by done.deed, app.night(done.at) order by min(done.at), done.ref) as nth
    from (
      select 'event' as deed, e.id as ref, e.created_at as at from public.events e
      where e.author_id = p_user and e.status = 'published' and e.deleted_at is null
      union all
      select 'answer', r.event_id, r.created_at from public.event_rsvps r
      where r.user_id = p_user and r.status in ('going', 'maybe')
      union all
      select 'touchdown', c.event_id, c.created_at from public.live_checkins c where c.user_id = p_user
      union all
      select 'vibe', v.event_id, v.created_at from public.event_vibes v where v.user_id = p_user
      union all
      select 'photo', g.event_id, g.created_at from public.event_gallery g
      where g.user_id = p_user and app.file_owner(g.url) = p_user
      union all
      select 'request', q.event_id, q.created_at from public.pulse_requests q where q.user_id = p_user
      union all
      select 'vote', v.proposal_id, v.created_at from public.governance_votes v where v.user_id = p_user
      union all
      select 'booking', b.client_key, coalesce(b.xp_at, b.created_at) from public.service_bookings b
      where b.provider_id = p_user and b.status = 'completed' and not app.is_newcomer(b.client_id)) done
    where done.deed = any (p_deeds)
    group by 1, 2, 3) counted
  where counted.nth <= case counted.deed
    when 'touchdown' then 3 when 'photo' then 3 when 'request' then 3 when 'booking' then 5 when 'vibe' then 30 else 10 end;
end $$;

-- Claims somebody's newest deed that this figure was not paid for yet; false when there is none.
-- Their profile is locked first, so that two calls at once find two different deeds.
create function app.claim_newest_deed(
  p_user uuid, p_figure text, p_deed text, p_amount numeric, p_since timestamptz default '-infinity'
) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.profiles where id = p_user for no key update;
  insert into app.paid_deeds as paid (user_id, figure, deed, ref, day, amount)
  select p_user, p_figure, p_deed, d.ref, d.day, p_amount from app.deeds(p_user, p_deed) d
  where d.done_at >= p_since and not exists (
    select from app.paid_deeds before
    where (before.user_id, before.figure, before.deed, before.ref, before.day) = (p_user, p_figure, p_deed, d.ref, d.day)
      and before.counts)
  order by d.done_at desc
  limit 1
  on conflict (user_id, figure, deed, ref, day) do update set amount = excluded.amount, counts = true;
  return found;
end $$;

-- Only noted here: whoever takes something back waits for nobody who is busy with their profile.
create function app.note_changed_deed() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.changed_deeds (user_id)
  select p.id from public.profiles p where p.id = (to_jsonb(coalesce(old, new)) ->> tg_argv[0])::uuid;
  return null;
end $$;
-- By its host, or as the next night of one.
create trigger note_deed_done after insert on events for each row when (app.is_client() or new.first_date is not null)
execute function app.note_changed_deed('author_id');
create trigger note_deed after update of status, deleted_at on events for each row
when ((old.status, old.deleted_at) is distinct from (new.status, new.deleted_at))
execute function app.note_changed_deed('author_id');
create trigger note_deed_gone after delete on events for each row execute function app.note_changed_deed('author_id');
create trigger note_deed after update of status on event_rsvps for each row when (old.status <> new.status)
execute function app.note_changed_deed('user_id');
create trigger note_deed_gone after delete on event_rsvps for each row execute function app.note_changed_deed('user_id');
create trigger note_deed_gone after delete on live_checkins for each row execute function app.note_changed_deed('user_id');
create trigger note_deed_gone after delete on event_vibes for each row execute function app.note_changed_deed('user_id');
create trigger note_deed_gone after delete on event_gallery for each row execute function app.note_changed_deed('user_id');
create trigger note_deed_gone after delete on pulse_requests for each row execute function app.note_changed_deed('user_id');
create trigger note_deed after update of status on service_bookings for each row when (old.status <> new.status)
execute function app.note_changed_deed('provider_id');

-- Once a minute at most, however many follow somebody famous. Last of the triggers: counting the followers has locked the profile, so
-- that nobody is settling a note that still stands, and one is enough for all.
create function app.note_followers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.changed_deeds (user_id, due)
  select p.id, now() + interval '1 minute' from public.profiles p
  where p.id in (select m.following_id from moved m) and not exists (select from app.changed_deeds c where c.user_id = p.id);
  return null;
end $$;
create trigger z_note_followers after insert on follows referencing new table as moved
for each statement execute function app.note_followers();
create trigger z_note_followers_gone after delete on follows referencing old table as moved
for each statement execute function app.note_followers();

-- What was paid for a deed that is taken back goes again, and comes back with it. Coins that were spent meanwhile are owed.
-- Guests keep what they have from an event that its host erased.
create function app.settle_deeds(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.profiles where id = p_user for no key update;
  delete from app.changed_deeds c where c.user_id = p_user;
  if not found then
    return;
  end if;
  with standing as materialized (
    select d.deed, d.ref, d.day
    from app.deeds(p_user, variadic array(select distinct d.deed from app.paid_deeds d where d.user_id = p_user)) d
  ), turned as (
    update app.paid_deeds paid set counts = not paid.counts
    where paid.user_id = p_user
      and paid.counts <> exists (
        select from standing s where (s.deed, s.ref, s.day) = (paid.deed, paid.ref, paid.day))
      and (paid.deed in ('event', 'booking')
        or exists (select from public.events e where e.id = paid.ref and e.author_id <> app.nobody()))
    returning paid.figure, case when paid.counts then paid.amount else -paid.amount end as change
  ), equity as (
    insert into public.wallet_transactions (user_id, amount, direction, reason)
    select p_user, abs(sum(t.change)), case when sum(t.change) > 0 then 'credit' else 'debit' end, 'taken_back'
    from turned t where t.figure = 'equity' having sum(t.change) <> 0
  )
  update public.profiles p set xp = greatest(p.xp + total.xp, 0), vibe_coins = p.vibe_coins + total.coins,
    reputation_status = app.reputation(p.vibe_coins + total.coins)
  from (
    select coalesce(sum(t.change) filter (where t.figure = 'xp'), 0)::integer as xp,
      coalesce(sum(t.change) filter (where t.figure = 'coins'), 0)::integer as coins
    from turned t) total
  where p.id = p_user and (total.xp <> 0 or total.coins <> 0);
end $$;

-- Functions: score and experience

create function check_milestones(p_user_id uuid) returns text[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  earned text[];
begin
  perform app.require_self(p_user_id);
  select array_remove(array[
      case when p.current_streak >= 7 and 'loyal_raroz' <> all (p.badges) then 'loyal_raroz' end,
      case when p.social_integrity_score >= 100 and 'social_elite' <> all (p.badges) then 'social_elite' end], null)
  into earned
  from public.profiles p where p.id = p_user_id for no key update;
  if cardinality(earned) > 0 then
    update public.profiles set badges = badges || earned where id = p_user_id;
  end if;
  return coalesce(earned, '{}');
end $$;

-- What somebody did and didn't take back, and on top what was credited to them less what they burnt. Of the nights at events that their
-- hosts have erased the stamps are left.
create function app.count_score(p_user uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  score integer;
begin
  perform app.settle_deeds(p_user);
  update public.profiles p set own_score = greatest(0, round(
    180 * ln(1 + done.events) + 20 * ln(1 + done.vibes) + 50 * ln(1 + done.answers) + 300 * ln(1 + done.touchdowns + (
      select coalesce(sum(least(night.stamps, 3)), 0)
      from (
        select count(*) as stamps from public.event_stamps s
        where s.user_id = p_user and s.touched_down_at is not null
          and not exists (select from public.events e where e.id = s.event_id and e.author_id <> app.nobody())
        group by app.night(s.touched_down_at)) night))
    + 280 * ln(1 + p.followers_count) + 800 * ln(1 + done.clients)
    + 8 * (select count(*) from app.paid_deeds d where d.user_id = p_user and d.figure = 'score' and d.counts)
    + (select coalesce(sum(case t.direction when 'credit' then t.amount else -t.amount end), 0)
       from public.wallet_transactions t where t.user_id = p_user and t.reason <> 'booking_complete')))
  from (
    select count(*) filter (where d.deed = 'event') as events, count(*) filter (where d.deed = 'vibe') as vibes,
      count(*) filter (where d.deed = 'answer') as answers, count(*) filter (where d.deed = 'touchdown') as touchdowns,
      count(distinct d.ref) filter (where d.deed = 'booking') as clients
    from app.deeds(p_user, 'event', 'vibe', 'answer', 'touchdown', 'booking') d) done
  where p.id = p_user
  returning p.own_score into score;
  return score;
end $$;

create function recompute_vibe_score(p_user_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  score integer;
begin
  perform app.require_self(p_user_id);
  score := app.count_score(p_user_id);
  perform public.check_milestones(p_user_id);
  return score;
end $$;

create function increment_profile_score(uid uuid, amount numeric) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.require_self(increment_profile_score.uid);
  if increment_profile_score.amount = 8 and app.claim_newest_deed(auth.uid(), 'score', 'touchdown', 8) then
    update public.profiles p set own_score = p.own_score + 8 where p.id = increment_profile_score.uid;
  end if;
  return true;
end $$;

-- The app calls this before every recompute: without a scheduler it is what keeps the house.
create function apply_vibe_decay() returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not exists (select from app.job_runs j where j.ran_at > now() - interval '10 minutes') then
    perform public.run_jobs();
  end if;
end $$;

-- loyal_raroz, social_elite, vibe_starter and yolv_master are the server's to give. yolv_master is also an achievement:
-- it is given here once five events stand behind it.
create function save_badges(p_badges text[]) returns text[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  reserved constant text[] := array['loyal_raroz', 'social_elite', 'vibe_starter', 'yolv_master'];
  sent text[] := array(select badge from unnest(p_badges) with ordinality as s (badge, place)
                       group by badge order by min(place));
  kept text[];
begin
  if cardinality(sent) > 60 or exists (select from unnest(sent) badge where badge is null or badge !~ '^[a-z0-9_]+$') then
    raise exception 'invalid input: no such badges' using errcode = '22023';
  end if;
  update public.profiles p set badges =
    array(select badge from unnest(p.badges) badge where badge = any (reserved))
    || case when 'yolv_master' = any (sent) and 'yolv_master' <> all (p.badges)
              and (select count(*) from app.deeds(p.id, 'event')) >= 5
            then array['yolv_master'] else '{}' end
    || array(select badge from unnest(sent) badge where badge <> all (reserved))
  where p.id = auth.uid()
  returning p.badges into kept;
  return kept;
end $$;

create function add_xp(p_user_id uuid, p_action text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  reward record;
  total integer;
  gained integer := 0;
begin
  if not (p_action = 'BOOKING_COMPLETE' and exists (
    select from public.service_bookings b
    where b.client_id = auth.uid() and b.provider_id = p_user_id and b.status = 'completed')) then
    perform app.require_self(p_user_id);
  end if;
  select * into reward from (values
    ('EVENT_POST', 100, 'event'), ('RSVP', 20, 'answer'), ('CHECK_IN', 50, 'touchdown'), ('VIBE_GIVEN', 10, 'vibe')
  ) r (action, xp, deed) where r.action = p_action;
  if found and app.claim_newest_deed(auth.uid(), 'xp', reward.deed, reward.xp) then
    gained := reward.xp;
    total := app.give_xp(p_user_id, gained);
  else
    select p.xp into total from public.profiles p where p.id = p_user_id;
  end if;
  return jsonb_build_object(
    'xp', total, 'level', app.level(total), 'leveledUp', app.level(total) > app.level(total - gained));
end $$;

create function award_coins(p_action text) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  reward record;
  total integer := 0;
begin
  select * into reward from (values
    ('rsvp', 10, 'answer'), ('checkin', 30, 'touchdown'), ('gallery_post', 50, 'photo'), ('pulse_post', 20, 'request')
  ) r (action, coins, deed) where r.action = p_action;
  if found and app.claim_newest_deed(auth.uid(), 'coins', reward.deed, reward.coins, now() - interval '1 hour') then
    update public.profiles p
    set vibe_coins = p.vibe_coins + reward.coins, reputation_status = app.reputation(p.vibe_coins + reward.coins)
    where p.id = auth.uid()
    returning p.vibe_coins into total;
  end if;
  return total;
end $$;

-- Functions: equity

-- The supply is the number of users. The planner's estimate will do: it only picks the halving phase.
create function mint_equity(p_action text) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  supply bigint := (select greatest(c.reltuples, 0) from pg_catalog.pg_class c where c.oid = 'public.profiles'::regclass);
  halvings integer := supply / 2100000;
  reward record;
  minted numeric;
  total numeric;
begin
  if supply >= 21000000 then
    return jsonb_build_object('minted', 0, 'total', supply);
  end if;
  select * into reward from (values
    ('EVENT_HOSTING', 25, 'event'), ('PHYSICAL_CHECKIN', 10, 'touchdown'), ('SOCIAL_RESONANCE', 5, 'vibe'),
    ('COMMUNITY_GOVERNANCE', 15, 'vote')
  ) r (action, weight, deed) where r.action = p_action;
  select round(reward.weight * coalesce(nullif(p.social_integrity_score, 0), 50) / 100 / (1 << halvings), 8) into minted
  from public.profiles p where p.id = auth.uid();
  if reward.deed is not null and app.claim_newest_deed(auth.uid(), 'equity', reward.deed, minted) then
    update public.profiles p set own_score = p.own_score + minted, last_mint_at = now() where p.id = auth.uid();
    insert into public.wallet_transactions (user_id, amount, direction, reason)
    values (auth.uid(), minted, 'credit', lower(reward.action));
  else
    minted := 0;
  end if;
  select p.own_score into total from public.profiles p where p.id = auth.uid();
  return jsonb_build_object('minted', minted, 'total', total, 'phase', halvings + 1);
end $$;

create function burn_equity(p_amount numeric) returns numeric
language plpgsql volatile security definer set search_path = '' as $$
declare
  burnt numeric := round(p_amount, 8);
  rest numeric;
begin
  if burnt is null or burnt <= 0 then
    raise exception 'invalid input: the amount must be above 0' using errcode = '22023';
  end if;
  update public.profiles p set own_score = p.own_score - burnt
  where p.id = auth.uid() and p.own_score >= burnt
  returning p.own_score into rest;
  if not found then
    raise exception 'Insufficient Voru Score.';
  end if;
  insert into public.wallet_transactions (user_id, amount, direction, reason)
  values (auth.uid(), burnt, 'debit', 'burn');
  return rest;
end $$;

-- Released bookings are rand, everything else in the wallet's history is equity.
create index on wallet_transactions (created_at) include (amount) where direction = 'credit' and reason <> 'booking_complete';

-- Both as they were this morning: what one Touch Down mints is its owner's trust to the digit, and would name them in the second in
-- which an event's numbers move.
create function get_economic_velocity() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant timestamptz := date_trunc('day', now(), 'Africa/Johannesburg');
  latest numeric;
  before numeric;
begin
  select sum(t.amount) filter (where t.created_at >= today - interval '7 days'),
    sum(t.amount) filter (where t.created_at < today - interval '7 days')
  into latest, before
  from public.wallet_transactions t
  where t.direction = 'credit' and t.reason <> 'booking_complete' and t.created_at >= today - interval '14 days' and t.created_at < today;
  return jsonb_build_object('velocity', coalesce(round(coalesce(latest, 0) / nullif(before, 0), 4), 1));
end $$;

create function get_precision_economic_metrics() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object(
      'total_minted', coalesce(sum(t.amount) filter (where t.direction = 'credit'), 0),
      'total_burned', coalesce(sum(t.amount) filter (where t.direction = 'debit'), 0))
    from public.wallet_transactions t
    where t.reason <> 'booking_complete' and t.created_at < date_trunc('day', now(), 'Africa/Johannesburg'));
end $$;

create function distribute_to_war_chest(amount numeric) returns boolean
language sql stable security invoker
return true;

-- Functions: coins and diamonds
-- A payer is locked with "for no key update": enough to queue the payer's own spending, while two people
-- who pay each other at once do not wait for one another.

create function my_balances() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return jsonb_build_object(
    'coins', (
      select greatest(coalesce(sum(c.amount), 0), 0) from public.coin_ledger c where c.user_id = auth.uid()),
    'diamonds', (
      select round(greatest(coalesce(sum(d.amount), 0), 0), 4) from public.diamond_ledger d where d.user_id = auth.uid()));
end $$;

-- The payment service calls this with the service key, as often as it likes: each payment counts once. False: it did before.
create function credit_payment(p_reference text, p_user_id uuid, p_coins integer) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  if coalesce(p_reference, '') = '' or coalesce(p_coins, 0) <= 0 then
    raise exception 'invalid input: a payment has a reference and buys coins' using errcode = '22023';
  end if;
  insert into public.coin_ledger (user_id, amount, reason, reference) values (p_user_id, p_coins, 'payment', p_reference)
  on conflict (reference) do nothing;
  if found then
    return true;
  end if;
  if not exists (
    select from public.coin_ledger c where (c.reference, c.user_id, c.amount) = (p_reference, p_user_id, p_coins)) then
    raise exception 'invalid input: this payment was another one' using errcode = '22023';
  end if;
  return false;
end $$;

-- The id and the price come from the phone: the same gift sent twice is paid once, and nobody pays more than they saw.
create function process_gift(
  p_id uuid, p_sender_id uuid, p_host_id uuid, p_event_id uuid, p_gift_id uuid, p_price integer
) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  gift public.gift_registry;
  given app.gifts;
  coins bigint;
begin
  perform app.require_self(p_sender_id);
  perform from public.profiles where id = p_sender_id for no key update;
  select coalesce(sum(c.amount), 0) into coins from public.coin_ledger c where c.user_id = p_sender_id;
  select * into given from app.gifts g where g.id = p_id;
  if found then
    if (given.sender_id, given.host_id, given.event_id, given.gift_id, given.coins)
      is distinct from (p_sender_id, p_host_id, p_event_id, p_gift_id, p_price) then
      raise exception 'permission denied: this was another gift' using errcode = '42501';
    end if;
    return jsonb_build_object('gift_id', given.gift_id, 'coins_spent', given.coins, 'diamonds_earned', given.diamonds,
      'coins_left', greatest(coins, 0));
  end if;

  if p_host_id = p_sender_id
    or not exists (
      select from public.events e join public.profiles host on host.id = e.author_id and host.deleted_at is null
      where e.id = p_event_id and e.author_id = p_host_id and e.deleted_at is null and not e.auto_hidden) then
    raise exception 'invalid input: gifts go to the host of an event that is shown' using errcode = '22023';
  end if;
  if not app.may_reach(p_sender_id, p_host_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  select * into gift from public.gift_registry g where g.id = p_gift_id and g.is_active;
  if not found then
    raise exception 'invalid input: no such gift' using errcode = '22023';
  end if;
  if gift.coin_cost is distinct from p_price then
    raise exception 'invalid input: % costs % coins now', gift.name, gift.coin_cost using errcode = '22023';
  end if;
  if coins < gift.coin_cost then
    raise exception 'INSUFFICIENT_COINS';
  end if;
  insert into app.gifts (id, sender_id, host_id, event_id, gift_id, coins, diamonds)
  values (p_id, p_sender_id, p_host_id, p_event_id, p_gift_id, gift.coin_cost, round(gift.coin_cost / 2.0, 1))
  returning * into given;
  insert into public.coin_ledger (id, user_id, amount, reason) values (p_id, p_sender_id, -given.coins, 'gift');
  insert into public.diamond_ledger (user_id, amount, reason) values (p_host_id, given.diamonds, 'gift');
  perform app.tell('gift', p_id, p_sender_id);
  return jsonb_build_object('gift_id', p_gift_id, 'coins_spent', given.coins, 'diamonds_earned', given.diamonds,
    'coins_left', coins - given.coins);
end $$;

create function request_cashout(p_id uuid, p_diamond_amount numeric) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  wanted numeric := round(p_diamond_amount, 8);
  request public.cashout_requests;
begin
  if wanted is null or wanted < 100 then
    raise exception 'invalid input: the least cash-out is 100 diamonds' using errcode = '22023';
  end if;
  perform from public.profiles where id = auth.uid() for no key update;
  select * into request from public.cashout_requests r where r.id = p_id;
  if not found then
    if (select coalesce(sum(d.amount), 0) from public.diamond_ledger d where d.user_id = auth.uid()) < wanted then
      raise exception 'INSUFFICIENT_DIAMONDS';
    end if;
    insert into public.diamond_ledger (user_id, amount, reason) values (auth.uid(), -wanted, 'cashout');
    insert into public.cashout_requests (id, user_id, diamond_amount, fiat_amount)
    values (p_id, auth.uid(), wanted, round(wanted * 0.18, 2))
    returning * into request;
  elsif (request.user_id, request.diamond_amount) is distinct from (auth.uid(), wanted) then
    raise exception 'permission denied: this was another request' using errcode = '42501';
  end if;
  return jsonb_build_object('cashout_id', request.id, 'fiat_amount', request.fiat_amount);
end $$;

-- What could not be paid out comes back, once: a failed request is over.
create function app.return_diamonds() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.status = 'failed' then
    raise exception 'invalid input: the diamonds of this request were given back' using errcode = '22023';
  end if;
  if new.status = 'failed' then
    insert into public.diamond_ledger (user_id, amount, reason) values (new.user_id, new.diamond_amount, 'cashout_failed');
  end if;
  return new;
end $$;
create trigger return_diamonds before update of status on cashout_requests
  for each row when (old.status <> new.status) execute function app.return_diamonds();

-- Functions: after a job. Release and review have moved every figure already; these only confirm it to whoever still asks.

create function increment_wallet_balance(user_id uuid, amount numeric) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (
    select from public.service_bookings b
    where b.client_id = auth.uid() and b.provider_id = increment_wallet_balance.user_id
      and b.status = 'completed' and b.amount_cents = increment_wallet_balance.amount * 100) then
    raise exception 'permission denied: no such booking of yours' using errcode = '42501';
  end if;
  return true;
end $$;

create function update_sis_score(
  user_id uuid, check_in_reliable boolean, cargo_intact boolean, social_positive boolean
) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (
    select from public.service_bookings b
    where b.client_id = auth.uid() and b.provider_id = update_sis_score.user_id and b.status = 'completed') then
    raise exception 'permission denied: no finished job of this person for you' using errcode = '42501';
  end if;
  return true;
end $$;

create function submit_service_review(p_booking_id uuid, p_rating integer, p_comment text) returns service_reviews
language plpgsql volatile security invoker set search_path = '' as $$
declare
  review public.service_reviews;
begin
  insert into public.service_reviews as r (booking_id, rating, comment) values (p_booking_id, p_rating, p_comment)
  on conflict (booking_id) do update set rating = excluded.rating, comment = excluded.comment
  returning r.* into review;
  return review;
end $$;

-- Functions: gigs

-- The id comes from the phone: the same gig sent twice stays one row.
create function create_gig_post(p_payload jsonb) returns gig_posts
language plpgsql volatile security invoker set search_path = '' as $$
declare
  sent public.gig_posts := jsonb_populate_record(null::public.gig_posts, p_payload);
  stored public.gig_posts;
begin
  sent.id := coalesce(sent.id, gen_random_uuid());
  insert into public.gig_posts as g (id, user_id, title, description, category, pay_rands, time_window, active)
  values (sent.id, auth.uid(), sent.title, coalesce(sent.description, ''), coalesce(sent.category, 'moving'),
    sent.pay_rands, coalesce(sent.time_window, 'Flexible'), coalesce(sent.active, true))
  -- The first answer was lost, and something was changed since.
  on conflict (id) do update set title = excluded.title, description = excluded.description, category = excluded.category,
    pay_rands = excluded.pay_rands, time_window = excluded.time_window where g.user_id = auth.uid();
  select * into stored from public.gig_posts g where g.id = sent.id and g.user_id = auth.uid();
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
    where g.id = p_gig_id and g.active and not g.withheld and g.user_id <> p_worker_id and app.trades(g.user_id)
      and not app.is_blocked(g.user_id, p_worker_id)) then
    raise exception 'permission denied: this gig is not open to you any more' using errcode = '42501';
  end if;
  insert into public.gig_acceptances (gig_id, worker_id, worker_name)
  select p_gig_id, p.id, p.username from public.profiles p where p.id = p_worker_id
  on conflict (gig_id, worker_id) do update set status = 'accepted'
  returning * into accepted;
  perform app.tell('gig_taken', p_gig_id, p_worker_id), app.tell('took_gig', p_gig_id, p_worker_id);
  return accepted;
end $$;

revoke all on all functions in schema app from public;
revoke all on function
  recompute_vibe_score, increment_profile_score, apply_vibe_decay, check_milestones, save_badges, add_xp, award_coins,
  mint_equity, burn_equity, my_balances, process_gift, request_cashout, distribute_to_war_chest,
  get_economic_velocity, get_precision_economic_metrics, increment_wallet_balance, update_sis_score,
  submit_service_review, create_gig_post, accept_gig, my_bookings, dispute_booking,
  settle_dispute, credit_payment
from public, anon, authenticated;
grant execute on function
  recompute_vibe_score, increment_profile_score, apply_vibe_decay, check_milestones, save_badges, add_xp, award_coins,
  mint_equity, burn_equity, my_balances, process_gift, request_cashout, distribute_to_war_chest,
  get_economic_velocity, get_precision_economic_metrics, increment_wallet_balance, update_sis_score,
  submit_service_review, create_gig_post, accept_gig, my_bookings, dispute_booking
to authenticated, service_role;
grant execute on function settle_dispute, credit_payment to service_role;
