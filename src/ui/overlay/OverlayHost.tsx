import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet } from 'react-native';
import { setConfirmHandler } from '../../core/confirm';
import { DURATION } from '../../theme';
import { Suspendable } from '../Suspendable';
import { pressWithSpaceBar } from '../spaceBarPress';
import { watchBackButton } from './backButton';
import { GestureRoot } from './GestureRoot';
import { InertView } from './InertView';
import { LayerOpenContext } from './LayerOpenContext';
import { preloadSheetFrame } from './LazySheetFrame';
import { type Layer, layers } from './layers';
import { PromptHost } from './PromptHost';
import { showConfirm } from './prompts';
import { PageIdContext, suspendedPages } from './suspendedPages';

/**
 * Renders the app, and above it all open sheets, dialogs and menus in order. Place it once at the root,
 * inside the providers.
 *
 * Keep state out of this component: a state change would re-render the components that open layers, which
 * would open them again.
 */
export function OverlayHost({ children }: { children: ReactNode }) {
  useEffect(watchBackButton, []);
  useEffect(preloadSheetFrame, []);
  useEffect(pressWithSpaceBar, []);
  useEffect(() => {
    setConfirmHandler(showConfirm);
    return () => setConfirmHandler(null);
  }, []);
  return (
    <GestureRoot style={styles.root}>
      <InertBelowModal>{children}</InertBelowModal>
      <Layers />
      <PromptHost />
    </GestureRoot>
  );
}

const useLayers = () => useSyncExternalStore(layers.watch, layers.get, layers.get);
const topPageIndex = (open: readonly Layer[]) =>
  open.findLastIndex((layer) => layer.covers && !layer.leaving);
/** Returns the index of the topmost modal layer, or -1 if a full page covers it. */
const topModalIndex = (open: readonly Layer[]) => {
  const top = open.findLastIndex((layer) => layer.modal && !layer.leaving);
  return top < topPageIndex(open) ? -1 : top;
};

function InertBelowModal({ children }: { children: ReactNode }) {
  return (
    <InertView isInert={topModalIndex(useLayers()) >= 0} style={styles.root}>
      {children}
    </InertView>
  );
}

function Layers() {
  const open = useLayers();
  const page = topPageIndex(open);
  const lowest = Math.max(topModalIndex(open), page);
  const isCovered = useHasPageArrived(page > 0 ? open[page].id : null);
  const isAppSuspended = useSyncExternalStore(layers.watch, suspendedPages.get, suspendedPages.get);
  // Runs after the effects of the app, so that restored pages have reclaimed their effects before the
  // cleanup.
  useEffect(() => suspendedPages.tidy(), [isAppSuspended]);
  return open.map((layer, index) => (
    <InertView
      key={layer.id}
      isInert={index < lowest || layer.leaving}
      style={[StyleSheet.absoluteFill, isCovered && index < page && styles.covered]}
      pointerEvents={layer.leaving || index < page ? 'none' : 'box-none'}
    >
      <Suspendable isSuspended={layer.page !== null && isAppSuspended.has(layer.page)}>
        <PageIdContext value={layer.page}>
          <LayerOpenContext value={!layer.leaving}>{layer.node}</LayerOpenContext>
        </PageIdContext>
      </Suspendable>
    </InertView>
  ));
}

/** Returns whether the page's entry animation has finished. Until then the layers below are still visible. */
function useHasPageArrived(pageId: number | null) {
  const [arrived, setArrived] = useState<number | null>(null);
  useEffect(() => {
    if (pageId === null) return;
    const timer = setTimeout(() => setArrived(pageId), DURATION.slow + 50);
    return () => clearTimeout(timer);
  }, [pageId]);
  return pageId !== null && arrived === pageId;
}

const styles = StyleSheet.create({
  root: { flex: 1 },
  // Hidden, because a covered sheet's backdrop would darken the sidebar next to the page.
  covered: { opacity: 0 },
});
