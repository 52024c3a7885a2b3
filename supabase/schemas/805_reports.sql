-- Reports of content and people. Enough valid ones hide the content until a moderator has decided.
set search_path = public, extensions;

create table reports (
  id uuid primary key default gen_random_uuid(),
  reporter_id uuid default auth.uid() references profiles on delete cascade, -- null = the account was deleted
  gone_as uuid, -- replaces the reporter of a deleted account: see app.erase_personal_data
  target_id uuid not null,
  target_type text not null, -- event, user, or a kind of app.reportable_content
  reason text not null,
  details text,
  counts boolean not null default true, -- valid, so it counts towards hiding the content: see app.set_report_weight
  resolved_at timestamptz, -- a moderator has decided
  overruled boolean not null default false, -- and rejected the report
  created_at timestamptz not null default now(),
  unique (reporter_id, target_id, target_type)
);
create index on reports (target_type, target_id) where resolved_at is null;

create view app.open_reports as
  select r.target_type as kind, r.target_id as id, r.reason, r.details, r.created_at, r.reporter_id, r.gone_as
  from public.reports r where r.resolved_at is null
  union all
  select 'reel', r.reel_id, r.reason, null, r.created_at, r.reporter_id, r.gone_as from public.reel_reports r where r.resolved_at is null;

-- Reported content as it was, until a moderator decides. If it was edited between two reports, the new lines and all pictures are added.
create table app.reported_content_snapshots (
  kind text,
  id uuid,
  author uuid references auth.users on delete set null,
  words text,
  pictures text[] not null,
  hashes text[] not null default '{}', -- app.content_hash at each report
  primary key (kind, id)
);
create index on app.reported_content_snapshots (author);

-- Read and write access

alter table reports enable row level security;
revoke all on reports from public, anon, authenticated;
grant all on reports to service_role;

-- Reports are readable only for their author and can't be deleted. Moderators read them in the queue without the author's name, because
-- some are about the moderators' own posts.
grant select, insert on reports to authenticated;

create policy read on reports for select to authenticated using (reporter_id = (select auth.uid()));
create policy add on reports for insert to authenticated with check (
  reporter_id = (select auth.uid()) and resolved_at is null);

-- Triggers

create trigger t50_guard before insert on reports
  for each row when (app.is_client()) execute function app.guard_columns('{}');
create trigger store_reported_content after insert on reports for each row execute function app.store_reported_content();
create trigger store_reported_content_update after update on reports for each row
when (new.resolved_at is null) execute function app.store_reported_content();

-- Returns whether a user's next report is valid, so that it counts towards hiding content. The first five a day are, but none by newcomers
-- or by users with two rejected reports in the last 90 days. All reports go to a moderator.
create function app.has_report_weight(p_reporter uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  -- Lock, so that reports sent together are counted.
  perform pg_advisory_xact_lock(hashtextextended('complaints of ' || p_reporter, 0));
  return (
    select count(*) filter (where c.created_at > now() - interval '1 day') < 5
      and count(*) filter (where c.overruled and coalesce(c.resolved_at, c.created_at) > now() - interval '90 days') < 2
      and exists (select from public.profiles p where p.id = p_reporter and p.created_at < app.newcomers_since())
    from (
      select r.created_at, r.resolved_at, r.overruled from public.reports r where r.reporter_id = p_reporter
      union all
      select r.created_at, r.resolved_at, r.overruled from public.reel_reports r where r.reporter_id = p_reporter) c);
end $$;

create function app.set_report_weight() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.counts := app.has_report_weight(new.reporter_id);
  return new;
end $$;
create trigger t70_set_report_weight before insert on reports for each row execute function app.set_report_weight();
create trigger t70_set_report_weight before insert on reel_reports for each row execute function app.set_report_weight();

-- Merges a repeated report into the user's earlier one on the same subject, with the later text in front.
-- - After a moderator's decision a new report starts over, because it is about what happened since.
-- - An earlier one that doesn't count hides nothing by itself unless the content was changed since a moderator approved it.
create function app.merge_repeated_report() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more text := (
    select concat_ws(': ', nullif(new.reason, r.reason), nullif(new.details, '')) from public.reports r
    where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type));
  is_approved constant boolean := new.target_type not in ('event', 'reel', 'mission') or app.is_approved(new.target_type, new.target_id);
begin
  update public.reports r set created_at = now(), counts = r.counts or new.counts and not is_approved,
    details = case when position(more in coalesce(r.details, '')) > 0 then r.details
      else left(concat_ws(' · ', more, r.details), 2000) end
  where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type) and r.resolved_at is null;
  update public.reports r set reason = new.reason, details = new.details, created_at = now(), resolved_at = null,
    counts = new.counts and not (r.overruled and is_approved)
  where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type)
    and r.resolved_at is not null;
  return new;
end $$;
create trigger t80_merge_repeated_report before insert on reports for each row execute function app.merge_repeated_report();

-- Hides an event once enough valid reports are open, until a moderator decides, unless 20 guests are going who aren't newcomers. Locks, so
-- that concurrent reports are counted.
-- - Events without an RSVP or like by another user don't use up the day's limit: otherwise a few accounts could spend it on events of their
--   own.
create function app.hide_reported_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = new.target_id for no key update;
  if (select count(*) from public.reports r
      where r.target_type = 'event' and r.target_id = new.target_id and r.resolved_at is null
        and r.counts) >= app.reports_needed_to_hide('events')
    -- Stop counting at twenty: RSVPs to this event wait for this transaction.
    and not exists (select from public.event_rsvps a join public.profiles p on p.id = a.user_id
         where a.event_id = new.target_id and a.status = 'going' and p.created_at < app.newcomers_since() offset 19)
    and exists (select from public.events e where e.id = new.target_id and not e.auto_hidden)
    and not app.is_approved('event', new.target_id)
  then
    update public.events e set auto_hidden = true where e.id = new.target_id;
    perform app.consume_quota('everybody', 'hidden events', '1 day') from public.events e
    where e.id = new.target_id and (
      exists (select from public.event_rsvps a where a.event_id = e.id and a.user_id <> e.author_id)
      or exists (select from public.event_vibes v where v.event_id = e.id and v.user_id <> e.author_id));
    perform app.notify_of_event_review(new.target_id);
  end if;
  return null;
end $$;
create trigger hide_reported_event after insert or update of counts on reports for each row
  when (new.target_type = 'event' and new.counts and new.resolved_at is null) execute function app.hide_reported_event();

-- Hides a campaign once enough valid reports are open, until a moderator decides.
create function app.hide_reported_mission() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.ad_campaigns c where c.id = new.target_id for no key update;
  if (select count(*) from public.reports r
      where r.target_type = 'mission' and r.target_id = new.target_id and r.resolved_at is null
        and r.counts) >= app.reports_needed_to_hide('missions')
    and not app.is_approved('mission', new.target_id)
  then
    update public.ad_campaigns c set auto_hidden = true where c.id = new.target_id and not c.auto_hidden;
    if found then
      perform app.consume_quota('everybody', 'hidden missions', '1 day');
    end if;
  end if;
  return null;
end $$;
create trigger hide_reported_mission after insert or update of counts on reports for each row
  when (new.target_type = 'mission' and new.counts and new.resolved_at is null) execute function app.hide_reported_mission();

-- Returns whether the caller can see content that only functions return.
create function app.can_see_listed_content(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return case p_kind
    when 'lift' then exists (
      select from public.event_carpools c cross join lateral public.event_lifts(c.event_id) listed
      where c.id = p_id and listed.id = p_id)
    when 'review' then exists (
      select from public.event_ratings r where r.id = p_id and not r.withheld and app.is_event_author(r.event_id))
    when 'booking' then exists (select from public.service_bookings b where b.id = p_id and b.provider_id = auth.uid())
    when 'feedback' then exists (select from public.service_reviews r where r.id = p_id and not r.withheld and r.provider_id = auth.uid())
    when 'mission' then exists (select from public.ad_campaigns c where c.id = p_id and c.status = 'active')
    when 'question' then exists (select from public.surveys s where s.id = p_id and s.is_active)
    -- A gig closes when it is accepted: the worker can still report it.
    when 'gig' then exists (select from public.gig_posts g where g.id = p_id and (g.active or not g.withheld and exists (
      select from public.gig_acceptances a where a.gig_id = g.id and a.worker_id = auth.uid())))
    else app.refuse('nothing of this kind can be reported')
  end;
end $$;

-- Returns whether a post can't be read because its event is suspended. Users who read it before can still report it.
create function app.was_suspended_with_event(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from app.event_posts p join public.events e on e.id = p.event_id
    where p.kind = p_kind and p.id = p_id and p.news is not null and not p.withheld and e.auto_hidden and e.deleted_at is null);
end $$;

-- Refuses reports of content that the reporter can't read, so that moderators aren't sent into other users' conversations. Runs with the
-- reporter's rights, so the read policies apply; app.can_see_listed_content checks content that only functions return.
create function app.require_readable_target() returns trigger
language plpgsql set search_path = '' as $$
declare
  target constant uuid := new.target_id;
  is_seen boolean;
begin
  is_seen := case new.target_type
    when 'echo' then exists (select from public.echoes where id = target)
    when 'request' then exists (select from public.pulse_requests where id = target)
    when 'photo' then exists (select from public.event_gallery where id = target)
    when 'moment' then exists (select from public.event_moments where id = target)
    when 'line' then exists (select from public.event_chat_messages where id = target)
    when 'poll' then exists (select from public.event_polls where id = target)
    when 'song' then exists (select from public.event_playlist_tracks where id = target)
    when 'comment' then exists (select from public.reel_comments where id = target)
    when 'message' then exists (select from public.messages where id = target)
    when 'story' then exists (select from public.stories where id = target)
    when 'route' then exists (select from public.routes where id = target)
    when 'card' then exists (select from public.players where id = target)
    when 'club' then exists (select from public.clubs where id = target)
    when 'crew' then exists (select from public.crews where id = target)
    else app.can_see_listed_content(new.target_type, target) end;
  if not is_seen and not app.is_reported(new.target_type, target) and not app.was_suspended_with_event(new.target_type, target) then
    raise exception 'invalid input: this is no longer here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t60_require_readable_target before insert on reports for each row when (new.target_type not in ('event', 'user'))
execute function app.require_readable_target();

-- Deletes the reports of deleted accounts together with the reported content.
create function app.delete_reports_without_author() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.reports r
  where r.reporter_id is null and (r.target_type, r.target_id) = (old.kind, old.id) and r.resolved_at is null;
  delete from public.reel_reports r where r.reporter_id is null and old.kind = 'reel' and r.reel_id = old.id;
  return null;
end $$;
create trigger delete_reports_without_author after delete on app.reported_content_snapshots for each row
  execute function app.delete_reports_without_author();

-- Functions

-- Returns how many valid reports hide an event, reel or mission: five, and five more after every ten that were hidden that day. Fifty
-- accounts could otherwise hide fifty events at once.
create function app.reports_needed_to_hide(p_kind text) returns integer
language sql stable security definer set search_path = '' as $$
  select 5 * (1 + app.quota_used('everybody', 'hidden ' || p_kind, '1 day') / 10)::integer
$$;

-- Returns the contents of an event's tiers except their capacity, which may change after a moderator's decision.
create function app.tiers_without_capacity(p_tiers jsonb) returns jsonb language sql immutable
return jsonb_path_query_array(p_tiers, '$[*].keyvalue() ? (@.key != "capacity" && @.key != "sold_out").value', '{}', true);

-- Returns whether a moderator has approved an event, reel or mission as it is now.
create function app.is_approved(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.dismissed_reports l where l.kind = p_kind and l.id = p_id and app.content_hash(p_kind, p_id) = l.hash);
end $$;

-- Reopens reports of approved content that was changed after the decision, so that a moderator reads it again. By themselves they hide
-- nothing. Checks each event and reel every ten minutes.
create function app.reopen_reports_of_changed_content() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  decided record;
begin
  for decided in
    update app.dismissed_reports l set checked_at = now()
    where (l.kind, l.id) in (
      select o.kind, o.id from app.dismissed_reports o
      where o.kind in ('event', 'reel') and o.checked_at < now() - interval '10 minutes'
      order by o.checked_at limit 200 for update skip locked)
    returning l.kind, l.id
  loop
    continue when app.is_approved(decided.kind, decided.id);
    delete from app.dismissed_reports l where l.kind = decided.kind and l.id = decided.id;
    update public.reports r set resolved_at = null, counts = false
    from public.events e
    where decided.kind = 'event' and r.target_type = 'event' and r.target_id = decided.id and r.resolved_at is not null
      and e.id = decided.id and e.deleted_at is null and app.event_end(e) > now() is not false;
    update public.reel_reports r set resolved_at = null, counts = false
    from public.reels w
    where decided.kind = 'reel' and r.reel_id = decided.id and r.resolved_at is not null
      and w.id = decided.id and not w.is_deleted;
  end loop;
end $$;

-- Notifies the host when an event is hidden and when it is visible again. The later notification replaces the earlier one.
create function app.notify_of_event_review(p_event_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.delete_event_notifications(p_event_id, '{event_held}');
  delete from app.dismissed_notifications t where t.event_id = p_event_id and t.type = 'event_held';
  perform app.notify('event_held', p_event_id);
end $$;

create function submit_report(p_reporter_id uuid, p_target_id uuid, p_target_type text, p_reason text) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_reporter_id);
  insert into public.reports (reporter_id, target_id, target_type, reason)
  values (p_reporter_id, p_target_id, p_target_type, p_reason)
  on conflict do nothing;
  return true;
end $$;

-- Deletes what was stored for a report once a moderator has decided, and queues pictures that no row uses any more.
create function app.delete_reported_content_snapshot(p_kind text, p_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  decided app.reported_content_snapshots;
begin
  delete from app.reported_content_snapshots w where w.kind = p_kind and w.id = p_id returning * into decided;
  -- Suspended events may have no report, and reported events may have a new poster.
  if p_kind = 'event' then
    select r.author_id, decided.pictures || r.pictures into decided.author, decided.pictures from app.reportable_content r
    where r.kind = 'event' and r.id = p_id;
  end if;
  insert into app.file_deletion_queue
  select file[1], file[2], p_id
  from unnest(decided.pictures) url, regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  -- The folder's name says what a file is for.
  where file[2] like '%/event.%' and not app.is_picture_on_event(url, decided.author)
    or file[2] like '%/profile.%' and not exists (
      select from public.profiles p where p.id = decided.author and url = any (p.profile_gallery))
    or p_kind = 'club' and not exists (select from public.clubs c where c.id = p_id)
  on conflict do nothing;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function submit_report from public, anon, authenticated;
grant execute on function submit_report to authenticated, service_role;
grant execute on function app.is_approved, app.can_see_listed_content, app.was_suspended_with_event, app.has_report_weight to authenticated;
