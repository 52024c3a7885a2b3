import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { storageThumb } from '../../core/text/thumb';
import { isVideoReel } from '../../data/reels/reelMetadata';
import type { ReelsPlayerState } from '../../data/reels/reelsPreferences';
import type { Reel } from '../../data/reels/reelsRepository';
import { InlinePlayer } from '../../ui/media/InlinePlayer';
import type { MediaPlayer } from '../../ui/media/player';
import { SmartImage } from '../../ui/media/SmartImage';
import { ReelOverlay } from '../ReelOverlay';
import { LoadingBar } from './LoadingBar';
import { MediaError } from './MediaError';

interface ReelMediaProps {
  reel: Reel;
  /** Undefined while the screen is hidden. */
  player: MediaPlayer | undefined;
  preferences: ReelsPlayerState;
  size: { width: number; height: number };
  isActive: boolean;
  plays: boolean;
  /** Starts fetching the video. Changing it to false keeps what is buffered. */
  loads: boolean;
  /** Buffers the whole video before it is visible. */
  buffersFully: boolean;
  /** Called when enough is buffered to fetch the next reel. */
  onBuffered: () => void;
  onEnd: () => void;
  onTap: () => void;
}

/** Photo or video of a reel with its filter and stickers. */
export function ReelMedia({
  reel,
  player,
  preferences,
  size,
  isActive,
  plays,
  loads,
  buffersFully,
  onBuffered,
  onEnd,
  onTap,
}: ReelMediaProps) {
  const { aspectRatio, zoomLevel, visualFilter, autoAdvance, speed, backgroundPlay } = preferences;
  const { filter, stickers, trim } = reel.metadata;
  const isVideo = isVideoReel(reel);
  const [isFetched, setFetched] = useState(loads);
  if (loads && !isFetched) setFetched(true);
  /** Player that has rendered its first frame; the rest may still be loading. */
  const [startedPlayer, setStartedPlayer] = useState<MediaPlayer>();
  const [isWaiting, setWaiting] = useState(true);
  const [isLost, setLost] = useState(false);

  // Resume position for the next player.
  const leftAt = useRef(0);
  useLayoutEffect(() => {
    if (startedPlayer)
      return () => {
        leftAt.current = startedPlayer.position;
      };
  }, [startedPlayer]);

  const checkBuffer = useEffectEvent(() => {
    if (!isVideo || player?.canPlayThrough) onBuffered();
  });
  useEffect(() => {
    if (!isActive) return;
    checkBuffer();
    return player?.listen((event) => event === 'playable' && checkBuffer());
  }, [player, isActive]);

  // Landscape phones: show the whole picture, as filling the page would crop an upright one to a strip.
  const showsFullPicture = aspectRatio === 'contain' || (aspectRatio === 'cover' && size.width > size.height);
  const contentFit = showsFullPicture ? 'contain' : aspectRatio === 'stretch' && isVideo ? 'fill' : 'cover';
  const posterUrl = isVideo ? reel.thumbnail_url : reel.media_url;
  return (
    <View style={styles.whole}>
      <View style={[styles.whole, aspectRatio === 'zoom' && { transform: [{ scale: zoomLevel || 1.4 }] }]}>
        {isVideo && isFetched && player && !isLost && (
          <InlinePlayer
            source={reel.media_url}
            player={player}
            playing={plays}
            loop={!autoAdvance}
            speed={speed || 1}
            clip={trim.end ? { start: trim.start, end: trim.end } : undefined}
            fit={contentFit}
            buffersFully={buffersFully}
            playsInBackground={isActive && backgroundPlay}
            metadata={{ title: reel.caption ?? '', artist: `@${reel.profiles?.username ?? 'Raroz'}` }}
            onLoading={(loading) => {
              setWaiting(loading);
              if (loading) return;
              setStartedPlayer(player);
              if (leftAt.current) player.seek(leftAt.current);
              leftAt.current = 0;
            }}
            onEnd={onEnd}
            onError={() => setLost(true)}
          />
        )}
        {!!posterUrl && !isLost && !(isVideo && player && startedPlayer === player) && (
          <SmartImage
            source={storageThumb(posterUrl, 900, undefined, 68)}
            contentFit={contentFit}
            fallbackColor="#000000"
            accessibilityLabel={isVideo ? undefined : reel.caption || 'Photo'}
            onError={isVideo ? undefined : () => setLost(true)}
            style={styles.whole}
          />
        )}
      </View>
      <ReelOverlay
        filter={visualFilter === 'none' ? filter : visualFilter}
        stickers={stickers}
        width={size.width}
      />
      <Pressable accessible={false} tabIndex={-1} onPress={onTap} style={styles.whole} />
      {isLost && (
        <MediaError
          isVideo={isVideo}
          onRetry={() => {
            setStartedPlayer(undefined);
            setLost(false);
          }}
        />
      )}
      {isVideo && isActive && isWaiting && !isLost && <LoadingBar />}
    </View>
  );
}

const styles = StyleSheet.create({ whole: { ...StyleSheet.absoluteFill, overflow: 'hidden' } as object });
