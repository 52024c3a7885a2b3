import { useState } from 'react';
import { refusalText, writeOk } from '../backend/requests';
import { tell, tellUnsure } from '../tell';

interface Change {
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

interface Step {
  undo: () => void;
  state: 'running' | 'stored' | 'failed';
}

/** Raised by a write that says itself what becomes of it. */
export const TOLD = 'told';

/** Ends a write that got no answer: whether it is stored isn't known. */
export function raiseUnsure(what: string): never {
  tellUnsure(what);
  throw new Error(TOLD);
}

/**
 * Shows a change at once, stores it behind, and takes it back with a message when that fails.
 * A newer change of the same thing is never overwritten by the failure of an older one.
 */
export function createOptimistic() {
  const steps = new Map<string, Step[]>();
  const queues = new Map<string, Promise<unknown>>();

  const settle = (key: string) => {
    const list = steps.get(key) ?? [];
    while (list.at(-1)?.state === 'failed') list.pop()?.undo();
    if (list.at(-1)?.state === 'stored') list.length = 0;
    if (list.length === 0) steps.delete(key);
  };

  return async function change({ key = '', isOnce, apply, write, undo, message }: Change): Promise<boolean> {
    if (isOnce && queues.has(key)) return false;
    const step: Step = { undo, state: 'running' };
    steps.set(key, [...(steps.get(key) ?? []), step]);
    apply();
    const before = queues.get(key);
    const attempt = (async () => {
      await before;
      try {
        return { stored: writeOk(await write()), raised: '', refusal: null };
      } catch (error) {
        const raised = error instanceof Error ? error.message : '';
        return { stored: false, raised, refusal: refusalText(error) };
      }
    })();
    queues.set(key, attempt);
    const { stored, raised, refusal } = await attempt;
    if (queues.get(key) === attempt) queues.delete(key);
    step.state = stored ? 'stored' : 'failed';
    settle(key);
    if (!stored && raised !== TOLD)
      tell(refusal || message || raised || 'That did not work. Please try again.', 'error');
    return stored;
  };
}

export const useOptimistic = () => useState(createOptimistic)[0];
