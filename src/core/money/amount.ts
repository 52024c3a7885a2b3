/** Thousands stand apart or not, and cents follow a full stop or a comma. */
const AMOUNT = /^(\d{1,3}(?:[ ,\u00a0\u202f]\d{3})+|\d+)(?:\.(\d*)|,(\d{1,2}))?$/;

/** An amount as it is stored: "R150" and "150 rand" are 150, "1,500" is 1500, "1 000,50" is 1000.50; other text stays. */
export function plainAmount(typed: string) {
  const text = typed
    .trim()
    .replace(/^(?:R|ZAR)\s*(?=\d)/i, '')
    .replace(/(\d)\s*(?:rands?|ZAR)$/i, '$1');
  const [, whole, cents, centsAfterComma = cents] = AMOUNT.exec(text) ?? [];
  if (!whole) return text;
  const rand = whole.replace(/\D/g, '');
  return centsAfterComma === undefined ? rand : `${rand}.${centsAfterComma}`;
}

/** Nothing typed is fine too: it costs nothing. */
export const isPrice = (typed: string) => /^(\d+(\.\d*)?)?$/.test(plainAmount(typed));

export const noPrice = (typed: string) =>
  `“${typed.trim()}” is no price. Type an amount such as 150, or leave it empty.`;
