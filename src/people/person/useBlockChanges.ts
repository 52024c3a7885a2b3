import { useEffect, useEffectEvent } from 'react';
import { ReelsObservers } from '../../data/kit/observers';

/** Calls when the viewer has blocked somebody or taken it back, on whatever screen. */
export function useBlockChanges(onChange: (userId: string, isBlocked: boolean) => void) {
  const onNews = useEffectEvent(onChange);
  useEffect(
    () =>
      ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => onNews(userId, isBlocked)),
    [],
  );
}
