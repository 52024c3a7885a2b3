const { TestEnvironment } = require('jest-environment-node');

let browser;

/** What starts once in a worker and serves all its test files, one after the other. */
const kept = {
  /** The backend's process and its port; `server/testing.ts` hands it each file's database. */
  server: null,
  port: 0,
  browser: () => {
    browser ??= import('../browser.mjs').then(({ openBrowser }) => openBrowser());
    return browser;
  },
};

module.exports = class WorkerEnvironment extends TestEnvironment {
  async setup() {
    await super.setup();
    this.global.kept = kept;
  }
};
