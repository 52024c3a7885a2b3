import { PLATFORM } from '../core/settings/platform';

/** Phones write in their own font by themselves. */
export const FAMILY: string | undefined = undefined;
/** Letters of one width. */
export const MONO = PLATFORM === 'ios' ? 'Menlo' : 'monospace';
