import { useNow, useToday } from '../../core/hooks/useMinute';
import { untilText } from '../../eventkit/eventText';
import { useRoles } from '../../theme';
import { Text } from '../../ui/Text';
import { whenText, wrapsByDay } from '../facts';
import type { OfPage } from '../useEventPage';
import { CountdownLine } from '../who/CountdownLine';
import { FactRow } from './FactRow';

const ON_NOW = 'On now';

/** Day and hours, and below them how long until it starts or ends. */
export function WhenRow({ page, isNarrow }: OfPage & { isNarrow: boolean }) {
  const { event, start, hasStarted, isOver, isCancelled } = page;
  const today = useToday();
  return (
    <FactRow icon="calendar" title={wrapsByDay(whenText(event, today, isNarrow ? '\n' : undefined))}>
      {isCancelled || isOver || !start ? null : hasStarted ? (
        <OnNow page={page} />
      ) : (
        <CountdownLine page={page} />
      )}
    </FactRow>
  );
}

function OnNow({ page: { event } }: OfPage) {
  const roles = useRoles();
  const until = useNow((now) => untilText(event, now));
  return (
    <Text variant="caption">
      <Text variant="caption" color={roles.ink(roles.success)} style={{ fontWeight: '700' }}>
        {ON_NOW}
      </Text>
      {until !== ON_NOW && ` · ${until.replace('Until', 'until')}`}
    </Text>
  );
}
