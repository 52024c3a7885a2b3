/*
 * Reports empty backend settings in a single console message and returns normally either way.
 */
import { BACKEND_KEY, BACKEND_URL } from './settings';

/** Logs missing required settings. The app starts anyway. */
export function validateEnv(
  settings = { EXPO_PUBLIC_BACKEND_URL: BACKEND_URL, EXPO_PUBLIC_BACKEND_KEY: BACKEND_KEY },
) {
  // An empty string counts as missing, which is what the settings module yields for an unset
  // variable.
  const missing = Object.entries(settings).filter(([, value]) => !value);
  if (missing.length === 0) return;
  console.error(
    [
      '[Dav Orozo] Missing required environment variables:',
      ...missing.map(([name]) => `  ${name}`),
      '',
      'Create a .env file at the project root. See .env.example for the required keys.',
    ].join('\n'),
  );
}
