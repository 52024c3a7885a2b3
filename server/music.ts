/*
 * Serves a small fixed song list in the shape of a music search service. A client first posts for
 * a token, then sends it as a bearer header with each search.
 */
import { Hono } from 'hono';

/** Invented songs: title, artist, seconds. */
const SONGS: [title: string, artist: string, seconds: number][] = [
  ['Taxi Home', 'Corner Store', 222],
  ['Rain on Zinc', 'Thandi K', 250],
  ['Mielie Moon', 'Yusuf & Sons', 302],
  ['Moon Over Mamelodi', 'Palesa Sings Low', 266],
  ['Half Moon, Full Bakkie', 'The Gravel Road Four', 189],
  ['Moonlight, Stage Six', 'Candle Committee', 231],
  ['Two Moons', 'Amina R', 178],
  ['Moon Boots', 'Uncle Static', 213],
  ['Koppie', 'Nomvula & the Late Trains', 198],
  ['Robots Out on Main', 'Gumboot Republic', 235],
  ['Bakkie Blues', 'Zanele Brass', 271],
  ['Long Road Home', 'Amber Room', 244],
  ['Velvet', 'Amber Room', 207],
  ['Paraffin', 'Amber Room', 195],
];

/** Mocks the music catalogue: issues a token and searches songs. */
export function mockMusicRoutes() {
  const routes = new Hono();
  const access_token = 'stand-in';
  routes.post('/token', (context) => context.json({ access_token, expires_in: 3600 }));
  routes.get('/search', (context) => {
    if (context.req.header('authorization') !== `Bearer ${access_token}`) return context.json({}, 401);
    // An empty query becomes one empty word, which every song contains, so all songs match.
    const searchWords = (context.req.query('q') ?? '').toLowerCase().split(/\s+/);
    // Each word may match in the title or the artist: "moon amina" finds "Two Moons" by Amina R.
    const matches = SONGS.filter((song) =>
      searchWords.every((word) => song.join(' ').toLowerCase().includes(word)),
    );
    // Without a `limit`, Number gives NaN and the list is empty. "Rain on Zinc" gets the id
    // "rain-on-zinc", and "Yusuf & Sons" becomes two artists.
    const items = matches.slice(0, Number(context.req.query('limit'))).map(([name, artist, seconds]) => ({
      id: name.toLowerCase().replace(/\W+/g, '-'),
      name,
      artists: artist.split(' & ').map((artistName) => ({ name: artistName })),
      album: { name: 'Stand-ins', images: [] },
      duration_ms: seconds * 1000,
    }));
    return context.json({ tracks: { items } });
  });
  return routes;
}
