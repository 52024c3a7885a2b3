import { LateSection } from '../ui/LateSection';
import type { SlotHost, SlotHosts, SlotRow } from './slots';

/** One section that another feature brings. */
export function SlotSection<H extends SlotHost>({ row, given }: { row: SlotRow<H>; given: SlotHosts[H] }) {
  return <LateSection load={row.load} label={row.label} room={row.room} given={row.props(given)} />;
}
