import { spawn } from 'node:child_process';
import { mkdirSync, rmSync } from 'node:fs';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import QRCode from 'qrcode';
import { createRoleKey } from '../server/callers';
import { dataFolder, query, ROOT, startCluster } from '../server/cluster';
import { startServer } from '../server/process';
import { localSecrets } from '../server/settings';
import { MIN_AGE } from '../src/core/settings/minAge';
import { binPath, buildLocalWeb } from './app-build';
import { addStaticAssets } from './staticAssets';
import {
  isFolderInUse,
  isPortFree,
  lock,
  openDemoWorld,
  setRunningWorldTime,
  setWorldTime,
  stopOrphanedDatabase,
  UserFacingError,
} from './world';

const APP_PORT = Number(process.env.APP_PORT ?? 8081);

function readOptions() {
  try {
    return parseArgs({
      options: {
        fresh: { type: 'boolean' },
        built: { type: 'boolean' },
        everything: { type: 'boolean' },
        at: { type: 'string' },
      },
    }).values;
  } catch (error) {
    throw new UserFacingError((error as Error).message);
  }
}

/** Returns this computer's address in the local network. */
const networkAddress = () =>
  Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .find((address) => address.family === 'IPv4' && !address.internal)?.address ?? 'localhost';

/** Starts the development server, which serves browsers and phones with hot reload. */
async function startBundler(host: string, backendUrl: string, jwtSecret: string, launch: string) {
  addStaticAssets(join(ROOT, 'public'));
  return spawn(binPath('expo'), ['start', '--web', '--port', String(APP_PORT)], {
    cwd: ROOT,
    stdio: 'inherit',
    env: {
      ...process.env,
      // Expo opens a browser, and crashes where none exists (`spawn xdg-open ENOENT`).
      BROWSER: 'none',
      EXPO_PUBLIC_BACKEND_URL: backendUrl,
      EXPO_PUBLIC_BACKEND_KEY: await createRoleKey(jwtSecret, 'anon'),
      EXPO_PUBLIC_APP_WEB_URL: `http://${host}:${APP_PORT}`,
      EXPO_PUBLIC_IMAGE_PROXY_URL: `${backendUrl}/images`,
      EXPO_PUBLIC_RATES_URL: `${backendUrl}/outside/rates`,
      EXPO_PUBLIC_LAUNCH: launch,
      EXPO_PUBLIC_MIN_AGE: String(MIN_AGE),
      CONTACT_EMAIL: 'help@example.com',
    },
  });
}

const isNodeOlderThanExpoWants = () =>
  process.versions.node.localeCompare('22.13', undefined, { numeric: true }) < 0;

async function printAddresses(host: string, backendPort: number, built: boolean, databaseUrl: string) {
  const page = `http://${host}:${APP_PORT}`;
  const code = await QRCode.toString(built ? page : `exp://${host}:${APP_PORT}`, {
    type: 'terminal',
    small: true,
  });
  const lines = [
    `Browser   http://localhost:${APP_PORT}`,
    built
      ? `Phone     scan the code (same network), or open ${page}`
      : `Phone     scan the code with Expo Go (same network), or open ${page}`,
    ...(built
      ? []
      : ['          (Expo Go for SDK 58: expo.dev/go; for iPhones `npx eas-cli go --sdk-version 58.0.0`)']),
    "          (a phone's browser gives camera and position over https only)",
    `Mails     http://localhost:${backendPort}/mails`,
    '',
  ];
  const accounts = await query(databaseUrl, 'select * from demo.accounts');
  for (const { role, email, password } of accounts.rows)
    lines.push(`${role.padEnd(9)} ${email}   ${password}`);
  lines.push('', 'Ctrl-C ends everything.');
  if (!built && isNodeOlderThanExpoWants())
    lines.push(
      '',
      `Node ${process.versions.node} works. Expo recommends Node 22 or later, and prints a warning:`,
    );
  console.log(`\n${code}\n${lines.map((line) => `  ${line}`).join('\n')}\n`);
}

async function main() {
  const { fresh = false, built = false, everything = false, at } = readOptions();
  const launch = everything ? 'everything' : '';
  const host = networkAddress();
  const folder = dataFolder();
  if (await isFolderInUse(folder)) {
    if (at) return setRunningWorldTime(folder, localSecrets(folder).databasePassword, at);
    throw new UserFacingError(
      'The app is already running on this data: use that one, or stop it with Ctrl-C there first.',
    );
  }
  // The built app uses its own origin as backend.
  const backendPort = built ? APP_PORT : Number(process.env.BACKEND_PORT ?? 54321);
  lock(folder, backendPort);
  for (const [name, port] of Object.entries({ APP_PORT, BACKEND_PORT: backendPort })) {
    if (!(await isPortFree(port))) {
      throw new UserFacingError(
        `Port ${port} is in use: stop what runs there, or start with ${name}=${port + 10} npm start.`,
      );
    }
  }
  if (built) console.log('Building the browser form, unless it is there …');
  const appFolder = built ? await buildLocalWeb() : '';
  const secrets = localSecrets(folder);
  await stopOrphanedDatabase(join(folder, 'postgres'), secrets.databasePassword);
  const startDatabase = () => startCluster(join(folder, 'postgres'), secrets.databasePassword);
  const cluster = await startDatabase().catch((error: Error) => {
    if (!fresh)
      throw new UserFacingError(`${error.message.trim()}\nTo begin with new data, run npm start -- --fresh.`);
    rmSync(join(folder, 'postgres'), { recursive: true, force: true });
    return startDatabase();
  });
  const databaseUrl = await openDemoWorld(cluster, folder, fresh);
  const backendUrl = `http://${host}:${backendPort}`;
  await query(databaseUrl, 'select demo.roll($1)', [backendUrl]);
  // Pictures stored by the built app have this host name in their URLs.
  await query(databaseUrl, 'insert into app.picture_hosts values ($1) on conflict do nothing', [
    `http://localhost:${backendPort}`,
  ]);
  await query(databaseUrl, 'update app.settings set min_age = $1, has_path_map = $2', [
    MIN_AGE,
    launch === 'everything',
  ]);
  if (at) await setWorldTime(databaseUrl, at);

  const files = join(folder, 'files', 'app');
  mkdirSync(files, { recursive: true });
  const server = await startServer(
    {
      PORT: String(backendPort),
      PUBLIC_URL: backendUrl,
      DATABASE_URL: databaseUrl,
      JWT_SECRET: secrets.jwtSecret,
      FILES_FOLDER: files,
      APP_FOLDER: appFolder,
      LAUNCH: launch,
      COMPRESS: process.env.COMPRESS ?? 'true',
      WEB_ORIGINS: `http://localhost:${APP_PORT},http://${host}:${APP_PORT}`,
    },
    (text) => process.stdout.write(text),
  ).catch((error: Error) => {
    throw new UserFacingError(error.message);
  });

  await printAddresses(host, backendPort, built, databaseUrl);
  const bundler = built ? null : await startBundler(host, backendUrl, secrets.jwtSecret, launch);

  // Simulate activity: users come online and check in at running events.
  const life = setInterval(() => query(databaseUrl, 'select demo.breathe()').catch(() => {}), 4 * 60_000);

  let ending = false;
  const stop = async () => {
    if (ending) return;
    ending = true;
    clearInterval(life);
    bundler?.kill('SIGTERM');
    if (server.exitCode === null) {
      server.kill('SIGTERM');
      await new Promise((resolve) => server.once('exit', resolve));
    }
    await cluster.stop();
    process.exit(0);
  };
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, stop);
  bundler?.once('exit', stop);
  server.once('exit', () => {
    if (!ending) console.error('\nThe local backend has ended; start again.');
    stop();
  });
}

main().catch((error: Error) => {
  console.error(error instanceof UserFacingError ? `\n${error.message}` : error);
  process.exit(1);
});
