/*
 * Holds the tutorial progress and the open tutorial, and shares both through a context. Progress
 * is read from storage once after mounting; whatever is completed before that stays in memory and
 * is merged when the read ends. Later changes go to state and storage together. Opening a tutorial
 * first imports the table of tutorials, so a newer opening or a close can overtake it.
 */
import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { createAppContext } from '../../core/hooks/createAppContext';
import { useLatest } from '../../core/hooks/useLatest';
import { isAutomated } from '../../core/settings/isAutomated';
import { storage } from '../../core/store/storage';
import {
  AUTOMATED_PROGRESS,
  addCompleted,
  INITIAL_PROGRESS,
  parseProgress,
  type TutorialProgress,
} from './progress';
import type { Tutorial } from './tutorials';

export interface ActiveTutorial {
  tutorial: Tutorial;
  /** Index of the step that is shown first. */
  startStep: number;
}

interface TutorialState extends TutorialProgress {
  /** False until the stored progress has loaded. `completed` and `hasLaunched` aren't valid before. */
  isReady: boolean;
  /** All tutorials; empty until one was opened. Lists import them directly. */
  tutorials: readonly Tutorial[];
  activeTutorial: ActiveTutorial | null;
  /** Returns whether the tutorial was opened. */
  openTutorial: (id: string, startStep?: number) => Promise<boolean>;
  closeTutorial: () => void;
  markCompleted: (id: string) => void;
  markLaunched: () => void;
  resetAll: () => void;
  isCompleted: (id: string) => boolean;
}

const STORAGE_KEY = '@zuzez_tutorials_done_v1';

const TutorialContext = createAppContext<TutorialState | null>(null);

/** Tracks which tutorials were completed on this device, and which one is open. */
export function TutorialProvider({ children }: { children: ReactNode }) {
  const [automated] = useState(isAutomated);
  const [progress, setProgress] = useState(automated ? AUTOMATED_PROGRESS : INITIAL_PROGRESS);
  const [isReady, setReady] = useState(automated);
  const [tutorials, setTutorials] = useState<readonly Tutorial[]>([]);
  const [activeTutorial, setActiveTutorial] = useState<ActiveTutorial | null>(null);
  const startOpening = useLatest();
  // Mirrors the state for callbacks that outlive a render. Two calls of `markCompleted` before the
  // next render would otherwise both start from the old progress, and the second would drop the
  // first id.
  const latest = useRef({ progress, isReady });

  const updateProgress = (next: TutorialProgress) => {
    latest.current.progress = next;
    setProgress(next);
  };
  const markReady = () => {
    latest.current.isReady = true;
    setReady(true);
  };

  useEffect(() => {
    if (latest.current.isReady) return;
    void storage.getJson(STORAGE_KEY).then((storedValue) => {
      const { progress: early, isReady: isReset } = latest.current;
      // A reset while the read was under way has already set the final state, so the stored value
      // must not bring the old progress back.
      if (isReset) return;
      const storedProgress = parseProgress(storedValue);
      // Add the tutorials that were completed while the stored progress was loading.
      const mergedProgress =
        early === INITIAL_PROGRESS ? storedProgress : addCompleted(storedProgress, early.completed);
      if (mergedProgress !== storedProgress) void storage.setJson(STORAGE_KEY, mergedProgress);
      updateProgress(mergedProgress);
      markReady();
    });
  }, []);

  const add = (ids: string[]) => {
    const { progress: before, isReady: isRead } = latest.current;
    const next = addCompleted(before, ids);
    if (next === before) return;
    updateProgress(next);
    // Before the read ends, a write would replace stored progress that isn't known yet. The merge
    // writes it instead.
    if (isRead) void storage.setJson(STORAGE_KEY, next);
  };

  const openTutorial = async (id: string, startStep = 0) => {
    const isLatest = startOpening();
    // A failed import counts as an empty table, so the caller gets false instead of an error.
    const table = await import('./tutorials').then(
      ({ TUTORIALS }) => TUTORIALS,
      () => [],
    );
    const tutorial = table.find((entry) => entry.id === id);
    if (!tutorial || !isLatest()) return false;
    setTutorials(table);
    setActiveTutorial({ tutorial, startStep });
    return true;
  };

  const closeTutorial = () => {
    // Starting a new turn makes `isLatest` false for an opening that is still importing, so it
    // can't appear after the close.
    startOpening();
    setActiveTutorial(null);
  };

  const resetAll = () => {
    updateProgress(INITIAL_PROGRESS);
    // Must be set even if the stored progress is still loading, because the load checks it before
    // it applies anything.
    markReady();
    void storage.remove(STORAGE_KEY);
  };

  return (
    <TutorialContext
      value={{
        ...progress,
        isReady,
        tutorials,
        activeTutorial,
        openTutorial,
        closeTutorial,
        markCompleted: (id) => add([id]),
        // An empty list still sets `hasLaunched`, and changes nothing if it was set before.
        markLaunched: () => add([]),
        resetAll,
        isCompleted: (id) => progress.completed.includes(id),
      }}
    >
      {children}
    </TutorialContext>
  );
}

export function useTutorial() {
  const state = useContext(TutorialContext);
  if (!state) throw new Error('useTutorial must be inside TutorialProvider');
  return state;
}
