/*
 * Starts repeating timers that either run a SQL function through the shared pool or POST to a
 * function under the public URL with the jobs secret. The returned function clears the timers but
 * doesn't wait for work already under way.
 */
import type { BackendContext } from './app';

const BROADCAST_INTERVAL_MS = 1000;
const HOUSEKEEPING_INTERVAL_MS = 60_000;
const PUSH_INTERVAL_MS = 5_000;
const STORY_CLEANUP_INTERVAL_MS = 3_600_000;
const ACCOUNT_CLEANUP_INTERVAL_MS = 24 * 3_600_000;

/**
 * Runs the hosted platform's scheduled jobs: broadcasts, housekeeping, push notifications, and the deletion
 * of expired stories and accounts.
 */
export function startScheduledJobs({ settings, database }: BackendContext) {
  const call = (name: string) =>
    fetch(`${settings.publicUrl}/functions/v1/${name}`, {
      method: 'POST',
      headers: { 'x-jobs-secret': settings.jobsSecret },
    });
  const every = (ms: number, work: () => Promise<unknown>) => {
    // The flag belongs to one timer: a tick that comes while its own job still runs is dropped,
    // not queued.
    let running = false;
    return setInterval(async () => {
      if (running) return;
      running = true;
      // Without the catch, a rejected job would leave `running` true and never run again.
      await work().catch((error: Error) => console.error('[jobs]', error.message));
      running = false;
    }, ms);
  };
  const timers = [
    every(BROADCAST_INTERVAL_MS, () => database.pool.query('select public.tell_news()')),
    every(HOUSEKEEPING_INTERVAL_MS, () => database.pool.query('select public.run_jobs()')),
    every(BROADCAST_INTERVAL_MS, () => database.pool.query('select public.catch_up()')),
    every(STORY_CLEANUP_INTERVAL_MS, () => call('clear-stories')),
    every(ACCOUNT_CLEANUP_INTERVAL_MS, () => call('delete-account')),
  ];
  if (!settings.offline) timers.push(every(PUSH_INTERVAL_MS, () => call('send-push')));
  return () => timers.forEach(clearInterval);
}
