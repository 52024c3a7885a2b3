import { MAPS_URL } from '../../core/settings/settings';
import { openUrl } from '../../core/text/openUrl';

/** The device's own map, or the web's where there is none. False when neither opens. */
async function openMapsUrl(geo: string, query: string) {
  for (const address of [`geo:${geo}?q=${query}`, `${MAPS_URL}/?q=${query}`]) {
    try {
      await openUrl(address);
      return true;
    } catch {}
  }
  return false;
}

/** Shows a place on a map. */
export const openLocationInMaps = (latitude: number, longitude: number): Promise<boolean> =>
  openMapsUrl(`${latitude},${longitude}`, `${latitude},${longitude}`);

/** Has a map look for a place by what it is called. */
export const searchInMaps = (query: string): Promise<boolean> =>
  openMapsUrl('0,0', encodeURIComponent(query));
