import { createRequire } from 'node:module';
import { register } from 'tsx/cjs/api';

/** Loads a TypeScript module of this project into the parts of Jest that run outside of tests. */
export function load(path) {
  const unregister = register();
  try {
    return createRequire(import.meta.url)(path);
  } finally {
    unregister();
  }
}
