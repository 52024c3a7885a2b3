import { type ReactNode, useLayoutEffect, useState } from 'react';
import { layers } from './layers';

/** Draws its children in the overlay host, above everything that opened before. */
export function Layered({ modal = true, children }: { modal?: boolean; children: ReactNode }) {
  const [id] = useState(layers.newId);
  useLayoutEffect(() => layers.show(id, children, modal), [id, children, modal]);
  useLayoutEffect(() => () => layers.leave(id), [id]);
  return null;
}
