import { useEffect, useEffectEvent } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { DoorProps } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { Column } from '../../ui/Column';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { ConsoleTheme } from './ConsoleTheme';
import { Figures } from './Figures';
import { ModerationQueue } from './ModerationQueue';
import { Simulations } from './Simulations';
import { useActions } from './useActions';

/** Whether the signed-in person is an admin; null while their profile is on its way. */
export function useIsAdmin() {
  const { user, profile } = useAuth();
  if (!user) return false;
  return profile ? profile.role === 'admin' : null;
}

/** Where admins decide what stays. The database asks for the role again, with everything that is read or done here. */
export default function GodViewDashboard({ onClose }: DoorProps<'adminConsole'>) {
  const isAdmin = useIsAdmin();
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isAdmin === false) close();
  }, [isAdmin]);
  if (!isAdmin) return null;
  return (
    <ConsoleTheme>
      <Console onClose={onClose} />
    </ConsoleTheme>
  );
}

function Console({ onClose }: { onClose: () => void }) {
  const { wide } = useWindow();
  const actions = useActions();
  const figures = <Figures onRebalance={() => void actions.rebalance()} />;
  const simulations = <Simulations actions={actions} />;
  return (
    <Sheet
      kind="full"
      label="God View"
      scroll={false}
      padded={false}
      width={wide ? 1600 : undefined}
      header={<Header onClose={onClose} />}
      onClose={onClose}
    >
      {wide ? (
        <View style={styles.beside}>
          <ScrollView style={styles.queue} contentContainerStyle={styles.page}>
            <Column max={900}>
              <ModerationQueue />
            </Column>
          </ScrollView>
          <Side>
            {figures}
            {simulations}
          </Side>
        </View>
      ) : (
        <ScrollView contentContainerStyle={styles.page}>
          {figures}
          <ModerationQueue />
          {simulations}
        </ScrollView>
      )}
    </Sheet>
  );
}

function Side({ children }: { children: React.ReactNode }) {
  const roles = useRoles();
  return (
    <ScrollView style={[styles.side, { borderLeftColor: roles.line }]} contentContainerStyle={styles.page}>
      {children}
    </ScrollView>
  );
}

function Header({ onClose }: { onClose: () => void }) {
  const roles = useRoles();
  return (
    <View style={[styles.head, { borderBottomColor: roles.line }]}>
      <View style={styles.titles}>
        <Text variant="sheetTitle" color="primaryInk">
          SUPREME GOD VIEW
        </Text>
        <Text variant="over">PHD-LEVEL SAI NEURAL MESH ACTIVE</Text>
      </View>
      <IconButton kind="framed" icon="shield" label="Close" color={roles.primary} onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: GUTTER,
    paddingVertical: SPACING.sm,
    borderBottomWidth: 1,
  },
  titles: { flex: 1, minWidth: 0 },
  beside: { flex: 1, flexDirection: 'row', minHeight: 0 },
  queue: { flex: 1 },
  side: { flexGrow: 0, flexShrink: 0, width: 420, borderLeftWidth: 1 },
  page: { gap: SPACING.sm, padding: GUTTER, paddingBottom: 48 },
});
