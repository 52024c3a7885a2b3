-- Who reads and writes people's rows, how an account begins, and what keeps follows, blocks and crews true.
set search_path = public, extensions;

alter table profiles enable row level security;
alter table follows enable row level security;
alter table user_blocks enable row level security;
alter table muted_users enable row level security;
alter table crews enable row level security;
alter table crew_members enable row level security;
alter table crew_invites enable row level security;
alter table paths enable row level security;
alter table path_stars enable row level security;
alter table path_traces enable row level security;
alter table user_paths enable row level security;
alter table user_deep_profile enable row level security;

revoke all on profiles, follows, user_blocks, muted_users, crews, crew_members, crew_invites, paths,
  path_stars, path_traces, user_paths, user_deep_profile from public, anon, authenticated;
grant all on profiles, follows, user_blocks, muted_users, crews, crew_members, crew_invites, paths,
  path_stars, path_traces, user_paths, user_deep_profile to service_role;

-- Of people whom the rule below shows, everybody sees the public columns; the private ones are for my_profile() alone. Guests
-- aren't told when somebody was here.
grant select (
  id, username, display_name, avatar_url, cover_url, bio, location, city, interests, career_title, career_description,
  looks_description, gender, hair_style, body_type, skin_tone, outfit_vibe, age_range, profile_gallery, writing_style,
  is_verified, is_online, is_beacon_active, beacon_expires_at, vibe_score, social_integrity_score, followers_count,
  created_at
) on profiles to anon, authenticated;
grant select (last_seen) on profiles to authenticated;
grant insert, update on profiles to authenticated;
-- Who can be found or shows something of their own is in sight, others for those who have to do with them, and nobody across
-- a block. A column and two arrays a statement say so: a function asked for each row would slow every list.
create policy read on profiles for select using (id = (select auth.uid())
  or deleted_at is null and (is_in_sight or id = any ((select app.known_ids())::uuid[]))
    and id <> all ((select app.blocked_ids())::uuid[]));
create policy add on profiles for insert to authenticated with check (id = (select auth.uid()));
create policy change on profiles for update to authenticated using (id = (select auth.uid()));

revoke all on profile_signals, profile_edits, own_removals from anon, authenticated;
grant all on profile_signals, profile_edits, own_removals to service_role;
grant select on profile_signals, profile_edits, own_removals to authenticated;
alter table profile_signals enable row level security;
alter table profile_edits enable row level security;
alter table own_removals enable row level security;
-- Whoever may read a profile hears of its owner's coming and going; of a child's, whom the child follows: not each host whose event they
-- answered.
create policy read on profile_signals for select to authenticated using (
  exists (select from profiles p where p.id = user_id)
    and (user_id = (select auth.uid()) or app.may_reach((select auth.uid()), user_id))
  or is_farewell and user_id <> all ((select app.blocked_ids())::uuid[]));
create policy own on profile_edits for select to authenticated using (user_id = (select auth.uid()));
create policy own on own_removals for select to authenticated using (user_id = (select auth.uid()));

-- Everybody keeps and reads the own list; follow_list and ties_with tell of others'.
grant select, insert, delete on follows to authenticated;
create policy read on follows for select to authenticated using (follower_id = (select auth.uid()));
create policy add on follows for insert to authenticated with check (follower_id = (select auth.uid()));
create policy remove on follows for delete to authenticated using (follower_id = (select auth.uid()));

-- A block is known to its maker only; the blocked person never learns of it.
grant select, insert, update, delete on muted_users to authenticated;
-- Who blocked whom first is not theirs to say.
grant select, insert (blocker_id, blocked_id), update (blocker_id, blocked_id), delete on user_blocks to authenticated;
create policy own on user_blocks to authenticated using (blocker_id = (select auth.uid()));
create policy own on muted_users to authenticated using (user_id = (select auth.uid()));

-- Crews are seen by their members and by people asked to join; they begin with create_crew.
grant select, update, delete on crews to authenticated;
create policy read on crews for select to authenticated using (id = any ((select app.crew_ids())::uuid[]));
create policy change on crews for update to authenticated using (owner_id = (select auth.uid()));
create policy remove on crews for delete to authenticated using (owner_id = (select auth.uid()));

-- Members leave by themselves, except the owner, who may send away everybody else. Who hides stands in no list; whom the owner has
-- blocked stands in the owner's, to be sent away.
grant select, delete on crew_members to authenticated;
create policy read on crew_members for select to authenticated using (
  user_id = (select auth.uid()) or (app.is_crew_member(crew_id) and app.shows_name(user_id))
  or (user_id in (select b.blocked_id from user_blocks b where b.blocker_id = (select auth.uid()))
    and crew_id in (select c.id from crews c where c.owner_id = (select auth.uid()))));
create policy remove on crew_members for delete to authenticated using (
  case when user_id = (select auth.uid()) then role <> 'owner'
  else crew_id in (select c.id from crews c where c.owner_id = (select auth.uid())) end);

-- Any member invites, again if need be; the invited person may decline, and accepts through accept_crew_invite. Whom the list of members
-- doesn't name to somebody isn't known to them as invited either, nor as somebody who accepted.
grant select, insert, update on crew_invites to authenticated;
create policy read on crew_invites for select to authenticated using (
  (select auth.uid()) in (invitee_id, inviter_id) or app.is_crew_member(crew_id) and app.shows_name(invitee_id));
create policy add on crew_invites for insert to authenticated with check (
  inviter_id = (select auth.uid()) and status = 'pending' and app.is_crew_member(crew_id));
create policy change on crew_invites for update to authenticated
  using (invitee_id = (select auth.uid()) or app.is_crew_member(crew_id))
  with check (
    (invitee_id = (select auth.uid()) and status = 'declined')
    or (inviter_id = (select auth.uid()) and status = 'pending' and app.is_crew_member(crew_id)));

-- Journeys are written by the Touch Downs; people read their own.
grant select on paths, user_paths to authenticated;
create policy read on paths for select to authenticated using (user_id = (select auth.uid()));
create policy read on user_paths for select to authenticated using (user_id = (select auth.uid()));

-- A star is known to giver and receiver.
grant select, insert, update, delete on path_stars to authenticated;
-- Whom somebody starred stays theirs: a star tells where its giver was, also of people who hide.
create policy read on path_stars for select to authenticated using (from_user_id = (select auth.uid()));
create policy add on path_stars for insert to authenticated with check (from_user_id = (select auth.uid()));
create policy change on path_stars for update to authenticated using (from_user_id = (select auth.uid()));
create policy remove on path_stars for delete to authenticated using (from_user_id = (select auth.uid()));

grant select, insert, delete on path_traces to authenticated;
create policy own on path_traces to authenticated using (user_id = (select auth.uid()));

grant select, insert, update on user_deep_profile to authenticated;
create policy own on user_deep_profile to authenticated using (user_id = (select auth.uid()));

-- Profiles are made with the account

-- Takes the sign-up data that fit; a missing, malformed or taken username becomes 'raroz_' and the start of the id. The
-- house's own names count as taken.
create function app.add_profile(p_user uuid, p_data jsonb, p_email_confirmed boolean) returns void
language plpgsql volatile security definer set search_path = '' as $$
declare
  sent public.profiles;
  digits text := replace(p_user::text, '-', '');
  name text;
begin
  begin
    sent := jsonb_populate_record(null::public.profiles, jsonb_strip_nulls(p_data));
  exception when data_exception then
    sent := jsonb_populate_record(null::public.profiles, jsonb_build_object('username', p_data ->> 'username'));
  end;
  foreach name in array array[sent.username, 'raroz_' || left(digits, 8), 'raroz_' || left(digits, 18)] loop
    continue when name is null or name !~ '^[A-Za-z0-9_.]{3,24}$' or app.is_house_name(name);
    insert into public.profiles (id, username, display_name, city, gender, birth_date, birth_year, interests,
      wants_email, confirm_later, email_confirmed)
    values (p_user, name, case when not app.is_house_name(sent.display_name) then sent.display_name end, sent.city, sent.gender, sent.birth_date, sent.birth_year,
      coalesce(sent.interests, '{}'), coalesce(sent.wants_email, false), coalesce(sent.confirm_later, false),
      p_email_confirmed)
    on conflict do nothing;
    exit when found;
  end loop;
end $$;

-- Asked before an account is made, since the sign-in server names no reasons: raises what the rules above and the
-- table's own would refuse. The row fails in any case, for want of its account, and is never stored.
create function check_sign_up(p_data jsonb) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform app.refuse_house_name(p_data ->> 'display_name');
  perform app.add_profile(gen_random_uuid(), p_data, false);
exception when foreign_key_violation then null;
end $$;

create function app.follow_account() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if tg_op = 'INSERT' then
    perform app.add_profile(new.id, coalesce(new.raw_user_meta_data, '{}'), new.email_confirmed_at is not null);
  else
    update public.profiles p set email_confirmed = new.email_confirmed_at is not null where p.id = new.id;
  end if;
  return null;
end $$;
create trigger make_profile after insert on auth.users for each row execute function app.follow_account();
create trigger confirm_profile after update of email_confirmed_at on auth.users for each row
  when (old.email_confirmed_at is distinct from new.email_confirmed_at) execute function app.follow_account();

-- What clients can't change about themselves: the write goes through, the stored value stays.
create function app.guard_profile() returns trigger
language plpgsql set search_path = '' as $$
declare
  kept public.profiles := old;
begin
  if tg_op = 'INSERT' then
    new.referral_code := upper(left(new.id::text, 8));
  end if;
  if not app.is_client() then
    return new;
  end if;
  if tg_op = 'INSERT' then
    kept := jsonb_populate_record(new, '{
      "is_verified": false, "vibe_score": 0, "own_score": 0, "has_works": false, "social_integrity_score": 50, "followers_count": 0,
      "email_confirmed": false, "role": null, "xp": 0, "current_streak": 0, "last_active": null,
      "last_active_at": null, "badges": [], "vibe_coins": 0, "reputation_status": "Novice Raroz",
      "wallet_balance": 0, "last_mint_at": null, "base_trust_index": 50, "referral_count": 0,
      "before_panic": null, "deletion_requested_at": null, "deleted_at": null}');
    kept.created_at := now();
  end if;
  new.id := kept.id;
  new.is_verified := kept.is_verified;
  new.vibe_score := kept.vibe_score;
  new.own_score := kept.own_score;
  new.has_works := kept.has_works;
  new.social_integrity_score := kept.social_integrity_score;
  new.followers_count := kept.followers_count;
  new.created_at := kept.created_at;
  new.email_confirmed := kept.email_confirmed;
  new.role := kept.role;
  new.xp := kept.xp;
  new.current_streak := kept.current_streak;
  new.last_active := kept.last_active;
  new.last_active_at := kept.last_active_at;
  new.badges := kept.badges;
  new.vibe_coins := kept.vibe_coins;
  new.reputation_status := kept.reputation_status;
  new.wallet_balance := kept.wallet_balance;
  new.last_mint_at := kept.last_mint_at;
  new.base_trust_index := kept.base_trust_index;
  new.referral_code := kept.referral_code;
  new.referral_count := kept.referral_count;
  new.before_panic := kept.before_panic;
  -- Leaving and coming back are functions of their own: a profile taken down by an admin stays down.
  new.deletion_requested_at := kept.deletion_requested_at;
  new.deleted_at := kept.deleted_at;
  return new;
end $$;
create trigger a_guard before insert or update on profiles for each row execute function app.guard_profile();

-- Phones with a wrong clock: both times are by it, so how long a beacon is meant to burn is true, and it burns that long from now.
create function app.time_beacon() returns trigger
language plpgsql set search_path = '' as $$
begin
  new.beacon_expires_at := now() + (new.beacon_expires_at - new.updated_at);
  return new;
end $$;
create trigger a_time_beacon before update on profiles for each row
when (new.is_beacon_active and new.beacon_expires_at > new.updated_at and new.updated_at <> old.updated_at
  and new.beacon_expires_at is distinct from old.beacon_expires_at)
execute function app.time_beacon();

-- Nobody under 13, nobody under 18 whom strangers find, no empty names; and presence is stored only while it may be shown. Whoever may be seen again and is
-- there is online.
create function app.keep_profile_rules() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  hidden boolean := new.identity_mode = 'celebrity'
    and not (new.is_beacon_active and (new.beacon_expires_at is null or new.beacon_expires_at > now()));
begin
  -- One truth about how old somebody is.
  if new.birth_date is not null then
    new.birth_year := extract(year from new.birth_date);
    new.age := extract(year from age((now() at time zone 'Africa/Johannesburg')::date, new.birth_date));
  elsif tg_op = 'UPDATE' and old.birth_date is not null then
    new.birth_year := null;
    new.age := null;
  end if;
  -- Whoever was under 18 still is when they take that back: an empty field would open them to every stranger.
  if tg_op = 'UPDATE' and app.years(new.birth_date, new.age, new.birth_year) is null
    and app.years(old.birth_date, old.age, old.birth_year) < 18 then
    new.birth_year := old.birth_year;
    new.age := case when old.birth_year is null then old.age end;
  end if;
  if app.years(new.birth_date, new.age, new.birth_year) < 13 then
    raise exception 'invalid input: You must be 13 or older' using errcode = '22023';
  elsif app.years(new.birth_date, new.age, new.birth_year) < 18 then
    new.is_discoverable := false;
    new.has_works := false; -- nor does what they make lead to them
    -- A stranger whom they follow needs one tap to follow them back, and would read where they go: so that waits for their own word.
    if tg_op = 'INSERT' or app.years(old.birth_date, old.age, old.birth_year) < 18 is not true then
      new.share_events := false;
      new.before_panic := new.before_panic || '{"share_events": false}';
    end if;
  end if;
  -- A name is seen, on one line; and blank lines don't push away what stands below the words.
  if char_length(concat(new.display_name, new.bio)) < 1000 then -- longer ones are refused as they are
    new.display_name := nullif(btrim(regexp_replace(new.display_name, '\s+', ' ', 'g')), '');
    new.bio := btrim(regexp_replace(new.bio, '\s*\n\s*\n\s*', E'\n\n', 'g'), E' \n');
  end if;
  if new.identity_mode <> 'ghost' then
    new.before_panic := null; -- came back by hand
  end if;
  if new.last_seen > now() then
    new.last_seen := now();
  end if;
  new.updated_at := least(new.updated_at, now()); -- the latest edits stand first in lists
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
  if tg_op = 'INSERT' or new.vibe_score <> old.vibe_score then
    new.own_score := new.vibe_score;
  elsif new.share_events and new.is_discoverable and not hidden and new.identity_mode <> 'ghost' then
    new.vibe_score := new.own_score;
  end if;
  return new;
end $$;
create trigger b_rules before insert or update on profiles for each row execute function app.keep_profile_rules();
create trigger c_names before insert or update of username, display_name, real_name, first_name, surname, clan_name on profiles
  for each row execute function app.keep_names('username', 'display_name', 'real_name', 'first_name', 'surname', 'clan_name');

create function app.keep_birthday(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  year constant integer := coalesce(extract(year from app.today()) - nullif(old.age, 0), old.birth_year);
begin
  insert into app.former_birthdays (user_id, birth_date)
  select old.id, born from coalesce(old.birth_date, case when year between 1900 and 2100 then make_date(year, 1, 1) end) born
  where born is not null
  on conflict (user_id, birth_date) do update set changed_at = now();
  -- The card that a child has claimed leads to them no longer, nor tells where they play: the job that knows of birthdays comes once a day.
  if app.is_child(new.id) then
    update public.players p set user_id = new.id where p.user_id = new.id and not p.is_young;
  end if;
end $$;

-- Who hides has nothing to say, like everybody who tells nobody when they are online: whoever saw them online hears that
-- they no longer do, and nothing after that.
create function app.signal_profile(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
declare
  was_known boolean := old.deleted_at is null and old.is_discoverable
    and app.goes_by_name(old.identity_mode, null, old.is_beacon_active, null);
  is_known boolean := new.deleted_at is null
    and app.goes_by_name(new.identity_mode, null, new.is_beacon_active, new.beacon_expires_at);
begin
  insert into public.profile_signals as s
  values (new.id, is_known and new.is_online, case when is_known then new.last_seen end, new.is_beacon_active,
    new.beacon_expires_at, was_known and not (is_known and new.is_discoverable))
  on conflict (user_id) do update set is_online = excluded.is_online, last_seen = excluded.last_seen,
    is_beacon_active = excluded.is_beacon_active, beacon_expires_at = excluded.beacon_expires_at,
    is_farewell = excluded.is_farewell
  -- Who never says when they are online goes into hiding without another word of theirs.
  where s is distinct from excluded or not is_known and old.deleted_at is null
    and app.goes_by_name(old.identity_mode, null, old.is_beacon_active, old.beacon_expires_at);
end $$;

-- Conversations that stand open read a new name at once. Of somebody who isn't seen online it would tell that they are there.
create function app.signal_name(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.profile_signals s set is_online = true where s.user_id = new.id and s.is_online;
end $$;

create function app.signal_edit(old public.profiles, new public.profiles) returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into public.profile_edits values (new.id, new.updated_at)
  on conflict (user_id) do update set updated_at = excluded.updated_at;
end $$;

-- A phone belongs to the account that signed in last.
create function app.take_push_token() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.push_token = new.push_token and p.id <> new.id;
  return null;
end $$;
create trigger take_push_token after insert or update of push_token on profiles for each row
  when (new.push_token is not null) execute function app.take_push_token();

-- A new password ends the sign-ins on other devices. One of them may be the phone that rings, in the pocket of somebody who is to read
-- no message any more. Whoever chooses the password on their own phone has it ring again.
create function app.silence_phone() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.id = new.id and p.push_token is not null;
  return null;
end $$;
create trigger silence_phone after update of encrypted_password on auth.users for each row
  when (old.encrypted_password is distinct from new.encrypted_password) execute function app.silence_phone();

-- Signing out of one phone leaves the account's other phone ringing. Whoever signed out without a connection is told of
-- later, when nobody is signed in: only the phone itself knows its address.
create function drop_push_token(p_token text) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set push_token = null where p.push_token = p_token and (auth.uid() is null or p.id = auth.uid());
end $$;

-- Follows and blocks

-- A follow and a block of the same two people come one after the other: made at the same instant, neither would see the
-- other one, and both would stand.
create function app.take_turns() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  one text := to_jsonb(new) ->> tg_argv[0];
  other text := to_jsonb(new) ->> tg_argv[1];
begin
  perform pg_advisory_xact_lock(hashtextextended('tie of ' || least(one, other) || greatest(one, other), 0));
  return new;
end $$;
create trigger a_alone before insert on follows for each row execute function app.take_turns('follower_id', 'following_id');
create trigger a_alone before insert on user_blocks for each row execute function app.take_turns('blocker_id', 'blocked_id');
create trigger a_block before insert on follows for each row
  execute function app.refuse_across_block('follower_id', 'following_id');

create function app.count_follower() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set followers_count = p.followers_count + 1 where p.id = new.following_id;
  return null;
end $$;
create trigger count_follower after insert on follows for each row execute function app.count_follower();

-- An account takes all its follows along at once: counted one by one, those of somebody famous would outlast the time limit.
-- Profiles are taken in one order: two who leave the same people would wait for each other otherwise.
create function app.uncount_followers() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform from public.profiles p where p.id in (select g.following_id from gone g) order by p.id for no key update;
  update public.profiles p set followers_count = greatest(p.followers_count - g.follows, 0)
  from (select following_id, count(*) as follows from gone group by following_id) g
  where p.id = g.following_id;
  return null;
end $$;
create trigger uncount_followers after delete on follows referencing old table as gone
for each statement execute function app.uncount_followers();

-- Whoever blocks somebody ends the follows between the two, their part in each other's events, and open invitations.
create function app.part_blocked_pair() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- First, and in one order: what is deleted below tells the same. Strangers to each other have nothing to lose: a word without a
  -- loss would say that somebody has blocked them.
  insert into public.own_removals
  select p.id from public.profiles p
  where p.id = new.blocker_id or p.id = new.blocked_id and (
    exists (
      select from public.follows f
      where (f.follower_id, f.following_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id)))
    or exists (
      select from public.messages m
      where least(m.sender_id, m.recipient_id) = least(new.blocker_id, new.blocked_id)
        and greatest(m.sender_id, m.recipient_id) = greatest(new.blocker_id, new.blocked_id)))
  order by p.id
  on conflict (user_id) do update set removed_at = now();
  delete from public.follows f
  where (f.follower_id, f.following_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  delete from public.event_roles r using public.events e
  where e.id = r.event_id
    and (e.author_id, r.user_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  delete from public.crew_invites i using public.crews c
  where c.id = i.crew_id and i.status = 'pending' and i.invitee_id in (new.blocker_id, new.blocked_id)
    and array[i.inviter_id, c.owner_id] && array_remove(array[new.blocker_id, new.blocked_id], i.invitee_id);
  delete from public.club_invitations i
  where i.status = 'pending'
    and (i.inviter_id, i.invitee_id) in ((new.blocker_id, new.blocked_id), (new.blocked_id, new.blocker_id));
  -- Whoever is blocked by a stranger who looked at their page would read who it was.
  delete from public.notifications n
  where n.recipient_id = new.blocked_id and n.actor_id = new.blocker_id and n.type = 'profile_view';
  perform app.part_in_sport(array[new.blocker_id, new.blocked_id]);
  return null;
end $$;
create function app.keep_known_as() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  -- Sent again it stays as it is: moved on to somebody else, it would part nobody, and who blocks a friend in this way would go on
  -- reading where they are, out of their sight.
  if tg_op = 'UPDATE' then
    return old;
  end if;
  select shown.name, case when shown.name = p.username then p.avatar_url end into new.known_as, new.known_face
  from public.profiles p
  cross join lateral (select app.name_in_chat(new.blocked_id, p) as name) shown
  where p.id = new.blocker_id;
  new.knew_them := not app.is_child(new.blocked_id) or app.shows_page(new.blocked_id);
  return new;
end $$;
create trigger b_known_as before insert or update on user_blocks for each row execute function app.keep_known_as();
create trigger part_blocked_pair after insert on user_blocks for each row execute function app.part_blocked_pair();

create trigger a_block before insert or update on path_stars for each row
  execute function app.refuse_across_block('from_user_id', 'to_user_id');

-- Crews

create trigger a_guard before update on crews for each row when (app.is_client()) execute function app.keep_stored('{}', 'owner_id');
create trigger b_name before insert or update of name on crews for each row execute function app.keep_names('name');
-- Everybody in a crew reads what it is called, also whoever has blocked its owner since. The app names one once, and again only when the
-- first answer was lost.
create function app.keep_crew_words() returns trigger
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
revoke execute on function app.keep_crew_words from public;
create trigger c_words before update of name, description, icon on crews for each row when (auth.uid() is not null)
execute function app.keep_crew_words();

-- Who is invited into which crew stays as it was; declining changes nothing but the status.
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
  -- Sent again within the hour it is the same one: else it would never grow old, and never count as asked again.
  new.created_at := case
    when new.status = 'pending' and (tg_op = 'INSERT' or old.status <> 'pending' or old.inviter_id <> new.inviter_id
      or old.created_at < now() - interval '1 hour') then now()
    else old.created_at end;
  -- Of whoever hides nobody in the crew knows that they are in it: they are asked like anybody else, and hear nothing of it.
  if new.status = 'pending' and app.is_crew_member(new.crew_id) and app.is_crew_member(new.crew_id, new.invitee_id)
    and app.shows_name(new.invitee_id)
  then
    raise exception 'permission denied: already in the crew' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger a_guard before insert or update on crew_invites for each row execute function app.guard_crew_invite();
-- Another member's, which the inviter can't see while the invited person hides, makes room: a refusal would tell of it.
create function app.clear_unseen_invite() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.crew_invites i
  where i.crew_id = new.crew_id and i.invitee_id = new.invitee_id and i.inviter_id <> new.inviter_id
    and not app.shows_name(new.invitee_id);
  return new;
end $$;
create trigger b_unseen before insert on crew_invites for each row when (app.is_client()) execute function app.clear_unseen_invite();
create trigger b_unwelcome before insert or update on crew_invites for each row
  when (new.status = 'pending') execute function app.refuse_unwelcome();

-- The name of a crew or club is words as well: like lines, a stranger sends three and waits. So does whoever asks into the
-- same one again, which may have another name by now. An upsert of a crew's invitation is counted by its update.
create function app.refuse_fourth() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  asked integer;
  is_again boolean;
begin
  if app.are_linked(new.inviter_id, new.invitee_id)
    or exists (select from public.follows f where f.follower_id = new.invitee_id and f.following_id = new.inviter_id)
  then
    return new;
  end if;
  execute format('select count(*) filter (where i.inviter_id = $1 and i.%2$I::text <> $3 and i.status <> ''accepted''),
      count(*) filter (where i.%2$I::text = $3 and (i.status = ''pending'' or %1$L = ''crew_invites'')) > 0
    from public.%1$I i where i.invitee_id = $2', tg_table_name, tg_argv[0])
  into asked, is_again using new.inviter_id, new.invitee_id, to_jsonb(new) ->> tg_argv[0];
  -- One that was withdrawn, or went with its crew, has rung as well. Whoever hides is asked no more often by those in a crew with them:
  -- it would tell that they are.
  if asked >= 3 or (tg_op = 'UPDATE' or not is_again)
    and not (app.shows_name(new.invitee_id) and app.has_let_in(new.invitee_id, new.inviter_id))
    and app.use_up(new.inviter_id::text, 'asks ' || new.invitee_id, '30 days') > 3
  then
    raise exception 'permission denied: wait for them to accept' using errcode = '42501';
  end if;
  return new;
end $$;
create trigger c_strangers before insert on crew_invites for each row when (app.is_client()) execute function app.refuse_fourth('crew_id');
create trigger c_strangers_again before update on crew_invites for each row
  when (app.is_client() and new.status = 'pending' and (old.status <> 'pending' or old.inviter_id <> new.inviter_id
    or old.created_at < now() - interval '1 hour'))
  execute function app.refuse_fourth('crew_id');

-- Nobody comes in across a block with the owner. A refusal would tell the member who invites of that block: they see an invitation
-- that was declined, and the invited person hears of none.
create function app.decline_across_block() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  update public.crew_invites i set status = 'declined'
  from public.crews c
  where i.id = new.id and c.id = i.crew_id and app.is_blocked(c.owner_id, i.invitee_id);
  return null;
end $$;
create trigger decline_across_block after insert or update on crew_invites for each row
  when (new.status = 'pending') execute function app.decline_across_block();

-- With a member whom the owner sends away go the invitations they gave; and with anybody those that they got while they were in.
create function app.withdraw_crew_invites() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  delete from public.crew_invites i
  where i.crew_id = old.crew_id and i.status = 'pending'
    and (i.invitee_id = old.user_id or i.inviter_id = old.user_id and old.user_id is distinct from auth.uid());
  return null;
end $$;
create trigger withdraw_invites after delete on crew_members for each row execute function app.withdraw_crew_invites();
