import { createContext, use, useLayoutEffect, useState } from 'react';

/** If no section finishes loading for this long, stop waiting for the others. */
const REVEAL_TIMEOUT_MS = 5000;

/**
 * Tracks the sections of a page that are still loading. Their positions are strings that sort from top to
 * bottom.
 */
function createPendingSections() {
  const pending = new Set<{ position: string }>();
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
    isAbove: (position: string) => [...pending].some((section) => section.position < position),
    begin(position: string) {
      const section = { position };
      pending.add(section);
      restartTimeout();
      return () => {
        if (!pending.delete(section)) return;
        restartTimeout();
        // A section whose code has just loaded starts reading its data in the same tick.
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
  pendingSections: ReturnType<typeof createPendingSections>;
  position: string;
  /** Returns the step of a child section by its index from the top. */
  childAt: (index: number) => RevealStep;
}

function createRevealStep(pendingSections: RevealStep['pendingSections'], position = ''): RevealStep {
  const children: RevealStep[] = [];
  const childAt = (index: number) => {
    children[index] ??= createRevealStep(pendingSections, position + String.fromCharCode(0x100 + index));
    return children[index];
  };
  return { pendingSections, position, childAt };
}

/** Null if sections appear as soon as they have loaded. */
export const RevealOrderContext = createContext<RevealStep | null>(null);

/** Creates the reveal order of a page; see `useIsRevealed`. */
export const usePageRevealOrder = () => useState(() => createRevealStep(createPendingSections()))[0];

/** Marks this section as loading, so that the sections below wait for it. */
export function usePendingSection(isPending: boolean) {
  const { pendingSections, position } = use(RevealOrderContext) ?? {};
  useLayoutEffect(
    () => (isPending && position !== undefined ? pendingSections?.begin(position) : undefined),
    [isPending, pendingSections, position],
  );
}

/**
 * Returns whether a section may appear: once all sections above it have loaded, so that none of them shifts
 * it under the user's finger. It stays visible afterwards.
 */
export function useIsRevealed(step: RevealStep | null) {
  const [isRevealed, setRevealed] = useState(false);
  const { pendingSections, position = '' } = step ?? {};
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
