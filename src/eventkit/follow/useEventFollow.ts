import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { EventFollows, type FollowPreferences, followDefaults } from '../../data/events/eventFollows';
import { useRead } from '../../data/kit/useRead';

interface FollowSubject {
  eventId: string;
  userId: string;
  isSport: boolean;
  teamId?: string | null;
}

interface Held {
  subject: string;
  isFollowing: boolean;
  preferences: FollowPreferences;
}

/** Whether the viewer follows one event, and what they want to hear of it. */
export function useEventFollow({ teamId, ...followed }: FollowSubject) {
  const subject = Object.values(followed).join(' ');
  const { state, value } = useRead(subject, () => EventFollows.read(followed));
  const [tapped, setTapped] = useState<Held | null>(null);
  const change = useOptimistic();

  const held: Held =
    tapped?.subject === subject
      ? tapped
      : { subject, isFollowing: !!value, preferences: value ?? followDefaults(followed.isSport) };

  return {
    isReading: state === 'loading',
    isFollowing: held.isFollowing,
    preferences: held.preferences,
    toggle() {
      const isFollowing = !held.isFollowing;
      // What could not be read may be stored: following again leaves it as it is.
      const preferences = state === 'error' && !tapped ? {} : held.preferences;
      return change({
        apply: () => setTapped({ ...held, isFollowing }),
        write: () =>
          isFollowing ? EventFollows.save(followed, preferences, teamId) : EventFollows.remove(followed),
        undo: () => setTapped(held),
        message: isFollowing ? 'Could not follow. Try again.' : 'Could not unfollow. Try again.',
      });
    },
    /** Answers whether they are stored. */
    async save(preferences: FollowPreferences) {
      const isStored = await EventFollows.save(followed, preferences);
      if (isStored) setTapped({ ...held, isFollowing: true, preferences });
      return isStored;
    },
  };
}

export type EventFollow = ReturnType<typeof useEventFollow>;
