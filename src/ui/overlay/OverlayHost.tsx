import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet } from 'react-native';
import { setConfirm } from '../../core/confirm';
import { DURATION } from '../../theme';
import { listenForSpace } from '../pressKeys';
import { Resting } from '../Resting';
import { confirm } from './ask';
import { listenForBack } from './backKeys';
import { prepareFrame } from './Frame';
import { GestureRoot } from './GestureRoot';
import { LayerOpen } from './LayerOpen';
import { type Layer, layers } from './layers';
import { Questions } from './Questions';
import { PageContext, restingPages } from './resting';
import { Shield } from './Shield';

/**
 * Draws the app, and above it every sheet, dialog and menu in the order they opened. Stands once at
 * the root, inside the providers that their content reads.
 *
 * It never draws again by itself: what opens a layer stands inside it, and would open it anew.
 */
export function OverlayHost({ children }: { children: ReactNode }) {
  useEffect(listenForBack, []);
  useEffect(prepareFrame, []);
  useEffect(listenForSpace, []);
  useEffect(() => {
    setConfirm(confirm);
    return () => setConfirm(null);
  }, []);
  return (
    <GestureRoot style={styles.root}>
      <Below>{children}</Below>
      <Layers />
      <Questions />
    </GestureRoot>
  );
}

const useLayers = () => useSyncExternalStore(layers.watch, layers.get, layers.get);
const pageOnTop = (open: readonly Layer[]) => open.findLastIndex((layer) => layer.covers && !layer.leaving);
/** What lies under a whole page is out of reach itself, and keeps nothing else from being reached. */
const topModal = (open: readonly Layer[]) => {
  const top = open.findLastIndex((layer) => layer.modal && !layer.leaving);
  return top < pageOnTop(open) ? -1 : top;
};

function Below({ children }: { children: ReactNode }) {
  return (
    <Shield on={topModal(useLayers()) >= 0} style={styles.root}>
      {children}
    </Shield>
  );
}

function Layers() {
  const open = useLayers();
  const page = pageOnTop(open);
  const lowest = Math.max(topModal(open), page);
  const isCovered = useArrived(page > 0 ? open[page].id : null);
  const resting = useSyncExternalStore(layers.watch, restingPages.get, restingPages.get);
  // Stands behind the app in the tree: by now what came back has taken up its own again.
  useEffect(() => restingPages.tidy(), [resting]);
  return open.map((layer, at) => (
    <Shield
      key={layer.id}
      on={at < lowest || layer.leaving}
      style={[StyleSheet.absoluteFill, isCovered && at < page && styles.covered]}
      pointerEvents={layer.leaving || at < page ? 'none' : 'box-none'}
    >
      <Resting on={layer.page !== null && resting.has(layer.page)}>
        <PageContext value={layer.page}>
          <LayerOpen value={!layer.leaving}>{layer.node}</LayerOpen>
        </PageContext>
      </Resting>
    </Shield>
  ));
}

/** Whether the page has come all the way in: until then what it covers is still in sight. */
function useArrived(pageId: number | null) {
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
  // The veil of a sheet would lie over the sidebar beside the page.
  covered: { opacity: 0 },
});
