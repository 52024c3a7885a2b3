import { within } from '../backend/patience';
import { RATES_URL } from '../settings/settings';
import { storage } from '../store/storage';
import { DAY } from '../time/time';

interface Rates {
  base: 'ZAR';
  /** Units of each currency for one rand. */
  rates: Record<string, number>;
  ts: number;
}

const KEY = 'zuzez_fx_rates_v1';

/** On a dead line a phone would wait for ever, and so would every price. */
const PATIENCE_MS = 15_000;

let kept: Rates | null = null;
let asking: Promise<void> | null = null;
/** The device's clock may have been ahead. */
const fresh = () => kept !== null && Math.abs(Date.now() - kept.ts) < DAY;

async function fetchRates() {
  const read = await within(PATIENCE_MS, (signal) => fetch(`${RATES_URL}/v6/latest/ZAR`, { signal }));
  const answer = await read.json();
  if (answer?.result !== 'success' || !answer.rates) return;
  kept = { base: 'ZAR', rates: answer.rates, ts: Date.now() };
  void storage.setJson(KEY, kept);
}

/** The day's exchange rates; an older copy when the service cannot be reached. */
export const FxService = {
  async getRates(): Promise<Rates | null> {
    if (fresh()) return kept;
    const stored = await storage.getJson<Rates>(KEY);
    if (stored?.rates && stored.ts > (kept?.ts ?? 0)) kept = stored;
    if (fresh()) return kept;
    asking ??= fetchRates()
      .catch(() => {})
      .finally(() => {
        asking = null;
      });
    await asking;
    return kept;
  },

  knows: (code: string) => code === 'ZAR' || Number(kept?.rates[code]) > 0,

  /** 1 while the rate is unknown. */
  rateTo(code: string): number {
    const rate = kept?.rates[code];
    return code !== 'ZAR' && typeof rate === 'number' && rate > 0 ? rate : 1;
  },
};
