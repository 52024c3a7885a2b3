/**
 * Gives browser code the same constant as native builds, fixed to "web".
 */
export const PLATFORM: string = 'web';
