// Compiles with Babel and caches the result in .data/compiled for all projects and workers. Jest's own cache
// is separate for each project.
const { createHash } = require('node:crypto');
const { mkdirSync, readFileSync, renameSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const babelJest = require('babel-jest').default;

const ROOT = join(__dirname, '../..');

const hash = (...parts) => {
  const sha1 = createHash('sha1');
  for (const part of parts) sha1.update(part ?? '').update('\0');
  return sha1.digest('hex');
};

const { NODE_ENV, BABEL_ENV } = process.env;
const environment = hash(readFileSync(join(ROOT, 'package-lock.json')), process.version, NODE_ENV, BABEL_ENV);

/**
 * Folder of the compiled files, named by a hash of the packages, the Node version and Babel's environment.
 */
exports.CACHE_FOLDER = join(ROOT, '.data/compiled', environment);

exports.createTransformer = (options) => {
  const babel = babelJest.createTransformer(options);
  /** Hash of everything except the source that affects the compiled code. */
  const contextOf = (path, request) =>
    hash(
      environment,
      JSON.stringify(options),
      path,
      JSON.stringify([
        request.instrument,
        request.supportsDynamicImport,
        request.supportsExportNamespaceFrom,
        request.supportsStaticESM,
        request.supportsTopLevelAwait,
      ]),
    );
  return {
    canInstrument: true,
    getCacheKey: (source, path, request) => hash(contextOf(path, request), source),
    process(source, path, request) {
      // A changed source replaces its old entry.
      const file = join(exports.CACHE_FOLDER, contextOf(path, request));
      const version = hash(source);
      try {
        const entry = readFileSync(file, 'utf8');
        if (entry.startsWith(version)) return { code: entry.slice(version.length) };
      } catch {
        // The file isn't cached yet.
      }
      const { code } = babel.process(source, path, request);
      mkdirSync(exports.CACHE_FOLDER, { recursive: true });
      // Write to a temporary file first, so that other workers never read half a file.
      const draft = `${file}.${process.pid}`;
      writeFileSync(draft, version + code);
      renameSync(draft, file);
      return { code };
    },
  };
};
