import { StyleSheet, View } from 'react-native';
import { eventMedia } from '../../eventkit/eventMedia';
import { MediaViewer } from '../../eventkit/media/MediaViewer';
import { SPACING } from '../../theme';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

/** The pictures once more, now whole. */
export function Preview({ page: { event } }: OfPage) {
  const media = eventMedia(event);
  if (!media.length) return null;
  return (
    <View style={styles.block}>
      <Text variant="over">Event preview</Text>
      <MediaViewer
        media={media}
        {...(event.poster_mode && { aspectRatio: 3 / 4, fitToImage: true })}
        eventId={event.id}
      />
    </View>
  );
}

const styles = StyleSheet.create({ block: { paddingTop: SPACING.lg, gap: SPACING.sm } });
