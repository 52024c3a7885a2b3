/*
 * Prints the console's lines, each with its time in front, or an idle message when there are none.
 * The lines come from the console hook and the busy flag from the parent, so the dot can blink
 * before any line has been written.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { MONO } from '../../theme/family';
import { Text } from '../../ui/Text';
import { useConsole } from './consoleState';
import { PulseIndicator } from './PulseIndicator';

/** So many lines are drawn; the others stay. */
const DRAWN = 200;

export function Terminal({ isBusy }: { isBusy: boolean }) {
  const roles = useRoles();
  // Only the first 200 entries are drawn, in the order in which they are stored: of 230, the last
  // 30 are left out. The stored list is not changed, as slice makes a copy.
  const { lines } = useConsole();
  return (
    <>
      <View style={styles.head}>
        <Text variant="over">NEURAL MESH LOGS</Text>
        {isBusy && <PulseIndicator color={roles.primary} />}
      </View>
      <View role="log" aria-label="Neural mesh logs" style={[styles.terminal, { borderColor: roles.line }]}>
        {lines.length ? (
          lines.slice(0, DRAWN).map(({ id, msg, timestamp }) => (
            <Text key={id} variant="small" color={roles.ink(roles.success)} style={styles.line}>
              <Text variant="small" color="primaryInk" style={styles.line}>{`[${timestamp}] `}</Text>
              {msg}
            </Text>
          ))
        ) : (
          <Text variant="small" style={styles.idle}>
            Terminal Idle. Waiting for CEO Command...
          </Text>
        )}
      </View>
    </>
  );
}

/**
 * The ground is a fixed dark colour, while the border and the text take theirs from the theme.
 */
const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  terminal: {
    minHeight: 200,
    padding: SPACING.md,
    gap: SPACING.xs,
    borderWidth: 1,
    borderRadius: RADIUS.input,
    backgroundColor: '#07090a',
  },
  line: { fontFamily: MONO, fontWeight: '400' },
  idle: { fontStyle: 'italic' },
});
