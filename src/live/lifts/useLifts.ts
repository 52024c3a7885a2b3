import { useState } from 'react';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { type CarpoolOffer, Lifts } from '../../data/events/night/lifts';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import { openSignIn } from '../../shell/doors';

export const driverOf = ({ profiles }: CarpoolOffer) => profiles?.username || 'Voru';

/** The lifts to an event as they are now; a seat that was just asked for counts from the tap on. */
export function useLifts(eventId: string, userId: string | null) {
  const { state, value, reload } = useRead(`${eventId} ${userId}`, () => Lifts.fetch(eventId));
  const [asked, setAsked] = useState<readonly string[]>([]);
  const change = useOptimistic();
  useEventNews(eventId, 'lifts', reload);
  // Once a reading tells of it, the next ones do: whoever isn't going any more has given the seat up.
  const isTold = (id: string) => !!value?.some((offer) => offer.id === id && offer.my_request_status);
  if (asked.some(isTold)) setAsked(asked.filter((id) => !isTold(id)));

  const offers = (value ?? []).map(
    (offer): CarpoolOffer =>
      asked.includes(offer.id) && !offer.my_request_status
        ? { ...offer, my_request_status: 'pending', seats_taken: offer.seats_taken + 1 }
        : offer,
  );

  async function request(offer: CarpoolOffer) {
    if (!userId) return void openSignIn('Sign in to request a seat');
    const isStored = await change({
      key: offer.id,
      isOnce: true,
      apply: () => setAsked((now) => [...now, offer.id]),
      write: () => Lifts.request({ id: newId(), carpool_id: offer.id, rider_id: userId, event_id: eventId }),
      undo: () => setAsked((now) => now.filter((id) => id !== offer.id)),
      message: 'Could not request seat. Try again.',
    });
    if (isStored) tell(`Seat requested from @${driverOf(offer)}!`, 'success');
    // Where only the answer was lost the seat is asked for after all.
    else reload();
  }

  return { state, offers, reload, request };
}
