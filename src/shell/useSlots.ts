import { useNow } from '../core/hooks/useMinute';
import { allSlotsOf, type SlotHost, type SlotHosts, slotsOf } from './slots';

/** Returns the visible sections of a host, in order. */
export function useSlots<H extends SlotHost>(host: H, hostProps: SlotHosts[H]) {
  const keys = useNow((now) => JSON.stringify(slotsOf(host, hostProps, now).map(({ key }) => key)));
  const visibleKeys: string[] = JSON.parse(keys);
  return allSlotsOf(host).filter(({ key }) => visibleKeys.includes(key));
}
