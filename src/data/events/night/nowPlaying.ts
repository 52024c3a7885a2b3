import { backendClient } from '../../../core/backend/backendClient';
import { callRead, writeTwice } from '../../../core/backend/requests';
import { newId } from '../../../core/text/ids';
import type { EventTimes } from '../../../core/time/time';
import { capital, guestName, guestNames } from '../../sport/talentConfig';
import { TalentEngine } from '../../sport/talentEngine';
import { linedUp } from '../feeds/playOrder';

const SHOWN = 'id, artist_name, song_title, started_at, lineup_id';

const readActive = (eventId: string) =>
  callRead('NowPlaying.read', () =>
    backendClient
      .from('event_now_playing')
      .select(SHOWN)
      .eq('event_id', eventId)
      .eq('is_active', true)
      .maybeSingle(),
  );

export type NowPlayingEntry = NonNullable<Awaited<ReturnType<typeof readActive>>>;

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

export type Song = NonNullable<Awaited<ReturnType<typeof readSongs>>>[number];

/** Who could be on next. */
export interface Choice {
  id: string;
  name: string;
  role: string | null;
  stage: string | null;
  /** Null for somebody who was tagged and stands in no line-up. */
  lineup_id: string | null;
  songs: Song[];
}

/** Of those who are tagged at an event the ones who go on stage. */
const ON_STAGE = ['performer', 'dj', 'host'];

const plain = (name: string | undefined) => name?.trim().toLowerCase();

export interface NewNowPlaying {
  artist_name: string;
  song_title?: string;
  lineup_id?: string | null;
  setlist_id?: string;
}

/** Which act or song is on at an event: one at a time, as its team says. */
export const NowPlaying = {
  /** Null when nothing is on. */
  read: readActive,

  /** Who could be on: the line-up as it is played, each act with its songs, then whoever else is tagged as performing. */
  async choices(event: EventTimes & { id: string }): Promise<Choice[] | undefined> {
    const [acts, songs, guests] = await Promise.all([
      readActs(event.id),
      readSongs(event.id),
      TalentEngine.getEventGuests(event.id),
    ]);
    if (!acts || !songs || !guests) return undefined;
    const listed = new Set(
      acts.flatMap(({ name, social_handle }) => [name, social_handle?.replace('@', '')].map(plain)),
    );
    return [
      ...linedUp(event, acts).map(({ id, name, role, stage }) => ({
        id,
        name,
        role,
        stage,
        lineup_id: id,
        songs: songs.filter(({ lineup_id }) => lineup_id === id),
      })),
      ...guests
        .filter(({ role }) => ON_STAGE.includes(role))
        .filter((guest) => !guestNames(guest).some((name) => listed.has(plain(name))))
        .map((guest) => ({
          id: guest.id,
          name: guestName(guest),
          role: capital(guest.role),
          stage: null,
          lineup_id: null,
          songs: [],
        })),
    ];
  },

  /** The backend ends what was on before. Answers the new entry's id, or null when it was not stored. */
  async set(event_id: string, entry: NewNowPlaying): Promise<string | null> {
    const id = newId();
    const isStored = await writeTwice(
      'NowPlaying.set',
      () => backendClient.from('event_now_playing').insert({ id, event_id, ...entry }),
      { newId: id },
    );
    return isStored ? id : null;
  },

  end: (id: string): Promise<boolean> =>
    writeTwice('NowPlaying.end', () =>
      backendClient
        .from('event_now_playing')
        .update({ is_active: false, ended_at: new Date().toISOString() })
        .eq('id', id)
        .select('id'),
    ),
};
