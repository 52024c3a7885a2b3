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
 * The projects of jest.config.js. Each has the whole machine in its turn: side by side they kept each other waiting, and
 * took half as long again. The app is built meanwhile.
 */
const TESTS = [
  { name: 'unit tests', projects: ['units', 'app'] },
  { name: 'backend and buttons', projects: ['backend', 'buttons'] },
  { name: 'browser journeys', projects: ['journeys'], needsApp: true },
];

type Tests = (typeof TESTS)[number];

/** What the test runner says about one file. */
interface File {
  name: string;
  status: string;
  assertionResults: { status: string }[];
}
const isPassed = ({ status }: { status: string }) => status === 'passed';
/** So many files that fail are given a second try. */
const FEW = 12;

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

  const jest = async ({ projects, needsApp }: Tests, files: string[] = []) => {
    const results = join(folder, `results-${projects[0]}.json`);
    rmSync(results, { force: true });
    const { code, output } = await run(
      bin('jest'),
      ['--selectProjects', ...projects, '--json', '--outputFile', results].concat(
        files.length ? ['--maxWorkers', '25%', '--runTestsByPath', ...files] : ['--maxWorkers', '100%'],
      ),
      needsApp ? { APP_FOLDER: (await app)! } : {},
    );
    let count = {
      numPassedTests: 0,
      numFailedTests: 0,
      numRuntimeErrorTestSuites: 0,
      testResults: [] as File[],
    };
    try {
      count = JSON.parse(readFileSync(results, 'utf8'));
    } catch {
      count.numRuntimeErrorTestSuites = 1;
    }
    return {
      passed: count.numPassedTests,
      failed: count.numFailedTests + count.numRuntimeErrorTestSuites || (code ? 1 : 0),
      failedFiles: count.testResults.filter((file) => file.status === 'failed'),
      output: output.replace(/\{"numFailedTestSuites".*/s, '').slice(-30_000),
    };
  };

  const again: { tests: Tests; files: File[] }[] = [];
  const test = async (tests: Tests) => {
    if (tests.needsApp && (await app) === null) return;
    const first = await jest(tests);
    passed += first.passed;
    report(tests.name, !first.failed, first.output);
    const files = first.failedFiles;
    if (files.length && files.length <= FEW) again.push({ tests, files });
    else failed += first.failed;
  };

  /** On a busy machine tests keep each other waiting: a few that failed run once more by themselves. A real fault stays. */
  const testAgain = async ({ tests, files }: (typeof again)[number]) => {
    const second = await jest(
      tests,
      files.map((file) => file.name),
    );
    passed += second.passed - files.flatMap((file) => file.assertionResults).filter(isPassed).length;
    failed += second.failed;
    report(`${tests.name}: ${files.length} again`, !second.failed, second.output);
  };

  const app = build();
  try {
    const checks = Promise.all(CHECKS.map(check));
    for (const tests of TESTS) await test(tests);
    await checks;
    for (const one of again) await testAgain(one);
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
