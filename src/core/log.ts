import { maskSecrets, messageOf } from './text/mask';

type Reporter = (error: Error, tag: string) => void;

let reporter: Reporter | null = null;

/** Registers a crash reporting service that receives all logged errors; null removes it. */
export function setReporter(next: Reporter | null = null) {
  reporter = next;
}

export const log = {
  error(tag: string, error: unknown) {
    const message = messageOf(error);
    console.error(`[${tag}] ${maskSecrets(message)}`);
    try {
      reporter?.(error instanceof Error ? error : new Error(message), tag);
    } catch {}
  },
  warn(_tag: string, _message?: unknown) {},
  info(_tag: string, _message?: unknown) {},
};
