import { View, type ViewStyle } from 'react-native';
import { usePan } from '../usePan';
import type { DragToCloseAreaProps } from './DragToCloseArea';

export type { DragToCloseAreaProps };

const CLOSE_DISTANCE = 120;
/** Points a millisecond. */
const CLOSE_VELOCITY = 0.9;
/** The browser would reload the page, or mark the words. */
const DRAG_STYLE = { touchAction: 'none', userSelect: 'none' } as unknown as ViewStyle;

/** The head of a sheet: a finger takes the sheet down by it, and away. */
export function DragToCloseArea({ on, dragged, onClose, style, children }: DragToCloseAreaProps) {
  const pan = usePan({
    shouldHandle: ({ dx, dy }) => on && dy > 8 && dy > Math.abs(dx),
    onMove: ({ dy }) => dragged.set(Math.max(0, dy)),
    onEnd({ dy, vy }) {
      if (dy > CLOSE_DISTANCE || vy > CLOSE_VELOCITY) onClose();
      dragged.set(0);
    },
    onInterrupted: () => dragged.set(0),
  });
  return (
    <View {...pan} style={[style, on && DRAG_STYLE]}>
      {children}
    </View>
  );
}
