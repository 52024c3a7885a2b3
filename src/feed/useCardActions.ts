import { useEffect } from 'react';
import { showToast } from '../core/toast';
import { runWhenIdle } from '../core/whenIdle';
import { haptics } from '../device/haptics';
import type { CardEvent } from '../eventkit/card/props';
import { useColors } from '../theme';
import { showLoadError } from '../ui/lazyComponent';
import { REACTION_LIST } from '../ui/reactions';
import { cardStateStore } from './cardStateStore';
import { REACTION_FLASH_COLORS } from './reactionFlash';
import type { useJourney } from './useJourney';

const FLASH_MS = 600;
const TIMEOUT_MS = 3000;

const loadEventActions = () => import('../eventkit/eventActions');

/** Runs a card action. The code is preloaded after the first cards, so only a very early tap has to wait. */
const withEventActions = (act: (actions: Awaited<ReturnType<typeof loadEventActions>>) => void) =>
  void loadEventActions().then(act, showLoadError);

/** Returns the handlers for actions on event cards, and their visual feedback. */
export function useCardActions(userId: string | null, journey: ReturnType<typeof useJourney>) {
  const colors = useColors();
  useEffect(() => runWhenIdle(() => void loadEventActions().catch(() => {}), TIMEOUT_MS), []);

  return {
    onVibe: (eventId: string) => withEventActions(({ vibe }) => void vibe(eventId, userId)),
    onBookmark: (eventId: string) => withEventActions(({ save }) => void save(eventId, userId)),
    onFollow: (hostId: string) =>
      withEventActions(({ toggleFollowHost }) => void toggleFollowHost(hostId, userId)),
    onShare: (event: CardEvent) => withEventActions(({ shareEvent: share }) => void share(event)),

    onReact: (eventId: string, key: string) =>
      withEventActions(({ toggleReaction }) => {
        const currentReaction = toggleReaction(eventId, userId, key);
        if (!userId) return;
        cardStateStore.change(eventId, { openSection: null });
        if (!REACTION_LIST.some((reaction) => reaction.key === currentReaction)) return;
        cardStateStore.change(eventId, { flashColor: REACTION_FLASH_COLORS[key] ?? colors.primary });
        setTimeout(() => cardStateStore.change(eventId, { flashColor: null }), FLASH_MS);
      }),

    onToggleRoute(event: CardEvent) {
      if (!journey.toggle(event)) return showToast('Removed from your journey');
      showToast('Added to your journey 📍', 'success');
      haptics.success();
    },
  };
}
