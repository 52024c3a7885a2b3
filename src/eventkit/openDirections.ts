import { searchInMaps } from '../device/place/openMaps';
import { mapSearchTextOf } from './eventText';

/**
 * Opens the event's location in the device's maps app, or else on the web. Returns false if that fails or the
 * location is unknown.
 */
export async function openDirections(event: Parameters<typeof mapSearchTextOf>[0]): Promise<boolean> {
  const searchText = mapSearchTextOf(event);
  return !!searchText && (await searchInMaps(searchText));
}
