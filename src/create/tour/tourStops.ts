import { newId } from '../../core/text/ids';
import { shortDate } from '../../core/time/dates';
import type { Insert } from '../../data/records';
import type { PostForm, TourStopForm } from '../postForm';

export const createTourStop = (values: Partial<TourStopForm> = {}): TourStopForm => ({
  id: newId(),
  venue: '',
  city: '',
  date: null,
  hour: 20,
  minute: 0,
  timeSet: false,
  ticketUrl: '',
  ...values,
});

/** Fills the first stop from the form when a tour is turned on. The stops are kept when it is turned off. */
export function toggleTour(form: PostForm, isTour: boolean): Partial<PostForm> {
  if (!isTour) return { isTour };
  const { pickedHour: hour, pickedMinute: minute, timeSet } = form;
  const first = {
    venue: form.address.trim(),
    city: form.city.trim(),
    date: form.pickedDate,
    hour,
    minute,
    timeSet,
  };
  return {
    isTour,
    isRecurring: false,
    tourId: form.tourId || newId(),
    tourStops: form.tourStops.length ? form.tourStops : [createTourStop(first), createTourStop()],
  };
}

type DatedStop = TourStopForm & { date: string };

const isStopComplete = (stop: TourStopForm): stop is DatedStop => !!stop.venue.trim() && !!stop.date;

/** Returns whether a stop is only partly filled in. */
export const isStopUnfinished = (stop: TourStopForm) =>
  !isStopComplete(stop) && !!(stop.venue.trim() || stop.city.trim() || stop.date || stop.ticketUrl.trim());

/** Returns the complete stops, earliest first. */
export const completeStopsByDate = (stops: TourStopForm[]) =>
  stops.filter(isStopComplete).sort((a, b) => a.date.localeCompare(b.date));

const cityCount = (stops: TourStopForm[]) =>
  new Set(stops.map(({ city }) => city.trim().toLowerCase()).filter(Boolean)).size;

export function tourStopsText(all: TourStopForm[]) {
  const stops = all.filter(isStopComplete);
  if (stops.length < 2) return `${stops.length}/2 min`;
  const cities = cityCount(stops);
  return `${stops.length} stops${cities ? ` · ${cities} ${cities === 1 ? 'city' : 'cities'}` : ''}`;
}

/** Returns the stop's name for messages. */
export const stopLabel = ({ city, venue, date }: TourStopForm) =>
  `${city.trim() || venue.trim()}${date ? ` (${shortDate(date, { year: true })})` : ''}`;

/** Returns the form of a single event at this stop. */
export const toStopForm = (form: PostForm, stop: TourStopForm): PostForm => ({
  ...form,
  address: stop.venue,
  city: stop.city,
  pickedDate: stop.date,
  pickedHour: stop.hour,
  pickedMinute: stop.minute,
  timeSet: stop.timeSet,
  endTimeSet: form.endTimeSet && stop.timeSet,
  endDate: null,
  isRecurring: false,
  ticketUrl: stop.ticketUrl.trim() || form.ticketUrl,
});

interface TourRowContext {
  creatorId: string;
  cover?: string;
  category?: string | null;
}

/** Returns the tour's row for the stops stored so far. */
export function toTourRow(
  form: PostForm,
  storedStops: DatedStop[],
  { creatorId, cover, category }: TourRowContext,
) {
  return {
    id: form.tourId,
    creator_id: creatorId,
    name: form.tourName.trim() || form.title.trim(),
    description: form.description.trim() || null,
    cover_url: cover ?? null,
    category: category || null,
    stop_count: storedStops.length,
    city_count: cityCount(storedStops),
    starts_on: storedStops[0].date,
    ends_on: storedStops[storedStops.length - 1].date,
  } satisfies Insert<'event_series'>;
}
