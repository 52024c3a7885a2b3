-- Invitations, recommendations, audiences and reminders of events.
set search_path = public, extensions;

-- Notification settings of an event's followers.
create table event_followers (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  notify_lineup boolean not null default true,
  notify_nowplaying boolean not null default true,
  notify_updates boolean not null default true,
  notify_results boolean not null default true,
  created_at timestamptz not null default now(),
  unique (event_id, user_id)
);
create index on event_followers (user_id, created_at desc);

create table event_reminders (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid not null references events on delete cascade,
  remind_at timestamptz not null,
  minutes_before integer not null default 60,
  sent boolean not null default false,
  created_at timestamptz not null default now(),
  unique (user_id, event_id)
);
create index on event_reminders (remind_at) where not sent;
create index on event_reminders (event_id);

-- Read and write access

alter table event_followers enable row level security;
alter table event_reminders enable row level security;
revoke all on event_followers, event_reminders from public, anon, authenticated;
grant all on event_followers, event_reminders to service_role;
grant select, insert, update, delete on event_followers, event_reminders to authenticated;

create policy own on event_followers to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));
create policy own on event_reminders to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

-- Triggers

create trigger t50_guard before insert or update on event_followers
for each row when (app.is_client()) execute function app.guard_columns('{}', 'event_id', 'user_id');
create trigger t61_broadcast_counts after insert or delete on event_followers for each row execute function app.broadcast_change('counts');
create trigger t70_unfollow_all_nights after delete on event_followers for each row when (app.is_client())
  execute function app.unfollow_nights();
create trigger follow_next_nights after insert on event_followers for each row when (app.is_client())
execute function app.follow_next_nights();

create function app.reset_reminder() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.sent := false;
  return new;
end $$;
create trigger t90_reset before update on event_reminders
for each row when (new.remind_at is distinct from old.remind_at) execute function app.reset_reminder();

-- Functions

-- Returns recommended events, best first: those routed to the caller, then coming ones nearby that match their taste, without their own and
-- those they have an RSVP for. The taste is a list of categories for each interest, and the kinds they attend most.
create function app.recommended_events(p_tastes jsonb, p_lat double precision, p_lon double precision)
returns table (id uuid, place bigint)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me constant uuid := auth.uid();
  today constant date := app.today();
  known constant uuid[] := array(
    select e.id from public.events e where e.author_id = me and e.ends_on >= today
    union
    select a.event_id from public.event_rsvps a where a.user_id = me);
  blocked constant uuid[] := app.blocked_host_ids();
  -- The feed hides events with an age limit from users of unknown age.
  my_age constant integer := greatest(13, (
    select app.calculate_age(p.birth_date, p.age, p.birth_year) from public.profiles p where p.id = me));
begin
  return query
  with tastes as materialized (
    select liked.place, name
    from jsonb_array_elements(case jsonb_typeof(p_tastes) when 'array' then p_tastes else '[]' end)
      with ordinality liked (names, place)
    cross join lateral jsonb_array_elements_text(case jsonb_typeof(liked.names) when 'array' then liked.names else '[]' end) name
    where liked.place <= 20 and pg_column_size(p_tastes) < 100000
    union
    select 0, often.key
    from public.user_deep_profile d
    cross join lateral jsonb_each(case jsonb_typeof(d.subcategory_vector) when 'object' then d.subcategory_vector else '{}' end) often
    where d.user_id = me and app.parse_number(often.value) >= 0.1),
  routed as (
    select r.event_id as id, row_number() over (order by r.route_score desc, e.ends_on, e.id) as place
    from public.event_traffic_routes r
    join public.events e on e.id = r.event_id and e.ends_on >= today and e.status = 'published' and not e.auto_hidden
    where r.user_id = me and not exists (
      select from public.event_rsvps a where a.event_id = r.event_id and a.user_id = me and a.status = 'not_going')),
  -- First what matches a chosen interest, and what takes place within 14 days. Events with more than six categories count less for each, or
  -- those that name all would match everything best.
  liked as (
    select e.id, row_number() over (
      order by max(t.place) = 0, e.event_date > today + 14,
        count(distinct t.place) * 6.0 / greatest(cardinality(e.categories), 6) desc, count(distinct t.name) desc,
        e.event_date not between today and today + 7, e.vibe_count desc, e.id) as place
    from public.events e
    cross join lateral unnest(e.categories || e.category) kind
    join tastes t on t.name = kind
    where e.deleted_at is null and not e.auto_hidden and not e.by_newcomer and e.status = 'published'
      and app.is_on_between(e, today, today + 30) and e.ends_on >= today and coalesce(e.min_age, 13) <= my_age
      and (p_lat is null or app.is_nearby(p_lat, p_lon, e.lat, e.lon))
      and e.id <> all (known)
    group by e.id, e.event_date, e.vibe_count, e.categories
    order by 2
    limit 100),
  found as (
    select f.id, min(f.kind) as kind, min(f.place) as place
    from (select r.id, 1 as kind, r.place from routed r union all select l.id, 2, l.place from liked l) f
    group by f.id),
  -- The feed shows one card per tour: keep the stop near the caller.
  alone as (
    select distinct on (coalesce(e.series_id, e.id)) f.*, e.author_id, app.is_nearby(p_lat, p_lon, e.lat, e.lon) as is_near
    from found f
    join public.events e on e.id = f.id and e.author_id <> all (blocked) and (e.ends_on > today or app.event_end(e) > now())
    order by coalesce(e.series_id, e.id), is_near desc, f.kind, f.place),
  -- Up to three events per host: one host could otherwise fill a whole city's recommendations.
  spread as (
    select a.*, row_number() over (partition by a.author_id order by a.kind, a.is_near desc, a.place) > 3 as is_crowd from alone a),
  placed as (
    select s.*, row_number() over (partition by s.kind order by s.is_crowd, s.place) as list_rank from spread s)
  select p.id, row_number() over (order by p.kind, p.list_rank)
  from placed p
  -- Where few hosts match the taste, more of their events fill up the first five.
  where p.list_rank <= case when p.is_crowd then 5 * (p.kind - 1) when p.kind = 1 then 10 else 20 end;
end $$;

create function events_for_me(
  p_tastes jsonb default '[]', p_lat double precision default null, p_lon double precision default null
) returns setof events
language sql stable set search_path = '' as $$
  select e.* from app.recommended_events(p_tastes, p_lat, p_lon) suited join public.events e on e.id = suited.id
  order by suited.place
$$;

create function invite_to_event(p_event_id uuid, p_user_ids uuid[]) returns integer
language plpgsql security definer set search_path = '' as $$
begin
  if not app.can_manage_event(p_event_id) then
    raise exception 'permission denied: not your event' using errcode = '42501';
  elsif exists (select from public.events e where e.id = p_event_id and e.auto_hidden) then
    raise exception 'permission denied: nobody else sees this event for now' using errcode = '42501';
  end if;
  return public.send_notification('event_invite', p_event_id, p_user_ids);
end $$;

-- Invites users who share one of these names ('firstName', 'surname', 'clan') with the caller, as far as strangers may be notified today.
-- Returns their number, or null if it is too small to show.
-- - Neither the result nor the remaining budget reveals who was notified or has blocked the caller.
-- - Repeated calls on one day return the same and notify nobody.
create function invite_kin(p_event_id uuid, p_names text[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  me constant text := auth.uid();
  chosen constant text[] := array(select distinct name from unnest(p_names) name order by name);
  deed constant text := 'kin:' || md5(concat(p_event_id, chosen, public.find_kin() -> 'terms'));
  counted integer;
  uncounted integer;
  ready integer;
  due integer;
begin
  select coalesce(sum(case when cardinality(k.names) % 2 = 1 then k.total else -k.total end), 0),
    cardinality(chosen) - count(*) filter (where cardinality(k.names) = 1)
  into counted, uncounted
  from app.count_users_sharing_names() k where k.names <@ chosen;

  perform pg_advisory_xact_lock(hashtextextended('notices of ' || me, 0));
  due := app.quota_used(me, deed, '1 day');
  if due = 0 then
    ready := app.notification_quota_left(auth.uid());
    -- Names whose number is hidden always use a budget of two, so that the budget reveals nothing.
    due := least(ready, counted + 2 * uncounted);
    perform public.invite_to_event(p_event_id,
      array(select k.id from app.users_sharing_names() k where k.names && chosen order by k.id limit due));
    perform app.consume_quota(me, 'rings:approach', '1 day', due - (ready - app.notification_quota_left(auth.uid())));
    perform app.consume_quota(me, deed, '1 day', due);
  end if;
  return case when due = 0 then 0 when counted > 0 then least(counted, due) end;
end $$;

-- Returns whether an event may be recommended to a user: to discoverable users and to children, but not below the age limit.
create function app.can_recommend_event_to(p_person public.profiles, p_event public.events) returns boolean
language sql stable
return p_person.deleted_at is null
  and (p_person.is_discoverable or app.calculate_age(p_person.birth_date, p_person.age, p_person.birth_year) < 18)
  and coalesce(app.calculate_age(p_person.birth_date, p_person.age, p_person.birth_year) >= app.event_min_age(p_event), true);

-- Scores the taste profiles against an event, best first.
create function app.match_taste_profiles(p_event public.events, p_limit integer)
returns table (
  user_id uuid, route_score double precision, route_reason text, cat_score double precision, temporal_score double precision,
  price_score double precision, location_score double precision, social_score double precision, trust_score double precision)
language plpgsql stable security definer set search_path = '' as $$
declare
  hour integer := extract(hour from app.parse_time(p_event.event_time));
  weekday integer := extract(dow from p_event.event_date);
  weekdays integer[] := array(
    select distinct day
    from unnest(weekday || case when p_event.recurrence_type = 'weekly' then p_event.recurrence_days end) day
    where weekday is not null and day between 0 and 6);
  price double precision := coalesce(app.parse_number(to_jsonb(p_event.price_min)), 0);
  integrity double precision := coalesce(app.parse_number(to_jsonb(p_event.host_integrity)), 70);
  blocked uuid[] := app.blocked_ids();
begin
  return query
  with subject as materialized (
    select word.key, sum(word.weight) as weight
    from (
      select p_event.category as key, 1.0::double precision as weight where p_event.category <> ''
      union all
      select finer, 0.6 from unnest(p_event.categories) finer where finer <> '') word
    group by word.key),
  people as materialized (
    select d.user_id, d.hour_buckets, d.day_buckets, d.category_vector, d.preferred_cities, d.home_lat, d.home_lon,
      coalesce(d.social_mode, 'mixed') as social_mode,
      coalesce(nullif(app.parse_number(to_jsonb(d.price_ceiling)), 0), 200) as price_ceiling,
      coalesce(app.parse_number(to_jsonb(d.avg_spend)), 0) as avg_spend,
      coalesce(nullif(app.parse_number(to_jsonb(d.avg_distance_km)), 0), 15) as avg_distance_km,
      coalesce(app.parse_number(to_jsonb(d.avg_group_size)), 30) as avg_group_size,
      coalesce(app.parse_number(to_jsonb(d.host_trust_threshold)), 50) as trust_threshold,
      coalesce(nullif(app.parse_number(to_jsonb(d.completion_rate)), 0), 0.5) as completion_rate,
      coalesce(nullif(app.parse_number(to_jsonb(d.engagement_velocity)), 0), 1) as engagement_velocity
    from public.user_deep_profile d join public.profiles p on p.id = d.user_id
    where d.profile_confidence > 0.1 and app.can_recommend_event_to(p, p_event) and p.id <> all (blocked)
    order by d.profile_confidence desc
    limit 5000),
  scored as (
    select h.user_id, h.completion_rate, h.engagement_velocity,
      coalesce(taste.dot / nullif(taste.norm * (select sqrt(sum(s.weight ^ 2)) from subject s), 0), 0) as cat,
      0.6 * coalesce(hours.match, 0) + 0.4 * coalesce(days.match, 0) as temporal,
      case
        when price > h.price_ceiling then greatest(0, 1 - (price - h.price_ceiling) / h.price_ceiling)
        when price <> 0 then 1
        else least(1, 1 + 0.2 * (1 - h.avg_spend / 500))
      end as price,
      case
        when p_event.lat is not null and p_event.lon is not null and h.home_lat is not null and h.home_lon is not null
          then exp(greatest(-700, -0.5 * (app.distance_km(p_event.lat, p_event.lon, h.home_lat, h.home_lon)
            / (1.5 * h.avg_distance_km)) ^ 2))
        when p_event.city = any (h.preferred_cities) then 0.9
        else 0.5
      end as location,
      case
        when (h.social_mode = 'small' and p_event.going < 30) or (h.social_mode = 'large' and p_event.going > 80) then 1
        when h.social_mode = 'mixed' then 0.75
        else greatest(0.2, 1 - abs(p_event.going - h.avg_group_size) / 100)
      end as social,
      case when integrity >= h.trust_threshold then 1 else integrity / h.trust_threshold end as trust
    from people h
    cross join lateral (
      select sum(s.weight * app.parse_number(liked.value)) as dot, sqrt(sum(app.parse_number(liked.value) ^ 2)) as norm
      from jsonb_each(case jsonb_typeof(h.category_vector) when 'object' then h.category_vector else '{}' end) liked
      left join subject s on s.key = liked.key) taste
    cross join lateral (
      select sum(at.weight * coalesce(app.parse_number(h.hour_buckets -> ((hour + at.shift + 24) % 24)), 1 / 24.0)) as match
      from (values (-1, 0.4::double precision), (0, 1), (1, 0.7), (2, 0.4)) at (shift, weight)
      where hour is not null) hours
    cross join lateral (
      select sum(coalesce(app.parse_number(h.day_buckets -> day), 1 / 7.0)) as match from unnest(weekdays) day) days)
  select s.user_id,
    least(1, (0.35 * s.cat + 0.25 * s.temporal + 0.15 * s.price + 0.15 * s.location + 0.05 * s.social + 0.05 * s.trust)
      * (0.7 + 0.6 * s.completion_rate) * least(1.3, 0.85 + 0.15 * s.engagement_velocity)),
    coalesce(nullif(concat_ws(', ',
      case when s.cat > 0.6 then 'strong category match' when s.cat > 0.3 then 'category overlap' end,
      case when s.temporal > 0.5 then 'matches typical active hours' end,
      case when s.location > 0.7 then 'within usual travel radius' end,
      case when s.completion_rate > 0.7 then 'high-intent attendee' end,
      case when s.engagement_velocity > 1.3 then 'trending engagement' end), ''), 'general interest signal'),
    s.cat, s.temporal, s.price::double precision, s.location::double precision, s.social::double precision,
    s.trust::double precision
  from scored s
  order by 2 desc, s.user_id
  limit p_limit;
end $$;

-- Returns the users whom an event's audience describes: all criteria, or any of them. Distances are measured on a grid of about 500 m, so
-- that moving a small circle locates nobody.
create function app.match_audience(p_event public.events, p_limit integer)
returns table (user_id uuid, route_reason text)
language plpgsql stable security definer set search_path = '' as $$
declare
  audience jsonb := case jsonb_typeof(p_event.audience) when 'object' then p_event.audience else '{}' end;
  every_one boolean := audience ->> 'match_mode' = 'all';
  youngest double precision := nullif(greatest(app.parse_number(audience -> 'age_min'), 0), 0);
  oldest double precision := nullif(greatest(app.parse_number(audience -> 'age_max'), 0), 0);
  genders text[] := array(select coalesce(app.gender_key(g), g) from unnest(app.normalized_texts(audience -> 'genders')) g);
  clans text[] := app.normalized_texts(audience -> 'clans');
  surnames text[] := app.normalized_texts(audience -> 'surnames');
  villages text[] := app.normalized_texts(audience -> 'villages');
  cities text[] := app.normalized_texts(audience -> 'cities');
  tongues text[] := app.normalized_texts(audience -> 'languages');
  tags text[] := array(
    select jsonb_array_elements_text(case jsonb_typeof(audience -> 'community_tags')
      when 'array' then audience -> 'community_tags' else '[]' end));
  reach double precision := nullif(greatest(app.parse_number(audience -> 'radius_km'), 0), 0);
  careers text[] := app.normalized_texts(audience -> 'careers');
  criteria text[] := array_remove(array[
    case when youngest is not null or oldest is not null then 'your age group' end,
    case when genders <> '{}' then 'you' end,
    case when clans <> '{}' then 'your clan' end,
    case when surnames <> '{}' then 'your family name' end,
    case when villages <> '{}' then 'your home area' end,
    case when cities <> '{}' then 'your city' end,
    case when tongues <> '{}' then 'your language' end,
    case when tags <> '{}' then 'your community' end,
    case when reach is not null then 'nearby you' end,
    case when careers <> '{}' then 'your profession' end], null);
  this_year integer := extract(year from app.today());
  blocked uuid[] := app.blocked_ids();
begin
  if criteria = '{}' then
    return;
  end if;
  return query
  select p.id, 'for you — ' || array_to_string(criteria[1:2], ' & ')
  from public.profiles p
  cross join lateral (select array[
    case when youngest is not null or oldest is not null then
      coalesce(this_year - p.birth_year >= coalesce(youngest, 0) and this_year - p.birth_year <= coalesce(oldest, 1000), false) end,
    case when genders <> '{}' then
      coalesce(coalesce(app.gender_key(p.gender), app.trimmed_lower(p.gender)) = any (genders), false) end,
    case when clans <> '{}' then coalesce(app.trimmed_lower(p.clan_name) = any (clans), false) end,
    case when surnames <> '{}' then coalesce(app.trimmed_lower(p.surname) = any (surnames), false) end,
    case when villages <> '{}' then coalesce(app.trimmed_lower(p.home_village) = any (villages), false) end,
    case when cities <> '{}' then coalesce(app.trimmed_lower(p.city) = any (cities), false) end,
    case when tongues <> '{}' then
      exists (select from unnest(p.languages) spoken where app.trimmed_lower(spoken) = any (tongues)) end,
    case when tags <> '{}' then p.community_tags && tags end,
    case when reach is not null then
      coalesce(app.distance_km(p_event.lat, p_event.lon, p.lat, p.lon) <= reach, false) end,
    case when careers <> '{}' then
      exists (select from unnest(careers) career
              where app.trimmed_lower(p.career_title) <> '' and (
                strpos(app.trimmed_lower(p.career_title), career) > 0
                or strpos(career, app.trimmed_lower(p.career_title)) > 0)) end] as tests) passed
  where app.can_recommend_event_to(p, p_event) and p.id <> all (blocked)
    and case when every_one then (false = any (passed.tests)) is not true else true = any (passed.tests) end
    -- Strangers can target users under 18 only by age and city (tests 1 and 6): otherwise their event could be shown first to the girls who
    -- live nearby.
    and ((app.calculate_age(p.birth_date, p.age, p.birth_year) < 18) is not true
      or case when every_one then criteria <@ '{your age group,your city}' else passed.tests[1] or passed.tests[6] end
      or exists (select from public.follows f where f.follower_id = p.id and f.following_id = p_event.author_id))
  limit p_limit;
end $$;

-- Returns whether an event may be recommended to a user: newcomers' events only twice a day, so that they leave room for others.
create function app.has_recommendation_quota(p_event public.events, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not p_event.by_newcomer or (
    select count(*) from public.event_traffic_routes r join public.events e on e.id = r.event_id
    where r.user_id = p_user and r.created_at > now() - interval '1 day' and e.by_newcomer and e.id <> p_event.id) < 2;
end $$;

-- Recommends an event to matching users. The first call returns their number, rounded, with up to 50 left out at random, and 0 below 50: a
-- narrow audience, filled up with own accounts, would otherwise reveal a user's name.
create function route_event(p_event_id uuid, p_kind text default 'audience', p_limit integer default 5000) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
  reached integer;
  is_first constant boolean := not exists (select from public.event_traffic_routes r where r.event_id = p_event_id);
begin
  select * into event from public.events e where e.id = p_event_id and e.author_id = auth.uid() and e.deleted_at is null;
  if event.id is null then
    raise exception 'permission denied: not your event' using errcode = '42501';
  elsif event.auto_hidden then
    return 0;
  end if;
  if p_kind = 'taste' then
    insert into public.event_traffic_routes as route (event_id, user_id, route_score, route_reason,
      cat_score, temporal_score, price_score, location_score, social_score, trust_score)
    select event.id, m.* from app.match_taste_profiles(event, least(greatest(p_limit, 0), 500)) m
      where app.has_recommendation_quota(event, m.user_id)
    on conflict (event_id, user_id) do update
    set route_score = excluded.route_score, route_reason = excluded.route_reason, cat_score = excluded.cat_score,
      temporal_score = excluded.temporal_score, price_score = excluded.price_score,
      location_score = excluded.location_score, social_score = excluded.social_score, trust_score = excluded.trust_score;
  elsif p_kind = 'audience' then
    insert into public.event_traffic_routes (event_id, user_id, route_score, route_reason)
    select event.id, m.user_id, 0.95, m.route_reason from app.match_audience(event, least(greatest(p_limit, 0), 5000)) m
    where app.has_recommendation_quota(event, m.user_id)
    on conflict (event_id, user_id) do update
    set route_score = excluded.route_score, route_reason = excluded.route_reason;
  else
    raise exception 'invalid input: audience or taste' using errcode = '22023';
  end if;
  get diagnostics reached = row_count;
  reached := case when is_first then reached - floor(random() * 50) else 0 end;
  return case when reached < 50 then 0 else ceil(reached / 10.0) * 10 end;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function events_for_me, invite_to_event, invite_kin, route_event from public, anon, authenticated;
grant execute on function events_for_me, invite_to_event, invite_kin, route_event to authenticated, service_role;
grant execute on function app.recommended_events to authenticated;
