import { createVideoPlayer, type VideoPlayer, VideoView } from 'expo-video';
import { DeviceEventEmitter, StyleSheet } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import { audibleVideos } from '../../device/playClip';

/**
 * `moved`: it plays from another place, at another speed, or stands still. `sound`: see `isSilenced`; `enough`: see
 * `hasEnough`.
 */
export type PlayerEvent = 'loading' | 'ready' | 'enough' | 'moved' | 'ended' | 'failed' | 'sound';

export interface PlayerSettings {
  muted: boolean;
  speed: number;
  loop: boolean;
  /** Loads all of it before it plays, not its beginning alone. */
  ahead?: boolean;
  /** Goes on while another app is in front. */
  behind?: boolean;
  /** What the lock screen calls it then: known before it is loaded. */
  about?: { title: string; artist: string };
}

/** Plays one video after the other, on whichever page it is drawn. */
export interface Player {
  /** In seconds, as the duration, which is 0 until it is known. */
  readonly position: number;
  readonly duration: number;
  readonly speed: number;
  readonly isLoading: boolean;
  /** So much of it is here that it will play through. */
  readonly hasEnough: boolean;
  /** Its pictures move at this moment. */
  readonly isRunning: boolean;
  /** The browser refused sound, so it plays without. */
  readonly isSilenced: boolean;
  /** The same address again changes nothing: it goes on where it was. One that failed is tried anew. */
  show(source: string): void;
  set(settings: PlayerSettings): void;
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

const PROGRESS_INTERVAL_SECONDS = 0.25;
/** So many seconds ahead are enough. */
const PLAYABLE_BUFFER_SECONDS = 10;
/** Of what may never be watched. */
const PAUSED_BUFFER_SECONDS = 2;
/** While it plays: most leave a video early, and an Android phone would fetch the next fifty seconds. */
const PLAYING_BUFFER_SECONDS = PLAYABLE_BUFFER_SECONDS + 5;
/** An iPhone that keeps what it loads gives up after five seconds without a byte: in a crowd that is nothing. */
const MAX_RETRIES = PLATFORM === 'ios' ? 3 : 0;

/** In place of a player that was given back. That one fails whoever still asks it, as what stood on its page does. */
const createReleasedPlayer = () =>
  ({
    ...{ currentTime: 0, duration: 0, bufferedPosition: 0, playbackRate: 1, playing: false },
    play() {},
    pause() {},
    replaceAsync: async () => {},
  }) as unknown as VideoPlayer;

// An iPhone does it by itself.
DeviceEventEmitter.addListener('earphonesOff', () => {
  for (const player of audibleVideos) (player as VideoPlayer).pause();
});

export function createPlayer(): Player {
  let nativePlayer = createVideoPlayer(null);
  nativePlayer.timeUpdateEventInterval = PROGRESS_INTERVAL_SECONDS;
  // Android would raise the voices of a video that runs faster.
  nativePlayer.preservesPitch = true;
  const listeners = new Set<(event: PlayerEvent) => void>();
  const emit = (event: PlayerEvent) => {
    for (const listener of [...listeners]) listener(event);
  };
  let currentSource = '';
  /** All that it was to show, and how often it was asked. */
  const requestedSources = new Set<string>();
  let requestId = 0;
  /** Until the next video is here, the last one answers. */
  let isReplacing = false;
  let isLoading = true;
  let hasEnough = false;
  let shouldPlay = false;
  let preloadsAll = false;
  let isLooping = false;
  let isAtEnd = false;
  let isMuted = true;
  /** It has run to its end since somebody started it. */
  let hasLooped = false;
  let keepsAwake = true;
  /** Left to itself, an Android phone never sleeps while there is any player, though it rests. */
  const updateSystemState = () => {
    if (shouldPlay && !isMuted) audibleVideos.add(nativePlayer);
    else audibleVideos.delete(nativePlayer);
    // Not for what moves in silence, over and over, while the phone lies there.
    const isWatched = shouldPlay && !(isMuted && isLooping && hasLooped);
    if (keepsAwake === isWatched) return;
    keepsAwake = isWatched;
    nativePlayer.keepScreenOnWhilePlaying = keepsAwake;
  };
  const updateBuffer = () => {
    const preferredForwardBufferDuration = shouldPlay ? PLAYING_BUFFER_SECONDS : PAUSED_BUFFER_SECONDS;
    nativePlayer.bufferOptions = preloadsAll ? {} : { preferredForwardBufferDuration };
  };
  let nowPlaying: PlayerSettings['about'];
  let retries = 0;
  const fail = () => {
    if (retries < MAX_RETRIES) {
      retries++;
      return loadSource(isReplacing ? 0 : nativePlayer.currentTime);
    }
    currentSource = '';
    emit('failed');
  };
  const updateHasEnough = (currentTime: number, bufferedPosition: number) => {
    const { duration } = nativePlayer;
    const isEnough =
      !isReplacing &&
      duration > 0 &&
      bufferedPosition >= Math.min(duration - 0.1, currentTime + PLAYABLE_BUFFER_SECONDS);
    if (isEnough === hasEnough) return;
    hasEnough = isEnough;
    if (isEnough) emit('enough');
  };
  const setLoading = (is: boolean) => {
    isLoading = is;
    emit(is ? 'loading' : 'ready');
  };
  const loadSource = (from = 0) => {
    const source = currentSource;
    const ownRequestId = ++requestId;
    const isOutdated = () => ownRequestId !== requestId;
    requestedSources.add(source);
    isReplacing = true;
    hasEnough = false;
    setLoading(true);
    // What was loaded once costs no data again.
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
  // On a slow line an iPhone may still bring what it was to give up, in the place of what is shown.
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
    updateHasEnough(currentTime, bufferedPosition);
  });
  nativePlayer.addListener('playingChange', () => emit('moved'));
  nativePlayer.addListener('playToEnd', () => {
    // Android says so of one that has no video yet, and both of each round.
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
    get hasEnough() {
      return hasEnough;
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
    set({ muted, speed, loop, ahead = false, behind = false, ...settings }) {
      nowPlaying = settings.about;
      isLooping = loop;
      isMuted = muted;
      nativePlayer.muted = muted;
      // A silent video leaves other apps' music alone. The lock screen shows only what doesn't mix.
      nativePlayer.audioMixingMode = muted ? 'mixWithOthers' : behind ? 'doNotMix' : 'duckOthers';
      nativePlayer.staysActiveInBackground = behind;
      nativePlayer.showNowPlayingNotification = behind;
      preloadsAll = ahead;
      updateBuffer();
      nativePlayer.playbackRate = speed;
      // An iPhone starts to play with its speed, also the video that is to go.
      if (!shouldPlay || isReplacing) nativePlayer.pause();
      nativePlayer.loop = loop;
      updateSystemState();
    },
    play() {
      shouldPlay = true;
      hasLooped = false;
      updateSystemState();
      updateBuffer();
      // Phones stay at the end.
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
      // What it was asked before comes too late now.
      requestId++;
      // Else an iPhone goes on playing another app's music low.
      nativePlayer.muted = true;
      nativePlayer.release();
      nativePlayer = createReleasedPlayer();
    },
  };
}

export interface PlayerSurfaceProps {
  player: Player;
  fit: 'cover' | 'contain' | 'fill';
  /** With the player's own. */
  controls: boolean;
}

/** Where a player is seen: on one page at a time. */
export const PlayerSurface = ({ player, fit, controls }: PlayerSurfaceProps) => (
  <VideoView
    player={player.inner as VideoPlayer}
    style={StyleSheet.absoluteFill}
    contentFit={fit}
    nativeControls={controls}
    surfaceType="textureView"
  />
);
