import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { TeamMember } from '../../data/events/eventRoles';
import { SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { RoleBadge } from './RoleBadge';

interface CurrentTeamProps {
  team: readonly TeamMember[];
  /** Whose role is being given or taken back. */
  changing: string | null;
  onRevoke: (member: TeamMember) => void;
}

export function CurrentTeam({ team, changing, onRevoke }: CurrentTeamProps) {
  const roles = useRoles();
  if (!team.length) return null;
  return (
    <View style={styles.team}>
      <Text variant="over" accessibilityRole="header">{`Current team (${team.length})`}</Text>
      {team.map((member) => (
        <PersonRow
          key={member.id}
          avatar={{ name: member.username, url: member.avatar_url, size: 40 }}
          title={`@${member.username}`}
          side={<RoleBadge role={member.role} />}
          end={
            changing === member.user_id ? (
              <ActivityIndicator size={20} color={roles.primaryInk} style={styles.busy} />
            ) : (
              <IconButton
                icon="x"
                kind="plain"
                color={roles.ink(roles.danger)}
                label={`Revoke the role of @${member.username}`}
                onPress={() => onRevoke(member)}
              />
            )
          }
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ team: { marginBottom: SPACING.lg }, busy: { width: 44 } });
