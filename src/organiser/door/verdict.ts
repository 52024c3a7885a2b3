/*
 * Turns the answer to an admission request into the verdict shown at the door. checkInVerdictOf
 * first settles the responses that carry no guest, then asks refusalReasonOf; no reason means
 * success. The wording comes from a set of texts passed in, so scanned and typed check-ins share
 * one set of rules. Nothing here keeps state or sends requests.
 */
import { refusalText } from '../../core/backend/requests';
import type { FormatMoney } from '../../core/money/currency';
import { timeAgo } from '../../core/time/ago';
import { formatTimeOfDay } from '../../core/time/time';
import type { AdmissionResult, DoorGuest } from '../../data/events/door/guestAdmission';
import { getRank } from '../../data/people/ranks';
import { tierPriceText } from '../../eventkit/tiers';

export interface CheckInVerdict {
  ok: boolean;
  /** True while the backend hasn't answered; the request is repeated automatically. */
  isOpen?: boolean;
  /**
   * Can hold several lines, split by \n.
   */
  msg: string;
  username?: string;
  avatar?: string | null;
  /** Rank of the guest's Voru Score. */
  tier?: string;
}

interface VerdictTexts {
  notAllowed: string;
  unknown: string;
  notGoing: (guest: DoorGuest) => string;
  already: (guest: Pick<DoorGuest, 'username'>) => string;
  welcome: (guest: DoorGuest) => string;
}

/**
 * For example, not_going reads "not going". A string pattern replaces only the first underscore.
 */
const rsvpText = (status: string | null) => String(status).replace('_', ' ');

export const SCAN_TEXTS: VerdictTexts = {
  notAllowed: 'Not authorized to check in guests for this event.',
  unknown: 'Ticket not found in guest list.',
  notGoing: ({ status }) => `RSVP status: "${rsvpText(status)}" — not confirmed going.`,
  already: () => 'Already checked in (DB).',
  welcome: () => 'Welcome to the Yolv!',
};

export const ALREADY_ADMITTED_TEXT = 'Already checked in at this door.';
/**
 * The scanner uses the same sentence as its offline result, so a known guest's card reads alike
 * with and without a connection, apart from the time of admission.
 */
export const RESCAN_TEXTS: VerdictTexts = { ...SCAN_TEXTS, already: () => ALREADY_ADMITTED_TEXT };

export const MANUAL_CHECK_IN_TEXTS: VerdictTexts = {
  notAllowed: 'Not authorized to manage this event.',
  unknown: 'Guest not found. Check the @username.',
  notGoing: ({ username, status }) => `@${username} RSVP'd as "${rsvpText(status)}" — not confirmed going.`,
  already: ({ username }) => `@${username} is already checked in.`,
  welcome: ({ username }) => `@${username} checked in!`,
};

/**
 * ok is false, so the button offers another try, while isOpen selects the warning sign and keeps
 * "Denied" off the card.
 */
export const OFFLINE_VERDICT: CheckInVerdict = { ok: false, isOpen: true, msg: 'No connection. Try again.' };
/**
 * Shown without asking the backend. It has no isOpen, so it looks like a refusal.
 */
export const WRONG_EVENT_VERDICT: CheckInVerdict = {
  ok: false,
  msg: 'This ticket is for a different event.',
};

/** Refusal text of the backend for users who aren't on the door team. */
const NOT_ON_TEAM_REFUSAL = 'Not your door.';
/** Returns the time of an earlier admission. If it was moments ago, only its response was lost. */
const admittedAtText = ({ admitted_at }: DoorGuest) =>
  admitted_at ? `\nLet in at ${formatTimeOfDay(admitted_at)}, ${timeAgo(admitted_at, Date.now())}` : '';
/**
 * Starts with a line break to stand below the welcome, as in "Welcome to the Yolv!\nTable · R
 * 250"; without a tier it adds nothing.
 */
const tierText = ({ tier }: DoorGuest, money: FormatMoney) =>
  tier ? `\n${tier.name} · ${tierPriceText(tier, money)}` : '';
/**
 * Returns why the guest can't be admitted now, or null. An admitted guest stays admitted, whatever their RSVP
 * says now.
 */
function refusalReasonOf({ arrival, isNew }: { arrival: DoorGuest; isNew: boolean }, texts: VerdictTexts) {
  // Must come first: a new arrival already has an admission_id and would otherwise be reported as
  // already checked in.
  if (isNew) return null;
  if (arrival.admission_id) return texts.already(arrival) + admittedAtText(arrival);
  if (arrival.status !== 'going') return texts.notGoing(arrival);
  // Reached by guests who are going but weren't admitted. The fallback matters, because null from
  // here would count as a success.
  return refusalText({ message: arrival.refusal }) ?? 'Could not check in. Try again.';
}

export function checkInVerdictOf(
  response: AdmissionResult,
  texts: VerdictTexts,
  money: FormatMoney,
): CheckInVerdict {
  // The two string responses must be dealt with before the "in" test below, which throws on a
  // string.
  if (response === 'unanswered') return OFFLINE_VERDICT;
  if (response === 'failed') return { ok: false, msg: 'Could not check in. Try again.' };
  // Only the exact team refusal is reworded for the screen; other refusals are shown as they
  // arrive.
  if ('refusal' in response)
    return { ok: false, msg: response.refusal === NOT_ON_TEAM_REFUSAL ? texts.notAllowed : response.refusal };
  if (!response.arrival) return { ok: false, msg: texts.unknown };
  const { arrival } = response;
  // Added to refusals as well, so that the card can show whose ticket it is.
  const guestFields = { username: arrival.username, avatar: arrival.avatar_url };
  const reason = refusalReasonOf(response, texts);
  // The tier field is the rank for the guest's score, set only on success. The booked tier is
  // something else and goes into the message through tierText.
  return reason
    ? { ok: false, msg: reason, ...guestFields }
    : {
        ok: true,
        msg: texts.welcome(arrival) + tierText(arrival, money),
        ...guestFields,
        tier: getRank(arrival.vibe_score).name,
      };
}
