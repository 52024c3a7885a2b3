import type { Page } from 'tesseract.js';
import { WEEKDAY_PATTERNS } from '../caption/datePatterns';
import { isTitleLike } from '../caption/title';
import { BUILDING_WORD, HOST } from '../caption/venue';

/** A line as one reading saw it; its place is told in parts of the picture. */
export interface RecognizedLine {
  text: string;
  /** From 0 to 100. */
  confidence: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** Less sure words are patterns and drawings. */
const MIN_CONFIDENCE = 60;

/** How much of a text is more than blanks. */
export const meaningfulLen = (text: string) => text.replace(/\s/g, '').length;

/** The lines of a reading, without the words that it is not sure of. */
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

/** Of the height of the largest letters: a name may run over several lines. */
const LARGE_TEXT_RATIO = 0.4;
/** Among many words, smaller ones than these say when and where. */
const TITLE_TEXT_RATIO = 0.7;
const lineHeightOf = ({ top, bottom }: RecognizedLine) => bottom - top;
const isLargeLine = (lines: RecognizedLine[], part: number) => {
  const least = part * Math.max(...lines.map(lineHeightOf));
  return (line: RecognizedLine) => lineHeightOf(line) >= least;
};

/** "Sundays" and "School" alone say neither when nor where: they belong to "Amapiano Sundays" and "Back to School". */
const INCOMPLETE_NAME = new RegExp(`^(?:\\w+days|${BUILDING_WORD.source}|${HOST.source})$`, 'i');
const WEEKDAY_NAME = new RegExp(`^(?:${WEEKDAY_PATTERNS.join('|')})(?: night)?$`, 'i');
const isSingleWord = (line?: string) => !!line && /^\S+$/.test(line) && isTitleLike(line);
/** "Saturday" says when, but beside a single word: "Taco Tuesday", "Sunday Sessions", "Black Friday Market". */
const isPartOfName = (text: string, at: number, lines: string[]) =>
  isTitleLike(text) ||
  INCOMPLETE_NAME.test(text) ||
  (WEEKDAY_NAME.test(text) && (isSingleWord(lines[at - 1]) || isSingleWord(lines[at + 1])));
const nameLinesIn = (large: RecognizedLine[]) => new Set(large.map(({ text }) => text).filter(isPartOfName));

/** What one reading saw, its large name in one line: "Heritage" alone would be the event's title. */
export function joinNameLines(text: string, lines: RecognizedLine[]) {
  const name = lines.filter(isLargeLine(lines, TITLE_TEXT_RATIO));
  const lettersOf = (some: RecognizedLine[]) => meaningfulLen(some.map((line) => line.text).join(''));
  // A notice whose letters are all as high sets nothing apart; a long name may be half of what a flyer says.
  const isSetApart = lettersOf(name) <= 0.75 * lettersOf(lines);
  const large = nameLinesIn(isSetApart ? name : []);
  return text
    .trim()
    .replace(/(.+)\n+(?=(.+))/g, (matchedText, line: string, next: string) =>
      large.has(line.trim()) && large.has(next.trim()) ? `${line} ` : matchedText,
    );
}

/**
 * What several readings of a poster saw, from top to bottom: of each place the fullest and surest line. Neighbours in
 * large letters are one name.
 */
export function mergeRecognizedLines(scannedLines: RecognizedLine[]) {
  const mergedLines: RecognizedLine[] = [];
  for (const line of [...scannedLines].sort((a, b) => lineScore(b) - lineScore(a)))
    if (!mergedLines.some((mergedLine) => linesOverlap(mergedLine, line))) mergedLines.push(line);
  mergedLines.sort((a, b) => a.top - b.top);
  const large = nameLinesIn(mergedLines.filter(isLargeLine(mergedLines, LARGE_TEXT_RATIO)));
  return mergedLines
    .map(
      ({ text }, index) =>
        `${large.has(text) && large.has(mergedLines[index - 1]?.text) ? ' ' : '\n'}${text}`,
    )
    .join('')
    .trim();
}
