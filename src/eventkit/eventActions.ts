import { isWriteOk } from '../core/backend/requests';
import { track } from '../core/backend/usage';
import { createOptimisticWrite } from '../core/hooks/useOptimisticWrite';
import { createSessionGuard } from '../core/store/userSession';
import { buildShareText } from '../core/text/shareText';
import { showToast } from '../core/toast';
import { BookmarkManager } from '../data/events/bookmarkManager';
import { VibeManager } from '../data/events/night/vibeManager';
import { ReactionManager } from '../data/events/reactionManager';
import { DeviceSync, EVENT_STATUS_TOPIC } from '../data/kit/deviceSync';
import { ReelsObservers } from '../data/kit/observers';
import { UserManager } from '../data/people/userManager';
import type { Event } from '../data/records';
import { haptics } from '../device/haptics';
import { openSignIn } from '../shell/screens';
import { emojiOf, REACTION_LIST } from '../ui/reactions';
import { shareOrCopy } from '../ui/shareOrCopy';
import { readEvent, refreshViewerStatuses } from './eventReads';
import { eventStore, type ViewerStatus } from './eventStore';
import { getAgeRefusal } from './rsvp/getAgeRefusal';
import { openSignInForEvent } from './signInForEvent';
import { eventPriceText } from './tiers';

type ViewerId = string | null;

const OWN_EVENT_REFUSAL = "You can't vibe your own event";

/** Toast texts for vibes. Cards in a list only report errors, the event page also confirms. */
export const VIBE_MESSAGES = {
  onCard: { notSent: 'Failed to send vibe — try again', notRemoved: 'Failed to remove vibe', sent: '' },
  onPage: {
    notSent: 'Could not send vibe. Try again.',
    notRemoved: 'Could not send vibe. Try again.',
    sent: '⚡ Voru sent!',
  },
};

/** Sends taps of the same type on the same object in order, across all screens. */
const optimisticWrite = createOptimisticWrite();

interface ViewerStateWrite {
  write: () => PromiseLike<unknown>;
  /** Toast text after a failure. Defaults to the error message. */
  message?: string;
  /** Other fields that change at the same time. */
  otherFields?: Partial<ViewerStatus>;
  /**
   * True if other users may take the last spot first. The change is then shown only after the backend has
   * confirmed it.
   */
  isContested?: boolean;
}

/** Updates the viewer's state on all screens immediately and stores it. Reverts the change if that fails. */
export async function saveViewerState<K extends 'rsvp' | 'line' | 'isVibed' | 'isSaved' | 'userReaction'>(
  eventId: string,
  userId: string,
  name: K,
  next: ViewerStatus[K],
  { otherFields, isContested, ...action }: ViewerStateWrite,
): Promise<boolean> {
  const nextFields: Partial<ViewerStatus> = { [name]: next, ...otherFields };
  const names = Object.keys(nextFields) as (keyof ViewerStatus)[];
  const before = eventStore.viewerStatus(eventId);
  const previousFields = Object.fromEntries(names.map((field) => [field, before[field]]));
  const isSameSession = createSessionGuard();
  const show = (fields: Partial<ViewerStatus>) => {
    if (isSameSession()) eventStore.mark(eventId, fields);
  };
  const releases = names.map((field) => eventStore.hold(eventId, field));
  const isStored = await optimisticWrite({
    ...action,
    key: `${name}:${eventId}`,
    apply: () => !isContested && show(nextFields),
    async write() {
      const result = await action.write();
      if (!isContested || !isWriteOk(result)) return result;
      // Show the result only if no newer tap is pending.
      if (eventStore.pendingRequestCount(eventId, name) === 1) show(nextFields);
      else if (eventStore.viewerStatus(eventId).rsvp !== 'not_going') show({ ...otherFields });
      return result;
    },
    undo: () => show(previousFields),
  });
  for (const release of releases) release();
  // Refetch: the public counts may have changed, and the request may have arrived although its response was
  // lost.
  if (!isStored) {
    void readEvent(eventId);
    if (isSameSession()) void refreshViewerStatuses([eventId], userId);
  } else if (isSameSession()) DeviceSync.send({ about: EVENT_STATUS_TOPIC, id: eventId });
  return isStored && isSameSession();
}

/** Throws the reason if the user is too young for an event. */
async function throwIfTooYoung(eventId: string, userId: string) {
  const event = eventStore.event(eventId);
  const ageRefusal = event && (await getAgeRefusal(userId, event));
  if (ageRefusal) throw new Error(ageRefusal);
}

/** Adds or removes the user's vibe. */
export async function vibe(eventId: string, userId: ViewerId, messages = VIBE_MESSAGES.onCard) {
  if (!userId) return openSignInForEvent(eventId);
  const wasVibed = eventStore.viewerStatus(eventId).isVibed;
  const hostId = eventStore.event(eventId)?.author_id ?? null;
  if (!wasVibed && hostId === userId) return showToast(OWN_EVENT_REFUSAL);
  haptics.medium();
  const isStored = await saveViewerState(eventId, userId, 'isVibed', !wasVibed, {
    async write() {
      if (!wasVibed) await throwIfTooYoung(eventId, userId);
      const result = wasVibed
        ? await VibeManager.removeVibe(eventId, userId)
        : await VibeManager.sendVibe(eventId, userId, hostId);
      if (result === 'self') throw new Error(OWN_EVENT_REFUSAL);
      if (!result) throw new Error(wasVibed ? messages.notRemoved : messages.notSent);
      return result;
    },
  });
  if (isStored && !wasVibed && messages.sent && eventStore.viewerStatus(eventId).isVibed)
    showToast(messages.sent, 'success');
}

/** Adds or removes the event from the user's bookmarks. */
export async function save(eventId: string, userId: ViewerId) {
  if (!userId) return openSignInForEvent(eventId);
  haptics.select();
  const wasSaved = eventStore.viewerStatus(eventId).isSaved;
  const isStored = await saveViewerState(eventId, userId, 'isSaved', !wasSaved, {
    write: async () => (await BookmarkManager.toggle(eventId, userId, wasSaved)) !== wasSaved,
    message: 'Failed to update bookmark',
  });
  if (isStored) showToast(wasSaved ? 'Removed from bookmarks' : 'Added to bookmarks', 'success');
}

/** Sets the user's reaction, or removes it if it is already set. Returns the new reaction. */
export function toggleReaction(eventId: string, userId: ViewerId, key: string): string | null {
  if (!userId) {
    openSignInForEvent(eventId);
    return null;
  }
  const next = eventStore.viewerStatus(eventId).userReaction === key ? null : key;
  if (next && REACTION_LIST.some((reaction) => reaction.key === next)) showToast(`Reacted ${emojiOf(next)}`);
  void saveViewerState(eventId, userId, 'userReaction', next, {
    async write() {
      if (next) await throwIfTooYoung(eventId, userId);
      if (await ReactionManager.set(eventId, userId, next)) return true;
      throw new Error('Your reaction was not saved. Try again.');
    },
  });
  return next;
}

/** User and host ids of follow changes that are being saved. */
const pendingFollows = new Set<string>();

/** Follows or unfollows the host. Ignores taps while a request is pending. */
export async function toggleFollowHost(hostId: string | null | undefined, userId: ViewerId) {
  if (!userId) return void openSignIn();
  const key = `${userId} ${hostId}`;
  if (!hostId || hostId === userId || pendingFollows.has(key)) return;
  pendingFollows.add(key);
  const wasFollowing = eventStore.isFollowing(hostId);
  const isSameSession = createSessionGuard();
  const show = (isFollowing: boolean) => {
    if (isSameSession()) eventStore.follow(hostId, isFollowing);
  };
  const release = eventStore.hold(hostId, 'follow');
  const isStored = await optimisticWrite({
    key: `follow:${hostId}`,
    apply: () => show(!wasFollowing),
    undo: () => show(wasFollowing),
    write: () => (wasFollowing ? UserManager.unfollow(userId, hostId) : UserManager.follow(userId, hostId)),
  });
  release();
  pendingFollows.delete(key);
  if (isStored && isSameSession())
    ReelsObservers.notify('user_follow_changed', { userId: hostId, isFollowing: !wasFollowing });
}

/** Opens the share dialog. The event's page passes the number of people who are there. */
export async function shareEvent(event: Event, hereCount?: number) {
  track('share', { eventId: event.id });
  const message = buildShareText({
    ...event,
    // The text only mentions whether the event is free.
    price: eventPriceText(event, String),
    here_count: hereCount ?? event.here_count,
  });
  if (!(await shareOrCopy({ message, title: event.title })))
    showToast('Unable to share this Yolv right now', 'error');
}
