import { MONTHS, WEEKDAYS } from '../../../core/time/dates';
import { addDays, instantAt, localDay, weekdayOf } from '../../../core/time/time';

const WEEKDAY_NAMES = WEEKDAYS.map((name) => name.toLowerCase());
const MONTH_NAMES = MONTHS.map((name) => name.toLowerCase());
const MONTH_PATTERN = MONTH_NAMES.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`).join('|');
const DAY_PATTERN = new RegExp(
  `\\b(?:on |this )?(?:(today|tonight|tomorrow|weekend|this week|${WEEKDAY_NAMES.join('|')})s?|(\\d\\d?)(?:st|nd|rd|th)? (${MONTH_PATTERN})(?: (20\\d\\d))?)(?: night| evening)?\\b`,
  'g',
);
/** Days that aren't the next such weekday ("Good Friday") or are ambiguous ("next Friday"). */
const AMBIGUOUS_DAY = /\b(?:good|black|easter|last|next) (?:\w+day|week)/;
/** Spelling variants of "New Year's Day". */
const NEW_YEARS_DAY = /\bnew year\S{0,2} day\b/g;
/** Words without meaning in a search for a day. */
const FILLER_WORDS = /\b(?:events?|things to do|what(?:['‘’`´]?s| is)(?: on| happening)?|at|for|in|the)\b/g;
const PARTY_WORD = /^\W*part(?:y|ies)\W*$/;

function toDayRange([, word, date, month, year = '']: RegExpMatchArray, today: string) {
  if (date) {
    const number = MONTH_NAMES.findIndex((name) => name.startsWith(month.slice(0, 3))) + 1;
    const rest = `-${String(number).padStart(2, '0')}-${date.padStart(2, '0')}`;
    const years = [today, addDays(today, 365)].map((day) => day.slice(0, 4) + rest);
    const from = years.find((day) => day >= today && day.startsWith(year) && instantAt(day));
    return from && { from, to: from };
  }
  const nextWeekday = (weekday: number) => addDays(today, (weekday - weekdayOf(today) + 7) % 7);
  if (word === 'weekend') return { from: weekdayOf(today) ? nextWeekday(6) : today, to: nextWeekday(0) };
  const from = WEEKDAY_NAMES.includes(word)
    ? nextWeekday(WEEKDAY_NAMES.indexOf(word))
    : addDays(today, Number(word === 'tomorrow'));
  return { from, to: word === 'this week' ? addDays(today, 7) : from };
}

/**
 * Returns the days named in a search and the remaining search text, which is empty if only a day was given.
 */
export function parseSearchDay(query: string, now: Date) {
  const text = query.toLowerCase().replace(NEW_YEARS_DAY, '1 january');
  const last = AMBIGUOUS_DAY.test(text) ? null : [...text.matchAll(DAY_PATTERN)].at(-1);
  const days = last && toDayRange(last, localDay(now));
  if (!days) return null;
  const remainingText = text.replace(DAY_PATTERN, ' ').replace(FILLER_WORDS, ' ').trim();
  return { ...days, named: PARTY_WORD.test(remainingText) ? '' : remainingText };
}
