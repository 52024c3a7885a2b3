import { LateSection } from '../ui/LateSection';
import type { SlotHost, SlotHosts, SlotRow } from './slots';

/** One section that another feature brings. */
export function SlotSection<H extends SlotHost>({ row, given }: { row: SlotRow<H>; given: SlotHosts[H] }) {
  const room = typeof row.room === 'function' ? row.room(given) : row.room;
  return <LateSection load={row.load} label={row.label} room={room} given={row.props(given)} />;
}
