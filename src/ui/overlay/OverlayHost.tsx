import { type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { setConfirm } from '../../core/confirm';
import { confirm } from './ask';
import { listenForBack } from './backKeys';
import { LayerOpen } from './LayerOpen';
import { type Layer, layers } from './layers';
import { Questions } from './Questions';
import { Shield } from './Shield';

/**
 * Draws the app, and above it every sheet, dialog and menu in the order they opened. Stands once at
 * the root, inside the providers that their content reads.
 */
export function OverlayHost({ children }: { children: ReactNode }) {
  const open = useSyncExternalStore(layers.watch, layers.get, layers.get);
  useEffect(listenForBack, []);
  useEffect(() => {
    setConfirm(confirm);
    return () => setConfirm(null);
  }, []);
  const topModal = open.findLastIndex((layer) => layer.modal && !layer.leaving);
  return (
    <GestureHandlerRootView style={styles.root}>
      <Shield on={topModal >= 0} style={styles.root}>
        {children}
      </Shield>
      {open.map((layer, at) => (
        <Shield
          key={layer.id}
          on={at < topModal || layer.leaving}
          style={StyleSheet.absoluteFill}
          pointerEvents="box-none"
        >
          <Drawn layer={layer} />
        </Shield>
      ))}
      <Questions />
    </GestureHandlerRootView>
  );
}

function Drawn({ layer }: { layer: Layer }) {
  return (
    <LayerOpen value={!layer.leaving}>
      <View style={StyleSheet.absoluteFill} pointerEvents="box-none">
        {layer.node}
      </View>
    </LayerOpen>
  );
}

const styles = StyleSheet.create({
  root: { flex: 1 },
});
