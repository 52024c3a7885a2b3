-- Blocks and minimum ages at events. A block between a user and the host keeps the user from taking part, and nobody gives a role, a
-- membership or a tag to a user across a block. Removing something stays possible. New posts are checked by app.admit_post.
set search_path = public, extensions;

-- Checks that a user may take part in an event. Arguments: the user's column, the column that leads to the event, and what that column
-- refers to: 'event', 'guest', 'media' or a kind of app.event_posts.
create function app.admit_participant() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  participant constant uuid := to_jsonb(new) ->> tg_argv[0];
  target constant uuid := to_jsonb(new) ->> tg_argv[1];
  event public.events;
begin
  if tg_op = 'UPDATE' and to_jsonb(old) ->> tg_argv[1] is not distinct from target::text then
    return new;
  end if;
  select * into event from public.events e where e.id = case tg_argv[2]
    when 'event' then target
    when 'guest' then (select g.event_id from public.event_guests g where g.id = target)
    when 'media' then (select m.event_id from public.sport_media m where m.id = target)
    else (select p.event_id from app.event_posts p where p.kind = tg_argv[2] and p.id = target) end;
  perform app.require_no_block(participant, event.author_id);
  perform app.require_age(event, participant);
  return new;
end $$;
revoke execute on function app.admit_participant from public;

create trigger a_admit before insert on event_waitlist for each row execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert on live_checkins for each row execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert on event_vibes for each row execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert on event_reactions for each row execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert or update of event_id on event_crowd_votes for each row
execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert on event_ratings for each row execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert or update of event_id on media_likes for each row
execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert on match_predictions for each row execute function app.admit_participant('user_id', 'event_id', 'event');
create trigger a_admit before insert or update of event_id on player_match_ratings for each row
execute function app.admit_participant('rater_id', 'event_id', 'event');
create trigger a_admit before insert on echo_likes for each row execute function app.admit_participant('user_id', 'echo_id', 'echo');
create trigger a_admit before insert on pulse_votes for each row execute function app.admit_participant('user_id', 'request_id', 'request');
create trigger a_admit before insert on event_gallery_likes for each row execute function app.admit_participant('user_id', 'gallery_id', 'photo');
create trigger a_admit before insert on event_track_votes for each row execute function app.admit_participant('user_id', 'track_id', 'song');
create trigger a_admit before insert on event_poll_votes for each row execute function app.admit_participant('user_id', 'poll_id', 'poll');
create trigger a_admit before insert on event_moment_reactions for each row
execute function app.admit_participant('user_id', 'moment_id', 'moment');
create trigger a_admit before insert on event_carpool_requests for each row
execute function app.admit_participant('rider_id', 'carpool_id', 'lift');
create trigger a_admit before insert on event_guest_likes for each row execute function app.admit_participant('user_id', 'guest_id', 'guest');
create trigger a_admit before insert or update of media_id on sport_media_likes for each row
execute function app.admit_participant('user_id', 'media_id', 'media');

-- Checked again when a row from before the block gets new content.
create trigger a_block before insert or update on event_rsvps for each row when (new.status in ('going', 'maybe'))
  execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger a_block_change before update of rating, review on event_ratings for each row
  execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger a_block_change before update of votes on event_polls for each row
  execute function app.refuse_across_block('caller', 'event_id', 'events', 'author_id');
create trigger a_years_change before update of votes on event_polls for each row
  execute function app.refuse_too_young('caller', 'event_id');

-- Players. The claimer of a minor's card is null here: a refusal would tell a blocked user whose card it is.
create trigger a_block_player before insert on player_match_ratings for each row
execute function app.refuse_across_block('rater_id', 'player_id', 'players', 'claimer_id');
create trigger a_block_player before insert on player_team_spells for each row
execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');
create trigger a_block_player_change before update of player_id on player_team_spells for each row
when (new.player_id is distinct from old.player_id) execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');

-- Roles and tags at events. Callers who can't manage the event are refused by the policies: an error from here would tell them of other
-- users' blocks.
create trigger a_block_host before insert on event_roles for each row when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');

create trigger a_block_caller before insert on event_teams for each row execute function app.refuse_across_block('caller', 'leader_id');
create trigger a_block_caller_change before update of leader_id on event_teams for each row
when (new.leader_id is distinct from old.leader_id) execute function app.refuse_across_block('caller', 'leader_id');
create trigger a_block_host before insert on event_teams for each row when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('leader_id', 'event_id', 'events', 'author_id');
create trigger a_block_host_change before update of leader_id on event_teams for each row
when (new.leader_id is distinct from old.leader_id) execute function app.refuse_across_block('leader_id', 'event_id', 'events', 'author_id');

create trigger a_block_caller before insert on event_guests for each row execute function app.refuse_across_block('caller', 'user_id');
create trigger a_block_host before insert on event_guests for each row when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger a_block_player before insert on event_guests for each row
execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');

create trigger a_block_caller before insert on event_awards for each row
execute function app.refuse_across_block('caller', 'recipient_user_id');
create trigger a_block_caller_change before update of recipient_user_id on event_awards for each row
when (new.recipient_user_id is distinct from old.recipient_user_id) execute function app.refuse_across_block('caller', 'recipient_user_id');
create trigger a_block_host before insert on event_awards for each row when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('recipient_user_id', 'event_id', 'events', 'author_id');
create trigger a_block_host_change before update of recipient_user_id on event_awards for each row
when (new.recipient_user_id is distinct from old.recipient_user_id)
execute function app.refuse_across_block('recipient_user_id', 'event_id', 'events', 'author_id');

create trigger a_block_caller before insert on sport_athletes for each row execute function app.refuse_across_block('caller', 'user_id');
create trigger a_block_caller_change before update of user_id on sport_athletes for each row
when (new.user_id is distinct from old.user_id) execute function app.refuse_across_block('caller', 'user_id');
create trigger a_block_host before insert on sport_athletes for each row when (not app.is_client() or app.can_manage_event(new.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger a_block_host_change before update of user_id, event_id on sport_athletes for each row
when ((new.user_id, new.event_id) is distinct from (old.user_id, old.event_id))
execute function app.refuse_across_block('user_id', 'event_id', 'events', 'author_id');
create trigger a_block_player before insert on sport_athletes for each row
execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');
create trigger a_block_player_change before update of player_id on sport_athletes for each row
when (new.player_id is distinct from old.player_id) execute function app.refuse_across_block('caller', 'player_id', 'players', 'claimer_id');

-- Clubs
create trigger a_block_owner before insert on club_memberships for each row
execute function app.refuse_across_block('user_id', 'club_id', 'clubs', 'owner_id');
create trigger a_block_owner before insert on tournament_role_votes for each row
execute function app.refuse_across_block('candidate_id', 'voter_club_id', 'clubs', 'owner_id');
