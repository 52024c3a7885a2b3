-- What happens by itself.
set search_path = public, extensions;

-- A few at a time: whoever is counted, and all that the caller has locked before, waits for the last of them.
create function app.count_changed_scores() returns void
language sql volatile security definer set search_path = '' as $$
  select app.count_score(changed.id)
  from (
    select p.id from public.profiles p where p.id in (select c.user_id from app.changed_deeds c where c.due <= now() limit 50)
    order by p.id for no key update skip locked) changed
$$;

-- Every step finishes what a moment in time began and finds nothing to do the second time.
create function run_jobs() returns void
language plpgsql security definer set search_path = '' as $$
declare
  today date := (now() at time zone 'Africa/Johannesburg')::date;
  busy uuid[];
  due record;
begin
  if not pg_try_advisory_xact_lock(hashtext('run_jobs')) then
    return;
  end if;
  insert into app.job_runs (name) values ('run_jobs') on conflict (name) do update set ran_at = now();

  -- Where nobody calls it each second, what thousands are to hear goes out at least now.
  if exists (select from app.untold_guests u where u.since < now() - interval '1 minute') then
    perform public.catch_up();
  end if;

  -- First of all, since it takes seconds: what is locked below keeps people waiting until the end.
  if not exists (select from app.job_runs j where j.name = 'player_ages' and j.ran_at > now() - interval '1 day') then
    update public.players p set age = by_now.age, is_young = by_now.is_young
    from (
      select q.id, years.now as age, coalesce(years.now < 18, false) or q.user_id is not null and app.is_child(q.user_id) as is_young
      from public.players q cross join lateral (select app.years(q.date_of_birth, null, null) as now offset 0) years) by_now
    where by_now.id = p.id and (p.age, p.is_young) is distinct from (by_now.age, by_now.is_young);
    insert into app.job_runs (name) values ('player_ages') on conflict (name) do update set ran_at = now();
  end if;

  perform app.post_next_nights();
  perform app.count_new_careers();

  -- Reminders that are due. Those of events called off, or more than a day late, end in silence.
  for due in
    update public.event_reminders r set sent = true
    where r.id in (
      select d.id from public.event_reminders d where not d.sent and d.remind_at <= now()
      -- On some evenings everything begins at eight. Whose event is just being put off is told before its new hour.
      order by d.remind_at limit 5000 for update skip locked)
    returning r.id, r.user_id
  loop
    perform app.tell('event_day', due.id, due.user_id);
  end loop;

  -- The jobs wait for nobody who is busy at an event or with their profile: theirs is done a minute later.

  -- A place that the first in line left alone is the next one's.
  perform app.offer_places(waiting.id)
  from (
    select e.id from public.events e
    where e.ends_on >= today - 1 and exists (
      select from public.event_waitlist w
      where w.event_id = e.id and w.left_at is null and w.told_at is null
        and coalesce(app.places_left(e, w.tier_id), 1) > 0)
    order by e.id for no key update skip locked) waiting;

  update public.profiles p set is_beacon_active = false, beacon_expires_at = null
  where p.id in (
    select b.id from public.profiles b where b.is_beacon_active and b.beacon_expires_at <= now()
    for no key update skip locked);

  update public.profiles p set is_online = false,
    last_seen = (select h.seen_at from app.heartbeats h where h.user_id = p.id)
  where p.id in (
    select o.id from public.profiles o
    where o.is_online and not exists (
      select from app.heartbeats h where h.user_id = o.id and h.seen_at > now() - interval '10 minutes')
    for no key update skip locked);

  perform app.count_changed_scores();

  -- Live feeds ask who may hear of it a moment later: what was said since the last time stands until the next.
  update public.profile_signals s set is_farewell = false
  where s.is_farewell and s.user_id in (select f.user_id from app.said_farewells f);
  delete from app.said_farewells where true; -- the platform takes none without it from who calls this over the interface
  insert into app.said_farewells select s.user_id from public.profile_signals s where s.is_farewell;

  perform app.settle_newcomers();
  perform app.settle_posts();

  -- At five in the morning: the score of people who hide, as others see it, who is in sight by what they made, and whoever played last
  -- on a festival's day is on stage no more.
  if not exists (select from app.job_runs j where j.name = 'figures' and app.night(j.ran_at) = app.night()) then
    update public.profiles p set vibe_score = p.own_score where p.vibe_score <> p.own_score;
    perform app.review_works();
    perform app.forget_dropped_files();
    perform app.replace_removed_founders();
    update public.event_now_playing n set is_active = false, ended_at = now()
    from public.events e
    where e.id = n.event_id and n.is_active and n.started_at < least(app.day_began(e), now() - interval '3 hours');
    insert into app.job_runs (name) values ('figures') on conflict (name) do update set ran_at = now();
  end if;

  delete from public.stories s where s.created_at < now() - interval '48 hours';
  delete from public.event_moments m where m.expires_at < now();
  perform app.close_rooms();
  delete from public.campaign_analytics a where a.day < today - 30;
  -- Ids grow with time, so the oldest rows are found without a look at all others.
  delete from public.activity_feed a
  where a.id in (select old.id from public.activity_feed old order by old.id limit 10000)
    and a.created_at < now() - interval '60 days';
  delete from app.amounts a where a.since < now() - a.span;
  delete from app.questions q where q.since < now() - interval '1 day';
  delete from app.thrown_notices t where t.created_at < now() - interval '1 day';
  delete from app.former_birthdays f where f.changed_at < now() - interval '30 days';
  delete from app.earlier_touchdowns t where t.checked_in_at < now() - interval '31 days';

  delete from app.news_told t where t.told_at < now() - interval '1 day';
  -- Where nobody calls it each second, news arrive at least now.
  perform public.tell_news();

  -- How many are where, last of all: whoever likes or answers one of tonight's events waits from here on. The lock first, since a Touch
  -- Down that is being counted meanwhile would get lost otherwise.
  busy := array(
    select e.id from public.events e
    where e.here_count > 0 or e.event_date <= today + 1 and e.ends_on >= today - 1 and exists (
      select from public.event_checkins a where a.event_id = e.id and a.checked_in_at > now() - interval '6 hours')
    for no key update skip locked);
  update public.events e set here_count = present.total
  from (select b.id, app.count_here(b) as total from public.events b where b.id = any (busy) offset 0) present
  where present.id = e.id and e.here_count <> present.total;
end $$;

-- Each second: what is too much for whoever set it off. Answers false when no guests are left to be told or cleared away.
create function catch_up() returns boolean
language plpgsql security definer set search_path = '' set lock_timeout = '200ms' as $$
declare
  caller constant text := current_setting('request.jwt.claims', true);
  due app.untold_guests;
  source text;
  event uuid;
begin
  if not pg_try_advisory_xact_lock(hashtext('catch_up')) then
    return true;
  end if;
  -- What a team says first, and before its talk what may be the way out.
  delete from app.untold_guests u
  where u.id = (
    select n.id from app.untold_guests n
    order by (select w.update_type = 'safety' from public.event_updates w where w.id = n.subject_id) desc nulls last, n.since, n.id
    limit 1 for update skip locked)
  returning * into due;
  if found then
    begin
      perform set_config('request.jwt.claims', jsonb_build_object('sub', due.caller_id)::text, true);
      perform app.tell_now(due.kind, due.subject_id, due.sender_id);
      perform set_config('request.jwt.claims', coalesce(caller, ''), true);
      -- What was taken back while thousands were told is told to nobody; whoever takes it back from now on finds all notices.
      source := case due.kind when 'sport_goal' then 'sport_match_events' when 'session_starting' then 'event_sessions'
        when 'sport_fixture' then 'sport_matches' when 'sport_result' then 'sport_matches' end;
      if source is not null then
        execute format('select id from public.%I where id = $1 for key share', source) into strict due.subject_id using due.subject_id;
      end if;
    exception
      when no_data_found then null;
      when lock_not_available or deadlock_detected then raise; -- they are told next time
      when others then -- one that fails holds up no other
        if sqlstate = '23503' and due.since > now() - interval '5 minutes' then
          -- An account was erased while its owner was told: next time the others are.
          insert into app.untold_guests overriding system value values (due.*);
        else
          raise warning 'guests could not be told of % %: %', due.kind, due.subject_id, sqlerrm;
        end if;
    end;
    return true;
  end if;
  select e.id into event from public.events e where e.author_id = app.nobody() order by e.created_at, e.id limit 1;
  if event is not null and app.clear_event(event) = 0 then
    delete from public.events e where e.id = event;
  end if;
  perform app.count_changed_scores();
  return event is not null;
exception when lock_not_available or deadlock_detected then -- a guest is busy there, and may wait for this one in turn
  return true;
end $$;
