import type { ViewProps } from 'react-native';
import Animated, { LinearTransition } from 'react-native-reanimated';

const SLIDE_TRANSITION = LinearTransition.duration(380);

/** A row that slides to wherever it stands anew. */
export const SlidingRow = (row: ViewProps) => <Animated.View {...row} layout={SLIDE_TRANSITION} />;
