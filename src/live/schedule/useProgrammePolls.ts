/*
 * Loads an event's polls, offers the ones marked for the programme, and handles voting and
 * removal. Broadcast changes and the user's own votes both go through the state of useChoices, so
 * the returned list follows either.
 */
import { mergePollVotes, Polls } from '../../data/events/night/polls';
import { useChoices } from '../../data/kit/useChoices';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openSignIn } from '../../shell/screens';
import { usePollRemoval } from '../polls/usePollRemoval';

/** Returns the polls about the programme, oldest first. Users can change or withdraw their vote. */
export function useProgrammePolls(eventId: string, userId: string | null) {
  const { state, questions, reload, applyUpdate, choose } = useChoices({
    subject: `${eventId} ${userId}`,
    read: () => Polls.read(eventId),
    write: (pollId, option) => Polls.choose(pollId, userId ?? '', option),
    message: 'Vote failed — try again',
  });
  const { isNotRemoved, remove } = usePollRemoval(reload);
  useEventBroadcasts(eventId, 'polls', reload, (changed, isNext) => {
    // A change is applied in place only if isNext holds, polls are loaded and the trial merge
    // gives a result. Otherwise the callback returns false.
    const now = isNext && questions && mergePollVotes(questions, changed);
    return !!now && applyUpdate((currentPolls) => mergePollVotes(currentPolls, changed) ?? currentPolls);
  });

  return {
    state,
    reload,
    remove,
    polls: Object.values(questions ?? {})
      .filter((poll) => poll.on_programme && isNotRemoved(poll))
      .reverse(),
    async vote(pollId: string, option: string) {
      if (!userId) return void openSignIn('Sign in to vote.');
      // Choosing the option already held sends null, which withdraws the vote: with A held, A
      // sends null and B sends B.
      const isOwn = questions?.[pollId]?.choice === option;
      await choose(pollId, isOwn ? null : option);
    },
  };
}
