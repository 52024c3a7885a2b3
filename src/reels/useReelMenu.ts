import { useOptimistic } from '../core/hooks/useOptimistic';
import { tell } from '../core/tell';
import type { Pages } from '../data/kit/usePages';
import { blockPerson } from '../data/people/newBlocks';
import { deleteReel } from '../data/reels/ownReels';
import { REEL_COMPLAINTS, type ReelComplaint, reportReel } from '../data/reels/reelReports';
import type { Reel } from '../data/reels/reelsRepository';
import { openConversation } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import { chooseFrom, confirm } from '../ui/overlay/ask';
import { shareReel } from './useReelDeeds';

const CONTROLS = { key: 'controls', label: 'Playback controls', icon: 'sliders' };

interface ReelMenuOptions {
  pages: Pages<Reel>;
  openSettings: () => void;
  editCaption: (reel: Reel) => void;
}

/** What stands behind the three dots of a reel. */
export function useReelMenu({ pages, openSettings, editCaption }: ReelMenuOptions) {
  const userId = useAuth().user?.id;
  const change = useOptimistic();

  async function remove({ id }: Reel) {
    const isSure = await confirm({
      title: 'Delete Reel',
      message: 'This will permanently remove your reel. This cannot be undone.',
      action: 'Delete',
      danger: true,
    });
    if (!isSure) return;
    let show = () => {};
    void change({
      key: id,
      apply: () => {
        show = pages.hide(id);
      },
      write: () => deleteReel(id),
      undo: () => show(),
      message: 'This reel could not be deleted. Try again.',
    });
  }

  async function manage(reel: Reel) {
    const deed = await chooseFrom({
      title: 'Manage Reel',
      items: [
        { key: 'edit', label: 'Edit Caption', caption: 'Update caption and hashtags', icon: 'edit-2' },
        { key: 'share', label: 'Share Reel', caption: 'Send to friends or other platforms', icon: 'send' },
        CONTROLS,
        {
          key: 'delete',
          label: 'Delete Reel',
          caption: 'Permanently remove this reel',
          icon: 'trash-2',
          danger: true,
        },
      ],
    });
    if (deed === 'edit') editCaption(reel);
    if (deed === 'share') void shareReel(reel);
    if (deed === 'controls') openSettings();
    if (deed === 'delete') void remove(reel);
  }

  /** Whoever hides can't be blocked from here: that would tell who it is. */
  async function report({ id, profiles }: Reel) {
    if (!userId) return;
    const isKnown = profiles?.identity_mode === 'public';
    const reason = await chooseFrom({
      title: 'Report Reel',
      message: 'Why are you reporting this?',
      items: [
        ...REEL_COMPLAINTS,
        ...(isKnown ? [{ key: 'block', label: `Block @${profiles.username || 'user'}`, danger: true }] : []),
      ],
    });
    if (!reason) return;
    if (reason !== 'block') {
      const isStored = await reportReel(id, userId, reason as ReelComplaint);
      if (isStored) tell('Thanks. Report submitted.', 'success');
      else tell('Could not submit report. Try again.', 'error');
    } else if (profiles && (await blockPerson(userId, profiles.id, profiles.username))) {
      tell('Blocked. You will no longer see their content.', 'success');
    }
  }

  return async (reel: Reel) => {
    const { profiles } = reel;
    if (profiles?.is_mine) return manage(reel);
    if (!userId) return openSettings();
    const deed = await chooseFrom({
      title: `@${profiles?.username || 'Raroz'}`,
      items: [
        CONTROLS,
        ...(profiles?.identity_mode === 'public' ? [{ key: 'message', label: 'Message', icon: 'mail' }] : []),
        { key: 'report', label: 'Report or block', icon: 'flag' },
      ],
    });
    if (deed === 'controls') openSettings();
    if (deed === 'message' && profiles) openConversation(profiles);
    if (deed === 'report') void report(reel);
  };
}
