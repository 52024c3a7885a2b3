import type { ViewProps } from 'react-native';
import Animated, { LinearTransition } from 'react-native-reanimated';

const SLIDE = LinearTransition.duration(380);

/** A row that slides to wherever it stands anew. */
export const Sliding = (row: ViewProps) => <Animated.View {...row} layout={SLIDE} />;
