-- The moderators' queue and decisions.
set search_path = public, extensions;

-- Open cases of which the moderators were notified.
create table app.announced_cases (
  kind text,
  id uuid,
  primary key (kind, id)
);

-- Returns whether a moderator may handle a case: not one about themselves, if there is another moderator.
create function app.can_moderate_case(p_author uuid, p_moderator uuid default auth.uid()) returns boolean
language sql stable set search_path = ''
return p_author is distinct from p_moderator or not exists (
  select from public.profiles p where p.role = 'admin' and p.id <> p_moderator and p.deleted_at is null);

-- Returns open cases, or whether one subject is open: everything reported, even if its author deleted it, everything hidden automatically,
-- and events and reels with flagged words that no moderator has decided about. A change of approved content makes it a case again.
create function app.moderation_cases(p_kind text default null, p_id uuid default null)
returns table (
  kind text, id uuid, label text, is_hidden boolean, starts_at timestamptz, author uuid
)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select waiting.* from (
    select 'event' as kind, e.id, concat(e.title, case when e.deleted_at is not null then ' (deleted since)'
        when exists (select from public.reports r
          where r.target_type = 'event' and r.target_id = e.id and r.resolved_at is null and r.created_at < e.updated_at)
        then ' (changed since)' when e.auto_flagged then ' (flagged words)' end) as label,
      e.auto_hidden, app.event_start(e), e.author_id as author
    from public.events e
    where e.id in (
      select h.id from public.events h where h.auto_hidden and h.deleted_at is null
      union all select f.id from public.events f where f.auto_flagged and f.deleted_at is null
        -- An approved text stays approved on the event's other dates.
        and not exists (
          select from app.dismissed_reports d join public.events n on n.id = d.id
          where d.kind = 'event' and n.author_id = f.author_id and (n.title, n.description) is not distinct from (f.title, f.description)
            and (n.updated_at <= d.checked_at or app.is_approved('event', n.id))) -- the latter reads the whole event
      union all select c.id from app.open_reports c where c.kind = 'event')
    union all
    select 'reel', r.id, concat(coalesce(nullif(r.caption, ''), 'Reel'), case when r.is_deleted then ' (deleted since)'
        when r.auto_flagged then ' (flagged words)' end),
      r.auto_hidden, null, r.user_id
    from public.reels r
    where r.id in (
      select h.id from public.reels h where h.auto_hidden and not h.is_deleted
      union all select f.id from public.reels f where f.auto_flagged and not f.is_deleted
        and not app.is_approved('reel', f.id)
      union all select c.id from app.open_reports c where c.kind = 'reel')
    union all
    select 'user', p.id, '@' || p.username, false, null, p.id from public.profiles p
    where p.id in (select c.id from app.open_reports c where c.kind = 'user')
    union all
    select w.kind, w.id, coalesce(nullif(w.words, ''), initcap(w.kind)),
      w.kind = 'mission' and exists (select from public.ad_campaigns c where c.id = w.id and c.auto_hidden), null, w.author
    from app.reported_content_snapshots w where w.kind not in ('event', 'reel', 'user')
    union all
    -- Campaigns of newcomers, which are listed last until a moderator has reviewed them.
    select 'mission', c.id, coalesce(nullif(c.headline, ''), c.name), c.auto_hidden, null, c.owner_id
    from public.ad_campaigns c
    where (c.auto_hidden or c.stands_last and c.status = 'active') and not c.is_taken_down
      and not exists (select from app.reported_content_snapshots w where w.kind = 'mission' and w.id = c.id)) waiting
  where (p_id is null or (waiting.kind, waiting.id) = (p_kind, p_id))
    and (waiting.kind in ('club', 'crew') or not exists (select from app.removed_people r where r.user_id = waiting.author))
    and app.can_moderate_case(waiting.author);
end $$;

-- Runs each minute: notifies the moderators of new cases, at most once in ten minutes.
create function app.notify_moderators() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  moderators uuid[];
begin
  if exists (select from app.job_runs j where j.name = 'notify_moderators' and j.ran_at > now() - interval '10 minutes') then
    return;
  end if;
  with open_cases as materialized (
    select c.kind, c.id, c.author from app.moderation_cases() c
  ), closed as (
    delete from app.announced_cases a where (a.kind, a.id) not in (select o.kind, o.id from open_cases o)
  ), new_cases as (
    insert into app.announced_cases select o.kind, o.id from open_cases o on conflict do nothing returning kind, id
  )
  select array_agg(distinct p.id) into moderators
  from new_cases n join open_cases o on o.kind = n.kind and o.id = n.id
  join public.profiles p on p.role = 'admin' and p.deleted_at is null and app.can_moderate_case(o.author, p.id);
  if moderators is not null then
    perform app.notify('moderation_case', null, null, moderators);
    insert into app.job_runs (name) values ('notify_moderators') on conflict (name) do update set ran_at = now();
  end if;
end $$;

-- Returns the moderation queue in this order:
-- 1. reports about safety, by their number, counting each author's latest five, so that a few accounts can't displace real emergencies;
-- 2. hidden content, the soonest event first, because its guests keep their tickets;
-- 3. people, then all else, by number of reports;
-- 4. reports by newcomers only, beyond a hundred;
-- 5. reports beyond an author's latest twenty, of which those about safety and people come first.
-- Deleted accounts count as newcomers.
create function get_moderation_queue()
returns table (
  content_type text, content_id text, label text, reports integer, last_reported timestamptz,
  reasons text, -- "Spam or fake event (9) · Other (1)"
  details text, -- text of the reports, a line each, so that later ones hide none
  is_hidden boolean, starts_at timestamptz
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.require_admin();
  return query
  with complaints as materialized (
    select c.kind, c.id, sum(c.total)::integer as total, max(c.latest) as latest,
      case when bool_and(c.is_beyond) then 2 when bool_and(c.by_newcomers) and row_number() over (
        partition by bool_and(c.by_newcomers)
        order by bool_and(c.is_beyond), case when bool_or(c.is_urgent) then sum(c.total) end desc nulls last, c.kind = 'user' desc,
          sum(c.total) desc, max(c.latest) desc) > 100
        then 1 else 0 end as behind, bool_or(c.is_urgent) as is_urgent,
      string_agg(format('%s (%s)', c.reason, c.total), ' · ' order by c.total desc, c.reason) as reasons,
      left(string_agg(left(c.said, 2000), chr(10) order by c.latest desc), 20000) as said
    from (
      select o.kind, o.id, left(o.reason, 80) as reason, count(*) as total, max(o.created_at) as latest,
        bool_and(o.place > 20) as is_beyond, bool_and(o.by_newcomer) as by_newcomers,
        bool_or(o.reason = 'Safety concern' and o.place <= 5) as is_urgent,
        string_agg(regexp_replace(o.details, '\s+', ' ', 'g'), chr(10) order by o.created_at desc) filter (where o.details <> '') as said
      from (
        select a.*, a.reporter_id is null or app.is_newcomer(a.reporter_id) as by_newcomer,
          row_number() over (
            partition by coalesce(a.reporter_id, a.gone_as)
            order by a.reason = 'Safety concern' desc, a.kind = 'user' and a.reason <> 'Safety concern' desc, a.created_at desc) as place
        from app.open_reports a) o
      group by 1, 2, 3) c
    group by c.kind, c.id)
  select w.kind, w.id::text, left(w.label, 160), w.total, w.latest, left(w.reasons, 200), w.said, w.is_hidden, w.starts_at
  from (
    select w.*, sort.priority, coalesce(c.total, 0) as total, c.latest, c.reasons, c.said, row_number() over (
      partition by sort.priority
      order by case when sort.priority = 2 and w.starts_at > now() - interval '12 hours' then w.starts_at end,
        coalesce(c.behind, 0), case when c.is_urgent then c.total end desc nulls last, w.kind = 'user' desc, coalesce(c.total, 0) desc,
        c.latest desc nulls last, w.id) as place
    from app.moderation_cases() w left join complaints c on c.kind = w.kind and c.id = w.id
    cross join lateral (select case when c.is_urgent and c.behind = 0 then 1 when w.is_hidden then 2 else 3 end) sort (priority)) w
  where w.place <= 300 -- of each kind: newcomers' events that wait don't displace reports
  order by w.priority, w.place;
end $$;

-- Returns the reported content as it was, even if it was changed or deleted: texts, and files by bucket and name or external address.
-- - Content hidden without a report is returned as it is now.
-- - Includes the author: after a block, the users whom the author threatens can't look them up.
create function reported_content(p_type text, p_id uuid)
returns table (words text, pictures text[], author_id uuid, author_name text)
language plpgsql stable security definer set search_path = '' as $$
declare
  shown record;
begin
  perform app.require_admin();
  select w.words, w.pictures, w.author into shown from app.reported_content_snapshots w where w.kind = p_type and w.id = p_id
    and app.can_moderate_case(w.author);
  if not found and exists (select from app.moderation_cases(p_type, p_id)) then
    select r.text as words, r.pictures, r.author_id as author into shown from app.reportable_content r where r.kind = p_type and r.id = p_id;
  end if;
  if found then
    return query select shown.words, array(
        select coalesce(app.reported_file(url), url) from unnest(shown.pictures) url
        union
        -- Lists show a smaller file, which its author uploads too: it can be another picture.
        select app.reported_file(card) from unnest(shown.pictures) url, regexp_replace(url, '\.full(?=\.\w+($|\?))', '.card') card
        where card <> url and app.reported_file(card) is not null),
      shown.author, (select p.username from public.profiles p where p.id = shown.author);
  end if;
end $$;

-- Stores a moderator's decision on an open case; decisions of other moderators stay. p_seen is the time of the last report that the
-- moderator has read: newer reports can't be rejected.
create function moderate_content(p_type text, p_id text, p_action text, p_seen timestamptz default null) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
declare
  target uuid := p_id::uuid;
  removed boolean := p_action = 'remove';
  current_hash text;
  is_overruled boolean := false;
begin
  perform app.require_admin();
  if p_action is null or p_action not in ('restore', 'remove') then
    raise exception 'invalid input: unknown action' using errcode = '22023';
  end if;
  -- Lock the case, so that a second moderator sees the first one's decision.
  perform pg_advisory_xact_lock(hashtextextended(concat_ws(' ', 'decision about', p_type, target), 0));
  if not exists (select from app.moderation_cases(p_type, target)) then
    raise exception 'invalid input: this does not wait for a decision any more' using errcode = '22023';
  elsif not removed and exists (
    select from app.open_reports c where c.kind = p_type and c.id = target and c.created_at > p_seen) then
    raise exception 'invalid input: somebody has complained since' using errcode = '22023', detail = 'complained since';
  end if;
  if removed then
    perform app.store_removed_content(p_type, target);
  end if;
  case p_type
    when 'event' then
      if removed then
        -- Coming dates are deleted too: the next one would otherwise be posted automatically.
        perform app.end_event(e.id, e.author_id, 'deleted', false) from public.events e where e.id = target;
        -- Delete its notifications: a fake event may have told its guests where to pay.
        perform app.delete_event_notifications(n.id,
          '{event_update,rating,session_starting,now_playing,lineup_change,set_changed,act_off,event_held}')
        from app.nights_of(target) n where n.deleted_at is not null;
      else
        update public.events e set auto_hidden = false where e.id = target and e.auto_hidden;
        if found then
          perform app.notify_of_event_review(target);
        end if;
      end if;
    when 'reel' then
      if removed then
        update public.reels r set is_deleted = true where r.id = target;
      else
        update public.reels r set auto_hidden = false where r.id = target;
      end if;
    when 'user' then
      if removed then
        perform app.remove_person(target);
      end if;
    else
      if removed then
        perform app.take_down(p_type, target);
      elsif p_type = 'mission' then
        update public.ad_campaigns c set auto_hidden = false, stands_last = false where c.id = target;
      end if;
  end case;
  if not removed then
    -- Covers only the current version. If the author has changed the content since a report, the report may have been right.
    current_hash := app.content_hash(p_type, target);
    is_overruled := not exists (
      select from app.reported_content_snapshots w
      where w.kind = p_type and w.id = target and array_remove(w.hashes, current_hash) <> '{}');
    insert into app.dismissed_reports (kind, id, hash) values (p_type, target, current_hash)
    on conflict on constraint dismissed_reports_pkey do update set hash = excluded.hash, checked_at = now();
  end if;
  perform app.delete_reported_content_snapshot(p_type, target);
  update public.reports r set resolved_at = now(), overruled = is_overruled
  where r.target_type = p_type and r.target_id = target and r.resolved_at is null;
  update public.reel_reports r set resolved_at = now(), overruled = is_overruled
  where p_type = 'reel' and r.reel_id = target and r.resolved_at is null;
  return true;
end $$;

-- Returns the bucket and name under which moderators find a reported picture.
create function app.reported_file(p_url text) returns text
language sql stable security definer set search_path = '' as $$
  select o.bucket_id || '/' || o.name
  from regexp_match(p_url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  join storage.objects o on (o.bucket_id, o.name) in ((file[1], file[2]), ('held', 'reported/' || file[1] || '/' || file[2]))
  limit 1
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function get_moderation_queue, reported_content, moderate_content from public, anon, authenticated;
grant execute on function get_moderation_queue, reported_content, moderate_content to authenticated, service_role;
