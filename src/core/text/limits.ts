/** Maximum number of characters per column in forms, never more than the database allows. */
export const MAX_LENGTHS = {
  'events.title': 100,
  'events.description': 600,
  'events.venue_name': 200, // also stored as the address
  'events.city': 200,
  'events.secret_act': 200,
  'events.contact_phone': 200,
  'events.contact_email': 200,
  'events.ticket_url': 2000,
  'crews.name': 60,
  'crews.description': 280,
  'clubs.name': 40,
  'clubs.short_name': 6,
  'clubs.city': 40,
  'clubs.bio': 300,
  'messages.body': 2000,
  'profiles.display_name': 60,
  'profiles.city': 80,
  'profiles.bio': 200,
  'reports.details': 300,
  'reels.caption': 500,
  'reel_comments.body': 1000,
  'service_bookings.pickup_address': 300,
  'service_bookings.dropoff_address': 300,
  'service_bookings.scheduled_at': 80,
  'service_reviews.comment': 600,
  'gig_posts.title': 100,
  'gig_posts.description': 600,
  'gig_posts.time_window': 60,
  'surveys.question': 160,
};

/** Limits for single-line and multi-line fields whose column isn't listed above. */
export const MAX_INPUT_LENGTHS = { line: 200, text: 2000 };

/** Returns "12 letters too long, at most 100", or an empty string if the text fits. */
export function excessLengthText(text: string, maxLength: number) {
  const excess = text.trim().length - maxLength;
  return excess > 0 ? `${excess} ${excess === 1 ? 'letter' : 'letters'} too long, at most ${maxLength}` : '';
}
