-- Clubs, competitions and talent: who may do what.
set search_path = public, extensions;

revoke all on
  clubs, club_memberships, club_invitations, competitions, seasons, tournament_role_votes, tournament_officials,
  players, player_followers, player_team_spells, player_season_stats, player_career_stats, player_match_ratings,
  event_guests, event_guest_likes, event_awards, event_sport_config, sport_groups, sport_teams, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_league_table, sport_top_performers,
  sport_live_commentary, sport_media, sport_media_likes, sport_event_followers, match_predictions
from public, anon, authenticated;

grant all on
  clubs, club_memberships, club_invitations, competitions, seasons, tournament_role_votes, tournament_officials,
  players, player_followers, player_team_spells, player_season_stats, player_career_stats, player_match_ratings,
  event_guests, event_guest_likes, event_awards, event_sport_config, sport_groups, sport_teams, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_league_table, sport_top_performers,
  sport_live_commentary, sport_media, sport_media_likes, sport_event_followers, match_predictions
to service_role;

-- What everybody may read; the row rules below narrow it.
grant select on
  clubs, club_memberships, competitions, seasons, tournament_role_votes, tournament_officials,
  player_team_spells, player_season_stats, player_career_stats,
  event_guests, event_awards, event_sport_config, sport_groups, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_league_table, sport_top_performers,
  sport_live_commentary, sport_media
to anon, authenticated;

-- Children play: who stands in a team is nobody else's business.
grant select (
  id, event_id, club_id, name, short_name, logo_url, color1, color2, player_count, position, group_id, won, drawn, lost, points,
  created_at, updated_at
) on sport_teams to anon, authenticated;

-- What only its owner reads.
grant select on
  club_invitations, player_followers, player_match_ratings, event_guest_likes, sport_media_likes, sport_event_followers,
  match_predictions
to authenticated;

-- A date of birth is nobody else's business, nor are account, photo and region of somebody young.
grant select (
  id, full_name, known_as, category, sport_type, headline, primary_position, nationality, region, photo_url, age,
  claimer_id, is_claimed, metrics, current_club_id, is_verified, career_goals, career_assists, career_apps,
  career_rating, career_events, career_awards, follower_count, created_at, updated_at
) on players to anon, authenticated;

grant insert, update on clubs, club_memberships, players to authenticated;
grant insert, update, delete on
  club_invitations, competitions, seasons, player_followers, player_team_spells, player_match_ratings,
  event_guests, event_guest_likes, event_awards, event_sport_config, sport_groups, sport_teams, sport_athletes,
  sport_matches, sport_match_events, sport_individual_results, sport_top_performers,
  sport_media, sport_media_likes, sport_event_followers
to authenticated;
grant insert, delete on sport_live_commentary to authenticated;

-- The figures of a league table come from the matches alone.
grant insert (id, event_id, team_id, group_id, team_name), update (event_id, team_id, group_id)
on sport_league_table to authenticated;

-- Clubs

alter table clubs enable row level security;
create policy "everybody sees clubs" on clubs for select using (true);
create policy "one founds one's own club" on clubs for insert to authenticated
  with check (owner_id = (select auth.uid()));
create policy "owners edit their club" on clubs for update to authenticated
  using (owner_id = (select auth.uid()));

create trigger a_guard before insert or update on clubs for each row when (app.is_client())
  execute function app.keep_stored('{"is_verified": false, "members_count": 0, "events_count": 0, "trophies_count": 0}', 'owner_id');
create trigger b_name before insert or update of name, short_name on clubs for each row
  execute function app.keep_names('name', 'short_name');

create function app.enrol_club_owner() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.club_memberships (club_id, user_id, role) values (new.id, new.owner_id, 'owner');
  return null;
end $$;
create trigger enrol_owner after insert on clubs for each row execute function app.enrol_club_owner();

-- Members

alter table club_memberships enable row level security;
-- Who hides stands on no roster, and who can't be found on that of their own club alone. Who stands across a block from the owner is
-- there for the two of them alone, until they leave: the owner says what the club is called, and what each is in it.
create function app.stands_on_roster(p_club_id uuid, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_user is not distinct from auth.uid() or app.owns_club(p_club_id)
    or app.shows_name(p_user) and (app.is_found_by(p_user, auth.uid()) or exists (
      select from public.club_memberships own
      where own.club_id = p_club_id and own.user_id = auth.uid() and own.is_active))
      and not exists (select from public.clubs c where c.id = p_club_id and app.is_blocked(c.owner_id, p_user));
end $$;
grant execute on function app.stands_on_roster to anon, authenticated;
create policy "everybody sees rosters" on club_memberships for select using (app.stands_on_roster(club_id, user_id));
-- Everybody else comes in by accepting an invitation.
create policy "owners enter their own club" on club_memberships for insert to authenticated
  with check (user_id = (select auth.uid()) and app.owns_club(club_id));
create policy "owners edit members, members may leave" on club_memberships for update to authenticated
  using (user_id = (select auth.uid()) or app.owns_club(club_id));

-- Who a club's children are, for its owner, who looks after them: their rows are open to whom they follow alone.
create function club_names(p_club_id uuid)
returns table (id uuid, username text, display_name text, avatar_url text, is_verified boolean)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.is_verified
  from public.club_memberships m join public.profiles p on p.id = m.user_id and p.deleted_at is null
  where m.club_id = p_club_id and m.is_active and app.owns_club(p_club_id) and app.is_child(p.id)
    and not app.is_blocked(auth.uid(), p.id) and not app.is_leaving();
end $$;
revoke execute on function club_names from public, anon, authenticated;
grant execute on function club_names to authenticated, service_role;

create function app.guard_membership() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.club_memberships := old;
begin
  if app.owns_club(old.club_id) then
    -- Their clubs are found by membership: without it nobody could run this one again.
    if old.user_id = auth.uid() and old.is_active and not new.is_active then
      raise exception 'permission denied: a club keeps its owner' using errcode = '42501';
    end if;
    new.id := old.id;
    new.club_id := old.club_id;
    new.user_id := old.user_id;
    new.is_active := new.is_active and (old.is_active or old.user_id = auth.uid());
    if old.user_id = auth.uid() or app.may_reach(auth.uid(), old.user_id) then
      return new;
    end if;
    -- Whom they may not write to is called in the club what they were, and can be sent away.
    kept.is_active := new.is_active;
    kept.left_at := new.left_at;
    return kept;
  end if;
  if old.is_active and not new.is_active then
    kept.is_active := false;
    kept.left_at := coalesce(new.left_at, current_date);
  end if;
  return kept;
end $$;
create trigger a_guard before update on club_memberships for each row when (app.is_client())
  execute function app.guard_membership();

-- Whoever has left the app is on no roster. The lock first: whoever joins meanwhile would not be counted.
create function app.count_members(p_clubs uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.clubs c where c.id = any (p_clubs) order by c.id for no key update;
  update public.clubs c set members_count = (
    select count(*) from public.club_memberships m join public.profiles p on p.id = m.user_id and p.deleted_at is null
    where m.club_id = c.id and m.is_active)
  where c.id = any (p_clubs);
end $$;

create function app.count_club_members() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.is_active is distinct from new.is_active then
    perform app.count_members(array[coalesce(new.club_id, old.club_id)]);
  end if;
  return null;
end $$;
create trigger count_members after insert or update or delete on club_memberships
  for each row execute function app.count_club_members();

create function app.count_clubs_of(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.count_members(array(select m.club_id from public.club_memberships m where m.user_id = new.id and m.is_active));
end $$;

-- Invitations

alter table club_invitations enable row level security;
create policy "the invited and the club's owner see an invitation" on club_invitations for select to authenticated
  using ((invitee_id = (select auth.uid()) or app.owns_club(club_id))
    and (not withheld or inviter_id = (select auth.uid())));
create policy "owners invite into their club" on club_invitations for insert to authenticated
  with check (inviter_id = (select auth.uid()) and app.owns_club(club_id) and role <> 'owner');
create policy "the invited answer once and in time" on club_invitations for update to authenticated
  using (invitee_id = (select auth.uid()) and status = 'pending' and expires_at > now())
  with check (invitee_id = (select auth.uid()) and status in ('accepted', 'declined'));
create policy "owners withdraw invitations" on club_invitations for delete to authenticated
  using (app.owns_club(club_id));

create trigger a_guard_insert before insert on club_invitations for each row when (app.is_client())
  execute function app.keep_stored('{"status": "pending", "withheld": false}');
create trigger a_guard_update before update on club_invitations for each row when (app.is_client())
  execute function app.keep_stored('{}', 'club_id', 'inviter_id', 'invitee_id', 'role', 'position', 'message', 'expires_at', 'withheld');

create trigger refuse_unwelcome before insert on club_invitations for each row execute function app.refuse_unwelcome();
create trigger strangers before insert on club_invitations for each row when (app.is_client())
  execute function app.refuse_fourth('club_id');

-- Members need no invitation; one that ran out, or went out of sight with whoever wrote it, makes room for the next.
create function app.clear_old_invitation() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.club_memberships m
             where m.club_id = new.club_id and m.user_id = new.invitee_id and m.is_active) then
    raise exception 'permission denied: already in the club' using errcode = '42501';
  end if;
  delete from public.club_invitations i
  where i.club_id = new.club_id and i.invitee_id = new.invitee_id and i.status = 'pending'
    and (i.expires_at <= now() or i.withheld);
  return new;
end $$;
-- To others "already in the club" would say where somebody trains.
create trigger clear_old before insert on club_invitations for each row when (not app.is_client() or app.owns_club(new.club_id))
  execute function app.clear_old_invitation();

create function app.enrol_invited() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.club_memberships (club_id, user_id, role, position)
  values (new.club_id, new.invitee_id, new.role, new.position)
  on conflict (club_id, user_id) where is_active do nothing;
  return null;
end $$;
create trigger enrol after update on club_invitations
  for each row when (old.status = 'pending' and new.status = 'accepted') execute function app.enrol_invited();

-- Competitions and their officials

alter table competitions enable row level security;
create trigger b_name before insert or update of name on competitions for each row execute function app.keep_names('name');
create policy "everybody sees competitions" on competitions for select using (true);
create policy "organisers run their competition" on competitions for all to authenticated
  using (organizer_id = (select auth.uid()))
  with check (organizer_id = (select auth.uid()));

alter table seasons enable row level security;
create policy "everybody sees seasons" on seasons for select using (true);
create policy "organisers set the seasons" on seasons for all to authenticated
  using (exists (select from competitions c where c.id = competition_id and c.organizer_id = (select auth.uid())))
  with check (exists (select from competitions c where c.id = competition_id and c.organizer_id = (select auth.uid())));

alter table tournament_role_votes enable row level security;
create policy "everybody sees the votes, but not for those who hide" on tournament_role_votes for select
  using (app.shows_name(candidate_id));

alter table tournament_officials enable row level security;
create policy "everybody sees the officials who don't hide" on tournament_officials for select using (app.shows_name(user_id));

-- Talent identities

alter table players enable row level security;
create policy "everybody sees identities" on players for select using (not withheld or author_id = (select auth.uid()));
create policy "one makes an identity, claimed by oneself or by nobody" on players for insert to authenticated
  with check (created_by = (select auth.uid()) and (user_id is null or user_id = (select auth.uid())));
-- Anyone may claim what nobody has claimed; without the claim an edit is the maker's alone.
create policy "claimers edit theirs, makers what is unclaimed" on players for update to authenticated
  using (user_id is null or user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()) or (user_id is null and created_by = (select auth.uid())));

create trigger b_name before insert or update of full_name, known_as on players for each row
  execute function app.keep_names('full_name', 'known_as');
create trigger a_guard before insert or update on players for each row when (app.is_client())
  execute function app.keep_stored(
    '{"is_verified": false, "current_club_id": null, "metrics": {}, "career_goals": 0, "career_assists": 0, "career_apps": 0,
    "career_rating": 0, "career_events": 0, "career_awards": 0, "follower_count": 0, "rater_count": 0, "was_seen": false,
    "withheld": false}', 'created_by');

-- An identity changes hands once: from nobody to the one who claims it. That of somebody young tells its owner where they train and
-- play: it goes to whoever has the same birthday, and didn't change theirs to try. Of a thousand cards some have anybody's, so its maker
-- has to know them too.
create function app.guard_claim() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.user_id is not null or new.user_id is distinct from auth.uid() then
    new.user_id := old.user_id;
  elsif old.is_young and (
    not exists (select from public.profiles p where p.id = auth.uid() and p.birth_date = old.date_of_birth)
    or old.created_by is distinct from auth.uid() and not app.has_let_in(old.created_by, auth.uid())
    -- Who had only named the year has now said the day, and tried none before.
    or exists (
      select from app.former_birthdays f
      where f.user_id = auth.uid() and f.changed_at > now() - interval '30 days'
        and f.birth_date not in (old.date_of_birth, date_trunc('year', old.date_of_birth))))
  then
    raise exception 'permission denied: this card has another birthday than your profile, or its maker does not know you' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger a_guard_claim before update of user_id on players for each row when (app.is_client())
  execute function app.guard_claim();

-- Of the young, others learn the name, the age and the figures.
create function app.set_player_age() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.date_of_birth > app.today() then
    raise exception 'invalid input: this birthday is still to come' using errcode = '22023';
  end if;
  new.age := app.years(new.date_of_birth, null, null);
  new.is_young := coalesce(new.age < 18, false) or app.is_child(new.user_id);
  if new.is_young then
    new.current_club_id := null;
  end if;
  return new;
end $$;
create trigger set_age before insert or update on players for each row execute function app.set_player_age();

alter table player_followers enable row level security;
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

alter table player_match_ratings enable row level security;
create function app.is_own_player(p_player_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.players p where p.id = p_player_id and p.user_id = auth.uid());
end $$;
grant execute on function app.is_own_player to authenticated;
-- Fans are a figure of the board: nobody is their own.
create policy "fans keep their own list" on player_followers for all to authenticated
  using (follower_id = (select auth.uid()))
  with check (follower_id = (select auth.uid()) and not app.is_own_player(player_id));
-- Others' ratings tell who watched a match: player_ratings lists them.
create policy "fans rate, but not themselves" on player_match_ratings for all to authenticated
  using (rater_id = (select auth.uid()))
  with check (
    rater_id = (select auth.uid())
    and not app.is_own_player(player_id));

alter table player_team_spells enable row level security;
-- The clubs and seasons of somebody young lead to where they train.
create function app.shows_career(p_player_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.players p
    where p.id = p_player_id and (not p.is_young or coalesce(p.user_id, p.created_by) = auth.uid()));
end $$;
grant execute on function app.shows_career to anon, authenticated;
-- Anybody founds a club of any name: on a card that somebody has claimed stand those alone that they have been in.
create function app.was_in_club(p_player_id uuid, p_club_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.players p
    where p.id = p_player_id and (p.user_id is null
      or exists (select from public.club_memberships m where m.club_id = p_club_id and m.user_id = p.user_id)));
end $$;
revoke execute on function app.was_in_club from public;
grant execute on function app.was_in_club to authenticated;
create policy "everybody sees careers of adults" on player_team_spells for select using (app.shows_career(player_id));
create policy "clubs record who played for them" on player_team_spells for all to authenticated
  using (app.owns_club(club_id))
  with check (app.owns_club(club_id) and app.shows_career(player_id) and app.was_in_club(player_id, club_id));

alter table player_season_stats enable row level security;
create policy "everybody sees season figures of adults" on player_season_stats for select
  using (app.shows_career(player_id));

alter table player_career_stats enable row level security;
-- Compared with the cards of the young, they would say whose account it is.
create function app.shows_figures(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.shows_name(p_user) and (
    coalesce(p_user = auth.uid(), false)
    or app.follow_each_other(p_user, auth.uid())
    or not exists (select from public.players p where p.user_id = p_user and p.is_young));
end $$;
grant execute on function app.shows_figures to anon, authenticated;
create policy "figures are seen with the name of their player" on player_career_stats for select
  using (app.shows_figures(user_id));
