-- What a talent's card may say: figures that the database counts, ratings in which everybody has one voice, and a board that
-- nobody climbs alone.
set search_path = public, extensions;

-- What somebody keeps to themselves of the identity that they may edit.
create function own_player(p_player_id uuid) returns table (date_of_birth date, region text, photo_url text)
language sql stable security definer set search_path = '' as $$
  select p.date_of_birth, p.own_region, p.own_photo_url from public.players p
  where p.id = p_player_id and coalesce(p.user_id, p.created_by) = auth.uid()
$$;

-- The identity that somebody has claimed; while it is young for them and their friends alone.
create function player_of(p_user_id uuid) returns uuid
language sql stable security definer set search_path = '' as $$
  select p.id from public.players p where p.user_id = p_user_id
    and (not p.is_young or p_user_id = auth.uid() or app.follow_each_other(p_user_id, auth.uid()))
$$;

-- Tags at events

-- Whose identity it is, as far as an event's team may know: that of somebody young is known to its maker and their friends alone. Else
-- whoever tags it at an event of their own would read whose account belongs to this child.
create function app.claimer_at(p_player_id uuid, p_event_id uuid) returns uuid
language sql stable security definer set search_path = '' as $$
  select p.user_id from public.players p join public.events e on e.id = p_event_id
  where p.id = p_player_id
    and (not p.is_young or app.hosts(p.created_by, e.id) or app.follow_each_other(p.user_id, e.author_id))
$$;

-- A tag leads to a profile through the identity that this person has claimed, and in no other way.
create function app.set_claimer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.user_id := app.claimer_at(new.player_id, new.event_id);
  return new;
end $$;
-- Their names sort before the guards against blocks, which ask who it is.
create trigger a_a_claimer before insert on event_guests for each row when (app.is_client()) execute function app.set_claimer();
create trigger a_a_claimer before insert or update on sport_athletes for each row when (app.is_client())
  execute function app.set_claimer();

-- Whoever claims an identity is known by it wherever it was tagged, except where a block stands between; who is young, from their
-- 18th birthday on. What they thought of it before was no fan's rating, and they are no fan of their own.
create function app.link_claimed() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  parted constant uuid[] := array(
    select g.id from public.event_guests g join public.events e on e.id = g.event_id
    where g.player_id = new.id and app.claimer_at(new.id, e.id) is not null
      and (app.is_blocked(new.user_id, e.author_id) or app.is_blocked(new.user_id, g.added_by)));
begin
  -- There the name stays as the host wrote it, and leads to nobody: anybody may claim a card, and would take a rival's DJ off the
  -- line-up. That of somebody young goes, since others would read it then.
  if old.user_id is null and not new.is_young then
    update public.event_guests g set player_id = null, guest_name = coalesce(nullif(btrim(old.known_as), ''), old.full_name)
    where g.id = any (parted);
  else
    delete from public.event_guests g where g.id = any (parted);
  end if;
  update public.sport_athletes a set player_id = null from public.events e
  where a.player_id = new.id and e.id = a.event_id and app.claimer_at(new.id, e.id) is not null
    and app.is_blocked(new.user_id, e.author_id);
  update public.event_guests g set user_id = app.claimer_at(new.id, g.event_id) where g.player_id = new.id;
  update public.sport_athletes a set user_id = app.claimer_at(new.id, a.event_id) where a.player_id = new.id;
  delete from public.player_match_ratings r where r.player_id = new.id and r.rater_id = new.user_id;
  delete from public.player_followers f where f.player_id = new.id and f.follower_id = new.user_id;
  perform app.count_careers(array[new.id]);
  return null;
end $$;
create trigger link_claimed after update on players
  for each row when (new.user_id is not null and (old.user_id is null or old.is_young <> new.is_young))
  execute function app.link_claimed();

-- A block ends tags, what a club wrote into the other's career, and what links a club to the other's events. Results of a competition
-- stay, without leading to the person.
create function app.part_in_sport(p_pair uuid[]) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from public.event_guests g using public.events e
  where e.id = g.event_id and g.user_id = any (p_pair)
    and (array[e.author_id, g.added_by] && array_remove(p_pair, g.user_id));
  delete from public.player_team_spells s using public.players p, public.clubs c
  where p.id = s.player_id and c.id = s.club_id and p.user_id = any (p_pair) and c.owner_id = any (array_remove(p_pair, p.user_id));
  update public.sport_athletes a set player_id = null, user_id = null, photo_url = null from public.events e
  where e.id = a.event_id and a.user_id = any (p_pair) and e.author_id = any (array_remove(p_pair, a.user_id));
  update public.sport_teams t set club_id = null from public.events e, public.clubs c
  where e.id = t.event_id and c.id = t.club_id and c.owner_id = any (p_pair)
    and e.author_id = any (array_remove(p_pair, c.owner_id));
  update public.event_awards w set recipient_club_id = null from public.events e, public.clubs c
  where e.id = w.event_id and c.id = w.recipient_club_id and c.owner_id = any (p_pair)
    and (array[e.author_id, w.created_by] && array_remove(p_pair, c.owner_id));
end $$;

-- No club is linked to an event, or given its awards, across a block with the club's owner. Nor by strangers while its owner is a child,
-- who would read on the club's page whatever the event is called: only by whom they follow, by members, and where a member comes.
create function app.refuse_club_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  club constant uuid := to_jsonb(new) ->> tg_argv[0];
  owner constant uuid := (select c.owner_id from public.clubs c where c.id = club);
begin
  if app.is_blocked(owner, auth.uid())
    or app.is_blocked(owner, (select e.author_id from public.events e where e.id = new.event_id))
    or owner <> auth.uid() and (to_jsonb(old) ->> tg_argv[0])::uuid is distinct from club
      and app.is_child(owner) and not app.may_reach(auth.uid(), owner) and not exists (
        select from public.club_memberships m
        where m.club_id = club and m.is_active and (m.user_id = auth.uid() or exists (
          select from public.event_rsvps a
          where a.event_id = new.event_id and a.user_id = m.user_id and a.status in ('going', 'maybe'))))
  then
    raise exception 'permission denied: not possible with this club unless its owner follows you' using errcode = '42501';
  end if;
  return new;
end $$;
-- Others are refused by the row rules alone, which tell nothing of blocks.
create trigger a_block_club before insert or update of club_id on sport_teams for each row
  when (new.club_id is not null and (not app.is_client() or app.can_manage_event(new.event_id)))
  execute function app.refuse_club_across_block('club_id');
create trigger a_block_club before insert or update of club_id on event_guests for each row
  when (new.club_id is not null and (not app.is_client() or app.can_manage_event(new.event_id)))
  execute function app.refuse_club_across_block('club_id');
create trigger a_block_club before insert or update of recipient_club_id on event_awards for each row
  when (new.recipient_club_id is not null and (not app.is_client() or app.can_manage_event(new.event_id)))
  execute function app.refuse_club_across_block('recipient_club_id');

-- Tags somebody. A name that is new gets an identity, and who plays competes: all of it or nothing, and once, however often the
-- phone asks. The row rules of each table hold.
create function tag_guest(
  p_id uuid, p_event_id uuid, p_player_id uuid, p_role text, p_team_side text default null,
  p_new_name text default null, p_category text default null, p_sport_type text default null
) returns void
language plpgsql volatile set search_path = '' as $$
declare
  known_as text;
begin
  if p_new_name is not null then
    insert into public.players (id, full_name, category, sport_type) values (p_player_id, btrim(p_new_name), p_category, p_sport_type)
    on conflict (id) do nothing;
  end if;
  select p.full_name into strict known_as from public.players p where p.id = p_player_id;
  insert into public.event_guests (id, event_id, player_id, guest_name, role, team_side)
  values (p_id, p_event_id, p_player_id, known_as, p_role, p_team_side)
  on conflict do nothing;
  if not found and not exists (select from public.event_guests g where g.id = p_id) then
    raise exception 'invalid input: % is on the list as % already', known_as, p_role using errcode = '22023';
  end if;
  if p_role = 'player' then
    insert into public.sport_athletes (event_id, player_id, name) values (p_event_id, p_player_id, known_as)
    on conflict do nothing;
  end if;
end $$;

-- Whoever was a competitor by their tag alone is none without it.
create function app.untag_athlete() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.sport_athletes a
  where a.event_id = old.event_id and a.player_id = old.player_id and a.team_id is null
    and not exists (select from public.sport_match_events i where i.athlete_id = a.id)
    and not exists (select from public.sport_individual_results r where r.athlete_id = a.id)
    and not exists (select from public.sport_matches m where a.id in (m.home_athlete_id, m.away_athlete_id));
  return null;
end $$;
create trigger untag_athlete after delete on event_guests for each row when (old.role = 'player')
  execute function app.untag_athlete();

-- Figures

create function app.took_place(p_event events) returns boolean
language sql stable set search_path = '' as $$
  select coalesce(p_event.deleted_at is null and p_event.status = 'published' and app.event_start(p_event) <= now(), false)
$$;

-- What somebody's events add up to. An appearance is a match, or else the event: a show, a set, a build. An event gives at most
-- three awards, and nobody has scored more than their side. They were seen if three people outside the team came, and somebody
-- to at least half of the events: one good night makes no audience of fifty empty ones.
create function app.career_of(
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
      and app.took_place(e)
  ), played as (
    select m.* from public.sport_matches m join taken t on t.id = m.event_id
    where m.id in (select app.matches_of(array(select a.id from athletes a)))
  ), deeds as (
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
      where w.recipient_user_id = p_player.user_id and w.is_published and app.claimer_at(p_player.id, w.event_id) is not null) award
    join public.events e on e.id = award.event_id and app.took_place(e)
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
      limit 9) there -- three people, each of whom stands in all three tables
  )
  select
    (select count(*) from taken)::integer,
    (select coalesce(sum(greatest(1, (select count(*) from played m where m.event_id = t.id))), 0) from taken t)::integer,
    (select count(distinct t.id) from taken t
     join public.event_guests g on g.event_id = t.id and g.player_id = p_player.id and g.placement = 1)::integer,
    (select coalesce(sum(d.goals), 0) from deeds d)::integer,
    (select coalesce(sum(d.assists), 0) from deeds d)::integer,
    (select coalesce(sum(w.awards), 0) from won w)::integer,
    (select count(distinct o.user_id) >= 3 and 2 * count(distinct o.event_id) >= (select count(*) from taken) from outsiders o)
$$;

-- Everybody reads the figures of the young. One that moved with the first whistle would say at which match a child is just now, so
-- theirs wait for the next morning.
create table app.changed_careers (player_id uuid primary key references players on delete cascade);

create function app.count_careers(p_players uuid[], p_with_young boolean default false) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  perform from public.players p where p.id = any (p_players) order by p.id for no key update;
  insert into app.changed_careers
  select p.id from public.players p where p.id = any (p_players) and p.is_young and not p_with_young
  on conflict do nothing;
  update public.players p set
    career_events = career.events, career_apps = career.apps, career_goals = career.goals, career_assists = career.assists,
    career_awards = career.awards, was_seen = career.was_seen, metrics = jsonb_build_object(
      'shows', career.apps, 'sets', career.apps, 'builds', career.apps, 'wins', career.wins)
  from public.players counted cross join lateral app.career_of(counted) career
  where counted.id = any (p_players) and p.id = counted.id and (p_with_young or not counted.is_young);
end $$;

-- The identities that a row speaks of.
create function app.players_in(p_table text, p_row jsonb) returns setof uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_table
    when 'event_guests', 'sport_athletes' then
      return next (p_row ->> 'player_id')::uuid;
    when 'event_awards' then return query
      select p.id from public.players p where p.user_id = (p_row ->> 'recipient_user_id')::uuid;
    when 'sport_match_events' then return query
      select a.player_id from public.sport_athletes a where a.id = (p_row ->> 'athlete_id')::uuid;
    when 'sport_matches' then return query
      select a.player_id from public.sport_athletes a
      where a.event_id = (p_row ->> 'event_id')::uuid and (
        a.id::text in (p_row ->> 'home_athlete_id', p_row ->> 'away_athlete_id')
        or a.team_id::text in (p_row ->> 'home_team_id', p_row ->> 'away_team_id')
        or exists (
          select from public.sport_match_events i where i.match_id = (p_row ->> 'id')::uuid and i.athlete_id = a.id));
    when 'events' then return query
      select g.player_id from public.event_guests g where g.event_id = (p_row ->> 'id')::uuid
      union select a.player_id from public.sport_athletes a where a.event_id = (p_row ->> 'id')::uuid
      union
      select p.id from public.event_awards w join public.players p on p.user_id = w.recipient_user_id
      where w.event_id = (p_row ->> 'id')::uuid;
  end case;
end $$;

create function app.recount_careers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_careers(array(
    select app.players_in(tg_table_name, to_jsonb(old)) union select app.players_in(tg_table_name, to_jsonb(new))));
  return null;
end $$;
create trigger recount_careers after insert or delete or update of role, placement, award on event_guests
  for each row execute function app.recount_careers();
create trigger recount_careers after insert or delete or update of player_id, team_id on sport_athletes
  for each row execute function app.recount_careers();
create trigger recount_careers after insert or delete or update of recipient_user_id, is_published on event_awards
  for each row execute function app.recount_careers();
create trigger recount_careers after insert or delete or update on sport_match_events
  for each row execute function app.recount_careers();
create trigger recount_careers
  after delete or update of status, home_score, away_score, home_team_id, away_team_id on sport_matches
  for each row execute function app.recount_careers();
create trigger recount_careers after update of status, deleted_at, event_date, event_time on events
  for each row when (
    (old.status, old.deleted_at, old.event_date, old.event_time)
    is distinct from (new.status, new.deleted_at, new.event_date, new.event_time))
  execute function app.recount_careers();

-- An event counts from its first minute, and who came is known after its last.
create function app.count_new_careers() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  since constant timestamptz := coalesce(
    (select j.ran_at from app.job_runs j where j.name = 'careers'), now() - interval '1 day');
  young uuid[];
begin
  if app.night(since) < app.night() then -- it is five in the morning
    young := array(select c.player_id from app.changed_careers c);
    perform app.count_careers(young, true);
    delete from app.changed_careers c where c.player_id = any (young);
  end if;
  perform app.count_careers(array(
    select distinct tagged.id
    from public.events e cross join lateral app.players_in('events', jsonb_build_object('id', e.id)) tagged (id)
    where e.deleted_at is null and e.event_date between app.local_time(since)::date - 3 and app.today()
      and (app.event_start(e) > since and app.event_start(e) <= now() or app.event_end(e) > since and app.event_end(e) <= now())));
  insert into app.job_runs (name) values ('careers') on conflict (name) do update set ran_at = now();
end $$;

-- Ratings

-- Everybody has one voice, whichever matches they rated. The identity is locked first, so that two ratings at once both count.
create function app.rate_player() returns trigger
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
  perform app.note_news('player:' || rated, 'card');
  return null;
end $$;
create trigger average_rating after insert or update or delete on player_match_ratings
  for each row execute function app.rate_player();

-- That a card has been rated, and no more: each open card reads for itself.
create policy player_receive on realtime.messages for select
  using (extension = 'broadcast'
    and exists (select from public.players where id = app.topic_id(realtime.topic(), 'player:')));

-- Where somebody young plays is for those who run the event: else whoever tries all matches finds them.
create function app.refuse_unplayed() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.match_id not in (
      select app.matches_of(array(select a.id from public.sport_athletes a where a.player_id = new.player_id)))
    or not app.shows_career(new.player_id)
      and not app.can_manage_event((select m.event_id from public.sport_matches m where m.id = new.match_id))
  then
    raise exception 'invalid input: they did not play in this match' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger b_played before insert or update on player_match_ratings
  for each row when (app.is_client() and new.match_id is not null) execute function app.refuse_unplayed();
-- The newest stands first: one from 2099 would for good.
create trigger a_guard before insert or update on player_match_ratings for each row when (app.is_client())
  execute function app.keep_stored('{"withheld": false}', 'player_id', 'rater_id', 'identity_mode');

-- Words about somebody can be taken off their card, of a child also by the coach who made it; what was thought of them stays. Whose
-- they were may be hidden, so that no block would end them: they write none there again, about no match either.
create function app.keep_note_removed() returns trigger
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
revoke execute on function app.keep_note_removed from public;
create trigger a_keep_removed before insert or update on player_match_ratings for each row when (app.is_client())
execute function app.keep_note_removed();
create policy "what was taken off a card stays off" on player_match_ratings as restrictive for delete to authenticated
  using (note is not null);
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

-- The board

-- Each figure has an index of its own, so the column is written into the query; it never comes from the caller.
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
    cross join lateral (select app.years(p.date_of_birth, null, null) as age) born
    where not p.withheld and ($1 is null or p.category = $1)
      and ($2 is null or strpos(lower(p.region), lower($2)) > 0)
      and ($3 is null or strpos(lower(p.primary_position), lower($3)) > 0)
      and ($4 is null or born.age >= $4)
      and ($5 is null or born.age <= $5)
      and ($6 is null or p.sport_type = $6)
      -- Nobody who has left the app or was removed. Asked one by one, in the order of the board.
      and (select owner.deleted_at from public.profiles owner where owner.id = p.user_id) is null
    order by p.%I desc, p.%I desc
    limit $7 $query$, case figure when 'career_rating' then 'is_rated' else 'was_seen' end, figure)
  using p_category, p_region, p_position, p_min_age, p_max_age, p_sport, least(greatest(coalesce(p_limit, 10), 1), 100);
end $$;

revoke execute on function own_player, player_of, tag_guest, remove_rating_note, search_top_players from public, anon, authenticated;
grant execute on function own_player, player_of, tag_guest, remove_rating_note, search_top_players to authenticated, service_role;
grant execute on function player_of, search_top_players to anon;
revoke execute on function
  app.claimer_at, app.set_claimer, app.link_claimed, app.part_in_sport, app.refuse_club_across_block, app.untag_athlete, app.took_place, app.career_of,
  app.count_careers, app.players_in, app.recount_careers, app.count_new_careers, app.rate_player, app.refuse_unplayed
from public;
