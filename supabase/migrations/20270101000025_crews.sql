-- Crews, and people whose paths have crossed.
set search_path = public, extensions;

-- With an id of the phone's own, a second try makes no second crew.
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
  -- The first answer was lost, and something may have been changed since.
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

-- Whom a member may ask to join: people they follow who are not in the crew yet, the latest followed first; of many, those
-- who go by such a name.
create function crew_candidates(p_crew_id uuid, p_name text default null)
returns table (id uuid, username text, avatar_url text)
language plpgsql stable security definer set search_path = '' as $$
declare
  blocked uuid[] := app.blocked_ids();
  pattern text := app.containing(p_name);
  with_sign text := app.containing_name(p_name, '_');
  in_one text := app.containing_name(p_name, '');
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
    and app.goes_by_name(p.identity_mode, null, p.is_beacon_active, p.beacon_expires_at)
    and not exists (select from public.crew_members m where m.crew_id = p_crew_id and m.user_id = p.id)
    and app.may_reach(auth.uid(), p.id)
  order by f.created_at desc, f.id
  limit 200;
end $$;

-- Functions: crossed paths

-- Whom somebody met, or whether they met `p_other`: at how many of their last 100 events the other one was too. Whoever hid
-- there isn't counted.
create function app.crossings_of(p_user uuid, p_other uuid default null)
returns table (user_id uuid, crossings integer, last_crossed_at timestamptz, event_ids uuid[])
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
begin
  return query
  select other.user_id, count(*)::integer, max(greatest(mine.checked_in_at, other.checked_in_at)), array_agg(other.event_id)
  from (select c.event_id, c.checked_in_at from public.live_checkins c where c.user_id = p_user
        order by c.checked_in_at desc limit 100) mine
  join public.live_checkins other on other.event_id = mine.event_id
  where other.user_id <> p_user and (p_other is null or other.user_id = p_other)
    and (coalesce(other.identity_mode, 'public') = 'public'
      or app.shows_whereabouts(other.user_id, other.identity_mode))
  group by other.user_id;
end $$;

create function count_path_crossings(p_user_a uuid, p_user_b uuid) returns integer
language plpgsql stable security definer set search_path = '' as $$
declare
  other uuid := case auth.uid() when p_user_a then p_user_b when p_user_b then p_user_a end;
begin
  if other is null then
    raise exception 'permission denied: not your path' using errcode = '42501';
  end if;
  return coalesce((select c.crossings from app.crossings_of(auth.uid(), other) c where app.shows_whereabouts(other)), 0);
end $$;

-- Who touched down within two days at most, at every place or at one: everybody once with their latest Touch Down there,
-- the last who came first. Whoever hides now or hid then, or wants to be found neither there nor at all, isn't named. Nor
-- are the days before the last 30, or more than three nights a day: window by window they would tell somebody's whole past.
create function who_was_there(p_from timestamptz, p_to timestamptz, p_venue text default null)
returns table (
  id uuid, username text, display_name text, avatar_url text, bio text, vibe_score numeric, is_verified boolean,
  is_online boolean, last_seen timestamptz, gender text, hair_style text, body_type text, skin_tone text,
  outfit_vibe text, age_range text, venue_name text, checked_in_at timestamptz
)
language plpgsql volatile security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  blocked uuid[] := app.blocked_ids();
  pattern text := app.containing(split_part(p_venue, ',', 1)); -- cards add the city: "Vilakazi Yard, Soweto"
begin
  if coalesce(p_to < p_from or p_to - p_from > interval '48 hours', true) then
    raise exception 'invalid input: people are found within two days at most' using errcode = '22023';
  end if;
  if app.local_time(p_from)::date < app.today() - 30 then
    raise exception 'invalid input: people are found within the last 30 days' using errcode = '22023';
  end if;
  for day in 0 .. app.night(p_to) - app.night(p_from) loop
    if not app.may_ask('who was there', (app.night(p_from) + day)::text, 3) then
      raise exception 'permission denied: people are found on three nights a day' using errcode = '42501';
    end if;
  end loop;
  return query
  select met.* from (
    select distinct on (p.id) p.id, p.username, p.display_name, p.avatar_url, p.bio, p.vibe_score::numeric, p.is_verified,
      p.is_online, p.last_seen, p.gender, p.hair_style, p.body_type, p.skin_tone, p.outfit_vibe, p.age_range,
      there.venue_name, there.checked_in_at
    from (
      select c.user_id, e.venue_name, c.checked_in_at
      from (
        select t.event_id, t.user_id, t.checked_in_at, t.identity_mode from public.live_checkins t
        union all
        select t.event_id, t.user_id, t.checked_in_at, t.identity_mode from app.earlier_touchdowns t) c
      join public.events e on e.id = c.event_id
      join app.listed_people p on p.id = c.user_id
      where c.checked_in_at between p_from and p_to
        and e.deleted_at is null and not e.auto_hidden and (pattern is null or e.venue_name ilike pattern)
        and p.is_discoverable and p.share_events
        and app.goes_by_name(p.identity_mode, c.identity_mode, p.is_beacon_active, p.beacon_expires_at)
        and p.id <> auth.uid() and p.id <> all (blocked)
      order by c.checked_in_at desc
      limit 400) there
    join public.profiles p on p.id = there.user_id
    order by p.id, there.checked_in_at desc) met
  order by met.checked_in_at desc
  limit 200;
end $$;

-- The most often met first. People are ranked first and asked for their privacy last, so that only those on the list cost a
-- look.
create function get_crossed_paths(p_user_id uuid, p_limit integer default 50)
returns table (
  user_id uuid, username text, display_name text, avatar_url text, vibe_score numeric, is_online boolean,
  last_seen timestamptz, is_verified boolean, identity_mode text, crossings integer, venues text[],
  last_crossed_at timestamptz
)
language plpgsql stable security definer set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  return query
  select p.id, p.username, p.display_name, p.avatar_url, p.vibe_score::numeric, p.is_online, p.last_seen,
    p.is_verified, p.identity_mode, met.crossings,
    array(select distinct e.venue_name from public.events e
          where e.id = any (met.event_ids) and e.venue_name <> '' order by e.venue_name limit 4),
    met.last_crossed_at
  from (
    select * from app.crossings_of(p_user_id) c
    order by c.crossings desc, c.last_crossed_at desc, c.user_id
    offset 0
  ) met
  join public.profiles p on p.id = met.user_id and p.is_discoverable
  where app.shows_whereabouts(met.user_id)
  order by met.crossings desc, met.last_crossed_at desc, met.user_id
  limit least(greatest(p_limit, 0), 500);
end $$;

create function send_path_star(p_from uuid, p_to uuid, p_event_id uuid default null) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_from);
  insert into public.path_stars (from_user_id, to_user_id, event_id) values (p_from, p_to, p_event_id)
  on conflict do nothing;
  return true;
end $$;

create function drop_path_trace(
  p_user_id uuid, p_lat double precision, p_lon double precision, p_note text default null
) returns boolean
language plpgsql set search_path = '' as $$
begin
  perform app.require_self(p_user_id);
  insert into public.path_traces (user_id, lat, lon, note) values (p_user_id, p_lat, p_lon, p_note);
  return true;
end $$;

-- Guests may look people up; everything else needs an account.
revoke execute on function
  my_profile, update_profile, create_user_profile, update_username, username_taken, log_visit,
  panic_disappear, undo_panic, claim_referral, shown_profile, profile_counts, search_people, get_safe_nearby_ravazu,
  suggested_follows, passport, find_kin, birthdays_on, score_sample, global_stats, follow_user, unfollow_user, mutual_ids, mutuals_online,
  crew_activity, crew_going_counts, crew_moves, feed_people,
  create_crew, accept_crew_invite, crew_candidates, count_path_crossings, get_crossed_paths, send_path_star,
  who_was_there, drop_path_trace,
  check_sign_up, stay_online, drop_push_token, ties_with, follow_list, blocked_people
from public, anon, authenticated;
grant execute on function
  my_profile, update_profile, create_user_profile, update_username, username_taken, log_visit,
  panic_disappear, undo_panic, claim_referral, shown_profile, profile_counts, search_people, get_safe_nearby_ravazu,
  suggested_follows, passport, find_kin, birthdays_on, score_sample, global_stats, follow_user, unfollow_user, mutual_ids, mutuals_online,
  crew_activity, crew_going_counts, crew_moves, feed_people,
  create_crew, accept_crew_invite, crew_candidates, count_path_crossings, get_crossed_paths, send_path_star,
  who_was_there, drop_path_trace,
  check_sign_up, stay_online, drop_push_token, ties_with, follow_list, blocked_people
to authenticated, service_role;
grant execute on function
  my_profile, username_taken, check_sign_up, shown_profile, profile_counts, search_people, global_stats, ties_with,
  follow_list, drop_push_token
to anon;
revoke execute on function
  app.add_profile, app.follow_account, app.guard_profile, app.time_beacon, app.keep_profile_rules, app.keep_birthday, app.signal_profile, app.signal_edit, app.take_turns,
  app.take_push_token, app.silence_phone,
  app.count_follower, app.uncount_followers, app.keep_known_as, app.part_blocked_pair, app.guard_crew_invite, app.clear_unseen_invite, app.refuse_fourth, app.decline_across_block, app.withdraw_crew_invites, app.masked, app.may_ask, app.knows_name, app.shows_page,
  app.refuse_unmet, app.followed_ids, app.open_ids,
  app.named_ids, app.kin, app.counted_kin, app.deeds_of, app.crossings_of
from public;
