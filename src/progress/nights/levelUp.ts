import { presentOf } from './counting';

/** A venue that somebody goes to. */
type Regular = string | { name?: string | null; visits?: unknown; count?: unknown };

export interface LevelUp {
  venue: string;
  visits: number;
  message: string;
}

const plain = (name: unknown) => (typeof name === 'string' ? name.trim().toLowerCase() : '');

/** Which of somebody's own venues everybody talks about, the most visited first. */
export function detectSceneLevelUp(
  regulars: readonly (Regular | null)[] = [],
  trending: readonly (string | null)[] = [],
): LevelUp[] {
  const left = new Set(presentOf(trending).map(plain).filter(Boolean));
  return presentOf(regulars)
    .flatMap((regular): LevelUp[] => {
      const own = typeof regular === 'string' ? { name: regular } : regular;
      // Found once, it is not looked for again.
      if (!own.name || !left.delete(plain(own.name))) return [];
      const visits = Number(own.visits ?? own.count ?? 0) || 0;
      return [{ venue: own.name, visits, message: `${own.name} is trending — a spot you helped build` }];
    })
    .sort((a, b) => b.visits - a.visits);
}
