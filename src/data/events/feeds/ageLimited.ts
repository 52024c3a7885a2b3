import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon } from '../../../core/geo';
import { queryKey } from '../../kit/cacheKeys';
import { cachedRead } from '../../kit/queryCache';
import { loadFilterCategories } from './feedPage';

/** Coming events that are hidden while the viewer's age is unknown. */
export interface AgeLimitedCount {
  total: number;
  /** Otherwise within seven days. */
  is_tonight: boolean;
  /** The limit of all of them is 18. */
  is_adult: boolean;
}

export const ageLimitedKey = (near: LatLon | null, category = 'all') =>
  queryKey('feed', 'age_limited', category, near?.lat ?? 'any', near?.lon ?? 'where');

/** Counts them near a place; an empty list when there are none. */
export const fetchAgeLimitedCounts = (near: LatLon | null, category = 'all') =>
  cachedRead<AgeLimitedCount[] | undefined>(ageLimitedKey(near, category), async () => {
    const kinds = await loadFilterCategories(category);
    const args = { p_lat: near?.lat, p_lon: near?.lon, p_categories: kinds ? [...kinds] : undefined };
    return (
      (await callRead('fetchAgeLimited', () => backendClient.rpc('age_limited_soon', args))) ?? undefined
    );
  });
