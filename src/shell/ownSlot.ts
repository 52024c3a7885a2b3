import type { LoadComponent } from '../ui/lazyComponent';
import type { SlotHost, SlotRow } from './slots';

const loadEmptyComponent: LoadComponent = async () => ({ default: () => null });

/** The place of one of the host's own sections; `SlotRows` takes them as `own`. */
export const ownSlot = <H extends SlotHost>(key: string): SlotRow<H> => ({
  key,
  label: key,
  isOwn: true,
  load: loadEmptyComponent,
  props: () => ({}),
});
