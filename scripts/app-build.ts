import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createRoleKey } from '../server/callers';
import { dataFolder, ROOT } from '../server/cluster';
import { localSecrets } from '../server/settings';
import { MIN_AGE } from '../src/core/settings/minAge';
import { finishSite } from './site';

/** Runs a command; returns its exit code and output. */
export function runCommand(command: string, args: string[], env: Record<string, string> = {}, cwd = ROOT) {
  return new Promise<{ code: number; output: string }>((resolve) => {
    const child = spawn(command, args, {
      cwd,
      env: { ...process.env, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    child.stdout.on('data', (text) => (output += text));
    child.stderr.on('data', (text) => (output += text));
    child.on('error', (error) => resolve({ code: 1, output: output + error.message }));
    child.on('exit', (code) => resolve({ code: code ?? 1, output }));
  });
}

export const binPath = (name: string) =>
  join(ROOT, 'node_modules/.bin', process.platform === 'win32' ? `${name}.cmd` : name);

/** Returns the path of a phone's bundle in dist/. */
export function phoneBundlePath(platform: string) {
  const folder = join(ROOT, 'dist', platform, '_expo/static/js', platform);
  return join(folder, readdirSync(folder).find((name) => name.endsWith('.js'))!);
}

const SOURCES = [
  'index.ts',
  'app.json',
  'app.config.js',
  'metro.config.js',
  'package-lock.json',
  'src',
  'assets',
  'public',
];

function sourceHash(salt: string) {
  const hash = createHash('sha1').update(salt);
  const add = (path: string) => {
    if (!existsSync(path) || /\.test\.tsx?$|public[\\/](reader|map)$/.test(path)) return;
    try {
      for (const name of readdirSync(path).sort()) add(join(path, name));
    } catch {
      hash.update(path).update(readFileSync(path));
    }
  };
  for (const source of SOURCES) add(join(ROOT, source));
  return hash.digest('hex');
}

/**
 * Placeholder for the backend's key, replaced after the build. The bundler's cache is then valid for all
 * copies of the project.
 */
const KEY_PLACEHOLDER = 'key-of-this-backend';

/**
 * Inserts the key into the script with the settings, and renames the file, since browsers cache it by name.
 */
function insertKey(folder: string, key: string) {
  const page = join(folder, 'index.html');
  const scripts = join(folder, '_expo/static/js/web');
  for (const name of readdirSync(scripts)) {
    const script = readFileSync(join(scripts, name), 'utf8');
    if (!script.includes(KEY_PLACEHOLDER)) continue;
    const renamedFile = name.replace('.js', `${createHash('sha1').update(key).digest('hex').slice(0, 8)}.js`);
    writeFileSync(join(scripts, renamedFile), script.replaceAll(KEY_PLACEHOLDER, key));
    rmSync(join(scripts, name));
    writeFileSync(page, readFileSync(page, 'utf8').replaceAll(name, renamedFile));
  }
}

/** Settings of the local app, which uses its own origin as backend. */
const localSettings = async () => ({
  EXPO_PUBLIC_BACKEND_URL: '/',
  EXPO_PUBLIC_BACKEND_KEY: await createRoleKey(localSecrets(dataFolder()).jwtSecret, 'anon'),
  EXPO_PUBLIC_APP_WEB_URL: '/',
  EXPO_PUBLIC_IMAGE_PROXY_URL: '/images',
  EXPO_PUBLIC_RATES_URL: '/outside/rates',
  EXPO_PUBLIC_MIN_AGE: String(MIN_AGE),
  CONTACT_EMAIL: 'help@example.com',
});

/** Exports the web app with the local settings into a folder. */
async function exportLocalWeb(folder: string) {
  const settings = await localSettings();
  const { code, output } = await runCommand(
    binPath('expo'),
    ['export', '--platform', 'web', '--output-dir', folder],
    {
      CI: '1',
      ...settings,
      EXPO_PUBLIC_BACKEND_KEY: KEY_PLACEHOLDER,
    },
  );
  if (code !== 0) throw new Error(`The browser form could not be built:\n${output.slice(-4000)}`);
  insertKey(folder, settings.EXPO_PUBLIC_BACKEND_KEY);
  return settings;
}

/** Builds the web app for the local server, unless the sources are unchanged; returns its folder. */
export async function buildLocalWeb(): Promise<string> {
  const folder = join(dataFolder(), 'web');
  const hash = sourceHash(JSON.stringify([await localSettings(), process.env.PLAIN_WEB]));
  const isBuilt = () =>
    existsSync(join(folder, 'built.txt')) && readFileSync(join(folder, 'built.txt'), 'utf8') === hash;
  if (isBuilt()) return folder;
  // Build into a separate folder: the old build stays usable, and parallel builds don't mix.
  const tempFolder = `${folder}-${process.pid}`;
  try {
    await finishSite(tempFolder, await exportLocalWeb(tempFolder));
    writeFileSync(join(tempFolder, 'built.txt'), hash);
    rmSync(folder, { recursive: true, force: true });
    renameSync(tempFolder, folder);
  } catch (error) {
    if (!isBuilt()) throw error;
  } finally {
    rmSync(tempFolder, { recursive: true, force: true });
  }
  return folder;
}
