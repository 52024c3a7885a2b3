/**
 * Code that several later screens share lies in a file of its own. The page only names it (`scripts/page.ts`),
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
  world.__loadBundleAsync = async (wanted) => {
    await Promise.all([alone?.includes(wanted) || load(content), load(wanted)]);
  };
}
