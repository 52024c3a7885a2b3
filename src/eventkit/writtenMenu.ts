import { tell } from '../core/tell';
import { EventRoles, rightsOf } from '../data/events/eventRoles';
import { type SaidKind, Written, type WrittenKind } from '../data/events/written';
import type { Event } from '../data/records';
import { openReport, openSignIn } from '../shell/doors';
import { chooseFrom, confirm } from '../ui/overlay/ask';

interface About {
  kind: WrittenKind;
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

const NAMES = {
  echo: 'Echo',
  request: 'request',
  photo: 'photo',
  moment: 'moment',
  story: 'story',
  comment: 'comment',
};

async function canModerate({ id, author_id }: Event, userId: string | null) {
  if (!userId) return false;
  const known = EventRoles.known(id, userId);
  const role = known === undefined && userId !== author_id ? await EventRoles.read(id, userId) : known;
  return rightsOf({ role, isOrganiser: userId === author_id }).canModerate;
}

const ALL = { key: 'all', label: 'Remove all from this person', icon: 'user-x', danger: true };
/** What names nobody goes by itself. */
const UNNAMED: Partial<Record<SaidKind, string>> = { request: 'All their requests', poll: 'All their polls' };

/** One person's flood leaves an event's page with one deed. Nobody learns who made a request: those go by themselves. */
export async function takeDownAll(kind: SaidKind, id: string) {
  const isSure = await confirm({
    title: 'Remove all from this person?',
    message: `${UNNAMED[kind] ?? 'All that stands under this name'} at this Yolv will be gone for everybody, and nothing new comes for a day.`,
    action: 'Remove all',
    danger: true,
  });
  if (!isSure) return false;
  const isDone = await Written.removeAll(kind, id);
  if (!isDone) tell('Could not remove it all. Try again.', 'error');
  return isDone;
}

/** What one can do about something that was written: its author deletes it, whoever rules there takes it down. */
export async function openWrittenMenu({ kind, id, event, userId, isMine, isHost, onGone }: About) {
  const name = NAMES[kind];
  const remove = isMine ? 'Delete' : 'Take down';
  const isTeam = !isMine && !!event && (await canModerate(event, userId));
  const mayRemove = isMine || isHost || isTeam;
  const deed = await chooseFrom({
    items: [
      ...(isMine ? [] : [{ key: 'report', label: 'Report', icon: 'flag' }]),
      ...(mayRemove ? [{ key: 'remove', label: remove, icon: 'trash-2', danger: true }] : []),
      ...(isTeam ? [ALL] : []),
    ],
  });
  if (deed === 'all') return void ((await takeDownAll(kind, id)) && onGone());
  if (deed === 'report') return userId ? openReport(kind, id) : openSignIn();
  if (deed !== 'remove') return;
  const isSure = await confirm({
    title: `${remove} this ${name}?`,
    message: 'It will be gone for everybody.',
    action: remove,
    danger: true,
  });
  if (!isSure) return;
  if (await Written.remove(kind, id)) onGone();
  else tell(`Could not ${remove.toLowerCase()} this ${name}. Try again.`, 'error');
}

interface OfSomebodyElse {
  kind: 'song' | 'poll';
  id: string;
  remove: () => void;
  /** All of theirs is no longer there. */
  onGone: () => void;
}

/** What the event's team removes at its place, of whoever asked for it: this one, or all, so that no more comes. */
export async function removeForTeam({ kind, id, remove, onGone }: OfSomebodyElse) {
  const one = { key: 'one', label: `Remove this ${kind}`, icon: 'trash-2', danger: true };
  const deed = await chooseFrom({ items: [one, ALL] });
  if (deed === 'one') remove();
  if (deed === 'all' && (await takeDownAll(kind, id))) onGone();
}
