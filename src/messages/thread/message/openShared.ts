import type { Event } from '../../../data/records';
import { openEvent } from '../../../shell/doors';
import { openEventById } from '../../../shell/openEventById';

/** Opens an event that somebody shared, known here or not. */
export const openShared = (eventId: string, event: Event | null) =>
  event ? openEvent(event) : void openEventById(eventId);
