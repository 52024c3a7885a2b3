/** A theme of the app. The last nine members are its card style. */
export type Theme = {
  id: string;
  name: string;
  background: string;
  surface: string;
  primary: string;
  accent: string;
  text: string;
  textMuted: string;
  glowColor: string;
  borderRadius: number;
  borderWidth: number;
  borderColor: string;
  backgroundColor: string;
  shadowColor: string;
  shadowOffset: { width: number; height: number };
  shadowOpacity: number;
  shadowRadius: number;
  elevation: number;
};

export const GENDERS = { MALE: 'male', FEMALE: 'female', NON_BINARY: 'non_binary' } as const;
export type GenderKey = (typeof GENDERS)[keyof typeof GENDERS];

type ThemeColors = Pick<
  Theme,
  'id' | 'name' | 'background' | 'surface' | 'primary' | 'accent' | 'text' | 'textMuted'
> &
  Partial<Pick<Theme, 'borderColor' | 'backgroundColor'>>;

const card = {
  borderRadius: 18,
  borderWidth: 1,
  shadowColor: '#000',
  shadowOffset: { width: 0, height: 8 },
  shadowRadius: 12,
  elevation: 8,
};

const dark = (themeColors: ThemeColors): Theme => ({
  ...card,
  borderColor: 'rgba(255, 255, 255, 0.15)',
  backgroundColor: 'rgba(255, 255, 255, 0.07)',
  shadowOpacity: 0.45,
  glowColor: themeColors.primary,
  ...themeColors,
});

const light = (themeColors: ThemeColors): Theme => ({
  ...card,
  borderColor: 'rgba(0,0,0,0.10)',
  backgroundColor: 'rgba(255,255,255,0.55)',
  shadowOpacity: 0.15,
  glowColor: themeColors.primary,
  ...themeColors,
});

export const THEMES: Record<GenderKey, Theme[]> = {
  male: [
    dark({
      id: 'royal_obsidian',
      name: 'Royal Obsidian',
      background: '#0d1112',
      surface: '#131a1c',
      primary: '#00f2ff',
      accent: '#b8c1c2',
      text: '#ffffff',
      textMuted: 'rgba(255,255,255,0.55)',
    }),
    dark({
      id: 'steel_navy',
      name: 'Steel Navy',
      background: '#0a1628',
      surface: '#0d1f38',
      primary: '#4a90d9',
      accent: '#b8c1c2',
      text: '#ffffff',
      textMuted: 'rgba(200,220,255,0.55)',
      borderColor: 'rgba(74,144,217,0.25)',
      backgroundColor: 'rgba(74,144,217,0.08)',
    }),
    dark({
      id: 'royal_gold',
      name: 'Royal Gold',
      background: '#100d00',
      surface: '#1a1500',
      primary: '#f5c518',
      accent: '#c9a227',
      text: '#ffffff',
      textMuted: 'rgba(255,230,100,0.55)',
      borderColor: 'rgba(245,197,24,0.2)',
      backgroundColor: 'rgba(245,197,24,0.06)',
    }),
    dark({
      id: 'inferno_rave',
      name: 'Inferno Rave',
      background: '#0c0500',
      surface: '#1a0a00',
      primary: '#ff4500',
      accent: '#ff8c00',
      text: '#fff5e6',
      textMuted: 'rgba(255,140,0,0.55)',
      borderColor: 'rgba(255,69,0,0.25)',
      backgroundColor: 'rgba(255,69,0,0.08)',
    }),
    light({
      id: 'arctic_drift',
      name: 'Arctic Drift',
      background: '#f0f8ff',
      surface: '#dceeff',
      primary: '#0077b6',
      accent: '#023e8a',
      text: '#011f3f',
      textMuted: 'rgba(1,31,63,0.5)',
      borderColor: 'rgba(0,119,182,0.2)',
      backgroundColor: 'rgba(0,119,182,0.07)',
    }),
    light({
      id: 'chrome_loft',
      name: 'Chrome Loft',
      background: '#f4f4f5',
      surface: '#e4e4e7',
      primary: '#18181b',
      accent: '#71717a',
      text: '#09090b',
      textMuted: 'rgba(9,9,11,0.45)',
      borderColor: 'rgba(24,24,27,0.15)',
      backgroundColor: 'rgba(24,24,27,0.05)',
    }),
    light({
      id: 'savanna_dusk',
      name: 'Savanna Dusk',
      background: '#fdf6e3',
      surface: '#f5e8c8',
      primary: '#b5541c',
      accent: '#8b3a0f',
      text: '#3b1f0a',
      textMuted: 'rgba(59,31,10,0.5)',
      borderColor: 'rgba(181,84,28,0.2)',
      backgroundColor: 'rgba(181,84,28,0.07)',
    }),
    light({
      id: 'white_noise',
      name: 'White Noise',
      background: '#ffffff',
      surface: '#f1f5f9',
      primary: '#0f172a',
      accent: '#64748b',
      text: '#0f172a',
      textMuted: 'rgba(15,23,42,0.45)',
      borderColor: 'rgba(15,23,42,0.12)',
      backgroundColor: 'rgba(15,23,42,0.04)',
    }),
  ],
  female: [
    dark({
      id: 'rose_noir',
      name: 'Rose Noir',
      background: '#1a0d10',
      surface: '#240d14',
      primary: '#ff6b9d',
      accent: '#c9607a',
      text: '#ffffff',
      textMuted: 'rgba(255,180,210,0.55)',
      borderColor: 'rgba(255,107,157,0.2)',
      backgroundColor: 'rgba(255,107,157,0.07)',
    }),
    dark({
      id: 'amethyst_crown',
      name: 'Amethyst Crown',
      background: '#120820',
      surface: '#1c0d2e',
      primary: '#9b59b6',
      accent: '#d4a8e8',
      text: '#ffffff',
      textMuted: 'rgba(212,168,232,0.55)',
      borderColor: 'rgba(155,89,182,0.25)',
      backgroundColor: 'rgba(155,89,182,0.08)',
    }),
    dark({
      id: 'abyss_bloom',
      name: 'Abyss Bloom',
      background: '#00080f',
      surface: '#001220',
      primary: '#00e5c8',
      accent: '#00b89c',
      text: '#e0fffc',
      textMuted: 'rgba(0,229,200,0.5)',
      borderColor: 'rgba(0,229,200,0.22)',
      backgroundColor: 'rgba(0,229,200,0.07)',
    }),
    dark({
      id: 'velvet_noir',
      name: 'Velvet Noir',
      background: '#0e0005',
      surface: '#1c000c',
      primary: '#e8c97a',
      accent: '#c9a84c',
      text: '#fdf0d5',
      textMuted: 'rgba(232,201,122,0.55)',
      borderColor: 'rgba(232,201,122,0.2)',
      backgroundColor: 'rgba(232,201,122,0.06)',
    }),
    light({
      id: 'peony_mist',
      name: 'Peony Mist',
      background: '#fff5f8',
      surface: '#ffe4ee',
      primary: '#d6336c',
      accent: '#9c1a3d',
      text: '#2d0d1a',
      textMuted: 'rgba(45,13,26,0.5)',
      borderColor: 'rgba(214,51,108,0.2)',
      backgroundColor: 'rgba(214,51,108,0.07)',
    }),
    light({
      id: 'latte_haze',
      name: 'Latte Haze',
      background: '#fdf8f1',
      surface: '#f5e9d8',
      primary: '#a0522d',
      accent: '#6b3217',
      text: '#2c1503',
      textMuted: 'rgba(44,21,3,0.48)',
      borderColor: 'rgba(160,82,45,0.2)',
      backgroundColor: 'rgba(160,82,45,0.07)',
    }),
    light({
      id: 'lavender_haze',
      name: 'Lavender Haze',
      background: '#f8f5ff',
      surface: '#eee6ff',
      primary: '#7c3aed',
      accent: '#5b21b6',
      text: '#1e0850',
      textMuted: 'rgba(30,8,80,0.48)',
      borderColor: 'rgba(124,58,237,0.2)',
      backgroundColor: 'rgba(124,58,237,0.07)',
    }),
    light({
      id: 'pearl_blush',
      name: 'Pearl Blush',
      background: '#fff0f5',
      surface: '#ffe0ec',
      primary: '#c9607a',
      accent: '#8b2a44',
      text: '#1a0a10',
      textMuted: 'rgba(139,42,68,0.6)',
      borderColor: 'rgba(201,96,122,0.25)',
      backgroundColor: 'rgba(201,96,122,0.08)',
    }),
  ],
  non_binary: [
    dark({
      id: 'cosmic_void',
      name: 'Cosmic Void',
      background: '#0f0a1e',
      surface: '#170d30',
      primary: '#7c3aed',
      accent: '#a78bfa',
      text: '#ffffff',
      textMuted: 'rgba(167,139,250,0.55)',
      borderColor: 'rgba(124,58,237,0.25)',
      backgroundColor: 'rgba(124,58,237,0.08)',
    }),
    dark({
      id: 'solar_eclipse',
      name: 'Solar Eclipse',
      background: '#0f0800',
      surface: '#1a1000',
      primary: '#f97316',
      accent: '#fbbf24',
      text: '#ffffff',
      textMuted: 'rgba(249,115,22,0.65)',
      borderColor: 'rgba(249,115,22,0.22)',
      backgroundColor: 'rgba(249,115,22,0.07)',
    }),
    dark({
      id: 'aurora_veil',
      name: 'Aurora Veil',
      background: '#020b0e',
      surface: '#051318',
      primary: '#00ff9f',
      accent: '#c850c0',
      text: '#e0fff8',
      textMuted: 'rgba(0,255,159,0.5)',
      borderColor: 'rgba(0,255,159,0.2)',
      backgroundColor: 'rgba(0,255,159,0.06)',
    }),
    dark({
      id: 'vaporwave',
      name: 'Vaporwave',
      background: '#0d0019',
      surface: '#160030',
      primary: '#ff2d78',
      accent: '#00d4ff',
      text: '#ffffff',
      textMuted: 'rgba(255,45,120,0.6)',
      borderColor: 'rgba(255,45,120,0.25)',
      backgroundColor: 'rgba(255,45,120,0.07)',
    }),
    light({
      id: 'wabi_sabi',
      name: 'Wabi Sabi',
      background: '#f7f5f0',
      surface: '#eeead8',
      primary: '#3a6b35',
      accent: '#1f4028',
      text: '#1a1a0f',
      textMuted: 'rgba(26,26,15,0.48)',
      borderColor: 'rgba(58,107,53,0.2)',
      backgroundColor: 'rgba(58,107,53,0.07)',
    }),
    light({
      id: 'kalahari',
      name: 'Kalahari',
      background: '#fdf9f0',
      surface: '#f5ead4',
      primary: '#c2410c',
      accent: '#78350f',
      text: '#292109',
      textMuted: 'rgba(41,33,9,0.48)',
      borderColor: 'rgba(194,65,12,0.2)',
      backgroundColor: 'rgba(194,65,12,0.07)',
    }),
    light({
      id: 'candy_grid',
      name: 'Candy Grid',
      background: '#fafafa',
      surface: '#f0f4ff',
      primary: '#8b5cf6',
      accent: '#ec4899',
      text: '#0f0a1e',
      textMuted: 'rgba(15,10,30,0.45)',
      borderColor: 'rgba(139,92,246,0.2)',
      backgroundColor: 'rgba(139,92,246,0.06)',
    }),
    light({
      id: 'editorial_cloud',
      name: 'Editorial Cloud',
      background: '#ffffff',
      surface: '#f0fdff',
      primary: '#0891b2',
      accent: '#0e7490',
      text: '#0c1a1f',
      textMuted: 'rgba(12,26,31,0.45)',
      borderColor: 'rgba(8,145,178,0.18)',
      backgroundColor: 'rgba(8,145,178,0.05)',
    }),
  ],
};

/** Storage key of the theme on this device: gender and index. */
export const SAVED_THEME_KEY = '@zuzez_theme';

export const ROYAL_OBSIDIAN = THEMES.male[0];

export const themeAt = (gender: unknown, index: unknown): Theme | undefined =>
  Object.hasOwn(THEMES, gender as string) && Number.isInteger(index)
    ? THEMES[gender as GenderKey][index as number]
    : undefined;

/** Returns the gender group and index of a theme, or null if the id is unknown. */
export function findThemeById(id: string | null | undefined) {
  if (!id) return null;
  for (const gender of Object.values(GENDERS)) {
    const index = THEMES[gender].findIndex((theme) => theme.id === id);
    if (index >= 0) return { gender, index, theme: THEMES[gender][index] };
  }
  return null;
}
