import { createContext, useContext } from 'react';
import type { CardHandlers } from '../eventkit/card/props';
import type { FeedSection } from '../shell/slots';
import type { FeedSpace } from './feedSpace';

/** What every card of the feed shares; it stays the same while the feed moves on. */
export interface FeedShared {
  userId: string | null;
  handlers: Omit<CardHandlers, 'onCardPressIn' | 'onCardPressOut'>;
  space: FeedSpace;
  ways: Pick<FeedSection, 'onNavigateToServices' | 'onOpenEventById'>;
}

export const FeedContext = createContext<FeedShared | null>(null);

export const useFeedShared = () => useContext(FeedContext) as FeedShared;
