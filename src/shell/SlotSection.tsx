import { LazySection } from '../ui/LazySection';
import { reservedHeightOf, type SlotHost, type SlotHosts, type SlotRow } from './slots';

/** Loads and renders a section of another feature. */
export function SlotSection<H extends SlotHost>({
  row,
  hostProps,
}: {
  row: SlotRow<H>;
  hostProps: SlotHosts[H];
}) {
  return (
    <LazySection
      load={row.load}
      label={row.label}
      placeholderHeight={reservedHeightOf(row, hostProps)}
      props={row.props(hostProps)}
    />
  );
}
