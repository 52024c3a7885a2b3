import { StyleSheet, View } from 'react-native';
import { shortDate } from '../../core/time/dates';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TimeLeft } from './CountdownLabel';
import { cardTitle } from './cardText';
import type { CardEvent, CardHandlers } from './props';

interface TitleRowProps extends Pick<CardHandlers, 'onSelectEvent'> {
  event: CardEvent;
  isFaded: boolean;
}

/** What it is; beside it the stub with day, time and how long until then. */
export function TitleRow({ event, isFaded, onSelectEvent }: TitleRowProps) {
  const title = cardTitle(event);
  const details = event.poster_mode ? '📋 Details on the poster' : event.description;
  return (
    <View style={styles.row}>
      <PressableScale
        accessibilityLabel={title}
        accessibilityHint="Double-tap to open event details"
        scaleTo={0.98}
        onPress={() => onSelectEvent(event)}
        style={styles.title}
      >
        <Text variant="cardTitle" color={isFaded ? 'muted' : 'text'} numberOfLines={2}>
          {title}
        </Text>
        {!!details && (
          <Text variant="cardBody" color="muted" numberOfLines={event.poster_mode ? 1 : 2}>
            {details}
          </Text>
        )}
      </PressableScale>
      {(event.event_date || event.event_time) && <Stub event={event} />}
    </View>
  );
}

function Stub({ event }: { event: CardEvent }) {
  const roles = useRoles();
  return (
    <View style={[styles.stub, { backgroundColor: roles.fill }]}>
      {!!event.event_date && (
        <Text center numberOfLines={1} style={styles.day}>
          {shortDate(event.event_date)}
        </Text>
      )}
      {!!event.event_time && (
        <Text variant="caption" center numberOfLines={1} style={styles.time}>
          {event.event_time}
        </Text>
      )}
      <TimeLeft event={event}>
        {(text) => (
          <>
            <View style={styles.cut}>
              <View style={[styles.dashes, { borderColor: roles.line }]} />
            </View>
            <Text variant="small" color="primaryInk" center numberOfLines={1} style={styles.left}>
              {text}
            </Text>
          </>
        )}
      </TimeLeft>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: ROW_GAP },
  title: { flex: 1, minWidth: 136, minHeight: 44, gap: SPACING.xs, borderRadius: 8 },
  stub: { minWidth: 66, borderRadius: 10, paddingVertical: 7 },
  day: { fontSize: 14, lineHeight: 18, fontWeight: '800', paddingHorizontal: 6 },
  time: { lineHeight: 17, paddingHorizontal: 6 },
  // A dashed line is drawn as one side of a frame that is cut off below.
  cut: { height: 1, overflow: 'hidden', marginTop: 6, marginBottom: 5 },
  dashes: { height: 3, borderWidth: 1, borderStyle: 'dashed' },
  left: { fontWeight: '800', paddingHorizontal: 5 },
});
