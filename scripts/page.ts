import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SHARED = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/;

/** What is seen until the app has started: its ground and a turning ring. */
const GROUND = `<style>
body { background: #0d1112 }
.opening { margin: auto; width: 32px; height: 32px; border-radius: 50%; border: 3px solid #00f2ff33;
  border-top-color: #00f2ff; animation: turn 0.8s linear infinite }
@keyframes turn { to { transform: rotate(1turn) } }
</style>`;
const RING = '<div class="opening" role="progressbar" aria-label="Opening"></div>';

const find = (folder: string, name: RegExp) =>
  (readdirSync(folder, { recursive: true }) as string[]).find((file) => name.test(file));

/**
 * Lets the browser begin with what the first screen needs: the icon font at once, and not the code that only
 * later screens share (`src/laterCode.web.ts` fetches it then).
 */
export function finishPage(folder: string) {
  const file = join(folder, 'index.html');
  let page = readFileSync(file, 'utf8');
  const font = find(folder, /Feather\.[^/]*ttf$/);
  const head = [GROUND];
  if (font) head.push(`<link rel="preload" as="font" crossorigin href="/${font.replaceAll('\\', '/')}">`);
  const shared = SHARED.exec(page)?.[1];
  if (shared) head.push(`<meta name="shared-code" content="${shared}">`);
  page = page
    .replace(SHARED, '')
    .replace('</head>', `${head.join('\n')}\n</head>`)
    .replace('<div id="root">', `<div id="root">${RING}`);
  writeFileSync(file, page);
}
