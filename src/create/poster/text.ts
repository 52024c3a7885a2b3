import type { Page } from 'tesseract.js';
import { WEEKDAYS } from '../caption/calendar';
import { BUILDING, HOST } from '../caption/place';
import { isPlain } from '../caption/title';

/** A line as one reading saw it; its place is told in parts of the picture. */
export interface SeenLine {
  text: string;
  /** From 0 to 100. */
  confidence: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Less sure words are patterns and drawings. */
const SURE = 60;

/** How much of a text is more than blanks. */
export const meaningfulLen = (text: string) => text.replace(/\s/g, '').length;

/** The lines of a reading, without the words that it is not sure of. */
export function sureLines({ blocks }: Pick<Page, 'blocks'>, width: number, height: number): SeenLine[] {
  return (blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs)
    .flatMap(({ lines }) => lines)
    .map(({ words }) => words.filter(({ confidence }) => confidence >= SURE))
    .map((words) => ({ words, text: words.map(({ text }) => text).join(' ') }))
    .filter(({ text }) => /[a-z\d]{2}/i.test(text) && meaningfulLen(text) > 2)
    .map(({ words, text }) => ({
      text,
      confidence: words.reduce((sum, word) => sum + word.confidence, 0) / words.length,
      left: Math.min(...words.map(({ bbox }) => bbox.x0)) / width,
      right: Math.max(...words.map(({ bbox }) => bbox.x1)) / width,
      top: Math.min(...words.map(({ bbox }) => bbox.y0)) / height,
      bottom: Math.max(...words.map(({ bbox }) => bbox.y1)) / height,
    }));
}

const worth = ({ text, confidence }: SeenLine) => meaningfulLen(text) * confidence;
const isSamePlace = (a: SeenLine, b: SeenLine) =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

/** Of the height of the largest letters: a name may run over several lines. */
const LARGE = 0.4;
/** Among many words, smaller ones than these say when and where. */
const LARGE_AMONG_MANY = 0.7;
const heightOf = ({ top, bottom }: SeenLine) => bottom - top;
const largeOf = (lines: SeenLine[], part: number) => {
  const least = part * Math.max(...lines.map(heightOf));
  return (line: SeenLine) => heightOf(line) >= least;
};

/** "Sundays" and "School" alone say neither when nor where: they belong to "Amapiano Sundays" and "Back to School". */
const LONE = new RegExp(`^(?:\\w+days|${BUILDING.source}|${HOST.source})$`, 'i');
const DAY = new RegExp(`^(?:${WEEKDAYS.join('|')})(?: night)?$`, 'i');
const isWord = (line?: string) => !!line && /^\S+$/.test(line) && isPlain(line);
/** "Saturday" says when, but beside a single word: "Taco Tuesday", "Sunday Sessions", "Black Friday Market". */
const isOfName = (text: string, at: number, lines: string[]) =>
  isPlain(text) || LONE.test(text) || (DAY.test(text) && (isWord(lines[at - 1]) || isWord(lines[at + 1])));
const nameIn = (large: SeenLine[]) => new Set(large.map(({ text }) => text).filter(isOfName));

/** What one reading saw, its large name in one line: "Heritage" alone would be the event's title. */
export function nameInOneLine(text: string, lines: SeenLine[]) {
  const name = lines.filter(largeOf(lines, LARGE_AMONG_MANY));
  const lettersOf = (some: SeenLine[]) => meaningfulLen(some.map((line) => line.text).join(''));
  // A notice whose letters are all as high sets nothing apart; a long name may be half of what a flyer says.
  const isSetApart = lettersOf(name) <= 0.75 * lettersOf(lines);
  const large = nameIn(isSetApart ? name : []);
  return text
    .trim()
    .replace(/(.+)\n+(?=(.+))/g, (whole, line: string, next: string) =>
      large.has(line.trim()) && large.has(next.trim()) ? `${line} ` : whole,
    );
}

/**
 * What several readings of a poster saw, from top to bottom: of each place the fullest and surest line. Neighbours in
 * large letters are one name.
 */
export function mergeLines(seen: SeenLine[]) {
  const kept: SeenLine[] = [];
  for (const line of [...seen].sort((a, b) => worth(b) - worth(a)))
    if (!kept.some((other) => isSamePlace(other, line))) kept.push(line);
  kept.sort((a, b) => a.top - b.top);
  const large = nameIn(kept.filter(largeOf(kept, LARGE)));
  return kept
    .map(({ text }, at) => `${large.has(text) && large.has(kept[at - 1]?.text) ? ' ' : '\n'}${text}`)
    .join('')
    .trim();
}
