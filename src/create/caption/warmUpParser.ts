import { parsePosterText } from './parsePosterText';

const WARM_UP_LINES = [
  'JAZZ ON THE ROOF',
  'Sat 5 December, 18:00 - 23:00',
  'Venue: Sky Deck, 22 Juta Street, Braamfontein',
  'Early Bird R120 | VIP R300, cooler box R50',
  'Line-up\n18:00 The Band\n20:00 DJ Zee',
  'Hi all! Jazz night this Sat at Sky Deck, 22 Juta Street. Doors 6pm, R120. Bring friends and a blanket!',
];
/** Browsers compile each pattern twice: for plain letters and for texts with emoji. */
const WARM_UP_TEXTS = ['', ' 🔥'].flatMap((end) =>
  [...WARM_UP_LINES, WARM_UP_LINES.join('\n')].map((text) => text + end),
);
const STEP_DELAY_MS = 50;

/**
 * Compiles the parser's patterns in small steps before the user pastes a text, which would take ten times as
 * long on slow phones. Returns a function that stops it.
 */
export function warmUpParser() {
  const steps = WARM_UP_TEXTS.map((text, index) =>
    setTimeout(() => parsePosterText(text, new Date()), STEP_DELAY_MS * (index + 1)),
  );
  return () => steps.forEach(clearTimeout);
}
