-- The text and the recipients of each kind of notification.
set search_path = public, extensions;

-- A notification to one user, before app.limit_notification. actor: null = from the event or the app itself.
create type app.notification_draft as (recipient uuid, actor uuid, event uuid, title text, body text, data jsonb);

-- Returns whether a notification names the user who caused it: only in public mode, and children only to friends.
create function app.is_actor_named(p_actor profiles, p_to uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_actor.identity_mode = 'public' and (not app.is_child(p_actor.id) or app.follow_each_other(p_actor.id, p_to));
end $$;

-- Returns a neutral text if the reader has blocked the writer. The notification is still sent, because it may be about safety.
create function app.text_unless_blocked(p_writer uuid, p_reader uuid, p_text text, p_fallback text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when exists (select from public.user_blocks b where b.blocker_id = p_reader and b.blocked_id = p_writer)
    then p_fallback else p_text end;
end $$;

-- Returns an event's text, or a neutral one if the reader has blocked the host or the event is suspended: its text may be new, for example
-- payment details. Events that a moderator removed are named by their title.
create function app.text_unless_suspended(p_event public.events, p_reader uuid, p_text text, p_fallback text) returns text
language plpgsql stable security definer set search_path = '' as $$
begin
  return case when p_event.auto_hidden
      and not exists (select from public.event_removals r where r.event_id = p_event.id and r.by_moderators) then p_fallback
    else app.text_unless_blocked(p_event.author_id, p_reader, p_text, p_fallback) end;
end $$;

-- Marks a notification about a suspended event, whose page guests can't open.
create function app.closed_page_flag(p_event public.events) returns jsonb
language sql immutable
return case when p_event.auto_hidden then '{"is_page_closed": true}' else '{}' end::jsonb;

-- Returns whether an event still causes notifications: until a week after its end, because guests can't withdraw an old RSVP. Suspended
-- events don't, since the text may be what was reported.
create function app.can_event_notify(p_event_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select (app.event_end(e) > now() - interval '7 days') is not false and e.deleted_at is null and not e.auto_hidden
  from public.events e where e.id = p_event_id
$$;

-- Returns all who may be at an event, by Touch Down or check-in, also after "Disappear now". For safety messages it reaches further back
-- than the guest lists.
create function app.possible_attendee_ids(p_event public.events) returns setof uuid
language sql stable security definer set search_path = '' as $$
  select c.user_id from public.live_checkins c
  where c.event_id = p_event.id and c.expires_at > now() and c.checked_in_at > now() - interval '1 day'
  union all
  select i.user_id from public.event_checkins i where i.event_id = p_event.id and i.checked_in_at > now() - interval '1 day'
  union all
  select p.id from public.profiles p
  where exists (select from app.anonymous_departures l where l.event_id = p_event.id and l.until > now())
    and (p.before_panic is not null or p.updated_at > now() - interval '1 day') -- some have undone "Disappear now" since
    and app.derive_pseudonym((select s.value from app.secrets s where s.name = 'pseudonyms'), p.id, 'left ' || p_event.id) in (
      select l.alias from app.anonymous_departures l where l.event_id = p_event.id and l.until > now())
$$;

-- Returns whether a follower is notified of a match: not the user who entered it, not after a block of that user or the host, whose text it
-- contains, and not while the event is suspended or deleted.
create function app.gets_match_notifications(p_fan uuid, p_event uuid) returns boolean
language plpgsql stable security definer set search_path = '' as $$
begin
  return p_fan is distinct from auth.uid() and not exists (
    select from public.events e
    where e.id = p_event and (e.auto_hidden or e.deleted_at is not null or exists (
      select from public.user_blocks b where b.blocker_id = p_fan and b.blocked_id in (e.author_id, auth.uid()))));
end $$;

-- Notifications to one person: messages, invitations, followers, their own level.
create function app.build_people_notifications(p_kind text, p_subject uuid, p_sender uuid, p_recipient_ids uuid[])
returns setof app.notification_draft
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    when 'message' then return query
      -- Chats shows the same text instead of a request's content.
      select m.recipient_id, p_sender, null::uuid, 'New Message', case when m.is_request then 'Wants to link up' else case m.message_type
          when 'image' then 'Sent a photo' when 'location' then 'Shared a location' when 'vibe_card' then 'Sent a Rera Vode'
          else left(btrim(m.body), 80) end end,
        jsonb_build_object('sender_id', p_sender)
      from public.messages m where m.id = p_subject and m.sender_id = p_sender and m.deleted_at is null;
    when 'crew_invite' then return query
      select i.invitee_id, p_sender, null::uuid, 'Crew invite', format('You were invited to join %s.', c.name),
        jsonb_build_object('kind', 'crew_invite', 'crewId', c.id)
      from public.crew_invites i join public.crews c on c.id = i.crew_id
      where i.id = p_subject and i.inviter_id = p_sender and i.status = 'pending' and i.created_at > now() - interval '1 hour';

    -- Sent to the followed user. Club invitations use the kind "follow" too, with the invitation as subject.
    when 'follow' then return query
      select f.following_id, p_sender, null::uuid, 'Someone locked in to your Zuzez', '', null::jsonb
      from public.follows f join public.profiles me on me.id = f.follower_id
      where f.follower_id = p_sender and f.following_id = p_subject
        -- Followers who aren't publicly named appear only in friends' lists (see follow_list), and the notification would lead to them.
        and (app.is_publicly_named(me.identity_mode, null, me.is_beacon_active, me.beacon_expires_at)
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
      where me.id = p_sender and me.identity_mode = 'public' and app.is_discoverable_by(me.id, seen.id)
        -- Don't name users to those whom they have just reported, nor moderators to those whose case they read.
        and me.role is distinct from 'admin' and not exists (
          select from public.reports r
          where r.reporter_id = me.id and r.target_id = seen.id and r.target_type = 'user' and r.created_at > now() - interval '1 day');
    when 'spark' then return query
      select c.user_id, p_sender, null::uuid, 'Someone sent you a Spark!', 'You crossed paths — they want to connect.',
        jsonb_build_object('sender_id', p_sender)
      from app.crossed_paths_of(p_sender, p_subject) c
      where app.can_see_location(p_subject);
    when 'mission_down' then return query
      select c.owner_id, null::uuid, null::uuid, 'A moderator took down your Mission', c.name, null::jsonb
      from public.ad_campaigns c where c.id = p_subject and c.is_taken_down and p_sender is null;
    when 'moderation_case' then return query
      select p.id, null::uuid, null::uuid, 'New case for moderators', 'Something was reported, hidden or flagged. Open the console to decide.',
        null::jsonb
      from public.profiles p where p.id = any (p_recipient_ids) and p.role = 'admin' and p_sender is null;
    when 'level_up' then return query
      select p.id, p.id, null::uuid, format('Reached Level %s!', app.level_for_xp(p.xp)), 'You go out, and it shows.', null::jsonb
      from public.profiles p where p.id = p_subject and p.id = p_sender;
  end case;
end $$;

-- Returns the recipients and the text of a notification.
-- - p_subject: the row it is about. An action that isn't stored, or isn't the sender's, has no recipients.
-- - p_sender: null = caused by the backend.
create function app.build_notifications(p_kind text, p_subject uuid, p_sender uuid, p_recipient_ids uuid[])
returns setof app.notification_draft
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    when 'event_invite', 'event_cancelled', 'event_back', 'event_changed', 'event_update', 'waitlist', 'event_day',
      'missed_digest' then
      return query select * from app.build_guest_notifications(p_kind, p_subject, p_sender, p_recipient_ids);
    when 'vibe', 'rsvp', 'checkin', 'echo', 'gift', 'newcomers', 'event_held', 'team_gap', 'event_role', 'role_over', 'rating' then
      return query select * from app.build_host_notifications(p_kind, p_subject, p_sender, p_recipient_ids);
    when 'now_playing', 'lineup_change', 'set_changed', 'act_off', 'session_starting', 'sport_goal', 'sport_result',
      'sport_fixture' then
      return query select * from app.build_programme_notifications(p_kind, p_subject, p_sender, p_recipient_ids);
    when 'lift_seat', 'lift_off', 'lift_doubt', 'lift_beside' then
      return query select * from app.build_lift_notifications(p_kind, p_subject, p_sender, p_recipient_ids);
    when 'booking', 'booked', 'disputed', 'settled', 'gig_taken', 'took_gig', 'gig_off', 'booking_doubt', 'gig_doubt' then
      return query select * from app.build_deal_notifications(p_kind, p_subject, p_sender, p_recipient_ids);
    when 'message', 'crew_invite', 'follow', 'profile_view', 'spark', 'mission_down', 'moderation_case', 'level_up' then
      return query select * from app.build_people_notifications(p_kind, p_subject, p_sender, p_recipient_ids);
    else
      raise exception 'invalid input: no such kind of notice' using errcode = '22023';
  end case;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
