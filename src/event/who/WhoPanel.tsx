import { StyleSheet, View } from 'react-native';
import { GUTTER, RADIUS, ROW_GAP, useRoles } from '../../theme';
import type { OfPage } from '../useEventPage';
import { CountdownLine } from './CountdownLine';
import { HowFull } from './HowFull';
import { LiveLine } from './LiveLine';

/** Who goes and how full it is, each number once. It keeps its room while the faces and who is there are read. */
export function WhoPanel({ page, onWho }: OfPage & { onWho: () => void }) {
  const roles = useRoles();
  const { event, start, hasStarted, isOver, isCancelled } = page;
  // Afterwards only faces stand here.
  if (isOver && !event.going) return null;
  const isRunning = hasStarted && !isOver && !isCancelled;
  const isAhead = !!start && !hasStarted && !isCancelled;
  const line = <View style={{ height: 1, backgroundColor: roles.line }} />;
  return (
    <View
      style={[
        styles.panel,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      {isRunning && <LiveLine page={page} />}
      {isRunning && line}
      <HowFull page={page} onPress={onWho} />
      {isAhead && line}
      {isAhead && <CountdownLine page={page} />}
    </View>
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
});
