import { ANY_PLACE } from '../../data/events/eventPlaces';
import type { RsvpTier } from '../../data/records';

interface Standing {
  tiers: RsvpTier[];
  isSoldOut: boolean;
  isGoing: boolean;
  ownTier: string | null;
  isFull: (tier: RsvpTier) => boolean;
}

/**
 * What one can wait for: any place once the event is full, else a place in each tier that is. Who is going already may
 * still wait for a better one.
 */
export function openLines({ tiers, isSoldOut, isGoing, ownTier, isFull }: Standing) {
  if (isSoldOut) return isGoing ? [] : [{ key: ANY_PLACE, title: 'Waitlist' }];
  return tiers
    .filter((tier) => tier.id !== ownTier && !tier.sold_out && isFull(tier))
    .map(({ id, name }) => ({ key: id, title: `${name} waitlist` }));
}

export const waitingText = (total: number) => `${total} ${total === 1 ? 'person' : 'people'} waiting`;
