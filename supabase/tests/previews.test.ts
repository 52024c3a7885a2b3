/*
 * Checks the page that the og-meta function returns for an event link: it carries preview tags for
 * chats and a refresh that sends browsers to the app. Both tests share one backend, started with a
 * single web origin, and one host who owns the events. They insert an event, fetch its page
 * through preview() and compare the unescaped tags.
 */
import { startBackend, type TestBackend } from '../../server/testing';

let backend: TestBackend;
let host: Awaited<ReturnType<TestBackend['person']>>;

beforeAll(async () => {
  backend = await startBackend('schema', { WEB_ORIGINS: 'https://zuzez.example' });
  host = await backend.person('host');
});
afterAll(() => backend?.stop());

/**
 * The ampersand is replaced last, so exactly one level of escaping is undone: '&amp;lt;' becomes
 * '&lt;' and not '<'.
 */
const read = (text: string) =>
  text.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&quot;', '"').replaceAll('&amp;', '&');

/** Returns the preview tags of a link and the URL to which a browser is redirected. */
async function preview(id: string) {
  const response = await fetch(`${backend.url}/functions/v1/og-meta/event/${id}`);
  const page = await response.text();
  // A missing tag gives an empty string. The value ends at the first double quote, so an unescaped
  // quote in a title would cut it short and fail the comparison.
  const tag = (name: string) =>
    read(new RegExp(`property="${name}"[^>]*content="([^"]*)"`).exec(page)?.[1] ?? '');
  return {
    type: response.headers.get('content-type'),
    title: tag('og:title'),
    text: tag('og:description'),
    picture: tag('og:image'),
    leadsTo: read(/http-equiv="refresh" content="0; url=([^"]*)"/.exec(page)?.[1] ?? ''),
    page,
  };
}

test('a link preview shows the event, and the link redirects to the app', async () => {
  const pictureUrl = `${backend.url}/storage/v1/object/public/event-media/a/roof.jpg`;
  // The cover and the first media item are both videos, so the expected picture can only come from
  // the second item.
  const id = await backend.insert('events', {
    author_id: host.id,
    title: 'Jazz "on" the <b>roof</b> & more',
    event_date: '2099-03-07',
    event_time: '20:00',
    venue_name: 'The Yard',
    city: 'Johannesburg',
    media: JSON.stringify([
      { url: `${pictureUrl}.mp4`, type: 'video' },
      { url: pictureUrl, type: 'image' },
    ]),
    cover_url: `${pictureUrl}.mp4`,
  });
  const eventPreview = await preview(id);
  expect(eventPreview).toMatchObject({
    type: 'text/html; charset=utf-8',
    title: 'Jazz "on" the <b>roof</b> & more',
    text: 'Saturday 7 March · 20:00 · The Yard, Johannesburg',
    leadsTo: `https://zuzez.example/?event=${id}`,
  });
  expect(eventPreview.page).not.toContain('<b>');
  // Links in a chat may be copied together with the punctuation after them.
  for (const end of ['.', '),', '%E2%80%9D']) expect((await preview(id + end)).page).toBe(eventPreview.page);
  const picture = new URL(eventPreview.picture);
  expect(picture.pathname).toBe('/images/');
  expect(picture.searchParams.get('url')).toBe(pictureUrl.replace('http://', ''));

  await backend.sql(`update events set status = 'cancelled' where id = $1`, [id]);
  expect((await preview(id)).text).toMatch(/^Called off · /);
});

test('a suspended event has no preview, but its link opens the app', async () => {
  const hidden = await backend.insert('events', { author_id: host.id, title: 'Hidden', auto_hidden: true });
  // The three ids stand for a suspended event, a malformed id and a well-formed id without an
  // event. All must give the same neutral page.
  for (const id of [hidden, 'nothing', '00000000-0000-0000-0000-000000000000']) {
    const { title, picture, leadsTo, page } = await preview(id);
    expect([title, picture, leadsTo]).toEqual([
      'Dav Orozo',
      'https://zuzez.example/logo.png',
      `https://zuzez.example/?event=${id}`,
    ]);
    expect(page).not.toContain('Hidden');
  }
  expect((await preview('"><script>')).leadsTo).toBe('https://zuzez.example/');
});
