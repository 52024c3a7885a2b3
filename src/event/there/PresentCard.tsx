import { Text as Emoji, StyleSheet, View } from 'react-native';
import { clockText } from '../../core/time/time';
import type { Present } from '../../data/events/night/presence';
import { openProfile } from '../../shell/doors';
import { SPACING, useRoles } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const GHOST = '👻';
export const CARD_HEIGHT = 186;

interface Props {
  person: Present;
  isOwn: boolean;
  /** The viewer has touched down here. */
  canStar: boolean;
  /** How many interests both have. */
  shared: number;
  onStar: () => void;
  onWrite: () => void;
}

/** Somebody at the event. Who hides has neither name nor face, and can't be picked out. */
export function PresentCard({ person, isOwn, canStar, shared, onStar, onWrite }: Props) {
  const roles = useRoles();
  const { id, name, avatarUrl, isGhost, isStarred, isMatch, since } = person;
  const shown = isGhost ? `${GHOST} Ghost` : name || 'Anon';
  const isKnown = !isGhost && !isOwn;
  return (
    <View
      style={[
        styles.card,
        { backgroundColor: roles.fill, borderColor: isMatch ? roles.primary : 'transparent' },
      ]}
    >
      <PressableScale
        disabled={isGhost}
        accessibilityLabel={isGhost ? 'Somebody in hiding' : `View ${shown}'s profile`}
        onPress={() => void openProfile(id, { id, username: name ?? '', avatar_url: avatarUrl })}
        style={styles.person}
      >
        {isGhost ? (
          <View style={[styles.ghost, { backgroundColor: roles.fillStrong }]}>
            <Emoji allowFontScaling={false} style={styles.boo}>
              {GHOST}
            </Emoji>
          </View>
        ) : (
          <Avatar name={name} url={avatarUrl} size={48} />
        )}
        <Text variant="row" numberOfLines={1} center>
          {isOwn ? `${shown} (you)` : shown}
        </Text>
        <Text variant="caption">{clockText(since)}</Text>
      </PressableScale>
      {isKnown && shared > 0 && (
        <Text variant="small" color="primaryInk" center>
          {`${shared} mutual ${shared === 1 ? 'interest' : 'interests'}`}
        </Text>
      )}
      <View style={styles.space} />
      {isMatch && (
        <Button
          kind="smallSoft"
          label="💬 Match!"
          accessibilityLabel={`Match! Write to ${shown}`}
          onPress={onWrite}
          style={styles.button}
        />
      )}
      {isKnown && canStar && (
        <Button
          kind={isStarred ? 'smallDone' : 'smallSoft'}
          label={isStarred ? '⭐ Starred' : '☆ Star'}
          accessibilityLabel={isStarred ? `Starred ${shown}` : `Star ${shown}`}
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
    minHeight: CARD_HEIGHT,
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
