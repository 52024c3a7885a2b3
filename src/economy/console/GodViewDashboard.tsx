import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { COLUMN_WIDTH, GUTTER, SPACING, useColors } from '../../theme';
import { Column } from '../../ui/Column';
import { useWindow } from '../../ui/useWindow';
import { ConsolePage } from './ConsolePage';
import { ConsoleStats } from './ConsoleStats';
import { ModerationQueue } from './ModerationQueue';
import { Simulations } from './Simulations';
import { useConsoleActions } from './useConsoleActions';

/** Returns whether the signed-in user is an admin; null while the profile is loading. */
export function useIsAdmin() {
  const { user, profile } = useAuth();
  if (!user) return false;
  return profile ? profile.role === 'admin' : null;
}

/** Moderation console for admins. RLS checks the role again for every query and action. */
export default function GodViewDashboard({ onClose }: ScreenProps<'adminConsole'>) {
  const isAdmin = useIsAdmin();
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isAdmin === false) close();
  }, [isAdmin]);
  return (
    isAdmin && (
      <ConsolePage onClose={onClose}>
        <AdminConsole />
      </ConsolePage>
    )
  );
}

function AdminConsole() {
  const { isWide } = useWindow();
  const actions = useConsoleActions();
  const stats = <ConsoleStats onRebalance={() => void actions.rebalance()} />;
  const simulations = <Simulations actions={actions} />;
  if (!isWide) {
    return (
      <ScrollView contentContainerStyle={styles.page}>
        <Column style={styles.column}>
          {stats}
          <ModerationQueue />
          {simulations}
        </Column>
      </ScrollView>
    );
  }
  return (
    <View style={styles.beside}>
      <ScrollView style={styles.queue} contentContainerStyle={styles.page}>
        <Column max={COLUMN_WIDTH.browse}>
          <ModerationQueue />
        </Column>
      </ScrollView>
      <SideColumn>
        {stats}
        {simulations}
      </SideColumn>
    </View>
  );
}

function SideColumn({ children }: { children: ReactNode }) {
  const colors = useColors();
  return (
    <ScrollView
      style={[styles.side, { borderLeftColor: colors.line }]}
      contentContainerStyle={[styles.page, styles.column]}
    >
      {children}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  beside: { flex: 1, flexDirection: 'row', minHeight: 0 },
  queue: { flex: 1 },
  side: { flexGrow: 0, flexShrink: 0, width: 440, borderLeftWidth: 1 },
  page: { padding: GUTTER, paddingBottom: 48 },
  column: { gap: SPACING.sm },
});
