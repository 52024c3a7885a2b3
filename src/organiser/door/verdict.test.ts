import { rand } from '../../core/money/testing';
import { clockText } from '../../core/time/time';
import type { Arrival, DoorAnswer } from '../../data/events/door/door';
import { SCANNED, TYPED, verdictOf } from './verdict';

const naledi: Arrival = {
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
const since = `\nLet in at ${clockText(naledi.admitted_at ?? '')}, 3m ago`;
const outside = { ...naledi, admission_id: null };

test.each<[string, DoorAnswer, boolean, string, string]>([
  ['comes in', { arrival: naledi, isNew: true }, true, 'Welcome to the Yolv!', '@naledi checked in!'],
  [
    'has booked a table',
    { arrival: { ...naledi, tier: { name: 'Table', price: 250 } }, isNew: true },
    true,
    'Welcome to the Yolv!\nTable · R 250',
    '@naledi checked in!\nTable · R 250',
  ],
  [
    'is in already, whatever they answered since',
    { arrival: { ...naledi, status: 'maybe' }, isNew: false },
    false,
    `Already checked in (DB).${since}`,
    `@naledi is already checked in.${since}`,
  ],
  [
    'may come',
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
    'is unknown',
    { arrival: null },
    false,
    'Ticket not found in guest list.',
    'Guest not found. Check the @username.',
  ],
  [
    'meets somebody else’s scanner',
    { refusal: 'Not your door.' },
    false,
    'Not authorized to check in guests for this event.',
    'Not authorized to manage this event.',
  ],
  [
    'comes while nothing is stored',
    'failed',
    false,
    'Could not check in. Try again.',
    'Could not check in. Try again.',
  ],
  [
    'comes where there is no signal',
    'unanswered',
    false,
    'No connection. Try again.',
    'No connection. Try again.',
  ],
])('a guest who %s', (_, answer, ok, scanned, typed) => {
  expect(verdictOf(answer, SCANNED, rand)).toMatchObject({ ok, msg: scanned });
  expect(verdictOf(answer, TYPED, rand)).toMatchObject({ ok, msg: typed });
});
