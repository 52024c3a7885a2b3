import { useEffect, useEffectEvent, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { FOLLOWS_PAGE, UserManager } from '../../data/people/userManager';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { EmptyState } from '../../ui/EmptyState';
import type { LoadState } from '../../ui/ListStates';
import { type ListedPerson, PeopleSheet } from './PeopleSheet';

const OWN = {
  followers: {
    title: 'Your Crew',
    empty: 'No followers yet — post Zuzez and show up, your crew will find you.',
  },
  following: {
    title: 'Following',
    empty: "You aren't following anyone yet. Follow hosts you rate to see their drops first.",
  },
};
const OTHERS = {
  followers: { title: 'FOLLOWERS', empty: '' },
  following: { title: 'FOLLOWING', empty: '' },
};

interface Held {
  people?: ListedPerson[];
  state: LoadState;
  /** Rows read so far; whoever came twice is shown once. */
  read: number;
  isWhole: boolean;
}

/** Who follows somebody, or is followed by them. */
export default function FollowListModal({ userId, mode, onClose }: DoorProps<'followList'>) {
  const isOwn = useAuth().user?.id === userId;
  const [{ people, state, read, isWhole }, setHeld] = useState<Held>({
    state: 'loading',
    read: 0,
    isWhole: false,
  });
  const start = useLatest();

  const load = async (from: number) => {
    const isLatest = start();
    setHeld((now) => ({ ...now, people: from ? now.people : undefined, state: 'loading' }));
    const rows = await UserManager.getFollowList(userId, mode, from);
    if (!isLatest()) return;
    setHeld((now) => {
      if (!rows) return { ...now, state: 'error' };
      const known = from ? (now.people ?? []) : [];
      const ids = new Set(known.map(({ id }) => id));
      return {
        people: [...known, ...rows.filter(({ id }) => !ids.has(id))],
        state: 'ready',
        read: from + rows.length,
        isWhole: rows.length < FOLLOWS_PAGE,
      };
    });
  };
  const onSubject = useEffectEvent(() => load(0));
  useEffect(() => void onSubject(), [userId, mode]);

  const words = (isOwn ? OWN : OTHERS)[mode];
  return (
    <PeopleSheet
      title={words.title}
      people={people}
      state={state}
      empty={<EmptyState icon="users" title="Nobody here yet" message={words.empty} />}
      onRetry={() => void load(read)}
      onMore={() => {
        if (state === 'ready' && !isWhole) void load(read);
      }}
      onClose={onClose}
    />
  );
}
