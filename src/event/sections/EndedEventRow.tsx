import { useToday } from '../../core/hooks/useMinute';
import { useDistanceText } from '../../device/place/lastPosition';
import { searchInMaps } from '../../device/place/openMaps';
import { mapSearchTextOf, venueAndCityOf } from '../../eventkit/eventText';
import { Text } from '../../ui/Text';
import { dateAndTimeText, withDayLineBreaks } from '../eventFacts';
import type { EventPageProps } from '../useEventPage';
import { FactRow } from './FactRow';

/** Shows date and location of a past event. A tap opens the map. */
export function EndedEventRow({ page: { event, isCancelled } }: EventPageProps) {
  const today = useToday();
  const distance = useDistanceText(event);
  const location = venueAndCityOf(event);
  const locationText = [location, location && distance].filter(Boolean).join(' · ');
  const dateText = dateAndTimeText(event, today);
  const title = isCancelled ? dateText : `Ended ${dateText}`;
  const find = mapSearchTextOf(event);
  return (
    <FactRow
      icon="calendar"
      title={title.replace(dateText, withDayLineBreaks(dateText))}
      label={`${title}, ${locationText}`}
      onPress={find ? () => void searchInMaps(find) : undefined}
    >
      {!!locationText && <Text variant="caption">{locationText}</Text>}
    </FactRow>
  );
}
