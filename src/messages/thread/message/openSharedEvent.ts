import type { Event } from '../../../data/records';
import { openEventById } from '../../../shell/openEventById';
import { openEvent } from '../../../shell/screens';

/** Opens a shared event, loading it by id if it isn't cached. */
export const openSharedEvent = (eventId: string, event: Event | null) =>
  event ? openEvent(event) : void openEventById(eventId);
