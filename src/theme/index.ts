export { alpha, blendOver, on } from './colorMath';
export { type Colors, roles } from './roles';
export { ThemeOverride, ThemeProvider, useColors, useTheme } from './ThemeProvider';
export { findThemeById, GENDERS, ROYAL_OBSIDIAN, THEMES, type Theme } from './themes';
export * from './tokens';
