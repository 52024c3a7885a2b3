import { InlineError } from '../ui/InlineError';
import { useLateCode } from '../ui/lateCode';
import { SafeSection } from '../ui/SafeSection';
import type { SlotHost, SlotHosts, SlotRow } from './slots';

/** One section that another feature brings; it may fail, or come late, without its screen noticing. */
export function SlotSection<H extends SlotHost>({ row, given }: { row: SlotRow<H>; given: SlotHosts[H] }) {
  const { Part, failed, retry } = useLateCode(row.load);
  if (failed) return <InlineError title={`${row.label} unavailable`} onRetry={retry} />;
  return (
    Part && (
      <SafeSection label={row.label}>
        <Part {...row.props(given)} />
      </SafeSection>
    )
  );
}
