/*
 * Turns the load time of a cached feed into an age text that is worked out again on each render,
 * and leaves retrying to the caller.
 */
import { useMinute } from '../core/hooks/useMinute';
import { timeAgo } from '../core/time/ago';
import { ROW_GAP } from '../theme';
import { InlineError } from '../ui/InlineError';

/** Shows when the cached feed was loaded. */
export default function CachedFeedNotice({ cachedAt, onRetry }: { cachedAt: number; onRetry: () => void }) {
  // The hook's time is the reference for the age. cachedAt must be a valid time in milliseconds,
  // because toISOString throws on NaN.
  const now = useMinute().getTime();
  return (
    <InlineError
      title={`Last updated ${timeAgo(new Date(cachedAt).toISOString(), now)}`}
      detail="Times and places may have changed since."
      onRetry={onRetry}
      style={{ marginBottom: ROW_GAP }}
    />
  );
}
