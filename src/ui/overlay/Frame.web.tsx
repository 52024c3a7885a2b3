import { type ComponentType, lazy, Suspense } from 'react';
import type { SheetProps } from './Sheet';

const load = () => import('./SheetFrame');
const SheetFrame = lazy<ComponentType<SheetProps>>(() =>
  load().then((module) => ({ default: module.SheetFrame })),
);

/** The first screen has no sheets: their frame, and the gestures and springs it needs, follow in idle time. */
const ahead = () => void load().catch(() => {});
if (typeof requestIdleCallback === 'function') requestIdleCallback(ahead, { timeout: 4000 });
else setTimeout(ahead, 2000);

/** What a sheet is drawn in. */
export const Frame = (props: SheetProps) => (
  <Suspense fallback={null}>
    <SheetFrame {...props} />
  </Suspense>
);
