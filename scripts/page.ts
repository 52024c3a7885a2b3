import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SHARED = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/;

const find = (folder: string, name: RegExp) =>
  (readdirSync(folder, { recursive: true }) as string[]).find((file) => name.test(file));

/**
 * Lets the browser begin with what the first screen needs: the icon font at once, and not the code that only
 * later screens share (`src/laterCode.web.ts` fetches it then).
 */
export function finishPage(folder: string) {
  const file = join(folder, 'index.html');
  const page = readFileSync(file, 'utf8');
  const head: string[] = [];
  const font = find(folder, /Feather\.[^/]*ttf$/);
  if (font) head.push(`<link rel="preload" as="font" crossorigin href="/${font.replaceAll('\\', '/')}">`);
  const shared = SHARED.exec(page)?.[1];
  if (shared) head.push(`<meta name="shared-code" content="${shared}">`);
  writeFileSync(file, page.replace(SHARED, '').replace('</head>', `${head.join('\n')}\n</head>`));
}
