/*
 * Runs `uploadToStorage` against a test backend, first for what gets stored and then for each way
 * to fail. The uploads share one path under the signed-in person's id, which the storage policy
 * asks for; the last case breaks that rule.
 */
import { testBackend } from '../core/backend/testing';

const world = testBackend();

test('uploads keep the type that was checked and refuse what is no picture or video', async () => {
  const { uploadToStorage } = await import('./uploadToStorage');
  const thandi = await world.backend.person('thandi');
  await world.app.signIn(thandi);
  const png = '\x89PNG\r\n\x1a\n';
  // Starts the content with the 8-byte PNG signature, which `slice(8)` takes off again below.
  const data = (type: string, text: string) => `data:${type};base64,${btoa(png + text)}`;
  const path = `${thandi.id}/avatar_1.png`;
  const url = await uploadToStorage(data('image/png', 'first'), 'avatars', path);
  // A second upload to the same path keeps the address and replaces the content.
  expect(await uploadToStorage(data('image/png', 'second'), 'avatars', path)).toBe(url);
  const stored = await fetch(url);
  const said = ['content-type', 'cache-control'].map((name) => stored.headers.get(name));
  expect([...said, (await stored.text()).slice(8)]).toEqual(['image/png', 'max-age=31536000', 'second']);

  // Turns the outcome into text: an upload that wrongly succeeds gives 'stored' and fails the
  // comparison.
  const failure = (uri: string, target = path, options = {}) =>
    uploadToStorage(uri, 'avatars', target, options).then(
      () => 'stored',
      ({ message }) => message,
    );
  expect(await failure('')).toBe('No file selected. Please pick an image first.');
  expect(await failure(data('text/html', '<script>'))).toMatch('File type "text/html" is not supported.');
  // The picker's type outranks both the path's ending and the type in the data.
  expect(await failure(data('image/png', 'x'), path, { mimeType: 'image/svg+xml' })).toMatch(
    '"image/svg+xml"',
  );
  expect(await failure('data:image/png;base64,%%%')).toBe(
    'Could not read the file: Could not decode base64 image.',
  );
  expect(await failure('data:image/png;base64,')).toMatch('The selected file is empty');
  expect(await failure(`${world.backend.url}/nothing.png`)).toMatch('Could not read file (status 404)');
  expect(await failure(data('image/png', 'x'), `${'0'.repeat(8)}/a.png`)).toMatch(
    'blocked by storage policy',
  );
});
