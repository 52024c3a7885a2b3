import type { BlockConfig } from './blockKinds';

/** Stored by any version of the app: what is no text reads as none. */
export const textOf = (of: unknown, key: string): string => {
  const value = of && typeof of === 'object' ? (of as BlockConfig)[key] : undefined;
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
};

/** Undefined when the block never had a list. */
export const listOf = (config: BlockConfig, key: string): unknown[] | undefined =>
  Array.isArray(config[key]) ? config[key] : undefined;

export const configOf = (stored: unknown): BlockConfig =>
  stored && typeof stored === 'object' && !Array.isArray(stored) ? (stored as BlockConfig) : {};

/** What was typed as a colour, if it is one. */
export const colourOr = (typed: string, otherwise: string) =>
  /^#([\da-f]{3}|[\da-f]{6})$/i.test(typed.trim()) ? typed.trim() : otherwise;

/** The address under which a page is published: "Sunset  Deck Bar" stands at "sunset-deck-bar". */
export const slugOf = (typed: string) =>
  typed
    .normalize('NFD')
    .replace(/[\u0300-\u036f'’]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
