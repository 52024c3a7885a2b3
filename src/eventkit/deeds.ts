import { writeOk } from '../core/backend/requests';
import { track } from '../core/backend/usage';
import { createOptimistic } from '../core/hooks/useOptimistic';
import { samePerson } from '../core/store/personal';
import { tell } from '../core/tell';
import { buildShareText } from '../core/text/shareText';
import { BookmarkManager } from '../data/events/bookmarkManager';
import { EventReactions } from '../data/events/eventReactions';
import { VibeManager } from '../data/events/night/vibeManager';
import { ReelsObservers } from '../data/kit/observers';
import { EVENT_MARKS, OwnDevices } from '../data/kit/ownDevices';
import { UserManager } from '../data/people/userManager';
import type { Event } from '../data/records';
import { haptics } from '../device/haptics';
import { openSignIn } from '../shell/doors';
import { emojiOf, REACTION_LIST } from '../ui/reactions';
import { shareOrCopy } from '../ui/shareOrCopy';
import { ageRefusal } from './answer/ageRefusal';
import { eventStore, type OwnMarks } from './eventStore';
import { readEvent, readOwnMarks } from './reads';
import { signInFor } from './signInFor';
import { eventPrice } from './tiers';

type Viewer = string | null;

const OWN_EVENT = "You can't vibe your own event";

/** A card in a list says only what went wrong; the page of one event also says what was done. */
export const VIBE_WORDS = {
  onCard: { notSent: 'Failed to send vibe — try again', notRemoved: 'Failed to remove vibe', sent: '' },
  onPage: {
    notSent: 'Could not send vibe. Try again.',
    notRemoved: 'Could not send vibe. Try again.',
    sent: '⚡ Voru sent!',
  },
};

/** Taps of one kind on one thing are stored in their order, on whatever screen they are made. */
const change = createOptimistic();

interface Deed {
  write: () => PromiseLike<unknown>;
  /** What is told when it failed; without it, what the write itself raised. */
  message?: string;
  /** What else shows with it. */
  also?: Partial<OwnMarks>;
  /** Shows only once it is stored: somebody else may be quicker. */
  isContested?: boolean;
}

/** Shows on every screen at once what the viewer did, stores it, and takes it back when that fails. */
export async function mark<K extends 'answer' | 'line' | 'isVibed' | 'isSaved' | 'userReaction'>(
  eventId: string,
  userId: string,
  name: K,
  next: OwnMarks[K],
  { also, isContested, ...deed }: Deed,
): Promise<boolean> {
  const wanted: Partial<OwnMarks> = { [name]: next, ...also };
  const names = Object.keys(wanted) as (keyof OwnMarks)[];
  const before = eventStore.marks(eventId);
  const was = Object.fromEntries(names.map((one) => [one, before[one]]));
  const isSame = samePerson();
  const show = (fields: Partial<OwnMarks>) => {
    if (isSame()) eventStore.mark(eventId, fields);
  };
  const holds = names.map((one) => eventStore.hold(eventId, one));
  const stored = await change({
    ...deed,
    key: `${name}:${eventId}`,
    apply: () => !isContested && show(wanted),
    async write() {
      const answer = await deed.write();
      if (!isContested || !writeOk(answer)) return answer;
      // A newer tap shows by now: only a no gives up what comes with this one.
      if (eventStore.underway(eventId, name) === 1) show(wanted);
      else if (eventStore.marks(eventId).answer !== 'not_going') show({ ...also });
      return answer;
    },
    undo: () => show(was),
  });
  for (const release of holds) release();
  // What everybody sees may have changed meanwhile too, and what got no answer may have arrived.
  if (!stored) {
    void readEvent(eventId);
    if (isSame()) void readOwnMarks([eventId], userId);
  } else if (isSame()) OwnDevices.tell({ about: EVENT_MARKS, id: eventId });
  return stored && isSame();
}

/** Raises why somebody is too young for an event: they take no part in it. */
async function checkAge(eventId: string, userId: string) {
  const event = eventStore.event(eventId);
  const tooYoung = event && (await ageRefusal(userId, event));
  if (tooYoung) throw new Error(tooYoung);
}

/** Vibes an event, or takes the vibe back. */
export async function vibe(eventId: string, userId: Viewer, words = VIBE_WORDS.onCard) {
  if (!userId) return signInFor(eventId);
  const was = eventStore.marks(eventId).isVibed;
  const hostId = eventStore.event(eventId)?.author_id ?? null;
  if (!was && hostId === userId) return tell(OWN_EVENT);
  haptics.medium();
  const isStored = await mark(eventId, userId, 'isVibed', !was, {
    async write() {
      if (!was) await checkAge(eventId, userId);
      const stored = was
        ? await VibeManager.removeVibe(eventId, userId)
        : await VibeManager.sendVibe(eventId, userId, hostId);
      if (stored === 'self') throw new Error(OWN_EVENT);
      if (!stored) throw new Error(was ? words.notRemoved : words.notSent);
      return stored;
    },
  });
  if (isStored && !was && words.sent && eventStore.marks(eventId).isVibed) tell(words.sent, 'success');
}

/** Keeps an event for later, or lets it go. */
export async function save(eventId: string, userId: Viewer) {
  if (!userId) return signInFor(eventId);
  haptics.select();
  const was = eventStore.marks(eventId).isSaved;
  const isStored = await mark(eventId, userId, 'isSaved', !was, {
    write: async () => (await BookmarkManager.toggle(eventId, userId, was)) !== was,
    message: 'Failed to update bookmark',
  });
  if (isStored) tell(was ? 'Removed from bookmarks' : 'Added to bookmarks', 'success');
}

/** Gives an event the viewer's one reaction; the same again takes it back. Answers the reaction that is shown now. */
export function react(eventId: string, userId: Viewer, key: string): string | null {
  if (!userId) {
    signInFor(eventId);
    return null;
  }
  const next = eventStore.marks(eventId).userReaction === key ? null : key;
  if (next && REACTION_LIST.some((one) => one.key === next)) tell(`Reacted ${emojiOf(next)}`);
  void mark(eventId, userId, 'userReaction', next, {
    async write() {
      if (next) await checkAge(eventId, userId);
      if (await EventReactions.set(eventId, userId, next)) return true;
      throw new Error('Your reaction was not saved. Try again.');
    },
  });
  return next;
}

/** Whose follows are on their way to be stored. */
const followed = new Set<string>();

/** Follows who invites, or no longer. A tap while an earlier one is on its way was meant for that one. */
export async function followHost(hostId: string | null | undefined, userId: Viewer) {
  if (!userId) return void openSignIn();
  const key = `${userId} ${hostId}`;
  if (!hostId || hostId === userId || followed.has(key)) return;
  followed.add(key);
  const was = eventStore.isFollowing(hostId);
  const isSame = samePerson();
  const show = (isFollowing: boolean) => {
    if (isSame()) eventStore.follow(hostId, isFollowing);
  };
  const release = eventStore.hold(hostId, 'follow');
  const stored = await change({
    key: `follow:${hostId}`,
    apply: () => show(!was),
    undo: () => show(was),
    write: () => (was ? UserManager.unfollow(userId, hostId) : UserManager.follow(userId, hostId)),
  });
  release();
  followed.delete(key);
  if (stored && isSame()) ReelsObservers.notify('user_follow_changed', { userId: hostId, isFollowing: !was });
}

/** Tells others of an event; how many are there already is known to its page. */
export async function share(event: Event, here?: number) {
  track('share', { eventId: event.id });
  const message = buildShareText({
    ...event,
    // The text mentions only whether it is free.
    price: eventPrice(event, String),
    here_count: here ?? event.here_count,
  });
  if (!(await shareOrCopy({ message, title: event.title })))
    tell('Unable to share this Yolv right now', 'error');
}
