import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { AHEAD, DAY } from '../../../core/time/time';
import { openingPath, TRENDING_PATH, trendingBody } from '../../../data/events/openingRequests';
import { LONGEST_DAYS } from '../../../data/events/whyClosed';
import { THEME_KEY, THEMES } from '../../../theme/themes';
import { openingScript } from './openingScript';
import { shareOut } from './shareOut';

const SCRIPTS = '_expo/static/js/web';
const SHARED = /<script src="([^"]*\/__common-[^"]*)" defer><\/script>/;
const APP = /<script src="([^"]*\/index-[^"]*)" defer>/;
const FONTS = /(Feather|material-icons)\.[^/]*ttf$/;

/** Nearly all of a script with this line runs at once: a browser that knows it makes it ready while it loads. */
const READ_WHOLE = '//# allFunctionsCalledOnLoad\n';

const COLOURS = Object.entries(THEMES).map(([group, themes]) => [
  group,
  themes.map(({ background, primary }) => [background, primary]),
]);

/** The page begins in the colours that this browser showed last. */
const lastColours = `<script>try {
  const { gender, index } = JSON.parse(localStorage.getItem(${JSON.stringify(THEME_KEY)}));
  const [ground, light] = ${JSON.stringify(Object.fromEntries(COLOURS))}[gender][index];
  document.documentElement.style.cssText = '--ground:' + ground + ';--light:' + light;
} catch {}</script>`;

/**
 * Asks for the first events and what trends while the app's code is on its way; `src/core/backend/backendFetch.web.ts`
 * hands the answers over. A member's sign-in that has to be renewed first is left to the app.
 */
const askAhead = (backend: string, key: string) => `<script>{
  const backend = new URL(${JSON.stringify(backend)}, location.origin).href.replace(/\\/+$/, '');
  const daysAgo = (days) => new Date(Date.now() + ${AHEAD} - days * ${DAY}).toISOString().slice(0, 10);
  const url = backend + ${JSON.stringify(openingPath('TODAY', 'EARLIEST'))}
    .replace('TODAY', daysAgo(0)).replace('EARLIEST', daysAgo(${LONGEST_DAYS}));
  let session = null;
  try {
    session = JSON.parse(localStorage.getItem('sb-' + new URL(backend).hostname.split('.')[0] + '-auth-token'));
  } catch {}
  if (!session || session.expires_at * 1000 > Date.now() + 120000) {
    const apikey = ${JSON.stringify(key)};
    const token = session ? session.access_token : apikey;
    const headers = { apikey, authorization: 'Bearer ' + token, 'content-type': 'application/json' };
    const ask = (url, given) => fetch(url, given).catch(() => null);
    const trending = backend + ${JSON.stringify(TRENDING_PATH)};
    const body = ${JSON.stringify(trendingBody)};
    window.askedAhead = {
      userId: session ? session.user.id : null,
      token,
      answers: {
        [url]: ask(url, { headers: { ...headers, prefer: 'count=estimated' } }),
        [trending + body]: ask(trending, { method: 'POST', headers, body }),
      },
    };
  }
}</script>`;

/**
 * Lets the browser begin with what the first screen needs: the first events, the script that shows them before
 * the app runs (`src/app/opening`), and the icon fonts. Later screens bring what they need themselves.
 */
export async function finishPage(folder: string, settings: Record<string, string | undefined>) {
  const file = join(folder, 'index.html');
  let page = readFileSync(file, 'utf8');
  const [, shared] = SHARED.exec(page) ?? [];
  const [, app] = APP.exec(page) ?? [];
  if (!shared || !app) throw new Error('The page names its scripts in another way.');
  const { renamed, users } = shareOut(join(folder, SCRIPTS), basename(app), basename(shared));
  page = renamed(page.replace(SHARED, ''));
  const [, entry] = APP.exec(page)!;
  writeFileSync(join(folder, entry), READ_WHOLE + readFileSync(join(folder, entry), 'utf8'));

  const fonts = (readdirSync(folder, { recursive: true }) as string[]).flatMap((name) => {
    const family = FONTS.exec(name)?.[1].toLowerCase();
    const url = `/${name.replaceAll('\\', '/')}`;
    const face = `<style>@font-face { font-family: ${family}; src: url(${url}) }</style>`;
    return family ? [`<link rel="preload" as="font" crossorigin href="${url}">`, face] : [];
  });
  const head = [
    lastColours,
    ...fonts,
    `<meta name="shared-code" content="${renamed(shared)}" data-users="${users.join(' ')}">`,
  ];
  const { EXPO_PUBLIC_BACKEND_URL: backend, EXPO_PUBLIC_BACKEND_KEY: key } = settings;
  if (backend && key) {
    const opening = READ_WHOLE + (await openingScript(settings));
    const name = `opening-${createHash('md5').update(opening).digest('hex')}.js`;
    writeFileSync(join(folder, SCRIPTS, name), opening);
    head.unshift(askAhead(backend, key), `<script src="/${SCRIPTS}/${name}" defer></script>`);
  }
  writeFileSync(
    file,
    page.replace('</head>', () => `${head.join('\n')}\n</head>`),
  );
}
