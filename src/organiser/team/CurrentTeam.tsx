/*
 * Renders the current team of an event, each member with a role badge and a button to revoke the
 * role. It stores nothing itself: the parent passes the team and the user whose role is changing,
 * and gets the member back through onRevoke.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { TeamMember } from '../../data/events/eventRoles';
import { SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { useAim } from '../../ui/useAim';
import { RoleBadge } from './RoleBadge';

interface CurrentTeamProps {
  team: readonly TeamMember[];
  /** Whose role is being given or taken back. */
  changing: string | null;
  /**
   * Receives the whole member, not just an id.
   */
  onRevoke: (member: TeamMember) => void;
}

export function CurrentTeam({ team, changing, onRevoke }: CurrentTeamProps) {
  // An empty team shows nothing at all, so no heading with a 0 appears.
  if (!team.length) return null;
  return (
    <View style={styles.team}>
      <Text variant="over" accessibilityRole="header">{`Current team (${team.length})`}</Text>
      {team.map((member) => (
        <Member
          key={member.id}
          member={member}
          isChanging={changing === member.user_id}
          onRevoke={() => onRevoke(member)}
        />
      ))}
    </View>
  );
}

interface MemberProps {
  member: TeamMember;
  isChanging: boolean;
  onRevoke: () => void;
}

/**
 * While this member's role is changing, a spinner replaces the button, so the role can't be
 * revoked twice from here.
 */
function Member({ member, isChanging, onRevoke }: MemberProps) {
  const roles = useRoles();
  // Asked at the moment of the press; onRevoke runs only if it agrees.
  const isMeant = useAim(member.id);
  return (
    <PersonRow
      avatar={{ name: member.username, url: member.avatar_url, size: 40 }}
      title={`@${member.username}`}
      side={<RoleBadge role={member.role} />}
      end={
        isChanging ? (
          <ActivityIndicator size={20} color={roles.primaryInk} style={styles.busy} />
        ) : (
          <IconButton
            icon="x"
            kind="plain"
            color={roles.ink(roles.danger)}
            label={`Revoke the role of @${member.username}`}
            onPress={() => isMeant() && onRevoke()}
          />
        )
      }
    />
  );
}

const styles = StyleSheet.create({ team: { marginBottom: SPACING.lg }, busy: { width: 44 } });
