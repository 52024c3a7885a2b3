import { backendClient } from '../../../core/backend/backendClient';
import { callRead } from '../../../core/backend/requests';
import type { LatLon } from '../../../core/geo';
import { queryKey } from '../../kit/cacheKeys';
import { cachedRead } from '../../kit/queryCache';
import { loadFilterCategories } from './feedPage';

/** Number of upcoming events that are hidden because the viewer's age is unknown. */
export interface AgeLimitedCount {
  total: number;
  /** True if they are tonight, else within seven days. */
  is_tonight: boolean;
  /** True if all of them require an age of 18. */
  is_adult: boolean;
}

export const ageLimitedKey = (near: LatLon | null, category = 'all') =>
  queryKey('feed', 'age_limited', category, near?.lat ?? 'any', near?.lon ?? 'where');

/** Counts the hidden events near a location. */
export const fetchAgeLimitedCounts = (near: LatLon | null, category = 'all') =>
  cachedRead<AgeLimitedCount[] | undefined>(ageLimitedKey(near, category), async () => {
    const kinds = await loadFilterCategories(category);
    const args = { p_lat: near?.lat, p_lon: near?.lon, p_categories: kinds ? [...kinds] : undefined };
    return (
      (await callRead('fetchAgeLimited', () => backendClient.rpc('age_limited_soon', args))) ?? undefined
    );
  });
