import { BASE_CSS } from './plain/native';

/** Two frames later what was asked for stands on screen. */
export const drawn = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

const closestLabel = (element: Element) => element.closest('[aria-label]')?.getAttribute('aria-label');

/** Holds all covers: an event's page may lie over the feed. */
function createContainer() {
  const box = document.createElement('div');
  box.id = 'opening';
  box.innerHTML = `<style>${BASE_CSS}</style>`;
  document.body.append(box);
  return box;
}

/** Answers a tap before the app runs; true when that is all there was to it. */
type OnTap = (label: string | null | undefined, target: Element) => boolean;

/** Lays what is written over the page until the app stands there; what was tapped meanwhile is tapped then. */
export function cover(html: string, onTap: OnTap = () => false) {
  const all = document.querySelector('#opening') ?? createContainer();
  const box = document.createElement('div');
  box.className = 'cover';
  box.innerHTML = html;
  all.append(box);
  const remove = () => {
    box.remove();
    if (!all.querySelector('.cover')) all.remove();
  };

  let tap: { x: number; y: number; name?: string | null } | undefined;
  box.addEventListener('click', ({ clientX: x, clientY: y, target }) => {
    const name = closestLabel(target as Element);
    if (onTap(name, target as Element)) return;
    tap = { x, y, name };
    box.classList.add('busy');
  });
  // A window that turns waits for the app.
  const width = innerWidth;
  addEventListener('resize', () => innerWidth !== width && remove());

  return {
    box,
    remove,
    /** Nothing is waiting to be tapped any more. */
    forget() {
      tap = undefined;
      box.classList.remove('busy');
    },
    async leave() {
      await drawn();
      remove();
      // Another cover may lie over the app.
      const below =
        tap && document.elementsFromPoint(tap.x, tap.y).find((element) => !element.closest('#opening'));
      const there = below as HTMLElement | undefined;
      // Something else may lie there by now.
      if (!there || closestLabel(there) !== tap?.name) return;
      there.focus();
      there.click();
    },
  };
}

/** The answer to what the page has asked for, unless the app was quicker. */
export async function read(request?: Promise<Response | null>) {
  const response = await request;
  return response?.ok && !response.bodyUsed ? response.clone().json() : null;
}

/** Where the page no longer says that the app is opening, the app is there. */
export const isAppLoading = () => !!document.querySelector('#root .opening');
