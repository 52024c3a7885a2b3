import type { Event } from '../data/records';

/** Called off, removed, or hidden by what was reported: nobody answers it any more. */
export const isOff = ({
  status,
  deleted_at,
  auto_hidden,
}: Partial<Pick<Event, 'status' | 'deleted_at' | 'auto_hidden'>>) =>
  status === 'cancelled' || status === 'deleted' || !!deleted_at || !!auto_hidden;

export const OFF = 'This Yolv was called off.';
