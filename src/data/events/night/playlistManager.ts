import { backendClient } from '../../../core/backend/backendClient';
import { callRead, ONE_RETRY, retryOnce } from '../../../core/backend/requests';
import { withRetry } from '../../../core/backend/resilient';
import { dataOrThrow } from '../../kit/dataOrThrow';
import { insertOnce } from '../../kit/insertOnce';
import { removeRow } from '../../kit/removeRow';
import { storeAndCount } from '../../kit/storeAndCount';
import type { MusicTrack } from './musicService';

/** What a vote or the DJ changes. */
export interface SongVotes {
  votes: number;
  status: string;
}

/** A song that somebody asked for. */
export interface PlaylistTrack extends SongVotes {
  id: string;
  /** In the music catalogue. */
  track_id: string;
  platform: string | null;
  title: string;
  artist: string | null;
  thumbnail: string | null;
  duration_ms: number | null;
  dedication: string | null;
  /** Who asked, under an alias if they hide. */
  username: string | null;
  voted: boolean;
  is_mine: boolean;
}

type NewTrack = Pick<MusicTrack, 'id' | 'title'> &
  Partial<Pick<MusicTrack, 'platform' | 'artist' | 'thumbnail' | 'duration_ms'>>;

const RETRY_OPTIONS = { maxAttempts: 2 };
const VOTE_OPTIONS = { ...ONE_RETRY, isAwaited: true };

/** The songs that an event's guests ask for. What raises, raises the backend's error. */
export const PlaylistManager = {
  /** Most votes first: all of them, or these alone. */
  fetchTracks: (eventId: string, ids?: string[]): Promise<PlaylistTrack[] | undefined> =>
    callRead('PlaylistManager.fetchTracks', () =>
      backendClient.rpc('event_songs', { p_event_id: eventId, p_ids: ids }),
    ),

  /** The song gets its id here, so that a second attempt stores no second one. */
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

  /** Who asked for it may, and the event's moderators. */
  removeTrack: (trackId: string) =>
    removeRow('PlaylistManager.removeTrack', 'event_playlist_tracks', { id: trackId }),

  /** Both answer the song's votes. Once more changes nothing: a lost answer is asked for again. */
  vote: (trackId: string, userId: string) =>
    storeAndCount(
      'PlaylistManager.vote',
      () => backendClient.rpc('vote_track', { p_track_id: trackId, p_user_id: userId }),
      VOTE_OPTIONS,
    ),
  unvote: (trackId: string, userId: string) =>
    storeAndCount(
      'PlaylistManager.unvote',
      () => backendClient.rpc('unvote_track', { p_track_id: trackId, p_user_id: userId }),
      VOTE_OPTIONS,
    ),
};
