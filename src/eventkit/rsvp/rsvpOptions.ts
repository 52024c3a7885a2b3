import type { RsvpStatus } from '../../data/records';

/** RSVP options with the labels and icons used on all screens. */
export const RSVP_OPTIONS = [
  { status: 'going', label: 'Locked In', icon: 'check-circle' },
  { status: 'maybe', label: 'Maybe', icon: 'help-circle' },
  { status: 'not_going', label: 'Not Going', icon: 'x-circle' },
] as const;

export type ActiveRsvpStatus = Exclude<RsvpStatus, 'cancelled'>;

/** Toast texts of the event page and the RSVP sheet. The sheet shows its own confirmation. */
export const RSVP_MESSAGES = {
  onPage: {
    full: 'This Yolv is sold out.',
    failed: 'Could not Voru. Try again.',
    stored: { going: "You're Locked In!", maybe: 'Marked Maybe', not_going: 'Removed' },
  },
  inSheet: {
    full: 'This Yolv is sold out. You can still answer Maybe.',
    failed: 'Could not save RSVP. Try again.',
    stored: null,
  },
};

export type RsvpMessages = (typeof RSVP_MESSAGES)['onPage' | 'inSheet'];
