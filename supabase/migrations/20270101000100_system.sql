-- System: logs, complaints and moderation, release notes, alerts, council.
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
  reporter_id uuid default auth.uid() references profiles on delete cascade, -- null: has left the app
  gone_as uuid, -- then: the same for all that one person said, see app.forget_person
  target_id uuid not null,
  target_type text not null, -- event, user, or a kind of app.reportable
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

-- A complaint is seen by its writer alone, and loses nothing that was written. Moderators read in their queue what was said, not by
-- whom: some of it is about what they wrote themselves.
grant select, insert on reports to authenticated;
create policy read on reports for select to authenticated using (reporter_id = (select auth.uid()));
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
