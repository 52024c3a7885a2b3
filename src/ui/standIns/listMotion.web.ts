import { ScrollView, View } from 'react-native';

/**
 * Replaces the `Animated` module of the list library (`metro.config.js`). It is only needed for sticky
 * headers, which no list uses in browsers.
 */
export default {
  ScrollView,
  View,
  Value: class {},
  createAnimatedComponent: <C>(component: C) => component,
};
