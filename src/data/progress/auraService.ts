const DEFAULT_AURA = '#00f2ff';
const AURA_MAP = new Map([
  ['Music', '#00f2ff'],
  ['Art', '#8b5cf6'],
  ['Tech', '#06b6d4'],
  ['Fashion', '#ec4899'],
  ['Nightlife', '#ef4444'],
  ['Business', '#10b981'],
]);

export const AuraService = {
  /** The colour of somebody's first interest. */
  getAura: (interests?: readonly string[] | null) => AURA_MAP.get(interests?.[0] ?? '') ?? DEFAULT_AURA,

  getAuraGradients: (interests?: readonly string[] | null): [string, string] => [
    AuraService.getAura(interests),
    AuraService.getAura(interests?.slice(1)),
  ],
};
