import type { ReactNode } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler';
import { type SharedValue, withSpring } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { MOTION, spring } from '../../theme';

export interface PullAreaProps {
  on: boolean;
  /** How far down the finger has taken the sheet; see `useRise`. */
  dragged: SharedValue<number>;
  onClose: () => void;
  style: StyleProp<ViewStyle>;
  children: ReactNode;
}

const FAR = 120;
const FAST = 900;
const BACK = spring(MOTION.bounce);

/** The head of a sheet: a finger takes the sheet down by it, and away. */
export function PullArea({ on, dragged, onClose, style, children }: PullAreaProps) {
  const pull = usePanGesture({
    enabled: on,
    activeOffsetY: 8,
    failOffsetX: [-20, 20],
    onUpdate: (event) => dragged.set(Math.max(0, event.translationY)),
    onDeactivate: (event) => {
      if (event.translationY > FAR || event.velocityY > FAST) scheduleOnRN(onClose);
      dragged.set(withSpring(0, BACK));
    },
  });
  return (
    <GestureDetector gesture={pull}>
      <View collapsable={false} style={style}>
        {children}
      </View>
    </GestureDetector>
  );
}
