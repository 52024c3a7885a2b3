-- Permission checks for policies: may the caller manage this event, read this reel, run this club?
set search_path = public, extensions;

-- Returns whether the caller is the event's author.
create function app.is_event_author(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.events e where e.id = p_event_id and e.author_id = auth.uid());
end $$;

-- Returns whether the caller is the event's author or has one of these roles. Team members whose account is scheduled for deletion have
-- none.
create function app.has_event_role(p_event_id uuid, p_roles text[]) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.events e where e.id = p_event_id and e.author_id = auth.uid())
    or exists (select from public.event_roles r
               where r.event_id = p_event_id and r.user_id = auth.uid() and r.role = any (p_roles) and not app.is_pending_deletion(r.user_id));
end $$;

create function app.can_manage_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_event_role(p_event_id, array['co_host']);
end $$;

create function app.can_moderate_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_event_role(p_event_id, array['co_host', 'moderator']);
end $$;

create function app.can_scan_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return app.has_event_role(p_event_id, array['co_host', 'moderator', 'scanner']);
end $$;

-- Returns whether the user is a host whose name is shown on the event's page.
create function app.is_public_host(p_user uuid, p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.events e where e.id = p_event_id and e.author_id = p_user)
    or exists (select from public.event_roles r where r.event_id = p_event_id and r.user_id = p_user and r.role = 'co_host');
end $$;

create function app.team_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select e.id from public.events e where e.author_id = auth.uid()
    union
    select r.event_id from public.event_roles r where r.user_id = auth.uid() and not app.is_pending_deletion(r.user_id));
end $$;

-- Returns the events whose posts the caller reads as a member of the team. Posts of deleted events are hidden from the team too.
create function app.readable_team_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(select e.id from public.events e where e.id = any (app.team_event_ids()) and e.deleted_at is null);
end $$;

create function app.managed_event_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select e.id from public.events e where e.author_id = auth.uid()
    union
    select r.event_id from public.event_roles r
    where r.user_id = auth.uid() and r.role = 'co_host' and not app.is_pending_deletion(r.user_id));
end $$;

-- Returns whether the caller can read an event's content: not if it was taken down, and only as team member or moderator while it is
-- suspended. Content without an event is always readable.
create function app.can_see_event(p_event_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_event_id is null or exists (
    select from public.events e
    where e.id = p_event_id and e.deleted_at is null
      and (not e.auto_hidden or e.id = any (app.team_event_ids()) or app.is_admin()));
end $$;

create function app.can_see_reel(p_reel_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.reels r
    where r.id = p_reel_id
      and (r.user_id = auth.uid() or app.is_admin()
        or app.is_reel_visible(r, app.attended_event_ids(), app.blocked_ids(), app.viewer_age_rating())));
end $$;

create function app.is_crew_member(p_crew_id uuid, p_user uuid default auth.uid()) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.crew_members m where m.crew_id = p_crew_id and m.user_id = p_user);
end $$;

-- Returns the crews that the caller is in or invited to.
create function app.crew_ids() returns uuid[]
language plpgsql stable security definer set search_path = '' as $$
begin
  return array(
    select m.crew_id from public.crew_members m where m.user_id = auth.uid()
    union
    select i.crew_id from public.crew_invites i where i.invitee_id = auth.uid() and i.status = 'pending');
end $$;

create function app.owns_club(p_club_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.clubs c where c.id = p_club_id and c.owner_id = auth.uid());
end $$;

create function app.owns_business(p_business_id text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.business_profiles b where b.id = p_business_id and b.user_id = auth.uid());
end $$;

create function app.is_partner(p_business_id text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.business_profiles own
    join public.business_partnerships p
      on (p.business_id, p.partner_id) in ((own.id, p_business_id), (p_business_id, own.id)) and p.status = 'active'
    where own.user_id = auth.uid());
end $$;

create function app.is_carpool_driver(p_carpool_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.event_carpools c where c.id = p_carpool_id and c.driver_id = auth.uid());
end $$;

create function app.is_own_moment(p_moment_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.event_moments m where m.id = p_moment_id and m.user_id = auth.uid());
end $$;

create function app.is_going(p_event_id uuid, p_user uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.event_rsvps a where a.event_id = p_event_id and a.user_id = p_user and a.status = 'going');
end $$;

create function app.owns_reel(p_reel_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.reels r where r.id = p_reel_id and r.user_id = auth.uid());
end $$;

-- Returns whether the caller can see a story; a shared one only if both its sharer and its author are visible. Undiscoverable users show
-- stories only to followers: a public list would reveal a changed username.
create function app.can_see_story(p_user uuid, p_url text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return not exists (
    select from unnest(array[p_user, nullif(app.file_owner(p_url), p_user)]) teller
    where teller is not null and not (app.can_see_name(teller) and (
      teller is not distinct from auth.uid() or app.is_discoverable_by(teller, auth.uid())
      or exists (select from public.follows f where f.follower_id = auth.uid() and f.following_id = teller))));
end $$;

create function app.is_own_player(p_player_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from public.players p where p.id = p_player_id and p.user_id = auth.uid());
end $$;

-- Returns whether the caller can see a player's clubs and seasons. Only the owner of the card sees a young player's, because they reveal
-- where the player trains.
create function app.can_see_career(p_player_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (
    select from public.players p
    where p.id = p_player_id and (not p.is_young or coalesce(p.user_id, p.created_by) = auth.uid()));
end $$;

-- Returns whether the caller can write an event's matches. Locks the event first: a goal updates its match and then the teams, and removing
-- a team updates its matches, so concurrent writes could deadlock.
create function app.can_manage_matches(p_event_id uuid) returns boolean
language plpgsql volatile security definer set search_path = '' as $$
begin
  if not app.can_manage_event(p_event_id) then
    return false;
  end if;
  perform pg_advisory_xact_lock(hashtextextended('match day ' || p_event_id, 0));
  return true;
end $$;

-- Returns whether a business links to its owner's profile page. Such links must follow a change of username, or the next owner of that name
-- would get the customers.
create function app.is_link_to_profile(p_url text, p_username text) returns boolean
language sql immutable set search_path = ''
return lower(p_url) ~ '^https?://[^/]+/profile/[^/]+$' and lower(split_part(p_url, '/', 5)) = lower(p_username);

create function app.signed_folder(p_prefix text, p_owner uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return (
    select p_prefix || left(encode(extensions.hmac(p_prefix || ':' || p_owner, s.value, 'sha256'), 'hex'), 24)
    from app.secrets s where s.name = 'files');
end $$;

create function app.is_own_folder(p_folder text) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return coalesce(p_folder = app.signed_folder(left(p_folder, 16), auth.uid()), false);
end $$;

-- Returns the user who stored the file at a URL; null if there is none.
create function app.file_owner(p_url text) returns uuid
language plpgsql stable security definer set search_path = '' as $$
declare
  path_parts text[] := regexp_match(p_url, '/storage/v1/object/public/([^/]+)/([^?#]+)');
begin
  return (select o.owner_id::uuid from storage.objects o where o.bucket_id = path_parts[1] and o.name = path_parts[2]);
end $$;

create function app.is_reported(p_kind text, p_id uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return exists (select from app.reported_content_snapshots r where r.kind = p_kind and r.id = p_id);
end $$;

create function app.is_signed_out() returns boolean
language plpgsql stable security definer set search_path = '' as $$
declare
  session constant uuid := auth.jwt() ->> 'session_id';
begin
  return session is not null and not exists (select from auth.sessions s where s.id = session);
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function
  app.is_event_author, app.can_manage_event, app.can_moderate_event, app.can_scan_event, app.team_event_ids, app.readable_team_event_ids,
  app.managed_event_ids, app.can_see_event, app.can_see_reel, app.is_crew_member, app.crew_ids, app.owns_club, app.owns_business, app.is_partner,
  app.can_see_career, app.is_signed_out
to anon, authenticated;
grant execute on function
  app.is_carpool_driver, app.is_own_moment, app.is_going, app.owns_reel, app.can_see_story, app.is_own_player, app.can_manage_matches,
  app.is_own_folder,
  app.is_reported
to authenticated;
