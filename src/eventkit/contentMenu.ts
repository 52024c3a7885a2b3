import { showToast } from '../core/toast';
import { EventRoles, rightsOf } from '../data/events/eventRoles';
import { type ModeratedContentType, UserContent, type UserContentType } from '../data/events/userContent';
import type { Event } from '../data/records';
import { openReport, openSignIn } from '../shell/screens';
import { showConfirm, showMenu } from '../ui/overlay/prompts';

interface ContentMenuOptions {
  kind: UserContentType;
  id: string;
  /** Its team takes down what was written there. */
  event?: Event;
  userId: string | null;
  isMine: boolean;
  /** It stands under something of theirs. */
  isHost?: boolean;
  /** It is no longer there. */
  onGone: () => void;
}

const CONTENT_NAMES = {
  echo: 'Echo',
  request: 'request',
  photo: 'photo',
  moment: 'moment',
  story: 'story',
  comment: 'comment',
};

async function canModerate({ id, author_id }: Event, userId: string | null) {
  if (!userId) return false;
  const cachedRole = EventRoles.known(id, userId);
  const role =
    cachedRole === undefined && userId !== author_id ? await EventRoles.read(id, userId) : cachedRole;
  return rightsOf({ role, isOrganiser: userId === author_id }).canModerate;
}

const REMOVE_ALL_OPTION = { key: 'all', label: 'Remove all from this person', icon: 'user-x', danger: true };
/** What names nobody goes by itself. */
const ANONYMOUS_CONTENT_LABELS: Partial<Record<ModeratedContentType, string>> = {
  request: 'All their requests',
  poll: 'All their polls',
};

/** One person's flood leaves an event's page with one deed. Nobody learns who made a request: those go by themselves. */
export async function removeAllFromAuthor(kind: ModeratedContentType, id: string) {
  const isSure = await showConfirm({
    title: 'Remove all from this person?',
    message: `${ANONYMOUS_CONTENT_LABELS[kind] ?? 'All that stands under this name'} at this Yolv will be gone for everybody, and nothing new comes for a day.`,
    action: 'Remove all',
    danger: true,
  });
  if (!isSure) return false;
  const isDone = await UserContent.removeAll(kind, id);
  if (!isDone) showToast('Could not remove it all. Try again.', 'error');
  return isDone;
}

/** What one can do about something that was written: its author deletes it, whoever rules there takes it down. */
export async function openContentMenu({
  kind,
  id,
  event,
  userId,
  isMine,
  isHost,
  onGone,
}: ContentMenuOptions) {
  const name = CONTENT_NAMES[kind];
  const remove = isMine ? 'Delete' : 'Take down';
  const isTeam = !isMine && !!event && (await canModerate(event, userId));
  const mayRemove = isMine || isHost || isTeam;
  const selectedAction = await showMenu({
    items: [
      ...(isMine ? [] : [{ key: 'report', label: 'Report', icon: 'flag' }]),
      ...(mayRemove ? [{ key: 'remove', label: remove, icon: 'trash-2', danger: true }] : []),
      ...(isTeam ? [REMOVE_ALL_OPTION] : []),
    ],
  });
  if (selectedAction === 'all') return void ((await removeAllFromAuthor(kind, id)) && onGone());
  if (selectedAction === 'report') return userId ? openReport(kind, id) : openSignIn();
  if (selectedAction !== 'remove') return;
  const isSure = await showConfirm({
    title: `${remove} this ${name}?`,
    message: 'It will be gone for everybody.',
    action: remove,
    danger: true,
  });
  if (!isSure) return;
  if (await UserContent.remove(kind, id)) onGone();
  else showToast(`Could not ${remove.toLowerCase()} this ${name}. Try again.`, 'error');
}

interface TeamRemovalOptions {
  kind: 'song' | 'poll';
  id: string;
  remove: () => void;
  /** All of theirs is no longer there. */
  onGone: () => void;
}

/** What the event's team removes at its place, of whoever asked for it: this one, or all, so that no more comes. */
export async function removeAsTeam({ kind, id, remove, onGone }: TeamRemovalOptions) {
  const removeOneOption = { key: 'one', label: `Remove this ${kind}`, icon: 'trash-2', danger: true };
  const selectedAction = await showMenu({ items: [removeOneOption, REMOVE_ALL_OPTION] });
  if (selectedAction === 'one') remove();
  if (selectedAction === 'all' && (await removeAllFromAuthor(kind, id))) onGone();
}
