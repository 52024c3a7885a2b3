-- Reports of content and people. Enough of them hide the content until a moderator has decided.
set search_path = public, extensions;

create table reports (
  id uuid primary key default gen_random_uuid(),
  reporter_id uuid default auth.uid() references profiles on delete cascade, -- null = the account was deleted
  gone_as uuid, -- replaces the reporter of a deleted account: see app.forget_person
  target_id uuid not null,
  target_type text not null, -- event, user, or a kind of app.reportable
  reason text not null,
  details text,
  counts boolean not null default true, -- counts towards hiding an event: see app.weigh_complaint
  resolved_at timestamptz, -- a moderator has decided
  overruled boolean not null default false, -- and rejected the report
  created_at timestamptz not null default now(),
  unique (reporter_id, target_id, target_type)
);
create index on reports (target_type, target_id) where resolved_at is null;

create view app.open_complaints as
  select r.target_type as kind, r.target_id as id, r.reason, r.details, r.created_at, r.reporter_id, r.gone_as
  from public.reports r where r.resolved_at is null
  union all
  select 'reel', r.reel_id, r.reason, null, r.created_at, r.reporter_id, r.gone_as from public.reel_reports r where r.resolved_at is null;

-- Reported content as it was, until a moderator decides. If it was edited between two reports, the new lines and all pictures are added.
create table app.reported_words (
  kind text,
  id uuid,
  author uuid references auth.users on delete set null,
  words text,
  pictures text[] not null,
  primary key (kind, id)
);
create index on app.reported_words (author);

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

create trigger a_guard before insert on reports
  for each row when (app.is_client()) execute function app.keep_stored('{}');
create trigger keep_reported after insert on reports for each row execute function app.keep_reported();
create trigger keep_reported_again after update on reports for each row
when (new.resolved_at is null) execute function app.keep_reported();

-- All reports go to a moderator. For hiding content automatically a user's first five a day count, but not those of accounts under three
-- days, or of users with two rejected reports in the last 90 days.
create function app.weigh_complaint() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Lock, so that reports sent together are counted.
  perform pg_advisory_xact_lock(hashtextextended('complaints of ' || new.reporter_id, 0));
  select count(*) filter (where c.created_at > now() - interval '1 day') < 5
    and count(*) filter (where c.overruled and coalesce(c.resolved_at, now()) > now() - interval '90 days') < 2
    and exists (select from public.profiles p where p.id = new.reporter_id and p.created_at < app.newcomers_since())
  into new.counts
  from (
    select r.created_at, r.resolved_at, r.overruled from public.reports r where r.reporter_id = new.reporter_id
    union all
    select r.created_at, r.resolved_at, r.overruled from public.reel_reports r where r.reporter_id = new.reporter_id) c;
  return new;
end $$;
create trigger b_weigh before insert on reports for each row execute function app.weigh_complaint();
create trigger b_weigh before insert on reel_reports for each row execute function app.weigh_complaint();

-- Each user has one report per subject; later text is added in front. After a moderator's decision a new report starts over, because it is
-- about what happened since. If the earlier one was rejected, it hides nothing by itself.
create function app.complain_again() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  more text := (
    select concat_ws(': ', nullif(new.reason, r.reason), nullif(new.details, '')) from public.reports r
    where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type));
begin
  update public.reports r set created_at = now(), details = case when position(more in coalesce(r.details, '')) > 0 then r.details
    else left(concat_ws(' · ', more, r.details), 2000) end
  where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type) and r.resolved_at is null;
  update public.reports r set reason = new.reason, details = new.details, created_at = now(), resolved_at = null,
    counts = new.counts and not r.overruled
  where (r.reporter_id, r.target_id, r.target_type) = (new.reporter_id, new.target_id, new.target_type)
    and r.resolved_at is not null;
  return new;
end $$;
create trigger c_again before insert on reports for each row execute function app.complain_again();

-- Five open reports that count hide an event until a moderator decides, unless 20 guests are going whose accounts are at least as old as
-- the reporters'. Locks, so that concurrent reports are counted.
create function app.hide_reported_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = new.target_id for no key update;
  if (select count(*) from public.reports r
      where r.target_type = 'event' and r.target_id = new.target_id and r.resolved_at is null and r.counts) >= 5
    -- Stop counting at twenty: RSVPs to this event wait for this transaction.
    and not exists (select from public.event_rsvps a join public.profiles p on p.id = a.user_id
         where a.event_id = new.target_id and a.status = 'going' and p.created_at < app.newcomers_since() offset 19)
    and exists (select from public.events e where e.id = new.target_id and not e.auto_hidden)
    and not exists (select from app.left_standing l where l.kind = 'event' and l.id = new.target_id) and app.may_hide('events')
  then
    update public.events e set auto_hidden = true where e.id = new.target_id;
    perform app.tell_checked(new.target_id);
  end if;
  return null;
end $$;
create trigger hide_reported_event after insert on reports for each row
  when (new.target_type = 'event' and new.counts) execute function app.hide_reported_event();

-- Returns whether the caller can see content that only functions return.
create function app.is_listed(p_kind text, p_id uuid) returns boolean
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

-- Posts of a suspended event can still be reported by users who read them before.
create function app.went_with_event(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from app.event_posts p join public.events e on e.id = p.event_id
    where p.kind = p_kind and p.id = p_id and p.news is not null and not p.withheld and e.auto_hidden and e.deleted_at is null);
end $$;

-- Users can report only what they can read, so that moderators aren't sent into other users' conversations. This function runs with the
-- reporter's rights, so the read policies apply; app.is_listed checks content that only functions return.
create function app.require_target() returns trigger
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
    else app.is_listed(new.target_type, target) end;
  if not is_seen and not app.is_reported(new.target_type, target) and not app.went_with_event(new.target_type, target) then
    raise exception 'invalid input: this is no longer here' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger a_target before insert on reports for each row when (new.target_type not in ('event', 'user'))
execute function app.require_target();

-- Deletes the reports of deleted accounts together with the reported content.
create function app.forget_unsigned() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.reports r
  where r.reporter_id is null and (r.target_type, r.target_id) = (old.kind, old.id) and r.resolved_at is null;
  delete from public.reel_reports r where r.reporter_id is null and old.kind = 'reel' and r.reel_id = old.id;
  return null;
end $$;
create trigger forget_unsigned after delete on app.reported_words for each row execute function app.forget_unsigned();

-- Functions

-- Limits automatic hiding to ten events and ten reels a day: fifty accounts could otherwise hide fifty events at once. Further ones stay
-- visible until a moderator decides.
create function app.may_hide(p_kind text) returns boolean
language sql volatile security definer set search_path = '' as $$
  select app.used('everybody', 'hidden ' || p_kind, '1 day') < 10 and app.use_up('everybody', 'hidden ' || p_kind, '1 day') <= 10
$$;

-- Returns the parts of a programme or price list that a moderator has approved: other titles, pictures or payment details need a new
-- decision, other times and fewer entries don't.
create function app.words_in(p_list jsonb) returns jsonb language sql immutable
return jsonb_path_query_array(p_list,
  '$[*].keyvalue() ? (@.key != "capacity" && @.key != "sold_out" && @.key != "time" && @.key != "day").value', '{}', true);

-- Notifies the host when an event is hidden and when it is visible again. The later notification replaces the earlier one.
create function app.tell_checked(p_event_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.withdraw_notices(p_event_id, '{event_held}');
  delete from app.thrown_notices t where t.event_id = p_event_id and t.type = 'event_held';
  perform app.tell('event_held', p_event_id);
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
create function app.forget_reported(p_kind text, p_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  decided app.reported_words;
begin
  delete from app.reported_words w where w.kind = p_kind and w.id = p_id returning * into decided;
  -- Suspended events may have no report, and reported events may have a new poster.
  if p_kind = 'event' then
    select r.author_id, decided.pictures || r.pictures into decided.author, decided.pictures from app.reportable r
    where r.kind = 'event' and r.id = p_id;
  end if;
  insert into app.dropped_files
  select file[1], file[2], p_id
  from unnest(decided.pictures) url, regexp_match(url, '/storage/v1/object/public/([^/]+)/([^?#]+)') file
  -- The folder's name says what a file is for.
  where file[2] like '%/event.%' and not app.is_on_event(url, decided.author)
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
grant execute on function app.words_in, app.is_listed, app.went_with_event to authenticated;
