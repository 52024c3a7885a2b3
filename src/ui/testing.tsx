import { act, render } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { ThemeProvider } from '../theme';
import { OverlayHost } from './overlay/OverlayHost';
import { ToastProvider } from './toast/ToastProvider';

export const PHONE_METRICS = {
  frame: { x: 0, y: 0, width: 390, height: 844 },
  insets: { top: 47, left: 0, right: 0, bottom: 34 },
};

/** Renders components for a test inside the app's providers: theme, toasts and overlays. */
export async function renderInApp(children: ReactNode) {
  const inApp = (inside: ReactNode) => (
    <SafeAreaProvider initialMetrics={PHONE_METRICS}>
      <ThemeProvider>
        <ToastProvider>
          <OverlayHost>{inside}</OverlayHost>
        </ToastProvider>
      </ThemeProvider>
    </SafeAreaProvider>
  );
  const screen = render(inApp(children));
  await act(async () => {});
  return { ...screen, rerender: (next: ReactNode) => screen.rerender(inApp(next)) };
}
