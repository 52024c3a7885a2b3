/*
 * Turns the feed's single overlay value into the matching sheet and loads that sheet's code on
 * demand. The parent owns the value: sheets close by sending null through onChange, and the
 * reaction ring sends a new value to become the actions sheet. Since there is one value, two of
 * these overlays can't be open together.
 */
import { useKeyedValue } from '../core/store/keyedStore';
import type { TrendingItem } from '../data/ranking/trendingList';
import type { CardEvent, CardHandlers } from '../eventkit/card/props';
import { useStoredViewerStatus } from '../eventkit/eventStore';
import { LazySheet } from '../ui/overlay/LazySheet';
import { SafeSection } from '../ui/SafeSection';
import { cardStateStore } from './cardStateStore';
import type { ReactionRingAnchor } from './sheets/ReactionRing';
import type { FeedController } from './useFeed';

/**
 * Each loader is a function, so a sheet's module isn't imported until its loader is called.
 */
const OVERLAY_LOADERS = {
  ring: () => import('./sheets/ReactionRing'),
  actions: () => import('./sheets/QuickActionsSheet'),
  reactors: () => import('./sheets/ReactorsSheet'),
  trending: () => import('./sheets/TrendingModal'),
};

/**
 * The kind decides which data comes along. Reactors carries just an id, and trending takes its
 * rows from the feed.
 */
export type FeedOverlay =
  | { kind: 'ring'; anchor: ReactionRingAnchor }
  | { kind: 'actions'; event: CardEvent }
  | { kind: 'reactors'; eventId: string }
  | { kind: 'trending' };

interface FeedOverlaysProps {
  overlay: FeedOverlay;
  feed: FeedController;
  /**
   * The two press handlers are left out because each card in the list supplies its own for its
   * press animation.
   */
  handlers: Omit<CardHandlers, 'onCardPressIn' | 'onCardPressOut'>;
  onTrendingPress: (row: TrendingItem) => void;
  onChange: (next: FeedOverlay | null) => void;
}

/** Renders the open sheet or overlay of the feed. */
export function FeedOverlays({ overlay, feed, handlers, onTrendingPress, onChange }: FeedOverlaysProps) {
  const event =
    overlay.kind === 'ring' ? overlay.anchor.event : overlay.kind === 'actions' ? overlay.event : null;
  // Hooks must run on every render, so kinds without an event look up an empty id. The results go
  // unused there, as just the ring and the actions sheet read them.
  const viewerStatus = useStoredViewerStatus(event?.id ?? '');
  const { isRoute } = useKeyedValue(cardStateStore, event?.id ?? '');
  const onClose = () => onChange(null);
  return (
    <SafeSection label="Reactions">
      {overlay.kind === 'ring' && (
        <LazySheet
          load={OVERLAY_LOADERS.ring}
          props={{
            anchor: overlay.anchor,
            userReaction: viewerStatus.userReaction,
            onReact: handlers.onReact,
            // Replaces the ring in one update, without passing through a closed state.
            onMore: (cardEvent) => onChange({ kind: 'actions', event: cardEvent }),
            onClose,
          }}
        />
      )}
      {overlay.kind === 'actions' && (
        <LazySheet
          load={OVERLAY_LOADERS.actions}
          props={{
            ...viewerStatus,
            isRoute,
            ...handlers,
            event: overlay.event,
            userId: feed.userId,
            onClose,
          }}
        />
      )}
      {overlay.kind === 'reactors' && (
        <LazySheet load={OVERLAY_LOADERS.reactors} props={{ eventId: overlay.eventId, onClose }} />
      )}
      {overlay.kind === 'trending' && (
        <LazySheet
          load={OVERLAY_LOADERS.trending}
          props={{ trending: feed.trending.rows, onSelectEvent: onTrendingPress, onClose }}
        />
      )}
    </SafeSection>
  );
}
