import { backendClient } from '../../../core/backend/backendClient';
import { callRead, callWrite } from '../../../core/backend/requests';
import { newId } from '../../../core/text/ids';
import type { EventTimes } from '../../../core/time/time';
import { capitalize, guestName, guestNames } from '../../sport/talentConfig';
import { TalentEngine } from '../../sport/talentEngine';
import { sortActs } from '../feeds/playOrder';

const NOW_PLAYING_COLUMNS = 'id, artist_name, song_title, started_at, lineup_id';

const readNowPlaying = (eventId: string) =>
  callRead('NowPlaying.read', () =>
    backendClient
      .from('event_now_playing')
      .select(NOW_PLAYING_COLUMNS)
      .eq('event_id', eventId)
      .eq('is_active', true)
      .maybeSingle(),
  );

export type NowPlayingEntry = NonNullable<Awaited<ReturnType<typeof readNowPlaying>>>;

const readActs = (eventId: string) =>
  callRead('NowPlaying.acts', () =>
    backendClient
      .from('event_lineup')
      .select('id, name, role, stage, set_date, set_start, social_handle')
      .eq('event_id', eventId)
      .is('deleted_at', null)
      .order('position')
      .order('created_at'),
  );

const readSongs = (eventId: string) =>
  callRead('NowPlaying.songs', () =>
    backendClient
      .from('event_setlists')
      .select('id, lineup_id, song_title, track_number, is_played')
      .eq('event_id', eventId)
      .order('track_number'),
  );

export type SetlistSong = NonNullable<Awaited<ReturnType<typeof readSongs>>>[number];

/** An act that can be set as now playing. */
export interface NowPlayingOption {
  id: string;
  name: string;
  role: string | null;
  stage: string | null;
  /** Null for a tagged performer who isn't in the line-up. */
  lineup_id: string | null;
  songs: SetlistSong[];
}

/** Roles of tagged guests who perform on stage. */
const STAGE_ROLES = ['performer', 'dj', 'host'];

const normalizeName = (name: string | undefined) => name?.trim().toLowerCase();

export interface NewNowPlaying {
  artist_name: string;
  song_title?: string;
  lineup_id?: string | null;
  setlist_id?: string;
}

/** The act or song that is currently playing. The event's team sets it, one at a time. */
export const NowPlaying = {
  /** Returns the current act; null if nothing is playing, undefined if the request fails. */
  read: readNowPlaying,

  /** Returns the acts in order of their time, each with its songs, followed by other tagged performers. */
  async choices(event: EventTimes & { id: string }): Promise<NowPlayingOption[] | undefined> {
    const [acts, songs, guests] = await Promise.all([
      readActs(event.id),
      readSongs(event.id),
      TalentEngine.getEventGuests(event.id),
    ]);
    if (!acts || !songs || !guests) return undefined;
    const listed = new Set(
      acts.flatMap(({ name, social_handle }) => [name, social_handle?.replace('@', '')].map(normalizeName)),
    );
    return [
      ...sortActs(event, acts).map(({ id, name, role, stage }) => ({
        id,
        name,
        role,
        stage,
        lineup_id: id,
        songs: songs.filter(({ lineup_id }) => lineup_id === id),
      })),
      ...guests
        .filter(({ role }) => STAGE_ROLES.includes(role))
        .filter((guest) => !guestNames(guest).some((name) => listed.has(normalizeName(name))))
        .map((guest) => ({
          id: guest.id,
          name: guestName(guest),
          role: capitalize(guest.role),
          stage: null,
          lineup_id: null,
          songs: [],
        })),
    ];
  },

  /**
   * Sets the current act; the backend ends the previous one. Returns the new entry's ID, or null if it wasn't
   * stored.
   */
  async set(event_id: string, entry: NewNowPlaying): Promise<string | null> {
    const id = newId();
    const isStored = await callWrite(
      'NowPlaying.set',
      () => backendClient.from('event_now_playing').insert({ id, event_id, ...entry }),
      { newId: id },
    );
    return isStored ? id : null;
  },

  end: (id: string): Promise<boolean> =>
    callWrite('NowPlaying.end', () =>
      backendClient
        .from('event_now_playing')
        .update({ is_active: false, ended_at: new Date().toISOString() })
        .eq('id', id)
        .select('id'),
    ),
};
