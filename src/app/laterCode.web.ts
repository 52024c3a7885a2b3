/**
 * Code that several later screens share lies in a file of its own. The page only names it (`opening/build/finishPage.ts`),
 * and it comes with the first part that uses it, not before the app.
 */
require('expo/src/Expo.fx');

type LoadBundle = (path: string) => Promise<void>;
const world = globalThis as { __loadBundleAsync?: LoadBundle };

const shared = document.querySelector<HTMLMetaElement>('meta[name=shared-code]');
const load = world.__loadBundleAsync;

if (shared && load) {
  const { content, dataset } = shared;
  const alone = dataset.alone?.split(' ');
  let isHere = false;
  world.__loadBundleAsync = async (wanted) => {
    if (!isHere && !alone?.includes(wanted)) {
      // Fetched beside the shared code but run after it: whoever asks for the part again takes it as soon as it has run.
      const ahead = { rel: 'preload', as: 'script', href: wanted };
      document.head.append(Object.assign(document.createElement('link'), ahead));
      await load(content);
      isHere = true;
    }
    await load(wanted);
  };
}
