import { Text as Emoji, StyleSheet, View } from 'react-native';
import { formatTimeOfDay } from '../../core/time/time';
import type { PresentPerson } from '../../data/events/night/presence';
import { openProfile } from '../../shell/screens';
import { SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const GHOST_EMOJI = '👻';
export const PERSON_CARD_HEIGHT = 186;

interface PresentPersonCardProps {
  person: PresentPerson;
  isOwn: boolean;
  /** True if the viewer has touched down here too. */
  canStar: boolean;
  /** Number of interests in common. */
  sharedCount: number;
  onStar: () => void;
  onWrite: () => void;
}

/** Shows a person at the event. Users in ghost mode have no name or picture and can't be starred. */
export function PresentPersonCard({
  person,
  isOwn,
  canStar,
  sharedCount,
  onStar,
  onWrite,
}: PresentPersonCardProps) {
  const colors = useColors();
  const { id, name, avatarUrl, isGhost, isStarred, isMatch, since } = person;
  const displayName = isGhost ? `${GHOST_EMOJI} Ghost` : name || 'Anon';
  const showsDetails = !isGhost && !isOwn;
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: colors.fill, borderColor: isMatch ? colors.primary : 'transparent' },
      ]}
    >
      <PressableScale
        disabled={isGhost}
        accessibilityLabel={isGhost ? 'Somebody in hiding' : `View ${displayName}'s profile`}
        onPress={() => void openProfile(id, { id, username: name ?? '', avatar_url: avatarUrl })}
        style={styles.person}
      >
        {isGhost ? (
          <View style={[styles.ghost, { backgroundColor: colors.fillStrong }]}>
            <Emoji allowFontScaling={false} style={styles.boo}>
              {GHOST_EMOJI}
            </Emoji>
          </View>
        ) : (
          <Avatar name={name} url={avatarUrl} size={48} />
        )}
        <Text variant="row" numberOfLines={1} center>
          {isOwn ? `${displayName} (you)` : displayName}
        </Text>
        <Text variant="caption">{formatTimeOfDay(since)}</Text>
      </PressableScale>
      {showsDetails && sharedCount > 0 && (
        <Text variant="small" color="primaryInk" center>
          {`${sharedCount} mutual ${sharedCount === 1 ? 'interest' : 'interests'}`}
        </Text>
      )}
      <View style={styles.space} />
      {isMatch && (
        <Button
          kind="smallSoft"
          label="💬 Match!"
          accessibilityLabel={`Match! Write to ${displayName}`}
          onPress={onWrite}
          style={styles.button}
        />
      )}
      {showsDetails && canStar && (
        <Button
          kind={isStarred ? 'smallDone' : 'smallSoft'}
          label={isStarred ? '⭐ Starred' : '☆ Star'}
          accessibilityLabel={isStarred ? `Starred ${displayName}` : `Star ${displayName}`}
          disabled={isStarred}
          haptic=""
          onPress={onStar}
          style={styles.button}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    width: 146,
    minHeight: PERSON_CARD_HEIGHT,
    borderRadius: 14,
    borderWidth: 1.5,
    padding: SPACING.sm,
    paddingTop: 10,
    alignItems: 'center',
    gap: SPACING.sm,
  },
  person: { alignSelf: 'stretch', alignItems: 'center', gap: 2, borderRadius: 8 },
  ghost: { width: 48, height: 48, borderRadius: 24, alignItems: 'center', justifyContent: 'center' },
  boo: { fontSize: 24, lineHeight: 30 },
  space: { flex: 1 },
  button: { alignSelf: 'stretch' },
});
