import { type Context, createContext, use } from 'react';

const all: Context<any>[] = [];

/** A context that stands around the whole app. */
export function createAppContext<T>(value: T) {
  const context = createContext(value);
  all.push(context);
  return context;
}

/**
 * Reads all of them. React tells a part that rests of a change only as far as the first who read it, unless
 * what lies around that part reads it too.
 */
export function useAppContexts() {
  for (const context of all) use(context);
}
