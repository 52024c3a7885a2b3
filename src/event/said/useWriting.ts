import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { newId } from '../../core/text/ids';

/** What is answered, and the name of whoever said it. */
export interface Answered {
  id: string;
  name: string;
}

/** Something the viewer wrote here. It stands in the list from the first moment. */
export interface Written {
  id: string;
  text: string;
  to: Answered | null;
  created_at: string;
  state: 'waiting' | 'stored' | 'failed';
}

interface Writing {
  text: string;
  to: Answered | null;
  /** The id of what came back and stands in the field unchanged: it may have arrived after all, and is stored once. */
  id: string;
  written: Written[];
}

interface WritingOptions {
  /** Where on this device it is kept until it is stored; nowhere for guests. */
  draft: string | null;
  /** Answers whether it is stored, and tells the user if not. */
  send: (one: Written) => Promise<boolean>;
}

const NOTHING: Writing = { text: '', to: null, id: '', written: [] };

/**
 * A field for short public words. What could not be stored goes back into it, or waits in the list when something
 * new was typed meanwhile. What was on its way when the app ended goes out by itself.
 */
export function useWriting({ draft, send }: WritingOptions) {
  const [{ text, to, id, written }, set] = useState(NOTHING);
  const [, startPosting, endPosting] = useBusy();
  const isSending = written.some(({ state }) => state === 'waiting');

  const mark = (one: Written, state: Written['state']) => (now: Writing) => ({
    ...now,
    written: now.written.map((other) => (other.id === one.id ? { ...one, state } : other)),
  });

  const attempt = async (one: Written) => {
    const isStored = await send(one);
    set((now) =>
      isStored || now.text.trim()
        ? mark(one, isStored ? 'stored' : 'failed')(now)
        : {
            text: one.text,
            to: one.to,
            id: one.id,
            written: now.written.filter((other) => other.id !== one.id),
          },
    );
  };

  useDraft(
    draft,
    () => ({
      text,
      to: text ? to : null,
      id: text && id,
      written: written.filter(({ state }) => state !== 'stored'),
    }),
    (kept: Writing) => {
      const waiting = (kept.written ?? []).map((one) => ({ ...one, state: 'waiting' as const }));
      set((now) => ({ ...NOTHING, ...kept, ...(now.text && now), written: [...waiting, ...now.written] }));
      for (const one of waiting) void attempt(one);
    },
  );

  return {
    text,
    to,
    written,
    isSending,
    type: (next: string) => set((now) => ({ ...now, text: next, id: '' })),
    answer: (next: Answered | null) => set((now) => ({ ...now, to: next, id: '' })),
    post() {
      const body = text.trim();
      if (!body || isSending || !startPosting()) return;
      const one: Written = {
        id: id || newId(),
        text: body,
        to: to || null,
        created_at: new Date().toISOString(),
        state: 'waiting',
      };
      set((now) => ({ ...NOTHING, written: [...now.written, one] }));
      void attempt(one).finally(endPosting);
    },
    /** It was deleted. */
    forget: (gone: string) =>
      set((now) => ({ ...now, written: now.written.filter((one) => one.id !== gone) })),
    retry(one: Written) {
      set(mark(one, 'waiting'));
      void attempt(one);
    },
  };
}
