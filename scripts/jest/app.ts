require('react-native-reanimated').setUpTests();
// Gesture Handler installs itself on the UI thread, which doesn't exist in tests.
jest.mock('react-native-gesture-handler/lib/module/handlers/gestures/installUIRuntimeBindings', () => ({
  installUIRuntimeBindings() {},
}));
jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
);
// The mock's own connection is metered, where the feed renders only the cards in view.
jest.mock('@react-native-community/netinfo', () => {
  const netInfo = require('@react-native-community/netinfo/jest/netinfo-mock');
  netInfo.fetch.mockResolvedValue({ type: 'wifi', isConnected: true, isInternetReachable: true });
  return netInfo;
});
jest.mock('react-native-keyboard-controller', () => require('react-native-keyboard-controller/jest'));
// React Native's mock records each call, and React calls this for every rendered component.
performance.now = Date.now;
// Elements have no size in tests, but the list renders only rows that fit.
jest.mock('@shopify/flash-list/dist/recyclerview/utils/measureLayout', () => {
  const box = (height: number) => () => ({ x: 0, y: 0, width: 390, height });
  return {
    ...jest.requireActual('@shopify/flash-list/dist/recyclerview/utils/measureLayout'),
    measureParentSize: box(844),
    measureFirstChildLayout: box(844),
    measureItemLayout: box(100),
  };
});
