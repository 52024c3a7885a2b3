import { ScrollView, View } from 'react-native';

/**
 * Stands in for the toolkit's own animations inside lists (`metro.config.js`): there they move only headers that
 * stick, and in a browser no list has any.
 */
export default {
  ScrollView,
  View,
  Value: class {},
  createAnimatedComponent: <C>(component: C) => component,
};
