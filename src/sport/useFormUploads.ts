import { useRef } from 'react';
import { useUnmountSignal } from '../core/hooks/useUnmountSignal';

/** The uploads of a form: "Save" waits for them, and closing the form aborts them. */
export function useFormUploads() {
  const createUnmountSignal = useUnmountSignal();
  const runningUploads = useRef(new Set<Promise<boolean>>());
  return {
    /** `upload` resolves to whether the form has the picture now. */
    async add(upload: (signal: AbortSignal) => Promise<boolean>) {
      const started = upload(createUnmountSignal());
      runningUploads.current.add(started);
      await started;
      runningUploads.current.delete(started);
    },
    /** Resolves when no upload is running, to false if one of them failed. */
    finish: async () => (await Promise.all(runningUploads.current)).every(Boolean),
  };
}

export type FormUploads = ReturnType<typeof useFormUploads>;
