-- System: logs, complaints and moderation, release notes, alerts, council, housekeeping.
set search_path = public, extensions;

-- Tables

create table client_errors (
  id uuid primary key default gen_random_uuid(),
  user_id uuid references auth.users on delete set null,
  label text,
  message text,
  context jsonb not null default '{}',
  platform text,
  app_version text,
  created_at timestamptz not null default now()
);
create index on client_errors (created_at desc);
create index on client_errors (user_id) where user_id is not null;

create table security_logs (
  id uuid primary key default gen_random_uuid(),
  user_id uuid references auth.users on delete set null,
  event_type text,
  event text,
  details jsonb not null default '{}',
  ip_address text, -- the app sends none
  user_agent text,
  created_at timestamptz not null default now()
);
create index on security_logs (created_at desc);
create index on security_logs (user_id, created_at desc);

create table analytics_events (
  id uuid primary key default gen_random_uuid(),
  event text not null,
  props jsonb not null default '{}',
  session_id text,
  platform text,
  user_id uuid references auth.users on delete set null,
  created_at timestamptz not null default now()
);
create index on analytics_events (event, created_at desc);
create index on analytics_events (user_id) where user_id is not null;

create table reports (
  id uuid primary key default gen_random_uuid(),
  reporter_id uuid not null default auth.uid() references profiles on delete cascade,
  target_id uuid not null,
  target_type text not null, -- event, user, or a kind of app.written
  reason text not null,
  details text,
  counts boolean not null default true, -- towards hiding an event: see app.weigh_complaint
  resolved_at timestamptz, -- an admin has decided
  overruled boolean not null default false, -- and left it standing
  created_at timestamptz not null default now(),
  unique (reporter_id, target_id, target_type)
);
create index on reports (target_type, target_id) where resolved_at is null;

-- People a moderator removed, and what disappeared with them: restoring shows just that again.
create table app.removed_people (
  user_id uuid primary key references auth.users on delete cascade,
  profile_hidden boolean not null default false,
  events_hidden uuid[] not null default '{}',
  reels_hidden uuid[] not null default '{}',
  removed_at timestamptz not null default now()
);

-- What a moderator looked at and left standing: complaints bring it back into the queue, and hide it no more.
create table app.left_standing (
  kind text,
  id uuid,
  primary key (kind, id)
);

-- What accounts that wait to be erased have called off, for those who change their mind.
create table app.leaving_people (
  user_id uuid primary key references profiles on delete cascade,
  events uuid[] not null default '{}'
);

create table app_updates (
  id text primary key default gen_random_uuid()::text, -- compared as text with the notes '6' to '21' built into the app
  type text,
  version text,
  title text not null,
  description text not null default '',
  released_at date not null default current_date
);
create index on app_updates (released_at desc);

-- Safety alerts of the sibling service; the app shows severity critical and panic.
create table tam_alerts (
  id uuid primary key default gen_random_uuid(),
  title text not null,
  description text,
  severity text,
  status text not null default 'active',
  suburb text,
  created_at timestamptz not null default now()
);
create index on tam_alerts (created_at desc) where status = 'active';
alter publication supabase_realtime add table tam_alerts;

create table governance_proposals (
  id uuid primary key default gen_random_uuid(),
  title text not null,
  description text,
  status text not null default 'voting_open',
  created_at timestamptz not null default now()
);

create table governance_votes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  proposal_id uuid not null references governance_proposals on delete cascade,
  vote text not null check (vote in ('yes', 'no')),
  weight numeric not null default 0,
  created_at timestamptz not null default now(),
  unique (user_id, proposal_id)
);
create index on governance_votes (proposal_id);

-- Who reads and writes

alter table client_errors enable row level security;
alter table security_logs enable row level security;
alter table analytics_events enable row level security;
alter table reports enable row level security;
alter table app_updates enable row level security;
alter table tam_alerts enable row level security;
alter table governance_proposals enable row level security;
alter table governance_votes enable row level security;

revoke all on client_errors, security_logs, analytics_events, reports, app_updates, tam_alerts, governance_proposals,
  governance_votes from public, anon, authenticated;
grant all on client_errors, security_logs, analytics_events, reports, app_updates, tam_alerts, governance_proposals,
  governance_votes to service_role;

-- Logs are append-only: everybody adds under no name but the own, and only admins read.
grant insert on client_errors, security_logs, analytics_events to anon, authenticated;
grant select on client_errors, security_logs, analytics_events to authenticated;
create policy add on client_errors for insert with check (user_id is null or user_id = (select auth.uid()));
create policy add on security_logs for insert with check (user_id is null or user_id = (select auth.uid()));
create policy add on analytics_events for insert with check (user_id is null or user_id = (select auth.uid()));
create policy read on client_errors for select to authenticated using ((select app.is_admin()));
create policy read on security_logs for select to authenticated using ((select app.is_admin()));
create policy read on analytics_events for select to authenticated using ((select app.is_admin()));

-- A complaint is seen by its writer and the admins, never by the person complained about, and loses nothing that was written.
grant select, insert on reports to authenticated;
create policy read on reports for select to authenticated using (
  reporter_id = (select auth.uid()) or (select app.is_admin()) and target_id <> (select auth.uid()));
create policy add on reports for insert to authenticated with check (
  reporter_id = (select auth.uid()) and resolved_at is null);

-- Notes, alerts and proposals are for everybody to read and for admins to write.
grant select on app_updates, tam_alerts, governance_proposals to anon, authenticated;
grant insert, update, delete on app_updates, tam_alerts, governance_proposals to authenticated;
create policy read on app_updates for select using (true);
create policy read on tam_alerts for select using (true);
create policy read on governance_proposals for select using (true);
create policy admins on app_updates to authenticated using ((select app.is_admin()));
create policy admins on tam_alerts to authenticated using ((select app.is_admin()));
create policy admins on governance_proposals to authenticated using ((select app.is_admin()));

-- A vote is the voter's own, and final.
grant select, insert on governance_votes to authenticated;
create policy read on governance_votes for select to authenticated using (user_id = (select auth.uid()));
create policy add on governance_votes for insert to authenticated with check (user_id = (select auth.uid()));

-- Votes weigh as much as the voter's Voru Score, which must reach 500.
create function app.weigh_vote() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.weight := coalesce((select p.own_score from public.profiles p where p.id = new.user_id), 0);
  if new.weight < 500 then
    raise exception 'Insufficient Voru Score to enter the Royal Council.' using errcode = '42501';
  end if;
  if not exists (select from public.governance_proposals g where g.id = new.proposal_id and g.status = 'voting_open') then
    raise exception 'permission denied: the vote is closed' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger weigh_vote before insert on governance_votes for each row execute function app.weigh_vote();

-- Complaints and moderation

create trigger a_guard before insert on reports
  for each row when (app.is_client()) execute function app.keep_stored('{}');

-- Every complaint waits for an admin. Towards hiding something before that count the first five of a person and day, none of
-- accounts younger than three days, and none of somebody whose complaints were overruled twice in the last 90 days.
create function app.weigh_complaint() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- One at a time, so that those sent together are many.
  perform pg_advisory_xact_lock(hashtextextended('complaints of ' || new.reporter_id, 0));
  select count(*) filter (where c.created_at > now() - interval '1 day') < 5
    and count(*) filter (where c.overruled and coalesce(c.resolved_at, now()) > now() - interval '90 days') < 2
    and exists (select from public.profiles p where p.id = new.reporter_id and p.created_at < now() - interval '3 days')
  into new.counts
  from (
    select r.created_at, r.resolved_at, r.overruled from public.reports r where r.reporter_id = new.reporter_id
    union all
    select r.created_at, r.resolved_at, r.overruled from public.reel_reports r where r.reporter_id = new.reporter_id) c;
  return new;
end $$;
create trigger b_weigh before insert on reports for each row execute function app.weigh_complaint();
create trigger b_weigh before insert on reel_reports for each row execute function app.weigh_complaint();

-- Each has one complaint about somebody or something, and what they say later stands before what they said first. Once a moderator has
-- decided about it, the next one takes its place and waits anew: it tells of what happened since. Where the earlier one was overruled
-- it hides nothing before a moderator has looked.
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

-- Fifty accounts that waited three days would hide fifty events at once. So ten a day hide by complaints alone, and ten reels; what
-- is complained about beyond that waits for a moderator where it stands.
create function app.may_hide(p_kind text) returns boolean
language sql volatile security definer set search_path = '' as $$
  select app.used('everybody', 'hidden ' || p_kind, '1 day') < 10 and app.use_up('everybody', 'hidden ' || p_kind, '1 day') <= 10
$$;

-- Another title, picture or place to pay is not what the moderator left standing; more places are, and none.
create function app.but_for_places(p_tiers jsonb) returns jsonb language sql immutable
return jsonb_path_query_array(p_tiers, '$[*].keyvalue() ? (@.key != "capacity" && @.key != "sold_out").value', '{}', true);
grant execute on function app.but_for_places to authenticated, service_role;

create function app.judge_anew() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from app.left_standing l where l.kind = tg_argv[0] and l.id = old.id;
  return null;
end $$;
create trigger judge_anew after update of title, description, ticket_url, price, rsvp_tiers, venue_name, address, organizer_name,
  contact_phone, contact_email, media, media_urls, cover_url, cover_image, image_url on events
for each row when ((old.title, old.description, old.ticket_url, old.price, app.but_for_places(old.rsvp_tiers), old.venue_name, old.address,
    old.organizer_name, old.contact_phone, old.contact_email, old.media, old.media_urls, old.cover_url, old.cover_image, old.image_url)
  is distinct from (new.title, new.description, new.ticket_url, new.price, app.but_for_places(new.rsvp_tiers), new.venue_name, new.address,
    new.organizer_name, new.contact_phone, new.contact_email, new.media, new.media_urls, new.cover_url, new.cover_image, new.image_url))
execute function app.judge_anew('event');
create trigger judge_anew after update of caption on reels for each row when (old.caption is distinct from new.caption)
execute function app.judge_anew('reel');
create trigger judge_next after delete on events for each row execute function app.judge_anew('event');
create trigger judge_next after delete on reels for each row execute function app.judge_anew('reel');

-- Its host hears once that it is hidden, and once that it no longer is: the last word takes the place of the one before.
create function app.tell_checked(p_event_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.withdraw_notices(p_event_id, '{event_held}');
  delete from app.thrown_notices t where t.event_id = p_event_id and t.type = 'event_held';
  perform app.tell('event_held', p_event_id);
end $$;
revoke execute on function app.tell_checked from public;

-- Five open complaints that count hide an event until an admin has looked at it, unless 20 people go there whose accounts are
-- no newer than those who complain. The lock lets no two complaints miss each other.
create function app.hide_reported_event() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.events e where e.id = new.target_id for no key update;
  if (select count(*) from public.reports r
      where r.target_type = 'event' and r.target_id = new.target_id and r.resolved_at is null and r.counts) >= 5
    -- No further than the twentieth: everybody who answers there waits for this.
    and not exists (select from public.event_rsvps a join public.profiles p on p.id = a.user_id
         where a.event_id = new.target_id and a.status = 'going' and p.created_at < now() - interval '3 days' offset 19)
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

-- Newcomers' events lead no list of what is popular: they would like each other's to the top. And beyond ten within an hour, and one
-- more for each that others have posted, they wait for a moderator, or until their authors are newcomers no more. A new club that enters
-- its whole programme takes three of these places from others.
create function app.mark_newcomer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.by_newcomer := app.is_newcomer(new.author_id);
  new.stands_last := new.by_newcomer;
  if not new.by_newcomer or exists (select from public.events e where e.id = new.id) then
    return new;
  end if;
  -- One at a time, so that those sent together are many.
  perform pg_advisory_xact_lock(hashtext('events of newcomers'));
  new.auto_hidden := (
    select coalesce(greatest(sum(least(host.shown, 3)), max(host.shown) filter (where host.author_id = new.author_id))
      >= 10 + sum(host.settled), false)
    from (
      select e.author_id, count(*) filter (where e.by_newcomer and not e.auto_hidden) as shown,
        count(*) filter (where not e.by_newcomer and e.first_date is null) as settled -- nobody posted the next nights of what repeats
      from public.events e where e.created_at > now() - interval '1 hour' and e.deleted_at is null group by e.author_id) host);
  return new;
end $$;
create trigger d_newcomer before insert on events for each row when (app.is_client()) execute function app.mark_newcomer();

create function app.settle_newcomers() returns void
language sql volatile security definer set search_path = '' as $$
  update public.events e
  set by_newcomer = false, stands_last = false, auto_hidden = e.auto_hidden and (
    exists (select from public.reports r where r.target_type = 'event' and r.target_id = e.id and r.resolved_at is null)
    or exists (select from app.removed_people r where r.user_id = e.author_id))
  where e.id in (
    select n.id from public.events n join public.profiles p on p.id = n.author_id
    where n.by_newcomer and p.created_at < now() - interval '3 days' for no key update of n skip locked)
$$;

create function submit_report(p_reporter_id uuid, p_target_id uuid, p_target_type text, p_reason text) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_reporter_id);
  insert into public.reports (reporter_id, target_id, target_type, reason)
  values (p_reporter_id, p_target_id, p_target_type, p_reason)
  on conflict do nothing;
  return true;
end $$;

create function app.require_admin() returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not app.is_admin() then
    raise exception 'permission denied: admins only' using errcode = '42501';
  end if;
end $$;

-- Finds what is hidden among all others.
create index on events (id) where auto_hidden;
create index on reels (id) where auto_hidden;

create view app.open_complaints as
  select r.target_type as kind, r.target_id as id, r.reason, r.details, r.created_at, r.reporter_id
  from public.reports r where r.resolved_at is null
  union all
  select 'reel', r.reel_id, r.reason, null, r.created_at, r.reporter_id from public.reel_reports r where r.resolved_at is null;

-- What waits for a moderator, or whether one thing does: all that somebody complained about, also if its author has deleted it
-- since, and what is hidden until one has looked.
create function app.cases(p_kind text default null, p_id uuid default null)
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
        then ' (changed since)' end) as label,
      e.auto_hidden, app.event_start(e), e.author_id as author
    from public.events e
    where e.id in (
      select h.id from public.events h where h.auto_hidden and h.deleted_at is null
      union all select c.id from app.open_complaints c where c.kind = 'event')
    union all
    select 'reel', r.id, concat(coalesce(nullif(r.caption, ''), 'Reel'), case when r.is_deleted then ' (deleted since)' end),
      r.auto_hidden, null, r.user_id
    from public.reels r
    where r.id in (
      select h.id from public.reels h where h.auto_hidden and not h.is_deleted
      union all select c.id from app.open_complaints c where c.kind = 'reel')
    union all
    select 'user', p.id, '@' || p.username, false, null, p.id from public.profiles p
    where p.id in (select c.id from app.open_complaints c where c.kind = 'user')
    union all
    select w.kind, w.id, coalesce(nullif(w.words, ''), initcap(w.kind)), false, null, w.author
    from app.reported_words w where w.kind not in ('event', 'reel', 'user')) waiting
  where (p_id is null or (waiting.kind, waiting.id) = (p_kind, p_id))
    and (waiting.kind in ('club', 'crew') or not exists (select from app.removed_people r where r.user_id = waiting.author))
    -- Nobody reads or decides what is said of themselves while somebody else can.
    and (waiting.author is distinct from auth.uid() or not exists (
      select from public.profiles p where p.role = 'admin' and p.id <> auth.uid() and p.deleted_at is null));
end $$;

-- What is hidden comes first, the soonest event on top; then what people are afraid of, since hundreds of cases take hours, by complaints,
-- and of each person five: eight accounts that feared twenty people each would cover everybody's calls; then people; then the rest by
-- complaints. What somebody complains about beyond their latest twenty, of which fears and people are the first, stands last: one person
-- who complains about everybody would cover all others' calls for help. What newcomers alone complain about beyond a hundred stands just
-- before that: sixteen accounts made for it covered them as well.
create function get_moderation_queue()
returns table (
  content_type text, content_id text, label text, reports integer, last_reported timestamptz,
  reasons text, -- "Spam or fake event (9) · Other (1)"
  details text, -- what was written beside the reasons, a line each: spite that comes later covers nobody's call for help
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
        select a.*, app.is_newcomer(a.reporter_id) as by_newcomer,
          row_number() over (
            partition by a.reporter_id order by a.reason = 'Safety concern' desc, a.kind = 'user' desc, a.created_at desc) as place
        from app.open_complaints a) o
      group by 1, 2, 3) c
    group by c.kind, c.id)
  select w.kind, w.id::text, left(w.label, 160), w.total, w.latest, left(w.reasons, 200), w.said, w.is_hidden, w.starts_at
  from (
    select w.*, coalesce(c.total, 0) as total, c.latest, c.reasons, c.said, row_number() over (
      partition by w.is_hidden
      order by case when w.is_hidden and w.starts_at > now() - interval '12 hours' then w.starts_at end,
        coalesce(c.behind, 0), case when c.is_urgent then c.total end desc nulls last, w.kind = 'user' desc, coalesce(c.total, 0) desc,
        c.latest desc nulls last, w.id) as place
    from app.cases() w left join complaints c on c.kind = w.kind and c.id = w.id) w
  where w.place <= 300 -- of each: hundreds of newcomers' events that wait crowd out nobody's call for help
  order by w.is_hidden desc, w.place;
end $$;

-- The whole of what was reported, also once it was changed or has gone: its words, and its files by bucket and name, or by the
-- address of another host. What is hidden though nobody complained is as it stands. Moderators learn whose it is: whoever threatens
-- somebody and then blocks them can't be found by them any more.
create function reported_content(p_type text, p_id uuid)
returns table (words text, pictures text[], author_id uuid, author_name text)
language plpgsql stable security definer set search_path = '' as $$
declare
  shown record;
begin
  perform app.require_admin();
  select w.words, w.pictures, w.author into shown from app.reported_words w where w.kind = p_type and w.id = p_id;
  if not found and exists (select from app.cases(p_type, p_id)) then
    select now.words, now.pictures, now.author into shown from app.as_it_stands(p_type, p_id) now;
  end if;
  if found then
    return query select shown.words, array(select coalesce(app.reported_file(url), url) from unnest(shown.pictures) url),
      shown.author, (select p.username from public.profiles p where p.id = shown.author);
  end if;
end $$;

-- Guests go by what they can no longer open. They are told by catch_up(), so that no decision fails with it.
create function app.tell_of_hosted(p_host uuid, p_kind text, p_no_longer text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  coming constant uuid[] := array(
    select e.id from public.events e
    where e.author_id = p_host and e.status = 'published' and e.deleted_at is null and (app.event_end(e) > now()) is not false);
begin
  delete from public.notifications n where n.event_id = any (coming) and n.type = p_no_longer;
  insert into app.untold_guests as u (event_id, kind) select id, p_kind from unnest(coming) id
  on conflict (event_id) do update set kind = excluded.kind, since = excluded.since;
end $$;
revoke execute on function app.tell_of_hosted from public;

-- No way back in, and nothing left to see. Bans and sessions are the sign-in's own.
create function app.remove_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into app.removed_people (user_id) select u.id from auth.users u where u.id = p_user on conflict do nothing;
  if not found then
    return;
  end if;
  update auth.users u set banned_until = now() + interval '100 years' where u.id = p_user;
  delete from auth.sessions s where s.user_id = p_user;
  -- Their own events and those where their words are counted, in one order: two who are removed at once would wait for each other.
  perform from public.profiles p where p.id = p_user for no key update;
  perform from public.events e
  where e.id in (
    select o.id from public.events o where o.author_id = p_user
    union all select c.event_id from public.live_checkins c where c.user_id = p_user
    union all select w.event_id from public.echoes w where w.user_id = p_user)
  order by e.id for no key update;
  with person as (
    update public.profiles p set deleted_at = now() where p.id = p_user and p.deleted_at is null returning p.id
  ), shown_events as (
    update public.events e set auto_hidden = true
    where e.author_id = p_user and e.deleted_at is null and not e.auto_hidden returning e.id
  ), shown_reels as (
    update public.reels r set auto_hidden = true
    where r.user_id = p_user and not r.is_deleted and not r.auto_hidden returning r.id
  )
  update app.removed_people r set profile_hidden = exists (select from person),
    events_hidden = array(select id from shown_events), reels_hidden = array(select id from shown_reels)
  where r.user_id = p_user;
  -- Open pages and lists hear that they are gone: hidden rows reach nobody's live feed. So do tickets for what was held back before.
  insert into public.event_removals (event_id, by_moderators)
  select e.id, true from public.events e where e.author_id = p_user and e.deleted_at is null
  on conflict do nothing;
  perform app.tell_of_hosted(p_user, 'event_cancelled', 'event_back');
  perform app.settle_words(p_user, true);
  -- What repeats their words without naming them.
  delete from public.notifications n using public.echoes o
  where o.user_id = p_user and n.event_id = o.event_id and n.subject_id = o.id and n.type = 'echo' and n.actor_id is null;
  delete from public.notifications n using public.event_updates u
  where u.author_id = p_user and n.event_id = u.event_id and n.subject_id = u.id and n.type = 'event_update';
end $$;

create function app.restore_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  removed app.removed_people;
begin
  delete from app.removed_people r where r.user_id = p_user returning * into removed;
  if removed.user_id is null then
    return;
  end if;
  update auth.users u set banned_until = null where u.id = p_user;
  -- People who asked for the end of their account stay away.
  update public.profiles p set deleted_at = null
  where p.id = p_user and removed.profile_hidden and p.deletion_requested_at is null;
  delete from public.event_removals g using public.events e
  where e.author_id = p_user and e.id = g.event_id and e.deleted_at is null;
  update public.events e set auto_hidden = false where e.id = any (removed.events_hidden);
  update public.reels r set auto_hidden = false where r.id = any (removed.reels_hidden);
  perform app.tell_of_hosted(p_user, 'event_back', 'event_cancelled');
  perform app.settle_words(p_user, true);
end $$;

-- Decides what still waits: what another moderator decided stays as it is. Nor does anybody overrule a complaint that came after they
-- had read the queue: p_seen is when the last one was written that they know of.
create function moderate_content(p_type text, p_id text, p_action text, p_seen timestamptz default null) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
declare
  target uuid := p_id::uuid;
  removed boolean := p_action = 'remove';
begin
  perform app.require_admin();
  if p_action is null or p_action not in ('restore', 'remove') then
    raise exception 'invalid input: unknown action' using errcode = '22023';
  end if;
  -- One at a time, so that the second sees what the first decided.
  perform pg_advisory_xact_lock(hashtextextended(concat_ws(' ', 'decision about', p_type, target), 0));
  if not exists (select from app.cases(p_type, target)) then
    raise exception 'invalid input: this does not wait for a decision any more' using errcode = '22023';
  elsif not removed and exists (
    select from app.open_complaints c where c.kind = p_type and c.id = target and c.created_at > p_seen) then
    raise exception 'invalid input: somebody has complained since' using errcode = '22023', detail = 'complained since';
  end if;
  case p_type
    when 'event' then
      if removed then
        -- With its dates to come, of which the app posts the next by itself.
        perform app.end_event(e.id, e.author_id, 'deleted', false) from public.events e where e.id = target;
        -- A fake one told its guests where to pay.
        perform app.withdraw_notices(n.id,
          '{event_update,rating,session_starting,now_playing,lineup_change,set_changed,act_off,event_held}')
        from app.nights_of(target) n where n.deleted_at is not null;
      else
        update public.events e set auto_hidden = false where e.id = target and e.auto_hidden;
        if found then
          perform app.tell_checked(target);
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
      end if;
  end case;
  perform app.forget_reported(p_type, target);
  if not removed then
    insert into app.left_standing (kind, id) values (p_type, target) on conflict do nothing;
  end if;
  update public.reports r set resolved_at = now(), overruled = not removed
  where r.target_type = p_type and r.target_id = target and r.resolved_at is null;
  update public.reel_reports r set resolved_at = now(), overruled = not removed
  where p_type = 'reel' and r.reel_id = target and r.resolved_at is null;
  return true;
end $$;

-- Housekeeping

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
  quiet uuid[];
  due record;
begin
  if not pg_try_advisory_xact_lock(hashtext('run_jobs')) then
    return;
  end if;
  insert into app.job_runs (name) values ('run_jobs') on conflict (name) do update set ran_at = now();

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

  -- The lock first: a Touch Down that is being counted meanwhile would get lost otherwise.
  quiet := array(select e.id from public.events e where e.here_count > 0 for no key update skip locked);
  update public.events e set here_count = present.total
  from (
    select busy.id, (count(c.id) + (
      select count(*) from app.unseen_leavers u where u.event_id = busy.id and u.until > now()))::integer as total
    from unnest(quiet) busy (id) left join public.live_checkins c
      on c.event_id = busy.id and app.is_here(c.checked_in_at, c.expires_at)
    group by busy.id
  ) present
  where present.id = e.id and e.here_count <> present.total;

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
end $$;

-- Everything that belongs to the account hangs on this one row.
-- The coming events of somebody who leaves are off, and their guests hear of it.
create function app.call_off_events(p_user uuid) returns uuid[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  off uuid[];
begin
  delete from public.notifications n using public.events e
  where e.author_id = p_user and n.event_id = e.id and n.type = 'event_back';
  with called_off as (
    update public.events e set status = 'cancelled'
    where e.author_id = p_user and e.status = 'published' and e.deleted_at is null
      and (app.event_end(e) > now()) is not false
    returning e.id
  )
  select coalesce(array_agg(c.id), '{}') into off from called_off c;
  return off;
end $$;

-- Hides the account until it is erased some days later.
create function app.begin_leaving(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update public.profiles p set deletion_requested_at = now(), deleted_at = coalesce(p.deleted_at, now()),
    updated_at = now() -- the person's other devices hear of it
  where p.id = p_user and p.deletion_requested_at is null;
  if found then
    insert into app.leaving_people (user_id, events) values (p_user, app.call_off_events(p_user));
  end if;
end $$;
revoke execute on function app.begin_leaving from public;

-- On the device that asks; what the person does on their others says nothing of who holds this one.
create function has_just_signed_in() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from auth.sessions s
    where s.id::text = auth.jwt() ->> 'session_id' and s.user_id = auth.uid() and s.created_at > now() - interval '10 minutes')
$$;

create function request_deletion(p_user_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  perform app.begin_leaving(p_user_id);
  return exists (select from public.profiles p where p.id = p_user_id and p.deletion_requested_at is not null);
end $$;

-- Who changes their mind in time finds everything as it was, except for the bookings, gigs and lifts that others were told are off, and
-- for places that others have taken; guests hear that the coming events take place.
create function keep_account(p_user_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
begin
  perform app.require_self(p_user_id);
  if app.is_removed() then
    raise exception 'permission denied: this account was removed by a moderator' using errcode = '42501';
  end if;
  update public.profiles p set deletion_requested_at = null, deleted_at = null, updated_at = now()
  where p.id = p_user_id and p.deletion_requested_at is not null;
  for event in
    update public.events e set status = 'published'
    from app.leaving_people l
    where l.user_id = p_user_id and e.id = any (l.events) and e.status = 'cancelled' and e.deleted_at is null
      and (app.event_end(e) > now()) is not false
    returning e.*
  loop
    delete from public.notifications n where n.event_id = event.id and n.type = 'event_cancelled';
    perform app.tell_guests('event_back', event);
  end loop;
  -- The night that was called off for this may be over: a repeating event goes on after it.
  for event in
    select e.* from app.leaving_people l join public.events e on e.id = any (l.events)
    where l.user_id = p_user_id and e.is_recurring and e.next_event_id is null and e.status = 'cancelled' and e.deleted_at is null
  loop
    perform app.go_on_after(event);
  end loop;
  delete from app.leaving_people l where l.user_id = p_user_id;
  return exists (select from public.profiles p where p.id = p_user_id and p.deletion_requested_at is null);
end $$;

-- A crew outlives who founded it: whoever has been in it longest has it then, of those who don't hide, since everybody in it reads
-- whose it is. One without anybody else goes with them.
create function app.hand_over_crews(p_user uuid) returns void
language sql volatile security definer set search_path = '' as $$
  with heirs as (
    select distinct on (m.crew_id) m.id, m.crew_id, m.user_id
    from public.crews c join public.crew_members m on m.crew_id = c.id and m.user_id <> p_user
    join public.profiles p on p.id = m.user_id and p.deleted_at is null
    where c.owner_id = p_user
    order by m.crew_id, app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) desc, m.joined_at, m.id),
  named as (update public.crew_members m set role = 'owner' from heirs h where m.id = h.id)
  update public.crews c set owner_id = h.user_id from heirs h where c.id = h.crew_id
$$;

-- So does a club. Its owner stands in public with it, so it goes to adults alone whom anybody may find; without one it goes with its
-- founder, as do the founder's address, pictures and votes in any case.
create function app.hand_over_clubs(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  with heirs as (
    select distinct on (m.club_id) m.id, m.club_id, m.user_id
    from public.clubs c join public.club_memberships m on m.club_id = c.id and m.is_active and m.user_id <> p_user
    join public.profiles p on p.id = m.user_id and p.deleted_at is null and p.is_discoverable
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    where c.owner_id = p_user and not app.counts_as_child(p.id)
    order by m.club_id, m.joined_at, m.id),
  named as (update public.club_memberships m set role = 'owner' from heirs h where m.id = h.id),
  unsaid as (delete from public.tournament_role_votes v using heirs h where v.voter_club_id = h.club_id)
  update public.clubs c
  set owner_id = h.user_id, contact_email = null,
    logo_url = case when app.file_owner(c.logo_url) is distinct from p_user then c.logo_url end,
    banner_url = case when app.file_owner(c.banner_url) is distinct from p_user then c.banner_url end
  from heirs h where c.id = h.club_id;
end $$;

-- And a league, with its offices and votes: whoever its clubs have elected has it then, the head organiser first, else the owner of the
-- club that voted first. Who runs one stands in public as well.
create function app.hand_over_competitions(p_user uuid) returns void
language sql volatile security definer set search_path = '' as $$
  with heirs as (
    select distinct on (c.id) c.id as competition_id, p.id as user_id
    from public.competitions c cross join lateral (
      select o.user_id, case o.role when 'head_organizer' then 1 else 2 end as rank, o.elected_at as since
      from public.tournament_officials o where o.competition_id = c.id
      union all
      select club.owner_id, 3, v.created_at
      from public.tournament_role_votes v join public.clubs club on club.id = v.voter_club_id where v.competition_id = c.id) part
    join public.profiles p on p.id = part.user_id and p.id <> p_user and p.deleted_at is null and p.is_discoverable
      and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    where c.organizer_id = p_user and not app.counts_as_child(p.id)
    order by c.id, part.rank, part.since, p.id)
  update public.competitions c set organizer_id = h.user_id from heirs h where c.id = h.competition_id
$$;

-- Whom a moderator has removed runs nothing any more. Like whoever leaves they have a week, in which it may turn out to be a mistake.
create function app.replace_removed_founders() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  founder uuid;
begin
  for founder in
    select r.user_id from app.removed_people r
    where r.removed_at < now() - interval '7 days' and (
      exists (select from public.crews c where c.owner_id = r.user_id) or exists (select from public.clubs c where c.owner_id = r.user_id)
      or exists (select from public.competitions c where c.organizer_id = r.user_id))
  loop
    perform app.hand_over_crews(founder);
    perform app.hand_over_clubs(founder);
    perform app.hand_over_competitions(founder);
    update public.crew_members m set role = 'member' from public.crews c
    where m.user_id = founder and m.role = 'owner' and c.id = m.crew_id and c.owner_id <> founder;
    update public.club_memberships m set role = 'player' from public.clubs c
    where m.user_id = founder and m.role = 'owner' and c.id = m.club_id and c.owner_id <> founder;
  end loop;
end $$;
revoke execute on function app.hand_over_crews, app.hand_over_clubs, app.hand_over_competitions, app.replace_removed_founders from public;

-- What is about somebody without going with their account. An identity that they claimed would else be free for the next one
-- to claim, with its date of birth. Results of a competition stay, without leading to the person.
create function app.forget_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform app.hand_over_crews(p_user);
  perform app.hand_over_clubs(p_user);
  perform app.hand_over_competitions(p_user);
  -- Before what hangs on them is changed: a row changed and taken along in one go is missed by its own references.
  delete from public.events e where e.author_id = p_user;
  -- What they announced and judged in the team of others is the event's: guests go by it, and teams are ranked by it.
  update public.event_updates u set author_id = e.author_id, media_url = null
  from public.events e where u.author_id = p_user and e.id = u.event_id and not u.withheld;
  update public.sport_live_commentary c set author_id = e.author_id
  from public.events e where c.author_id = p_user and e.id = c.event_id and not c.withheld;
  update public.event_judge_scores s set judge_id = e.author_id, judge_name = 'Judge'
  from public.events e where s.judge_id = p_user and e.id = s.event_id;
  delete from public.event_guests g
  where g.user_id = p_user or g.player_id in (select p.id from public.players p where p.user_id = p_user);
  update public.sport_athletes a set player_id = null, photo_url = null
  where a.user_id = p_user or a.player_id in (select p.id from public.players p where p.user_id = p_user);
  -- A team keeps a copy of its club's members.
  update public.sport_teams t set players = (
    select coalesce(jsonb_agg(one.player order by one.place), '[]')
    from jsonb_array_elements(t.players) with ordinality one (player, place) where one.player ->> 'id' is distinct from p_user::text)
  where t.players @> jsonb_build_array(jsonb_build_object('id', p_user));
  delete from public.players p where p.user_id = p_user;
  delete from public.event_awards w where w.recipient_user_id = p_user;
  update public.event_playlist_tracks t set dedication = null where t.added_by = p_user;
  delete from public.reports r where r.target_type = 'user' and r.target_id = p_user;
  delete from app.gifts g where g.host_id = p_user;
  update public.notifications n set title = 'Your booking' from public.service_bookings b
  where b.provider_id = p_user and n.recipient_id = b.client_id and n.subject_id = b.id and n.type = 'booked';
  update app.questions q set things = array_remove(q.things, p_user::text) where p_user::text = any (q.things);
end $$;
revoke execute on function app.forget_person from public;

-- Large events outlast their host for some minutes: what thousands did there is cleared away by catch_up(), little by little, so
-- that no guest waits for it. Until then they are nobody's and deleted, and nothing is left in them but the title and the day that
-- guests are told when it is off.

create function app.nobody() returns uuid
language sql immutable
return '00000000-0000-4000-a000-000000000000'::uuid;

-- Takes a few rows of each table away from an event and answers how many there were. What a guest is busy with is left for the
-- next time, and who has to be told that it is off, or was, stays until then.
create function app.clear_event(p_event_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  has_untold constant boolean := exists (select from app.untold_guests u where u.event_id = p_event_id);
  child record;
  cleared integer;
  total integer := 0;
begin
  for child in
    select c.conrelid::regclass as name, a.attname as key, c.confdeltype = 'n' as stays
    from pg_constraint c join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
    where c.contype = 'f' and c.confrelid = 'public.events'::regclass
      and not (has_untold and c.conrelid = any (
        '{public.event_rsvps,public.event_vibes,public.event_reminders,public.event_waitlist,public.event_followers,
          public.sport_event_followers,public.notifications}'::regclass[]))
    order by c.confdeltype desc, c.conrelid
  loop
    execute format('with few as materialized (select ctid as place from %1$s where %2$I = $1 limit 100 for update skip locked) ',
        child.name, child.key)
      || format(case when child.stays then 'update %1$s set %2$I = null' else 'delete from %1$s' end, child.name, child.key)
      || ' where ctid in (select place from few)' using p_event_id;
    get diagnostics cleared = row_count;
    total := total + cleared;
  end loop;
  return total;
end $$;

create function app.leave_large_events(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  large uuid[] := array(
    select e.id from (
      select o.id, app.has_many_guests(o) as has_untold, sum(o.rsvp_count + o.vibe_count + o.reaction_count + o.touchdown_count + o.echo_count)
        over (order by o.rsvp_count + o.vibe_count + o.reaction_count + o.touchdown_count + o.echo_count, o.id) as deeds
      from public.events o where o.author_id = p_user) e
    where e.deeds > 1000 or e.has_untold
    order by e.id);
  written text;
begin
  if large = '{}' then
    return;
  end if;
  -- Whom a host has booked is known by the host alone: they hear it now, and the other guests by catch_up().
  perform app.tell('event_cancelled', e.id, null, array(select app.booked_for(e)))
  from public.events e
  where e.id = any (large) and e.status = 'published' and e.deleted_at is null and (app.event_end(e) > now()) is not false;
  insert into auth.users (id) values (app.nobody()) on conflict do nothing;
  update public.profiles p set deleted_at = now(), is_discoverable = false where p.id = app.nobody() and p.deleted_at is null;
  select string_agg(format('%I = null', a.attname), ', ') into written
  from pg_attribute a
  where a.attrelid = 'public.events'::regclass and a.attnum > 0 and not a.attisdropped and not a.attnotnull
    and a.attname not in ('user_id', 'event_date', 'ends_on', 'deleted_at');
  execute format('update public.events set author_id = $1, status = ''deleted'', categories = ''{}'', %s where id = any ($2)', written)
  using app.nobody(), large;
  delete from public.notifications n where n.event_id = any (large) and n.type in ('event_back', 'event_day', 'event_changed');
  perform app.clear_event(id) from unnest(large) id;
end $$;

-- Each second: what is too much for whoever set it off. Answers false when no guests are left to be told or cleared away.
create function catch_up() returns boolean
language plpgsql security definer set search_path = '' set lock_timeout = '200ms' as $$
declare
  due app.untold_guests;
  event uuid;
begin
  if not pg_try_advisory_xact_lock(hashtext('catch_up')) then
    return true;
  end if;
  delete from app.untold_guests u
  where u.event_id = (select n.event_id from app.untold_guests n order by n.since limit 1 for update skip locked)
  returning * into due;
  if found then
    begin
      if due.kind = 'event_cancelled' then -- its guests may have been told of a change in the very moment it was called off
        perform app.withdraw_plans(due.event_id);
      end if;
      perform app.tell(due.kind, due.event_id);
    exception
      when lock_not_available or deadlock_detected then raise; -- they are told next time
      when others then -- one that fails holds up no other
        raise warning 'guests of event % could not be told: %', due.event_id, sqlerrm;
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

-- False while a cash-out is on its way or a complaint waits: the account is hidden, and erased by a later run.
create function erase_account(p_user_id uuid) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
declare
  reported uuid[];
  was_removed constant boolean := exists (select from app.removed_people r where r.user_id = p_user_id);
begin
  -- One at a time: two who had to do with each other would wait for one another.
  perform pg_advisory_xact_lock(hashtext('erase_account'));
  perform from public.profiles p where p.id = p_user_id for no key update;
  if exists (select from public.cashout_requests c where c.user_id = p_user_id and c.status in ('pending', 'processing'))
    -- A threat would be gone before a moderator has read it: they have the seven days in which its author could come back.
    or exists (select from app.reported_words w where w.author = p_user_id) and not exists (
      select from public.profiles p where p.id = p_user_id and p.deletion_requested_at < now() - interval '7 days')
  then
    perform app.begin_leaving(p_user_id);
    return false;
  end if;
  -- Whoever has to do with them hears of it, unless they did when the account was hidden.
  update public.profiles p set deleted_at = now() where p.id = p_user_id and p.deleted_at is null;
  perform app.leave_large_events(p_user_id);
  -- Guests take what is theirs first and the event after it, to be counted. In the other order the two would wait for each other.
  perform from public.event_rsvps a join public.events e on e.id = a.event_id where e.author_id = p_user_id for update of a;
  perform from public.event_vibes v join public.events e on e.id = v.event_id where e.author_id = p_user_id for update of v;
  perform from public.event_reactions r join public.events e on e.id = r.event_id where e.author_id = p_user_id for update of r;
  perform from public.events e where e.author_id = p_user_id order by e.id for update;
  delete from public.notifications n where n.actor_id = p_user_id;
  perform app.call_off_events(p_user_id);
  perform app.forget_person(p_user_id);
  reported := array(select w.id from app.reported_words w where w.author = p_user_id);
  delete from auth.users u where u.id = p_user_id;
  -- A poll at somebody else's event stays, a card of another person, or a club that has a new owner: so does what was said against it.
  -- Their own events outlast them for some minutes at most, nobody reads any more where they had booked somebody to, and what went out of
  -- sight with somebody who was removed stays there.
  delete from app.reported_words w
  where w.id = any (reported)
    and (w.kind in ('event', 'booking') or was_removed and w.kind <> 'club' or not exists (select from app.as_it_stands(w.kind, w.id)));
  update app.reported_words w set pictures = '{}' where w.id = any (reported);
  delete from app.thrown_notices t where p_user_id in (t.recipient_id, t.actor_id);
  delete from app.amounts a where a.who = p_user_id::text;
  return true;
end $$;

revoke execute on function submit_report, get_moderation_queue, reported_content, moderate_content, run_jobs, catch_up, erase_account,
  request_deletion, keep_account, has_just_signed_in
from public, anon, authenticated;
grant execute on function submit_report, get_moderation_queue, reported_content, moderate_content, request_deletion, keep_account,
  has_just_signed_in
to authenticated, service_role;
grant execute on function run_jobs, catch_up, erase_account to service_role;
revoke execute on function
  app.weigh_vote, app.weigh_complaint, app.complain_again, app.may_hide, app.judge_anew, app.hide_reported_event, app.mark_newcomer, app.settle_newcomers,
  app.require_admin, app.cases, app.remove_person, app.restore_person,
  app.call_off_events, app.nobody, app.clear_event, app.leave_large_events, app.count_changed_scores
from public;
