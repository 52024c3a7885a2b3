import { expo } from '../app.json';

type Settings = Record<string, string | undefined>;
export type Check = [name: string, passes: () => Promise<boolean>];

/** A new domain, deployment or schedule may need a minute. */
const MAX_TRIES = 9;
const RETRY_DELAY_MS = 10_000;

/** Returns the checks for a deployed app, which use it as a signed-out user. */
export function createLiveChecks(settings: Settings): Check[] {
  const { EXPO_PUBLIC_BACKEND_URL: backend, EXPO_PUBLIC_BACKEND_KEY: apikey = '' } = settings;
  const web = settings.EXPO_PUBLIC_APP_WEB_URL?.replace(/\/+$/, '');
  const read = (table: string, columns: string) =>
    fetch(`${backend}/rest/v1/${table}?select=${columns}&limit=1`, { headers: { apikey } });
  const callJob = (secret: string) =>
    fetch(`${backend}/functions/v1/send-push`, { method: 'POST', headers: { 'x-jobs-secret': secret } });
  const isRejected = ({ status }: Response) => status >= 400 && status < 500;
  const contains = async (path: string, text: string) => {
    const response = await fetch(web + path);
    return response.ok && (await response.text()).includes(text);
  };
  const checks: Check[] = [
    ['guests can read events', async () => (await read('events', 'id')).ok],
    ['guests can’t read system columns', async () => isRejected(await read('events', 'id,xmin'))],
    // The policy needs the request's path, which the platform has to pass to the database.
    ['guests can’t list all profiles', async () => !(await (await read('profiles', 'id')).json()).length],
    ['functions reject a wrong secret', async () => (await callJob('wrong')).status === 403],
    [`${web} shows the app`, () => contains('/', `<title>${expo.name}`)],
  ];
  // Static hosts return the page for unknown paths, so check the content as well.
  if (settings.APPLE_TEAM_ID)
    checks.push([
      'iPhones open links in the app',
      () => contains('/.well-known/apple-app-site-association', expo.ios.bundleIdentifier),
    ]);
  if (settings.ANDROID_FINGERPRINTS)
    checks.push([
      'Android phones open links in the app',
      () => contains('/.well-known/assetlinks.json', expo.android.package),
    ]);
  return checks;
}

/** Prints a line for each check; returns whether all passed. */
export async function runChecks(checks: Check[], pauseMs = RETRY_DELAY_MS) {
  const results = checks.map(async ([, passes]) => {
    for (let attempt = 1; ; attempt++) {
      if (await passes().catch(() => false)) return true;
      if (attempt === MAX_TRIES) return false;
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
    }
  });
  const passed = await Promise.all(results);
  for (const [index, [name]] of checks.entries()) console.log(`  ${passed[index] ? '✓' : '✗'} ${name}`);
  return passed.every(Boolean);
}
