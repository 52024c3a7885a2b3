import { categoryOfInterest } from '../../core/text/interest';

const DEFAULT_AURA = '#00f2ff';
const AURA_MAP = new Map([
  ['music', '#00f2ff'],
  ['art', '#8b5cf6'],
  ['tech', '#06b6d4'],
  ['fashion', '#ec4899'],
  ['nightlife', '#ef4444'],
  ['business', '#10b981'],
]);

export const AuraService = {
  /** Returns the colour of the first interest. */
  getAura: (interests?: readonly string[] | null) =>
    AURA_MAP.get(categoryOfInterest(interests?.[0] ?? '')) ?? DEFAULT_AURA,

  getAuraGradients: (interests?: readonly string[] | null): [string, string] => [
    AuraService.getAura(interests),
    AuraService.getAura(interests?.slice(1)),
  ],
};
