/* Parses MP4 and MOV files, which consist of nested boxes: length, name, content. Location, device and time are stored in boxes and tracks that players don't need. */

/** Reads a byte range of the file. */
export type ReadBytes = (from: number, to: number) => Promise<Uint8Array>;

/** A byte range that contains metadata, not picture or sound. */
export interface PrivateRange {
  from: number;
  to: number;
  /**
   * True for a complete box. It is replaced by an empty box of the same length, so that all following offsets
   * stay valid.
   */
  isBox: boolean;
}

export interface VideoInfo {
  /** QuickTime format, as recorded by iPhones. */
  isMov: boolean;
  /** All phones and browsers support its video and audio codecs. */
  playsEverywhere: boolean;
  /** All phones and browsers support its audio codec, or it has no sound. */
  soundsEverywhere: boolean;
  width: number;
  height: number;
  /** Duration; 0 if unknown. */
  seconds: number;
  /** Byte ranges with private metadata, sorted by position in the file. */
  privateRanges: PrivateRange[];
}

interface Mp4Box {
  name: string;
  from: number;
  /** Offset of the content, after the header. */
  inner: number;
  to: number;
}

/** Boxes that a player needs, by parent box. */
const PLAYBACK_BOXES = {
  file: ['ftyp', 'moov', 'mdat', 'moof', 'sidx', 'styp', 'mfra', 'wide'],
  moov: ['mvhd', 'mvex', 'trak'],
  trak: ['tkhd', 'edts', 'mdia', 'tapt'],
  mdia: ['mdhd', 'hdlr', 'minf'],
  minf: ['vmhd', 'smhd', 'hdlr', 'dinf', 'stbl'],
};
const BOX_HEADER_BYTES = 8;
const LONG_HEADER_BYTES = 16;
/** Maximum size of a `moov` box. Even hours of video need less. */
const MAX_MOOV_BYTES = 32 * 1_048_576;

const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  new DataView(buffer, byteOffset, byteLength);
const boxNameAt = (view: DataView, at: number) =>
  String.fromCharCode(...[0, 1, 2, 3].map((letter) => view.getUint8(at + letter)));
const uint64At = (view: DataView, at: number) => view.getUint32(at) * 2 ** 32 + view.getUint32(at + 4);

/** Reads the box at an offset. A box whose size exceeds its parent ends with the parent. */
function boxAt(view: DataView, at: number, offset: number, end: number): Mp4Box {
  const size = view.getUint32(at);
  const isLong = size === 1 && view.byteLength >= at + LONG_HEADER_BYTES;
  const fullSize = isLong ? uint64At(view, at + BOX_HEADER_BYTES) : size;
  const headerBytes = isLong ? LONG_HEADER_BYTES : BOX_HEADER_BYTES;
  const to = fullSize < headerBytes ? end : Math.min(offset + fullSize, end);
  return { name: boxNameAt(view, at + 4), from: offset, inner: offset + headerBytes, to };
}

function boxesIn(view: DataView, { inner, to }: Pick<Mp4Box, 'inner' | 'to'>) {
  const boxes: Mp4Box[] = [];
  for (let at = inner; at + BOX_HEADER_BYTES <= to; at = boxes.at(-1)!.to)
    boxes.push(boxAt(view, at, at, to));
  return boxes;
}

async function readFileBoxes(read: ReadBytes, size: number) {
  const boxes: Mp4Box[] = [];
  for (let at = 0; at + BOX_HEADER_BYTES <= size; at = boxes.at(-1)!.to)
    boxes.push(boxAt(viewOf(await read(at, Math.min(at + LONG_HEADER_BYTES, size))), 0, at, size));
  return boxes;
}

const privateBoxes = (boxes: Mp4Box[], boxName: keyof typeof PLAYBACK_BOXES): PrivateRange[] =>
  boxes
    .filter(({ name }) => !PLAYBACK_BOXES[boxName].includes(name))
    .map(({ from, to }) => ({ from, to, isBox: true }));

function findBox(view: DataView, box: Mp4Box, ...path: string[]): Mp4Box | undefined {
  return path.reduce<Mp4Box | undefined>(
    (within, name) => within && boxesIn(view, within).find((box) => box.name === name),
    box,
  );
}

/** Returns the byte ranges of a track's samples, chunk by chunk. */
function trackDataRanges(view: DataView, table: Mp4Box): PrivateRange[] {
  const [sampleSizes, chunkRuns, offsets32, offsets64] = ['stsz', 'stsc', 'stco', 'co64'].map((name) =>
    findBox(view, table, name),
  );
  const chunkOffsets = offsets32 ?? offsets64;
  if (!sampleSizes || !chunkRuns || !chunkOffsets) throw new Error('The track does not say where it lies');
  const commonSize = view.getUint32(sampleSizes.inner + 4);
  const sizeOf = (sample: number) => commonSize || view.getUint32(sampleSizes.inner + 12 + 4 * sample);
  const runCount = view.getUint32(chunkRuns.inner + 4);
  const chunks = view.getUint32(chunkOffsets.inner + 4);
  const ranges: PrivateRange[] = [];
  let sample = 0;
  let run = 0;
  for (let chunk = 0; chunk < chunks; chunk++) {
    // `stsc` numbers chunks from 1, and each entry applies until the next one.
    if (run + 1 < runCount && view.getUint32(chunkRuns.inner + 8 + 12 * (run + 1)) === chunk + 1) run++;
    const from = offsets32
      ? view.getUint32(chunkOffsets.inner + 8 + 4 * chunk)
      : uint64At(view, chunkOffsets.inner + 8 + 8 * chunk);
    const end = sample + view.getUint32(chunkRuns.inner + 12 + 12 * run);
    let to = from;
    for (; sample < end; sample++) to += sizeOf(sample);
    ranges.push({ from, to, isBox: false });
  }
  return ranges;
}

function readTrack(view: DataView, track: Mp4Box) {
  const media = findBox(view, track, 'mdia');
  const handler = media && findBox(view, media, 'hdlr');
  const info = media && findBox(view, media, 'minf');
  const table = info && findBox(view, info, 'stbl');
  const sampleDescriptions = table && findBox(view, table, 'stsd');
  if (!handler || !sampleDescriptions) throw new Error('The track does not say what it is');
  const kind = boxNameAt(view, handler.inner + 8);
  const entry = sampleDescriptions.inner + 8;
  if (kind !== 'vide' && kind !== 'soun') return { kind, secrets: trackDataRanges(view, table) };
  return {
    kind,
    codec: boxNameAt(view, entry + 4),
    size: kind === 'vide' && { width: view.getUint16(entry + 32), height: view.getUint16(entry + 34) },
    secrets: [
      ...privateBoxes(boxesIn(view, track), 'trak'),
      ...privateBoxes(boxesIn(view, media), 'mdia'),
      ...privateBoxes(boxesIn(view, info), 'minf'),
    ],
  };
}

function durationOf(view: DataView, { inner }: Mp4Box) {
  const isLong = view.getUint8(inner) === 1;
  const unit = view.getUint32(inner + (isLong ? 20 : 12));
  const units = isLong ? uint64At(view, inner + 24) : view.getUint32(inner + 16);
  return unit ? units / unit : 0;
}

/**
 * Returns the video's properties. Null for other formats, and if private data can't be located completely.
 */
export async function parseVideo(read: ReadBytes, size: number): Promise<VideoInfo | null> {
  try {
    const boxes = await readFileBoxes(read, size);
    const moov = boxes.find(({ name }) => name === 'moov');
    if (!moov || moov.to - moov.from > MAX_MOOV_BYTES) return null;
    const view = viewOf(await read(moov.from, moov.to));
    const moovBoxes = boxesIn(view, { inner: moov.inner - moov.from, to: moov.to - moov.from });
    const movieHeader = moovBoxes.find(({ name }) => name === 'mvhd');
    const tracks = moovBoxes
      .filter(({ name }) => name === 'trak')
      .map((box) => ({ box, ...readTrack(view, box) }));
    const metadataTracks = tracks.filter(({ codec }) => !codec);
    // In fragmented files, a track's samples are spread over the whole file.
    if (metadataTracks.length && boxes.some(({ name }) => name === 'moof')) return null;
    const inMoov = [
      ...privateBoxes(moovBoxes, 'moov'),
      ...metadataTracks.map(({ box: { from, to } }) => ({ from, to, isBox: true })),
      ...tracks.flatMap(({ codec, secrets }) => (codec ? secrets : [])),
    ].map(({ from, to, isBox }) => ({ from: from + moov.from, to: to + moov.from, isBox }));
    const lastBoxEnd = boxes.at(-1)!.to;
    const videoTrack = tracks.find(({ size }) => size);
    if (!videoTrack?.size) return null;
    const audioTracks = tracks.filter(({ kind }) => kind === 'soun');
    const soundsEverywhere = !audioTracks.length || audioTracks.some(({ codec }) => codec === 'mp4a');
    const brand = boxes[0].name === 'ftyp' ? boxNameAt(viewOf(await read(8, 12)), 0) : 'qt  ';
    return {
      isMov: brand === 'qt  ',
      playsEverywhere: /^avc[13]$/.test(videoTrack.codec) && soundsEverywhere,
      soundsEverywhere,
      ...videoTrack.size,
      seconds: movieHeader ? durationOf(view, movieHeader) : 0,
      privateRanges: [
        ...privateBoxes(boxes, 'file'),
        ...inMoov,
        ...metadataTracks.flatMap(({ secrets }) => secrets),
        ...(lastBoxEnd < size ? [{ from: lastBoxEnd, to: size, isBox: false }] : []),
      ].sort((a, b) => a.from - b.from),
    };
  } catch {
    return null;
  }
}

/** Returns the bytes that replace a private range: zeros, or an empty `free` box. */
export function blankBytesFor({ from, to, isBox }: PrivateRange) {
  const bytes = new Uint8Array(to - from);
  if (!isBox) return bytes;
  viewOf(bytes).setUint32(0, bytes.length);
  bytes.set(
    [...'free'].map((letter) => letter.charCodeAt(0)),
    4,
  );
  return bytes;
}
