-- What moves a person's figures: score, experience, coins.
set search_path = public, extensions;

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

-- As much of each kind as an evening holds.
create function app.most_a_night(p_deed text) returns integer
language sql immutable
return case p_deed when 'touchdown' then 3 when 'photo' then 3 when 'request' then 3 when 'booking' then 5 when 'vibe' then 30 else 10 end;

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
  where counted.nth <= app.most_a_night(counted.deed);
end $$;

-- Guests keep what they have from an event that its host erased, and for the photos that went with one that was deleted.
create function app.is_kept(p_paid app.paid_deeds) returns boolean
language plpgsql stable set search_path = '' as $$
begin
  return p_paid.deed not in ('event', 'booking') and not exists (
    select from public.events e where e.id = p_paid.ref and e.author_id <> app.nobody()
      and (p_paid.deed <> 'photo' or e.deleted_at is null or e.author_id = p_paid.user_id));
end $$;

-- Claims somebody's newest deed that this figure was not paid for yet; false when there is none.
-- Their profile is locked first, so that two calls at once find two different deeds. What they keep takes its place in the evening: a
-- friend could delete one event after the other.
create function app.claim_newest_deed(
  p_user uuid, p_figure text, p_deed text, p_amount numeric, p_since timestamptz default '-infinity'
) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.profiles where id = p_user for no key update;
  with done as materialized (
    select * from app.deeds(p_user, p_deed)
  ), full_nights as materialized (
    select before.day from app.paid_deeds before
    where (before.user_id, before.figure, before.deed) = (p_user, p_figure, p_deed) and before.counts
      and ((before.ref, before.day) in (select still.ref, still.day from done still) or app.is_kept(before))
    group by before.day having count(*) >= app.most_a_night(p_deed)
  )
  insert into app.paid_deeds as paid (user_id, figure, deed, ref, day, amount)
  select p_user, p_figure, p_deed, d.ref, d.day, p_amount from done d
  where d.done_at >= p_since and d.day not in (select f.day from full_nights f) and not exists (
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
-- Phones have likes and answers counted at once. A Touch Down may arrive hours later, from a cellar.
create trigger note_deed_done after insert on live_checkins for each row execute function app.note_changed_deed('user_id');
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
      and case when paid.counts = exists (
        select from standing s where (s.deed, s.ref, s.day) = (paid.deed, paid.ref, paid.day)) then false else not app.is_kept(paid) end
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
