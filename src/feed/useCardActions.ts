import { tell } from '../core/tell';
import { haptics } from '../device/haptics';
import type { CardEvent } from '../eventkit/card/props';
import { followHost, react, save, share, vibe } from '../eventkit/deeds';
import { useRoles } from '../theme';
import { REACTION_LIST } from '../ui/reactions';
import { cardState } from './cardState';
import { REACTION_FLASH_COLORS } from './reactionFlash';
import type { useJourney } from './useJourney';

const FLASH_MS = 600;

/** What a viewer does to an event of the feed, and how its card answers. */
export function useCardActions(userId: string | null, journey: ReturnType<typeof useJourney>) {
  const roles = useRoles();
  return {
    onVibe: (eventId: string) => void vibe(eventId, userId),
    onBookmark: (eventId: string) => void save(eventId, userId),
    onFollow: (hostId: string) => void followHost(hostId, userId),
    onShare: (event: CardEvent) => void share(event),

    onReact(eventId: string, key: string) {
      const shown = react(eventId, userId, key);
      if (!userId) return;
      cardState.change(eventId, { openSection: null });
      if (!REACTION_LIST.some((one) => one.key === shown)) return;
      cardState.change(eventId, { flashColor: REACTION_FLASH_COLORS[key] ?? roles.primary });
      setTimeout(() => cardState.change(eventId, { flashColor: null }), FLASH_MS);
    },

    onToggleRoute(event: CardEvent) {
      if (!journey.toggle(event)) return tell('Removed from your journey');
      tell('Added to your journey 📍', 'success');
      haptics.success();
    },
  };
}
