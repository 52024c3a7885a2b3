import type { BlockConfig } from './blockTypes';

/** Returns a text of the stored config; empty if it is missing or has another type. */
export const textOf = (config: unknown, key: string): string => {
  const value = config && typeof config === 'object' ? (config as BlockConfig)[key] : undefined;
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
};

/** Returns a list of the config; undefined if the block never had this list. */
export const listInConfig = (config: BlockConfig, key: string): unknown[] | undefined =>
  Array.isArray(config[key]) ? config[key] : undefined;

export const toBlockConfig = (storedConfig: unknown): BlockConfig =>
  storedConfig && typeof storedConfig === 'object' && !Array.isArray(storedConfig)
    ? (storedConfig as BlockConfig)
    : {};

/** Returns the typed text if it is a hex color, else the default. */
export const colorOrDefault = (text: string, defaultColor: string) =>
  /^#([\da-f]{3}|[\da-f]{6})$/i.test(text.trim()) ? text.trim() : defaultColor;

/** Returns the URL slug of a page: "sunset-deck-bar" for "Sunset  Deck Bar". */
export const toSlug = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f'’]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
