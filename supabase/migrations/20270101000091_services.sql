-- Who reads the ledgers; services, bookings, disputes and gigs.
set search_path = public, extensions;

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
create trigger a_guard before insert or update on service_nodes for each row when (app.is_client())
  execute function app.keep_stored('{"withheld": false}');
create trigger a_guard before insert or update on gig_posts for each row when (app.is_client())
  execute function app.keep_stored('{"withheld": false}');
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

-- What a client typed is for the provider alone who may still come: neither threats nor an address stand there across a block, or of
-- a child, or whom a moderator removed. The things of whoever leaves the app may be in the bakkie already.
create function app.reads_job(p_provider uuid, p_client uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not app.is_blocked(p_client, p_provider) and not app.counts_as_child(p_client)
    and not exists (select from auth.users u where u.id = p_client and u.banned_until is not null);
end $$;
grant execute on function app.reads_job to authenticated, service_role;

-- The provider finds the rest of it in my_bookings then.
alter table service_bookings enable row level security;
create policy "both sides see a booking" on service_bookings for select to authenticated
  using (client_id = (select auth.uid()) or provider_id = (select auth.uid()) and app.reads_job(provider_id, client_id));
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
  cross join lateral (select b.client_id = auth.uid() or app.reads_job(b.provider_id, b.client_id) as here offset 0) typed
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
  elsif state = 'unpaid' then
    raise exception 'permission denied: this booking stays unpaid' using errcode = '42501';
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
-- Nor does whoever says only now that they are under 18 let a stranger in, or go to one: it is off for both. A slip in the year, or a
-- lie, takes nobody's pay: support finds out whether the job was done.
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
    perform app.tell('settled', deal);
  end loop;
  for deal in
    update public.service_bookings b set status = 'disputed'
    where new.id in (b.client_id, b.provider_id) and b.status = 'escrow_held' returning b.id
  loop
    insert into public.disputes (booking_id, raised_by, reason) -- both read it: it tells nobody's age
    values (deal, null, case when is_young then 'One side can''t keep to it' else 'The client has left the app' end);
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
end $$;

-- Is the job still to be done? Many never release it: one of the last two weeks, or of a day to come.
create function app.is_ahead(p_booking public.service_bookings) returns boolean
language sql stable set search_path = ''
return p_booking.status = 'escrow_held' and (p_booking.created_at > now() - interval '14 days'
  or substring(p_booking.scheduled_at from '\d{4}-\d\d-\d\d') >= app.today()::text) is true;

-- A client waits at home for whoever they booked, and whoever took a gig to hear when and where.
create function app.waits_for(p_who uuid, p_for uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
      select from public.service_bookings b where b.client_id = p_who and b.provider_id = p_for and app.is_ahead(b))
    or exists (
      select from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      where a.worker_id = p_who and g.user_id = p_for and a.created_at > now() - interval '14 days');
end $$;
revoke execute on function app.is_ahead, app.waits_for from public;

-- How many lines the caller may write to somebody who hasn't answered yet. A mover at the gate needs more than a stranger, and so does
-- whoever waits for them. It opens no room: names stay as they are.
create function lines_before_answer(p_to uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when exists (
    select from public.service_bookings b
    where (b.client_id, b.provider_id) in ((auth.uid(), p_to), (p_to, auth.uid())) and app.is_ahead(b)) then 30 else 3 end;
end $$;
revoke execute on function lines_before_answer from public, anon, authenticated;
grant execute on function lines_before_answer to authenticated, service_role;

-- Nor does anybody wait at home, or drive to the door, for somebody who has blocked them. What was done can still be released.
-- Whoever takes the block back reads that the other one may not count on it any more.
create function app.doubt_deals() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  pair constant uuid[] := case tg_op when 'INSERT' then array[new.blocker_id, new.blocked_id] else array[old.blocker_id, old.blocked_id] end;
  told constant uuid[] := case tg_op when 'INSERT' then pair[2:2] else pair[1:1] end;
begin
  if tg_op = 'DELETE' and app.is_blocked(pair[1], pair[2]) then
    return null;
  end if;
  perform app.tell('booking_doubt', b.id, null, told)
  from public.service_bookings b
  where (b.client_id, b.provider_id) in ((pair[1], pair[2]), (pair[2], pair[1]))
    and app.is_ahead(b);
  perform app.tell('gig_doubt', a.id, null, told)
  from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
  where (a.worker_id, g.user_id) in ((pair[1], pair[2]), (pair[2], pair[1]))
    and a.created_at > now() - interval '14 days';
  return null;
end $$;
create trigger doubt_deals after insert or delete on user_blocks for each row execute function app.doubt_deals();

-- Reviews: they say who let whom into their home, so that the two alone read them. Nobody writes to whoever has blocked them by one.

alter table service_reviews enable row level security;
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

create trigger a_guard before insert or update on service_reviews for each row when (app.is_client())
  execute function app.keep_stored('{"withheld": false}', 'booking_id', 'provider_id', 'reviewer_id');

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

-- Whoever took it goes by what they read then, the pay above all: it can be closed, and another one posted.
create function app.keep_taken_gig() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.gig_acceptances a where a.gig_id = new.id) then
    raise exception 'permission denied: somebody took this gig as it is. Close it and post another' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger taken before update on gig_posts for each row -- as sort_gig leaves it
when (app.is_client() and (old.title, old.description, old.category, old.pay_rands, old.time_window)
  is distinct from (new.title, new.description, new.category, new.pay_rands, new.time_window))
execute function app.keep_taken_gig();
revoke execute on function app.keep_taken_gig from public;

alter table gig_acceptances enable row level security;
create policy "workers and posters see who took a gig" on gig_acceptances for select to authenticated using (
  worker_id = (select auth.uid())
  or exists (select from gig_posts g where g.id = gig_id and g.user_id = (select auth.uid())));
