import { findPlace } from '../device/place/openPlace';
import { placeToFind } from './eventText';

/** Shows the way to an event on the device's own map, else on the web's. False where no map opens, or no place is told. */
export async function openDirections(event: Parameters<typeof placeToFind>[0]): Promise<boolean> {
  const words = placeToFind(event);
  return !!words && (await findPlace(words));
}
