import { use, useEffect, useRef } from 'react';
import { View, type ViewInstance } from 'react-native';
import { SPACING } from '../../theme';
import { layers } from '../overlay/layers';
import { PageContext } from '../overlay/resting';
import type { Strip } from './freePlace';

interface Head {
  page: number | null;
  view: ViewInstance | null;
}

const heads = new Set<Head>();

/** Marks what it stands in, a search field, filters or tabs: toasts drop in below it, and leave it in reach. */
export function ToastsBelow({ height }: { height?: number }) {
  const page = use(PageContext);
  const view = useRef<ViewInstance>(null);
  useEffect(() => {
    const head = { page, view: view.current };
    heads.add(head);
    return () => void heads.delete(head);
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

/** Where the marked parts of the page on top are in the window. */
export async function headsInSight(): Promise<Strip[]> {
  const top = layers.get().findLast(({ leaving }) => !leaving)?.page ?? null;
  const here = [...heads].filter(({ page }) => page === top);
  return Promise.all(
    here.map(
      ({ view }) =>
        new Promise<Strip>((found) =>
          view?.measureInWindow((_x, y, _width, height) => found({ from: y, to: y + height + SPACING.xs })),
        ),
    ),
  );
}
