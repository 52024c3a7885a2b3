import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon } from '../../../core/geo';
import { queryKey } from '../../kit/cacheKeys';
import { cachedRead } from '../../kit/queryCache';
import { loadFilterCategories } from './feedPage';

/** Number of upcoming events that are hidden because the viewer's age is unknown. */
export interface AgeLimitedCount {
  total: number;
  /** True for events of tonight, false for events of the next seven days. */
  is_tonight: boolean;
  /** True if all of them require an age of 18. */
  is_adult: boolean;
}

export const ageLimitedCacheKey = (near: LatLon | null, category = 'all') =>
  queryKey('feed', 'age_limited', category, near?.lat ?? 'any', near?.lon ?? 'where');

/** Returns how many events near a location are hidden because the viewer's age is unknown. */
export const fetchAgeLimitedCounts = (near: LatLon | null, category = 'all') =>
  cachedRead<AgeLimitedCount[] | undefined>(ageLimitedCacheKey(near, category), async () => {
    const kinds = await loadFilterCategories(category);
    const args = { p_lat: near?.lat, p_lon: near?.lon, p_categories: kinds ? [...kinds] : undefined };
    return (
      (await callRead('fetchAgeLimitedCounts', () => backendClient.rpc('age_limited_soon', args))) ??
      undefined
    );
  });
