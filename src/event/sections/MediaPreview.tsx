import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { eventMedia } from '../../eventkit/eventMedia';
import { MediaViewer } from '../../eventkit/media/MediaViewer';
import { VideoPreview } from '../../eventkit/media/VideoPreview';
import { GUTTER, SPACING, useColors } from '../../theme';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import type { EventPageProps } from '../useEventPage';

const STRIP_HEIGHT = 112;

/** Shows the event's pictures in full. After the event, shows thumbnails that open on tap. */
export function MediaPreview({ page: { event, isOver } }: EventPageProps) {
  const media = eventMedia(event);
  if (!media.length) return null;
  return (
    <View style={styles.block}>
      <Text variant="over">Event preview</Text>
      {isOver ? (
        <MediaStrip media={media} title={event.title} />
      ) : (
        <MediaViewer
          media={media}
          {...(event.poster_mode && { aspectRatio: 3 / 4, fitToImage: true })}
          eventId={event.id}
        />
      )}
    </View>
  );
}

function MediaStrip({ media, title }: { media: ReturnType<typeof eventMedia>; title: string | null }) {
  const colors = useColors();
  const [openedItem, setOpenedItem] = useState<(typeof media)[number] | null>(null);
  return (
    <>
      <Rail label="Event preview" bleed={GUTTER} gap={SPACING.sm}>
        {media.map((item, index) => {
          const isVideo = item.type === 'video';
          return (
            <PressableScale
              key={`${index}:${item.url}`}
              accessibilityLabel={`Open ${isVideo ? 'video' : 'picture'} ${index + 1}`}
              onPress={() => setOpenedItem(item)}
              style={[styles.tile, { backgroundColor: colors.fill }]}
            >
              {isVideo && item.url ? (
                <VideoPreview url={item.url} />
              ) : (
                <SmartImage source={item.url} style={StyleSheet.absoluteFill} />
              )}
            </PressableScale>
          );
        })}
      </Rail>
      <AvatarViewerModal
        visible={!!openedItem}
        uri={openedItem?.url}
        isVideo={openedItem?.type === 'video'}
        title={title || 'Event preview'}
        onClose={() => setOpenedItem(null)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.sm },
  tile: { width: (STRIP_HEIGHT * 4) / 3, height: STRIP_HEIGHT, borderRadius: 14, overflow: 'hidden' },
});
