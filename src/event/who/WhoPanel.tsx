import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SlotRows } from '../../shell/SlotRows';
import { GUTTER, RADIUS, ROW_GAP, useRoles } from '../../theme';
import type { OfPage } from '../useEventPage';
import { HowFull } from './HowFull';
import { LiveHead } from './LiveHead';
import { useCame } from './useCame';

type WhoPanelProps = OfPage & { onWho: () => void };

/** Who goes and how full it is, each number once. It keeps its height while faces and counts are read. */
export function WhoPanel(props: WhoPanelProps) {
  const roles = useRoles();
  const { event, hasStarted, isOver, isCancelled } = props.page;
  // Afterwards only faces stand here.
  if (isOver) return event.going ? <HowFull page={props.page} onPress={props.onWho} /> : null;
  const isRunning = hasStarted && !isCancelled;
  return (
    <View
      role={isRunning ? 'region' : undefined}
      aria-label={isRunning ? 'Live now' : undefined}
      style={[
        styles.panel,
        isRunning && styles.running,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      {isRunning ? <Running {...props} /> : <HowFull page={props.page} onPress={props.onWho} />}
    </View>
  );
}

/** How full it is, and what the door has counted once that is opened. */
function Running({ page, onWho }: WhoPanelProps) {
  const [isOpen, setOpen] = useState(false);
  const came = useCame(page);
  return (
    <>
      <LiveHead page={page} came={came} isOpen={isOpen} onToggle={() => setOpen(!isOpen)} />
      <HowFull page={page} came={came ?? 0} onPress={onWho}>
        {isOpen && <SlotRows host="eventLive" given={page.section} />}
      </HowFull>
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
