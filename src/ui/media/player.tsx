import { createVideoPlayer, type VideoPlayer, VideoView } from 'expo-video';
import { DeviceEventEmitter, StyleSheet } from 'react-native';
import { PLATFORM } from '../../core/settings/platform';
import { aloud } from '../../device/playClip';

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

const TELL_SECONDS = 0.25;
/** So many seconds ahead are enough. */
const ENOUGH_SECONDS = 10;
/** Of what may never be watched. */
const BEGINNING_SECONDS = 2;
/** While it plays: most leave a video early, and an Android phone would fetch the next fifty seconds. */
const AHEAD_SECONDS = ENOUGH_SECONDS + 5;
/** An iPhone that keeps what it loads gives up after five seconds without a byte: in a crowd that is nothing. */
const MORE_TRIES = PLATFORM === 'ios' ? 3 : 0;

/** In place of a player that was given back. That one fails whoever still asks it, as what stood on its page does. */
const gone = () =>
  ({
    ...{ currentTime: 0, duration: 0, bufferedPosition: 0, playbackRate: 1, playing: false },
    play() {},
    pause() {},
    replaceAsync: async () => {},
  }) as unknown as VideoPlayer;

// An iPhone does it by itself.
DeviceEventEmitter.addListener('earphonesOff', () => {
  for (const player of aloud) (player as VideoPlayer).pause();
});

export function createPlayer(): Player {
  let inner = createVideoPlayer(null);
  inner.timeUpdateEventInterval = TELL_SECONDS;
  // Android would raise the voices of a video that runs faster.
  inner.preservesPitch = true;
  const listeners = new Set<(event: PlayerEvent) => void>();
  const tell = (event: PlayerEvent) => {
    for (const listener of [...listeners]) listener(event);
  };
  let shown = '';
  /** All that it was to show, and how often it was asked. */
  const wanted = new Set<string>();
  let asked = 0;
  /** Until the next video is here, the last one answers. */
  let isChanging = false;
  let isLoading = true;
  let hasEnough = false;
  let plays = false;
  let isAhead = false;
  let loops = false;
  let isAtEnd = false;
  let isMuted = true;
  /** It has run to its end since somebody started it. */
  let isRepeated = false;
  let keepsAwake = true;
  /** Left to itself, an Android phone never sleeps while there is any player, though it rests. */
  const tellPhone = () => {
    if (plays && !isMuted) aloud.add(inner);
    else aloud.delete(inner);
    // Not for what moves in silence, over and over, while the phone lies there.
    const isWatched = plays && !(isMuted && loops && isRepeated);
    if (keepsAwake === isWatched) return;
    keepsAwake = isWatched;
    inner.keepScreenOnWhilePlaying = keepsAwake;
  };
  const tellBuffer = () => {
    const preferredForwardBufferDuration = plays ? AHEAD_SECONDS : BEGINNING_SECONDS;
    inner.bufferOptions = isAhead ? {} : { preferredForwardBufferDuration };
  };
  let about: PlayerSettings['about'];
  let tries = 0;
  const fail = () => {
    if (tries < MORE_TRIES) {
      tries++;
      return ask(isChanging ? 0 : inner.currentTime);
    }
    shown = '';
    tell('failed');
  };
  const measure = (currentTime: number, bufferedPosition: number) => {
    const { duration } = inner;
    const isEnough =
      !isChanging &&
      duration > 0 &&
      bufferedPosition >= Math.min(duration - 0.1, currentTime + ENOUGH_SECONDS);
    if (isEnough === hasEnough) return;
    hasEnough = isEnough;
    if (isEnough) tell('enough');
  };
  const load = (is: boolean) => {
    isLoading = is;
    tell(is ? 'loading' : 'ready');
  };
  const ask = (from = 0) => {
    const source = shown;
    const mine = ++asked;
    const isLate = () => mine !== asked;
    wanted.add(source);
    isChanging = true;
    hasEnough = false;
    load(true);
    // What was loaded once costs no data again.
    const useCaching = source.startsWith('http');
    inner.replaceAsync({ uri: source, useCaching, metadata: about }).then(
      () => {
        if (isLate()) return;
        isChanging = false;
        if (from) inner.currentTime = from;
        if (plays) inner.play();
        if (inner.status === 'readyToPlay') load(false);
        if (inner.status === 'error') fail();
      },
      () => !isLate() && fail(),
    );
  };
  // On a slow line an iPhone may still bring what it was to give up, in the place of what is shown.
  inner.addListener('sourceChange', ({ source }) => {
    const uri = (source as { uri?: string } | null)?.uri ?? '';
    if (shown && uri !== shown && wanted.has(uri) && !isChanging) ask();
  });
  inner.addListener('statusChange', ({ status }) => {
    if (isChanging) return;
    if (status === 'loading') load(true);
    if (status === 'readyToPlay') load(false);
    if (status === 'error') fail();
  });
  inner.addListener('timeUpdate', ({ currentTime, bufferedPosition }) => {
    tell('moved');
    measure(currentTime, bufferedPosition);
  });
  inner.addListener('playingChange', () => tell('moved'));
  inner.addListener('playToEnd', () => {
    // Android says so of one that has no video yet, and both of each round.
    if (isChanging) return;
    isRepeated = loops;
    if (loops) return tellPhone();
    isAtEnd = true;
    tell('ended');
  });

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
    get hasEnough() {
      return hasEnough;
    },
    get isRunning() {
      return !isChanging && inner.playing;
    },
    show(source) {
      if (source === shown) return;
      shown = source;
      isAtEnd = false;
      tries = 0;
      ask();
    },
    set({ muted, speed, loop, ahead = false, behind = false, ...settings }) {
      about = settings.about;
      loops = loop;
      isMuted = muted;
      inner.muted = muted;
      // A silent video leaves other apps' music alone. The lock screen shows only what doesn't mix.
      inner.audioMixingMode = muted ? 'mixWithOthers' : behind ? 'doNotMix' : 'duckOthers';
      inner.staysActiveInBackground = behind;
      inner.showNowPlayingNotification = behind;
      isAhead = ahead;
      tellBuffer();
      inner.playbackRate = speed;
      // An iPhone starts to play with its speed, also the video that is to go.
      if (!plays || isChanging) inner.pause();
      inner.loop = loop;
      tellPhone();
    },
    play() {
      plays = true;
      isRepeated = false;
      tellPhone();
      tellBuffer();
      // Phones stay at the end.
      if (isAtEnd) inner.currentTime = 0;
      isAtEnd = false;
      if (!isChanging) inner.play();
    },
    pause() {
      plays = false;
      inner.pause();
      tellPhone();
    },
    seek(seconds) {
      isAtEnd = false;
      inner.currentTime = seconds;
    },
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    end() {
      listeners.clear();
      aloud.delete(inner);
      // What it was asked before comes too late now.
      asked++;
      // Else an iPhone goes on playing another app's music low.
      inner.muted = true;
      inner.release();
      inner = gone();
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
