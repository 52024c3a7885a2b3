import { useState } from 'react';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { EventFollows, type FollowPreferences, followDefaults } from '../../data/events/eventFollows';
import { useRead } from '../../data/kit/useRead';

interface FollowSubject {
  eventId: string;
  userId: string;
  isSport: boolean;
  teamId?: string | null;
}

interface FollowState {
  subjectKey: string;
  isFollowing: boolean;
  preferences: FollowPreferences;
  /** Time of the last failed change. A response requested later replaces the local state. */
  failedAt?: number;
}

/**
 * Returns whether the viewer follows an event and their notification settings, with functions to change them.
 */
export function useEventFollow({ teamId, ...followSubject }: FollowSubject) {
  const subjectKey = Object.values(followSubject).join(' ');
  const { state, value, reload } = useRead(subjectKey, async () => {
    const askedAt = Date.now();
    const storedFollow = await EventFollows.read(followSubject);
    return storedFollow === undefined ? undefined : { stored: storedFollow, askedAt };
  });
  const [tappedState, setTappedState] = useState<FollowState | null>(null);
  const change = useOptimisticWrite();

  const storedFollow = value?.stored;
  const isRefetched = !!tappedState?.failedAt && !!value && value.askedAt >= tappedState.failedAt;
  const followState: FollowState =
    tappedState?.subjectKey === subjectKey && !isRefetched
      ? tappedState
      : {
          subjectKey,
          isFollowing: !!storedFollow,
          preferences: storedFollow ?? followDefaults(followSubject.isSport),
        };

  return {
    isReading: state === 'loading' && !value,
    isFollowing: followState.isFollowing,
    preferences: followState.preferences,
    async toggle() {
      const isFollowing = !followState.isFollowing;
      // If the settings couldn't be read, don't send any, so that the stored settings remain.
      const preferences = state === 'error' && !tappedState ? {} : followState.preferences;
      const isStored = await change({
        apply: () => setTappedState({ subjectKey, isFollowing, preferences: followState.preferences }),
        write: () =>
          isFollowing
            ? EventFollows.save(followSubject, preferences, teamId)
            : EventFollows.remove(followSubject),
        undo: () => setTappedState({ ...followState, failedAt: Date.now() }),
        message: isFollowing ? 'Could not follow. Try again.' : 'Could not unfollow. Try again.',
      });
      // The change may have been stored although its response was lost.
      if (!isStored) reload();
      return isStored;
    },
    /** Returns whether the settings were stored. */
    async save(preferences: FollowPreferences) {
      const isStored = await EventFollows.save(followSubject, preferences);
      if (isStored) setTappedState({ subjectKey, isFollowing: true, preferences });
      return isStored;
    },
  };
}

export type EventFollowState = ReturnType<typeof useEventFollow>;
