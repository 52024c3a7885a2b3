/** The view that animated styles are given to: in a browser its own style sheets animate. */
export { View as MotionView } from 'react-native';
