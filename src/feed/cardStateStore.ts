import { createKeyedStore } from '../core/store/keyedStore';
import { onSignOut } from '../core/store/userSession';
import type { CardState } from '../eventkit/card/props';

/** Visual state of the feed's cards by event id. */
export const cardStateStore = createKeyedStore<CardState>({
  isRoute: false,
  isHighlighted: false,
  flashColor: null,
  openSection: null,
  heartBurst: 0,
});

onSignOut(cardStateStore.clear);
