-- Tickets, the door and its guest list, and what a host hears of the guests.
set search_path = public, extensions;

-- Its last part is a signature: nobody else can write a ticket for this answer.
create function app.ticket_text(p_event_id uuid, p_user_id uuid, p_answer_id text) returns text
language sql stable security definer set search_path = '' as $$
  select format('rararudezuz://%s/%s/%s/', p_event_id, p_user_id, p_answer_id) || left(encode(extensions.hmac(
    p_event_id::text || p_user_id::text || p_answer_id, s.value, 'sha256'), 'hex'), 32)
  from app.secrets s where s.name = 'tickets'
$$;

create function generate_ticket_token(p_rsvp_id uuid) returns text
language plpgsql stable security definer set search_path = '' as $$
declare
  answer public.event_rsvps;
begin
  select * into answer from public.event_rsvps a
  where a.id = p_rsvp_id and a.user_id = auth.uid() and a.status = 'going';
  if answer.id is null then
    raise exception 'permission denied: not a going answer of yours' using errcode = '42501';
  end if;
  perform app.require_door(answer.event_id, answer.user_id);
  return app.ticket_text(answer.event_id, answer.user_id, answer.id::text);
end $$;

-- Whoever has blocked somebody who works at a door has another id there, and an alias made of it: their own would lead to the name
-- that they go by now.
create function app.door_id(p_user uuid, p_event_id uuid) returns uuid
language sql stable security definer set search_path = ''
return app.pseudonym(p_user, 'door of ' || p_event_id);

-- What an event was called, and cost, when it was held back: its host may have written since where to pay. And who performed there or
-- shared a lift: nobody reads on because they were tagged, took an act's card, or offered a lift since.
create table app.held_words (
  event_id uuid primary key references events on delete cascade,
  words jsonb not null,
  involved uuid[] not null
);
create function app.keep_held_words(old public.events, new public.events) returns void
language plpgsql security definer set search_path = '' as $$
begin
  delete from app.held_words h where h.event_id = new.id;
  if new.auto_hidden then
    insert into app.held_words
    values (new.id, jsonb_build_object('title', new.title, 'price', new.price, 'rsvp_tiers', new.rsvp_tiers), array(
      select coalesce(g.user_id, p.user_id) from public.event_guests g left join public.players p on p.id = g.player_id
      where g.event_id = new.id
      union
      select c.driver_id from public.event_carpools c where c.event_id = new.id
      union
      select r.rider_id from public.event_carpool_requests r where r.event_id = new.id));
  end if;
end $$;

-- A place is a few words; so many digits are a telephone or an account.
create function app.without_numbers(p_place text) returns text
language sql immutable
return regexp_replace(p_place, '\d(?:[\s().+/-]*\d){6,}', '…', 'g');

-- Where the caller is going, the nearest event first, with what stands on their tickets. Of an event that is held back they read no more
-- than that, and no pictures; where and when it is they read as it stands now. So does whoever answered "Maybe", performs there or
-- shares a lift, who hears that it has moved: nothing else of it, and not across a block.
create function own_tickets(p_event_id uuid default null)
returns table (id uuid, event_id uuid, user_id uuid, status text, tier_id text, created_at timestamptz, performs boolean, events jsonb)
language sql stable security definer set search_path = '' as $$
  select a.id, a.event_id, auth.uid(), a.status, a.tier_id, a.created_at,
    a.status = 'performs' or exists (select from public.event_guests g where g.event_id = a.event_id and g.user_id = auth.uid()),
    (jsonb_build_object('id', e.id, 'title', e.title, 'event_date', e.event_date, 'event_time', e.event_time, 'end_date', e.end_date,
      'end_time', e.end_time, 'venue_name', e.venue_name, 'address', e.address, 'city', e.city, 'lat', e.lat, 'lon', e.lon,
      'price', e.price, 'rsvp_tiers', e.rsvp_tiers, 'status', e.status, 'auto_hidden', e.auto_hidden,
      'age_restriction', e.age_restriction, 'min_age', e.min_age)
    || case when e.auto_hidden then jsonb_build_object('event_time', left(e.event_time, 5), 'end_time', left(e.end_time, 5),
        'venue_name', app.without_numbers(e.venue_name), 'address', app.without_numbers(e.address), 'city', app.without_numbers(e.city))
        || coalesce(held.words, '{}')
      else jsonb_build_object('poster_mode', e.poster_mode, 'media', e.media, 'media_urls', e.media_urls, 'cover_url', e.cover_url,
        'image_url', e.image_url, 'cover_image', e.cover_image) end)
      - case a.status when 'going' then '{}' else '{price,rsvp_tiers}' end::text[]
  from (
    select r.id, r.event_id, r.status, r.tier_id, r.created_at from public.event_rsvps r
    where r.user_id = auth.uid() and r.status in ('going', 'maybe')
    union all
    (select distinct on (part.event_id) part.id, part.event_id, part.status, null, part.created_at
    from (
      select g.id, g.event_id, 'performs' as status, g.created_at from public.event_guests g
      where g.user_id = auth.uid() or g.player_id = any (array(select p.id from public.players p where p.user_id = auth.uid()))
      union all
      select c.id, c.event_id, 'rides', c.created_at from public.event_carpools c where c.driver_id = auth.uid()
      union all
      select r.id, r.event_id, 'rides', r.created_at from public.event_carpool_requests r
      where r.rider_id = auth.uid() and r.status <> 'declined') part
    where not exists (
      select from public.event_rsvps r where r.event_id = part.event_id and r.user_id = auth.uid() and r.status in ('going', 'maybe'))
    order by part.event_id, part.status)) a
  join public.events e on e.id = a.event_id left join app.held_words held on held.event_id = e.id
  where e.deleted_at is null and (not e.auto_hidden or app.is_held_back(e))
    and (a.status = 'going' or e.auto_hidden and (a.status = 'maybe' or auth.uid() = any (held.involved))
      and not app.is_blocked(auth.uid(), e.author_id))
    and (p_event_id is null or e.id = p_event_id)
  -- What is ahead before what is over, and of each the nearest: tonight's ticket is never the one that is left out.
  order by coalesce(e.ends_on < app.today() - 1, false), greatest(e.event_date - app.today(), app.today() - e.ends_on)
  limit 100
$$;

-- Who stands at the door, what they answered, and whether they are in: `admission_id` is `p_id` when they came in by this very attempt,
-- however often it was repeated within half an hour, and another one when they were in already, since `admitted_at`: a phone that heard no
-- answer goes on with its attempt, and would let in a copy of the ticket all night. `refusal`: why somebody who is going isn't let in.
-- `tier`: what they booked and pay. `door`: how many are in.
create function app.let_in(p_id uuid, p_answer public.event_rsvps) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  admission uuid := (
    select c.id from public.event_checkins c
    where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id) and not app.was_earlier_day(c.event_id, c.checked_in_at));
  first_in timestamptz;
  refusal text;
begin
  if admission is null and p_answer.status = 'going' then
    begin
      delete from public.event_checkins c
      where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id) and app.was_earlier_day(c.event_id, c.checked_in_at)
      returning c.created_at into first_in;
      -- Whichever is taken: an attempt that is repeated at the same moment brings its own id again.
      insert into public.event_checkins (id, event_id, user_id) values (p_id, p_answer.event_id, p_answer.user_id)
      on conflict do nothing;
      -- Weeks in a row are counted by the first night: a festival that runs into the next one takes none away.
      update public.event_checkins c set created_at = first_in
      where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id) and first_in is not null;
      select c.id into admission from public.event_checkins c
      where (c.event_id, c.user_id) = (p_answer.event_id, p_answer.user_id);
    exception when insufficient_privilege then
      refusal := sqlerrm;
    end;
  end if;
  return (
    select jsonb_build_object(
      'user_id', shown.id, 'username', case when shown.id = p.id then p.username else app.ghost_alias(shown.id) end,
      'avatar_url', case when shown.id = p.id then p.avatar_url end, 'vibe_score', case when shown.id = p.id then p.vibe_score end,
      'status', p_answer.status,
      'admission_id', case when came.checked_in_at < now() - interval '30 minutes' then p_answer.id else admission end,
      'admitted_at', came.checked_in_at, 'refusal', refusal,
      'tier', (
        -- Whoever performs there pays nothing. Anybody may have claimed that act's card, so the door reads who they say they are.
        select case when act.name is not null
          then t || jsonb_build_object('price', 0, 'name', concat_ws(' · ', t ->> 'name', 'here as ' || act.name)) else t end
        from public.events e
        cross join jsonb_array_elements(case jsonb_typeof(e.rsvp_tiers) when 'array' then e.rsvp_tiers else '[]' end) t
        cross join lateral (select min(coalesce(g.guest_name, 'a guest')) as name from public.event_guests g where g.event_id = e.id and g.user_id = p.id) act
        where e.id = p_answer.event_id and t ->> 'id' = p_answer.tier_id limit 1),
      'door', app.let_in_today(p_answer.event_id))
    from public.profiles p
    left join public.event_checkins came on came.id = admission
    cross join lateral (select case when app.has_blocked_me(p.id) or not app.names_guest(p, app.needs_lifts(p_answer.event_id))
      then app.door_id(p.id, p_answer.event_id) else p.id end as id offset 0) shown
    where p.id = p_answer.user_id);
end $$;

create function app.require_scanner(p_event_id uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not app.can_scan_event(p_event_id) then
    raise exception 'permission denied: not your door' using errcode = '42501';
  end if;
end $$;

-- Null: not on the guest list, which a true ticket alone is told. A made-up one would find out who comes, also of those who have
-- blocked the caller.
create function secure_check_in(p_id uuid, p_event_id uuid, p_user_id uuid, p_ticket text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  shown constant text := split_part(p_ticket, '/', 5);
  answer public.event_rsvps;
begin
  perform app.require_scanner(p_event_id);
  select * into answer from public.event_rsvps a where a.event_id = p_event_id and a.user_id = p_user_id;
  if (p_ticket = app.ticket_text(p_event_id, p_user_id, shown)) is not true or answer.id::text <> shown then
    raise exception 'permission denied: this ticket is not valid here' using errcode = '42501';
  elsif answer.id is null then
    return null;
  end if;
  return app.let_in(p_id, answer);
end $$;

-- What people read to each other when a code cannot be scanned: the beginning of the answer's id.
create function app.ticket_reference(p_answer_id uuid) returns text
language sql immutable
return left(p_answer_id::text, 8);

-- Without the sign that people put before a name or a reference.
create function app.typed_guest(p_text text) returns text
language sql immutable
return lower(btrim(regexp_replace(left(coalesce(p_text, ''), 100), '^\s*(ref:|[@#])', '', 'i')));

-- By what was typed: the whole username, a ticket's reference, or a part of a username that fits one guest alone. Null: nobody.
-- Whoever has blocked the caller goes by the alias that the guest list shows, and by their name only while the door is open, when they
-- stand there and say it in full: it would tell days before that they are coming, and a new name letter by letter.
create function check_in_attendee(p_id uuid, p_event_id uuid, p_text text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  typed text := app.typed_guest(p_text);
  found uuid[];
  blockers uuid[] := app.blocker_ids();
  is_on constant boolean := app.needs_lifts(p_event_id);
begin
  perform app.require_scanner(p_event_id);
  if typed = '' then
    return null;
  end if;
  -- The whole name first, which is found without a look at thousands of others.
  select array[a.id] into found from public.event_rsvps a join public.profiles p on p.id = a.user_id
  where a.event_id = p_event_id and lower(p.username) = typed
    and (a.user_id <> all (blockers) and app.names_guest(p, is_on) or not exists (
      select from public.events e
      where e.id = p_event_id and (app.door_opens(e) > now() or app.event_end(e) < now() - interval '6 hours')));
  if found is null then
    with hits as (
      select a.id, app.ticket_reference(a.id) = typed as is_reference
      from public.event_rsvps a
      -- One by one (offset 0): for thousands of guests, everybody's names would be read.
      cross join lateral (
        select coalesce(app.ghost_alias(app.guest_alias(one, p_event_id, is_on, blockers)), one.username) as name
        from public.profiles one where one.id = a.user_id offset 0) p
      where a.event_id = p_event_id
        and (app.is_called(p.name, typed) or app.ticket_reference(a.id) = typed))
    select array_agg(h.id) into found from hits h where h.is_reference = (select bool_or(best.is_reference) from hits best);
  end if;
  if cardinality(found) = 1 then
    return (select app.let_in(p_id, a) from public.event_rsvps a where a.id = found[1]);
  elsif exists (select from public.event_rsvps a where a.id = any (found) and a.status = 'going') then
    raise exception 'invalid input: several guests match. Choose one from the list' using errcode = '22023';
  end if;
  return null;
end $$;

-- The alias under which somebody stands on the guest list; null where their name does.
create function app.guest_alias(p_guest public.profiles, p_event_id uuid, p_is_on boolean, p_blockers uuid[]) returns uuid
language sql stable
return case when p_guest.id = any (p_blockers) or not app.names_guest(p_guest, p_is_on) then app.door_id(p_guest.id, p_event_id) end;

-- Everybody who answered, the newest first, by name, and who of them is in: for the door's team. A page begins behind the answer that
-- was given at `p_before` and has the id `p_after`.
create function guest_list(
  p_event_id uuid, p_text text default '', p_status text default null, p_before timestamptz default null,
  p_after uuid default null, p_limit integer default 50)
returns table (
  id uuid, user_id uuid, username text, avatar_url text, status text, created_at timestamptz, checked_in_at timestamptz,
  city text)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  typed text := app.typed_guest(p_text);
  blockers uuid[] := app.blocker_ids();
  is_on constant boolean := app.needs_lifts(p_event_id);
  today constant timestamptz := (select app.day_began(e) from public.events e where e.id = p_event_id);
  matching uuid[];
begin
  perform app.require_scanner(p_event_id);
  if typed <> '' then
    -- Looked up together: one by one, in the order of their answers, thousands of guests take three times as long.
    matching := array(
      select guest.id
      from (
        select p.id, p.username, app.guest_alias(p, p_event_id, is_on, blockers) as alias from public.profiles p
        where p.id = any (array(select a.user_id from public.event_rsvps a where a.event_id = p_event_id)) offset 0) guest
      where app.is_called(case when guest.alias is null then guest.username else app.ghost_alias(guest.alias) end, typed));
  end if;
  return query
  select a.id, coalesce(p.alias, a.user_id), case when p.alias is null then p.username else app.ghost_alias(p.alias) end,
    case when p.alias is null then p.avatar_url end, a.status, a.created_at, case when c.checked_in_at >= today then c.checked_in_at end,
    case when p.alias is null and p.is_open then p.city end
  from public.event_rsvps a
  cross join lateral (
    select one.username, one.avatar_url, one.city, app.guest_alias(one, p_event_id, is_on, blockers) as alias,
      app.goes_by_name(one.identity_mode, null, one.is_beacon_active, one.beacon_expires_at) as is_open
    from public.profiles one where one.id = a.user_id offset 0) p
  left join public.event_checkins c on c.event_id = a.event_id and c.user_id = a.user_id
  where a.event_id = p_event_id
    and (p_status is null or a.status = p_status)
    and (typed = '' or a.user_id = any (matching) or app.ticket_reference(a.id) = typed)
    and (p_before is null or (a.created_at, a.id) < (p_before, p_after))
  order by a.created_at desc, a.id desc
  limit least(greatest(p_limit, 0), 1000);
end $$;

-- Who helps at an event, by name, for its author.
create function event_team(p_event_id uuid)
returns table (id uuid, user_id uuid, role text, username text, avatar_url text)
language sql stable security definer set search_path = '' as $$
  select r.id, r.user_id, r.role, case when shown.named then p.username else app.ghost_alias(app.door_id(p.id, p_event_id)) end,
    case when shown.named then p.avatar_url end
  from public.event_roles r join public.profiles p on p.id = r.user_id and p.deleted_at is null
  cross join lateral (select app.names_guest(p, app.needs_lifts(p_event_id)) as named offset 0) shown
  where r.event_id = p_event_id and app.is_event_author(p_event_id)
  order by r.created_at, r.id
$$;

-- What people did at one event of the caller's, the newest first; without an event, at all of them, and who follows the caller.
-- An answer names its guest, as the guest list does; for all else whoever hides has an alias. A page begins behind the deed
-- that was done at `p_before` and has the id `p_after`.
create function host_activity(
  p_event_id uuid default null, p_kind text default null, p_before timestamptz default null, p_after uuid default null,
  p_limit integer default 50)
returns table (id uuid, kind text, created_at timestamptz, title text, person jsonb, words text, rating integer)
language plpgsql stable security definer set search_path = '' set plan_cache_mode = force_custom_plan as $$
declare
  me constant uuid := auth.uid();
  wanted constant integer := least(greatest(p_limit, 0), 200);
  -- No row at all stands behind the first page.
  before constant timestamptz := coalesce(p_before, 'infinity');
  after constant uuid := coalesce(p_after, 'ffffffff-ffff-ffff-ffff-ffffffffffff');
begin
  return query
  with own as materialized (
    select e.id, e.title from public.events e
    where e.author_id = me and e.deleted_at is null and (p_event_id is null or e.id = p_event_id)
  ), deeds as (
    select done.*, own.title from own cross join lateral (
      (select v.id, 'vibe' as kind, v.created_at, v.user_id, v.event_id as place, v.identity_mode as mode, null as words, null::integer as rating
       from public.event_vibes v
       where v.event_id = own.id and v.user_id <> me and (v.created_at, v.id) < (before, after)
         and coalesce(p_kind, 'vibe') = 'vibe'
       order by v.created_at desc, v.id desc limit wanted)
      union all
      (select a.id, 'rsvp', a.created_at, a.user_id, a.event_id, null, a.status, null
       from public.event_rsvps a
       where a.event_id = own.id and a.user_id <> me and (a.created_at, a.id) < (before, after)
         and coalesce(p_kind, 'rsvp') = 'rsvp'
       order by a.created_at desc, a.id desc limit wanted)
      union all
      (select o.id, 'echo', o.created_at, o.user_id, o.event_id, o.identity_mode, left(o.body, 100), null
       from public.echoes o
       where o.event_id = own.id and o.user_id <> me and not o.withheld and (o.created_at, o.id) < (before, after)
         and coalesce(p_kind, 'echo') = 'echo'
       order by o.created_at desc, o.id desc limit wanted)
      union all
      (select r.id, 'rating', r.created_at, r.user_id, r.event_id, r.identity_mode, r.review, r.rating
       from public.event_ratings r
       where r.event_id = own.id and r.user_id <> me and not r.withheld and (r.created_at, r.id) < (before, after)
         and coalesce(p_kind, 'rating') = 'rating'
       order by r.created_at desc, r.id desc limit wanted)) done
    union all
    (select f.id, 'follow', f.created_at, f.follower_id, app.place('host', me), null, null, null, null
     from public.follows f
     where p_event_id is null and f.following_id = me and (f.created_at, f.id) < (before, after)
       and coalesce(p_kind, 'follow') = 'follow'
     order by f.created_at desc, f.id desc limit wanted)
  ), newest as materialized (
    select * from deeds d order by d.created_at desc, d.id desc limit wanted
  )
  select n.id, n.kind, n.created_at, n.title,
    -- An answer is named, at least at first, and likes come within seconds of it: under their alias a host would find whose stars and
    -- Echoes these are.
    app.person_card(n.user_id, n.place, n.mode, n.kind = 'rsvp' and not app.has_blocked_me(n.user_id) and exists (
        select from public.profiles p where p.id = n.user_id and app.names_guest(p, app.needs_lifts(n.place))),
      case when n.kind <> 'follow' then n.created_at end, -- which goes on
      case when n.kind in ('rsvp', 'vibe', 'rating') then n.kind end), n.words, n.rating
  from newest n order by n.created_at desc, n.id desc;
end $$;
