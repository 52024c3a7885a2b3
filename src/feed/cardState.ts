import { createKeyed } from '../core/store/keyed';
import { forgetWithPerson } from '../core/store/personal';
import type { CardState } from '../eventkit/card/props';

/** What is open or moving on the cards of the feed. */
export const cardState = createKeyed<CardState>({
  isRoute: false,
  isHighlighted: false,
  flashColor: null,
  openSection: null,
  heartBurst: 0,
});

forgetWithPerson(cardState.clear);
