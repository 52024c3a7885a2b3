/*
 * What phones record is a file of boxes, MP4 or MOV: each begins with its length and its name, and some hold further
 * ones. Where somebody stood, with what and when they filmed, lies in boxes and tracks that no player needs.
 */

/** Reads a stretch of the file. */
export type Read = (from: number, to: number) => Promise<Uint8Array>;

/** A stretch of the file that tells more than pictures and sound. */
export interface Secret {
  from: number;
  to: number;
  /** It is a whole box, and stays one without content: what follows keeps its place. */
  isBox: boolean;
}

export interface Film {
  /** The older relative of MP4, as iPhones record it. */
  isMov: boolean;
  /** Every phone and browser knows how its pictures and its sound are written. */
  playsEverywhere: boolean;
  /** So it is with its sound, or it has none. */
  soundsEverywhere: boolean;
  width: number;
  height: number;
  /** 0 where the file doesn't say. */
  seconds: number;
  /** In the order of the file. */
  secrets: Secret[];
}

interface Box {
  name: string;
  from: number;
  /** Where its content begins. */
  inner: number;
  to: number;
}

/** What a player needs, by the box it lies in. */
const NEEDED = {
  file: ['ftyp', 'moov', 'mdat', 'moof', 'sidx', 'styp', 'mfra', 'wide'],
  moov: ['mvhd', 'mvex', 'trak'],
  trak: ['tkhd', 'edts', 'mdia', 'tapt'],
  mdia: ['mdhd', 'hdlr', 'minf'],
  minf: ['vmhd', 'smhd', 'hdlr', 'dinf', 'stbl'],
};
const HEAD = 8;
const LONG_HEAD = 16;
/** The description of hours of film is smaller. */
const LARGEST_MOOV = 32 * 1_048_576;

const viewOf = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  new DataView(buffer, byteOffset, byteLength);
const nameAt = (view: DataView, at: number) =>
  String.fromCharCode(...[0, 1, 2, 3].map((letter) => view.getUint8(at + letter)));
const longAt = (view: DataView, at: number) => view.getUint32(at) * 2 ** 32 + view.getUint32(at + 4);

/** One that claims more than there is ends with what it lies in. */
function boxAt(view: DataView, at: number, place: number, end: number): Box {
  const size = view.getUint32(at);
  const isLong = size === 1 && view.byteLength >= at + LONG_HEAD;
  const told = isLong ? longAt(view, at + HEAD) : size;
  const head = isLong ? LONG_HEAD : HEAD;
  const to = told < head ? end : Math.min(place + told, end);
  return { name: nameAt(view, at + 4), from: place, inner: place + head, to };
}

function boxesIn(view: DataView, { inner, to }: Pick<Box, 'inner' | 'to'>) {
  const boxes: Box[] = [];
  for (let at = inner; at + HEAD <= to; at = boxes.at(-1)!.to) boxes.push(boxAt(view, at, at, to));
  return boxes;
}

async function boxesOfFile(read: Read, size: number) {
  const boxes: Box[] = [];
  for (let at = 0; at + HEAD <= size; at = boxes.at(-1)!.to)
    boxes.push(boxAt(viewOf(await read(at, Math.min(at + LONG_HEAD, size))), 0, at, size));
  return boxes;
}

const notNeeded = (boxes: Box[], place: keyof typeof NEEDED): Secret[] =>
  boxes
    .filter(({ name }) => !NEEDED[place].includes(name))
    .map(({ from, to }) => ({ from, to, isBox: true }));

function inside(view: DataView, box: Box, ...path: string[]): Box | undefined {
  return path.reduce<Box | undefined>(
    (within, name) => within && boxesIn(view, within).find((one) => one.name === name),
    box,
  );
}

/** Where the content of a track lies in the file: chunk by chunk, each with some samples. */
function contentOf(view: DataView, table: Box): Secret[] {
  const [sizes, runs, short, long] = ['stsz', 'stsc', 'stco', 'co64'].map((name) =>
    inside(view, table, name),
  );
  const places = short ?? long;
  if (!sizes || !runs || !places) throw new Error('The track does not say where it lies');
  const same = view.getUint32(sizes.inner + 4);
  const sizeOf = (sample: number) => same || view.getUint32(sizes.inner + 12 + 4 * sample);
  const runCount = view.getUint32(runs.inner + 4);
  const chunks = view.getUint32(places.inner + 4);
  const found: Secret[] = [];
  let sample = 0;
  let run = 0;
  for (let chunk = 0; chunk < chunks; chunk++) {
    // Chunks are counted from 1, and a run goes on until the next one begins.
    if (run + 1 < runCount && view.getUint32(runs.inner + 8 + 12 * (run + 1)) === chunk + 1) run++;
    const from = short
      ? view.getUint32(places.inner + 8 + 4 * chunk)
      : longAt(view, places.inner + 8 + 8 * chunk);
    const end = sample + view.getUint32(runs.inner + 12 + 12 * run);
    let to = from;
    for (; sample < end; sample++) to += sizeOf(sample);
    found.push({ from, to, isBox: false });
  }
  return found;
}

function readTrack(view: DataView, track: Box) {
  const media = inside(view, track, 'mdia');
  const handler = media && inside(view, media, 'hdlr');
  const info = media && inside(view, media, 'minf');
  const table = info && inside(view, info, 'stbl');
  const looks = table && inside(view, table, 'stsd');
  if (!handler || !looks) throw new Error('The track does not say what it is');
  const kind = nameAt(view, handler.inner + 8);
  const entry = looks.inner + 8;
  if (kind !== 'vide' && kind !== 'soun') return { kind, secrets: contentOf(view, table) };
  return {
    kind,
    written: nameAt(view, entry + 4),
    size: kind === 'vide' && { width: view.getUint16(entry + 32), height: view.getUint16(entry + 34) },
    secrets: [
      ...notNeeded(boxesIn(view, track), 'trak'),
      ...notNeeded(boxesIn(view, media), 'mdia'),
      ...notNeeded(boxesIn(view, info), 'minf'),
    ],
  };
}

function lengthOf(view: DataView, { inner }: Box) {
  const isLong = view.getUint8(inner) === 1;
  const unit = view.getUint32(inner + (isLong ? 20 : 12));
  const units = isLong ? longAt(view, inner + 24) : view.getUint32(inner + 16);
  return unit ? units / unit : 0;
}

/** Null for any other file, and for one that hides where all of it lies. */
export async function readFilm(read: Read, size: number): Promise<Film | null> {
  try {
    const boxes = await boxesOfFile(read, size);
    const moov = boxes.find(({ name }) => name === 'moov');
    if (!moov || moov.to - moov.from > LARGEST_MOOV) return null;
    const view = viewOf(await read(moov.from, moov.to));
    const within = boxesIn(view, { inner: moov.inner - moov.from, to: moov.to - moov.from });
    const length = within.find(({ name }) => name === 'mvhd');
    const tracks = within
      .filter(({ name }) => name === 'trak')
      .map((box) => ({ box, ...readTrack(view, box) }));
    const others = tracks.filter(({ written }) => !written);
    // In pieces, the content of a track lies all over the file.
    if (others.length && boxes.some(({ name }) => name === 'moof')) return null;
    const inMoov = [
      ...notNeeded(within, 'moov'),
      ...others.map(({ box: { from, to } }) => ({ from, to, isBox: true })),
      ...tracks.flatMap(({ written, secrets }) => (written ? secrets : [])),
    ].map(({ from, to, isBox }) => ({ from: from + moov.from, to: to + moov.from, isBox }));
    const rest = boxes.at(-1)!.to;
    const picture = tracks.find(({ size }) => size);
    if (!picture?.size) return null;
    const sounds = tracks.filter(({ kind }) => kind === 'soun');
    const soundsEverywhere = !sounds.length || sounds.some(({ written }) => written === 'mp4a');
    const brand = boxes[0].name === 'ftyp' ? nameAt(viewOf(await read(8, 12)), 0) : 'qt  ';
    return {
      isMov: brand === 'qt  ',
      playsEverywhere: /^avc[13]$/.test(picture.written) && soundsEverywhere,
      soundsEverywhere,
      ...picture.size,
      seconds: length ? lengthOf(view, length) : 0,
      secrets: [
        ...notNeeded(boxes, 'file'),
        ...inMoov,
        ...others.flatMap(({ secrets }) => secrets),
        ...(rest < size ? [{ from: rest, to: size, isBox: false }] : []),
      ].sort((a, b) => a.from - b.from),
    };
  } catch {
    return null;
  }
}

/** What stands in a secret's place. */
export function nothingFor({ from, to, isBox }: Secret) {
  const bytes = new Uint8Array(to - from);
  if (!isBox) return bytes;
  viewOf(bytes).setUint32(0, bytes.length);
  bytes.set(
    [...'free'].map((letter) => letter.charCodeAt(0)),
    4,
  );
  return bytes;
}
