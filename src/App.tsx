import { lazy, Suspense } from 'react';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { ThemeProvider } from './theme';
import { OverlayHost } from './ui/overlay/OverlayHost';
import { ToastProvider } from './ui/toast/ToastProvider';

const development = __DEV__ || process.env.EXPO_PUBLIC_KIT === '1';
const KitPage = development ? lazy(() => import('./ui/kit/KitPage')) : () => null;

export function App() {
  return (
    <SafeAreaProvider>
      <ThemeProvider>
        <ToastProvider>
          <OverlayHost>
            <Suspense>
              <KitPage />
            </Suspense>
          </OverlayHost>
        </ToastProvider>
      </ThemeProvider>
    </SafeAreaProvider>
  );
}
