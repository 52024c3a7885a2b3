import { queryKey } from '../../data/kit/cacheKeys';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { type PastTouchDown, readPastTouchDowns } from '../../data/progress/pastTouchDowns';
import type { ProfileSlotProps } from '../../shell/slots';

const NO_TOUCH_DOWNS: PastTouchDown[] = [];

/** The own Touch Downs: all cards share one reading, which a new one renews. */
export function usePastTouchDowns({ userId, refreshKey }: ProfileSlotProps): readonly PastTouchDown[] {
  const changes = useCacheRevision(queryKey('touch_downs', userId, refreshKey));
  return (
    useRead(userId, () => readPastTouchDowns(userId, refreshKey), `${refreshKey} ${changes}`).value ??
    NO_TOUCH_DOWNS
  );
}
