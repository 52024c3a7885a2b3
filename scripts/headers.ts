import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { FREE_RATES, FREE_TILES } from '../src/core/settings/freeServices';

const INLINE_SCRIPT = /<script>([\s\S]*?)<\/script>/g;

/** The scripts that stand in the page itself, each by what it says. */
const inlineScriptHashes = (page: string) =>
  [...page.matchAll(INLINE_SCRIPT)]
    .map(([, script]) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`)
    .join(' ');

/** Where the app's settings lead; the backend tells of live changes by another protocol. */
function serviceOrigins(settings: Record<string, string | undefined>) {
  const rates = settings.EXPO_PUBLIC_RATES_URL || FREE_RATES;
  const used = { EXPO_PUBLIC_MAP_TILES_URL: FREE_TILES, ...settings, EXPO_PUBLIC_RATES_URL: rates };
  const urls = Object.entries(used)
    .filter(([name, value]) => /^EXPO_PUBLIC_.*_URL$/.test(name) && /^https?:/.test(value ?? ''))
    .flatMap(([name, value]) => {
      const { origin } = new URL(value as string);
      return name === 'EXPO_PUBLIC_BACKEND_URL' ? [origin, origin.replace(/^http/, 'ws')] : [origin];
    });
  return [...new Set(urls)].join(' ');
}

/** Completes `public/_headers` for the finished page. */
export function finishHeaders(folder: string, settings: Record<string, string | undefined>) {
  const file = join(folder, '_headers');
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const headers = readFileSync(file, 'utf8')
    .replaceAll('{own scripts}', inlineScriptHashes(page))
    .replaceAll('{services}', serviceOrigins(settings));
  writeFileSync(file, headers);
}
