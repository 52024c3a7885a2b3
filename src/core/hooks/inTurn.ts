import { createContext, use, useLayoutEffect, useState } from 'react';

/** Nothing more of the page has come for so long: what is still being read holds up nothing any more. */
const PATIENCE_MS = 5000;

/** What is being read on a page, by its place there: places further down compare as greater. */
function createReadings() {
  const places = new Set<{ place: string }>();
  const watchers = new Set<() => void>();
  const tell = () => {
    for (const look of [...watchers]) look();
  };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    clearTimeout(timer);
    if (!places.size) return;
    timer = setTimeout(() => {
      places.clear();
      tell();
    }, PATIENCE_MS);
  };
  return {
    isAbove: (place: string) => [...places].some((one) => one.place < place),
    begin(place: string) {
      const one = { place };
      places.add(one);
      wait();
      return () => {
        if (!places.delete(one)) return;
        wait();
        // A section whose code has come begins to read in the same moment.
        queueMicrotask(tell);
      };
    },
    watch(look: () => void) {
      watchers.add(look);
      return () => void watchers.delete(look);
    },
  };
}

interface Turn {
  readings: ReturnType<typeof createReadings>;
  place: string;
  /** Of what stands within, from top to bottom. */
  part: (at: number) => Turn;
}

function createTurn(readings: Turn['readings'], place = ''): Turn {
  const parts: Turn[] = [];
  const part = (at: number) => {
    parts[at] ??= createTurn(readings, place + String.fromCharCode(0x100 + at));
    return parts[at];
  };
  return { readings, place, part };
}

/** Null where everything shows as soon as it can. */
export const TurnContext = createContext<Turn | null>(null);

/** For a page from top to bottom; see `useTurn`. */
export const usePageTurn = () => useState(() => createTurn(createReadings()))[0];

/** Says that nothing is known yet of what will stand here. */
export function useReading(isReading: boolean) {
  const { readings, place } = use(TurnContext) ?? {};
  useLayoutEffect(
    () => (isReading && place !== undefined ? readings?.begin(place) : undefined),
    [isReading, readings, place],
  );
}

/**
 * Whether a section may show: once all above it are read, for then nothing pushes it away from under a finger. Shown
 * once, it stays.
 */
export function useTurn(turn: Turn | null) {
  const [hasCome, setCome] = useState(false);
  const { readings, place = '' } = turn ?? {};
  useLayoutEffect(() => {
    if (hasCome || !readings) return;
    const look = () => {
      if (!readings.isAbove(place)) setCome(true);
    };
    look();
    return readings.watch(look);
  }, [hasCome, readings, place]);
  return hasCome || !turn;
}
