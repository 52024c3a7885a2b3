-- Who may call the functions around events.
set search_path = public, extensions;

revoke all on function
  event_counts, event_places, event_crowd, event_reaction_counts, media_like_counts, event_category_counts, search_events_fts,
  find_events, record_event_view, find_popular_spots, get_hot_event_ids, get_rising_events, find_nearby_events, find_yolv_hotspots,
  scout_events, map_events, event_days, events_by_time, happening_now, coming_events, popular_around, listed_events, events_near_first,
  next_date
from public, anon, authenticated;
grant execute on function
  event_counts, event_places, event_crowd, event_reaction_counts, media_like_counts, event_category_counts, search_events_fts,
  find_events, record_event_view, find_popular_spots, get_hot_event_ids, get_rising_events, find_nearby_events, find_yolv_hotspots,
  scout_events, map_events, event_days, events_by_time, happening_now, coming_events, popular_around, listed_events, events_near_first,
  next_date
to authenticated, service_role, anon;

revoke all on function
  increment_vibe_count, decrement_vibe_count, upsert_rsvp, upsert_rsvp_tier, remove_rsvp, event_attendees, event_reactors,
  event_presence, event_touchdowns, poster_insights, owner_attendance, host_week, upsert_event_reaction, add_event_reaction,
  remove_event_reaction, like_photo, generate_ticket_token, own_tickets, secure_check_in, check_in_attendee, recent_arrivals,
  guest_list, event_team, host_activity, check_in_live, increment_echo_like, decrement_echo_like, submit_event_rating,
  add_pulse_request, cast_pulse_vote, increment_pulse_votes, add_gallery_item, update_event, cancel_event, delete_event, route_event,
  followed_events, is_over, collaborative_scores, events_for_me, own_marks, events_to_plan, invite_to_event, invite_kin, join_route,
  leave_route
from public, anon, authenticated;
grant execute on function
  increment_vibe_count, decrement_vibe_count, upsert_rsvp, upsert_rsvp_tier, remove_rsvp, event_attendees, event_reactors,
  event_presence, event_touchdowns, poster_insights, owner_attendance, host_week, upsert_event_reaction, add_event_reaction,
  remove_event_reaction, like_photo, generate_ticket_token, own_tickets, secure_check_in, check_in_attendee, recent_arrivals,
  guest_list, event_team, host_activity, check_in_live, increment_echo_like, decrement_echo_like, submit_event_rating,
  add_pulse_request, cast_pulse_vote, increment_pulse_votes, add_gallery_item, update_event, cancel_event, delete_event, route_event,
  followed_events, is_over, collaborative_scores, events_for_me, own_marks, events_to_plan, invite_to_event, invite_kin, join_route,
  leave_route
to authenticated, service_role;

revoke all on all functions in schema app from public;
grant execute on all functions in schema app to service_role;
grant execute on function app.is_held_back, app.came, app.found_events, app.events_containing, app.is_standing, app.may_be_over, app.heat, app.distance_km, app.is_around,
  app.events_ahead, app.popular_events, app.met_newcomers, app.blocked_hosts, app.city_key, app.city_words, app.kind_words,
  app.event_words, app.plain_letters to anon, authenticated;
grant execute on function app.suited_events to authenticated;
