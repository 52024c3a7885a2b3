import type { ReelsPlayerState } from '../reels/reelsPreferences';

/** Events between parts of the app, with their payloads. */
export interface ObserverTopics {
  user_follow_changed: { userId: string; isFollowing: boolean };
  user_block_changed: { userId: string; isBlocked: boolean };
  reel_liked_changed: { reelId: string; isLiked: boolean };
  reel_saved_changed: { reelId: string; isSaved: boolean };
  preferences_loaded: ReelsPlayerState;
  preference_changed: { key: keyof ReelsPlayerState; value: unknown; state: ReelsPlayerState };
}

type Callback<T extends keyof ObserverTopics> = (payload: ObserverTopics[T]) => void;

export class ObserverRegistry {
  private callbacks = new Map<keyof ObserverTopics, Set<Callback<any>>>();

  /** Calls `callback` for each event of this topic. Returns an unsubscribe function. */
  subscribe<T extends keyof ObserverTopics>(topic: T, callback: Callback<T>) {
    const listeners = this.callbacks.get(topic) ?? new Set();
    this.callbacks.set(topic, listeners.add(callback));
    return () => this.unsubscribe(topic, callback);
  }

  unsubscribe<T extends keyof ObserverTopics>(topic: T, callback: Callback<T>) {
    this.callbacks.get(topic)?.delete(callback);
  }

  notify<T extends keyof ObserverTopics>(topic: T, payload: ObserverTopics[T]) {
    for (const callback of this.callbacks.get(topic) ?? []) {
      try {
        callback(payload);
      } catch (error) {
        console.error('Observer error:', error);
      }
    }
  }
}

/** The app's event bus. For example, a follow updates all open screens. */
export const ReelsObservers = new ObserverRegistry();
