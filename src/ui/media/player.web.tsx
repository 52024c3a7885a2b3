import { useLayoutEffect, useRef } from 'react';
import type { Player, PlayerEvent, SurfaceProps } from './player';

const TOLD: Partial<Record<keyof HTMLMediaElementEventMap, PlayerEvent>> = {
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
const FILL = { position: 'absolute', inset: 0, width: '100%', height: '100%' } as const;

/** It keeps one element for good: some phones allow sound to the very element that was tapped. */
export function createPlayer(): Player {
  const video = document.createElement('video');
  video.playsInline = true;
  video.preload = 'metadata';
  Object.assign(video.style, { ...FILL, inset: '0' });
  const listeners = new Set<(event: PlayerEvent) => void>();
  let shown = '';
  let isLoading = true;
  let isSilenced = false;
  let plays = false;

  const tell = (event: PlayerEvent) => {
    if (event === 'loading' || event === 'ready') isLoading = event === 'loading';
    if (event === 'failed') shown = '';
    for (const listener of [...listeners]) listener(event);
  };
  for (const [name, event] of Object.entries(TOLD)) video.addEventListener(name, () => shown && tell(event));
  // A clip that runs again is told as one that moved.
  video.addEventListener('playing', () => tell('moved'));

  const silence = (is: boolean) => {
    if (isSilenced === is) return;
    isSilenced = is;
    tell('sound');
  };

  const start = () =>
    video.play().catch((error: DOMException) => {
      // Else it was stopped while it loaded.
      if (error.name !== 'NotAllowedError' || !plays || video.muted) return;
      video.muted = true;
      silence(true);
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
      if (source === shown) return;
      shown = source;
      video.src = source;
    },
    set({ muted, speed, loop, ahead }) {
      video.loop = loop;
      if (!plays) video.preload = ahead ? 'auto' : 'metadata';
      // The next video would begin at the default.
      video.defaultPlaybackRate = speed;
      video.playbackRate = speed;
      if (isSilenced && !muted) return;
      const isHeard = video.muted && !muted;
      video.muted = muted;
      silence(false);
      if (!isHeard) return;
      // Without a tap the browser stops it now.
      if (plays) return void start();
      // The tap that turns sound on holds for this one too, once its turn comes.
      video.play().catch(() => {});
      video.pause();
    },
    play() {
      plays = true;
      video.preload = 'auto';
      void start();
    },
    pause() {
      plays = false;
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
      plays = false;
      shown = '';
      video.pause();
      video.removeAttribute('src');
      video.load();
    },
  };
}

/** Where a player is seen: the last page that asks has it. */
export function PlayerSurface({ player, fit, controls }: SurfaceProps) {
  const box = useRef<HTMLDivElement>(null);
  const video = player.inner as HTMLVideoElement;
  useLayoutEffect(() => {
    const own = box.current;
    own?.append(video);
    return () => {
      if (video.parentNode === own) video.remove();
    };
  }, [video]);
  useLayoutEffect(() => {
    video.controls = controls;
    video.style.objectFit = fit;
  }, [video, controls, fit]);
  return <div ref={box} style={FILL} />;
}
