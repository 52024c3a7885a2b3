import { useEffect } from 'react';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { createKeyedStore, useKeyedValue } from '../../core/store/keyedStore';
import { createSessionGuard, onSignOut } from '../../core/store/userSession';
import type { Row } from '../../data/records';

export type ContextualAd = Row<'contextual_ads'>;

const MAX_CANDIDATES = 5;

const AD_TYPE_BY_INTENT: Record<string, string> = {
  going_home: 'service',
  service_run: 'service',
  attending: 'event',
  exploring: 'event',
};

/** Returns the ad type for the user's intent, or null for all types. */
export const intentToAdType = (intent: string | null | undefined) =>
  intent && Object.hasOwn(AD_TYPE_BY_INTENT, intent) ? AD_TYPE_BY_INTENT[intent] : null;

/** Picks a random ad that matches the user's intent, or any if none does. */
function chooseAd(ads: readonly ContextualAd[], intent?: string | null): ContextualAd | null {
  const type = intentToAdType(intent);
  const matchingAds = ads.filter((ad) => ad.type === type);
  const candidates = matchingAds.length ? matchingAds : ads;
  return candidates[Math.floor(Math.random() * candidates.length)] ?? null;
}

let pendingAdsRequest: Promise<ContextualAd[]> | null = null;
/** Ads by feed slot. A closed slot stays empty until the app restarts. */
const adBySlot = createKeyedStore<ContextualAd | 'closed' | null>(null);
onSignOut(() => {
  pendingAdsRequest = null;
  adBySlot.clear();
});

/** Reads the ads once per visit for all slots. After an error, the next slot retries. */
async function readAds(): Promise<ContextualAd[]> {
  pendingAdsRequest ??= callRead('readAds', () =>
    backendClient
      .from('contextual_ads')
      .select('*')
      .eq('active', true)
      .order('priority', { ascending: false })
      .limit(MAX_CANDIDATES),
  ).then((ads) => {
    if (!ads) pendingAdsRequest = null;
    return ads ?? [];
  });
  return pendingAdsRequest;
}

/** Returns the ad for a slot, or null. Sends no request unless ads are allowed. */
export function useSponsoredAd(slotKey: string, intent: string, isAllowed: boolean) {
  const ad = useKeyedValue(adBySlot, slotKey);
  useEffect(() => {
    if (!isAllowed || adBySlot.get(slotKey)) return;
    const isSameSession = createSessionGuard();
    void readAds().then((ads) => {
      if (isSameSession() && !adBySlot.get(slotKey)) adBySlot.set(slotKey, chooseAd(ads, intent));
    });
  }, [slotKey, intent, isAllowed]);
  return { ad: isAllowed && ad !== 'closed' ? ad : null, close: () => adBySlot.set(slotKey, 'closed') };
}
