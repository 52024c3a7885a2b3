import { StyleSheet, View } from 'react-native';
import { GUTTER, RADIUS, ROW_GAP, useRoles } from '../../theme';
import type { OfPage } from '../useEventPage';
import { CountdownLine } from './CountdownLine';
import { HowFull } from './HowFull';
import { LiveLine } from './LiveLine';

/** Who goes and how full it is, each number once. It keeps its room while the faces and who is there are read. */
export function WhoPanel({ page, onWho }: OfPage & { onWho: () => void }) {
  const roles = useRoles();
  const { start, hasStarted, isOver, isCancelled } = page;
  const isRunning = hasStarted && !isOver && !isCancelled;
  const isAhead = !!start && !hasStarted && !isCancelled;
  const line = isRunning ? <LiveLine page={page} /> : isAhead && <CountdownLine page={page} />;
  return (
    <View
      style={[
        styles.panel,
        { backgroundColor: roles.surface, borderColor: roles.edge, borderTopColor: roles.edgeTop },
      ]}
    >
      {line && <View style={[styles.line, { borderBottomColor: roles.line }]}>{line}</View>}
      <HowFull page={page} onPress={onWho} />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { borderWidth: 1, borderRadius: RADIUS.glass, paddingHorizontal: GUTTER, paddingVertical: ROW_GAP },
  line: { borderBottomWidth: 1, paddingBottom: ROW_GAP, marginBottom: ROW_GAP },
});
