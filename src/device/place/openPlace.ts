import { MAPS_URL } from '../../core/settings/settings';
import { openAddress } from '../../core/text/openAddress';

/** The device's own map, or the web's where there is none. False when neither opens. */
async function openMap(geo: string, words: string) {
  for (const address of [`geo:${geo}?q=${words}`, `${MAPS_URL}/?q=${words}`]) {
    try {
      await openAddress(address);
      return true;
    } catch {}
  }
  return false;
}

/** Shows a place on a map. */
export const openPlace = (latitude: number, longitude: number): Promise<boolean> =>
  openMap(`${latitude},${longitude}`, `${latitude},${longitude}`);

/** Has a map look for a place by what it is called. */
export const findPlace = (words: string): Promise<boolean> => openMap('0,0', encodeURIComponent(words));
