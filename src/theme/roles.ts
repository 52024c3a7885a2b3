import { alpha, ink, luminance, on, over } from './colour';
import type { Theme } from './themes';
import { SIGNAL } from './tokens';

/** The scrim over a picture of middling brightness. */
const SCRIM_GROUND = '#1f1f1f';

export type Roles = ReturnType<typeof build>;

function build(theme: Theme) {
  const { background, surface, text, primary } = theme;
  const dark = luminance(background) < 0.35;
  const fill = alpha(text, dark ? 0.07 : 0.06);
  const tint = alpha(primary, 0.16);
  const grounds = [
    surface,
    background,
    over(fill, surface),
    over(fill, over(alpha(primary, 0.11), background)),
  ];

  const inks = new Map<string, string>();
  const softInks = new Map<string, string>();
  const scrimInks = new Map<string, string>();
  const kept = (made: Map<string, string>, c: string, make: () => string) => {
    const known = made.get(c) ?? make();
    made.set(c, known);
    return known;
  };

  return {
    dark,
    background,
    surface,
    /** Pills, fields, stat panels, quiet buttons. */
    fill,
    /** Secondary button, empty track, seen ring. */
    fillStrong: alpha(text, dark ? 0.12 : 0.1),
    line: alpha(text, dark ? 0.1 : 0.12),
    edge: alpha(primary, 0.145),
    edgeTop: alpha(primary, 0.25),
    text,
    muted: ink(theme.textMuted, grounds, text),
    primary,
    onPrimary: on(primary),
    /** Links, the selected tab, a countdown. */
    primaryInk: ink(primary, [...grounds, over(tint, background), over(tint, surface)], text),
    tint,
    tintLine: alpha(primary, 0.4),
    accent: ink(theme.accent, grounds, text),
    success: SIGNAL.success,
    warning: SIGNAL.warning,
    danger: SIGNAL.danger,
    /** Under white text. */
    dangerSolid: SIGNAL.dangerSolid,
    info: SIGNAL.info,
    /** What lies on a picture, with white on it, in every theme. */
    scrim: 'rgba(0,0,0,0.76)',
    scrimSoft: 'rgba(0,0,0,0.6)',
    /** A colour as text on that. */
    scrimInk: (c: string) => kept(scrimInks, c, () => ink(c, [SCRIM_GROUND], '#ffffff')),
    veil: 'rgba(0,0,0,0.62)',
    /** Black or white on a solid colour. */
    on,
    /** Any colour as text or icon on this theme's page, cards and fields. */
    ink: (c: string) => kept(inks, c, () => ink(c, grounds, text)),
    /** A soft ground in a colour. */
    soft: (c: string) => alpha(c, 0.16),
    /** The same colour as text on its own soft ground. */
    softInk: (c: string) =>
      kept(softInks, c, () =>
        ink(
          c,
          grounds.flatMap((ground) => [ground, over(alpha(c, 0.16), ground)]),
          text,
        ),
      ),
  };
}

const built = new WeakMap<Theme, Roles>();

/** Every colour on screen. Computed once for a theme. */
export function roles(theme: Theme): Roles {
  let found = built.get(theme);
  if (!found) {
    found = build(theme);
    built.set(theme, found);
  }
  return found;
}
