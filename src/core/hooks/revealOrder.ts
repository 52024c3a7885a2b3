import { createContext, use, useLayoutEffect, useState } from 'react';

/** Nothing more of the page has come for so long: what is still being read holds up nothing any more. */
const REVEAL_TIMEOUT_MS = 5000;

/** What is being read on a page, by its place there: places further down compare as greater. */
function createPendingSections() {
  const pending = new Set<{ place: string }>();
  const watchers = new Set<() => void>();
  const notify = () => {
    for (const watcher of [...watchers]) watcher();
  };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const restartTimeout = () => {
    clearTimeout(timer);
    if (!pending.size) return;
    timer = setTimeout(() => {
      pending.clear();
      notify();
    }, REVEAL_TIMEOUT_MS);
  };
  return {
    isAbove: (position: string) => [...pending].some((section) => section.place < position),
    begin(position: string) {
      const section = { place: position };
      pending.add(section);
      restartTimeout();
      return () => {
        if (!pending.delete(section)) return;
        restartTimeout();
        // A section whose code has come begins to read in the same moment.
        queueMicrotask(notify);
      };
    },
    watch(watcher: () => void) {
      watchers.add(watcher);
      return () => void watchers.delete(watcher);
    },
  };
}

interface RevealStep {
  readings: ReturnType<typeof createPendingSections>;
  place: string;
  /** Of what stands within, from top to bottom. */
  part: (at: number) => RevealStep;
}

function createRevealStep(pendingSections: RevealStep['readings'], position = ''): RevealStep {
  const children: RevealStep[] = [];
  const part = (at: number) => {
    children[at] ??= createRevealStep(pendingSections, position + String.fromCharCode(0x100 + at));
    return children[at];
  };
  return { readings: pendingSections, place: position, part };
}

/** Null where everything shows as soon as it can. */
export const RevealOrderContext = createContext<RevealStep | null>(null);

/** For a page from top to bottom; see `useTurn`. */
export const usePageRevealOrder = () => useState(() => createRevealStep(createPendingSections()))[0];

/** Says that nothing is known yet of what will stand here. */
export function usePendingSection(isPending: boolean) {
  const { readings: pendingSections, place: position } = use(RevealOrderContext) ?? {};
  useLayoutEffect(
    () => (isPending && position !== undefined ? pendingSections?.begin(position) : undefined),
    [isPending, pendingSections, position],
  );
}

/**
 * Whether a section may show: once all above it are read, for then nothing pushes it away from under a finger. Shown
 * once, it stays.
 */
export function useIsRevealed(step: RevealStep | null) {
  const [isRevealed, setRevealed] = useState(false);
  const { readings: pendingSections, place: position = '' } = step ?? {};
  useLayoutEffect(() => {
    if (isRevealed || !pendingSections) return;
    const update = () => {
      if (!pendingSections.isAbove(position)) setRevealed(true);
    };
    update();
    return pendingSections.watch(update);
  }, [isRevealed, pendingSections, position]);
  return isRevealed || !step;
}
