-- Notifications to an event's host, its team and its acts, and to the followers of a programme or a match.
set search_path = public, extensions;

-- Notifications to an event's host and team: what guests did there, and what moderators decided.
create function app.build_host_notifications(p_kind text, p_subject uuid, p_sender uuid, p_recipient_ids uuid[])
returns setof app.notification_draft
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- Sent to the author: what a guest did. Likes in ghost mode have no name; Touch Downs in ghost mode aren't reported.
    when 'vibe' then return query
      select e.author_id, case when app.is_actor_named(me, e.author_id) then me.id end, e.id,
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
      where e.id = p_subject and e.author_id <> p_sender and app.is_location_public(p_sender, c.identity_mode)
        and app.is_discoverable_by(p_sender, e.author_id);
    when 'echo' then return query
      select e.author_id, case when app.is_actor_named(me, e.author_id) then me.id end, e.id,
        case when app.is_actor_named(me, e.author_id) then me.username else 'Someone' end || ' echoed your event', left(o.body, 80), null::jsonb
      from public.echoes o join public.events e on e.id = o.event_id join public.profiles me on me.id = o.user_id
      where o.id = p_subject and o.user_id = p_sender and e.author_id <> p_sender;

    -- Sent to the host who got the gift. In ghost mode the sender isn't named.
    when 'gift' then return query
      select g.host_id, case when app.is_actor_named(me, g.host_id) then me.id end, e.id,
        case when app.is_actor_named(me, g.host_id) then me.username else 'Someone' end || ' sent you a gift 🎁',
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

    -- Sent to the host when reports suspend an event, and when a moderator has decided. It doesn't say who reported it, nor how many did.
    when 'event_held' then return query
      select e.author_id, null::uuid, e.id,
        case when e.auto_hidden then 'Your Yolv is being checked' else 'Your Yolv has been checked' end,
        format(case when e.auto_hidden
          then '"%s" is hidden from others for now: our team is looking at it. Guests keep their tickets.'
          else 'Our team has looked at "%s". Everybody can see it.' end, left(e.title, 80)), jsonb_build_object('event_id', e.id)
      from public.events e where e.id = p_subject and e.deleted_at is null and p_sender is null;

    -- Sent to the author, while there is time to find somebody else. The reason isn't given: it may be a block.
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

    -- Sent to the user who is named: roles and awards.
    when 'event_role', 'role_over' then return query
      select r.user_id, p_sender, e.id,
        case p_kind when 'event_role' then 'You''re on the team! 🎉' else 'You''re no longer on the team' end,
        format('You are %s %s at "%s".', case p_kind when 'event_role' then 'now' else 'no longer' end, case r.role
          when 'co_host' then 'Co-Host' when 'moderator' then 'Moderator'
          when 'scanner' then 'Scanner' when 'vip_manager' then 'VIP Manager' end, app.text_unless_suspended(e, r.user_id, e.title, 'an event')),
        jsonb_build_object('role', r.role)
      from public.event_roles r join public.events e on e.id = r.event_id
      where r.id = p_subject and case p_kind when 'event_role' then e.author_id = p_sender
        -- Don't invite helpers after the event, unless there are further nights.
        else p_sender is null and ((app.event_end(e) > now()) is not false or e.next_event_id is not null) end;
    when 'rating' then return query
      select w.recipient_user_id, p_sender, e.id, concat('🏆 You won: ', w.award_label), 'Awarded at ' || e.title, null::jsonb
      from public.event_awards w join public.events e on e.id = w.event_id
      where w.id = p_subject and w.is_published and w.published_at > now() - interval '1 hour' and app.can_manage_event(e.id)
        and not e.auto_hidden and e.deleted_at is null;
  end case;
end $$;

-- Notifications to followers of an event or a match, and to those on the line-up.
create function app.build_programme_notifications(p_kind text, p_subject uuid, p_sender uuid, p_recipient_ids uuid[])
returns setof app.notification_draft
language plpgsql stable security definer set search_path = '' as $$
begin
  case p_kind
    -- Sent to followers who have this kind switched on.
    when 'now_playing' then return query
      select f.user_id, null::uuid, n.event_id, '🎵 Now Playing',
        n.artist_name || coalesce(' — ' || nullif(n.song_title, ''), ' is on stage'), null::jsonb
      from public.event_now_playing n join public.event_followers f on f.event_id = n.event_id and f.notify_nowplaying
      where n.id = p_subject and n.is_active and app.can_manage_event(n.event_id) and app.can_event_notify(n.event_id);
    when 'lineup_change' then return query
      select f.user_id, null::uuid, l.event_id, '📋 Lineup Update', l.name || coalesce(' — ' || nullif(l.stage, ''), ''), null::jsonb
      from public.event_lineup l join public.event_followers f on f.event_id = l.event_id and f.notify_lineup
      where l.id = p_subject and l.deleted_at is null and app.can_manage_event(l.event_id) and app.can_event_notify(l.event_id);

    -- Sent to performers who know the host or have an RSVP: the line-up has changed, or they were removed. Without names and times, which
    -- may change again. Also sent while the event is suspended, since it still takes place.
    when 'set_changed', 'act_off' then return query
      select distinct act.id, null::uuid, e.id,
        case p_kind when 'act_off' then 'You''re off the line-up' else '⏰ The line-up has changed' end,
        app.text_unless_suspended(e, act.id,
          format(case p_kind when 'act_off' then 'Ask the host of "%s" if you didn''t know.'
            else 'Look on the page of "%s" when you are on.' end, left(e.title, 80)),
          format(case p_kind when 'act_off' then 'About your plans%s. Ask the host if you didn''t know.'
            else 'About your plans%s. Ask the host when you are on.' end, to_char(e.event_date, '", on "Dy, FMDD Mon'))),
        jsonb_build_object('event_id', e.id) || app.closed_page_flag(e)
      from public.events e
      -- `offset 0` prevents reading them again for each performer.
      cross join lateral (select array(select app.event_contributor_ids(e)) as people offset 0) booked
      join public.event_guests g on g.event_id = e.id
      left join public.players p on p.id = g.player_id
      cross join lateral (select coalesce(g.user_id, p.user_id)) act (id)
      where e.id = p_subject and p_sender is null and e.status = 'published' and (app.event_end(e) > now()) is not false
        and (app.can_event_notify(e.id) or app.is_suspended(e))
        and (p_recipient_ids is null or act.id = any (p_recipient_ids)) and act.id is distinct from auth.uid()
        and (act.id = any (booked.people) or not app.is_blocked(act.id, e.author_id) and exists (
          select from public.event_rsvps a where a.event_id = e.id and a.user_id = act.id and a.status in ('going', 'maybe')));
    when 'session_starting' then return query
      select f.user_id, null::uuid, s.event_id, '🎤 Starting Now',
        app.text_unless_suspended(e, f.user_id, s.title || coalesce(' — ' || nullif(s.room, ''), ''), 'Read on its page what it is.'),
        null::jsonb
      from public.event_sessions s join public.events e on e.id = s.event_id
      join public.event_followers f on f.event_id = s.event_id and f.notify_updates
      where s.id = p_subject and s.is_live and p_sender is null and app.can_event_notify(s.event_id);

    -- Sent to followers of the match. Only the backend sends these.
    when 'sport_goal' then return query
      select f.user_id, null::uuid, m.event_id, concat_ws(' ', case when g.event_type = 'try' then '🏉 TRY!' else '⚽ GOAL!' end, g.player_name, g.minute || ''''),
        final.score, null::jsonb
      from public.sport_match_events g
      join public.sport_matches m on m.id = g.match_id
      -- `offset 0` prevents building the text again for each follower.
      cross join lateral (select app.score_text(m, g.score_home, g.score_away) as score offset 0) final
      join public.sport_event_followers f on f.event_id = m.event_id and f.notify_goals
      where g.id = p_subject and p_sender is null and app.gets_match_notifications(f.user_id, m.event_id);
    when 'sport_result' then return query
      select f.user_id, null::uuid, m.event_id, '🏁 Full Time: ' || case m.result
          when 'home_win' then app.side_name(m.home_team_id, m.home_athlete_id) || ' win'
          when 'away_win' then app.side_name(m.away_team_id, m.away_athlete_id) || ' win'
          else 'Draw' end,
        app.score_text(m, m.home_score, m.away_score), null::jsonb
      from public.sport_matches m join public.sport_event_followers f on f.event_id = m.event_id and f.notify_results
      where m.id = p_subject and m.status = 'completed' and p_sender is null and app.gets_match_notifications(f.user_id, m.event_id);
    when 'sport_fixture' then return query
      select f.user_id, null::uuid, m.event_id, format('📅 Fixture: %s vs %s',
          app.side_name(m.home_team_id, m.home_athlete_id), app.side_name(m.away_team_id, m.away_athlete_id)),
        coalesce('Scheduled for ' || to_char(m.scheduled_at at time zone 'Africa/Johannesburg', 'DD Mon, HH24:MI'),
          'New fixture added'), null::jsonb
      from public.sport_matches m join public.sport_event_followers f on f.event_id = m.event_id and f.notify_fixtures
      where m.id = p_subject and m.status = 'scheduled' and p_sender is null and app.gets_match_notifications(f.user_id, m.event_id);
  end case;
end $$;

-- Execute privileges
revoke execute on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
