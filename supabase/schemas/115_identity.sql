-- Who may see whom: blocks, identity modes (public, celebrity, ghost) and aliases. A table or function that shows people uses one of these:
--   who wrote or did this?             app.person_card for name or alias, app.can_see_name for yes or no
--   which team member entered this?    clients can't read that column; functions add the name with app.visible_name
--   may the caller open their page?    app.can_see_profile
--   where are, were or will they be?   app.can_see_location; in policies app.readable_friend_ids
--   who is or was at an event?         also app.visited_event_ids: only friends, the team and people who were there too get names
--   may this caller see strangers?     not app.is_incognito: to see others at places and in plans, one has to be seen
--   is there a block between them?     app.is_blocked, app.blocked_ids; for the blocker's own pages app.has_blocked_me
--   do many lookups reveal too much?   app.check_lookup_quota
--   may the caller message them?       app.can_contact
-- Counters that change with a user's actions are read from columns that aren't updated in ghost mode, such as profiles.vibe_score.
set search_path = public, extensions;
set check_function_bodies = off; -- SQL functions here refer to tables and functions of later files

create function app.is_blocked(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.user_blocks b where b.blocker_id = p_a and b.blocked_id = p_b)
    or exists (select from public.user_blocks b where b.blocker_id = p_b and b.blocked_id = p_a);
end $$;

-- Returns whether the user has blocked the caller. The caller then can't see them at all, while the user who made the block can still find
-- the caller to undo it.
create function app.has_blocked_me(p_user uuid, p_before timestamptz default 'infinity') returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.user_blocks b where b.blocker_id = p_user and b.blocked_id = auth.uid() and b.created_at <= p_before);
end $$;

-- Returns users who have blocked the caller. Lists that must contain everybody, such as a guest list, show them under an alias, because
-- they may have changed their name since.
create function app.blocker_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(select b.blocker_id from public.user_blocks b where b.blocked_id = auth.uid());
end $$;

-- Returns all users with a block between them and the caller, in either direction. For queries over many users.
create function app.blocked_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select b.blocked_id from public.user_blocks b where b.blocker_id = auth.uid()
    union
    select b.blocker_id from public.user_blocks b where b.blocked_id = auth.uid());
end $$;

-- Returns users with whom the caller already has a connection, even if those aren't discoverable: friends, crews, clubs, conversations,
-- guests and hosts. Unaccepted messages by the caller don't count, and accounts scheduled for deletion have no connections.
create function app.connected_user_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
begin
  if me is null or app.is_pending_deletion() then
    return '{}';
  end if;
  return array(
    select mine.following_id from public.follows mine
    join public.follows back on back.follower_id = mine.following_id and back.following_id = me
    where mine.follower_id = me
    union
    -- Everybody can join crews, clubs and events, so children appear here only to their friends. Crews and clubs also leave out members who
    -- aren't publicly named, except the owner.
    select p.id
    from (
      select m.user_id, m.role <> 'owner' from public.crew_members own join public.crew_members m on m.crew_id = own.crew_id
      where own.user_id = me
      union
      select m.user_id, m.role <> 'owner' from public.club_memberships own join public.club_memberships m on m.club_id = own.club_id
      where own.user_id = me and own.is_active and m.is_active
      union
      -- Hosts who aren't publicly named now aren't linked to events that ended more than a day ago: it would reveal their new name.
      select host.id, (e.ends_on < app.today() - 1) is true from public.event_rsvps a
      join public.events e on e.id = a.event_id
      cross join lateral (
        select e.author_id as id
        union all select r.user_id from public.event_roles r where r.event_id = e.id and r.role = 'co_host') host
      where a.user_id = me and a.status in ('going', 'maybe')) part (user_id, may_hide)
    join public.profiles p on p.id = part.user_id
    where app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year), p.id)
      and (not part.may_hide or app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at))
    union
    -- Club owners see their members, except children who don't follow them back: the profile row shows when a member is online (see
    -- club_names).
    select m.user_id
    from public.clubs c join public.club_memberships m on m.club_id = c.id join public.profiles p on p.id = m.user_id
    where c.owner_id = me and m.is_active and (coalesce(app.calculate_age(p.birth_date, p.age, p.birth_year) >= 18, true)
      or exists (select from public.follows f where f.follower_id = p.id and f.following_id = me))
    union
    -- Pending invitations don't connect a child to users whom the child no longer follows.
    select i.inviter_id from public.crew_invites i
    where i.invitee_id = me and i.status = 'pending' and app.can_contact(me, i.inviter_id)
    union
    select i.inviter_id from public.club_invitations i
    where i.invitee_id = me and i.status = 'pending' and app.can_contact(me, i.inviter_id)
    union
    select partner.id from app.chat_partners(me) partner (id)
    cross join lateral (
      select app.calculate_age(p.birth_date, p.age, p.birth_year) as years from public.profiles p where p.id = partner.id offset 0) one
    where (exists (select from public.messages m where m.recipient_id = me and m.sender_id = partner.id)
        or exists (select from public.messages m where m.sender_id = me and m.recipient_id = partner.id and m.request_accepted))
      and (coalesce(one.years >= 18, true)
        or exists (select from public.follows f where f.follower_id = partner.id and f.following_id = me))
    union
    -- Hosts can see a child only on the profile page (app.can_see_profile), since the profile row shows when the child is online.
    -- `offset 0` is a planner fence: profiles are looked up per guest instead of scanning the table.
    select guest.id
    from (select a.user_id, a.event_id from public.event_rsvps a where a.event_id = any (app.team_event_ids())
          order by a.created_at desc limit 5000) a
    join public.events e on e.id = a.event_id
    cross join lateral (
      select p.id, app.calculate_age(p.birth_date, p.age, p.birth_year) as years,
        app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) as is_named
      from public.profiles p where p.id = a.user_id offset 0) guest
    where app.can_see_name_at_age(guest.years, guest.id) and (guest.is_named or (e.ends_on < app.today() - 1) is not true));
end $$;

-- Returns whether a user is shown by name. p_stored_mode is the identity mode stored with a row; the stricter of the two applies.
create function app.is_publicly_named(p_mode text, p_stored_mode text, p_beacon boolean, p_beacon_end timestamptz) returns boolean
language sql stable
return 'ghost' not in (p_mode, coalesce(p_stored_mode, 'public'))
  and ('celebrity' not in (p_mode, coalesce(p_stored_mode, 'public'))
    or (p_beacon and (p_beacon_end is null or p_beacon_end > now())));

-- Returns whether the caller may see who did something, such as a like or a song request. Children are shown to friends only.
create function app.can_see_name(p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_user = auth.uid(), false)
    or (exists (
      select from public.profiles p
      where p.id = p_user and p.deleted_at is null
        and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
        and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year), p.id))
      and not app.is_blocked(p_user, auth.uid()));
end $$;

-- Returns whether the user's location may be shown to others in general.
create function app.is_location_public(p_user uuid, p_mode text default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.profiles p
    where p.id = p_user and p.deleted_at is null and p.share_events
      and app.is_publicly_named(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at));
end $$;

-- Returns whether a user can message or invite another one. Children and users without an age can only be reached by users they follow.
-- Deleted accounts can't be reached, which looks like a block.
create function app.can_contact(p_from uuid, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not app.is_blocked(p_from, p_to)
    and exists (select from public.profiles p where p.id = p_to and p.deleted_at is null)
    and (exists (select from public.follows f where f.follower_id = p_to and f.following_id = p_from) or app.is_adult(p_to));
end $$;

create function app.follow_each_other(p_a uuid, p_b uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.follows f where f.follower_id = p_a and f.following_id = p_b)
    and exists (select from public.follows f where f.follower_id = p_b and f.following_id = p_a)
    and not app.is_pending_deletion();
end $$;

create function app.can_see_name_at_age(p_age integer, p_user uuid) returns boolean
language sql stable
return coalesce(p_age >= 18, true) or app.follow_each_other(p_user, auth.uid());

-- Returns friends (mutual follows) whose RSVPs and Touch Downs the caller may read row by row. Policies call it once per statement. All
-- others are shown by functions that limit how much a caller learns.
create function app.readable_friend_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select p.id from public.follows mine
    join public.follows back on back.follower_id = mine.following_id and back.following_id = mine.follower_id
    join public.profiles p on p.id = mine.following_id
    where mine.follower_id = auth.uid() and p.deleted_at is null and p.share_events and not (select app.is_pending_deletion())
      and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at));
end $$;

-- Returns whether the caller became visible only minutes ago.
create function app.has_just_returned() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from app.returns_to_public r where r.user_id = auth.uid() and r.returned_at > now() - interval '10 minutes');
end $$;

-- Returns whether the caller is in Incognito mode without an active beacon, or was until minutes ago. Of other users' places and plans they
-- see only those of friends: the others couldn't see the caller, and so couldn't block them.
create function app.is_incognito() returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_just_returned() or exists (
    select from public.profiles p
    where p.id = auth.uid() and p.identity_mode = 'celebrity'
      and not app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at));
end $$;

-- Returns whether the viewer may come across this user, for example by location. Undiscoverable users are visible to friends only.
create function app.is_discoverable_by(p_user uuid, p_viewer uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.profiles p where p.id = p_user and p.is_discoverable)
    or app.follow_each_other(p_user, p_viewer);
end $$;

-- Returns whether the caller may know where this user is, was or will be.
create function app.can_see_location(p_user uuid, p_mode text default null) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_user = auth.uid(), false)
    or (app.is_location_public(p_user, p_mode) and app.is_discoverable_by(p_user, auth.uid())
      and not app.is_blocked(p_user, auth.uid()));
end $$;

-- Returns a made-up id that looks like a random uuid. Different scopes give different ids, so that two hosts can't match them.
create function app.derive_pseudonym(p_secret text, p_user uuid, p_scope text) returns uuid
language sql immutable
return overlay(overlay(left(encode(extensions.hmac(p_user::text || ':' || p_scope, p_secret, 'sha256'), 'hex'), 32)
  placing '4' from 13) placing 'a' from 17)::uuid;

create function app.pseudonym(p_user uuid, p_scope text default '') returns uuid
language plpgsql stable security definer set search_path = '' as $$
begin
  return (select app.derive_pseudonym(s.value, p_user, p_scope) from app.secrets s where s.name = 'pseudonyms');
end $$;

-- Returns the scope of an alias for anything but an event, such as a lift or a thread. Clients choose the ids of new rows, so a raw id
-- could equal an event's id and link two aliases.
create function app.alias_scope(p_kind text, p_id uuid) returns uuid
language sql stable security definer set search_path = ''
return app.pseudonym(p_id, 'place of a ' || p_kind);

-- Returns the name for an alias' id. The phones use the same rule.
create function app.ghost_alias(p_id uuid) returns text
language plpgsql immutable security definer set search_path = '' as $$
declare
  total integer := (select sum(ascii(letter)) from regexp_split_to_table(p_id::text, '') letter);
begin
  return (array['Shadow', 'Mystic', 'Phantom', 'Neon', 'Silent', 'Blazing', 'Cosmic', 'Lunar'])[total % 8 + 1]
    || (array['Mover', 'Raroz', 'Ghost', 'Runner', 'Signal', 'Veziz', 'Echo', 'Trace'])[total / 4 % 8 + 1];
end $$;

-- Returns the author's last block before a time, which changes the alias: users who knew the author's name could otherwise follow the alias
-- that replaces it. Ghost aliases ignore blocks, because a change at that time would reveal the author.
create function app.last_block(p_user uuid, p_mode text, p_before timestamptz, out id uuid, out created_at timestamptz)
language plpgsql stable security definer set search_path = '' as $$
begin
  select b.id, b.created_at into id, created_at from public.user_blocks b
  where b.blocker_id = p_user and b.created_at <= p_before and p_mode is distinct from 'ghost'
  order by b.created_at desc, b.id limit 1;
end $$;

-- Returns who wrote or offers something, as the caller may see it: name and picture, or an alias.
-- - p_scope: the place of the alias, an event or app.alias_scope.
-- - p_mode: the identity mode stored with the row.
-- - p_at: the time of writing. What an author writes after blocking somebody gets a new alias.
-- - p_list: separates lists that blocked users see from those they don't, so that aliases can't be matched.
-- - Signed-out users see only hosts by name.
-- - Children are shown to friends only, and so is what they wrote before they turned 18, except their reels (app.reel_card).
create function app.person_card(
  p_user uuid, p_scope uuid, p_mode text default null, p_is_known boolean default false, p_at timestamptz default null,
  p_list text default null)
returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  card jsonb;
  alias uuid;
begin
  select jsonb_build_object('id', p.id, 'username', p.username, 'avatar_url', p.avatar_url, 'writing_style', p.writing_style,
    'is_verified', p.is_verified, 'identity_mode', 'public', 'is_mine', coalesce(p.id = me, false)) into card
  from public.profiles p
  where p.id = p_user and (p_is_known or p.id = me or (
    p.deleted_at is null and app.is_publicly_named(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at)
    and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year, coalesce(p_at, now())), p.id)
    and case when me is null then app.is_public_host(p.id, p_scope) else not app.is_blocked(p.id, me) end));
  if card is not null or p_user is null then
    return card;
  end if;
  -- The alias includes the identity mode, so that it can't be matched with aliases in guest lists or of posts made in public mode.
  alias := app.pseudonym(p_user, concat_ws(':', p_scope, coalesce(p_mode, 'public'), (app.last_block(p_user, p_mode, p_at)).id,
    p_list));
  return jsonb_build_object('id', alias, 'username', app.ghost_alias(alias), 'avatar_url', null, 'writing_style', null,
    'is_verified', false, 'identity_mode', 'ghost', 'is_mine', false);
end $$;

create function app.require_no_block(p_a uuid, p_b uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_blocked(p_a, p_b) then
    raise exception 'permission denied: not possible with this person' using errcode = '42501';
  end if;
end $$;

-- Returns the events that the caller has a "going" RSVP for or touched down at. Called once per statement.
create function app.attended_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select r.event_id from public.event_rsvps r where r.user_id = auth.uid() and r.status = 'going'
    union
    select c.event_id from public.live_checkins c where c.user_id = auth.uid());
end $$;

-- Returns the events whose visitors the caller may see by name: those where the caller touched down with a position, was checked in, or is
-- on the team. At all other events only friends are named. Called once per statement.
-- - A position can be invented, so Touch Downs of newcomers don't count: new accounts cost nothing.
-- - In Incognito mode only the team's events count.
create function app.visited_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.is_incognito() then
    return app.team_event_ids();
  end if;
  return array(
    select c.event_id from public.live_checkins c where c.user_id = auth.uid() and c.is_located and not (select app.is_newcomer(auth.uid()))
    union
    select c.event_id from public.event_checkins c where c.user_id = auth.uid() and c.event_id is not null
    union
    select unnest(app.team_event_ids()));
end $$;

-- Returns the highest age rating that the caller can watch, by their stated age. Without an age, as for signed-out users, it is 13. A
-- birthday changed within the last 30 days still counts (see app.former_birthdays).
create function app.viewer_age_rating() returns integer
language plpgsql stable security definer set search_path = '' as $$
begin
  return greatest(13, (
    select app.calculate_age(greatest(p.birth_date, (
      select max(f.birth_date) from app.former_birthdays f
      where f.user_id = p.id and f.changed_at > now() - interval '30 days')), p.age, p.birth_year)
    from public.profiles p where p.id = auth.uid()));
end $$;

-- Returns whether the event is over for everybody.
create function app.is_event_over(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not exists (select from public.events e where e.id = p_event_id and (app.event_end(e) < now()) is not true);
end $$;

-- Returns whether a reel or comment is shown with its author's name. Content under an alias stays visible across a block, because its
-- disappearance would reveal the author. Content with a name is hidden after its author deletes the account.
create function app.is_author_named(p_user uuid, p_event_id uuid, p_mode text, p_at timestamptz default now()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  -- Until the event is over, its content reveals where the author is. Afterwards the identity mode of that time applies.
  return exists (
    select from public.profiles p
    where p.id = p_user and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year, p_at), p.id)
      and (app.is_publicly_named(p.identity_mode, p_mode, p.is_beacon_active, p.beacon_expires_at)
        or app.is_publicly_named('public', p_mode, p.is_beacon_active, p.beacon_expires_at) and app.is_event_over(p_event_id)));
end $$;

-- Returns whether pictures from an event are hidden from the caller, because an alias doesn't hide a face.
-- - Children's pictures are shown to friends and the event's team only.
-- - Adults' public pictures are hidden until the event is over if the author isn't publicly named now.
-- - Blocks are checked by app.is_picture_hidden_by_block.
create function app.are_pictures_hidden(p_author uuid, p_mode text, p_event_id uuid, p_at timestamptz default now()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event_id is not null and p_author is distinct from auth.uid()
    and (coalesce(p_mode, 'public') = 'public' or app.is_child(p_author, p_at))
    and not app.is_author_named(p_author, p_event_id, p_mode, p_at) and not app.can_moderate_event(p_event_id);
end $$;

-- Returns a user's name as JSON; null if the caller may not see it.
create function app.visible_name(p_user uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('username', p.username) from public.profiles p where p.id = p_user and app.can_see_name(p.id)
$$;

-- Returns user ids as an organiser may see them: the real id, or a pseudonym for this organiser if the user's location isn't visible to
-- them.
create function app.visitor_ids(p_users uuid[]) returns table (user_id uuid, shown_id uuid)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_generic_plan as $$
declare
  open_people uuid[] := app.visible_location_ids(p_users) || auth.uid(); -- outside the query: the planner would call it too
begin
  return query
  select person, case when o.id is not null then person else app.pseudonym(person, 'visitor of ' || auth.uid()) end
  from unnest(p_users) person left join (select distinct id from unnest(open_people) id) o on o.id = person;
end $$;

-- Returns the pseudonym of a visit in ghost mode. It differs for each event, or tonight's name would reveal last week's visit.
create function app.visitor_pseudonym(p_user uuid, p_event_id uuid) returns uuid
language sql stable security definer set search_path = ''
return app.pseudonym(p_user, 'hidden visitor of ' || p_event_id);

-- Returns the users whose posts the caller doesn't see because of a block. Posts under an alias stay visible, in both directions, because
-- their disappearance would reveal the author. Moderators of the event see all posts.
create function app.blocked_post_author_ids(p_event_id uuid) returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  if app.can_moderate_event(p_event_id) then
    return '{}';
  end if;
  return array(
    select p.id from public.user_blocks b join public.profiles p on p.id = b.blocked_id
    where b.blocker_id = auth.uid() and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
      and app.can_see_name_at_age(app.calculate_age(p.birth_date, p.age, p.birth_year), p.id));
end $$;

create function app.is_post_hidden_by_block(p_blocked_ids uuid[], p_author uuid, p_mode text, p_at timestamptz) returns boolean
language sql stable
return p_author = any (p_blocked_ids) and coalesce(p_mode, 'public') = 'public' and not app.has_blocked_me(p_author, p_at)
  and not app.is_child(p_author, p_at);

-- Returns the users whose pictures a block hides from the caller. It hides them in both directions, since an alias hides no face. Pictures
-- taken in ghost mode stay visible: their absence would reveal whose they are.
create function app.blocked_picture_author_ids() returns uuid[]
language sql stable security definer set search_path = ''
return app.blocker_ids() || app.blocked_post_author_ids(null);

create function app.is_picture_hidden_by_block(p_blocked_ids uuid[], p_author uuid, p_mode text, p_event_id uuid, p_at timestamptz)
  returns boolean
language sql stable
return app.are_pictures_hidden(p_author, p_mode, p_event_id, p_at) or coalesce(
  p_author = any (p_blocked_ids) and coalesce(p_mode, 'public') = 'public' and not app.can_moderate_event(p_event_id), false);

-- Returns the author of a chat message; the alias is made of the writer's id in this chat.
-- - In ghost mode the moderator badge is hidden, because an event has few moderators.
-- - Phones filter out blocked authors themselves (is_silenced), since each message goes to all of them.
create function app.chat_author_card(
  p_writer uuid, p_user uuid, p_event_id uuid, p_mode text, p_at timestamptz, p_blocked_ids uuid[]) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
declare
  card jsonb := app.person_card(p_user, p_event_id, p_mode, p_at => p_at);
begin
  if card ->> 'identity_mode' = 'ghost' then
    card := card || jsonb_build_object('id', p_writer, 'username', app.ghost_alias(p_writer));
  end if;
  return card || jsonb_build_object(
    'is_host', card ->> 'identity_mode' = 'public' and exists (
      select from public.events e where e.id = p_event_id and e.author_id = p_user),
    'is_moderator', card ->> 'identity_mode' = 'public' and (
    app.is_public_host(p_user, p_event_id)
    or exists (
      select from public.event_roles r where r.event_id = p_event_id and r.user_id = p_user and r.role = 'moderator')),
    'is_silenced', app.is_post_hidden_by_block(p_blocked_ids, p_user, p_mode, p_at));
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function
  app.is_blocked, app.has_blocked_me, app.blocker_ids, app.blocked_ids, app.connected_user_ids, app.can_see_name, app.can_contact,
  app.readable_friend_ids,
  app.can_see_location, app.attended_event_ids, app.viewer_age_rating, app.is_author_named, app.are_pictures_hidden,
  app.blocked_picture_author_ids, app.is_picture_hidden_by_block
to anon, authenticated;
