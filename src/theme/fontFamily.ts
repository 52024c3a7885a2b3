import { PLATFORM } from '../core/settings/platform';

/** Phones use their system font by default. */
export const FONT_FAMILY: string | undefined = undefined;
export const MONOSPACE_FONT = PLATFORM === 'ios' ? 'Menlo' : 'monospace';
