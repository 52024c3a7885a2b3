import { MAPS_URL } from '../../core/settings/settings';
import { openUrl } from '../../core/text/openUrl';

/** Browsers can't detect whether a maps app is installed, so open the web map. */
async function openMap(query: string) {
  await openUrl(`${MAPS_URL}/?q=${query}`);
  return true;
}

export const openLocationInMaps = (latitude: number, longitude: number): Promise<boolean> =>
  openMap(`${latitude},${longitude}`);

export const searchInMaps = (query: string): Promise<boolean> => openMap(encodeURIComponent(query));
