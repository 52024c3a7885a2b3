import { useEffect, useRef } from 'react';
import { storage } from '../store/storage';

type Fields = Record<string, any>;

const isFilled = (value: unknown) => {
  if (typeof value === 'string') return value.trim() !== '';
  if (typeof value === 'number') return value !== 0;
  if (Array.isArray(value)) return value.length > 0;
  return Boolean(value) && typeof value === 'object' && Object.keys(value as object).length > 0;
};

/** Returns whether a form contains input worth saving. Switches alone don't count. */
export const hasContent = (fields: unknown): fields is Fields =>
  Boolean(fields) && typeof fields === 'object' && Object.values(fields as Fields).some(isFilled);

interface Options {
  enabled?: boolean;
  debounceMs?: number;
}

/** Saves the input of a form on this device until it is submitted. */
export function useDraft<T extends Fields>(
  key: string | null | undefined,
  getValues: () => T,
  restore: (stored: T) => void,
  { enabled = true, debounceMs = 600 }: Options = {},
) {
  'use no memo'; // `getValues` may read fields that the compiler can't see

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
    // The form was only hidden and still has its state.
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
      // The form may close before the debounce ends, so save the latest input now.
      saveNow();
    };
  }, [key, enabled]);

  const snapshot = JSON.stringify(getValues() ?? {});
  useEffect(() => {
    // A form that is cleared after submitting is ready for the next draft.
    if (isSent.current && !hasContent(JSON.parse(snapshot))) {
      isSent.current = false;
      restored.current = true;
    }
    if (!enabled || !key || !restored.current) return;
    const saveDraft = () => {
      // The form was submitted in the meantime: don't store its input again.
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
