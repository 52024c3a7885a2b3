/*
 * Tests finding and removing unsent files on phones against a mocked disk, which is a set of URIs.
 * The real path handling of `readFile` runs on top of it.
 */
import { findUnsentFile, removeUnsentFile } from './unsentFiles';

const mockFolder = 'file:///Containers/NEW/Library/Caches/';
/**
 * The first photo exists only under the new container, so its old URI must be mapped to the
 * current cache folder.
 */
const mockDisk = new Set([`${mockFolder}ImagePicker/1.jpg`, 'file:///data/cache/ImagePicker/2.jpg']);
jest.mock('expo-file-system', () => ({
  Paths: { cache: mockFolder },
  File: class {
    uri: string;
    constructor(...parts: string[]) {
      // Parts are joined without a separator, so `mockFolder` has to end with a slash.
      this.uri = parts.join('');
    }
    get exists() {
      return mockDisk.has(this.uri);
    }
    delete() {
      mockDisk.delete(this.uri);
    }
  },
}));

test.each([
  [
    'after an iOS app update',
    'file:///Containers/OLD/Library/Caches/ImagePicker/1.jpg',
    `${mockFolder}ImagePicker/1.jpg`,
  ],
  ['on Android', 'file:///data/cache/ImagePicker/2.jpg', 'file:///data/cache/ImagePicker/2.jpg'],
  ['not if the file was deleted', 'file:///Containers/OLD/Library/Caches/ImagePicker/3.jpg', null],
])('finds an unsent photo again: %s', async (_, picked, now) =>
  expect(await findUnsentFile('1', picked)).toBe(now),
);

test('deletes the picker’s copy after the upload, but not the original', async () => {
  const copy = 'file:///data/cache/ImagePicker/4.mp4';
  const original = 'file:///DCIM/4.mp4';
  mockDisk.add(copy).add(original);
  // Without an uploaded URI, nothing may be deleted.
  await removeUnsentFile('1');
  expect(mockDisk).toContain(copy);
  for (const uri of [copy, original]) await removeUnsentFile('1', uri);
  expect([mockDisk.has(copy), mockDisk.has(original)]).toEqual([false, true]);
});
