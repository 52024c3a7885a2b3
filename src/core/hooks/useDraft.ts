import { useEffect, useRef } from 'react';
import { storage } from '../store/storage';

type Fields = Record<string, any>;

const isFilled = (value: unknown) => {
  if (typeof value === 'string') return value.trim() !== '';
  if (typeof value === 'number') return value !== 0;
  if (Array.isArray(value)) return value.length > 0;
  return Boolean(value) && typeof value === 'object' && Object.keys(value as object).length > 0;
};

/** Whether a form holds anything worth keeping; switches alone are not. */
export const hasContent = (fields: unknown): fields is Fields =>
  Boolean(fields) && typeof fields === 'object' && Object.values(fields as Fields).some(isFilled);

interface Options {
  enabled?: boolean;
  debounceMs?: number;
}

/** Keeps what is typed into a form on this device until it is sent. */
export function useDraft<T extends Fields>(
  key: string | null | undefined,
  getValues: () => T,
  restore: (stored: T) => void,
  { enabled = true, debounceMs = 600 }: Options = {},
) {
  'use no memo'; // getValues may read fields that the compiler cannot see

  const latestRestore = useRef(restore);
  const restored = useRef(false);
  const isSent = useRef(false);
  const restoredKey = useRef<string | null>(null);
  const save = useRef<(() => void) | null>(null);
  useEffect(() => {
    latestRestore.current = restore;
  });

  useEffect(() => {
    const saveNow = () => save.current?.();
    // Back from where it was hidden: the form still stands as it was left.
    if (enabled && key && restored.current && restoredKey.current === key) return saveNow;
    restored.current = false;
    isSent.current = false;
    if (!enabled || !key) return;
    restoredKey.current = key;
    let open = true;
    void storage.getJson<T>(key).then((draft) => {
      if (!open) return;
      if (hasContent(draft)) latestRestore.current(draft);
      restored.current = true;
    });
    return () => {
      open = false;
      // The form is left within the wait: what was typed last counts too.
      saveNow();
    };
  }, [key, enabled]);

  const snapshot = JSON.stringify(getValues() ?? {});
  useEffect(() => {
    // A form that was emptied after it was sent is there for the next word.
    if (isSent.current && !hasContent(JSON.parse(snapshot))) {
      isSent.current = false;
      restored.current = true;
    }
    if (!enabled || !key || !restored.current) return;
    const saveDraft = () => {
      // Sent in the meantime: nothing of it comes back.
      if (save.current !== saveDraft) return;
      save.current = null;
      void (hasContent(JSON.parse(snapshot)) ? storage.set(key, snapshot) : storage.remove(key));
    };
    save.current = saveDraft;
    const timer = setTimeout(saveDraft, debounceMs);
    return () => clearTimeout(timer);
  }, [snapshot, key, enabled, debounceMs]);

  return {
    clearDraft() {
      restored.current = false;
      isSent.current = true;
      save.current = null;
      if (key) void storage.remove(key);
    },
  };
}
