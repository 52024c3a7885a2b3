import { useOptimisticWrite } from '../core/hooks/useOptimisticWrite';
import { showToast } from '../core/toast';
import type { PagedList } from '../data/kit/usePages';
import { blockPerson } from '../data/people/blockOutbox';
import { deleteReel } from '../data/reels/ownReels';
import { REEL_REPORT_REASONS, type ReelReportReason, reportReel } from '../data/reels/reelReports';
import type { Reel } from '../data/reels/reelsRepository';
import { openConversation } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import { showConfirm, showMenu } from '../ui/overlay/prompts';
import { shareReel } from './useReelActions';

const PLAYBACK_CONTROLS_ITEM = { key: 'controls', label: 'Playback controls', icon: 'sliders' };

interface ReelMenuOptions {
  pages: PagedList<Reel>;
  openSettings: () => void;
  editCaption: (reel: Reel) => void;
}

export function useReelMenu({ pages, openSettings, editCaption }: ReelMenuOptions) {
  const userId = useAuth().user?.id;
  const change = useOptimisticWrite();

  async function remove({ id }: Reel) {
    const isConfirmed = await showConfirm({
      title: 'Delete Reel',
      message: 'This will permanently remove your reel. This cannot be undone.',
      action: 'Delete',
      danger: true,
    });
    if (!isConfirmed) return;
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
    const action = await showMenu({
      title: 'Manage Reel',
      items: [
        { key: 'edit', label: 'Edit Caption', caption: 'Update caption and hashtags', icon: 'edit-2' },
        { key: 'share', label: 'Share Reel', caption: 'Send to friends or other platforms', icon: 'send' },
        PLAYBACK_CONTROLS_ITEM,
        {
          key: 'delete',
          label: 'Delete Reel',
          caption: 'Permanently remove this reel',
          icon: 'trash-2',
          danger: true,
        },
      ],
    });
    if (action === 'edit') editCaption(reel);
    if (action === 'share') void shareReel(reel);
    if (action === 'controls') openSettings();
    if (action === 'delete') void remove(reel);
  }

  /**
   * Opens the report menu. Authors in ghost mode can't be blocked here, because the block list would reveal
   * their name.
   */
  async function report({ id, profiles }: Reel) {
    if (!userId) return;
    const isKnown = profiles?.identity_mode === 'public';
    const reason = await showMenu({
      title: 'Report Reel',
      message: 'Why are you reporting this?',
      items: [
        ...REEL_REPORT_REASONS,
        ...(isKnown ? [{ key: 'block', label: `Block @${profiles.username || 'user'}`, danger: true }] : []),
      ],
    });
    if (!reason) return;
    if (reason !== 'block') {
      const isStored = await reportReel(id, userId, reason as ReelReportReason);
      if (isStored) showToast('Thanks. Report submitted.', 'success');
      else showToast('Could not submit report. Try again.', 'error');
    } else if (profiles && (await blockPerson(userId, profiles.id, profiles.username))) {
      showToast('Blocked. You will no longer see their content.', 'success');
    }
  }

  return async (reel: Reel) => {
    const { profiles } = reel;
    if (profiles?.is_mine) return manage(reel);
    if (!userId) return openSettings();
    const action = await showMenu({
      title: `@${profiles?.username || 'Raroz'}`,
      items: [
        PLAYBACK_CONTROLS_ITEM,
        ...(profiles?.identity_mode === 'public' ? [{ key: 'message', label: 'Message', icon: 'mail' }] : []),
        { key: 'report', label: 'Report or block', icon: 'flag' },
      ],
    });
    if (action === 'controls') openSettings();
    if (action === 'message' && profiles) openConversation(profiles);
    if (action === 'report') void report(reel);
  };
}
