import { AppState, TurboModuleRegistry } from 'react-native';
import type { FileData } from '../files/readFile';
import { uploadToStorage } from '../files/uploadToStorage';
import { getPreparedVideo } from './prepareVideo';
import { box, createTestVideo } from './testing';

/** The phone's files. */
const mockDisk = new Map<string, Uint8Array>();
/** Of those that are said to be larger than they are here. */
const mockSizes = new Map<string, number>();

jest.mock('expo-file-system', () => {
  class File {
    uri: string;
    type = 'video/mp4';
    constructor(...parts: string[]) {
      this.uri = parts.join('/');
    }
    get exists() {
      return mockDisk.has(this.uri);
    }
    get size() {
      return mockSizes.get(this.uri) ?? mockDisk.get(this.uri)!.length;
    }
    upload = async () => ({ status: 200, body: '' });
    open() {
      const bytes = mockDisk.get(this.uri)!;
      const handle = { offset: 0, size: bytes.length, isOpen: true };
      /** Reads and writes take effect later, and are lost if the file is closed by then. */
      const later = async <T,>(run: (offset: number) => T) => {
        const { offset } = handle;
        await new Promise(setImmediate);
        if (!handle.isOpen) throw new Error('The file is closed');
        return run(offset);
      };
      return Object.assign(handle, {
        readBytes: (length: number) => later((offset) => bytes.slice(offset, offset + length)),
        writeBytes: (part: Uint8Array) => later((offset) => bytes.set(part, offset)),
        close() {
          handle.isOpen = false;
        },
      });
    }
    async copy(to: File) {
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
jest.mock('react-native-compressor', () => ({
  Video: { compress: mockCompress, cancelCompression: jest.fn() },
}));

const PLACE = '+26.2041-028.0473/';
const place = { moov: box('udta', box('\xa9xyz', PLACE)) };
const { File } = jest.requireMock('expo-file-system');

async function leaves(name: string, bytes: Uint8Array, size = bytes.length) {
  mockDisk.set(name, bytes);
  const file: FileData = { body: new File(name), size, type: 'video/mp4' };
  const { body } = await getPreparedVideo(name, file, {});
  return Buffer.from(mockDisk.get((body as unknown as { uri: string }).uri)!).toString('latin1');
}

test('a video leaves a phone small and without its place, and the picked one stays as it is', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  Object.assign(AppState, { currentState: 'active' });
  const addListener = jest.spyOn(AppState, 'addEventListener');
  mockCompress.mockImplementationOnce(async () => {
    addListener.mock.calls[0][1]('background');
    throw new Error('interrupted');
  });
  mockCompress.mockImplementation(async () => {
    mockDisk.set('made.mp4', createTestVideo(place));
    return 'made.mp4';
  });
  const large = createTestVideo({ ...place, written: 'hvc1' });
  expect(await leaves('large.mov', large, 80_000_000)).not.toContain(PLACE);
  const expectedCall = ['large.mov', { maxSize: 1280, bitrate: 2_000_000 }];
  // Another app came to the front meanwhile.
  expect(mockCompress.mock.calls).toMatchObject([expectedCall, expectedCall]);
  expect(Buffer.from(mockDisk.get('large.mov')!).toString('latin1')).toContain(PLACE);
  expect([...mockDisk.keys()]).toEqual(['large.mov', expect.stringMatching(/^cache\//)]);
});

test('a video stopped while it is made small is made small at the next try', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  const abortController = new AbortController();
  // Android stays silent when it was nearly done.
  mockCompress.mockImplementationOnce(() => {
    setTimeout(() => abortController.abort());
    return new Promise(() => {});
  });
  const large = createTestVideo({ moov: box('free', 'whole') });
  mockDisk.set('again.mp4', large);
  const picked: FileData = { body: new File('again.mp4'), size: 80_000_000, type: 'video/mp4' };
  await expect(getPreparedVideo('again.mp4', picked, { signal: abortController.signal })).rejects.toThrow(
    'stopped',
  );
  // It stops what is made of others at the time.
  mockCompress.mockRejectedValueOnce(new Error('compression has been cancelled'));
  mockCompress.mockImplementation(async () => {
    mockDisk.set('made.mp4', createTestVideo({ seconds: 9 }));
    return 'made.mp4';
  });
  expect(await leaves('again.mp4', large, 80_000_000)).toBe(
    Buffer.from(createTestVideo({ seconds: 9 })).toString('latin1'),
  );
});

test('a minute that a phone has filmed in 400 MB leaves as small as any', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  mockDisk.set('minute.mp4', createTestVideo());
  mockSizes.set('minute.mp4', 400_000_000);
  mockCompress.mockImplementation(async () => {
    mockDisk.set('made.mp4', createTestVideo());
    return 'made.mp4';
  });
  const store = (isShort: boolean) => uploadToStorage('minute.mp4', 'reels', 'a/reel.mp4', { isShort });
  await expect(store(false)).rejects.toThrow('maximum size is 150 MB');
  // Another app has the phone's converter: the whole one doesn't leave, and the next try makes it small.
  mockCompress.mockRejectedValueOnce(new Error('busy'));
  const copy = jest.spyOn(File.prototype, 'copy').mockImplementationOnce(async (to) => {
    mockDisk.set((to as { uri: string }).uri, createTestVideo());
    mockSizes.set((to as { uri: string }).uri, 400_000_000);
  });
  await expect(store(true)).rejects.toThrow('maximum size is 150 MB');
  copy.mockRestore();
  expect(await store(true)).toMatch(/\/reels\/a\/reel\.mp4$/);
});

test('an Android phone sends no video whose sound would play nowhere', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue({} as never);
  jest.replaceProperty(jest.requireActual('../../core/settings/platform'), 'PLATFORM', 'android');
  await expect(leaves('camera.mp4', createTestVideo({ sounds: 'twos' }), 80_000_000)).rejects.toThrow(
    'Not every phone',
  );
  expect(await leaves('phone.mp4', createTestVideo(), 80_000_000)).toBeTruthy();
});

test('without the converter only a video that plays everywhere leaves', async () => {
  jest.spyOn(TurboModuleRegistry, 'get').mockReturnValue(null);
  expect(await leaves('plain.mp4', createTestVideo(place), 80_000_000)).not.toContain(PLACE);
  await expect(leaves('new.mov', createTestVideo({ written: 'hvc1' }))).rejects.toThrow(
    'Not every phone can play',
  );
});

test('a full phone says so in words that people understand', async () => {
  jest.spyOn(File.prototype, 'copy').mockRejectedValueOnce(new Error('FileSystemFile.copy: ENOSPC'));
  await expect(leaves('file:///full.mp4', createTestVideo())).rejects.toThrow('too little room');
});
