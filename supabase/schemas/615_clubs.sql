-- Clubs and their members; competitions, seasons and their elected officials.
set search_path = public, extensions;

create table clubs (
  id uuid primary key default gen_random_uuid(),
  owner_id uuid not null default auth.uid() references profiles on delete cascade,
  name text not null check (btrim(name) <> ''),
  short_name text,
  sport_type text,
  category text not null default 'sport',
  city text,
  country text not null default 'ZA',
  bio text,
  logo_url text,
  banner_url text,
  home_ground text,
  contact_email text,
  founded_year integer,
  is_active boolean not null default true,
  is_verified boolean not null default false,
  members_count integer not null default 0,
  events_count integer not null default 0,
  trophies_count integer not null default 0,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index on clubs (owner_id, created_at desc);
create index on clubs using gin (name gin_trgm_ops);

-- A user's membership in a club, current or former.
create table club_memberships (
  id uuid primary key default gen_random_uuid(),
  club_id uuid not null references clubs on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  role text not null default 'player',
  position text,
  display_name text,
  jersey_number text,
  photo_url text,
  season text,
  is_active boolean not null default true,
  joined_at timestamptz not null default now(),
  left_at date
);
create unique index on club_memberships (club_id, user_id) where is_active;
create index on club_memberships (club_id, role, display_name);
create index on club_memberships (user_id, joined_at desc);

create table club_invitations (
  id uuid primary key default gen_random_uuid(),
  club_id uuid not null references clubs on delete cascade,
  inviter_id uuid not null default auth.uid() references profiles on delete cascade,
  invitee_id uuid not null references profiles on delete cascade,
  role text not null default 'player',
  position text,
  message text not null default '',
  status text not null default 'pending' check (status in ('pending','accepted','declined')),
  expires_at timestamptz not null default now() + interval '14 days',
  created_at timestamptz not null default now(),
  withheld boolean not null default false -- true = only its author can read it (app.event_posts)
);
create unique index on club_invitations (club_id, invitee_id) where status = 'pending';
create index on club_invitations (invitee_id, status, created_at desc);
create index on club_invitations (inviter_id);

-- A league or cup.
create table competitions (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> ''),
  sport_type text not null default 'general',
  kind text not null default 'league',
  region text,
  country text not null default 'ZA',
  organizer_id uuid not null default auth.uid() references profiles on delete cascade,
  vote_threshold integer not null default 5,
  created_at timestamptz not null default now()
);
create index on competitions (organizer_id, created_at desc);

create table seasons (
  id uuid primary key default gen_random_uuid(),
  competition_id uuid not null references competitions on delete cascade,
  name text not null,
  is_current boolean not null default false
);
create index on seasons (competition_id);

-- A club's vote for an official of a competition.
create table tournament_role_votes (
  id uuid primary key default gen_random_uuid(),
  competition_id uuid not null references competitions on delete cascade,
  role text not null check (role in ('results_editor','log_keeper','fixtures_manager','disciplinary','head_organizer')),
  candidate_id uuid not null references profiles on delete cascade,
  voter_club_id uuid not null references clubs on delete cascade,
  created_at timestamptz not null default now(),
  unique (competition_id, role, voter_club_id)
);
create index on tournament_role_votes (candidate_id);
create index on tournament_role_votes (voter_club_id);

-- An elected official of a competition, without any rights.
create table tournament_officials (
  id uuid primary key default gen_random_uuid(),
  competition_id uuid not null references competitions on delete cascade,
  role text not null,
  user_id uuid not null references profiles on delete cascade,
  votes_at_election integer not null default 0,
  elected_at timestamptz not null default now(),
  unique (competition_id, role)
);
create index on tournament_officials (user_id);

-- Checked at the end of the transaction: while an organiser's account is deleted, its RSVPs and likes update events before their link to
-- the competition is cleared.
alter table events add foreign key (competition_id) references competitions on delete set null
  deferrable initially deferred;

-- Read and write access

alter table clubs enable row level security;
alter table club_memberships enable row level security;
alter table club_invitations enable row level security;
alter table competitions enable row level security;
alter table seasons enable row level security;
alter table tournament_role_votes enable row level security;
alter table tournament_officials enable row level security;
revoke all on
  clubs, club_memberships, club_invitations, competitions, seasons, tournament_role_votes, tournament_officials
from public, anon, authenticated;
grant all on clubs, club_memberships, club_invitations, competitions, seasons, tournament_role_votes, tournament_officials to service_role;

-- Readable for everybody, within the limits of the policies below.
grant select on clubs, club_memberships, competitions, seasons, tournament_role_votes, tournament_officials to anon, authenticated;

-- The club's owner and the invited user read an invitation.
grant select on club_invitations to authenticated;
grant insert, update on clubs, club_memberships to authenticated;
grant insert, update, delete on club_invitations, competitions, seasons to authenticated;

create policy "clubs are public" on clubs for select using (true);
create policy "users create their own club" on clubs for insert to authenticated
  with check (owner_id = (select auth.uid()));
create policy "owners edit their club" on clubs for update to authenticated
  using (owner_id = (select auth.uid()));

-- Returns whether a member is on a club's public roster.
-- - Members in ghost mode aren't, and undiscoverable ones are listed only for friends and members of the same club.
-- - Across a block with the owner only the two of them see the membership, because the owner chooses the club's name and their role.
create function app.is_on_public_roster(p_club_id uuid, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_user is not distinct from auth.uid() or app.owns_club(p_club_id)
    or app.can_see_name(p_user) and (app.is_discoverable_by(p_user, auth.uid()) or exists (
      select from public.club_memberships own
      where own.club_id = p_club_id and own.user_id = auth.uid() and own.is_active))
      and not exists (select from public.clubs c where c.id = p_club_id and app.is_blocked(c.owner_id, p_user));
end $$;

create policy "rosters are public" on club_memberships for select using (app.is_on_public_roster(club_id, user_id));
-- Others join by accepting an invitation.
create policy "owners join their own club" on club_memberships for insert to authenticated
  with check (user_id = (select auth.uid()) and app.owns_club(club_id));
create policy "owners edit members, members may leave" on club_memberships for update to authenticated
  using (user_id = (select auth.uid()) or app.owns_club(club_id));
create policy "invited users and club owners read invitations" on club_invitations for select to authenticated
  using ((invitee_id = (select auth.uid()) or app.owns_club(club_id))
    and (not withheld or inviter_id = (select auth.uid())));
create policy "owners invite into their club" on club_invitations for insert to authenticated
  with check (inviter_id = (select auth.uid()) and app.owns_club(club_id) and role <> 'owner');
create policy "invited users respond once before the invitation expires" on club_invitations for update to authenticated
  using (invitee_id = (select auth.uid()) and status = 'pending' and expires_at > now())
  with check (invitee_id = (select auth.uid()) and status in ('accepted', 'declined'));
create policy "owners withdraw invitations" on club_invitations for delete to authenticated
  using (app.owns_club(club_id));
create policy "competitions are public" on competitions for select using (true);
create policy "organisers run their competition" on competitions for all to authenticated
  using (organizer_id = (select auth.uid()))
  with check (organizer_id = (select auth.uid()));
create policy "seasons are public" on seasons for select using (true);
create policy "organisers set the seasons" on seasons for all to authenticated
  using (exists (select from competitions c where c.id = competition_id and c.organizer_id = (select auth.uid())))
  with check (exists (select from competitions c where c.id = competition_id and c.organizer_id = (select auth.uid())));
create policy "votes for visible candidates are public" on tournament_role_votes for select
  using (app.can_see_name(candidate_id));
create policy "visible officials are public" on tournament_officials for select using (app.can_see_name(user_id));

-- Triggers

create trigger t50_guard before insert or update on clubs for each row when (app.is_client())
  execute function app.guard_columns('{"is_verified": false, "members_count": 0, "events_count": 0, "trophies_count": 0}', 'owner_id');
create trigger t70_check_name before insert or update of name, short_name on clubs for each row
  execute function app.check_names('name', 'short_name');
create trigger t30_refuse_foreign_pictures after insert or update of banner_url, logo_url on clubs for each row
  execute function app.refuse_foreign_pictures();
create trigger t51_mark_public_author after insert or update of owner_id on clubs for each row
  execute function app.mark_public_author('owner_id');

create trigger t40_refuse_blocked_owner before insert on club_memberships for each row
execute function app.refuse_across_block('user_id', 'club_id', 'clubs', 'owner_id');
create trigger t30_refuse_foreign_pictures after insert or update of photo_url on club_memberships for each row
  execute function app.refuse_foreign_pictures();
create trigger t50_guard_insert before insert on club_invitations for each row when (app.is_client())
  execute function app.guard_columns('{"status": "pending", "withheld": false}');
create trigger t50_guard_update before update on club_invitations for each row when (app.is_client())
  execute function app.guard_columns('{}', 'club_id', 'inviter_id', 'invitee_id', 'role', 'position', 'message', 'expires_at', 'withheld');
create trigger t90_refuse_unreachable_invitee before insert on club_invitations for each row execute function app.refuse_unreachable_invitee();
create trigger t91_limit_strangers before insert on club_invitations for each row when (app.is_client())
  execute function app.limit_invites_to_strangers('club_id');
create trigger t70_delete_notifications after delete on club_invitations referencing old table as gone
for each statement execute function app.delete_invitation_notification('follow');
create trigger t70_check_name before insert or update of name on competitions for each row execute function app.check_names('name');
create trigger t51_mark_public_author after insert or update of organizer_id on competitions for each row
  execute function app.mark_public_author('organizer_id');
create trigger t40_refuse_blocked_owner before insert on tournament_role_votes for each row
execute function app.refuse_across_block('candidate_id', 'voter_club_id', 'clubs', 'owner_id');

create function app.add_owner_to_club() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.club_memberships (club_id, user_id, role) values (new.id, new.owner_id, 'owner');
  return null;
end $$;
create trigger add_owner after insert on clubs for each row execute function app.add_owner_to_club();

create function app.guard_membership() returns trigger
language plpgsql set search_path = '' as $$
declare
  stored public.club_memberships := old;
begin
  if app.owns_club(old.club_id) then
    -- An owner's membership can't end, because their clubs are found by it.
    if old.user_id = auth.uid() and old.is_active and not new.is_active then
      raise exception 'permission denied: a club keeps its owner' using errcode = '42501';
    end if;
    new.id := old.id;
    new.club_id := old.club_id;
    new.user_id := old.user_id;
    new.is_active := new.is_active and (old.is_active or old.user_id = auth.uid());
    if old.user_id = auth.uid() or app.can_contact(auth.uid(), old.user_id) then
      return new;
    end if;
    -- The owner can remove members across a block, but not change their role, which would be a message.
    stored.is_active := new.is_active;
    stored.left_at := new.left_at;
    return stored;
  end if;
  if old.is_active and not new.is_active then
    stored.is_active := false;
    stored.left_at := coalesce(new.left_at, current_date);
  end if;
  return stored;
end $$;
create trigger t50_guard before update on club_memberships for each row when (app.is_client())
  execute function app.guard_membership();

create function app.count_club_members() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if old.is_active is distinct from new.is_active then
    perform app.recount_club_members(array[coalesce(new.club_id, old.club_id)]);
  end if;
  return null;
end $$;
create trigger count_members after insert or update or delete on club_memberships
  for each row execute function app.count_club_members();

-- Deletes an earlier invitation that expired or was withheld, so that a new one can be stored. Members can't be invited.
create function app.delete_old_invitation() returns trigger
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

-- Skips clients who don't own the club: the error "already in the club" would tell them where somebody trains.
create trigger t90_delete_old_invitation before insert on club_invitations for each row when (not app.is_client() or app.owns_club(new.club_id))
  execute function app.delete_old_invitation();

create function app.add_invited_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.club_memberships (club_id, user_id, role, position)
  values (new.club_id, new.invitee_id, new.role, new.position)
  on conflict (club_id, user_id) where is_active do nothing;
  return null;
end $$;
create trigger add_member after update on club_invitations
  for each row when (old.status = 'pending' and new.status = 'accepted') execute function app.add_invited_member();

create function app.count_club_events() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.recount_club_events(
    case when tg_op <> 'INSERT' then old.club_id end, case when tg_op <> 'DELETE' then new.club_id end);
  return null;
end $$;

-- Refuses to link a club to an event, or to give it an award, across a block with its owner. The event's title appears on the club's page,
-- so if the owner is a child only these can do it:
-- - users whom the owner follows,
-- - members of the club, and hosts of events that a member attends.
create function app.refuse_club_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  club constant uuid := to_jsonb(new) ->> tg_argv[0];
  owner constant uuid := (select c.owner_id from public.clubs c where c.id = club);
begin
  if app.is_blocked(owner, auth.uid())
    or app.is_blocked(owner, (select e.author_id from public.events e where e.id = new.event_id))
    or owner <> auth.uid() and (to_jsonb(old) ->> tg_argv[0])::uuid is distinct from club
      and app.is_child(owner) and not app.can_contact(auth.uid(), owner) and not exists (
        select from public.club_memberships m
        where m.club_id = club and m.is_active and (m.user_id = auth.uid() or exists (
          select from public.event_rsvps a
          where a.event_id = new.event_id and a.user_id = m.user_id and a.status in ('going', 'maybe'))))
  then
    raise exception 'permission denied: not possible with this club unless its owner follows you' using errcode = '42501';
  end if;
  return new;
end $$;

-- Functions

-- Returns the names of a club's children for its owner, who looks after them. Other rows are readable only for users whom the child
-- follows.
create function club_names(p_club_id uuid)
returns table (id uuid, username text, display_name text, avatar_url text, is_verified boolean)
language plpgsql stable security definer set search_path = '' as $$
begin
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.is_verified
  from public.club_memberships m join public.profiles p on p.id = m.user_id and p.deleted_at is null
  where m.club_id = p_club_id and m.is_active and app.owns_club(p_club_id) and app.is_child(p.id)
    and not app.is_blocked(auth.uid(), p.id) and not app.is_pending_deletion();
end $$;

-- Counts the active members of clubs; deleted accounts don't count. Locks the clubs first, so that concurrent joins are counted.
create function app.recount_club_members(p_clubs uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.clubs c where c.id = any (p_clubs) order by c.id for no key update;
  update public.clubs c set members_count = (
    select count(*) from public.club_memberships m join public.profiles p on p.id = m.user_id and p.deleted_at is null
    where m.club_id = c.id and m.is_active)
  where c.id = any (p_clubs);
end $$;

create function app.recount_clubs_of_user(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.recount_club_members(array(select m.club_id from public.club_memberships m where m.user_id = new.id and m.is_active));
end $$;

-- Returns whether a player was in a club. Anybody can found a club with any name, so claimed cards show only clubs with a membership.
create function app.was_in_club(p_player_id uuid, p_club_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.players p
    where p.id = p_player_id and (p.user_id is null
      or exists (select from public.club_memberships m where m.club_id = p_club_id and m.user_id = p.user_id)));
end $$;

-- Counts a club's events under a lock. Two teams of one club at an event count once; deleted events, and those cancelled before they were
-- played, don't count.
create function app.recount_club_events(variadic p_clubs uuid[]) returns void
language plpgsql security definer set search_path = '' as $$
declare
  club uuid;
begin
  for club in select distinct c.id from public.clubs c where c.id = any (p_clubs) order by c.id loop
    perform from public.clubs where id = club for no key update;
    update public.clubs
    set events_count = (
      select count(distinct t.event_id) from public.sport_teams t join public.events e on e.id = t.event_id
      where t.club_id = club and e.deleted_at is null and (e.status <> 'cancelled' or t.won + t.drawn + t.lost > 0)),
      trophies_count = (
      select count(*) from public.event_awards w join public.events e on e.id = w.event_id
      where w.recipient_club_id = club and w.is_published and e.deleted_at is null)
    where id = club;
  end loop;
end $$;

create function app.recount_clubs_of_event(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.recount_club_events(variadic array(
    select t.club_id from public.sport_teams t where t.event_id = new.id and t.club_id is not null
    union
    select w.recipient_club_id from public.event_awards w where w.event_id = new.id and w.recipient_club_id is not null));
end $$;

-- Returns whether a club has a team at an event of the competition. Only the event's managers can enter teams.
create function app.is_club_in_competition(p_club uuid, p_competition uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.sport_teams t join public.events e on e.id = t.event_id
    where t.club_id = p_club and e.competition_id = p_competition and e.deleted_at is null);
end $$;

-- Votes for a competition's official. Votes are counted one after the other.
-- - Only clubs that play in the competition elect: anybody can found five clubs.
-- - A user who owns several clubs has one vote: that of the club that voted last.
-- - A tie keeps the holder in office.
create function cast_role_vote(p_competition uuid, p_role text, p_candidate uuid, p_club uuid) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  needed integer;
  holder uuid;
  leader record;
begin
  if not app.owns_club(p_club) then
    raise exception 'permission denied: NOT_TEAM_REP' using errcode = '42501';
  elsif not app.is_club_in_competition(p_club, p_competition) then
    raise exception 'permission denied: NOT_PLAYING' using errcode = '42501';
  end if;
  select coalesce(nullif(greatest(c.vote_threshold, 0), 0), 5) into needed
  from public.competitions c where c.id = p_competition for no key update;
  if not found then
    raise exception 'invalid input: no such competition' using errcode = '22023';
  end if;
  -- Users become candidates by voting for themselves: nobody can be nominated by others.
  if p_candidate is distinct from auth.uid() and not exists (
    select from public.tournament_role_votes v
    where v.competition_id = p_competition and v.role = p_role and v.candidate_id = p_candidate) then
    raise exception 'permission denied: this person is not a candidate' using errcode = '42501';
  end if;

  delete from public.tournament_role_votes v using public.clubs c
  where v.competition_id = p_competition and v.role = p_role
    and c.id = v.voter_club_id and c.owner_id = auth.uid() and c.id <> p_club;
  insert into public.tournament_role_votes as v (competition_id, role, candidate_id, voter_club_id)
  values (p_competition, p_role, p_candidate, p_club)
  on conflict (competition_id, role, voter_club_id)
  do update set candidate_id = excluded.candidate_id, created_at = now() where v.candidate_id <> excluded.candidate_id;

  select o.user_id into holder from public.tournament_officials o
  where o.competition_id = p_competition and o.role = p_role;
  select v.candidate_id, count(*)::integer as votes into leader
  from public.tournament_role_votes v
  where v.competition_id = p_competition and v.role = p_role
  group by v.candidate_id
  order by votes desc, (v.candidate_id = holder) desc nulls last, max(v.created_at)
  limit 1;

  if leader.votes >= needed and leader.candidate_id is distinct from holder then
    insert into public.tournament_officials (competition_id, role, user_id, votes_at_election)
    values (p_competition, p_role, leader.candidate_id, leader.votes)
    on conflict (competition_id, role) do update set
      user_id = excluded.user_id, votes_at_election = excluded.votes_at_election, elected_at = now();
  end if;
  -- A repeated vote after a lost response returns the same result.
  return jsonb_build_object('leader_votes', leader.votes, 'threshold', needed, 'elected', exists (
    select from public.tournament_officials o
    join public.tournament_role_votes v using (competition_id, role)
    where o.competition_id = p_competition and o.role = p_role and o.user_id = p_candidate
      and v.voter_club_id = p_club and v.created_at = o.elected_at));
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function club_names, cast_role_vote from public, anon, authenticated;
grant execute on function club_names, cast_role_vote to authenticated, service_role;
grant execute on function app.is_on_public_roster to anon, authenticated;
grant execute on function app.was_in_club to authenticated;
