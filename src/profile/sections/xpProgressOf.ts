import { LevelManager, MAX_LEVEL, xpForLevel } from '../../data/progress/levelManager';

/** Returns level, progress in whole percent, and the XP missing to the next level. */
export function xpProgressOf(xp: number) {
  const level = LevelManager.calculateLevel(xp);
  if (level === MAX_LEVEL) return { level, percent: 100, toNext: 0 };
  const start = xpForLevel(level);
  const next = xpForLevel(level + 1);
  return { level, percent: Math.round(((xp - start) / (next - start)) * 100), toNext: next - xp };
}
