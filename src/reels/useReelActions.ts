import { APP_WEB_URL } from '../core/settings/settings';
import { showToast } from '../core/toast';
import { ReelsObservers } from '../data/kit/observers';
import { UserManager } from '../data/people/userManager';
import { type Reel, ReelsRepository } from '../data/reels/reelsRepository';
import { haptics } from '../device/haptics';
import { openEventById } from '../shell/openEventById';
import { openProfile, openSignIn } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { shareOrCopy } from '../ui/shareOrCopy';

export function shareReel({ id, profiles }: Reel) {
  const message = profiles?.is_mine
    ? 'Check out my reel on Dav Orozo!'
    : `Check out @${profiles?.username || 'Raroz'}'s reel on Dav Orozo!`;
  return shareOrCopy({ message: `${message} ${APP_WEB_URL}/?reel=${id}` });
}

/** Keys of pending requests. Another tap is ignored meanwhile, as it would undo the first. */
const pendingActions = new Set<string>();

async function runOnce(key: string, write: () => Promise<boolean>) {
  if (pendingActions.has(key)) return true;
  pendingActions.add(key);
  const isStored = await write();
  pendingActions.delete(key);
  return isStored;
}

async function showActionError(what: string, reelId: string) {
  const isGone = (await ReelsRepository.getReels([reelId]))?.length === 0;
  if (isGone) showToast('This reel is no longer there.');
  else showToast(`Could not ${what}. Check your connection and try again.`, 'error');
}

/**
 * The viewer's actions on reels. Each change shows at once on all screens and is reverted if the request
 * fails.
 */
export function useReelActions() {
  const userId = useAuth().user?.id;
  return {
    async like({ id, _liked }: Reel) {
      if (!userId) return void openSignIn();
      if (!_liked) haptics.light();
      const change = { reelId: id, userId, isLiked: !_liked };
      if (!(await runOnce(`like ${id}`, () => ReelsRepository.toggleLike(change))))
        await showActionError('save your like', id);
    },

    async save({ id, _saved }: Reel) {
      if (!userId) return void openSignIn();
      if (!_saved) haptics.success();
      const change = { reelId: id, userId, isSaved: !_saved };
      if (!(await runOnce(`save ${id}`, () => ReelsRepository.toggleSave(change))))
        await showActionError('save this reel', id);
    },

    async follow({ user_id, _following }: Reel) {
      if (!userId) return void openSignIn();
      const emitFollowChange = (isFollowing: boolean) =>
        ReelsObservers.notify('user_follow_changed', { userId: user_id, isFollowing });
      emitFollowChange(!_following);
      try {
        await (_following ? UserManager.unfollow : UserManager.follow)(userId, user_id);
      } catch (error) {
        emitFollowChange(_following);
        showToast(
          error instanceof Error ? error.message : 'Could not save follow — check your connection.',
          'error',
        );
      }
    },

    share: (reel: Reel) => void shareReel(reel),

    openProfile({ profiles }: Reel) {
      if (profiles?.identity_mode === 'public') openProfile(profiles.id, profiles);
    },

    openEvent: ({ event_id }: Reel) => void (event_id && openEventById(event_id)),
  };
}
