-- Bookings of services, disputes and reviews. A release pays, rates and rewards the provider in one transaction.
set search_path = public, extensions;

-- A booked job whose price is held until the client releases it. It stays if one side deletes their account.
create table service_bookings (
  id uuid primary key default gen_random_uuid(),  -- created by the client
  client_id uuid default auth.uid() references profiles on delete set null,
  provider_id uuid references profiles on delete set null,
  client_key uuid not null default gen_random_uuid(),  -- identifies the client, also after they deleted the account; set by trigger
  client_name text,  -- names at that time, set by trigger: see app.deal_partner_card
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
  paid_at timestamptz,  -- when the client paid; only the service key writes it, and nothing does yet
  credited_at timestamptz,
  sis_release_at timestamptz,
  sis_release numeric,  -- change of the provider's trust; smaller near the maximum
  sis_review_at timestamptz,
  sis_review numeric,  -- change by the review, so that a changed review starts from the same value
  xp_at timestamptz,
  check (client_id <> provider_id)
);
create index on service_bookings (client_id, created_at desc);
create index on service_bookings (provider_id, created_at desc);
create index on service_bookings (service_node_id) where service_node_id is not null;

-- A complaint about a booking.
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

-- A client's review of a finished job.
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

-- Read and write access

alter table service_bookings enable row level security;
alter table disputes enable row level security;
alter table service_reviews enable row level security;
revoke all on service_bookings, disputes, service_reviews from public, anon, authenticated;
grant all on service_bookings, disputes, service_reviews to service_role;
grant select on service_bookings, disputes, service_reviews to authenticated;
grant insert, update on service_bookings, service_reviews to authenticated;

-- Returns whether the provider can read the client's text: not across a block, and not if the client is a child or was removed by a
-- moderator. If the client deleted the account the provider still can: the client's things may be in the van.
create function app.can_provider_read_job(p_provider uuid, p_client uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not app.is_blocked(p_client, p_provider) and not app.counts_as_child(p_client)
    and not exists (select from auth.users u where u.id = p_client and u.banned_until is not null);
end $$;

-- Providers who can't read a booking here get it from my_bookings, without the client's text.
create policy "both sides see a booking" on service_bookings for select to authenticated
  using (client_id = (select auth.uid()) or provider_id = (select auth.uid()) and app.can_provider_read_job(provider_id, client_id));
create policy "users create their own bookings" on service_bookings for insert to authenticated
  with check (client_id = (select auth.uid()));
create policy "clients release their booking" on service_bookings for update to authenticated
  using (client_id = (select auth.uid()) or provider_id = (select auth.uid()));
create policy "both sides and admins see a dispute" on disputes for select to authenticated using (
  (select app.is_admin())
  or exists (select from service_bookings b where b.id = booking_id)); -- its policy shows each user only their own
-- Reviews are readable only for the client and the provider, because they say who was in whose home. Providers don't see reviews by users
-- they have blocked.
create policy "both sides see a review" on service_reviews for select to authenticated
  using (reviewer_id = (select auth.uid()) or provider_id = (select auth.uid()) and not withheld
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

-- Triggers

create trigger t20_require_adult before insert on service_bookings for each row execute function app.require_adult();
create trigger t20_queue_score_update after update of status on service_bookings for each row when (old.status <> new.status)
execute function app.queue_score_update('provider_id');
create trigger t50_guard before insert or update on service_reviews for each row when (app.is_client())
  execute function app.guard_columns('{"withheld": false}', 'booking_id', 'provider_id', 'reviewer_id');
create trigger t60_refuse_reported_id before insert on service_reviews for each row when (app.is_client())
  execute function app.refuse_reported_id('feedback');

-- Fills in service and price, which must match the provider's current offer.
create function app.set_booking_price() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  node public.service_nodes;
  price integer;
begin
  if exists (select from public.service_bookings b where b.id = new.id) then
    return new; -- sent again: the key is stored, even if the offer has changed
  end if;
  select * into node from public.service_nodes n
  where n.id = new.service_node_id and n.user_id = new.provider_id and n.available and n.is_complete;
  if not found or not app.is_provider_visible(new.provider_id) then
    raise exception 'permission denied: this provider is not available' using errcode = '42501';
  end if;
  if app.is_blocked(new.client_id, new.provider_id) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
  if new.service_type <> node.service_type then
    raise exception 'invalid input: they offer something else now, %. Nothing was booked', node.service_type
      using errcode = '22023', detail = node.service_type;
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
create trigger t50_guard_insert before insert on service_bookings for each row when (app.is_client())
  execute function app.set_booking_price();

create function app.set_booking_names() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.client_key := app.pseudonym(new.client_id, 'bookings');
  new.client_name := (select p.username from public.profiles p where p.id = new.client_id);
  new.provider_name := (select p.username from public.profiles p where p.id = new.provider_id);
  return new;
end $$;
create trigger t70_set_names before insert on service_bookings for each row execute function app.set_booking_names();

create function app.notify_of_booking() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.notify('booking', new.id, new.client_id), app.notify('booked', new.id, new.client_id);
  return null;
end $$;
create trigger t60_notify_both_sides after insert on service_bookings for each row when (app.is_client())
  execute function app.notify_of_booking();

-- Lets clients release a booking and change nothing else.
create function app.guard_booking() returns trigger
language plpgsql set search_path = '' as $$
declare
  stored public.service_bookings := old;
begin
  if new.status = old.status then
    return old;
  end if;
  if new.status = 'completed' and old.status = 'escrow_held' and old.client_id = auth.uid() then
    stored.status := new.status;
    stored.completed_at := now();
    return stored;
  end if;
  raise exception 'permission denied: a booking cannot go from % to % here', old.status, new.status
    using errcode = '42501';
end $$;
create trigger t50_guard_update before update on service_bookings for each row when (app.is_client())
  execute function app.guard_booking();

-- Removes personal data from a booking when one side deletes their account.
create function app.anonymize_deleted_side() returns trigger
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
create trigger t70_anonymize_deleted_side before update on service_bookings for each row
when ((new.client_id is null) <> (old.client_id is null) or (new.provider_id is null) <> (old.provider_id is null))
execute function app.anonymize_deleted_side();

-- Returns whether a job counts for the provider's trust: one per client and day, and none for newcomers.
create function app.affects_trust(p_booking public.service_bookings) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not app.is_newcomer(p_booking.client_id) and not exists (
    select from public.service_bookings b
    where b.provider_id = p_booking.provider_id and b.client_key = p_booking.client_key and b.id <> p_booking.id
      and greatest(b.sis_release_at, b.sis_review_at) > now() - interval '1 day');
end $$;

-- Pays, rates and rewards the provider in the transaction that releases a booking, each once.
create function app.release_booking() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pay numeric := round(new.amount_cents / 100.0, 2);
  trusts boolean;
  trust numeric;
begin
  -- Lock the provider, so that concurrent releases see each other.
  perform from public.profiles where id = new.provider_id for no key update;
  if not found then
    return null;
  end if;
  trusts := new.sis_release_at is null and app.affects_trust(new);
  if trusts then
    trust := app.change_trust(new.provider_id, 34.5);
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
  if new.xp_at is null and app.claim_newest_action(new.provider_id, 'xp', 'booking', 200, now()) then
    perform app.increase_xp(new.provider_id, 200);
  end if;
  return null;
end $$;
create trigger t40_release_payment after update of status on service_bookings
  for each row when (old.status <> 'completed' and new.status = 'completed') execute function app.release_booking();

-- Updates the open lists of both sides on all devices. The user who changed the booking gets no notification.
create function app.broadcast_booking_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.queue_broadcast('own:' || new.provider_id, 'bookings');
  perform app.queue_broadcast('own:' || new.client_id, 'bookings');
  return null;
end $$;
create trigger t61_broadcast_update after update of status on service_bookings
  for each row when (old.status <> new.status) execute function app.broadcast_booking_change();

-- Asks the blocked user about open bookings and gigs after a block between client and provider, so that nobody waits at home. After an
-- unblock, notifies the user who removed it that the other side may not come.
create function app.request_deal_confirmation() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pair constant uuid[] := case tg_op when 'INSERT' then array[new.blocker_id, new.blocked_id] else array[old.blocker_id, old.blocked_id] end;
  recipient_ids constant uuid[] := case tg_op when 'INSERT' then pair[2:2] else pair[1:1] end;
begin
  if tg_op = 'DELETE' and app.is_blocked(pair[1], pair[2]) then
    return null;
  end if;
  perform app.notify('booking_doubt', b.id, null, recipient_ids)
  from public.service_bookings b
  where (b.client_id, b.provider_id) in ((pair[1], pair[2]), (pair[2], pair[1]))
    and app.is_upcoming(b);
  perform app.notify('gig_doubt', a.id, null, recipient_ids)
  from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
  where (a.worker_id, g.user_id) in ((pair[1], pair[2]), (pair[2], pair[1]))
    and a.created_at > now() - interval '14 days';
  return null;
end $$;

create function app.set_reviewed_provider() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.provider_id := (select b.provider_id from public.service_bookings b where b.id = new.booking_id);
  return new;
end $$;
create trigger t90_set_provider before insert on service_reviews
  for each row execute function app.set_reviewed_provider();

-- Changes the provider's trust by the stars of a review, once. A changed review first takes back the earlier change: with the difference
-- alone, five stars and then one would cost too much where the trust was at its limit.
create function app.after_review_change() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  booking public.service_bookings;
begin
  perform from public.profiles where id = new.provider_id for no key update;
  select * into booking from public.service_bookings b where b.id = new.booking_id;
  if tg_op = 'UPDATE' and booking.sis_review_at is not null or tg_op = 'INSERT' and app.affects_trust(booking) then
    update public.service_bookings b set sis_review_at = coalesce(b.sis_review_at, now()),
      sis_review = coalesce(b.sis_review, 0) + app.change_trust(new.provider_id, app.trust_for_stars(new.rating) - coalesce(b.sis_review, 0))
    where b.id = new.booking_id;
  end if;
  perform app.queue_broadcast('own:' || new.provider_id, 'bookings'); -- updates their open list
  return null;
end $$;
create trigger t05_after_change after insert or update of rating on service_reviews for each row execute function app.after_review_change();

-- Functions

-- Returns the other side of a deal by name, even in ghost mode; null if they deleted the account or have blocked the caller. Users who have
-- switched to ghost mode since keep their earlier name, or a booking would reveal each new one.
create function app.deal_partner_card(p_user uuid, p_name text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select jsonb_build_object('id', p.id, 'username', case when known.here then p.username else coalesce(p_name, app.ghost_alias(p.id)) end,
      'avatar_url', case when known.here then p.avatar_url end)
    from public.profiles p
    cross join lateral (select p.id = auth.uid() or app.chat_display_name(auth.uid(), p) = p.username as here offset 0) known
    where p.id = p_user and p.deleted_at is null and not app.has_blocked_me(p.id));
end $$;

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
    app.deal_partner_card(b.provider_id, b.provider_name), app.deal_partner_card(b.client_id, b.client_name)
  from public.service_bookings b
  cross join lateral (select b.client_id = auth.uid() or app.can_provider_read_job(b.provider_id, b.client_id) as here offset 0) typed
  where auth.uid() in (b.client_id, b.provider_id)
  order by b.created_at desc, b.id;
end $$;

-- Files a complaint about a booking and marks it as disputed. Repeated calls change nothing.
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
  elsif state = 'unpaid' then
    raise exception 'permission denied: this booking stays unpaid' using errcode = '42501';
  end if;
  insert into public.disputes (booking_id, raised_by, reason) values (p_booking_id, auth.uid(), p_reason);
  update public.service_bookings b set status = 'disputed' where b.id = p_booking_id;
  perform app.notify('disputed', p_booking_id);
  return 'disputed';
end $$;

-- Stores support's decision about a dispute: 'done' pays the provider, 'unpaid' reverses what a release had caused.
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
      return; -- called again
    end if;
    raise exception 'invalid input: this booking is not disputed' using errcode = '22023';
  end if;
  update public.disputes d set status = p_outcome where d.booking_id = p_booking_id;
  perform app.notify('settled', p_booking_id);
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
    perform app.change_trust(booking.provider_id, -booking.sis_release);
  end if;
end $$;

-- Ends the deals of deleted accounts and of users who turn out to be under 18.
-- - If a provider deletes the account, clients get their money back. In all other cases support finds out whether the job was done.
-- - Gigs have no end, so only those taken within 14 days count as open. They are closed for good.
create function app.end_deals(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  is_young constant boolean := new.deleted_at is null;
  deal uuid;
begin
  if is_young and not app.is_child(new.id) then
    return;
  end if;
  for deal in
    update public.service_bookings b set status = 'unpaid'
    where b.provider_id = new.id and not is_young and b.status = 'escrow_held' returning b.id
  loop
    perform app.notify('settled', deal);
  end loop;
  for deal in
    update public.service_bookings b set status = 'disputed'
    where new.id in (b.client_id, b.provider_id) and b.status = 'escrow_held' returning b.id
  loop
    insert into public.disputes (booking_id, raised_by, reason) -- both can read it, so it doesn't mention an age
    values (deal, null, case when is_young then 'One side can''t keep to it' else 'The client has left the app' end);
    perform app.notify('disputed', deal);
  end loop;
  perform app.notify('gig_off', a.id)
  from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
  where new.id in (a.worker_id, g.user_id) and a.created_at > now() - interval '14 days';
  -- Delete the notifications, so that taking the gig again notifies again.
  delete from public.notifications n using public.gig_acceptances a, public.gig_posts g
  where g.id = a.gig_id and new.id in (a.worker_id, g.user_id) and a.created_at > now() - interval '14 days'
    and n.type in ('gig_taken', 'took_gig') and n.subject_id = g.id
    and (n.recipient_id, n.actor_id) in ((g.user_id, a.worker_id), (a.worker_id, g.user_id));
  delete from app.dismissed_notifications t where t.type in ('gig_taken', 'took_gig') and new.id in (t.recipient_id, t.actor_id);
  delete from public.gig_acceptances a using public.gig_posts g
  where g.id = a.gig_id and new.id in (a.worker_id, g.user_id)
    and a.created_at > now() - interval '14 days';
end $$;

-- Returns whether the job is still to be done. Many clients never release a booking, so only those of the last two weeks or with a coming
-- date count.
create function app.is_upcoming(p_booking public.service_bookings) returns boolean
language sql stable set search_path = ''
return p_booking.status = 'escrow_held' and (p_booking.created_at > now() - interval '14 days'
  or substring(p_booking.scheduled_at from '\d{4}-\d\d-\d\d') >= app.today()::text) is true;

-- Returns whether a client waits for a provider, or a gig's taker for its owner.
create function app.is_waiting_for(p_user uuid, p_provider uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
      select from public.service_bookings b where b.client_id = p_user and b.provider_id = p_provider and app.is_upcoming(b))
    or exists (
      select from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      where a.worker_id = p_user and g.user_id = p_provider and a.created_at > now() - interval '14 days');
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

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function my_bookings, dispute_booking, settle_dispute, submit_service_review from public, anon, authenticated;
grant execute on function my_bookings, dispute_booking, submit_service_review to authenticated, service_role;
grant execute on function settle_dispute to service_role;
grant execute on function app.can_provider_read_job to authenticated;
