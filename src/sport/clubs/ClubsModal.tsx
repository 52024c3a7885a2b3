/*
 * Shows the user's clubs, pending invitations and a creation form as three tabs in one sheet.
 * `ClubsModal` only waits for a signed-in user; `ClubsContent` does the work. Both lists come from
 * a single `useOwnClubs` read and so share its state and retry, while the form's state comes from
 * `useClubForm`. The sheet uses that form state to guard against losing typed input, and storing a
 * club leads back to the first tab.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { Pill } from '../../ui/Pill';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { ClubForm } from './ClubForm';
import { ClubInvitationCard } from './ClubInvitationCard';
import { ClubMembershipRow } from './ClubMembershipRow';
import { useClubForm } from './useClubForm';
import { useOwnClubs } from './useOwnClubs';

/** The user's clubs and invitations, and a form for a new club. */
export default function ClubsModal(props: ScreenProps<'clubs'>) {
  const { user } = useAuth();
  // Without a user nothing is rendered. The split into two components lets the hooks in
  // `ClubsContent` rely on a definite `userId`.
  return user && <ClubsContent {...props} userId={user.id} />;
}

function ClubsContent({ userId, tab: initialTab, onClose }: ScreenProps<'clubs'> & { userId: string }) {
  // `initialTab` only sets the starting tab; a later change of the prop does not switch it.
  const [tab, setTab] = useState<'my' | 'invitations' | 'create'>(initialTab ?? 'my');
  const { state, value, reload } = useOwnClubs(userId);
  // The form state lives here and not in `ClubForm`, which is unmounted when another tab is
  // chosen. Typed input therefore survives switching tabs, and the footer button can reach `save`.
  const form = useClubForm(userId, () => setTab('my'));
  // The empty defaults cover the time before `value` exists; `state` tells `ListStates` whether
  // the lists are really empty.
  const { memberships = [], invitations = [] } = value ?? {};
  // The clubs count appears once data is loaded, even as “My Clubs (0)”, while invitations show a
  // count only when there are some.
  const tabs = [
    { key: 'my', label: value ? `My Clubs (${memberships.length})` : 'My Clubs' },
    { key: 'invitations', label: invitations.length ? `Invites (${invitations.length})` : 'Invites' },
    { key: 'create', label: '+ Create' },
  ] as const;
  // Any typed text stops a tap on the backdrop from closing the sheet. While a save is running,
  // the input no longer counts as unsaved, but the backdrop stays disabled until the form is
  // cleared.
  return (
    <Sheet
      title="⚔️ My Clubs"
      closeOnBackdrop={!form.hasInput}
      isUnsaved={form.hasInput && !form.isBusy}
      onClose={onClose}
      footer={
        tab === 'create' && (
          <Button
            label="Create Club"
            busy={form.isBusy}
            disabled={!form.canSave}
            onPress={() => void form.save()}
          />
        )
      }
    >
      <View style={styles.page}>
        <View role="tablist" aria-label="Clubs" {...arrowKeyNavigation} style={styles.tabs}>
          {tabs.map(({ key, label }) => (
            <Pill
              key={key}
              role="tab"
              tabIndex={rovingTabIndex(key === tab)}
              label={label}
              selected={key === tab}
              onPress={() => setTab(key)}
            />
          ))}
        </View>
        {tab === 'my' && (
          <ListStates
            state={state}
            label="Your clubs"
            onRetry={reload}
            empty={
              <EmptyState
                icon="shield"
                title="No clubs yet — create one or accept an invitation"
                style={styles.empty}
              />
            }
          >
            {memberships.map((membership) => (
              <ClubMembershipRow key={membership.id} membership={membership} />
            ))}
          </ListStates>
        )}
        {tab === 'invitations' && (
          <ListStates
            state={state}
            label="Invitations"
            onRetry={reload}
            empty={<EmptyState icon="mail" title="No pending invitations" style={styles.empty} />}
          >
            {invitations.map((invitation) => (
              <ClubInvitationCard key={invitation.id} invitation={invitation} />
            ))}
          </ListStates>
        )}
        {tab === 'create' && <ClubForm form={form} />}
      </View>
    </Sheet>
  );
}

/**
 * The tabs may wrap onto a second line, since counts lengthen their labels.
 */
const styles = StyleSheet.create({
  // Minimum height of the empty state, so that the tabs don't move.
  page: { minHeight: 312, gap: ROW_GAP, paddingTop: SPACING.xs },
  tabs: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACING.sm },
  empty: { paddingVertical: SPACING.lg },
});
