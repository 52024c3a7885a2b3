export { alpha, on, over } from './colour';
export { type Roles, roles } from './roles';
export { InTheme, ThemeProvider, useRoles, useTheme } from './ThemeProvider';
export { findThemeById, GENDERS, ROYAL_OBSIDIAN, THEMES, type Theme } from './themes';
export * from './tokens';
