import { type FormatMoney, formatPrice } from './currency';

/** Formats amounts in tests as users in South Africa see them. */
export const formatRand: FormatMoney = (amount, options) => formatPrice(amount, 'ZAR', options);
