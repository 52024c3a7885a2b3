/** Color in which a card flashes after a reaction. Defaults to the primary color. */
export const REACTION_FLASH_COLORS: Readonly<Partial<Record<string, string>>> = {
  fire: '#f97316',
  heart: '#ef4444',
  hype: '#f59e0b',
  wow: '#8b5cf6',
  laugh: '#facc15',
  crown: '#fbbf24',
  gem: '#06b6d4',
  rocket: '#3b82f6',
  '100': '#10b981',
  wave: '#0ea5e9',
  star: '#eab308',
  magic: '#a78bfa',
  electric: '#00f2ff',
  goat: '#84cc16',
  clap: '#fb923c',
};
