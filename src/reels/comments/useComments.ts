import { useEffect, useEffectEvent, useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { storage } from '../../core/store/storage';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MOST, tooLong } from '../../core/text/limits';
import { ReelsObservers } from '../../data/kit/observers';
import { usePages } from '../../data/kit/usePages';
import { ownCard } from '../../data/people/personCard';
import { type ReelComment, ReelComments } from '../../data/reels/reelComments';
import { ReelsRepository } from '../../data/reels/reelsRepository';
import { openWrittenMenu } from '../../eventkit/writtenMenu';
import { openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';

const NOTHING = { text: '', id: '' };

const more = (count: number) => count + 1;
const fewer = (count: number) => count - 1;

/** What is said of a reel, and what the viewer adds to it. `onCount` hears how each that comes or goes changes their number. */
export function useComments(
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
  // On a page that lies over them.
  const onBlock = useEffectEvent(pages.reload);
  useEffect(() => ReelsObservers.subscribe('user_block_changed', () => onBlock()), []);
  // The reel's own number is as old as its list, and counts those that this viewer never sees.
  const seen = pages.state === 'ready' && !pages.hasMore ? pages.rows.length : null;
  const tellSeen = useEffectEvent((count: number) => onCount(() => count));
  useEffect(() => {
    if (seen !== null) tellSeen(seen);
  }, [seen]);
  const change = useOptimistic();
  /** With the id under which it may have arrived, when it came back unsent. */
  const [written, setWritten] = useState(NOTHING);
  const [isSending, startSending, endSending] = useBusy();
  const { text } = written;
  const draft = `draft:comment:${reelId}:${userId}`;
  useDraft(
    userId && draft,
    () => written,
    (kept) => setWritten((now) => (now.text ? now : { ...NOTHING, ...kept })),
  );

  const send = async () => {
    const body = text.trim();
    const excess = tooLong(body, MOST['reel_comments.body']);
    if (excess) return tell(`Your comment is ${excess}.`, 'error');
    if (!body || !userId || !startSending()) return;
    const id = written.id || newId();
    setWritten(NOTHING);
    pages.addNew({
      id,
      body,
      like_count: 0,
      is_liked: false,
      created_at: new Date().toISOString(),
      profiles: ownCard(userId, profile),
    });
    onCount(more);
    const { isStored, reason } = await ReelComments.add({ id, reel_id: reelId, body });
    endSending();
    if (isStored) return;
    pages.remove(id);
    onCount(fewer);
    // Whoever has closed the comments by now finds it there the next time.
    void storage.setJson(draft, { text: body, id });
    // What was typed meanwhile stays behind it.
    setWritten((now) => (now.text ? { text: `${body}\n${now.text}`, id: '' } : { text: body, id }));
    if (reason) return tell(`Couldn't post: ${reason}`, 'error');
    const found = await ReelsRepository.getReels([reelId]);
    const isGone = found?.length === 0;
    tell(isGone ? 'This reel is no longer here.' : "Couldn't post your comment — try again.", 'error');
  };

  return {
    pages,
    text,
    isSending,
    type: (next: string) => setWritten({ text: next, id: '' }),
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
      void openWrittenMenu({
        kind: 'comment',
        id,
        userId,
        isMine: !!profiles?.is_mine,
        isHost,
        onGone() {
          pages.remove(id);
          onCount(fewer);
        },
      }),
  };
}
