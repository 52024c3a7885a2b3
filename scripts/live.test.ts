import { spawnSync } from 'node:child_process';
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

test.each([
  [
    'an empty web origin and contact',
    { EXPO_PUBLIC_APP_WEB_URL: '', CONTACT_EMAIL: ' ' },
    'Missing in .env: EXPO_PUBLIC_APP_WEB_URL, CONTACT_EMAIL. .env.example explains them.',
  ],
  [
    'an incomplete mail service',
    {},
    'Missing in .env.secrets: SMTP_PASS. .env.secrets.example explains them.',
  ],
  [
    'a web origin without https',
    { SMTP_PASS: 'x', EXPO_PUBLIC_APP_WEB_URL: 'zuzez.example' },
    'EXPO_PUBLIC_APP_WEB_URL has to be a web origin such as https://zuzez.co.za.',
  ],
])('deploying stops at %s with one line', (_, changed, message) => {
  const { status, stderr, stdout } = spawnSync(
    process.execPath,
    [join(ROOT, 'node_modules/tsx/dist/cli.mjs'), join(ROOT, 'scripts/live.ts')],
    { cwd: ROOT, env: { ...process.env, ...settings, ...changed }, encoding: 'utf8' },
  );
  expect({ status, stderr, stdout }).toEqual({ status: 1, stderr: `${message}\n`, stdout: '' });
});
