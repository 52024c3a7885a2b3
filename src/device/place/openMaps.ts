import { MAPS_URL } from '../../core/settings/settings';
import { openUrl } from '../../core/text/openUrl';

/** Opens the device's maps app, or else the web map. Returns false if neither opens. */
async function openMapsUrl(geo: string, query: string) {
  for (const address of [`geo:${geo}?q=${query}`, `${MAPS_URL}/?q=${query}`]) {
    try {
      await openUrl(address);
      return true;
    } catch {}
  }
  return false;
}

export const openLocationInMaps = (latitude: number, longitude: number): Promise<boolean> =>
  openMapsUrl(`${latitude},${longitude}`, `${latitude},${longitude}`);

export const searchInMaps = (query: string): Promise<boolean> =>
  openMapsUrl('0,0', encodeURIComponent(query));
