/*
 * Shows one club membership as a tappable row with the club's avatar, name, city and sport.
 * Colours come from the theme, the avatar from `clubAvatarProps`. Tapping the row opens the club
 * screen, while the owner's extra button starts `inviteToClub` with the club and the membership's
 * `user_id`. The joined club may be null, so each part that reads it has a fallback or is left
 * out.
 */
import { StyleSheet, View } from 'react-native';
import { capitalize } from '../../data/sport/talentConfig';
import { openScreen } from '../../shell/screens';
import { RADIUS, SPACING, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { PersonRow } from '../../ui/PersonRow';
import { Text } from '../../ui/Text';
import { clubAvatarProps } from './clubAvatarProps';
import { inviteToClub } from './inviteToClub';
import type { ClubMembership } from './useOwnClubs';

/** Club the user belongs to; its owner can invite others. */
export function ClubMembershipRow({ membership }: { membership: ClubMembership }) {
  const colors = useColors();
  const { club_id, role, position, clubs: club } = membership;
  // Either source can supply the id. With neither, the row gets no `onPress`, so the club screen
  // is not opened without an id.
  const clubId = club_id || club?.id;
  return (
    <PersonRow
      avatar={clubAvatarProps(club, colors.primary, 44)}
      title={club?.name ?? ''}
      titleLines={2}
      caption={[capitalize(role), position].filter(Boolean).join(' · ')}
      note={club?.city ?? undefined}
      side={
        !!club?.sport_type && (
          <View style={[styles.sport, { backgroundColor: colors.tint }]}>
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
      onPress={clubId ? () => void openScreen('club', { clubId }) : undefined}
      style={styles.row}
    />
  );
}

/**
 * The sport badge centres its text within a minimum height, so it can still grow with larger text.
 */
const styles = StyleSheet.create({
  row: { minHeight: 68 },
  sport: {
    minHeight: 24,
    justifyContent: 'center',
    paddingHorizontal: SPACING.sm,
    borderRadius: RADIUS.badge,
  },
});
