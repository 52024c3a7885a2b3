import { backendServices } from '../../core/backend/backendClient';
import { invalidate, watchInvalidations } from './invalidate';
import { type ObserverTopics, ReelsObservers } from './observers';
import { openPrivateChannel } from './privateChannel';

/** Events that are also broadcast to the user's other devices. */
const SYNCED_TOPICS = [
  'user_follow_changed',
  'user_block_changed',
  'reel_liked_changed',
  'reel_saved_changed',
] as const;
/** Invalidations that also apply on the user's other devices. */
const SYNCED_INVALIDATIONS: Parameters<typeof invalidate>[0][] = [
  ...(['ownEvents', 'rsvp', 'touchDown', 'saved', 'vibed', 'followedEvents', 'reminder'] as const),
  ...(['follow', 'block', 'mute', 'crew', 'balances'] as const),
];

/** A change that the user made on another device. */
export interface SyncedAction {
  /** The toggled list's subject, or `EVENT_STATUS_TOPIC`. */
  about: string;
  id: string;
  isOn?: boolean;
  /** New number of users who have the switch on. */
  count?: number;
}
/** Topic for changes of the user's relation to an event, whose ID is the action's `id`. */
export const EVENT_STATUS_TOPIC = 'event marks';

const listeners = new Set<(action: SyncedAction) => void>();
let broadcast = (_event: string, _payload: object) => {};

/** Set while a received change is applied, so that it isn't broadcast again. */
let isApplyingRemote = false;
function applyRemote(act: () => void) {
  isApplyingRemote = true;
  act();
  isApplyingRemote = false;
}
for (const topic of SYNCED_TOPICS)
  ReelsObservers.subscribe(topic, (payload) => isApplyingRemote || broadcast(topic, payload));
watchInvalidations((write, args) => {
  if (!isApplyingRemote && SYNCED_INVALIDATIONS.includes(write))
    broadcast('outdated', { write, about: args });
});

/**
 * Asks the backend whether the session still exists. Otherwise its token would stay valid for up to an hour;
 * if the session has ended, the client signs out.
 */
const checkSession = () =>
  void backendServices()
    .then(({ auth }) => auth.getUser())
    .catch(() => {});

/**
 * Synchronizes the user's changes between open devices. Offline devices get no messages: they refetch when
 * they reconnect.
 */
export const DeviceSync = {
  /** Joins the user's channel. Returns a function that leaves it. */
  join(userId: string) {
    checkSession();
    const { send, close } = openPrivateChannel(`own:${userId}`, {
      listen(channel) {
        channel.on('broadcast', { event: 'deed' }, ({ payload }) => {
          for (const listener of [...listeners]) listener(payload as SyncedAction);
        });
        channel.on('broadcast', { event: 'password' }, checkSession);
        // Sent by the backend: the status of a booking has changed.
        channel.on('broadcast', { event: 'news' }, ({ payload }) => {
          if ('bookings' in payload) invalidate('booking', { providerId: userId });
        });
        channel.on('broadcast', { event: 'outdated' }, ({ payload: { write, about: args } }) => {
          if (SYNCED_INVALIDATIONS.includes(write))
            applyRemote(() => invalidate(write, ...(args as [never])));
        });
        for (const topic of SYNCED_TOPICS)
          channel.on('broadcast', { event: topic }, ({ payload }) =>
            applyRemote(() => ReelsObservers.notify(topic, payload as ObserverTopics[typeof topic])),
          );
      },
    });
    broadcast = send;
    return () => {
      if (broadcast === send) broadcast = () => {};
      close();
    };
  },

  send: (action: SyncedAction) => broadcast('deed', action),

  /**
   * Makes the user's other devices check their session. A new password has ended it, so they sign out at
   * once.
   */
  broadcastPasswordChange: () => broadcast('password', {}),

  /** Subscribes to actions from the user's other devices. Returns an unsubscribe function. */
  watch(listener: (action: SyncedAction) => void) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};
