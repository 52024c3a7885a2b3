import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { refusalText } from '../../data/kit/refusal';
import { useRead } from '../../data/kit/useRead';
import { sportOf } from '../../data/sport/sportRegistry';
import { playerName, talentKind } from '../../data/sport/talentConfig';
import { TalentEngine } from '../../data/sport/talentEngine';
import type { DoorProps } from '../../shell/doors';
import { chooseFrom } from '../../ui/overlay/ask';

export type Guest = NonNullable<Awaited<ReturnType<typeof readGuests>>>[number];
export type Found = NonNullable<Awaited<ReturnType<typeof TalentEngine.searchPlayers>>>[number];
export type Side = 'home' | 'away' | null;
export type Marks = Pick<Guest, 'rating' | 'placement' | 'award'>;

async function readGuests(eventId: string) {
  const [guests, young] = await Promise.all([
    TalentEngine.getEventGuests(eventId),
    TalentEngine.getYoungGuests(eventId),
  ]);
  return guests?.map((guest) => ({ ...guest, isYoung: !!young?.includes(guest.id) }));
}

/** Somebody to tag: found, or a new name. */
export type Candidate = Found | { newName: string };

/** Anybody can claim a card, so the host decides whether its owner is the person who performs. */
const askForAccount = (name: string, username: string) =>
  chooseFrom({
    title: 'Tag their account?',
    message: `The card “${name}” belongs to @${username}. Anybody can claim a card.`,
    items: [
      {
        key: 'account',
        label: `Yes, tag @${username}`,
        caption: 'They get in free',
        icon: 'user-check',
      },
      {
        key: 'name',
        label: 'Tag only the name',
        caption: 'If you aren’t sure it’s them',
        icon: 'type',
      },
    ],
  });

/** The guest list of one event, as its organiser changes it. */
export function useEventGuests({ event, onChanged }: Omit<DoorProps<'eventGuests'>, 'onClose'>) {
  const { state, value, reload, change } = useRead(event.id, () => readGuests(event.id));
  const optimistic = useOptimistic();
  const [adding, setAdding] = useState<string | null>(null);
  const [, startAdding, endAdding] = useBusy();
  /** What was sent and not answered keeps its ids: sent again, it is stored once. */
  const [unsure, setUnsure] = useState<{ of: string; id: string; playerId: string } | null>(null);
  const kind = talentKind(event);
  const sport = sportOf(event);

  /** Also after a failure: the deed may have arrived and only its answer got lost. */
  const showStored = () => {
    reload();
    onChanged();
  };

  const put = (id: string, next: (guest: Guest) => Guest | null) =>
    change((guests) => guests.flatMap((guest) => (guest.id === id ? (next(guest) ?? []) : guest)));

  return {
    state,
    guests: value,
    reload,
    kind,
    /** Whom it adds at this moment. */
    adding,

    /** Answers whether the person is on the list. */
    async add(candidate: Candidate, role: string, teamSide: Side): Promise<boolean> {
      const newName = 'newName' in candidate ? candidate.newName : undefined;
      const found = 'newName' in candidate ? null : candidate;
      const choice = found?.account ? await askForAccount(playerName(found), found.account.username) : 'name';
      if (!choice || !startAdding()) return false;
      const of = `${found?.id ?? newName} ${role}`;
      const ids = unsure?.of === of ? unsure : { of, id: newId(), playerId: found?.id ?? newId() };
      setAdding(found?.id ?? 'new');
      try {
        await TalentEngine.tagGuest({
          ...ids,
          eventId: event.id,
          role,
          teamSide,
          newName,
          accountId: choice === 'account' ? found?.account?.id : undefined,
          category: kind,
          sportType: kind === 'sport' && sport !== 'other' ? sport : null,
        });
        setUnsure(null);
        tell(`Added ${found ? playerName(found) : newName}`, 'success');
        return true;
      } catch (error) {
        setUnsure(ids);
        tell(refusalText(error) ?? 'Could not add guest', 'error');
        return false;
      } finally {
        endAdding();
        setAdding(null);
        showStored();
      }
    },

    async remove(guest: Guest) {
      const isRemoved = await optimistic({
        key: guest.id,
        isOnce: true,
        apply: () => put(guest.id, () => null),
        undo: showStored,
        write: () => TalentEngine.removeGuest(guest.id),
        message: 'Could not remove',
      });
      if (isRemoved) onChanged();
    },

    /** Answers whether it is stored. */
    async mark(guest: Guest, marks: Partial<Marks>): Promise<boolean> {
      const isSaved = await optimistic({
        key: guest.id,
        apply: () => put(guest.id, (now) => ({ ...now, ...marks })),
        undo: showStored,
        write: async () => !Object.keys(marks).length || TalentEngine.updateGuest(guest.id, marks),
        message: 'Could not save',
      });
      if (isSaved) {
        tell('Saved', 'success');
        showStored();
      }
      return isSaved;
    },
  };
}
