/** Digits with optional thousands separators, and cents after a full stop or comma. */
const AMOUNT = /^(\d{1,3}(?:[ ,\u00a0\u202f]\d{3})+|\d+)(?:\.(\d*)|,(\d{1,2}))?$/;

/**
 * Normalizes an amount for storage: "R150" and "150 rand" become 150, "1 000,50" becomes 1000.50. Returns
 * other text unchanged.
 */
export function normalizeAmount(input: string) {
  const text = input
    .trim()
    .replace(/^(?:R|ZAR)\s*(?=\d)/i, '')
    .replace(/(\d)\s*(?:rands?|ZAR)$/i, '$1');
  const [, wholeRands, cents, centsAfterComma = cents] = AMOUNT.exec(text) ?? [];
  if (!wholeRands) return text;
  const rand = wholeRands.replace(/\D/g, '');
  return centsAfterComma === undefined ? rand : `${rand}.${centsAfterComma}`;
}

/** Returns the number at the start of a text: "1 000 people" → 1000, "7,5" → 7.5; null if there is none. */
export function leadingNumber(text: string) {
  const [digits] = /^-?[\d\s.,]*/.exec(text.trim()) ?? [''];
  const number = Number.parseFloat(normalizeAmount(digits));
  return Number.isNaN(number) ? null : number;
}

/** Returns whether the text is a valid price. An empty field means free. */
export const isValidPrice = (input: string) => /^(\d+(\.\d*)?)?$/.test(normalizeAmount(input));

export const invalidPriceText = (input: string) =>
  `“${input.trim()}” is no price. Type an amount such as 150, or leave it empty.`;
