-- The own profile: what its owner reads and changes.
set search_path = public, extensions;

create function my_profile() returns setof profiles
language plpgsql stable security definer set search_path = '' as $$
declare
  me public.profiles;
begin
  select * into me from public.profiles p where p.id = auth.uid();
  if found then
    me.vibe_score := me.own_score;
    return next me;
  end if;
end $$;

-- Stores the members of p_updates that name columns the owner may write; everything else in it is ignored.
create function update_profile(p_user_id uuid, p_updates jsonb) returns setof profiles
language plpgsql security definer set search_path = '' as $$
declare
  sent public.profiles;
begin
  perform app.require_self(p_user_id);
  select * into sent from public.profiles p where p.id = p_user_id for update;
  sent := jsonb_populate_record(sent, p_updates);
  update public.profiles p set
    username = sent.username, display_name = sent.display_name, avatar_url = sent.avatar_url,
    cover_url = sent.cover_url, bio = sent.bio, location = sent.location, city = sent.city,
    interests = sent.interests, career_title = sent.career_title, career_description = sent.career_description,
    looks_description = sent.looks_description, gender = sent.gender, hair_style = sent.hair_style,
    body_type = sent.body_type, skin_tone = sent.skin_tone, outfit_vibe = sent.outfit_vibe,
    age_range = sent.age_range, profile_gallery = sent.profile_gallery, writing_style = sent.writing_style,
    is_online = sent.is_online, last_seen = sent.last_seen, identity_mode = sent.identity_mode,
    is_beacon_active = sent.is_beacon_active, beacon_expires_at = sent.beacon_expires_at,
    is_discoverable = sent.is_discoverable, share_events = sent.share_events, show_online = sent.show_online,
    updated_at = sent.updated_at, real_name = sent.real_name, email = sent.email, first_name = sent.first_name,
    surname = sent.surname, clan_name = sent.clan_name, home_village = sent.home_village,
    languages = sent.languages, community_tags = sent.community_tags, siblings = sent.siblings,
    emergency_contacts = sent.emergency_contacts, birth_date = sent.birth_date, birth_year = sent.birth_year,
    age = sent.age, lat = sent.lat, lon = sent.lon, country = sent.country, suburb = sent.suburb,
    address = sent.address, home_base = sent.home_base, website = sent.website, looking_for = sent.looking_for,
    preferred_areas = sent.preferred_areas, theme_id = sent.theme_id, push_token = sent.push_token,
    wants_email = sent.wants_email, confirm_later = sent.confirm_later
  where p.id = p_user_id;
  return query select * from public.my_profile();
end $$;

-- The last step of sign-up: the row is there already unless the account is older than its profile.
create function create_user_profile(p_payload jsonb) returns setof profiles
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := (p_payload ->> 'id')::uuid;
begin
  perform app.require_self(me);
  if not exists (select from public.profiles p where p.id = me) then
    perform app.add_profile(u.id, '{}', u.email_confirmed_at is not null) from auth.users u where u.id = me;
  end if;
  return query select * from public.update_profile(me, (
    select coalesce(jsonb_object_agg(sent.key, sent.value), '{}') from jsonb_each(p_payload) sent
    where sent.key in ('username', 'display_name', 'city', 'gender', 'birth_year', 'birth_date', 'interests',
      'is_discoverable', 'wants_email', 'confirm_later')));
end $$;

create function update_username(p_user_id uuid, p_username text) returns text
language plpgsql set search_path = '' as $$
declare
  stored text;
begin
  perform app.require_self(p_user_id);
  if p_username !~ '^[A-Za-z0-9_.]{3,24}$' then
    raise exception 'invalid input: a username has 3 to 24 letters, digits, dots and underscores' using errcode = '22023';
  end if;
  update public.profiles p set username = p_username, updated_at = now() -- one's other devices hear of it
  where p.id = p_user_id returning p.username into stored;
  return stored;
end $$;

create function username_taken(p_username text) returns boolean
language sql stable security definer set search_path = '' as $$
  select app.is_house_name(p_username)
    or exists (select from public.profiles p where lower(p.username) = lower(p_username))
$$;

-- A day counts once; days in a row make the streak.
create function log_visit() returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  today date := app.today();
  me public.profiles;
  counts boolean;
begin
  select * into me from public.profiles p where p.id = auth.uid() for update;
  counts := me.id is not null and (me.last_active is null or me.last_active < today);
  if counts then
    me.current_streak := case when me.last_active = today - 1 then me.current_streak + 1 else 1 end;
    if me.current_streak >= 7 and 'loyal_raroz' <> all (me.badges) then
      me.badges := me.badges || 'loyal_raroz'::text;
    end if;
    update public.profiles p set current_streak = me.current_streak, last_active = today, last_active_at = now(),
      badges = me.badges
    where p.id = me.id;
  end if;
  return jsonb_build_object('current_streak', coalesce(me.current_streak, 0), 'counted', counts,
    'badges', to_jsonb(coalesce(me.badges, '{}')));
end $$;

-- The phone says every few minutes that it is there; the profile is written only when its owner comes online by that.
create function stay_online() returns void
language plpgsql security definer set search_path = '' as $$
begin
  insert into app.heartbeats (user_id) select p.id from public.profiles p where p.id = auth.uid()
  on conflict (user_id) do update set seen_at = now();
  update public.profiles p set is_online = true
  where p.id = auth.uid() and not p.is_online and p.show_online and p.identity_mode <> 'ghost'
    and p.id in (select l.id from app.listed_people l);
end $$;

-- All at once: no mode, beacon, position or Touch Down of this night is left to follow the caller by. Phones repeat it until
-- they have an answer, and after changes that arrived late: a switch that is on again was on before.
create function panic_disappear() returns boolean
language plpgsql security definer set search_path = '' as $$
begin
  update public.profiles p set
    before_panic = jsonb_build_object('at', now(),
      'identity_mode', coalesce(p.before_panic ->> 'identity_mode', p.identity_mode),
      'is_discoverable', p.is_discoverable or (p.before_panic ->> 'is_discoverable')::boolean is true,
      'show_online', p.show_online or (p.before_panic ->> 'show_online')::boolean is true,
      'share_events', p.share_events or (p.before_panic ->> 'share_events')::boolean is true),
    updated_at = now(), -- older choices that other devices still hold come too late
    identity_mode = 'ghost', is_beacon_active = false, beacon_expires_at = null, is_discoverable = false,
    show_online = false, share_events = false, is_online = false, last_seen = null, lat = null, lon = null
  where p.id = auth.uid();
  if not found then
    raise exception 'permission denied: no profile to hide' using errcode = '42501';
  end if;
  update public.user_deep_profile d set home_lat = null, home_lon = null where d.user_id = auth.uid(); -- a copy of that position
  -- At a festival or an exhibition one of last week may last until its end.
  delete from public.live_checkins c
  where c.user_id = auth.uid() and app.night(c.checked_in_at) >= app.night(now() - interval '6 hours')
    and (c.expires_at > now() or c.checked_in_at > now() - interval '6 hours');
  return true;
end $$;

-- The way back, from any device.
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

create function claim_referral(p_code text) returns boolean
language plpgsql security definer set search_path = '' as $$
declare
  host uuid;
begin
  select p.id into host from public.profiles p
  where p.referral_code = upper(btrim(p_code)) and p.id <> auth.uid()
  order by p.created_at limit 1;
  if host is null
    or not exists (select from public.profiles p where p.id = auth.uid() and p.created_at > now() - interval '7 days')
    or not app.claim_reward(auth.uid(), 'referral', auth.uid())
  then
    return false;
  end if;
  update public.profiles p set referral_count = p.referral_count + 1 where p.id = host;
  return true;
end $$;
