import type { FormatMoney } from '../core/money/currency';
import { shortDate } from '../core/time/dates';
import { formatTimeOfDay } from '../core/time/time';
import { EVENT_TAG_MAP } from '../data/events/eventTags';
import type { Event } from '../data/records';
import { recurrenceText } from '../eventkit/card/cardText';
import { getCategoryColor, getEventCategoryLabel } from '../eventkit/categories';
import { formatDate, mapSearchTextOf, shortPriceText, venueAndCityOf } from '../eventkit/eventText';
import { POWER_BACKUP_LABELS } from '../eventkit/powerBackup';
import { eventPriceText } from '../eventkit/tiers';
import { SIGNAL_COLORS } from '../theme';
import { mailtoUrl, phoneUrl } from './contactUrls';

/** A short detail about an event, shown as a chip. */
export interface EventFact {
  key: string;
  label: string;
  icon?: string;
  color?: string;
  /** URL that opens on tap. */
  address?: string | null;
  /** Search text for the maps app, opened on tap. */
  find?: string;
}

const UNKNOWN_POWER_BACKUP = { label: 'Power', icon: 'zap', color: SIGNAL_COLORS.success };
const NO_UPPER_AGE = 99;

/** Removes the seconds. Text that isn't a time is returned unchanged. */
const withoutSeconds = (time: string) => time.replace(/^(\d\d:\d\d):\d\d$/, '$1');

/** Returns the date and time as facts. Events over several days show the start and the end. */
export function dateAndTimeFacts(
  { event_date, end_date, event_time, date_time, end_time }: Event,
  today: string,
): EventFact[] {
  const start = event_time ? withoutSeconds(event_time) : date_time ? formatTimeOfDay(date_time) : '';
  const end = start && end_time ? withoutSeconds(end_time) : '';
  const last = end_date && event_date && end_date !== event_date ? end_date : null;
  const first = { key: 'date', icon: 'calendar' };
  if (!last)
    return [
      { ...first, label: formatDate(event_date, today) },
      { key: 'time', icon: 'clock', label: [start, end].filter(Boolean).join(' – ') },
    ];
  // If both dates are in the same year, show the year only once.
  const from =
    last.slice(0, 4) === event_date!.slice(0, 4)
      ? shortDate(event_date, { weekday: true })
      : formatDate(event_date, today);
  return [
    { ...first, label: `${from} ${start} – ${formatDate(last, today)} ${end}`.replace(/ +/g, ' ').trim() },
  ];
}

/** Returns the date and time, such as "Sat, 14 Mar · 18:00 – 02:00". */
export const dateAndTimeText = (event: Event, today: string, separator = ' · ') =>
  dateAndTimeFacts(event, today)
    .flatMap(({ label }) => label || [])
    .join(separator);

/** Lets the text wrap only between day and hours, or between the first and the last day. */
export const withDayLineBreaks = (dateText: string) =>
  dateText.replace(/· |– (?=[A-Z])| /g, (space) => (space === ' ' ? '\u00a0' : space));

function ageRangeText({ age_restriction, age_max }: Event) {
  const maxAge = age_max && age_max < NO_UPPER_AGE ? age_max : 0;
  if (!age_restriction) return maxAge ? `Up to ${maxAge}` : '';
  return maxAge ? `${age_restriction}–${maxAge}` : `${age_restriction}+`;
}

/**
 * Returns the price text. If it is only "FREE" or "TICKETS", uses the text of event cards, which includes the
 * tiers.
 */
function priceTextOf(event: Event, money: FormatMoney) {
  const price = shortPriceText(event.price, money);
  return /^(free|tickets)$/i.test(price) ? eventPriceText(event, money) : price;
}

interface EventFactsOptions {
  money: FormatMoney;
  today: string;
  /** Formatted distance from the user. */
  distance?: string;
  /** True if the price is shown elsewhere on the page. */
  hidesPrice?: boolean;
  /** True after the event. The backend removes the contact details from the row only some minutes later. */
  hidesContact?: boolean;
}

/** Returns the event's facts in groups, in display order. Omits unknown facts. */
export function eventFacts(
  event: Event,
  { money, today, distance = '', hidesPrice = false, hidesContact = false }: EventFactsOptions,
) {
  const { power_backup, poster_mode, category } = event;
  const { contact_phone, contact_email }: Partial<Event> = hidesContact ? {} : event;
  const location = venueAndCityOf(event);
  const power =
    power_backup &&
    (Object.hasOwn(POWER_BACKUP_LABELS, power_backup)
      ? POWER_BACKUP_LABELS[power_backup]
      : UNKNOWN_POWER_BACKUP);
  const tags = (event.tags ?? []).flatMap((key) => {
    const tag = Object.hasOwn(EVENT_TAG_MAP, key) && EVENT_TAG_MAP[key];
    return tag ? [{ key: `tag ${key}`, label: `${tag.emoji} ${tag.label}`, color: tag.color }] : [];
  });
  const withLabel = (group: EventFact[]) => group.filter(({ label }) => label);
  return {
    when: withLabel(dateAndTimeFacts(event, today)),
    where: withLabel([
      {
        key: 'place',
        icon: 'map-pin',
        label: [location, location && distance].filter(Boolean).join(' · '),
        find: mapSearchTextOf(event),
      },
    ]),
    terms: withLabel([
      // The series is listed here, as it would need a row of its own next to the time on phones.
      { key: 'series', icon: 'repeat', label: event.is_recurring ? recurrenceText(event) : '' },
      { key: 'price', icon: 'tag', label: hidesPrice ? '' : priceTextOf(event, money) },
      { key: 'age', icon: 'shield', label: ageRangeText(event), color: SIGNAL_COLORS.warning },
    ]),
    extras: withLabel([
      // Other events show the category on their picture.
      {
        key: 'category',
        label: poster_mode && category ? getEventCategoryLabel(event) : '',
        color: event.category_color || getCategoryColor(category),
      },
      { key: 'power', ...(power || { label: '' }) },
      ...tags,
      { key: 'phone', icon: 'phone', label: contact_phone ?? '', address: phoneUrl(contact_phone) },
      { key: 'mail', icon: 'mail', label: contact_email ?? '', address: mailtoUrl(contact_email) },
    ]),
  };
}
