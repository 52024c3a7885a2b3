import { type ReleaseNote, readAppUpdates } from '../../data/progress/appUpdates';

/** Notes included in this build, newest first. */
export const RELEASE_NOTES: readonly ReleaseNote[] = [
  {
    id: '21',
    type: 'PERF',
    version: '2.1.0',
    released_at: '2026-06-02',
    title: 'Faster first screen',
    description: 'The first events appear before the rest of the app has loaded, even on a slow phone.',
  },
  {
    id: '20',
    type: 'FEAT',
    version: '2.0.5',
    released_at: '2026-05-29',
    title: 'Find events on a map',
    description:
      'The Rovor shows what is on around you by distance, category and crew, as a list and on a map.',
  },
  {
    id: '19',
    type: 'FIX',
    version: '2.0.4',
    released_at: '2026-05-29',
    title: 'Nights past midnight',
    description: 'A night that ends after twelve counts as one evening: it stays live until it is over.',
  },
  {
    id: '18',
    type: 'FEAT',
    version: '2.0.4',
    released_at: '2026-05-28',
    title: 'Voru Roulette',
    description: 'No plan for tonight? Spin the wheel on the feed and let it pick an event.',
  },
  {
    id: '17',
    type: 'FIX',
    version: '2.0.3',
    released_at: '2026-05-28',
    title: 'RSVPs on a weak connection',
    description:
      'RSVPs, messages and Touch Downs made without a signal are sent once it is back, and only once.',
  },
  {
    id: '16',
    type: 'FEAT',
    version: '2.0.2',
    released_at: '2026-05-26',
    title: 'Events from a poster',
    description: 'Add a picture of the poster, paste its text, and the form fills itself in.',
  },
  {
    id: '15',
    type: 'FEAT',
    version: '2.0.1',
    released_at: '2026-05-25',
    title: 'Tickets without a signal',
    description: 'Your QR tickets stay on your phone and open at the door without a connection.',
  },
  {
    id: '14',
    type: 'FEAT',
    version: '2.0.0',
    released_at: '2026-05-24',
    title: 'A new look',
    description: 'Posters and people bring the colour. Choose your own theme on your profile.',
  },
  {
    id: '13',
    type: 'FEAT',
    version: '1.9.8',
    released_at: '2026-05-23',
    title: 'Stories',
    description: 'Share a moment that lasts a day, and see what your crew is up to.',
  },
  {
    id: '12',
    type: 'FEAT',
    version: '1.9.5',
    released_at: '2026-05-20',
    title: 'Touch Down',
    description: 'Check in at the venue and see who else is there.',
  },
  {
    id: '11',
    type: 'FEAT',
    version: '1.9.0',
    released_at: '2026-05-15',
    title: 'Request board',
    description: 'Ask for a song or a shout-out at an event, and vote for what others ask for.',
  },
  {
    id: '10',
    type: 'FEAT',
    version: '1.8.5',
    released_at: '2026-05-10',
    title: 'Waitlists',
    description: 'A full event puts you in line and tells you when a place is free.',
  },
  {
    id: '9',
    type: 'FEAT',
    version: '1.8.0',
    released_at: '2026-05-05',
    title: 'Ghost and Incognito',
    description: 'Decide how much others see of you: your name, an alias or nothing at all.',
  },
  {
    id: '8',
    type: 'FEAT',
    version: '1.7.5',
    released_at: '2026-04-28',
    title: 'Tours',
    description: 'One tour, many cities: every stop has its own page and its own tickets.',
  },
  {
    id: '7',
    type: 'FEAT',
    version: '1.7.0',
    released_at: '2026-04-20',
    title: 'Chats',
    description: 'Write to other Ravazu, send pictures and react to what they say.',
  },
  {
    id: '6',
    type: 'FEAT',
    version: '1.6.0',
    released_at: '2026-04-10',
    title: 'Echoes and ratings',
    description: 'Say how it was. Organisers hear it, and others know what to expect.',
  },
];

const MAX_RELEASE_NOTES = 20;

/** Adds newly published notes in front, without duplicates. */
export function mergeReleaseNotes(published: readonly ReleaseNote[], bundled = RELEASE_NOTES): ReleaseNote[] {
  const ids = new Set(bundled.map(({ id }) => id));
  return [...published.filter(({ id }) => !ids.has(String(id))), ...bundled].slice(0, MAX_RELEASE_NOTES);
}

export const fetchReleaseNotes = async () => mergeReleaseNotes((await readAppUpdates()) ?? []);
