/*
 * Turns one feed row into its element. Strips and tiles go straight to their components; single
 * cards get an error boundary each, keyed by event id, so a failing card leaves its neighbours
 * standing and another event starts afresh.
 */
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { FeedCardRow as CardRow, FirstCardRow } from './FeedCardRow';
import { FeedStripRow } from './FeedStripRow';
import type { FeedRow } from './feedRows';
import type { FeedStrip } from './feedStrips';
import { MasonryRow } from './grid/MasonryRow';

export type Row = FeedRow<FeedStrip>;

export function renderFeedRow(row: Row) {
  if (row.kind === 'strip') return <FeedStripRow strip={row.strip} index={row.index} rowKey={row.key} />;
  if (row.kind === 'tiles') return <MasonryRow events={row.events} />;
  return (
    <ErrorBoundary label="This Yolv" resetKey={row.event.id} inline>
      {row.kind === 'first' ? (
        <FirstCardRow event={row.event} />
      ) : (
        <CardRow event={row.event} index={row.index} />
      )}
    </ErrorBoundary>
  );
}
