import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { dataFolder, ROOT, startCluster } from '../server/cluster';
import { localSecrets } from '../server/settings';
import { bin, buildLocalWeb, run } from './app-build';

/** The tests whose path below the project has one of the words. */
function runNamed(words: string[]) {
  const plain = (text: string) => text.replace(/[^\w/-]/g, '\\$&');
  const paths = words.map((word) => `^${plain(ROOT)}.*${plain(word)}`);
  const jest = spawn(bin('jest'), ['--testPathPattern', ...paths], { cwd: ROOT, stdio: 'inherit' });
  jest.once('exit', (code) => process.exit(code ?? 1));
}

/** Every check and test of the project: what needs nothing first, then the backend's, then the built app's. */
async function runAll() {
  const started = Date.now();
  const folder = dataFolder();
  mkdirSync(folder, { recursive: true });
  process.env.DATABASE_UNSAFE = '1';
  const cluster = await startCluster(join(folder, 'test'), localSecrets(folder).databasePassword);
  process.env.DATABASE_CLUSTER ??= cluster.url('').replace(/\/$/, '');
  let failed = 0;
  let passed = 0;

  const report = (name: string, ok: boolean, output: string) => {
    const seconds = Math.round((Date.now() - started) / 1000);
    console.log(`${ok ? '✓' : '✗'} ${name} (${seconds} s)`);
    if (!ok) console.log(output);
  };
  const check = async (name: string, command: string, args: string[]) => {
    const { code, output } = await run(command, args);
    if (code === 0) passed++;
    else failed++;
    report(name, code === 0, output.slice(-12_000));
  };
  const tests = async (
    name: string,
    projects: string[],
    workers: number,
    env: Record<string, string> = {},
  ) => {
    const results = join(folder, `results-${projects[0]}.json`);
    const { code, output } = await run(
      bin('jest'),
      ['--selectProjects', ...projects, '--maxWorkers', String(workers), '--json', '--outputFile', results],
      env,
    );
    let count = { numPassedTests: 0, numFailedTests: 0, numRuntimeErrorTestSuites: 0 };
    try {
      count = JSON.parse(readFileSync(results, 'utf8'));
    } catch {
      count.numRuntimeErrorTestSuites = 1;
    }
    passed += count.numPassedTests;
    const broken = count.numFailedTests + count.numRuntimeErrorTestSuites;
    failed += broken || (code ? 1 : 0);
    report(name, code === 0, output.replace(/\{"numFailedTestSuites".*/s, '').slice(-30_000));
  };

  try {
    const web = buildLocalWeb().then(
      (built) => {
        report('browser form built', true, '');
        return built;
      },
      (error: Error) => {
        failed++;
        report('browser form built', false, error.message);
        return null;
      },
    );
    await Promise.all([
      check('format, lint and import cycles', bin('biome'), ['ci', '.']),
      check('types', bin('tsc'), ['--noEmit', '-p', '.']),
      check('schema types are fresh', bin('tsx'), [join(ROOT, 'server/types.ts'), '--check']),
      tests('unit tests', ['units', 'app'], 3),
      web,
    ]);
    await tests('backend tests', ['backend'], 5);
    const appFolder = await web;
    if (appFolder) await tests('browser journeys', ['journeys'], 4, { APP_FOLDER: appFolder });
  } finally {
    await cluster.stop();
  }
  console.log(`\n${Math.round((Date.now() - started) / 1000)} seconds`);
  console.log(`${passed} passed, ${failed} failed`);
  process.exit(failed ? 1 : 0);
}

const words = process.argv.slice(2);
if (words.length) runNamed(words);
else
  runAll().catch((error: Error) => {
    console.error(error.message);
    process.exit(1);
  });
