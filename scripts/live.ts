import { randomBytes } from 'node:crypto';
import { appendFileSync, existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expo } from '../app.json';
import { ROOT } from '../server/cluster';
import { parseMinAge } from '../src/core/settings/minAge';
import { runCommand } from './app-build';
import { createLiveChecks, runChecks } from './liveChecks';
import { UserFacingError } from './world';

const REQUIRED_SETTINGS = {
  '.env': ['EXPO_PUBLIC_BACKEND_URL', 'EXPO_PUBLIC_BACKEND_KEY', 'EXPO_PUBLIC_APP_WEB_URL', 'CONTACT_EMAIL'],
  '.env.secrets': ['SMTP_HOST', 'SMTP_USER', 'SMTP_PASS', 'SMTP_FROM'],
};
const EXAMPLE_ORIGINS = {
  EXPO_PUBLIC_BACKEND_URL: 'https://abcdefghijklmnopqrst.supabase.co',
  EXPO_PUBLIC_APP_WEB_URL: 'https://zuzez.co.za',
};
/** Settings of the edge functions. Keys for the mail service and local commands aren't uploaded. */
const FUNCTION_SETTINGS =
  /^(JOBS_SECRET|APP_WEB_URL|CONTACT_EMAIL|MUSIC_.+|PUSH_SERVICE_URL|IMAGE_PROXY_URL|GEOCODER_URL|WEATHER_URL)$/;

function readSettings() {
  for (const [file, names] of Object.entries(REQUIRED_SETTINGS)) {
    if (existsSync(join(ROOT, file))) process.loadEnvFile(join(ROOT, file));
    const missing = names.filter((name) => !process.env[name]?.trim());
    if (missing.length)
      throw new UserFacingError(`Missing in ${file}: ${missing.join(', ')}. ${file}.example explains them.`);
  }
  // The Supabase CLI rejects an empty token, so delete empty variables.
  for (const [name, value] of Object.entries(process.env)) if (!value) delete process.env[name];
  for (const [name, example] of Object.entries(EXAMPLE_ORIGINS)) {
    const origin = process.env[name]!.trim().replace(/\/+$/, '');
    if (!/^https:\/\/[^/\s]+$/.test(origin))
      throw new UserFacingError(`${name} has to be a web origin such as ${example}.`);
    process.env[name] = origin; // email links append a path to it
  }
  if (!parseMinAge(process.env.EXPO_PUBLIC_MIN_AGE))
    throw new UserFacingError('EXPO_PUBLIC_MIN_AGE has to be a whole number from 13 to 21.');
  process.env.APP_WEB_URL = process.env.EXPO_PUBLIC_APP_WEB_URL;
  if (process.env.JOBS_SECRET) return;
  process.env.JOBS_SECRET = randomBytes(32).toString('hex');
  appendFileSync(join(ROOT, '.env.secrets'), `\nJOBS_SECRET=${process.env.JOBS_SECRET}\n`, { mode: 0o600 });
}

/** Runs a command from the package registry, without the shell that `npx` needs on Windows. */
const npx = (args: string[]) =>
  runCommand(process.execPath, [process.env.npm_execpath!, 'exec', '--yes', '--', ...args], { CI: '1' });

/**
 * Runs a command from the package registry and prints its result. Fails with the command, unless
 * `acceptsFailure` accepts its output.
 */
async function step(title: string, args: string[], acceptsFailure = (_output: string) => false) {
  const { code, output } = await npx(args);
  if (code !== 0 && !acceptsFailure(output))
    throw new UserFacingError(`✗ ${title}\n${output.trim().slice(-3000)}`);
  console.log(`✓ ${title}`);
}
const runSupabase = (title: string, args: string[], acceptsFailure?: (output: string) => boolean) =>
  step(title, ['supabase@3', ...args], acceptsFailure);

/**
 * Passes the text to `use` in a temporary file. Other users of this computer could read it in a command's
 * arguments.
 */
async function withTempFile(text: string, use: (file: string) => Promise<void>) {
  const folder = mkdtempSync(join(tmpdir(), 'live-'));
  const file = join(folder, 'secrets');
  try {
    writeFileSync(file, text, { mode: 0o600 });
    await use(file);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

async function setSecrets() {
  const settings = Object.entries(process.env).filter(
    ([name, value]) => value && FUNCTION_SETTINGS.test(name),
  );
  await withTempFile(settings.map(([name, value]) => `${name}='${value}'`).join('\n'), (file) =>
    runSupabase('Secrets of the functions', ['secrets', 'set', '--yes', '--env-file', file]),
  );
  // Update the vault here: `db push` does so only with a new migration. With another computer's secret, the
  // functions would reject the scheduler.
  const secret = process.env.JOBS_SECRET!.replaceAll("'", "''");
  await withTempFile(
    `with settings as (update app.settings set min_age = ${parseMinAge(process.env.EXPO_PUBLIC_MIN_AGE)} where true)
     select vault.update_secret(id, '${secret}') from vault.secrets where name = 'jobs_secret'`,
    (file) =>
      runSupabase('Minimum age and secret of the scheduler', [
        'db',
        'query',
        '--remote',
        '--yes',
        '--file',
        file,
      ]),
  );
}

async function deployWeb() {
  const tsx = join(ROOT, 'node_modules/tsx/dist/cli.mjs');
  const { code, output } = await runCommand(process.execPath, [tsx, 'scripts/build.ts', 'web']);
  if (code !== 0) throw new UserFacingError(`✗ Build of the web app\n${output.trim().slice(-3000)}`);
  const pages = ['wrangler@4', 'pages'];
  const create = [...pages, 'project', 'create', expo.slug, '--production-branch', 'main'];
  await step('Project at the web host', create, (errorOutput) => /already exists/.test(errorOutput));
  const project = ['--project-name', expo.slug, '--branch', 'main', '--commit-dirty'];
  await step('Web app', [...pages, 'deploy', 'dist/web', ...project]);
}

const query = (sql: string) =>
  npx(['supabase@3', 'db', 'query', '--remote', '--yes', '--output-format', 'json', sql]);

/** Fails with a division by zero until a job has succeeded. */
const JOBS_SUCCEEDED_QUERY = `select 1 / count(*) from cron.job_run_details where status = 'succeeded'`;

async function goLive() {
  const [project] = new URL(process.env.EXPO_PUBLIC_BACKEND_URL!).hostname.split('.');
  await runSupabase('Project', ['link', '--project-ref', process.env.SUPABASE_PROJECT_ID || project]);
  // The upload limit comes last because the free plan refuses it; videos are limited to 50 MB there.
  await runSupabase('Sign-in and email', ['config', 'push', '--yes'], (output) =>
    /upgrade to pro/i.test(output),
  );
  await runSupabase('Database', ['db', 'push', '--remote', '--yes']);
  await setSecrets();
  await runSupabase('Functions', ['functions', 'deploy', '--yes']);
  await deployWeb();
  console.log('\nChecks, which may take a minute:');
  const checks = createLiveChecks(process.env);
  checks.push(['scheduled jobs run', async () => (await query(JOBS_SUCCEEDED_QUERY)).code === 0]);
  if (!(await runChecks(checks))) throw new UserFacingError('LIVE.md says what to do about each ✗.');
}

async function makeAdmin(name = '') {
  // Check the name, because it is inserted into SQL.
  if (!/^[A-Za-z0-9_.]{3,24}$/.test(name))
    throw new UserFacingError('Name the account: npm run live -- admin USERNAME');
  const { code, output } = await query(
    `update profiles set role = 'admin' where lower(username) = lower('${name}') returning username`,
  );
  if (code !== 0) throw new UserFacingError(output);
  if (!output.includes('"username"')) throw new UserFacingError(`There is no account @${name}.`);
  console.log(`@${name} can open the console now.`);
}

const [task, name] = process.argv.slice(2);

async function main() {
  readSettings();
  await (task === 'admin' ? makeAdmin(name) : goLive());
}

main().catch((error: Error) => {
  console.error(error instanceof UserFacingError ? error.message : error);
  process.exit(1);
});
