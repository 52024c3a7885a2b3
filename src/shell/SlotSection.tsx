import { LateSection } from '../ui/LateSection';
import { roomOf, type SlotHost, type SlotHosts, type SlotRow } from './slots';

/** One section that another feature brings. */
export function SlotSection<H extends SlotHost>({ row, given }: { row: SlotRow<H>; given: SlotHosts[H] }) {
  return <LateSection load={row.load} label={row.label} room={roomOf(row, given)} given={row.props(given)} />;
}
