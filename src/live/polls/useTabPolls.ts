import { tell, tellUnsure } from '../../core/tell';
import { soon } from '../../core/withTimeout';
import { Polls, pollsWith } from '../../data/events/night/polls';
import { refusalText } from '../../data/kit/refusal';
import { UNSURE_VOTE } from '../../data/kit/useChoices';
import { useRead } from '../../data/kit/useRead';
import { useEventNews } from '../../eventkit/useEventNews';
import { useRemovePoll } from './useRemovePoll';

const isSameChoice = (a: readonly number[], b: readonly number[]) =>
  a.length === b.length && a.every((pick) => b.includes(pick));

/** The event's polls on their tab, the newest first. Each takes one vote of a person. */
export function useTabPolls(eventId: string, userId: string | null) {
  const { state, value, reload, change } = useRead(`${eventId} ${userId}`, () => Polls.at(eventId));
  const { isThere, remove } = useRemovePoll(reload);
  useEventNews(eventId, 'polls', reload, (changed, isNext) => {
    const isKnown = isNext && !!value && !!pollsWith(value, changed);
    return isKnown && change((known) => pollsWith(known, changed) ?? known);
  });

  const all = Object.values(value ?? {}).filter(isThere);
  const polls = all.filter((poll) => !poll.on_programme);
  return {
    state,
    reload,
    remove,
    polls,
    /** How many stand with the schedule. */
    onProgramme: all.length - polls.length,

    async cast(pollId: string, picks: number[]) {
      try {
        const vote_counts = await Polls.cast(pollId, userId ?? '', picks);
        if (!change((known) => ({ ...known, [pollId]: { ...known[pollId], picks, vote_counts } }))) reload();
      } catch (error) {
        // Where only the answer was lost the vote stands.
        const stored = await soon(Polls.at(eventId));
        const isCast = !!stored?.[pollId] && isSameChoice(stored[pollId].picks, picks);
        const reason = refusalText(error);
        if (!stored && !reason) tellUnsure(UNSURE_VOTE);
        else if (!isCast) tell(`Vote failed. ${reason ?? 'Try again.'}`, 'error');
        // Without a line what is known stays, and with it what was picked, until it can be read.
        if (!stored || !change(() => stored)) reload();
      }
    },
  };
}
