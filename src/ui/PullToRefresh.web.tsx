/** A browser has nothing to pull: what would hold the list is a plain view. */
export { View as PullToRefresh } from 'react-native';
