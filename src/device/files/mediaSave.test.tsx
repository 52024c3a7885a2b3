/*
 * Checks, against a mocked photo library, that saving a local picture on iOS asks for write-only
 * access and touches no album.
 */
import { MediaSave } from './mediaSave';

const mockAsked: unknown[] = [];
jest.mock('expo-media-library', () => {
  // Throwing here would surface as `success: false`, because `saveImage` turns errors into
  // results.
  const noAlbums = () => {
    throw new Error('Only whoever may see all pictures opens albums');
  };
  return {
    requestPermissionsAsync: async (writeOnly?: boolean) => {
      mockAsked.push(writeOnly);
      return { status: 'granted' };
    },
    Album: { get: noAlbums, create: noAlbums },
    Asset: { create: async (file: string) => ({ id: file }) },
  };
});

test('iOS: saves a picture with write-only permission', async () => {
  expect(await MediaSave.saveImage('file:///roof.jpg')).toEqual({
    success: true,
    asset: { id: 'file:///roof.jpg' },
  });
  expect(mockAsked).toEqual([true]);
});
