-- Crews: groups of friends with an owner, members and invitations.
set search_path = public, extensions;

create table crews (
  id uuid primary key default gen_random_uuid(),
  name text not null check (btrim(name) <> ''),
  description text,
  icon text not null default 'account-group',
  color text not null default '#7c3aed' check (color ~ '^#[0-9a-fA-F]{6}$'),
  owner_id uuid not null references profiles on delete cascade,
  created_at timestamptz not null default now()
);
create index on crews (owner_id);

create table crew_members (
  id uuid primary key default gen_random_uuid(),
  crew_id uuid not null references crews on delete cascade,
  user_id uuid not null references profiles on delete cascade,
  role text not null default 'member' check (role in ('owner', 'member')),
  joined_at timestamptz not null default now(),
  unique (crew_id, user_id)
);
create index on crew_members (user_id, joined_at desc);

create table crew_invites (
  id uuid primary key default gen_random_uuid(),
  crew_id uuid not null references crews on delete cascade,
  inviter_id uuid not null references profiles on delete cascade, -- latest sender
  invitee_id uuid not null references profiles on delete cascade,
  status text not null default 'pending' check (status in ('pending', 'accepted', 'declined')),
  created_at timestamptz not null default now(),
  unique (crew_id, invitee_id)
);
create index on crew_invites (invitee_id, status, created_at desc);
create index on crew_invites (inviter_id);
alter publication supabase_realtime add table crew_members, crew_invites;

-- Read and write access

alter table crews enable row level security;
alter table crew_members enable row level security;
alter table crew_invites enable row level security;
revoke all on crews, crew_members, crew_invites from public, anon, authenticated;
grant all on crews, crew_members, crew_invites to service_role;

-- Crews are visible to members and invited users. create_crew creates them.
grant select, update, delete on crews to authenticated;

-- Members can leave; the owner can remove others but not leave. Members whose name the caller can't see aren't listed, except those whom
-- the owner has blocked and may want to remove.
grant select, delete on crew_members to authenticated;

-- Members can invite, also repeatedly. Invited users decline here and accept through accept_crew_invite. Invitations of users whose name
-- the caller can't see are as invisible as their membership.
grant select, insert, update on crew_invites to authenticated;

create policy read on crews for select to authenticated using (id = any ((select app.crew_ids())::uuid[]));
create policy change on crews for update to authenticated using (owner_id = (select auth.uid()));
create policy remove on crews for delete to authenticated using (owner_id = (select auth.uid()));
create policy read on crew_members for select to authenticated using (
  user_id = (select auth.uid()) or (app.is_crew_member(crew_id) and app.can_see_name(user_id))
  or (user_id in (select b.blocked_id from user_blocks b where b.blocker_id = (select auth.uid()))
    and crew_id in (select c.id from crews c where c.owner_id = (select auth.uid()))));
create policy remove on crew_members for delete to authenticated using (
  case when user_id = (select auth.uid()) then role <> 'owner'
  else crew_id in (select c.id from crews c where c.owner_id = (select auth.uid())) end);
create policy signed_in on crew_members as restrictive to authenticated using (not (select app.is_signed_out()));
create policy read on crew_invites for select to authenticated using (
  (select auth.uid()) in (invitee_id, inviter_id) or app.is_crew_member(crew_id) and app.can_see_name(invitee_id));
create policy add on crew_invites for insert to authenticated with check (
  inviter_id = (select auth.uid()) and status = 'pending' and app.is_crew_member(crew_id));
create policy change on crew_invites for update to authenticated
  using (invitee_id = (select auth.uid()) or app.is_crew_member(crew_id))
  with check (
    (invitee_id = (select auth.uid()) and status = 'declined')
    or (inviter_id = (select auth.uid()) and status = 'pending' and app.is_crew_member(crew_id)));
create policy signed_in on crew_invites as restrictive to authenticated using (not (select app.is_signed_out()));

-- Triggers

create trigger t50_guard before update on crews for each row when (app.is_client()) execute function app.guard_columns('{}', 'owner_id');
create trigger t70_check_name before insert or update of name on crews for each row execute function app.check_names('name');
create trigger t70_refuse_unreachable_invitee before insert or update on crew_invites for each row
  when (new.status = 'pending') execute function app.refuse_unreachable_invitee();
create trigger t70_delete_notifications after delete on crew_invites referencing old table as gone
for each statement execute function app.delete_invitation_notification('crew_invite');

-- Keeps a crew's texts once others were invited. The app changes them only by repeating create_crew after a lost response.
create function app.guard_crew_texts() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (select from public.crew_members m where m.crew_id = old.id and m.user_id <> old.owner_id)
    or exists (select from public.crew_invites i where i.crew_id = old.id)
  then
    new.name := old.name;
    new.description := old.description;
    new.icon := old.icon;
  end if;
  return new;
end $$;
create trigger t80_guard_texts before update of name, description, icon on crews for each row when (auth.uid() is not null)
execute function app.guard_crew_texts();

-- Invitations keep their crew and users; declining changes only the status.
create function app.guard_crew_invite() returns trigger
language plpgsql set search_path = '' as $$
begin
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'UPDATE' then
    new.id := old.id;
    new.crew_id := old.crew_id;
    new.invitee_id := old.invitee_id;
    if new.status = 'declined' then
      new.inviter_id := old.inviter_id;
    end if;
  end if;
  -- A repeated invitation within an hour keeps its time, so that it expires and counts as repeated.
  new.created_at := case
    when new.status = 'pending' and (tg_op = 'INSERT' or old.status <> 'pending' or old.inviter_id <> new.inviter_id
      or old.created_at < now() - interval '1 hour') then now()
    else old.created_at end;
  -- Members whose name the inviter can't see can be invited again without an error: it would reveal that they are in the crew. They get no
  -- notification.
  if new.status = 'pending' and app.is_crew_member(new.crew_id) and app.is_crew_member(new.crew_id, new.invitee_id)
    and app.can_see_name(new.invitee_id)
  then
    raise exception 'permission denied: already in the crew' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t50_guard before insert or update on crew_invites for each row execute function app.guard_crew_invite();

-- Deletes another member's invitation if the inviter can't see the invited user's name: the error for a second invitation would reveal the
-- first.
create function app.delete_hidden_invite() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.crew_invites i
  where i.crew_id = new.crew_id and i.invitee_id = new.invitee_id and i.inviter_id <> new.inviter_id
    and not app.can_see_name(new.invitee_id);
  return new;
end $$;
create trigger t70_delete_hidden_invite before insert on crew_invites for each row when (app.is_client())
  execute function app.delete_hidden_invite();

-- Limits invitations to three per stranger, because a crew's or club's name is text that reaches them. Repeating one counts too, since the
-- name may have changed. An upsert is counted by its update.
create function app.limit_invites_to_strangers() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  invite_count integer;
  is_again boolean;
begin
  if app.have_accepted_contact(new.inviter_id, new.invitee_id)
    or exists (select from public.follows f where f.follower_id = new.invitee_id and f.following_id = new.inviter_id)
  then
    return new;
  end if;
  execute format('select count(*) filter (where i.inviter_id = $1 and i.%2$I::text <> $3 and i.status <> ''accepted''),
      count(*) filter (where i.%2$I::text = $3 and (i.status = ''pending'' or %1$L = ''crew_invites'')) > 0
    from public.%1$I i where i.invitee_id = $2', tg_table_name, tg_argv[0])
  into invite_count, is_again using new.inviter_id, new.invitee_id, to_jsonb(new) ->> tg_argv[0];
  -- Withdrawn invitations count, because they caused a notification. The limit includes members of shared crews whose name the inviter
  -- can't see.
  if invite_count >= 3 or (tg_op = 'UPDATE' or not is_again)
    and not (app.can_see_name(new.invitee_id) and app.has_prior_contact(new.invitee_id, new.inviter_id))
    and app.consume_quota(new.inviter_id::text, 'asks ' || new.invitee_id, '30 days') > 3
  then
    raise exception 'permission denied: wait for them to accept' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger t80_limit_strangers before insert on crew_invites for each row when (app.is_client())
  execute function app.limit_invites_to_strangers('crew_id');
create trigger t80_limit_strangers_update before update on crew_invites for each row
  when (app.is_client() and new.status = 'pending' and (old.status <> 'pending' or old.inviter_id <> new.inviter_id
    or old.created_at < now() - interval '1 hour'))
  execute function app.limit_invites_to_strangers('crew_id');

-- Declines invitations across a block between the owner and the invited user. An error would reveal the block to the member who invites:
-- they see a declined invitation, and the invited user gets no notification.
create function app.decline_invite_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.crew_invites i set status = 'declined'
  from public.crews c
  where i.id = new.id and c.id = i.crew_id and app.is_blocked(c.owner_id, i.invitee_id);
  return null;
end $$;
create trigger decline_across_block after insert or update on crew_invites for each row
  when (new.status = 'pending') execute function app.decline_invite_across_block();

-- Deletes open invitations to a former member, and those by a member whom the owner removed.
create function app.delete_invites_of_former_member() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.crew_invites i
  where i.crew_id = old.crew_id and i.status = 'pending'
    and (i.invitee_id = old.user_id or i.inviter_id = old.user_id and old.user_id is distinct from auth.uid());
  return null;
end $$;
create trigger delete_invites after delete on crew_members for each row execute function app.delete_invites_of_former_member();

-- Functions

-- Creates a crew. The client creates its id, so that a repeated call creates no second crew.
create function create_crew(
  p_name text, p_description text default null, p_icon text default null, p_color text default null, p_id uuid default null
) returns crews
language plpgsql security definer set search_path = '' as $$
declare
  crew public.crews;
begin
  if btrim(coalesce(p_name, '')) = '' then
    raise exception 'invalid input: a crew needs a name' using errcode = '22023';
  end if;
  -- A repeated call after a lost response: the form may have been changed since.
  update public.crews c
  set name = btrim(p_name), description = p_description, icon = coalesce(p_icon, c.icon), color = coalesce(p_color, c.color)
  where c.id = p_id and c.owner_id = auth.uid() returning * into crew;
  if found then
    return crew;
  end if;
  insert into public.crews (id, name, description, icon, color, owner_id)
  values (coalesce(p_id, gen_random_uuid()), btrim(p_name), p_description, coalesce(p_icon, 'account-group'),
    coalesce(p_color, '#7c3aed'), auth.uid())
  returning * into crew;
  insert into public.crew_members (crew_id, user_id, role) values (crew.id, auth.uid(), 'owner');
  return crew;
end $$;

create function accept_crew_invite(p_invite_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  joined uuid;
begin
  update public.crew_invites i set status = 'accepted'
  where i.id = p_invite_id and i.invitee_id = auth.uid() and i.status = 'pending'
  returning i.crew_id into joined;
  if joined is null then
    raise exception 'permission denied: no open invitation' using errcode = '42501';
  end if;
  insert into public.crew_members (crew_id, user_id) values (joined, auth.uid()) on conflict do nothing;
  return true;
end $$;

-- Returns users whom a member can invite: followed users who aren't in the crew, latest followed first, optionally filtered by name.
create function crew_candidates(p_crew_id uuid, p_name text default null)
returns table (id uuid, username text, avatar_url text)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
  pattern text := app.search_pattern(p_name);
  with_sign text := app.username_pattern(p_name, '_');
  in_one text := app.username_pattern(p_name, '');
begin
  if not app.is_crew_member(p_crew_id) then
    return;
  end if;
  return query
  select p.id, p.username, p.avatar_url
  from public.follows f
  join public.profiles p on p.id = f.following_id and p.deleted_at is null
  where f.follower_id = auth.uid() and p.id <> all (blocked)
    and (pattern is null or p.username ilike with_sign or p.username ilike in_one or p.display_name ilike pattern)
    and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    and not exists (select from public.crew_members m where m.crew_id = p_crew_id and m.user_id = p.id)
    and app.can_contact(auth.uid(), p.id)
  order by f.created_at desc, f.id
  limit 200;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function create_crew, accept_crew_invite, crew_candidates from public, anon, authenticated;
grant execute on function create_crew, accept_crew_invite, crew_candidates to authenticated, service_role;
