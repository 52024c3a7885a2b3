import { type ReactNode, use, useLayoutEffect, useState } from 'react';
import { layers } from './layers';
import { PageIdContext, useEffectAcrossHide } from './suspendedPages';

/**
 * Renders its children in the overlay host, above all layers that are already open. `modal` blocks the rest
 * of the app; `covers` means that nothing below stays visible.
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
