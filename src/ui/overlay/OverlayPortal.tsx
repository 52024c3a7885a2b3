import { type ReactNode, use, useLayoutEffect, useState } from 'react';
import { layers } from './layers';
import { PageIdContext, useEffectAcrossHide } from './suspendedPages';

/**
 * Draws its children in the overlay host, above everything that opened before. A modal one takes the whole app; one
 * that covers leaves nothing of what lies below in sight.
 */
export function OverlayPortal({
  modal = true,
  covers = false,
  children,
}: {
  modal?: boolean;
  covers?: boolean;
  children: ReactNode;
}) {
  const [id] = useState(layers.newId);
  const page = use(PageIdContext);
  useLayoutEffect(
    () => layers.show({ id, page, node: children, modal, covers }),
    [id, page, children, modal, covers],
  );
  useEffectAcrossHide(true, () => () => layers.leave(id));
  return null;
}
