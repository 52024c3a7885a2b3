/*
 * Finds performers in two ways: from lines that start with a clock time, and from the text at or
 * below a heading such as "Line-up". Timed lines are judged one by one, wherever they stand. The
 * heading search depends on line order, because the names end at the first line that is a fact, a
 * sentence, an age limit or "many more".
 */
import { MONTH_PATTERN, WEEKDAY_PATTERN } from './datePatterns';
import { isFactLine } from './facts';
import { clean, isSentence, stripOrnaments } from './text';

export interface ParsedAct {
  /** "HH:MM" */
  time: string;
  title: string;
  performer: string;
  notes: string;
}

/**
 * In "20h00 – 21h00 | Marcus (live)" the groups are 20, 00 and "Marcus (live)". The end time is
 * matched but not kept.
 */
const TIMED_ACT =
  /^(\d{1,2})\s*[:h.]\s*(\d\d)(?:\s*(?:[-–—]|till|to)\s*\d{1,2}\s*[:h.]?\s*\d{0,2})?\s*[-–—:|·]?\s*(.+)$/i;
/**
 * A date such as "14.11 Saturday" also fits `TIMED_ACT`, so titles with a month or weekday are
 * rejected.
 */
const DAY_NAME = new RegExp(`\\b(?:${MONTH_PATTERN}|${WEEKDAY_PATTERN})\\b`, 'i');
const MIN_ACTS = 2;
const MAX_ACTS = 12;

function readAct(line: string): ParsedAct | null {
  const [, hour, minutes, rest] = TIMED_ACT.exec(line) ?? [];
  if (!rest || Number(hour) > 23 || Number(minutes) > 59) return null;
  const artistText = clean(rest).replace(/^[-–—:|·]\s*/, '');
  const title = clean(artistText.replace(/\([^)]*\)/g, ''));
  const isAct =
    title.length >= 2 &&
    title.length <= 60 &&
    /[a-z]{2}/i.test(title) &&
    !/^r ?\d/i.test(title) &&
    !DAY_NAME.test(title);
  return isAct
    ? {
        time: `${hour.padStart(2, '0')}:${minutes}`,
        title,
        performer: title,
        notes: /\(([^)]{2,40})\)/.exec(artistText)?.[1] ?? '',
      }
    : null;
}

/** Returns the acts from lines that start with a time. A single such line is the door time. */
export function parseLineup(text: string): ParsedAct[] {
  const acts = text
    .split(/\r?\n/)
    .filter((line) => /\d/.test(line))
    .map((line) => readAct(stripOrnaments(clean(line))))
    .filter((act) => act !== null);
  return acts.length < MIN_ACTS ? [] : acts.slice(0, MAX_ACTS);
}

const LINEUP_HEADING =
  /^(?:the )?(?:full )?(?:line.?up|headliners?|featuring|performing(?: live)?|artists|(?:music|sounds) by|on (?:the )?decks)(?:\s*[:–-]\s*|$)/i;
const AND_MORE_SUFFIX = /\b(?:many|much) more\b|^\+/i;
/** Matches the start of "18+ bring ID". */
const AGE_LIMIT = /^(?:strictly )?\d\d ?\+/i;

/** Returns artists without set times from the text after "Line-up", and the lines that contain them. */
export function parseArtistNames(lines: string[]) {
  const headingIndex = lines.findIndex((line) => LINEUP_HEADING.test(stripOrnaments(line)));
  if (headingIndex < 0) return { names: [], lines: [] };
  const sameLineText = stripOrnaments(lines[headingIndex]).replace(LINEUP_HEADING, '');
  if (sameLineText) return { names: [sameLineText], lines: [lines[headingIndex]] };
  const below = lines.slice(headingIndex + 1).map(stripOrnaments);
  const end = below.findIndex(
    (name) => isFactLine(name) || isSentence(name) || AND_MORE_SUFFIX.test(name) || AGE_LIMIT.test(name),
  );
  const names = end < 0 ? below : below.slice(0, end);
  // An "and more" line is no name, but it is returned with the line-up's lines because it belongs
  // to the list.
  const hasMore = end >= 0 && AND_MORE_SUFFIX.test(below[end]);
  return { names, lines: lines.slice(headingIndex, headingIndex + 1 + names.length + (hasMore ? 1 : 0)) };
}
