const UNIT = 50;
const TOP = 100;

/** The experience at which a level of the own page starts. */
export const xpForLevel = (level: number) => (level - 1) ** 2 * UNIT;

/** Where somebody stands: their level, how much of it is done in whole per cent, and what is missing to the next. */
export function xpProgress(xp: number) {
  const level = Math.min(TOP, Math.floor(Math.sqrt(Math.max(0, xp) / UNIT)) + 1);
  if (level === TOP) return { level, percent: 100, toNext: 0 };
  const start = xpForLevel(level);
  const next = xpForLevel(level + 1);
  return { level, percent: Math.round(((xp - start) / (next - start)) * 100), toNext: next - xp };
}
