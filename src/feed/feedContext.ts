import { createContext, useContext } from 'react';
import type { TrendingItem } from '../data/ranking/trendingList';
import type { CardHandlers } from '../eventkit/card/props';
import type { FeedSpace } from './feedSpace';
import type { StripGiven } from './strips';
import type { Feed } from './useFeed';

/** What every card of the feed shares; it stays the same while the feed moves on. */
export interface FeedShared {
  userId: string | null;
  handlers: Omit<CardHandlers, 'onCardPressIn' | 'onCardPressOut'>;
  space: FeedSpace;
}

export const FeedContext = createContext<FeedShared | null>(null);

export const useFeedShared = () => useContext(FeedContext) as FeedShared;

/** What the strips share. It changes with the feed, so no card reads it. */
export interface StripsShared {
  given: StripGiven;
  feed: Feed;
  trending: { rows: TrendingItem[]; onPress: (row: TrendingItem) => void; onSeeAll: () => void };
  /** The list stands at its top: what comes late above the first card may still take its room there. */
  isAtTop: boolean;
  /** Whether the row with this key lies below what is in view. */
  isAhead: (rowKey: string) => boolean;
  /** Another value once strips that came too late may try again. */
  turn: string;
}

export const StripsContext = createContext<StripsShared | null>(null);

export const useStrips = () => useContext(StripsContext) as StripsShared;
