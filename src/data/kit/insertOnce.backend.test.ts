import {
  addMatchWithTwoUsers,
  dropResponses,
  muteConsoleErrors,
  testBackend,
} from '../../core/backend/testing';
import { newId } from '../../core/text/ids';

const world = testBackend();

type Of = { id: string; me: Awaited<ReturnType<typeof world.backend.person>>; event_id: string };
/** Request path, number of automatic attempts, write function, and SQL that reads the stored text. */
type Kind = [
  address: string,
  tries: number,
  store: (words: string, of: Of) => Promise<unknown>,
  read: string,
];

const song = { id: 's1', title: 'Mielie Moon' };
const kinds: Record<string, Kind> = {
  'a moment': [
    'event_moments',
    3,
    async (caption, { id, event_id, me }) => {
      const { Moments } = await import('../events/night/moments');
      const moment = { id, event_id, media_url: me.file('a.jpg'), media_type: 'image' as const, caption };
      return (await Moments.post(moment)).isStored;
    },
    'caption from event_moments',
  ],
  'a lift': [
    'event_carpools',
    3,
    async (departure_area, { id, event_id, me }) => {
      const { Carpools } = await import('../events/night/carpools');
      const offer = { id, event_id, driver_id: me.id, seats_available: 2, departure_area };
      return (await Carpools.offer(offer)).isStored;
    },
    'departure_area from event_carpools',
  ],
  'a question on the programme': [
    'event_polls',
    3,
    async (question, { id, event_id, me }) => {
      const { Polls } = await import('../events/night/polls');
      const poll = { id, event_id, question, options: ['A', 'B'] };
      return (await Polls.askOnProgramme(poll, me.id, null)).isStored;
    },
    'question from event_polls',
  ],
  'a song with a word to the DJ': [
    'event_playlist_tracks',
    2,
    async (words, { id, event_id, me }) => {
      const { PlaylistManager } = await import('../events/night/playlistManager');
      return PlaylistManager.addTrack(event_id, me.id, id, song, words).then(() => true);
    },
    'dedication from event_playlist_tracks',
  ],
  'a gig': [
    'create_gig_post',
    3,
    async (title, { me }) => {
      const { Marketplace } = await import('../economy/market');
      const gig = { title, description: 'Boxes', pay_rands: 300 };
      return (await Marketplace.postGig(me.id, gig, 'First')).isStored;
    },
    'title from gig_posts',
  ],
  'a league': [
    'competitions',
    1,
    async (name, { id, me }) => {
      const { TournamentEngine } = await import('../sport/tournamentEngine');
      return TournamentEngine.createCompetition({ id, name, organizerId: me.id });
    },
    'name from competitions',
  ],
};

let me: Of['me'];
let event_id: string;
beforeAll(async () => {
  ({ me, event: event_id } = await addMatchWithTwoUsers(world.backend));
  await world.app.signIn(me);
});
afterEach(() => jest.restoreAllMocks());

test.each(Object.entries(kinds))(
  'stores %s once with its latest fields after a lost response',
  async (_, [address, tries, store, read]) => {
    muteConsoleErrors();
    const of = { id: newId(), me, event_id };
    dropResponses(address, tries);
    expect(await store('First', of).catch(() => false)).toBeFalsy();
    const stored = () => world.backend.sql(`select ${read.replace(' ', ' as words ')}`);
    expect(await stored()).toEqual([{ words: 'First' }]);
    expect(await store('Second', of)).toBeTruthy();
    expect(await stored()).toEqual([{ words: 'Second' }]);
  },
);
