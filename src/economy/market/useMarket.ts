import { useEffect, useEffectEvent, useState } from 'react';
import { tell } from '../../core/tell';
import { type GigPost, Market, type MarketTab, type ServiceNode } from '../../data/economy/market';
import { keyOf } from '../../data/kit/cacheKeys';
import { QueryCache } from '../../data/kit/queryCache';
import { useOutdated } from '../../data/kit/useOutdated';
import { type Kept, usePages } from '../../data/kit/usePages';
import { servicesRefusal } from '../../data/people/age';
import { tellRefusal } from '../../eventkit/answer/tellTooYoung';
import { openSignIn } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { confirm } from '../../ui/overlay/ask';
import { useReturns } from '../../ui/useReturns';
import { useMarketSpot } from './useMarketSpot';

export const RADII = ['1km', '5km', '10km', '25km'] as const;
export type Radius = (typeof RADII)[number];

/** What was read of this part of a list stays for the time without a connection, and stands there at once the next time. */
const keptIn = <T>(key: string): Kept<T> => ({
  read: () => QueryCache.getStale<T[]>(key),
  save: (rows) => QueryCache.set(key, rows),
});

const PAGE = 30;
const MOST = 300;

/** The two lists of the marketplace; the one in sight alone is read. */
export function useMarket() {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const [isGigMode, setGigMode] = useState(false);
  const [tab, setTab] = useState<MarketTab>('Moving Help');
  const [radius, setRadius] = useState<Radius>('10km');
  const place = useMarketSpot();
  const part = { tab, radiusKm: Number.parseInt(radius, 10), spot: userId ? place.spot : null };
  const partKey = JSON.stringify(part);
  const options = { part: partKey, size: PAGE, most: MOST };
  const offers = usePages<ServiceNode>(
    isGigMode ? null : `offers ${userId}`,
    (page) => Market.offers(part, page),
    { ...options, kept: keptIn(`offers ${userId} ${partKey}`) },
  );
  const gigs = usePages<GigPost>(isGigMode ? `gigs ${userId}` : null, (page) => Market.gigs(part, page), {
    ...options,
    kept: keptIn(`gigs ${userId} ${partKey}`),
  });

  // The viewer's hub and bookings open above the list, which says the same when they close. In a pocket it hears of nothing.
  const changes = useOutdated(keyOf('market')) + useReturns();
  const readAnew = useEffectEvent(() => (isGigMode ? gigs : offers).reload());
  useEffect(() => {
    if (changes) readAnew();
  }, [changes]);

  /** Tells minors before they fill in a form that the database would refuse. */
  function isOldEnough() {
    const refusal = servicesRefusal(profile, new Date());
    if (refusal) tellRefusal(refusal, 'warning');
    return !refusal;
  }

  return {
    userId,
    isGigMode,
    setGigMode,
    tab,
    setTab,
    radius,
    setRadius,
    /** Without it the radius leaves nobody out. */
    isPlaced: !!part.spot,
    find: place.find,
    isFinding: place.isFinding,
    offers,
    gigs,

    /** Opens a form for booking or posting, if the viewer may use it. */
    openForm(open: () => void) {
      if (!userId) void openSignIn();
      else if (isOldEnough()) open();
    },

    /** Whether it is stored that the viewer takes this gig. */
    async acceptGig(gig: GigPost) {
      if (!userId) {
        tell('Sign in to accept gigs', 'info');
        return false;
      }
      if (!isOldEnough()) return false;
      const { isStored, reason } = await Market.acceptGig(gig.id, userId);
      if (isStored) tell(`Gig accepted! Contact ${gig.username || 'poster'}`, 'success');
      else if (isStored === undefined) tell('Could not accept this gig. Check your connection.', 'error');
      else {
        tellRefusal(`Could not accept this gig. ${reason ?? 'It may be taken off the list.'}`);
        gigs.reload();
      }
      return !!isStored;
    },

    async closeGig(gig: GigPost) {
      const takers = gig.takers?.map(({ username }) => `@${username}`) ?? [];
      // With the card go the names of who counts on it.
      const isSure =
        !takers.length ||
        (await confirm({
          title: 'Close this gig?',
          message: `Others no longer find it. Taken by ${takers.join(', ')}: write to them if it is off.`,
          action: 'Close it',
        }));
      if (!isSure) return;
      const showAgain = gigs.hide(gig.id);
      if (await Market.closeGig(gig.id)) return gigs.remove(gig.id);
      showAgain();
      tell('Could not close this gig. Please try again.', 'error');
    },
  };
}
