-- Removing users by a moderator's decision, and restoring them.
set search_path = public, extensions;

-- Users removed by a moderator, and what was hidden with them, so that restoring shows exactly that again.
create table app.removed_people (
  user_id uuid primary key references auth.users on delete cascade,
  profile_hidden boolean not null default false,
  events_hidden uuid[] not null default '{}',
  reels_hidden uuid[] not null default '{}',
  names jsonb not null default '{}', -- texts of their clubs and competitions by id, while others see neutral ones
  removed_at timestamptz not null default now()
);

-- Content that a moderator approved. New reports bring it back into the queue, but hide nothing by themselves until it is changed.
create table app.dismissed_reports (
  kind text,
  id uuid,
  hash text, -- the approved version (app.content_hash); null for kinds without one
  checked_at timestamptz not null default now(), -- see app.reopen_reports_of_changed_content
  primary key (kind, id)
);

-- Functions

-- Notifies the guests of a removed user's events through catch_up(), so that the decision can't fail because of it.
create function app.notify_guests_of_removed_host(p_host uuid, p_kind text, p_replaced_kind text) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  coming constant uuid[] := array(
    select e.id from public.events e
    where e.author_id = p_host and e.status = 'published' and e.deleted_at is null and (app.event_end(e) > now()) is not false);
begin
  delete from public.notifications n where n.event_id = any (coming) and n.type = p_replaced_kind;
  delete from app.notification_fanout_queue u where u.subject_id = any (coming);
  insert into app.notification_fanout_queue (subject_id, kind) select id, p_kind from unnest(coming) id;
end $$;

-- Replaces the texts of a removed user's clubs and competitions, which stay for their members, or restores them.
create function app.sync_founder_texts(p_removed app.removed_people, p_is_removed boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  if p_is_removed then
    update app.removed_people r set names = coalesce((
      select jsonb_object_agg(named.id, named.texts) from (
        select c.id, jsonb_build_object('name', c.name, 'short_name', c.short_name, 'bio', c.bio) as texts
        from public.clubs c where c.owner_id = r.user_id
        union all
        select c.id, jsonb_build_object('name', c.name) from public.competitions c where c.organizer_id = r.user_id) named), '{}')
    where r.user_id = p_removed.user_id;
    update public.clubs c set name = 'Club', short_name = null, bio = null where c.owner_id = p_removed.user_id;
    update public.competitions c set name = 'Competition' where c.organizer_id = p_removed.user_id;
  else
    -- A new owner may have changed them.
    update public.clubs c set name = old.texts ->> 'name', short_name = old.texts ->> 'short_name', bio = old.texts ->> 'bio'
    from jsonb_each(p_removed.names) old (id, texts) where c.id = old.id::uuid and c.name = 'Club' and c.bio is null;
    update public.competitions c set name = old.texts ->> 'name'
    from jsonb_each(p_removed.names) old (id, texts) where c.id = old.id::uuid and c.name = 'Competition';
  end if;
end $$;

-- Hides a removed user's events and reels, and stores which ones, so that restoring shows exactly those again.
create function app.hide_events_and_reels(p_user uuid) returns void
language sql volatile security definer set search_path = '' as $$
  with shown_events as (
    update public.events e set auto_hidden = true
    where e.author_id = p_user and e.deleted_at is null and not e.auto_hidden returning e.id
  ), shown_reels as (
    update public.reels r set auto_hidden = true
    where r.user_id = p_user and not r.is_deleted and not r.auto_hidden returning r.id
  )
  update app.removed_people r set events_hidden = r.events_hidden || array(select id from shown_events),
    reels_hidden = r.reels_hidden || array(select id from shown_reels)
  where r.user_id = p_user;
  -- Closes open pages, including those of suspended events: hidden rows aren't sent to live feeds.
  insert into public.event_removals (event_id, by_moderators)
  select e.id, true from public.events e where e.author_id = p_user and e.deleted_at is null
  on conflict do nothing;
$$;

-- Runs regularly: hides what users wrote in the moment of their removal, which its transaction couldn't see.
create function app.hide_late_content_of_removed_users() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  removed_id uuid;
begin
  for removed_id in select r.user_id from app.removed_people r where r.removed_at > now() - interval '10 minutes' loop
    perform app.hide_events_and_reels(removed_id);
    perform app.sync_content_of_removed_user(removed_id, true);
  end loop;
end $$;

-- Removes a user and hides their content. Bans and sessions belong to the sign-in server.
create function app.remove_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  insert into app.removed_people (user_id) select u.id from auth.users u where u.id = p_user on conflict do nothing;
  if not found then
    return;
  end if;
  update auth.users u set banned_until = now() + interval '100 years' where u.id = p_user;
  delete from auth.sessions s where s.user_id = p_user;
  -- Lock the user's events and those with their posts in one order: removing two users at once could deadlock.
  perform from public.profiles p where p.id = p_user for no key update;
  perform from public.events e
  where e.id in (
    select o.id from public.events o where o.author_id = p_user
    union all select c.event_id from public.live_checkins c where c.user_id = p_user
    union all select w.event_id from public.echoes w where w.user_id = p_user)
  order by e.id for no key update;
  with person as (
    update public.profiles p set deleted_at = now() where p.id = p_user and p.deleted_at is null returning p.id
  )
  update app.removed_people r set profile_hidden = exists (select from person) where r.user_id = p_user;
  perform app.hide_events_and_reels(p_user);
  perform app.sync_founder_texts(r, true) from app.removed_people r where r.user_id = p_user;
  perform app.notify_guests_of_removed_host(p_user, 'event_cancelled', 'event_back');
  perform app.sync_content_of_removed_user(p_user, true);
  -- Delete notifications that quote their posts without naming them.
  delete from public.notifications n using public.echoes o
  where o.user_id = p_user and n.event_id = o.event_id and n.subject_id = o.id and n.type = 'echo' and n.actor_id is null;
  delete from public.notifications n using public.event_updates u
  where u.author_id = p_user and n.event_id = u.event_id and n.subject_id = u.id and n.type = 'event_update';
end $$;

create function app.restore_person(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  removed app.removed_people;
begin
  delete from app.removed_people r where r.user_id = p_user returning * into removed;
  if removed.user_id is null then
    return;
  end if;
  update auth.users u set banned_until = null where u.id = p_user;
  -- Users who asked to delete their account stay hidden.
  update public.profiles p set deleted_at = null
  where p.id = p_user and removed.profile_hidden and p.deletion_requested_at is null;
  delete from public.event_removals g using public.events e
  where e.author_id = p_user and e.id = g.event_id and e.deleted_at is null;
  update public.events e set auto_hidden = false where e.id = any (removed.events_hidden);
  update public.reels r set auto_hidden = false where r.id = any (removed.reels_hidden);
  perform app.sync_founder_texts(removed, false);
  perform app.notify_guests_of_removed_host(p_user, 'event_back', 'event_cancelled');
  perform app.sync_content_of_removed_user(p_user, false);
end $$;

-- Replaces removed users as owners of crews, clubs and competitions. After a week, because the removal may be a mistake.
create function app.replace_removed_founders() returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  founder uuid;
begin
  for founder in
    select r.user_id from app.removed_people r
    where r.removed_at < now() - interval '7 days' and (
      exists (select from public.crews c where c.owner_id = r.user_id) or exists (select from public.clubs c where c.owner_id = r.user_id)
      or exists (select from public.competitions c where c.organizer_id = r.user_id))
  loop
    perform app.hand_over_crews(founder);
    perform app.hand_over_clubs(founder);
    perform app.hand_over_competitions(founder);
    update public.crew_members m set role = 'member' from public.crews c
    where m.user_id = founder and m.role = 'owner' and c.id = m.crew_id and c.owner_id <> founder;
    update public.club_memberships m set role = 'player' from public.clubs c
    where m.user_id = founder and m.role = 'owner' and c.id = m.club_id and c.owner_id <> founder;
  end loop;
end $$;

-- Runs daily: stops showing authors to strangers whose last public content is gone, and starts showing those who turned 18.
create function app.sync_public_authors() returns void
language sql volatile security definer set search_path = '' as $$
  update public.profiles p set has_works = false
  where p.has_works and not exists (select from app.public_content_authors w where w.author_id = p.id);
  update public.profiles p set has_works = true
  where not p.has_works and p.deleted_at is null and coalesce(app.calculate_age(p.birth_date, p.age, p.birth_year) >= 18, true)
    and p.id in (select w.author_id from app.public_content_authors w);
$$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
