import { useNow } from '../core/hooks/useMinute';
import { allSlotsOf, type SlotHost, type SlotHosts, slotsOf } from './slots';

/** Returns the rows of a host that show now, in their order. */
export function useSlots<H extends SlotHost>(host: H, given: SlotHosts[H]) {
  const keys = useNow((now) => JSON.stringify(slotsOf(host, given, now).map(({ key }) => key)));
  const shown: string[] = JSON.parse(keys);
  return allSlotsOf(host).filter(({ key }) => shown.includes(key));
}
