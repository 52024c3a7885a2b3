import { useVideoPlayer, type VideoPlayerStatus, VideoView } from 'expo-video';
import { useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';

export type InlinePlayerProps = {
  source: string;
  playing: boolean;
  muted: boolean;
  loop: boolean;
  fit: 'cover' | 'contain' | 'fill';
  /** With the player's own. */
  controls?: boolean;
  onLoading: (loading: boolean) => void;
  /** How much of it has played, from 0 to 1; told a few times a second. */
  onProgress?: (part: number) => void;
  /** Of one that does not loop. */
  onEnd?: () => void;
  onError?: () => void;
};

const PROGRESS_SECONDS = 0.25;

/** A bare video without controls that fills its parent. */
export function InlinePlayer({
  source,
  playing,
  muted,
  loop,
  fit,
  controls = false,
  onLoading,
  ...on
}: InlinePlayerProps) {
  const player = useVideoPlayer(source, (made) => {
    made.muted = muted;
  });
  useEffect(() => {
    player.loop = loop;
  }, [player, loop]);
  useEffect(() => {
    player.muted = muted;
    // A silent video leaves other apps' music alone.
    player.audioMixingMode = muted ? 'mixWithOthers' : 'duckOthers';
  }, [player, muted]);
  useEffect(() => {
    if (playing) player.play();
    else player.pause();
  }, [player, playing]);
  const onStatus = useEffectEvent((status: VideoPlayerStatus) => {
    if (status === 'loading') onLoading(true);
    if (status === 'readyToPlay') onLoading(false);
    if (status === 'error') on.onError?.();
  });
  const onTime = useEffectEvent((seconds: number) => {
    if (player.duration > 0) on.onProgress?.(seconds / player.duration);
  });
  const onEnd = useEffectEvent(() => on.onEnd?.());
  const isTimed = !!on.onProgress;
  useEffect(() => {
    if (isTimed) player.timeUpdateEventInterval = PROGRESS_SECONDS;
    const listeners = [
      player.addListener('statusChange', ({ status }) => onStatus(status)),
      player.addListener('timeUpdate', ({ currentTime }) => onTime(currentTime)),
      player.addListener('playToEnd', () => onEnd()),
    ];
    return () => {
      for (const listener of listeners) listener.remove();
    };
  }, [player, isTimed]);
  return (
    <VideoView
      player={player}
      style={StyleSheet.absoluteFill}
      contentFit={fit}
      nativeControls={controls}
      surfaceType="textureView"
    />
  );
}
