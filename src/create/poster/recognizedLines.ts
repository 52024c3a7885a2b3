import type { Page } from 'tesseract.js';
import { WEEKDAY_PATTERNS } from '../caption/datePatterns';
import { isTitleLike } from '../caption/title';
import { BUILDING_WORD, HOST } from '../caption/venue';

/** A line recognized by one scan. Its coordinates are fractions of the image size. */
export interface RecognizedLine {
  text: string;
  /** 0 to 100. */
  confidence: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Words with a lower confidence are usually patterns and drawings. */
const MIN_CONFIDENCE = 60;

/** Returns the number of characters that aren't whitespace. */
export const meaningfulLen = (text: string) => text.replace(/\s/g, '').length;

/** Returns the recognized lines without uncertain words. */
export function confidentLines(
  { blocks }: Pick<Page, 'blocks'>,
  width: number,
  height: number,
): RecognizedLine[] {
  return (blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs)
    .flatMap(({ lines }) => lines)
    .map(({ words }) => words.filter(({ confidence }) => confidence >= MIN_CONFIDENCE))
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

const lineScore = ({ text, confidence }: RecognizedLine) => meaningfulLen(text) * confidence;
const linesOverlap = (a: RecognizedLine, b: RecognizedLine) =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

/** Ratio to the largest letters. It is low because a title can have lines of different sizes. */
const LARGE_TEXT_RATIO = 0.4;
/** Ratio to the largest letters. On posters with much text, smaller lines are dates and venues. */
const TITLE_TEXT_RATIO = 0.7;
const lineHeightOf = ({ top, bottom }: RecognizedLine) => bottom - top;
const isLargeLine = (lines: RecognizedLine[], ratio: number) => {
  const minHeight = ratio * Math.max(...lines.map(lineHeightOf));
  return (line: RecognizedLine) => lineHeightOf(line) >= minHeight;
};

/**
 * "Sundays", "Back to" and "School" alone are neither date, title nor venue, but part of "Amapiano Sundays" or
 * "Back to School".
 */
const INCOMPLETE_NAME = new RegExp(
  `^(?:\\w+days|\\w+ (?:to|of|the|and)|${BUILDING_WORD.source}|${HOST.source})$`,
  'i',
);
const WEEKDAY_NAME = new RegExp(`^(?:${WEEKDAY_PATTERNS.join('|')})(?: night)?$`, 'i');
const isSingleWord = (line?: string) => !!line && /^\S+$/.test(line) && isTitleLike(line);
/**
 * Returns whether a line belongs to a name. "Saturday" is a date, except next to a single word: "Taco
 * Tuesday", "Black Friday Market".
 */
const isPartOfName = (text: string, index: number, lines: string[]) =>
  isTitleLike(text) ||
  INCOMPLETE_NAME.test(text) ||
  (WEEKDAY_NAME.test(text) && (isSingleWord(lines[index - 1]) || isSingleWord(lines[index + 1])));
const nameLinesIn = (largeLines: RecognizedLine[]) =>
  new Set(largeLines.map(({ text }) => text).filter(isPartOfName));

/** Joins the lines of the large title; otherwise "Heritage" alone could become the event's title. */
export function joinNameLines(text: string, lines: RecognizedLine[]) {
  const name = lines.filter(isLargeLine(lines, TITLE_TEXT_RATIO));
  const lettersOf = (selectedLines: RecognizedLine[]) =>
    meaningfulLen(selectedLines.map((line) => line.text).join(''));
  // A notice with letters of equal size has no prominent title. A long title can be half of a flyer's text.
  const isDistinct = lettersOf(name) <= 0.75 * lettersOf(lines);
  const largeLines = nameLinesIn(isDistinct ? name : []);
  return text
    .trim()
    .replace(/(.+)\n+(?=(.+))/g, (matchedText, line: string, next: string) =>
      largeLines.has(line.trim()) && largeLines.has(next.trim()) ? `${line} ` : matchedText,
    );
}

/**
 * Merges several scans of a poster, sorted from top to bottom. Of overlapping lines, the longest and most
 * certain is kept. Adjacent large lines become one title.
 */
export function mergeRecognizedLines(scannedLines: RecognizedLine[]) {
  const mergedLines: RecognizedLine[] = [];
  for (const line of [...scannedLines].sort((a, b) => lineScore(b) - lineScore(a)))
    if (!mergedLines.some((mergedLine) => linesOverlap(mergedLine, line))) mergedLines.push(line);
  mergedLines.sort((a, b) => a.top - b.top);
  const largeLines = nameLinesIn(mergedLines.filter(isLargeLine(mergedLines, LARGE_TEXT_RATIO)));
  return mergedLines
    .map(
      ({ text }, index) =>
        `${largeLines.has(text) && largeLines.has(mergedLines[index - 1]?.text) ? ' ' : '\n'}${text}`,
    )
    .join('')
    .trim();
}
