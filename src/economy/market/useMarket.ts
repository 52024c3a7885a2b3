import { useEffect, useEffectEvent, useState } from 'react';
import { showToast } from '../../core/toast';
import { type GigPost, Marketplace, type MarketTab, type ServiceNode } from '../../data/economy/market';
import { queryKey } from '../../data/kit/cacheKeys';
import { QueryCache } from '../../data/kit/queryCache';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { type PersistedList, usePages } from '../../data/kit/usePages';
import { servicesAgeRefusal } from '../../data/people/age';
import { showRsvpRefusal } from '../../eventkit/rsvp/ageLimitPrompts';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { showConfirm } from '../../ui/overlay/prompts';
import { useResumeCount } from '../../ui/useResumeCount';
import { useMarketLocation } from './useMarketLocation';

export const MARKET_RADII = ['5km', '10km', '25km'] as const;
export type RadiusOption = (typeof MARKET_RADII)[number];

/** Returns the local cache of a list with one filter, shown offline and while loading. */
const createListCache = <T>(key: string): PersistedList<T> => ({
  read: () => QueryCache.getStale<T[]>(key),
  save: (rows) => QueryCache.set(key, rows),
});

const PAGE_SIZE = 30;
const MAX_ROWS = 300;

/** Providers and gigs of the marketplace; only the visible list is fetched. */
export function useMarket() {
  const { user, profile } = useAuth();
  const userId = user?.id ?? null;
  const [isGigMode, setGigMode] = useState(false);
  const [tab, setTab] = useState<MarketTab>('Moving Help');
  const [radius, setRadius] = useState<RadiusOption>('10km');
  const location = useMarketLocation();
  const refetchKey = { tab, radiusKm: Number.parseInt(radius, 10), spot: userId ? location.spot : null };
  const partKey = JSON.stringify(refetchKey);
  const options = { refetchKey: partKey, size: PAGE_SIZE, maxRows: MAX_ROWS };
  const offers = usePages<ServiceNode>(
    isGigMode ? null : `offers ${userId}`,
    (page) => Marketplace.offers(refetchKey, page),
    { ...options, persisted: createListCache(`offers ${userId} ${partKey}`) },
  );
  const gigs = usePages<GigPost>(
    isGigMode ? `gigs ${userId}` : null,
    (page) => Marketplace.gigs(refetchKey, page),
    {
      ...options,
      persisted: createListCache(`gigs ${userId} ${partKey}`),
    },
  );

  // Refetch when the user changed an offer or booking on a screen above, and when the app resumes.
  const changes = useCacheRevision(queryKey('market')) + useResumeCount();
  const refetch = useEffectEvent(() => (isGigMode ? gigs : offers).reload());
  useEffect(() => {
    if (changes) refetch();
  }, [changes]);

  /**
   * Returns whether the user is old enough for the marketplace. If not, shows the reason before they fill in
   * a form.
   */
  function isOldEnough() {
    const refusal = servicesAgeRefusal(profile, new Date());
    if (refusal) showRsvpRefusal(refusal, 'warning');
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
    /** False if the location is unknown; the radius then has no effect. */
    hasLocation: !!refetchKey.spot,
    find: location.find,
    isFinding: location.isFinding,
    offers,
    gigs,

    /** Opens a booking or gig form if the user is old enough; asks signed-out users to sign in. */
    openForm(open: () => void) {
      if (!userId) void openSignIn();
      else if (isOldEnough()) open();
    },

    /** Returns whether the gig was accepted. */
    async acceptGig(gig: GigPost) {
      if (!userId) {
        showToast('Sign in to accept gigs', 'info');
        return false;
      }
      if (!isOldEnough()) return false;
      const { isStored, reason } = await Marketplace.acceptGig(gig.id, userId);
      if (isStored) showToast(`Gig accepted! Contact ${gig.username || 'poster'}`, 'success');
      else if (isStored === undefined)
        showToast('Could not accept this gig. Check your connection.', 'error');
      else {
        showRsvpRefusal(`Could not accept this gig. ${reason ?? 'It may be taken off the list.'}`);
        gigs.reload();
      }
      return !!isStored;
    },

    async closeGig(gig: GigPost) {
      const takers = gig.takers?.map(({ username }) => `@${username}`) ?? [];
      // Closing the gig also removes the list of users who accepted it.
      const isSure =
        !takers.length ||
        (await showConfirm({
          title: 'Close this gig?',
          message: `Others no longer find it. Taken by ${takers.join(', ')}: write to them if it is off.`,
          action: 'Close it',
        }));
      if (!isSure) return;
      const showAgain = gigs.hide(gig.id);
      if (await Marketplace.closeGig(gig.id)) return gigs.remove(gig.id);
      showAgain();
      showToast('Could not close this gig. Please try again.', 'error');
    },
  };
}
