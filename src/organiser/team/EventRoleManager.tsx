/*
 * Lets the organiser give team roles to guests and take them back. Choosing a guest opens the role
 * picker, and the picked role goes through assignRole; revoke starts from the member list. Both
 * end in change, which allows one change at a time, reports the result and reloads the team. The
 * reloaded team in turn decides which guests can still be chosen.
 */
import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useBusy } from '../../core/hooks/useBusy';
import { showToast } from '../../core/toast';
import type { GuestListEntry } from '../../data/events/door/guestList';
import { type EventRole, EventRoles, type TeamMember } from '../../data/events/eventRoles';
import { useRead } from '../../data/kit/useRead';
import { haptics } from '../../device/haptics';
import type { ScreenProps } from '../../shell/screens';
import { SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';
import { PagedGuestList } from '../door/PagedGuestList';
import { useGuestList } from '../useGuestList';
import { RoleBadge } from './RoleBadge';
import { RolePicker } from './RolePicker';
import { TeamMemberList } from './TeamMemberList';
import { TEAM_ROLE_KEYS, TEAM_ROLES } from './teamRoles';

/** Assigns team roles to guests who are going or may go. */
export default function EventRoleManager({ event, onClose }: ScreenProps<'eventTeam'>) {
  const colors = useColors();
  const [text, setText] = useState('');
  // The guest whose role is being picked; the role picker is open as long as this is set.
  const [selectedGuest, setSelectedGuest] = useState<GuestListEntry | null>(null);
  // User id of the person whose role is changing, or null. It places the spinner and blocks the
  // choice of another guest.
  const [changing, setChanging] = useState<string | null>(null);
  // The guard against overlapping changes. Its own busy value isn't needed, because changing also
  // tells whose role it is.
  const [, startChange, endChange] = useBusy();
  const team = useRead(event.id, () => EventRoles.team(event.id));
  // Empty until the team has loaded. After a failed load, an error with a retry appears above the
  // list.
  const members = team.value ?? [];
  const guests = useGuestList(event.id, {
    text,
    // Leaves out the event's author and everybody who already has a role. After a successful
    // assignment, the reloaded team therefore removes the guest from this list.
    filter: ({ user_id, status }) =>
      (status === 'going' || status === 'maybe') &&
      user_id !== event.author_id &&
      !members.some((member) => member.user_id === user_id),
  });

  // Taken from EventRoles.assign, so that both actions give change the same shape of result.
  type Stored = Awaited<ReturnType<typeof EventRoles.assign>>;
  // The last argument holds the texts for success and failure. store should report a failure as
  // isStored: false rather than throw, because the steps that end the busy state come after it.
  const change = async (userId: string, store: () => Promise<Stored>, [done, failed]: [string, string]) => {
    // A second call during a running change ends here, before it can move the spinner or store
    // anything.
    if (!startChange()) return;
    setChanging(userId);
    const { isStored, reason } = await store();
    endChange();
    setChanging(null);
    // A reason that comes with the result wins over the general failure text; null falls back to
    // that text.
    showToast(isStored ? done : (reason ?? failed), isStored ? 'success' : 'error');
    // Runs after failures too, so the list shows the roles as they are stored.
    team.reload();
  };
  // Closes the picker before storing, so progress shows as a spinner in the guest's row. For a
  // hidden event, the fallback text explains why nobody can join.
  const assignRole = ({ user_id, username }: GuestListEntry, role: EventRole) => {
    setSelectedGuest(null);
    void change(user_id, () => EventRoles.assign(event.id, user_id, role), [
      `@${username} is now ${TEAM_ROLES[role].label}! 🎉`,
      event.auto_hidden ? 'Nobody joins the team while this Yolv is being checked.' : 'Could not assign role',
    ]);
  };
  // EventRoles.revoke only tells whether it worked. The result is wrapped with a null reason to
  // fit change, so a failure shows the fixed text.
  const revoke = (member: TeamMember) => {
    haptics.medium();
    void change(
      member.user_id,
      async () => ({ isStored: await EventRoles.revoke(member, event.id), reason: null }),
      [`Role revoked from @${member.username}`, 'Could not revoke role'],
    );
  };

  // While a role is changing, onPress is undefined and no other guest can be picked. The search
  // text is trimmed only for the choice of the empty message, so spaces alone don't count as a
  // search there.
  return (
    <Sheet
      title="Manage Team"
      caption={event.title}
      maxHeight={0.85}
      scroll={false}
      padded={false}
      onClose={onClose}
    >
      <View style={[styles.legend, { borderBottomColor: colors.line }]}>
        {TEAM_ROLE_KEYS.map((role) => (
          <RoleBadge key={role} role={role} plain />
        ))}
      </View>
      <PagedGuestList
        guests={guests}
        empty={text.trim() ? 'No attendees match your search.' : 'No going attendees yet.'}
        caption={({ status, city }) => [status === 'maybe' && 'Maybe', city].filter(Boolean).join(' · ')}
        end={({ user_id }) =>
          changing === user_id ? (
            <ActivityIndicator size={20} color={colors.primaryInk} />
          ) : (
            <View style={[styles.assign, { borderColor: colors.tintLine }]}>
              <Icon name="plus" size={14} color="primaryInk" />
              <Text variant="label" color="primaryInk">
                Assign
              </Text>
            </View>
          )
        }
        onPress={changing ? undefined : setSelectedGuest}
        top={
          <View style={styles.top}>
            {team.state === 'error' && (
              <InlineError title="Could not load team data" onRetry={team.reload} style={styles.error} />
            )}
            <TeamMemberList team={members} changing={changing} onRevoke={revoke} />
            <Text variant="over" accessibilityRole="header">
              Add from attendees
            </Text>
            <Text variant="caption">
              Helpers lock in first to be listed here. Where it is full, “Maybe” will do.
            </Text>
            <SearchField
              placeholder="Search by username..."
              value={text}
              onChangeText={setText}
              autoCapitalize="none"
              style={styles.search}
            />
          </View>
        }
      />
      {selectedGuest && (
        <RolePicker
          username={selectedGuest.username}
          onChoose={(role) => assignRole(selectedGuest, role)}
          onClose={() => setSelectedGuest(null)}
        />
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  legend: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: 10,
    rowGap: SPACING.xs,
    paddingHorizontal: SPACING.lg,
    paddingBottom: SPACING.md,
    borderBottomWidth: 1,
  },
  top: { paddingTop: SPACING.md },
  error: { marginBottom: SPACING.md },
  search: { marginVertical: SPACING.sm },
  assign: {
    minHeight: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    borderWidth: 1.5,
    borderRadius: 18,
    paddingHorizontal: SPACING.md,
  },
});
