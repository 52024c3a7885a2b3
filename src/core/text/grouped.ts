/** "12 345": digits in groups, as South Africa writes them. */
export const grouped = (count: number) => String(count).replace(/\B(?=(\d{3})+$)/g, '\u00a0');
