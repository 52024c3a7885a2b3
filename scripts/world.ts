import { existsSync, mkdirSync, readFileSync, realpathSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { type Cluster, copyDatabase, prepareTemplate, query } from '../server/cluster';

/** An error printed without its stack trace. */
export class UserFacingError extends Error {}

export const isPortFree = (port: number) =>
  new Promise<boolean>((resolve) => {
    const probe = createServer()
      .once('error', () => resolve(false))
      .once('listening', () => probe.close(() => resolve(true)))
      .listen(port);
  });

/**
 * Returns whether `npm start` uses the data folder. After a crash, its lock file remains and its process id
 * may be reused, so the lock counts only while the backend responds or is just starting.
 */
export async function isFolderInUse(folder: string) {
  const file = join(folder, 'running.pid');
  try {
    const [pid, port] = readFileSync(file, 'utf8').split(' ').map(Number);
    process.kill(pid, 0);
    return pid !== process.pid && (!(await isPortFree(port)) || Date.now() - statSync(file).mtimeMs < 30_000);
  } catch {
    return false;
  }
}

/** Locks the data folder until this process ends. */
export function lock(folder: string, port: number) {
  const file = join(folder, 'running.pid');
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(file, `${process.pid} ${port}`);
  } catch {
    throw new UserFacingError(
      `The data folder ${folder} can't be read and written: give yourself the right to, or name another in DATA_FOLDER.`,
    );
  }
  process.on('exit', () => rmSync(file, { force: true }));
}

/** Returns the database running in a folder, even if another process started it. */
async function findRunningDatabase(folder: string, password: string) {
  try {
    const [pid, , , port] = readFileSync(join(folder, 'postmaster.pid'), 'utf8').split('\n');
    const url = (name: string) => `postgres://postgres:${password}@127.0.0.1:${port}/${name}`;
    const { rows } = await query(url('postgres'), 'show data_directory');
    const isOurs = realpathSync(rows[0].data_directory) === realpathSync(folder);
    return isOurs ? { pid: Number(pid), url } : null;
  } catch {
    return null;
  }
}

/** Stops a database whose `npm start` was killed or whose terminal was closed. */
export async function stopOrphanedDatabase(folder: string, password: string) {
  const database = await findRunningDatabase(folder, password);
  if (!database) return;
  process.kill(database.pid, 'SIGINT');
  const file = join(folder, 'postmaster.pid');
  for (let wait = 0; wait < 100 && existsSync(file); wait++)
    await new Promise((resolve) => setTimeout(resolve, 100));
}

/** Opens the demo world's database. It is kept between starts and rebuilt when the schema has changed. */
export async function openDemoWorld(cluster: Cluster, folder: string, fresh: boolean) {
  const stamp = join(folder, 'world.txt');
  if (!existsSync(stamp)) console.log('Making the demo world …');
  const world = await prepareTemplate(cluster, 'world');
  let previousStamp = '';
  try {
    previousStamp = readFileSync(stamp, 'utf8');
  } catch {
    // The first start has no file yet.
  }
  const { rowCount } = await query(cluster.url('postgres'), `select from pg_database where datname = 'app'`);
  if (fresh || previousStamp !== world || !rowCount) {
    if (previousStamp && previousStamp !== world && !fresh)
      console.log('The database schema has changed: the demo world begins anew.');
    await copyDatabase(cluster, world, 'app');
    writeFileSync(stamp, world);
  }
  return cluster.url('app');
}

/** Shifts all dates of the demo world, so that it is now the given time: '23:50', '+7 days'. */
export async function setWorldTime(databaseUrl: string, targetTime: string) {
  try {
    const { rows } = await query(
      databaseUrl,
      `select to_char(demo.set_clock($1), 'FMDay FMDD FMMonth, HH24:MI') as shown`,
      [targetTime],
    );
    console.log(`In the demo world it is now ${rows[0].shown}.`);
  } catch (error) {
    // SQLSTATE class 22: invalid data.
    if (!(error as { code?: string }).code?.startsWith('22')) throw error;
    throw new UserFacingError(
      `--at takes a time of day (23:50) or how far to go on ('+7 days'), not "${targetTime}".`,
    );
  }
}

/** Sets the time of the demo world that `npm start` is running in this folder. */
export async function setRunningWorldTime(folder: string, password: string, targetTime: string) {
  const database = await findRunningDatabase(join(folder, 'postgres'), password);
  if (!database) throw new UserFacingError('The app is still starting: try again in a moment.');
  await setWorldTime(database.url('app'), targetTime);
}
