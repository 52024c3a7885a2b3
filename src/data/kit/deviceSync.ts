import { backendServices } from '../../core/backend/backendClient';
import { invalidate, watchInvalidations } from './invalidate';
import { type ObserverTopics, ReelsObservers } from './observers';
import { openPrivateChannel } from './privateChannel';

/** What the app's parts tell each other of these, they tell the person's other devices too. */
const SYNCED_TOPICS = [
  'user_follow_changed',
  'user_block_changed',
  'reel_liked_changed',
  'reel_saved_changed',
] as const;
/** Lists and counts of the person's own, which are out of date there as well. */
const SYNCED_INVALIDATIONS: Parameters<typeof invalidate>[0][] = [
  ...(['ownEvents', 'rsvp', 'touchDown', 'saved', 'vibed', 'followedEvents', 'reminder'] as const),
  ...(['follow', 'block', 'mute', 'crew', 'balances'] as const),
];

/** Something that the person switched on or off, or did. */
export interface SyncedAction {
  /** What it belongs to: a list of things that are switched, or `EVENT_MARKS`. */
  about: string;
  id: string;
  isOn?: boolean;
  /** How many have it on by now. */
  count?: number;
}
/** The person did something with the event of this id. */
export const EVENT_STATUS_TOPIC = 'event marks';

const listeners = new Set<(deed: SyncedAction) => void>();
let broadcast = (_event: string, _payload: object) => {};

/** What is heard is not told again. */
let isApplyingRemote = false;
function applyRemote(act: () => void) {
  isApplyingRemote = true;
  act();
  isApplyingRemote = false;
}
for (const topic of SYNCED_TOPICS)
  ReelsObservers.subscribe(topic, (payload) => isApplyingRemote || broadcast(topic, payload));
watchInvalidations((write, about) => {
  if (!isApplyingRemote && SYNCED_INVALIDATIONS.includes(write)) broadcast('outdated', { write, about });
});

/** The sign-in's token would hold for up to an hour after it was ended; asked, the backend's client signs out. */
const checkSession = () =>
  void backendServices()
    .then(({ auth }) => auth.getUser())
    .catch(() => {});

/**
 * What somebody does on one of their devices shows on the others that stand open. No word is kept for a device that is
 * away: it reads anew when it comes back.
 */
export const DeviceSync = {
  /** Answers how to leave. */
  join(userId: string) {
    checkSession();
    const { say: send, close } = openPrivateChannel(`own:${userId}`, {
      listen(channel) {
        channel.on('broadcast', { event: 'deed' }, ({ payload }) => {
          for (const listener of [...listeners]) listener(payload as SyncedAction);
        });
        channel.on('broadcast', { event: 'password' }, checkSession);
        // From the backend: one of theirs has moved on.
        channel.on('broadcast', { event: 'news' }, ({ payload }) => {
          if ('bookings' in payload) invalidate('booking', { providerId: userId });
        });
        channel.on('broadcast', { event: 'outdated' }, ({ payload: { write, about } }) => {
          if (SYNCED_INVALIDATIONS.includes(write))
            applyRemote(() => invalidate(write, ...(about as [never])));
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

  tell: (action: SyncedAction) => broadcast('deed', action),

  /** A new password has ended the sign-ins everywhere else: whoever sits there is out at once. */
  tellPassword: () => broadcast('password', {}),

  /** Answers how to stop. */
  watch(listener: (deed: SyncedAction) => void) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};
