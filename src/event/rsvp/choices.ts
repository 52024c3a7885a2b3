import type { CapacityStatus } from '../../data/events/capacityManager';
import type { Answer } from '../../eventkit/deeds';
import { SIGNAL } from '../../theme';

export const CHOICES = [
  { status: 'going', label: 'Going', icon: 'check-circle', color: SIGNAL.success },
  { status: 'maybe', label: 'Maybe', icon: 'help-circle', color: SIGNAL.warning },
  { status: 'not_going', label: 'Not Going', icon: 'x-circle', color: SIGNAL.danger },
] as const satisfies { status: Answer; [word: string]: string }[];

export const OWN_EVENT = 'Organisers cannot RSVP to their own events.';

/** How many places there are, in a few words; null where nobody counts them. */
export function placesLabel({ isSoldOut, spotsLeft }: CapacityStatus): string | null {
  if (isSoldOut) return 'Event is full';
  return spotsLeft === null ? null : `${spotsLeft} spot${spotsLeft === 1 ? '' : 's'} left`;
}

/** What the person reads once the answer is stored. */
export function savedWords(status: Answer, title: string | null): { heading: string; line: string } {
  const name = `"${title || 'Untitled Yolv'}"`;
  if (status === 'going')
    return { heading: "You're going! 🎉", line: `You've RSVP'd to ${name}. See you at the Yolv!` };
  return {
    heading: status === 'maybe' ? 'Maybe see you there!' : 'RSVP saved',
    line: `Your response for ${name} has been saved.`,
  };
}
