import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { showToast } from '../../core/toast';
import { ReelsObservers } from '../../data/kit/observers';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { markStoriesViewed, readStories, readStoryRings, type Story } from './stories';

/**
 * Navigates through the stories of one person after the other. Tracks the position by person, since the list
 * can change.
 */
export function useStoryNavigation({ people: initialPeople, startWith, onClose }: ScreenProps<'stories'>) {
  const userId = useAuth().user?.id ?? null;
  const [people, setPeople] = useState(initialPeople);
  const [at, setAt] = useState({ personId: startWith, index: 0 });
  /** Stories by person; null if they couldn't be read. */
  const [storiesByPerson, setStoriesByPerson] = useState<Record<string, Story[] | null>>({});
  const marked = useRef(new Set<string>());

  const personIndex = people.findIndex(({ id }) => id === at.personId);
  const stories = storiesByPerson[at.personId];

  const load = async (personId: string) => {
    const read = await readStories(personId);
    setStoriesByPerson((now) => ({ ...now, [personId]: read ?? null }));
  };
  const loadStories = useEffectEvent(async () => {
    if (!stories) await load(at.personId);
    const following = people[personIndex + 1]?.id;
    if (following && !storiesByPerson[following]) await load(following);
  });
  useEffect(() => void loadStories(), [at.personId]);

  const goTo = (personId: string) => setAt({ personId, index: 0 });
  const handleStories = useEffectEvent(() => {
    if (!stories) return;
    if (stories.length) {
      if (!userId || marked.current.has(at.personId)) return;
      marked.current.add(at.personId);
      return markStoriesViewed(userId, at.personId, stories);
    }
    // The stories have expired or were deleted, so update the row.
    if (userId) void readStoryRings(userId);
    const rest = people.filter(({ id }) => id !== at.personId);
    setPeople(rest);
    if (rest[personIndex]) return goTo(rest[personIndex].id);
    if (!marked.current.size) showToast('This story is no longer there.');
    onClose();
  });
  useEffect(() => handleStories(), [stories]);
  // The user may block the author on their profile, which opens on top of the story.
  useEffect(
    () =>
      ReelsObservers.subscribe('user_block_changed', ({ userId: person, isBlocked }) => {
        if (isBlocked) setStoriesByPerson((now) => ({ ...now, [person]: [] }));
      }),
    [],
  );

  return {
    userId,
    person: people[personIndex],
    stories: stories ?? [],
    index: at.index,
    story: stories?.[at.index],
    isUnread: stories === null,
    retry() {
      setStoriesByPerson(({ [at.personId]: _, ...otherStories }) => otherStories);
      void load(at.personId);
    },
    /** Removes a deleted story and shows the next one. */
    drop(storyId: string) {
      const rest = stories?.filter(({ id }) => id !== storyId) ?? [];
      setStoriesByPerson((now) => ({ ...now, [at.personId]: rest }));
      setAt({ ...at, index: Math.max(0, Math.min(at.index, rest.length - 1)) });
      if (userId && rest.length) void readStoryRings(userId);
    },
    next() {
      const following = people[personIndex + 1];
      if (stories && at.index + 1 < stories.length) setAt({ ...at, index: at.index + 1 });
      else if (following) goTo(following.id);
      else onClose();
    },
    previous() {
      const before = people[personIndex - 1];
      if (at.index > 0) setAt({ ...at, index: at.index - 1 });
      else if (before) goTo(before.id);
    },
  };
}
