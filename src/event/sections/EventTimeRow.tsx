import { useNow, useToday } from '../../core/hooks/useMinute';
import { endTimeText } from '../../eventkit/eventText';
import { useColors } from '../../theme';
import { Text } from '../../ui/Text';
import { EventCountdown } from '../attendance/EventCountdown';
import { dateAndTimeText, withDayLineBreaks } from '../eventFacts';
import type { EventPageProps } from '../useEventPage';
import { FactRow } from './FactRow';

const ON_NOW_TEXT = 'On now';

/** Shows date and time, with a countdown to the start. While the event is running, shows when it ends. */
export function EventTimeRow({ page, isNarrow }: EventPageProps & { isNarrow: boolean }) {
  const { event, start, hasStarted, isOver, isCancelled } = page;
  const today = useToday();
  return (
    <FactRow
      icon="calendar"
      title={withDayLineBreaks(dateAndTimeText(event, today, isNarrow ? '\n' : undefined))}
    >
      {isCancelled || isOver || !start ? null : hasStarted ? (
        <OnNowLabel page={page} />
      ) : (
        <EventCountdown page={page} />
      )}
    </FactRow>
  );
}

function OnNowLabel({ page: { event } }: EventPageProps) {
  const colors = useColors();
  const until = useNow((now) => endTimeText(event, now));
  return (
    <Text variant="caption">
      <Text variant="caption" color={colors.ink(colors.success)} style={{ fontWeight: '700' }}>
        {ON_NOW_TEXT}
      </Text>
      {until !== ON_NOW_TEXT && ` · ${until.replace('Until', 'until')}`}
    </Text>
  );
}
