import { abortAfter } from '../backend/requestTimeout';
import { RATES_URL } from '../settings/settings';
import { storage } from '../store/storage';
import { DAY_MS } from '../time/time';

interface Rates {
  base: 'ZAR';
  /** Units of each currency for one rand. */
  rates: Record<string, number>;
  ts: number;
}

const STORAGE_KEY = 'zuzez_fx_rates_v1';

/** `fetch` has no timeout of its own, and all prices wait for the rates. */
const TIMEOUT_MS = 15_000;

let cachedRates: Rates | null = null;
let pendingRequest: Promise<void> | null = null;
/**
 * Returns whether the rates are less than a day old. The device's clock may have been ahead when they were
 * stored.
 */
const isFresh = () => cachedRates !== null && Math.abs(Date.now() - cachedRates.ts) < DAY_MS;

async function fetchRates() {
  const response = await abortAfter(TIMEOUT_MS, (signal) => fetch(`${RATES_URL}/v6/latest/ZAR`, { signal }));
  const body = await response.json();
  if (body?.result !== 'success' || !body.rates) return;
  cachedRates = { base: 'ZAR', rates: body.rates, ts: Date.now() };
  void storage.setJson(STORAGE_KEY, cachedRates);
}

/** Provides daily exchange rates. Uses an older copy if the service can't be reached. */
export const FxService = {
  async getRates(): Promise<Rates | null> {
    if (isFresh()) return cachedRates;
    const storedRates = await storage.getJson<Rates>(STORAGE_KEY);
    if (storedRates?.rates && storedRates.ts > (cachedRates?.ts ?? 0)) cachedRates = storedRates;
    if (isFresh()) return cachedRates;
    pendingRequest ??= fetchRates()
      .catch(() => {})
      .finally(() => {
        pendingRequest = null;
      });
    await pendingRequest;
    return cachedRates;
  },

  knows: (code: string) => code === 'ZAR' || Number(cachedRates?.rates[code]) > 0,

  /** Returns the units of this currency for one rand; 1 if the rate is unknown. */
  rateTo(code: string): number {
    const rate = cachedRates?.rates[code];
    return code !== 'ZAR' && typeof rate === 'number' && rate > 0 ? rate : 1;
  },
};
