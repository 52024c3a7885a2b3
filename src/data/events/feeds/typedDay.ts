import { MONTHS, WEEKDAYS } from '../../../core/time/dates';
import { addDays, dateAt, localDay, weekdayOf } from '../../../core/time/time';

const WEEK = WEEKDAYS.map((name) => name.toLowerCase());
const YEAR = MONTHS.map((name) => name.toLowerCase());
const MONTH = YEAR.map((name) => `${name.slice(0, 3)}(?:${name.slice(3)})?`).join('|');
const DAY = new RegExp(
  `\\b(?:on |this )?(?:(today|tonight|tomorrow|weekend|this week|${WEEK.join('|')})s?|(\\d\\d?)(?:st|nd|rd|th)? (${MONTH})(?: (20\\d\\d))?)(?: night| evening)?\\b`,
  'g',
);
/** "Good Friday" is not the coming one, and people don't agree on which "next Friday" is. */
const OTHER_DAY = /\b(?:good|black|easter|last|next) (?:\w+day|week)/;
/** "New Year's Day", however it is written. */
const NEW_YEARS_DAY = /\bnew year\S{0,2} day\b/g;
/** Beside a day they name nothing. */
const GENERAL = /\b(?:events?|things to do|what(?:['‘’`´]?s| is)(?: on| happening)?|at|for|in|the)\b/g;
const PARTY = /^\W*part(?:y|ies)\W*$/;

function daysOf([, word, date, month, year = '']: RegExpMatchArray, today: string) {
  if (date) {
    const number = YEAR.findIndex((name) => name.startsWith(month.slice(0, 3))) + 1;
    const rest = `-${String(number).padStart(2, '0')}-${date.padStart(2, '0')}`;
    const years = [today, addDays(today, 365)].map((day) => day.slice(0, 4) + rest);
    const from = years.find((day) => day >= today && day.startsWith(year) && dateAt(day));
    return from && { from, to: from };
  }
  const on = (weekday: number) => addDays(today, (weekday - weekdayOf(today) + 7) % 7);
  if (word === 'weekend') return { from: weekdayOf(today) ? on(6) : today, to: on(0) };
  const from = WEEK.includes(word) ? on(WEEK.indexOf(word)) : addDays(today, Number(word === 'tomorrow'));
  return { from, to: word === 'this week' ? addDays(today, 7) : from };
}

/** The coming days that a search names, and what else it looks for: nothing, where it asks for all that is on. */
export function typedDay(typed: string, now: Date) {
  const text = typed.toLowerCase().replace(NEW_YEARS_DAY, '1 january');
  const last = OTHER_DAY.test(text) ? null : [...text.matchAll(DAY)].at(-1);
  const days = last && daysOf(last, localDay(now));
  if (!days) return null;
  const named = text.replace(DAY, ' ').replace(GENERAL, ' ').trim();
  return { ...days, named: PARTY.test(named) ? '' : named };
}
