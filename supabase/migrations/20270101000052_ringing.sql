-- Which notices arrive, how often, and with a sound.
set search_path = public, extensions;

-- By what people approach each other. Who isn't connected with the sender is rung by it 20 times a day, in an account's first
-- week 5 times: all of it together, except for what people do anyway and what only gets noticed, which has a budget of its
-- own. Beyond that the deed stands and rings nobody, but whoever was booked reads so all the same. A later kind that reaches strangers
-- adds its line here.
create table app.approaches (
  kind text primary key, -- of the notice, or what its data call it
  budget text not null default 'approach',
  to_children boolean not null default false -- also from people they don't follow
);
insert into app.approaches (kind) select unnest(array[
  'message', 'event_invite', 'crew_invite', 'club_invite', 'event_role', 'rating', 'spark']);
insert into app.approaches values
  ('profile_view', 'profile_view', false),
  ('booking', 'booking', false),
  ('gig_taken', 'booking', false),
  ('gift', 'gift', false),
  ('follow', 'follow', true),
  ('vibe', 'vibe', true),
  ('echo', 'echo', false); -- it brings a stranger's words

-- Has somebody let the other one in themselves: follows them, writes with them, or shares a crew or club with them?
create function app.has_let_in(p_to uuid, p_from uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.follows f where f.follower_id = p_to and f.following_id = p_from)
    or app.are_linked(p_from, p_to)
    or exists (
      select from public.crew_members mine join public.crew_members theirs on theirs.crew_id = mine.crew_id
      where mine.user_id = p_from and theirs.user_id = p_to)
    or exists (
      select from public.club_memberships mine join public.club_memberships theirs on theirs.club_id = mine.club_id
      where mine.user_id = p_from and theirs.user_id = p_to and mine.is_active and theirs.is_active);
end $$;

-- Whom it is no surprise to hear from: they, and hosts and their guests.
create function app.is_connected(p_from uuid, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_let_in(p_to, p_from)
    or exists (
      select from public.event_rsvps a join public.events e on e.id = a.event_id
      where a.status in ('going', 'maybe')
        and (a.user_id = p_from and e.author_id = p_to or a.user_id = p_to and e.author_id = p_from));
end $$;

create function app.rings_left(p_user uuid, p_budget text default 'approach') returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return greatest(0, (
    select case when p.created_at > now() - interval '7 days' then 5 else 20 end from public.profiles p where p.id = p_user
  ) - app.used(p_user::text, 'rings:' || p_budget, '1 day'));
end $$;

-- Notices that were thrown away have rung all the same, but for word of a change that a later one replaced before any phone did.
create unlogged table app.thrown_notices (
  recipient_id uuid not null,
  actor_id uuid,
  event_id uuid,
  type text not null,
  subject_id uuid,
  title text not null,
  body text not null,
  created_at timestamptz not null,
  unique nulls not distinct (recipient_id, type, subject_id, actor_id, event_id, title, body)
);
create index on app.thrown_notices (event_id);

create function app.remember_notice() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.thrown_notices
  values (old.recipient_id, old.actor_id, old.event_id, old.type, old.subject_id, old.title, left(old.body, 300), old.created_at)
  on conflict (recipient_id, type, subject_id, actor_id, event_id, title, body) do update set created_at = excluded.created_at;
  return null;
end $$;
create trigger remember after delete on notifications for each row
  when (old.created_at > now() - interval '1 day' and not old.is_silent and (old.pushed_at is not null or old.type <> 'event_changed'))
  execute function app.remember_notice();

-- Whether, when and where an event takes place: the last word of these is the true one, and takes the place of the others.
create function app.standing_notices() returns text[]
language sql immutable
return array['event_cancelled', 'event_back', 'event_changed'];

-- What strangers ring somebody with, counted apart: a host whose party two hundred answer within the hour hears who writes to them
-- from the door, and who books them.
create function app.crowd_of(p_type text) returns text
language sql immutable
return case when p_type = 'message' then 'written' when p_type in ('booking', 'gig_taken') then 'booked' else 'rung' end;

-- Writes the notices of one deed and answers how many there were. The same deed rings once a day, except that a profile may be seen
-- and an event or its line-up changed every hour, a reminder comes again when its event was put off, a new role or level is news, and so is
-- another free place for who has read of the last one, or heard of it ten minutes ago and came too late; one person or event rings
-- ten times a minute with the same kind at most, and with one invitation a day, others stand in silence. How an event stands is
-- told in any case, if need be in silence: whoever goes to three nights of a party that ends for good, or is on again, is rung once.
-- Each kind counts by itself: ten sessions that begin at eight don't keep back "leave by the north gate", nor ten lines of talk a role.
-- People whom somebody hasn't let in ring them ten times an hour, all of them together (app.crowd_of), then twenty more stand in silence;
-- newcomers among them five times a day, and fifteen in silence: anybody can answer an event or open fifty accounts.
create function app.tell(p_kind text, p_subject uuid, p_sender uuid default null, p_chosen uuid[] default null) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  since timestamptz := case
    when p_kind in ('profile_view', 'waitlist', 'event_changed', 'set_changed') or p_kind = 'event_day' and p_subject <> p_sender
      then now() - interval '1 hour'
    when p_kind = 'checkin' then (app.night() + interval '5 hours') at time zone 'Africa/Johannesburg' -- not again after midnight
    else date_trunc('day', now(), 'Africa/Johannesburg') end;
  is_standing constant boolean := p_kind = any (app.standing_notices());
  opens_all_night constant boolean := p_kind = 'waitlist' and app.used(p_subject::text, 'ends lines', '1 day') > 10;
  is_newcomer constant boolean := p_sender is not null and app.is_newcomer(p_sender);
  crowd constant text := app.crowd_of(p_kind);
  told integer;
  strangers integer;
  budget text;
  surprised uuid[];
begin
  with due as materialized (
    select due.*, approach.budget, row_number() over () as place,
      heard.lately >= 10 or heard.thrown > 0 or heard.invited > 0 or heard.said > 0
        or unasked.here and (unasked.lately >= 10 or unasked.by_newcomers >= 5) or opens_all_night as is_silent,
      unasked.here as is_unasked,
      approach.budget is not null and not app.is_connected(p_sender, due.recipient)
        and not app.waits_for(due.recipient, p_sender) as is_stranger
    from app.notices(p_kind, p_subject, p_sender, p_chosen) due
    left join app.approaches approach on approach.kind = coalesce(due.data ->> 'kind', p_kind)
    cross join lateral (
      select count(*) filter (where n.created_at > now() - interval '1 minute'
          and n.actor_id is not distinct from due.actor and (due.actor is not null or n.event_id = due.event)
          and n.type = p_kind) as lately,
        array_agg(n.actor_id) filter (where n.created_at > now() - interval '1 hour'
          and (n.actor_id is not null or n.type in ('vibe', 'echo'))
          and app.crowd_of(n.type) = crowd) as actors,
        count(*) filter (where p_kind = 'event_invite' and n.type = p_kind and n.actor_id = due.actor) as invited,
        count(*) filter (where is_standing and n.type = p_kind and n.created_at > now() - interval '1 minute' and n.event_id <> due.event
          and split_part(n.body, ', on ', 1) = split_part(left(due.body, 300), ', on ', 1)) as said,
        count(*) filter (where same.here and not n.is_thrown) as standing, count(*) filter (where same.here and n.is_thrown) as thrown
      from (
        select n.actor_id, n.event_id, n.type, n.subject_id, n.title, n.body, n.read, n.created_at, false as is_thrown
        from public.notifications n where n.recipient_id = due.recipient and n.created_at >= since
        union all
        select t.actor_id, t.event_id, t.type, t.subject_id, t.title, t.body, true, t.created_at, true
        from app.thrown_notices t where t.recipient_id = due.recipient and t.created_at >= since) n
      cross join lateral (select n.type = p_kind and n.subject_id = p_subject
        and n.actor_id is not distinct from due.actor and n.event_id is not distinct from due.event
        and (p_kind not in ('event_role', 'level_up') or (n.title, n.body) = (due.title, due.body))
        and (p_kind <> 'waitlist' or not n.read and n.created_at > now() - interval '10 minutes') as here) same) heard
    cross join lateral (
      select by_stranger.here,
        -- Who chats with friends goes on hearing of others.
        case when by_stranger.here then (
          select coalesce(sum(a.times), 0)
          from (select actor, count(*) as times from unnest(heard.actors) actor group by actor offset 0) a
          where a.actor is null or not app.has_let_in(due.recipient, a.actor)) end as lately,
        case when is_newcomer then app.used(due.recipient::text, crowd || ' by newcomers', '1 day') else 0 end as by_newcomers
      from (
        select (due.actor is not null or p_kind in ('vibe', 'echo')) and due.recipient <> p_sender
          and not app.has_let_in(due.recipient, p_sender) as here offset 0) by_stranger
      offset 0) unasked
    where heard.standing = 0 and (is_standing or heard.thrown = 0 and heard.lately < 10)
      and (not unasked.here or unasked.lately < 30 and unasked.by_newcomers < 20)
      and case when approach.to_children is false then app.may_reach(p_sender, due.recipient)
        else not app.is_blocked(p_sender, due.recipient) end
      and not exists (select from public.muted_users m where m.user_id = due.recipient and m.muted_id = due.actor)
  ), rung as materialized (
    select d.*, spent.here as is_spent
    from (select due.*, count(*) filter (where due.is_stranger) over (order by due.place) as strangers from due) d
    cross join lateral (
      select case when d.is_stranger then d.strangers > app.rings_left(p_sender, d.budget) else false end as here offset 0) spent
    where not spent.here or d.budget = 'booking' -- somebody waits for them
  ), stored as (
    insert into public.notifications (recipient_id, actor_id, event_id, type, subject_id, title, body, data, is_silent, pushed_at)
    select r.recipient, r.actor, r.event, p_kind, p_subject, left(r.title, 120),
      left(coalesce(r.body, ''), case p_kind when 'took_gig' then 1000 else 300 end), -- a gig's description stands nowhere else then
      coalesce(r.data, '{}'), r.is_silent or r.is_spent,
      -- Nothing waits for a push where no phone is: each call of the push service would look through all that does.
      (select now() from public.profiles p where p.id = r.recipient and p.push_token is null)
    from rung r order by r.place
  )
  select count(*), count(*) filter (where r.is_stranger), max(r.budget), array_agg(r.recipient) filter (where r.is_unasked)
  into told, strangers, budget, surprised from rung r;
  if is_newcomer then
    perform app.use_up(person::text, crowd || ' by newcomers', '1 day') from unnest(surprised) person;
  end if;
  if strangers > 0 then
    perform app.use_up(p_sender::text, 'rings:' || budget, '1 day', strangers);
  end if;
  return told;
end $$;

-- Thousands of guests are told by catch_up(), moments later, so that their host doesn't wait. Of several words about an event the
-- last is the true one.
create table app.untold_guests (
  id bigint generated always as identity primary key,
  subject_id uuid not null, -- the event, or what is told of it; without a reference: it must not hold up whoever changes it
  kind text not null,
  since timestamptz not null default now(),
  caller_id uuid, -- whose deed it was, where that decides who hears of it
  sender_id uuid -- as app.tell takes it
);

-- A derby has more people who only follow it than guests. Fewer are told at once: catch_up() tells one thing a second.
create function app.has_many_followers(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.event_followers f where f.event_id = p_event_id offset 2000)
    or exists (select from public.sport_event_followers f where f.event_id = p_event_id offset 2000);
end $$;

create function app.has_many_guests(p_event public.events) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event.rsvp_count + p_event.vibe_count > 300 or app.has_many_followers(p_event.id);
end $$;
revoke execute on function app.has_many_followers, app.has_many_guests from public;

create function app.tell_guests(p_kind text, p_event public.events) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from app.untold_guests u where u.subject_id = p_event.id;
  if app.has_many_guests(p_event) or (select count(*) from app.sent_on_to(p_event.id)) > 300 then
    insert into app.untold_guests (subject_id, kind) values (p_event.id, p_kind);
  else
    perform app.tell_now(p_kind, p_event.id);
  end if;
end $$;

-- What happens there, to whoever follows it: a goal of the derby is stored at once. Each word waits for its own turn.
create function app.tell_followers(p_kind text, p_subject uuid, p_event_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if app.has_many_followers(p_event_id) then
    insert into app.untold_guests (subject_id, kind, caller_id) values (p_subject, p_kind, auth.uid());
  else
    perform app.tell_now(p_kind, p_subject);
  end if;
end $$;

create function app.tell_now(p_kind text, p_subject uuid, p_sender uuid default null) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if p_kind = 'sport_corrected' then
    perform app.correct_result(p_subject);
    return;
  elsif p_kind = 'event_cancelled' then
    perform app.withdraw_plans(p_subject);
  end if;
  perform app.tell(p_kind, p_subject, p_sender);
end $$;
revoke execute on function app.tell_followers, app.tell_now from public;

-- p_chosen: the people or events that the sender picked, where the kind lets them. A message rings by itself.
create function send_notification(p_type text, p_subject_id uuid, p_chosen uuid[] default null) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  told integer;
  place uuid;
begin
  if p_type = 'message' then
    raise exception 'invalid input: no such kind of notice' using errcode = '22023';
  end if;
  perform pg_advisory_xact_lock(hashtextextended('notices of ' || auth.uid(), 0));
  if p_type in ('now_playing', 'lineup_change') then
    select count(*), (array_agg(n.event))[1] into told, place from app.notices(p_type, p_subject_id, auth.uid(), null) n;
    if app.has_many_followers(place) then
      insert into app.untold_guests (subject_id, kind, caller_id, sender_id)
      select p_subject_id, p_type, auth.uid(), auth.uid()
      where not exists (select from app.untold_guests u where u.subject_id = p_subject_id and u.kind = p_type);
      return told;
    end if;
  end if;
  told := app.tell(p_type, p_subject_id, auth.uid(), app.first_of(p_chosen, 600));
  -- Whoever hides and is in the crew already hears of no invitation, and the answer doesn't say so.
  if p_type = 'crew_invite' and told > 0 then
    delete from public.notifications n using public.crew_invites i
    where i.id = p_subject_id and n.recipient_id = i.invitee_id and n.subject_id = i.id and n.type = p_type
      and app.is_crew_member(i.crew_id, i.invitee_id);
  end if;
  return told;
end $$;

-- Wording and role come from what is stored; p_event_title is what the app shows itself.
create function notify_cohost_invite(
  p_event_id uuid, p_invitee_id uuid, p_inviter_id uuid, p_event_title text default null
) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_inviter_id);
  return public.send_notification('event_role',
    (select r.id from public.event_roles r where r.event_id = p_event_id and r.user_id = p_invitee_id)) > 0;
end $$;

-- In the same step: a host at a crowded door may have no line for another request, and their helper would wait at the bar.
create function app.tell_of_role() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform public.notify_cohost_invite(new.event_id, new.user_id, auth.uid());
  return null;
end $$;
create trigger tell_of_role after insert on event_roles for each row when (app.is_client()) execute function app.tell_of_role();
revoke execute on function app.tell_of_role from public;

create function send_spark_notifications(p_sender_id uuid, p_recipient_ids uuid[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  chosen constant uuid[] := app.first_of(p_recipient_ids, 100);
begin
  perform app.require_self(p_sender_id);
  return (
    select coalesce(sum(public.send_notification('spark', met.id)), 0)
    from (
      select other.id from unnest(chosen) with ordinality other(id, place)
      where app.shows_whereabouts(other.id) and exists (select from app.crossings_of(p_sender_id, other.id))
      group by other.id
      order by min(other.place)
      limit 3) met);
end $$;

create function mark_activity_read(p_user_id uuid) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  marked integer;
begin
  perform app.require_self(p_user_id);
  update public.activity_feed a set read = true where a.recipient_id = p_user_id and not a.read;
  get diagnostics marked = row_count;
  return marked;
end $$;

-- May a notice of this type sound on a phone? At night only what people wait for or have to know, and of events that are days away only
-- what they asked for: a host who plans next month after midnight wakes nobody. `notificationPriority` in the app draws the line by type.
create function app.may_sound(p_type text, p_at timestamptz default now(), p_event uuid default null) returns boolean
language sql stable
return case
  when p_type = 'profile_view' then false
  when extract(hour from p_at at time zone 'Africa/Johannesburg') between 8 and 21 then true
  when p_type in ('message', 'event_day', 'waitlist') then true
  else p_type in ('event_changed', 'event_cancelled', 'event_back', 'event_update', 'session_starting', 'now_playing', 'lift_seat',
      'lift_off', 'lift_doubt', 'lift_beside', 'event_role', 'role_over', 'team_gap', 'event_held', 'set_changed', 'act_off',
      'sport_goal', 'sport_result')
    and not exists (select from public.events e where e.id = p_event and app.event_start(e) > p_at + interval '1 day') end;

-- What a sender has taken and not confirmed yet. It works for a minute and a half at most: what stands here after two was taken by one
-- that was ended half-way, and the next one gets it. Three do at most: one that can't confirm would ring everybody for an hour.
create table app.pushes_out (
  notice_id uuid primary key, -- without a reference: whoever throws a notice away waits for nobody
  since timestamptz not null default now(),
  tries integer not null default 1
);

-- Hands each notice out once, also to two senders at the same time; the sender hands back what it could not deliver. A message that was
-- taken back rings no phone, nor does whom one has blocked meanwhile, but for jobs; one that was read does, since a page that is left open
-- at home reads too. How an event stands has one place on a phone, and a later word there makes no sound if it comes in silence. What is
-- played has another: an act sounds there, and not song after song all night.
-- Called every five seconds it hands out 500 a second, since the push service takes 600: on New Year's Eve all write at once. What an
-- event's team says waits for none of that, and what may be the way out not for its talk either. Each in a search of its own, which ends
-- with the last that it takes: sorted, all that wait would be looked through.
create function claim_pushes(p_limit integer default 2500) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  claimed jsonb := '[]';
begin
  delete from app.pushes_out o where o.since < now() - interval '2 minutes' and o.tries = 3;
  with lost as (
    update app.pushes_out o set since = now(), tries = o.tries + 1 where o.since < now() - interval '2 minutes' returning o.notice_id)
  update public.notifications n set pushed_at = null from lost where n.id = lost.notice_id;
  for urgency in reverse 2..0 loop
    with due as (
      select n.id, p.push_token
      from public.notifications n
      -- One by one (offset 0): before the planner knows how many have phones, it would look through all of them for each notice.
      cross join lateral (select one.push_token from public.profiles one where one.id = n.recipient_id offset 0) p
      where n.pushed_at is null and (not n.is_silent or n.type = any (app.standing_notices())) and n.created_at > now() - interval '1 hour' and p.push_token is not null
        and not (n.type = 'message' and n.read and n.body = '')
        and (n.actor_id is null or n.type in ('booking', 'gig_taken', 'took_gig') or not exists (
          select from public.user_blocks b where b.blocker_id = n.recipient_id and b.blocked_id = n.actor_id))
        and urgency = case when n.type = 'event_update' then 1 + exists (
          select from public.event_updates u where u.id = n.subject_id and u.update_type = 'safety')::integer else 0 end
      order by n.created_at
      limit p_limit - jsonb_array_length(claimed)
      for update of n skip locked
    ), stamped as (
      update public.notifications n set pushed_at = now() from due where n.id = due.id
      returning n.*, due.push_token
    ), taken as (
      insert into app.pushes_out (notice_id) select s.id from stamped s
      on conflict (notice_id) do update set since = now()
    )
    select claimed || coalesce(jsonb_agg(jsonb_build_object(
      'id', s.id,
      'push_token', s.push_token,
      -- Beside the words of a message nothing else there says whose they are.
      'title', s.title || coalesce(' from ' || (
        select p.username from public.profiles p where p.id = s.actor_id and s.type = 'message'), ''),
      -- A reminder takes the place of word that it has moved, which says where to go: whoever hasn't read that reads it here, but for
      -- words that are held back by now.
      'body', left(concat_ws(' ', s.body, case when s.type = 'event_day' then (
        select app.unless_held(e, s.recipient_id, news.body, app.day_text(e))
        from (
          select n.event_id, n.type, n.body from public.notifications n
          where n.recipient_id = s.recipient_id and not n.read offset 0) news
        join public.events e on e.id = news.event_id
        where news.event_id = s.event_id and news.type = 'event_changed' limit 1) end), 300),
      'data', jsonb_strip_nulls(jsonb_build_object(
        'notice_id', s.id,
        'type', s.type,
        'recipient_id', s.recipient_id,
        'event_id', s.event_id,
        'sender_id', s.actor_id,
        'rides_with', s.data ->> 'rides_with',
        'dm_conversation_id', case when s.type = 'message' then
          least(s.actor_id, s.recipient_id) || '_' || greatest(s.actor_id, s.recipient_id) end)),
      'category', case when s.type = 'message' then 'message_reply' end
    ) || case when s.type = 'event_day' or s.type = any (app.standing_notices()) then jsonb_build_object('place', s.event_id)
        when s.type = 'now_playing' then jsonb_build_object('place', s.event_id || '-stage') else '{}' end
      || case when s.is_silent or not app.may_sound(s.type, p_event => case
        -- It may have been tonight.
        when s.type = 'event_changed' and exists (select from app.event_changes c where c.event_id = s.event_id and 'date' = any (c.what)) then null
        else s.event_id end) or s.type = 'now_playing' and exists (
          select from ( -- among what they got (offset 0), and not among what thousands did there
            select n.event_id, n.type from public.notifications n
            where n.recipient_id = s.recipient_id and n.created_at < s.created_at and n.created_at > s.created_at - interval '30 minutes'
            offset 0) heard
          where heard.event_id = s.event_id and heard.type = s.type)
        then jsonb_build_object('is_quiet', true) else '{}' end
      order by s.created_at), '[]') into claimed
    from stamped s;
  end loop;
  return claimed;
end $$;

-- These were handed over, whatever became of them there.
create function confirm_pushes(p_ids uuid[]) returns void
language sql security definer set search_path = '' as $$
  delete from app.pushes_out o where o.notice_id = any (p_ids)
$$;

revoke all on function
  send_notification, notify_cohost_invite, send_spark_notifications, mark_activity_read, claim_pushes, confirm_pushes
from public, anon, authenticated;
grant execute on function send_notification, notify_cohost_invite, send_spark_notifications, mark_activity_read
to authenticated, service_role;
grant execute on function claim_pushes, confirm_pushes to service_role;
