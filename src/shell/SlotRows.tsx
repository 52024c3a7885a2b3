import { NearView } from '../ui/NearView';
import { SafeSection } from '../ui/SafeSection';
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
  return slotsOf(host, given).map(({ key, label, Section, props }) => (
    <NearView key={key} ahead={ahead}>
      <SafeSection label={label}>
        <Section {...props(given)} />
      </SafeSection>
    </NearView>
  ));
}
