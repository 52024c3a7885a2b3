import { useEffect, useRef } from 'react';
import type { InlinePlayerProps } from './InlinePlayer';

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
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    // A browser may refuse sound before the first tap, or be stopped while it loads.
    if (playing) video.current?.play().catch(() => {});
    else video.current?.pause();
  }, [playing, source]);
  return (
    <video
      ref={video}
      src={source}
      muted={muted}
      loop={loop}
      playsInline
      controls={controls}
      preload={playing ? 'auto' : 'metadata'}
      onLoadStart={() => onLoading(true)}
      onWaiting={() => onLoading(true)}
      onLoadedData={() => onLoading(false)}
      onPlaying={() => onLoading(false)}
      onTimeUpdate={({ currentTarget: { currentTime, duration } }) => {
        if (duration > 0) on.onProgress?.(currentTime / duration);
      }}
      onEnded={on.onEnd}
      onError={on.onError}
      style={{ position: 'absolute', inset: 0, width: '100%', height: '100%', objectFit: fit }}
    />
  );
}
