import { MONTH, WEEKDAY } from './calendar';
import { isFact } from './facts';
import { clean, isSentence, withoutOrnaments } from './text';

export interface Act {
  /** "HH:MM" */
  time: string;
  title: string;
  performer: string;
  notes: string;
}

const TIMED =
  /^(\d{1,2})\s*[:h.]\s*(\d\d)(?:\s*(?:[-–—]|till|to)\s*\d{1,2}\s*[:h.]?\s*\d{0,2})?\s*[-–—:|·]?\s*(.+)$/i;
const DAY = new RegExp(`\\b(?:${MONTH}|${WEEKDAY})\\b`, 'i');
const FEWEST = 2;
const MOST = 12;

function readAct(line: string): Act | null {
  const [, hour, minutes, rest] = TIMED.exec(line) ?? [];
  if (!rest || Number(hour) > 23 || Number(minutes) > 59) return null;
  const words = clean(rest).replace(/^[-–—:|·]\s*/, '');
  const title = clean(words.replace(/\([^)]*\)/g, ''));
  const isAct =
    title.length >= 2 &&
    title.length <= 60 &&
    /[a-z]{2}/i.test(title) &&
    !/^r ?\d/i.test(title) &&
    !DAY.test(title);
  return isAct
    ? {
        time: `${hour.padStart(2, '0')}:${minutes}`,
        title,
        performer: title,
        notes: /\(([^)]{2,40})\)/.exec(words)?.[1] ?? '',
      }
    : null;
}

/** Who is on when: lines that begin with a time. One alone is when the doors open. */
export function parseLineup(text: string): Act[] {
  const acts = text
    .split(/\r?\n/)
    .filter((line) => /\d/.test(line))
    .map((line) => readAct(withoutOrnaments(clean(line))))
    .filter((act) => act !== null);
  return acts.length < FEWEST ? [] : acts.slice(0, MOST);
}

const HEADING =
  /^(?:the )?(?:full )?(?:line.?up|headliners?|featuring|performing(?: live)?|artists|(?:music|sounds) by|on (?:the )?decks)(?:\s*[:–-]\s*|$)/i;
const AND_MORE = /\b(?:many|much) more\b|^\+/i;
/** "18+ bring ID" */
const AGES = /^(?:strictly )?\d\d ?\+/i;

/** Who plays, where no hours are told: the names behind or below "Line-up", and the lines that hold them. */
export function parseNames(lines: string[]) {
  const at = lines.findIndex((line) => HEADING.test(withoutOrnaments(line)));
  if (at < 0) return { names: [], lines: [] };
  const behind = withoutOrnaments(lines[at]).replace(HEADING, '');
  if (behind) return { names: [behind], lines: [lines[at]] };
  const below = lines.slice(at + 1).map(withoutOrnaments);
  const end = below.findIndex(
    (name) => isFact(name) || isSentence(name) || AND_MORE.test(name) || AGES.test(name),
  );
  const names = end < 0 ? below : below.slice(0, end);
  const hasMore = end >= 0 && AND_MORE.test(below[end]);
  return { names, lines: lines.slice(at, at + 1 + names.length + (hasMore ? 1 : 0)) };
}
