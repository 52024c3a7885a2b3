import { useEffect, useEffectEvent, useState } from 'react';
import { usePause } from '../../core/hooks/usePause';
import { tell } from '../../core/tell';
import { useRead } from '../../data/kit/useRead';
import { type Crew, CrewManager, type CrewMember, type CrewPerson } from '../../data/people/crewManager';
import { useSignals } from '../../data/people/useSignals';
import { confirm } from '../../ui/overlay/ask';
import { hasName, nameIn } from '../finding/describe';

/** More candidates than these are searched, not looked through. */
const MANY = 8;

interface CrewOptions {
  crew: Crew;
  userId: string;
  onChanged: () => void;
  onClose: () => void;
}

/** Who is in a crew and who may join, and what the viewer does there. */
export function useCrew({ crew, userId, onChanged, onClose }: CrewOptions) {
  const isOwner = crew.owner_id === userId;
  const [text, setText] = useState('');
  const name = nameIn(text);
  const asked = usePause(name);
  const read = useRead(crew.id, () => CrewManager.getMembers(crew.id));
  const candidates = useRead(crew.id, () => CrewManager.getCandidates(crew.id, asked), asked);
  const isFound = asked === name && candidates.state === 'ready';
  const [isSearched, setSearched] = useState(false);
  if (!isSearched && Number(candidates.value?.length) > MANY) setSearched(true);
  const { state, value: members = [] } = read;
  const reload = () => {
    read.reload();
    candidates.reload();
  };
  const onLeave = useEffectEvent((membershipId: string) => {
    if (members.some((member) => member.membershipId === membershipId)) reload();
  });
  const onJoin = useEffectEvent(() => reload());
  useEffect(
    () =>
      CrewManager.watchMembers(
        crew.id,
        () => onJoin(),
        (membershipId) => onLeave(membershipId),
      ),
    [crew.id],
  );
  const others = members.map(({ id }) => id).filter((id) => id !== userId);
  useSignals(`crew_people:${crew.id}`, others, ({ is_online, last_seen }) => {
    // Somebody who can be seen no longer: they may have vanished.
    if (!is_online && !last_seen) reload();
  });
  const [invited, setInvited] = useState<ReadonlySet<string>>(new Set());
  const [busy, setBusy] = useState<string | null>(null);

  // Whoever has joined may leave again, and be asked anew.
  const isMember = (id: string) => members.some((member) => member.id === id);
  if ([...invited].some(isMember)) setInvited(new Set([...invited].filter((id) => !isMember(id))));

  // Nobody reads the members of a crew that they aren't in.
  const isGone = state === 'ready' && !isMember(userId);
  const leaveGone = useEffectEvent(() => {
    // The answer to one's own tap says it.
    if (busy === 'leave') return;
    tell('This crew is not there any more.');
    onChanged();
    onClose();
  });
  useEffect(() => {
    if (isGone) leaveGone();
  }, [isGone]);

  const run = async (what: string, write: () => Promise<void>) => {
    setBusy(what);
    try {
      await write();
      return true;
    } catch (error) {
      tell((error as Error).message, 'error');
      return false;
    } finally {
      setBusy(null);
    }
  };

  return {
    state,
    members,
    reload,
    /** Whom the viewer follows and may ask along; of many, those who go by the name that is typed. */
    candidates: {
      isSearched,
      text,
      setText,
      state: asked === name ? candidates.state : ('loading' as const),
      people: (candidates.value ?? []).filter((person) => isFound || hasName(person, name)),
      reload: candidates.reload,
    },
    isOwner,
    invited,
    /** The person who is being invited or sent away, or "leave". */
    busy,

    async invite({ id, username }: CrewPerson) {
      if (!(await run(id, () => CrewManager.invite(crew.id, userId, id)))) return reload();
      setInvited((now) => new Set(now).add(id));
      tell(`Invited @${username}`, 'success');
    },

    async sendAway({ id, username }: CrewMember) {
      const isSure = await confirm({
        title: 'Remove member',
        message: `Remove ${username ? `@${username}` : 'this member'} from the crew?`,
        action: 'Remove',
        danger: true,
      });
      if (!isSure) return;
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
      if (!(await confirm({ ...question, danger: true }))) return;
      const write = () =>
        isOwner ? CrewManager.deleteCrew(crew.id) : CrewManager.leaveCrew(crew.id, userId);
      const isDone = await run('leave', write);
      onChanged();
      if (!isDone) return;
      tell(isOwner ? 'Crew deleted' : 'Left crew');
      onClose();
    },
  };
}
