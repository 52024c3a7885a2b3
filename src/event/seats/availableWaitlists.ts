import type { CapacityStatus } from '../../data/events/door/capacityManager';
import { ANY_TIER } from '../../data/events/door/eventSeats';
import type { RsvpTier } from '../../data/records';

interface WaitlistInput {
  tiers: RsvpTier[];
  isSoldOut: boolean;
  isGoing: boolean;
  ownTier: string | null;
  /** In which they wait. */
  ownLine: string | null;
  /** Somebody waits for any place although there are some: new members, who leave half of them to others. */
  isKept?: boolean;
  isFull: (tier: RsvpTier) => boolean;
}

/**
 * What one can wait for: any place once the event is full, else a place in each tier that is. Who is going already may
 * still wait for a better one.
 */
export function availableWaitlists({
  tiers,
  isSoldOut,
  isGoing,
  ownTier,
  ownLine,
  isKept,
  isFull,
}: WaitlistInput) {
  const generalWaitlist = { key: ANY_TIER, title: 'Waitlist' };
  const tierWaitlists = tiers
    .filter((tier) => tier.id !== ownTier && !tier.sold_out && isFull(tier))
    .map(({ id, name }) => ({ key: id, title: `${name} waitlist` }));
  // In a full house that of a tier is there to be left.
  const ownWaitlist = tierWaitlists.filter(({ key }) => key === ownLine);
  if (isSoldOut) return isGoing ? ownWaitlist : [generalWaitlist, ...ownWaitlist];
  return isKept ? [generalWaitlist, ...tierWaitlists] : tierWaitlists;
}

/**
 * How many can still book a tier that has so many places left: never more than the whole event takes. In a full house
 * only who is in may change to it.
 */
export function bookableSpots(
  left: number | null | undefined,
  { isSoldOut, spotsLeft }: CapacityStatus,
  isGoing: boolean,
) {
  if (isSoldOut) return isGoing ? left && null : 0;
  return left && spotsLeft !== null ? Math.min(left, spotsLeft) : left;
}

export const waitingCountText = (total: number) => `${total} ${total === 1 ? 'person' : 'people'} waiting`;
