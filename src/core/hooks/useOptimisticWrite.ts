import { useState } from 'react';
import { isWriteOk, refusalText } from '../backend/requests';
import { showToast, showUnconfirmedToast } from '../toast';

interface OptimisticChange {
  /** Changes of one thing (a row's id) follow each other; others run beside them. */
  key?: string;
  /** What cannot be done twice: a second tap while it is stored does nothing. */
  isOnce?: boolean;
  apply: () => void;
  write: () => PromiseLike<unknown>;
  undo: () => void;
  /** What the user is told when it failed, unless the backend says why; without one, what the write itself raised. */
  message?: string;
}

interface ChangeStep {
  undo: () => void;
  state: 'running' | 'stored' | 'failed';
}

/** Raised by a write that says itself what becomes of it. */
export const ALREADY_REPORTED = 'told';

/** Ends a write that got no answer: whether it is stored isn't known. */
export function throwUnconfirmed(what: string): never {
  showUnconfirmedToast(what);
  throw new Error(ALREADY_REPORTED);
}

/**
 * Shows a change at once, stores it behind, and takes it back with a message when that fails.
 * A newer change of the same thing is never overwritten by the failure of an older one.
 */
export function createOptimisticWrite() {
  const steps = new Map<string, ChangeStep[]>();
  const queues = new Map<string, Promise<unknown>>();

  const settle = (key: string) => {
    const list = steps.get(key) ?? [];
    while (list.at(-1)?.state === 'failed') list.pop()?.undo();
    if (list.at(-1)?.state === 'stored') list.length = 0;
    if (list.length === 0) steps.delete(key);
  };

  return async function change({
    key = '',
    isOnce,
    apply,
    write,
    undo,
    message,
  }: OptimisticChange): Promise<boolean> {
    if (isOnce && queues.has(key)) return false;
    const step: ChangeStep = { undo, state: 'running' };
    steps.set(key, [...(steps.get(key) ?? []), step]);
    apply();
    const before = queues.get(key);
    const attempt = (async () => {
      await before;
      try {
        return { stored: isWriteOk(await write()), raised: '', refusal: null };
      } catch (error) {
        const errorMessage = error instanceof Error ? error.message : '';
        return { stored: false, raised: errorMessage, refusal: refusalText(error) };
      }
    })();
    queues.set(key, attempt);
    const { stored: isStored, raised: errorMessage, refusal } = await attempt;
    if (queues.get(key) === attempt) queues.delete(key);
    step.state = isStored ? 'stored' : 'failed';
    settle(key);
    if (!isStored && errorMessage !== ALREADY_REPORTED)
      showToast(refusal || message || errorMessage || 'That did not work. Please try again.', 'error');
    return isStored;
  };
}

export const useOptimisticWrite = () => useState(createOptimisticWrite)[0];
