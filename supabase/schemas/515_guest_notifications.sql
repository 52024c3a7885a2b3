-- Notifications to an event's guests: invitations, changes, updates, a free place.
set search_path = public, extensions;

-- Notifications to guests of an event, and to those who may come.
create function app.build_guest_notifications(p_kind text, p_subject uuid, p_sender uuid, p_recipient_ids uuid[])
returns setof app.notification_draft
language plpgsql stable security definer set search_path = '' as $$
declare
  next_night uuid;
begin
  case p_kind
    -- Sent to users whom the team selected, if they are discoverable or connected to the sender.
    when 'event_invite' then return query
      select guest.id, p_sender, e.id, 'You''re invited 🎉',
        format('%s invited you to "%s"', host.username, coalesce(nullif(e.title, ''), 'an event')),
        jsonb_build_object('event_id', e.id, 'event_title', coalesce(nullif(e.title, ''), 'an event'))
      from public.events e
      join public.profiles host on host.id = p_sender
      join public.profiles guest on guest.id = any (p_recipient_ids) and guest.id <> p_sender and guest.deleted_at is null
      where e.id = p_subject and app.can_manage_event(e.id)
        and e.status = 'published' and not e.auto_hidden and coalesce(app.event_end(e) > now(), true)
        and (guest.is_discoverable and app.is_publicly_named(guest.identity_mode, null, guest.is_beacon_active, guest.beacon_expires_at)
          or app.is_connected(p_sender, guest.id))
        -- Users under 18 aren't invited to events for adults. Other age limits don't filter, because the host sees who was invited and
        -- would learn ages.
        and (app.event_min_age(e) >= 18 and app.calculate_age(guest.birth_date, guest.age, guest.birth_year) < 18) is not true;
    when 'event_cancelled', 'event_back' then
      next_night := case p_kind when 'event_cancelled' then public.next_date(p_subject) end;
      return query
      select guest.user_id, null::uuid, e.id,
        case p_kind when 'event_back' then '🎉 It''s on again' else '🚫 Event Cancelled' end,
        app.text_unless_suspended(e, guest.user_id, notice_text.words, app.neutral_change_text(e)),
        jsonb_strip_nulls(jsonb_build_object('event_id', e.id, 'event_title',
          app.text_unless_suspended(e, guest.user_id, notice_text.title, null),
          'next_event_id', next_night)) || app.closed_page_flag(e)
      from public.events e
      cross join lateral ( -- `offset 0` prevents building the text again for each guest
        select app.title_known_to_guests(e) as title, case p_kind when 'event_cancelled' then app.cancellation_text(e, next_night)
          else app.reinstatement_text(e) end as words
        offset 0) notice_text
      join lateral (
        select v.user_id from public.event_vibes v where v.event_id = e.id
        union
        select a.user_id from public.event_rsvps a where a.event_id = e.id
        union
        select r.user_id from public.event_reminders r where r.event_id = e.id
        union
        select w.user_id from public.event_waitlist w where w.event_id = e.id and w.left_at is null
        union
        select app.notified_of_next_night_ids(e.id)
        union
        select app.event_subscriber_ids(e)
        union
        select app.event_contributor_ids(e)
        union -- everybody with a part in the event, and after a moderator's removal the host
        select e.author_id from public.event_removals r
        where r.event_id = e.id and r.by_moderators and e.deleted_at is not null) guest on true
      where e.id = p_subject and (p_recipient_ids is null or guest.user_id = any (p_recipient_ids)) and p_sender is null;

    -- Sent to guests, the waitlist, followers, performers and those who set a reminder or were redirected to this night. Users who share a
    -- lift are asked to agree on a new time.
    when 'event_changed' then return query
      select guest.user_id, null::uuid, e.id, notice.title,
        app.text_unless_suspended(e, guest.user_id, notice.body, app.neutral_change_text(e))
          || case when guest.user_id = any (lifts.people) then ' Agree again on when your lift leaves.' else '' end,
        jsonb_build_object('event_id', e.id) || app.closed_page_flag(e)
      from public.events e
      join app.event_changes c on c.event_id = e.id
      cross join app.event_change_text(e, c.changes, c.known_day) notice
      cross join lateral ( -- `offset 0` prevents reading the lifts again for each guest
        select array(
          select unnest(array[r.rider_id, l.driver_id])
          from public.event_carpool_requests r join public.event_carpools l on l.id = r.carpool_id
          where r.event_id = e.id and r.status = 'accepted' and c.changes && '{date,time}' and r.created_at < c.moved_at
            and not app.is_blocked(r.rider_id, l.driver_id)) as people
        offset 0) lifts
      join lateral (
        select a.user_id from public.event_rsvps a where a.event_id = e.id and a.status in ('going', 'maybe')
        union
        select r.user_id from public.event_reminders r where r.event_id = e.id
        union
        select recipient_user.user_id
        from (
          select app.event_subscriber_ids(e)
          union
          select w.user_id from public.event_waitlist w where w.event_id = e.id and w.left_at is null
          union
          select app.notified_of_next_night_ids(e.id)
          union
          select app.event_contributor_ids(e)) recipient_user (user_id)
        where c.changes && '{date,time,end,place}'
          or 'age limit' = any (c.changes) and app.is_child(recipient_user.user_id)) guest on true -- tell them before they are at the door
      where e.id = p_subject and p_sender is null
        -- Guests who are inside aren't notified of price changes.
        and not exists (
          select from public.event_checkins i
          where i.event_id = e.id and i.user_id = guest.user_id and i.checked_in_at >= app.checkin_day_start(e)
            and (c.changes && '{date,time,end,place}' and i.checked_in_at <= c.moved_at) is not true);

    -- Followers get news. Changes of plans go to all guests, performers, users with a reminder or at the event, and the host. While the
    -- event is suspended only safety messages are sent, to all who may be there.
    when 'event_update' then return query
      select recipient_user.user_id, null::uuid, u.event_id,
        app.text_unless_suspended(e, recipient_user.user_id, '📢 ' || app.title_with_day(e), plain.title),
        case when e.auto_hidden then plain.body else app.text_unless_blocked(u.author_id, recipient_user.user_id, u.message, plain.body) end,
        -- Open apps show this one until it is read.
        app.closed_page_flag(e) || case when u.update_type = 'safety' then '{"is_urgent": true}' else '{}' end::jsonb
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
        select f.user_id from public.sport_event_followers f
        where f.event_id = u.event_id and (f.notify_results and u.update_type = 'result' or f.notify_fixtures and u.update_type in (
          'info', 'hype', 'shoutout', 'announcement', 'change', 'delay', 'cancellation', 'safety'))
        union
        select concerned.user_id
        from (
          select a.user_id from public.event_rsvps a where a.event_id = e.id and a.status in ('going', 'maybe')
          union
          select r.user_id from public.event_reminders r where r.event_id = e.id
          union
          select app.event_subscriber_ids(e)
          union
          select app.event_contributor_ids(e)
          union
          select c.user_id from public.live_checkins c where c.event_id = e.id and app.is_here(c.checked_in_at, c.expires_at)
          union
          select e.author_id) concerned
        where u.update_type in ('change', 'delay', 'cancellation', 'safety')
        union
        select app.possible_attendee_ids(e) where u.update_type = 'safety') recipient_user on recipient_user.user_id <> u.author_id
      where u.id = p_subject and p_sender is null and (app.can_event_notify(u.event_id) or u.update_type = 'safety' and app.is_suspended(e))
        -- After the event a block stops notifications: guests can't withdraw an old RSVP.
        and ((app.event_end(e) > now() - interval '6 hours') is not false or not exists (
          select from public.user_blocks b where b.blocker_id = recipient_user.user_id and b.blocked_id in (e.author_id, u.author_id)));

    -- Sent to the next user on the waitlist, or to all of a waitlist that was closed.
    when 'waitlist' then return query
      select w.user_id, null::uuid, e.id,
        case when w.tier_id is null or w.tier_id = any (app.open_tiers(e.rsvp_tiers)) then 'A spot opened up 🎟️'
          else 'Your waitlist has ended' end,
        format(case when w.tier_id is null then '"%s" has a place for you. First come, first served.'
          when w.tier_id <> all (app.open_tiers(e.rsvp_tiers)) then 'The place you are waiting for at "%s" is no longer offered. See what else there is.'
          else '%2$s at "%1$s" has a place for you. First come, first served.' end,
          app.text_unless_suspended(e, w.user_id, app.title_with_day(e), 'an event'), (
          select t ->> 'name' from jsonb_array_elements(e.rsvp_tiers) t where t ->> 'id' = w.tier_id limit 1)),
        jsonb_build_object('event_id', e.id)
      from public.event_waitlist w join public.events e on e.id = w.event_id
      where e.id = p_subject and w.user_id = any (p_recipient_ids) and p_sender is null;

    -- Sent to the user: today's events (the subject is the user), or one event (the subject is the reminder).
    when 'event_day' then return query
      select p_sender, null::uuid, e.id, '🎉 Today''s the day!',
        app.text_unless_suspended(e, p_sender, e.title, 'An event') || ' is happening today. Check in when you arrive!', null::jsonb
      from public.event_rsvps a join public.events e on e.id = a.event_id join public.profiles me on me.id = a.user_id
      where p_subject = p_sender and a.user_id = p_sender and a.status in ('going', 'maybe')
        and e.event_date = app.today() and coalesce(app.event_end(e) > now(), true)
        and e.status = 'published' and e.deleted_at is null and (not e.auto_hidden or app.is_suspended(e))
        -- The age limit may have been raised since.
        and (app.calculate_age(me.birth_date, null, null) < app.event_min_age(e)) is not true
        -- Guests who are there already don't need it.
        and not exists (select from public.live_checkins c where c.event_id = e.id and c.user_id = p_sender)
        and not exists (select from public.event_checkins c where c.event_id = e.id and c.user_id = p_sender)
        -- A reminder that arrives at about the same time says more.
        and not exists (
          select from public.event_reminders r
          where r.event_id = e.id and r.user_id = p_sender and r.remind_at between now() - interval '1 hour' and now() + interval '1 hour')
      union all
      select p_sender, null::uuid, e.id, '⏰ Coming up',
        app.text_unless_suspended(e, p_sender, e.title, 'An event') || coalesce(case e.event_date when app.today() then ' is today'
          else ' is on ' || to_char(e.event_date, 'FMDD FMMonth') end
          || coalesce(' at ' || to_char(app.parse_time(e.event_time), 'HH24:MI'), '') || '.', ''),
        null::jsonb
      from public.event_reminders r join public.events e on e.id = r.event_id join public.profiles me on me.id = r.user_id
      where r.id = p_subject and r.user_id = p_sender and r.sent and r.remind_at > now() - interval '1 day'
        and e.event_date is not null and app.event_end(e) > now() -- postponed without a date
        and e.status = 'published' and e.deleted_at is null and (app.calculate_age(me.birth_date, null, null) < app.event_min_age(e)) is not true
        -- A suspended event still takes place for its guests.
        and (not e.auto_hidden or app.is_suspended(e) and exists (
          select from public.event_rsvps a where a.event_id = e.id and a.user_id = me.id and a.status in ('going', 'maybe')));

    -- Only the phone knows which events were nearby. The first one is named.
    when 'missed_digest' then return query
      select p_sender, null::uuid, e.id,
        case total when 1 then 'You missed a yolv near you' else format('You missed %s yolvs near you', total) end,
        format(case total when 1 then '%s happened nearby — catch the next one.'
          else 'Including %s. Check Rovor so you don''t miss the next.' end, concat_ws(' · ', e.title, nullif(e.venue_name, ''))),
        jsonb_build_object('kind', 'missed_digest', 'count', total, 'eventIds', p_recipient_ids[1:10])
      from public.events e cross join cardinality(p_recipient_ids[1:10]) total
      where e.id = p_subject and e.id = any (p_recipient_ids[1:10]) and e.deleted_at is null and not e.auto_hidden
        -- New users haven't missed anything yet.
        and exists (select from public.profiles p where p.id = p_sender and p.created_at < now() - interval '7 days');
  end case;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
