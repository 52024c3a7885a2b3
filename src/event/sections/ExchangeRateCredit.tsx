import { isFreePrice } from '../../core/money/currency';
import { useCurrency } from '../../device/useCurrency';
import { DataCredit } from '../../ui/DataCredit';
import type { EventPageProps } from '../useEventPage';

/** Names the source of the exchange rate if prices are converted. */
export function ExchangeRateCredit({ page: { event } }: EventPageProps) {
  const { rate } = useCurrency();
  return rate === 1 || isFreePrice(event.price) ? null : <DataCredit source="rates" />;
}
