-- People whom an event tags as guests, and its awards.
set search_path = public, extensions;

-- A performer, player or other guest tagged at an event.
create table event_guests (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  player_id uuid references players on delete set null,
  user_id uuid references profiles on delete set null,  -- the only foreign key to profiles
  guest_name text, -- shown on the page, also after changes to the card
  tags_account boolean not null default false, -- the team chose the account of the card's owner: only such owners are linked
  role text not null default 'guest',
  team_side text check (team_side in ('home','away')),
  club_id uuid references clubs on delete set null,
  added_by uuid default auth.uid() references auth.users on delete set null,
  rating numeric check (rating between 0 and 10),
  placement integer check (placement > 0),
  award text,
  like_count integer not null default 0,
  created_at timestamptz not null default now()
);
create index on event_guests (event_id, created_at);
create unique index on event_guests (player_id, event_id, role);
create index on event_guests (user_id);
create index on event_guests (club_id) where club_id is not null;
create index on event_guests (added_by) where added_by is not null;

create table event_guest_likes (
  id uuid primary key default gen_random_uuid(),
  guest_id uuid not null references event_guests on delete cascade,
  user_id uuid not null default auth.uid() references profiles on delete cascade,
  event_id uuid references events on delete cascade,
  created_at timestamptz not null default now(),
  unique (guest_id, user_id)
);
create index on event_guest_likes (user_id);
create index on event_guest_likes (event_id) where event_id is not null;

create table event_awards (
  id uuid primary key default gen_random_uuid(),
  event_id uuid not null references events on delete cascade,
  created_by uuid default auth.uid() references auth.users on delete set null,
  category text,
  award_label text,
  award_icon text,
  recipient_user_id uuid references profiles on delete set null,  -- the only foreign key to profiles
  recipient_name text,
  recipient_club_id uuid references clubs on delete set null,
  recipient_club_name text,
  stat_value numeric,
  stat_label text,
  season text,
  notes text,
  is_published boolean not null default false,
  published_at timestamptz,
  created_at timestamptz not null default now()
);
create index on event_awards (event_id, created_at);
create index on event_awards (recipient_user_id, created_at desc);
create index on event_awards (recipient_club_id, created_at desc);
create index on event_awards (created_by) where created_by is not null;

-- Read and write access

alter table event_guests enable row level security;
alter table event_guest_likes enable row level security;
alter table event_awards enable row level security;
revoke all on event_guests, event_guest_likes, event_awards from public, anon, authenticated;
grant all on event_guests, event_guest_likes, event_awards to service_role;
grant select on event_guests, event_awards to anon, authenticated;
grant select on event_guest_likes to authenticated;
grant insert, update, delete on event_guests, event_guest_likes, event_awards to authenticated;

-- Young guests are readable only for themselves and the event's team, like rosters: the row says where they will be, and when.
create policy "adult guests are public" on event_guests for select
  using ((player_id is null or app.can_see_career(player_id)) and app.can_see_event(event_id));
create policy "the event's team sees all guests" on event_guests for select to authenticated
  using (user_id = (select auth.uid()) or event_id = any ((select app.team_event_ids())::uuid[]));
create policy "managers tag guests" on event_guests for insert to authenticated
  with check (added_by = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers edit guests" on event_guests for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers remove guests" on event_guests for delete to authenticated
  using (app.can_manage_event(event_id));
create policy "tagged users remove their own name" on event_guests for delete to authenticated
  using (user_id = (select auth.uid()));
create policy "users manage their own likes" on event_guest_likes for all to authenticated
  using (user_id = (select auth.uid()))
  with check (user_id = (select auth.uid()));

-- Returns whether a block with the event's host or the giver hides an award.
-- - Awards tell where a user was, in the host's words, so they are for the winner and the event's team.
-- - Clubs' awards are public. Both disappear with an event that was taken down.
create function app.is_award_hidden_by_block(p_event_id uuid, p_giver uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.events e
    where e.id = p_event_id and array[e.author_id, p_giver] && app.blocked_ids());
end $$;

create policy "winners read their awards, managers drafts too" on event_awards for select
  using (is_published and case
      when recipient_user_id = (select auth.uid()) then not app.is_award_hidden_by_block(event_id, created_by)
        and not exists (select from event_removals r where r.event_id = event_awards.event_id and r.by_moderators)
      else recipient_user_id is null and recipient_club_id is not null
        and exists (select from events e where e.id = event_awards.event_id) end
    or app.can_manage_event(event_id));
create policy "managers give awards" on event_awards for insert to authenticated
  with check (created_by = (select auth.uid()) and app.can_manage_event(event_id));
create policy "managers edit awards" on event_awards for update to authenticated
  using (app.can_manage_event(event_id));
create policy "managers take awards back" on event_awards for delete to authenticated
  using (app.can_manage_event(event_id));

-- Triggers

create trigger t50_guard before insert or update on event_guests for each row when (app.is_client())
  execute function app.guard_columns('{"like_count": 0}', 'event_id', 'player_id', 'user_id', 'added_by', 'tags_account');
create trigger t60_broadcast after insert or delete or update of role, team_side on event_guests
  for each row execute function app.broadcast_change('tagged');
create trigger t40_refuse_blocked_caller before insert on event_guests for each row
  execute function app.refuse_across_block('caller', 'user_id');
create trigger t40_refuse_blocked_host before insert on event_guests for each row
  when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger t40_refuse_blocked_player before insert on event_guests for each row
execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');
create trigger notify_of_performer_leaving before delete on event_guests for each row when (app.is_client() and old.user_id = auth.uid())
execute function app.notify_of_performer_leaving();
create trigger t60_notify_performer_removed before delete on event_guests for each row when (app.is_client())
  execute function app.notify_performer();
create trigger t61_notify_performer after insert on event_guests for each row when (app.is_client()) execute function app.notify_performer();

-- Stores the name that the tagged card has now, and links the card's owner if the team chose that account (`user_id`).
-- - Anybody can claim a card, so tagging the card alone links nobody.
-- - Owners of young players' cards are private: they are linked if the card's maker knows them. Their age alone proves nothing, since the
--   owner of any card can enter another birthday.
create function app.complete_tag() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  card constant public.players := (select p from public.players p where p.id = new.player_id);
begin
  if card.claimer_id is not null and app.can_manage_event(new.event_id) then
    perform app.require_no_block(card.claimer_id, (select e.author_id from public.events e where e.id = new.event_id));
  end if;
  new.tags_account := coalesce(card.user_id = new.user_id
    or card.is_young and card.user_id is not null
      and (card.created_by is null or card.created_by = card.user_id or app.has_prior_contact(card.created_by, card.user_id)), false);
  new.user_id := case when new.tags_account then app.visible_claimer(new.player_id, new.event_id) end;
  new.guest_name := coalesce(nullif(btrim(new.guest_name), ''), (app.name_of_player(new.player_id)).name);
  return new;
end $$;
-- Named to run before the block checks, which need the claimer.
create trigger t20_link_claimer before insert on event_guests for each row when (app.is_client()) execute function app.complete_tag();
create trigger t40_refuse_blocked_club before insert or update of club_id on event_guests for each row
  when (new.club_id is not null and (not app.is_client() or app.can_manage_event(new.event_id)))
  execute function app.refuse_club_across_block('club_id');
create trigger t40_update_careers after insert or delete or update of role, placement, award on event_guests
  for each row execute function app.after_career_data_change();
create trigger count_row after insert or delete on event_guest_likes
  for each row execute function app.update_row_count('event_guests', 'like_count', 'guest_id');
create trigger t50_guard before update on event_guest_likes for each row when (app.is_client())
  execute function app.guard_columns('{}', 'guest_id');
create trigger t20_check_participant before insert on event_guest_likes for each row
  execute function app.check_participant('user_id', 'guest_id', 'guest');

-- Text and time can't be changed: otherwise one award could deliver new messages each day, also to a child who no longer follows the host.
create trigger t50_guard before insert or update on event_awards for each row when (app.is_client())
  execute function app.guard_columns(
    '{"published_at": null}', 'event_id', 'created_by', 'award_label', 'award_icon', 'category', 'stat_label', 'season', 'notes', 'recipient_name',
    'recipient_club_name');
create trigger t40_refuse_blocked_caller before insert on event_awards for each row
execute function app.refuse_across_block('caller', 'recipient_user_id');
create trigger t40_refuse_blocked_caller_update before update of recipient_user_id on event_awards for each row
when (new.recipient_user_id is distinct from old.recipient_user_id) execute function app.refuse_across_block('caller', 'recipient_user_id');
create trigger t40_refuse_blocked_host before insert on event_awards for each row
  when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('recipient_user_id', 'event_id', 'events', 'author_id');
create trigger t40_refuse_blocked_host_update before update of recipient_user_id on event_awards for each row
when (new.recipient_user_id is distinct from old.recipient_user_id)
execute function app.refuse_across_block('recipient_user_id', 'event_id', 'events', 'author_id');
create trigger t70_delete_notifications after delete on event_awards referencing old table as gone
for each statement execute function app.delete_row_notifications('rating');
create trigger t40_refuse_blocked_club before insert or update of recipient_club_id on event_awards for each row
  when (new.recipient_club_id is not null and (not app.is_client() or app.can_manage_event(new.event_id)))
  execute function app.refuse_club_across_block('recipient_club_id');
create trigger t40_update_careers after insert or delete or update of recipient_user_id, is_published on event_awards
  for each row execute function app.after_career_data_change();

-- Limits awards to strangers to three, because the text reaches them; children get none. Strangers neither know the giver nor attend the
-- event. An award to a club counts as one to its owner, unless a member attends.
create function app.limit_awards_to_strangers() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  winner constant uuid := coalesce(new.recipient_user_id, (select c.owner_id from public.clubs c where c.id = new.recipient_club_id));
begin
  if tg_op = 'UPDATE' and (new.recipient_user_id, new.recipient_club_id) is not distinct from (old.recipient_user_id, old.recipient_club_id)
      -- A child can read the award only once it is published, and may have stopped following its author since.
      and not (new.is_published and not old.is_published and app.is_child(winner))
    or winner is null or winner = auth.uid()
    -- For children a shared crew or club isn't enough: any friend can bring others into it.
    or (case when app.is_child(winner) then app.can_contact(auth.uid(), winner) else app.has_prior_contact(winner, auth.uid()) end)
    or exists (select from public.event_rsvps a where a.event_id = new.event_id and a.user_id = winner and a.status in ('going', 'maybe'))
    or new.recipient_user_id is null and exists (
      select from public.club_memberships m join public.event_rsvps a on a.event_id = new.event_id and a.user_id = m.user_id
      where m.club_id = new.recipient_club_id and m.is_active and a.status in ('going', 'maybe'))
  then
    return new;
  elsif app.is_child(winner) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  elsif (select count(*) from public.event_awards w where w.recipient_user_id = winner and w.created_by = auth.uid()) >= 3
    -- Deleted awards count too, because they caused a notification.
    or app.consume_quota(auth.uid()::text, 'awards to ' || winner, '30 days') > 3
  then
    raise exception 'permission denied: they have three awards of yours. Give them more once they have answered the event' using errcode = '42501';
  end if;
  return new;
end $$;

-- Runs only for the event's managers. The policies refuse others, with an error that doesn't reveal RSVPs.
create trigger t80_limit_strangers before insert or update of recipient_user_id, recipient_club_id, is_published on event_awards for each row
when (coalesce(new.recipient_user_id, new.recipient_club_id) is not null and app.is_client() and app.can_manage_event(new.event_id))
execute function app.limit_awards_to_strangers();

-- Stores when an award was first published. Its winner can be notified within an hour of that.
create function app.set_award_published_at() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.published_at := now();
  return new;
end $$;
create trigger t70_set_published_at before insert or update on event_awards for each row when (new.is_published and new.published_at is null)
execute function app.set_award_published_at();

create function app.count_trophies() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform app.recount_club_events(
    case when tg_op <> 'INSERT' then old.recipient_club_id end, case when tg_op <> 'DELETE' then new.recipient_club_id end);
  return null;
end $$;
create trigger count_trophies after insert or delete or update of is_published, recipient_club_id on event_awards
  for each row execute function app.count_trophies();

-- Deletes athletes who compete only because of their tag when the tag is deleted.
create function app.remove_untagged_athlete() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.sport_athletes a
  where a.event_id = old.event_id and a.player_id = old.player_id and a.team_id is null
    and not exists (select from public.sport_match_events i where i.athlete_id = a.id)
    and not exists (select from public.sport_individual_results r where r.athlete_id = a.id)
    and not exists (select from public.sport_matches m where a.id in (m.home_athlete_id, m.away_athlete_id));
  return null;
end $$;
create trigger t70_remove_untagged_athlete after delete on event_guests for each row when (old.role = 'player')
  execute function app.remove_untagged_athlete();

-- Functions

-- Tags a person at an event, in one transaction. New names get a player card, and athletes become competitors. Repeated calls change
-- nothing.
-- - `p_account_id`: the account of the card's owner, if the team means that account.
-- - Each table's policies apply.
create function tag_guest(
  p_id uuid, p_event_id uuid, p_player_id uuid, p_role text, p_team_side text default null,
  p_new_name text default null, p_category text default null, p_sport_type text default null,
  p_account_id uuid default null
) returns void
language plpgsql volatile set search_path = '' as $$
declare
  card record;
begin
  if p_new_name is not null then
    insert into public.players (id, full_name, category, sport_type) values (p_player_id, btrim(p_new_name), p_category, p_sport_type)
    on conflict (id) do nothing;
  end if;
  select named.full_name, named.name into strict card
  from public.players p cross join lateral app.name_of_player(p.id) named where p.id = p_player_id;
  insert into public.event_guests (id, event_id, player_id, user_id, guest_name, role, team_side)
  values (p_id, p_event_id, p_player_id, p_account_id, card.name, p_role, p_team_side)
  on conflict do nothing;
  if not found and not exists (select from public.event_guests g where g.id = p_id) then
    raise exception 'invalid input: % is on the list as % already', card.name, p_role using errcode = '22023';
  end if;
  if p_role = 'player' then
    insert into public.sport_athletes (event_id, player_id, name) values (p_event_id, p_player_id, card.full_name)
    on conflict do nothing;
  end if;
end $$;

-- Returns which guests of an event are under 18, for its team: only the team can see these.
create function young_guests(p_event_id uuid) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select g.id from public.event_guests g join public.players p on p.id = g.player_id
  where g.event_id = p_event_id and p.is_young and p_event_id = any (app.team_event_ids())
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function tag_guest, young_guests from public, anon, authenticated;
grant execute on function tag_guest, young_guests to authenticated, service_role;
grant execute on function app.is_award_hidden_by_block to anon, authenticated;
