import { testBackend, waitUntil } from '../../core/backend/testing';
import { createTestVideo, mp4Box } from '../../device/video/testing';

const world = testBackend();

jest.mock('../../device/photo/resizePhoto', () => ({
  resizePhoto: async (uri: string, type: string) => {
    const body = await (await fetch(uri)).arrayBuffer();
    return { body, size: body.byteLength, type: type === 'image/heic' ? 'image/jpeg' : type };
  },
}));

/** Minimal `XMLHttpRequest`, which Node lacks. */
class Request {
  status = 0;
  responseText = '';
  upload: { onprogress?: (sent: { loaded: number; total: number }) => void } = {};
  onload?: () => void;
  onerror?: () => void;
  onabort?: () => void;
  private readonly stop = new AbortController();
  private readonly headers: Record<string, string> = {};
  private url = '';
  open(_: string, url: string) {
    this.url = url;
  }
  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }
  abort() {
    this.stop.abort();
  }
  async send(body: BodyInit) {
    this.upload.onprogress?.({ loaded: 1, total: 4 });
    try {
      const { signal } = this.stop;
      const response = await fetch(this.url, { method: 'POST', headers: this.headers, body, signal });
      this.responseText = await response.text();
      this.status = response.status;
      this.onload?.();
    } catch {
      (this.stop.signal.aborted ? this.onabort : this.onerror)?.();
    }
  }
}
globalThis.XMLHttpRequest = Request as never;

const png = '\x89PNG\r\n\x1a\n';
const data = (type: string, text: string, head = png) => `data:${type};base64,${btoa(head + text)}`;
const failure = (upload: Promise<unknown>) =>
  upload.then(
    () => 'stored',
    ({ message }) => message,
  );

test('keeps the checked type and rejects unsupported files', async () => {
  const { uploadToStorage } = await import('../../device/files/uploadToStorage');
  const thandi = await world.backend.person('thandi');
  await world.app.signIn(thandi);
  const path = `${thandi.folder}/avatar_1.png`;
  const url = await uploadToStorage(data('image/png', 'first'), 'avatars', path);
  expect(await uploadToStorage(data('image/png', 'second'), 'avatars', path)).toBe(url);
  const stored = await fetch(url);
  const headerValues = ['content-type', 'cache-control'].map((name) => stored.headers.get(name));
  expect([...headerValues, (await stored.text()).slice(8)]).toEqual([
    'image/png',
    'max-age=31536000',
    'second',
  ]);
  const convertedPhoto = data('image/heic', 'x', '\xff\xd8\xff');
  expect(await uploadToStorage(convertedPhoto, 'avatars', `${thandi.folder}/2.heic`)).toMatch(/\/2\.jpg$/);

  const fails = (uri: string, target = path, options = {}) =>
    failure(uploadToStorage(uri, 'avatars', target, options));
  expect(await fails('')).toBe('No file selected. Please pick an image first.');
  expect(await fails(data('text/html', '<script>'))).toMatch('File type "text/html" is not supported.');
  expect(await fails(data('image/png', 'x'), path, { mimeType: 'image/svg+xml' })).toMatch('"image/svg+xml"');
  expect(await fails('data:image/png;base64,%%%')).toBe(
    'Could not read the file: Could not decode base64 image.',
  );
  expect(await fails('data:image/png;base64,')).toMatch('The selected file is empty');
  expect(await fails(`${world.backend.url}/nothing.png`)).toMatch('Could not read file (status 404)');
  expect(await fails(data('image/png', 'x'), `${'0'.repeat(8)}/a.png`)).toMatch('blocked by storage policy');
});

test('reports progress, stops on request and uploads only once', async () => {
  const { storeMedia } = await import('./storeMedia');
  const lebo = await world.backend.person('lebo');
  await world.app.signIn(lebo);
  const clip = { uri: `blob:${world.backend.url}/clip`, mimeType: 'video/mp4', size: 12 };
  const real = globalThis.fetch;
  const requestUrls: string[] = [];
  const network = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (input === clip.uri)
      return new Response(createTestVideo(), { headers: { 'content-type': 'video/mp4' } });
    requestUrls.push(String(input));
    return real(input, init);
  });

  const stop = new AbortController();
  const onProgress = jest.fn(() => stop.abort());
  expect(await failure(storeMedia('reel', clip, { onProgress, signal: stop.signal }))).toBe(
    'Upload stopped.',
  );
  expect(onProgress.mock.calls).toEqual([[0.25]]);
  const url = await storeMedia('reel', clip);
  expect(url).toMatch(/\/reels\/[\da-f]{40}\/reel\.mp4$/);
  expect(url).not.toContain(lebo.id);
  requestUrls.length = 0;
  expect(await storeMedia('reel', clip)).toBe(url);
  expect(await failure(storeMedia('story', { ...clip, size: 104_857_601 }))).toMatch('max 100 MB');
  expect(await failure(storeMedia('story', { ...clip, durationMs: 15_600 }))).toMatch(
    /^Stories last up to 15/,
  );
  expect(requestUrls).toEqual([]);
  network.mockRestore();
});

test('removes the location from videos or rejects them', async () => {
  const { storeMedia } = await import('./storeMedia');
  const uriOf = (bytes: BlobPart, type: string) => URL.createObjectURL(new Blob([bytes], { type }));
  // Create the large file first: on a busy machine this takes so long that the backend connection would be
  // closed meanwhile.
  const large = uriOf(new Uint8Array(200 * 1_048_576), 'video/mp4');
  await world.app.signIn(await world.backend.person('traveller'));
  const locationBox = mp4Box('udta', mp4Box('\xa9xyz', '+26.2041-028.0473/'));
  for (const [brand, mimeType] of [
    ['isom', 'video/mp4'],
    ['qt  ', 'video/quicktime'],
  ]) {
    const uri = uriOf(createTestVideo({ brand, moov: locationBox }), mimeType);
    const stored = await fetch(await storeMedia('story', { uri, mimeType }));
    expect(stored.headers.get('content-type')).toBe(mimeType);
    expect(await stored.text()).not.toMatch(/26\.2041/);
  }
  const unknown = [createTestVideo({ codec: 'hvc1' }), new Uint8Array([26, 69, 223, 163])];
  for (const bytes of unknown)
    expect(await failure(storeMedia('chat', { uri: uriOf(bytes, 'video/webm') }))).toMatch(
      'Not every phone can play this video',
    );
  expect(await failure(storeMedia('reel', { uri: large }))).toMatch('File is 200.0 MB');
});

test("deletes the user's own file and uploads it again later", async () => {
  const { removeMedia, storeMedia } = await import('./storeMedia');
  const [owner, stranger] = await Promise.all(
    ['owner', 'stranger'].map((name) => world.backend.person(name)),
  );
  await world.app.signIn(owner);
  const uri = URL.createObjectURL(await (await fetch(data('image/png', 'party'))).blob());
  const send = () => storeMedia('profile', { uri, mimeType: 'image/png' });
  // The upload arrives and its response is lost. The retry must use the same path.
  const real = globalThis.fetch;
  const fetchMock = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await real(input, init);
    if (String(input).includes('/storage/')) throw new TypeError('fetch failed');
    return response;
  });
  expect(await failure(send())).toMatch(/^Upload failed/);
  fetchMock.mockRestore();
  const url = await send();
  expect(await send()).toBe(url);
  const files = 'select from storage.objects where owner_id = $1';
  expect(await world.backend.sql(files, [owner.id])).toHaveLength(1);

  await world.app.signIn(stranger);
  expect(await removeMedia(url)).toBe(false);
  expect((await fetch(url)).ok).toBe(true);
  expect(await removeMedia('https://elsewhere.example/object/public/event-media/a.png')).toBe(false);

  await world.app.signIn(owner);
  const repeatedUpload = await send();
  expect(await removeMedia(repeatedUpload)).toBe(true);
  expect((await fetch(repeatedUpload)).ok).toBe(false);
  expect(await send()).not.toBe(repeatedUpload);
});

test('sends text while a photo uploads, and reports a lost file', async () => {
  const { createOutbox } = await import('./outbox');
  const { MessageManager } = await import('../messages/messageManager');
  const { runSignOutHandlers } = await import('../../core/store/userSession');
  const [me, friend] = await Promise.all(['sender', 'friend'].map((name) => world.backend.person(name)));
  await world.app.signIn(me);
  const box = createOutbox<{ text?: string }, { id: string }>({
    name: 'photo',
    media: () => 'chat',
    deliver: ({ id, userId, text, url }) =>
      MessageManager.send(userId, friend.id, text, {
        _pregenId: id,
        mediaUrl: url,
        messageType: url ? 'image' : 'text',
      }),
    find: ({ id }) => MessageManager.find(id),
  });
  const photo = async (text: string) => ({
    uri: URL.createObjectURL(await (await fetch(data('image/png', text))).blob()),
    mimeType: 'image/png',
  });
  const stored = () =>
    world.backend.sql('select body, media_url from messages where sender_id = $1 order by created_at', [
      me.id,
    ]);

  let letGo = () => {};
  const real = globalThis.fetch;
  const network = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (String(input).includes('/storage/'))
      await new Promise<void>((resolve, reject) => {
        letGo = resolve;
        init?.signal?.addEventListener('abort', reject);
      });
    return real(input, init);
  });
  box.post(me.id, {}, await photo('first'));
  box.post(me.id, { text: 'words' });
  await waitUntil(async () => (await stored()).length === 1 && box.all()[0].part === 0.25);
  letGo();
  await waitUntil(async () => (await stored()).length === 2);
  expect(await stored()).toMatchObject([
    { body: 'words' },
    { media_url: expect.stringMatching(/\/chat\.png$/) },
  ]);

  const stopped = box.post(me.id, {}, await photo('second'));
  await waitUntil(() => box.all()[0]?.part);
  expect(await box.withdraw(stopped.id)).toMatchObject({ id: stopped.id });

  box.post(me.id, {}, await photo('third'));
  await waitUntil(() => box.all()[0]?.part);
  runSignOutHandlers();
  network.mockRestore();
  box.open(me.id);
  const [failedEntry] = await waitUntil(
    () => box.all(),
    (all) => all.length,
  );
  expect(failedEntry).toMatchObject({
    sending: 'failed',
    reason: 'This photo is no longer here. Pick it again.',
  });
  box.retry(failedEntry.id);
  expect(box.all()).toEqual([failedEntry]);
  expect(await stored()).toHaveLength(2);
  expect(await world.backend.sql(`select from storage.objects where bucket_id = 'chat_media'`)).toHaveLength(
    1,
  );
});

test('retries an upload after broken connections, up to a limit', async () => {
  const { createOutbox } = await import('./outbox');
  const { backendReconnected } = await import('../../core/backend/connectionSignals');
  const me = await world.backend.person('commuter');
  await world.app.signIn(me);
  const deliveredUrls: string[] = [];
  const box = createOutbox<object, true>({
    name: 'postcard',
    media: () => 'chat',
    deliver: async ({ url }) => !!deliveredUrls.push(url!) || true,
    find: async () => null,
  });
  let isBroken = true;
  const real = globalThis.fetch;
  const network = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (isBroken && String(input).includes('/storage/')) throw new TypeError('connection reset');
    return real(input, init);
  });
  const photo = async () => ({
    uri: URL.createObjectURL(await (await fetch(data('image/png', 'sea'))).blob()),
    mimeType: 'image/png',
  });
  const waits = (reason: string) =>
    waitUntil(() => box.all()[0]?.sending === 'failed' && box.all()[0].reason === reason);

  box.post(me.id, {}, await photo());
  await waits('No connection');
  isBroken = false;
  backendReconnected.emit();
  await waitUntil(() => deliveredUrls.length === 1 && !box.all().length);

  isBroken = true;
  box.post(me.id, {}, await photo());
  for (let times = 1; times < 4; times++) {
    await waits('No connection');
    backendReconnected.emit();
  }
  await waits('Upload failed: The network is in trouble');
  network.mockRestore();
});
