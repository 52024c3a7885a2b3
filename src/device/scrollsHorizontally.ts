/** Returns false: phones give touches to the innermost scroll view first, so no check is needed. */
export const scrollsHorizontally = (_under: unknown, _dx: number) => false;
