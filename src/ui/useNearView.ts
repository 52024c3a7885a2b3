import { useEffect, useRef, useState } from 'react';
import { Dimensions, type ViewInstance } from 'react-native';

const AHEAD = 600;
const EVERY_MS = 250;

type Waiting = { view: ViewInstance | null; ahead: number; inList: boolean; arrive: () => void };
const waiting = new Set<Waiting>();
let timer: ReturnType<typeof setInterval> | undefined;

/** One clock for everything that waits; it stops when nothing does. */
function look() {
  const { height, width } = Dimensions.get('window');
  for (const one of waiting) {
    one.view?.measureInWindow((x, y, wide, tall) => {
      // So far inside the screen, and not beside it in a strip.
      if (one.ahead < 0 && (x >= width || x + wide <= 0)) return;
      // What lies above was passed already: it would push down what is read once it came back.
      const isPassed = one.inList && tall > 0 && y + tall <= 0;
      if (waiting.has(one) && y < height + one.ahead && (isPassed || y + tall > -one.ahead)) one.arrive();
    });
  }
}

function wait(one: Waiting) {
  waiting.add(one);
  timer ??= setInterval(look, EVERY_MS);
  return () => {
    waiting.delete(one);
    if (waiting.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}

/**
 * Turns true once the view comes near the screen, and stays so; in a list also when it was passed unseen. Less than 0 ahead: once
 * it stands that far inside the screen.
 */
export function useNearView(ahead = AHEAD, inList = false) {
  const ref = useRef<ViewInstance>(null);
  const [near, setNear] = useState(false);
  useEffect(() => {
    if (near) return;
    return wait({
      get view() {
        return ref.current;
      },
      ahead,
      inList,
      arrive: () => setNear(true),
    });
  }, [near, ahead, inList]);
  return { ref, near };
}
