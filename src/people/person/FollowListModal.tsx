/*
 * Shows either side of a person's follows in the shared people sheet. The mode selects both the
 * request and the texts, and the user's own lists have more personal wording.
 */
import { groupThousands } from '../../core/text/numbers';
import { usePages } from '../../data/kit/usePages';
import { FOLLOWS_PAGE_SIZE, UserManager } from '../../data/people/userManager';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { EmptyState } from '../../ui/EmptyState';
import { PeopleSheet, type PeopleSheetPerson } from './PeopleSheet';

const OWN_LIST_TEXTS = {
  followers: {
    title: 'Your Crew',
    empty: 'No followers yet — post Zuzez and show up, your crew will find you.',
  },
  following: {
    title: 'Following',
    empty: "You aren't following anyone yet. Follow hosts you rate to see their drops first.",
  },
};
const OTHERS_LIST_TEXTS = {
  followers: { title: 'Followers', empty: '' },
  following: { title: 'Following', empty: '' },
};

/** Followers of a person, or the people they follow. */
export default function FollowListModal({ userId, mode, total, onClose }: ScreenProps<'followList'>) {
  // When nobody is signed in, the left side is undefined and the neutral texts are used.
  const isOwn = useAuth().user?.id === userId;
  // Mode and user are both in the key, so followers and following of one person are kept apart.
  const list = usePages<PeopleSheetPerson>(
    `${mode} ${userId}`,
    ({ from }) => UserManager.getFollowList(userId, mode, from),
    { size: FOLLOWS_PAGE_SIZE, maxRows: FOLLOWS_PAGE_SIZE },
  );
  const texts = (isOwn ? OWN_LIST_TEXTS : OTHERS_LIST_TEXTS)[mode];
  // Without a known total, the loaded rows are counted: 50 rows with more to come give "50+". The
  // title shows this only once the list is ready, so no early zero appears.
  const count = total === undefined ? `${list.rows.length}${list.hasMore ? '+' : ''}` : groupThousands(total);
  return (
    <PeopleSheet
      title={list.state === 'ready' ? `${texts.title} · ${count}` : texts.title}
      people={list.rows}
      state={list.state}
      empty={<EmptyState icon="users" title="Nobody here yet" message={texts.empty} />}
      // They aren't counted either.
      note="Hidden people appear only in the lists of friends they follow back."
      onRetry={list.reload}
      onMore={list.more}
      onClose={onClose}
    />
  );
}
