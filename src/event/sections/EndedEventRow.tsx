import { useToday } from '../../core/hooks/useMinute';
import { useDistance } from '../../device/place/lastPosition';
import { searchInMaps } from '../../device/place/openMaps';
import { mapSearchTextOf, venueAndCityOf } from '../../eventkit/eventText';
import { Text } from '../../ui/Text';
import { dateAndTimeText, withDayLineBreaks } from '../eventFacts';
import type { EventPageProps } from '../useEventPage';
import { FactRow } from './FactRow';

/** Shows date and location of a past event. A tap opens the map. */
export function EndedEventRow({ page: { event, isCancelled } }: EventPageProps) {
  const today = useToday();
  const distance = useDistance(event);
  const location = venueAndCityOf(event);
  const where = [location, location && distance].filter(Boolean).join(' · ');
  const when = dateAndTimeText(event, today);
  const title = isCancelled ? when : `Ended ${when}`;
  const find = mapSearchTextOf(event);
  return (
    <FactRow
      icon="calendar"
      title={title.replace(when, withDayLineBreaks(when))}
      label={`${title}, ${where}`}
      onPress={find ? () => void searchInMaps(find) : undefined}
    >
      {!!where && <Text variant="caption">{where}</Text>}
    </FactRow>
  );
}
