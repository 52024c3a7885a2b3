import { useEffect, useState } from 'react';
import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { showToast, showUnconfirmedToast } from '../../core/toast';
import { type CarpoolOffer, Carpools } from '../../data/events/night/carpools';
import { refusalText } from '../../data/kit/refusal';
import { useRead } from '../../data/kit/useRead';
import { showRsvpRefusal } from '../../eventkit/rsvp/ageLimitPrompts';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openSignIn } from '../../shell/screens';

export const driverNameOf = ({ profiles }: CarpoolOffer) => profiles?.username || 'Voru';

/** The viewer rides in it, or drives it. */
export const isOwnCarpool = ({ profiles, my_request_status }: CarpoolOffer) =>
  !!profiles?.is_mine || my_request_status === 'accepted';

interface CachedCarpool {
  offers: CarpoolOffer[];
  readAt: number;
}

/** One's own lift stays on the device: without signal, at night, they still look for the car. Null once it was read anew. */
function useCachedCarpool(eventId: string, userId: string | null, read?: CarpoolOffer[]) {
  const key = userId && `@zuzez_lift_${userId}_${eventId}`;
  const [cached, setCached] = useState<CachedCarpool | null>(null);
  useEffect(() => {
    let current = true;
    setCached(null);
    if (key) void storage.getJson<CachedCarpool>(key).then((stored) => current && setCached(stored));
    return () => {
      current = false;
    };
  }, [key]);
  useEffect(() => {
    if (!key || !read) return;
    const offers = read.filter(isOwnCarpool);
    void (offers.length ? storage.setJson(key, { offers, readAt: Date.now() }) : storage.remove(key));
  }, [key, read]);
  return read ? null : cached;
}

/** The lifts to an event as they are now; a seat that was just asked for counts at once. */
export function useCarpools(eventId: string, userId: string | null) {
  const { state, value, reload } = useRead(`${eventId} ${userId}`, () => Carpools.fetch(eventId));
  const [requestedIds, setRequestedIds] = useState<readonly string[]>([]);
  useEventBroadcasts(eventId, 'lifts', reload);
  // Once a reading tells of it, the next ones do: whoever isn't going any more has given the seat up.
  const isTold = (id: string) => !!value?.some((offer) => offer.id === id && offer.my_request_status);
  if (requestedIds.some(isTold)) setRequestedIds(requestedIds.filter((id) => !isTold(id)));

  const cached = useCachedCarpool(eventId, userId, value);
  const offers = (value ?? cached?.offers ?? []).map(
    (offer): CarpoolOffer =>
      requestedIds.includes(offer.id) && !offer.my_request_status
        ? { ...offer, my_request_status: 'pending', seats_taken: offer.seats_taken + 1 }
        : offer,
  );

  async function request(offer: CarpoolOffer) {
    if (!userId) return void openSignIn('Sign in to request a seat');
    const seat = { id: newId(), carpool_id: offer.id, rider_id: userId, event_id: eventId };
    const result = await Carpools.request(seat).catch(refusalText);
    if (result === true) {
      setRequestedIds((now) => [...now, offer.id]);
      return showToast(`Seat requested from @${driverNameOf(offer)}!`, 'success');
    }
    if (result === undefined) showUnconfirmedToast('Your seat may not be asked for yet');
    else showRsvpRefusal(result || 'Could not request seat. Try again.');
    // Where only the answer was lost the seat is asked for after all.
    reload();
  }

  return {
    state: cached ? ('ready' as const) : state,
    offers,
    /** For the first time. */
    isReading: state === 'loading' && !value && !cached,
    /** Nothing could be read: how the own lift stood then. */
    stoodAt: state === 'error' ? cached?.readAt : undefined,
    reload,
    request,
  };
}
