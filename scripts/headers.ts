import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { FREE_RATES_URL, FREE_TILES_URL } from '../src/core/settings/freeServices';

const INLINE_SCRIPT = /<script>([\s\S]*?)<\/script>/g;

/** Hashes of the page's inline scripts, for the Content-Security-Policy. */
const inlineScriptHashes = (page: string) =>
  [...page.matchAll(INLINE_SCRIPT)]
    .map(([, script]) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`)
    .join(' ');

/** Returns the origins of the services in the settings, including the backend's WebSocket origin. */
function serviceOrigins(settings: Record<string, string | undefined>) {
  const rates = settings.EXPO_PUBLIC_RATES_URL || FREE_RATES_URL;
  const used = { EXPO_PUBLIC_MAP_TILES_URL: FREE_TILES_URL, ...settings, EXPO_PUBLIC_RATES_URL: rates };
  const urls = Object.entries(used)
    .filter(([name, value]) => /^EXPO_PUBLIC_.*_URL$/.test(name) && /^https?:/.test(value ?? ''))
    .flatMap(([name, value]) => {
      const { origin } = new URL(value as string);
      return name === 'EXPO_PUBLIC_BACKEND_URL' ? [origin, origin.replace(/^http/, 'ws')] : [origin];
    });
  return [...new Set(urls)].join(' ');
}

/** Completes `public/_headers` for the built page. */
export function finishHeaders(folder: string, settings: Record<string, string | undefined>) {
  const file = join(folder, '_headers');
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const headers = readFileSync(file, 'utf8')
    .replaceAll('{own scripts}', inlineScriptHashes(page))
    .replaceAll('{services}', serviceOrigins(settings));
  writeFileSync(file, headers);
  // The web host answers requests for missing files with the start page, which browsers would store for a year in their place, unless
  // their folder has its own page for that.
  for (const name of ['_expo', 'assets']) writeFileSync(join(folder, name, '404.html'), 'Not found');
}
