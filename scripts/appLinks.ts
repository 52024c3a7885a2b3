import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expo } from '../app.json';
import { folders, pages } from '../src/shell/links/appPaths.json';

const APPLE_FILE = 'apple-app-site-association';

/**
 * Returns the files that let phones open the site's links in the app. iOS also uses them to autofill
 * passwords.
 */
const appLinkFiles = (team: string, fingerprints: string[]) => ({
  [APPLE_FILE]: team && {
    applinks: {
      details: [
        {
          appIDs: [`${team}.${expo.ios.bundleIdentifier}`],
          components: [...pages, ...folders.map((folder) => `${folder}*`)].map((path) => ({ '/': path })),
        },
      ],
    },
    webcredentials: { apps: [`${team}.${expo.ios.bundleIdentifier}`] },
  },
  'assetlinks.json': fingerprints.length > 0 && [
    {
      relation: ['delegate_permission/common.handle_all_urls'],
      target: {
        namespace: 'android_app',
        package_name: expo.android.package,
        sha256_cert_fingerprints: fingerprints,
      },
    },
  ],
});

/** Writes the app link files to /.well-known, except for platforms without settings. */
export function addAppLinks(folder: string, settings: Record<string, string | undefined>) {
  const wellKnownFolder = join(folder, '.well-known');
  const fingerprints = (settings.ANDROID_FINGERPRINTS ?? '').split(/[\s,]+/).filter(Boolean);
  const files = appLinkFiles(settings.APPLE_TEAM_ID?.trim() ?? '', fingerprints);
  for (const [name, content] of Object.entries(files)) {
    if (!content) continue;
    mkdirSync(wellKnownFolder, { recursive: true });
    writeFileSync(join(wellKnownFolder, name), JSON.stringify(content));
  }
  // The file has no extension, so set its content type. If the file is missing, static hosts return the page,
  // which iOS rejects.
  if (files[APPLE_FILE])
    appendFileSync(
      join(folder, '_headers'),
      `\n/.well-known/${APPLE_FILE}\n  Content-Type: application/json\n`,
    );
}
