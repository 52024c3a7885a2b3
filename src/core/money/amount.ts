/** Thousands stand apart or not, and cents follow a full stop or a comma. */
const AMOUNT = /^(\d{1,3}(?:[ ,\u00a0\u202f]\d{3})+|\d+)(?:\.(\d*)|,(\d{1,2}))?$/;

/** An amount as it is stored: "R150" and "150 rand" are 150, "1,500" is 1500, "1 000,50" is 1000.50; other text stays. */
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

/** Nothing typed is fine too: it costs nothing. */
export const isValidPrice = (input: string) => /^(\d+(\.\d*)?)?$/.test(normalizeAmount(input));

export const invalidPriceText = (input: string) =>
  `“${input.trim()}” is no price. Type an amount such as 150, or leave it empty.`;
