import type { Event } from '../data/records';

type EventStatusFields = Partial<Pick<Event, 'status' | 'deleted_at' | 'auto_hidden'>>;

/** Returns whether the event was cancelled or deleted. */
export const isCalledOff = ({ status, deleted_at }: EventStatusFields) =>
  status === 'cancelled' || status === 'deleted' || !!deleted_at;

/**
 * Returns whether the event accepts no new RSVPs, because it was cancelled or suspended. Tickets of a
 * suspended event stay valid.
 */
export const isEventUnavailable = (event: EventStatusFields) => isCalledOff(event) || !!event.auto_hidden;

/** Returns why an unavailable event accepts no RSVPs, as text for users. */
export const unavailableText = (event: EventStatusFields) =>
  isCalledOff(event)
    ? 'This Yolv was called off.'
    : 'Our team is checking this Yolv. Nobody can answer for now.';
