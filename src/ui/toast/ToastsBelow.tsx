import { use, useEffect, useRef } from 'react';
import { View } from 'react-native';
import { layers } from '../overlay/layers';
import { PageContext } from '../overlay/resting';

interface Line {
  page: number | null;
  view: View | null;
}

const lines = new Set<Line>();

/** Stands at the end of a search field or filters: toasts drop in below it, and leave them in sight. */
export function ToastsBelow() {
  const page = use(PageContext);
  const view = useRef<View>(null);
  useEffect(() => {
    const line = { page, view: view.current };
    lines.add(line);
    return () => void lines.delete(line);
  }, [page]);
  return <View ref={view} collapsable={false} style={{ position: 'absolute', bottom: 0 }} />;
}

/** Where the lines of the page on top are in the window. */
export async function linesInSight(): Promise<number[]> {
  const top = layers.get().findLast(({ leaving }) => !leaving)?.page ?? null;
  const here = [...lines].filter(({ page }) => page === top);
  return Promise.all(
    here.map(({ view }) => new Promise<number>((found) => view?.measureInWindow((_, y) => found(y)))),
  );
}
