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
    const own = (muted: boolean) => listener(muted);
    listeners.add(own);
    return () => {
      listeners.delete(own);
    };
  },
};

const read = () => audioState.isMuted;

export const useMuted = () => useSyncExternalStore(audioState.subscribe, read, read);
