import { queryKey } from '../../data/kit/cacheKeys';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { type PastTouchDown, readPastTouchDowns } from '../../data/progress/pastTouchDowns';
import type { ProfileSlotProps } from '../../shell/slots';

const NO_TOUCH_DOWNS: PastTouchDown[] = [];

/** The user's Touch Downs. All cards share one request, repeated after a new Touch Down. */
export function usePastTouchDowns({ userId, refreshKey }: ProfileSlotProps): readonly PastTouchDown[] {
  const changes = useCacheRevision(queryKey('touch_downs', userId, refreshKey));
  return (
    useRead(userId, () => readPastTouchDowns(userId, refreshKey), `${refreshKey} ${changes}`).value ??
    NO_TOUCH_DOWNS
  );
}
