import { backendServices } from '../../../core/backend/backendClient';
import { log } from '../../../core/log';
import { MUSIC_URL, VIDEO_URL } from '../../../core/settings/settings';

/** A track of the music catalogue. */
export interface MusicTrack {
  id: string;
  title: string;
  /** All of them; empty when nobody is named. */
  artist: string;
  thumbnail: string | null;
  duration_ms: number;
  /** "3:05", empty when unknown. */
  durationFmt: string;
  platform: string;
  externalUrl: string | null;
  previewUrl: string | null;
  albumName: string;
  explicit: boolean;
}

/** "3:05"; empty for what has no length. */
export function formatDuration(ms: number | null | undefined) {
  if (!ms) return '';
  const seconds = Math.floor(ms / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** The server looks into the catalogue, whose key never reaches a phone. */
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
  /** Raises when it could not search. */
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

  /** The page on which the track can be heard. */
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
