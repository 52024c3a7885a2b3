import { InlineError } from '../../ui/InlineError';
import { useLateCode } from '../../ui/lateCode';
import type { MasonryFeedProps } from './MasonryFeed';

const load = () => import('./MasonryFeed');

/** The grid comes when somebody first wants it: the feed opens as a list. */
export function LateGrid(given: MasonryFeedProps) {
  const { Part: Grid, failed, retry } = useLateCode(load);
  if (failed) return <InlineError title="The grid could not be loaded" onRetry={retry} />;
  return Grid && <Grid {...given} />;
}
