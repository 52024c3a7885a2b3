import { createSignal } from '../core/signal';

/** The app's own script; later ones can have such a name too. */
const ENTRY = /<script src="([^"]*\/index-[^"]*)" defer/;
const LONGEST_MS = 5000;

let isOut = false;
let looking: Promise<boolean> | undefined;
const changes = createSignal();

async function compare() {
  if (isOut) return true;
  try {
    const page = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(LONGEST_MS) });
    const offered = ENTRY.exec(await page.text())?.[1];
    isOut = !!offered && [...document.scripts].every((script) => script.getAttribute('src') !== offered);
  } catch {}
  if (isOut) changes.tell();
  return isOut;
}

/** Whether the server has another version than the page that runs: the files of the old one are gone then. */
export const newVersion = {
  isOut: () => isOut,
  watch: changes.watch,
  look() {
    looking ??= compare().finally(() => {
      looking = undefined;
    });
    return looking;
  },
  take: () => location.reload(),
};
