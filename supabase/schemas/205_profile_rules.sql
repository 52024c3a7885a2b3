-- Rules for profile values, and what follows from a change: presence, push token, disappearing.
set search_path = public, extensions;

-- Earlier birthdays or birth years. For 30 days after a change the stricter age applies (see app.age_refusal).
create table app.former_birthdays (
  user_id uuid references profiles on delete cascade,
  birth_date date,
  changed_at timestamptz not null default now(),
  primary key (user_id, birth_date)
);

-- When users became visible again after Ghost or Incognito mode. They see strangers at places and in plans ten minutes later: otherwise a
-- follower could be visible for a moment only, read them, and hide again (see app.is_incognito).
create table app.returns_to_public (
  user_id uuid primary key references profiles on delete cascade,
  returned_at timestamptz not null default now()
);

-- Triggers

-- Keeps columns that clients can't change, without an error.
create function app.guard_profile() returns trigger
language plpgsql set search_path = '' as $$
declare
  stored public.profiles := old;
begin
  if tg_op = 'INSERT' then
    new.referral_code := upper(left(new.id::text, 8));
  end if;
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'INSERT' then
    stored := jsonb_populate_record(new, '{
      "is_verified": false, "vibe_score": 0, "own_score": 0, "has_works": false, "social_integrity_score": 50, "followers_count": 0,
      "email_confirmed": false, "role": null, "xp": 0, "current_streak": 0, "last_active": null,
      "last_active_at": null, "badges": [], "vibe_coins": 0, "reputation_status": "Novice Raroz",
      "wallet_balance": 0, "last_mint_at": null, "base_trust_index": 50, "referral_count": 0,
      "before_panic": null, "terms_version": null, "terms_accepted_at": null, "deletion_requested_at": null, "deleted_at": null}');
    stored.created_at := now();
  end if;
  new.id := stored.id;
  new.is_verified := stored.is_verified;
  new.vibe_score := stored.vibe_score;
  new.own_score := stored.own_score;
  new.has_works := stored.has_works;
  new.social_integrity_score := stored.social_integrity_score;
  new.followers_count := stored.followers_count;
  new.created_at := stored.created_at;
  new.email_confirmed := stored.email_confirmed;
  new.role := stored.role;
  new.xp := stored.xp;
  new.current_streak := stored.current_streak;
  new.last_active := stored.last_active;
  new.last_active_at := stored.last_active_at;
  new.badges := stored.badges;
  new.vibe_coins := stored.vibe_coins;
  new.reputation_status := stored.reputation_status;
  new.wallet_balance := stored.wallet_balance;
  new.last_mint_at := stored.last_mint_at;
  new.base_trust_index := stored.base_trust_index;
  new.referral_code := stored.referral_code;
  new.referral_count := stored.referral_count;
  new.before_panic := stored.before_panic;
  new.terms_version := stored.terms_version;
  new.terms_accepted_at := stored.terms_accepted_at;
  -- Deleting and restoring an account have their own functions, so that a profile removed by an admin stays removed.
  new.deletion_requested_at := stored.deletion_requested_at;
  new.deleted_at := stored.deleted_at;
  return new;
end $$;
create trigger t50_guard before insert or update on profiles for each row execute function app.guard_profile();

-- Corrects a beacon's times for phones with a wrong clock: keeps the duration, and starts now.
create function app.correct_beacon_times() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.beacon_expires_at := now() + (new.beacon_expires_at - new.updated_at);
  return new;
end $$;
create trigger t60_correct_beacon_times before update on profiles for each row
when (new.is_beacon_active and new.beacon_expires_at > new.updated_at and new.updated_at <> old.updated_at
  and new.beacon_expires_at is distinct from old.beacon_expires_at)
execute function app.correct_beacon_times();

-- Refuses ages under the minimum and empty names, hides users under 18 or without an age from strangers, and stores presence only while it
-- may be shown.
create function app.check_profile() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hidden boolean := new.identity_mode = 'celebrity'
    and not (new.is_beacon_active and (new.beacon_expires_at is null or new.beacon_expires_at > now()));
  min_age constant integer := app.min_age();
  years integer;
  former_years constant integer := case when tg_op = 'UPDATE' then app.calculate_age(old.birth_date, old.age, old.birth_year) end;
begin
  -- Keep the three age columns consistent.
  if new.birth_date is not null then
    new.birth_year := extract(year from new.birth_date);
    new.age := extract(year from age((now() at time zone 'Africa/Johannesburg')::date, new.birth_date));
  elsif tg_op = 'UPDATE' and old.birth_date is not null then
    new.birth_year := null;
    new.age := null;
  end if;
  -- Clearing the birthday keeps a child's protection: an empty field would make them visible to strangers.
  if app.calculate_age(new.birth_date, new.age, new.birth_year) is null and former_years < 18 then
    new.birth_year := old.birth_year;
    new.age := case when (app.calculate_age(null, null, old.birth_year) < 18) is not true then old.age end;
  end if;
  years := app.calculate_age(new.birth_date, new.age, new.birth_year);
  -- Accounts from before a higher minimum stay usable: only a new or lower age is refused.
  if years < min_age and (former_years is null or former_years >= min_age or years < former_years) then
    raise exception 'invalid input: You must be % or older', min_age using errcode = '22023';
  elsif years is null and min_age > 13 and (tg_op = 'INSERT' or former_years is not null) and new.id <> app.nil_uuid() then
    raise exception 'invalid input: You must be % or older. Please enter your birthday', min_age using errcode = '22023';
  end if;
  if tg_op = 'INSERT' then
    -- Adding a birthday later, perhaps for an event with an age limit, must not make the user findable.
    new.wants_discovery := new.is_discoverable and years is not null;
  elsif new.is_discoverable <> old.is_discoverable then
    new.wants_discovery := new.is_discoverable;
  elsif former_years is null and years >= 18 and new.before_panic is null then
    new.is_discoverable := new.wants_discovery;
  elsif former_years is null and years >= 18 then
    new.before_panic := new.before_panic || jsonb_build_object('is_discoverable', new.wants_discovery);
  end if;
  if years is null then
    new.is_discoverable := false;
  elsif years < 18 then
    new.is_discoverable := false;
    -- Children can't have these. They are emptied instead of refused: otherwise a child who had chosen them couldn't add the birthday.
    new.looking_for := case when new.looking_for is distinct from 'Dating' then new.looking_for end;
    new.community_tags := '{}';
    new.has_works := false; -- public content doesn't make children visible to strangers
    -- When a user turns out to be a child, stop sharing events: a stranger whom they follow could follow back and read where they go.
    if former_years < 18 is not true then
      new.share_events := false;
      new.before_panic := new.before_panic || '{"share_events": false}';
    end if;
  end if;
  -- Normalise names and remove blank lines from the bio, which would push the content below off the screen.
  if char_length(concat(new.display_name, new.bio)) < 1000 then -- too long: left to the size limit
    new.display_name := nullif(btrim(regexp_replace(new.display_name, '\s+', ' ', 'g')), '');
    new.bio := btrim(regexp_replace(new.bio, '\s*\n\s*\n\s*', E'\n\n', 'g'), E' \n');
  end if;
  if new.identity_mode <> 'ghost' then
    new.before_panic := null; -- the user has left ghost mode by hand
  end if;
  if new.last_seen > now() then
    new.last_seen := now();
  end if;
  new.updated_at := least(new.updated_at, now()); -- lists are sorted by the latest edit
  if tg_op = 'INSERT' or new.last_seen is distinct from old.last_seen then
    new.last_active_at := greatest(new.last_active_at, new.last_seen);
  end if;
  if hidden or new.identity_mode = 'ghost' or not new.show_online then
    new.is_online := false;
    new.last_seen := null;
  elsif new.is_online or tg_op = 'UPDATE'
    and (old.identity_mode, old.show_online) is distinct from (new.identity_mode, new.show_online)
    and exists (select from app.heartbeats h where h.user_id = new.id and h.seen_at > now() - interval '10 minutes')
  then
    new.is_online := true;
    new.last_seen := null;
  end if;
  if hidden or new.before_panic is not null then
    new.lat := null;
    new.lon := null;
  end if;
  new.lat := round(new.lat::numeric, 2);
  new.lon := round(new.lon::numeric, 2);
  if tg_op = 'INSERT' or new.vibe_score <> old.vibe_score then
    new.own_score := new.vibe_score;
  elsif new.share_events and new.is_discoverable and not hidden and new.identity_mode <> 'ghost' then
    new.vibe_score := new.own_score;
  end if;
  return new;
end $$;
create trigger t70_check_profile before insert or update on profiles for each row execute function app.check_profile();

create function app.store_return_to_public() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if app.is_publicly_named(new.identity_mode, null, new.is_beacon_active, new.beacon_expires_at)
    and not app.is_publicly_named(old.identity_mode, null, old.is_beacon_active, old.beacon_expires_at)
  then
    insert into app.returns_to_public (user_id) values (new.id) on conflict (user_id) do update set returned_at = now();
  end if;
  return null;
end $$;
create trigger t70_store_return_to_public after update of identity_mode, is_beacon_active, beacon_expires_at on profiles for each row
  when (new.id = auth.uid()) execute function app.store_return_to_public();

-- Rounds the copy of the position in the user's taste.
create function app.round_home_position() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.home_lat := round(new.home_lat::numeric, 2);
  new.home_lon := round(new.home_lon::numeric, 2);
  return new;
end $$;
create trigger t70_round_home_position before insert or update of home_lat, home_lon on user_deep_profile
for each row execute function app.round_home_position();

-- Accepts only valid push tokens: the push service refuses a whole request because of one invalid token.
create function app.check_push_token() returns trigger
language plpgsql set search_path = '' as $$
begin
  if new.push_token !~ '^Expo(nent)?PushToken\[[A-Za-z0-9_-]{1,100}\]$' then
    raise exception 'invalid input: this is no address of a phone' using errcode = '22023';
  end if;
  return new;
end $$;
create trigger t80_check_push_token before insert or update of push_token on profiles for each row
  when (new.push_token is not null and app.is_client()) execute function app.check_push_token();

-- Removes a phone's push token from other accounts: it belongs to the account that signed in last.
create function app.claim_push_token() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.push_token = new.push_token and p.id <> new.id;
  return null;
end $$;
create trigger t50_claim_push_token after insert or update of push_token on profiles for each row
  when (new.push_token is not null) execute function app.claim_push_token();

-- Removes the push token after a password change, which signs out other devices: the token may belong to one of them. The device that
-- changed the password registers again.
create function app.drop_push_token_after_password_change() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.id = new.id and p.push_token is not null;
  return null;
end $$;
create trigger t20_drop_push_token after update of encrypted_password on auth.users for each row
  when (old.encrypted_password is distinct from new.encrypted_password) execute function app.drop_push_token_after_password_change();

-- Functions

create function app.store_former_birthday(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  year constant integer := coalesce(extract(year from app.today()) - nullif(old.age, 0), old.birth_year);
begin
  insert into app.former_birthdays (user_id, birth_date)
  select old.id, born from coalesce(old.birth_date, case when year between 1900 and 2100 then make_date(year, 1, 1) end) born
  where born is not null
  on conflict (user_id, birth_date) do update set changed_at = now();
  -- Unlink the player card that a child has claimed at once, because it tells where they play. The job that handles birthdays runs once a
  -- day.
  if app.is_child(new.id) then
    update public.players p set user_id = new.id where p.user_id = new.id and not p.is_young;
  end if;
end $$;

-- Broadcasts presence. Users who switch to ghost mode or hide their presence send one last "offline" and nothing after it.
create function app.broadcast_presence(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  was_known boolean := old.deleted_at is null and old.is_discoverable
    and app.is_publicly_named(old.identity_mode, null, old.is_beacon_active, null);
  is_known boolean := new.deleted_at is null
    and app.is_publicly_named(new.identity_mode, null, new.is_beacon_active, new.beacon_expires_at);
begin
  insert into public.profile_signals as s
  values (new.id, is_known and new.is_online, case when is_known then new.last_seen end, new.is_beacon_active,
    new.beacon_expires_at, was_known and not (is_known and new.is_discoverable))
  on conflict (user_id) do update set is_online = excluded.is_online, last_seen = excluded.last_seen,
    is_beacon_active = excluded.is_beacon_active, beacon_expires_at = excluded.beacon_expires_at,
    is_farewell = excluded.is_farewell
  -- Send only changes, and always the moment from which a user is no longer publicly named.
  where s is distinct from excluded or not is_known and old.deleted_at is null
    and app.is_publicly_named(old.identity_mode, null, old.is_beacon_active, old.beacon_expires_at);
end $$;

-- Updates a new name in open conversations, by touching the presence row that they listen to. Only while the user is shown as online:
-- otherwise it would reveal their presence.
create function app.broadcast_name(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.profile_signals s set is_online = true where s.user_id = new.id and s.is_online;
end $$;

create function app.broadcast_profile_edit(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.profile_edits values (new.id, new.updated_at)
  on conflict (user_id) do update set updated_at = excluded.updated_at;
end $$;

-- Removes one phone's push token when it signs out; other phones keep theirs. After a sign-out without a connection this is called later
-- without a session: only the phone knows its token.
create function drop_push_token(p_token text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.push_token = p_token and (auth.uid() is null or p.id = auth.uid());
end $$;

-- Hides the caller at once: identity mode, beacon, position and tonight's Touch Downs, in one transaction. Phones repeat the call until it
-- succeeds, and after changes that arrive late.
create function panic_disappear() returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set
    before_panic = jsonb_build_object('at', now(),
      'identity_mode', coalesce(p.before_panic ->> 'identity_mode', p.identity_mode),
      'is_discoverable', p.is_discoverable or (p.before_panic ->> 'is_discoverable')::boolean is true,
      'show_online', p.show_online or (p.before_panic ->> 'show_online')::boolean is true,
      'share_events', p.share_events or (p.before_panic ->> 'share_events')::boolean is true),
    updated_at = now(), -- overrides older settings that other devices still send
    identity_mode = 'ghost', is_beacon_active = false, beacon_expires_at = null, is_discoverable = false,
    show_online = false, share_events = false, is_online = false, last_seen = null, lat = null, lon = null
  where p.id = auth.uid();
  if not found then
    raise exception 'permission denied: no profile to hide' using errcode = '42501';
  end if;
  update public.user_deep_profile d set home_lat = null, home_lon = null where d.user_id = auth.uid(); -- a copy of that position
  -- Delete only tonight's: at a festival or exhibition a Touch Down of last week may still be valid.
  delete from public.live_checkins c
  where c.user_id = auth.uid() and app.night_date(c.checked_in_at) >= app.night_date(now() - interval '6 hours')
    and (c.expires_at > now() or c.checked_in_at > now() - interval '6 hours');
  return true;
end $$;

-- Restores the settings from before "Disappear now", from any device.
create function undo_panic() returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set
    identity_mode = p.before_panic ->> 'identity_mode',
    is_discoverable = (p.before_panic ->> 'is_discoverable')::boolean,
    show_online = (p.before_panic ->> 'show_online')::boolean,
    share_events = (p.before_panic ->> 'share_events')::boolean,
    before_panic = null, updated_at = now()
  where p.id = auth.uid() and p.before_panic is not null;
  return true;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
revoke execute on function drop_push_token, panic_disappear, undo_panic from public, anon, authenticated;
grant execute on function drop_push_token to anon, authenticated, service_role;
grant execute on function panic_disappear, undo_panic to authenticated, service_role;
