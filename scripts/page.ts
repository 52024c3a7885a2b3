import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SHARED = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/;

/** What is seen until the app has started. */
const GROUND = '<style>body { background: #0d1112 }</style>';

const find = (folder: string, name: RegExp) =>
  (readdirSync(folder, { recursive: true }) as string[]).find((file) => name.test(file));

/**
 * Lets the browser begin with what the first screen needs: the icon font at once, and the code that only
 * later screens share in idle time (`src/laterCode.web.ts` waits for it).
 */
export function finishPage(folder: string) {
  const file = join(folder, 'index.html');
  let page = readFileSync(file, 'utf8');
  const font = find(folder, /Feather\.[^/]*ttf$/);
  const head = [GROUND];
  if (font) head.push(`<link rel="preload" as="font" crossorigin href="/${font.replaceAll('\\', '/')}">`);
  const shared = SHARED.exec(page)?.[1];
  if (shared) head.push(`<link rel="prefetch" as="script" data-shared-code href="${shared}">`);
  page = page.replace(SHARED, '').replace('</head>', `${head.join('\n')}\n</head>`);
  writeFileSync(file, page);
}
