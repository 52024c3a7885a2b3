/*
 * Runs video preparation and upload against a simulated phone, where a map from URI to bytes is
 * the disk and a jest mock is the native compressor. The `leaves` helper stores a file, sends it
 * through `getPreparedVideo` and returns the resulting bytes as text, so a test can search for the
 * location or compare whole files. Disk, reported sizes and prepared videos cached by URI carry
 * over between tests, so each test uses its own source names.
 */
import { AppState, TurboModuleRegistry } from 'react-native';
import type { FileData } from '../files/readFile';
import { uploadToStorage } from '../files/uploadToStorage';
import { getPreparedVideo } from './prepareVideo';
import { createTestVideo, mp4Box } from './testing';

/** Files on the simulated phone. */
const mockDisk = new Map<string, Uint8Array>();
/** Reported sizes of files that are smaller in the test. */
const mockSizes = new Map<string, number>();

jest.mock('expo-file-system', () => {
  class File {
    uri: string;
    type = 'video/mp4';
    constructor(...parts: string[]) {
      // `new File('cache', 'x.mp4')` becomes 'cache/x.mp4', while a single URI stays as it is.
      this.uri = parts.join('/');
    }
    get exists() {
      return mockDisk.has(this.uri);
    }
    get size() {
      // A reported size wins over the real length, so a tiny file can pass for 400 MB.
      return mockSizes.get(this.uri) ?? mockDisk.get(this.uri)!.length;
    }
    upload = async () => ({ status: 200, body: '' });
    open() {
      const bytes = mockDisk.get(this.uri)!;
      const handle = { offset: 0, size: bytes.length, isOpen: true };
      /** Reads and writes are asynchronous, and fail if the file is closed too early. */
      const later = async <T,>(run: (offset: number) => T) => {
        // The offset is taken at the call, before the wait, so moving the handle afterwards
        // doesn't affect a pending read or write.
        const { offset } = handle;
        await new Promise(setImmediate);
        if (!handle.isOpen) throw new Error('The file is closed');
        return run(offset);
      };
      // `Object.assign` returns `handle` itself, so an offset set by the caller is the one that
      // `later` reads.
      return Object.assign(handle, {
        readBytes: (length: number) => later((offset) => bytes.slice(offset, offset + length)),
        writeBytes: (part: Uint8Array) => later((offset) => bytes.set(part, offset)),
        close() {
          handle.isOpen = false;
        },
      });
    }
    async copy(to: File) {
      // The bytes are duplicated, since blanking metadata in a shared array would change the
      // original too. A reported size isn't carried over.
      mockDisk.set(to.uri, mockDisk.get(this.uri)!.slice());
    }
    delete() {
      mockDisk.delete(this.uri);
      mockSizes.delete(this.uri);
    }
  }
  return { File, FileMode: {}, Paths: { cache: 'cache' } };
});

jest.mock('../../core/backend/backendClient', () => ({ getAccessToken: async () => 'token' }));
const mockCompress = jest.fn();
// The factory reads `mockCompress` when the module is first loaded, so that must happen after the
// line above has run.
jest.mock('react-native-compressor', () => ({
  Video: { compress: mockCompress, cancelCompression: jest.fn() },
}));

const PLACE = '+26.2041-028.0473/';
/**
 * The 18 characters give an inner box of 26 bytes and a `udta` box of 34, as each box adds 8 bytes
 * for size and name.
 */
const place = { moov: mp4Box('udta', mp4Box('\xa9xyz', PLACE)) };
const { File } = jest.requireMock('expo-file-system');

/**
 * `size` only changes what the caller claims about the file; the bytes on the disk stay small.
 */
async function leaves(name: string, bytes: Uint8Array, size = bytes.length) {
  mockDisk.set(name, bytes);
  const file: FileData = { body: new File(name), size, type: 'video/mp4' };
  const { body } = await getPreparedVideo(name, file, {});
  // Latin-1 maps each byte to one character, so text inside the binary data stays searchable.
  return Buffer.from(mockDisk.get((body as unknown as { uri: string }).uri)!).toString('latin1');
}

test('uploads a small video without location and keeps the original', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  Object.assign(AppState, { currentState: 'active' });
  const addListener = jest.spyOn(AppState, 'addEventListener');
  mockCompress.mockImplementationOnce(async () => {
    // Needs a listener registered before compression starts; otherwise `calls[0]` is undefined.
    addListener.mock.calls[0][1]('background');
    throw new Error('interrupted');
  });
  mockCompress.mockImplementation(async () => {
    // The compressed file contains the location as well, so the test also covers stripping the
    // compressor's output.
    mockDisk.set('made.mp4', createTestVideo(place));
    return 'made.mp4';
  });
  const large = createTestVideo({ ...place, codec: 'hvc1' });
  // 80 MB in ten seconds is 64 Mbit/s, far above the 2 Mbit/s expected below. The longer side of
  // 720 × 1280 gives the `maxSize`.
  expect(await leaves('large.mov', large, 80_000_000)).not.toContain(PLACE);
  const expectedCall = ['large.mov', { maxSize: 1280, bitrate: 2_000_000 }];
  // The first attempt was interrupted by another app, so there are two calls.
  expect(mockCompress.mock.calls).toMatchObject([expectedCall, expectedCall]);
  expect(Buffer.from(mockDisk.get('large.mov')!).toString('latin1')).toContain(PLACE);
  // The compressor's file is gone once its stripped copy exists. The exact list requires a disk
  // that was empty at the start, so this test has to stay first.
  expect([...mockDisk.keys()]).toEqual(['large.mov', expect.stringMatching(/^cache\//)]);
});

test('compresses a video again after a cancelled attempt', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  const abortController = new AbortController();
  // Android: a cancelled compression may never settle if it was almost done.
  mockCompress.mockImplementationOnce(() => {
    // The timer lets the caller receive the promise and attach its abort listener before the
    // signal fires.
    setTimeout(() => abortController.abort());
    return new Promise(() => {});
  });
  // The extra box and the length of ten seconds tell this source apart from the compressed result
  // of nine seconds.
  const large = createTestVideo({ moov: mp4Box('free', 'whole') });
  mockDisk.set('again.mp4', large);
  const picked: FileData = { body: new File('again.mp4'), size: 80_000_000, type: 'video/mp4' };
  // The rejection comes before anything is cached, so the same URI can be prepared again below.
  await expect(getPreparedVideo('again.mp4', picked, { signal: abortController.signal })).rejects.toThrow(
    'stopped',
  );
  // Cancelling one compression also cancels the others.
  mockCompress.mockRejectedValueOnce(new Error('compression has been cancelled'));
  mockCompress.mockImplementation(async () => {
    mockDisk.set('made.mp4', createTestVideo({ seconds: 9 }));
    return 'made.mp4';
  });
  // The result has no private metadata to blank, so it must equal the compressor's output byte for
  // byte.
  expect(await leaves('again.mp4', large, 80_000_000)).toBe(
    Buffer.from(createTestVideo({ seconds: 9 })).toString('latin1'),
  );
});

test('accepts a 400 MB recording of one minute and compresses it', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  mockDisk.set('minute.mp4', createTestVideo());
  mockSizes.set('minute.mp4', 400_000_000);
  mockCompress.mockImplementation(async () => {
    mockDisk.set('made.mp4', createTestVideo());
    return 'made.mp4';
  });
  const store = (isShort: boolean) => uploadToStorage('minute.mp4', 'reels', 'a/reel.mp4', { isShort });
  await expect(store(false)).rejects.toThrow('maximum size is 150 MB');
  // The phone's video encoder is busy: reject the large file, and compress it at the next attempt.
  mockCompress.mockRejectedValueOnce(new Error('busy'));
  // The uncompressed copy must report 400 MB too: the simulated `copy` would give it its real,
  // tiny size, and the limit would not apply.
  const copy = jest.spyOn(File.prototype, 'copy').mockImplementationOnce(async (to) => {
    mockDisk.set((to as { uri: string }).uri, createTestVideo());
    mockSizes.set((to as { uri: string }).uri, 400_000_000);
  });
  await expect(store(true)).rejects.toThrow('maximum size is 150 MB');
  copy.mockRestore();
  // Passes only if the large copy from the failed attempt isn't used again.
  expect(await store(true)).toMatch(/\/reels\/a\/reel\.mp4$/);
});

test('Android: rejects a video with an unsupported audio codec', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  jest.replaceProperty(jest.requireActual('../../core/settings/platform'), 'PLATFORM', 'android');
  await expect(leaves('camera.mp4', createTestVideo({ sounds: 'twos' }), 80_000_000)).rejects.toThrow(
    'Not every phone',
  );
  // Size and platform are the same as above, so the audio codec alone makes the difference.
  expect(await leaves('phone.mp4', createTestVideo(), 80_000_000)).toBeTruthy();
});

test('without the compressor, accepts only videos that play everywhere', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue(null);
  // With no way to compress, a playable video is accepted despite its size, but still loses its
  // location.
  expect(await leaves('plain.mp4', createTestVideo(place), 80_000_000)).not.toContain(PLACE);
  await expect(leaves('new.mov', createTestVideo({ codec: 'hvc1' }))).rejects.toThrow(
    'Not every phone can play',
  );
});

test('shows a readable message when the disk is full', async () => {
  // The video is small and playable, so the failing step is the copy made for stripping.
  jest.spyOn(File.prototype, 'copy').mockRejectedValueOnce(new Error('FileSystemFile.copy: ENOSPC'));
  await expect(leaves('file:///full.mp4', createTestVideo())).rejects.toThrow('too little room');
});
