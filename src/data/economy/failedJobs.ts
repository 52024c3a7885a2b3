import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { DAY_MS } from '../../core/time/time';

/** Returns the latest error of each background job that failed within a day. Only admins can read them. */
export async function getFailedJobs() {
  const rows = await callRead('getFailedJobs', () =>
    backendClient
      .from('client_errors')
      .select('label, message, created_at')
      .like('label', 'job %')
      .gte('created_at', new Date(Date.now() - DAY_MS).toISOString())
      .order('created_at', { ascending: false }),
  );
  return rows?.filter(({ label }, index) => rows.findIndex((row) => row.label === label) === index);
}
