/** The root below which gestures are heard. */
export { GestureHandlerRootView as GestureRoot } from 'react-native-gesture-handler';
