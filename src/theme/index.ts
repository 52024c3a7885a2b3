export { alpha, contrast, on, over } from './colour';
export { type Roles, roles } from './roles';
export { type ThemeContextValue, ThemeProvider, useRoles, useTheme } from './ThemeProvider';
export { findThemeById, GENDERS, type GenderKey, ROYAL_OBSIDIAN, THEMES, type Theme } from './themes';
export * from './tokens';
