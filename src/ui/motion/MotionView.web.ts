/** The view for animated styles. A plain view, because browsers use CSS animations. */
export { View as MotionView } from 'react-native';
