-- Career figures, ratings and the ranking calculated from them.
set search_path = public, extensions;

-- A user's rating of a player, in general or for one match.
create table player_match_ratings (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  match_id uuid references sport_matches on delete cascade,
  event_id uuid references events on delete set null,
  rater_id uuid not null default auth.uid() references profiles on delete cascade,
  rating numeric not null check (rating between 0 and 10),
  note text default '',  -- null = removed from the card; this user can't write another
  created_at timestamptz not null default now(),
  unique nulls not distinct (player_id, match_id, rater_id),
  identity_mode text, -- the author's mode at the time
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create index on player_match_ratings (player_id, created_at desc);
create index on player_match_ratings (match_id) where match_id is not null;
create index on player_match_ratings (event_id) where event_id is not null;
create index on player_match_ratings (rater_id);

-- Players whose career figures changed. Young players' figures are updated the next morning: a change during a match would reveal where a
-- child is.
create table app.career_update_queue (player_id uuid primary key references players on delete cascade);

-- Read and write access

alter table player_match_ratings enable row level security;
revoke all on player_match_ratings from public, anon, authenticated;
grant all on player_match_ratings to service_role;
grant select on player_match_ratings to authenticated;
grant insert, update, delete on player_match_ratings to authenticated;

-- Ratings tell who watched a match, so others get them from player_ratings.
create policy "fans rate, but not themselves" on player_match_ratings for all to authenticated
  using (rater_id = (select auth.uid()))
  with check (
    rater_id = (select auth.uid())
    and not app.is_own_player(player_id));
create policy "removed notes stay removed" on player_match_ratings as restrictive for delete to authenticated
  using (note is not null);

-- Triggers

create trigger t20_check_participant before insert or update of event_id on player_match_ratings for each row
execute function app.check_participant('rater_id', 'event_id', 'event');

-- The claimer of a minor's card is null here: a refusal would tell a blocked user whose card it is.
create trigger t40_refuse_blocked_player before insert on player_match_ratings for each row
execute function app.refuse_across_block('rater_id', 'player_id', 'players', 'claimer_id');
create trigger t70_copy_identity_mode before insert on player_match_ratings for each row execute function app.copy_identity_mode('rater_id');

-- The server sets the time: the newest rating comes first, and a date in 2099 would keep it there.
create trigger t50_guard before insert or update on player_match_ratings for each row when (app.is_client())
  execute function app.guard_columns('{"withheld": false}', 'player_id', 'rater_id', 'identity_mode');

-- Recalculates a player's average rating, with one voice per user, whichever matches they rated. Locks the player first, so that concurrent
-- ratings both count.
create function app.recalculate_player_rating() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  rated constant uuid := coalesce(new.player_id, old.player_id);
begin
  perform from public.players where id = rated for no key update;
  update public.players p set career_rating = coalesce(round(voices.mean, 2), 0), rater_count = voices.number
  from (
    select avg(voice.mean) as mean, count(*) as number
    from (select avg(r.rating) as mean from public.player_match_ratings r where r.player_id = rated group by r.rater_id) voice) voices
  where p.id = rated;
  perform app.queue_broadcast('player:' || rated, 'card');
  return null;
end $$;
create trigger recalculate_rating after insert or update or delete on player_match_ratings
  for each row execute function app.recalculate_player_rating();

-- Refuses ratings for a match that the player didn't play. For young players only the event's managers get this error: others could try all
-- matches to find the child.
create function app.refuse_rating_unplayed_match() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.match_id not in (
      select app.matches_of(array(select a.id from public.sport_athletes a where a.player_id = new.player_id)))
    or not app.can_see_career(new.player_id)
      and not app.can_manage_event((select m.event_id from public.sport_matches m where m.id = new.match_id))
  then
    raise exception 'invalid input: they did not play in this match' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t70_refuse_unplayed_match before insert or update on player_match_ratings
  for each row when (app.is_client() and new.match_id is not null) execute function app.refuse_rating_unplayed_match();

-- Keeps the text of a rating removed. The player can remove it, and for children the coach who created the card; the stars stay. Its author
-- can't write another text for this player, because a block doesn't work against an alias.
create function app.keep_rating_text_removed() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.player_match_ratings r
    where r.player_id = new.player_id and r.rater_id = new.rater_id and r.note is null)
  then
    new.note := null;
  end if;
  return new;
end $$;
create trigger t60_keep_text_removed before insert or update on player_match_ratings for each row when (app.is_client())
execute function app.keep_rating_text_removed();

-- Functions

-- Recalculates a user's career figures in one sport. Sports without any entry for this user create no row.
create function recompute_career_stats(p_user_id uuid, p_sport_type text) returns player_career_stats
language plpgsql security definer set search_path = '' as $$
declare
  athletes uuid[] := array(
    select a.id from public.sport_athletes a
    join public.events e on e.id = a.event_id
    left join public.event_sport_config c on c.event_id = a.event_id
    where (a.user_id = p_user_id
        or a.player_id in (select p.id from public.players p where p.user_id = p_user_id))
      and lower(coalesce(nullif(e.sport_type, ''), c.sport_type, e.category)) = lower(p_sport_type));
  figures public.player_career_stats;
begin
  if not app.has_public_stats(p_user_id) then
    return null;
  end if;
  select p_user_id, p_sport_type,
    count(*) filter (where i.event_type in ('goal', 'try')),
    count(*) filter (where i.event_type = 'assist'),
    count(*) filter (where i.event_type = 'yellow_card'),
    count(*) filter (where i.event_type = 'red_card'),
    (select count(*) from app.matches_of(athletes)),
    now()
  into figures.user_id, figures.sport_type, figures.goals, figures.assists, figures.yellow_cards,
    figures.red_cards, figures.matches_count, figures.last_updated
  from public.sport_match_events i where i.athlete_id = any (athletes);

  if cardinality(athletes) = 0 then
    delete from public.player_career_stats s where s.user_id = p_user_id and s.sport_type = p_sport_type;
    return figures;
  end if;
  insert into public.player_career_stats as s
    (user_id, sport_type, goals, assists, yellow_cards, red_cards, matches_count, last_updated)
  values (figures.user_id, figures.sport_type, figures.goals, figures.assists, figures.yellow_cards,
    figures.red_cards, figures.matches_count, figures.last_updated)
  on conflict (user_id, sport_type) do update set
    goals = excluded.goals, assists = excluded.assists, yellow_cards = excluded.yellow_cards,
    red_cards = excluded.red_cards, matches_count = excluded.matches_count, last_updated = excluded.last_updated
  returning s.* into figures;
  return figures;
end $$;

-- Returns a player's ratings by fans, newest first.
create function player_ratings(p_player_id uuid, p_limit integer default 10)
returns table (id uuid, rating numeric, note text, created_at timestamptz, rater jsonb)
language sql stable security definer set search_path = '' as $$
  select r.id, r.rating, r.note, r.created_at,
    app.person_card(r.rater_id, coalesce(r.event_id, app.alias_scope('player', r.player_id)), r.identity_mode, p_at => r.created_at)
  from public.player_match_ratings r
  where r.player_id = p_player_id and (not r.withheld or r.rater_id = auth.uid())
  order by r.created_at desc
  limit least(greatest(p_limit, 0), 100)
$$;

create function app.has_taken_place(p_event events) returns boolean
language sql stable set search_path = '' as $$
  select coalesce(p_event.deleted_at is null and p_event.status = 'published' and app.event_start(p_event) <= now(), false)
$$;

-- Calculates a player's career.
-- - An appearance is a match, or the event where there are none.
-- - An event counts for up to three awards, and nobody scores more than their team.
-- - `was_seen`: three people outside the team attended, and at least half of the events had such guests.
create function app.calculate_career(
  p_player players, out events integer, out apps integer, out wins integer, out goals integer, out assists integer,
  out awards integer, out was_seen boolean
)
language sql stable security definer set search_path = '' as $$
  with athletes as (
    select a.id, a.event_id, a.team_id from public.sport_athletes a where a.player_id = p_player.id
  ), taken as (
    select e.id, e.author_id from public.events e
    where e.id in (
        select g.event_id from public.event_guests g where g.player_id = p_player.id union select a.event_id from athletes a)
      and app.has_taken_place(e)
  ), played as (
    select m.* from public.sport_matches m join taken t on t.id = m.event_id
    where m.id in (select app.matches_of(array(select a.id from athletes a)))
  ), match_stats as (
    select
      least(count(*) filter (where i.event_type in ('goal', 'try')), max(side.score)) as goals,
      least(count(*) filter (where i.event_type = 'assist'), max(side.score)) as assists
    from played m
    join public.sport_match_events i on i.match_id = m.id
    join athletes a on a.id = i.athlete_id
    cross join lateral (select coalesce(case
      when a.id = m.home_athlete_id or coalesce(i.team_id, a.team_id) = m.home_team_id then m.home_score
      when a.id = m.away_athlete_id or coalesce(i.team_id, a.team_id) = m.away_team_id then m.away_score
      else greatest(m.home_score, m.away_score) end, 0) as score) side
    group by m.id
  ), won as (
    select least(count(*), 3) as awards
    from (
      select g.event_id from public.event_guests g where g.player_id = p_player.id and btrim(g.award) <> ''
      union all
      select w.event_id from public.event_awards w
      where w.recipient_user_id = p_player.user_id and w.is_published and app.visible_claimer(p_player.id, w.event_id) is not null) award
    join public.events e on e.id = award.event_id and app.has_taken_place(e)
    group by e.id
  ), outsiders as (
    select t.id as event_id, there.user_id
    from taken t
    cross join lateral (
      select came.user_id
      from (
        select r.user_id from public.event_rsvps r where r.event_id = t.id and r.status = 'going'
        union all select l.user_id from public.live_checkins l where l.event_id = t.id
        union all select c.user_id from public.event_checkins c where c.event_id = t.id) came
      where came.user_id <> t.author_id and came.user_id is distinct from p_player.user_id
        and not exists (select from public.event_roles r where r.event_id = t.id and r.user_id = came.user_id)
      limit 9) there -- three people, each of whom is in all three tables
  )
  select
    (select count(*) from taken)::integer,
    (select coalesce(sum(greatest(1, (select count(*) from played m where m.event_id = t.id))), 0) from taken t)::integer,
    (select count(distinct t.id) from taken t
     join public.event_guests g on g.event_id = t.id and g.player_id = p_player.id and g.placement = 1)::integer,
    (select coalesce(sum(d.goals), 0) from match_stats d)::integer,
    (select coalesce(sum(d.assists), 0) from match_stats d)::integer,
    (select coalesce(sum(w.awards), 0) from won w)::integer,
    (select count(distinct o.user_id) >= 3 and 2 * count(distinct o.event_id) >= (select count(*) from taken) from outsiders o)
$$;

create function app.recalculate_careers(p_players uuid[], p_with_young boolean default false) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.players p where p.id = any (p_players) order by p.id for no key update;
  insert into app.career_update_queue
  select p.id from public.players p where p.id = any (p_players) and p.is_young and not p_with_young
  on conflict do nothing;
  update public.players p set
    career_events = career.events, career_apps = career.apps, career_goals = career.goals, career_assists = career.assists,
    career_awards = career.awards, was_seen = career.was_seen, metrics = jsonb_build_object(
      'shows', career.apps, 'sets', career.apps, 'builds', career.apps, 'wins', career.wins)
  from public.players counted cross join lateral app.calculate_career(counted) career
  where counted.id = any (p_players) and p.id = counted.id and (p_with_young or not counted.is_young);
end $$;

-- Counts new events in careers after their start, and the attendance after their end.
create function app.recalculate_due_careers() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  since constant timestamptz := coalesce(
    (select j.ran_at from app.job_runs j where j.name = 'careers'), now() - interval '1 day');
  young uuid[];
begin
  if app.night_date(since) < app.night_date() then -- it is after 5:00
    young := array(select c.player_id from app.career_update_queue c);
    perform app.recalculate_careers(young, true);
    delete from app.career_update_queue c where c.player_id = any (young);
  end if;
  perform app.recalculate_careers(array(
    select distinct tagged.id
    from public.events e cross join lateral app.player_ids_in_row('events', jsonb_build_object('id', e.id)) tagged (id)
    where e.deleted_at is null and e.event_date between app.local_time(since)::date - 3 and app.today()
      and (app.event_start(e) > since and app.event_start(e) <= now() or app.event_end(e) > since and app.event_end(e) <= now())));
  insert into app.job_runs (name) values ('careers') on conflict (name) do update set ran_at = now();
end $$;

create function remove_rating_note(p_rating_id uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update public.player_match_ratings r set note = null
  where r.id = p_rating_id
    and (app.is_admin() or exists (
      select from public.players p
      where p.id = r.player_id and coalesce(p.user_id, case when p.is_young then p.created_by end) = auth.uid()));
  if not found then
    raise exception 'permission denied: not your card' using errcode = '42501';
  end if;
end $$;

-- Returns the players with the highest value of one figure. Each figure has its own index, so the column's name is part of the query. It
-- comes from a fixed list, never from the caller.
create function search_top_players(
  p_category text default null, p_metric text default 'rating', p_region text default null,
  p_position text default null, p_min_age integer default null, p_max_age integer default null,
  p_sport text default null, p_limit integer default 10
) returns table (
  id uuid, full_name text, known_as text, photo_url text, is_verified boolean, headline text, primary_position text,
  region text, age integer, current_club_name text, career_goals integer, career_assists integer, career_apps integer,
  career_rating numeric, career_events integer, career_awards integer, follower_count integer
)
language plpgsql stable security definer set search_path = '' as $$
declare
  figure constant text := case p_metric
    when 'events' then 'career_events' when 'goals' then 'career_goals' when 'assists' then 'career_assists'
    when 'apps' then 'career_apps' when 'awards' then 'career_awards' when 'followers' then 'follower_count'
    else 'career_rating' end;
begin
  return query execute format($query$
    select p.id, p.full_name, p.known_as, p.photo_url, p.is_verified, p.headline, p.primary_position, p.region,
      born.age, c.name, p.career_goals, p.career_assists, p.career_apps, p.career_rating, p.career_events,
      p.career_awards, p.follower_count
    from public.players p
    left join public.clubs c on c.id = p.current_club_id
    cross join lateral (select case when not p.is_young then app.calculate_age(p.date_of_birth, null, null) end as age) born
    where not p.withheld and ($1 is null or p.category = $1)
      and ($2 is null or strpos(lower(p.region), lower($2)) > 0)
      and ($3 is null or strpos(lower(p.primary_position), lower($3)) > 0)
      and ($4 is null or born.age >= $4)
      and ($5 is null or born.age <= $5)
      and ($6 is null or p.sport_type = $6)
      -- Leave out deleted and removed accounts. Checked one by one in the order of the ranking.
      and (select owner.deleted_at from public.profiles owner where owner.id = p.user_id) is null
    order by p.%I desc, p.%I desc
    limit $7 $query$, case figure when 'career_rating' then 'is_rated' else 'was_seen' end, figure)
  using p_category, p_region, p_position, p_min_age, p_max_age, p_sport, least(greatest(coalesce(p_limit, 10), 1), 100);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function recompute_career_stats, player_ratings, remove_rating_note, search_top_players from public, anon, authenticated;
grant execute on function player_ratings, search_top_players to anon, authenticated, service_role;
grant execute on function recompute_career_stats, remove_rating_note to authenticated, service_role;
