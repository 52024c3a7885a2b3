const { TestEnvironment } = require('jest-environment-node');

let browser;

/** What the internet holds or does can't change a test, and no request has to be looked at for it. */
const WITHOUT_INTERNET = '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1, EXCLUDE localhost';

/** No page lives long enough to win back the time that optimising its code takes. */
const UNOPTIMISED = '--js-flags=--no-maglev --no-turbofan';

/** What starts once in a worker and serves all its test files, one after the other. */
const kept = {
  /** The backend's process and its port; `server/testing.ts` hands it each file's database. */
  server: null,
  port: 0,
  /** Whether the running test did: `e2e/journey.ts` then keeps pictures of its devices. */
  hasFailed: false,
  browser: () => {
    browser ??= import('../browser.mjs').then(({ openBrowser }) =>
      openBrowser([WITHOUT_INTERNET, UNOPTIMISED]),
    );
    return browser;
  },
};

module.exports = class WorkerEnvironment extends TestEnvironment {
  async setup() {
    await super.setup();
    this.global.kept = kept;
  }

  handleTestEvent({ name }) {
    if (name === 'test_start') kept.hasFailed = false;
    if (name === 'test_fn_failure') kept.hasFailed = true;
  }
};
