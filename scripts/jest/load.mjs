import { createRequire } from 'node:module';
import { register } from 'tsx/cjs/api';

/** A TypeScript module of this project, for the parts of Jest that run outside its tests. */
export function load(path) {
  const unregister = register();
  try {
    return createRequire(import.meta.url)(path);
  } finally {
    unregister();
  }
}
