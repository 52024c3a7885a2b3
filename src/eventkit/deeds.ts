import { hasBroken, isClockWrong } from '../core/backend/backendClient';
import { track } from '../core/backend/usage';
import { createOptimistic, TOLD } from '../core/hooks/useOptimistic';
import { samePerson } from '../core/store/personal';
import { tell } from '../core/tell';
import { buildShareText } from '../core/text/shareText';
import { BookmarkManager } from '../data/events/bookmarkManager';
import { capacityStatus } from '../data/events/capacityManager';
import { ANY_PLACE, Waitlist } from '../data/events/eventPlaces';
import { EventReactions } from '../data/events/eventReactions';
import { readStandings } from '../data/events/eventStanding';
import { ReminderManager } from '../data/events/reminderManager';
import { RSVPManager } from '../data/events/rsvpManager';
import { VibeManager } from '../data/events/vibeManager';
import { whyClosed } from '../data/events/whyClosed';
import { ReelsObservers } from '../data/kit/observers';
import { createOutbox, NO_CONNECTION } from '../data/kit/outbox';
import { EVENT_MARKS, OwnDevices } from '../data/kit/ownDevices';
import { UserManager } from '../data/people/userManager';
import type { Event, RsvpStatus, RsvpTier } from '../data/records';
import { DeviceCalendar } from '../device/calendar';
import { isOffline } from '../device/connection';
import { haptics, RichHaptics } from '../device/haptics';
import { openSignIn } from '../shell/doors';
import { confirm } from '../ui/overlay/ask';
import { emojiOf, REACTION_LIST } from '../ui/reactions';
import { shareOrCopy } from '../ui/shareOrCopy';
import { ageRefusal } from './ageRefusal';
import { eventStore, type OwnMarks } from './eventStore';
import { isOff, OFF } from './isOff';
import { readEvent, readOwnMarks } from './reads';
import { signInFor, signUpFor } from './signInFor';
import { tellTooYoung } from './tellTooYoung';
import { eventPrice, tierPrice } from './tiers';

type Viewer = string | null;

const OWN_EVENT = "You can't vibe your own event";
const MINUTES_BEFORE = 60;
/** So far a phone's clock may be off, and so late an answer of its own may arrive. */
const CLOCKS_DIFFER_MS = 60_000;

/** A card in a list says only what went wrong; the page of one event also says what was done. */
export const VIBE_WORDS = {
  onCard: { notSent: 'Failed to send vibe — try again', notRemoved: 'Failed to remove vibe', sent: '' },
  onPage: {
    notSent: 'Could not send vibe. Try again.',
    notRemoved: 'Could not send vibe. Try again.',
    sent: '⚡ Voru sent!',
  },
};

/** The page answers with one tap; the sheet goes on with the ticket, or offers another answer. */
export const ANSWER_WORDS = {
  onPage: {
    full: 'This Yolv is sold out.',
    failed: 'Could not Voru. Try again.',
    stored: { going: "You're Locked In!", maybe: 'Marked Maybe', not_going: 'Removed' },
  },
  inSheet: {
    full: 'This Yolv is sold out. You can still answer Maybe.',
    failed: 'Could not save RSVP. Try again.',
    stored: null,
  },
};

export type Answer = Exclude<RsvpStatus, 'cancelled'>;

/** Taps of one kind on one thing are stored in their order, on whatever screen they are made. */
const change = createOptimistic();

interface Deed {
  write: () => PromiseLike<unknown>;
  /** What is told when it failed; without it, what the write itself raised. */
  message?: string;
  /** What else shows with it. */
  also?: Partial<OwnMarks>;
}

/** Shows on every screen at once what the viewer did, stores it, and takes it back when that fails. */
async function mark<K extends 'answer' | 'line' | 'isVibed' | 'isSaved' | 'userReaction'>(
  eventId: string,
  userId: string,
  name: K,
  next: OwnMarks[K],
  { also, ...deed }: Deed,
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
    apply: () => show(wanted),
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

type AnswerWords = (typeof ANSWER_WORDS)['onPage' | 'inSheet'];

function refuse(reason: string) {
  tell(reason, 'error');
  return false;
}

/** How often an event was answered here: where an age is read first, a later tap overtakes an earlier one. */
const taps = new Map<string, number>();
const countTap = (eventId: string) => taps.set(eventId, (taps.get(eventId) ?? 0) + 1);

/** Says whether the viewer is coming. Answers false when it was refused or not stored, which is told then. */
export async function answer(
  event: Event,
  userId: Viewer,
  status: Answer,
  words: AnswerWords,
  onShown?: () => void,
): Promise<boolean> {
  if (!userId) {
    signUpFor(event.id);
    return false;
  }
  if (status !== 'not_going' && isOff(eventStore.event(event.id) ?? event)) return refuse(OFF);
  const held = { id: event.id, status, was: eventStore.marks(event.id).answer };
  countTap(event.id);
  const tap = taps.get(event.id);
  if (isOffline()) {
    heldAnswers.post(userId, held);
    tell("You're offline — we'll send your answer the moment you're back.");
    return false;
  }
  // The last word counts.
  heldAnswers.drop(event.id);
  // Whoever has tapped puts the phone away: the app may end before an answer comes.
  let letGo = heldAnswers.setAside(userId, held);
  const isSame = samePerson();
  const onUnheard = () => {
    const isLast = taps.get(event.id) === tap && eventStore.marks(event.id).answer === status;
    // A later one may wait already, from a moment without any connection.
    if (!isSame() || !isLast || heldAnswers.all().some(({ id }) => id === held.id)) return;
    heldAnswers.post(userId, held);
    // On the device it stands in the same place now.
    letGo = async () => {};
    tell("No reply yet — we'll keep trying until your answer gets through.");
  };
  return storeAnswer(event, userId, status, words, onUnheard, onShown).finally(() => void letGo());
}

/** `onUnheard` is called, and nothing told, when nobody knows whether it arrived. */
async function storeAnswer(
  event: Event,
  userId: string,
  status: Answer,
  words: AnswerWords,
  onUnheard: () => void,
  onShown?: () => void,
): Promise<boolean> {
  const { id } = event;
  const tap = taps.get(id);
  const tooYoung = status === 'not_going' ? null : await ageRefusal(userId, event);
  if (taps.get(id) !== tap) return false;
  if (tooYoung) {
    void tellTooYoung(tooYoung);
    return false;
  }
  const isNew = status === 'going' && eventStore.marks(id).answer !== 'going';
  if (isNew && capacityStatus(eventStore.event(id) ?? event).isSoldOut) return refuse(words.full);
  let isKept = false;
  const stored = mark(id, userId, 'answer', status, {
    async write() {
      const since = Date.now();
      const isStored = await RSVPManager.upsert(id, userId, status).catch((error: Error) => {
        isKept = KEPT.test(error.message);
        // Somebody else may have taken the last place.
        throw /\bfull\b/.test(error.message) ? new Error(words.full) : error;
      });
      if (isStored) return true;
      if (!hasBroken(since)) throw new Error(words.failed);
      onUnheard();
      throw new Error(TOLD);
    },
  });
  if (isNew) onShown?.();
  if (!(await stored)) {
    if (isKept) void offerLine(id, userId, ANY_PLACE);
    return false;
  }
  if (status !== 'not_going') track('rsvp', { eventId: id, status });
  if (words.stored && eventStore.marks(id).answer === status) tell(words.stored[status], 'success');
  return true;
}

/** What new members are told who find no place where others still do; they can wait for one. */
const KEPT = /\bhalf of the free places\b/;

async function offerLine(eventId: string, userId: string, line: string) {
  if (eventStore.marks(eventId).line === line) return;
  const wants = await confirm({
    title: 'Join the waitlist?',
    message:
      'New members share half of the free places, and they are taken. We tell you when one is free, or the host lets you in.',
    action: 'Join Waitlist',
    icon: 'clock',
  });
  if (wants) await wait(eventId, userId, line);
}

/** Books a place in one of an event's tiers, which says too that the viewer is going. */
export async function book(event: Event, userId: Viewer, tier: RsvpTier): Promise<boolean> {
  const refuse = (reason: string, type: 'info' | 'error' = 'error') => {
    tell(reason, type);
    return false;
  };
  if (!userId) return refuse('Sign in to book a tier', 'info');
  // Nobody holds a place for somebody who can't be heard.
  if (isOffline()) return refuse("You're offline. Book when you're back.");
  const { id } = event;
  const marks = eventStore.marks(id);
  if (marks.tier === tier.id && (marks.answer === 'going' || marks.answer === 'maybe'))
    return refuse(`Already booked: ${tier.name}`, 'info');
  const closed = whyClosed(eventStore.event(id) ?? event);
  if (closed) return refuse(closed);
  countTap(id);
  const tap = taps.get(id);
  const tooYoung = await ageRefusal(userId, event);
  if (taps.get(id) !== tap) return false;
  if (tooYoung) {
    void tellTooYoung(tooYoung);
    return false;
  }
  // The last word counts.
  const waiting = heldAnswers.all().find((one) => one.id === id);
  heldAnswers.drop(id);
  const isSame = samePerson();
  let isKept = false;
  const isBooked = await mark(id, userId, 'answer', 'going', {
    also: { tier: tier.id },
    async write() {
      const isStored = await RSVPManager.book(id, userId, tier.id).catch((error: Error) => {
        isKept = KEPT.test(error.message);
        throw /\bfull\b/.test(error.message) ? new Error(`${tier.name} is sold out.`) : error;
      });
      if (!isStored) throw new Error('Could not book tier. Try again.');
      return true;
    },
  });
  if (!isBooked) {
    // They are going all the same, as they were told.
    if (waiting?.status === 'going' && isSame() && taps.get(id) === tap)
      heldAnswers.post(userId, { id, status: 'going', was: waiting.was });
    if (isKept) void offerLine(id, userId, tier.id);
    return false;
  }
  track('rsvp', { eventId: id, status: 'going' });
  tell(`${tier.name} booked! ${tierPrice(tier)}`, 'success');
  return true;
}

/** Stands in line for a place in one of an event's tiers, or for any (`ANY_PLACE`); null steps out of it. */
export async function wait(eventId: string, userId: Viewer, line: string | null): Promise<boolean> {
  if (!userId) {
    tell('Sign in to join the waitlist', 'info');
    return false;
  }
  const isStored = await mark(eventId, userId, 'line', line, {
    write: () => (line === null ? Waitlist.leave(eventId, userId) : Waitlist.join(eventId, userId, line)),
    message: 'Could not update waitlist. Try again.',
  });
  if (!isStored) return false;
  if (line === null) tell('Removed from waitlist', 'info');
  else tell("You're on the waitlist! We'll notify you if a spot opens.", 'success');
  return true;
}

/**
 * Answers given without a connection, one an event, under its id. They are sent as if they were given then, with all
 * that has changed since.
 */
export const heldAnswers = createOutbox<{ status: Answer; was?: OwnMarks['answer'] }, boolean>({
  name: 'answer',
  // An event whose answers are not stored for long holds up no other.
  line: ({ id }) => id,
  async deliver({ id, userId, status, was, created_at }) {
    // What was promised for later is not told to have failed now.
    const isRead = await readEvent(id);
    const event = eventStore.event(id);
    if (!isRead || !event) throw new Error(NO_CONNECTION);
    // Nobody waits for an answer any more.
    if (whyClosed(event)) return true;
    const stored = await RSVPManager.getAnswer(id, userId);
    // Answered anew here, while this one was on its way.
    if (!heldAnswers.all().some((one) => one.id === id && one.created_at === created_at)) return true;
    if (stored === undefined) throw new Error(NO_CONNECTION);
    // Answered on another device since: that is the later word, and its ticket holds. On a slow phone all seems later, also
    // what was known when it was answered there.
    const later = Date.parse(created_at) + CLOCKS_DIFFER_MS;
    const isKnown = isClockWrong() && stored?.status === was;
    // It had arrived, only its reply had not: there is nothing to tell, and what follows from it is done now.
    const isStored = stored?.status === status && (await RSVPManager.upsert(id, userId, status));
    if (stored?.status === status && !isStored) throw new Error(NO_CONNECTION);
    if (isStored || (stored && !isKnown && Date.parse(stored.answered_at) > later)) {
      await readOwnMarks([id], userId);
      return true;
    }
    // Its page may be long gone from the screen.
    const words = { ...ANSWER_WORDS.onPage, full: `${event.title} is sold out.` };
    let reason = 'refused';
    const onUnheard = () => {
      reason = NO_CONNECTION;
    };
    if (await storeAnswer(event, userId, status, words, onUnheard)) return true;
    throw new Error(reason);
  },
  async find({ id, userId, status }) {
    const [standing] = (await readStandings([id], userId)) ?? [];
    return standing && (standing.marks.answer === status || null);
  },
  // It was told why.
  onRefused: ({ id }) => heldAnswers.drop(id),
});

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
    price: eventPrice(event),
    here_count: here ?? event.here_count,
  });
  if (!(await shareOrCopy({ message, title: event.title })))
    tell('Unable to share this Yolv right now', 'error');
}

/** Has the viewer reminded an hour before it starts, or no longer. Raises when a reminder could not be taken back. */
export async function remind({ id, event_date, event_time, start_time }: Event, userId: Viewer) {
  if (!userId) return signInFor(id);
  const isSame = samePerson();
  const was = eventStore.marks(id).hasReminder;
  const release = eventStore.hold(id, 'hasReminder');
  try {
    const isStored = was
      ? await ReminderManager.cancel(userId, id)
      : await ReminderManager.set(userId, id, event_date ?? '', event_time || start_time, MINUTES_BEFORE);
    if (was && !isStored) throw new Error('not cancelled');
    if (!isSame()) return;
    eventStore.mark(id, { hasReminder: !was && isStored });
    OwnDevices.tell({ about: EVENT_MARKS, id });
    if (was) tell('Reminder cancelled');
    else if (isStored) tell('Reminder set — 1 hour before', 'success');
    else tell('Could not set reminder (event may have passed)', 'error');
  } finally {
    release();
  }
}

/** Puts an event into the device's calendar, or into a file that a calendar opens. */
export async function addToCalendar(event: Event) {
  const isSame = samePerson();
  const result = await DeviceCalendar.addEvent(event);
  const isFile = !result.success && DeviceCalendar.saveFile(event);
  if (!result.success && !isFile) {
    const isRefused = result.error === 'Permission denied';
    return tell(isRefused ? 'Allow calendar access in Settings' : 'Could not add to calendar', 'error');
  }
  if (isSame()) eventStore.mark(event.id, { isInCalendar: true });
  void RichHaptics.success();
  tell(
    isFile
      ? 'Open the saved file to put this Yolv into your calendar. 📅'
      : 'Yolv added to your calendar! 📅',
    'success',
  );
}
