const WorkerEnvironment = require('../worker.js');

let startBackend;

/**
 * In the React Native environment neither the database client nor Node's `fetch` works, so take both from
 * Node.
 */
module.exports = class ButtonsEnvironment extends WorkerEnvironment {
  timers = new Set();

  async setup() {
    await super.setup();
    globalThis.kept = this.global.kept;
    startBackend ??= (await import('../load.mjs')).load('../../server/testing.ts').startBackend;
    this.global.lent = { startBackend, fetch, Headers, Request, Response, FormData, Blob };
    for (const name of ['setTimeout', 'setInterval']) {
      const start = this.global[name];
      this.global[name] = (...given) => {
        const timer = start(...given);
        this.timers.add(timer);
        return timer;
      };
    }
  }

  /** Clears the app's pending timers. */
  async teardown() {
    for (const timer of this.timers) clearTimeout(timer);
    await super.teardown();
  }

  exportConditions() {
    return ['require', 'react-native'];
  }
};
