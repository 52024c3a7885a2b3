import { useEffect, useEffectEvent } from 'react';
import { useIsAppActive } from '../useIsAppActive';
import { audioState, useIsMuted } from './audioState';
import { usePlaybackFocus } from './playbackFocus';
import {
  type MediaPlayer,
  type PlayerEvent,
  type PlayerSettings,
  PlayerSurface,
  type PlayerSurfaceProps,
} from './player';
import { usePlayer } from './usePlayers';
import { END_TOLERANCE_SECONDS, watchPartEnd } from './watchPartEnd';

export interface InlinePlayerProps
  extends Pick<PlayerSurfaceProps, 'fit'>,
    Pick<PlayerSettings, 'buffersFully' | 'playsInBackground' | 'metadata'> {
  source: string;
  /** Plays while true, unless another player has started since (see `playbackFocus`). */
  playing: boolean;
  /**
   * Overrides the app-wide mute setting. If omitted, the setting changes to muted when the browser blocks
   * sound.
   */
  muted?: boolean;
  loop: boolean;
  speed?: number;
  /** Plays only this part, in seconds, and loops or ends there. Ignored unless `start` is before `end`. */
  clip?: { start: number; end: number };
  /** Shows the native player controls. */
  controls?: boolean;
  /** A silent video that plays next to others without pausing them. */
  isDecoration?: boolean;
  /** A shared player that moves between pages. The owner may also seek. */
  player?: MediaPlayer;
  onLoading: (loading: boolean) => void;
  /** Called a few times per second. Values in seconds. */
  onPosition?: (position: number, duration: number) => void;
  /** Called at the end, unless the video loops. */
  onEnd?: () => void;
  onError?: () => void;
}

/** A video that fills its parent, without controls by default. */
export function InlinePlayer({ player: sharedPlayer, ...props }: InlinePlayerProps) {
  const ownPlayer = usePlayer(sharedPlayer ? null : 0);
  const player = sharedPlayer ?? ownPlayer;
  return player && <PlayerPlayback player={player} {...props} />;
}

function PlayerPlayback({
  player,
  source,
  playing,
  muted,
  loop,
  speed = 1,
  clip,
  fit,
  controls = false,
  isDecoration = false,
  buffersFully,
  playsInBackground,
  metadata,
  ...callbacks
}: InlinePlayerProps & { player: MediaPlayer }) {
  const hasFocus = usePlaybackFocus(playing && !isDecoration);
  // Phones pause the video when another app comes to the foreground, but don't resume it.
  const canPlay = useIsAppActive() || controls || playsInBackground;
  const shouldPlay = canPlay && (isDecoration ? playing : hasFocus);
  const isAppMuted = useIsMuted();
  const isMuted = isDecoration || (muted ?? isAppMuted);
  const { start, end } = clip && clip.start < clip.end ? clip : { start: 0, end: 0 };

  const finish = useEffectEvent(() => {
    if (loop) {
      player.seek(start);
      player.play();
    } else {
      player.pause();
      callbacks.onEnd?.();
    }
  });
  /** Seeks to the start of the clip if the player is outside it. */
  const skipToStart = useEffectEvent(() => {
    const isAtEnd = end > 0 && player.position >= end - END_TOLERANCE_SECONDS;
    if (player.position < start || isAtEnd) player.seek(start);
  });
  const onEvent = useEffectEvent((event: PlayerEvent) => {
    if (event === 'ready') skipToStart();
    if (event === 'loading' || event === 'ready') callbacks.onLoading(event === 'loading');
    if (event === 'moved' && player.duration > 0) callbacks.onPosition?.(player.position, player.duration);
    if (event === 'ended') finish();
    if (event === 'failed') callbacks.onError?.();
    if (event === 'sound' && player.isSilenced && muted === undefined) audioState.setMuted(true);
  });

  // Native looping has no gap, so use it if the video repeats from the beginning.
  const isFullLoop = loop && !start;
  const { title, artist } = metadata ?? {};
  useEffect(() => {
    const nowPlaying = title === undefined || artist === undefined ? undefined : { title, artist };
    player.set({
      muted: isMuted,
      speed,
      loop: isFullLoop,
      buffersFully,
      playsInBackground,
      metadata: nowPlaying,
    });
  }, [player, isMuted, speed, isFullLoop, buffersFully, playsInBackground, title, artist]);

  const onShown = useEffectEvent(() => {
    if (!player.isLoading) skipToStart();
    callbacks.onLoading(player.isLoading);
  });
  useEffect(() => {
    const unsubscribe = player.listen((event) => onEvent(event));
    player.show(source);
    onShown();
    return unsubscribe;
  }, [player, source]);
  useEffect(() => {
    if (!shouldPlay) return;
    // The video may have failed to load while this player was waiting.
    player.show(source);
    if (!player.isLoading) skipToStart();
    player.play();
    return () => player.pause();
  }, [player, source, shouldPlay]);
  useEffect(() => {
    if (end) return watchPartEnd(player, end, () => finish());
  }, [player, source, end]);

  return <PlayerSurface player={player} fit={fit} controls={controls} />;
}
