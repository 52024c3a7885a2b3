import { searchInMaps } from '../device/place/openMaps';
import { mapSearchTextOf } from './eventText';

/** Shows the way to an event on the device's own map, else on the web's. False where no map opens, or no place is told. */
export async function openDirections(event: Parameters<typeof mapSearchTextOf>[0]): Promise<boolean> {
  const searchText = mapSearchTextOf(event);
  return !!searchText && (await searchInMaps(searchText));
}
