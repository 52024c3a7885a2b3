import { closestScroller } from './closestScroller.web';

declare global {
  /** The first events as the page itself shows them (`src/app/opening`). */
  var opening:
    | {
        /** What it has read, as the app keeps it. */
        known: Record<string, unknown>;
        end(list?: Element | null): void;
      }
    | undefined;
}

/** The page itself shows the feed: nothing of the app's needs to appear by and by. */
export const isStaticShellVisible = () => !!globalThis.opening;

/** The app's own first screen stands; what was scrolled and tapped until now goes on there. */
export const replaceStaticShell = () =>
  globalThis.opening?.end(
    closestScroller(document.querySelector('#root [role=dialog] [role=heading], #root [role=article]')),
  );
