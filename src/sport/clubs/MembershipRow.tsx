/*
 * Draws a person's club membership as a `PersonRow`, with the crest from `crestOf` and colours
 * from `useRoles`. Pressing the row goes to the club through `openDoor`; for the role `owner` a
 * second button leads to `inviteToClub`. The row keeps no state and works entirely from the
 * `membership` it is given.
 */
import { StyleSheet, View } from 'react-native';
import { capital } from '../../data/sport/talentConfig';
import { openDoor } from '../../shell/doors';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { crestOf } from './crest';
import { inviteToClub } from './inviteToClub';
import type { Membership } from './useClubs';

/** One club that the person belongs to; whoever founded it asks others along. */
export function MembershipRow({ membership }: { membership: Membership }) {
  const roles = useRoles();
  // `clubs` holds a single joined club despite its plural name, hence the renaming. It can be
  // null, which leaves the title empty and removes the sport badge and the invite button.
  const { club_id, role, position, clubs: club } = membership;
  // An empty or null `club_id` falls back to the joined club's id. If both are missing, the row is
  // not pressable.
  const clubId = club_id || club?.id;
  // The caption drops empty parts before joining, so the dot appears only when both role and
  // position exist.
  return (
    <PersonRow
      avatar={crestOf(club, roles.primary, 44)}
      title={club?.name ?? ''}
      titleLines={2}
      caption={[capital(role), position].filter(Boolean).join(' · ')}
      note={club?.city ?? undefined}
      side={
        !!club?.sport_type && (
          <View style={[styles.sport, { backgroundColor: roles.tint }]}>
            <Text variant="small" color="primaryInk">
              {club.sport_type}
            </Text>
          </View>
        )
      }
      end={
        role === 'owner' &&
        !!club && (
          <IconButton
            icon="user-plus"
            label={`Invite to ${club.name}`}
            onPress={() => inviteToClub(club, membership.user_id)}
          />
        )
      }
      onPress={clubId ? () => void openDoor('club', { clubId }) : undefined}
      style={styles.row}
    />
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 68 },
  sport: {
    minHeight: 24,
    justifyContent: 'center',
    paddingHorizontal: SPACING.sm,
    borderRadius: RADIUS.badge,
  },
});
