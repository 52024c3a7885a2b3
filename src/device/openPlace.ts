import { MAPS_URL } from '../core/settings/settings';
import { openLink } from '../core/text/links';
import { openAddress } from '../core/text/openAddress';

/** Shows a place on the device's own map, or on the web's where there is none. False when neither opens. */
export async function openPlace(latitude: number, longitude: number): Promise<boolean> {
  const place = `${latitude},${longitude}`;
  for (const address of [`geo:${place}?q=${place}`, `${MAPS_URL}/?q=${place}`]) {
    try {
      await openAddress(address);
      return true;
    } catch {}
  }
  return false;
}

/** Hands what is looked for (encoded) to the map app; false when there is none. */
export const openOwnMap = (target: string): Promise<boolean> => openLink(`geo:0,0?q=${target}`);
