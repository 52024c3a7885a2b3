import type { Event } from '../data/records';

type EventStatusFields = Partial<Pick<Event, 'status' | 'deleted_at' | 'auto_hidden'>>;

/** It doesn't take place. */
export const isCalledOff = ({ status, deleted_at }: EventStatusFields) =>
  status === 'cancelled' || status === 'deleted' || !!deleted_at;

/** Called off, or hidden by what was reported: nobody new answers it. Its guests may be there, and its door works. */
export const isEventUnavailable = (event: EventStatusFields) => isCalledOff(event) || !!event.auto_hidden;

/** Why nobody answers it. */
export const unavailableText = (event: EventStatusFields) =>
  isCalledOff(event)
    ? 'This Yolv was called off.'
    : 'Our team is checking this Yolv. Nobody can answer for now.';
