import type { BlockConfig } from './blockTypes';

/** Stored by any version of the app: what is no text reads as none. */
export const textOf = (of: unknown, key: string): string => {
  const value = of && typeof of === 'object' ? (of as BlockConfig)[key] : undefined;
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
};

/** Undefined when the block never had a list. */
export const listInConfig = (config: BlockConfig, key: string): unknown[] | undefined =>
  Array.isArray(config[key]) ? config[key] : undefined;

export const toBlockConfig = (storedConfig: unknown): BlockConfig =>
  storedConfig && typeof storedConfig === 'object' && !Array.isArray(storedConfig)
    ? (storedConfig as BlockConfig)
    : {};

/** What was typed as a colour, if it is one. */
export const colorOrDefault = (text: string, defaultColor: string) =>
  /^#([\da-f]{3}|[\da-f]{6})$/i.test(text.trim()) ? text.trim() : defaultColor;

/** The address under which a page is published: "Sunset  Deck Bar" stands at "sunset-deck-bar". */
export const toSlug = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f'’]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
