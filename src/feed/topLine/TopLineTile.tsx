import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../../core/text/thumb';
import type { Event } from '../../data/records';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const TILE_WIDTH = 130;
const PICTURE_HEIGHT = 80;

interface TopLineTileProps {
  event: Partial<Event>;
  /** Text below the title. */
  caption?: { icon?: string; text: string };
  onPress: () => void;
}

/** Shows an event in the expanded top line. */
export function TopLineTile({ event, caption, onPress }: TopLineTileProps) {
  const colors = useColors();
  const picture = eventImageUrl(event);
  const title = event.title || 'Event';
  return (
    <PressableScale
      accessibilityLabel={[title, caption?.text].filter(Boolean).join(', ')}
      onPress={onPress}
      style={[styles.tile, { backgroundColor: colors.surface, borderColor: colors.edge }]}
    >
      {picture ? (
        <SmartImage
          source={storageThumb(picture, 2 * TILE_WIDTH, 2 * PICTURE_HEIGHT)}
          style={styles.picture}
        />
      ) : (
        <View style={[styles.picture, styles.empty, { backgroundColor: colors.tint }]}>
          <Icon name="calendar" color="primaryInk" />
        </View>
      )}
      <View style={styles.words}>
        <Text variant="label" numberOfLines={2}>
          {title}
        </Text>
        {!!caption?.text && (
          <View style={styles.line}>
            {caption.icon && <Icon name={caption.icon} size={12} color="muted" />}
            <Text variant="small" numberOfLines={1} style={styles.text}>
              {caption.text}
            </Text>
          </View>
        )}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tile: { width: TILE_WIDTH, borderRadius: RADIUS.input, borderWidth: 1, overflow: 'hidden' },
  picture: { width: '100%', height: PICTURE_HEIGHT },
  empty: { alignItems: 'center', justifyContent: 'center' },
  words: { padding: SPACING.sm, gap: SPACING.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  text: { flex: 1, minWidth: 0 },
});
