/** The root view for gesture detection. */
export { GestureHandlerRootView as GestureRoot } from 'react-native-gesture-handler';
