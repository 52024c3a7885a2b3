-- Deleting an account: what ends, what is handed over and what is erased. Large events outlast their host for some minutes: catch_up() clears
-- them in small steps, so that no guest waits for it.
set search_path = public, extensions;

-- Users whose last "offline" was sent before the jobs last ran. Without a foreign key, so that deleting an account doesn't wait for it.
create table app.last_offline_broadcasts (user_id uuid primary key);

-- Events that were cancelled for accounts pending deletion, so that they can be restored.
create table app.pending_deletions (
  user_id uuid primary key references profiles on delete cascade,
  events uuid[] not null default '{}'
);

-- Accounts without data that replace the senders of deleted accounts in the messages that others received.
create table app.deleted_senders (user_id uuid primary key references auth.users on delete cascade);

-- Functions

-- Keeps the messages that others received from a deleted account in the last 30 days, because they may be threats: a sender could otherwise
-- erase the evidence. Their sender becomes a new account without a name. Users who had blocked the old one don't see the new one either.
create function app.keep_received_messages(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  unnamed constant uuid := gen_random_uuid();
  kept constant uuid[] := array(
    select m.id from public.messages m
    where m.sender_id = p_user and m.created_at > now() - interval '30 days' and m.deleted_at is null and not m.withheld);
begin
  if kept = '{}' then
    return;
  end if;
  -- The hosted platform can't list accounts while one of these columns is null.
  insert into auth.users (id, confirmation_token, recovery_token, email_change_token_new, email_change, raw_user_meta_data)
  values (unnamed, '', '', '', '', jsonb_build_object('username', 'deleted_' || left(unnamed::text, 8)));
  update public.profiles p set deleted_at = now(), is_discoverable = false where p.id = unnamed;
  insert into app.deleted_senders values (unnamed);
  insert into public.user_blocks (blocker_id, blocked_id)
  select b.blocker_id, unnamed from public.user_blocks b
  where b.blocked_id = p_user and exists (select from public.messages m where m.id = any (kept) and m.recipient_id = b.blocker_id);
  update public.messages m set sender_id = unnamed where m.id = any (kept);
  update app.reported_content_snapshots w set author = unnamed where w.kind = 'message' and w.id = any (kept);
end $$;

create function app.delete_kept_messages() returns void
language sql volatile security definer set search_path = '' as $$
  delete from public.messages m using app.deleted_senders d where m.sender_id = d.user_id and m.created_at < now() - interval '30 days';
  delete from auth.users u using app.deleted_senders d
  where u.id = d.user_id and not exists (select from public.messages m where m.sender_id = d.user_id);
$$;

-- Cancels the coming events of a deleted account and notifies their guests.
create function app.cancel_events_of_user(p_user uuid) returns uuid[]
language plpgsql volatile security definer set search_path = '' as $$
declare
  cancelled_ids uuid[];
begin
  delete from public.notifications n using public.events e
  where e.author_id = p_user and n.event_id = e.id and n.type = 'event_back';
  with called_off as (
    update public.events e set status = 'cancelled'
    where e.author_id = p_user and e.status = 'published' and e.deleted_at is null
      and (app.event_end(e) > now()) is not false
    returning e.id
  )
  select coalesce(array_agg(c.id), '{}') into cancelled_ids from called_off c;
  return cancelled_ids;
end $$;

-- Hides the account until it is erased some days later.
create function app.start_account_deletion(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  update public.profiles p set deletion_requested_at = now(), deleted_at = coalesce(p.deleted_at, now()),
    updated_at = now() -- updates the user's other devices
  where p.id = p_user and p.deletion_requested_at is null;
  if found then
    insert into app.pending_deletions (user_id, events) values (p_user, app.cancel_events_of_user(p_user));
  end if;
end $$;

-- Returns whether the current session is new. Other devices' sessions don't prove who holds this one.
create function has_just_signed_in() returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (select from auth.sessions s
    where s.id::text = auth.jwt() ->> 'session_id' and s.user_id = auth.uid() and s.created_at > now() - interval '10 minutes')
$$;

create function request_deletion(p_user_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  perform app.start_account_deletion(p_user_id);
  return exists (select from public.profiles p where p.id = p_user_id and p.deletion_requested_at is not null);
end $$;

-- Restores an account before it is erased, except for bookings, gigs and lifts that were cancelled, and places that others have taken.
-- Guests are notified that the events take place.
create function keep_account(p_user_id uuid) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  event public.events;
begin
  perform app.require_self(p_user_id);
  if app.is_removed() then
    raise exception 'permission denied: this account was removed by a moderator' using errcode = '42501';
  end if;
  update public.profiles p set deletion_requested_at = null, deleted_at = null, updated_at = now()
  where p.id = p_user_id and p.deletion_requested_at is not null;
  for event in
    update public.events e set status = 'published'
    from app.pending_deletions l
    where l.user_id = p_user_id and e.id = any (l.events) and e.status = 'cancelled' and e.deleted_at is null
      and (app.event_end(e) > now()) is not false
    returning e.*
  loop
    delete from public.notifications n where n.event_id = event.id and n.type = 'event_cancelled';
    perform app.notify_guests('event_back', event);
  end loop;
  -- The cancelled night may be over: a repeating event continues after it.
  for event in
    select e.* from app.pending_deletions l join public.events e on e.id = any (l.events)
    where l.user_id = p_user_id and e.is_recurring and e.next_event_id is null and e.status = 'cancelled' and e.deleted_at is null
  loop
    perform app.post_night_after(event);
  end loop;
  delete from app.pending_deletions l where l.user_id = p_user_id;
  return exists (select from public.profiles p where p.id = p_user_id and p.deletion_requested_at is null);
end $$;

-- Hands a crew over to the member who joined first, preferably a publicly named one, because all members see the owner. Crews without other
-- members are deleted.
create function app.hand_over_crews(p_user uuid) returns void
language sql volatile security definer set search_path = '' as $$
  with heirs as (
    select distinct on (m.crew_id) m.id, m.crew_id, m.user_id
    from public.crews c join public.crew_members m on m.crew_id = c.id and m.user_id <> p_user
    join public.profiles p on p.id = m.user_id and p.deleted_at is null
    where c.owner_id = p_user
    order by m.crew_id, app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at) desc, m.joined_at, m.id),
  named as (update public.crew_members m set role = 'owner' from heirs h where m.id = h.id)
  update public.crews c set owner_id = h.user_id from heirs h where c.id = h.crew_id
$$;

-- Hands a club over to a discoverable adult member, because its owner is public. If no such member exists, the club is deleted. The
-- founder's address, pictures and votes are deleted in any case.
create function app.hand_over_clubs(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
begin
  with heirs as (
    select distinct on (m.club_id) m.id, m.club_id, m.user_id
    from public.clubs c join public.club_memberships m on m.club_id = c.id and m.is_active and m.user_id <> p_user
    join public.profiles p on p.id = m.user_id and p.deleted_at is null and p.is_discoverable
      and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    where c.owner_id = p_user and not app.counts_as_child(p.id)
    order by m.club_id, m.joined_at, m.id),
  named as (update public.club_memberships m set role = 'owner' from heirs h where m.id = h.id),
  unsaid as (delete from public.tournament_role_votes v using heirs h where v.voter_club_id = h.club_id)
  update public.clubs c
  set owner_id = h.user_id, contact_email = null,
    logo_url = case when app.file_owner(c.logo_url) is distinct from p_user then c.logo_url end,
    banner_url = case when app.file_owner(c.banner_url) is distinct from p_user then c.banner_url end
  from heirs h where c.id = h.club_id;
end $$;

-- Hands a competition over with its offices and votes: to an elected official, the head organiser first, or to the owner of the club that
-- voted first.
create function app.hand_over_competitions(p_user uuid) returns void
language sql volatile security definer set search_path = '' as $$
  with heirs as (
    select distinct on (c.id) c.id as competition_id, p.id as user_id
    from public.competitions c cross join lateral (
      select o.user_id, case o.role when 'head_organizer' then 1 else 2 end as rank, o.elected_at as since
      from public.tournament_officials o where o.competition_id = c.id
      union all
      select club.owner_id, 3, v.created_at
      from public.tournament_role_votes v join public.clubs club on club.id = v.voter_club_id where v.competition_id = c.id) part
    join public.profiles p on p.id = part.user_id and p.id <> p_user and p.deleted_at is null and p.is_discoverable
      and app.is_publicly_named(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    where c.organizer_id = p_user and not app.counts_as_child(p.id)
    order by c.id, part.rank, part.since, p.id)
  update public.competitions c set organizer_id = h.user_id from heirs h where c.id = h.competition_id
$$;

-- Removes data that isn't deleted with the account. A claimed player would otherwise be free for the next user, with its date of birth.
-- Results of a competition stay without a link to the user.
create function app.erase_personal_data(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  unnamed constant uuid := gen_random_uuid();
begin
  perform app.hand_over_crews(p_user);
  perform app.hand_over_clubs(p_user);
  perform app.hand_over_competitions(p_user);
  -- Delete events before the rows that refer to them are changed: a row changed in the same statement isn't found by its foreign keys.
  delete from public.events e where e.author_id = p_user;
  -- Updates and scores that they gave as a team member belong to the event: its guests and ranking depend on them.
  update public.event_updates u set author_id = e.author_id, media_url = null
  from public.events e where u.author_id = p_user and e.id = u.event_id and not u.withheld;
  update public.sport_live_commentary c set author_id = e.author_id
  from public.events e where c.author_id = p_user and e.id = c.event_id and not c.withheld;
  update public.event_judge_scores s set judge_id = e.author_id, judge_name = 'Judge'
  from public.events e where s.judge_id = p_user and e.id = s.event_id;
  delete from public.event_guests g
  where g.user_id = p_user or g.player_id in (
    select p.id from public.players p where p.user_id = p_user and (g.tags_account or p.is_young));
  update public.sport_athletes a set player_id = null, photo_url = null
  where a.user_id = p_user or a.player_id in (select p.id from public.players p where p.user_id = p_user);
  -- Teams contain a copy of their club's members.
  update public.sport_teams t set players = (
    select coalesce(jsonb_agg(one.player order by one.place), '[]')
    from jsonb_array_elements(t.players) with ordinality one (player, place) where one.player ->> 'id' is distinct from p_user::text)
  where t.players @> jsonb_build_array(jsonb_build_object('id', p_user));
  delete from public.players p where p.user_id = p_user;
  delete from public.event_awards w where w.recipient_user_id = p_user;
  update public.event_playlist_tracks t set dedication = null where t.added_by = p_user;
  delete from public.reports r where r.target_type = 'user' and r.target_id = p_user;
  -- Reports about safety still wait for a moderator, without their author, and hide nothing by themselves.
  update public.reports r set reporter_id = null, gone_as = unnamed, counts = false
  where r.reporter_id = p_user and r.resolved_at is null and app.is_reported(r.target_type, r.target_id);
  update public.reel_reports r set reporter_id = null, gone_as = unnamed, counts = false
  where r.reporter_id = p_user and r.resolved_at is null;
  delete from app.gifts g where g.host_id = p_user;
  update public.notifications n set title = 'Your booking' from public.service_bookings b
  where b.provider_id = p_user and n.recipient_id = b.client_id and n.subject_id = b.id and n.type = 'booked';
  update app.lookup_log q set subjects = array_remove(q.subjects, p_user::text) where p_user::text = any (q.subjects);
end $$;

-- Deletes some rows of each table of an event and returns their number. Rows that are locked wait for the next call, and so do those of
-- users who must be notified first.
create function app.delete_some_event_rows(p_event_id uuid) returns integer
language plpgsql volatile security definer set search_path = '' as $$
declare
  has_untold constant boolean := exists (select from app.notification_fanout_queue u where u.subject_id = p_event_id);
  child record;
  cleared integer;
  total integer := 0;
begin
  for child in
    select c.conrelid::regclass as name, a.attname as key, c.confdeltype = 'n' as stays
    from pg_constraint c join pg_attribute a on a.attrelid = c.conrelid and a.attnum = c.conkey[1]
    where c.contype = 'f' and c.confrelid = 'public.events'::regclass
      and not (has_untold and c.conrelid = any (
        '{public.event_rsvps,public.event_vibes,public.event_reminders,public.event_waitlist,public.event_followers,
          public.sport_event_followers,public.notifications}'::regclass[]))
    order by c.confdeltype desc, c.conrelid
  loop
    execute format('with few as materialized (select ctid as place from %1$s where %2$I = $1 limit 100 for update skip locked) ',
        child.name, child.key)
      || format(case when child.stays then 'update %1$s set %2$I = null' else 'delete from %1$s' end, child.name, child.key)
      || ' where ctid in (select place from few)' using p_event_id;
    get diagnostics cleared = row_count;
    total := total + cleared;
  end loop;
  return total;
end $$;

create function app.detach_large_events(p_user uuid) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  large uuid[] := array(
    select e.id from (
      select o.id, app.has_many_guests(o) as has_untold, sum(o.rsvp_count + o.vibe_count + o.reaction_count + o.touchdown_count + o.echo_count)
        over (order by o.rsvp_count + o.vibe_count + o.reaction_count + o.touchdown_count + o.echo_count, o.id) as deeds
      from public.events o where o.author_id = p_user) e
    where e.deeds > 1000 or e.has_untold
    order by e.id);
  written text;
begin
  if large = '{}' then
    return;
  end if;
  -- Notify performers now, while the host's account shows that they know each other; catch_up() notifies the other guests.
  perform app.notify('event_cancelled', e.id, null, array(select app.event_contributor_ids(e)))
  from public.events e
  where e.id = any (large) and e.status = 'published' and e.deleted_at is null and (app.event_end(e) > now()) is not false;
  -- The hosted platform can't list accounts while one of these columns is null.
  insert into auth.users (id, confirmation_token, recovery_token, email_change_token_new, email_change)
  values (app.nil_uuid(), '', '', '', '') on conflict do nothing;
  update public.profiles p set deleted_at = now(), is_discoverable = false where p.id = app.nil_uuid() and p.deleted_at is null;
  select string_agg(format('%I = null', a.attname), ', ') into written
  from pg_attribute a
  where a.attrelid = 'public.events'::regclass and a.attnum > 0 and not a.attisdropped and not a.attnotnull
    and a.attname not in ('user_id', 'event_date', 'ends_on', 'deleted_at');
  execute format('update public.events set author_id = $1, status = ''deleted'', categories = ''{}'', %s where id = any ($2)', written)
  using app.nil_uuid(), large;
  delete from public.notifications n where n.event_id = any (large) and n.type in ('event_back', 'event_day', 'event_changed');
  perform app.delete_some_event_rows(id) from unnest(large) id;
end $$;

-- Erases an account. Returns false, and leaves the account hidden for a later run:
-- - while a payout is pending, a report is open, or the user's place at a full event is in use,
-- - for 90 days after a moderator removed the user.
-- With p_if_due it also returns false if the user has restored the account since the daily run selected it.
create function erase_account(p_user_id uuid, p_if_due boolean default false) returns boolean
language plpgsql security definer set search_path = '' set statement_timeout = '2min' as $$
declare
  reported uuid[];
  is_due boolean; -- the seven days are over
  was_removed constant boolean := exists (select from app.removed_people r where r.user_id = p_user_id);
begin
  -- Lock: deleting two connected accounts at once could deadlock.
  perform pg_advisory_xact_lock(hashtext('erase_account'));
  select p.deletion_requested_at < now() - interval '7 days' into is_due
  from public.profiles p where p.id = p_user_id for no key update;
  if p_if_due and is_due is not true then
    return false;
  end if;
  if exists (select from public.cashout_requests c where c.user_id = p_user_id and c.status in ('pending', 'processing'))
    -- Posts of a removed user are evidence for the same time as other removed content.
    or exists (select from app.removed_people r where r.user_id = p_user_id and r.removed_at > now() - interval '90 days')
    -- Keep the account until a moderator has read reports about it, for the same number of days.
    or is_due is not true and (exists (select from app.reported_content_snapshots w where w.author = p_user_id)
      -- Wait until they have left a full event: deleting them would free their place for another guest (app.guard_used_place).
      or exists (
        select from public.event_checkins c join public.event_rsvps a using (event_id, user_id) join public.events e on e.id = c.event_id
        where c.user_id = p_user_id and a.status = 'going' and (a.tier_id is not null or app.places_left(e) is not null)
          and app.uses_place(e, p_user_id)))
  then
    perform app.start_account_deletion(p_user_id);
    return false;
  end if;
  -- Sends updates to other users, unless the account was hidden before.
  update public.profiles p set deleted_at = now() where p.id = p_user_id and p.deleted_at is null;
  perform app.detach_large_events(p_user_id);
  -- Lock RSVPs before events, in the order that guests use, to avoid a deadlock.
  perform from public.event_rsvps a join public.events e on e.id = a.event_id where e.author_id = p_user_id for update of a;
  perform from public.event_vibes v join public.events e on e.id = v.event_id where e.author_id = p_user_id for update of v;
  perform from public.event_reactions r join public.events e on e.id = r.event_id where e.author_id = p_user_id for update of r;
  perform from public.events e where e.author_id = p_user_id order by e.id for update;
  delete from public.notifications n where n.actor_id = p_user_id;
  perform app.cancel_events_of_user(p_user_id);
  perform app.erase_personal_data(p_user_id);
  perform app.keep_received_messages(p_user_id);
  reported := array(select w.id from app.reported_content_snapshots w where w.author = p_user_id);
  -- All other rows are deleted with this one.
  delete from auth.users u where u.id = p_user_id;
  -- Keep reports of content that outlives the account: polls at others' events, cards of other players, and clubs with a new owner.
  delete from app.reported_content_snapshots w
  where w.id = any (reported)
    and (w.kind in ('event', 'booking') or was_removed and w.kind <> 'club'
    or not exists (select from app.reportable_content r where r.kind = w.kind and r.id = w.id));
  update app.reported_content_snapshots w set pictures = '{}' where w.id = any (reported);
  delete from app.dismissed_notifications t where p_user_id in (t.recipient_id, t.actor_id);
  delete from app.quotas a where a.user_key = p_user_id::text;
  return true;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function has_just_signed_in, request_deletion, keep_account, erase_account from public, anon, authenticated;
grant execute on function has_just_signed_in, request_deletion, keep_account to authenticated, service_role;
grant execute on function erase_account to service_role;
