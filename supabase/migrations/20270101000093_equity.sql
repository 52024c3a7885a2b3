-- Equity: supply, halving, payouts; and the deeds of gigs.
set search_path = public, extensions;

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
