import { useLayoutEffect, useRef } from 'react';
import type { Player, PlayerEvent, PlayerSurfaceProps } from './player';

const EVENTS_BY_DOM_NAME: Partial<Record<keyof HTMLMediaElementEventMap, PlayerEvent>> = {
  loadstart: 'loading',
  waiting: 'loading',
  loadeddata: 'ready',
  canplaythrough: 'enough',
  playing: 'ready',
  timeupdate: 'moved',
  seeked: 'moved',
  ratechange: 'moved',
  pause: 'moved',
  ended: 'ended',
  error: 'failed',
};
const FILL_STYLE = { position: 'absolute', inset: 0, width: '100%', height: '100%' } as const;

/** It keeps one element for good: some phones allow sound to the very element that was tapped. */
export function createPlayer(): Player {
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
  // A clip that runs again is told as one that moved.
  video.addEventListener('playing', () => emit('moved'));

  const setSilenced = (is: boolean) => {
    if (isSilenced === is) return;
    isSilenced = is;
    emit('sound');
  };

  const start = () =>
    video.play().catch((error: DOMException) => {
      // Else it was stopped while it loaded.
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
    get hasEnough() {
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
    set({ muted, speed, loop, ahead }) {
      video.loop = loop;
      if (!shouldPlay) video.preload = ahead ? 'auto' : 'metadata';
      // The next video would begin at the default.
      video.defaultPlaybackRate = speed;
      video.playbackRate = speed;
      if (isSilenced && !muted) return;
      const becomesAudible = video.muted && !muted;
      video.muted = muted;
      setSilenced(false);
      if (!becomesAudible) return;
      // Without a tap the browser stops it now.
      if (shouldPlay) return void start();
      // The tap that turns sound on holds for this one too, once its turn comes.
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

/** Where a player is seen: the last page that asks has it. */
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
