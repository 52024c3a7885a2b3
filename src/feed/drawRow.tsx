/*
 * Maps a feed row to its component by `kind`.
 */
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { FeedRow as CardRow, FirstRow } from './FeedRow';
import { TilesRow } from './grid/TilesRow';
import type { FeedRow } from './rows';
import { StripRow } from './StripRow';
import type { FeedStrip } from './strips';

export type Row = FeedRow<FeedStrip>;

export function drawRow(row: Row) {
  if (row.kind === 'strip') return <StripRow strip={row.strip} index={row.index} rowKey={row.key} />;
  if (row.kind === 'tiles') return <TilesRow events={row.events} />;
  // Every kind other than strips and tiles ends up here as a card. The boundary wraps a single
  // card, so a render error in one leaves the other rows standing.
  return (
    <ErrorBoundary label="This Yolv" of={row.event.id} inline>
      {row.kind === 'first' ? (
        <FirstRow event={row.event} />
      ) : (
        <CardRow event={row.event} index={row.index} />
      )}
    </ErrorBoundary>
  );
}
