/**
 * Code that several later screens share lies in a file of its own. The page only names it (`scripts/page.ts`),
 * and it comes with the first of those screens, not before the app.
 */
type LoadBundle = (path: string) => Promise<void>;
const world = globalThis as { __loadBundleAsync?: LoadBundle };

const shared = document.querySelector<HTMLLinkElement>('link[data-shared-code]');
const load = world.__loadBundleAsync;

if (shared && load) {
  const path = new URL(shared.href).pathname;
  world.__loadBundleAsync = async (wanted) => {
    await Promise.all([load(path), load(wanted)]);
  };
}
