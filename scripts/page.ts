import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SHARED = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/;
const APP = /<script src="([^"]*\/index-[^"]*)" defer>/;
const FONTS = /(Feather|material-icons)\.[^/]*ttf$/;

/** Nearly all of the app's script runs at the start: a browser that knows this line makes it ready while it loads. */
const READ_WHOLE = '//# allFunctionsCalledOnLoad\n';

/**
 * Lets the browser begin with what the first screen needs: the icon fonts at once, and not the code that only
 * later screens share (`src/laterCode.web.ts` fetches it then).
 */
export function finishPage(folder: string) {
  const file = join(folder, 'index.html');
  const page = readFileSync(file, 'utf8');
  const head = (readdirSync(folder, { recursive: true }) as string[])
    .filter((name) => FONTS.test(name))
    .map((font) => `<link rel="preload" as="font" crossorigin href="/${font.replaceAll('\\', '/')}">`);
  const shared = SHARED.exec(page)?.[1];
  if (shared) head.push(`<meta name="shared-code" content="${shared}">`);
  writeFileSync(file, page.replace(SHARED, '').replace('</head>', `${head.join('\n')}\n</head>`));

  const app = join(folder, APP.exec(page)?.[1] ?? '');
  const script = readFileSync(app, 'utf8');
  if (!script.startsWith(READ_WHOLE)) writeFileSync(app, READ_WHOLE + script);
}
