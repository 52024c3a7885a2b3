/**
 * Browsers have no pull-to-refresh. React Native Web puts the list inside this component, so it is a plain
 * view.
 */
export { View as PullToRefresh } from 'react-native';
