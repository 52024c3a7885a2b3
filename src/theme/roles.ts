import { alpha, blendOver, on, readableColor, relativeLuminance } from './colorMath';
import type { Theme } from './themes';
import { SIGNAL_COLORS } from './tokens';

/** Colour of the scrim over a picture of medium brightness, used for calculating the text contrast. */
const SCRIM_BACKGROUND = '#1f1f1f';

export type Colors = ReturnType<typeof buildColors>;

function buildColors(theme: Theme) {
  const { background, surface, text, primary } = theme;
  const dark = relativeLuminance(background) < 0.35;
  const fill = alpha(text, dark ? 0.07 : 0.06);
  const tint = alpha(primary, 0.16);
  const backgrounds = [
    surface,
    background,
    blendOver(fill, surface),
    blendOver(fill, blendOver(alpha(primary, 0.11), background)),
  ];

  const inks = new Map<string, string>();
  const softInks = new Map<string, string>();
  const scrimInks = new Map<string, string>();
  const cachedColor = (cache: Map<string, string>, c: string, make: () => string) => {
    const result = cache.get(c) ?? make();
    cache.set(c, result);
    return result;
  };

  return {
    dark,
    background,
    surface,
    /** Background of pills, fields, stat panels and quiet buttons. */
    fill,
    /** Background of secondary buttons, empty progress tracks and rings of seen stories. */
    fillStrong: alpha(text, dark ? 0.12 : 0.1),
    line: alpha(text, dark ? 0.1 : 0.12),
    edge: alpha(primary, 0.145),
    edgeTop: alpha(primary, 0.25),
    text,
    muted: readableColor(theme.textMuted, backgrounds, text),
    primary,
    onPrimary: on(primary),
    /** For links, the selected tab and countdowns. */
    primaryInk: readableColor(
      primary,
      [...backgrounds, blendOver(tint, background), blendOver(tint, surface)],
      text,
    ),
    tint,
    tintLine: alpha(primary, 0.4),
    accent: readableColor(theme.accent, backgrounds, text),
    success: SIGNAL_COLORS.success,
    warning: SIGNAL_COLORS.warning,
    danger: SIGNAL_COLORS.danger,
    /** Darker red, as background for white text. */
    dangerSolid: SIGNAL_COLORS.dangerSolid,
    info: SIGNAL_COLORS.info,
    /** Background of white text on pictures, in every theme. */
    scrim: 'rgba(0,0,0,0.76)',
    scrimSoft: 'rgba(0,0,0,0.6)',
    /** Returns a colour that is readable as text on the scrim. */
    scrimInk: (c: string) => cachedColor(scrimInks, c, () => readableColor(c, [SCRIM_BACKGROUND], '#ffffff')),
    backdrop: 'rgba(0,0,0,0.62)',
    /** Returns black or white, whichever is readable on a solid colour. */
    on,
    /** Returns a colour that is readable as text or icon on this theme's page, cards and fields. */
    ink: (c: string) => cachedColor(inks, c, () => readableColor(c, backgrounds, text)),
    /** Returns a soft background in this colour. */
    soft: (c: string) => alpha(c, 0.16),
    /** Returns a colour that is readable as text on its own soft background. */
    softInk: (c: string) =>
      cachedColor(softInks, c, () =>
        readableColor(
          c,
          backgrounds.flatMap((background) => [background, blendOver(alpha(c, 0.16), background)]),
          text,
        ),
      ),
  };
}

const colorsByTheme = new WeakMap<Theme, Colors>();

/** Returns all colours of a theme. Computed once per theme. */
export function roles(theme: Theme): Colors {
  let result = colorsByTheme.get(theme);
  if (!result) {
    result = buildColors(theme);
    colorsByTheme.set(theme, result);
  }
  return result;
}
