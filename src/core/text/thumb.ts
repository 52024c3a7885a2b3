import { BACKEND_URL, IMAGE_PROXY_URL } from '../settings/settings';

const STORAGE_URL = `${BACKEND_URL}/storage/v1/object/public/`;

const MAX_ICON_SIDE = 200;
const MAX_CARD_SIDE = 900;

/**
 * Returns the URL of a smaller copy, which `uploadToStorage` stores beside each photo. Older photos have
 * none.
 */
function storedSize(url: string, width = Number.POSITIVE_INFINITY, height = 0) {
  const side = Math.max(width, height);
  if (side > MAX_CARD_SIDE) return url;
  return url.replace(/\.full(?=\.\w+($|\?))/, side > MAX_ICON_SIDE ? '.card' : '.icon');
}

/**
 * Returns the URL of a stored picture in the displayed size. Other URLs and empty values are returned
 * unchanged.
 */
export function storageThumb<T>(url: T, width?: number, height?: number, quality = 70): T | string {
  if (typeof url !== 'string' || !BACKEND_URL || !url.startsWith(STORAGE_URL)) return url;
  if (!IMAGE_PROXY_URL) return storedSize(url, width, height);
  const query = new URLSearchParams({ url: url.split('?')[0].replace(/^https?:\/\//, '') });
  if (width) query.set('w', String(width));
  if (height) query.set('h', String(height));
  query.set('fit', 'cover');
  query.set('q', String(quality));
  query.set('output', 'webp');
  query.set('we', '1');
  return `${IMAGE_PROXY_URL}/?${query}`;
}

/** Returns the URL of the original of a resized picture, as it is stored. The displayed one depends on the settings. */
export function originalPictureUrl(url: string) {
  const isProxied = !!IMAGE_PROXY_URL && url.startsWith(`${IMAGE_PROXY_URL}/?`);
  const original = isProxied
    ? `${BACKEND_URL.split('//')[0]}//${new URLSearchParams(url.slice(IMAGE_PROXY_URL.length + 2)).get('url')}`
    : url;
  if (!BACKEND_URL || !original.startsWith(STORAGE_URL)) return url;
  return original.split('?')[0].replace(/\.(card|icon)(?=\.\w+$)/, '.full');
}

export const adaptiveThumb = <T>(url: T, width?: number, height?: number, lowData = false) =>
  storageThumb(url, width, height, lowData ? 45 : 70);

export const thumb = {
  avatar: <T>(url: T) => storageThumb(url, 80, 80),
  avatarLg: <T>(url: T) => storageThumb(url, 200, 200),
  cover: <T>(url: T) => storageThumb(url, 800, 420),
  coverSm: <T>(url: T) => storageThumb(url, 400, 210),
  thumbnail: <T>(url: T) => storageThumb(url, 300, 200),
  /** For square thumbnails, which show the top of a poster. */
  row: <T>(url: T) => storageThumb(url, 300),
  /** The whole picture: the height follows from the width. */
  feed: <T>(url: T) => storageThumb(url, 900, undefined, 62),
};
