-- Notifications to both sides of a booking, a gig or a lift.
set search_path = public, extensions;

-- Notifications to drivers and riders of a lift.
create function app.build_lift_notifications(p_kind text, p_subject uuid, p_sender uuid, p_recipient_ids uuid[])
returns setof app.notification_draft
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- Sent to the driver about a request, then to the rider about the answer. Names are shown after it is accepted.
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
        select app.text_unless_suspended(e, case r.status when 'pending' then c.driver_id else r.rider_id end, e.title,
          'an event') as title) shown
      where r.id = p_subject and p_sender is null and not app.is_blocked(r.rider_id, c.driver_id);

    -- Sent to the side that would wait in vain, until everybody is home.
    when 'lift_off' then return query
      select side.id, null::uuid, e.id,
        case side.id when r.rider_id then 'Your lift is off 🚫' else 'A rider isn''t coming along' end,
        format(case when side.id <> r.rider_id then 'A seat in your lift to "%s" is free again. See who is still coming.'
          when e.status = 'cancelled' or app.event_end(e) < now() then 'You no longer have a lift home from "%s". Look for another way home.'
          else 'You no longer have a lift to "%s". Look for another way there, and home.' end, shown.title),
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id and e.deleted_at is null
      join public.profiles host on host.id = e.author_id
      join public.profiles side on side.id in (r.rider_id, c.driver_id) and side.deleted_at is null
      cross join lateral (select app.text_unless_suspended(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and side.id = any (p_recipient_ids) and p_sender is null
        and app.is_seat_expected(r, e)
        -- Not for events that are cancelled, or will be because the host's account is deleted. Guests who are there already need a way
        -- home.
        and (e.status <> 'cancelled' and host.deleted_at is null or app.event_start(e) < now());

    -- Sent to the other side when one of them no longer goes: they may still ride together. If the event was deleted while they are on the
    -- way, they lose its page and need each other's contact.
    when 'lift_doubt' then return query
      select side.id, null::uuid, e.id, 'Is your lift still on? 🚗',
        case when e.deleted_at is null
          then format('@%s is no longer going to "%s". Ask them whether your lift is still on.', other_side.username, shown.title)
          else format('@%s shares a lift with you, and the page of that Yolv is gone. Message them to find each other.',
          other_side.username) end,
        jsonb_build_object('event_id', e.id)
          || case when e.deleted_at is null then '{}' else jsonb_build_object('rides_with', other_side.id) end
      from public.event_carpool_requests r
      join public.event_carpools c on c.id = r.carpool_id
      join public.events e on e.id = c.event_id and (e.deleted_at is not null or e.status <> 'cancelled')
      join public.profiles side on side.id in (r.rider_id, c.driver_id) and side.deleted_at is null
      join public.profiles other_side on other_side.id in (r.rider_id, c.driver_id) and other_side.id <> side.id
        and other_side.deleted_at is null
      cross join lateral (select app.text_unless_suspended(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and r.status = 'accepted' and side.id = any (p_recipient_ids) and p_sender is null
        and not app.is_blocked(side.id, other_side.id)
        and case when e.deleted_at is null then (app.event_end(e) > now()) is not false
          else app.event_start(e) < now() + interval '2 hours' and app.is_seat_expected(r, e) end;

    -- Sent to riders who share the car with a user they have blocked. Not sent:
    -- - about users in ghost mode,
    -- - to adults about children,
    -- - to riders in ghost mode whom the other one blocked first.
    when 'lift_beside' then return query
      select side.id, null::uuid, e.id, 'Who rides with you 🚗',
        format('Somebody you have blocked has a seat in your lift to "%s" too. Talk to the driver, or look for another way.', shown.title),
        jsonb_build_object('event_id', e.id)
      from public.event_carpool_requests r
      join public.events e on e.id = r.event_id and e.deleted_at is null and e.status <> 'cancelled'
      join public.profiles side on side.id = r.rider_id and side.deleted_at is null
      cross join lateral (select app.text_unless_suspended(e, side.id, e.title, 'an event') as title) shown
      where r.id = p_subject and r.status = 'accepted' and p_sender is null and app.is_seat_expected(r, e)
        and exists (
          select from public.event_carpool_requests o
          join public.user_blocks b on b.blocker_id = r.rider_id and b.blocked_id = o.rider_id
          join public.profiles beside on beside.id = o.rider_id and beside.deleted_at is null
          where o.carpool_id = r.carpool_id and o.status = 'accepted'
            and app.is_publicly_named(beside.identity_mode, o.identity_mode, beside.is_beacon_active, beside.beacon_expires_at)
            and (app.counts_as_child(side.id) or not app.counts_as_child(beside.id))
            and (app.is_publicly_named(side.identity_mode, r.identity_mode, side.is_beacon_active, side.beacon_expires_at) or not exists (
              select from public.user_blocks first
              where first.blocker_id = beside.id and first.blocked_id = side.id and first.created_at < b.created_at)));
  end case;
end $$;

-- Notifications to both sides of a booking or a gig.
create function app.build_deal_notifications(p_kind text, p_subject uuid, p_sender uuid, p_recipient_ids uuid[])
returns setof app.notification_draft
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- Sent to the provider, without text typed by the client. Sent only while the booking is new, as for gigs and gifts, so that a client
    -- can't send it repeatedly.
    when 'booking' then return query
      select b.provider_id, p_sender, null::uuid, 'You have a new booking',
        concat_ws(' · ', b.service_type, app.format_rand(b.amount_cents / 100.0), 'See when and where'), null::jsonb
      from public.service_bookings b
      where b.id = p_subject and b.client_id = p_sender and b.created_at > now() - interval '1 hour';

    -- Sent to the client, who releases the booking days later and needs to find it.
    when 'booked' then return query
      select p_sender, null::uuid, null::uuid, 'You booked @' || b.provider_name,
        concat_ws(' · ', b.service_type, app.format_rand(b.amount_cents / 100.0), 'Once the job is done, say so here'), null::jsonb
      from public.service_bookings b
      where b.id = p_subject and b.client_id = p_sender and b.provider_id is not null;

    -- Sent to the provider, who may be on the way, and after the decision to both. Disputes without an author come from a deleted account
    -- or from a child's booking.
    when 'disputed' then return query
      select side.id, null::uuid, null::uuid, 'A booking is disputed',
        concat_ws(' · ', b.service_type, app.format_rand(b.amount_cents / 100.0), case
          when d.raised_by is not null then null
          when other_side.deleted_at is not null then 'Your client has left the app'
          when app.is_child(side.id) then 'Services are for people of 18 and over'
          when side.id = b.client_id then 'The person you booked can''t do it. If it isn''t done yet, look for somebody else'
          else 'If it isn''t done yet, don''t go there' end, 'Support decides'), null::jsonb
      from public.service_bookings b join public.disputes d on d.booking_id = b.id
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      join public.profiles other_side on other_side.id in (b.client_id, b.provider_id) and other_side.id <> side.id
      where b.id = p_subject and side.id is distinct from d.raised_by and p_sender is null;
    when 'settled' then return query
      select side.id, null::uuid, null::uuid,
        case when d.id is null then 'Your booking is off' else 'Support has decided about your booking' end,
        concat_ws(' · ', b.service_type, app.format_rand(b.amount_cents / 100.0), case d.status
          when 'done' then 'The job counts as done' when 'unpaid' then 'It stays unpaid'
          else 'The person you booked has left the app. It stays unpaid' end), null::jsonb
      from public.service_bookings b left join public.disputes d on d.booking_id = b.id
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      where b.id = p_subject and b.status <> 'escrow_held' and p_sender is null;

    -- Sent to the user who posted the gig.
    when 'gig_taken' then return query
      select g.user_id, p_sender, null::uuid, format('@%s takes your gig', who.username),
        concat_ws(' · ', g.title, app.format_rand(g.pay_rands), 'Write to them about when and where',
          'Others can take it too until you close it'), null::jsonb
      from public.gig_posts g
      join public.gig_acceptances a on a.gig_id = g.id and a.worker_id = p_sender
      join public.profiles who on who.id = p_sender
      where g.id = p_subject and a.created_at > now() - interval '1 hour';

    -- Sent to the user who took it: a closed gig isn't listed any more.
    when 'took_gig' then return query
      select p_sender, g.user_id, null::uuid, format('You take the gig of @%s', poster.username),
        -- Include the date: "tomorrow" may be read the next morning.
        concat_ws(' · ', g.title, app.format_rand(g.pay_rands), g.time_window,
          to_char(g.created_at at time zone 'Africa/Johannesburg', '"posted on" Dy, DD Mon'),
          nullif(btrim(regexp_replace(g.description, '\s+', ' ', 'g')), '')), null::jsonb
      from public.gig_posts g
      join public.gig_acceptances a on a.gig_id = g.id and a.worker_id = p_sender
      join public.profiles poster on poster.id = g.user_id
      where g.id = p_subject and a.created_at > now() - interval '1 hour';

    -- Sent to the remaining side. It is unknown whether the job was done.
    when 'gig_off' then return query
      select side.id, null::uuid, null::uuid,
        case side.id when g.user_id then 'About your gig' else 'About the gig you took' end,
        concat_ws(' · ', app.text_unless_blocked(g.user_id, side.id, g.title, 'A gig'), app.format_rand(g.pay_rands), case
          when other_side.deleted_at is null and app.is_child(side.id) then 'Gigs are for people of 18 and over. If it isn''t done yet, it is off'
          when side.id = g.user_id then format('The person who took it %s. If it isn''t done yet, it needs somebody else', other_side.why)
          else format('The person who posted it %s. If it isn''t done yet, it is off', other_side.why) end), null::jsonb
      from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      join public.profiles side on side.id in (g.user_id, a.worker_id) and side.deleted_at is null
      cross join lateral (
        select p.deleted_at, case when p.deleted_at is null then 'can''t keep to it' else 'has left the app' end as why
        from public.profiles p where p.id in (g.user_id, a.worker_id) and p.id <> side.id) other_side
      where a.id = p_subject and p_sender is null;

    -- After a block between the two sides, or when a gig was taken down. It is unknown whether the job was done.
    when 'booking_doubt' then return query
      select side.id, null::uuid, null::uuid, 'Is your booking still on?',
        concat_ws(' · ', b.service_type, app.format_rand(b.amount_cents / 100.0), case
          when not app.is_blocked(b.client_id, b.provider_id) then 'They may have read that it is off. Ask them whether it is still on'
          when side.id = b.client_id then 'You can''t reach the person you booked any more. If the job isn''t done yet, look for somebody else'
          else 'You can''t reach your client any more. If the job isn''t done yet, it is off' end), null::jsonb
      from public.service_bookings b
      join public.profiles side on side.id in (b.client_id, b.provider_id) and side.deleted_at is null
      where b.id = p_subject and side.id = any (p_recipient_ids) and p_sender is null;
    when 'gig_doubt' then return query
      select side.id, null::uuid, null::uuid,
        case side.id when g.user_id then 'About your gig' else 'About the gig you took' end,
        concat_ws(' · ', app.text_unless_blocked(g.user_id, side.id, g.title, 'A gig'), app.format_rand(g.pay_rands), case
          when g.withheld then 'A moderator took it down. If it isn''t done yet, it is off'
          when not app.is_blocked(g.user_id, a.worker_id) then 'They may have read that it is off. Ask them whether it is still on'
          when side.id = g.user_id then 'You can''t reach the person who took it any more. If it isn''t done yet, it needs somebody else'
          else 'You can''t reach the person who posted it any more. If it isn''t done yet, it is off' end), null::jsonb
      from public.gig_acceptances a join public.gig_posts g on g.id = a.gig_id
      join public.profiles side on side.id in (g.user_id, a.worker_id) and side.deleted_at is null
      where a.id = p_subject and side.id = any (p_recipient_ids) and p_sender is null;
  end case;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
