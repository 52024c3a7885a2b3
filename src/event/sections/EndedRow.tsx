import { useToday } from '../../core/hooks/useMinute';
import { useDistance } from '../../device/place/here';
import { findPlace } from '../../device/place/openPlace';
import { placeAndCity, placeToFind } from '../../eventkit/eventText';
import { Text } from '../../ui/Text';
import { whenText, wrapsByDay } from '../facts';
import type { OfPage } from '../useEventPage';
import { FactRow } from './FactRow';

/** When and where it was. A tap shows the place on the map. */
export function EndedRow({ page: { event, isCancelled } }: OfPage) {
  const today = useToday();
  const distance = useDistance(event);
  const place = placeAndCity(event);
  const where = [place, place && distance].filter(Boolean).join(' · ');
  const when = whenText(event, today);
  const title = isCancelled ? when : `Ended ${when}`;
  const find = placeToFind(event);
  return (
    <FactRow
      icon="calendar"
      title={title.replace(when, wrapsByDay(when))}
      label={`${title}, ${where}`}
      onPress={find ? () => void findPlace(find) : undefined}
    >
      {!!where && <Text variant="caption">{where}</Text>}
    </FactRow>
  );
}
