import { spawn } from 'node:child_process';
import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { dataFolder, ROOT, startCluster } from '../server/cluster';
import { localSecrets } from '../server/settings';
import { binPath, runCommand } from './app-build';

/** Checks that don't use Jest. */
const CHECKS = [
  { name: 'format, lint and import cycles', command: binPath('biome'), args: ['ci', '.'] },
  { name: 'types', command: binPath('tsc'), args: ['--noEmit', '-p', '.'] },
  {
    name: 'schema types are fresh',
    command: binPath('tsx'),
    args: [join(ROOT, 'server/types.ts'), '--check'],
  },
];

interface TestGroup {
  name: string;
  /** Projects of jest.config.js. */
  projects: string[];
  workers: string;
}

/** Groups run one after the other: in parallel they took 50 % longer. */
const TEST_GROUPS: TestGroup[] = [
  { name: 'unit tests', projects: ['units', 'app'], workers: '100%' },
  { name: 'backend and buttons', projects: ['backend', 'buttons'], workers: '100%' },
];
// Each worker also keeps a browser busy.
const JOURNEYS: TestGroup = { name: 'browser journeys', projects: ['journeys'], workers: '75%' };

/** The fields of Jest's JSON report that are used here. */
interface TestFile {
  name: string;
  status: string;
  assertionResults: { status: string; fullName: string; invocations?: number }[];
}
const passedTestNames = (files: TestFile[]) =>
  files.flatMap(({ name, assertionResults }) =>
    assertionResults
      .filter(({ status }) => status === 'passed')
      .map(({ fullName, invocations = 1 }) => ({ id: `${relative(ROOT, name)}: ${fullName}`, invocations })),
  );
/** With more failed files than this, none is run again. */
const MAX_RETRIED_FILES = 12;

/** Runs the tests whose path contains one of the words. */
function runMatching(pathParts: string[], projects: string[]) {
  const plain = (text: string) => text.replace(/[^\w/-]/g, '\\$&');
  const paths = pathParts.map((pathPart) => `^${plain(ROOT)}.*${plain(pathPart)}`);
  const selected = projects.length ? ['--selectProjects', ...projects] : [];
  // Leave some cores for the editor and the running app: use only three workers.
  const jest = spawn(binPath('jest'), [...selected, '--maxWorkers', '3', '--testPathPattern', ...paths], {
    cwd: ROOT,
    stdio: 'inherit',
  });
  jest.once('exit', (code) => process.exit(code ?? 1));
}

/** Runs the checks and test groups, and repeats failed tests once. */
async function runAll(checks: typeof CHECKS, groups: TestGroup[]) {
  const started = Date.now();
  const seconds = () => Math.round((Date.now() - started) / 1000);
  const folder = dataFolder();
  mkdirSync(folder, { recursive: true });
  process.env.DATABASE_UNSAFE = '1';
  const cluster = await startCluster(join(folder, 'test'), localSecrets(folder).databasePassword);
  process.env.DATABASE_CLUSTER ??= cluster.url('').replace(/\/$/, '');
  let passed = 0;
  let failed = 0;
  const flaky: string[] = [];

  const report = (name: string, ok: boolean, output = '') => {
    console.log(`${ok ? '✓' : '✗'} ${name} (${seconds()} s)`);
    if (!ok) console.log(output);
  };

  const check = async ({ name, command, args }: (typeof CHECKS)[number]) => {
    const { code, output } = await runCommand(command, args);
    if (code === 0) passed++;
    else failed++;
    report(name, code === 0, output.slice(-12_000));
  };

  const jest = async ({ projects, workers }: TestGroup, files: string[] = []) => {
    const results = join(folder, `results-${projects[0]}.json`);
    rmSync(results, { force: true });
    const { code, output } = await runCommand(
      binPath('jest'),
      ['--selectProjects', ...projects, '--json', '--outputFile', results].concat(
        files.length ? ['--maxWorkers', '25%', '--runTestsByPath', ...files] : ['--maxWorkers', workers],
      ),
    );
    let count = {
      numPassedTests: 0,
      numFailedTests: 0,
      numRuntimeErrorTestSuites: 0,
      testResults: [] as TestFile[],
    };
    try {
      count = JSON.parse(readFileSync(results, 'utf8'));
    } catch {
      count.numRuntimeErrorTestSuites = 1;
    }
    return {
      passed: count.numPassedTests,
      failed: count.numFailedTests + count.numRuntimeErrorTestSuites || (code ? 1 : 0),
      files: count.testResults,
      output: output.replace(/\{"numFailedTestSuites".*/s, '').slice(-30_000),
    };
  };

  const retries: { group: TestGroup; files: TestFile[] }[] = [];
  const test = async (group: TestGroup) => {
    const first = await jest(group);
    passed += first.passed;
    report(group.name, !first.failed, first.output);
    // Browser tests repeat failed tests themselves.
    flaky.push(
      ...passedTestNames(first.files)
        .filter(({ invocations }) => invocations > 1)
        .map(({ id }) => id),
    );
    const files = first.files.filter(({ status }) => status === 'failed');
    if (files.length && files.length <= MAX_RETRIED_FILES) retries.push({ group, files });
    else failed += first.failed;
  };

  /** Tests can time out on a busy machine, so repeat a few failed files with fewer workers. */
  const testAgain = async ({ group, files }: (typeof retries)[number]) => {
    const second = await jest(
      group,
      files.map((file) => file.name),
    );
    const passedBefore = new Set(passedTestNames(files).map(({ id }) => id));
    passed += second.passed - passedBefore.size;
    failed += second.failed;
    report(`${group.name}: ${files.length} again`, !second.failed, second.output);
    flaky.push(
      ...passedTestNames(second.files)
        .map(({ id }) => id)
        .filter((id) => !passedBefore.has(id)),
    );
  };

  try {
    const checked = Promise.all(checks.map(check));
    const precompiled = await runCommand(process.execPath, [
      join(ROOT, 'scripts/jest/precompile.js'),
      ...groups.flatMap(({ projects }) => projects),
    ]);
    report('tests compiled', precompiled.code === 0, precompiled.output);
    for (const group of groups) await test(group);
    await checked;
    for (const retry of retries) await testAgain(retry);
  } finally {
    await cluster.stop();
  }
  if (flaky.length) console.log(`\nPassed only on a second try:\n${flaky.map((id) => `- ${id}`).join('\n')}`);
  console.log(`\n${seconds()} seconds`);
  // CI reads this line.
  console.log(`${passed} passed, ${failed} failed`);
  process.exit(failed ? 1 : 0);
}

const args = process.argv.slice(2);
const isE2E = args[0] === '--e2e';
const requestedPaths = isE2E ? args.slice(1) : args;
if (requestedPaths.length) runMatching(requestedPaths, isE2E ? JOURNEYS.projects : []);
else
  runAll(isE2E ? [] : CHECKS, isE2E ? [JOURNEYS] : TEST_GROUPS).catch((error: Error) => {
    console.error(error.message);
    process.exit(1);
  });
