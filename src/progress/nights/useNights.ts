import { keyOf } from '../../data/kit/cacheKeys';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { type Night, readNights } from '../../data/progress/nights';
import type { OwnSection } from '../../shell/slots';

const NONE: Night[] = [];

/** The own Touch Downs: all cards share one reading, which a new one renews. */
export function useNights({ userId, turn }: OwnSection): readonly Night[] {
  const changes = useOutdated(keyOf('touch_downs', userId, turn));
  return useRead(userId, () => readNights(userId, turn), `${turn} ${changes}`).value ?? NONE;
}
