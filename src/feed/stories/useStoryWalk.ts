import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { tell } from '../../core/tell';
import { ReelsObservers } from '../../data/kit/observers';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { loadStoryRings, markSeen, readStories, type Story } from './stories';

/**
 * The way through people's stories: through one's from the newest on, then on to the next person's. It knows where it
 * is by the person, whatever happens to the list meanwhile.
 */
export function useStoryWalk({ people: given, startWith, onClose }: DoorProps<'stories'>) {
  const userId = useAuth().user?.id ?? null;
  const [people, setPeople] = useState(given);
  const [at, setAt] = useState({ personId: startWith, index: 0 });
  /** By person; null when they could not be read. */
  const [told, setTold] = useState<Record<string, Story[] | null>>({});
  const marked = useRef(new Set<string>());

  const place = people.findIndex(({ id }) => id === at.personId);
  const stories = told[at.personId];

  const load = async (personId: string) => {
    const read = await readStories(personId);
    setTold((now) => ({ ...now, [personId]: read ?? null }));
  };
  const arrive = useEffectEvent(async () => {
    if (!stories) await load(at.personId);
    const following = people[place + 1]?.id;
    if (following && !told[following]) await load(following);
  });
  useEffect(() => void arrive(), [at.personId]);

  const goTo = (personId: string) => setAt({ personId, index: 0 });
  const look = useEffectEvent(() => {
    if (!stories) return;
    if (stories.length) {
      if (!userId || marked.current.has(at.personId)) return;
      marked.current.add(at.personId);
      return markSeen(userId, at.personId, stories);
    }
    // Over, deleted or out of reach since the row was drawn.
    if (userId) void loadStoryRings(userId);
    const rest = people.filter(({ id }) => id !== at.personId);
    setPeople(rest);
    if (rest[place]) return goTo(rest[place].id);
    if (!marked.current.size) tell('This story is no longer there.');
    onClose();
  });
  useEffect(() => look(), [stories]);
  // On their page, which lies over it.
  useEffect(
    () =>
      ReelsObservers.subscribe('user_block_changed', ({ userId: person, isBlocked }) => {
        if (isBlocked) setTold((now) => ({ ...now, [person]: [] }));
      }),
    [],
  );

  return {
    userId,
    person: people[place],
    stories: stories ?? [],
    index: at.index,
    story: stories?.[at.index],
    isUnread: stories === null,
    retry() {
      setTold(({ [at.personId]: _, ...others }) => others);
      void load(at.personId);
    },
    /** It is no longer there: the next one takes its place. */
    drop(storyId: string) {
      const rest = stories?.filter(({ id }) => id !== storyId) ?? [];
      setTold((now) => ({ ...now, [at.personId]: rest }));
      setAt({ ...at, index: Math.max(0, Math.min(at.index, rest.length - 1)) });
      if (userId && rest.length) void loadStoryRings(userId);
    },
    next() {
      const following = people[place + 1];
      if (stories && at.index + 1 < stories.length) setAt({ ...at, index: at.index + 1 });
      else if (following) goTo(following.id);
      else onClose();
    },
    previous() {
      const before = people[place - 1];
      if (at.index > 0) setAt({ ...at, index: at.index - 1 });
      else if (before) goTo(before.id);
    },
  };
}
