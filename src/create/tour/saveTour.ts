import { insertOneEvent, storeSeries } from '../../data/events/postedEvents';
import type { Event, MediaItem } from '../../data/records';
import { type LocationFix, LocationService } from '../../device/place/locationService';
import { eventRow, mainCategory } from '../eventRow';
import type { PostForm, TourStop } from '../form';
import { SHORTEST, venueText } from '../venue';
import { formAtStop, seriesRow, stopsInOrder } from './stops';

/** The public map answers about one question a second. */
const BETWEEN_STOPS_MS = 1100;
const pause = () => new Promise((resolve) => setTimeout(resolve, BETWEEN_STOPS_MS));

export async function geocodeStop(venue: string, city: string): Promise<LocationFix | null> {
  const text = venueText({ address: venue, city });
  if (text.length < SHORTEST) return null;
  const found = await LocationService.geocode(text);
  return found && Number.isFinite(found.lat) && Number.isFinite(found.lon) ? found : null;
}

interface PostedStop {
  event: Event;
  position: LocationFix | null;
}

interface Telling {
  authorId: string;
  media: MediaItem[];
  signal: AbortSignal;
  onStop: (place: number, count: number) => void;
  onStored: (id: string, storedAs: number) => void;
}

interface Outcome {
  posted: PostedStop[];
  missing: TourStop[];
  /** Whether the tour itself says what is stored. */
  isSeriesStored: boolean;
  /** Why the last one that is missing was refused. */
  refusal?: unknown;
}

/**
 * Stores the stops that are not stored yet, earliest first, and after each one the tour as it stands then: whatever
 * ends the run, its figures match its stops.
 */
export async function saveTour(form: PostForm, told: Telling): Promise<Outcome> {
  const { authorId, media, signal } = told;
  const stops = stopsInOrder(form.tourStops);
  const stored = new Set(stops.filter(({ storedAs }) => storedAs).map(({ id }) => id));
  const outcome: Outcome = { posted: [], missing: [], isSeriesStored: false };
  const storeFigures = async () => {
    const category = mainCategory(form);
    const there = stops.filter(({ id }) => stored.has(id));
    outcome.isSeriesStored = await storeSeries(
      seriesRow(form, there, { creatorId: authorId, cover: media[0]?.url, category }),
    );
  };

  let isFirst = true;
  for (const [at, stop] of stops.entries()) {
    const place = at + 1;
    if (stop.storedAs === place) continue;
    if (!isFirst) await pause();
    isFirst = false;
    if (signal.aborted) {
      outcome.missing.push(...stops.slice(at).filter(({ id }) => !stored.has(id)));
      return outcome;
    }
    told.onStop(place, stops.length);
    const position = await geocodeStop(stop.venue, stop.city);
    try {
      const row = eventRow(formAtStop(form, stop), { id: stop.id, authorId, media, position });
      const event = await insertOneEvent({
        ...row,
        id: stop.id,
        series_id: form.tourId,
        tour_stop_index: place,
      });
      outcome.posted.push({ event, position });
      stored.add(stop.id);
      told.onStored(stop.id, place);
      await storeFigures();
    } catch (error) {
      outcome.missing.push(stop);
      outcome.refusal = error;
    }
  }
  if (stored.size && !outcome.isSeriesStored) await storeFigures();
  return outcome;
}
