import { PLATFORM } from '../core/settings/platform';

/** Phones write in their own font by themselves. */
export const FONT_FAMILY: string | undefined = undefined;
/** Letters of one width. */
export const MONOSPACE_FONT = PLATFORM === 'ios' ? 'Menlo' : 'monospace';
