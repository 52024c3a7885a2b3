import { MONTH_PATTERN } from './datePatterns';

/** Letters that OCR often returns instead of digits. */
const OCR_DIGIT_MAP: Record<string, string> = {
  O: '0',
  o: '0',
  Q: '0',
  D: '0',
  I: '1',
  l: '1',
  L: '1',
  i: '1',
  Z: '2',
  z: '2',
  S: '5',
  s: '5',
  G: '6',
  b: '6',
  T: '7',
  B: '8',
};

const DIGIT_OR_LOOKALIKE = `[\\d${Object.keys(OCR_DIGIT_MAP).join('')}]`;
const PRICE = new RegExp(`\\bR\\s?(${DIGIT_OR_LOOKALIKE}{2,})\\b`, 'g');
/** The "7: 19" in "Grades 4-7: 19:00" isn't a time. */
const TIME = new RegExp(
  `\\b(${DIGIT_OR_LOOKALIKE}{1,2})(\\s*)([:h])(\\s*)(${DIGIT_OR_LOOKALIKE}{2})\\b(?!:)`,
  'g',
);
const DAY = new RegExp(`\\b(${DIGIT_OR_LOOKALIKE}{2})(?= ?(?:st|nd|rd|th)? ${MONTH_PATTERN}\\b)`, 'gi');

const toDigits = (characters: string) =>
  characters.replace(/\D/g, (letter) => OCR_DIGIT_MAP[letter] ?? letter);

/**
 * Fixes misread digits: "R1SO" → "R150", "2O:OO" → "20:00", "l2 December" → "12 December". Words without
 * digits stay unchanged.
 */
export function normalizeOcr(text: string) {
  return (text ?? '')
    .replace(PRICE, (all, run: string) => (/\d/.test(run) ? `R${toDigits(run)}` : all))
    .replace(DAY, (run) => (/\d/.test(run) ? toDigits(run) : run))
    .replace(TIME, (all, first: string, before: string, separator: string, after: string, second: string) => {
      // "Price is: 50" contains no time.
      const isWord = !/\d/.test(first) && !!(before || after);
      if (isWord || !/\d/.test(first + second)) return all;
      const [hour, minutes] = [toDigits(first), toDigits(second)];
      return Number(hour) < 24 && Number(minutes) < 60 ? hour + separator + minutes : all;
    });
}
