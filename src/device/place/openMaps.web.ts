import { MAPS_URL } from '../../core/settings/settings';
import { openUrl } from '../../core/text/openUrl';

/** Opens the web map, because browsers can't detect whether a maps app is installed. */
async function openMap(query: string) {
  await openUrl(`${MAPS_URL}/?q=${query}`);
  return true;
}

export const openLocationInMaps = (latitude: number, longitude: number): Promise<boolean> =>
  openMap(`${latitude},${longitude}`);

export const searchInMaps = (query: string): Promise<boolean> => openMap(encodeURIComponent(query));
