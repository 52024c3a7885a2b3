export interface Progress {
  /** Tutorials that were finished or skipped, in that order. */
  completed: string[];
  /** The welcome tutorial was offered, or any tutorial was finished. */
  hasLaunched: boolean;
}

export const INITIAL_PROGRESS: Progress = { completed: [], hasLaunched: false };

/** For automated browsers, in which nothing opens by itself. */
export const AUTOMATED_PROGRESS: Progress = { completed: ['welcome'], hasLaunched: true };

/** Accepts stored progress from older versions, and damaged values. */
export function parseProgress(storedValue: any): Progress {
  const { completed, hasLaunched } = storedValue ?? {};
  return {
    completed: Array.isArray(completed) ? completed.filter((id) => typeof id === 'string') : [],
    hasLaunched: hasLaunched === true,
  };
}

/** Returns the same object if nothing changes. */
export function addCompleted(progress: Progress, ids: string[]): Progress {
  const completed = [...new Set([...progress.completed, ...ids])];
  const isKnown = completed.length === progress.completed.length;
  return isKnown && progress.hasLaunched ? progress : { completed, hasLaunched: true };
}
