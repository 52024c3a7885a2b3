import { useRef } from 'react';
import { useUnmountSignal } from '../core/hooks/useUnmountSignal';

/** Tracks the uploads of a form: "Save" waits for them, and closing the form aborts them. */
export function useFormUploads() {
  const createUnmountSignal = useUnmountSignal();
  const runningUploads = useRef(new Set<Promise<boolean>>());
  return {
    /** Starts an upload. `upload` resolves to whether the form has the picture now. */
    async add(upload: (signal: AbortSignal) => Promise<boolean>) {
      const started = upload(createUnmountSignal());
      runningUploads.current.add(started);
      await started;
      runningUploads.current.delete(started);
    },
    /** Waits for all running uploads. Resolves to false if one of them failed. */
    finish: async () => (await Promise.all(runningUploads.current)).every(Boolean),
  };
}

export type FormUploads = ReturnType<typeof useFormUploads>;
