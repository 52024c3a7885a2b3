import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { dataFolder, ROOT, startCluster } from '../server/cluster';
import { localSecrets } from '../server/settings';
import { bin, buildLocalWeb, run } from './app-build';

/** What needs no test runner. */
const CHECKS = [
  { name: 'format, lint and import cycles', command: bin('biome'), args: ['ci', '.'] },
  { name: 'types', command: bin('tsc'), args: ['--noEmit', '-p', '.'] },
  {
    name: 'schema types are fresh',
    command: bin('tsx'),
    args: [join(ROOT, 'server/types.ts'), '--check'],
  },
];

/**
 * The projects of jest.config.js; all run side by side, on so many of the machine's cores. Who needs the built app
 * begins once it is there; journeys wait for each other's pages more than they work.
 */
const TESTS = [
  { name: 'unit tests', projects: ['units', 'app'], workers: '25%' },
  { name: 'backend and buttons', projects: ['backend', 'buttons'], workers: '40%' },
  { name: 'browser journeys', projects: ['journeys'], workers: '100%', needsApp: true },
];

/** The tests whose path below the project has one of the words. */
function runNamed(words: string[]) {
  const plain = (text: string) => text.replace(/[^\w/-]/g, '\\$&');
  const paths = words.map((word) => `^${plain(ROOT)}.*${plain(word)}`);
  // Somebody works on this machine meanwhile.
  const workers = ['--maxWorkers', '3'];
  const jest = spawn(bin('jest'), [...workers, '--testPathPattern', ...paths], {
    cwd: ROOT,
    stdio: 'inherit',
  });
  jest.once('exit', (code) => process.exit(code ?? 1));
}

/** Every check and test of the project. */
async function runAll() {
  const started = Date.now();
  const seconds = () => Math.round((Date.now() - started) / 1000);
  const folder = dataFolder();
  mkdirSync(folder, { recursive: true });
  process.env.DATABASE_UNSAFE = '1';
  const cluster = await startCluster(join(folder, 'test'), localSecrets(folder).databasePassword);
  process.env.DATABASE_CLUSTER ??= cluster.url('').replace(/\/$/, '');
  let passed = 0;
  let failed = 0;

  const report = (name: string, ok: boolean, output = '') => {
    console.log(`${ok ? '✓' : '✗'} ${name} (${seconds()} s)`);
    if (!ok) console.log(output);
  };

  const check = async ({ name, command, args }: (typeof CHECKS)[number]) => {
    const { code, output } = await run(command, args);
    if (code === 0) passed++;
    else failed++;
    report(name, code === 0, output.slice(-12_000));
  };

  const build = () =>
    buildLocalWeb().then(
      (built) => {
        report('browser form built', true);
        return built;
      },
      (error: Error) => {
        failed++;
        report('browser form built', false, error.message);
        return null;
      },
    );

  const test = async ({ name, projects, workers, needsApp }: (typeof TESTS)[number]) => {
    const appFolder = needsApp ? await app : '';
    if (appFolder === null) return;
    const results = join(folder, `results-${projects[0]}.json`);
    rmSync(results, { force: true });
    const { code, output } = await run(
      bin('jest'),
      ['--selectProjects', ...projects, '--maxWorkers', workers, '--json', '--outputFile', results],
      appFolder ? { APP_FOLDER: appFolder } : {},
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

  const app = build();
  try {
    await Promise.all([...CHECKS.map(check), ...TESTS.map(test)]);
  } finally {
    await cluster.stop();
  }
  console.log(`\n${seconds()} seconds`);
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
