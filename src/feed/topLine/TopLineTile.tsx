import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../../core/text/thumb';
import type { Event } from '../../data/records';
import { eventImageUrl } from '../../eventkit/eventMedia';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const WIDTH = 130;
const PICTURE = 80;

interface TopLineTileProps {
  event: Partial<Event>;
  /** What is written under the title. */
  line?: { icon?: string; text: string };
  onPress: () => void;
}

/** An event under the top line, once that is unfolded. */
export function TopLineTile({ event, line, onPress }: TopLineTileProps) {
  const roles = useRoles();
  const picture = eventImageUrl(event);
  const title = event.title || 'Event';
  return (
    <PressableScale
      accessibilityLabel={[title, line?.text].filter(Boolean).join(', ')}
      onPress={onPress}
      style={[styles.tile, { backgroundColor: roles.surface, borderColor: roles.edge }]}
    >
      {picture ? (
        <SmartImage source={storageThumb(picture, 2 * WIDTH, 2 * PICTURE)} style={styles.picture} />
      ) : (
        <View style={[styles.picture, styles.empty, { backgroundColor: roles.tint }]}>
          <Icon name="calendar" color="primaryInk" />
        </View>
      )}
      <View style={styles.words}>
        <Text variant="label" numberOfLines={2}>
          {title}
        </Text>
        {!!line?.text && (
          <View style={styles.line}>
            {line.icon && <Icon name={line.icon} size={12} color="muted" />}
            <Text variant="small" numberOfLines={1} style={styles.text}>
              {line.text}
            </Text>
          </View>
        )}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tile: { width: WIDTH, borderRadius: RADIUS.input, borderWidth: 1, overflow: 'hidden' },
  picture: { width: '100%', height: PICTURE },
  empty: { alignItems: 'center', justifyContent: 'center' },
  words: { padding: SPACING.sm, gap: SPACING.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: SPACING.xs },
  text: { flex: 1, minWidth: 0 },
});
