import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expo } from '../app.json';
import { finishIndexHtml } from '../src/app/opening/build/finishPage';
import { addAppLinks } from './appLinks';
import { insertContactDetails } from './contact';
import { finishHeaders } from './headers';
import { addStaticAssets } from './staticAssets';

type Settings = Record<string, string | undefined>;

/** Returns the tags for link previews in messengers. Pictures need absolute URLs. */
function previewTags({ EXPO_PUBLIC_APP_WEB_URL = '' }: Settings) {
  const site = EXPO_PUBLIC_APP_WEB_URL.replace(/\/+$/, '');
  const tags = {
    'og:site_name': expo.name,
    'og:title': expo.name,
    'og:description': expo.web.description,
    'og:image': `${site}/logo.png`,
    'twitter:card': 'summary',
  };
  return Object.entries(tags).map(([name, content]) => `<meta property="${name}" content="${content}">`);
}

/**
 * Chunks that must work offline:
 * - the cached feed, events with RSVP, tickets and the profile
 * - settings, help, reports and the "Disappear now" confirmation
 * - the user's badges and nights, tutorials and an empty search result
 */
const OFFLINE_CHUNKS = [
  ...['EmptyFeedMessage', 'cachedEvents', 'CachedFeedNotice', 'eventPage'],
  ...['services', 'Haptics', 'SheetFrame', 'profilePage', 'MyTicketsSheet', 'QrCode', 'RsvpSheet'],
  ...['SettingsScreen', 'SafetyHubModal', 'EmergencySheet', 'ReportModal', 'PromptSheet'],
  ...['TutorialCenter', 'TutorialOverlay'],
  ...[
    'AchievementBadges',
    'StreakCard',
    'SceneLevelUpCard',
    'WrappedCard',
    'MemoriesCard',
    'VibePassportCard',
  ],
];
const isOfflineChunk = RegExp(`/(${OFFLINE_CHUNKS.join('|')})-[^/]*\\.js$`);

/** Files that `src/device/offlineApp.web.ts` caches: the initial bundle, shared chunks and `OFFLINE_CHUNKS`. */
function offlineFiles(folder: string, page: string) {
  const urlMatches = page.matchAll(
    /(?:src|href|name="shared-code" content)="(\/(?:_expo|assets)\/(?!.*\/opening-)[^"]+)"/g,
  );
  const parts = (readdirSync(folder, { recursive: true }) as string[])
    .map((name) => `/${name.replaceAll('\\', '/')}`)
    .filter((name) => isOfflineChunk.test(name));
  return [...new Set([...[...urlMatches].flatMap(([, names]) => names.split(' ')), ...parts])];
}

/** Turns the bundler's output into a complete website. */
export async function finishSite(folder: string, settings: Settings) {
  if (process.env.PLAIN_WEB !== 'true') await finishIndexHtml(folder, settings);
  addStaticAssets(folder);
  addAppLinks(folder, settings);
  insertContactDetails(folder, settings);
  const file = join(folder, 'index.html');
  const page = readFileSync(file, 'utf8');
  const offlineFilesTag = `<meta name="kept" content="${offlineFiles(folder, page).join(' ')}">`;
  writeFileSync(
    file,
    page.replace('</head>', [...previewTags(settings), offlineFilesTag, '</head>'].join('\n')),
  );
  finishHeaders(folder, settings);
}
