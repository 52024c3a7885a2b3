import { View, type ViewStyle } from 'react-native';
import { usePan } from '../usePan';
import type { DragToCloseAreaProps } from './DragToCloseArea';

export type { DragToCloseAreaProps };

const CLOSE_DISTANCE = 120;
/** In points per millisecond. */
const CLOSE_VELOCITY = 0.9;
/** Prevents the browser from reloading the page or selecting text. */
const DRAG_STYLE = { touchAction: 'none', userSelect: 'none' } as unknown as ViewStyle;

/** The top of a sheet. Dragging it down closes the sheet. */
export function DragToCloseArea({ isEnabled, dragged, onClose, style, children }: DragToCloseAreaProps) {
  const pan = usePan({
    shouldHandle: ({ dx, dy }) => isEnabled && dy > 8 && dy > Math.abs(dx),
    onMove: ({ dy }) => dragged.set(Math.max(0, dy)),
    onEnd({ dy, vy }) {
      if (dy > CLOSE_DISTANCE || vy > CLOSE_VELOCITY) onClose();
      dragged.set(0);
    },
    onInterrupted: () => dragged.set(0),
  });
  return (
    <View {...pan} style={[style, isEnabled && DRAG_STYLE]}>
      {children}
    </View>
  );
}
