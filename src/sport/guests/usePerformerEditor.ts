import { useState } from 'react';
import { refusalText } from '../../core/backend/requests';
import { useBusy } from '../../core/hooks/useBusy';
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { newId } from '../../core/text/ids';
import { showToast } from '../../core/toast';
import { useRead } from '../../data/kit/useRead';
import { sportOf } from '../../data/sport/sportRegistry';
import { playerName, talentCategoryOf } from '../../data/sport/talentConfig';
import { TalentEngine } from '../../data/sport/talentEngine';
import type { ScreenProps } from '../../shell/screens';
import { showMenu } from '../../ui/overlay/prompts';

export type EditableEventGuest = NonNullable<Awaited<ReturnType<typeof readGuests>>>[number];
export type PlayerSearchResult = NonNullable<Awaited<ReturnType<typeof TalentEngine.searchPlayers>>>[number];
export type TeamSide = 'home' | 'away' | null;
export type GuestResult = Pick<EditableEventGuest, 'rating' | 'placement' | 'award'>;

async function readGuests(eventId: string) {
  const [guests, minorIds] = await Promise.all([
    TalentEngine.getEventGuests(eventId),
    TalentEngine.getYoungGuests(eventId),
  ]);
  return guests?.map((guest) => ({ ...guest, isYoung: !!minorIds?.includes(guest.id) }));
}

/** Person to tag: a search result or a new name. */
export type GuestCandidate = PlayerSearchResult | { newName: string };

/** Asks the host whether the card's owner is the performer, since any user can claim a card. */
const chooseAccountLink = (name: string, username: string) =>
  showMenu({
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

/** Returns the state and actions of the organizer's guest list. */
export function usePerformerEditor({ event, onChanged }: Omit<ScreenProps<'eventGuests'>, 'onClose'>) {
  const { state, value, reload, change } = useRead(event.id, () => readGuests(event.id));
  const optimistic = useOptimisticWrite();
  const [adding, setAdding] = useState<string | null>(null);
  const [, startAdding, endAdding] = useBusy();
  /** Ids of a request without a response. A retry uses them again to avoid duplicates. */
  const [unconfirmedGuest, setUnconfirmedGuest] = useState<{
    requestKey: string;
    id: string;
    playerId: string;
  } | null>(null);
  const kind = talentCategoryOf(event);
  const sport = sportOf(event);

  /**
   * Reloads the guests, even after a failure: the write may have succeeded although its response was lost.
   */
  const showStored = () => {
    reload();
    onChanged();
  };

  const updateGuest = (id: string, next: (guest: EditableEventGuest) => EditableEventGuest | null) =>
    change((guests) => guests.flatMap((guest) => (guest.id === id ? (next(guest) ?? []) : guest)));

  return {
    state,
    guests: value,
    reload,
    kind,
    /** Id of the player being added, "new" for a new card, or null. */
    adding,

    /** Resolves to whether the person is on the list. */
    async add(candidate: GuestCandidate, role: string, teamSide: TeamSide): Promise<boolean> {
      const newName = 'newName' in candidate ? candidate.newName : undefined;
      const existingPlayer = 'newName' in candidate ? null : candidate;
      const choice = existingPlayer?.account
        ? await chooseAccountLink(playerName(existingPlayer), existingPlayer.account.username)
        : 'name';
      if (!choice || !startAdding()) return false;
      const requestKey = `${existingPlayer?.id ?? newName} ${role}`;
      const ids =
        unconfirmedGuest?.requestKey === requestKey
          ? unconfirmedGuest
          : { requestKey, id: newId(), playerId: existingPlayer?.id ?? newId() };
      setAdding(existingPlayer?.id ?? 'new');
      try {
        await TalentEngine.tagGuest({
          ...ids,
          eventId: event.id,
          role,
          teamSide,
          newName,
          accountId: choice === 'account' ? existingPlayer?.account?.id : undefined,
          category: kind,
          sportType: kind === 'sport' && sport !== 'other' ? sport : null,
        });
        setUnconfirmedGuest(null);
        showToast(`Added ${existingPlayer ? playerName(existingPlayer) : newName}`, 'success');
        return true;
      } catch (error) {
        setUnconfirmedGuest(ids);
        showToast(refusalText(error) ?? 'Could not add guest', 'error');
        return false;
      } finally {
        endAdding();
        setAdding(null);
        showStored();
      }
    },

    async remove(guest: EditableEventGuest) {
      const isRemoved = await optimistic({
        key: guest.id,
        isOnce: true,
        apply: () => updateGuest(guest.id, () => null),
        undo: showStored,
        write: () => TalentEngine.removeGuest(guest.id),
        message: 'Could not remove',
      });
      if (isRemoved) onChanged();
    },

    /** Resolves to whether the result is stored. */
    async mark(guest: EditableEventGuest, marks: Partial<GuestResult>): Promise<boolean> {
      const isSaved = await optimistic({
        key: guest.id,
        apply: () => updateGuest(guest.id, (now) => ({ ...now, ...marks })),
        undo: showStored,
        write: async () => !Object.keys(marks).length || TalentEngine.updateGuest(guest.id, marks),
        message: 'Could not save',
      });
      if (isSaved) {
        showToast('Saved', 'success');
        showStored();
      }
      return isSaved;
    },
  };
}
