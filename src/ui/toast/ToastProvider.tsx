import { createContext, type ReactNode, useContext, useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { setTeller } from '../../core/tell';
import { Z_INDEX } from '../../theme';
import { GestureRoot } from '../overlay/GestureRoot';
import { createToastQueue } from './queue';
import { Toast } from './Toast';

/** Screens and sheets have their buttons at the top: they stay free. */
const HEADER = 56;

type ToastContextValue = { show: ReturnType<typeof createToastQueue>['show'] };

const ToastContext = createContext<ToastContextValue | undefined>(undefined);

/** Short messages over everything, sheets included: stands around the overlay host. */
export function ToastProvider({ children }: { children: ReactNode }) {
  const [queue] = useState(createToastQueue);
  const [context] = useState(() => ({ show: queue.show }));
  const current = useSyncExternalStore(queue.watch, queue.current, queue.current);
  useEffect(() => {
    setTeller(queue.show);
    return () => setTeller(null);
  }, [queue]);
  const { top } = useSafeAreaInsets();
  return (
    <ToastContext value={context}>
      {children}
      {current && (
        <GestureRoot style={styles.layer} pointerEvents="box-none">
          <View style={[styles.band, { marginTop: top + HEADER }]} pointerEvents="box-none">
            <Toast key={current.id} {...current} onDone={() => queue.done(current.id)} />
          </View>
        </GestureRoot>
      )}
    </ToastContext>
  );
}

export const useToast = () => useContext(ToastContext) as ToastContextValue;

const styles = StyleSheet.create({
  layer: { position: 'absolute', top: 0, left: 0, right: 0, zIndex: Z_INDEX.toast },
  band: { marginHorizontal: 14, alignItems: 'center' },
});
