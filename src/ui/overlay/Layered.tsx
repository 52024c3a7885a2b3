import { type ReactNode, use, useLayoutEffect, useState } from 'react';
import { layers } from './layers';
import { PageContext, useLasting } from './resting';

/**
 * Draws its children in the overlay host, above everything that opened before. A modal one takes the whole app; one
 * that covers leaves nothing of what lies below in sight.
 */
export function Layered({
  modal = true,
  covers = false,
  children,
}: {
  modal?: boolean;
  covers?: boolean;
  children: ReactNode;
}) {
  const [id] = useState(layers.newId);
  const page = use(PageContext);
  useLayoutEffect(
    () => layers.show({ id, page, node: children, modal, covers }),
    [id, page, children, modal, covers],
  );
  useLasting(true, () => () => layers.leave(id));
  return null;
}
