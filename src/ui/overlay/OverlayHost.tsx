import { Activity, type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { StyleSheet } from 'react-native';
import { setConfirm } from '../../core/confirm';
import { confirm } from './ask';
import { listenForBack } from './backKeys';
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
const topModal = (open: readonly Layer[]) => open.findLastIndex((layer) => layer.modal && !layer.leaving);

function Below({ children }: { children: ReactNode }) {
  return (
    <Shield on={topModal(useLayers()) >= 0} style={styles.root}>
      {children}
    </Shield>
  );
}

function Layers() {
  const open = useLayers();
  const top = topModal(open);
  const resting = useSyncExternalStore(layers.watch, restingPages.get, restingPages.get);
  // Stands behind the app in the tree: by now what came back has taken up its own again.
  useEffect(() => restingPages.tidy(), [resting]);
  return open.map((layer, at) => (
    <Shield
      key={layer.id}
      on={at < top || layer.leaving}
      style={StyleSheet.absoluteFill}
      pointerEvents={layer.leaving ? 'none' : 'box-none'}
    >
      <Activity mode={layer.page !== null && resting.has(layer.page) ? 'hidden' : 'visible'}>
        <PageContext value={layer.page}>
          <LayerOpen value={!layer.leaving}>{layer.node}</LayerOpen>
        </PageContext>
      </Activity>
    </Shield>
  ));
}

const styles = StyleSheet.create({ root: { flex: 1 } });
