import { formatPrice, type Money } from './currency';

/** Formats amounts for tests as a user in South Africa sees them. */
export const rand: Money = (amount, options) => formatPrice(amount, 'ZAR', options);
