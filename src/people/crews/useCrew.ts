/*
 * Loads a crew's members and the people who can be invited, keeps both current, and provides the
 * actions invite, remove and leave. Membership events and certain presence changes trigger
 * `reload`, which refreshes both lists together. The writes go through `run`, which publishes the
 * pending action as `busy` and turns errors into a toast. When a finished load no longer contains
 * the viewer, the hook closes the sheet by itself.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useDebouncedValue } from '../../core/hooks/useDebouncedValue';
import { showToast } from '../../core/toast';
import { useRead } from '../../data/kit/useRead';
import { type Crew, CrewManager, type CrewMember, type CrewPerson } from '../../data/people/crewManager';
import { useProfileSignals } from '../../data/people/useProfileSignals';
import { showConfirm } from '../../ui/overlay/prompts';
import { matchesPersonName, toSearchName } from '../search/personTraits';

/** With more candidates than this, a search field is shown. */
const MAX_WITHOUT_SEARCH = 8;

interface UseCrewOptions {
  crew: Crew;
  userId: string;
  onChanged: () => void;
  onClose: () => void;
}

/** Members and candidates of a crew, with the viewer's actions. */
export function useCrew({ crew, userId, onChanged, onClose }: UseCrewOptions) {
  const isOwner = crew.owner_id === userId;
  const [text, setText] = useState('');
  const name = toSearchName(text);
  const debouncedName = useDebouncedValue(name);
  const read = useRead(crew.id, () => CrewManager.getMembers(crew.id));
  const candidates = useRead(crew.id, () => CrewManager.getCandidates(crew.id, debouncedName), debouncedName);
  // True once the loaded candidates answer exactly what is typed. Until then, `people` filters the
  // rows at hand locally: rows loaded for "an" are narrowed by "anna" while the debounce catches
  // up.
  const isFound = debouncedName === name && candidates.state === 'ready';
  const [isSearched, setSearched] = useState(false);
  // Switches on once and stays on, so the field does not vanish when a search narrows nine
  // candidates to two. Eight are still shown without it. Before loading, `Number(undefined)` is
  // NaN and the comparison is false.
  if (!isSearched && Number(candidates.value?.length) > MAX_WITHOUT_SEARCH) setSearched(true);
  const { state, value: members = [] } = read;
  const reload = () => {
    read.reload();
    candidates.reload();
  };
  // Departures of memberships that are not in the list are ignored. As an effect event it sees the
  // latest `members` without renewing the subscription.
  const onLeave = useEffectEvent((membershipId: string) => {
    if (members.some((member) => member.membershipId === membershipId)) reload();
  });
  const onJoin = useEffectEvent(() => reload());
  // The return value of `watchMembers` becomes the effect's cleanup, so the old watch ends when
  // the crew changes or the sheet closes.
  useEffect(
    () =>
      CrewManager.watchMembers(
        crew.id,
        () => onJoin(),
        (membershipId) => onLeave(membershipId),
      ),
    [crew.id],
  );
  const otherMemberIds = members.map(({ id }) => id).filter((id) => id !== userId);
  useProfileSignals(`crew_people:${crew.id}`, otherMemberIds, ({ is_online, last_seen }) => {
    // Offline without `last_seen`: the member may have switched to ghost mode, so refetch.
    if (!is_online && !last_seen) reload();
  });
  const [invited, setInvited] = useState<ReadonlySet<string>>(new Set());
  const [busy, setBusy] = useState<string | null>(null);

  // A member who has left can be invited again.
  const isMember = (id: string) => members.some((member) => member.id === id);
  // Setting state during render is fine here because it settles: the filtered set holds no
  // members, so the condition is false next time.
  if ([...invited].some(isMember)) setInvited(new Set([...invited].filter((id) => !isMember(id))));

  // RLS hides the members from people outside the crew, so the viewer was removed.
  const isRemoved = state === 'ready' && !isMember(userId);
  const closeRemoved = useEffectEvent(() => {
    // The leave action shows its own message.
    if (busy === 'leave') return;
    showToast('This crew is not there any more.');
    onChanged();
    onClose();
  });
  useEffect(() => {
    if (isRemoved) closeRemoved();
  }, [isRemoved]);

  // Resolves to whether the write succeeded and does not throw for a failed one, so callers branch
  // on the result. `busy` is cleared either way.
  const run = async (what: string, write: () => Promise<void>) => {
    setBusy(what);
    try {
      await write();
      return true;
    } catch (error) {
      showToast((error as Error).message, 'error');
      return false;
    } finally {
      setBusy(null);
    }
  };

  return {
    state,
    members,
    reload,
    /** Followed users who can be invited, filtered by the typed name. */
    candidates: {
      isSearched,
      text,
      setText,
      state: debouncedName === name ? candidates.state : ('loading' as const),
      people: (candidates.value ?? []).filter((person) => isFound || matchesPersonName(person, name)),
      reload: candidates.reload,
    },
    isOwner,
    invited,
    /** Id of the person whose request is pending, or "leave". */
    busy,

    async invite({ id, username }: CrewPerson) {
      // After a failure the lists may be out of date, so they are loaded again and the person is
      // not marked as invited.
      if (!(await run(id, () => CrewManager.invite(crew.id, userId, id)))) return reload();
      setInvited((now) => new Set(now).add(id));
      showToast(`Invited @${username}`, 'success');
    },

    async removeMember({ id, username }: CrewMember) {
      const isConfirmed = await showConfirm({
        title: 'Remove member',
        message: `Remove ${username ? `@${username}` : 'this member'} from the crew?`,
        action: 'Remove',
        danger: true,
      });
      if (!isConfirmed) return;
      // Removing someone is the same call as leaving, with that person's id.
      await run(id, () => CrewManager.leaveCrew(crew.id, id));
      reload();
    },

    async leave() {
      const question = isOwner
        ? {
            title: `Delete ${crew.name}?`,
            message: 'It goes for everybody in it, and cannot be brought back.',
            action: 'Delete crew',
          }
        : {
            title: `Leave ${crew.name}?`,
            message: 'To come back, you need a new invitation.',
            action: 'Leave crew',
          };
      if (!(await showConfirm({ ...question, danger: true }))) return;
      const write = () =>
        isOwner ? CrewManager.deleteCrew(crew.id) : CrewManager.leaveCrew(crew.id, userId);
      const isDone = await run('leave', write);
      // The parent refreshes even after a failure, but then the sheet stays open.
      onChanged();
      if (!isDone) return;
      showToast(isOwner ? 'Crew deleted' : 'Left crew');
      onClose();
    },
  };
}
