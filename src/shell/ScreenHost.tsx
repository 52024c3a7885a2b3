/*
 * Draws the entries of `screenStack`, so opening or closing a screen there adds or removes it
 * here. Page screens get an extra wrapper that hides them while their id is in `suspendedPages`.
 * Each entry shows a spinner until its `Screen` is set, then the screen itself, with a closable
 * sheet as the fallback for errors.
 */
import { Activity, useLayoutEffect, useSyncExternalStore } from 'react';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { useBackClose } from '../ui/overlay/backStack';
import { layers } from '../ui/overlay/layers';
import { OverlayPortal } from '../ui/overlay/OverlayPortal';
import { Sheet } from '../ui/overlay/Sheet';
import { PageIdContext, suspendedPages } from '../ui/overlay/suspendedPages';
import { DelayedSpinner } from './DelayedSpinner';
import { isPageScreen, type ScreenEntry, screenStack } from './screens';

/** Renders the open screens, each in its own error boundary. */
export function ScreenHost() {
  const entries = useSyncExternalStore(screenStack.watch, screenStack.get, screenStack.get);
  return entries.map((entry) =>
    isPageScreen(entry.name) ? (
      <PageEntry key={entry.id} entry={entry} />
    ) : (
      <ScreenEntryView key={entry.id} entry={entry} />
    ),
  );
}

/** A page in the stack. Pages further down stay mounted, but are suspended. */
function PageEntry({ entry }: { entry: ScreenEntry }) {
  const { id } = entry;
  // Subscribes to `layers` but reads the suspended ids, so the set is compared again whenever the
  // layers announce a change.
  const suspendedIds = useSyncExternalStore(layers.watch, suspendedPages.get, suspendedPages.get);
  // Has only a cleanup. It sits outside the `Activity`, so hiding the page doesn't run it;
  // unmounting does.
  useLayoutEffect(() => () => suspendedPages.close(id), [id]);
  return (
    <Activity mode={suspendedIds.has(id) ? 'hidden' : 'visible'}>
      <PageIdContext value={id}>
        <ScreenEntryView entry={entry} />
      </PageIdContext>
    </Activity>
  );
}

function ScreenEntryView({ entry: { id, props, Screen } }: { entry: ScreenEntry }) {
  // Shared by the spinner, the error sheet and the screen, so each way out removes the same entry.
  const close = () => screenStack.close(id);
  if (!Screen) return <LoadingScreen onClose={close} />;
  return (
    <ErrorBoundary
      label="This page"
      wrapContent={(fallback) => (
        <Sheet title="Something went wrong" onClose={close}>
          {fallback}
        </Sheet>
      )}
    >
      <Screen {...props} onClose={close} />
    </ErrorBoundary>
  );
}

/** Shown while the code of a screen loads. Going back cancels it. */
function LoadingScreen({ onClose }: { onClose: () => void }) {
  useBackClose(true, onClose);
  return <DelayedSpinner wrapContent={(spinner) => <OverlayPortal modal={false}>{spinner}</OverlayPortal>} />;
}
