import { useLayoutEffect, useRef, useState } from 'react';

type Handlers = Record<string, (...args: any[]) => any>;

/**
 * Returns functions that never change but always call the latest handlers, so that children don't re-render.
 * Don't call them during render.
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
