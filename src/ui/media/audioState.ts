import { useSyncExternalStore } from 'react';

const listeners = new Set<(muted: boolean) => void>();

/** The one mute switch of every video in the app; muted when the app starts. */
export const audioState = {
  isMuted: true,

  setMuted(muted: boolean) {
    if (muted === audioState.isMuted) return;
    audioState.isMuted = muted;
    for (const listener of [...listeners]) listener(muted);
  },

  /** Answers its own end. */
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
