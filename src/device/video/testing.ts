/* Builds minimal MP4 files for tests: real boxes, with a word instead of the media data. */

const number = (value: number) => [value >>> 24, value >>> 16, value >>> 8, value].map((byte) => byte & 255);
const charCodes = (text: string) => [...text].map((letter) => letter.charCodeAt(0));
type Content = string | number[];
const toBytes = (content: Content) => (typeof content === 'string' ? charCodes(content) : content);

export function mp4Box(name: string, ...inner: Content[]): number[] {
  const content = inner.flatMap(toBytes);
  return [...number(content.length + 8), ...charCodes(name), ...content];
}
const zeros = (count: number) => Array<number>(count).fill(0);

interface Track {
  kind: string;
  codec: string;
  /** Offset and size of the track's data in the file. */
  at: number;
  size: number;
  besides?: Content;
}

function track({ kind, codec, at, size, besides = [] }: Track) {
  const picture = [...zeros(24), 2, 208, 5, 0, ...zeros(50)];
  const table = mp4Box(
    'stbl',
    mp4Box('stsd', number(0), number(1), mp4Box(codec, picture)),
    mp4Box('stsc', number(0), number(1), number(1), number(1), number(1)),
    mp4Box('stsz', number(0), number(0), number(1), number(size)),
    mp4Box('stco', number(0), number(1), number(at)),
  );
  const media = mp4Box(
    'mdia',
    mp4Box('mdhd'),
    mp4Box('hdlr', zeros(8), kind, zeros(12)),
    mp4Box('minf', table),
  );
  return mp4Box('trak', mp4Box('tkhd'), media, besides);
}

interface TestVideoOptions {
  brand?: string;
  /** Video codec. */
  codec?: string;
  /** Audio codec. */
  sounds?: string;
  seconds?: number;
  /** Extra boxes, by parent box. */
  file?: Content;
  moov?: Content;
  trak?: Content;
  /** Content of a metadata track. */
  track?: string;
}

export const PICTURE_DATA = 'pictures';

/** Creates a video of ten seconds with 720 × 1280 pixels by default. */
export function createTestVideo({
  brand = 'isom',
  codec = 'avc1',
  sounds = 'mp4a',
  seconds = 10,
  ...more
}: TestVideoOptions = {}) {
  const start = mp4Box('ftyp', brand, number(0));
  const metadata = more.track ?? '';
  const content = mp4Box('mdat', PICTURE_DATA, 'sound', metadata);
  const at = start.length + 8;
  const length = [...zeros(12), ...number(1000), ...number(1000 * seconds), ...zeros(80)];
  const moov = mp4Box(
    'moov',
    mp4Box('mvhd', length),
    track({ kind: 'vide', codec, at, size: 8, besides: more.trak }),
    track({ kind: 'soun', codec: sounds, at: at + 8, size: 5 }),
    metadata && track({ kind: 'meta', codec: 'mebx', at: at + 13, size: metadata.length }),
    more.moov ?? [],
  );
  return Uint8Array.from([start, content, moov, toBytes(more.file ?? [])].flat());
}
