import { backendServices } from '../../../core/backend/backendClient';
import { log } from '../../../core/log';
import { MUSIC_URL, VIDEO_URL } from '../../../core/settings/settings';

export interface MusicTrack {
  id: string;
  title: string;
  /** Names of all artists; empty if unknown. */
  artist: string;
  thumbnail: string | null;
  duration_ms: number;
  /** "3:05"; empty if unknown. */
  durationFmt: string;
  platform: string;
  externalUrl: string | null;
  previewUrl: string | null;
  albumName: string;
  explicit: boolean;
}

/** Formats a duration as "3:05". Returns an empty string if it is unknown. */
export function formatDuration(ms: number | null | undefined) {
  if (!ms) return '';
  const seconds = Math.floor(ms / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** Searches through the server, so that the catalogue's API key never reaches a device. */
async function searchMusic(query: string, limit: number): Promise<MusicTrack[]> {
  const { functions } = await backendServices();
  const { data, error } = await functions.invoke('spotify-token', { body: { query, limit } });
  if (error) throw error;
  return (data.tracks as MusicTrack[]).map((track) => ({
    ...track,
    durationFmt: formatDuration(track.duration_ms),
    platform: 'spotify',
  }));
}

async function searchVideos(): Promise<MusicTrack[]> {
  throw new Error('There is no key for the video service');
}

export const MusicService = {
  /** Returns the matching tracks. Throws if the search fails. */
  async search(query: string | null | undefined, platform = 'spotify', limit = 10): Promise<MusicTrack[]> {
    const text = query?.trim();
    if (!text) return [];
    try {
      return await (platform === 'spotify' ? searchMusic(text, limit) : searchVideos());
    } catch (error) {
      log.error('MusicService.search', error);
      throw error;
    }
  },

  /** Returns the web page of the track. */
  getOpenUrl({
    platform,
    id,
    externalUrl,
  }: Pick<MusicTrack, 'id'> & Partial<Record<'platform' | 'externalUrl', string | null>>) {
    if (externalUrl) return externalUrl;
    const name = encodeURIComponent(id);
    return platform === 'youtube' ? `${VIDEO_URL}/watch?v=${name}` : `${MUSIC_URL}/track/${name}`;
  },
};
