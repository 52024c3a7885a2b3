import { use, useEffect, useRef } from 'react';
import { View, type ViewInstance } from 'react-native';
import { SPACING } from '../../theme';
import { layers } from '../overlay/layers';
import { PageIdContext } from '../overlay/suspendedPages';
import type { VerticalRange } from './toastPosition';

interface Obstacle {
  page: number | null;
  view: ViewInstance | null;
}

const obstacles = new Set<Obstacle>();

/** Marks its parent, such as a search field or tabs, so that toasts appear below it. */
export function ToastObstacle({ height }: { height?: number }) {
  const page = use(PageIdContext);
  const view = useRef<ViewInstance>(null);
  useEffect(() => {
    const obstacle = { page, view: view.current };
    obstacles.add(obstacle);
    return () => void obstacles.delete(obstacle);
  }, [page]);
  return (
    <View
      ref={view}
      collapsable={false}
      pointerEvents="none"
      style={{ position: 'absolute', top: 0, left: 0, right: 0, ...(height ? { height } : { bottom: 0 }) }}
    />
  );
}

/** Returns the vertical ranges that the obstacles on the top page take up in the window. */
export async function measureObstacles(): Promise<VerticalRange[]> {
  const top = layers.get().findLast(({ leaving }) => !leaving)?.page ?? null;
  const visibleObstacles = [...obstacles].filter(({ page }) => page === top);
  return Promise.all(
    visibleObstacles.map(
      ({ view }) =>
        new Promise<VerticalRange>((resolve) =>
          view?.measureInWindow((_x, y, _width, height) => resolve({ from: y, to: y + height + SPACING.xs })),
        ),
    ),
  );
}
