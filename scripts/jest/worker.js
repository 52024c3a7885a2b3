const { TestEnvironment } = require('jest-environment-node');

let browser;

/**
 * Block the internet, so that external services can't affect a test. Faster than intercepting each request.
 */
const WITHOUT_INTERNET = '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1, EXCLUDE localhost';

/** Pages are too short-lived to benefit from the optimising compilers. */
const UNOPTIMISED = '--js-flags=--no-maglev --no-turbofan';

/** Resources that a test worker starts once for all its test files. */
const kept = {
  /** The backend's process and port; `server/testing.ts` passes it the database of each file. */
  server: null,
  port: 0,
  /** Whether the running test has failed: `e2e/journey.ts` then saves screenshots. */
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
