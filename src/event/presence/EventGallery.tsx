import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { storageThumb } from '../../core/text/thumb';
import { GalleryManager } from '../../data/events/galleryManager';
import { useRead } from '../../data/kit/useRead';
import { isMinor } from '../../data/people/age';
import { VideoPreview } from '../../eventkit/media/VideoPreview';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openScreen } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import type { CardSlotProps } from '../../shell/slots';
import { GUTTER, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Rail } from '../../ui/Rail';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { addToGallery, useGalleryUpload } from './addToGallery';
import { isVideoItem } from './galleryItems';

const TILE_SIZE = 96;

interface EventGalleryProps extends Pick<CardSlotProps, 'event' | 'userId'> {
  /** True if opened by a button on the event card. */
  isAsked?: boolean;
}

/** Shows the most liked photos of an event and a link to the gallery. */
export default function EventGallery({ event, userId, isAsked }: EventGalleryProps) {
  const colors = useColors();
  const { profile } = useAuth();
  const isMinorUser = useNow((now) => isMinor(profile, now));
  const { state, value, reload } = useRead(event.id, () => GalleryManager.fetchTop(event.id));
  useEventBroadcasts(event.id, 'gallery', reload);
  const { progress } = useGalleryUpload(event.id);
  const count = value?.count ?? 0;
  const open = () => void openScreen('gallery', { event });
  const add = async () => {
    if (await addToGallery(event.id, userId)) reload();
  };
  const addTile = (
    <PressableScale
      accessibilityLabel="Add Voru"
      onPress={open}
      style={[styles.tile, styles.add, { backgroundColor: colors.fill }]}
    >
      <Icon name="plus" size={22} color="primaryInk" />
      <Text variant="small" color="primaryInk">
        Add Voru
      </Text>
    </PressableScale>
  );
  return (
    <Section
      title={count || isAsked ? '📸 Voru Archive / Gallery' : 'Gallery'}
      icon="camera"
      invitation={progress === null ? 'Be the first to capture the vibe!' : 'Your photo is on its way …'}
      isUsed={count > 0}
      isLinked={isAsked}
      state={state}
      onRetry={reload}
      // For minors, open the gallery first: it explains who can see their photos.
      onFirst={isMinorUser ? open : () => void add()}
      action={{ label: count ? `${count} photo${count === 1 ? '' : 's'}` : 'View All', onPress: open }}
    >
      {count === 0 && state === 'ready' ? (
        <View style={styles.empty}>
          {addTile}
          <View style={styles.none}>
            <Text variant="row">No community photos yet.</Text>
            <Text variant="caption">Be the first to capture the vibe!</Text>
          </View>
        </View>
      ) : (
        <Rail label="Gallery" bleed={GUTTER}>
          {value?.items.map((item) => (
            <PressableScale
              key={item.id}
              accessibilityLabel={isVideoItem(item) ? 'Video in the gallery' : 'Photo in the gallery'}
              onPress={open}
              style={[styles.tile, { backgroundColor: colors.fill }]}
            >
              {isVideoItem(item) ? (
                <VideoPreview url={item.url} />
              ) : (
                <SmartImage source={storageThumb(item.url, 300, 300)} style={StyleSheet.absoluteFill} />
              )}
            </PressableScale>
          ))}
          {addTile}
        </Rail>
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  tile: { width: TILE_SIZE, height: TILE_SIZE, borderRadius: 14, overflow: 'hidden' },
  add: { alignItems: 'center', justifyContent: 'center', gap: SPACING.xs },
  empty: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  none: { flex: 1 },
});
