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
  subject: string;
  isFollowing: boolean;
  preferences: FollowPreferences;
  /** When a change failed. Later responses replace the local state. */
  failedAt?: number;
}

/**
 * Returns whether the viewer follows an event and their notification settings, with functions to change them.
 */
export function useEventFollow({ teamId, ...followed }: FollowSubject) {
  const subject = Object.values(followed).join(' ');
  const { state, value, reload } = useRead(subject, async () => {
    const askedAt = Date.now();
    const storedFollow = await EventFollows.read(followed);
    return storedFollow === undefined ? undefined : { stored: storedFollow, askedAt };
  });
  const [tapped, setTapped] = useState<FollowState | null>(null);
  const change = useOptimisticWrite();

  const storedFollow = value?.stored;
  const isRead = !!tapped?.failedAt && !!value && value.askedAt >= tapped.failedAt;
  const followState: FollowState =
    tapped?.subject === subject && !isRead
      ? tapped
      : {
          subject,
          isFollowing: !!storedFollow,
          preferences: storedFollow ?? followDefaults(followed.isSport),
        };

  return {
    isReading: state === 'loading' && !value,
    isFollowing: followState.isFollowing,
    preferences: followState.preferences,
    async toggle() {
      const isFollowing = !followState.isFollowing;
      // If the settings couldn't be read, send none, so that the stored ones remain.
      const preferences = state === 'error' && !tapped ? {} : followState.preferences;
      const isStored = await change({
        apply: () => setTapped({ subject, isFollowing, preferences: followState.preferences }),
        write: () =>
          isFollowing ? EventFollows.save(followed, preferences, teamId) : EventFollows.remove(followed),
        undo: () => setTapped({ ...followState, failedAt: Date.now() }),
        message: isFollowing ? 'Could not follow. Try again.' : 'Could not unfollow. Try again.',
      });
      // The change may have been stored although its response was lost.
      if (!isStored) reload();
      return isStored;
    },
    /** Returns whether the settings were stored. */
    async save(preferences: FollowPreferences) {
      const isStored = await EventFollows.save(followed, preferences);
      if (isStored) setTapped({ subject, isFollowing: true, preferences });
      return isStored;
    },
  };
}

export type EventFollow = ReturnType<typeof useEventFollow>;
