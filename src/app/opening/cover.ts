import { BASE_CSS } from './plain/native';

/** Resolves after two frames, when the last change is on screen. */
export const drawn = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

const closestLabel = (element: Element) => element.closest('[aria-label]')?.getAttribute('aria-label');

/** Creates the element that contains all covers: an event page may cover the feed. */
function createContainer() {
  const box = document.createElement('div');
  box.id = 'opening';
  box.innerHTML = `<style>${BASE_CSS}</style>`;
  document.body.append(box);
  return box;
}

/** Handles a tap before the app runs. Returns true if the app doesn't have to repeat it. */
type OnTap = (label: string | null | undefined, target: Element) => boolean;

/** Shows static HTML above the page until the app has rendered, then repeats the last tap in the app. */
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
  // The HTML fits only one width, so remove it when the window is resized.
  const width = innerWidth;
  addEventListener('resize', () => innerWidth !== width && remove());

  return {
    box,
    remove,
    /** Discards the pending tap. */
    clearPendingTap() {
      tap = undefined;
      box.classList.remove('busy');
    },
    async dismiss() {
      await drawn();
      remove();
      // Another cover may be above the app.
      const below =
        tap && document.elementsFromPoint(tap.x, tap.y).find((element) => !element.closest('#opening'));
      const tappedElement = below as HTMLElement | undefined;
      // Ignore the tap if another control is at this position now.
      if (!tappedElement || closestLabel(tappedElement) !== tap?.name) return;
      tappedElement.focus();
      tappedElement.click();
    },
  };
}

/** Returns the JSON of an early response, unless the app has already used it. */
export async function read(request?: Promise<Response | null>) {
  const response = await request;
  return response?.ok && !response.bodyUsed ? response.clone().json() : null;
}

/** Returns whether the app still has to render. Until then, `#root` contains `.opening`. */
export const isAppLoading = () => !!document.querySelector('#root .opening');
