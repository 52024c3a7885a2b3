-- Business tools: business profiles, storefronts, campaigns, sponsored cards, reach boosts, surveys.
set search_path = public, extensions;

-- the one business of a user, with its storefront switch
create table business_profiles (
  id text primary key default gen_random_uuid()::text,
  user_id uuid references profiles on delete cascade,  -- null on the reserved row only
  business_name text not null check (btrim(business_name) <> ''),
  business_type text not null default '',
  tagline text not null default '',
  description text not null default '',
  website text not null default '',
  phone text not null default '',
  logo_url text,
  store_enabled boolean not null default false,
  store_slug text,
  store_theme text not null default 'midnight',  -- the colours of its page
  created_at timestamptz not null default now(),
  unique (user_id),
  unique (store_slug),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);

-- a block of a storefront page
create table business_page_blocks (
  id uuid primary key default gen_random_uuid(),  -- made on the phone, so that a repeated insert stays one row
  business_id text not null references business_profiles on delete cascade,
  block_type text not null,
  position integer not null default 0,
  config jsonb not null default '{}',
  visible boolean not null default true,
  created_at timestamptz not null default now()
);
create index on business_page_blocks (business_id, position, created_at);

-- a campaign shown as a tile on event pages
create table ad_campaigns (
  id uuid primary key default gen_random_uuid(),  -- made on the phone, so that a repeated insert stays one row
  business_id text not null references business_profiles on delete cascade,
  owner_id uuid references profiles on delete cascade,  -- whose business it is
  name text not null check (btrim(name) <> ''),
  campaign_type text not null default 'event_promo',
  headline text not null default '',
  subline text not null default '',
  cta_text text not null default 'Learn More',
  cta_url text,
  budget_total numeric not null default 0 check (budget_total >= 0),
  budget_spent numeric not null default 0,
  start_date date,
  end_date date,  -- it runs until the night of that day is over
  status text not null default 'draft' check (status in ('draft','active','paused','ended')),
  targeting jsonb not null default '{}',  -- holds event_phases and the audience groups
  impressions integer not null default 0,
  clicks integer not null default 0,
  conversions integer not null default 0,
  revenue_attributed numeric not null default 0,
  is_taken_down boolean not null default false,  -- by a moderator: nobody sees it again
  created_at timestamptz not null default now(),
  -- What decides who sees it, read out of `targeting`: ten thousand are looked through for each page. Empty: everybody.
  phases text[] not null default '{}',
  genders text[] not null default '{}',  -- keys
  cities text[] not null default '{}',  -- keys
  age_min integer,
  age_max integer,
  check (end_date >= start_date),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on ad_campaigns (business_id, created_at desc);
create index on ad_campaigns (owner_id);
create index on ad_campaigns (created_at desc) where status = 'active';

-- How often the missions of a business were seen and tapped on one day. Single showings are kept nowhere: a mission made for one
-- person would tell what that person looks at.
create table campaign_analytics (
  campaign_id uuid not null references ad_campaigns on delete cascade,
  business_id text not null references business_profiles on delete cascade,
  event_type text not null check (event_type in ('impression', 'click')),
  day date not null,
  count integer not null default 1,
  primary key (campaign_id, event_type, day)
);
create index on campaign_analytics (business_id, day);
create index on campaign_analytics (day);

-- a saved audience
create table audience_segments (
  id uuid primary key default gen_random_uuid(),
  business_id text not null references business_profiles on delete cascade,
  name text not null,
  size integer not null default 0,
  estimated_reach integer not null default 0,
  created_at timestamptz not null default now()
);
create index on audience_segments (business_id, created_at desc);

-- a business asks another to work together
create table business_partnerships (
  id uuid primary key default gen_random_uuid(),
  business_id text not null references business_profiles on delete cascade,
  partner_id text not null references business_profiles on delete cascade,
  status text not null default 'pending' check (status in ('pending','active','ended')),
  partnership_type text not null default 'collaboration',
  partner_name text,
  partner_type text,
  revenue_share numeric not null default 0,
  revenue_earned numeric not null default 0,
  created_at timestamptz not null default now()
);
create index on business_partnerships (business_id);
create index on business_partnerships (partner_id);

-- a sponsored card of the feed, entered by the operators
create table contextual_ads (
  id uuid primary key default gen_random_uuid(),
  active boolean not null default true,
  priority integer not null default 0,
  type text not null default 'other',  -- event, service, gig, other
  event_id uuid references events on delete cascade,
  headline text not null,
  subline text,
  badge text,
  icon text,
  cta text,
  color text,
  created_at timestamptz not null default now()
);
create index on contextual_ads (priority desc) where active;
create index on contextual_ads (event_id) where event_id is not null;

-- a reach boost paid with earned coins
create table ad_tokens (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  gift_id text not null check (gift_id in ('spark','blaze','diamond','crown')),
  reach text not null,
  radius_km numeric not null,
  audience_cap integer not null,
  issued_at timestamptz not null default now(),
  expires_at timestamptz not null
);
create index on ad_tokens (user_id, expires_at desc);

-- What is asked stands before strangers: no links, and answers that can be told apart. The app's own test for links is
-- `holdsLink`, and a test holds both together.
create function app.holds_link(p_text text) returns boolean
language sql immutable
return p_text ~* 'https?:|www\.|[a-z0-9-]\.(com|net|org|info|biz|co|za|africa|joburg|durban|io|me|ly|gl|app|link|shop|online|site|xyz|top|ru|cn|uk)([^a-z]|$)';

create function app.can_be_asked(p_type text, p_options text[]) returns boolean
language sql immutable
return case when p_type = 'text' then p_options = '{}' else
  cardinality(p_options) between 2 and 6
  and (select count(distinct lower(btrim(option))) = cardinality(p_options)
         and bool_and(char_length(option) <= 60 and btrim(option) <> '' and not app.holds_link(option))
       from unnest(p_options) option) end;

-- a short question to the community
create table surveys (
  id uuid primary key default gen_random_uuid(),  -- made on the phone, so that a repeated insert stays one row
  author_id uuid not null default auth.uid() references profiles on delete cascade,
  business_id text references business_profiles on delete set null,
  title text not null default 'Quick question',
  question text not null check (btrim(question) <> '' and not app.holds_link(question)),
  answer_type text not null default 'single' check (answer_type in ('single','multi','text')),
  options text[] not null default '{}',
  audience jsonb not null default '{}',
  reward_xp integer not null default 5 check (reward_xp between 0 and 50),
  is_active boolean not null default true,
  is_taken_down boolean not null default false,  -- by a moderator: nobody is asked again
  expires_at timestamptz,
  created_at timestamptz not null default now(),
  constraint surveys_can_be_asked check (app.can_be_asked(answer_type, options)),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on surveys (created_at) where is_active;
create index on surveys (author_id, created_at desc);
create index on surveys (business_id) where business_id is not null;

-- one person's answer to one survey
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


-- The reserved row stands for the platform's own partner programmes, which businesses ask to join.
insert into business_profiles (id, business_name) values ('ecosystem-partner', 'Partner programmes');

-- Rights. Nobody starts with any; each table then gives what its rules need.

revoke all on
  business_profiles, business_page_blocks, ad_campaigns, campaign_analytics, audience_segments,
  business_partnerships, contextual_ads, ad_tokens, surveys, survey_responses
from public, anon, authenticated;
grant all on
  business_profiles, business_page_blocks, ad_campaigns, campaign_analytics, audience_segments,
  business_partnerships, contextual_ads, ad_tokens, surveys, survey_responses
to service_role;

grant select on business_profiles, business_page_blocks, contextual_ads to anon, authenticated;
grant select on
  ad_campaigns, audience_segments, business_partnerships, ad_tokens, surveys, survey_responses
to authenticated;
grant insert, update on business_profiles, survey_responses to authenticated;
grant insert, update, delete on business_page_blocks, ad_campaigns, contextual_ads, surveys to authenticated;
grant insert on business_partnerships to authenticated;

-- Businesses and their storefronts

alter table business_profiles enable row level security;
-- The store of whoever has left the app, with their number in it, is closed until they come back.
create function app.keeps_shop(p_owner uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = p_owner and p.deleted_at is null);
end $$;
create policy "owners, partners and, with an open store, everybody" on business_profiles for select
  using (user_id = (select auth.uid()) or not withheld and (store_enabled and app.keeps_shop(user_id) or user_id is null or app.is_partner(id)));
create policy "one opens one's own business" on business_profiles for insert to authenticated
  with check (user_id = (select auth.uid()));
create policy "owners edit their business" on business_profiles for update to authenticated
  using (user_id = (select auth.uid()));
create trigger b_name before insert or update of business_name, store_slug on business_profiles for each row
  execute function app.keep_names('business_name', 'store_slug');
create trigger a_guard before insert or update on business_profiles for each row when (app.is_client())
  execute function app.keep_stored('{"withheld": false}', 'user_id');

alter table business_page_blocks enable row level security;
create policy "owners see all blocks, visitors those of an open store" on business_page_blocks for select using (
  (visible
    and exists (select from business_profiles b where b.id = business_id and b.store_enabled))
  or app.owns_business(business_id));
create policy "owners build their page" on business_page_blocks for insert to authenticated
  with check (app.owns_business(business_id));
create policy "owners edit their page" on business_page_blocks for update to authenticated
  using (app.owns_business(business_id));
create policy "owners clear their page" on business_page_blocks for delete to authenticated
  using (app.owns_business(business_id));

create trigger a_guard before insert or update on business_page_blocks for each row when (app.is_client())
  execute function app.keep_stored('{}', 'business_id');

-- Campaigns

alter table ad_campaigns enable row level security;
create policy "owners see their campaigns" on ad_campaigns for select to authenticated
  using (app.owns_business(business_id));
create policy "owners start campaigns" on ad_campaigns for insert to authenticated
  with check (app.owns_business(business_id));
create policy "owners edit campaigns" on ad_campaigns for update to authenticated
  using (app.owns_business(business_id));
create policy "owners drop campaigns" on ad_campaigns for delete to authenticated
  using (app.owns_business(business_id));
create trigger a_guard before insert or update on ad_campaigns for each row when (app.is_client())
  execute function app.keep_stored(
    '{"budget_spent": 0, "impressions": 0, "clicks": 0, "conversions": 0, "revenue_attributed": 0, "is_taken_down": false,
    "withheld": false}');

-- Whoever typed an age typed anything: what is no number asks nothing. Nor does anybody speak to children alone: what they are shown all
-- see who are older, and can report it.
create function app.read_targeting() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  people jsonb := new.targeting -> 'demographics';
  wanted text[] := app.texts(people -> 'gender');
begin
  new.owner_id := (select b.user_id from public.business_profiles b where b.id = new.business_id);
  new.phases := app.texts(new.targeting -> 'event_phases');
  new.genders := array(
    select app.gender_key(gender) from unnest(wanted) gender where 'all' <> all (wanted) and app.gender_key(gender) is not null);
  new.cities := array(select app.city_key(city) from unnest(app.texts(new.targeting -> 'geographic' -> 'cities')) city);
  new.age_min := nullif(substring(people ->> 'age_min' from '^\s*(\d{1,3})\s*$')::integer, 0);
  new.age_max := substring(people ->> 'age_max' from '^\s*(\d{1,3})\s*$')::integer;
  new.age_max := case when new.age_max >= 18 then new.age_max end;
  return new;
end $$;
create trigger c_read_targeting before insert or update on ad_campaigns
  for each row execute function app.read_targeting();

-- Without a page of its own a business leads to its owner's profile, by name: whoever took the former one next would get its customers.
create function app.leads_to(p_url text, p_username text) returns boolean
language sql immutable set search_path = ''
return lower(p_url) ~ '^https?://[^/]+/profile/[^/]+$' and lower(split_part(p_url, '/', 5)) = lower(p_username);

create function app.lead_to_new_name(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.ad_campaigns c set cta_url = left(c.cta_url, -length(old.username)) || new.username
  where c.owner_id = new.id and app.leads_to(c.cta_url, old.username);
end $$;

alter table campaign_analytics enable row level security;

alter table audience_segments enable row level security;
create policy "owners see their audiences" on audience_segments for select to authenticated
  using (app.owns_business(business_id));

-- Partnerships: a client can only ask.

alter table business_partnerships enable row level security;
create policy "both sides see a partnership" on business_partnerships for select to authenticated
  using (app.owns_business(business_id) or app.owns_business(partner_id));
create policy "owners ask for a partnership" on business_partnerships for insert to authenticated
  with check (app.owns_business(business_id));
create trigger a_guard before insert on business_partnerships for each row when (app.is_client())
  execute function app.keep_stored('{"status": "pending", "revenue_share": 0, "revenue_earned": 0}');

-- Asking alone tells nothing about a business that isn't open to everybody.
create function app.name_partner() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  select b.business_name, b.business_type into new.partner_name, new.partner_type
  from public.business_profiles b
  where b.id = new.partner_id and (new.status = 'active' or b.store_enabled or b.user_id is null);
  return new;
end $$;
create trigger name_partner before insert or update of status on business_partnerships
  for each row when (new.status <> 'ended') execute function app.name_partner();

-- Sponsored cards and reach boosts

alter table contextual_ads enable row level security;
-- Nobody is sent to a night that is off, over or not for them.
create function app.may_send_to(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.id = p_event_id and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
      -- The page of a night that is over leads to the next one.
      and ((app.event_end(e) > now()) is not false or e.next_event_id is not null) and app.asked_age(e) <= app.viewer_age()
      and e.author_id <> all (app.blocked_ids()));
end $$;
revoke all on function app.may_send_to from public;
grant execute on function app.may_send_to to anon, authenticated, service_role;

create policy "everybody sees running cards" on contextual_ads
  for select using (active and (event_id is null or app.may_send_to(event_id)));
create policy "admins enter cards" on contextual_ads for all to authenticated
  using ((select app.is_admin())) with check ((select app.is_admin()));

alter table ad_tokens enable row level security;
create policy "boosts are one's own" on ad_tokens for select to authenticated using (user_id = (select auth.uid()));

-- Surveys

alter table surveys enable row level security;
create policy "authors see their questions" on surveys for select to authenticated
  using (author_id = (select auth.uid()));
create policy "one asks in one's own name" on surveys for insert to authenticated
  with check (author_id = (select auth.uid()) and (business_id is null or app.owns_business(business_id)));
create policy "authors pause their survey" on surveys for update to authenticated
  using (author_id = (select auth.uid()));
create policy "authors delete their survey" on surveys for delete to authenticated
  using (author_id = (select auth.uid()));
create trigger a_guard before insert or update on surveys for each row when (app.is_client())
  execute function app.keep_stored(
    '{"is_taken_down": false, "withheld": false}', 'author_id', 'business_id', 'title', 'question', 'answer_type', 'options',
    'audience', 'reward_xp', 'expires_at');

alter table survey_responses enable row level security;
create policy "answers are one's own" on survey_responses for select to authenticated
  using (user_id = (select auth.uid()));
create policy "one answers other people's surveys" on survey_responses for insert to authenticated with check (
  user_id = (select auth.uid())
  and not exists (select from surveys s where s.id = survey_id and s.author_id = (select auth.uid())));
create policy "one changes one's own answer" on survey_responses for update to authenticated
  using (user_id = (select auth.uid()));
create trigger a_guard before insert or update on survey_responses for each row when (app.is_client())
  execute function app.keep_stored('{"rewarded": false, "answered_at": "now"}', 'survey_id', 'user_id');

-- Each person has one voice, among the answers that were offered, while the question runs.
create function app.check_survey_answer() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  asked public.surveys;
begin
  if new.skipped then
    new.answer := '{}';
    return new;
  end if;
  select * into asked from public.surveys s where s.id = new.survey_id;
  if asked.id is null or not asked.is_active or asked.withheld or asked.is_taken_down or asked.expires_at <= now()
    -- Words reach an author as a message does: no child hears from strangers.
    or app.is_blocked(new.user_id, asked.author_id)
    or asked.answer_type = 'text' and not app.may_reach(new.user_id, asked.author_id)
  then
    raise exception 'permission denied: this question is closed' using errcode = '42501';
  end if;
  if not (case asked.answer_type
    when 'text' then cardinality(new.answer) = 1 and btrim(new.answer[1]) <> '' and char_length(new.answer[1]) <= 280
    else new.answer <@ asked.options
      and cardinality(new.answer) between 1 and case asked.answer_type when 'single' then 1 else 6 end
      and cardinality(new.answer) = (select count(distinct given) from unnest(new.answer) given) end)
  then
    raise exception 'invalid input: this is none of the answers' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger b_check_answer before insert or update of answer, skipped on survey_responses for each row when (app.is_client())
  execute function app.check_survey_answer();

-- "Not now" sent late never wipes out an answer.
create function app.keep_survey_answer() returns trigger
language plpgsql set search_path = '' as $$
begin
  return old;
end $$;
create trigger keep_answer before update on survey_responses
  for each row when (new.skipped and not old.skipped) execute function app.keep_survey_answer();

-- The first real answer earns the survey's thank-you, once a survey and at most once in 20 hours.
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
    perform app.give_xp(new.user_id, thanks);
    update public.survey_responses set rewarded = true where id = new.id;
  end if;
  return null;
end $$;
create trigger reward_answer after insert or update of skipped, answer on survey_responses
  for each row when (not new.skipped and cardinality(new.answer) > 0) execute function app.reward_survey_answer();

-- Functions: business and storefront

create function create_business_profile(p_user_id uuid, p_name text) returns business_profiles
language plpgsql security invoker set search_path = '' as $$
declare
  business public.business_profiles;
begin
  perform app.require_self(p_user_id);
  insert into public.business_profiles (user_id, business_name) values (p_user_id, p_name)
  on conflict (user_id) do nothing;
  select * into business from public.business_profiles b where b.user_id = p_user_id;
  return business;
end $$;

create function publish_store(p_biz_id text, p_slug text) returns business_profiles
language plpgsql security invoker set search_path = '' as $$
declare
  business public.business_profiles;
begin
  if coalesce(btrim(p_slug), '') = '' then
    raise exception 'invalid input: a store needs an address' using errcode = '22023';
  end if;
  update public.business_profiles b set store_enabled = true, store_slug = p_slug
  where b.id = p_biz_id returning b.* into business;
  if not found then
    raise exception 'permission denied: not your business' using errcode = '42501';
  end if;
  return business;
end $$;

-- All or none, by their places in the list: a page in half its order would be nobody's.
create function reorder_page_blocks(p_ids uuid[]) returns boolean
language plpgsql security invoker set search_path = '' as $$
declare
  moved integer;
begin
  update public.business_page_blocks b set position = wanted.place - 1
  from unnest(p_ids) with ordinality wanted (id, place)
  where b.id = wanted.id;
  get diagnostics moved = row_count;
  if moved <> cardinality(p_ids) then
    raise exception 'permission denied: not your blocks' using errcode = '42501';
  end if;
  return true;
end $$;

-- Functions: campaigns

-- The id comes from the phone: the same campaign sent twice stays one row.
create function create_campaign(p_payload jsonb) returns ad_campaigns
language plpgsql security invoker set search_path = '' as $$
declare
  sent public.ad_campaigns := jsonb_populate_record(null::public.ad_campaigns, p_payload);
  stored public.ad_campaigns;
begin
  if not app.owns_business(sent.business_id) then
    raise exception 'permission denied: not your business' using errcode = '42501';
  end if;
  insert into public.ad_campaigns as c
    (id, business_id, name, campaign_type, headline, subline, cta_text, cta_url, budget_total, start_date, end_date,
     status, targeting)
  values (
    coalesce(sent.id, gen_random_uuid()), sent.business_id, sent.name, coalesce(sent.campaign_type, 'event_promo'),
    coalesce(sent.headline, ''), coalesce(sent.subline, ''), coalesce(sent.cta_text, 'Learn More'), sent.cta_url,
    coalesce(sent.budget_total, 0), sent.start_date, sent.end_date, coalesce(sent.status, 'draft'),
    coalesce(sent.targeting, '{}'))
  on conflict (id) do update set
    business_id = excluded.business_id, name = excluded.name, campaign_type = excluded.campaign_type,
    headline = excluded.headline, subline = excluded.subline, cta_text = excluded.cta_text, cta_url = excluded.cta_url,
    budget_total = excluded.budget_total, start_date = excluded.start_date, end_date = excluded.end_date,
    status = excluded.status, targeting = excluded.targeting
  returning c.* into stored;
  return stored;
end $$;

-- What an event page needs of the missions made for this part of a night and for whoever looks. Businesses take turns: first the
-- newest of each, then the second of each, so that three hundred missions of one take no more room than one. Behind what somebody
-- offers who has left the app stands nobody any more. And nobody who hides is named by where their offer leads.
create function event_missions(p_phase text)
returns table (
  id uuid, business_name text, headline text, subline text, cta_text text, cta_url text,
  interests jsonb, event_categories jsonb -- the app knows what the words mean
)
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant date := (now() at time zone 'Africa/Johannesburg')::date;
  night constant date := app.night(); -- a party goes on after midnight, and so does what was offered until its day
  blocked constant uuid[] := app.blocked_ids();
  gender text;
  city text;
  years integer;
begin
  select app.gender_key(p.gender), nullif(app.city_key(p.city), ''), app.years(p.birth_date, p.age, p.birth_year)
  into gender, city, years from public.profiles p where p.id = auth.uid();
  return query
  select c.id, b.business_name, c.headline, c.subline, c.cta_text,
    case when not app.leads_to(c.cta_url, o.username) or app.shows_name(o.id) then c.cta_url end,
    c.targeting -> 'interests', c.targeting -> 'behaviour' -> 'event_categories'
  from (
    select m.id, m.created_at, row_number() over (partition by m.business_id order by m.created_at desc) as turn
    from public.ad_campaigns m
    where m.status = 'active' and p_phase = any (m.phases) and not m.withheld and not m.is_taken_down
      and btrim(m.headline || m.subline) <> '' -- an empty tile offers nothing
      and (m.start_date <= today) is not false and (m.end_date >= night) is not false
      and (m.genders = '{}' or gender is null or gender = any (m.genders))
      and (m.cities = '{}' or city is null or city = any (m.cities))
      and (m.age_min <= years) is not false and (m.age_max >= years) is not false
      and m.owner_id <> all (blocked)
    order by turn, m.created_at desc limit 20) next
  join public.ad_campaigns c on c.id = next.id
  join public.business_profiles b on b.id = c.business_id
  join public.profiles o on o.id = c.owner_id
  where o.deleted_at is null
  order by next.turn, next.created_at desc;
end $$;

-- Missions that came into view, or one that was tapped: each counts once a person and day, never for its owner, and for guests up to
-- 100 times a minute. Rows are taken in the order of their ids: two callers who wait for each other would both fail.
create function note_missions(p_event_type text, p_campaign_ids uuid[]) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  today constant date := (now() at time zone 'Africa/Johannesburg')::date;
  mission record;
begin
  if p_event_type is null or p_event_type not in ('impression', 'click') then
    raise exception 'invalid input: missions are seen or tapped' using errcode = '22023';
  end if;
  for mission in
    select c.id, c.business_id, concat_ws(' ', p_event_type, c.id) as deed from public.ad_campaigns c
    where c.id = any (p_campaign_ids[1:20]) and c.status = 'active' and (c.end_date >= app.night()) is not false
      and not c.is_taken_down and c.owner_id is distinct from auth.uid()
    order by c.id for no key update
  loop
    continue when case
      when auth.uid() is null then app.use_up('guests', mission.deed, '1 minute') > 100
      else app.use_up(auth.uid()::text, concat_ws(' ', mission.deed, today), '1 day') > 1 end;
    insert into public.campaign_analytics as a (campaign_id, business_id, event_type, day)
    values (mission.id, mission.business_id, p_event_type, today)
    on conflict (campaign_id, event_type, day) do update set count = a.count + 1;
    update public.ad_campaigns c set
      impressions = c.impressions + (p_event_type = 'impression')::integer,
      clicks = c.clicks + (p_event_type = 'click')::integer
    where c.id = mission.id;
  end loop;
end $$;

-- What came of the caller's missions in seven days, the last of them today; none for somebody without a business.
create function mission_week() returns table (day date, impressions integer, clicks integer)
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant date := (now() at time zone 'Africa/Johannesburg')::date;
  own constant text := (select b.id from public.business_profiles b where b.user_id = auth.uid());
begin
  return query
  select week.day::date,
    coalesce(sum(a.count) filter (where a.event_type = 'impression'), 0)::integer,
    coalesce(sum(a.count) filter (where a.event_type = 'click'), 0)::integer
  from generate_series(today - 6, today, interval '1 day') week (day)
  left join public.campaign_analytics a on a.business_id = own and a.day = week.day::date
  where own is not null
  group by week.day order by week.day;
end $$;

-- Functions: reach boosts and surveys

-- The id comes from the phone: a gift that is asked for again, because the answer got lost, is paid once.
create function redeem_ad_gift(p_gift_id text, p_id uuid default gen_random_uuid()) returns ad_tokens
language plpgsql security definer set search_path = '' as $$
declare
  gift record;
  token public.ad_tokens;
begin
  perform from public.profiles p where p.id = auth.uid() for no key update;
  select * into token from public.ad_tokens t where t.id = p_id and t.user_id = auth.uid();
  if found then
    return token;
  end if;
  select * into gift from (values
    ('spark', 50, 'venue', 5, 6, 200),
    ('blaze', 200, 'city', 30, 24, 2000),
    ('diamond', 750, 'region', 150, 72, 20000),
    ('crown', 2500, 'national', 100000, 168, 1000000)
  ) g (id, coins, reach, radius_km, hours, people) where g.id = p_gift_id;
  if not found then
    raise exception 'invalid input: no such gift' using errcode = '22023';
  end if;
  update public.profiles p
  set vibe_coins = p.vibe_coins - gift.coins, reputation_status = app.reputation(p.vibe_coins - gift.coins)
  where p.id = auth.uid() and p.vibe_coins >= gift.coins;
  if not found then
    raise exception 'insufficient coins: % needed', gift.coins;
  end if;
  insert into public.ad_tokens as t (id, user_id, gift_id, reach, radius_km, audience_cap, expires_at)
  values (p_id, auth.uid(), gift.id, gift.reach, gift.radius_km, gift.people, now() + make_interval(hours => gift.hours))
  returning t.* into token;
  return token;
end $$;

-- Is a question for everybody? One for some people could ask one of them by name, or children alone.
create function app.asks_everybody(p_audience jsonb) returns boolean
language sql immutable set search_path = ''
return not exists (
  select from jsonb_each(case jsonb_typeof(p_audience) when 'object' then p_audience end) asked
  where asked.key <> 'match_mode' and asked.value not in ('null', '0', '""', '[]'));
revoke execute on function app.asks_everybody from public;

-- What the caller may be asked next; the app tests whom a question is meant for. Children are asked what everybody is, who can report it,
-- and write nothing of their own to a stranger. Nobody is asked twice within 20 hours, on
-- whichever phone. Authors take turns: first the oldest of each, then the second of each.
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
    select turns.* from (
      select q.id, q.created_at, row_number() over (partition by q.author_id order by q.created_at) as turn
      from public.surveys q
      where q.is_active and not q.withheld and not q.is_taken_down and (q.expires_at > now()) is not false
        and q.author_id <> me and q.author_id <> all (blocked)
        and (not is_child or q.answer_type <> 'text' and app.asks_everybody(q.audience))) turns
    where not exists (select from public.survey_responses r where r.survey_id = turns.id and r.user_id = me)
    order by turns.turn, turns.created_at limit 100) next
  join public.surveys s on s.id = next.id
  where not exists (select from public.profiles p where p.id = s.author_id and p.deleted_at is not null)
    and (s.answer_type <> 'text' or app.may_reach(me, s.author_id))
  order by next.turn, next.created_at;
end $$;

-- The caller's questions, the newest first, with how many people answered and how often each answer was given. A question for
-- some people only tells nothing before ten of them answered: it could ask one person by name.
create function my_surveys()
returns table (
  id uuid, question text, answer_type text, options text[], reward_xp integer, is_active boolean, is_taken_down boolean,
  expires_at timestamptz, created_at timestamptz,
  answers integer, -- null: not told yet
  results jsonb -- [{"answer": "Wors rolls", "votes": 54}, …], the most first
)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select s.id, s.question, s.answer_type, s.options, s.reward_xp, s.is_active, s.is_taken_down, s.expires_at, s.created_at,
    given.people, case when given.people is null then '[]' else (
      select coalesce(jsonb_agg(jsonb_build_object('answer', said.answer, 'votes', said.votes)), '[]')
      from (
        select one.answer, count(*) as votes
        from public.survey_responses r cross join lateral unnest(r.answer) one (answer)
        where r.survey_id = s.id and not r.skipped
        group by one.answer order by count(*) desc, one.answer limit 100) said) end
  from public.surveys s
  cross join lateral (
    select case when count(*) >= 10 or app.asks_everybody(s.audience) then count(*)::integer end as people
    from public.survey_responses r where r.survey_id = s.id and not r.skipped) given
  where s.author_id = auth.uid()
  order by s.created_at desc
  limit 100;
end $$;

revoke all on all functions in schema app from public;
grant execute on function app.holds_link, app.can_be_asked to authenticated, service_role;
grant execute on function app.keeps_shop to anon, authenticated, service_role;
revoke all on function
  create_business_profile, publish_store, reorder_page_blocks, create_campaign, event_missions, note_missions, mission_week, redeem_ad_gift, next_survey, my_surveys
from public, anon, authenticated;
grant execute on function
  create_business_profile, publish_store, reorder_page_blocks, create_campaign, mission_week, redeem_ad_gift, next_survey, my_surveys
to authenticated, service_role;
grant execute on function event_missions, note_missions to anon, authenticated, service_role;
