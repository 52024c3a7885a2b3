import { showToast, showUnconfirmedToast } from '../../core/toast';
import { withSoftTimeout } from '../../core/withTimeout';
import { mergePollVotes, Polls } from '../../data/events/night/polls';
import { UNCONFIRMED_VOTE } from '../../data/kit/useChoices';
import { useRead } from '../../data/kit/useRead';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { usePollRemoval } from './usePollRemoval';

const isSameChoice = (a: readonly number[], b: readonly number[]) =>
  a.length === b.length && a.every((pick) => b.includes(pick));

/** Returns the polls of the event's team, newest first. Each user has one vote per poll. */
export function useEventPolls(eventId: string, userId: string | null) {
  const { state, value, reload, change } = useRead(`${eventId} ${userId}`, () => Polls.read(eventId));
  const { isNotRemoved, remove } = usePollRemoval(reload);
  useEventBroadcasts(eventId, 'polls', reload, (changed, isNext) => {
    const canMerge = isNext && !!value && !!mergePollVotes(value, changed);
    return canMerge && change((currentPolls) => mergePollVotes(currentPolls, changed) ?? currentPolls);
  });

  const all = Object.values(value ?? {}).filter(isNotRemoved);
  const polls = all.filter((poll) => !poll.on_programme);
  return {
    state,
    reload,
    remove,
    polls,
    /** Number of polls shown with the programme. */
    programmePollCount: all.length - polls.length,

    async cast(pollId: string, picks: number[]) {
      const { data: vote_counts, reason } = await Polls.cast(pollId, userId ?? '', picks);
      if (vote_counts) {
        const isChanged = change((currentPolls) => ({
          ...currentPolls,
          [pollId]: { ...currentPolls[pollId], picks, vote_counts },
        }));
        if (!isChanged) reload();
        return;
      }
      // The vote may be stored although its response was lost.
      const storedVotes = await withSoftTimeout(Polls.read(eventId));
      const isVoteStored = !!storedVotes?.[pollId] && isSameChoice(storedVotes[pollId].picks, picks);
      if (!storedVotes && !reason) showUnconfirmedToast(UNCONFIRMED_VOTE);
      else if (!isVoteStored) showToast(`Vote failed. ${reason ?? 'Try again.'}`, 'error');
      // Offline, keep the cached polls and the selection until they can be reloaded.
      if (!storedVotes || !change(() => storedVotes)) reload();
    },
  };
}
