import { type FormatMoney, formatPrice } from './currency';

/** Formats amounts for tests as a user in South Africa sees them. */
export const formatRand: FormatMoney = (amount, options) => formatPrice(amount, 'ZAR', options);
