import { closestScroller } from './closestScroller.web';

declare global {
  /** The static shell, which shows the first events before the app runs (`src/app/opening`). */
  var opening:
    | {
        /** Data that the shell has read, by the keys of the app's query cache. */
        cachedData: Record<string, unknown>;
        end(list?: Element | null): void;
      }
    | undefined;
}

/** Returns whether the static shell still covers the app, which makes entry animations unnecessary. */
export const isStaticShellVisible = () => !!globalThis.opening;

/**
 * Removes the static shell once the app has rendered its first screen. Keeps the scroll position and the last
 * tap.
 */
export const replaceStaticShell = () =>
  globalThis.opening?.end(
    closestScroller(document.querySelector('#root [role=dialog] [role=heading], #root [role=article]')),
  );
