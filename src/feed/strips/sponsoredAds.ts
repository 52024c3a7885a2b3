import { useEffect } from 'react';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { createKeyed, useKeyed } from '../../core/store/keyed';
import { forgetWithPerson, samePerson } from '../../core/store/personal';
import type { Row } from '../../data/records';

export type ContextualAd = Row<'contextual_ads'>;

const CANDIDATES = 5;

const AD_TYPES: Record<string, string> = {
  going_home: 'service',
  service_run: 'service',
  attending: 'event',
  exploring: 'event',
};

/** What suits somebody's intent; null when everything does. */
export const intentToAdType = (intent: string | null | undefined) =>
  intent && Object.hasOwn(AD_TYPES, intent) ? AD_TYPES[intent] : null;

/** One of those that suit the intent, by chance; of all, when none does. */
function chooseAd(ads: readonly ContextualAd[], intent?: string | null): ContextualAd | null {
  const type = intentToAdType(intent);
  const suiting = ads.filter((ad) => ad.type === type);
  const pool = suiting.length ? suiting : ads;
  return pool[Math.floor(Math.random() * pool.length)] ?? null;
}

let reading: Promise<ContextualAd[]> | null = null;
/** What stands at each place of the feed; a closed one stays away until the app is opened again. */
const placed = createKeyed<ContextualAd | 'closed' | null>(null);
forgetWithPerson(() => {
  reading = null;
  placed.clear();
});

/** One read serves all places of a visit; a failed one is tried again by the next place. */
async function readAds(): Promise<ContextualAd[]> {
  reading ??= callRead('readAds', () =>
    backendClient
      .from('contextual_ads')
      .select('*')
      .eq('active', true)
      .order('priority', { ascending: false })
      .limit(CANDIDATES),
  ).then((ads) => {
    if (!ads) reading = null;
    return ads ?? [];
  });
  return reading;
}

/** The sponsored card of one place; null while there is none, and nothing is asked for unless it is allowed. */
export function useAd(place: string, intent: string, isAllowed: boolean) {
  const ad = useKeyed(placed, place);
  useEffect(() => {
    if (!isAllowed || placed.get(place)) return;
    const isSame = samePerson();
    void readAds().then((ads) => {
      if (isSame() && !placed.get(place)) placed.set(place, chooseAd(ads, intent));
    });
  }, [place, intent, isAllowed]);
  return { ad: isAllowed && ad !== 'closed' ? ad : null, close: () => placed.set(place, 'closed') };
}
