import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { KeyboardRoot } from '../device/keyboard';

/** Knows how much of the screen notches, bars and the keyboard take. */
export const SafeAreaRoot = ({ children }: { children: React.ReactNode }) => (
  <SafeAreaProvider initialMetrics={initialWindowMetrics}>
    <KeyboardRoot>{children}</KeyboardRoot>
  </SafeAreaProvider>
);
