import { useLayoutEffect, useRef, useState } from 'react';

type Handlers = Record<string, (...given: any[]) => any>;

/**
 * The same functions for as long as the component stands, each doing what its newest version does: what
 * receives them is not drawn again for their sake. Not to be called while drawing.
 */
export function useStableHandlers<T extends object>(handlers: T): T {
  const latest = useRef(handlers as Handlers);
  useLayoutEffect(() => {
    latest.current = handlers as Handlers;
  });
  const [stableHandlers] = useState(
    () =>
      Object.fromEntries(
        Object.keys(handlers).map((name) => [name, (...args: any[]) => latest.current[name](...args)]),
      ) as T,
  );
  return stableHandlers;
}
