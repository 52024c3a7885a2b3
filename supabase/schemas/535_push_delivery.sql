-- Push messages: which notifications ring on a phone, and handing them to the sender once each.
set search_path = public, extensions;

-- Notifications that a sender has taken but not confirmed yet. After two minutes the next sender takes them over, three times at most: a
-- sender that can't confirm would otherwise notify everybody for an hour.
create table app.push_deliveries (
  notice_id uuid primary key, -- no foreign key, so that deleting a notification doesn't wait
  since timestamptz not null default now(),
  attempts integer not null default 1
);

-- Functions

-- Returns whether a notification may make a sound (app.notification_types). The app's `notificationPriority` has the same rule by type.
create function app.can_make_sound(p_type text, p_at timestamptz default now(), p_event uuid default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  sound constant text := (select t.sound from app.notification_types t where t.type = p_type);
begin
  return case
    when sound = 'never' then false
    when sound = 'always' or extract(hour from p_at at time zone 'Africa/Johannesburg') between 8 and 21 then true
    when sound = 'soon' then not exists (
      select from public.events e where e.id = p_event and app.event_start(e) > p_at + interval '1 day')
    else false end;
end $$;

-- Hands out notifications to a sender, each of them once, even to concurrent senders. The sender returns those it couldn't deliver.
-- - Deleted messages and those of users blocked meanwhile aren't sent, except about jobs. Read ones are, because a page left open at home
--   also marks them as read.
-- - On the phone, notifications about whether an event takes place replace each other, and a later one is silent if it is stored silently.
--   Acts and songs replace each other too; only acts make a sound.
-- - Called every five seconds it returns up to 500 a second; the push service accepts 600.
-- - Updates by an event's team come first, safety messages before all others. Each group is a separate query that stops at its limit:
--   sorting all would read everything that waits.
create function claim_pushes(p_limit integer default 2500) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  claimed jsonb := '[]';
begin
  delete from app.push_deliveries o where o.since < now() - interval '2 minutes' and o.attempts = 3;
  with lost as (
    update app.push_deliveries o set since = now(), attempts = o.attempts + 1 where o.since < now() - interval '2 minutes' returning o.notice_id)
  update public.notifications n set pushed_at = null from lost where n.id = lost.notice_id;
  for urgency in reverse 2..0 loop
    with due as (
      select n.id, p.push_token, t.is_event_status, n.type = 'message' and coalesce(p.years < 18, false) as hides_text
      from public.notifications n
      join app.notification_types t on t.type = n.type
      -- `offset 0`: look up tokens one by one. The planner would otherwise read all users with a phone for each notification.
      cross join lateral (
        select profile.push_token, app.calculate_age(profile.birth_date, profile.age, profile.birth_year) as years
        from public.profiles profile where profile.id = n.recipient_id offset 0) p
      where n.pushed_at is null and (not n.is_silent or t.is_event_status)
        and n.created_at > now() - interval '1 hour' and p.push_token is not null
        and not (n.type = 'message' and n.read and n.body = '')
        and (n.actor_id is null or t.is_about_job or not exists (
          select from public.user_blocks b where b.blocker_id = n.recipient_id and b.blocked_id = n.actor_id))
        and urgency = case when n.type = 'event_update' then 1 + exists (
          select from public.event_updates u where u.id = n.subject_id and u.update_type = 'safety')::integer else 0 end
      order by n.created_at
      limit p_limit - jsonb_array_length(claimed)
      for update of n skip locked
    ), stamped as (
      update public.notifications n set pushed_at = now() from due where n.id = due.id
      returning n.*, due.push_token, due.is_event_status, due.hides_text
    ), taken as (
      insert into app.push_deliveries (notice_id) select s.id from stamped s
      on conflict (notice_id) do update set since = now()
    )
    select claimed || coalesce(jsonb_agg(jsonb_build_object(
      'id', s.id,
      'push_token', s.push_token,
      -- Messages contain no name, so the title adds it. Users under 18 get no text, which others could read on the lock screen.
      'title', case when s.hides_text then 'New message' else s.title end || coalesce(
        case when s.hides_text then ' from @' else ' from ' end || (
          select p.username from public.profiles p where p.id = s.actor_id and s.type = 'message'), ''),
      -- A reminder replaces an unread notification about a changed time or place, so it repeats that text, unless the event is suspended.
      'body', left(concat_ws(' ', case when not s.hides_text then s.body end, case when s.type = 'event_day' then (
        select app.text_unless_suspended(e, s.recipient_id, news.body, app.neutral_change_text(e))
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
    ) || case when s.type = 'event_day' or s.is_event_status then jsonb_build_object('place', s.event_id)
        when s.type = 'now_playing' then jsonb_build_object('place', s.event_id || '-stage') else '{}' end
      || case when s.is_silent or not app.can_make_sound(s.type, p_event => case
        -- Ignore the new date of a postponed event: it may have been planned for tonight.
        when s.type = 'event_changed' and exists (select from app.event_changes c where c.event_id = s.event_id
        and 'date' = any (c.changes)) then null
        else s.event_id end) or s.type = 'now_playing' and exists (
          select from ( -- `offset 0` prevents a search through the event's notifications instead of the user's
            select n.event_id, n.type from public.notifications n
            where n.recipient_id = s.recipient_id and n.created_at < s.created_at and n.created_at > s.created_at - interval '30 minutes'
            offset 0) recent
          where recent.event_id = s.event_id and recent.type = s.type)
        then jsonb_build_object('is_quiet', true) else '{}' end
      order by s.created_at), '[]') into claimed
    from stamped s;
  end loop;
  return claimed;
end $$;

-- Marks notifications as handled, also if the push service rejected them.
create function confirm_pushes(p_ids uuid[]) returns void
language sql security definer set search_path = '' as $$
  delete from app.push_deliveries o where o.notice_id = any (p_ids)
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function claim_pushes, confirm_pushes from public, anon, authenticated;
grant execute on function claim_pushes, confirm_pushes to service_role;
