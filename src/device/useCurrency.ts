import { useContext } from 'react';
import { createAppContext } from '../core/hooks/createAppContext';
import { type Currency, DEFAULT_CURRENCY } from '../core/money/currencies';
import { type FormatMoney, formatConvertedPrice } from '../core/money/currency';

interface CurrencyState {
  currency: Currency;
  /** Symbol of the displayed currency: rand until the selected currency's rate is known. */
  symbol: string;
  /** Units of the currency per rand. */
  rate: number;
  /** Formats a rand amount in the user's currency. */
  format: FormatMoney;
  setCurrency: (code: string) => void;
}

export const createCurrencyState = (
  currency: Currency,
  displayCurrency: Currency,
  rate: number,
  setCurrency: (code: string) => void,
): CurrencyState => ({
  currency,
  symbol: displayCurrency.symbol,
  rate,
  format: (amount, options) => formatConvertedPrice(amount, displayCurrency, rate, options),
  setCurrency,
});

export const CurrencyContext = createAppContext(
  createCurrencyState(DEFAULT_CURRENCY, DEFAULT_CURRENCY, 1, () => {}),
);

export const useCurrency = () => useContext(CurrencyContext);
