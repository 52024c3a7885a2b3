import { whenAwake } from '../../device/awake';
import { openPrivateChannel } from './privateChannel';

/** What the database tells the open pages: what it is now, or nothing where each page reads for itself. */
interface Told {
  /** Runs on by one with each piece of news of a kind. */
  number: number;
  news: unknown;
}

export interface NewsReader {
  kind: string;
  /** Reads anew: what each page sees for itself, and what has gone by. */
  read: () => void;
  /** Takes over what was told, without a request; false where only reading helps. `isNext`: nothing went by before it. */
  take?: (news: any, isNext: boolean) => boolean;
  /** Within how long it reads what it was told of; at once, if nothing is said. */
  patience?: () => number;
}

/** What is told may have been counted that long before it arrives. */
export const ON_ITS_WAY_MS = 300;
/** A full house doesn't ask in the same moment. */
const SPREAD_MS = 500;
/** News come some time after the change: whoever listens by then has missed none since they read. */
const LATE_MS = 2000;
/** The kind that stands for all others: what was out of sight is back. */
const EVERYTHING = 'all';

interface Line {
  readers: Map<NewsReader, { since: number; timer?: ReturnType<typeof setTimeout> }>;
  /** Of each kind, the last one. */
  numbers: Map<string, number>;
  close: () => void;
}
const lines = new Map<string, Line>();

function readSoon({ readers }: Line, reader: NewsReader, patience = 0) {
  const own = readers.get(reader);
  if (!own || own.timer) return;
  own.timer = setTimeout(() => {
    own.timer = undefined;
    reader.read();
  }, Math.random() * Math.max(SPREAD_MS, patience));
}

function hear(line: Line, kind: string, { number, news }: Told) {
  const last = line.numbers.get(kind);
  line.numbers.set(kind, number);
  const isNext = last === undefined || number === last + 1;
  for (const reader of [...line.readers.keys()]) {
    if (reader.kind !== kind) continue;
    if (!news || !reader.take?.(news, isNext)) readSoon(line, reader, reader.patience?.());
  }
}

function open(topic: string): Line {
  const line: Line = { readers: new Map(), numbers: new Map(), close: () => {} };
  let hasJoined = false;
  const missed = () => {
    line.numbers.clear();
    for (const reader of line.readers.keys()) readSoon(line, reader, reader.patience?.());
  };
  const { close } = openPrivateChannel(topic, {
    listen: (channel) =>
      channel.on('broadcast', { event: 'news' }, ({ payload }) => {
        if (EVERYTHING in payload) return missed();
        for (const [kind, told] of Object.entries(payload as Record<string, Told>)) hear(line, kind, told);
      }),
    onJoin() {
      // After a lost connection anything may have changed.
      if (hasJoined) return missed();
      hasJoined = true;
      for (const [reader, { since }] of line.readers)
        if (Date.now() - since > LATE_MS) readSoon(line, reader);
    },
  });
  const endSleep = whenAwake(missed);
  line.close = () => {
    endSleep();
    close();
  };
  return line;
}

/** Has everybody who shows something of this kind read it anew: the news of it don't say whose doing it was. */
export function renewNews(topic: string, kind: string) {
  const line = lines.get(topic);
  for (const reader of line?.readers.keys() ?? []) if (line && reader.kind === kind) readSoon(line, reader);
}

/** One line for all who show something of the topic; it closes with the last of them. */
export function watchNews(topic: string, reader: NewsReader) {
  const line = lines.get(topic) ?? open(topic);
  lines.set(topic, line);
  line.readers.set(reader, { since: Date.now() });
  return () => {
    clearTimeout(line.readers.get(reader)?.timer);
    line.readers.delete(reader);
    if (line.readers.size) return;
    line.close();
    if (lines.get(topic) === line) lines.delete(topic);
  };
}
