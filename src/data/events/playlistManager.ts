import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { openRowFeed } from '../../core/backend/useRowFeed';
import { dataOf } from '../kit/dataOf';

interface NewTrack {
  /** Its id in the music catalogue. */
  id: string;
  platform?: string | null;
  title: string;
  artist?: string | null;
  thumbnail?: string | null;
  duration_ms?: number | null;
}

/** All but who asked: that is for `playlist_tracks` to say. */
const STORED =
  'id, playlist_id, track_id, platform, title, artist, thumbnail, duration_ms, votes, dedication, status, created_at';

/** The songs that an event's guests ask for. What raises, raises the backend's error. */
export const PlaylistManager = {
  getOrCreate: (eventId: string, userId: string) =>
    dataOf(backendClient.rpc('get_or_create_playlist', { p_event_id: eventId, p_user_id: userId })),

  /** Most votes first; who asked while hiding comes under an alias. */
  fetchTracks: (playlistId: string) =>
    dataOf(backendClient.rpc('playlist_tracks', { p_playlist_id: playlistId })),

  addTrack: (playlistId: string, userId: string, track: NewTrack, dedication?: string | null) =>
    dataOf(
      backendClient
        .from('event_playlist_tracks')
        .insert({
          playlist_id: playlistId,
          added_by: userId,
          track_id: track.id,
          platform: track.platform,
          title: track.title,
          artist: track.artist,
          thumbnail: track.thumbnail ?? null,
          duration_ms: track.duration_ms ?? null,
          dedication: dedication?.trim() || null,
        })
        .select(STORED)
        .single(),
    ),

  async setTrackStatus(trackId: string, status: 'requested' | 'played'): Promise<void> {
    await dataOf(
      backendClient.from('event_playlist_tracks').update({ status }).eq('id', trackId).select('id').single(),
    );
  },

  /** With an adder, only when that person asked for the song. */
  async removeTrack(trackId: string, adderId?: string | null): Promise<void> {
    await dataOf<unknown>(
      adderId
        ? backendClient.rpc('remove_own_track', { p_track_id: trackId, p_user_id: adderId })
        : backendClient.from('event_playlist_tracks').delete().eq('id', trackId).select('id').single(),
    );
  },

  /** Both answer the song's votes. */
  vote: (trackId: string, userId: string) =>
    dataOf(backendClient.rpc('vote_track', { p_track_id: trackId, p_user_id: userId })),
  unvote: (trackId: string, userId: string) =>
    dataOf(backendClient.rpc('unvote_track', { p_track_id: trackId, p_user_id: userId })),

  async fetchUserVotes(playlistId: string, userId: string): Promise<Set<string>> {
    const votes = await callRead(
      'PlaylistManager.fetchUserVotes',
      () =>
        backendClient
          .from('event_track_votes')
          .select('track_id, event_playlist_tracks!inner()')
          .eq('user_id', userId)
          .eq('event_playlist_tracks.playlist_id', playlistId),
      [],
    );
    return new Set(votes.map(({ track_id }) => track_id));
  },

  /** Asks for a new load when songs or votes have changed. */
  subscribe: (playlistId: string, onChange: () => void) =>
    openRowFeed(
      `playlist_tracks:${playlistId}`,
      [{ table: 'event_playlist_tracks', filter: `playlist_id=eq.${playlistId}` }],
      { reload: onChange, resubscribe: true },
    ),
};
