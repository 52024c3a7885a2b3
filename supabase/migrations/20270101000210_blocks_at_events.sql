-- A block holds at events: across it nobody answers, posts, votes or rates at the other's event, and nobody gives the other
-- a role, a membership or a tag. Nor does anybody take part who is too young. Taking something back stays possible.
set search_path = public, extensions;

do $$
declare
  -- Table, the person, and the way to the other one (see app.refuse_across_block). A refusal at the card of somebody young would tell
  -- whoever blocks a child which one is theirs, so it leads to nobody.
  rule record;
  steps text[];
  guard text;
begin
  for rule in
    select row_number() over (partition by listed.name) as place, listed.*
    from (select *, true as asks_age from (values
      -- At the event; for posts see app.admit_post
      ('event_waitlist', 'user_id, event_id, events, author_id'),
      ('live_checkins', 'user_id, event_id, events, author_id'),
      ('event_vibes', 'user_id, event_id, events, author_id'),
      ('event_reactions', 'user_id, event_id, events, author_id'),
      ('event_crowd_votes', 'user_id, event_id, events, author_id'),
      ('event_ratings', 'user_id, event_id, events, author_id'),
      ('echo_likes', 'user_id, echo_id, echoes, event_id, events, author_id'),
      ('pulse_votes', 'user_id, request_id, pulse_requests, event_id, events, author_id'),
      ('event_gallery_likes', 'user_id, gallery_id, event_gallery, event_id, events, author_id'),
      ('media_likes', 'user_id, event_id, events, author_id'),
      ('event_track_votes', 'user_id, track_id, event_playlist_tracks, playlist_id, event_playlists, event_id, events, author_id'),
      ('event_poll_votes', 'user_id, poll_id, event_polls, event_id, events, author_id'),
      ('event_moment_reactions', 'user_id, moment_id, event_moments, event_id, events, author_id'),
      ('event_carpool_requests', 'rider_id, carpool_id, event_carpools, event_id, events, author_id'),
      ('event_guest_likes', 'user_id, guest_id, event_guests, event_id, events, author_id'),
      ('sport_media_likes', 'user_id, media_id, sport_media, event_id, events, author_id'),
      ('match_predictions', 'user_id, event_id, events, author_id'),
      ('player_match_ratings', 'rater_id, event_id, events, author_id'),
      ('player_match_ratings', 'rater_id, player_id, players, claimer_id')) deed (name, way)
    union all select *, false from (values
      -- Roles, memberships and tags
      ('event_roles', 'user_id, event_id, events, author_id'),
      ('event_teams', 'leader_id, event_id, events, author_id'),
      ('event_teams', 'caller, leader_id'),
      ('event_guests', 'user_id, event_id, events, author_id'),
      ('event_guests', 'caller, user_id'),
      ('event_guests', 'caller, player_id, players, claimer_id'),
      ('event_awards', 'recipient_user_id, event_id, events, author_id'),
      ('event_awards', 'caller, recipient_user_id'),
      ('sport_athletes', 'user_id, event_id, events, author_id'),
      ('sport_athletes', 'caller, user_id'),
      ('sport_athletes', 'caller, player_id, players, claimer_id'),
      ('club_memberships', 'user_id, club_id, clubs, owner_id'),
      ('player_team_spells', 'caller, player_id, players, claimer_id'),
      ('tournament_role_votes', 'candidate_id, voter_club_id, clubs, owner_id')) tie (name, way)) listed
  loop
    steps := regexp_split_to_array(rule.way, ', ');
    guard := format('execute function app.refuse_across_block(%s)',
      (select string_agg(quote_literal(step), ', ' order by at) from unnest(steps) with ordinality way (step, at)));
    -- Who doesn't run the event is refused by the row rules alone: a word from here would tell them of others' blocks.
    execute format('create trigger %I before insert on public.%I for each row %s %s', 'a_block_' || rule.place, rule.name,
      case when not rule.asks_age and 'events' = any (steps) then 'when (not app.is_client() or app.can_manage_event(new.event_id))' end, guard);
    -- Nor is a row that is there already handed to the other person, or moved to their event.
    execute format('create trigger %I before update of %s on public.%I for each row when (%s) %s',
      'a_block_change_' || rule.place, array_to_string(array_remove(steps[:2], 'caller'), ', '), rule.name,
      (select string_agg(format('new.%1$I is distinct from old.%1$I', name), ' or ')
       from unnest(array_remove(steps[:2], 'caller')) name), guard);
    if rule.asks_age and steps[array_upper(steps, 1) - 1] = 'events' then
      execute format('create trigger %I before insert on public.%I for each row execute function app.refuse_too_young(%s)',
        'a_years_' || rule.place, rule.name,
        (select string_agg(quote_literal(step), ', ' order by at)
         from unnest(steps[:array_upper(steps, 1) - 2]) with ordinality way (step, at)));
    end if;
  end loop;
end $$;

-- An upsert changes what an insert made before the block, so changes are asked as well where they say something new.
create trigger a_block before insert or update on event_rsvps for each row when (new.status in ('going', 'maybe'))
  execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger a_block_change before update of rating, review on event_ratings for each row
  execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger a_block_change before update of votes on event_polls for each row
  execute function app.refuse_across_block('caller', 'event_id', 'events', 'author_id');
create trigger a_years_change before update of votes on event_polls for each row
  execute function app.refuse_too_young('caller', 'event_id');
