/**
 * Large code that few later screens share lies in a file of its own. The page names it and them
 * (`opening/build/finishPage.ts`), and it comes with the first of them.
 */
require('expo/src/Expo.fx.web');

type LoadBundle = (path: string) => Promise<void>;
const world = globalThis as { __loadBundleAsync?: LoadBundle };

const shared = document.querySelector<HTMLMetaElement>('meta[name=shared-code]');
const load = world.__loadBundleAsync;

if (shared && load) {
  const { content, dataset } = shared;
  const users = dataset.users?.split(' ');
  world.__loadBundleAsync = async (wanted) => {
    if (users?.some((name) => wanted.endsWith(name))) {
      // Both are on their way at once. But what is there runs at the next tap, also while the shared code is missing.
      const ahead = { rel: 'preload', as: 'script', href: wanted };
      document.head.append(Object.assign(document.createElement('link'), ahead));
      await load(content);
    }
    await load(wanted);
  };
}
