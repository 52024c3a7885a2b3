import { until } from '../../core/backend/testing';
import { addDays, localDay } from '../../core/time/time';
import { drawnApp } from './drawnApp';
import { missing, press, readToast, see } from './hand';

const app = drawnApp();

/** The next request to this address arrives, its news are told, and then the connection ends before the answer. */
function loseAnswer(address: string) {
  const real = globalThis.fetch;
  globalThis.fetch = async (...request) => {
    const answer = await real(...request);
    const [to, { method = 'GET' } = {}] = request;
    if (method === 'GET' || !String(to instanceof Request ? to.url : to).includes(address)) return answer;
    globalThis.fetch = real;
    await new Promise((resolve) => setTimeout(resolve, 2500));
    throw new TypeError('Network request failed');
  };
}

test('where an answer is lost, songs show what is stored', async () => {
  const [me, host] = await app.people('lebo', 'kagiso');
  const event_id = await app.backend.insert('events', {
    author_id: host.id,
    title: 'Yard night',
    event_date: addDays(localDay(), 1),
  });
  const playlist_id = await app.backend.insert('event_playlists', { event_id });
  const song = { playlist_id, track_id: 'a', title: 'Mielie Moon', added_by: me.id };
  await app.backend.insert('event_playlist_tracks', song);
  const stored = app.row(
    'select count(*)::int as songs, sum(votes)::int as votes from event_playlist_tracks',
  );
  await app.open(me, `/event/${event_id}`);
  await see('Yard night');
  await press('Playlist');
  await see('Vote for Mielie Moon');

  loseAnswer('rpc/vote_track');
  await press('Vote for Mielie Moon');
  await see('Vote failed.');
  await readToast();
  await until(stored, ({ votes }) => votes === 1);
  await see('Vote for Mielie Moon, 1 vote');

  loseAnswer('event_playlist_tracks');
  await press('Remove Mielie Moon');
  await see('Could not remove this song.');
  await readToast();
  await until(stored, ({ songs }) => songs === 0);
  await missing('Mielie Moon');
});
