import { StyleSheet, View } from 'react-native';
import type { LiveNowItem } from '../../data/people/activityFeedManager';
import { ProfilePictureLink } from '../../eventkit/ProfilePictureLink';
import { alpha, RADIUS, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

interface Props {
  live: LiveNowItem;
  /** Uses the full width. */
  isWide?: boolean;
  onPress: () => void;
}

/** A user who is out now, with their event: the picture opens their profile, the card the event. */
export function LiveBubble({ live: { actor, event }, isWide, onPress }: Props) {
  const colors = useColors();
  return (
    <View>
      <PressableScale
        accessibilityLabel={`${actor.username} is live at ${event.title}`}
        onPress={onPress}
        style={[
          styles.card,
          isWide && styles.wide,
          { backgroundColor: colors.surface, borderColor: alpha(colors.success, 0.38) },
        ]}
      >
        <Avatar name={actor.username} url={actor.avatar_url} size={40} online background={colors.surface} />
        <View style={styles.text}>
          <Text variant="row" numberOfLines={1}>
            @{actor.username}
          </Text>
          <Text variant="caption" numberOfLines={1}>
            {event.venue_name || event.title}
          </Text>
        </View>
      </PressableScale>
      <ProfilePictureLink person={actor} size={40} position={{ top: '50%', left: 31 }} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    minWidth: 156,
    maxWidth: 210,
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 10,
    paddingVertical: SPACING.sm,
    borderRadius: RADIUS.glass,
    borderWidth: 1,
  },
  wide: { maxWidth: '100%' },
  text: { flexShrink: 1, minWidth: 0 },
});
