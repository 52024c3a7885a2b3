import type { GestureResponderEvent, ViewInstance } from 'react-native';
import type { TourCard } from '../../data/events/tours';
import type { Event, EventAuthor } from '../../data/records';
import type { ViewerEventState } from '../eventStore';

/** An event as the feed lists it: a tour stands as one card, trending events are marked. */
export type CardEvent = Event & Partial<TourCard> & { _isTrending?: boolean };

/** The one section that can stand open under a card. */
export type CardSectionKey = 'react' | 'echo' | 'gallery' | 'pulse' | 'rate';

/** What is open or moving on one card. A change of it draws this one card again. */
export interface CardState {
  /** Pinned to the viewer's journey. */
  isRoute: boolean;
  /** The feed is pointing at this card. */
  isHighlighted: boolean;
  /** A short flash after a reaction. */
  flashColor: string | null;
  openSection: CardSectionKey | null;
  /** Grows with every double tap: the big heart plays anew. 0 before the first. */
  heartBurst: number;
}

/** What the viewer did with the event. */
export interface CardViewerState
  extends Pick<ViewerEventState, 'answer' | 'isVibed' | 'isSaved' | 'userReaction' | 'crewCount' | 'inTeam'> {
  /** The viewer follows the author. */
  isFollowing: boolean;
}

/** The same functions for as long as the feed stands. */
export interface CardHandlers {
  /** The picture was tapped; the feed tells one tap from two. */
  onImageTap: (event: CardEvent) => void;
  /** Held for 400 ms. */
  onImageLongPress: (event: CardEvent, touch?: GestureResponderEvent) => void;
  /** A touch on the picture starts and ends: the row gives way under it. */
  onCardPressIn: () => void;
  onCardPressOut: () => void;
  onBookmark: (eventId: string) => void;
  onOpenRarozProfile: (author: EventAuthor | null | undefined) => void;
  onFollow: (userId: string) => void;
  onSelectEvent: (event: CardEvent) => void;
  onSetReactorsEvent: (eventId: string) => void;
  onVibe: (eventId: string) => void;
  onToggleSection: (eventId: string, section: CardSectionKey) => void;
  /** What was opened under the card stands there now. */
  onSectionShown: (eventId: string, section: ViewInstance) => void;
  onReact: (eventId: string, reactionKey: string) => void;
  onToggleRoute: (event: CardEvent) => void;
  onShare: (event: CardEvent) => void;
  onRsvpEvent: (event: CardEvent) => void;
  onReportTarget: (target: { id: string; type: 'event' }) => void;
  onEditEvent: (event: CardEvent) => void;
  onAdminEvent: (event: CardEvent) => void;
  /** A guest wants to do something that needs an account; with the event, its card stays where it is. */
  onAuthRequired: (eventId?: string) => void;
}

/** The row around the card (`FeedRow`) does what belongs to the list: it appears with a fade, and gives way under the finger. */
export interface EventCardProps extends CardState, CardViewerState, CardHandlers {
  event: CardEvent;
  /** Null for a guest. */
  userId: string | null;
  /**
   * The card takes this height up to its buttons, and its picture what the text leaves, but not less than `picture`.
   * What is opened stands below. Without meaning where the picture stands beside the text.
   */
  fit?: { height: number; picture: number };
}
