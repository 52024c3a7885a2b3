import { existsSync, mkdirSync, readFileSync, realpathSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { type Cluster, copyDatabase, prepareTemplate, query } from '../server/cluster';

/** A sentence for the person at the keyboard instead of a stack. */
export class UserFacingError extends Error {}

export const isPortFree = (port: number) =>
  new Promise<boolean>((resolve) => {
    const probe = createServer()
      .once('error', () => resolve(false))
      .once('listening', () => probe.close(() => resolve(true)))
      .listen(port);
  });

/**
 * Whether a start uses the data folder. One that died leaves its lock behind, and its number may belong to another
 * program by now: it counts only while its backend answers, or has just begun.
 */
export async function isRunning(folder: string) {
  const file = join(folder, 'running.pid');
  try {
    const [pid, port] = readFileSync(file, 'utf8').split(' ').map(Number);
    process.kill(pid, 0);
    return pid !== process.pid && (!(await isPortFree(port)) || Date.now() - statSync(file).mtimeMs < 30_000);
  } catch {
    return false;
  }
}

/** Keeps other starts away from the data folder until this one ends. */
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

/** The database that runs in a folder, whoever started it. */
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

/** A database that outlived its start, because the terminal was closed or the start killed, is ended first. */
export async function stopOrphanedDatabase(folder: string, password: string) {
  const left = await findRunningDatabase(folder, password);
  if (!left) return;
  process.kill(left.pid, 'SIGINT');
  const file = join(folder, 'postmaster.pid');
  for (let wait = 0; wait < 100 && existsSync(file); wait++) await new Promise((go) => setTimeout(go, 100));
}

/** The database of the demo world: kept between starts, made anew when the schema has moved on. */
export async function openDemoWorld(cluster: Cluster, folder: string, fresh: boolean) {
  const stamp = join(folder, 'world.txt');
  if (!existsSync(stamp)) console.log('Making the demo world …');
  const world = await prepareTemplate(cluster, 'world');
  let previousStamp = '';
  try {
    previousStamp = readFileSync(stamp, 'utf8');
  } catch {
    // The first start.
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

/** Moves the demo world so that the wanted moment is now: '23:50', '+7 days'. */
export async function setWorldTime(databaseUrl: string, targetTime: string) {
  try {
    const { rows } = await query(
      databaseUrl,
      `select to_char(demo.set_clock($1), 'FMDay FMDD FMMonth, HH24:MI') as shown`,
      [targetTime],
    );
    console.log(`In the demo world it is now ${rows[0].shown}.`);
  } catch (error) {
    // Class 22: a value that can't be read.
    if (!(error as { code?: string }).code?.startsWith('22')) throw error;
    throw new UserFacingError(
      `--at takes a time of day (23:50) or how far to go on ('+7 days'), not "${targetTime}".`,
    );
  }
}

/** Moves the world of the start that uses the folder. */
export async function setRunningWorldTime(folder: string, password: string, targetTime: string) {
  const database = await findRunningDatabase(join(folder, 'postgres'), password);
  if (!database) throw new UserFacingError('The app is still starting: try again in a moment.');
  await setWorldTime(database.url('app'), targetTime);
}
