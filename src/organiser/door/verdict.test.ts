/*
 * Puts each sample response through checkInVerdictOf twice, once with the scan texts and once with
 * the manual ones, and compares ok and the message. The samples with a guest are variations of one
 * admitted guest.
 */
import { formatRand } from '../../core/money/testing';
import { formatTimeOfDay } from '../../core/time/time';
import type { AdmissionResult, DoorGuest } from '../../data/events/door/guestAdmission';
import { checkInVerdictOf, MANUAL_CHECK_IN_TEXTS, SCAN_TEXTS } from './verdict';

/**
 * Admitted three minutes before the test runs, so that the relative time reads "3m ago" whatever
 * the clock says.
 */
const naledi: DoorGuest = {
  user_id: 'u1',
  username: 'naledi',
  avatar_url: null,
  vibe_score: 700,
  status: 'going',
  admission_id: 'a1',
  admitted_at: new Date(Date.now() - 3 * 60_000).toISOString(),
  refusal: null,
  tier: null,
  door: 1,
};
/**
 * Formatted with the app's own function, so the test holds in other time zones. The fallback only
 * satisfies the type, which allows null.
 */
const since = `\nLet in at ${formatTimeOfDay(naledi.admitted_at ?? '')}, 3m ago`;
/**
 * Keeps admitted_at although there is no admission, so the cases built on it also show that the
 * time is added only for admitted guests.
 */
const outside = { ...naledi, admission_id: null };

// Each row holds the description, response, expected ok, scan text and manual text. The guest who
// is already checked in has the status "maybe", which shows that an admission outweighs the RSVP.
test.each<[string, AdmissionResult, boolean, string, string]>([
  ['is checked in', { arrival: naledi, isNew: true }, true, 'Welcome to the Yolv!', '@naledi checked in!'],
  [
    'has booked a table',
    { arrival: { ...naledi, tier: { name: 'Table', price: 250 } }, isNew: true },
    true,
    'Welcome to the Yolv!\nTable · R 250',
    '@naledi checked in!\nTable · R 250',
  ],
  [
    'is already checked in',
    { arrival: { ...naledi, status: 'maybe' }, isNew: false },
    false,
    `Already checked in (DB).${since}`,
    `@naledi is already checked in.${since}`,
  ],
  [
    'answered maybe',
    { arrival: { ...outside, status: 'maybe' }, isNew: false },
    false,
    'RSVP status: "maybe" — not confirmed going.',
    '@naledi RSVP\'d as "maybe" — not confirmed going.',
  ],
  [
    'comes a day early',
    {
      arrival: { ...outside, refusal: 'permission denied: the door opens on the day of the event' },
      isNew: false,
    },
    false,
    'The door opens on the day of the event.',
    'The door opens on the day of the event.',
  ],
  [
    'is not on the guest list',
    { arrival: null },
    false,
    'Ticket not found in guest list.',
    'Guest not found. Check the @username.',
  ],
  [
    'is scanned by an unauthorized user',
    { refusal: 'Not your door.' },
    false,
    'Not authorized to check in guests for this event.',
    'Not authorized to manage this event.',
  ],
  [
    'could not be checked in',
    'failed',
    false,
    'Could not check in. Try again.',
    'Could not check in. Try again.',
  ],
  ['is scanned offline', 'unanswered', false, 'No connection. Try again.', 'No connection. Try again.'],
])('shows the check-in result for a guest who %s', (_, response, ok, scanText, manualText) => {
  // toMatchObject leaves fields such as the avatar and tier unchecked, but msg must match in full,
  // line breaks included.
  expect(checkInVerdictOf(response, SCAN_TEXTS, formatRand)).toMatchObject({ ok, msg: scanText });
  expect(checkInVerdictOf(response, MANUAL_CHECK_IN_TEXTS, formatRand)).toMatchObject({
    ok,
    msg: manualText,
  });
});
