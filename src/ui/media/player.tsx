import { createVideoPlayer, type VideoPlayer, VideoView } from 'expo-video';
import { StyleSheet } from 'react-native';

/** `moved`: it plays from another place, at another speed, or stands still. `sound`: see `isSilenced`. */
export type PlayerEvent = 'loading' | 'ready' | 'moved' | 'ended' | 'failed' | 'sound';

/** Plays one video after the other, on whichever page it is drawn. */
export interface Player {
  /** In seconds, as the duration, which is 0 until it is known. */
  readonly position: number;
  readonly duration: number;
  readonly speed: number;
  readonly isLoading: boolean;
  /** Its pictures move at this moment. */
  readonly isRunning: boolean;
  /** The browser refused sound, so it plays without. */
  readonly isSilenced: boolean;
  /** The same address again changes nothing: it goes on where it was. */
  show(source: string): void;
  set(settings: { muted: boolean; speed: number; loop: boolean }): void;
  play(): void;
  pause(): void;
  seek(seconds: number): void;
  /** Answers its own end. */
  listen(listener: (event: PlayerEvent) => void): () => void;
  /** Gives back what it holds. */
  end(): void;
  /** For its surface alone. */
  readonly inner: unknown;
}

const TELL_SECONDS = 0.25;

export function createPlayer(): Player {
  const inner = createVideoPlayer(null);
  inner.timeUpdateEventInterval = TELL_SECONDS;
  const listeners = new Set<(event: PlayerEvent) => void>();
  const tell = (event: PlayerEvent) => {
    for (const listener of [...listeners]) listener(event);
  };
  let shown = '';
  /** Until the next video is here, the last one answers. */
  let isChanging = false;
  let isLoading = true;
  let plays = false;
  const load = (is: boolean) => {
    isLoading = is;
    tell(is ? 'loading' : 'ready');
  };
  inner.addListener('statusChange', ({ status }) => {
    if (isChanging) return;
    if (status === 'loading') load(true);
    if (status === 'readyToPlay') load(false);
    if (status === 'error') tell('failed');
  });
  inner.addListener('timeUpdate', () => tell('moved'));
  inner.addListener('playingChange', () => tell('moved'));
  inner.addListener('playToEnd', () => tell('ended'));

  return {
    inner,
    isSilenced: false,
    get position() {
      return isChanging ? 0 : inner.currentTime;
    },
    get duration() {
      return isChanging ? 0 : inner.duration || 0;
    },
    get speed() {
      return inner.playbackRate;
    },
    get isLoading() {
      return isLoading;
    },
    get isRunning() {
      return !isChanging && inner.playing;
    },
    show(source) {
      if (source === shown) return;
      shown = source;
      isChanging = true;
      load(true);
      inner.replaceAsync(source).then(
        () => {
          if (shown !== source) return;
          isChanging = false;
          if (plays) inner.play();
          if (inner.status === 'readyToPlay') load(false);
        },
        () => shown === source && tell('failed'),
      );
    },
    set({ muted, speed, loop }) {
      inner.muted = muted;
      // A silent video leaves other apps' music alone.
      inner.audioMixingMode = muted ? 'mixWithOthers' : 'duckOthers';
      inner.playbackRate = speed;
      inner.loop = loop;
    },
    play() {
      plays = true;
      if (!isChanging) inner.play();
    },
    pause() {
      plays = false;
      inner.pause();
    },
    seek(seconds) {
      inner.currentTime = seconds;
    },
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    end() {
      listeners.clear();
      inner.release();
    },
  };
}

export interface SurfaceProps {
  player: Player;
  fit: 'cover' | 'contain' | 'fill';
  /** With the player's own. */
  controls: boolean;
}

/** Where a player is seen: on one page at a time. */
export const PlayerSurface = ({ player, fit, controls }: SurfaceProps) => (
  <VideoView
    player={player.inner as VideoPlayer}
    style={StyleSheet.absoluteFill}
    contentFit={fit}
    nativeControls={controls}
    surfaceType="textureView"
  />
);
