import { MAPS_URL } from '../../core/settings/settings';
import { openAddress } from '../../core/text/openAddress';

/** A browser doesn't say whether the device has a map of its own. */
async function openMap(words: string) {
  await openAddress(`${MAPS_URL}/?q=${words}`);
  return true;
}

/** Shows a place on a map. */
export const openPlace = (latitude: number, longitude: number): Promise<boolean> =>
  openMap(`${latitude},${longitude}`);

/** Has a map look for a place by what it is called. */
export const findPlace = (words: string): Promise<boolean> => openMap(encodeURIComponent(words));
