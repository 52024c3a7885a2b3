import { NearView } from '../ui/NearView';
import { SlotSection } from './SlotSection';
import { type SlotHost, type SlotHosts, slotsOf } from './slots';

/** Draws the sections that other features bring to a screen; each mounts when it comes near the view. */
export function SlotRows<H extends SlotHost>({
  host,
  given,
  ahead,
}: {
  host: H;
  given: SlotHosts[H];
  /** How far below the view they mount already. */
  ahead?: number;
}) {
  return slotsOf(host, given).map((row) => (
    <NearView key={row.key} ahead={ahead}>
      <SlotSection row={row} given={given} />
    </NearView>
  ));
}
