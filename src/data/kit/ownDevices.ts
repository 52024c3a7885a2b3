import { backendServices } from '../../core/backend/backendClient';
import { ReelsObservers, type Topics } from './observers';
import { outdated, watchOutdated } from './outdated';
import { openPrivateChannel } from './privateChannel';

/** What the app's parts tell each other of these, they tell the person's other devices too. */
const TOPICS = [
  'user_follow_changed',
  'user_block_changed',
  'reel_liked_changed',
  'reel_saved_changed',
] as const;
/** Lists and counts of the person's own, which are out of date there as well. */
const WRITES: Parameters<typeof outdated>[0][] = [
  ...(['ownEvents', 'rsvp', 'touchDown', 'saved', 'vibed', 'followedEvents', 'reminder'] as const),
  ...(['follow', 'block', 'mute', 'crew', 'balances'] as const),
];

/** Something that the person switched on or off, or did. */
export interface Deed {
  /** What it belongs to: a list of things that are switched, or `EVENT_MARKS`. */
  about: string;
  id: string;
  isOn?: boolean;
  /** How many have it on by now. */
  count?: number;
}
/** The person did something with the event of this id. */
export const EVENT_MARKS = 'event marks';

const listeners = new Set<(deed: Deed) => void>();
let say = (_event: string, _payload: object) => {};

/** What is heard is not told again. */
let isHearing = false;
function hear(act: () => void) {
  isHearing = true;
  act();
  isHearing = false;
}
for (const topic of TOPICS) ReelsObservers.subscribe(topic, (payload) => isHearing || say(topic, payload));
watchOutdated((write, about) => {
  if (!isHearing && WRITES.includes(write)) say('outdated', { write, about });
});

/** The sign-in's token would hold for up to an hour after it was ended; asked, the backend's client signs out. */
const checkSignIn = () =>
  void backendServices()
    .then(({ auth }) => auth.getUser())
    .catch(() => {});

/**
 * What somebody does on one of their devices shows on the others that stand open. No word is kept for a device that is
 * away: it reads anew when it comes back.
 */
export const OwnDevices = {
  /** Answers how to leave. */
  join(userId: string) {
    checkSignIn();
    const { say: own, close } = openPrivateChannel(`own:${userId}`, {
      listen(channel) {
        channel.on('broadcast', { event: 'deed' }, ({ payload }) => {
          for (const listener of [...listeners]) listener(payload as Deed);
        });
        channel.on('broadcast', { event: 'password' }, checkSignIn);
        // From the backend: one of theirs has moved on.
        channel.on('broadcast', { event: 'news' }, ({ payload }) => {
          if ('bookings' in payload) outdated('booking', { providerId: userId });
        });
        channel.on('broadcast', { event: 'outdated' }, ({ payload: { write, about } }) => {
          if (WRITES.includes(write)) hear(() => outdated(write, ...(about as [never])));
        });
        for (const topic of TOPICS)
          channel.on('broadcast', { event: topic }, ({ payload }) =>
            hear(() => ReelsObservers.notify(topic, payload as Topics[typeof topic])),
          );
      },
    });
    say = own;
    return () => {
      if (say === own) say = () => {};
      close();
    };
  },

  tell: (deed: Deed) => say('deed', deed),

  /** A new password has ended the sign-ins everywhere else: whoever sits there is out at once. */
  tellPassword: () => say('password', {}),

  /** Answers how to stop. */
  watch(listener: (deed: Deed) => void) {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
};
