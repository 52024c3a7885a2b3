/*
 * Shows the console's log in a box styled like a terminal, with a blinking dot beside the heading
 * while the parent reports work. Lines come from the shared console state, which puts new messages
 * in front, so the latest output is at the top.
 */
import { StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { MONOSPACE_FONT } from '../../theme/fontFamily';
import { Text } from '../../ui/Text';
import { useConsoleState } from './consoleState';
import { PulseIndicator } from './PulseIndicator';

/** Maximum number of rendered lines; older ones stay in memory. */
const MAX_LINES = 200;

/**
 * Simulations passes the busy state of the 'audit' flag here, so actions with another flag run
 * without the dot.
 */
export function ConsoleTerminal({ isBusy }: { isBusy: boolean }) {
  const colors = useColors();
  // As new lines are put in front, cutting from the start keeps the latest: of 250 stored lines,
  // the 50 oldest are not drawn.
  const { lines } = useConsoleState();
  return (
    <>
      <View style={styles.head}>
        <Text variant="over">NEURAL MESH LOGS</Text>
        {isBusy && <PulseIndicator color={colors.primary} />}
      </View>
      <View role="log" aria-label="Neural mesh logs" style={[styles.terminal, { borderColor: colors.line }]}>
        {lines.length ? (
          lines.slice(0, MAX_LINES).map(({ id, msg, timestamp }) => (
            <Text key={id} variant="small" color={colors.ink(colors.success)} style={styles.line}>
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
  line: { fontFamily: MONOSPACE_FONT, fontWeight: '400' },
  idle: { fontStyle: 'italic' },
});
