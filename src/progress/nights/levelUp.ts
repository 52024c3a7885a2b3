import { withoutMissing } from './counting';

/** A venue that somebody goes to. */
type RegularVenue = string | { name?: string | null; visits?: unknown; count?: unknown };

export interface SceneLevelUp {
  venue: string;
  visits: number;
  message: string;
}

const normalizeName = (name: unknown) => (typeof name === 'string' ? name.trim().toLowerCase() : '');

/** Which of somebody's own venues everybody talks about, the most visited first. */
export function detectSceneLevelUp(
  regulars: readonly (RegularVenue | null)[] = [],
  trending: readonly (string | null)[] = [],
): SceneLevelUp[] {
  const left = new Set(withoutMissing(trending).map(normalizeName).filter(Boolean));
  return withoutMissing(regulars)
    .flatMap((regular): SceneLevelUp[] => {
      const regularVenue = typeof regular === 'string' ? { name: regular } : regular;
      // Found once, it is not looked for again.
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
