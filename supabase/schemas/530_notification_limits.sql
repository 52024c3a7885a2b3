-- Creates notifications, and limits those that users can cause.
set search_path = public, extensions;

-- Deleted notifications still count towards the limits, except those replaced before they were delivered.
create unlogged table app.dismissed_notifications (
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
create index on app.dismissed_notifications (event_id);

create view app.sent_notifications as
  select n.recipient_id, n.actor_id, n.event_id, n.type, n.subject_id, n.title, n.body, n.created_at, n.read, false as is_dismissed
  from public.notifications n
  union all
  select t.recipient_id, t.actor_id, t.event_id, t.type, t.subject_id, t.title, t.body, t.created_at, true, true
  from app.dismissed_notifications t;

-- Triggers

create function app.store_dismissed_notification() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.dismissed_notifications
  values (old.recipient_id, old.actor_id, old.event_id, old.type, old.subject_id, old.title, left(old.body, 300), old.created_at)
  on conflict (recipient_id, type, subject_id, actor_id, event_id, title, body) do update set created_at = excluded.created_at;
  return null;
end $$;
create trigger store_dismissed after delete on notifications for each row
  when (old.created_at > now() - interval '1 day' and not old.is_silent and (old.pushed_at is not null or old.type <> 'event_changed'))
  execute function app.store_dismissed_notification();

-- Functions

-- Returns how many notifications of this budget a user can still cause today among users who don't know them: 20, or 5 in the first week
-- of the account. Common reactions have budgets of their own.
create function app.notification_quota_left(p_user uuid, p_budget text default 'approach') returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return greatest(0, (
    select case when p.created_at > now() - interval '7 days' then 5 else 20 end from public.profiles p where p.id = p_user
  ) - app.quota_used(p_user::text, 'rings:' || p_budget, '1 day'));
end $$;

-- Returns since when an earlier notification counts as the same one.
create function app.repeats_since(p_type app.notification_types, p_is_reminder boolean) returns timestamptz
language sql stable
return case
  when p_type.repeats = 'hourly' or p_is_reminder then now() - interval '1 hour'
  when p_type.repeats = 'nightly' then (app.night_date() + interval '5 hours') at time zone 'Africa/Johannesburg'
  else date_trunc('day', now(), 'Africa/Johannesburg') end;

-- Applies the limits of one recipient. Returns no row if the notification isn't stored.
-- - is_silent: it is listed, but sends no push.
-- - by_stranger: the recipient has no prior contact with the sender.
-- - budget: the sender's daily budget that it uses up.
create function app.limit_notification(
  p_kind text, p_subject uuid, p_sender uuid, p_draft app.notification_draft, kind app.notification_types
) returns table (is_silent boolean, by_stranger boolean, budget text)
language plpgsql stable security definer set search_path = '' as $$
declare
  since constant timestamptz := app.repeats_since(kind, p_kind = 'event_day' and p_subject <> p_sender);
  is_anonymous constant boolean := p_kind in ('vibe', 'echo') and p_draft.actor is null;
  repeats integer;
  dismissed_repeats integer;
  last_minute integer;
  alike integer;
  last_hour_by_strangers integer := 0;
  today_by_newcomers integer := 0;
begin
  -- 1. Users who can't be contacted, or have muted the other one.
  if not (case when kind.reaches_children then not app.is_blocked(p_sender, p_draft.recipient)
      else app.can_contact(p_sender, p_draft.recipient) end)
    or exists (select from public.muted_users m where m.user_id = p_draft.recipient and m.muted_id = p_draft.actor) then
    return;
  end if;

  -- 2. The same notification again, or more than ten a minute from one user or event. Whether an event takes place is always reported, if
  -- need be silently.
  select
    count(*) filter (where repeat.is_same and not n.is_dismissed),
    count(*) filter (where repeat.is_same and n.is_dismissed),
    count(*) filter (where n.created_at > now() - interval '1 minute' and n.actor_id is not distinct from p_draft.actor
      and (p_draft.actor is not null or n.event_id = p_draft.event)),
    -- A second invitation by the same host today, or another night of the same party: their texts differ only after ", on ".
    count(*) filter (where p_kind = 'event_invite' and n.actor_id = p_draft.actor
      or kind.is_event_status and n.event_id <> p_draft.event and n.created_at > now() - interval '1 minute'
        and split_part(n.body, ', on ', 1) = split_part(left(p_draft.body, 300), ', on ', 1))
  into repeats, dismissed_repeats, last_minute, alike
  from app.sent_notifications n
  cross join lateral (
    select n.subject_id = p_subject and n.actor_id is not distinct from p_draft.actor and n.event_id is not distinct from p_draft.event
      -- A new role or level notifies each time, and so does a place that was offered before.
      and case
        when p_kind in ('event_role', 'level_up') then (n.title, n.body) = (p_draft.title, p_draft.body)
        when p_kind = 'waitlist' then not n.read and n.created_at > now() - interval '10 minutes'
        else true end as is_same) repeat
  where n.recipient_id = p_draft.recipient and n.type = p_kind and n.created_at >= since;
  if repeats > 0 or not kind.is_event_status and (dismissed_repeats > 0 or last_minute >= 10) then
    return;
  end if;

  -- 3. Strangers cause ten an hour together, then twenty silent ones; newcomers among them five a day and fifteen silent ones, because
  -- anybody can open fifty accounts.
  by_stranger := (p_draft.actor is not null or is_anonymous) and p_draft.recipient <> p_sender
    and not app.has_prior_contact(p_draft.recipient, p_sender);
  if by_stranger then
    select coalesce(sum(a.times), 0) into last_hour_by_strangers
    from (
      select n.actor_id, count(*) as times
      from app.sent_notifications n join app.notification_types t on t.type = n.type and t.stranger_group = kind.stranger_group
      where n.recipient_id = p_draft.recipient and n.created_at > now() - interval '1 hour'
        and (n.actor_id is not null or n.type in ('vibe', 'echo'))
      group by n.actor_id) a
    where a.actor_id is null or not app.has_prior_contact(p_draft.recipient, a.actor_id);
    if app.is_newcomer(p_sender) then
      today_by_newcomers := app.quota_used(p_draft.recipient::text, kind.stranger_group || ' by newcomers', '1 day');
    end if;
    if last_hour_by_strangers >= 30 or today_by_newcomers >= 20 then
      return;
    end if;
  end if;

  is_silent := dismissed_repeats > 0 or last_minute >= 10 or alike > 0
    or last_hour_by_strangers >= 10 or today_by_newcomers >= 5
    -- A host who reopens a tier again and again.
    or p_kind = 'waitlist' and app.quota_used(p_subject::text, 'ends lines', '1 day') > 10;
  if kind.stranger_budget is not null and not app.is_connected(p_sender, p_draft.recipient)
    and not app.is_waiting_for(p_draft.recipient, p_sender) then
    budget := kind.stranger_budget;
  end if;
  return next;
end $$;

-- Creates the notifications about an action, and returns their number:
-- 1. drafts: recipients and texts; 2. allowed: the limits of each recipient; 3. counted: the sender's daily budget; 4. stored.
create function app.notify(p_kind text, p_subject uuid, p_sender uuid default null, p_recipient_ids uuid[] default null) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  stored_count integer;
  budget text;
  budget_used integer;
  reached_strangers uuid[];
begin
  with drafts as materialized (
    select draft, kind, row_number() over () as place
    from app.build_notifications(p_kind, p_subject, p_sender, p_recipient_ids) draft
    -- A club invitation is stored as type 'follow' and differs by the kind in its data.
    join app.notification_types kind on kind.type = coalesce(draft.data ->> 'kind', p_kind)
  ), allowed as materialized (
    select (d.draft).*, d.place, limits.*
    from drafts d cross join lateral app.limit_notification(p_kind, p_subject, p_sender, d.draft, d.kind) limits
  ), counted as materialized (
    -- Beyond the sender's daily budget only bookings are stored, silently: the client is waiting.
    select a.*, case when a.budget is null then false
      else count(a.budget) over (order by a.place) > app.notification_quota_left(p_sender, a.budget) end as is_over_budget
    from allowed a
  ), due as materialized (
    select * from counted c where not c.is_over_budget or c.budget = 'booking'
  ), stored as (
    insert into public.notifications (recipient_id, actor_id, event_id, type, subject_id, title, body, data, is_silent, pushed_at)
    select d.recipient, d.actor, d.event, p_kind, p_subject, left(d.title, 120),
      left(coalesce(d.body, ''), case p_kind when 'took_gig' then 1000 else 300 end), -- a gig's description isn't shown elsewhere then
      coalesce(d.data, '{}'), d.is_silent or d.is_over_budget,
      -- Users without a push token don't wait for a push: each push run would otherwise read their notifications again.
      (select now() from public.profiles p where p.id = d.recipient and p.push_token is null)
    from due d order by d.place
  )
  select count(*), max(d.budget), count(d.budget), array_agg(d.recipient) filter (where d.by_stranger)
  into stored_count, budget, budget_used, reached_strangers from due d;

  if budget_used > 0 then
    perform app.consume_quota(p_sender::text, 'rings:' || budget, '1 day', budget_used);
  end if;
  if app.is_newcomer(p_sender) then
    perform app.consume_quota(stranger::text, t.stranger_group || ' by newcomers', '1 day')
    from app.notification_types t, unnest(reached_strangers) stranger where t.type = p_kind;
  end if;
  return stored_count;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
