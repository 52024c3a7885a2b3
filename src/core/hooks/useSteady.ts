import { useLayoutEffect, useRef, useState } from 'react';

type Handlers = Record<string, (...given: any[]) => any>;

/**
 * The same functions for as long as the component stands, each doing what its newest version does: what
 * receives them is not drawn again for their sake. Not to be called while drawing.
 */
export function useSteady<T extends object>(handlers: T): T {
  const newest = useRef(handlers as Handlers);
  useLayoutEffect(() => {
    newest.current = handlers as Handlers;
  });
  const [steady] = useState(
    () =>
      Object.fromEntries(
        Object.keys(handlers).map((name) => [name, (...given: any[]) => newest.current[name](...given)]),
      ) as T,
  );
  return steady;
}
