import { useMinute } from '../core/hooks/useMinute';
import { timeAgo } from '../core/time/ago';
import { ROW_GAP } from '../theme';
import { InlineError } from '../ui/InlineError';

/** Above a list of the last visit, while no newer one can be read. */
export default function CachedFeedNotice({ at, onRetry }: { at: number; onRetry: () => void }) {
  const now = useMinute().getTime();
  return (
    <InlineError
      title={`Last updated ${timeAgo(new Date(at).toISOString(), now)}`}
      detail="Times and places may have changed since."
      onRetry={onRetry}
      style={{ marginBottom: ROW_GAP }}
    />
  );
}
