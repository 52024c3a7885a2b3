import { spawn } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:net';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';
import QRCode from 'qrcode';
import { roleKey } from '../server/callers';
import {
  type Cluster,
  copyDatabase,
  dataFolder,
  prepared,
  query,
  ROOT,
  startCluster,
} from '../server/cluster';
import { startServer } from '../server/process';
import { localSecrets } from '../server/settings';
import { bin } from './app-build';

const BACKEND_PORT = Number(process.env.BACKEND_PORT ?? 54321);
const APP_PORT = Number(process.env.APP_PORT ?? 8081);

/** A sentence for the person at the keyboard instead of a stack. */
class Plain extends Error {}

const portFree = (port: number) =>
  new Promise<boolean>((resolve) => {
    const probe = createServer()
      .once('error', () => resolve(false))
      .once('listening', () => probe.close(() => resolve(true)))
      .listen(port);
  });

/** This computer as other devices on the network see it. */
const networkAddress = () =>
  Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .find((address) => address.family === 'IPv4' && !address.internal)?.address ?? 'localhost';

/**
 * Only one start may use the data folder. A start that died leaves its lock behind, and its number may belong
 * to another program by now: it counts only while its backend answers, or has just begun.
 */
async function lock(folder: string) {
  const file = join(folder, 'running.pid');
  const running = async () => {
    try {
      const [pid, port] = readFileSync(file, 'utf8').split(' ').map(Number);
      process.kill(pid, 0);
      return pid !== process.pid && (!(await portFree(port)) || Date.now() - statSync(file).mtimeMs < 30_000);
    } catch {
      return false;
    }
  };
  try {
    mkdirSync(folder, { recursive: true });
    if (await running()) {
      throw new Plain(
        'The app is already running on this data: use that one, or stop it with Ctrl-C there first.',
      );
    }
    writeFileSync(file, `${process.pid} ${BACKEND_PORT}`);
    readdirSync(folder);
  } catch (error) {
    if (error instanceof Plain) throw error;
    throw new Plain(
      `The data folder ${folder} can't be read and written: give yourself the right to, or name another in DATA_FOLDER.`,
    );
  }
  return () => rmSync(file, { force: true });
}

/** A database that outlived its start, because the terminal was closed or the start killed, is ended first. */
async function endLeftDatabase(folder: string, password: string) {
  const file = join(folder, 'postmaster.pid');
  try {
    const [pid, , , port] = readFileSync(file, 'utf8').split('\n');
    const { rows } = await query(
      `postgres://postgres:${password}@127.0.0.1:${port}/postgres`,
      'show data_directory',
    );
    if (realpathSync(rows[0].data_directory) !== realpathSync(folder)) return;
    process.kill(Number(pid), 'SIGINT');
    for (let wait = 0; wait < 100 && existsSync(file); wait++) await new Promise((go) => setTimeout(go, 100));
  } catch {
    // None is left.
  }
}

/** The database of the demo world: kept between starts, made anew when the schema has moved on. */
async function openWorld(cluster: Cluster, folder: string, fresh: boolean) {
  const world = await prepared(cluster, 'world');
  const stamp = join(folder, 'world.txt');
  let known = '';
  try {
    known = readFileSync(stamp, 'utf8');
  } catch {
    // The first start.
  }
  if (fresh || known !== world) {
    if (known && !fresh) console.log('The database schema has changed: the demo world begins anew.');
    await copyDatabase(cluster, world, 'app');
    writeFileSync(stamp, world);
  }
  return cluster.url('app');
}

async function main() {
  const fresh = process.argv.includes('--fresh');
  const host = networkAddress();
  const folder = dataFolder();
  const unlock = await lock(folder);
  process.on('exit', unlock);
  for (const [port, name] of [
    [BACKEND_PORT, 'BACKEND_PORT'],
    [APP_PORT, 'APP_PORT'],
  ] as const) {
    if (!(await portFree(port))) {
      throw new Plain(
        `Port ${port} is in use: stop what runs there, or start with ${name}=${port + 10} npm start.`,
      );
    }
  }
  const secrets = localSecrets(folder);
  await endLeftDatabase(join(folder, 'postgres'), secrets.databasePassword);
  const begin = () => startCluster(join(folder, 'postgres'), secrets.databasePassword);
  const cluster = await begin().catch((error: Error) => {
    if (!fresh) throw new Plain(`${error.message.trim()}\nTo begin with new data, run npm start -- --fresh.`);
    rmSync(join(folder, 'postgres'), { recursive: true, force: true });
    return begin();
  });
  const databaseUrl = await openWorld(cluster, folder, fresh);
  const backendUrl = `http://${host}:${BACKEND_PORT}`;
  await query(databaseUrl, 'select demo.roll($1)', [backendUrl]);

  const files = join(folder, 'files', 'app');
  mkdirSync(files, { recursive: true });
  const server = await startServer(
    {
      PORT: String(BACKEND_PORT),
      PUBLIC_URL: backendUrl,
      DATABASE_URL: databaseUrl,
      JWT_SECRET: secrets.jwtSecret,
      FILES_FOLDER: files,
      WEB_ORIGINS: `http://localhost:${APP_PORT},http://${host}:${APP_PORT}`,
    },
    (text) => process.stdout.write(text),
  ).catch((error: Error) => {
    throw new Plain(error.message);
  });

  const phone = `exp://${host}:${APP_PORT}`;
  const accounts = await query(databaseUrl, 'select * from demo.accounts');
  console.log(`\n${await QRCode.toString(phone, { type: 'terminal', small: true })}`);
  console.log(`  Browser   http://localhost:${APP_PORT}`);
  console.log(`  Phone     scan the code with Expo Go (same network), or open http://${host}:${APP_PORT}`);
  console.log("            (a phone's browser gives camera and position over https only)");
  console.log(`  Mails     ${backendUrl}/mails\n`);
  for (const { role, email, password } of accounts.rows)
    console.log(`  ${role.padEnd(9)} ${email}   ${password}`);
  console.log('\n  Ctrl-C ends everything.\n');

  const app = spawn(bin('expo'), ['start', '--web', '--port', String(APP_PORT)], {
    cwd: ROOT,
    stdio: 'inherit',
    env: {
      ...process.env,
      EXPO_PUBLIC_BACKEND_URL: backendUrl,
      EXPO_PUBLIC_BACKEND_KEY: await roleKey(secrets.jwtSecret, 'anon'),
      EXPO_PUBLIC_APP_WEB_URL: `http://${host}:${APP_PORT}`,
      EXPO_PUBLIC_IMAGE_PROXY_URL: `${backendUrl}/images`,
      EXPO_PUBLIC_RATES_URL: `${backendUrl}/outside/rates`,
      EXPO_PUBLIC_GEOCODER_URL: `${backendUrl}/outside/geocode`,
      EXPO_PUBLIC_WEATHER_URL: `${backendUrl}/outside/weather`,
    },
  });

  // The city keeps moving: people come online and arrive where something is on.
  const life = setInterval(() => query(databaseUrl, 'select demo.breathe()').catch(() => {}), 4 * 60_000);

  let ending = false;
  const stop = async () => {
    if (ending) return;
    ending = true;
    clearInterval(life);
    app.kill('SIGTERM');
    if (server.exitCode === null) {
      server.kill('SIGTERM');
      await new Promise((resolve) => server.once('exit', resolve));
    }
    await cluster.stop();
    process.exit(0);
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, stop);
  app.once('exit', stop);
  server.once('exit', () => {
    if (!ending) console.error('\nThe local backend has ended; start again.');
    stop();
  });
}

main().catch((error: Error) => {
  console.error(error instanceof Plain ? `\n${error.message}` : error);
  process.exit(1);
});
