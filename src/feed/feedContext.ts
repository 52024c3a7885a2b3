import { createContext, useContext } from 'react';
import type { TrendingItem } from '../data/ranking/trendingList';
import type { CardHandlers } from '../eventkit/card/props';
import type { FeedColumnLayout } from './feedColumnLayout';
import type { StripProps } from './feedStrips';
import type { FeedController } from './useFeed';

/** What every card of the feed shares; it stays the same while the feed moves on. */
export interface FeedContextValue {
  userId: string | null;
  handlers: Omit<CardHandlers, 'onCardPressIn' | 'onCardPressOut'>;
  space: FeedColumnLayout;
}

export const FeedContext = createContext<FeedContextValue | null>(null);

export const useFeedContext = () => useContext(FeedContext) as FeedContextValue;

/** What the strips share. It changes with the feed, so no card reads it. */
export interface StripsContextValue {
  stripProps: StripProps;
  feed: FeedController;
  trending: { rows: TrendingItem[]; onPress: (row: TrendingItem) => void; onSeeAll: () => void };
  /** The list stands at its top: what comes late above the first card may still take its room there. */
  isAtTop: boolean;
  /** Whether the row with this key lies below what is in view. */
  isAhead: (rowKey: string) => boolean;
  /** Another value once strips that came too late may try again. */
  retryKey: string;
}

export const StripsContext = createContext<StripsContextValue | null>(null);

export const useStripsContext = () => useContext(StripsContext) as StripsContextValue;
