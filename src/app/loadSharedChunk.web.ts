/*
 * Loads the chunks of lazy screens in production. A path such as `Name.js#0,2` also needs shared chunks 0 and 2
 * of the list in the page's meta tag (see `opening/build/splitSharedChunk.ts`).
 */

const sharedFiles =
  document.querySelector<HTMLMetaElement>('meta[name=shared-code]')?.content.split(' ') ?? [];
const scripts = new Map<string, Promise<void>>();

/** Runs a script once. After an error, the next call tries again. */
function runScript(src: string) {
  const running =
    scripts.get(src) ??
    new Promise<void>((resolve, reject) => {
      const onerror = () => {
        scripts.delete(src);
        reject(new Error(`${src} could not be loaded`));
      };
      document.head.append(
        Object.assign(document.createElement('script'), { src, onload: () => resolve(), onerror }),
      );
    });
  scripts.set(src, running);
  return running;
}

async function loadCode(path: string) {
  const [file, numbers] = path.split('#');
  const href = file.startsWith('/') ? file : `/_expo/static/js/web/${file}`; // a plain build has whole paths
  if (numbers) {
    // Preload the chunk in parallel, but run it only after the shared code that it depends on.
    const preloadProps = { rel: 'preload', as: 'script', href };
    document.head.append(Object.assign(document.createElement('link'), preloadProps));
    await Promise.all(numbers.split(',').map((index) => runScript(sharedFiles[+index])));
  }
  await runScript(href);
}

// Use Expo's own loader in development, because it supports hot reloading.
if (__DEV__) require('expo/src/Expo.fx.web');
else {
  // The map and the icon fonts resolve their files relative to the first script's URL, which is only known now.
  const { getBundleUrl } = require('expo/build/utils/getBundleUrl.web');
  const __ExpoImportMetaRegistry = { url: getBundleUrl() };
  Object.assign(globalThis, { __loadBundleAsync: loadCode, __ExpoImportMetaRegistry });
}
