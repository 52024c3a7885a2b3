import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

/** Knows how much of the screen's edges notches and bars take. */
export const ScreenEdges = ({ children }: { children: React.ReactNode }) => (
  <SafeAreaProvider initialMetrics={initialWindowMetrics}>{children}</SafeAreaProvider>
);
