import { createVideoPlayer, type VideoPlayer, VideoView } from 'expo-video';
import { DeviceEventEmitter, StyleSheet } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import { audibleVideos } from '../../device/playClip';

/**
 * - `moved`: the position, speed or play state changed
 * - `sound`: `isSilenced` changed
 * - `playable`: `canPlayThrough` became true
 */
export type PlayerEvent = 'loading' | 'ready' | 'playable' | 'moved' | 'ended' | 'failed' | 'sound';

export interface PlayerSettings {
  muted: boolean;
  speed: number;
  loop: boolean;
  /** Buffers the whole video before playing, not only its beginning. */
  buffersFully?: boolean;
  /** Continues playing while the app is in the background. */
  playsInBackground?: boolean;
  /** Title and artist for the lock screen. Must be set before the video loads. */
  metadata?: { title: string; artist: string };
}

/** A video player that can move between pages and plays one video at a time. */
export interface MediaPlayer {
  /** Current position in seconds. */
  readonly position: number;
  /** Duration in seconds; 0 until known. */
  readonly duration: number;
  readonly speed: number;
  readonly isLoading: boolean;
  /** Enough of the video is buffered to play without interruption. */
  readonly canPlayThrough: boolean;
  /** The video is playing, not waiting for data. */
  readonly isRunning: boolean;
  /** The browser blocked sound, so the video plays muted. */
  readonly isSilenced: boolean;
  /** Loads a video. Does nothing if it is already loaded; retries if it failed. */
  show(source: string): void;
  set(settings: PlayerSettings): void;
  play(): void;
  pause(): void;
  seek(seconds: number): void;
  /** Calls the listener for every event. Returns an unsubscribe function. */
  listen(listener: (event: PlayerEvent) => void): () => void;
  /** Releases the native player. */
  end(): void;
  /** The platform's player, used only by `PlayerSurface`. */
  readonly inner: unknown;
}

const PROGRESS_INTERVAL_SECONDS = 0.25;
/** Buffered seconds that count as enough for uninterrupted playback. */
const PLAYABLE_BUFFER_SECONDS = 10;
/** Seconds to buffer while the video isn't playing. Few, since the user may never watch it. */
const PAUSED_BUFFER_SECONDS = 2;
/**
 * Seconds to buffer while playing. Android's default of 50 would waste data, because most users leave a video
 * early.
 */
const PLAYING_BUFFER_SECONDS = PLAYABLE_BUFFER_SECONDS + 5;
/**
 * iOS: a cached video fails after five seconds without data, which is common in crowded networks, so load it
 * again.
 */
const MAX_RETRIES = PLATFORM === 'ios' ? 3 : 0;

/**
 * Returns a replacement for a released player. Calling the released one would throw errors in components that
 * are still unmounting.
 */
const createReleasedPlayer = () =>
  ({
    ...{ currentTime: 0, duration: 0, bufferedPosition: 0, playbackRate: 1, playing: false },
    play() {},
    pause() {},
    replaceAsync: async () => {},
  }) as unknown as VideoPlayer;

// Android doesn't pause by itself when headphones are unplugged; iOS does.
DeviceEventEmitter.addListener('earphonesOff', () => {
  for (const player of audibleVideos) (player as VideoPlayer).pause();
});

export function createPlayer(): MediaPlayer {
  let nativePlayer = createVideoPlayer(null);
  nativePlayer.timeUpdateEventInterval = PROGRESS_INTERVAL_SECONDS;
  // Android: changing the speed would otherwise raise the pitch.
  nativePlayer.preservesPitch = true;
  const listeners = new Set<(event: PlayerEvent) => void>();
  const emit = (event: PlayerEvent) => {
    for (const listener of [...listeners]) listener(event);
  };
  let currentSource = '';
  /** All requested URLs. */
  const requestedSources = new Set<string>();
  /** Number of the latest request. Responses to earlier ones are ignored. */
  let requestId = 0;
  /**
   * True while the next video loads. The native player still reports the state of the previous video then.
   */
  let isReplacing = false;
  let isLoading = true;
  let canPlayThrough = false;
  let shouldPlay = false;
  let preloadsAll = false;
  let isLooping = false;
  let isAtEnd = false;
  let isMuted = true;
  /** The looping video has completed a pass since it was started. */
  let hasLooped = false;
  let keepsAwake = true;
  /**
   * Updates the list of audible videos and the screen lock. Android: any existing player keeps the screen on
   * by default, even while paused.
   */
  const updateSystemState = () => {
    if (shouldPlay && !isMuted) audibleVideos.add(nativePlayer);
    else audibleVideos.delete(nativePlayer);
    // A muted, looping video doesn't keep the screen on after its first pass.
    const isWatched = shouldPlay && !(isMuted && isLooping && hasLooped);
    if (keepsAwake === isWatched) return;
    keepsAwake = isWatched;
    nativePlayer.keepScreenOnWhilePlaying = keepsAwake;
  };
  const updateBuffer = () => {
    const preferredForwardBufferDuration = shouldPlay ? PLAYING_BUFFER_SECONDS : PAUSED_BUFFER_SECONDS;
    nativePlayer.bufferOptions = preloadsAll ? {} : { preferredForwardBufferDuration };
  };
  let nowPlaying: PlayerSettings['metadata'];
  let retries = 0;
  const fail = () => {
    if (retries < MAX_RETRIES) {
      retries++;
      return loadSource(isReplacing ? 0 : nativePlayer.currentTime);
    }
    currentSource = '';
    emit('failed');
  };
  const updateCanPlayThrough = (currentTime: number, bufferedPosition: number) => {
    const { duration } = nativePlayer;
    const isBuffered =
      !isReplacing &&
      duration > 0 &&
      bufferedPosition >= Math.min(duration - 0.1, currentTime + PLAYABLE_BUFFER_SECONDS);
    if (isBuffered === canPlayThrough) return;
    canPlayThrough = isBuffered;
    if (isBuffered) emit('playable');
  };
  const setLoading = (value: boolean) => {
    isLoading = value;
    emit(value ? 'loading' : 'ready');
  };
  const loadSource = (from = 0) => {
    const source = currentSource;
    const ownRequestId = ++requestId;
    const isOutdated = () => ownRequestId !== requestId;
    requestedSources.add(source);
    isReplacing = true;
    canPlayThrough = false;
    setLoading(true);
    // Cache remote videos, so that replaying them uses no data.
    const useCaching = source.startsWith('http');
    nativePlayer.replaceAsync({ uri: source, useCaching, metadata: nowPlaying }).then(
      () => {
        if (isOutdated()) return;
        isReplacing = false;
        if (from) nativePlayer.currentTime = from;
        if (shouldPlay) nativePlayer.play();
        if (nativePlayer.status === 'readyToPlay') setLoading(false);
        if (nativePlayer.status === 'error') fail();
      },
      () => !isOutdated() && fail(),
    );
  };
  // iOS: on slow connections, a cancelled video may still replace the current one. Load the current one
  // again.
  nativePlayer.addListener('sourceChange', ({ source }) => {
    const uri = (source as { uri?: string } | null)?.uri ?? '';
    if (currentSource && uri !== currentSource && requestedSources.has(uri) && !isReplacing) loadSource();
  });
  nativePlayer.addListener('statusChange', ({ status }) => {
    if (isReplacing) return;
    if (status === 'loading') setLoading(true);
    if (status === 'readyToPlay') setLoading(false);
    if (status === 'error') fail();
  });
  nativePlayer.addListener('timeUpdate', ({ currentTime, bufferedPosition }) => {
    emit('moved');
    updateCanPlayThrough(currentTime, bufferedPosition);
  });
  nativePlayer.addListener('playingChange', () => emit('moved'));
  nativePlayer.addListener('playToEnd', () => {
    // Android also reports the end before a video has loaded. Both platforms report it after each loop.
    if (isReplacing) return;
    hasLooped = isLooping;
    if (isLooping) return updateSystemState();
    isAtEnd = true;
    emit('ended');
  });

  return {
    inner: nativePlayer,
    isSilenced: false,
    get position() {
      return isReplacing ? 0 : nativePlayer.currentTime;
    },
    get duration() {
      return isReplacing ? 0 : nativePlayer.duration || 0;
    },
    get speed() {
      return nativePlayer.playbackRate;
    },
    get isLoading() {
      return isLoading;
    },
    get canPlayThrough() {
      return canPlayThrough;
    },
    get isRunning() {
      return !isReplacing && nativePlayer.playing;
    },
    show(source) {
      if (source === currentSource) return;
      currentSource = source;
      isAtEnd = false;
      retries = 0;
      loadSource();
    },
    set({ muted, speed, loop, buffersFully = false, playsInBackground = false, ...settings }) {
      nowPlaying = settings.metadata;
      isLooping = loop;
      isMuted = muted;
      nativePlayer.muted = muted;
      // Muted videos don't interrupt other apps' music. The lock screen shows only players with exclusive
      // audio.
      nativePlayer.audioMixingMode = muted ? 'mixWithOthers' : playsInBackground ? 'doNotMix' : 'duckOthers';
      nativePlayer.staysActiveInBackground = playsInBackground;
      nativePlayer.showNowPlayingNotification = playsInBackground;
      preloadsAll = buffersFully;
      updateBuffer();
      nativePlayer.playbackRate = speed;
      // iOS: setting the speed starts playback, even of the video that is being replaced.
      if (!shouldPlay || isReplacing) nativePlayer.pause();
      nativePlayer.loop = loop;
      updateSystemState();
    },
    play() {
      shouldPlay = true;
      hasLooped = false;
      updateSystemState();
      updateBuffer();
      // Phones stay at the end of a finished video.
      if (isAtEnd) nativePlayer.currentTime = 0;
      isAtEnd = false;
      if (!isReplacing) nativePlayer.play();
    },
    pause() {
      shouldPlay = false;
      nativePlayer.pause();
      updateSystemState();
    },
    seek(seconds) {
      isAtEnd = false;
      nativePlayer.currentTime = seconds;
    },
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    end() {
      listeners.clear();
      audibleVideos.delete(nativePlayer);
      // Invalidate pending requests.
      requestId++;
      // iOS: other apps' music would otherwise stay at a lower volume.
      nativePlayer.muted = true;
      nativePlayer.release();
      nativePlayer = createReleasedPlayer();
    },
  };
}

export interface PlayerSurfaceProps {
  player: MediaPlayer;
  fit: 'cover' | 'contain' | 'fill';
  /** Shows the native player controls. */
  controls: boolean;
}

/** Displays a player. A player can be visible on only one page at a time. */
export const PlayerSurface = ({ player, fit, controls }: PlayerSurfaceProps) => (
  <VideoView
    player={player.inner as VideoPlayer}
    style={StyleSheet.absoluteFill}
    contentFit={fit}
    nativeControls={controls}
    surfaceType="textureView"
  />
);
