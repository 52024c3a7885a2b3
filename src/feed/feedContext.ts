import { createContext, useContext } from 'react';
import type { TrendingItem } from '../data/ranking/trendingList';
import type { CardHandlers } from '../eventkit/card/props';
import type { FeedColumnLayout } from './feedColumnLayout';
import type { StripProps } from './feedStrips';
import type { FeedController } from './useFeed';

/** Values shared by all cards. They don't change while the user scrolls. */
export interface FeedContextValue {
  userId: string | null;
  handlers: Omit<CardHandlers, 'onCardPressIn' | 'onCardPressOut'>;
  space: FeedColumnLayout;
}

export const FeedContext = createContext<FeedContextValue | null>(null);

export const useFeedContext = () => useContext(FeedContext) as FeedContextValue;

/** Values shared by the strips. They change often, so cards must not use this context. */
export interface StripsContextValue {
  stripProps: StripProps;
  feed: FeedController;
  trending: { rows: TrendingItem[]; onPress: (row: TrendingItem) => void; onSeeAll: () => void };
  /** True while the list is at the top, so that content above the first card may still change. */
  isAtTop: boolean;
  /** Returns whether the row with this key is below the viewport. */
  isAhead: (rowKey: string) => boolean;
  /** Changes when strips that loaded too late to appear can try again. */
  retryKey: string;
}

export const StripsContext = createContext<StripsContextValue | null>(null);

export const useStripsContext = () => useContext(StripsContext) as StripsContextValue;
