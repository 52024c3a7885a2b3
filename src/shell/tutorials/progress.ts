export interface TutorialProgress {
  /** Tutorials that were finished or skipped, in that order. */
  completed: string[];
  /** The welcome tutorial was offered, or any tutorial was finished. */
  hasLaunched: boolean;
}

export const INITIAL_PROGRESS: TutorialProgress = { completed: [], hasLaunched: false };

/** For automated browsers, in which nothing opens by itself. */
export const AUTOMATED_PROGRESS: TutorialProgress = { completed: ['welcome'], hasLaunched: true };

/** Parses the stored progress. Accepts values from older versions, and damaged ones. */
export function parseProgress(storedValue: any): TutorialProgress {
  const { completed, hasLaunched } = storedValue ?? {};
  return {
    completed: Array.isArray(completed) ? completed.filter((id) => typeof id === 'string') : [],
    hasLaunched: hasLaunched === true,
  };
}

/** Adds finished tutorials. Returns the same object if nothing changes. */
export function addCompleted(progress: TutorialProgress, ids: string[]): TutorialProgress {
  const completed = [...new Set([...progress.completed, ...ids])];
  const isKnown = completed.length === progress.completed.length;
  return isKnown && progress.hasLaunched ? progress : { completed, hasLaunched: true };
}
