import { useEffect, useRef, useState } from 'react';
import { Dimensions, type ViewInstance } from 'react-native';

const DEFAULT_MARGIN = 600;
const CHECK_INTERVAL_MS = 250;

type WatchedView = { view: ViewInstance | null; margin: number; inList: boolean; onNear: () => void };
const watchedViews = new Set<WatchedView>();
let timer: ReturnType<typeof setInterval> | undefined;

/** Calls `onNear` for all watched views that are near the viewport. One timer is shared by all views. */
function checkViews() {
  const { height, width } = Dimensions.get('window');
  for (const watched of watchedViews) {
    watched.view?.measureInWindow((x, y, viewWidth, viewHeight) => {
      // With a negative margin, ignore views that are scrolled out horizontally.
      if (watched.margin < 0 && (x >= width || x + viewWidth <= 0)) return;
      // Mount views that were scrolled past quickly right away: mounting them later would shift the visible
      // content.
      const isScrolledPast = watched.inList && viewHeight > 0 && y + viewHeight <= 0;
      if (
        watchedViews.has(watched) &&
        y < height + watched.margin &&
        (isScrolledPast || y + viewHeight > -watched.margin)
      )
        watched.onNear();
    });
  }
}

function watchView(watched: WatchedView) {
  watchedViews.add(watched);
  timer ??= setInterval(checkViews, CHECK_INTERVAL_MS);
  return () => {
    watchedViews.delete(watched);
    if (watchedViews.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/**
 * Returns true once the view is near the viewport. With `inList`, also after it was scrolled past. A negative
 * `margin` requires it to be that far inside.
 */
export function useIsNearViewport(margin = DEFAULT_MARGIN, inList = false) {
  const ref = useRef<ViewInstance>(null);
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    if (isNear) return;
    return watchView({
      get view() {
        return ref.current;
      },
      margin,
      inList,
      onNear: () => setIsNear(true),
    });
  }, [isNear, margin, inList]);
  return { ref, isNear };
}
