/*
 * Checks the sizes that `resizePhoto` produces and that it frees its bitmaps. The simulated
 * manipulator does only the arithmetic and returns each size as the file's address, which the
 * mocked `readFile` passes on as the body.
 */
import { hasPendingRequests } from '../../core/backend/requestTimeout';
import { MAX_PHOTO_SIDE } from './photoSize';
import { resizePhoto } from './resizePhoto';

const mockPhoto = { width: 0, height: 0 };
const mockHeld = new Set<object>();
jest.mock('../files/readFile', () => ({
  readFile: async (uri: string) => ({ body: uri, size: 1, type: '' }),
}));
jest.mock('expo-image-manipulator', () => {
  // Counts an object as held until its own `release` is called.
  const hold = <T extends object>(thing: T) => {
    const bitmap = { ...thing, release: () => mockHeld.delete(bitmap) };
    mockHeld.add(bitmap);
    return bitmap;
  };
  const manipulate = () => {
    let size = mockPhoto;
    const photo = hold({
      resize({ width, height }: Partial<typeof mockPhoto>) {
        // Scales the current size, not the original, so successive resizes build on each other as
        // in `resizePhoto`.
        const scale = width ? width / size.width : height! / size.height;
        size = { width: size.width * scale, height: size.height * scale };
        return photo;
      },
      renderAsync: async () =>
        hold({ ...size, saveAsync: async () => ({ uri: `${size.width}×${size.height}` }) }),
    });
    return photo;
  };
  return { SaveFormat: { JPEG: 'jpeg', PNG: 'png', WEBP: 'webp' }, ImageManipulator: { manipulate } };
});

// For 8000 × 4000, the scale 1600 / 8000 gives 1600 × 800; the icon's 200 / 800 then gives 400 ×
// 200. Small photos are never enlarged.
test.each([
  [8000, 4000, `${MAX_PHOTO_SIDE}×${MAX_PHOTO_SIDE / 2}`, '900×450', '400×200'],
  [4000, 8000, `${MAX_PHOTO_SIDE / 2}×${MAX_PHOTO_SIDE}`, '800×1600', '200×400'],
  [600, 400, '600×400', '600×400', '300×200'],
  [100, 90, '100×90', '100×90', '100×90'],
])('resizes a photo of %d × %d to %s, %s and %s, and releases the bitmaps', async (...sizes) => {
  const [width, height, full, card, icon] = sizes;
  Object.assign(mockPhoto, { width, height });
  const resizing = resizePhoto('file:///photo.jpg', 'image/jpeg');
  // Checked before awaiting, since the work must be tracked from the start.
  expect(hasPendingRequests()).toBe(true);
  expect(await resizing).toMatchObject({
    body: full,
    type: 'image/jpeg',
    copies: { card: { body: card }, icon: { body: icon } },
  });
  expect(mockHeld.size).toBe(0);
});
