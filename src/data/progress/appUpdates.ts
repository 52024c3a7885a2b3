import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { queryKey } from '../kit/cacheKeys';
import { cachedRead } from '../kit/queryCache';

export interface ReleaseNote {
  id: string;
  /** "feature", "fix", "improvement" or "security", or "FEAT", "FIX" or "PERF"; case-insensitive. */
  type?: string | null;
  version?: string | null;
  released_at?: string | null;
  title: string;
  description?: string | null;
}

/** Returns the newest release notes; undefined if the request fails. */
export const readAppUpdates = (): Promise<ReleaseNote[] | undefined> =>
  cachedRead(queryKey('app_updates'), async () => {
    const notes = await callRead('readAppUpdates', () =>
      backendClient
        .from('app_updates')
        .select('id, title, description, version, released_at, type')
        .order('released_at', { ascending: false })
        .limit(5),
    );
    return notes ?? undefined;
  });
