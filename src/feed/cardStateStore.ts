import { createKeyedStore } from '../core/store/keyedStore';
import { onSignOut } from '../core/store/userSession';
import type { CardState } from '../eventkit/card/props';

/** What is open or moving on the cards of the feed. */
export const cardStateStore = createKeyedStore<CardState>({
  isRoute: false,
  isHighlighted: false,
  flashColor: null,
  openSection: null,
  heartBurst: 0,
});

onSignOut(cardStateStore.clear);
