/** A phone gives a strip its touches before anything around it hears of them. */
export const scrollsHorizontally = (_under: unknown, _dx: number) => false;
