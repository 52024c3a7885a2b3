-- Campaigns of businesses ("missions") and sponsored cards.
set search_path = public, extensions;

-- A campaign shown on event pages.
create table ad_campaigns (
  id uuid primary key default gen_random_uuid(),  -- created by the client, so that a repeated insert creates one row
  business_id text not null references business_profiles on delete cascade,
  owner_id uuid references profiles on delete cascade,  -- owner of the business
  name text not null check (btrim(name) <> ''),
  campaign_type text not null default 'event_promo',
  headline text not null default '',
  subline text not null default '',
  cta_text text not null default 'Learn More',
  cta_url text,
  budget_total numeric not null default 0 check (budget_total >= 0),
  budget_spent numeric not null default 0,
  start_date date,
  end_date date,  -- runs until that night is over
  status text not null default 'draft' check (status in ('draft','active','paused','ended')),
  targeting jsonb not null default '{}',  -- holds event_phases and the audience groups
  impressions integer not null default 0,
  clicks integer not null default 0,
  conversions integer not null default 0,
  revenue_attributed numeric not null default 0,
  is_taken_down boolean not null default false,  -- by a moderator, for good
  auto_hidden boolean not null default false,  -- by reports, until a moderator decides
  stands_last boolean not null default false,  -- by a newcomer, and no moderator has reviewed it
  created_at timestamptz not null default now(),
  -- The audience, extracted from `targeting`, because ten thousand missions are filtered for each page. Empty = everybody.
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

-- Daily views and taps of a business' missions. Single views aren't stored: a mission made for one user would reveal what they read.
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

-- A sponsored card in the feed, entered by the operators.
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

-- A reach boost paid with earned coins.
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

-- Read and write access

alter table ad_campaigns enable row level security;
alter table campaign_analytics enable row level security;
alter table contextual_ads enable row level security;
alter table ad_tokens enable row level security;
revoke all on ad_campaigns, campaign_analytics, contextual_ads, ad_tokens from public, anon, authenticated;
grant all on ad_campaigns, campaign_analytics, contextual_ads, ad_tokens to service_role;
grant select on contextual_ads to anon, authenticated;
grant select on ad_campaigns, ad_tokens to authenticated;
grant insert, update, delete on ad_campaigns, contextual_ads to authenticated;

create policy "owners see their campaigns" on ad_campaigns for select to authenticated
  using (app.owns_business(business_id));
create policy "owners start campaigns" on ad_campaigns for insert to authenticated
  with check (app.owns_business(business_id));
create policy "owners edit campaigns" on ad_campaigns for update to authenticated
  using (app.owns_business(business_id));
create policy "owners delete campaigns" on ad_campaigns for delete to authenticated
  using (app.owns_business(business_id));

-- Returns whether a mission may link to an event: not if it is cancelled, over or unsuitable for the viewer.
create function app.can_link_to_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.id = p_event_id and e.status = 'published' and e.deleted_at is null and not e.auto_hidden
      -- The page of a past event leads to the next date.
      and ((app.event_end(e) > now()) is not false or e.next_event_id is not null) and app.event_min_age(e) <= app.viewer_age_rating()
      and e.author_id <> all (app.blocked_ids()));
end $$;

create policy "active ads are public" on contextual_ads
  for select using (active and (event_id is null or app.can_link_to_event(event_id)));
create policy "admins enter cards" on contextual_ads for all to authenticated
  using ((select app.is_admin())) with check ((select app.is_admin()));
create policy "users read their own boosts" on ad_tokens for select to authenticated using (user_id = (select auth.uid()));

-- Triggers

create trigger t50_guard before insert or update on ad_campaigns for each row when (app.is_client())
  execute function app.guard_columns(
    '{"budget_spent": 0, "impressions": 0, "clicks": 0, "conversions": 0, "revenue_attributed": 0, "is_taken_down": false,
    "auto_hidden": false, "stands_last": false, "withheld": false}');
create trigger t60_refuse_reported_id before insert on ad_campaigns for each row when (app.is_client())
  execute function app.refuse_reported_id('mission');

-- Refuses links that don't open in a browser: they could run a script or another app.
create function app.refuse_unsafe_link() returns trigger
language plpgsql set search_path = '' as $$
begin
  raise exception 'invalid input: a link begins with https:// or http://' using errcode = '22023';
end $$;
create trigger t70_refuse_unsafe_link before insert or update of cta_url on ad_campaigns for each row
  when (app.is_client() and new.cta_url !~* '^https?://') execute function app.refuse_unsafe_link();

-- Extracts the columns from `targeting`. Ages that aren't numbers are ignored. Missions can't target children only: what children see,
-- adults see too and can report.
create function app.extract_targeting() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  people jsonb := new.targeting -> 'demographics';
  wanted text[] := app.normalized_texts(people -> 'gender');
begin
  new.owner_id := (select b.user_id from public.business_profiles b where b.id = new.business_id);
  new.phases := app.normalized_texts(new.targeting -> 'event_phases');
  new.genders := array(
    select app.gender_key(gender) from unnest(wanted) gender where 'all' <> all (wanted) and app.gender_key(gender) is not null);
  new.cities := array(select app.city_key(city) from unnest(app.normalized_texts(new.targeting -> 'geographic' -> 'cities')) city);
  new.age_min := nullif(substring(people ->> 'age_min' from '^\s*(\d{1,3})\s*$')::integer, 0);
  new.age_max := substring(people ->> 'age_max' from '^\s*(\d{1,3})\s*$')::integer;
  new.age_max := case when new.age_max >= 18 then new.age_max end;
  if tg_op = 'INSERT' or (old.headline, old.subline, old.cta_text, old.cta_url)
      is distinct from (new.headline, new.subline, new.cta_text, new.cta_url) then
    new.stands_last := new.stands_last or app.is_newcomer(new.owner_id);
  end if;
  return new;
end $$;
create trigger t80_extract_targeting before insert or update on ad_campaigns
  for each row execute function app.extract_targeting();

-- Queues newcomers' campaigns for another review after a rename of their business, because they show its name.
create function app.review_renamed_business() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.ad_campaigns c set stands_last = true
  where c.business_id = new.id and not c.stands_last and app.is_newcomer(new.user_id);
  return null;
end $$;
create trigger t40_review_renamed after update on business_profiles
  for each row when (new.business_name is distinct from old.business_name) execute function app.review_renamed_business();

-- Functions

-- Returns whether a text contains a link. Survey questions reach strangers, so they may not contain any. The app has the same check
-- (`containsLink`); a test compares them.
create function app.contains_link(p_text text) returns boolean
language sql immutable
return p_text ~* 'https?:|www\.|[a-z0-9-]\.(com|net|org|info|biz|co|za|africa|joburg|durban|io|me|ly|gl|app|link|shop|online|site|xyz|top|ru|cn|uk)([^a-z]|$)';

-- Returns the missions for a phase of an event and this viewer.
-- - Businesses alternate: first the newest mission of each, then the second, so that three hundred missions of one business take no more
--   space.
-- - Those of newcomers come last until a moderator has reviewed them.
-- - Missions of deleted accounts aren't shown, and neither are links to the profile of an owner whose name the viewer can't see.
create function event_missions(p_phase text)
returns table (
  id uuid, business_name text, headline text, subline text, cta_text text, cta_url text,
  interests jsonb, event_categories jsonb -- the app interprets the words
)
language plpgsql stable security definer set search_path = '' as $$
declare
  today constant date := (now() at time zone 'Africa/Johannesburg')::date;
  night constant date := app.night_date(); -- a party continues after midnight, and so do its offers
  blocked constant uuid[] := app.blocked_ids();
  gender text;
  city text;
  years integer;
begin
  select app.gender_key(p.gender), nullif(app.city_key(p.city), ''), app.calculate_age(p.birth_date, p.age, p.birth_year)
  into gender, city, years from public.profiles p where p.id = auth.uid();
  return query
  select c.id, b.business_name, c.headline, c.subline, c.cta_text,
    case when not app.is_link_to_profile(c.cta_url, o.username) or app.can_see_name(o.id) then c.cta_url end,
    c.targeting -> 'interests', c.targeting -> 'behaviour' -> 'event_categories'
  from (
    select m.id, m.created_at, m.stands_last, row_number() over (partition by m.business_id order by m.created_at desc) as list_rank
    from public.ad_campaigns m
    where m.status = 'active' and p_phase = any (m.phases) and not m.withheld and not m.is_taken_down and not m.auto_hidden
      and btrim(m.headline || m.subline) <> '' -- not an empty tile
      and (m.start_date <= today) is not false and (m.end_date >= night) is not false
      and (m.genders = '{}' or gender is null or gender = any (m.genders))
      and (m.cities = '{}' or city is null or city = any (m.cities))
      and (m.age_min <= years) is not false and (m.age_max >= years) is not false
      and m.owner_id <> all (blocked)
    order by m.stands_last, list_rank, m.created_at desc limit 20) next
  join public.ad_campaigns c on c.id = next.id
  join public.business_profiles b on b.id = c.business_id
  join public.profiles o on o.id = c.owner_id
  where o.deleted_at is null
  order by next.stands_last, next.list_rank, next.created_at desc;
end $$;

-- Counts views or a tap of missions: once per user and day, never for the owner, and up to 100 a minute per mission for all signed-out
-- users together. Locks rows by id to avoid deadlocks.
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
    where c.id = any (p_campaign_ids[1:20]) and c.status = 'active' and (c.end_date >= app.night_date()) is not false
      and not c.is_taken_down and c.owner_id is distinct from auth.uid()
    order by c.id for no key update
  loop
    continue when case
      when auth.uid() is null then app.consume_quota('guests', mission.deed, '1 minute') > 100
      else app.consume_quota(auth.uid()::text, concat_ws(' ', mission.deed, today), '1 day') > 1 end;
    insert into public.campaign_analytics as a (campaign_id, business_id, event_type, day)
    values (mission.id, mission.business_id, p_event_type, today)
    on conflict (campaign_id, event_type, day) do update set count = a.count + 1;
    update public.ad_campaigns c set
      impressions = c.impressions + (p_event_type = 'impression')::integer,
      clicks = c.clicks + (p_event_type = 'click')::integer
    where c.id = mission.id;
  end loop;
end $$;

-- Returns the results of the caller's missions for the last seven days; nothing without a business.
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

-- Pays for a reach boost with coins. The client creates its id, so that a repeated call after a lost response pays once.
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
  set vibe_coins = p.vibe_coins - gift.coins, reputation_status = app.reputation_for_coins(p.vibe_coins - gift.coins)
  where p.id = auth.uid() and p.vibe_coins >= gift.coins;
  if not found then
    raise exception 'insufficient coins: % needed', gift.coins;
  end if;
  insert into public.ad_tokens as t (id, user_id, gift_id, reach, radius_km, audience_cap, expires_at)
  values (p_id, auth.uid(), gift.id, gift.reach, gift.radius_km, gift.people, now() + make_interval(hours => gift.hours))
  returning t.* into token;
  return token;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function event_missions, note_missions, mission_week, redeem_ad_gift from public, anon, authenticated;
grant execute on function event_missions, note_missions to anon, authenticated, service_role;
grant execute on function mission_week, redeem_ad_gift to authenticated, service_role;
grant execute on function app.can_link_to_event to anon, authenticated;
grant execute on function app.contains_link to authenticated;
