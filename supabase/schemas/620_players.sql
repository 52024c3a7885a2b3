-- Players and other talent: a card that anybody can create and its owner can claim, with career and followers.
set search_path = public, extensions;

-- A player, artist, comedian, builder, model, gamer or debater; claimed by a user or not.
create table players (
  id uuid primary key default gen_random_uuid(),
  full_name text not null check (btrim(full_name) <> ''),  -- of young players only the first word, like known_as
  known_as text,
  own_full_name text,  -- as entered: private
  own_known_as text,
  category text,
  sport_type text,
  headline text,
  primary_position text,
  nationality text,
  own_region text,
  own_photo_url text,
  date_of_birth date,  -- private like the two columns above; own_player returns them to users who can edit
  age integer,  -- from date_of_birth; null for young players
  is_young boolean not null default false,  -- under 18
  -- Region and photo as others see them.
  region text generated always as (case when not is_young then own_region end) stored,
  photo_url text generated always as (case when not is_young then own_photo_url end) stored,
  user_id uuid references profiles on delete set null,  -- who claimed it; clients can't read the next two columns
  claimer_id uuid generated always as (case when not is_young then user_id end) stored,
  is_claimed boolean not null generated always as (user_id is not null) stored,
  created_by uuid default auth.uid() references auth.users on delete set null,
  author_id uuid generated always as (coalesce(user_id, created_by)) stored,  -- who is responsible for its text
  metrics jsonb not null default '{}',  -- shows, sets, builds and wins; calculated, like the next columns
  current_club_id uuid references clubs on delete set null,
  is_verified boolean not null default false,
  career_goals integer not null default 0,
  career_assists integer not null default 0,
  career_apps integer not null default 0,
  career_rating numeric not null default 0,
  career_events integer not null default 0,
  career_awards integer not null default 0,
  follower_count integer not null default 0,
  rater_count integer not null default 0,
  was_seen boolean not null default false,  -- people outside the team attended their events
  is_rated boolean not null generated always as (was_seen and rater_count >= 5) stored,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create unique index on players (user_id) where user_id is not null;
create index on players using gin (full_name gin_trgm_ops);
create index on players using gin (known_as gin_trgm_ops);
-- For the ranking: players who entered their own figures come last.
create index on players (category, is_rated desc, career_rating desc);
create index on players (is_rated desc, career_rating desc);
create index on players (was_seen desc, follower_count desc);
create index on players (was_seen desc, career_events desc);
create index on players (was_seen desc, career_goals desc);
create index on players (was_seen desc, career_awards desc);
create index on players (current_club_id);
create index on players (created_by) where created_by is not null;
create index on players (author_id);

create table player_followers (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  follower_id uuid not null default auth.uid() references profiles on delete cascade,
  created_at timestamptz not null default now(),
  unique (player_id, follower_id)
);
create index on player_followers (follower_id);

-- A player's time at a club.
create table player_team_spells (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  club_id uuid references clubs on delete cascade,  -- the club that wrote the entry: only it can remove it
  season_id uuid references seasons on delete set null,
  joined_at date,
  left_at date,
  club_name text,
  position text,
  shirt_number integer,
  is_current boolean not null default false
);
create index on player_team_spells (player_id, joined_at desc);
create index on player_team_spells (club_id) where club_id is not null;
create index on player_team_spells (season_id) where season_id is not null;

-- A player's figures of one season.
create table player_season_stats (
  id uuid primary key default gen_random_uuid(),
  player_id uuid not null references players on delete cascade,
  season_id uuid references seasons on delete set null,
  competition_id uuid references competitions on delete set null,
  club_id uuid references clubs on delete set null,
  appearances integer not null default 0,
  goals integer not null default 0,
  assists integer not null default 0,
  avg_rating numeric,
  updated_at timestamptz not null default now()
);
create index on player_season_stats (player_id, updated_at desc);
create index on player_season_stats (season_id) where season_id is not null;
create index on player_season_stats (competition_id) where competition_id is not null;
create index on player_season_stats (club_id) where club_id is not null;

-- A user's figures per sport, from match incidents.
create table player_career_stats (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references profiles on delete cascade,
  sport_type text not null,
  goals integer not null default 0,
  assists integer not null default 0,
  yellow_cards integer not null default 0,
  red_cards integer not null default 0,
  matches_count integer not null default 0,
  last_updated timestamptz not null default now(),
  unique (user_id, sport_type)
);

-- Read and write access

alter table players enable row level security;
alter table player_followers enable row level security;
alter table player_team_spells enable row level security;
alter table player_season_stats enable row level security;
alter table player_career_stats enable row level security;
revoke all on players, player_followers, player_team_spells, player_season_stats, player_career_stats from public, anon, authenticated;
grant all on players, player_followers, player_team_spells, player_season_stats, player_career_stats to service_role;
grant select on player_team_spells, player_season_stats, player_career_stats to anon, authenticated;
grant select on player_followers to authenticated;

-- Dates of birth are private, and so are account, photo and region of young players.
grant select (
  id, full_name, known_as, category, sport_type, headline, primary_position, nationality, region, photo_url, age,
  claimer_id, is_claimed, metrics, current_club_id, is_verified, career_goals, career_assists, career_apps,
  career_rating, career_events, career_awards, follower_count, created_at, updated_at
) on players to anon, authenticated;
grant insert, update on players to authenticated;
grant insert, update, delete on player_followers, player_team_spells to authenticated;

create policy "players are public" on players for select using (not withheld or author_id = (select auth.uid()));
create policy "users create players that are unclaimed or their own" on players for insert to authenticated
  with check (created_by = (select auth.uid()) and (user_id is null or user_id = (select auth.uid())));
-- Unclaimed players can be claimed by anybody, and edited by their creator.
create policy "claimers edit theirs, makers what is unclaimed" on players for update to authenticated
  using (user_id is null or user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) or (user_id is null and created_by = (select auth.uid())));
-- Followers count in the ranking, so players can't follow themselves.
create policy "users manage their own follows" on player_followers for all to authenticated
  using (follower_id = (select auth.uid()))
  with check (follower_id = (select auth.uid()) and not app.is_own_player(player_id));
create policy "careers of adults are public" on player_team_spells for select using (app.can_see_career(player_id));
create policy "clubs record who played for them" on player_team_spells for all to authenticated
  using (app.owns_club(club_id))
  with check (app.owns_club(club_id) and app.can_see_career(player_id) and app.was_in_club(player_id, club_id));
create policy "season stats of adults are public" on player_season_stats for select
  using (app.can_see_career(player_id));

-- Returns whether a user's figures are public. Not for young players: compared with their card, they would reveal the account.
create function app.has_public_stats(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.can_see_name(p_user) and (
    coalesce(p_user = auth.uid(), false)
    or app.follow_each_other(p_user, auth.uid())
    or not exists (select from public.players p where p.user_id = p_user and p.is_young));
end $$;

create policy "stats are visible with their player" on player_career_stats for select
  using (app.has_public_stats(user_id));

-- Triggers

create trigger t70_check_name before insert or update of full_name, known_as on players for each row
  execute function app.check_names('full_name', 'known_as');
create trigger t50_guard before insert or update on players for each row when (app.is_client())
  execute function app.guard_columns(
    '{"is_verified": false, "current_club_id": null, "metrics": {}, "career_goals": 0, "career_assists": 0, "career_apps": 0,
    "career_rating": 0, "career_events": 0, "career_awards": 0, "follower_count": 0, "rater_count": 0, "was_seen": false,
    "withheld": false}', 'created_by');
create trigger t30_refuse_foreign_pictures after insert or update of own_photo_url on players for each row
  execute function app.refuse_foreign_pictures();
create trigger t51_mark_public_author after insert or update of user_id, is_young on players for each row
  execute function app.mark_public_author('user_id');
create trigger t60_refuse_reported_id before insert on players for each row when (app.is_client())
  execute function app.refuse_reported_id('card');
create trigger queue_file_deletion after delete on players for each row when (old.own_photo_url is not null)
execute function app.queue_file_deletion('own_photo_url', 'author_id');
create trigger queue_file_deletion_update after update of own_photo_url on players for each row
when (old.own_photo_url <> coalesce(new.own_photo_url, '')) execute function app.queue_file_deletion('own_photo_url', 'author_id');
create trigger t40_refuse_blocked_player before insert on player_team_spells for each row
execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');
create trigger t40_refuse_blocked_player_update before update of player_id on player_team_spells for each row
when (new.player_id is distinct from old.player_id) execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');

-- Lets a player be claimed only once. A young player's card shows where they train, so claiming it needs the same birthday, not changed to
-- try it, and contact with the card's creator: any birthday matches some of a thousand cards.
create function app.guard_claim() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.user_id is not null or new.user_id is distinct from auth.uid() then
    new.user_id := old.user_id;
  elsif old.is_young and (
    not exists (select from public.profiles p where p.id = auth.uid() and p.birth_date = old.date_of_birth)
    or old.created_by is distinct from auth.uid() and not app.has_prior_contact(old.created_by, auth.uid())
    -- Adding the day to a birth year is allowed, other changes of the birthday within the last 30 days aren't.
    or exists (
      select from app.former_birthdays f
      where f.user_id = auth.uid() and f.changed_at > now() - interval '30 days'
        and f.birth_date not in (old.date_of_birth, date_trunc('year', old.date_of_birth))))
  then
    raise exception 'permission denied: this card has another birthday than your profile, or its maker does not know you' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t50_guard_claim before update of user_id on players for each row when (app.is_client())
  execute function app.guard_claim();

-- Calculates what is public. Of young players others see only the first word of the name, which may be a shirt number, and their figures.
create function app.set_public_player_data() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  years constant integer := app.calculate_age(new.date_of_birth, null, null);
begin
  if new.date_of_birth > app.today() then
    raise exception 'invalid input: this birthday is still to come' using errcode = '22023';
  end if;
  new.is_young := coalesce(years < 18, false) or app.is_child(new.user_id);
  new.age := case when not new.is_young then years end;
  -- Clients write the public columns: copy changes to the private ones.
  new.own_full_name := case when tg_op = 'UPDATE' and new.full_name = old.full_name then old.own_full_name else new.full_name end;
  new.own_known_as := case when tg_op = 'UPDATE' and new.known_as is not distinct from old.known_as then old.own_known_as
    else new.known_as end;
  new.full_name := case when new.is_young then app.first_word(new.own_full_name) else new.own_full_name end;
  new.known_as := case when new.is_young then app.first_word(new.own_known_as) else new.own_known_as end;
  if new.is_young then
    new.current_club_id := null;
  end if;
  return new;
end $$;
create trigger t90_set_public_data before insert or update on players for each row execute function app.set_public_player_data();

create function app.count_player_followers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op <> 'INSERT' then
    update public.players set follower_count = follower_count - 1 where id = old.player_id;
  end if;
  if tg_op <> 'DELETE' then
    update public.players set follower_count = follower_count + 1 where id = new.player_id;
  end if;
  return null;
end $$;
create trigger count_followers after insert or delete or update of player_id on player_followers
  for each row execute function app.count_player_followers();

-- Links an athlete to the profile that has claimed the player. Clients can't set the link.
create function app.set_claimer() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.user_id := app.visible_claimer(new.player_id, new.event_id);
  return new;
end $$;

-- Links a claimed player to the matches it played, except across a block. Deletes the user's own ratings and follow of the player.
-- - Anybody can claim a card, so a tag is linked only if the event's team chose the owner's account.
-- - Young owners are linked only if the event's host knows them (app.visible_claimer), all others from their 18th birthday on.
create function app.link_claimed_player() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  parted constant uuid[] := array(
    select g.id from public.event_guests g join public.events e on e.id = g.event_id
    where g.player_id = new.id and app.visible_claimer(new.id, e.id) is not null
      and (app.is_blocked(new.user_id, e.author_id) or app.is_blocked(new.user_id, g.added_by)));
begin
  -- The tag keeps the name that the host wrote, without a link: anybody can claim a card, and could remove a rival from the line-up. Young
  -- players' tags are deleted, because others could read them now.
  if old.user_id is null and not new.is_young then
    update public.event_guests g
    set player_id = null, guest_name = coalesce(nullif(btrim(g.guest_name), ''), nullif(btrim(old.known_as), ''), old.full_name)
    where g.id = any (parted);
  else
    delete from public.event_guests g where g.id = any (parted);
  end if;
  update public.sport_athletes a set player_id = null from public.events e
  where a.player_id = new.id and e.id = a.event_id and app.visible_claimer(new.id, e.id) is not null
    and app.is_blocked(new.user_id, e.author_id);
  update public.event_guests g set user_id = app.visible_claimer(new.id, g.event_id) where g.player_id = new.id and g.tags_account;
  update public.sport_athletes a set user_id = app.visible_claimer(new.id, a.event_id) where a.player_id = new.id;
  delete from public.player_match_ratings r where r.player_id = new.id and r.rater_id = new.user_id;
  delete from public.player_followers f where f.player_id = new.id and f.follower_id = new.user_id;
  perform app.recalculate_careers(array[new.id]);
  return null;
end $$;
create trigger t20_link_claimed_player after update on players
  for each row when (new.user_id is not null and (old.user_id is null or old.is_young <> new.is_young))
  execute function app.link_claimed_player();

create function app.after_career_data_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.recalculate_careers(array(
    select app.player_ids_in_row(tg_table_name, to_jsonb(old)) union select app.player_ids_in_row(tg_table_name, to_jsonb(new))));
  return null;
end $$;

-- Functions

create function app.first_word(p_name text) returns text
language sql immutable
return split_part(btrim(p_name), ' ', 1);

-- Returns the private columns of a player for the user who can edit it. The maker of a young player's card that has been claimed gets only
-- name and age.
create function own_player(p_player_id uuid)
returns table (
  full_name text, known_as text, age integer, can_edit boolean, date_of_birth date, region text, photo_url text
)
language sql stable security definer set search_path = '' as $$
  select p.own_full_name, p.own_known_as, app.calculate_age(p.date_of_birth, null, null), editor.here, case
    when editor.here then p.date_of_birth end,
    case when editor.here then p.own_region end, case when editor.here then p.own_photo_url end
  from public.players p
  cross join lateral (select coalesce(p.user_id, p.created_by) = auth.uid() as here) editor
  where p.id = p_player_id and (editor.here or p.is_young and p.created_by = auth.uid())
$$;

-- Searches players by name, claimed ones first, then those with the most events. Young players are found by their whole name only by their
-- owner and maker, who would otherwise create a second card.
create function find_players(p_text text, p_limit integer default 12)
returns table (id uuid, full_name text, known_as text, photo_url text, primary_position text, sport_type text, claimer_id uuid)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me constant uuid := auth.uid();
  pattern constant text := app.search_pattern(p_text);
begin
  return query
  select p.id, case when own.here then p.own_full_name else p.full_name end, case when own.here then p.own_known_as else p.known_as end,
    p.photo_url, p.primary_position, p.sport_type, p.claimer_id
  from public.players p
  cross join lateral (select coalesce(me in (p.user_id, p.created_by), false) as here) own
  where (p.full_name ilike pattern or p.known_as ilike pattern
      or p.user_id = me and p.own_full_name ilike pattern or p.created_by = me and p.own_full_name ilike pattern)
    and (not p.withheld or p.author_id = me)
  order by p.is_claimed desc, p.career_events desc
  limit least(greatest(p_limit, 0), 50);
end $$;

-- Returns a player's whole and usual name for a tag, as the caller may know them.
create function app.name_of_player(p_player_id uuid, out full_name text, out name text)
language sql stable security definer set search_path = '' as $$
  select shown.full_name, coalesce(nullif(btrim(shown.known_as), ''), shown.full_name)
  from public.players p
  cross join lateral (select case when auth.uid() in (p.user_id, p.created_by) then p.own_full_name else p.full_name end as full_name,
    case when auth.uid() in (p.user_id, p.created_by) then p.own_known_as else p.known_as end as known_as) shown
  where p.id = p_player_id
$$;

-- Returns the player that a user has claimed. Young players are returned only to themselves and friends.
create function player_of(p_user_id uuid) returns uuid
language sql stable security definer set search_path = '' as $$
  select p.id from public.players p where p.user_id = p_user_id
    and (not p.is_young or p_user_id = auth.uid() or app.follow_each_other(p_user_id, auth.uid()))
$$;

-- Returns the user who claimed a player, if an event's team may know it. For young players only their creator and friends: otherwise
-- tagging the player at any event would reveal the child's account.
create function app.visible_claimer(p_player_id uuid, p_event_id uuid) returns uuid
language sql stable security definer set search_path = '' as $$
  select p.user_id from public.players p join public.events e on e.id = p_event_id
  where p.id = p_player_id
    and (not p.is_young or app.is_public_host(p.created_by, e.id) or app.follow_each_other(p.user_id, e.author_id))
$$;

-- Ends tags, career entries by the other's club, and links between clubs and events after a block. Results of a competition stay without a
-- link to the user.
create function app.unlink_in_sport(p_pair uuid[]) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  delete from public.event_guests g using public.events e
  where e.id = g.event_id and g.user_id = any (p_pair)
    and (array[e.author_id, g.added_by] && array_remove(p_pair, g.user_id));
  update public.event_guests g set player_id = null from public.events e, public.players p
  where e.id = g.event_id and p.id = g.player_id and p.user_id = any (p_pair) and not g.tags_account
    and (array[e.author_id, g.added_by] && array_remove(p_pair, p.user_id));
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

-- Returns the players that a row refers to.
create function app.player_ids_in_row(p_table text, p_row jsonb) returns setof uuid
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

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function own_player, find_players, player_of from public, anon, authenticated;
grant execute on function player_of to anon, authenticated, service_role;
grant execute on function own_player, find_players to authenticated, service_role;
grant execute on function app.has_public_stats to anon, authenticated;
grant execute on function app.name_of_player to authenticated;
