-- Surveys: questions to users, who earn coins for an answer.
set search_path = public, extensions;

create function app.is_valid_survey_question(p_type text, p_options text[]) returns boolean
language sql immutable
return case when p_type = 'text' then p_options = '{}' else
  cardinality(p_options) between 2 and 6
  and (select count(distinct lower(btrim(option))) = cardinality(p_options)
         and bool_and(char_length(option) <= 60 and btrim(option) <> '' and not app.contains_link(option))
       from unnest(p_options) option) end;

-- A short question to users.
create table surveys (
  id uuid primary key default gen_random_uuid(),  -- created by the client, so that a repeated insert creates one row
  author_id uuid not null default auth.uid() references profiles on delete cascade,
  business_id text references business_profiles on delete set null,
  title text not null default 'Quick question',
  question text not null check (btrim(question) <> '' and not app.contains_link(question)),
  answer_type text not null default 'single' check (answer_type in ('single','multi','text')),
  options text[] not null default '{}',
  audience jsonb not null default '{}',
  reward_xp integer not null default 5 check (reward_xp between 0 and 50),
  is_active boolean not null default true,
  is_taken_down boolean not null default false,  -- by a moderator, for good
  expires_at timestamptz,
  created_at timestamptz not null default now(),
  constraint surveys_can_be_asked check (app.is_valid_survey_question(answer_type, options)),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on surveys (created_at) where is_active;
create index on surveys (author_id, created_at desc);
create index on surveys (business_id) where business_id is not null;

create table survey_responses (
  id uuid primary key default gen_random_uuid(),
  survey_id uuid not null references surveys on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  answer text[] not null default '{}',
  skipped boolean not null default false,
  rewarded boolean not null default false,
  answered_at timestamptz not null default now(),
  unique (survey_id, user_id)
);
create index on survey_responses (user_id, answered_at desc);

-- Read and write access

alter table surveys enable row level security;
alter table survey_responses enable row level security;
revoke all on surveys, survey_responses from public, anon, authenticated;
grant all on surveys, survey_responses to service_role;
grant select on surveys, survey_responses to authenticated;
grant insert, update on survey_responses to authenticated;
grant insert, update, delete on surveys to authenticated;

create policy "authors see their questions" on surveys for select to authenticated
  using (author_id = (select auth.uid()));
create policy "users create surveys under their own name" on surveys for insert to authenticated
  with check (author_id = (select auth.uid()) and (business_id is null or app.owns_business(business_id)));
create policy "authors pause their survey" on surveys for update to authenticated
  using (author_id = (select auth.uid()));
create policy "authors delete their survey" on surveys for delete to authenticated
  using (author_id = (select auth.uid()));
create policy "users read their own answers" on survey_responses for select to authenticated
  using (user_id = (select auth.uid()));
create policy "users answer surveys of others" on survey_responses for insert to authenticated with check (
  user_id = (select auth.uid())
  and not exists (select from surveys s where s.id = survey_id and s.author_id = (select auth.uid())));
create policy "users update their own answer" on survey_responses for update to authenticated
  using (user_id = (select auth.uid()));

-- Triggers

create trigger t50_guard before insert or update on surveys for each row when (app.is_client())
  execute function app.guard_columns(
    '{"is_taken_down": false, "withheld": false}', 'author_id', 'business_id', 'title', 'question', 'answer_type', 'options',
    'audience', 'reward_xp', 'expires_at');
create trigger t60_refuse_reported_id before insert on surveys for each row when (app.is_client())
  execute function app.refuse_reported_id('question');
create trigger t50_guard before insert or update on survey_responses for each row when (app.is_client())
  execute function app.guard_columns('{"rewarded": false, "answered_at": "now"}', 'survey_id', 'user_id');

-- Refuses answers that weren't offered, and those after the survey ended.
create function app.check_survey_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  survey public.surveys;
begin
  if new.skipped then
    new.answer := '{}';
    return new;
  end if;
  select * into survey from public.surveys s where s.id = new.survey_id;
  if survey.id is null or not survey.is_active or survey.withheld or survey.is_taken_down or survey.expires_at <= now()
    -- Answers with text reach the author like a message, so children's texts follow the same rule.
    or app.is_blocked(new.user_id, survey.author_id)
    or survey.answer_type = 'text' and not app.can_contact(new.user_id, survey.author_id)
  then
    raise exception 'permission denied: this question is closed' using errcode = '42501';
  end if;
  if not (case survey.answer_type
    when 'text' then cardinality(new.answer) = 1 and btrim(new.answer[1]) <> '' and char_length(new.answer[1]) <= 280
    else new.answer <@ survey.options
      and cardinality(new.answer) between 1 and case survey.answer_type when 'single' then 1 else 6 end
      and cardinality(new.answer) = (select count(distinct choice) from unnest(new.answer) choice) end)
  then
    raise exception 'invalid input: this is none of the answers' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t70_check_answer before insert or update of answer, skipped on survey_responses for each row when (app.is_client())
  execute function app.check_survey_answer();

-- Keeps an answer when a late "Not now" arrives.
create function app.keep_first_survey_answer() returns trigger
language plpgsql set search_path = '' as $$
begin
  return old;
end $$;
create trigger t90_keep_first_answer before update on survey_responses
  for each row when (new.skipped and not old.skipped) execute function app.keep_first_survey_answer();

-- Rewards the first real answer: once per survey, and once in 20 hours.
create function app.reward_survey_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  thanks integer := (select s.reward_xp from public.surveys s where s.id = new.survey_id);
begin
  if tg_op = 'UPDATE' and not old.skipped then
    return null;
  end if;
  perform from public.profiles where id = new.user_id for no key update;
  if thanks > 0
    and not exists (
      select from app.activity_rewards r
      where r.user_id = new.user_id and r.kind = 'xp:SURVEY' and r.created_at > now() - interval '20 hours')
    and app.claim_reward(new.user_id, 'xp:SURVEY', new.survey_id) then
    perform app.increase_xp(new.user_id, thanks);
    update public.survey_responses set rewarded = true where id = new.id;
  end if;
  return null;
end $$;
create trigger t40_reward_answer after insert or update of skipped, answer on survey_responses
  for each row when (not new.skipped and cardinality(new.answer) > 0) execute function app.reward_survey_answer();

-- Functions

-- Returns whether a question is for everybody. Narrow audiences could address one user by name, or only children.
create function app.targets_everybody(p_audience jsonb) returns boolean
language sql immutable set search_path = ''
return not exists (
  select from jsonb_each(case jsonb_typeof(p_audience) when 'object' then p_audience end) criterion
  where criterion.key <> 'match_mode' and criterion.value not in ('null', '0', '""', '[]'));

-- Returns the next questions for the caller; the app checks the audience.
-- - A user gets one question in 20 hours on all devices.
-- - Children get only questions for everybody, which adults can report, and can't answer with text.
-- - Authors alternate: first the oldest question of each, then the second.
create function next_survey()
returns table (id uuid, question text, answer_type text, options text[], reward_xp integer, audience jsonb)
language plpgsql stable security definer set search_path = '' as $$
declare
  me constant uuid := auth.uid();
  blocked constant uuid[] := app.blocked_ids();
  is_child constant boolean := app.counts_as_child(me);
begin
  if exists (
    select from public.survey_responses r where r.user_id = me and r.answered_at > now() - interval '20 hours')
  then
    return;
  end if;
  return query
  select s.id, s.question, s.answer_type, s.options, s.reward_xp, s.audience
  from (
    select ranked.* from (
      select q.id, q.created_at, row_number() over (partition by q.author_id order by q.created_at) as list_rank
      from public.surveys q
      where q.is_active and not q.withheld and not q.is_taken_down and (q.expires_at > now()) is not false
        and q.author_id <> me and q.author_id <> all (blocked)
        and (not is_child or q.answer_type <> 'text' and app.targets_everybody(q.audience))) ranked
    where not exists (select from public.survey_responses r where r.survey_id = ranked.id and r.user_id = me)
    order by ranked.list_rank, ranked.created_at limit 100) next
  join public.surveys s on s.id = next.id
  where not exists (select from public.profiles p where p.id = s.author_id and p.deleted_at is not null)
    and (s.answer_type <> 'text' or app.can_contact(me, s.author_id))
  order by next.list_rank, next.created_at;
end $$;

-- Returns the caller's questions, newest first, with the number of answers. For limited audiences numbers appear only from ten answers on:
-- the question could address one user by name.
create function my_surveys()
returns table (
  id uuid, question text, answer_type text, options text[], reward_xp integer, is_active boolean, is_taken_down boolean,
  expires_at timestamptz, created_at timestamptz,
  answers integer, -- null = hidden
  results jsonb -- [{"answer": "Wors rolls", "votes": 54}, …], most frequent first
)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select s.id, s.question, s.answer_type, s.options, s.reward_xp, s.is_active, s.is_taken_down, s.expires_at, s.created_at,
    totals.people, case when totals.people is null then '[]' else (
      select coalesce(jsonb_agg(jsonb_build_object('answer', result.answer, 'votes', result.votes)), '[]')
      from (
        select one.answer, count(*) as votes
        from public.survey_responses r cross join lateral unnest(r.answer) one (answer)
        where r.survey_id = s.id and not r.skipped
        group by one.answer order by count(*) desc, one.answer limit 100) result) end
  from public.surveys s
  cross join lateral (
    select case when count(*) >= 10 or app.targets_everybody(s.audience) then count(*)::integer end as people
    from public.survey_responses r where r.survey_id = s.id and not r.skipped) totals
  where s.author_id = auth.uid()
  order by s.created_at desc
  limit 100;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function next_survey, my_surveys from public, anon, authenticated;
grant execute on function next_survey, my_surveys to authenticated, service_role;
grant execute on function app.is_valid_survey_question to authenticated;
