import type { CapacityStatus } from '../../data/events/door/capacityManager';
import { ANSWERS, type Answer } from '../../eventkit/answer/answers';
import { spotsText } from '../../eventkit/eventText';
import { SIGNAL } from '../../theme';

const COLORS = { going: SIGNAL.success, maybe: SIGNAL.warning, not_going: SIGNAL.danger };

export const CHOICES = ANSWERS.map((answer) => ({ ...answer, color: COLORS[answer.status] }));

export const OWN_EVENT = 'Organisers cannot RSVP to their own events.';

/** How many places there are, in a few words; null where nobody counts them. */
export function placesLabel({
  isSoldOut,
  spotsLeft,
}: Pick<CapacityStatus, 'isSoldOut' | 'spotsLeft'>): string | null {
  if (isSoldOut) return 'Event is full';
  return spotsLeft === null ? null : spotsText(spotsLeft);
}

/** What the person reads once the answer is stored. */
export function savedWords(status: Answer, title: string | null): { heading: string; line: string } {
  const name = `"${title || 'Untitled Yolv'}"`;
  if (status === 'going')
    return { heading: "You're Locked In! 🎉", line: `You've RSVP'd to ${name}. See you at the Yolv!` };
  return {
    heading: status === 'maybe' ? 'Maybe see you there!' : 'RSVP saved',
    line: `Your response for ${name} has been saved.`,
  };
}
