import { type Context, createContext, use } from 'react';

const all: Context<any>[] = [];

/** Creates a context whose provider surrounds the whole app. */
export function createAppContext<T>(value: T) {
  const context = createContext(value);
  all.push(context);
  return context;
}

/**
 * Subscribes to all app contexts. React passes a context change into a suspended tree only up to its first
 * consumer, unless a component outside reads the context too.
 */
export function useAppContexts() {
  for (const context of all) use(context);
}
