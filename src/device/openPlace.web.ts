import { MAPS_URL } from '../core/settings/settings';
import { openAddress } from '../core/text/openAddress';

/** Shows a place on a map: a browser doesn't say whether the device has one of its own. */
export async function openPlace(latitude: number, longitude: number): Promise<boolean> {
  await openAddress(`${MAPS_URL}/?q=${latitude},${longitude}`);
  return true;
}

export const openOwnMap = async (_target: string): Promise<boolean> => false;
