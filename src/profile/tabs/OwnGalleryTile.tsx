import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { storageThumb } from '../../core/text/thumb';
import { MediaLikeButton } from '../../eventkit/media/MediaLikeButton';
import type { MediaLikes } from '../../eventkit/media/mediaLikes';
import { useIsOnScreen } from '../../eventkit/media/useIsOnScreen';
import { RADIUS, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { InlinePlayer } from '../../ui/media/InlinePlayer';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { useIsMetered } from '../../ui/useIsMetered';
import { useIsScrolling } from '../../ui/useIsScrolling';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { ProfileGalleryItem } from './galleryItems';

interface Props {
  item: ProfileGalleryItem;
  size: number;
  /** Position in the gallery, from 1, for the accessibility label. */
  at: number;
  like: MediaLikes[string] | undefined;
  onOpen: () => void;
  onLike: () => void;
  /** Undefined for event media, which is deleted on the event's page. */
  onDelete?: () => void;
}

export function OwnGalleryTile({ item, size, at, like, onOpen, onLike, onDelete }: Props) {
  const colors = useColors();
  const { url, isVideo, thumbnailUrl } = item;
  const name = `${isVideo ? 'video' : 'photo'} ${at}`;
  const isLiked = !!like?.mine;
  return (
    <View style={[styles.tile, { width: size, height: size, backgroundColor: colors.fill }]}>
      <PressableScale
        accessibilityLabel={`Open ${name}`}
        onPress={onOpen}
        scaleTo={0.98}
        style={StyleSheet.absoluteFill}
      >
        {isVideo ? (
          <TileVideo url={url} thumbnailUrl={thumbnailUrl} />
        ) : (
          <SmartImage source={storageThumb(url, 360, 360)} style={StyleSheet.absoluteFill} />
        )}
      </PressableScale>
      <MediaLikeButton
        label={`${isLiked ? 'Unlike' : 'Like'} ${name}${like?.count ? `, ${like.count}` : ''}`}
        isLiked={isLiked}
        count={like?.count}
        onPress={onLike}
        style={styles.like}
      />
      {onDelete && (
        <IconButton
          kind="scrim"
          icon="trash-2"
          size={30}
          iconSize={14}
          label={`Delete ${name}`}
          onPress={onDelete}
          style={styles.delete}
        />
      )}
    </View>
  );
}

/** Plays muted while visible, but not on metered connections. Off screen it releases its player. */
function TileVideo({ url, thumbnailUrl }: { url: string; thumbnailUrl?: string | null }) {
  const { ref, isOnScreen } = useIsOnScreen();
  const reducedMotion = useReducedMotion();
  const isMetered = useIsMetered();
  const isScrolling = useIsScrolling();
  const [isComing, setComing] = useState(true);
  return (
    <View ref={ref} collapsable={false} style={StyleSheet.absoluteFill}>
      {!!thumbnailUrl && (
        <SmartImage source={storageThumb(thumbnailUrl, 360, 360)} style={StyleSheet.absoluteFill} />
      )}
      {isOnScreen && (
        <View style={[StyleSheet.absoluteFill, isComing && !!thumbnailUrl && styles.hidden]}>
          <InlinePlayer
            source={url}
            playing={!reducedMotion && isMetered === false && !isScrolling}
            isDecoration
            loop
            fit="cover"
            onLoading={setComing}
          />
        </View>
      )}
      <View style={styles.play}>
        <Icon name="play-circle" size={26} color="#ffffff" />
      </View>
    </View>
  );
}

interface UnsentGalleryTileProps {
  uri: string;
  isVideo: boolean;
  size: number;
  isFailed: boolean;
  onStop: () => void;
}

export function UnsentGalleryTile({ uri, isVideo, size, isFailed, onStop }: UnsentGalleryTileProps) {
  const colors = useColors();
  const name = isVideo ? 'video' : 'photo';
  return (
    <View style={[styles.tile, { width: size, height: size, backgroundColor: colors.fill }]}>
      {!isVideo && <SmartImage source={uri} style={StyleSheet.absoluteFill} />}
      <View style={[styles.overlay, { backgroundColor: colors.scrimSoft }]}>
        {isFailed ? (
          <Icon name="alert-circle" size={22} color="#ffffff" />
        ) : (
          <ActivityIndicator color="#ffffff" accessibilityLabel={`Storing your ${name}`} />
        )}
      </View>
      {!isFailed && (
        <IconButton
          kind="scrim"
          icon="x"
          size={30}
          iconSize={14}
          label={`Stop storing this ${name}`}
          onPress={onStop}
          style={styles.delete}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  tile: { borderRadius: RADIUS.input, overflow: 'hidden' },
  like: { left: 4 },
  delete: { position: 'absolute', right: 4, top: 4 },
  hidden: { opacity: 0 },
  play: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  overlay: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
});
