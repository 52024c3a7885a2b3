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
  const [position, setPosition] = useState({ personId: startWith, index: 0 });
  /** Stories by person; null if they couldn't be read. */
  const [storiesByPerson, setStoriesByPerson] = useState<Record<string, Story[] | null>>({});
  const viewedPersonIds = useRef(new Set<string>());

  const personIndex = people.findIndex(({ id }) => id === position.personId);
  const stories = storiesByPerson[position.personId];

  const load = async (personId: string) => {
    const read = await readStories(personId);
    setStoriesByPerson((now) => ({ ...now, [personId]: read ?? null }));
  };
  const loadStories = useEffectEvent(async () => {
    if (!stories) await load(position.personId);
    const following = people[personIndex + 1]?.id;
    if (following && !storiesByPerson[following]) await load(following);
  });
  useEffect(() => void loadStories(), [position.personId]);

  const openStoriesOf = (personId: string) => setPosition({ personId, index: 0 });
  const handleStories = useEffectEvent(() => {
    if (!stories) return;
    if (stories.length) {
      if (!userId || viewedPersonIds.current.has(position.personId)) return;
      viewedPersonIds.current.add(position.personId);
      return markStoriesViewed(userId, position.personId, stories);
    }
    // The stories have expired or were deleted, so refetch the list of people with stories.
    if (userId) void readStoryRings(userId);
    const otherPeople = people.filter(({ id }) => id !== position.personId);
    setPeople(otherPeople);
    if (otherPeople[personIndex]) return openStoriesOf(otherPeople[personIndex].id);
    if (!viewedPersonIds.current.size) showToast('This story is no longer there.');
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
    index: position.index,
    story: stories?.[position.index],
    isUnread: stories === null,
    retry() {
      setStoriesByPerson(({ [position.personId]: _, ...otherStories }) => otherStories);
      void load(position.personId);
    },
    /** Removes a deleted story and shows the next one. */
    removeStory(storyId: string) {
      const otherPeople = stories?.filter(({ id }) => id !== storyId) ?? [];
      setStoriesByPerson((now) => ({ ...now, [position.personId]: otherPeople }));
      setPosition({ ...position, index: Math.max(0, Math.min(position.index, otherPeople.length - 1)) });
      if (userId && otherPeople.length) void readStoryRings(userId);
    },
    next() {
      const following = people[personIndex + 1];
      if (stories && position.index + 1 < stories.length)
        setPosition({ ...position, index: position.index + 1 });
      else if (following) openStoriesOf(following.id);
      else onClose();
    },
    previous() {
      const previousPerson = people[personIndex - 1];
      if (position.index > 0) setPosition({ ...position, index: position.index - 1 });
      else if (previousPerson) openStoriesOf(previousPerson.id);
    },
  };
}
