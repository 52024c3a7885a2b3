import type { CapacityStatus } from '../../data/events/door/capacityManager';
import { spotsText } from '../../eventkit/eventText';
import { type ActiveRsvpStatus, RSVP_OPTIONS } from '../../eventkit/rsvp/rsvpOptions';
import { SIGNAL_COLORS } from '../../theme';

const RSVP_COLORS = {
  going: SIGNAL_COLORS.success,
  maybe: SIGNAL_COLORS.warning,
  not_going: SIGNAL_COLORS.danger,
};

export const RSVP_OPTIONS_WITH_COLORS = RSVP_OPTIONS.map((option) => ({
  ...option,
  color: RSVP_COLORS[option.status],
}));

export const OWN_EVENT_REFUSAL = 'Organisers cannot RSVP to their own events.';

/** Returns a short text about the free spots, or null if there is no limit. */
export function spotsLabel({
  isSoldOut,
  spotsLeft,
}: Pick<CapacityStatus, 'isSoldOut' | 'spotsLeft'>): string | null {
  if (isSoldOut) return 'Event is full';
  return spotsLeft === null ? null : spotsText(spotsLeft);
}

/** Returns the text shown after the RSVP was saved. */
export function savedRsvpText(
  status: ActiveRsvpStatus,
  title: string | null,
): { heading: string; line: string } {
  const name = `"${title || 'Untitled Yolv'}"`;
  if (status === 'going')
    return { heading: "You're Locked In! 🎉", line: `You've RSVP'd to ${name}. See you at the Yolv!` };
  return {
    heading: status === 'maybe' ? 'Maybe see you there!' : 'RSVP saved',
    line: `Your response for ${name} has been saved.`,
  };
}
