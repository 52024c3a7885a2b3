-- Logs, release notes, alerts and the council's votes.
set search_path = public, extensions;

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
create index on analytics_events (created_at);
create index on analytics_events (user_id) where user_id is not null;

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
alter publication supabase_realtime add table tam_alerts;

-- Read and write access

alter table client_errors enable row level security;
alter table security_logs enable row level security;
alter table analytics_events enable row level security;
alter table app_updates enable row level security;
alter table tam_alerts enable row level security;
alter table governance_proposals enable row level security;
alter table governance_votes enable row level security;
revoke all on
  client_errors, security_logs, analytics_events, app_updates, tam_alerts, governance_proposals, governance_votes
from public, anon, authenticated;
grant all on
  client_errors, security_logs, analytics_events, app_updates, tam_alerts, governance_proposals, governance_votes
to service_role;

-- Logs are append-only: everybody adds rows under their own id, only admins read them.
grant insert on client_errors, security_logs, analytics_events to anon, authenticated;
grant select on client_errors, security_logs, analytics_events to authenticated;

-- Release notes, alerts and proposals are public; admins write them.
grant select on app_updates, tam_alerts, governance_proposals to anon, authenticated;
grant insert, update, delete on app_updates, tam_alerts, governance_proposals to authenticated;

-- Users vote under their own id and can't change their vote.
grant select, insert on governance_votes to authenticated;

-- Only run_jobs() reports failed jobs: the edge function `health` raises an alarm for them.
create policy add on client_errors for insert
  with check ((user_id is null or user_id = (select auth.uid())) and coalesce(label, '') not like 'job %');
create policy read on client_errors for select to authenticated using ((select app.is_admin()));
create policy add on security_logs for insert with check (user_id is null or user_id = (select auth.uid()));
create policy read on security_logs for select to authenticated using ((select app.is_admin()));
create policy add on analytics_events for insert with check (user_id is null or user_id = (select auth.uid()));
create policy read on analytics_events for select to authenticated using ((select app.is_admin()));
create policy read on app_updates for select using (true);
create policy admins on app_updates to authenticated using ((select app.is_admin()));
create policy read on tam_alerts for select using (true);
create policy admins on tam_alerts to authenticated using ((select app.is_admin()));
create policy read on governance_proposals for select using (true);
create policy admins on governance_proposals to authenticated using ((select app.is_admin()));
create policy read on governance_votes for select to authenticated using (user_id = (select auth.uid()));
create policy add on governance_votes for insert to authenticated with check (user_id = (select auth.uid()));

-- Triggers

-- Weights a vote by the voter's Voru Score, which must be at least 500.
create function app.set_vote_weight() returns trigger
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
create trigger t90_set_vote_weight before insert on governance_votes for each row execute function app.set_vote_weight();

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
