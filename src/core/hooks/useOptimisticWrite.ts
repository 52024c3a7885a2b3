import { useState } from 'react';
import { isWriteOk, refusalText, type WriteResult } from '../backend/requests';
import { showToast, showUnconfirmedToast } from '../toast';

interface OptimisticChange {
  /** Changes with the same key (a row's id) run one after the other, all others in parallel. */
  key?: string;
  /** Ignores further changes while this one is being stored. For actions that can't be repeated. */
  isOnce?: boolean;
  apply: () => void;
  /** Returns whether it was stored, or the result of `callStore`. */
  write: () => PromiseLike<unknown>;
  undo: () => void;
  /** Error message, unless the backend gives a reason. Defaults to the message of the thrown error. */
  message?: string;
  /** Hint if it is unknown whether it was stored. See `showUnconfirmedToast`. */
  unconfirmedMessage?: string;
}

interface ChangeStep {
  undo: () => void;
  state: 'running' | 'stored' | 'failed';
}

/** Message of errors that the user has already seen. */
export const ALREADY_REPORTED = 'told';

/**
 * Shows that a write got no response and may have been stored, then throws an error that isn't shown again.
 */
export function throwUnconfirmed(what: string): never {
  showUnconfirmedToast(what);
  throw new Error(ALREADY_REPORTED);
}

/**
 * Applies a change at once and stores it in the background. Undoes it with a message on failure, but never
 * overwrites a newer change with the same key.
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
    unconfirmedMessage,
  }: OptimisticChange): Promise<boolean> {
    if (isOnce && queues.has(key)) return false;
    const step: ChangeStep = { undo, state: 'running' };
    steps.set(key, [...(steps.get(key) ?? []), step]);
    apply();
    const before = queues.get(key);
    const attempt = (async () => {
      await before;
      try {
        const result = await write();
        const { isStored, reason } = Object(result) as Partial<WriteResult<unknown>>;
        const isLost = 'isStored' in Object(result) && isStored === undefined;
        return { isStored: isWriteOk(result), isLost, reason, errorMessage: '' };
      } catch (error) {
        const errorMessage = error instanceof Error ? error.message : '';
        return { isStored: false, isLost: false, reason: refusalText(error), errorMessage };
      }
    })();
    queues.set(key, attempt);
    const { isStored, isLost, reason, errorMessage } = await attempt;
    if (queues.get(key) === attempt) queues.delete(key);
    step.state = isStored ? 'stored' : 'failed';
    settle(key);
    if (isStored || errorMessage === ALREADY_REPORTED) return isStored;
    if (isLost && unconfirmedMessage) showUnconfirmedToast(unconfirmedMessage);
    else showToast(reason || message || errorMessage || 'That did not work. Please try again.', 'error');
    return false;
  };
}

export const useOptimisticWrite = () => useState(createOptimisticWrite)[0];
