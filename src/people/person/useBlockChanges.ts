import { useEffect, useEffectEvent } from 'react';
import { ReelsObservers } from '../../data/kit/observers';

/** Calls `onChange` when the user blocks or unblocks a person on any screen. */
export function useBlockChanges(onChange: (userId: string, isBlocked: boolean) => void) {
  const handleChange = useEffectEvent(onChange);
  useEffect(
    () =>
      ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) =>
        handleChange(userId, isBlocked),
      ),
    [],
  );
}
