import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { KeyboardRoot } from '../device/keyboard';

/** Provides the safe area and keyboard insets. */
export const SafeAreaRoot = ({ children }: { children: React.ReactNode }) => (
  <SafeAreaProvider initialMetrics={initialWindowMetrics}>
    <KeyboardRoot>{children}</KeyboardRoot>
  </SafeAreaProvider>
);
