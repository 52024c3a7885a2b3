import { useContext } from 'react';
import { appContext } from '../core/hooks/appContext';
import { type Currency, DEFAULT_CURRENCY } from '../core/money/currencies';
import { convertedPrice, type Money } from '../core/money/currency';

interface CurrencyState {
  currency: Currency;
  /** That of the amounts: rand, until the chosen currency's rate is known. */
  symbol: string;
  /** Units of the currency for one rand. */
  rate: number;
  /** Formats a rand amount in the user's currency. */
  format: Money;
  setCurrency: (code: string) => void;
}

export const currencyState = (
  currency: Currency,
  drawn: Currency,
  rate: number,
  setCurrency: (code: string) => void,
): CurrencyState => ({
  currency,
  symbol: drawn.symbol,
  rate,
  format: (amount, options) => convertedPrice(amount, drawn, rate, options),
  setCurrency,
});

export const CurrencyContext = appContext(currencyState(DEFAULT_CURRENCY, DEFAULT_CURRENCY, 1, () => {}));

export const useCurrency = () => useContext(CurrencyContext);
