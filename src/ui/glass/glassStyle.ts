import type { ViewStyle } from 'react-native';
import { alpha, GLASS, roles, type Theme } from '../../theme';

export type GlassOptions = {
  /**
   * Values from 1.1 use a stronger fill, values up to 0.6 a weaker one. The shadow's opacity scales with the
   * value.
   */
  intensity?: number;
  /** Adds a shadow in the theme's glow colour. */
  glow?: boolean;
  /** Fills the panel with a soft colour. */
  tint?: string | null;
};

const fill = (intensity: number) =>
  intensity >= 1.1 ? GLASS.fillStrong : intensity <= 0.6 ? GLASS.fillFaint : GLASS.fill;

/**
 * Returns the style of a glass panel. Light themes use their own card colours, because white glass would be
 * invisible.
 */
export function glassStyle(theme: Theme, { intensity = 1, glow = false, tint }: GlassOptions): ViewStyle {
  const { dark } = roles(theme);
  const shadowOpacity = 0.4 * intensity;
  return {
    borderRadius: theme.borderRadius ?? GLASS.radius,
    backgroundColor: tint ? alpha(tint, 0.08) : dark ? fill(intensity) : theme.backgroundColor,
    borderWidth: 1,
    borderColor: dark ? GLASS.border : theme.borderColor,
    boxShadow: glow
      ? `0px 0px 20px ${alpha(theme.glowColor ?? theme.primary, shadowOpacity)}`
      : dark
        ? `0px 10px 16px ${alpha('#000000', shadowOpacity)}`
        : undefined,
    overflow: 'hidden',
  };
}
