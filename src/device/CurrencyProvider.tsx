import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { appContext } from '../core/hooks/appContext';
import { CURRENCIES, type Currency, currencyForCountry, DEFAULT_CURRENCY } from '../core/money/currencies';
import { convertedPrice, setActiveCurrency, setActiveRate } from '../core/money/currency';
import { FxService } from '../core/money/fxService';
import { storage } from '../core/store/storage';
import { LocationService } from './place/locationService';

const KEY = 'zuzez_currency';
const MANUAL_KEY = 'zuzez_currency_manual';

interface CurrencyState {
  currency: Currency;
  /** That of the amounts: rand, until the chosen currency's rate is known. */
  symbol: string;
  /** Units of the currency for one rand. */
  rate: number;
  /** A rand amount as the user sees it. */
  format: (amount: unknown, options?: { decimals?: boolean }) => string;
  setCurrency: (code: string) => void;
}

/** Nobody is to read R 150 as $150. */
const readable = (currency: Currency) => (FxService.knows(currency.code) ? currency : DEFAULT_CURRENCY);

const stateOf = (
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

const CurrencyContext = appContext(stateOf(DEFAULT_CURRENCY, DEFAULT_CURRENCY, 1, () => {}));

export const useCurrency = () => useContext(CurrencyContext);

/** Shows amounts in the currency that the user picked, else in that of the country around. */
export function CurrencyProvider({ children }: { children: ReactNode }) {
  const [shown, setShown] = useState({ currency: DEFAULT_CURRENCY, drawn: DEFAULT_CURRENCY, rate: 1 });
  const manual = useRef(false);
  const current = useRef<Currency | null>(DEFAULT_CURRENCY);

  const show = (currency: Currency) => {
    const apply = () => {
      const rate = FxService.rateTo(currency.code);
      const drawn = readable(currency);
      setActiveCurrency(drawn);
      setActiveRate(rate);
      setShown({ currency, drawn, rate });
    };
    current.current = currency;
    apply();
    if (currency === DEFAULT_CURRENCY) return;
    void FxService.getRates().then(() => {
      if (current.current === currency) apply();
    });
  };

  const setCurrency = (code: string) => {
    const currency = CURRENCIES[code] ?? DEFAULT_CURRENCY;
    manual.current = true;
    show(currency);
    void storage.set(KEY, currency.code);
    void storage.set(MANUAL_KEY, '1');
  };

  useEffect(() => {
    current.current = DEFAULT_CURRENCY;
    const start = async () => {
      const [code, picked] = await Promise.all([storage.get(KEY), storage.get(MANUAL_KEY)]);
      if (!current.current || manual.current) return;
      manual.current = picked === '1';
      if (code && CURRENCIES[code]) show(CURRENCIES[code]);
      if (manual.current) return;
      const country = await LocationService.getCountryCode();
      if (!country || !current.current || manual.current) return;
      const found = currencyForCountry(country);
      show(found);
      void storage.set(KEY, found.code);
    };
    void start();
    return () => {
      current.current = null;
    };
  }, []);

  return (
    <CurrencyContext value={stateOf(shown.currency, shown.drawn, shown.rate, setCurrency)}>
      {children}
    </CurrencyContext>
  );
}
