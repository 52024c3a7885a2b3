import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { eventMedia } from '../../eventkit/eventMedia';
import { MediaViewer } from '../../eventkit/media/MediaViewer';
import { StillVideo } from '../../eventkit/media/StillVideo';
import { GUTTER, SPACING, useRoles } from '../../theme';
import { AvatarViewerModal } from '../../ui/media/AvatarViewerModal';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Text } from '../../ui/Text';
import type { OfPage } from '../useEventPage';

const STRIP = 112;

/** The pictures once more, now whole. Of an event that is over, small ones side by side that open. */
export function Preview({ page: { event, isOver } }: OfPage) {
  const media = eventMedia(event);
  if (!media.length) return null;
  return (
    <View style={styles.block}>
      <Text variant="over">Event preview</Text>
      {isOver ? (
        <Strip media={media} title={event.title} />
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

function Strip({ media, title }: { media: ReturnType<typeof eventMedia>; title: string | null }) {
  const roles = useRoles();
  const [opened, setOpened] = useState<(typeof media)[number] | null>(null);
  return (
    <>
      <Rail label="Event preview" bleed={GUTTER} gap={SPACING.sm}>
        {media.map((item, index) => {
          const isVideo = item.type === 'video';
          return (
            <PressableScale
              key={`${index}:${item.url}`}
              accessibilityLabel={`Open ${isVideo ? 'video' : 'picture'} ${index + 1}`}
              onPress={() => setOpened(item)}
              style={[styles.tile, { backgroundColor: roles.fill }]}
            >
              {isVideo && item.url ? (
                <StillVideo url={item.url} />
              ) : (
                <SmartImage source={item.url} style={StyleSheet.absoluteFill} />
              )}
            </PressableScale>
          );
        })}
      </Rail>
      <AvatarViewerModal
        visible={!!opened}
        uri={opened?.url}
        isVideo={opened?.type === 'video'}
        title={title || 'Event preview'}
        onClose={() => setOpened(null)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  block: { gap: SPACING.sm },
  tile: { width: (STRIP * 4) / 3, height: STRIP, borderRadius: 14, overflow: 'hidden' },
});
