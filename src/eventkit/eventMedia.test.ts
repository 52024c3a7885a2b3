import type { Event } from '../data/records';
import { eventImageUrl, eventMedia } from './eventMedia';

const event = (fields: object) => fields as Event;

test.each([
  [
    'list of media first',
    { media: [{ url: 'a', type: 'video' }], media_urls: ['b'], cover_url: 'c' },
    ['a:video'],
  ],
  [
    'then plain addresses',
    { media: [], media_urls: ['b.MP4?x', 'c.jpg'], cover_url: 'd' },
    ['b.MP4?x:video', 'c.jpg:image'],
  ],
  ['old lists of addresses', { media: ['a.jpg', 'b.mov'] }, ['a.jpg:image', 'b.mov:video']],
  ['then a cover', { cover_url: null, cover_image: 'd', image_url: 'e' }, ['d:image']],
  ['or nothing', {}, []],
])('eventMedia: %s', (_, fields, expected) =>
  expect(eventMedia(event(fields)).map(({ url, type }) => `${url}:${type}`)).toEqual(expected),
);

const image = (url: string) => ({ url, type: 'image' as const });

test.each<[string, Parameters<typeof eventImageUrl>[0], string | null]>([
  ['the first that is no video', { media: [image('a.MP4'), image('b.jpg')], cover_url: 'c' }, 'b.jpg'],
  ['the cover of videos alone', { media: [image('a.mov?x')], cover_url: 'c' }, 'c'],
  ['only media, when it has entries', { media: [image('a.mov')], media_urls: ['b.jpg'] }, null],
  ['older columns', { media: [], media_urls: ['a.webm', 'b.png'] }, 'b.png'],
  ['the last resort', { image_url: 'd' }, 'd'],
])('eventImageUrl: %s', (_, event, expected) => expect(eventImageUrl(event)).toBe(expected));
