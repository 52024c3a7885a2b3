import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { Spot } from '../../../core/geo';
import { keyOf } from '../../kit/cacheKeys';
import { cachedRead } from '../../kit/queryCache';
import { kindsOf } from './feedPage';

/** Coming events that are hidden while the viewer's age is unknown. */
export interface AgeLimited {
  total: number;
  /** Otherwise within seven days. */
  is_tonight: boolean;
  /** The limit of all of them is 18. */
  is_adult: boolean;
}

export const ageLimitedKey = (near: Spot | null, category = 'all') =>
  keyOf('feed', 'age_limited', category, near?.lat ?? 'any', near?.lon ?? 'where');

/** Counts them near a place; an empty list when there are none. */
export const fetchAgeLimited = (near: Spot | null, category = 'all') =>
  cachedRead<AgeLimited[] | undefined>(ageLimitedKey(near, category), async () => {
    const kinds = await kindsOf(category);
    const wanted = { p_lat: near?.lat, p_lon: near?.lon, p_categories: kinds ? [...kinds] : undefined };
    return (
      (await callRead('fetchAgeLimited', () => backendClient.rpc('age_limited_soon', wanted))) ?? undefined
    );
  });
