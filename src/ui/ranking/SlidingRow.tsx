import type { ViewProps } from 'react-native';
import Animated, { LinearTransition } from 'react-native-reanimated';

const SLIDE_TRANSITION = LinearTransition.duration(380);

/** A row that slides to its new position when the order changes. */
export const SlidingRow = (row: ViewProps) => <Animated.View {...row} layout={SLIDE_TRANSITION} />;
