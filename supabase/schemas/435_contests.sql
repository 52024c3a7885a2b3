-- Teams that compete at an event, and the judges' scores.
set search_path = public, extensions;

create table event_teams (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  name text not null,
  project_title text,
  project_desc text,
  project_url text,
  demo_url text,
  tech_stack text[] not null default '{}',
  members jsonb not null default '[]',
  leader_id uuid references profiles on delete set null,
  submitted boolean not null default false,
  submitted_at timestamptz,
  score numeric,
  judge_notes text not null default '',
  created_at timestamptz not null default now()
);
create index on event_teams (event_id, score desc nulls last, name);
create index on event_teams (leader_id) where leader_id is not null;

create table event_judge_scores (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  judge_id uuid not null default auth.uid() references profiles on delete cascade,
  judge_name text,
  participant_id uuid references event_teams on delete cascade,
  participant_name text,
  category text,
  score numeric not null,
  max_score numeric default 10,
  notes text,
  created_at timestamptz not null default now(),
  check (score >= 0 and score <= coalesce(nullif(max_score, 0), 10))
);
create index on event_judge_scores (event_id, created_at desc);
create index on event_judge_scores (participant_id);
create index on event_judge_scores (judge_id);

-- Read and write access

alter table event_teams enable row level security;
alter table event_judge_scores enable row level security;
revoke all on event_teams, event_judge_scores from public, anon, authenticated;
grant all on event_teams, event_judge_scores to service_role;
grant select on event_teams to anon, authenticated;
grant select on event_judge_scores to authenticated;
grant insert, update, delete on event_teams to authenticated;
grant insert, delete on event_judge_scores to authenticated;

create policy read on event_teams for select
  using (exists (select from events e where e.id = event_teams.event_id));
create policy "managers run the teams" on event_teams for all to authenticated
  using (app.can_manage_event(event_id)) with check (app.can_manage_event(event_id));
create policy "team leaders submit their project" on event_teams for update to authenticated
  using (leader_id = (select auth.uid())) with check (leader_id = (select auth.uid()));
-- A judge's scores would reveal which evenings they judged. The teams' totals are public (team_scores).
create policy "managers read scores" on event_judge_scores for select to authenticated
  using (app.can_manage_event(event_id));
create policy "managers score under their own name" on event_judge_scores for insert to authenticated
  with check (judge_id = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers remove scores" on event_judge_scores for delete to authenticated
  using (app.can_manage_event(event_id));

-- Triggers

create trigger t40_refuse_blocked_caller before insert on event_teams for each row
  execute function app.refuse_across_block('caller', 'leader_id');
create trigger t40_refuse_blocked_caller_update before update of leader_id on event_teams for each row
when (new.leader_id is distinct from old.leader_id) execute function app.refuse_across_block('caller', 'leader_id');
create trigger t40_refuse_blocked_host before insert on event_teams for each row when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('leader_id', 'event_id', 'events', 'author_id');
create trigger t40_refuse_blocked_host_update before update of leader_id on event_teams for each row
when (new.leader_id is distinct from old.leader_id) execute function app.refuse_across_block('leader_id', 'event_id', 'events', 'author_id');
create trigger t60_broadcast after insert or update or delete on event_teams for each row execute function app.broadcast_change('scores');
create trigger t60_broadcast after insert or delete on event_judge_scores for each row execute function app.broadcast_change('scores');

-- Lets team leaders change only their project. Teams can't move to another event: leaders could take one from an event of their own into
-- any contest.
create function app.guard_event_team() returns trigger
language plpgsql set search_path = '' as $$
declare
  stored public.event_teams := old;
begin
  if not app.is_client() then
    return new;
  elsif app.can_manage_event(old.event_id) then
    new.event_id := old.event_id;
    return new;
  end if;
  stored.project_title := new.project_title;
  stored.project_desc := new.project_desc;
  stored.project_url := new.project_url;
  stored.demo_url := new.demo_url;
  stored.tech_stack := new.tech_stack;
  stored.submitted := new.submitted;
  stored.submitted_at := new.submitted_at;
  return stored;
end $$;
create trigger t50_guard before update on event_teams for each row execute function app.guard_event_team();

-- Replaces the name that the client sent with the judge's username: it could be an email address.
create function app.set_judge_name() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.judge_name := coalesce((select p.username from public.profiles p where p.id = new.judge_id), 'Judge');
  return new;
end $$;
create trigger t50_guard before insert on event_judge_scores for each row execute function app.set_judge_name();

-- Functions

-- Returns each team's scores by criterion, in percent and in total, and the number of judges. Calculated here, because a long evening has
-- more scores than one response can contain.
create function team_scores(p_event_id uuid) returns table (team_id uuid, category text, judged integer, percent numeric)
language sql stable security definer set search_path = '' as $$
  select s.participant_id, s.category, count(*)::integer, sum(s.score * 100 / coalesce(nullif(s.max_score, 0), 10))
  from public.event_judge_scores s
  where s.event_id = p_event_id and s.participant_id is not null and (select app.can_see_event(p_event_id))
  group by s.participant_id, s.category
  order by min(s.created_at), s.category
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function team_scores from public, anon, authenticated;
grant execute on function team_scores to anon, authenticated, service_role;
