/**
 * Maps a reaction key to the glyphs, colours and ring colour of its visual effect. The themes are
 * stored by effect name, and a second table lists the reactions of each effect, which is easy to
 * edit but slow to search. That table is turned once into a `Map` from reaction to effect, and
 * `themeForReaction` goes through it to the theme. Every key gets a theme, so callers need no
 * check for a missing one.
 */
export type EffectTheme = {
  name: string;
  glyphs: readonly string[];
  colors: readonly string[];
  ring: string;
};

/**
 * `satisfies` checks each theme's shape but keeps the exact names, from which `EffectName` is
 * derived. Give each theme four glyphs and four colours: `RisingEmojis` picks them by index modulo
 * 4, and the type doesn't enforce the length.
 */
const EFFECT_THEMES = {
  blackfire: {
    name: 'BLACK FIRE',
    glyphs: ['▲', '✦', '❖', '🔥'],
    colors: ['#2e1065', '#7c3aed', '#c4b5fd', '#f59e0b'],
    ring: '#7c3aed',
  },
  frost: {
    name: 'INVERTED SNOW',
    glyphs: ['❄', '✦', '◆', '•'],
    colors: ['#67e8f9', '#bae6fd', '#ffffff', '#22d3ee'],
    ring: '#67e8f9',
  },
  reverserain: {
    name: 'REVERSE RAIN',
    glyphs: ['💧', '◦', '•', '╱'],
    colors: ['#38bdf8', '#7dd3fc', '#e0f2fe', '#0ea5e9'],
    ring: '#38bdf8',
  },
  royal: {
    name: 'ANTIGRAVITY GOLD',
    glyphs: ['✦', '★', '◆', '•'],
    colors: ['#fde047', '#facc15', '#fff7cd', '#fbbf24'],
    ring: '#fde047',
  },
  love: {
    name: 'RISING HEARTS',
    glyphs: ['♥', '✦', '•', '❤️'],
    colors: ['#fb7185', '#f43f5e', '#fecdd3', '#ffffff'],
    ring: '#fb7185',
  },
  surge: {
    name: 'SURGE',
    glyphs: ['⚡', '✦', '▲', '•'],
    colors: ['#00f2ff', '#67e8f9', '#ffffff', '#22d3ee'],
    ring: '#00f2ff',
  },
  cosmic: {
    name: 'COSMIC',
    glyphs: ['✦', '★', '🌌', '•'],
    colors: ['#a78bfa', '#7c3aed', '#f0abfc', '#22d3ee'],
    ring: '#a78bfa',
  },
  spooky: {
    name: 'SPOOKY',
    glyphs: ['✦', '☁', '•', '◦'],
    colors: ['#86efac', '#a78bfa', '#e5e7eb', '#34d399'],
    ring: '#86efac',
  },
  erupt: {
    name: 'ERUPT',
    glyphs: ['▲', '✦', '✧', '•'],
    colors: ['#f97316', '#ef4444', '#fbbf24', '#fde68a'],
    ring: '#f97316',
  },
  laugh: {
    name: 'TEARS',
    glyphs: ['😂', '✦', '•', '◦'],
    colors: ['#fde047', '#38bdf8', '#ffffff', '#facc15'],
    ring: '#fde047',
  },
} satisfies Record<string, EffectTheme>;

type EffectName = keyof typeof EFFECT_THEMES;

/**
 * The type demands an entry for each theme, so adding a theme without its list doesn't compile.
 * The reaction keys are plain strings, so a misspelled one goes unnoticed here and its reaction
 * falls back to "surge". List a key under one effect only, as the last entry would win.
 */
const REACTIONS_BY_EFFECT: Record<EffectName, string[]> = {
  blackfire: ['fire'],
  frost: ['gem', 'wave', 'sad', 'peace', 'frost'],
  reverserain: ['drip'],
  royal: [
    'crown',
    'star',
    'goat',
    '100',
    'magic',
    'legend',
    'gold',
    'bag',
    'genius',
    'respect',
    'clap',
    'muscle',
    'growth',
    'angel',
    'growth2',
    'starstruck',
    'pray',
    'perfect',
    'lion',
    'sun',
    'cash',
  ],
  love: ['heart', 'vibe', 'real', 'gang', 'love_eyes', 'kiss', 'sparkleheart', 'wink', 'bloom'],
  surge: ['hype', 'rocket', 'electric', 'pulse', 'cool', 'up', 'salute'],
  laugh: ['laugh', 'cheeky'],
  cosmic: [
    'wow',
    'mind',
    'eyes',
    'alien',
    'unicorn',
    'comet',
    'cosmic',
    'mystic',
    'dragon',
    'galaxy',
    'rainbow',
    'hmm',
    'butterfly',
    'moon',
  ],
  spooky: ['skull', 'spooky', 'devilish', 'hush', 'smirk', 'wolf'],
  erupt: ['erupt', 'storm', 'boom', 'rock', 'heat', 'confetti', 'drop', 'party', 'melt', 'bullseye'],
};

/**
 * "party", for example, is stored with "erupt" and so gets the theme "ERUPT". A `Map` finds only
 * keys that were put in, unlike a plain object with its inherited properties. The cast is needed
 * because `Object.entries` types the names as plain strings.
 */
const EFFECT_OF = new Map(
  Object.entries(REACTIONS_BY_EFFECT).flatMap(([effect, keys]) =>
    keys.map((key) => [key, effect as EffectName] as const),
  ),
);

/** Returns the visual effect of a reaction; unknown reactions use "surge". */
export const themeForReaction = (key?: string | null): EffectTheme =>
  EFFECT_THEMES[EFFECT_OF.get(key ?? '') ?? 'surge'];
