import { useEffect, useState } from 'react';
import { storage } from '../../core/store/storage';
import { tell, tellUnsure } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { type CarpoolOffer, Lifts } from '../../data/events/night/lifts';
import { refusalText } from '../../data/kit/refusal';
import { useRead } from '../../data/kit/useRead';
import { tellRefusal } from '../../eventkit/answer/tellTooYoung';
import { useEventNews } from '../../eventkit/useEventNews';
import { openSignIn } from '../../shell/doors';

export const driverOf = ({ profiles }: CarpoolOffer) => profiles?.username || 'Voru';

/** The viewer rides in it, or drives it. */
export const isOwn = ({ profiles, my_request_status }: CarpoolOffer) =>
  !!profiles?.is_mine || my_request_status === 'accepted';

interface Kept {
  offers: CarpoolOffer[];
  readAt: number;
}

/** One's own lift stays on the device: without signal, at night, they still look for the car. Null once it was read anew. */
function useKeptLift(eventId: string, userId: string | null, read?: CarpoolOffer[]) {
  const key = userId && `@zuzez_lift_${userId}_${eventId}`;
  const [kept, setKept] = useState<Kept | null>(null);
  useEffect(() => {
    let current = true;
    setKept(null);
    if (key) void storage.getJson<Kept>(key).then((found) => current && setKept(found));
    return () => {
      current = false;
    };
  }, [key]);
  useEffect(() => {
    if (!key || !read) return;
    const offers = read.filter(isOwn);
    void (offers.length ? storage.setJson(key, { offers, readAt: Date.now() }) : storage.remove(key));
  }, [key, read]);
  return read ? null : kept;
}

/** The lifts to an event as they are now; a seat that was just asked for counts at once. */
export function useLifts(eventId: string, userId: string | null) {
  const { state, value, reload } = useRead(`${eventId} ${userId}`, () => Lifts.fetch(eventId));
  const [asked, setAsked] = useState<readonly string[]>([]);
  useEventNews(eventId, 'lifts', reload);
  // Once a reading tells of it, the next ones do: whoever isn't going any more has given the seat up.
  const isTold = (id: string) => !!value?.some((offer) => offer.id === id && offer.my_request_status);
  if (asked.some(isTold)) setAsked(asked.filter((id) => !isTold(id)));

  const kept = useKeptLift(eventId, userId, value);
  const offers = (value ?? kept?.offers ?? []).map(
    (offer): CarpoolOffer =>
      asked.includes(offer.id) && !offer.my_request_status
        ? { ...offer, my_request_status: 'pending', seats_taken: offer.seats_taken + 1 }
        : offer,
  );

  async function request(offer: CarpoolOffer) {
    if (!userId) return void openSignIn('Sign in to request a seat');
    const seat = { id: newId(), carpool_id: offer.id, rider_id: userId, event_id: eventId };
    const answer = await Lifts.request(seat).catch(refusalText);
    if (answer === true) {
      setAsked((now) => [...now, offer.id]);
      return tell(`Seat requested from @${driverOf(offer)}!`, 'success');
    }
    if (answer === undefined) tellUnsure('Your seat may not be asked for yet');
    else tellRefusal(answer || 'Could not request seat. Try again.');
    // Where only the answer was lost the seat is asked for after all.
    reload();
  }

  return {
    state: kept ? ('ready' as const) : state,
    offers,
    /** For the first time. */
    isReading: state === 'loading' && !value && !kept,
    /** Nothing could be read: how the own lift stood then. */
    stoodAt: state === 'error' ? kept?.readAt : undefined,
    reload,
    request,
  };
}
