import { changesOf } from '../../core/changesOf';
import { isSame } from '../../core/isSame';
import { isRecord } from '../../core/text/records';
import { webAddress } from '../../core/text/webAddress';
import { clock } from '../../core/time/time';
import { TOWNS } from '../../core/towns';
import { rateContent } from '../../data/events/contentRating';
import { inPlayOrder } from '../../data/events/feeds/playOrder';
import type { Event, MediaItem, RsvpTier, TicketPrices } from '../../data/records';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { ticketPrices as namedPrices, SEE_POSTER } from '../../eventkit/eventText';
import { EMPTY_FORM, EMPTY_SLOT, type PostForm, type ScheduleItem } from '../form';
import { ticketPrices } from '../prices';
import type { Slots } from '../slots';
import { daysFrom, endOf } from './movedDays';

/** What the organiser can change of an event; its fields are those of the form it was posted with. */
export type EditForm = Pick<
  PostForm,
  | 'title'
  | 'description'
  | 'address'
  | 'city'
  | 'lat'
  | 'lon'
  | 'pickedDate'
  | 'pickedHour'
  | 'pickedMinute'
  | 'timeSet'
  | 'endHour'
  | 'endMinute'
  | 'endTimeSet'
  | 'entryPrice'
  | 'vipPrice'
  | 'vvipPrice'
  | 'extraTiers'
  | 'capacity'
  | 'ticketUrl'
  | 'contactPhone'
  | 'contactEmail'
  | 'ageMin'
  | 'ageMax'
> &
  Slots & {
    otherPackages: string;
    tiers: RsvpTier[];
  };

const word = (value: unknown) => (value ? String(value) : '');
/** Nobody typed these. */
const UNSAID: unknown[] = ['FREE', SEE_POSTER.price];

/** The prices as the form has them. */
function pricesOf(price: Event['price']) {
  const { general, vip, vvip, other, ...more }: TicketPrices = namedPrices(price) ?? {
    general: isRecord(price) || UNSAID.includes(price) ? '' : word(price),
  };
  return {
    entryPrice: word(general),
    vipPrice: word(vip),
    vvipPrice: word(vvip),
    extraTiers: Object.entries(more).map(([name, one]) => ({ name, price: word(one) })),
    otherPackages: word(other),
  };
}

/** Empty where only the poster tells it: "See poster" is no place to look for, nor a description to edit. */
const venueOf = ({ venue_name, address }: Event) =>
  [venue_name, address].map((text) => text?.trim()).find((text) => text && text !== SEE_POSTER.address) ?? '';
const descriptionOf = ({ description }: Event) =>
  description === SEE_POSTER.description ? '' : word(description);

const clockParts = (time: unknown) =>
  word(time)
    .split(':')
    .map((part) => Number.parseInt(part, 10) || 0);

/** The programme that was posted with the event. */
const slotsOf = ({ schedule }: Event): ScheduleItem[] =>
  (schedule ?? []).map(({ time, title, performer, notes, day }, at) => ({
    id: String(at),
    time: word(time),
    title: word(title),
    performer: word(performer),
    notes: word(notes),
    day: day ?? EMPTY_SLOT.day,
  }));

/** A slot that was written anew stands where it is played, and not behind the others. */
const scheduleOf = (event: Event, items: ScheduleItem[]) =>
  inPlayOrder(event, items, ({ time, day }) => ({ time, day: String(day).padStart(3, '0') })).map(
    ({ id: _, ...slot }) => slot,
  );

export function formOf(event: Event): EditForm {
  const [hour, minute] = clockParts(event.event_time);
  const [endHour, endMinute] = clockParts(event.end_time);
  const timeSet = minute !== undefined;
  return {
    title: word(event.title),
    description: descriptionOf(event),
    address: venueOf(event),
    city: word(event.city),
    lat: event.lat ?? null,
    lon: event.lon ?? null,
    pickedDate: event.event_date?.slice(0, 10) || null,
    pickedHour: timeSet ? hour : EMPTY_FORM.pickedHour,
    pickedMinute: timeSet ? minute : EMPTY_FORM.pickedMinute,
    timeSet,
    endHour: endMinute === undefined ? null : endHour,
    endMinute: endMinute ?? null,
    endTimeSet: endMinute !== undefined,
    ...pricesOf(event.price),
    capacity: word(event.capacity),
    ticketUrl: word(event.ticket_url),
    contactPhone: word(event.contact_phone),
    contactEmail: word(event.contact_email),
    ageMin: event.age_restriction ?? 0,
    ageMax: event.age_max ?? 0,
    tiers: event.rsvp_tiers ?? [],
    scheduleItems: slotsOf(event),
    slotFormOpen: false,
    newSlot: EMPTY_SLOT,
  };
}

/** The tiers that were left alone here as they are by now, with those that were added elsewhere. */
function tiersOver(now: RsvpTier[], before: RsvpTier[], typed: RsvpTier[]) {
  if (isSame(now, before) || isSame(typed, before)) return typed;
  const isIn = (tiers: RsvpTier[], { id }: RsvpTier) => tiers.some((tier) => tier.id === id);
  return [
    ...typed.flatMap((tier) =>
      before.some((one) => isSame(one, tier)) ? now.filter(({ id }) => id === tier.id) : tier,
    ),
    ...now.filter((tier) => !isIn(before, tier) && !isIn(typed, tier)),
  ];
}

/** The hours of a programme move along with its night, also when another device has put that off. */
function slotsOver(now: ScheduleItem[], before: ScheduleItem[], typed: ScheduleItem[]) {
  const acts = (slots: ScheduleItem[]) => slots.map(({ time: _, ...act }) => act);
  if (isSame(typed, before) || !isSame(acts(now), acts(before))) return typed;
  return typed.map((slot) => now.find(({ id }) => id === slot.id) ?? slot);
}

/** Prices share a column, and so do tiers: what was left alone here stays as another device has saved it meanwhile. */
export function overLatest(now: Event, event: Event, form: EditForm): EditForm {
  const { entryPrice, vipPrice, vvipPrice, extraTiers, otherPackages } = form;
  const prices = changesOf(
    { entryPrice, vipPrice, vvipPrice, extraTiers, otherPackages },
    pricesOf(event.price),
  );
  return {
    ...form,
    ...(Object.keys(prices).length > 0 && { ...pricesOf(now.price), ...prices }),
    tiers: tiersOver(now.rsvp_tiers ?? [], event.rsvp_tiers ?? [], form.tiers),
    scheduleItems: slotsOver(slotsOf(now), slotsOf(event), form.scheduleItems),
  };
}

type Place = Pick<EditForm, 'address' | 'city'>;

export const isMoved = (event: Event, { address, city }: Place) =>
  address.trim() !== venueOf(event) || city.trim() !== word(event.city).trim();

/** The town that a venue names, "The Yard, Hatfield, Pretoria"; the event's own while it names that or none. */
function cityAt(event: Event, address: string) {
  const city = word(event.city);
  const venue = address.toLowerCase();
  if (venue.includes(city.trim().toLowerCase())) return city;
  const parts = venue.split(',').map((part) => part.trim());
  // A part of town is none: its city may stand there already.
  return TOWNS.find(({ name, size }) => size < 2 && parts.indexOf(name.toLowerCase()) > 0)?.name ?? city;
}

/** The city goes along with a venue in another town, unless it was typed by hand. */
export const withVenue = (event: Event, { address: before, city }: Place, address: string): Place => ({
  address,
  city: city === cityAt(event, before) ? cityAt(event, address) : city,
});

/** Typing another place gives up the position of the last one; typing the old one again brings it back. */
export function atPlace(event: Event, { address, city }: Place): Partial<EditForm> {
  const { lat = null, lon = null } = isMoved(event, { address, city }) ? {} : event;
  return { address, city, lat, lon };
}

const priceColumns = ({ poster_mode }: Event, form: EditForm) => ({
  price_min: null,
  price_max: null,
  ...ticketPrices(form, poster_mode, form.otherPackages),
});

const orNull = (text: string) => text.trim() || null;

/** A pasted text names the place too: "Venue: Sky Deck". It moves with the event, unless the organiser wrote anew. */
function describe(event: Event, { description, address }: EditForm, now: Event) {
  const [from, to] = [venueOf(event), address.trim()];
  if (description.trim() !== descriptionOf(event).trim())
    return description.trim() || (event.poster_mode ? SEE_POSTER.description : '');
  const text = word(now.description).trim();
  if (!from || !to) return text;
  return ['Venue: ', 'Venue:', '📍 ', '📍'].reduce(
    (moved, mark) => moved.replaceAll(mark + from, () => mark + to),
    text,
  );
}

/** Columns that change together. */
const columnsOf = (event: Event, form: EditForm, now: Event) => [
  { title: form.title.trim() },
  { description: describe(event, form, now) },
  {
    venue_name: orNull(form.address),
    address: orNull(form.address) ?? (event.poster_mode ? SEE_POSTER.address : null),
  },
  { city: orNull(form.city) },
  daysFrom(event, form.pickedDate),
  { event_time: form.timeSet ? clock(form.pickedHour, form.pickedMinute) : null },
  endOf(event, form),
  priceColumns(event, form),
  { capacity: Number.parseInt(form.capacity, 10) || null },
  { ticket_url: orNull(webAddress(form.ticketUrl)) },
  { contact_phone: orNull(form.contactPhone) },
  { contact_email: orNull(form.contactEmail) },
  { age_restriction: form.ageMin || null },
  { age_max: form.ageMax || null },
  { rsvp_tiers: form.tiers.length ? form.tiers : null },
  { schedule: form.scheduleItems.length ? scheduleOf(event, form.scheduleItems) : null },
];

/** The new cover stands first, in place of the old one; all further pictures and videos stay. */
function withCover(event: Event, url: string) {
  const old = eventImageUrl(event);
  const others = (
    event.media ?? (event.media_urls ?? []).map((one): MediaItem => ({ url: one, type: 'image' }))
  ).filter((item) => item.type === 'video' || item.url !== old);
  const media: MediaItem[] = [{ url, type: 'image' }, ...others];
  return { cover_url: url, media, media_urls: media.map((item) => item.url) };
}

/**
 * What a save writes: the columns that the organiser changed, so that nobody's other changes are undone, and the age
 * that the text is for. What was left alone here counts as it stands by `now`.
 */
export function changedColumns(event: Event, form: EditForm, cover: string | null, now = event) {
  const before = columnsOf(event, formOf(event), now);
  const changed = columnsOf(event, form, now).filter(
    (columns, at) => JSON.stringify(columns) !== JSON.stringify(before[at]),
  );
  const isPlaced = isMoved(event, form) || form.lat !== (event.lat ?? null);
  const latest = (field: 'title' | 'description') =>
    form[field].trim() === formOf(event)[field].trim() ? word(now[field]) : form[field];
  const rating = rateContent(`${latest('title')} ${latest('description')}`, {
    declaredAgeRestriction: form.ageMin === (event.age_restriction ?? 0) ? now.age_restriction : form.ageMin,
  });
  return Object.assign(
    { min_age: rating.minAge },
    rating.escalate && { auto_flagged: true },
    ...changed,
    isPlaced && { lat: form.lat, lon: form.lon },
    cover && withCover(event, cover),
  ) as Partial<Event>;
}
