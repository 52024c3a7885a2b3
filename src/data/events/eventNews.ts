import { openPrivateChannel } from '../kit/privateChannel';

/** What the database tells the open pages of an event about. */
export type NewsKind =
  | 'reactions'
  | 'crowd'
  | 'updates'
  | 'echoes'
  | 'ratings'
  | 'requests'
  | 'gallery'
  | 'presence'
  | 'places'
  | 'guests';

export interface NewsReader {
  kind: NewsKind;
  /** Called at once, and again when it has been quiet for a moment: at most once a second. */
  read: () => void;
}

const SECOND = 1000;
/** The database tells of one kind at most once a second: what came in between is read when it is quiet again. */
const QUIET_MS = 1200;
/** A full house doesn't ask in the same moment. */
const SPREAD_MS = 500;

interface Line {
  readers: Set<NewsReader>;
  /** When a kind was read last, and the reading that is still to come. */
  due: Map<NewsKind, { at: number; timer?: ReturnType<typeof setTimeout> }>;
  close: () => void;
}
const lines = new Map<string, Line>();

function hear(line: Line, kind: NewsKind) {
  const last = line.due.get(kind);
  clearTimeout(last?.timer);
  const read = () => {
    const due = { at: Date.now() };
    line.due.set(kind, due);
    for (const reader of [...line.readers]) if (reader.kind === kind) reader.read();
    return due;
  };
  const due: { at: number; timer?: ReturnType<typeof setTimeout> } =
    last && Date.now() - last.at < SECOND ? last : read();
  due.timer = setTimeout(read, QUIET_MS + Math.random() * SPREAD_MS);
}

/** Something else told of a change, as a count that has moved: it is read no oftener for that. */
export function hearEventNews(eventId: string, kind: NewsKind) {
  const line = lines.get(eventId);
  if (line) hear(line, kind);
}

/** One line for all who show something of the event; it closes with the last of them. */
export function watchEventNews(eventId: string, reader: NewsReader) {
  let line = lines.get(eventId);
  if (!line) {
    const opened: Line = { readers: new Set(), due: new Map(), close: () => {} };
    line = opened;
    lines.set(eventId, opened);
    let hasJoined = false;
    opened.close = openPrivateChannel(`event:${eventId}`, {
      listen: (channel) =>
        channel.on('broadcast', { event: '*' }, ({ event }) => hear(opened, event as NewsKind)),
      onJoin() {
        // After a lost connection anything may have changed.
        if (hasJoined) for (const one of [...opened.readers]) one.read();
        hasJoined = true;
      },
    }).close;
  }
  const own = line;
  own.readers.add(reader);
  return () => {
    own.readers.delete(reader);
    if (own.readers.size) return;
    for (const { timer } of own.due.values()) clearTimeout(timer);
    own.close();
    if (lines.get(eventId) === own) lines.delete(eventId);
  };
}
