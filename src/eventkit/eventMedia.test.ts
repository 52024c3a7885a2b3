import type { Event } from '../data/records';
import { eventImageUrl, eventMedia } from './eventMedia';

const event = (fields: object) => fields as Event;

test.each([
  [
    'prefers the media list',
    { media: [{ url: 'a', type: 'video' }], media_urls: ['b'], cover_url: 'c' },
    ['a:video'],
  ],
  [
    'falls back to media_urls',
    { media: [], media_urls: ['b.MP4?x', 'c.jpg'], cover_url: 'd' },
    ['b.MP4?x:video', 'c.jpg:image'],
  ],
  ['accepts plain URLs in the media list', { media: ['a.jpg', 'b.mov'] }, ['a.jpg:image', 'b.mov:video']],
  ['falls back to the cover', { cover_url: null, cover_image: 'd', image_url: 'e' }, ['d:image']],
  ['returns an empty list without media', {}, []],
])('eventMedia: %s', (_, fields, expected) =>
  expect(eventMedia(event(fields)).map(({ url, type }) => `${url}:${type}`)).toEqual(expected),
);

const image = (url: string) => ({ url, type: 'image' as const });

test.each<[string, Parameters<typeof eventImageUrl>[0], string | null]>([
  ['first image after a video', { media: [image('a.MP4'), image('b.jpg')], cover_url: 'c' }, 'b.jpg'],
  ['cover if all media are videos', { media: [image('a.mov?x')], cover_url: 'c' }, 'c'],
  ['ignores media_urls if media has entries', { media: [image('a.mov')], media_urls: ['b.jpg'] }, null],
  ['falls back to media_urls', { media: [], media_urls: ['a.webm', 'b.png'] }, 'b.png'],
  ['falls back to image_url', { image_url: 'd' }, 'd'],
])('eventImageUrl: %s', (_, event, expected) => expect(eventImageUrl(event)).toBe(expected));
