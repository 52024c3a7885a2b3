import { LevelManager, MAX_LEVEL, xpForLevel } from '../../data/progress/levelManager';

/** Where somebody stands: their level, how much of it is done in whole per cent, and what is missing to the next. */
export function xpProgressOf(xp: number) {
  const level = LevelManager.calculateLevel(xp);
  if (level === MAX_LEVEL) return { level, percent: 100, toNext: 0 };
  const start = xpForLevel(level);
  const next = xpForLevel(level + 1);
  return { level, percent: Math.round(((xp - start) / (next - start)) * 100), toNext: next - xp };
}
