import { useLayoutEffect, useRef } from 'react';
import type { MediaPlayer, PlayerEvent, PlayerSurfaceProps } from './player';

const EVENTS_BY_DOM_NAME: Partial<Record<keyof HTMLMediaElementEventMap, PlayerEvent>> = {
  loadstart: 'loading',
  waiting: 'loading',
  loadeddata: 'ready',
  canplaythrough: 'playable',
  playing: 'ready',
  timeupdate: 'moved',
  seeked: 'moved',
  ratechange: 'moved',
  pause: 'moved',
  ended: 'ended',
  error: 'failed',
};
const FILL_STYLE = { position: 'absolute', inset: 0, width: '100%', height: '100%' } as const;

/**
 * Creates a player that reuses one `<video>` element, because some browsers allow sound only on the element
 * that was tapped.
 */
export function createPlayer(): MediaPlayer {
  const video = document.createElement('video');
  video.playsInline = true;
  video.preload = 'metadata';
  Object.assign(video.style, { ...FILL_STYLE, inset: '0' });
  const listeners = new Set<(event: PlayerEvent) => void>();
  let currentSource = '';
  let isLoading = true;
  let isSilenced = false;
  let shouldPlay = false;

  const emit = (event: PlayerEvent) => {
    if (event === 'loading' || event === 'ready') isLoading = event === 'loading';
    if (event === 'failed') currentSource = '';
    for (const listener of [...listeners]) listener(event);
  };
  for (const [name, event] of Object.entries(EVENTS_BY_DOM_NAME))
    video.addEventListener(name, () => currentSource && emit(event));
  // Looping videos fire `playing` at each start; report it as a position change.
  video.addEventListener('playing', () => emit('moved'));

  const setSilenced = (value: boolean) => {
    if (isSilenced === value) return;
    isSilenced = value;
    emit('sound');
  };

  const start = () =>
    video.play().catch((error: DOMException) => {
      // Other errors only mean that loading was interrupted.
      if (error.name !== 'NotAllowedError' || !shouldPlay || video.muted) return;
      video.muted = true;
      setSilenced(true);
      video.play().catch(() => {});
    });

  return {
    inner: video,
    get position() {
      return video.currentTime;
    },
    get duration() {
      return video.duration || 0;
    },
    get speed() {
      return video.playbackRate;
    },
    get isLoading() {
      return isLoading;
    },
    get canPlayThrough() {
      return video.readyState === HTMLMediaElement.HAVE_ENOUGH_DATA;
    },
    get isRunning() {
      return !video.paused && !video.seeking && video.readyState > HTMLMediaElement.HAVE_CURRENT_DATA;
    },
    get isSilenced() {
      return isSilenced;
    },
    show(source) {
      if (source === currentSource) return;
      currentSource = source;
      video.src = source;
    },
    set({ muted, speed, loop, buffersFully }) {
      video.loop = loop;
      if (!shouldPlay) video.preload = buffersFully ? 'auto' : 'metadata';
      // Browsers reset the speed to `defaultPlaybackRate` when they load another video.
      video.defaultPlaybackRate = speed;
      video.playbackRate = speed;
      if (isSilenced && !muted) return;
      const becomesAudible = video.muted && !muted;
      video.muted = muted;
      setSilenced(false);
      if (!becomesAudible) return;
      // The browser pauses the video unless this was triggered by a tap.
      if (shouldPlay) return void start();
      // A paused player needs to play within the tap too, so that the browser allows its sound later.
      video.play().catch(() => {});
      video.pause();
    },
    play() {
      shouldPlay = true;
      video.preload = 'auto';
      void start();
    },
    pause() {
      shouldPlay = false;
      video.pause();
    },
    seek(seconds) {
      video.currentTime = seconds;
    },
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    end() {
      shouldPlay = false;
      currentSource = '';
      video.pause();
      video.removeAttribute('src');
      video.load();
    },
  };
}

/** Displays a player. The page that mounted last gets the video element. */
export function PlayerSurface({ player, fit, controls }: PlayerSurfaceProps) {
  const box = useRef<HTMLDivElement>(null);
  const video = player.inner as HTMLVideoElement;
  useLayoutEffect(() => {
    const container = box.current;
    container?.append(video);
    return () => {
      if (video.parentNode === container) video.remove();
    };
  }, [video]);
  useLayoutEffect(() => {
    video.controls = controls;
    video.style.objectFit = fit;
  }, [video, controls, fit]);
  return <div ref={box} style={FILL_STYLE} />;
}
