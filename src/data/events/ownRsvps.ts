import { createOwnRowsFeed } from '../kit/ownRows';
import type { RSVP } from '../records';

/** What the signed-in person answers, on whichever device. */
export const ownRsvps = createOwnRowsFeed<RSVP>('event_rsvps', ['user_id']);
