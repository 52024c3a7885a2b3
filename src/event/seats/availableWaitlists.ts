import type { CapacityStatus } from '../../data/events/door/capacityManager';
import { ANY_TIER } from '../../data/events/door/eventSeats';
import type { RsvpTier } from '../../data/records';

interface WaitlistInput {
  tiers: RsvpTier[];
  isSoldOut: boolean;
  isGoing: boolean;
  ownTier: string | null;
  /** Key of the waitlist that the user is on. */
  ownWaitlistKey: string | null;
  /** True if new members wait although spots are free, because they may take only half of them. */
  isKept?: boolean;
  isFull: (tier: RsvpTier) => boolean;
}

/**
 * Returns the waitlists a user can join: the general one if the event is full, else one per full tier. Users
 * who are going can wait for another tier.
 */
export function availableWaitlists({
  tiers,
  isSoldOut,
  isGoing,
  ownTier,
  ownWaitlistKey,
  isKept,
  isFull,
}: WaitlistInput) {
  const generalWaitlist = { key: ANY_TIER, title: 'Waitlist' };
  const tierWaitlists = tiers
    .filter((tier) => tier.id !== ownTier && !tier.sold_out && isFull(tier))
    .map(({ id, name }) => ({ key: id, title: `${name} waitlist` }));
  // If the event is full, show a tier's waitlist only to users who are on it, so that they can leave it.
  const ownWaitlist = tierWaitlists.filter(({ key }) => key === ownWaitlistKey);
  if (isSoldOut) return isGoing ? ownWaitlist : [generalWaitlist, ...ownWaitlist];
  return isKept ? [generalWaitlist, ...tierWaitlists] : tierWaitlists;
}

/**
 * Returns the number of bookable spots in a tier, limited by the event's capacity. In a full event, only
 * people who are going can change to another tier.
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
