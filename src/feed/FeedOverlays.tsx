import { useKeyed } from '../core/store/keyed';
import type { TrendingItem } from '../data/ranking/trendingList';
import type { CardEvent, CardHandlers } from '../eventkit/card/props';
import { useMarks } from '../eventkit/eventStore';
import { LateSheet } from '../ui/overlay/LateSheet';
import { SafeSection } from '../ui/SafeSection';
import { cardState } from './cardState';
import type { RingAnchor } from './sheets/ReactionRing';
import type { Feed } from './useFeed';

const SHEETS = {
  ring: () => import('./sheets/ReactionRing'),
  actions: () => import('./sheets/QuickActionsSheet'),
  reactors: () => import('./sheets/ReactorsSheet'),
  trending: () => import('./sheets/TrendingModal'),
};

export type FeedOverlay =
  | { kind: 'ring'; anchor: RingAnchor }
  | { kind: 'actions'; event: CardEvent }
  | { kind: 'reactors'; eventId: string }
  | { kind: 'trending' };

interface FeedOverlaysProps {
  overlay: FeedOverlay;
  feed: Feed;
  handlers: Omit<CardHandlers, 'onCardPressIn' | 'onCardPressOut'>;
  onTrendingPress: (row: TrendingItem) => void;
  onChange: (next: FeedOverlay | null) => void;
}

/** What lies over the feed and acts on one of its events. */
export function FeedOverlays({ overlay, feed, handlers, onTrendingPress, onChange }: FeedOverlaysProps) {
  const event =
    overlay.kind === 'ring' ? overlay.anchor.event : overlay.kind === 'actions' ? overlay.event : null;
  const marks = useMarks(event?.id ?? '');
  const { isRoute } = useKeyed(cardState, event?.id ?? '');
  const onClose = () => onChange(null);
  return (
    <SafeSection label="Reactions">
      {overlay.kind === 'ring' && (
        <LateSheet
          load={SHEETS.ring}
          given={{
            anchor: overlay.anchor,
            userReaction: marks.userReaction,
            onReact: handlers.onReact,
            onMore: (acted) => onChange({ kind: 'actions', event: acted }),
            onClose,
          }}
        />
      )}
      {overlay.kind === 'actions' && (
        <LateSheet
          load={SHEETS.actions}
          given={{ ...marks, isRoute, ...handlers, event: overlay.event, onClose }}
        />
      )}
      {overlay.kind === 'reactors' && (
        <LateSheet load={SHEETS.reactors} given={{ eventId: overlay.eventId, onClose }} />
      )}
      {overlay.kind === 'trending' && (
        <LateSheet
          load={SHEETS.trending}
          given={{ trending: feed.trending.rows, onSelectEvent: onTrendingPress, onClose }}
        />
      )}
    </SafeSection>
  );
}
