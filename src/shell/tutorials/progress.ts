export interface Progress {
  /** The tutorials that were finished or skipped, in that order. */
  completed: string[];
  /** The welcome was offered, or any tutorial finished. */
  hasLaunched: boolean;
}

export const FIRST_RUN: Progress = { completed: [], hasLaunched: false };

/** What an automated browser starts with: nothing opens over the page by itself. */
export const AUTOMATED: Progress = { completed: ['welcome'], hasLaunched: true };

/** The stored record, whatever an older or damaged one holds. */
export function readProgress(stored: any): Progress {
  const { completed, hasLaunched } = stored ?? {};
  return {
    completed: Array.isArray(completed) ? completed.filter((id) => typeof id === 'string') : [],
    hasLaunched: hasLaunched === true,
  };
}

/** Answers the same record when it says so already. */
export function finish(progress: Progress, ids: string[]): Progress {
  const completed = [...new Set([...progress.completed, ...ids])];
  const isKnown = completed.length === progress.completed.length;
  return isKnown && progress.hasLaunched ? progress : { completed, hasLaunched: true };
}
