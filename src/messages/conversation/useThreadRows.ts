import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLatest } from '../../core/hooks/useLatest';
import { MessageManager } from '../../data/messages/messageManager';
import { ownMessages } from '../../data/messages/ownMessages';
import type { DirectMessage } from '../../data/records';
import type { LoadState } from '../../ui/ListStates';
import { outbox } from './outbox';
import { type Change, type Rows, withChanges, withNewest, withRows } from './threadRows';

const PAGE = 100;
/** More at once the backend does not give. */
const MOST = 1000;

type Next = (rows: DirectMessage[]) => DirectMessage[];

interface Heard {
  /** A new message of the partner, on this device for the first time. */
  onArrival: () => void;
  /** One's own, stored just now from here. */
  onStored: (message: DirectMessage) => void;
}

/** What two people have written to each other and the backend has: read, live, and caught up with after a gap. */
export function useThreadRows(userId: string, partnerId: string, { onArrival, onStored }: Heard) {
  const [held, setHeld] = useState<Rows>({ rows: [], hasOlder: false });
  const [state, setState] = useState<LoadState>('loading');
  const start = useLatest();
  /** What was heard while an answer is on its way: it may not know of it. */
  const heard = useRef<Next[] | null>(null);
  const isReadingOlder = useRef(false);

  const change = (next: Next) => {
    heard.current?.push(next);
    setHeld((now) => {
      const rows = next(now.rows);
      return rows === now.rows ? now : { ...now, rows };
    });
  };
  const add = (messages: DirectMessage[]) => change((rows) => withRows(rows, messages));
  const lay = (changes: Change[]) => change((rows) => withChanges(rows, changes));

  const load = async () => {
    const isLatest = start();
    const asked = Math.min(Math.max(held.rows.length, PAGE), MOST);
    heard.current = [];
    const page = await MessageManager.fetchThread(userId, partnerId, asked);
    if (!isLatest()) return;
    const meanwhile = heard.current;
    heard.current = null;
    setState(page ? 'ready' : 'error');
    if (!page) return;
    setHeld((now) => {
      const read = withNewest(now, page, asked);
      return { ...read, rows: meanwhile.reduce((rows, next) => next(rows), read.rows) };
    });
  };

  const loadOlder = async () => {
    const [oldest] = held.rows;
    if (!oldest || !held.hasOlder || isReadingOlder.current) return;
    isReadingOlder.current = true;
    const page = await MessageManager.fetchThread(userId, partnerId, PAGE, oldest);
    isReadingOlder.current = false;
    if (!page) return;
    setHeld(({ rows, hasOlder }) =>
      // After a gap the list may begin elsewhere by now.
      rows[0]?.id === oldest.id
        ? { rows: withRows(rows, page), hasOlder: page.length === PAGE }
        : { rows, hasOlder },
    );
  };

  // With all that came live since it was read.
  useEffect(() => {
    if (state === 'ready') void MessageManager.keepThread(userId, partnerId, held.rows);
  }, [userId, partnerId, state, held.rows]);

  const begin = useEffectEvent(async () => {
    void load();
    const kept = await MessageManager.keptThread(userId, partnerId);
    if (kept?.length) setHeld((now) => (now.rows.length ? now : { ...now, rows: kept }));
  });
  const hear = useEffectEvent((row: Change, isNew: boolean) => {
    if (!isNew) return lay([row]);
    const isTheirs = row.sender_id === partnerId;
    if (!isTheirs && row.recipient_id !== partnerId) return;
    const isKnown = held.rows.some(({ id }) => id === row.id);
    add([row as DirectMessage]);
    if (isTheirs && !isKnown) onArrival();
  });
  const renew = useEffectEvent(() => void load());
  const take = useEffectEvent((message: DirectMessage) => {
    if (message.recipient_id !== partnerId) return;
    add([message]);
    onStored(message);
  });
  useEffect(() => {
    void begin();
    const ends = [
      ownMessages.watch(userId, {
        onRow: (row, isNew) => hear(row, isNew),
        onReturn: () => renew(),
      }),
      outbox.onStored((message) => take(message)),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [userId, partnerId]);

  return {
    ...held,
    state,
    add,
    lay,
    loadOlder: () => void loadOlder(),
    reload() {
      setState('loading');
      void load();
    },
  };
}
