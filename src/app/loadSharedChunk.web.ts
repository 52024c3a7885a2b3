/**
 * Loads the code of later screens in a release. Some need code that lies in files of its own
 * (`opening/build/splitSharedChunk.ts`): their paths end with its numbers, as in `Name.js#0,2`, and the page lists those files.
 */
const sharedChunkTag =
  document.querySelector<HTMLMetaElement>('meta[name=shared-code]')?.content.split(' ') ?? [];
const scripts = new Map<string, Promise<void>>();

/** Each runs once. One that could not be loaded is tried again the next time. */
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
  const [href, numbers] = path.split('#');
  if (numbers) {
    // All are on their way at once. But what is there runs at the next tap, also while the shared code is missing.
    const preloadProps = { rel: 'preload', as: 'script', href };
    document.head.append(Object.assign(document.createElement('link'), preloadProps));
    await Promise.all(numbers.split(',').map((at) => runScript(sharedChunkTag[+at])));
  }
  await runScript(href);
}

// The toolkit's own loader also reloads what changes during development.
if (__DEV__) require('expo/src/Expo.fx.web');
else {
  // The map and the whole icon fonts find their files by the address of the first script, which is only known now.
  const { getBundleUrl } = require('expo/build/utils/getBundleUrl.web');
  const __ExpoImportMetaRegistry = { url: getBundleUrl() };
  Object.assign(globalThis, { __loadBundleAsync: loadCode, __ExpoImportMetaRegistry });
}
