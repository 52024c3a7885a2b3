import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SlotRows } from '../../shell/SlotRows';
import { GUTTER, RADIUS, ROW_GAP, useColors } from '../../theme';
import type { EventPageProps } from '../useEventPage';
import { CapacityRow } from './CapacityRow';
import { LiveEventHeader } from './LiveEventHeader';
import { useArrivedCount } from './useArrivedCount';

type AttendancePanelProps = EventPageProps & { onOpenGuests: () => void };

/** Shows who is going and how full the event is. Keeps its height while loading. */
export function AttendancePanel(props: AttendancePanelProps) {
  const colors = useColors();
  const { event, hasStarted, isOver, isCancelled } = props.page;
  // After the event, only profile pictures are shown.
  if (isOver) return event.going ? <CapacityRow page={props.page} onPress={props.onOpenGuests} /> : null;
  const isRunning = hasStarted && !isCancelled;
  return (
    <View
      role={isRunning ? 'region' : undefined}
      aria-label={isRunning ? 'Live now' : undefined}
      style={[
        styles.panel,
        isRunning && styles.running,
        { backgroundColor: colors.surface, borderColor: colors.edge, borderTopColor: colors.edgeTop },
      ]}
    >
      {isRunning ? (
        <LiveAttendance {...props} />
      ) : (
        <CapacityRow page={props.page} onPress={props.onOpenGuests} />
      )}
    </View>
  );
}

/** Shows the arrivals and the capacity of a running event. When expanded, also shows its live sections. */
function LiveAttendance({ page, onOpenGuests }: AttendancePanelProps) {
  const [isOpen, setOpen] = useState(false);
  const arrivedCount = useArrivedCount(page);
  return (
    <>
      <LiveEventHeader
        page={page}
        arrivedCount={arrivedCount}
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
      />
      <CapacityRow page={page} arrivedCount={arrivedCount ?? 0} onPress={onOpenGuests}>
        {isOpen && <SlotRows host="eventLive" sectionProps={page.section} />}
      </CapacityRow>
    </>
  );
}

const styles = StyleSheet.create({
  panel: {
    gap: ROW_GAP,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    paddingHorizontal: GUTTER,
    paddingVertical: ROW_GAP,
  },
  // Reduce the gap: the header's touch target is taller than its text.
  running: { paddingTop: 0, gap: 6 },
});
