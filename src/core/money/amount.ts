/** An amount as it is stored: "R150" is 150, "1,500" and "1 500" are 1500, "150,50" is 150.50; other words stay. */
export function plainAmount(typed: string) {
  const text = typed.trim().replace(/^(?:R|ZAR)\s*(?=\d)/i, '');
  if (/^\d{1,3}([ ,\u00a0]\d{3})+(\.\d*)?$/.test(text)) return text.replace(/[ ,\u00a0]/g, '');
  return /^\d+,\d{1,2}$/.test(text) ? text.replace(',', '.') : text;
}

/** Nothing typed is fine too: it costs nothing. */
export const isPrice = (typed: string) => /^(\d+(\.\d*)?)?$/.test(plainAmount(typed));

export const noPrice = (typed: string) =>
  `“${typed.trim()}” is no price. Type an amount such as 150, or leave it empty.`;
