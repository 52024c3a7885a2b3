import { track } from '../core/backend/usage';
import { useOptimistic } from '../core/hooks/useOptimistic';
import { tell } from '../core/tell';
import { buildShareText } from '../core/text/shareText';
import { BookmarkManager } from '../data/events/bookmarkManager';
import { EventReactions } from '../data/events/eventReactions';
import { VibeManager } from '../data/events/vibeManager';
import { UserManager } from '../data/people/userManager';
import { ReelsObservers } from '../data/reels/reelsObservers';
import { copyText } from '../device/clipboard';
import { haptics } from '../device/haptics';
import { share } from '../device/share';
import type { CardEvent } from '../eventkit/card/props';
import { useRoles } from '../theme';
import { REACTION_LIST } from '../ui/reactions';
import { REACTION_FLASH_COLORS } from './reactionFlash';
import type { Feed } from './useFeed';
import type { useJourney } from './useJourney';

const FLASH_MS = 600;
const OWN_EVENT = "You can't vibe your own event";

/** What a viewer does to an event of the feed: shown at once, stored behind, taken back when that fails. */
export function useCardActions(
  { userId, marks, follows, patch, find }: Feed,
  journey: ReturnType<typeof useJourney>,
  onAuthRequired: () => void,
) {
  const change = useOptimistic();
  const roles = useRoles();

  const handleVibe = (eventId: string) => {
    if (!userId) return onAuthRequired();
    const { isVibed: was } = marks.get(eventId);
    const authorId = find(eventId)?.author_id ?? null;
    if (!was && authorId === userId) return tell(OWN_EVENT);
    haptics.medium();
    const show = (isVibed: boolean) => {
      marks.touch(eventId);
      marks.change(eventId, { isVibed });
      const step = isVibed ? 1 : -1;
      patch(eventId, ({ vibe_count }) => ({ vibe_count: Math.max(0, (vibe_count || 0) + step) }));
    };
    void change({
      key: `vibe:${eventId}`,
      apply: () => show(!was),
      undo: () => show(was),
      async write() {
        const stored = was
          ? await VibeManager.removeVibe(eventId, userId)
          : await VibeManager.sendVibe(eventId, userId, authorId);
        if (stored === 'self') throw new Error(OWN_EVENT);
        if (!stored) throw new Error(was ? 'Failed to remove vibe' : 'Failed to send vibe — try again');
        return stored;
      },
    });
  };

  const handleReact = (eventId: string, key: string) => {
    if (!userId) return onAuthRequired();
    const { userReaction: was } = marks.get(eventId);
    const next = was === key ? null : key;
    const show = (userReaction: string | null) => {
      marks.touch(eventId);
      marks.change(eventId, { userReaction });
    };
    marks.change(eventId, { openSection: null });
    const reaction = next && REACTION_LIST.find((one) => one.key === next);
    if (reaction) {
      tell(`Reacted ${reaction.emoji}`);
      marks.change(eventId, { flashColor: REACTION_FLASH_COLORS[key] ?? roles.primary });
      setTimeout(() => marks.change(eventId, { flashColor: null }), FLASH_MS);
    }
    void change({
      key: `react:${eventId}`,
      apply: () => show(next),
      undo: () => show(was),
      write: () => EventReactions.set(eventId, userId, next),
      message: 'Your reaction was not saved. Try again.',
    });
  };

  const handleBookmark = (eventId: string) => {
    if (!userId) return onAuthRequired();
    haptics.select();
    const { isSaved: was } = marks.get(eventId);
    const show = (isSaved: boolean) => {
      marks.touch(eventId);
      marks.change(eventId, { isSaved });
    };
    void change({
      key: `save:${eventId}`,
      apply: () => show(!was),
      undo: () => show(was),
      write: async () => (await BookmarkManager.toggle(eventId, userId, was)) !== was,
      message: 'Failed to update bookmark',
    }).then((stored) => {
      if (stored) tell(was ? 'Removed from bookmarks' : 'Added to bookmarks', 'success');
    });
  };

  const handleFollow = (id: string) => {
    if (!userId || !id || id === userId) return;
    const was = follows.get(id);
    const show = (isFollowing: boolean) => {
      marks.touch(id);
      follows.set(id, isFollowing);
    };
    void change({
      key: `follow:${id}`,
      apply: () => show(!was),
      undo: () => show(was),
      write: () => (was ? UserManager.unfollow(userId, id) : UserManager.follow(userId, id)),
    }).then((stored) => {
      if (stored) ReelsObservers.notify('user_follow_changed', { userId: id, isFollowing: !was });
    });
  };

  const handleShare = async (event: CardEvent) => {
    track('share', { eventId: event.id });
    const message = buildShareText(event);
    // Without a share sheet the text is copied: it can be pasted anywhere.
    if ((await share({ message, title: event.title })) !== null) return;
    if (await copyText(message)) tell('Copied. Paste it wherever you want to share it.', 'success');
    else tell('Unable to share this Yolv right now', 'error');
  };

  const handleToggleRoute = (event: CardEvent) => {
    if (!journey.toggle(event)) return tell('Removed from your journey');
    tell('Added to your journey 📍', 'success');
    haptics.success();
  };

  return {
    onVibe: handleVibe,
    onReact: handleReact,
    onBookmark: handleBookmark,
    onFollow: handleFollow,
    onShare: (event: CardEvent) => void handleShare(event),
    onToggleRoute: handleToggleRoute,
  };
}
