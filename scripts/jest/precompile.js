// Usage: node precompile.js PROJECT … Compiles all modules that these projects' tests import, once per set of
// packages. Otherwise Jest's workers would all compile the same modules in the first run.
const { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } = require('node:fs');
const { availableParallelism } = require('node:os');
const { dirname, join } = require('node:path');
const { SearchSource } = require('@jest/core');
const { readConfigs } = require('jest-config');
const { ModuleMap } = require('jest-haste-map');
const Runtime = require('jest-runtime').default;
const { Worker } = require('jest-worker');
// Jest sets this as well, and Babel's output depends on it.
process.env.NODE_ENV ??= 'test';
const { CACHE_FOLDER, createTransformer } = require('./transformer.js');

const IMPORT = /\brequire(?:Actual)?\(["']([^"']+)["']\)/g;

/** Jest's own options for required modules. */
const TRANSFORM_OPTIONS = {
  instrument: false,
  supportsDynamicImport: false,
  supportsExportNamespaceFrom: false,
  supportsStaticESM: false,
  supportsTopLevelAwait: false,
};

const readProjects = () => readConfigs({ $0: '', _: [] }, [process.cwd()]).then(({ configs }) => configs);

async function prepare(project) {
  const config = (await readProjects()).find(({ displayName }) => displayName.name === project);
  const [, , options] = config.transform.find(([, path]) => path === require.resolve('./transformer.js'));
  const ignored = new RegExp(config.transformIgnorePatterns.join('|'));
  const resolver = Runtime.createResolver(config, ModuleMap.create(config.rootDir));
  const transformer = createTransformer(options);
  const conditions = ['require', 'default'].concat(config.haste.defaultPlatform ? 'react-native' : 'node');
  return { config, ignored, resolver, transformer, conditions };
}
const prepared = {};

/** Runs in a worker. Compiles a file and returns the files it imports. */
exports.compile = async (project, path) => {
  prepared[project] ??= prepare(project);
  const { config, ignored, resolver, transformer, conditions } = await prepared[project];
  if (!/\.[jt]sx?$/.test(path) || ignored.test(path)) return [];
  const { code } = transformer.process(readFileSync(path, 'utf8'), path, { config, ...TRANSFORM_OPTIONS });
  return [...code.matchAll(IMPORT)].flatMap(([, name]) => {
    try {
      return resolver.isCoreModule(name) ? [] : resolver.resolveModule(path, name, { conditions });
    } catch {
      // An optional package that isn't installed.
      return [];
    }
  });
};

async function main(names) {
  const marker = join(CACHE_FOLDER, `${names.join('-')}.done`);
  if (existsSync(marker)) return;
  // Delete the cache of other package or Node versions.
  if (!existsSync(CACHE_FOLDER)) rmSync(dirname(CACHE_FOLDER), { recursive: true, force: true });
  mkdirSync(CACHE_FOLDER, { recursive: true });
  const pool = new Worker(__filename, { exposedMethods: ['compile'], numWorkers: availableParallelism() });
  for (const config of await readProjects()) {
    const project = config.displayName.name;
    if (!names.includes(project)) continue;
    const found = new Set();
    const compileAll = (paths) =>
      Promise.all(
        paths.map(async (path) => {
          if (found.has(path)) return;
          found.add(path);
          await compileAll(await pool.compile(project, path));
        }),
      );
    const { hasteFS, resolver } = await Runtime.createContext(config, { console, maxWorkers: 1 });
    const search = new SearchSource({ config, hasteFS, resolver });
    const tests = hasteFS.getAllFiles().filter((path) => search.isTestFilePath(path));
    await compileAll([...config.setupFiles, ...config.setupFilesAfterEnv, ...tests]);
  }
  await pool.end();
  writeFileSync(marker, '');
}

if (require.main === module) void main(process.argv.slice(2));
