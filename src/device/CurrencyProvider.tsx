import { type ReactNode, useEffect, useRef, useState } from 'react';
import { CURRENCIES, type Currency, currencyForCountry, DEFAULT_CURRENCY } from '../core/money/currencies';
import { FxService } from '../core/money/fxService';
import { storage } from '../core/store/storage';
import { LocationService } from './place/locationService';
import { CurrencyContext, createCurrencyState } from './useCurrency';

const CURRENCY_KEY = 'zuzez_currency';
const MANUAL_KEY = 'zuzez_currency_manual';

/** Returns rand instead of a currency whose rate is unknown, so that R 150 never reads as $150. */
const displayCurrencyOf = (currency: Currency) =>
  FxService.knows(currency.code) ? currency : DEFAULT_CURRENCY;

interface CurrencyProviderProps {
  /**
   * False until the introduction screens are done: a location permission refused too early stays refused on
   * iOS.
   */
  mayAskLocation?: boolean;
  children: ReactNode;
}

/** Provides the selected currency, or by default the currency of the user's country. */
export function CurrencyProvider({ mayAskLocation = true, children }: CurrencyProviderProps) {
  const [displayed, setDisplayed] = useState({
    currency: DEFAULT_CURRENCY,
    displayCurrency: DEFAULT_CURRENCY,
    rate: 1,
  });
  const manual = useRef(false);
  const current = useRef<Currency | null>(DEFAULT_CURRENCY);

  const show = (currency: Currency) => {
    const apply = () => {
      const rate = FxService.rateTo(currency.code);
      const displayCurrency = displayCurrencyOf(currency);
      // Each state change re-renders every price, so keep the old state if nothing differs.
      setDisplayed((before) =>
        before.currency === currency && before.displayCurrency === displayCurrency && before.rate === rate
          ? before
          : { currency, displayCurrency, rate },
      );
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
    void storage.set(CURRENCY_KEY, currency.code);
    void storage.set(MANUAL_KEY, '1');
  };

  useEffect(() => {
    current.current = DEFAULT_CURRENCY;
    const start = async () => {
      const [code, isManual] = await Promise.all([storage.get(CURRENCY_KEY), storage.get(MANUAL_KEY)]);
      if (!current.current || manual.current) return;
      manual.current = isManual === '1';
      if (code && CURRENCIES[code]) show(CURRENCIES[code]);
      if (manual.current || !mayAskLocation) return;
      const country = await LocationService.getCountryCode();
      if (!country || !current.current || manual.current) return;
      const localCurrency = currencyForCountry(country);
      show(localCurrency);
      void storage.set(CURRENCY_KEY, localCurrency.code);
    };
    void start();
    return () => {
      current.current = null;
    };
  }, [mayAskLocation]);

  return (
    <CurrencyContext
      value={createCurrencyState(displayed.currency, displayed.displayCurrency, displayed.rate, setCurrency)}
    >
      {children}
    </CurrencyContext>
  );
}
