/*
 * Keeps an event's song requests, their vote counts and the user's own votes in one toggle store,
 * so that voting, broadcasts and host actions change the same value. A full read fills the store.
 * After that, broadcasts patch it in place and fetch songs it doesn't hold yet, while marking and
 * removing change it before the request is answered. Wherever a patch can't be applied, the whole
 * list is reloaded instead. Sorting happens on the way out, so the stored order carries no
 * meaning.
 */
import { useOptimisticWrite } from '../../core/hooks/useOptimisticWrite';
import { PlaylistManager, type PlaylistTrack } from '../../data/events/night/playlistManager';
import { UNCONFIRMED_VOTE } from '../../data/kit/useChoices';
import { useToggles } from '../../data/kit/useToggles';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';

interface PlaylistVotes {
  songs: PlaylistTrack[];
  counts: Record<string, number>;
  mine: readonly string[];
}

const toPlaylistVotes = (songs: PlaylistTrack[]): PlaylistVotes => ({
  songs,
  counts: Object.fromEntries(songs.map(({ id, votes }) => [id, votes])),
  mine: songs.filter(({ voted }) => voted).map(({ id }) => id),
});

const isTrackPlayed = ({ status }: PlaylistTrack) => status === 'played';

/** Returns the event's song requests, unplayed ones first, by votes. */
export function usePlaylist(eventId: string, userId: string | null) {
  const votes = useToggles<PlaylistVotes>({
    subject: `${eventId} ${userId}`,
    async read() {
      const songs = await PlaylistManager.fetchTracks(eventId);
      // A falsy result is passed on as it is, so a failed read isn't turned into an empty
      // playlist.
      return songs && toPlaylistVotes(songs);
    },
    write: (id, on) =>
      on ? PlaylistManager.vote(id, userId ?? '') : PlaylistManager.unvote(id, userId ?? ''),
    message: 'Vote failed. Try again.',
    unconfirmedMessage: UNCONFIRMED_VOTE,
  });
  const optimistic = useOptimisticWrite();
  const storedSongs = votes.value?.songs ?? [];

  const add = async (ids: string[]) => {
    const more = await PlaylistManager.fetchTracks(eventId, ids);
    const isAdded =
      !!more &&
      votes.applyUpdate(({ songs, counts, mine }) => {
        // Filters inside the update, against the list as it is by then, so a song that arrived
        // while the request ran is neither listed twice nor given an older count.
        const added = toPlaylistVotes(more.filter(({ id }) => !songs.some((song) => song.id === id)));
        return {
          songs: [...songs, ...added.songs],
          counts: { ...counts, ...added.counts },
          mine: [...mine, ...added.mine],
        };
      });
    if (!isAdded) votes.reload();
  };
  useEventBroadcasts(eventId, 'songs', votes.reload, (changed, isNext) => {
    const isApplied =
      isNext &&
      votes.applyUpdate((playlist) => ({
        ...playlist,
        songs: playlist.songs.flatMap((song) => {
          // Three cases: an id absent from the broadcast keeps its song, a null entry drops it,
          // and any other entry passes on its status alone. New votes go into `counts`, so a
          // song's own `votes` field may lag behind.
          const now = song.id in changed ? changed[song.id] : song;
          return now ? [{ ...song, status: now.status }] : [];
        }),
        counts: {
          ...playlist.counts,
          ...Object.fromEntries(Object.entries(changed).map(([id, now]) => [id, now?.votes ?? 0])),
        },
      }));
    // Removed songs have a null entry and are left out here, or they would be fetched again.
    const missingIds = Object.keys(changed).filter(
      (id) => changed[id] && !storedSongs.some((song) => song.id === id),
    );
    if (isApplied && missingIds.length) void add(missingIds);
    return isApplied;
  });

  /** Updates one song immediately and restores it if the request fails. */
  const change = async (song: PlaylistTrack, now: PlaylistTrack | null, write: () => Promise<unknown>) => {
    const replaceSong = (newSong: PlaylistTrack | null) => {
      const isApplied = votes.applyUpdate((playlist) => {
        // After a removal the song is no longer listed, so undoing it has to append the song;
        // replacing by id would find nothing.
        const isListed = playlist.songs.some(({ id }) => id === song.id);
        const songs = playlist.songs.flatMap((otherSong) =>
          otherSong.id !== song.id ? [otherSong] : newSong ? [newSong] : [],
        );
        return { ...playlist, songs: newSong && !isListed ? [...songs, newSong] : songs };
      });
      if (!isApplied) votes.reload();
    };
    const isStored = await optimistic({
      key: song.id,
      isOnce: !now,
      apply: () => replaceSong(now),
      // Just an exact `false` counts as a refusal here; a write that resolves to undefined passes
      // as stored.
      write: async () => (await write()) !== false,
      undo: () => replaceSong(song),
      message: `Could not ${now ? 'mark' : 'remove'} this song. Try again.`,
    });
    // Reload: the request may have succeeded although its response was lost.
    if (!isStored) votes.reload();
    return isStored;
  };

  // `songs` is copied because sort works in place and would reorder the stored array. An unplayed
  // song with 1 vote against a played one with 9 gives 0 - 1 = -1 and comes first; votes decide
  // only between songs of equal status.
  return {
    ...votes,
    songs: [...storedSongs].sort(
      (a, b) => Number(isTrackPlayed(a)) - Number(isTrackPlayed(b)) || votes.count(b.id) - votes.count(a.id),
    ),
    playedCount: storedSongs.filter(isTrackPlayed).length,
    markPlayed: (song: PlaylistTrack) => {
      const status = isTrackPlayed(song) ? 'requested' : 'played';
      return change(song, { ...song, status }, () => PlaylistManager.setTrackStatus(song.id, status));
    },
    remove: (song: PlaylistTrack) => change(song, null, () => PlaylistManager.removeTrack(song.id)),
  };
}
