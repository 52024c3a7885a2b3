import type { GestureResponderEvent, ViewInstance } from 'react-native';
import type { TourCard } from '../../data/events/tours';
import type { Event, EventAuthor } from '../../data/records';
import type { ViewerStatus } from '../eventStore';

/** An event as shown in the feed. A tour has one card for all its stops, and trending events are marked. */
export type CardEvent = Event & Partial<TourCard> & { _isTrending?: boolean };

/** Section that can be opened below a card. Only one is open at a time. */
export type CardSectionKey = 'react' | 'echo' | 'gallery' | 'pulse' | 'rate';

/** Visual state of one card. A change re-renders only this card. */
export interface CardState {
  /** True if the event is part of the viewer's journey. */
  isRoute: boolean;
  /** True while the card is highlighted because the feed scrolled to it. */
  isHighlighted: boolean;
  /** Color of the flash after a reaction. */
  flashColor: string | null;
  openSection: CardSectionKey | null;
  /** Number of double taps. Each one starts the heart animation. */
  heartBurst: number;
}

/** The viewer's own actions and relation to the event. */
export interface CardViewerState
  extends Pick<ViewerStatus, 'rsvp' | 'isVibed' | 'isSaved' | 'userReaction' | 'crewCount' | 'inTeam'> {
  isFollowing: boolean;
}

/** Event handlers of the feed's cards. They never change, so that cards don't re-render. */
export interface CardHandlers {
  /** Called for every tap on the picture. The feed distinguishes single and double taps. */
  onImageTap: (event: CardEvent) => void;
  /** Called after a press of 400 ms. */
  onImageLongPress: (event: CardEvent, touch?: GestureResponderEvent) => void;
  /** Called when a press on the picture starts. The feed then scales the card down. */
  onCardPressIn: () => void;
  /** Called when the press ends. */
  onCardPressOut: () => void;
  onBookmark: (eventId: string) => void;
  onOpenRarozProfile: (author: EventAuthor | null | undefined) => void;
  onFollow: (userId: string) => void;
  onSelectEvent: (event: CardEvent) => void;
  onSetReactorsEvent: (eventId: string) => void;
  onVibe: (eventId: string) => void;
  onToggleSection: (eventId: string, section: CardSectionKey) => void;
  /** Called once the opened section has content. */
  onSectionShown: (eventId: string, section: ViewInstance) => void;
  onReact: (eventId: string, reactionKey: string) => void;
  onToggleRoute: (event: CardEvent) => void;
  onShare: (event: CardEvent) => void;
  onRsvpEvent: (event: CardEvent) => void;
  onReportTarget: (target: { id: string; type: 'event' }) => void;
  onEditEvent: (event: CardEvent) => void;
  onAdminEvent: (event: CardEvent) => void;
  /** Called when an action requires signing in. With an event id, the feed keeps that card in place. */
  onAuthRequired: (eventId?: string) => void;
}

/** Props of an event card. `FeedCardRow` around it handles the fade-in and the press animation. */
export interface EventCardProps extends CardState, CardViewerState, CardHandlers {
  event: CardEvent;
  /** Null when signed out. */
  userId: string | null;
  /**
   * Minimum height of the card without an open section, and of its picture. Ignored if the picture is beside
   * the text.
   */
  cardSize?: { height: number; picture: number };
}
