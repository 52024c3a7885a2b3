/*
 * Lists the current team with role badges and a button to revoke each role. The parent holds the
 * team and does the revoking; it names the member being changed through `changing`, and that row
 * swaps its button for a spinner.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { TeamMember } from '../../data/events/eventRoles';
import { SPACING, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { useMisTapGuard } from '../../ui/useMisTapGuard';
import { RoleBadge } from './RoleBadge';

interface TeamMemberListProps {
  team: readonly TeamMember[];
  /** Id of the member whose role is being changed. */
  changing: string | null;
  /**
   * Gets the whole member, and is called once the row's mis-tap guard has let the tap through.
   */
  onRevoke: (member: TeamMember) => void;
}

/**
 * `changing` is compared with `user_id`, whereas the React key is `member.id`. A parent has to
 * pass the user id, or no row shows the spinner.
 */
export function TeamMemberList({ team, changing, onRevoke }: TeamMemberListProps) {
  // An empty team drops the heading as well, so "Current team (0)" does not appear.
  if (!team.length) return null;
  return (
    <View style={styles.team}>
      <Text variant="over" accessibilityRole="header">{`Current team (${team.length})`}</Text>
      {team.map((member) => (
        <TeamMemberRow
          key={member.id}
          member={member}
          isChanging={changing === member.user_id}
          onRevoke={() => onRevoke(member)}
        />
      ))}
    </View>
  );
}

interface TeamMemberRowProps {
  member: TeamMember;
  /**
   * While true, the revoke button is gone, so the same member cannot be revoked twice at once.
   * Other rows keep theirs.
   */
  isChanging: boolean;
  onRevoke: () => void;
}

function TeamMemberRow({ member, isChanging, onRevoke }: TeamMemberRowProps) {
  const colors = useColors();
  // Asked at the moment of the tap, not while rendering. If it returns false, `&&` drops the tap
  // and `onRevoke` does not run.
  const isIntentional = useMisTapGuard(member.id);
  return (
    <PersonRow
      avatar={{ name: member.username, url: member.avatar_url, size: 40 }}
      title={`@${member.username}`}
      side={<RoleBadge role={member.role} />}
      end={
        isChanging ? (
          <ActivityIndicator size={20} color={colors.primaryInk} style={styles.busy} />
        ) : (
          <IconButton
            icon="x"
            kind="plain"
            color={colors.ink(colors.danger)}
            label={`Revoke the role of @${member.username}`}
            onPress={() => isIntentional() && onRevoke()}
          />
        )
      }
    />
  );
}

const styles = StyleSheet.create({ team: { marginBottom: SPACING.lg }, busy: { width: 44 } });
