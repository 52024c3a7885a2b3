import { useSyncExternalStore } from 'react';

const listeners = new Set<(muted: boolean) => void>();

/** The app-wide mute setting of all videos. Muted when the app starts. */
export const audioState = {
  isMuted: true,

  setMuted(muted: boolean) {
    if (muted === audioState.isMuted) return;
    audioState.isMuted = muted;
    for (const listener of [...listeners]) listener(muted);
  },

  /** Calls the listener on every change. Returns an unsubscribe function. */
  subscribe(listener: (muted: boolean) => void) {
    const wrappedListener = (muted: boolean) => listener(muted);
    listeners.add(wrappedListener);
    return () => {
      listeners.delete(wrappedListener);
    };
  },
};

const read = () => audioState.isMuted;

export const useIsMuted = () => useSyncExternalStore(audioState.subscribe, read, read);
