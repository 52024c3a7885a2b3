import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callStore, retryOnce } from '../../../core/backend/requests';
import { withRetry } from '../../../core/backend/resilient';
import { dataOrThrow } from '../../kit/dataOrThrow';
import { insertOnce } from '../../kit/insertOnce';
import { removeRow } from '../../kit/removeRow';
import type { MusicTrack } from './musicService';

/** Fields that a vote or the DJ changes. */
export interface SongVotes {
  votes: number;
  status: string;
}

/** A requested song. */
export interface PlaylistTrack extends SongVotes {
  id: string;
  /** ID in the music catalogue. */
  track_id: string;
  platform: string | null;
  title: string;
  artist: string | null;
  thumbnail: string | null;
  duration_ms: number | null;
  dedication: string | null;
  /** Name of the user who requested the song, or an alias if that user has no public name. */
  username: string | null;
  voted: boolean;
  is_mine: boolean;
}

type NewTrack = Pick<MusicTrack, 'id' | 'title'> &
  Partial<Pick<MusicTrack, 'platform' | 'artist' | 'thumbnail' | 'duration_ms'>>;

const RETRY_OPTIONS = { maxAttempts: 2 };

/** Song requests of an event's guests. `addTrack` and `setTrackStatus` throw backend errors. */
export const PlaylistManager = {
  /** Returns all songs or the given ones, most votes first. */
  fetchTracks: (eventId: string, ids?: string[]): Promise<PlaylistTrack[] | undefined> =>
    callRead('PlaylistManager.fetchTracks', () =>
      backendClient.rpc('event_songs', { p_event_id: eventId, p_ids: ids }),
    ),

  /** Uses a client-generated ID, so that a retry doesn't add the song twice. */
  async addTrack(
    eventId: string,
    userId: string,
    id: string,
    track: NewTrack,
    dedication = '',
  ): Promise<void> {
    const playlist = await dataOrThrow(
      retryOnce(() =>
        backendClient.rpc('get_or_create_playlist', { p_event_id: eventId, p_user_id: userId }),
      ),
    );
    const row = {
      id,
      playlist_id: playlist.id,
      added_by: userId,
      track_id: track.id,
      platform: track.platform,
      title: track.title,
      artist: track.artist,
      thumbnail: track.thumbnail ?? null,
      duration_ms: track.duration_ms ?? null,
      dedication: dedication.trim() || null,
    };
    const { error } = await withRetry(() => insertOnce('event_playlist_tracks', row), RETRY_OPTIONS);
    if (error) throw error;
  },

  async setTrackStatus(trackId: string, status: 'requested' | 'played'): Promise<void> {
    await dataOrThrow(
      retryOnce(() =>
        backendClient
          .from('event_playlist_tracks')
          .update({ status })
          .eq('id', trackId)
          .select('id')
          .single(),
      ),
    );
  },

  /** Removes a song. Allowed for the user who requested it and for the event's moderators. */
  removeTrack: (trackId: string) =>
    removeRow('PlaylistManager.removeTrack', 'event_playlist_tracks', { id: trackId }),

  /** Adds the user's vote and returns the song's vote count. Repeated calls change nothing. */
  vote: (trackId: string, userId: string) =>
    callStore('PlaylistManager.vote', () =>
      backendClient.rpc('vote_track', { p_track_id: trackId, p_user_id: userId }),
    ),
  unvote: (trackId: string, userId: string) =>
    callStore('PlaylistManager.unvote', () =>
      backendClient.rpc('unvote_track', { p_track_id: trackId, p_user_id: userId }),
    ),
};
