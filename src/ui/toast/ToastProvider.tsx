/*
 * Shows the queue's current toast in a layer above the app and feeds the queue from both
 * `useToast` and the handler registered with the core module. The toast reports through `onDone`
 * that it has finished, which makes the queue move on. Touches are counted and passed down as a
 * number, so each one reaches the toast as a changed prop. The toast's place is measured
 * asynchronously, after it has become current.
 */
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
import { setToastHandler } from '../../core/toast';
import { Z_INDEX } from '../../theme';
import { Toast } from './Toast';
import { measureObstacles } from './ToastObstacle';
import { TouchObserver } from './TouchObserver';
import { toastPositionOf } from './toastPosition';
import { createToastQueue } from './toastQueue';

/** Height of headers, whose buttons toasts must not cover. */
const HEADER_HEIGHT = 56;

type ToastContextValue = { show: ReturnType<typeof createToastQueue>['show'] };

/** Toasts never appear below this share of the window's height. */
const MAX_TOP_SHARE = 0.5;

const ToastContext = createContext<ToastContextValue | undefined>(undefined);

/** Shows toasts above everything, including sheets. Place it around `OverlayHost`. */
export function ToastProvider({ children }: { children: ReactNode }) {
  const [queue] = useState(createToastQueue);
  const [touches, setTouches] = useState(0);
  // Keeps one object for the provider's lifetime, so a new toast doesn't rerender everything that
  // uses the context.
  const [context] = useState(() => ({ show: queue.show }));
  const current = useSyncExternalStore(queue.watch, queue.current, queue.current);
  useEffect(() => {
    setToastHandler(queue.show);
    return () => setToastHandler(null);
  }, [queue]);
  const { top } = useSafeAreaInsets();
  const { height } = useWindowDimensions();
  const minTop = top + HEADER_HEIGHT;
  // Queue ids start at 1, so id 0 matches no toast.
  const [position, setPosition] = useState({ id: 0, from: minTop });
  const id = current?.id;
  const updatePosition = useEffectEvent(async (id: number) => {
    const obstacles = await measureObstacles();
    setPosition({ id, from: toastPositionOf(obstacles, minTop, MAX_TOP_SHARE * height) });
  });
  // Runs once per toast, so a toast on screen isn't moved when insets or the window's height
  // change.
  useEffect(() => {
    if (id) void updatePosition(id);
  }, [id]);
  // A measurement counts just for the toast it was made for. Until it arrives, the toast sits
  // right below the header: with a top inset of 47, at 47 + 56 = 103.
  const from = position.id === id ? position.from : minTop;
  return (
    <ToastContext value={context}>
      <TouchObserver onTouch={() => current && setTouches((count) => count + 1)}>{children}</TouchObserver>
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
  // A row lets a toast with a very long word shrink to the window's width.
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
