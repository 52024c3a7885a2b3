import { withoutMissing } from './counting';

type RegularVenue = string | { name?: string | null; visits?: unknown; count?: unknown };

export interface SceneLevelUp {
  venue: string;
  visits: number;
  message: string;
}

const normalizeName = (name: unknown) => (typeof name === 'string' ? name.trim().toLowerCase() : '');

/** Returns the user's regular venues that are trending, most visited first. */
export function detectSceneLevelUp(
  regulars: readonly (RegularVenue | null)[] = [],
  trending: readonly (string | null)[] = [],
): SceneLevelUp[] {
  const left = new Set(withoutMissing(trending).map(normalizeName).filter(Boolean));
  return withoutMissing(regulars)
    .flatMap((regular): SceneLevelUp[] => {
      const regularVenue = typeof regular === 'string' ? { name: regular } : regular;
      // Remove matched venues, so that each is reported once.
      if (!regularVenue.name || !left.delete(normalizeName(regularVenue.name))) return [];
      const visits = Number(regularVenue.visits ?? regularVenue.count ?? 0) || 0;
      return [
        {
          venue: regularVenue.name,
          visits,
          message: `${regularVenue.name} is trending — a spot you helped build`,
        },
      ];
    })
    .sort((a, b) => b.visits - a.visits);
}
