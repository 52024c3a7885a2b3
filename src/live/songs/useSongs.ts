/*
 * Holds the songs requested at an event together with their vote totals and the user's votes, and
 * returns them sorted, with actions to mark or remove one. Votes go through the toggle store,
 * while the two actions go through an optimistic write that edits the same stored value. News
 * about songs is merged into that value, and ids it doesn't know are fetched separately. If the
 * store doesn't take an edit, a reload replaces the guesswork with a full read.
 */
import { useOptimistic } from '../../core/hooks/useOptimistic';
import { PlaylistManager, type PlaylistTrack } from '../../data/events/night/playlistManager';
import { UNSURE_VOTE } from '../../data/kit/useChoices';
import { useToggles } from '../../data/kit/useToggles';
import { useEventNews } from '../../eventkit/useEventNews';

interface Songs {
  songs: PlaylistTrack[];
  counts: Record<string, number>;
  mine: readonly string[];
}

/**
 * Splits one list into the three parts the store works with. Songs a with 3 votes and b with 1,
 * where b has `voted` set, give counts { a: 3, b: 1 } and mine ['b'].
 */
const asToggles = (songs: PlaylistTrack[]): Songs => ({
  songs,
  counts: Object.fromEntries(songs.map(({ id, votes }) => [id, votes])),
  mine: songs.filter(({ voted }) => voted).map(({ id }) => id),
});

const isPlayed = ({ status }: PlaylistTrack) => status === 'played';

/** The songs asked for at an event: what waits first, by votes. */
export function useSongs(eventId: string, userId: string | null) {
  const votes = useToggles<Songs>({
    subject: `${eventId} ${userId}`,
    async read() {
      const songs = await PlaylistManager.fetchTracks(eventId);
      return songs && asToggles(songs);
    },
    write: (id, on) =>
      on ? PlaylistManager.vote(id, userId ?? '') : PlaylistManager.unvote(id, userId ?? ''),
    message: 'Vote failed. Try again.',
    unsure: UNSURE_VOTE,
  });
  const optimistic = useOptimistic();
  const stored = votes.value?.songs ?? [];

  const add = async (ids: string[]) => {
    // Asks for the given ids alone. If nothing comes back, `isAdded` is false and the full list is
    // read instead.
    const more = await PlaylistManager.fetchTracks(eventId, ids);
    const isAdded =
      !!more &&
      votes.take(({ songs, counts, mine }) => {
        const added = asToggles(more.filter(({ id }) => !songs.some((song) => song.id === id)));
        return {
          songs: [...songs, ...added.songs],
          counts: { ...counts, ...added.counts },
          mine: [...mine, ...added.mine],
        };
      });
    if (!isAdded) votes.reload();
  };
  useEventNews(eventId, 'songs', votes.reload, (changed, isNext) => {
    // When `isNext` is false nothing is merged and false is returned, so the caller learns that
    // this change was not taken.
    const isTaken =
      isNext &&
      votes.take((known) => ({
        ...known,
        songs: known.songs.flatMap((song) => {
          // Tests with `in` because a removed song is present with an empty value; checking the
          // value alone would mistake it for an unchanged one.
          const now = song.id in changed ? changed[song.id] : song;
          return now ? [{ ...song, status: now.status }] : [];
        }),
        counts: {
          ...known.counts,
          ...Object.fromEntries(Object.entries(changed).map(([id, now]) => [id, now?.votes ?? 0])),
        },
      }));
    const unread = Object.keys(changed).filter((id) => changed[id] && !stored.some((song) => song.id === id));
    if (isTaken && unread.length) void add(unread);
    return isTaken;
  });

  /** Shows another state of one song at once, and the former one again where it could not be stored. */
  const change = async (song: PlaylistTrack, now: PlaylistTrack | null, write: () => Promise<unknown>) => {
    // Handles both directions: null takes the song out, a song replaces its namesake by id, and
    // one that is gone is appended. The undo step relies on the last case after a failed removal.
    const put = (one: PlaylistTrack | null) => {
      const isPut = votes.take((known) => {
        const isThere = known.songs.some(({ id }) => id === song.id);
        const songs = known.songs.flatMap((other) => (other.id !== song.id ? [other] : one ? [one] : []));
        return { ...known, songs: one && !isThere ? [...songs, one] : songs };
      });
      if (!isPut) votes.reload();
    };
    const isStored = await optimistic({
      key: song.id,
      isOnce: !now,
      apply: () => put(now),
      write: async () => (await write()) !== false,
      // Restores the song as it was passed in, including its former status.
      undo: () => put(song),
      message: `Could not ${now ? 'mark' : 'remove'} this song. Try again.`,
    });
    // Where only the answer was lost it is done after all.
    if (!isStored) votes.reload();
    return isStored;
  };

  // The spread comes first so that the sorted `songs` stands beside the store's own members.
  // Ordering reads `votes.count`, since merged news updates the totals and not the `votes` field
  // of a song.
  return {
    ...votes,
    songs: [...stored].sort(
      (a, b) => Number(isPlayed(a)) - Number(isPlayed(b)) || votes.count(b.id) - votes.count(a.id),
    ),
    played: stored.filter(isPlayed).length,
    mark: (song: PlaylistTrack) => {
      // Works as a switch: marking a played song puts it back to 'requested'.
      const status = isPlayed(song) ? 'requested' : 'played';
      return change(song, { ...song, status }, () => PlaylistManager.setTrackStatus(song.id, status));
    },
    remove: (song: PlaylistTrack) => change(song, null, () => PlaylistManager.removeTrack(song.id)),
  };
}
