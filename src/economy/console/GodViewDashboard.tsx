/*
 * Lets only admins into the console and splits it into a page for decisions and one for
 * simulations. The role is worked out from the session; a definite no closes the screen, a yes
 * mounts the tabs with the chosen page.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { COLUMN_WIDTH, GUTTER, SPACING } from '../../theme';
import { Column } from '../../ui/Column';
import { Tabs } from '../../ui/Tabs';
import { ConsolePage } from './ConsolePage';
import { ConsoleStats } from './ConsoleStats';
import { FailedJobs } from './FailedJobs';
import { ModerationQueue } from './ModerationQueue';
import { Simulations } from './Simulations';
import { useConsoleActions } from './useConsoleActions';

/** Returns whether the signed-in user is an admin; null while the profile is loading. */
export function useIsAdmin() {
  const { user, profile } = useAuth();
  // Without a user the answer is a definite no, not null, so the console closes instead of waiting
  // for a profile.
  if (!user) return false;
  return profile ? profile.role === 'admin' : null;
}

/** Moderation console for admins. RLS checks the role again for every query and action. */
export default function GodViewDashboard({ onClose }: ScreenProps<'adminConsole'>) {
  const isAdmin = useIsAdmin();
  // Calls the latest onClose without making it a dependency, so a new callback from the parent
  // does not run the effect again.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    // The strict comparison matters: null is falsy too, and would close the console before the
    // role is known.
    if (isAdmin === false) close();
  }, [isAdmin]);
  // Null and false both render nothing, so the queue and the job list mount only for a confirmed
  // admin.
  return (
    isAdmin && (
      <ConsolePage onClose={onClose}>
        <AdminConsole />
      </ConsolePage>
    )
  );
}

/** Simulations have a page of their own, so that nobody takes them for decisions. */
const PAGES = [
  { key: 'decisions', label: 'Decisions' },
  { key: 'simulations', label: 'Simulations' },
] as const;

function AdminConsole() {
  const [page, setPage] = useState<(typeof PAGES)[number]['key']>('decisions');
  // The key gives each page a new ScrollView, so a page starts at the top after a switch.
  return (
    <>
      <Tabs label="God View" items={PAGES} value={page} onChange={setPage} />
      <ScrollView key={page} contentContainerStyle={styles.page}>
        {page === 'decisions' ? (
          <Column max={COLUMN_WIDTH.browse} style={styles.column}>
            <FailedJobs />
            <ModerationQueue />
          </Column>
        ) : (
          <SimulationsPage />
        )}
      </ScrollView>
    </>
  );
}

function SimulationsPage() {
  // Both children get this one object, so they work with the same actions.
  const actions = useConsoleActions();
  return (
    <Column style={styles.column}>
      <ConsoleStats onRebalance={() => void actions.rebalance()} />
      <Simulations actions={actions} />
    </Column>
  );
}

const styles = StyleSheet.create({
  page: { padding: GUTTER, paddingBottom: 48 },
  column: { gap: SPACING.sm },
});
