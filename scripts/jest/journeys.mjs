import { existsSync } from 'node:fs';
import startDatabase from './database.mjs';
import { load } from './load.mjs';

/** Prepares what all workers share: the database, the built app and the browser. */
export default async function prepareJourneys() {
  if (process.env.SITE) {
    // The mails to the test's accounts go to CONTACT_EMAIL.
    if (existsSync('.env')) process.loadEnvFile('.env');
  } else await startDatabase();
  if (!process.env.SITE && !process.env.APP_FOLDER) {
    const { buildLocalWeb } = load('../app-build.ts');
    process.env.APP_FOLDER = await buildLocalWeb();
  }
  if (process.platform === 'linux' && !process.env.BROWSER_PATH) {
    const { unpackBrowser } = await import('../browser.mjs');
    await unpackBrowser();
  }
}
