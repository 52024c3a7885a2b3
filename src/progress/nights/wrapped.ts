import { APP_WEB_URL } from '../../core/settings/settings';
import type { PastTouchDown } from '../../data/progress/pastTouchDowns';
import { type CountedName, countNames, eventDayOf, toTimestamp, withoutMissing } from './counting';

export const MONTH_ABBREVIATIONS = [
  'Jan',
  'Feb',
  'Mar',
  'Apr',
  'May',
  'Jun',
  'Jul',
  'Aug',
  'Sep',
  'Oct',
  'Nov',
  'Dec',
] as const;

export interface WrappedYear {
  year: number;
  total: number;
  venueCount: number;
  cityCount: number;
  sceneCount: number;
  topVenue: CountedName | null;
  topScene: CountedName | null;
  topCity: CountedName | null;
  busiestMonth: CountedName | null;
  headline: string;
}

/** A Touch Down. `venue` and `scene` are the field names of the yearly recap. */
type WrappedEntry = PastTouchDown & { venue?: string | null; scene?: string | null };

/** Returns the most frequent name; ties are resolved by character code. */
export function topOf(counts: ReadonlyMap<string, number>): CountedName | null {
  let best: CountedName | null = null;
  for (const [name, count] of counts)
    if (!best || count > best.count || (count === best.count && name < best.name)) best = { name, count };
  return best;
}

const entriesInYear = (entries: readonly (WrappedEntry | null)[], year: number) =>
  withoutMissing(entries).flatMap((entry) => {
    const at = toTimestamp(entry.checked_in_at);
    const day = at === null ? null : eventDayOf(at);
    return day?.year === year ? [{ ...entry, month: day.month }] : [];
  });

/** Counts the Touch Downs of each month, from January. */
export function countNightsByMonth(entries: readonly (WrappedEntry | null)[], year: number): number[] {
  const months = Array<number>(12).fill(0);
  for (const { month } of entriesInYear(entries, year)) months[month]++;
  return months;
}

const nightCountText = (total: number) => `${total} verified night${total === 1 ? '' : 's'} out`;

/** Returns the year to recap: in January the previous one, if it has any Touch Downs. */
export function recapYearOf(entries: readonly (WrappedEntry | null)[], now: number) {
  const { year, month } = eventDayOf(now);
  return month === 0 && entriesInYear(entries, year - 1).length > 0 ? year - 1 : year;
}

/** Builds the recap of a year, by default the current one. */
export function buildWrapped(
  entries: readonly (WrappedEntry | null)[],
  now: number,
  { year = eventDayOf(now).year }: { year?: number } = {},
): WrappedYear {
  const nights = entriesInYear(entries, year);
  const total = nights.length;
  const venues = countNames(nights.map(({ venue, title }) => venue || title));
  const cities = countNames(nights.map(({ city }) => city));
  const scenes = countNames(nights.map(({ scene, category }) => scene || category));
  const months = countNightsByMonth(entries, year);
  const maxCount = Math.max(...months);
  return {
    year,
    total,
    venueCount: venues.size,
    cityCount: cities.size,
    sceneCount: scenes.size,
    topVenue: topOf(venues),
    topScene: topOf(scenes),
    topCity: topOf(cities),
    busiestMonth: total ? { name: MONTH_ABBREVIATIONS[months.indexOf(maxCount)], count: maxCount } : null,
    headline: total ? `${nightCountText(total)} in ${year}` : `Your ${year} is a blank page — go write it`,
  };
}

export function buildWrappedShareText(
  wrapped: WrappedYear | null | undefined,
  { url }: { url?: string } = {},
): string {
  const address = url || APP_WEB_URL;
  if (!wrapped?.total)
    return `Starting my ${wrapped?.year ?? ''} on Dav Orozo — real nights, verified.\n${address}`.trim();
  const { year, total, venueCount, cityCount, topVenue, topScene } = wrapped;
  const placeTexts = [
    venueCount && `${venueCount} venue${venueCount === 1 ? '' : 's'}`,
    cityCount && `${cityCount} cit${cityCount === 1 ? 'y' : 'ies'}`,
  ].filter(Boolean);
  return [
    `🌃 My ${year} Nightlife Wrapped`,
    `🔥 ${nightCountText(total)}`,
    placeTexts.length > 0 && `📍 ${placeTexts.join(' · ')}`,
    topVenue && `🏠 Home base: ${topVenue.name}`,
    topScene && `🎶 Scene: ${topScene.name}`,
    '— real nights, verified on Dav Orozo',
    address,
  ]
    .filter(Boolean)
    .join('\n');
}
