/*
 * Puts the log above a column of buttons, one for each console action, and a list of node labels
 * below. The parent owns the actions: a press calls run with the action, and the busy list that
 * comes back decides which buttons show a spinner. Output reaches the terminal through the shared
 * console state and not through props.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { ConsoleTerminal } from './ConsoleTerminal';
import { CONSOLE_ACTIONS, type ConsoleAction, type useConsoleActions } from './useConsoleActions';

/**
 * Plain labels without any state behind them: 'Summit' is drawn as NODE_SUMMIT_STABLE on each
 * render.
 */
const TOPOLOGY_NODES = ['Complexity', 'Game Theory', 'Psychology', 'Cybernetics', 'Summit'];

/** Terminal with the buttons that run simulations. */
export function Simulations({ actions }: { actions: ReturnType<typeof useConsoleActions> }) {
  const colors = useColors();
  // busy is searched by an action's flag, not its label, so actions that share a flag are blocked
  // together.
  const { busy, run } = actions;
  return (
    <>
      <ConsoleTerminal isBusy={busy.includes('audit')} />
      <View style={styles.buttons}>
        {CONSOLE_ACTIONS.map((action) => (
          <ActionButton
            key={action.label}
            action={action}
            busy={busy.includes(action.flag)}
            onPress={() => void run(action)}
          />
        ))}
      </View>
      <View style={styles.nodes}>
        <Text variant="over" style={styles.whole}>
          SAI PhD NODES:
        </Text>
        {TOPOLOGY_NODES.map((node) => (
          <View key={node} style={styles.node}>
            <View style={[styles.dot, { backgroundColor: colors.success }]} />
            <Text variant="small">{`NODE_${node.toUpperCase()}_STABLE`}</Text>
          </View>
        ))}
      </View>
    </>
  );
}

/**
 * While busy, a spinner replaces icon and label and presses are disabled. The accessibility label
 * stays, so a screen reader can still name the button.
 */
function ActionButton({
  action,
  busy,
  onPress,
}: {
  action: ConsoleAction;
  busy: boolean;
  onPress: () => void;
}) {
  const colors = useColors();
  const { label, icon, color, framed } = action;
  const ink = colors.softInk(color);
  // The border is there even without a frame, only transparent, so framed and plain buttons have
  // the same size.
  return (
    <PressableScale
      accessibilityLabel={label}
      accessibilityState={{ disabled: busy, busy }}
      disabled={busy}
      onPress={onPress}
      style={[
        styles.button,
        { backgroundColor: colors.soft(color), borderColor: framed ? colors.primary : 'transparent' },
      ]}
    >
      {busy ? (
        <ActivityIndicator size={16} color={ink} />
      ) : (
        <>
          <Icon name={icon} size={16} color={ink} />
          <Text variant="label" color={ink} style={styles.label}>
            {label}
          </Text>
        </>
      )}
    </PressableScale>
  );
}

/**
 * The heading takes a full row, which pushes the nodes below it. As each node is at least half as
 * wide as the container, no more than two share a row, and five need at least three rows.
 */
const styles = StyleSheet.create({
  buttons: { gap: SPACING.sm },
  button: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    borderWidth: 2,
    borderRadius: RADIUS.input,
    paddingHorizontal: SPACING.sm,
  },
  label: { fontWeight: '800' },
  nodes: { flexDirection: 'row', flexWrap: 'wrap', rowGap: SPACING.sm },
  whole: { width: '100%' },
  node: { minWidth: '50%', flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  dot: { width: 7, height: 7, borderRadius: 4 },
});
