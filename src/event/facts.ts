import type { Money } from '../core/money/currency';
import { shortDate } from '../core/time/dates';
import { clockText } from '../core/time/time';
import { EVENT_TAG_MAP } from '../data/events/eventTags';
import type { Event } from '../data/records';
import { seriesName } from '../eventkit/card/cardText';
import { getCategoryColor, getEventCategoryLabel } from '../eventkit/categories';
import { formatDate, formatPrice, placeAndCity, placeToFind } from '../eventkit/eventText';
import { POWER_BACKUP_LABELS } from '../eventkit/powerBackup';
import { eventPrice } from '../eventkit/tiers';
import { SIGNAL } from '../theme';
import { mailAddress, phoneAddress } from './contact';

/** One thing to know about an event. */
export interface Fact {
  key: string;
  label: string;
  icon?: string;
  color?: string;
  /** What a tap opens. */
  address?: string | null;
  /** What a tap has a map look for. */
  find?: string;
}

const OTHER_POWER = { label: 'Power', icon: 'zap', color: SIGNAL.success };
const NO_UPPER_AGE = 99;

/** Without the seconds; what is no time of day stays as it was typed. */
const clockOf = (time: string) => time.replace(/^(\d\d:\d\d):\d\d$/, '$1');

/** One day and its hours; of several days, from when until when. */
export function whenFacts(
  { event_date, end_date, event_time, date_time, end_time }: Event,
  today: string,
): Fact[] {
  const start = event_time ? clockOf(event_time) : date_time ? clockText(date_time) : '';
  const end = start && end_time ? clockOf(end_time) : '';
  const last = end_date && event_date && end_date !== event_date ? end_date : null;
  const first = { key: 'date', icon: 'calendar' };
  if (!last)
    return [
      { ...first, label: formatDate(event_date, today) },
      { key: 'time', icon: 'clock', label: [start, end].filter(Boolean).join(' – ') },
    ];
  // The year is said once.
  const from =
    last.slice(0, 4) === event_date!.slice(0, 4)
      ? shortDate(event_date, { weekday: true })
      : formatDate(event_date, today);
  return [
    { ...first, label: `${from} ${start} – ${formatDate(last, today)} ${end}`.replace(/ +/g, ' ').trim() },
  ];
}

/** Day and hours: "Sat, 14 Mar · 18:00 – 02:00". */
export const whenText = (event: Event, today: string, between = ' · ') =>
  whenFacts(event, today)
    .flatMap(({ label }) => label || [])
    .join(between);

/** Lets the text wrap only between day and hours, or between the first and the last day. */
export const wrapsByDay = (when: string) =>
  when.replace(/· |– (?=[A-Z])| /g, (space) => (space === ' ' ? '\u00a0' : space));

function ages({ age_restriction, age_max }: Event) {
  const most = age_max && age_max < NO_UPPER_AGE ? age_max : 0;
  if (!age_restriction) return most ? `Up to ${most}` : '';
  return most ? `${age_restriction}–${most}` : `${age_restriction}+`;
}

/** Free and a single named ticket as everywhere else; a price in more detail. */
function priceOf(event: Event, money: Money) {
  const price = formatPrice(event.price, money);
  return /^(free|tickets)$/i.test(price) ? eventPrice(event, money) : price;
}

interface Around {
  money: Money;
  today: string;
  /** How far it is from here. */
  distance?: string;
  /** The price stands elsewhere on the page. */
  isPriceSaid?: boolean;
  /** After the event. The backend removes phone number and email address from its row some minutes later. */
  hidesContact?: boolean;
}

/** What the page says of an event at a glance, each group in its order; what is not known is left out. */
export function eventFacts(
  event: Event,
  { money, today, distance = '', isPriceSaid = false, hidesContact = false }: Around,
) {
  const { power_backup, poster_mode, category } = event;
  const { contact_phone, contact_email }: Partial<Event> = hidesContact ? {} : event;
  const place = placeAndCity(event);
  const power =
    power_backup &&
    (Object.hasOwn(POWER_BACKUP_LABELS, power_backup) ? POWER_BACKUP_LABELS[power_backup] : OTHER_POWER);
  const tags = (event.tags ?? []).flatMap((key) => {
    const tag = Object.hasOwn(EVENT_TAG_MAP, key) && EVENT_TAG_MAP[key];
    return tag ? [{ key: `tag ${key}`, label: `${tag.emoji} ${tag.label}`, color: tag.color }] : [];
  });
  const known = (group: Fact[]) => group.filter(({ label }) => label);
  return {
    when: known(whenFacts(event, today)),
    where: known([
      {
        key: 'place',
        icon: 'map-pin',
        label: [place, place && distance].filter(Boolean).join(' · '),
        find: placeToFind(event),
      },
    ]),
    terms: known([
      // Beside the hours it would take phones a row of its own.
      { key: 'series', icon: 'repeat', label: event.is_recurring ? seriesName(event) : '' },
      { key: 'price', icon: 'tag', label: isPriceSaid ? '' : priceOf(event, money) },
      { key: 'age', icon: 'shield', label: ages(event), color: SIGNAL.warning },
    ]),
    extras: known([
      // On a photo it is written.
      {
        key: 'category',
        label: poster_mode && category ? getEventCategoryLabel(event) : '',
        color: event.category_color || getCategoryColor(category),
      },
      { key: 'power', ...(power || { label: '' }) },
      ...tags,
      { key: 'phone', icon: 'phone', label: contact_phone ?? '', address: phoneAddress(contact_phone) },
      { key: 'mail', icon: 'mail', label: contact_email ?? '', address: mailAddress(contact_email) },
    ]),
  };
}
