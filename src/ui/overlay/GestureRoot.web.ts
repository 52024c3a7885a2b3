/** A browser hears gestures everywhere. */
export { View as GestureRoot } from 'react-native';
