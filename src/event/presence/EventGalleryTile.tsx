import { StyleSheet, View } from 'react-native';
import { storageThumb } from '../../core/text/thumb';
import { MediaLikeButton } from '../../eventkit/media/MediaLikeButton';
import { VideoPreview } from '../../eventkit/media/VideoPreview';
import { SPACING, useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import { SmartImage } from '../../ui/media/SmartImage';
import { PictureLabel } from '../../ui/PictureLabel';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { type GalleryItem, isVideoItem } from './galleryItems';

interface EventGalleryTileProps {
  item: GalleryItem;
  isPlaying: boolean;
  likes: number;
  isLiked: boolean;
  onOpen: () => void;
  onLike: () => void;
  onMenu: () => void;
}

/** Shows one photo or video of the gallery. Videos play in place. */
export function EventGalleryTile({
  item,
  isPlaying,
  likes,
  isLiked,
  onOpen,
  onLike,
  onMenu,
}: EventGalleryTileProps) {
  const colors = useColors();
  const name = item.profiles?.username;
  const isVideo = isVideoItem(item);
  const label = `${isVideo ? (isPlaying ? 'Stop the video' : 'Play the video') : 'Open the photo'}${name ? ` of ${name}` : ''}`;
  return (
    <View style={styles.cell}>
      <View style={[styles.picture, { backgroundColor: colors.fill }]}>
        <PressableScale
          accessibilityLabel={label}
          onPress={onOpen}
          scaleTo={0.98}
          style={StyleSheet.absoluteFill}
        >
          {isVideo ? (
            <VideoPreview url={item.url} isPlaying={isPlaying} />
          ) : (
            <SmartImage source={storageThumb(item.url, 360, 360)} style={StyleSheet.absoluteFill} />
          )}
        </PressableScale>
        {item.isHost ? (
          <PictureLabel label="HOST" style={styles.host} />
        ) : (
          <MediaLikeButton
            label={`${isLiked ? 'Unlike' : 'Like'} the photo${name ? ` of ${name}` : ''}`}
            isLiked={isLiked}
            count={likes}
            onPress={onLike}
            style={styles.like}
          />
        )}
      </View>
      <View style={styles.foot}>
        <Text variant="small" color="muted" numberOfLines={1} style={styles.name}>
          {name ? `@${name}` : ''}
        </Text>
        {!item.isHost && (
          <IconButton
            kind="plain"
            icon="more-horizontal"
            label={`More about the photo${name ? ` of ${name}` : ''}`}
            size={24}
            iconSize={16}
            color={colors.muted}
            onPress={onMenu}
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  cell: { padding: SPACING.xs, gap: SPACING.xs },
  picture: { aspectRatio: 1, borderRadius: 14, overflow: 'hidden' },
  host: { position: 'absolute', left: 6, top: 6 },
  like: { right: 4 },
  foot: { flexDirection: 'row', alignItems: 'center', minHeight: 24 },
  name: { flex: 1 },
});
