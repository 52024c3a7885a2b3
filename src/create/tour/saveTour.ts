import { insertOneEvent, storeTour } from '../../data/events/postedEvents';
import type { Event, MediaFile } from '../../data/records';
import { type LocationFix, LocationService } from '../../device/place/locationService';
import { mainCategory, toEventRow } from '../eventRow';
import { MIN_VENUE_LENGTH, venueQuery } from '../geocodeVenue';
import type { PostForm, TourStopForm } from '../postForm';
import { completeStopsByDate, toStopForm, toTourRow } from './tourStops';

/** The public geocoding service allows about one request per second. */
const GEOCODING_INTERVAL_MS = 1100;
const waitForGeocoder = () => new Promise((resolve) => setTimeout(resolve, GEOCODING_INTERVAL_MS));

export async function geocodeStop(venue: string, city: string): Promise<LocationFix | null> {
  const text = venueQuery({ address: venue, city });
  if (text.length < MIN_VENUE_LENGTH) return null;
  const position = await LocationService.geocode(text);
  return position && Number.isFinite(position.lat) && Number.isFinite(position.lon) ? position : null;
}

interface PostedTourStop {
  event: Event;
  position: LocationFix | null;
}

interface SaveTourOptions {
  authorId: string;
  media: MediaFile[];
  signal: AbortSignal;
  onStop: (stopNumber: number, count: number) => void;
  onStored: (id: string, storedAs: number) => void;
}

interface SaveTourResult {
  posted: PostedTourStop[];
  missing: TourStopForm[];
  /** Whether the tour's row lists all stored stops. */
  isSeriesStored: boolean;
  /** Reason why the last missing stop was refused. */
  refusal?: unknown;
}

/**
 * Stores the missing stops, earliest first. Updates the tour after each one, so that its counts are correct
 * even if the run is interrupted.
 */
export async function saveTour(form: PostForm, options: SaveTourOptions): Promise<SaveTourResult> {
  const { authorId, media, signal } = options;
  const stops = completeStopsByDate(form.tourStops);
  const storedIds = new Set(stops.filter(({ storedAs }) => storedAs).map(({ id }) => id));
  const outcome: SaveTourResult = { posted: [], missing: [], isSeriesStored: false };
  const storeTotals = async () => {
    const category = mainCategory(form);
    const storedStops = stops.filter(({ id }) => storedIds.has(id));
    outcome.isSeriesStored = await storeTour(
      toTourRow(form, storedStops, { creatorId: authorId, cover: media[0]?.url, category }),
    );
  };

  let isFirst = true;
  for (const [stopIndex, stop] of stops.entries()) {
    const stopNumber = stopIndex + 1;
    if (stop.storedAs === stopNumber) continue;
    if (!isFirst) await waitForGeocoder();
    isFirst = false;
    if (signal.aborted) {
      outcome.missing.push(...stops.slice(stopIndex).filter(({ id }) => !storedIds.has(id)));
      return outcome;
    }
    options.onStop(stopNumber, stops.length);
    const position = await geocodeStop(stop.venue, stop.city);
    try {
      const row = toEventRow(toStopForm(form, stop), { id: stop.id, authorId, media, position });
      const event = await insertOneEvent({
        ...row,
        id: stop.id,
        series_id: form.tourId,
        tour_stop_index: stopNumber,
      });
      outcome.posted.push({ event, position });
      storedIds.add(stop.id);
      options.onStored(stop.id, stopNumber);
      await storeTotals();
    } catch (error) {
      outcome.missing.push(stop);
      outcome.refusal = error;
    }
  }
  if (storedIds.size && !outcome.isSeriesStored) await storeTotals();
  return outcome;
}
