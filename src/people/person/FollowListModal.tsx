import { grouped } from '../../core/text/grouped';
import { usePages } from '../../data/kit/usePages';
import { useRead } from '../../data/kit/useRead';
import { FOLLOWS_PAGE, UserManager } from '../../data/people/userManager';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { EmptyState } from '../../ui/EmptyState';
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
  followers: { title: 'Followers', empty: '' },
  following: { title: 'Following', empty: '' },
};

/** Whoever hides is counted beside the name, and listed for friends alone. */
function NobodyListed({
  userId,
  mode,
  empty,
}: Pick<DoorProps<'followList'>, 'userId' | 'mode'> & { empty: string }) {
  const ties = useRead(userId, () => UserManager.getTies(userId));
  if (ties.state === 'loading') return null;
  if (ties.value?.[mode])
    return (
      <EmptyState
        icon="users"
        title="Nobody to show"
        message="Whoever is hiding stands only in the lists of friends they follow back."
      />
    );
  return <EmptyState icon="users" title="Nobody here yet" message={empty} />;
}

/** Who follows somebody, or is followed by them. */
export default function FollowListModal({ userId, mode, total, onClose }: DoorProps<'followList'>) {
  const isOwn = useAuth().user?.id === userId;
  const list = usePages<ListedPerson>(
    `${mode} ${userId}`,
    ({ from }) => UserManager.getFollowList(userId, mode, from),
    { size: FOLLOWS_PAGE, most: FOLLOWS_PAGE },
  );
  const words = (isOwn ? OWN : OTHERS)[mode];
  const count = total === undefined ? `${list.rows.length}${list.hasMore ? '+' : ''}` : grouped(total);
  return (
    <PeopleSheet
      title={list.state === 'ready' ? `${words.title} · ${count}` : words.title}
      people={list.rows}
      state={list.state}
      empty={<NobodyListed userId={userId} mode={mode} empty={words.empty} />}
      onRetry={list.reload}
      onMore={list.more}
      onClose={onClose}
    />
  );
}
