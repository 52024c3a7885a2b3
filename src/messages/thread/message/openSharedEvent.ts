import type { Event } from '../../../data/records';
import { openEventById } from '../../../shell/openEventById';
import { openEvent } from '../../../shell/screens';

/** Opens an event that somebody shared, known here or not. */
export const openSharedEvent = (eventId: string, event: Event | null) =>
  event ? openEvent(event) : void openEventById(eventId);
