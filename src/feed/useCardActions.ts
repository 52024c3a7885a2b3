import { useEffect } from 'react';
import { tell } from '../core/tell';
import { whenIdle } from '../core/whenIdle';
import { haptics } from '../device/haptics';
import type { CardEvent } from '../eventkit/card/props';
import { useRoles } from '../theme';
import { couldNotOpen } from '../ui/lateCode';
import { REACTION_LIST } from '../ui/reactions';
import { cardState } from './cardState';
import { REACTION_FLASH_COLORS } from './reactionFlash';
import type { useJourney } from './useJourney';

const FLASH_MS = 600;
const PATIENCE_MS = 3000;

const fetchDeeds = () => import('../eventkit/deeds');

/** Their code follows the first cards: only a tap in the first moments waits for it. */
const withDeeds = (act: (deeds: Awaited<ReturnType<typeof fetchDeeds>>) => void) =>
  void fetchDeeds().then(act, couldNotOpen);

/** What a viewer does to an event of the feed, and how its card answers. */
export function useCardActions(userId: string | null, journey: ReturnType<typeof useJourney>) {
  const roles = useRoles();
  useEffect(() => whenIdle(() => void fetchDeeds().catch(() => {}), PATIENCE_MS), []);

  return {
    onVibe: (eventId: string) => withDeeds(({ vibe }) => void vibe(eventId, userId)),
    onBookmark: (eventId: string) => withDeeds(({ save }) => void save(eventId, userId)),
    onFollow: (hostId: string) => withDeeds(({ followHost }) => void followHost(hostId, userId)),
    onShare: (event: CardEvent) => withDeeds(({ share }) => void share(event)),

    onReact: (eventId: string, key: string) =>
      withDeeds(({ react }) => {
        const shown = react(eventId, userId, key);
        if (!userId) return;
        cardState.change(eventId, { openSection: null });
        if (!REACTION_LIST.some((one) => one.key === shown)) return;
        cardState.change(eventId, { flashColor: REACTION_FLASH_COLORS[key] ?? roles.primary });
        setTimeout(() => cardState.change(eventId, { flashColor: null }), FLASH_MS);
      }),

    onToggleRoute(event: CardEvent) {
      if (!journey.toggle(event)) return tell('Removed from your journey');
      tell('Added to your journey 📍', 'success');
      haptics.success();
    },
  };
}
