import { View, type ViewStyle } from 'react-native';
import { usePan } from '../usePan';
import type { PullAreaProps } from './PullArea';

export type { PullAreaProps };

const FAR = 120;
/** Points a millisecond. */
const FAST = 0.9;
/** The browser would reload the page, or mark the words. */
const OURS = { touchAction: 'none', userSelect: 'none' } as unknown as ViewStyle;

/** The head of a sheet: a finger takes the sheet down by it, and away. */
export function PullArea({ on, dragged, onClose, style, children }: PullAreaProps) {
  const pan = usePan({
    claims: ({ dx, dy }) => on && dy > 8 && dy > Math.abs(dx),
    onMove: ({ dy }) => dragged.set(Math.max(0, dy)),
    onEnd({ dy, vy }) {
      if (dy > FAR || vy > FAST) onClose();
      dragged.set(0);
    },
    onLost: () => dragged.set(0),
  });
  return (
    <View {...pan} style={[style, on && OURS]}>
      {children}
    </View>
  );
}
