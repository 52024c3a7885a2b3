import type { LoadComponent } from '../ui/lazyComponent';
import type { SlotHost, SlotRow } from './slots';

const loadEmptyComponent: LoadComponent = async () => ({ default: () => null });

/** Returns a placeholder for a section that the host passes to `SlotRows` itself. */
export const ownSlot = <H extends SlotHost>(key: string): SlotRow<H> => ({
  key,
  label: key,
  isOwn: true,
  load: loadEmptyComponent,
  props: () => ({}),
});
