import { useRef } from 'react';
import { useWhileOpen } from '../core/hooks/useWhileOpen';

/** The uploads of a form: "Save" waits for them, and closing the form aborts them. */
export function useUploads() {
  const whileOpen = useWhileOpen();
  const running = useRef(new Set<Promise<boolean>>());
  return {
    /** `upload` resolves to whether the form has the picture now. */
    async add(upload: (signal: AbortSignal) => Promise<boolean>) {
      const started = upload(whileOpen());
      running.current.add(started);
      await started;
      running.current.delete(started);
    },
    /** Resolves when no upload is running, to false if one of them failed. */
    finish: async () => (await Promise.all(running.current)).every(Boolean),
  };
}

export type Uploads = ReturnType<typeof useUploads>;
