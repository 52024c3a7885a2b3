-- Coins, diamonds, gifts and payouts. Clients never write a ledger.
set search_path = public, extensions;

-- An entry in the ledger of bought coins.
create table coin_ledger (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  amount integer not null,  -- purchases above 0, spending below
  reason text,
  reference text unique,  -- id of the payment for these coins
  created_at timestamptz not null default now()
);
create index on coin_ledger (user_id, created_at desc);

-- An entry in the ledger of diamonds.
create table diamond_ledger (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  amount numeric(20,8) not null,
  reason text,
  created_at timestamptz not null default now()
);
create index on diamond_ledger (user_id, created_at desc);

-- A gift that users can send to a host.
create table gift_registry (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  tier text not null default 'other',  -- legend, heat, other
  coin_cost integer not null check (coin_cost > 0),
  is_active boolean not null default true
);

insert into gift_registry (name, tier, coin_cost) values
  ('High Five', 'other', 10), ('Heat Wave', 'heat', 50), ('Living Legend', 'legend', 250);

-- Sent gifts, with the id that the sender's phone created, so that a repeated call pays once.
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

-- A request to pay out diamonds.
create table cashout_requests (
  id uuid primary key default gen_random_uuid(),  -- created by the client, so that a repeated request counts once
  user_id uuid not null references profiles on delete cascade,
  diamond_amount numeric not null,
  fiat_amount numeric not null,  -- rand
  status text not null default 'pending' check (status in ('pending','processing','completed','failed')),
  created_at timestamptz not null default now()
);
create index on cashout_requests (user_id, created_at desc);

-- The single row of shared rates.
create table global_economy_params (
  id integer primary key default 1 check (id = 1),
  vibe_tax_rate numeric not null default 0.05
);

insert into global_economy_params default values;

-- An entry in the wallet's history.
create table wallet_transactions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  amount numeric not null check (amount >= 0),
  direction text not null check (direction in ('credit','debit')),
  reason text not null,  -- event_hosting, physical_checkin, social_resonance, booking_complete, burn, taken_back
  created_at timestamptz not null default now()
);
create index on wallet_transactions (user_id, created_at desc);
-- Released bookings are in rand; all other entries are in equity.
create index on wallet_transactions (created_at) include (amount) where direction = 'credit' and reason <> 'booking_complete';

-- Read and write access

alter table coin_ledger enable row level security;
alter table diamond_ledger enable row level security;
alter table wallet_transactions enable row level security;
alter table cashout_requests enable row level security;
alter table gift_registry enable row level security;
alter table global_economy_params enable row level security;

-- No access, except what each table grants below. Clients never write a ledger.
revoke all on
  coin_ledger, diamond_ledger, gift_registry, cashout_requests, global_economy_params, wallet_transactions
from public, anon, authenticated;
grant all on coin_ledger, diamond_ledger, gift_registry, cashout_requests, global_economy_params, wallet_transactions to service_role;
grant select on gift_registry, global_economy_params to anon, authenticated;
grant select on coin_ledger, diamond_ledger, cashout_requests, wallet_transactions to authenticated;
grant insert, update, delete on gift_registry, global_economy_params to authenticated;

create policy "users read their own coins" on coin_ledger for select to authenticated
  using (user_id = (select auth.uid()));
create policy "users read their own diamonds" on diamond_ledger for select to authenticated
  using (user_id = (select auth.uid()));
create policy "gifts are public" on gift_registry for select using (true);
create policy "admins set the gifts" on gift_registry for all to authenticated
  using ((select app.is_admin())) with check ((select app.is_admin()));
create policy "users read their own requests, admins all" on cashout_requests for select to authenticated
  using (user_id = (select auth.uid()) or (select app.is_admin()));
create policy "rates are public" on global_economy_params for select using (true);
create policy "admins set the rates" on global_economy_params for all to authenticated
  using ((select app.is_admin())) with check ((select app.is_admin()));
create policy "users read their own wallet" on wallet_transactions for select to authenticated
  using (user_id = (select auth.uid()));

-- Triggers

-- Returns the diamonds of a failed payout, once.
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

-- Functions

create function app.claim_reward(p_user uuid, p_kind text, p_ref uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into app.activity_rewards (user_id, kind, ref) values (p_user, p_kind, p_ref) on conflict do nothing;
  return found;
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
  if found and app.claim_newest_action(auth.uid(), 'coins', reward.deed, reward.coins, now() - interval '1 hour') then
    update public.profiles p
    set vibe_coins = p.vibe_coins + reward.coins, reputation_status = app.reputation_for_coins(p.vibe_coins + reward.coins)
    where p.id = auth.uid()
    returning p.vibe_coins into total;
  end if;
  return total;
end $$;

-- Mints equity for an action. The supply is the number of users; the planner's estimate is enough to choose the halving phase.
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
  if reward.deed is not null and app.claim_newest_action(auth.uid(), 'equity', reward.deed, minted) then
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

-- Returns how much equity was minted in the last seven days, relative to the seven days before. Counts only up to this morning, as does
-- get_precision_economic_metrics: one Touch Down mints its owner's exact trust score, so a live figure would identify users who arrive.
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

create function my_balances() returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return jsonb_build_object(
    'coins', (
      select greatest(coalesce(sum(c.amount), 0), 0) from public.coin_ledger c where c.user_id = auth.uid()),
    'diamonds', (
      select round(greatest(coalesce(sum(d.amount), 0), 0), 4) from public.diamond_ledger d where d.user_id = auth.uid()));
end $$;

-- Credits bought coins. Called by the payment service with the service key. Each payment counts once; returns false for repeated calls.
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

-- Sends a gift. The client creates its id, so that a repeated call charges once, and passes the price, so that nobody pays more than was
-- shown.
-- - Locks the payer with "for no key update": their own payments wait for each other, but two users who pay each other at the same time
--   don't deadlock.
create function process_gift(
  p_id uuid, p_sender_id uuid, p_host_id uuid, p_event_id uuid, p_gift_id uuid, p_price integer
) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  gift public.gift_registry;
  sent_gift app.gifts;
  coins bigint;
begin
  perform app.require_self(p_sender_id);
  perform from public.profiles where id = p_sender_id for no key update;
  select coalesce(sum(c.amount), 0) into coins from public.coin_ledger c where c.user_id = p_sender_id;
  select * into sent_gift from app.gifts g where g.id = p_id;
  if found then
    if (sent_gift.sender_id, sent_gift.host_id, sent_gift.event_id, sent_gift.gift_id, sent_gift.coins)
      is distinct from (p_sender_id, p_host_id, p_event_id, p_gift_id, p_price) then
      raise exception 'permission denied: this was another gift' using errcode = '42501';
    end if;
    return jsonb_build_object('gift_id', sent_gift.gift_id, 'coins_spent', sent_gift.coins, 'diamonds_earned', sent_gift.diamonds,
      'coins_left', greatest(coins, 0));
  end if;

  if p_host_id = p_sender_id
    or not exists (
      select from public.events e join public.profiles host on host.id = e.author_id and host.deleted_at is null
      where e.id = p_event_id and e.author_id = p_host_id and e.deleted_at is null and not e.auto_hidden) then
    raise exception 'invalid input: gifts go to the host of an event that is shown' using errcode = '22023';
  end if;
  if not app.can_contact(p_sender_id, p_host_id) then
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
  returning * into sent_gift;
  insert into public.coin_ledger (id, user_id, amount, reason) values (p_id, p_sender_id, -sent_gift.coins, 'gift');
  insert into public.diamond_ledger (user_id, amount, reason) values (p_host_id, sent_gift.diamonds, 'gift');
  perform app.notify('gift', p_id, p_sender_id);
  return jsonb_build_object('gift_id', p_gift_id, 'coins_spent', sent_gift.coins, 'diamonds_earned', sent_gift.diamonds,
    'coins_left', coins - sent_gift.coins);
end $$;

create function request_cashout(p_id uuid, p_diamond_amount numeric) returns jsonb
language plpgsql volatile security definer set search_path = '' as $$
declare
  requested_amount numeric := round(p_diamond_amount, 8);
  request public.cashout_requests;
begin
  if requested_amount is null or requested_amount < 100 then
    raise exception 'invalid input: the least cash-out is 100 diamonds' using errcode = '22023';
  end if;
  perform from public.profiles where id = auth.uid() for no key update;
  select * into request from public.cashout_requests r where r.id = p_id;
  if not found then
    if (select coalesce(sum(d.amount), 0) from public.diamond_ledger d where d.user_id = auth.uid()) < requested_amount then
      raise exception 'INSUFFICIENT_DIAMONDS';
    end if;
    insert into public.diamond_ledger (user_id, amount, reason) values (auth.uid(), -requested_amount, 'cashout');
    insert into public.cashout_requests (id, user_id, diamond_amount, fiat_amount)
    values (p_id, auth.uid(), requested_amount, round(requested_amount * 0.18, 2))
    returning * into request;
  elsif (request.user_id, request.diamond_amount) is distinct from (auth.uid(), requested_amount) then
    raise exception 'permission denied: this was another request' using errcode = '42501';
  end if;
  return jsonb_build_object('cashout_id', request.id, 'fiat_amount', request.fiat_amount);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function
  award_coins, mint_equity, burn_equity, get_economic_velocity, get_precision_economic_metrics, distribute_to_war_chest, my_balances,
  credit_payment, process_gift, request_cashout
from public, anon, authenticated;
grant execute on function
  award_coins, mint_equity, burn_equity, get_economic_velocity, get_precision_economic_metrics, distribute_to_war_chest, my_balances,
  process_gift, request_cashout
to authenticated, service_role;
grant execute on function credit_payment to service_role;
