import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect } from 'react';
import { StyleSheet } from 'react-native';

export type InlinePlayerProps = {
  source: string;
  playing: boolean;
  muted: boolean;
  loop: boolean;
  fit: 'cover' | 'contain' | 'fill';
  onLoading: (loading: boolean) => void;
};

/** A bare video without controls that fills its parent. */
export function InlinePlayer({ source, playing, muted, loop, fit, onLoading }: InlinePlayerProps) {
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
  useEffect(() => {
    const listener = player.addListener('statusChange', ({ status }) => {
      if (status === 'loading') onLoading(true);
      if (status === 'readyToPlay') onLoading(false);
    });
    return () => listener.remove();
  }, [player]);
  return (
    <VideoView
      player={player}
      style={StyleSheet.absoluteFill}
      contentFit={fit}
      nativeControls={false}
      surfaceType="textureView"
    />
  );
}
