import { NearView } from '../ui/NearView';
import { SafeSection } from '../ui/SafeSection';
import { type SlotHost, type SlotHosts, slotsOf } from './slots';

/** Draws the sections that other features bring to a screen; each mounts when it comes near the view. */
export function SlotRows<H extends SlotHost>({ host, given }: { host: H; given: SlotHosts[H] }) {
  return slotsOf(host, given).map(({ key, label, Section, props }) => (
    <NearView key={key}>
      <SafeSection label={label}>
        <Section {...props(given)} />
      </SafeSection>
    </NearView>
  ));
}
