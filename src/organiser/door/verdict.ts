import type { Money } from '../../core/money/currency';
import { timeAgo } from '../../core/time/ago';
import { clockText } from '../../core/time/time';
import type { Arrival, DoorAnswer } from '../../data/events/door/door';
import { refusalText } from '../../data/kit/refusal';
import { getRank } from '../../data/people/ranks';
import { tierPrice } from '../../eventkit/tiers';

/** What a door tool shows after an attempt. */
export interface CheckInVerdict {
  ok: boolean;
  /** Not decided yet: asked again by itself. */
  isOpen?: boolean;
  msg: string;
  username?: string;
  avatar?: string | null;
  /** How high the guest's score stands. */
  tier?: string;
}

/** How each tool says the same. */
interface Words {
  notAllowed: string;
  unknown: string;
  notGoing: (guest: Arrival) => string;
  already: (guest: Pick<Arrival, 'username'>) => string;
  welcome: (guest: Arrival) => string;
}

export const SCANNED: Words = {
  notAllowed: 'Not authorized to check in guests for this event.',
  unknown: 'Ticket not found in guest list.',
  notGoing: ({ status }) => `RSVP status: "${status}" — not confirmed going.`,
  already: () => 'Already checked in (DB).',
  welcome: () => 'Welcome to the Yolv!',
};

export const AT_THIS_DOOR = 'Already checked in at this door.';
export const SCANNED_AGAIN: Words = { ...SCANNED, already: () => AT_THIS_DOOR };

export const TYPED: Words = {
  notAllowed: 'Not authorized to manage this event.',
  unknown: 'Guest not found. Check the @username.',
  notGoing: ({ username, status }) => `@${username} RSVP'd as "${status}" — not confirmed going.`,
  already: ({ username }) => `@${username} is already checked in.`,
  welcome: ({ username }) => `@${username} checked in!`,
};

export const NO_SIGNAL: CheckInVerdict = { ok: false, isOpen: true, msg: 'No connection. Try again.' };
export const OTHER_EVENT: CheckInVerdict = { ok: false, msg: 'This ticket is for a different event.' };

/** The backend's words to whoever is not in the door's team. */
const NOT_YOURS = 'Not your door.';
/** One door may have let somebody in and not heard of it: whoever was sent on to the next is told by the time. */
const cameAt = ({ admitted_at }: Arrival) =>
  admitted_at ? `\nLet in at ${clockText(admitted_at)}, ${timeAgo(admitted_at, Date.now())}` : '';
/** Which place it is, and what is to be paid for it. */
const booked = ({ tier }: Arrival, money: Money) =>
  tier ? `\n${tier.name} · ${tierPrice(tier, money)}` : '';
/** Whoever is in stays in, whatever they answered since. */
function reasonAgainst({ arrival, isNew }: { arrival: Arrival; isNew: boolean }, words: Words) {
  if (isNew) return null;
  if (arrival.admission_id) return words.already(arrival) + cameAt(arrival);
  if (arrival.status !== 'going') return words.notGoing(arrival);
  return refusalText({ message: arrival.refusal }) ?? 'Could not check in. Try again.';
}

export function verdictOf(answer: DoorAnswer, words: Words, money: Money): CheckInVerdict {
  if (answer === 'unanswered') return NO_SIGNAL;
  if (answer === 'failed') return { ok: false, msg: 'Could not check in. Try again.' };
  if ('refusal' in answer)
    return { ok: false, msg: answer.refusal === NOT_YOURS ? words.notAllowed : answer.refusal };
  if (!answer.arrival) return { ok: false, msg: words.unknown };
  const { arrival } = answer;
  const face = { username: arrival.username, avatar: arrival.avatar_url };
  const reason = reasonAgainst(answer, words);
  return reason
    ? { ok: false, msg: reason, ...face }
    : {
        ok: true,
        msg: words.welcome(arrival) + booked(arrival, money),
        ...face,
        tier: getRank(arrival.vibe_score).name,
      };
}
