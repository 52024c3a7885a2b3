import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SlotRows } from '../../shell/SlotRows';
import { GUTTER, RADIUS, ROW_GAP, useColors } from '../../theme';
import type { EventPageProps } from '../useEventPage';
import { CapacityRow } from './CapacityRow';
import { LiveEventHeader } from './LiveEventHeader';
import { useArrivedCount } from './useArrivedCount';

type AttendancePanelProps = EventPageProps & { onWho: () => void };

/** Who goes and how full it is, each number once. It keeps its height while faces and counts are read. */
export function AttendancePanel(props: AttendancePanelProps) {
  const colors = useColors();
  const { event, hasStarted, isOver, isCancelled } = props.page;
  // Afterwards only faces stand here.
  if (isOver) return event.going ? <CapacityRow page={props.page} onPress={props.onWho} /> : null;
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
      {isRunning ? <LiveAttendance {...props} /> : <CapacityRow page={props.page} onPress={props.onWho} />}
    </View>
  );
}

/** How full it is, and what the door has counted once that is opened. */
function LiveAttendance({ page, onWho }: AttendancePanelProps) {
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
      <CapacityRow page={page} arrivedCount={arrivedCount ?? 0} onPress={onWho}>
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
  // The head's touch area is higher than its text.
  running: { paddingTop: 0, gap: 6 },
});
