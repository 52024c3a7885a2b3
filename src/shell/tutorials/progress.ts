export interface Progress {
  /** The tutorials that were finished or skipped, in that order. */
  completed: string[];
  /** The welcome was offered, or any tutorial finished. */
  hasLaunched: boolean;
}

export const INITIAL_PROGRESS: Progress = { completed: [], hasLaunched: false };

/** What an automated browser starts with: nothing opens over the page by itself. */
export const AUTOMATED_PROGRESS: Progress = { completed: ['welcome'], hasLaunched: true };

/** The stored record, whatever an older or damaged one holds. */
export function parseProgress(storedValue: any): Progress {
  const { completed, hasLaunched } = storedValue ?? {};
  return {
    completed: Array.isArray(completed) ? completed.filter((id) => typeof id === 'string') : [],
    hasLaunched: hasLaunched === true,
  };
}

/** Answers the same record when it says so already. */
export function addCompleted(progress: Progress, ids: string[]): Progress {
  const completed = [...new Set([...progress.completed, ...ids])];
  const isKnown = completed.length === progress.completed.length;
  return isKnown && progress.hasLaunched ? progress : { completed, hasLaunched: true };
}
