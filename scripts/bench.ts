import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { dataFolder, startCluster } from '../server/cluster';
import { localSecrets } from '../server/settings';
import { measureApp } from './bench/app';
import { measureBackend } from './bench/backend';
import { measureLazyFiles } from './bench/lazyFiles';

/**
 * Prints the speed of the app and its backend on this machine, as medians. `npm run bench -- backend` or `--
 * app` runs one half.
 */
async function main() {
  const only = process.argv[2];
  const folder = dataFolder();
  mkdirSync(folder, { recursive: true });
  const cluster = await startCluster(join(folder, 'test'), localSecrets(folder).databasePassword);
  const print = (title: string, results: [string, string][]) => {
    console.log(`\n${title}`);
    const width = Math.max(34, ...results.map(([name]) => name.length + 2));
    for (const [name, result] of results) console.log(`  ${name.padEnd(width)}${result}`);
  };
  try {
    if (only !== 'app') {
      print('Backend, 100,000 events and 200,000 people, as an ordinary user', await measureBackend(cluster));
    }
    if (only !== 'backend') {
      print('Browser; the first card with the processor slowed four times', await measureApp(cluster));
      print('The largest files of later screens', await measureLazyFiles());
    }
  } finally {
    await cluster.stop();
  }
}

main().then(
  () => process.exit(0),
  (error: Error) => {
    console.error(error);
    process.exit(1);
  },
);
