/*
 * Exports each requested platform in turn with Expo and then finishes it: the web build as a site,
 * the phone builds by compiling their script to bytecode. The first failed export ends the whole
 * process, so later platforms are not built.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buildHermesBundleAsync } from '@expo/metro-config/build/serializer/exportHermes';
import { ROOT } from '../server/cluster';
import { binPath, phoneBundlePath, runCommand } from './app-build';
import { finishSite } from './site';

const SETTINGS = join(ROOT, '.env');

/** Compiles the bundle to Hermes bytecode. The script is kept next to it, so that `phones.ts` can run it. */
async function compileBytecode(platform: string) {
  const filename = phoneBundlePath(platform);
  const code = readFileSync(filename, 'utf8');
  const { hbc } = await buildHermesBundleAsync({
    projectRoot: ROOT,
    filename,
    code,
    map: null,
    minify: true,
  });
  // Only the ending changes, so `index.js` would get `index.hbc` beside it.
  writeFileSync(filename.replace(/js$/, 'hbc'), hbc!);
}

/** Builds for web, iOS and Android into dist/; `npm run build -- web` builds only one. */
async function main() {
  const folder = join(ROOT, 'dist');
  // Without names all three are built. Names outside the list are ignored, and the order is that
  // of the list.
  const requestedPlatforms = process.argv.slice(2);
  const platforms = ['web', 'ios', 'android'].filter(
    (name) => !requestedPlatforms.length || requestedPlatforms.includes(name),
  );
  // All requested folders are emptied before the first export, so a failure leaves no older output
  // that looks new.
  for (const platform of platforms) rmSync(join(folder, platform), { recursive: true, force: true });
  // Loaded before the exports start. Variables already set in the environment keep their values.
  if (existsSync(SETTINGS)) process.loadEnvFile(SETTINGS);
  for (const platform of platforms) {
    const started = Date.now();
    // `--no-bytecode` leaves plain JavaScript, which `compileBytecode` needs as its input.
    const { code, output } = await runCommand(
      binPath('expo'),
      ['export', '--platform', platform, '--output-dir', join(folder, platform), '--no-bytecode'],
      { CI: '1' },
    );
    if (code !== 0) {
      console.error(output.slice(-6000));
      console.error(`The ${platform} bundle could not be built.`);
      process.exit(1);
    }
    if (platform === 'web') await finishSite(join(folder, platform), process.env);
    else await compileBytecode(platform);
    console.log(`✓ dist/${platform} (${Math.round((Date.now() - started) / 1000)} s)`);
  }
}

void main();
