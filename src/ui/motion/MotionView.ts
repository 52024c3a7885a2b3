import Animated from 'react-native-reanimated';

/** The view that animated styles are given to. */
export const MotionView = Animated.View;
