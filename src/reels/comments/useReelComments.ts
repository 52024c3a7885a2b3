import { useEffect, useEffectEvent, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { excessLengthText, MAX_LENGTHS } from '../../core/text/limits';
import { showToast } from '../../core/toast';
import { ReelsObservers } from '../../data/kit/observers';
import { usePages } from '../../data/kit/usePages';
import { ownPersonCard } from '../../data/people/personCard';
import { type ReelComment, ReelComments } from '../../data/reels/reelComments';
import { ReelsRepository } from '../../data/reels/reelsRepository';
import { openContentMenu } from '../../eventkit/contentMenu';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';

const EMPTY_COMMENT = { text: '', id: '' };

const increment = (count: number) => count + 1;
const decrement = (count: number) => count - 1;

/** Comments of a reel and the user's own. `onCount` receives each change of their number. */
export function useReelComments(
  reelId: string,
  isHost: boolean,
  onCount: (next: (count: number) => number) => void,
) {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const pages = usePages<ReelComment>(
    `comments ${userId} ${reelId}`,
    ({ size, after }) => ReelComments.read(reelId, size, after),
    { size: 50 },
  );
  // The user may block a commenter on a profile above the comments.
  const onBlock = useEffectEvent(pages.reload);
  useEffect(() => ReelsObservers.subscribe('user_block_changed', () => onBlock()), []);
  // The reel's count is as old as its list and includes comments hidden from this viewer.
  const loadedCount = pages.state === 'ready' && !pages.hasMore ? pages.rows.length : null;
  const reportCount = useEffectEvent((count: number) => onCount(() => count));
  useEffect(() => {
    if (loadedCount !== null) reportCount(loadedCount);
  }, [loadedCount]);
  const change = useOptimisticWrite();
  /** Typed text with the id of an earlier attempt, which may have succeeded. */
  const [input, setInput] = useState(EMPTY_COMMENT);
  const [isSending, startSending, endSending] = useBusy();
  const { text } = input;
  const draft = `draft:comment:${reelId}:${userId}`;
  useDraft(
    userId && draft,
    () => input,
    (draft) => setInput((now) => (now.text ? now : { ...EMPTY_COMMENT, ...draft })),
  );

  const send = async () => {
    const body = text.trim();
    const excess = excessLengthText(body, MAX_LENGTHS['reel_comments.body']);
    if (excess) return showToast(`Your comment is ${excess}.`, 'error');
    if (!body || !userId || !startSending()) return;
    const id = input.id || newId();
    setInput(EMPTY_COMMENT);
    pages.addNew({
      id,
      body,
      like_count: 0,
      is_liked: false,
      created_at: new Date().toISOString(),
      profiles: ownPersonCard(userId, profile),
    });
    onCount(increment);
    const { isStored, reason } = await ReelComments.add({ id, reel_id: reelId, body });
    endSending();
    if (isStored) return;
    pages.remove(id);
    onCount(decrement);
    // Store the unsent text as a draft, in case the comments were closed meanwhile.
    void storage.setJson(draft, { text: body, id });
    // Put the unsent comment before text that was typed meanwhile.
    setInput((now) => (now.text ? { text: `${body}\n${now.text}`, id: '' } : { text: body, id }));
    if (reason) return showToast(`Couldn't post: ${reason}`, 'error');
    const refreshed = await ReelsRepository.getReels([reelId]);
    const isGone = refreshed?.length === 0;
    showToast(isGone ? 'This reel is no longer here.' : "Couldn't post your comment — try again.", 'error');
  };

  return {
    pages,
    text,
    isSending,
    type: (next: string) => setInput({ text: next, id: '' }),
    send: () => void send(),

    like({ id, is_liked, like_count }: ReelComment) {
      if (!userId) return void openSignIn();
      const show = (isOn: boolean, by: number) =>
        pages.change({ id, is_liked: isOn, like_count: Math.max(0, like_count + by) });
      void change({
        key: id,
        apply: () => show(!is_liked, is_liked ? -1 : 1),
        write: () => ReelComments.like(id, userId, !is_liked),
        undo: () => show(is_liked, 0),
        message: 'Could not save your like. Try again.',
      });
    },

    openMenu: ({ id, profiles }: ReelComment) =>
      void openContentMenu({
        kind: 'comment',
        id,
        userId,
        isMine: !!profiles?.is_mine,
        isHost,
        onRemoved() {
          pages.remove(id);
          onCount(decrement);
        },
      }),
  };
}
