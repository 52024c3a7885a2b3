import Animated from 'react-native-reanimated';

/** The view for animated styles. */
export const MotionView = Animated.View;
