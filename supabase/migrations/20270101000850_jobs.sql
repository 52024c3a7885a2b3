-- Jobs that the server runs regularly.
set search_path = public, extensions;

create table app.job_runs (
  name text primary key,
  ran_at timestamptz not null default now()
);

-- Functions

-- Runs all regular jobs, every minute. Each step handles what is due, and changes nothing when it runs again.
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

  -- If catch_up() isn't called each second, send queued notifications now.
  if exists (select from app.notification_fanout_queue u where u.since < now() - interval '1 minute') then
    perform public.catch_up();
  end if;

  -- First, because it takes seconds, and rows locked below block others until the end.
  if not exists (select from app.job_runs j where j.name = 'player_ages' and j.ran_at > now() - interval '1 day') then
    update public.players p set age = by_now.age, is_young = by_now.is_young
    from (
      select q.id, case when not young.now then years.now end as age, young.now as is_young
      from public.players q
      cross join lateral (select app.calculate_age(q.date_of_birth, null, null) as now offset 0) years
      cross join lateral (
        select coalesce(years.now < 18, false) or q.user_id is not null and app.is_child(q.user_id) as now offset 0) young) by_now
    where by_now.id = p.id and (p.age, p.is_young) is distinct from (by_now.age, by_now.is_young);
    insert into app.job_runs (name) values ('player_ages') on conflict (name) do update set ran_at = now();
  end if;

  perform app.post_next_nights();
  perform app.hide_past_contacts();
  perform app.recalculate_due_careers();

  -- Send due reminders. Those for cancelled events, or more than a day late, are closed silently.
  for due in
    update public.event_reminders r set sent = true
    where r.id in (
      select d.id from public.event_reminders d where not d.sent and d.remind_at <= now()
      -- Many events begin at the same hour. Skip events that are being changed, and remind with their new time.
      order by d.remind_at limit 5000 for update skip locked)
    returning r.id, r.user_id
  loop
    perform app.notify('event_day', due.id, due.user_id);
  end loop;

  -- Jobs skip locked rows and process them a minute later.

  -- The first user's offer has expired: offer the place to the next one.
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

  perform app.recalculate_changed_scores();

  -- Live feeds check access a moment later, so keep the last "offline" rows until the next run.
  update public.profile_signals s set is_farewell = false
  where s.is_farewell and s.user_id in (select f.user_id from app.last_offline_broadcasts f);
  delete from app.last_offline_broadcasts where true; -- the platform refuses deletes without a condition over REST
  insert into app.last_offline_broadcasts select s.user_id from public.profile_signals s where s.is_farewell;

  perform app.sync_newcomer_events();
  perform app.sync_newcomer_posts();
  perform app.reopen_reports_of_changed_content();

  -- Runs daily at 5:00: the scores that others see of users in ghost mode, visibility through public content, and ending the last act of a
  -- festival day.
  if not exists (select from app.job_runs j where j.name = 'figures' and app.night_date(j.ran_at) = app.night_date()) then
    update public.profiles p set vibe_score = p.own_score where p.vibe_score <> p.own_score;
    perform app.sync_public_authors();
    perform app.clean_file_deletion_queue();
    perform app.delete_old_data();
    perform app.replace_removed_founders();
    update public.event_now_playing n set is_active = false, ended_at = now()
    from public.events e
    where e.id = n.event_id and n.is_active and n.started_at < least(app.checkin_day_start(e), now() - interval '3 hours');
    insert into app.job_runs (name) values ('figures') on conflict (name) do update set ran_at = now();
  end if;

  delete from public.stories s where s.created_at < now() - interval '48 hours';
  delete from public.event_moments m where m.expires_at < now();
  perform app.close_temporary_chats();
  delete from public.campaign_analytics a where a.day < today - 30;
  -- Ids grow with time, so the primary key finds the oldest rows.
  delete from public.activity_feed a
  where a.id in (select old.id from public.activity_feed old order by old.id limit 10000)
    and a.created_at < now() - interval '60 days';
  delete from app.quotas a where a.since < now() - a.time_window;
  delete from app.lookup_log q where q.since < now() - interval '1 day';
  delete from app.dismissed_notifications t where t.created_at < now() - interval '1 day';
  delete from app.removed_content r where r.removed_at < now() - interval '90 days';
  delete from app.former_birthdays f where f.changed_at < now() - interval '30 days';
  delete from app.earlier_touchdowns t where t.checked_in_at < now() - interval '31 days';

  delete from app.broadcast_log t where t.sent_at < now() - interval '1 day';
  perform app.pace_broadcasts();
  -- If tell_news() isn't called each second, send broadcasts now.
  perform public.tell_news();

  -- Update the number of guests last, because likes and RSVPs of these events wait from here on. Lock first, or a concurrent Touch Down
  -- could be lost.
  busy := array(
    select e.id from public.events e
    where e.here_count > 0 or e.event_date <= today + 1 and e.ends_on >= today - 1 and exists (
      select from public.event_checkins a where a.event_id = e.id and a.checked_in_at > now() - interval '6 hours')
    for no key update skip locked);
  update public.events e set here_count = present.total
  from (select b.id, app.count_here(b) as total from public.events b where b.id = any (busy) offset 0) present
  where present.id = e.id and e.here_count <> present.total;
end $$;

-- Does work that would take too long for the request that caused it. Runs each second, and returns false when nothing is left.
create function catch_up() returns boolean
language plpgsql security definer set search_path = '' set lock_timeout = '200ms' as $$
declare
  caller constant text := current_setting('request.jwt.claims', true);
  due app.notification_fanout_queue;
  source text;
  event uuid;
begin
  if not pg_try_advisory_xact_lock(hashtext('catch_up')) then
    return true;
  end if;
  -- Safety messages come first, then other updates by an event's team.
  delete from app.notification_fanout_queue u
  where u.id = (
    select n.id from app.notification_fanout_queue n
    order by (select w.update_type = 'safety' from public.event_updates w where w.id = n.subject_id) desc nulls last, n.since, n.id
    limit 1 for update skip locked)
  returning * into due;
  if found then
    begin
      perform set_config('request.jwt.claims', jsonb_build_object('sub', due.caller_id)::text, true);
      perform app.notify_now(due.kind, due.subject_id, due.sender_id);
      perform set_config('request.jwt.claims', coalesce(caller, ''), true);
      -- Skip notifications whose row was deleted meanwhile; later deletions remove the notifications themselves.
      source := case due.kind when 'sport_goal' then 'sport_match_events' when 'session_starting' then 'event_sessions'
        when 'sport_fixture' then 'sport_matches' when 'sport_result' then 'sport_matches' end;
      if source is not null then
        execute format('select id from public.%I where id = $1 for key share', source) into strict due.subject_id using due.subject_id;
      end if;
    exception
      when no_data_found then null;
      when lock_not_available or deadlock_detected then raise; -- the next run notifies them
      when others then -- a failed one doesn't stop the others
        if sqlstate = '23503' and due.since > now() - interval '5 minutes' then
          -- The recipient's account was deleted at the same time: retry for the others.
          insert into app.notification_fanout_queue overriding system value values (due.*);
        else
          raise warning 'guests could not be notified of % %: %', due.kind, due.subject_id, sqlerrm;
        end if;
    end;
    return true;
  end if;
  select e.id into event from public.events e where e.author_id = app.nil_uuid() order by e.created_at, e.id limit 1;
  if event is not null and app.delete_some_event_rows(event) = 0 then
    delete from public.events e where e.id = event;
  end if;
  perform app.recalculate_changed_scores();
  return event is not null;
exception when lock_not_available or deadlock_detected then -- a guest's transaction uses it, and may wait for this one
  return true;
end $$;

-- Execute privileges
revoke execute on function run_jobs, catch_up from public, anon, authenticated;
grant execute on function run_jobs, catch_up to service_role;
