jest.mock('../settings/settings', () => ({
  BACKEND_URL: 'https://backend.example',
  IMAGE_PROXY_URL: 'https://backend.example/images',
}));

import { adaptiveThumb, originalPictureUrl, storageThumb, thumb } from './thumb';

const settings = jest.requireMock('../settings/settings');

const stored = 'https://backend.example/storage/v1/object/public/avatars/u 1/a.png';
const resized = (size: string, quality: number) =>
  'https://backend.example/images/?url=backend.example%2Fstorage%2Fv1%2Fobject%2Fpublic%2Favatars%2Fu+1%2Fa.png' +
  `${size}&fit=cover&q=${quality}&output=webp&we=1`;

test.each([
  ['avatar', thumb.avatar(`${stored}?t=5`), resized('&w=80&h=80', 70)],
  ['feed image without a height', thumb.feed(stored), resized('&w=900', 62)],
  ['omits a width of 0', storageThumb(stored, 0, 200), resized('&h=200', 70)],
  ['low-data mode', adaptiveThumb(stored, 300, 200, true), resized('&w=300&h=200', 45)],
])('returns the resized URL: %s', (_, address, expected) => expect(address).toBe(expected));

test.each([
  ['avatar', thumb.avatar, 'event.full.jpg?t=1', 'event.icon.jpg?t=1'],
  ['large avatar', thumb.avatarLg, 'avatar.full.png', 'avatar.icon.png'],
  ['thumbnail', thumb.thumbnail, 'event.full.jpg', 'event.card.jpg'],
  ['feed', thumb.feed, 'event.full.jpg', 'event.card.jpg'],
  ['large', <T>(url: T) => storageThumb(url, 1600), 'event.full.jpg', 'event.full.jpg'],
  ['old photo without resized copies', thumb.avatar, 'event.jpg', 'event.jpg'],
])('uses a stored size without an image proxy: %s', (_, sized, name, expected) => {
  const folder = 'https://backend.example/storage/v1/object/public/event-media/0a1b/';
  settings.IMAGE_PROXY_URL = '';
  expect(sized(folder + name)).toBe(folder + expected);
  settings.IMAGE_PROXY_URL = 'https://backend.example/images';
});

test.each(['', 'https://backend.example/images'])('finds the original with the proxy "%s"', (proxy) => {
  settings.IMAGE_PROXY_URL = proxy;
  const original = 'https://backend.example/storage/v1/object/public/event-media/0a 1b/event.full.jpg';
  for (const url of [original, thumb.feed(original), thumb.avatar(original)])
    expect(originalPictureUrl(url)).toBe(original);
  const other = 'https://elsewhere.example/a.card.jpg';
  expect(originalPictureUrl(other)).toBe(other);
  settings.IMAGE_PROXY_URL = 'https://backend.example/images';
});

test.each([
  thumb.avatar(stored) as string,
  'https://elsewhere.example/storage/v1/object/public/avatars/a.png',
  'https://backend.example.evil.test/storage/v1/object/public/avatars/a.png',
  'https://backend.example/storage/v1/object/sign/avatars/a.png',
  '',
  null,
  undefined,
  7,
])('returns %s unchanged', (address) => expect(thumb.cover(address)).toBe(address));
