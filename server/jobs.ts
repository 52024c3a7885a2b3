import type { Backend } from './app';

const NEWS_MS = 1000;
const HOUSEKEEPING_MS = 60_000;
const PUSHES_MS = 5_000;
const STORIES_MS = 3_600_000;
const ACCOUNTS_MS = 24 * 3_600_000;

/** What a scheduler does on the hosted platform: news for open pages, housekeeping, pushes, and the removal of told stories' files and left accounts. */
export function startJobs({ settings, database }: Backend) {
  const call = (name: string) =>
    fetch(`${settings.publicUrl}/functions/v1/${name}`, {
      method: 'POST',
      headers: { 'x-jobs-secret': settings.jobsSecret },
    });
  const every = (ms: number, work: () => Promise<unknown>) => {
    let running = false;
    return setInterval(async () => {
      if (running) return;
      running = true;
      await work().catch((error: Error) => console.error('[jobs]', error.message));
      running = false;
    }, ms);
  };
  const timers = [
    every(NEWS_MS, () => database.pool.query('select public.tell_news()')),
    every(HOUSEKEEPING_MS, () => database.pool.query('select public.run_jobs()')),
    every(NEWS_MS, () => database.pool.query('select public.catch_up()')),
    every(STORIES_MS, () => call('clear-stories')),
    every(ACCOUNTS_MS, () => call('delete-account')),
  ];
  if (!settings.offline) timers.push(every(PUSHES_MS, () => call('send-push')));
  return () => timers.forEach(clearInterval);
}
