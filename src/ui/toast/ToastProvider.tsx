import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useState,
  useSyncExternalStore,
} from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { setTeller } from '../../core/tell';
import { Z_INDEX } from '../../theme';
import { freePlace } from './freePlace';
import { createToastQueue } from './queue';
import { Toast } from './Toast';
import { headsInSight } from './ToastsBelow';
import { Touches } from './Touches';

/** Screens and sheets have their buttons at the top: they stay free. */
const HEADER = 56;

type ToastContextValue = { show: ReturnType<typeof createToastQueue>['show'] };

/** Further down the window, a toast would be looked for in vain. */
const LOWEST = 0.5;

const ToastContext = createContext<ToastContextValue | undefined>(undefined);

/** Short messages over everything, sheets included: stands around the overlay host. */
export function ToastProvider({ children }: { children: ReactNode }) {
  const [queue] = useState(createToastQueue);
  const [touches, setTouches] = useState(0);
  const [context] = useState(() => ({ show: queue.show }));
  const current = useSyncExternalStore(queue.watch, queue.current, queue.current);
  useEffect(() => {
    setTeller(queue.show);
    return () => setTeller(null);
  }, [queue]);
  const { top } = useSafeAreaInsets();
  const { height } = useWindowDimensions();
  const first = top + HEADER;
  const [place, setPlace] = useState({ id: 0, from: first });
  const id = current?.id;
  const look = useEffectEvent(async (id: number) => {
    const heads = await headsInSight();
    setPlace({ id, from: freePlace(heads, first, LOWEST * height) });
  });
  useEffect(() => {
    if (id) void look(id);
  }, [id]);
  const from = place.id === id ? place.from : first;
  return (
    <ToastContext value={context}>
      <Touches onTouch={() => current && setTouches((count) => count + 1)}>{children}</Touches>
      {current && (
        <View style={[styles.layer, { marginTop: from }]} pointerEvents="box-none">
          <Toast key={current.id} {...current} touches={touches} onDone={() => queue.done(current.id)} />
        </View>
      )}
    </ToastContext>
  );
}

export const useToast = () => useContext(ToastContext) as ToastContextValue;

const styles = StyleSheet.create({
  // A row, so that a toast with one endless word shrinks to the window.
  layer: {
    position: 'absolute',
    top: 0,
    left: 14,
    right: 14,
    zIndex: Z_INDEX.toast,
    flexDirection: 'row',
    justifyContent: 'center',
    alignItems: 'flex-start',
  },
});
