import { isFreePrice } from '../../core/money/currency';
import { useCurrency } from '../../device/useCurrency';
import { Credit } from '../../ui/Credit';
import type { OfPage } from '../useEventPage';

/** The source of the exchange rate, if the event's prices are converted. */
export function PriceCredit({ page: { event } }: OfPage) {
  const { rate } = useCurrency();
  return rate === 1 || isFreePrice(event.price) ? null : <Credit of="rates" />;
}
