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

/** What suits somebody's intent; null when everything does. */
export const intentToAdType = (intent: string | null | undefined) =>
  intent && Object.hasOwn(AD_TYPE_BY_INTENT, intent) ? AD_TYPE_BY_INTENT[intent] : null;

/** One of those that suit the intent, by chance; of all, when none does. */
function chooseAd(ads: readonly ContextualAd[], intent?: string | null): ContextualAd | null {
  const type = intentToAdType(intent);
  const suiting = ads.filter((ad) => ad.type === type);
  const pool = suiting.length ? suiting : ads;
  return pool[Math.floor(Math.random() * pool.length)] ?? null;
}

let pendingAdsRequest: Promise<ContextualAd[]> | null = null;
/** What stands at each place of the feed; a closed one stays away until the app is opened again. */
const adBySlot = createKeyedStore<ContextualAd | 'closed' | null>(null);
onSignOut(() => {
  pendingAdsRequest = null;
  adBySlot.clear();
});

/** One read serves all places of a visit; a failed one is tried again by the next place. */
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

/** The sponsored card of one place; null while there is none, and nothing is asked for unless it is allowed. */
export function useSponsoredAd(slotKey: string, intent: string, isAllowed: boolean) {
  const ad = useKeyedValue(adBySlot, slotKey);
  useEffect(() => {
    if (!isAllowed || adBySlot.get(slotKey)) return;
    const isSame = createSessionGuard();
    void readAds().then((ads) => {
      if (isSame() && !adBySlot.get(slotKey)) adBySlot.set(slotKey, chooseAd(ads, intent));
    });
  }, [slotKey, intent, isAllowed]);
  return { ad: isAllowed && ad !== 'closed' ? ad : null, close: () => adBySlot.set(slotKey, 'closed') };
}
