import { useEffect, useRef, useState } from 'react';
import { Dimensions, type ViewInstance } from 'react-native';

const DEFAULT_MARGIN = 600;
const CHECK_INTERVAL_MS = 250;

type WatchedView = { view: ViewInstance | null; margin: number; inList: boolean; onNear: () => void };
const watchedViews = new Set<WatchedView>();
let timer: ReturnType<typeof setInterval> | undefined;

/** One clock for everything that waits; it stops when nothing does. */
function checkViews() {
  const { height, width } = Dimensions.get('window');
  for (const watched of watchedViews) {
    watched.view?.measureInWindow((x, y, viewWidth, viewHeight) => {
      // So far inside the screen, and not beside it in a strip.
      if (watched.margin < 0 && (x >= width || x + viewWidth <= 0)) return;
      // What lies above was passed already: it would push down what is read once it came back.
      const isPassed = watched.inList && viewHeight > 0 && y + viewHeight <= 0;
      if (
        watchedViews.has(watched) &&
        y < height + watched.margin &&
        (isPassed || y + viewHeight > -watched.margin)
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
 * Turns true once the view comes near the screen, and stays so; in a list also when it was passed unseen. Less than 0 ahead: once
 * it stands that far inside the screen.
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
  return { ref, near: isNear };
}
