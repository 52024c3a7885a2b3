import { createOwnRowsFeed } from '../kit/ownRows';
import type { RSVP } from '../records';

/** The signed-in user's RSVPs, live from all devices. */
export const ownRsvps = createOwnRowsFeed<RSVP>('event_rsvps', ['user_id']);
