import { createTestVideo, mp4Box, PICTURE_DATA } from './testing';
import { readVideoInfo, stripPrivateData } from './videoFile';
import { parseVideo } from './videoParser';

const PLACE = '+26.2041-028.0473/';
const fileOf = (bytes: Uint8Array<ArrayBuffer>) => ({
  body: new Blob([bytes]),
  size: bytes.length,
  type: 'video/mp4',
});
const textOf = async (body: Blob | ArrayBuffer) =>
  Buffer.from(await (body as Blob).arrayBuffer()).toString('latin1');

test.each([
  ['in the user data of the movie', { moov: mp4Box('udta', mp4Box('\xa9xyz', PLACE)) }],
  [
    'in QuickTime metadata of iPhones',
    { brand: 'qt  ', moov: mp4Box('meta', mp4Box('keys', 'com.apple.quicktime.location.ISO6709'), PLACE) },
  ],
  ['in the user data of a track', { trak: mp4Box('udta', mp4Box('loci', PLACE)) }],
  ['in a separate metadata track', { track: PLACE }],
  ['in an unknown box', { file: mp4Box('uuid', 'XMP', PLACE) }],
  ['after the last box', { file: `\xff\xff\xff\xffSEFH${PLACE}` }],
  ['in a free box', { file: mp4Box('free', PLACE) }],
])('removes the location from a video: %s', async (_, options) => {
  const before = fileOf(createTestVideo(options));
  const { privateRanges } = (await readVideoInfo(before))!;
  const after = await stripPrivateData(before, privateRanges);
  const text = await textOf(after.body);
  expect(text).not.toMatch(/26\.2041/);
  // The media data stays at the same offset.
  expect([after.size, text.indexOf(PICTURE_DATA)]).toEqual([
    before.size,
    (await textOf(before.body)).indexOf(PICTURE_DATA),
  ]);
  expect(await readVideoInfo(after)).toMatchObject({
    playsEverywhere: true,
    width: 720,
    height: 1280,
    seconds: 10,
  });
});

test('returns null for videos that can’t be parsed completely', async () => {
  const read = (bytes: Uint8Array) => parseVideo(async (from, to) => bytes.slice(from, to), bytes.length);
  expect(await read(createTestVideo({ codec: 'hvc1' }))).toMatchObject({
    playsEverywhere: false,
    isMov: false,
  });
  expect(await read(createTestVideo({ track: PLACE, file: mp4Box('moof', PLACE) }))).toBeNull();
  expect(await read(Uint8Array.from(mp4Box('ftyp', 'isom')))).toBeNull();
  expect(await read(new TextEncoder().encode('no film at all'))).toBeNull();
});
