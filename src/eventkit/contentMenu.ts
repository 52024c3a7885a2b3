import { showToast } from '../core/toast';
import { EventRoles, rightsOf } from '../data/events/eventRoles';
import { type ModeratedContentType, UserContent, type UserContentType } from '../data/events/userContent';
import type { Event } from '../data/records';
import { openReport, openSignIn } from '../shell/screens';
import { showConfirm, showMenu } from '../ui/overlay/prompts';

interface ContentMenuOptions {
  kind: UserContentType;
  id: string;
  /** Event whose team may remove the content. */
  event?: Event;
  userId: string | null;
  isMine: boolean;
  /** True if the content is a comment on the viewer's own content, which the viewer may moderate. */
  isHost?: boolean;
  /** Called after the content was removed. */
  onRemoved: () => void;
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
  const cachedRole = EventRoles.getCached(id, userId);
  const role =
    cachedRole === undefined && userId !== author_id ? await EventRoles.read(id, userId) : cachedRole;
  return rightsOf({ role, isOrganiser: userId === author_id }).canModerate;
}

const REMOVE_ALL_OPTION = { key: 'all', label: 'Remove all from this person', icon: 'user-x', danger: true };
/** Labels for anonymous content, which is removed separately from content with a name. */
const ANONYMOUS_CONTENT_LABELS: Partial<Record<ModeratedContentType, string>> = {
  request: 'All their requests',
  poll: 'All their polls',
};

/**
 * Removes everything an author has posted at an event. Requests are removed separately: otherwise the team
 * could find out who made them.
 */
export async function removeAllFromAuthor(kind: ModeratedContentType, id: string) {
  const isConfirmed = await showConfirm({
    title: 'Remove all from this person?',
    message: `${ANONYMOUS_CONTENT_LABELS[kind] ?? 'Everything posted under this name'} at this Yolv will be gone for everybody, and nothing new comes for a day.`,
    action: 'Remove all',
    danger: true,
  });
  if (!isConfirmed) return false;
  const isRemoved = await UserContent.removeAll(kind, id);
  if (!isRemoved) showToast('Could not remove it all. Try again.', 'error');
  return isRemoved;
}

/**
 * Opens the menu for user content. Authors can delete it, hosts and moderators can take it down, and others
 * can report it.
 */
export async function openContentMenu({
  kind,
  id,
  event,
  userId,
  isMine,
  isHost,
  onRemoved,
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
  if (selectedAction === 'all') return void ((await removeAllFromAuthor(kind, id)) && onRemoved());
  if (selectedAction === 'report') return userId ? openReport(kind, id) : openSignIn();
  if (selectedAction !== 'remove') return;
  const isConfirmed = await showConfirm({
    title: `${remove} this ${name}?`,
    message: 'It will be gone for everybody.',
    action: remove,
    danger: true,
  });
  if (!isConfirmed) return;
  if (await UserContent.remove(kind, id)) onRemoved();
  else showToast(`Could not ${remove.toLowerCase()} this ${name}. Try again.`, 'error');
}

interface TeamRemovalOptions {
  kind: 'song' | 'poll';
  id: string;
  remove: () => void;
  /** Called after all content of the author was removed. */
  onRemoved: () => void;
}

/**
 * Lets the event's team remove one song or poll, or everything from its author, who is then blocked from
 * posting for a day.
 */
export async function removeAsTeam({ kind, id, remove, onRemoved }: TeamRemovalOptions) {
  const removeOneOption = { key: 'one', label: `Remove this ${kind}`, icon: 'trash-2', danger: true };
  const selectedAction = await showMenu({ items: [removeOneOption, REMOVE_ALL_OPTION] });
  if (selectedAction === 'one') remove();
  if (selectedAction === 'all' && (await removeAllFromAuthor(kind, id))) onRemoved();
}
