import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { Terminal } from './Terminal';
import { ACTIONS, type Action, type useActions } from './useActions';

const NODES = ['Complexity', 'Game Theory', 'Psychology', 'Cybernetics', 'Summit'];

/** The terminal, and the buttons that write into it. */
export function Simulations({ actions }: { actions: ReturnType<typeof useActions> }) {
  const roles = useRoles();
  const { busy, run } = actions;
  return (
    <>
      <Terminal isBusy={busy.includes('audit')} />
      <View style={styles.buttons}>
        {ACTIONS.map((action) => (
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
        {NODES.map((node) => (
          <View key={node} style={styles.node}>
            <View style={[styles.dot, { backgroundColor: roles.success }]} />
            <Text variant="small">{`NODE_${node.toUpperCase()}_STABLE`}</Text>
          </View>
        ))}
      </View>
    </>
  );
}

function ActionButton({ action, busy, onPress }: { action: Action; busy: boolean; onPress: () => void }) {
  const roles = useRoles();
  const { label, icon, color, framed } = action;
  const ink = roles.softInk(color);
  return (
    <PressableScale
      accessibilityLabel={label}
      accessibilityState={{ disabled: busy, busy }}
      disabled={busy}
      onPress={onPress}
      style={[
        styles.button,
        { backgroundColor: roles.soft(color), borderColor: framed ? roles.primary : 'transparent' },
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
  node: { width: '50%', flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  dot: { width: 7, height: 7, borderRadius: 4 },
});
