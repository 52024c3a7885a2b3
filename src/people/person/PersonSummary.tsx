/*
 * Shows who a person is in a few lines below the profile header: names, rank, birthday and player
 * card, bio, place and presence. It works with a partly loaded profile: what is known appears at
 * once, and a skeleton holds the place of the bio until the profile is read. Presence is a
 * component of its own, with stricter conditions than the rest.
 */
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { getRank } from '../../data/people/ranks';
import { openScreen } from '../../shell/screens';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Chip } from '../../ui/Chip';
import { Icon } from '../../ui/Icon';
import { Skeleton } from '../../ui/Skeleton';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { lastSeenText } from './lastSeenText';
import type { PersonProfile } from './usePersonProfile';

/** Name, bio and presence. */
export function PersonSummary({ personProfile }: { personProfile: PersonProfile }) {
  const colors = useColors();
  // The caller must make sure that a person is there; the assertion doesn't check it.
  const person = personProfile.person!;
  const { username, display_name, bio, location } = person;
  // Until the profile is read, a missing score means that it isn't known yet, so no badge is
  // shown. Once read, a missing score counts as 0 and gets the rank for 0.
  const isRanked = personProfile.isRead || person.vibe_score != null;
  const rank = getRank(Number(person.vibe_score) || 0);
  const rankInk = colors.softInk(rank.color);
  const { playerId } = personProfile;
  // The line for birthday and player card is left out as a whole if it has neither, since an empty
  // line would still add the gap of 6 around it.
  return (
    <View style={styles.words}>
      <Text variant="title" numberOfLines={1}>
        @{username || 'raroz'}
      </Text>
      <View style={[styles.line, styles.called]}>
        {!!display_name && display_name !== username && (
          <Text color="muted" numberOfLines={1} style={styles.name}>
            {display_name}
          </Text>
        )}
        {isRanked && (
          <View style={[styles.rank, { backgroundColor: colors.soft(rank.color) }]}>
            <Icon name="star" size={13} color={rankInk} />
            <Text variant="label" color={rankInk}>
              {rank.name}
            </Text>
          </View>
        )}
      </View>
      {(personProfile.hasBirthday || !!playerId) && (
        <View style={styles.line}>
          {personProfile.hasBirthday && <Chip label="🎂 It's their birthday today!" />}
          {!!playerId && (
            <Chip icon="award" label="View Player Card" onPress={() => openScreen('talent', { playerId })} />
          )}
        </View>
      )}
      {!personProfile.isRead && personProfile.state === 'loading' && <Skeleton width="80%" height={16} />}
      {!!bio && <Text style={styles.bio}>{bio}</Text>}
      <View style={styles.line}>
        {!!location && (
          <View style={styles.fact}>
            <Icon name="map-pin" size={15} color="muted" />
            <Text variant="caption" numberOfLines={1} style={styles.name}>
              {location}
            </Text>
          </View>
        )}
        <PresenceText personProfile={personProfile} />
      </View>
    </View>
  );
}

/**
 * Shows nothing on the own profile or before the profile is read. After that, an online person
 * gets the live dot, and an offline one gets text only if show_online is set: the last visit, or
 * "Offline" if its time is missing.
 */
function PresenceText({ personProfile }: { personProfile: PersonProfile }) {
  const colors = useColors();
  const { isOwn, isRead, isOnline, lastSeen } = personProfile;
  // Runs before the early return below, so that the order of hooks stays the same when the profile
  // changes from unread to read.
  const now = useMinute().getTime();
  // Show no presence for people who don't share it.
  if (isOwn || !isRead || !(isOnline || personProfile.person?.show_online)) return null;
  if (!isOnline)
    return <Text variant="caption">{lastSeen ? `Last seen ${lastSeenText(lastSeen, now)}` : 'Offline'}</Text>;
  return (
    <View style={styles.fact}>
      <StatusDot status="live" />
      <Text variant="caption" color={colors.ink(colors.success)}>
        Online now
      </Text>
    </View>
  );
}

/**
 * The line with the display name has the same minimum height as the rank badge, 24, so a badge
 * that appears later doesn't push down the content below.
 */
const styles = StyleSheet.create({
  words: { gap: 6 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.md, rowGap: 6 },
  called: { minHeight: 24 },
  name: { flexShrink: 1 },
  rank: {
    minHeight: 24,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: SPACING.sm,
    borderRadius: RADIUS.badge,
  },
  bio: { marginTop: 2 },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 6, flexShrink: 1 },
});
