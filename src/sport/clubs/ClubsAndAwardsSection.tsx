/*
 * Reads a person's clubs and awards separately and shows them as two horizontal strips in a
 * section that starts collapsed. Either strip can appear without the other, and nothing is
 * rendered while both lists are empty or have no value. `ClubStrip` lays out a titled rail, and
 * `ClubTile` is the shared tile for both kinds: given a club id it opens the club screen,
 * otherwise it is plain content.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AwardManager } from '../../data/events/night/awardManager';
import { queryKey } from '../../data/kit/cacheKeys';
import { useCacheRevision } from '../../data/kit/useCacheRevision';
import { useRead } from '../../data/kit/useRead';
import { MembershipManager } from '../../data/sport/membershipManager';
import { openScreen } from '../../shell/screens';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, RADIUS, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import { clubAvatarProps } from './clubAvatarProps';

/** Clubs and awards of a person; hidden if there are none. */
export default function ClubsAndAwardsSection({ userId, refreshKey }: ProfileSlotProps) {
  // Ties the section to the cache entry for this person's clubs, so that a change there leads to a
  // new read below.
  const changes = useCacheRevision(queryKey('clubs', userId));
  // The last argument combines both reasons to read again: refresh key 2 and revision 5 give “2
  // 5”. The space keeps pairs such as 1 and 23 apart from 12 and 3.
  const clubs = useRead(userId, () => MembershipManager.getPlayerClubs(userId), `${refreshKey} ${changes}`);
  // Awards follow the refresh key alone, so a change to the clubs does not alter their key.
  const awards = useRead(userId, () => AwardManager.listForUser(userId), String(refreshKey));
  const colors = useColors();
  // A read that has no value yet looks the same as an empty one here, so the section appears only
  // when the first entries arrive. The check comes after the hooks, which must run on every
  // render.
  if (!clubs.value?.length && !awards.value?.length) return null;
  // `stat_value` is compared with null rather than tested for truth, so a value of 0 is still
  // shown. A null `stat_label` is dropped, leaving the number alone.
  return (
    <CollapsibleSection title="Clubs & Awards" icon="award" defaultOpen={false}>
      {!!clubs.value?.length && (
        <ClubStrip label="Clubs">
          {clubs.value.map(({ id, club_id, role, clubs: club }) => (
            <ClubTile key={id} name={club?.name} clubId={club_id || club?.id}>
              <Avatar {...clubAvatarProps(club, colors.primary, 48)} ring={!!club?.logo_url} />
              <Text variant="label" center numberOfLines={2}>
                {club?.short_name || club?.name}
              </Text>
              <Text variant="small" numberOfLines={1}>
                {role}
              </Text>
            </ClubTile>
          ))}
        </ClubStrip>
      )}
      {!!awards.value?.length && (
        <ClubStrip label="Awards">
          {awards.value.map(({ id, award_icon, award_label, stat_value, stat_label, events: event }) => (
            <ClubTile key={id}>
              <Text style={styles.icon}>{award_icon || '🏆'}</Text>
              <Text variant="label" center numberOfLines={2}>
                {award_label}
              </Text>
              <Text variant="small" center numberOfLines={1}>
                {event?.title}
              </Text>
              {stat_value !== null && (
                <Text variant="label" color="primaryInk" center numberOfLines={2}>
                  {[stat_value, stat_label].filter((part) => part !== null).join(' ')}
                </Text>
              )}
            </ClubTile>
          ))}
        </ClubStrip>
      )}
    </CollapsibleSection>
  );
}

/**
 * The label is used twice: as the visible heading and as the label of the rail itself.
 */
const ClubStrip = ({ label, children }: { label: string; children: ReactNode }) => (
  <View style={styles.strip}>
    <Text variant="over">{label}</Text>
    <Rail label={label} bleed={GUTTER}>
      {children}
    </Rail>
  </View>
);

/** Tile of a club or award. A club's tile opens its page. */
function ClubTile({ name, clubId, children }: { name?: string; clubId?: string; children: ReactNode }) {
  const colors = useColors();
  const tileStyle = [styles.tile, { backgroundColor: colors.fill }];
  // Award tiles pass no `clubId` and stay plain views, as does a club whose id is missing from
  // both the membership and the joined club.
  if (!clubId) {
    return <View style={tileStyle}>{children}</View>;
  }
  return (
    <PressableScale
      accessibilityLabel={`Open ${name}`}
      onPress={() => openScreen('club', { clubId })}
      style={tileStyle}
    >
      {children}
    </PressableScale>
  );
}

/**
 * The fixed width keeps the tiles of a rail even, while the minimum height lets a tile grow when
 * its label needs two lines.
 */
const styles = StyleSheet.create({
  strip: { gap: SPACING.sm },
  tile: {
    width: 128,
    minHeight: 124,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
    padding: SPACING.sm,
    borderRadius: RADIUS.glass,
  },
  icon: { fontSize: 30, lineHeight: 38 },
});
