const WorkerEnvironment = require('../worker.js');

let startBackend;

/** On a phone neither the database's client nor Node's `fetch` works: the tests borrow both from outside. */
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

  /** What the app still has in mind ends with it. */
  async teardown() {
    for (const timer of this.timers) clearTimeout(timer);
    await super.teardown();
  }

  exportConditions() {
    return ['require', 'react-native'];
  }
};
