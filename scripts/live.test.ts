import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const ROOT = join(__dirname, '..');
const settings = {
  EXPO_PUBLIC_BACKEND_URL: 'https://abcdefghijklmnopqrst.supabase.co',
  EXPO_PUBLIC_BACKEND_KEY: 'key',
  EXPO_PUBLIC_APP_WEB_URL: 'https://zuzez.example',
  CONTACT_EMAIL: 'help@zuzez.example',
  SMTP_HOST: 'smtp.example',
  SMTP_USER: 'user',
  SMTP_PASS: '',
  SMTP_FROM: 'hello@zuzez.example',
};

function deploy(changed: Record<string, string>) {
  const { status, stderr, stdout } = spawnSync(
    process.execPath,
    [join(ROOT, 'node_modules/tsx/dist/cli.mjs'), join(ROOT, 'scripts/live.ts')],
    { cwd: ROOT, env: { ...process.env, ...settings, ...changed }, encoding: 'utf8' },
  );
  return { status, stderr, stdout };
}

test.each([
  [
    'an empty web origin and contact',
    { EXPO_PUBLIC_APP_WEB_URL: '', CONTACT_EMAIL: ' ' },
    'Missing in .env: EXPO_PUBLIC_APP_WEB_URL, CONTACT_EMAIL. .env.example explains them.',
  ],
  ['a missing SMTP password', {}, 'Missing in .env.secrets: SMTP_PASS. .env.secrets.example explains them.'],
  [
    'a web origin without https',
    { SMTP_PASS: 'x', EXPO_PUBLIC_APP_WEB_URL: 'zuzez.example' },
    'EXPO_PUBLIC_APP_WEB_URL has to be a web origin such as https://zuzez.co.za.',
  ],
  [
    'a project ID instead of a URL',
    { SMTP_PASS: 'x', EXPO_PUBLIC_BACKEND_URL: 'abcdefghijklmnopqrst' },
    'EXPO_PUBLIC_BACKEND_URL has to be a web origin such as https://abcdefghijklmnopqrst.supabase.co.',
  ],
  [
    'a minimum age under 13',
    { SMTP_PASS: 'x', EXPO_PUBLIC_MIN_AGE: '12' },
    'EXPO_PUBLIC_MIN_AGE has to be a whole number from 13 to 21.',
  ],
])('stops the deployment with one line: %s', (_, changed, message) => {
  expect(deploy(changed)).toEqual({ status: 1, stderr: `${message}\n`, stdout: '' });
});

/**
 * Replaces npm: logs each command with the web origin and its file, and fails when deploying the functions.
 */
const NPM = `
const { appendFileSync, readFileSync } = require('node:fs');
const args = process.argv.slice(6);
const file = args.find((arg, index) => /^--(env-)?file$/.test(args[index - 1]));
const text = file && readFileSync(file, 'utf8');
const origin = process.env.EXPO_PUBLIC_APP_WEB_URL;
appendFileSync(__filename + '.log', JSON.stringify({ command: args.join(' '), origin, text }) + '\\n');
if (args[0] === 'functions') { console.log('no connection'); process.exit(3); }
`;

test('stops after a failed command, with the same secret in functions and scheduler', () => {
  const folder = mkdtempSync(join(tmpdir(), 'npm-'));
  const npm = join(folder, 'npm.cjs');
  writeFileSync(npm, NPM);
  const changed = {
    EXPO_PUBLIC_APP_WEB_URL: 'https://zuzez.example/',
    SMTP_PASS: 'hidden',
    JOBS_SECRET: "it's",
    EXPO_PUBLIC_MIN_AGE: '18',
  };
  const { status, stdout, stderr } = deploy({ ...changed, npm_execpath: npm });
  const log = readFileSync(`${npm}.log`, 'utf8').trim().split('\n');
  const done: { command: string; origin: string; text?: string }[] = log.map((line) => JSON.parse(line));
  rmSync(folder, { recursive: true });

  expect([status, stderr]).toEqual([1, '✗ Functions\nno connection\n']);
  expect(done.map(({ command }) => command.split(' --')[0])).toEqual([
    'link',
    'config push',
    'db push',
    'secrets set',
    'db query',
    'functions deploy',
  ]);
  expect(done[1].origin).toBe('https://zuzez.example');
  expect(done[3].text).toContain(`JOBS_SECRET='it's'`);
  expect(done[4].text).toContain(`vault.update_secret(id, 'it''s')`);
  expect(done[4].text).toContain('update app.settings set min_age = 18 ');
  expect(stdout + done.map(({ command }) => command).join()).not.toMatch(/hidden|it's/);
});
