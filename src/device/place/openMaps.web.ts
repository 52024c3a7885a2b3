import { MAPS_URL } from '../../core/settings/settings';
import { openUrl } from '../../core/text/openUrl';

/** A browser doesn't say whether the device has a map of its own. */
async function openMap(query: string) {
  await openUrl(`${MAPS_URL}/?q=${query}`);
  return true;
}

/** Shows a place on a map. */
export const openLocationInMaps = (latitude: number, longitude: number): Promise<boolean> =>
  openMap(`${latitude},${longitude}`);

/** Has a map look for a place by what it is called. */
export const searchInMaps = (query: string): Promise<boolean> => openMap(encodeURIComponent(query));
