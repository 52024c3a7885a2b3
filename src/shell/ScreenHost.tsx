import { Activity, useLayoutEffect, useSyncExternalStore } from 'react';
import { ErrorBoundary } from '../ui/ErrorBoundary';
import { useBackClose } from '../ui/overlay/backStack';
import { layers } from '../ui/overlay/layers';
import { OverlayPortal } from '../ui/overlay/OverlayPortal';
import { Sheet } from '../ui/overlay/Sheet';
import { PageIdContext, suspendedPages } from '../ui/overlay/suspendedPages';
import { DelayedSpinner } from './DelayedSpinner';
import { isPageScreen, type ScreenEntry, screenStack } from './screens';

/** Draws the sheets and screens that stand open, each inside a boundary of its own. */
export function ScreenHost() {
  const entries = useSyncExternalStore(screenStack.watch, screenStack.get, screenStack.get);
  return entries.map((entry) =>
    isPageScreen(entry.name) ? (
      <PageEntry key={entry.id} door={entry} />
    ) : (
      <ScreenEntryView key={entry.id} door={entry} />
    ),
  );
}

/** One of many that may lie over each other: deep in the stack it keeps its place and runs nothing. */
function PageEntry({ door }: { door: ScreenEntry }) {
  const { id } = door;
  const suspendedIds = useSyncExternalStore(layers.watch, suspendedPages.get, suspendedPages.get);
  useLayoutEffect(() => () => suspendedPages.close(id), [id]);
  return (
    <Activity mode={suspendedIds.has(id) ? 'hidden' : 'visible'}>
      <PageIdContext value={id}>
        <ScreenEntryView door={door} />
      </PageIdContext>
    </Activity>
  );
}

function ScreenEntryView({ door: { id, props, Screen } }: { door: ScreenEntry }) {
  const close = () => screenStack.close(id);
  if (!Screen) return <LoadingScreen onClose={close} />;
  return (
    <ErrorBoundary
      label="This page"
      around={(fallback) => (
        <Sheet title="Something went wrong" onClose={close}>
          {fallback}
        </Sheet>
      )}
    >
      <Screen {...props} onClose={close} />
    </ErrorBoundary>
  );
}

/** Until the code of a sheet is here; going back gives up on it. */
function LoadingScreen({ onClose }: { onClose: () => void }) {
  useBackClose(true, onClose);
  return <DelayedSpinner around={(spinner) => <OverlayPortal modal={false}>{spinner}</OverlayPortal>} />;
}
