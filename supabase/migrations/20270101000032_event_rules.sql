-- What an event may say, who hears of its changes, and tours.
set search_path = public, extensions;

grant select on events to anon, authenticated;
grant insert, update, delete on events to authenticated;
-- Everybody sees what is neither deleted nor held back; authors and admins see every row, and an event's team what is held back. Its
-- guests read their tickets alone (own_tickets): the rest may be what people complained about.
create policy read on events for select using (
  (deleted_at is null and not auto_hidden)
  or author_id = (select auth.uid())
  or (select app.is_admin())
  or id = any ((select app.team_event_ids())::uuid[]) and app.is_held_back(events));
create policy add on events for insert to authenticated with check (author_id = (select auth.uid()));
create policy change on events for update to authenticated using (author_id = (select auth.uid()));
create policy remove on events for delete to authenticated using (author_id = (select auth.uid()));

-- Counts, moderation and standing are the server's. Deleting is final, so nobody undoes a moderator's decision.
create function app.guard_event() returns trigger
language plpgsql set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    new.vibe_count := 0;
    new.going := 0;
    new.rsvp_count := 0;
    new.reaction_count := 0;
    new.reactions_summary := null;
    new.echo_count := 0;
    new.here_count := 0;
    new.touchdown_count := 0;
    new.is_verified := false;
    new.is_sold_out := false;
    new.auto_hidden := false;
    new.by_newcomer := false;
    new.stands_last := false;
    new.host_integrity := null;
    new.first_date := null;
    new.regular_day := null;
    new.next_event_id := null;
    new.more_days := null;
    new.match_card := null;
    new.tour_stops := null;
    new.tour_cities := null;
    new.created_at := now();
  else
    new.id := old.id;
    new.author_id := old.author_id;
    new.vibe_count := old.vibe_count;
    new.going := old.going;
    new.rsvp_count := old.rsvp_count;
    new.reaction_count := old.reaction_count;
    new.reactions_summary := old.reactions_summary;
    new.echo_count := old.echo_count;
    new.here_count := old.here_count;
    new.touchdown_count := old.touchdown_count;
    new.is_verified := old.is_verified;
    new.is_sold_out := old.is_sold_out;
    new.full_tiers := old.full_tiers;
    new.auto_hidden := old.auto_hidden;
    new.by_newcomer := old.by_newcomer;
    new.stands_last := old.stands_last;
    new.auto_flagged := old.auto_flagged or new.auto_flagged;
    new.host_integrity := old.host_integrity;
    new.first_date := old.first_date;
    new.regular_day := old.regular_day;
    new.next_event_id := old.next_event_id;
    new.more_days := old.more_days;
    new.match_card := old.match_card;
    new.tour_stops := old.tour_stops;
    new.tour_cities := old.tour_cities;
    new.new_since := old.new_since;
    new.created_at := old.created_at;
    if old.deleted_at is not null then
      new.status := old.status;
      new.deleted_at := old.deleted_at;
    end if;
  end if;
  new.updated_at := now();
  return new;
end $$;
create trigger a_guard before insert or update on events
for each row when (app.is_client()) execute function app.guard_event();

-- Counted one after the other, so that many sent at once are many. An event sent again is no new one. Whoever enters a year's
-- programme in an evening would be all that others read in "For You": five are as new as they are, each further one a day older.
-- A tour is one card there, that of the stop around the reader: it counts once, and its stops stay together.
create function app.refuse_flood() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  posted integer;
  others integer;
begin
  perform from public.profiles p where p.id = new.author_id for no key update;
  if exists (select from public.events e where e.id = new.id) then
    return new;
  end if;
  select count(*), count(distinct coalesce(e.series_id, e.id)) filter (where (e.series_id = new.series_id) is not true)
  into posted, others
  from public.events e
  where e.author_id = new.author_id and e.created_at > now() - interval '1 day'
    and e.first_date is null; -- not the next nights of what repeats
  if posted >= 50 then
    raise exception 'permission denied: nobody posts more than 50 events a day' using errcode = '42501';
  end if;
  new.new_since := new.created_at - greatest(others - 4, 0) * interval '1 day';
  return new;
end $$;
create trigger b_flood before insert on events
for each row when (app.is_client()) execute function app.refuse_flood();

create function app.complete_event() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.user_id := new.author_id;
  new.age_min := new.age_restriction;
  -- A festival that is put off until nobody knows when lasts as long once it has a date again: nobody can give it its last day back.
  if tg_op = 'UPDATE' and (old.event_date is null) <> (new.event_date is null) then
    new.end_date := coalesce(new.end_date, new.event_date + old.more_days);
    new.more_days := old.end_date - old.event_date;
  end if;
  new.ends_on := app.last_day(new);
  if tg_op = 'INSERT' then
    new.new_since := new.created_at;
  end if;
  if new.status = 'deleted' then
    new.deleted_at := coalesce(new.deleted_at, now());
  end if;
  if tg_op = 'INSERT' and new.host_integrity is null then
    select p.social_integrity_score into new.host_integrity from public.profiles p where p.id = new.author_id;
  end if;
  return new;
end $$;
create trigger b_complete before insert or update on events for each row execute function app.complete_event();

-- What is posted ends today or later, also what has been running, and lasts a year at most: advertisements would lead every day
-- to come.
create function app.refuse_odd_days() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.end_date > new.event_date + interval '1 year' then
    raise exception 'invalid input: an event lasts a year at most' using errcode = '22023';
  elsif tg_op = 'INSERT' and greatest(new.event_date, new.end_date) < app.today() and app.event_end(new) < now()
    and not exists (select from public.events e where e.id = new.id) then
    raise exception 'invalid input: that day is over already' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger c_days before insert or update of event_date, end_date on events
for each row when (app.is_client()) execute function app.refuse_odd_days();

-- What no evening can have. An end before the start is the next day's: only the days can't turn round.
create function app.refuse_nonsense() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.title := app.clean_name(new.title);
  new.venue_name := app.clean_name(new.venue_name);
  if new.title !~ '[0-9A-Za-z\u00C0-\u1FFF\u2C00-\u2DFF\u3040-\uD7FF\uF900-\uFDFF\uFE70-\uFEFC\uFF10-\uFFDC]' then
    raise exception 'invalid input: a title needs a letter or a digit' using errcode = '22023';
  elsif num_nulls(app.clock(new.event_time), app.clock(new.end_time)) > num_nulls(new.event_time, new.end_time) then
    raise exception 'invalid input: there is no such time' using errcode = '22023';
  elsif new.end_date < new.event_date then
    raise exception 'invalid input: an event ends after it begins' using errcode = '22023';
  elsif least(new.capacity, new.max_attendees, new.price_min, new.price_max) < 0
    or new.rsvp_tiers @? '$[*] ? (@.price < 0 || @.capacity < 0)' then
    raise exception 'invalid input: places and prices begin at 0' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger c_nonsense before insert or update of
  title, venue_name, event_date, event_time, end_date, end_time, capacity, max_attendees, price_min, price_max, rsvp_tiers on events
for each row execute function app.refuse_nonsense();

-- A secret headliner is kept away from everybody, the live feeds included, until enough people are going;
-- once shown it stays shown. A form that sends the row of blocks back changes nothing.
create function app.hide_secret_act() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  blocks constant text := '▓▓▓▓▓▓';
  shown boolean := new.going >= coalesce(nullif(new.secret_reveal_threshold, 0), 25);
begin
  if tg_op = 'INSERT' then
    -- An upsert comes by here before it finds the stored event, and once more as the update that it is.
    if exists (select from public.events e where e.id = new.id) then
      return new;
    end if;
    if new.secret_act = blocks or btrim(new.secret_act) = '' then
      new.secret_act := null;
    end if;
    if new.secret_act is not null then
      insert into app.event_secrets (event_id, secret_act) values (new.id, new.secret_act) on conflict do nothing;
      new.secret_act := case when shown then new.secret_act else blocks end;
    end if;
    return new;
  end if;
  if new.secret_act = blocks then
    new.secret_act := old.secret_act;
  end if;
  if new.secret_act is distinct from old.secret_act then
    delete from app.event_secrets where event_id = new.id;
    if btrim(new.secret_act) <> '' then
      insert into app.event_secrets (event_id, secret_act) values (new.id, new.secret_act);
      new.secret_act := case when shown then new.secret_act else blocks end;
    else
      new.secret_act := null;
    end if;
  elsif new.secret_act = blocks and shown then
    select secret_act into new.secret_act from app.event_secrets where event_id = new.id;
  end if;
  return new;
end $$;
create trigger c_secret_act before insert or update of secret_act, secret_reveal_threshold, going on events
for each row execute function app.hide_secret_act();

create function app.tell_new_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.add_activity(new.author_id, 'new_event', new.id, 'event', new.title);
  return null;
end $$;
create trigger tell after insert on events
for each row when (new.status = 'published' and not new.auto_hidden) execute function app.tell_new_event();

-- Open pages hear that an event is gone.
create function app.follow_removal(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.event_removals (event_id, by_moderators) values (new.id, coalesce(auth.uid() <> old.author_id, false))
  on conflict do nothing;
end $$;

-- Notifies the guests of a cancelled or deleted event, unless it is over. If that fails, the cancellation still stands.
create function app.tell_called_off(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if app.event_end(old) > now() is not false then
    if new is null then
      perform app.tell_now('event_cancelled', old.id);
    else
      perform app.tell_guests('event_cancelled', new);
    end if;
  end if;
exception when others then
  raise warning 'guests of event % could not be told: %', old.id, sqlerrm;
  perform set_config('app.untold_event', old.id::text, true);
end $$;

create function app.tell_counts() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('event:' || new.id, 'counts');
  return null;
end $$;
create trigger tell_counts after update of going, rsvp_count, vibe_count, echo_count, here_count, touchdown_count on events
for each row when (
  (old.going, old.rsvp_count, old.vibe_count, old.echo_count, old.here_count, old.touchdown_count)
  is distinct from (new.going, new.rsvp_count, new.vibe_count, new.echo_count, new.here_count, new.touchdown_count))
execute function app.tell_counts();

-- A like is no news to everybody who has the app open: they listen to rows with something else new, and hear of the numbers
-- together, as the news 'counts' of 'events'.
create function app.mark_counted() returns trigger
language plpgsql set search_path = '' as $$
declare
  numbers constant text[] := array['vibe_count', 'going', 'rsvp_count', 'reaction_count', 'reactions_summary', 'echo_count',
    'here_count', 'touchdown_count', 'full_tiers', 'only_counted', 'updated_at'];
begin
  new.only_counted := to_jsonb(new) - numbers = to_jsonb(old) - numbers;
  return new;
end $$;
create trigger z_counted before update on events for each row execute function app.mark_counted();

create function app.tell_numbers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.note_news('events', 'counts', new.id);
  return null;
end $$;
create trigger tell_numbers after update on events for each row when (new.only_counted) execute function app.tell_numbers();

-- In a rush those that most people look at; the others' numbers come with the next read.
create function app.event_numbers(p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_agg(to_jsonb(hit)), '[]') from (
    select e.id, e.vibe_count, e.going, e.rsvp_count, e.reaction_count, e.reactions_summary, e.echo_count, e.here_count,
      e.touchdown_count, e.full_tiers
    from public.events e
    where e.id = any (p_ids) and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
    order by e.vibe_count + e.going + e.here_count desc, e.id
    limit 80) hit
$$;

grant select on event_removals to anon, authenticated;
create policy read on event_removals for select using (true);

-- Tours

-- The id of a tour is made on the phone: its stops may be stored without it. They stay in it: a tour counts once among what is new (see
-- app.refuse_flood), and fifty offers that leave one would all stand there.
create function app.join_own() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'UPDATE' and new.series_id is distinct from old.series_id
    or exists (select from public.event_series s where s.id = new.series_id and s.creator_id <> new.author_id)
    or exists (select from public.events e where e.series_id = new.series_id and e.author_id <> new.author_id)
  then
    raise exception 'permission denied: not your tour' using errcode = '42501';
  end if;
  if new.competition_id is not null and (tg_op = 'INSERT' or new.competition_id is distinct from old.competition_id)
    and exists (select from public.competitions c where c.id = new.competition_id and c.organizer_id <> new.author_id) then
    raise exception 'permission denied: not your competition' using errcode = '42501';
  end if;
  return new;
end $$;
-- Each stop knows how many there are: lists hold some of them.
create function app.count_stops() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if coalesce(old.series_id, new.series_id) is null then
    return null;
  end if;
  update public.events e set tour_stops = tour.stops, tour_cities = tour.cities
  from (
    select s.series_id, count(*) as stops, count(distinct nullif(lower(btrim(s.city)), '')) as cities
    from public.events s
    where s.series_id in (old.series_id, new.series_id) and s.status = 'published' and s.deleted_at is null and not s.auto_hidden
    group by s.series_id) tour
  where e.series_id = tour.series_id and (e.tour_stops, e.tour_cities) is distinct from (tour.stops, tour.cities);
  return null;
exception when deadlock_detected then -- another stop is changed at this moment: both changes stand, and the next one counts anew
  return null;
end $$;
create trigger count_stops after insert or delete or update of series_id, city, status, deleted_at, auto_hidden on events
for each row execute function app.count_stops();

create trigger b_join_own before insert or update of series_id, competition_id on events
for each row when (app.is_client()) execute function app.join_own();

create function app.keep_tour_of_others() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.events e where e.series_id = new.id and e.author_id <> new.creator_id) then
    raise exception 'permission denied: not your tour' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger keep_tour before insert or update on event_series
for each row when (app.is_client()) execute function app.keep_tour_of_others();

grant select on event_series to anon, authenticated;
grant insert, update, delete on event_series to authenticated;
-- A tour's name and words go with its last stop.
create policy read on event_series for select using (
  (select true from events e where e.series_id = event_series.id limit 1));
create policy own on event_series to authenticated
  using (creator_id = (select auth.uid())) with check (creator_id = (select auth.uid()));

grant select, insert, update, delete on event_series_followers to authenticated;
create policy own on event_series_followers to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy creator_reads on event_series_followers for select to authenticated
  using (app.shows_name(user_id)
    and exists (select from event_series s where s.id = series_id and s.creator_id = (select auth.uid())));
