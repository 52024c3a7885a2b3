import { changedFields } from '../../core/changedFields';
import { isEqual } from '../../core/isEqual';
import { normalizeUrl } from '../../core/text/normalizeUrl';
import { isFlatRecord } from '../../core/text/records';
import { formatClock } from '../../core/time/time';
import { TOWNS } from '../../core/towns';
import { rateContent } from '../../data/events/contentRating';
import { sortByPlayTime } from '../../data/events/feeds/playOrder';
import type { Event, MediaFile, RsvpTier, TicketPrices } from '../../data/records';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { parseTicketPrices as namedPrices, SEE_POSTER } from '../../eventkit/eventText';
import { toPriceColumns } from '../formPrices';
import { EMPTY_FORM, EMPTY_SLOT, type PostForm, type ScheduleItem } from '../postForm';
import type { ScheduleValues } from '../scheduleSlots';
import { endColumns, shiftEventDates } from './shiftEventDates';

/** Fields an organizer can edit. They have the same names as in the form that posts events. */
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
  ScheduleValues & {
    otherPackages: string;
    tiers: RsvpTier[];
  };

const toText = (value: unknown) => (value ? String(value) : '');
/** Default prices, stored if the host entered none. */
const DEFAULT_PRICES: unknown[] = ['FREE', SEE_POSTER.price];

function priceFieldsOf(price: Event['price']) {
  const {
    general,
    vip,
    vvip,
    other: otherPrices,
    ...more
  }: TicketPrices = namedPrices(price) ?? {
    general: isFlatRecord(price) || DEFAULT_PRICES.includes(price) ? '' : toText(price),
  };
  return {
    entryPrice: toText(general),
    vipPrice: toText(vip),
    vvipPrice: toText(vvip),
    extraTiers: Object.entries(more).map(([name, extraPrice]) => ({ name, price: toText(extraPrice) })),
    otherPackages: toText(otherPrices),
  };
}

/** Returns an empty text for poster events: their placeholder "See poster" isn't an address. */
const venueOf = ({ venue_name, address }: Event) =>
  [venue_name, address].map((text) => text?.trim()).find((text) => text && text !== SEE_POSTER.address) ?? '';
const descriptionOf = ({ description }: Event) =>
  description === SEE_POSTER.description ? '' : toText(description);

const clockParts = (time: unknown) =>
  toText(time)
    .split(':')
    .map((part) => Number.parseInt(part, 10) || 0);

/** Returns the programme that was posted with the event. */
const scheduleItemsOf = ({ schedule }: Event): ScheduleItem[] =>
  (schedule ?? []).map(({ time, title, performer, notes, day }, index) => ({
    id: String(index),
    time: toText(time),
    title: toText(title),
    performer: toText(performer),
    notes: toText(notes),
    day: day ?? EMPTY_SLOT.day,
  }));

/** Sorts the slots by time, so that a new one isn't last. */
const toSchedule = (event: Event, items: ScheduleItem[]) =>
  sortByPlayTime(event, items, ({ time, day }) => ({ time, day: String(day).padStart(3, '0') })).map(
    ({ id: _, ...slot }) => slot,
  );

export function toEditForm(event: Event): EditForm {
  const [hour, minute] = clockParts(event.event_time);
  const [endHour, endMinute] = clockParts(event.end_time);
  const timeSet = minute !== undefined;
  return {
    title: toText(event.title),
    description: descriptionOf(event),
    address: venueOf(event),
    city: toText(event.city),
    lat: event.lat ?? null,
    lon: event.lon ?? null,
    pickedDate: event.event_date?.slice(0, 10) || null,
    pickedHour: timeSet ? hour : EMPTY_FORM.pickedHour,
    pickedMinute: timeSet ? minute : EMPTY_FORM.pickedMinute,
    timeSet,
    endHour: endMinute === undefined ? null : endHour,
    endMinute: endMinute ?? null,
    endTimeSet: endMinute !== undefined,
    ...priceFieldsOf(event.price),
    capacity: toText(event.capacity),
    ticketUrl: toText(event.ticket_url),
    contactPhone: toText(event.contact_phone),
    contactEmail: toText(event.contact_email),
    ageMin: event.age_restriction ?? 0,
    ageMax: event.age_max ?? 0,
    tiers: event.rsvp_tiers ?? [],
    scheduleItems: scheduleItemsOf(event),
    slotFormOpen: false,
    newSlot: EMPTY_SLOT,
  };
}

/** Keeps the latest version of tiers that weren't edited here, including those added on another device. */
function mergeTiers(now: RsvpTier[], before: RsvpTier[], edited: RsvpTier[]) {
  if (isEqual(now, before) || isEqual(edited, before)) return edited;
  const includesTier = (tiers: RsvpTier[], { id }: RsvpTier) => tiers.some((tier) => tier.id === id);
  return [
    ...edited.flatMap((tier) =>
      before.some((previousTier) => isEqual(previousTier, tier))
        ? now.filter(({ id }) => id === tier.id)
        : tier,
    ),
    ...now.filter((tier) => !includesTier(before, tier) && !includesTier(edited, tier)),
  ];
}

/**
 * Takes over set times that another device has moved, so that removing or adding a slot doesn't reset them.
 */
function mergeSchedule(now: ScheduleItem[], before: ScheduleItem[], edited: ScheduleItem[]) {
  const acts = (slots: ScheduleItem[]) => slots.map(({ time: _, ...act }) => act);
  if (isEqual(edited, before) || !isEqual(acts(now), acts(before))) return edited;
  return edited.map((slot) => now.find(({ id }) => id === slot.id) ?? slot);
}

/**
 * Takes over changes saved on another device, except for fields edited here. Prices share one column, and so
 * do tiers, so they are merged individually.
 */
export function mergeLatestEvent(now: Event, event: Event, form: EditForm): EditForm {
  const { entryPrice, vipPrice, vvipPrice, extraTiers, otherPackages } = form;
  const prices = changedFields(
    { entryPrice, vipPrice, vvipPrice, extraTiers, otherPackages },
    priceFieldsOf(event.price),
  );
  return {
    ...form,
    ...(Object.keys(prices).length > 0 && { ...priceFieldsOf(now.price), ...prices }),
    tiers: mergeTiers(now.rsvp_tiers ?? [], event.rsvp_tiers ?? [], form.tiers),
    scheduleItems: mergeSchedule(scheduleItemsOf(now), scheduleItemsOf(event), form.scheduleItems),
  };
}

type VenueValues = Pick<EditForm, 'address' | 'city'>;

export const isVenueChanged = (event: Event, { address, city }: VenueValues) =>
  address.trim() !== venueOf(event) || city.trim() !== toText(event.city).trim();

/** Returns the town in the venue's name ("The Yard, Hatfield, Pretoria"), or else the event's own city. */
function cityOfVenue(event: Event, address: string) {
  const city = toText(event.city);
  const venue = address.toLowerCase();
  if (venue.includes(city.trim().toLowerCase())) return city;
  const parts = venue.split(',').map((part) => part.trim());
  // Skip suburbs: their city may already be set.
  return TOWNS.find(({ name, size }) => size < 2 && parts.indexOf(name.toLowerCase()) > 0)?.name ?? city;
}

/** Updates the city when the venue is in another town, unless the user typed a city. */
export const changeVenue = (
  event: Event,
  { address: before, city }: VenueValues,
  address: string,
): VenueValues => ({
  address,
  city: city === cityOfVenue(event, before) ? cityOfVenue(event, address) : city,
});

/** Clears the map position if the venue changes, and restores it if the user enters the old venue again. */
export function positionForVenue(event: Event, { address, city }: VenueValues): Partial<EditForm> {
  const { lat = null, lon = null } = isVenueChanged(event, { address, city }) ? {} : event;
  return { address, city, lat, lon };
}

const priceColumns = ({ poster_mode }: Event, form: EditForm) => ({
  price_min: null,
  price_max: null,
  ...toPriceColumns(form, poster_mode, form.otherPackages),
});

const trimmedOrNull = (text: string) => text.trim() || null;

/**
 * Replaces the old venue in the description ("Venue: Sky Deck"), unless the organizer edited the description.
 */
function updatedDescription(event: Event, { description, address }: EditForm, now: Event) {
  const [from, to] = [venueOf(event), address.trim()];
  if (description.trim() !== descriptionOf(event).trim())
    return description.trim() || (event.poster_mode ? SEE_POSTER.description : '');
  const text = toText(now.description).trim();
  if (!from || !to) return text;
  return ['Venue: ', 'Venue:', '📍 ', '📍'].reduce(
    (updatedText, prefix) => updatedText.replaceAll(prefix + from, () => prefix + to),
    text,
  );
}

/** Returns the event's columns in groups that change together. */
const toEventColumns = (event: Event, form: EditForm, now: Event) => [
  { title: form.title.trim() },
  { description: updatedDescription(event, form, now) },
  {
    venue_name: trimmedOrNull(form.address),
    address: trimmedOrNull(form.address) ?? (event.poster_mode ? SEE_POSTER.address : null),
  },
  { city: trimmedOrNull(form.city) },
  shiftEventDates(event, form.pickedDate),
  { event_time: form.timeSet ? formatClock(form.pickedHour, form.pickedMinute) : null },
  endColumns(event, form),
  priceColumns(event, form),
  { capacity: Number.parseInt(form.capacity, 10) || null },
  { ticket_url: trimmedOrNull(normalizeUrl(form.ticketUrl)) },
  { contact_phone: trimmedOrNull(form.contactPhone) },
  { contact_email: trimmedOrNull(form.contactEmail) },
  { age_restriction: form.ageMin || null },
  { age_max: form.ageMax || null },
  { rsvp_tiers: form.tiers.length ? form.tiers : null },
  { schedule: form.scheduleItems.length ? toSchedule(event, form.scheduleItems) : null },
];

/** Replaces the first picture and keeps all other media. */
function replaceCover(event: Event, url: string) {
  const previousUrl = eventImageUrl(event);
  const otherMedia = (
    event.media ?? (event.media_urls ?? []).map((mediaUrl): MediaFile => ({ url: mediaUrl, type: 'image' }))
  ).filter((item) => item.type === 'video' || item.url !== previousUrl);
  const media: MediaFile[] = [{ url, type: 'image' }, ...otherMedia];
  return { cover_url: url, media, media_urls: media.map((item) => item.url) };
}

/**
 * Returns only the columns the organizer changed, plus the age rating of the text. `now` is the latest
 * version of the event and provides the texts that weren't edited.
 */
export function changedColumns(event: Event, form: EditForm, cover: string | null, now = event) {
  const before = toEventColumns(event, toEditForm(event), now);
  const changed = toEventColumns(event, form, now).filter(
    (columns, index) => JSON.stringify(columns) !== JSON.stringify(before[index]),
  );
  const hasNewPosition = isVenueChanged(event, form) || form.lat !== (event.lat ?? null);
  const currentText = (field: 'title' | 'description') =>
    form[field].trim() === toEditForm(event)[field].trim() ? toText(now[field]) : form[field];
  const rating = rateContent(`${currentText('title')} ${currentText('description')}`, {
    declaredAgeRestriction: form.ageMin === (event.age_restriction ?? 0) ? now.age_restriction : form.ageMin,
  });
  return Object.assign(
    { min_age: rating.minAge },
    rating.escalate && { auto_flagged: true },
    ...changed,
    hasNewPosition && { lat: form.lat, lon: form.lon },
    cover && replaceCover(event, cover),
  ) as Partial<Event>;
}
