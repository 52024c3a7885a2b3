import { useEffect, useState } from 'react';
import type { WriteResult } from '../../core/backend/requests';
import { storage } from '../../core/store/storage';
import { newId } from '../../core/text/ids';
import { showToast, showUnconfirmedToast } from '../../core/toast';
import { type CarpoolOffer, Carpools } from '../../data/events/night/carpools';
import { useRead } from '../../data/kit/useRead';
import { showRsvpRefusal } from '../../eventkit/rsvp/ageLimitPrompts';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openSignIn } from '../../shell/screens';

export const driverNameOf = ({ profiles }: CarpoolOffer) => profiles?.username || 'Voru';

/** Returns whether the viewer drives or rides in this carpool. */
export const isOwnCarpool = ({ profiles, my_request_status }: CarpoolOffer) =>
  !!profiles?.is_mine || my_request_status === 'accepted';

interface CachedCarpool {
  offers: CarpoolOffer[];
  readAt: number;
}

/**
 * Caches the user's own carpool on this device, so that they find the car without signal. Returns null once
 * fresh data has loaded.
 */
function useCachedCarpool(eventId: string, userId: string | null, read?: CarpoolOffer[]) {
  const key = userId && `@zuzez_lift_${userId}_${eventId}`;
  const [cached, setCached] = useState<CachedCarpool | null>(null);
  useEffect(() => {
    let current = true;
    setCached(null);
    if (key)
      void storage.getJson<CachedCarpool>(key).then((storedCarpool) => current && setCached(storedCarpool));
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

/** Returns the event's carpools with live updates. A requested seat is shown before the next reload. */
export function useCarpools(eventId: string, userId: string | null) {
  const { state, value, reload } = useRead(`${eventId} ${userId}`, () => Carpools.fetch(eventId));
  const [requestedIds, setRequestedIds] = useState<readonly string[]>([]);
  useEventBroadcasts(eventId, 'lifts', reload);
  // Drop the optimistic request once the server returns it. It would otherwise stay visible after the server
  // removes it, e.g. because the user is no longer going.
  const isConfirmed = (id: string) => !!value?.some((offer) => offer.id === id && offer.my_request_status);
  if (requestedIds.some(isConfirmed)) setRequestedIds(requestedIds.filter((id) => !isConfirmed(id)));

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
    const { isStored, reason }: WriteResult<unknown> = await Carpools.request(seat);
    if (isStored) {
      setRequestedIds((now) => [...now, offer.id]);
      return showToast(`Seat requested from @${driverNameOf(offer)}!`, 'success');
    }
    if (isStored === undefined) showUnconfirmedToast('Your seat may not be requested yet');
    else showRsvpRefusal(reason || 'Could not request seat. Try again.');
    // Reload: the request may have succeeded although its response was lost.
    reload();
  }

  return {
    state: cached ? ('ready' as const) : state,
    offers,
    /** True only for the first load. */
    isReading: state === 'loading' && !value && !cached,
    /** Time of the cached copy, if the request failed. */
    cachedAt: state === 'error' ? cached?.readAt : undefined,
    reload,
    request,
  };
}
