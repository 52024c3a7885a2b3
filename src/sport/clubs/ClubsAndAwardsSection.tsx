import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AwardManager } from '../../data/events/night/awardManager';
import { keyOf } from '../../data/kit/cacheKeys';
import { useOutdated } from '../../data/kit/useOutdated';
import { useRead } from '../../data/kit/useRead';
import { MembershipManager } from '../../data/sport/membershipManager';
import { openDoor } from '../../shell/doors';
import type { OwnSection } from '../../shell/slots';
import { GUTTER, RADIUS, SPACING, useRoles } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import { crestOf } from './crest';

/** Where the person belongs, and what they won; away while there is neither. */
export default function ClubsAndAwardsSection({ userId, turn }: OwnSection) {
  const changes = useOutdated(keyOf('clubs', userId));
  const clubs = useRead(userId, () => MembershipManager.getPlayerClubs(userId), `${turn} ${changes}`);
  const awards = useRead(userId, () => AwardManager.listForUser(userId), String(turn));
  const roles = useRoles();
  if (!clubs.value?.length && !awards.value?.length) return null;
  return (
    <CollapsibleSection title="Clubs & Awards" icon="award" defaultOpen={false}>
      {!!clubs.value?.length && (
        <Strip label="Clubs">
          {clubs.value.map(({ id, club_id, role, clubs: club }) => (
            <Tile key={id} name={club?.name} clubId={club_id || club?.id}>
              <Avatar {...crestOf(club, roles.primary, 48)} ring={!!club?.logo_url} />
              <Text variant="label" center numberOfLines={2}>
                {club?.short_name || club?.name}
              </Text>
              <Text variant="small" numberOfLines={1}>
                {role}
              </Text>
            </Tile>
          ))}
        </Strip>
      )}
      {!!awards.value?.length && (
        <Strip label="Awards">
          {awards.value.map(({ id, award_icon, award_label, stat_value, stat_label, events: event }) => (
            <Tile key={id}>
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
            </Tile>
          ))}
        </Strip>
      )}
    </CollapsibleSection>
  );
}

const Strip = ({ label, children }: { label: string; children: ReactNode }) => (
  <View style={styles.strip}>
    <Text variant="over">{label}</Text>
    <Rail label={label} bleed={GUTTER}>
      {children}
    </Rail>
  </View>
);

/** One club or award; a club's opens its page. */
function Tile({ name, clubId, children }: { name?: string; clubId?: string; children: ReactNode }) {
  const roles = useRoles();
  const look = [styles.tile, { backgroundColor: roles.fill }];
  if (!clubId) {
    return <View style={look}>{children}</View>;
  }
  return (
    <PressableScale
      accessibilityLabel={`Open ${name}`}
      onPress={() => openDoor('club', { clubId })}
      style={look}
    >
      {children}
    </PressableScale>
  );
}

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
