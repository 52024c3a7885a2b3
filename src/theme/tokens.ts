/** Lengths are in layout points, durations in milliseconds. */

export const SPACING = { xs: 4, sm: 8, md: 14, lg: 20, xl: 32, xxl: 48 } as const;

/** Spacing inside cards. */
export const ROW_GAP = 12;
/** Spacing at the edges of the screen. */
export const GUTTER = 16;
/** Spacing below the last row of a page. */
export const PAGE_BOTTOM_SPACE = 96;

export const RADIUS = { card: 22, pill: 20, badge: 8, avatar: 999, input: 14, modal: 28, glass: 18 } as const;

export const DURATION = { fast: 150, base: 220, slow: 380 } as const;

/** Durations as CSS values. */
export const TRANSITION = {
  fast: '150ms ease',
  base: '220ms ease',
  slow: '380ms ease',
  spring: 'cubic-bezier(0.34,1.56,0.64,1)',
} as const;

export const FONT = {
  heading: { fontWeight: '900', letterSpacing: -0.3 },
  subheading: { fontWeight: '800', letterSpacing: 0 },
  label: { fontWeight: '700', letterSpacing: 0.3 },
  badge: { fontWeight: '900', letterSpacing: 0.8 },
  caption: { fontWeight: '600', letterSpacing: 0.1 },
} as const;

export const TEXT_STYLES = {
  display: { fontSize: 28, lineHeight: 32, fontWeight: '900', letterSpacing: -0.5 },
  day: { fontSize: 40, lineHeight: 42, fontWeight: '900', letterSpacing: -1.5 },
  title: { fontSize: 24, lineHeight: 28, fontWeight: '900', letterSpacing: -0.3 },
  sheetTitle: { fontSize: 20, lineHeight: 24, fontWeight: '900', letterSpacing: -0.3 },
  cardTitle: { fontSize: 20, lineHeight: 24, fontWeight: '900', letterSpacing: -0.3 },
  heading: { fontSize: 18, lineHeight: 23, fontWeight: '800' },
  row: { fontSize: 15, lineHeight: 20, fontWeight: '700' },
  body: { fontSize: 15, lineHeight: 22, fontWeight: '400' },
  cardBody: { fontSize: 14, lineHeight: 20, fontWeight: '400' },
  label: { fontSize: 13, lineHeight: 16, fontWeight: '700', letterSpacing: 0.3 },
  caption: { fontSize: 13, lineHeight: 18, fontWeight: '500' },
  small: { fontSize: 12, lineHeight: 16, fontWeight: '600' },
  over: { fontSize: 11, lineHeight: 14, fontWeight: '900', letterSpacing: 0.8, textTransform: 'uppercase' },
  number: { fontSize: 20, lineHeight: 25, fontWeight: '900', fontVariant: ['tabular-nums'] },
  tab: { fontSize: 10, lineHeight: 13, fontWeight: '600' },
} as const;

/** Space around scrollable strips for the keyboard focus ring. */
export const FOCUS_RING_SPACE = 4;

/** Maximum factor by which the system's text size setting enlarges text. */
export const MAX_FONT_SCALE = 1.5;
/** Maximum factor for titles, which are large already. */
export const MAX_TITLE_FONT_SCALE = 1.2;
/** Maximum factor in virtualised lists with fixed row heights. */
export const MAX_LIST_FONT_SCALE = 1.15;

/** Window widths for layouts. From `wide`, a sidebar replaces the tab bar. */
export const BREAKPOINT = { wide: 900, medium: 640, small: 375 } as const;
/** Minimum window width at which sheets are centred cards. */
export const SHEET_CARD_MIN_WIDTH = 768;
/** Minimum content width for a side column next to the feed. */
export const SIDE_COLUMN_MIN_WIDTH = 1060;
export const COLUMN_WIDTH = { feed: 664, browse: 1012, side: 300, gap: 28, sheet: 480, dialog: 326 } as const;

export const Z_INDEX = { toast: 99999, modal: 9000, sidebar: 800, fab: 600, sticky: 100, base: 1 } as const;

export const MOTION = {
  liquid: { tension: 38, friction: 9 },
  spring: { tension: 180, friction: 12 },
  bounce: { tension: 220, friction: 8 },
  drift: 14000,
  shimmer: 1400,
  countUp: 900,
} as const;

/** Converts tension and friction to the spring parameters of Reanimated. */
export const spring = ({ tension, friction }: { tension: number; friction: number }) => ({
  stiffness: (tension - 30) * 3.62 + 194,
  damping: (friction - 8) * 3 + 25,
  mass: 1,
});

export const SHADOW = {
  card: {
    shadowColor: '#000',
    shadowOffset: { width: 0, height: 12 },
    shadowOpacity: 0.6,
    shadowRadius: 40,
    elevation: 10,
  },
  lift: {
    shadowColor: '#000',
    shadowOffset: { width: 0, height: 20 },
    shadowOpacity: 0.75,
    shadowRadius: 60,
    elevation: 16,
  },
  glow: (colour: string) => ({
    shadowColor: colour,
    shadowOffset: { width: 0, height: 0 },
    shadowOpacity: 0.5,
    shadowRadius: 18,
    elevation: 12,
  }),
} as const;

export const GLASS = {
  fill: 'rgba(255,255,255,0.06)',
  fillStrong: 'rgba(255,255,255,0.10)',
  fillFaint: 'rgba(255,255,255,0.035)',
  border: 'rgba(255,255,255,0.16)',
  borderBright: 'rgba(255,255,255,0.28)',
  sheenNative: 'rgba(255,255,255,0.07)',
  sheenWeb: 'linear-gradient(180deg, rgba(255,255,255,0.22) 0%, rgba(255,255,255,0.04) 38%, transparent 60%)',
  innerShadow: 'rgba(0,0,0,0.22)',
  radius: 22,
} as const;

/**
 * Colours with the same meaning in every theme, as solid values. For text, convert them with `colors.ink()`.
 */
export const SIGNAL_COLORS = {
  success: '#10b981',
  warning: '#f59e0b',
  danger: '#ef4444',
  dangerSolid: '#dc2626',
  info: '#3b82f6',
  vibe: '#f97316',
  online: '#10b981',
  backOnline: '#047857',
} as const;

/** Colour of the council and of places where paths meet. */
export const GOLD = '#FFD700';
