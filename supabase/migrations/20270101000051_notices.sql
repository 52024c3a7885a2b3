-- What each notice says, and to whom.
set search_path = public, extensions;

-- Does a notice name who did it to this person? Not in hiding, and children to friends alone.
create function app.signs_to(p_actor profiles, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_actor.identity_mode = 'public' and (not app.is_child(p_actor.id) or app.follow_each_other(p_actor.id, p_to));
end $$;
revoke execute on function app.signs_to from public;

-- Nobody writes onto the phone of whoever has blocked them; it may be about the way out all the same, so there are other words instead.
create function app.unless_blocked(p_writer uuid, p_reader uuid, p_words text, p_instead text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when exists (select from public.user_blocks b where b.blocker_id = p_reader and b.blocked_id = p_writer)
    then p_instead else p_words end;
end $$;

-- The same for what stands on an event. While it is held back nobody else reads its host's words either: they may be new ones, such as
-- where to pay. What a moderator removed is told by its name.
create function app.unless_held(p_event public.events, p_reader uuid, p_words text, p_instead text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when p_event.auto_hidden
      and not exists (select from public.event_removals r where r.event_id = p_event.id and r.by_moderators) then p_instead
    else app.unless_blocked(p_event.author_id, p_reader, p_words, p_instead) end;
end $$;
-- Its page shows its guests neither this news nor what it changes by itself.
create function app.closed_page(p_event public.events) returns jsonb
language sql immutable
return case when p_event.auto_hidden then '{"is_page_closed": true}' else '{}' end::jsonb;
revoke execute on function app.unless_blocked, app.unless_held, app.closed_page from public;

-- Whoever was at an event can't take their answer back any more: a week after its end nothing that is said there rings them,
-- nor who follows it. What is held back rings nobody either: it may be the very words that people complained about.
create function app.still_rings(p_event_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select (app.event_end(e) > now() - interval '7 days') is not false and e.deleted_at is null and not e.auto_hidden
  from public.events e where e.id = p_event_id
$$;
revoke execute on function app.still_rings from public;

-- Who may be at an event by their own word or the door's, longer than lists say so, whatever they have answered since, and also if they
-- have disappeared there.
create function app.may_be_there(p_event public.events) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select c.user_id from public.live_checkins c
  where c.event_id = p_event.id and c.expires_at > now() and c.checked_in_at > now() - interval '1 day'
  union all
  select i.user_id from public.event_checkins i where i.event_id = p_event.id and i.checked_in_at > now() - interval '1 day'
  union all
  select p.id from public.profiles p
  where exists (select from app.unseen_leavers l where l.event_id = p_event.id and l.until > now())
    and (p.before_panic is not null or p.updated_at > now() - interval '1 day') -- some have come back since
    and app.pseudonym_by((select s.value from app.secrets s where s.name = 'pseudonyms'), p.id, 'left ' || p_event.id) in (
      select l.alias from app.unseen_leavers l where l.event_id = p_event.id and l.until > now())
$$;
revoke execute on function app.may_be_there from public;

-- Who hears of a match: not whoever typed it, nor whoever has blocked them or the host, whose words the names of the sides are; and
-- nobody while its event is held back, or once it was taken down.
create function app.hears_of_match(p_fan uuid, p_event uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_fan is distinct from auth.uid() and not exists (
    select from public.events e
    where e.id = p_event and (e.auto_hidden or e.deleted_at is not null or exists (
      select from public.user_blocks b where b.blocker_id = p_fan and b.blocked_id in (e.author_id, auth.uid()))));
end $$;
revoke execute on function app.hears_of_match from public;

-- To guests of an event, and to those who may come.
create function app.guest_notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
declare
  next_night uuid;
begin
  case p_kind
    -- About an event: to the people its team picked, as far as they can be found, and to everybody with a like or an answer.
    when 'event_invite' then return query
      select guest.id, p_sender, e.id, 'You''re invited 🎉',
        format('%s invited you to "%s"', host.username, coalesce(nullif(e.title, ''), 'an event')),
        jsonb_build_object('event_id', e.id, 'event_title', coalesce(nullif(e.title, ''), 'an event'))
      from public.events e
      join public.profiles host on host.id = p_sender
      join public.profiles guest on guest.id = any (p_chosen) and guest.id <> p_sender and guest.deleted_at is null
      where e.id = p_subject and app.can_manage_event(e.id)
        and e.status = 'published' and not e.auto_hidden and coalesce(app.event_end(e) > now(), true)
        and (guest.is_discoverable and app.goes_by_name(guest.identity_mode, null, guest.is_beacon_active, guest.beacon_expires_at)
          or app.is_connected(p_sender, guest.id))
        -- Nobody under 18 is invited to a night for adults. Any other age would tell hosts how old somebody is: they hear who was invited.
        and (app.asked_age(e) >= 18 and app.years(guest.birth_date, guest.age, guest.birth_year) < 18) is not true;
    when 'event_cancelled', 'event_back' then
      next_night := case p_kind when 'event_cancelled' then public.next_date(p_subject) end;
      return query
      select guest.user_id, null::uuid, e.id,
        case p_kind when 'event_back' then '🎉 It''s on again' else '🚫 Event Cancelled' end,
        app.unless_held(e, guest.user_id, said.words, app.day_text(e)),
        jsonb_strip_nulls(jsonb_build_object('event_id', e.id, 'event_title', app.unless_held(e, guest.user_id, said.title, null),
          'next_event_id', next_night)) || app.closed_page(e)
      from public.events e
      cross join lateral ( -- made once for all (offset 0)
        select app.known_title(e) as title, case p_kind when 'event_cancelled' then app.off_text(e, next_night) else app.back_text(e) end as words
        offset 0) said
      join lateral (
        select v.user_id from public.event_vibes v where v.event_id = e.id
        union
        select a.user_id from public.event_rsvps a where a.event_id = e.id
        union
        select r.user_id from public.event_reminders r where r.event_id = e.id
        union
        select w.user_id from public.event_waitlist w where w.event_id = e.id and w.left_at is null
        union
        select app.sent_on_to(e.id)
        union
        select app.news_readers(e)
        union
        select app.booked_for(e)
        union -- the host, too, who would wait for guests: whoever was removed as well reads nothing any more
        select e.author_id from public.event_removals r
        where r.event_id = e.id and r.by_moderators and e.deleted_at is not null) guest on true
      where e.id = p_subject and (p_chosen is null or guest.user_id = any (p_chosen)) and p_sender is null;

    -- About an event that was changed: to whoever is going, waits for a place, was sent on to it, wanted to be reminded, asked for its
    -- news, or plays there. Who shares a lift agreed before that on an hour that nobody else can change.
    when 'event_changed' then return query
      select guest.user_id, null::uuid, e.id, notice.title,
        app.unless_held(e, guest.user_id, notice.body, app.day_text(e))
          || case when guest.user_id = any (lifts.people) then ' Agree again on when your lift leaves.' else '' end,
        jsonb_build_object('event_id', e.id) || app.closed_page(e)
      from public.events e
      join app.event_changes c on c.event_id = e.id
      cross join app.change_notice(e, c.what, c.known_day) notice
      cross join lateral ( -- looked for once (offset 0)
        select array(
          select unnest(array[r.rider_id, l.driver_id])
          from public.event_carpool_requests r join public.event_carpools l on l.id = r.carpool_id
          where r.event_id = e.id and r.status = 'accepted' and c.what && '{date,time}' and r.created_at < c.moved_at
            and not app.is_blocked(r.rider_id, l.driver_id)) as people
        offset 0) lifts
      join lateral (
        select a.user_id from public.event_rsvps a where a.event_id = e.id and a.status in ('going', 'maybe')
        union
        select r.user_id from public.event_reminders r where r.event_id = e.id
        union
        select told.user_id
        from (
          select app.news_readers(e)
          union
          select w.user_id from public.event_waitlist w where w.event_id = e.id and w.left_at is null
          union
          select app.sent_on_to(e.id)
          union
          select app.booked_for(e)) told (user_id)
        where c.what && '{date,time,end,place}'
          or 'age limit' = any (c.what) and app.is_child(told.user_id)) guest on true -- they would find out at the door
      where e.id = p_subject and p_sender is null
        -- Who is in has paid: it often costs more from eleven on.
        and not exists (
          select from public.event_checkins i
          where i.event_id = e.id and i.user_id = guest.user_id and i.checked_in_at >= app.day_began(e)
            and (c.what && '{date,time,end,place}' and i.checked_in_at <= c.moved_at) is not true);

    -- About the team's word to everybody: news to whoever asked for them, and changed plans to whoever is going, wants to be
    -- reminded or is there without an answer as well, and to the host. What only says what is on rings nobody. While the event is held
    -- back its team can still say that something is wrong there, and nothing else. That reaches everybody who may be there.
    when 'event_update' then return query
      select told.user_id, null::uuid, u.event_id,
        app.unless_held(e, told.user_id, '📢 ' || app.named_by_day(e), plain.title),
        case when e.auto_hidden then plain.body else app.unless_blocked(u.author_id, told.user_id, u.message, plain.body) end,
        -- An open app shows this one until it is read.
        app.closed_page(e) || case when u.update_type = 'safety' then '{"is_urgent": true}' else '{}' end::jsonb
      from public.event_updates u
      join public.events e on e.id = u.event_id and e.deleted_at is null
      cross join lateral (
        select '⚠️ Safety', 'If you are at this Yolv, look around you and do what the staff say. Leave if they ask you to.'
        where u.update_type = 'safety'
        union all
        select '📢 News', 'There is news for everybody who is going. Read it on its page.' where u.update_type <> 'safety') plain (title, body)
      join lateral (
        select f.user_id from public.event_followers f
        where f.event_id = u.event_id and (f.notify_results and u.update_type = 'result' or f.notify_updates and u.update_type in (
          'info', 'hype', 'shoutout', 'announcement', 'change', 'delay', 'cancellation', 'safety'))
        union
        select concerned.user_id
        from (
          select a.user_id from public.event_rsvps a where a.event_id = e.id and a.status in ('going', 'maybe')
          union
          select r.user_id from public.event_reminders r where r.event_id = e.id
          union
          select app.news_readers(e)
          union
          select app.booked_for(e)
          union
          select c.user_id from public.live_checkins c where c.event_id = e.id and app.is_here(c.checked_in_at, c.expires_at)
          union
          select e.author_id) concerned
        where u.update_type in ('change', 'delay', 'cancellation', 'safety')
        union
        select app.may_be_there(e) where u.update_type = 'safety') told on told.user_id <> u.author_id
      where u.id = p_subject and p_sender is null and (app.still_rings(u.event_id) or u.update_type = 'safety' and app.is_held_back(e))
        -- Once everybody is home a block ends it: nobody takes back their answer to a night that was.
        and ((app.event_end(e) > now() - interval '6 hours') is not false or not exists (
          select from public.user_blocks b where b.blocker_id = told.user_id and b.blocked_id in (e.author_id, u.author_id)));

    -- About an event: to the next in line, or to a line that has ended, by the database alone.
    when 'waitlist' then return query
      select w.user_id, null::uuid, e.id,
        case when w.tier_id is null or w.tier_id = any (app.open_tiers(e.rsvp_tiers)) then 'A spot opened up 🎟️'
          else 'Your waitlist has ended' end,
        format(case when w.tier_id is null then '"%s" has a place for you. First come, first served.'
          when w.tier_id <> all (app.open_tiers(e.rsvp_tiers)) then 'What you wait for at "%s" is no longer offered. See what else there is.'
          else '%2$s at "%1$s" has a place for you. First come, first served.' end,
          app.unless_held(e, w.user_id, app.named_by_day(e), 'an event'), (
          select t ->> 'name' from jsonb_array_elements(e.rsvp_tiers) t where t ->> 'id' = w.tier_id limit 1)),
        jsonb_build_object('event_id', e.id)
      from public.event_waitlist w join public.events e on e.id = w.event_id
      where e.id = p_subject and w.user_id = any (p_chosen) and p_sender is null;

    -- To oneself: today's events of the own answers (about oneself), or one event (about the reminder that is due).
    when 'event_day' then return query
      select p_sender, null::uuid, e.id, '🎉 Today''s the day!',
        app.unless_held(e, p_sender, e.title, 'An event') || ' is happening today. Check in when you arrive!', null::jsonb
      from public.event_rsvps a join public.events e on e.id = a.event_id join public.profiles me on me.id = a.user_id
      where p_subject = p_sender and a.user_id = p_sender and a.status in ('going', 'maybe')
        and e.event_date = app.today() and coalesce(app.event_end(e) > now(), true)
        and e.status = 'published' and e.deleted_at is null and (not e.auto_hidden or app.is_held_back(e))
        -- The limit may have been raised since.
        and (app.years(me.birth_date, null, null) < app.asked_age(e)) is not true
        -- Who is there already has checked in.
        and not exists (select from public.live_checkins c where c.event_id = e.id and c.user_id = p_sender)
        and not exists (select from public.event_checkins c where c.event_id = e.id and c.user_id = p_sender)
      union all
      select p_sender, null::uuid, e.id, '⏰ Coming up',
        app.unless_held(e, p_sender, e.title, 'An event') || coalesce(case e.event_date when app.today() then ' is today'
          else ' is on ' || to_char(e.event_date, 'FMDD FMMonth') end || coalesce(' at ' || to_char(app.clock(e.event_time), 'HH24:MI'), '') || '.', ''),
        null::jsonb
      from public.event_reminders r join public.events e on e.id = r.event_id join public.profiles me on me.id = r.user_id
      where r.id = p_subject and r.user_id = p_sender and r.sent and r.remind_at > now() - interval '1 day'
        and e.event_date is not null and app.event_end(e) > now() -- put off to some day, it isn't coming up
        and e.status = 'published' and e.deleted_at is null and (app.years(me.birth_date, null, null) < app.asked_age(e)) is not true
        -- While complaints hold it back it takes place for whoever has a ticket.
        and (not e.auto_hidden or app.is_held_back(e) and exists (
          select from public.event_rsvps a where a.event_id = e.id and a.user_id = me.id and a.status in ('going', 'maybe')));

    -- The phone alone knows what was near; the first of its events gives the name.
    when 'missed_digest' then return query
      select p_sender, null::uuid, e.id,
        case total when 1 then 'You missed a yolv near you' else format('You missed %s yolvs near you', total) end,
        format(case total when 1 then '%s happened nearby — catch the next one.'
          else 'Including %s. Check Rovor so you don''t miss the next.' end, concat_ws(' · ', e.title, nullif(e.venue_name, ''))),
        jsonb_build_object('kind', 'missed_digest', 'count', total, 'eventIds', p_chosen[1:10])
      from public.events e cross join cardinality(p_chosen[1:10]) total
      where e.id = p_subject and e.id = any (p_chosen[1:10]) and e.deleted_at is null and not e.auto_hidden
        -- Who is new has missed nothing yet.
        and exists (select from public.profiles p where p.id = p_sender and p.created_at < now() - interval '7 days');
  end case;
end $$;

-- To an event's host and team: what guests did there, and what moderators decided.
create function app.host_notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- About an event: what somebody did there, to its author. In hiding one is not named by a heart, and a Touch Down
    -- stays unheard.
    when 'vibe' then return query
      select e.author_id, case when app.signs_to(me, e.author_id) then me.id end, e.id,
        'New Voru on your Yolv 🔥', format('Someone Vibed "%s"', e.title), jsonb_build_object('event_id', e.id)
      from public.events e
      join public.event_vibes v on v.event_id = e.id and v.user_id = p_sender
      join public.profiles me on me.id = p_sender
      where e.id = p_subject and e.author_id <> p_sender;
    when 'rsvp' then return query
      select e.author_id, p_sender, e.id, 'New RSVP on your Yolv', format('Someone locked in to "%s"', e.title),
        jsonb_build_object('event_id', e.id)
      from public.events e join public.event_rsvps a on a.event_id = e.id and a.user_id = p_sender and a.status = 'going'
      where e.id = p_subject and e.author_id <> p_sender;
    when 'checkin' then return query
      select e.author_id, p_sender, e.id, 'Someone Touched Down 📍', format('A Voru just Touched Down at "%s"', e.title),
        jsonb_build_object('event_id', e.id)
      from public.events e join public.live_checkins c on c.event_id = e.id and c.user_id = p_sender
      where e.id = p_subject and e.author_id <> p_sender and app.is_out_in_the_open(p_sender, c.identity_mode)
        and app.is_found_by(p_sender, e.author_id);
    when 'echo' then return query
      select e.author_id, case when app.signs_to(me, e.author_id) then me.id end, e.id,
        case when app.signs_to(me, e.author_id) then me.username else 'Someone' end || ' echoed your event', left(o.body, 80), null::jsonb
      from public.echoes o join public.events e on e.id = o.event_id join public.profiles me on me.id = o.user_id
      where o.id = p_subject and o.user_id = p_sender and e.author_id <> p_sender;

    -- About a gift: to the host whom it was for. In hiding one gives without a name.
    when 'gift' then return query
      select g.host_id, case when app.signs_to(me, g.host_id) then me.id end, e.id,
        case when app.signs_to(me, g.host_id) then me.username else 'Someone' end || ' sent you a gift 🎁',
        concat_ws(' · ', gift.name, trim_scale(g.diamonds) || ' diamonds', e.title), jsonb_build_object('event_id', e.id)
      from app.gifts g
      join public.events e on e.id = g.event_id
      join public.gift_registry gift on gift.id = g.gift_id
      join public.profiles me on me.id = g.sender_id
      where g.id = p_subject and g.sender_id = p_sender and g.created_at > now() - interval '1 hour';
    when 'newcomers' then return query
      select e.author_id, null::uuid, e.id, 'New members want to come 👋',
        format('"%s" keeps half of its places for others. If you know them, let everybody in on its page.', e.title),
        jsonb_build_object('event_id', e.id)
      from public.events e where e.id = p_subject and p_sender is null;

    -- About an event that complaints have hidden, or on which a moderator has decided since: to its host. Nobody tells who complained, nor
    -- how many did.
    when 'event_held' then return query
      select e.author_id, null::uuid, e.id,
        case when e.auto_hidden then 'Your Yolv is being checked' else 'Your Yolv has been checked' end,
        format(case when e.auto_hidden
          then '"%s" is hidden from others for now: our team is looking at it. Whoever is going keeps their ticket.'
          else 'Our team has looked at "%s". Everybody can see it.' end, left(e.title, 80)), jsonb_build_object('event_id', e.id)
      from public.events e where e.id = p_subject and e.deleted_at is null and p_sender is null;

    -- About somebody's part in an event, to its author, while somebody else can still be found. Why they don't come is not said: it may
    -- be a block.
    when 'team_gap' then return query
      select e.author_id, null::uuid, e.id, 'Somebody on your team isn''t coming',
        format('Your %s isn''t coming to "%s" any more. Look for somebody else.', part.name, e.title),
        jsonb_build_object('event_id', e.id)
      from (
        select r.event_id, r.user_id, case r.role when 'co_host' then 'co-host' when 'vip_manager' then 'VIP manager' else r.role end
        from public.event_roles r where r.id = p_subject
        union all
        select g.event_id, g.user_id, case g.role when 'dj' then 'DJ' else g.role end
        from public.event_guests g where g.id = p_subject) part (event_id, user_id, name)
      join public.events e on e.id = part.event_id
      where e.author_id <> part.user_id and e.status = 'published' and e.deleted_at is null and p_sender is null
        and (app.event_end(e) > now()) is not false;

    -- About a role, an award, an Echo, a message, an invitation into a crew: to the person it names.
    when 'event_role', 'role_over' then return query
      select r.user_id, p_sender, e.id,
        case p_kind when 'event_role' then 'You''re on the team! 🎉' else 'You''re no longer on the team' end,
        format('You are %s %s at "%s".', case p_kind when 'event_role' then 'now' else 'no longer' end, case r.role
          when 'co_host' then 'Co-Host' when 'moderator' then 'Moderator'
          when 'scanner' then 'Scanner' when 'vip_manager' then 'VIP Manager' end, app.unless_held(e, r.user_id, e.title, 'an event')),
        jsonb_build_object('role', r.role)
      from public.event_roles r join public.events e on e.id = r.event_id
      where r.id = p_subject and case p_kind when 'event_role' then e.author_id = p_sender
        -- What is over needs nobody, unless there are further nights.
        else p_sender is null and ((app.event_end(e) > now()) is not false or e.next_event_id is not null) end;
    when 'rating' then return query
      select w.recipient_user_id, p_sender, e.id, concat('🏆 You won: ', w.award_label), 'Awarded at ' || e.title, null::jsonb
      from public.event_awards w join public.events e on e.id = w.event_id
      where w.id = p_subject and w.is_published and w.created_at > now() - interval '1 hour' and app.can_manage_event(e.id)
        and not e.auto_hidden and e.deleted_at is null;
  end case;
end $$;

-- To followers of an event and of a match, and to those on the line-up.
create function app.programme_notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- About a row of the event's programme: to everybody who follows the event and left the switch for this kind on.
    when 'now_playing' then return query
      select f.user_id, null::uuid, n.event_id, '🎵 Now Playing',
        n.artist_name || coalesce(' — ' || nullif(n.song_title, ''), ' is on stage'), null::jsonb
      from public.event_now_playing n join public.event_followers f on f.event_id = n.event_id and f.notify_nowplaying
      where n.id = p_subject and n.is_active and app.can_manage_event(n.event_id) and app.still_rings(n.event_id);
    when 'lineup_change' then return query
      select f.user_id, null::uuid, l.event_id, '📋 Lineup Update', l.name || coalesce(' — ' || nullif(l.stage, ''), ''), null::jsonb
      from public.event_lineup l join public.event_followers f on f.event_id = l.event_id and f.notify_lineup
      where l.id = p_subject and l.deleted_at is null and app.can_manage_event(l.event_id) and app.still_rings(l.event_id);

    -- And about the event, to everybody tagged there who knows the host, or has answered: that the line-up is another, or that they are off
    -- it. It says neither who nor when, which may change again before they look. Also while the event is held back, since it takes place.
    when 'set_changed', 'act_off' then return query
      select distinct act.id, null::uuid, e.id,
        case p_kind when 'act_off' then 'You''re off the line-up' else '⏰ The line-up has changed' end,
        app.unless_held(e, act.id,
          format(case p_kind when 'act_off' then 'Ask the host of "%s" if you didn''t know.'
            else 'Look on the page of "%s" when you are on.' end, left(e.title, 80)),
          format(case p_kind when 'act_off' then 'About your plans%s. Ask the host if you didn''t know.'
            else 'About your plans%s. Ask the host when you are on.' end, to_char(e.event_date, '", on "Dy, FMDD Mon'))),
        jsonb_build_object('event_id', e.id) || app.closed_page(e)
      from public.events e
      cross join lateral (select array(select app.booked_for(e)) as people offset 0) booked -- looked for once
      join public.event_guests g on g.event_id = e.id
      left join public.players p on p.id = g.player_id
      cross join lateral (select coalesce(g.user_id, p.user_id)) act (id)
      where e.id = p_subject and p_sender is null and e.status = 'published' and (app.event_end(e) > now()) is not false
        and (app.still_rings(e.id) or app.is_held_back(e))
        and (p_chosen is null or act.id = any (p_chosen)) and act.id is distinct from auth.uid()
        and (act.id = any (booked.people) or not app.is_blocked(act.id, e.author_id) and exists (
          select from public.event_rsvps a where a.event_id = e.id and a.user_id = act.id and a.status in ('going', 'maybe')));
    when 'session_starting' then return query
      select f.user_id, null::uuid, s.event_id, '🎤 Starting Now',
        app.unless_held(e, f.user_id, s.title || coalesce(' — ' || nullif(s.room, ''), ''), 'Read on its page what it is.'),
        null::jsonb
      from public.event_sessions s join public.events e on e.id = s.event_id
      join public.event_followers f on f.event_id = s.event_id and f.notify_updates
      where s.id = p_subject and s.is_live and p_sender is null and app.still_rings(s.event_id);

    -- About an incident of a match, or a match: by the database alone.
    when 'sport_goal' then return query
      select f.user_id, null::uuid, m.event_id, concat_ws(' ', case when g.event_type = 'try' then '🏉 TRY!' else '⚽ GOAL!' end, g.player_name, g.minute || ''''),
        said.score, null::jsonb
      from public.sport_match_events g
      join public.sport_matches m on m.id = g.match_id
      cross join lateral (select app.score_line(m, g.score_home, g.score_away) as score offset 0) said -- made once for all (offset 0)
      join public.sport_event_followers f on f.event_id = m.event_id and f.notify_goals
      where g.id = p_subject and p_sender is null and app.hears_of_match(f.user_id, m.event_id);
    when 'sport_result' then return query
      select f.user_id, null::uuid, m.event_id, '🏁 Full Time: ' || case m.result
          when 'home_win' then app.side_name(m.home_team_id, m.home_athlete_id) || ' win'
          when 'away_win' then app.side_name(m.away_team_id, m.away_athlete_id) || ' win'
          else 'Draw' end,
        app.score_line(m, m.home_score, m.away_score), null::jsonb
      from public.sport_matches m join public.sport_event_followers f on f.event_id = m.event_id and f.notify_results
      where m.id = p_subject and m.status = 'completed' and p_sender is null and app.hears_of_match(f.user_id, m.event_id);
    when 'sport_fixture' then return query
      select f.user_id, null::uuid, m.event_id, format('📅 Fixture: %s vs %s',
          app.side_name(m.home_team_id, m.home_athlete_id), app.side_name(m.away_team_id, m.away_athlete_id)),
        coalesce('Scheduled for ' || to_char(m.scheduled_at at time zone 'Africa/Johannesburg', 'DD Mon, HH24:MI'),
          'New fixture added'), null::jsonb
      from public.sport_matches m join public.sport_event_followers f on f.event_id = m.event_id and f.notify_fixtures
      where m.id = p_subject and m.status = 'scheduled' and p_sender is null and app.hears_of_match(f.user_id, m.event_id);
  end case;
end $$;

-- To drivers and riders of a lift.
create function app.lift_notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- About a seat in a lift: to the driver, who is asked for it, then to the rider, who waits for the answer. They know each other
    -- by name once it is yes.
    when 'lift_seat' then return query
      select case r.status when 'pending' then c.driver_id else r.rider_id end, null::uuid, e.id,
        case r.status when 'pending' then 'Somebody asks for a seat 🚗' when 'accepted' then 'You have a seat 🚗' else 'No seat in this lift' end,
        case r.status when 'pending' then format('Somebody wants to ride along to "%s". Say yes or no on its page.', shown.title)
          when 'accepted' then concat_ws(' · ', format('@%s takes you along to "%s"', driver.username, shown.title), c.departure_area,
            to_char(c.departure_time at time zone 'Africa/Johannesburg', 'HH24:MI'))
          else format('The lift you asked for has no seat for you. Look for another way to "%s".', shown.title) end,
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id
      join public.profiles driver on driver.id = c.driver_id
      cross join lateral (
        select app.unless_held(e, case r.status when 'pending' then c.driver_id else r.rider_id end, e.title, 'an event') as title) shown
      where r.id = p_subject and p_sender is null and not app.is_blocked(r.rider_id, c.driver_id);

    -- And to whoever waits for the other one in vain, until everybody is home.
    when 'lift_off' then return query
      select side.id, null::uuid, e.id,
        case side.id when r.rider_id then 'Your lift is off 🚫' else 'A rider isn''t coming along' end,
        format(case side.id when r.rider_id then 'Nobody takes you along to "%s" as planned. Look for another way there, and home.'
          else 'A seat in your lift to "%s" is free again. See who is still coming.' end, shown.title),
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id and e.deleted_at is null
      join public.profiles host on host.id = e.author_id
      join public.profiles side on side.id in (r.rider_id, c.driver_id) and side.deleted_at is null
      cross join lateral (select app.unless_held(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and side.id = any (p_chosen) and p_sender is null
        and app.counts_on_seat(r, e)
        -- Nobody is sent to a night that is off, or will be in a moment because its host leaves; who is there already needs a way home.
        and (e.status <> 'cancelled' and host.deleted_at is null or app.event_start(e) < now());

    -- They may still ride together: the two settle that. Whose event is deleted while they are out, or on the way, would lose each other with its page.
    when 'lift_doubt' then return query
      select side.id, null::uuid, e.id, 'Is your lift still on? 🚗',
        case when e.deleted_at is null
          then format('@%s is no longer going to "%s". Ask them whether your lift still stands.', other.username, shown.title)
          else format('@%s shares a lift with you, and the page of that Yolv is gone. Message them to find each other.', other.username) end,
        jsonb_build_object('event_id', e.id)
          || case when e.deleted_at is null then '{}' else jsonb_build_object('rides_with', other.id) end
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id and (e.deleted_at is not null or e.status <> 'cancelled')
      join public.profiles side on side.id in (r.rider_id, c.driver_id) and side.deleted_at is null
      join public.profiles other on other.id in (r.rider_id, c.driver_id) and other.id <> side.id and other.deleted_at is null
      cross join lateral (select app.unless_held(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and r.status = 'accepted' and side.id = any (p_chosen) and p_sender is null
        and not app.is_blocked(side.id, other.id)
        and case when e.deleted_at is null then (app.event_end(e) > now()) is not false
          else app.event_start(e) < now() + interval '2 hours' and app.counts_on_seat(r, e) end;

    -- Nobody gets into a car with somebody they have blocked without knowing. The other one hears nothing, and who hides isn't told of;
    -- nor are children to adults, nor whoever blocked first to somebody who hides from them: a block back would find them.
    when 'lift_beside' then return query
      select side.id, null::uuid, e.id, 'Who rides with you 🚗',
        format('Somebody you have blocked has a seat in your lift to "%s" too. Talk to the driver, or look for another way.', shown.title),
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.events e on e.id = r.event_id and e.deleted_at is null and e.status <> 'cancelled'
      join public.profiles side on side.id = r.rider_id and side.deleted_at is null
      cross join lateral (select app.unless_held(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and r.status = 'accepted' and p_sender is null and app.counts_on_seat(r, e)
        and exists (
          select from public.event_carpool_requests o
          join public.user_blocks b on b.blocker_id = r.rider_id and b.blocked_id = o.rider_id
          join public.profiles beside on beside.id = o.rider_id and beside.deleted_at is null
          where o.carpool_id = r.carpool_id and o.status = 'accepted'
            and app.goes_by_name(beside.identity_mode, o.identity_mode, beside.is_beacon_active, beside.beacon_expires_at)
            and (app.counts_as_child(side.id) or not app.counts_as_child(beside.id))
            and (app.goes_by_name(side.identity_mode, r.identity_mode, side.is_beacon_active, side.beacon_expires_at) or not exists (
              select from public.user_blocks first
              where first.blocker_id = beside.id and first.blocked_id = side.id and first.created_at < b.created_at)));
  end case;
end $$;

-- To both sides of a booking or a gig.
create function app.deal_notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- About a booking: to the provider, without a word that the client typed. Like a gig and a gift it rings only while it is
    -- new: who sends for the notice again on another day rings nobody.
    when 'booking' then return query
      select b.provider_id, p_sender, null::uuid, 'You have a new booking',
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), 'See when and where'), null::jsonb
      from public.service_bookings b
      where b.id = p_subject and b.client_id = p_sender and b.created_at > now() - interval '1 hour';

    -- And to the client, who ends it days later and has to find it then.
    when 'booked' then return query
      select p_sender, null::uuid, null::uuid, 'You booked @' || b.provider_name,
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), 'Once the job is done, release it here'), null::jsonb
      from public.service_bookings b
      where b.id = p_subject and b.client_id = p_sender and b.provider_id is not null;

    -- Who has loaded the bakkie hears that nothing is released for now, and both how support saw it. Nobody raised the dispute
    -- about the booking of a client who left, or of a child, and there is none when the provider left.
    when 'disputed' then return query
      select side.id, null::uuid, null::uuid, 'A booking is disputed',
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), case
          when d.raised_by is not null then null
          when other.deleted_at is not null then 'Your client has left the app'
          when app.is_child(side.id) then 'Services are for people of 18 and over'
          when side.id = b.client_id then 'Who you booked can''t do it. If it isn''t done yet, look for somebody else'
          else 'If it isn''t done yet, don''t go there' end, 'Support decides. Until then nothing is released'), null::jsonb
      from public.service_bookings b join public.disputes d on d.booking_id = b.id
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      join public.profiles other on other.id in (b.client_id, b.provider_id) and other.id <> side.id
      where b.id = p_subject and side.id is distinct from d.raised_by and p_sender is null;
    when 'settled' then return query
      select side.id, null::uuid, null::uuid,
        case when d.id is null then 'Your booking is off' else 'Support has decided about your booking' end,
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), case d.status
          when 'done' then 'The job counts as done' when 'unpaid' then 'It stays unpaid'
          else 'Who you booked has left the app. It stays unpaid' end), null::jsonb
      from public.service_bookings b left join public.disputes d on d.booking_id = b.id
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      where b.id = p_subject and b.status <> 'escrow_held' and p_sender is null;

    -- About a gig: to whoever posted it, that somebody does it.
    when 'gig_taken' then return query
      select g.user_id, p_sender, null::uuid, format('@%s takes your gig', who.username),
        concat_ws(' · ', g.title, app.rand(g.pay_rands), 'Write to them about when and where',
          'Others can take it too until you close it'), null::jsonb
      from public.gig_posts g
      join public.gig_acceptances a on a.gig_id = g.id and a.worker_id = p_sender
      join public.profiles who on who.id = p_sender
      where g.id = p_subject and a.created_at > now() - interval '1 hour';

    -- And to whoever takes it: once it is closed for others, nothing else tells what it was and whose.
    when 'took_gig' then return query
      select p_sender, g.user_id, null::uuid, format('You take the gig of @%s', poster.username),
        -- "tomorrow" is read on the next morning too, and may have been last week.
        concat_ws(' · ', g.title, app.rand(g.pay_rands), g.time_window,
          to_char(g.created_at at time zone 'Africa/Johannesburg', '"posted on" Dy, DD Mon'),
          nullif(btrim(regexp_replace(g.description, '\s+', ' ', 'g')), '')), null::jsonb
      from public.gig_posts g
      join public.gig_acceptances a on a.gig_id = g.id and a.worker_id = p_sender
      join public.profiles poster on poster.id = g.user_id
      where g.id = p_subject and a.created_at > now() - interval '1 hour';

    -- And to whoever is left of the two. Nothing tells whether it was done already.
    when 'gig_off' then return query
      select side.id, null::uuid, null::uuid,
        case side.id when g.user_id then 'About your gig' else 'About the gig you took' end,
        concat_ws(' · ', app.unless_blocked(g.user_id, side.id, g.title, 'A gig'), app.rand(g.pay_rands), case
          when other.deleted_at is null and app.is_child(side.id) then 'Gigs are for people of 18 and over. If it isn''t done yet, it is off'
          when side.id = g.user_id then format('Who took it %s. If it isn''t done yet, it needs somebody else', other.why)
          else format('Who posted it %s. If it isn''t done yet, it is off', other.why) end), null::jsonb
      from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      join public.profiles side on side.id in (g.user_id, a.worker_id) and side.deleted_at is null
      cross join lateral (
        select p.deleted_at, case when p.deleted_at is null then 'can''t keep to it' else 'has left the app' end as why
        from public.profiles p where p.id in (g.user_id, a.worker_id) and p.id <> side.id) other
      where a.id = p_subject and p_sender is null;

    -- About a booking or gig with somebody who has blocked the other side since, or a gig that was taken down: whether it was done already,
    -- the two know.
    when 'booking_doubt' then return query
      select side.id, null::uuid, null::uuid, 'Is your booking still on?',
        concat_ws(' · ', b.service_type, app.rand(b.amount_cents / 100.0), case
          when not app.is_blocked(b.client_id, b.provider_id) then 'They may have read that it is off. Ask them whether it still stands'
          when side.id = b.client_id then 'You can''t reach who you booked any more. If the job isn''t done yet, look for somebody else'
          else 'You can''t reach your client any more. If the job isn''t done yet, it is off' end), null::jsonb
      from public.service_bookings b
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      where b.id = p_subject and side.id = any (p_chosen) and p_sender is null;
    when 'gig_doubt' then return query
      select side.id, null::uuid, null::uuid,
        case side.id when g.user_id then 'About your gig' else 'About the gig you took' end,
        concat_ws(' · ', app.unless_blocked(g.user_id, side.id, g.title, 'A gig'), app.rand(g.pay_rands), case
          when g.withheld then 'A moderator took it down. If it isn''t done yet, it is off'
          when not app.is_blocked(g.user_id, a.worker_id) then 'They may have read that it is off. Ask them whether it still stands'
          when side.id = g.user_id then 'You can''t reach who took it any more. If it isn''t done yet, it needs somebody else'
          else 'You can''t reach who posted it any more. If it isn''t done yet, it is off' end), null::jsonb
      from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      join public.profiles side on side.id in (g.user_id, a.worker_id) and side.deleted_at is null
      where a.id = p_subject and side.id = any (p_chosen) and p_sender is null;
  end case;
end $$;

-- To one person: messages, invitations, followers, their own level.
create function app.people_notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    when 'message' then return query
      select m.recipient_id, p_sender, null::uuid, 'New Message', case m.message_type
          when 'image' then 'Sent a photo' when 'location' then 'Shared a location' when 'vibe_card' then 'Sent a Rera Vode'
          else left(btrim(m.body), 80) end,
        jsonb_build_object('sender_id', p_sender)
      from public.messages m where m.id = p_subject and m.sender_id = p_sender and m.deleted_at is null;
    when 'crew_invite' then return query
      select i.invitee_id, p_sender, null::uuid, 'Crew invite', format('You were invited to join %s.', c.name),
        jsonb_build_object('kind', 'crew_invite', 'crewId', c.id)
      from public.crew_invites i join public.crews c on c.id = i.crew_id
      where i.id = p_subject and i.inviter_id = p_sender and i.status = 'pending' and i.created_at > now() - interval '1 hour';

    -- About a person: to them. Whoever can't be found is not found by looking at a page either. An invitation into a club comes as a
    -- "follow" too, about the invitation.
    when 'follow' then return query
      select f.following_id, p_sender, null::uuid, 'Someone locked in to your Zuzez', '', null::jsonb
      from public.follows f join public.profiles me on me.id = f.follower_id
      where f.follower_id = p_sender and f.following_id = p_subject
        -- Whoever hides stands in the lists of friends alone (see follow_list), and a notice leads to who it was.
        and (app.goes_by_name(me.identity_mode, null, me.is_beacon_active, me.beacon_expires_at)
          or app.follow_each_other(me.id, f.following_id))
      union all
      select i.invitee_id, p_sender, null::uuid, left(c.name, 80) || ' invited you to join', 'Tap to view and accept the invitation',
        jsonb_build_object('kind', 'club_invite', 'clubId', c.id)
      from public.club_invitations i join public.clubs c on c.id = i.club_id
      where i.id = p_subject and i.inviter_id = p_sender and i.status = 'pending' and i.created_at > now() - interval '1 hour';
    when 'profile_view' then return query
      select seen.id, p_sender, null::uuid, me.username || ' viewed your profile', 'Tap to see who visited',
        jsonb_build_object('viewer_id', me.id, 'viewer_username', me.username, 'viewer_avatar', me.avatar_url)
      from public.profiles me join public.profiles seen on seen.id = p_subject and seen.id <> me.id
      where me.id = p_sender and me.identity_mode = 'public' and app.is_found_by(me.id, seen.id)
        -- Nobody is named to whom they have just reported, nor a moderator to whom they decide about.
        and me.role is distinct from 'admin' and not exists (
          select from public.reports r
          where r.reporter_id = me.id and r.target_id = seen.id and r.target_type = 'user' and r.created_at > now() - interval '1 day');
    when 'spark' then return query
      select c.user_id, p_sender, null::uuid, 'Someone sent you a Spark!', 'You crossed paths — they want to connect.',
        jsonb_build_object('sender_id', p_sender)
      from app.crossings_of(p_sender, p_subject) c
      where app.shows_whereabouts(p_subject);
    when 'level_up' then return query
      select p.id, p.id, null::uuid, format('Reached Level %s!', app.level(p.xp)), 'You''ve unlocked new aura colors.', null::jsonb
      from public.profiles p where p.id = p_subject and p.id = p_sender;
  end case;
end $$;

-- Every kind of notification: which action it reports, its recipients and its text. p_subject is the row it is about; an action that isn't
-- stored, or isn't the sender's, has no recipients. Without an actor a notification comes from the event or the app itself; without a
-- sender only the backend causes it.
create function app.notices(p_kind text, p_subject uuid, p_sender uuid, p_chosen uuid[])
returns table (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb)
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    when 'event_invite', 'event_cancelled', 'event_back', 'event_changed', 'event_update', 'waitlist', 'event_day',
      'missed_digest' then
      return query select * from app.guest_notices(p_kind, p_subject, p_sender, p_chosen);
    when 'vibe', 'rsvp', 'checkin', 'echo', 'gift', 'newcomers', 'event_held', 'team_gap', 'event_role', 'role_over', 'rating' then
      return query select * from app.host_notices(p_kind, p_subject, p_sender, p_chosen);
    when 'now_playing', 'lineup_change', 'set_changed', 'act_off', 'session_starting', 'sport_goal', 'sport_result',
      'sport_fixture' then
      return query select * from app.programme_notices(p_kind, p_subject, p_sender, p_chosen);
    when 'lift_seat', 'lift_off', 'lift_doubt', 'lift_beside' then
      return query select * from app.lift_notices(p_kind, p_subject, p_sender, p_chosen);
    when 'booking', 'booked', 'disputed', 'settled', 'gig_taken', 'took_gig', 'gig_off', 'booking_doubt', 'gig_doubt' then
      return query select * from app.deal_notices(p_kind, p_subject, p_sender, p_chosen);
    when 'message', 'crew_invite', 'follow', 'profile_view', 'spark', 'level_up' then
      return query select * from app.people_notices(p_kind, p_subject, p_sender, p_chosen);
    else
      raise exception 'invalid input: no such kind of notice' using errcode = '22023';
  end case;
end $$;
revoke execute on function app.guest_notices, app.host_notices, app.programme_notices, app.lift_notices, app.deal_notices, app.people_notices from public;
