/*
 * Checks what the served app lets a browser run, load and keep. The first two tests read the
 * outcome in a page, such as its title, a frame's content or a picture's width; the last compares
 * the status and cache header of plain requests. All share one `app`, whose `refused` list the
 * first test empties as it reads it.
 */
import { journey, PHONE } from './journey';

const app = journey('schema', 'shipped');

test('blocks injected scripts and requests, and framing by other sites', async () => {
  const page = await app.open({ device: PHONE });
  const requestedUrls: string[] = [];
  // This route answers for the other site and records each path, so `/code` or `/session` in the
  // list would mean that a request got through.
  await page.route('https://elsewhere.example/**', (route) => {
    requestedUrls.push(new URL(route.request().url()).pathname);
    return route.fulfill({ contentType: 'text/html', body: `<iframe src="${app.backend.url}"></iframe>` });
  });
  await page.evaluate(() => {
    const script = (attributes: Partial<HTMLScriptElement>) =>
      document.body.append(Object.assign(document.createElement('script'), attributes));
    script({ text: 'document.title = "Taken"' });
    script({ src: 'https://elsewhere.example/code' });
    document.body.insertAdjacentHTML('beforeend', '<img src="data:," onerror="document.title = \'Taken\'">');
    // Both handlers end quietly, so `evaluate` waits for the outcome whether the request succeeds
    // or fails.
    return fetch('https://elsewhere.example/session', { mode: 'no-cors' }).then(
      () => {},
      () => {},
    );
  });
  expect(await page.title()).toContain('Dav Orozo');

  await page.goto('https://elsewhere.example/');
  // Frame 0 is the page itself, frame 1 the embedded app.
  expect(await page.frames()[1].locator('#root').count()).toBe(0);
  expect(requestedUrls).toEqual(['/']);
  expect(app.refused.splice(0)).not.toEqual([]);
});

test('shows stored pictures when the page uses another host name', async () => {
  const page = await app.open({ device: PHONE });
  await page.goto(app.backend.url.replace('127.0.0.1', 'localhost'));
  const width = await page.evaluate((url) => {
    const picture = Object.assign(new Image(), { src: url });
    return picture.decode().then(
      () => picture.naturalWidth,
      () => 0,
    );
  }, app.picture);
  expect(width).toBeGreaterThan(0);
});

test('lets browsers keep code and pictures for a year, but not the answer for a missing file', async () => {
  const load = async (path: string) => {
    const response = await fetch(app.backend.url + path);
    const text = await response.text();
    return { text, facts: [response.status, response.headers.get('cache-control')] };
  };
  // A year is 365 × 86,400 = 31,536,000 seconds.
  const [script] = (await load('/')).text.match(/\/_expo\/[^" ]+\.js/)!;
  expect((await load(script)).facts).toEqual([200, 'public, max-age=31536000, immutable']);
  for (const folder of ['/_expo', '/assets']) {
    expect((await load(`${folder}/earlier.js`)).facts).toEqual([404, null]);
    // With this file the web host answers in the same way, instead of sending the start page.
    expect((await load(`${folder}/404.html`)).text).toBe('Not found');
  }
});
