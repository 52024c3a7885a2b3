import { showToast } from '../../core/toast';
import { mergeRequests, RequestBoard } from '../../data/events/night/requestBoard';
import { useToggles } from '../../data/kit/useToggles';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { useCommentDraft } from './useCommentDraft';

/** Returns the requests for an event, sorted by votes, and separately the user's unsent ones. */
export function useBoardRequests(eventId: string, userId: string | null) {
  const votes = useToggles({
    subject: `${eventId} ${userId}`,
    async read() {
      const requests = await RequestBoard.fetch(eventId);
      return (
        requests && {
          requests,
          counts: Object.fromEntries(requests.map(({ id, vote_count }) => [id, vote_count])),
          mine: requests.filter(({ is_voted }) => is_voted).map(({ id }) => id),
        }
      );
    },
    write: (id) => RequestBoard.vote(id, userId ?? ''),
  });

  const commentDraft = useCommentDraft({
    draft: null,
    async send({ id, text }) {
      const { isStored, reason } = await RequestBoard.add({
        id,
        event_id: eventId,
        user_id: userId ?? '',
        content: text,
      });
      if (isStored) showToast('Request added to the Veziz!', 'success');
      else showToast(reason ? `Failed to add request: ${reason}` : 'Failed to add request', 'error');
      return isStored;
    },
  });

  const storedRequests = votes.value?.requests ?? [];
  useEventBroadcasts(eventId, 'requests', votes.reload, (changed, isNext) => {
    // Refetch for the user's own new request: it starts with their vote, which the broadcast doesn't contain.
    const requests =
      !commentDraft.written.some(({ id }) => changed[id]) && mergeRequests(storedRequests, changed);
    return (
      isNext &&
      !!requests &&
      votes.applyUpdate((current) => ({
        ...current,
        requests,
        counts: Object.fromEntries(requests.map(({ id, vote_count }) => [id, vote_count])),
      }))
    );
  });

  const unsentRequests = commentDraft.written
    .filter(({ id }) => !storedRequests.some((request) => request.id === id))
    .map(({ id, text, state }) => ({ id, content: text, sending: state }));
  const requests = [...storedRequests].sort((a, b) => votes.count(b.id) - votes.count(a.id));
  return { votes, commentDraft, own: unsentRequests, requests };
}
